#pragma once

#include "rq_core/util/Handles.h"

// Memory for whatever the runtime shares with other libraries. A block's handle is its address, so locking costs nothing.

extern "C" {

/// Null for size 0.
void* SYSNativeAlloc(unsigned int size);
/// Size 0 frees the block and returns null. On failure the old block stays as it is and the result is null.
void* SYSNativeReAlloc(void* block, unsigned int size);
int SYSNativeFree(void* block);
void* SYSNativeLock(HVMEM__*);
int SYSNativeUnlock(HVMEM__*);
HVMEM__* SYSNativeHandle(void* block);
/// Always 0: sizes are not recorded.
unsigned int SYSNativeSize(HVMEM__*);

// Other names for the functions above.

void* SPAlloc(unsigned int size);
void* SPReAlloc(void* block, unsigned int size);
int SPFree(void* block);
void* SPLock(HVMEM__*);
int SPUnlock(HVMEM__*);
HVMEM__* SPHandle(void* block);
unsigned int SPSize(HVMEM__*);
void* SPGetNativeHandle(void* handle);

/// The blocks must not overlap.
void* SNCopyMemory(void* to, void const* from, unsigned int size);
void* SNMoveMemory(void* to, void const* from, unsigned int size);
/// Negative, 0 or positive.
int SNCompareMemory(void const* a, void const* b, unsigned int size);
void* SNFillMemory(void* to, int value, unsigned int size);
}
