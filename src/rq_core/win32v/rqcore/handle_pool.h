#pragma once

#include "rq_core/win32v/rqcore/memory.h"

#include <cstddef>

// The runtime names what it gives out by handles: numbers that lead to a slot in a pool. After Win32VDestroyHandle() a later handle can get
// the same number.

class CriticalSection;

/// What a handle stands for, and what is in its user words.
enum HandleType : unsigned int {
    HANDLE_LIBRARY = 102, ///< word 0: the loader's handle
    HANDLE_SEARCH = 103,  ///< word 0: the search record
    HANDLE_MEMORY = 104,  ///< word 0: a memory block; use count: its locks
    HANDLE_VECTOR = 106,  ///< word 0: the vector record
    HANDLE_HASH = 107,    ///< word 0: the table record
    HANDLE_SET = 108,     ///< word 0: the set record
    HANDLE_THREAD = 109,  ///< word 0: the thread id
    HANDLE_OUTPUT = 201,  ///< word 0: the OutputSolution
    HANDLE_WINDOW = 202,
    HANDLE_DC = 303,
    HANDLE_FONT_BANK = 305,
    HANDLE_PALETTE = 306,
    HANDLE_REGION = 308,
    HANDLE_PRINTER = 309,
};

/// The object behind a handle.
struct HandleSlot {
    void const* functions; ///< a drawing object's table out of its output solution, else null
    unsigned int type;
    void* parent;
    unsigned int useCount;
    HVHASH__* extraData;
    void* userData[4];
};

/// 256 slots whose handles have one type.
struct HandleChunk {
    HVMEM__* block;
    unsigned int type;
    HandleSlot entries[256];
    unsigned int inUse[8]; ///< a bit a slot, the highest first
    HandleSlot* slotsAddress;
    unsigned int* inUseAddress;
    unsigned int used;
    unsigned int nextFresh; ///< the lowest slot that was never handed out
};
// Other libraries look up `functions` themselves, so these numbers must not change.
static_assert(offsetof(HandleSlot, functions) == 0 && sizeof(HandleSlot) == 72 && offsetof(HandleChunk, entries) == 16);

struct HandlePool {
    HandleChunk* chunks[65536];
    unsigned int chunkCount;
};
static_assert(sizeof(HandlePool) == 524296);

extern "C" {

/// The bits of a word, the highest first.
extern unsigned int const SET_FLAGS[32];

// These work on any pool and take no lock.

/// Forgets all handles and frees nothing.
void HandlePoolInit(HandlePool*);
/// Frees the pool's chunks, and the memory that handles of type HANDLE_MEMORY name.
void HandlePoolDeinit(HandlePool*);
/// Null when the pool is full or memory runs out.
void* HandlePoolCreateHandle(HandlePool*, unsigned int type);
void HandlePoolDestroyHandle(HandlePool*, void* handle);
/// Null unless the handle is live.
HandleSlot* HandlePoolGetHandlePointer(HandlePool*, void* handle);
/// The first live handle of this type whose user word is `value`, or null.
void* HandlePoolFindHandle(HandlePool*, unsigned int word, unsigned int type, void const* value);

// These work on the common pool. Any thread may create and destroy handles, search for them and change their use counts. The other fields
// of a handle are for one thread at a time. For null and for handles that were destroyed, every field reads as 0.

/// Forgets all handles. The runtime doesn't need it: the pool is empty at first.
void HandleInit();
/// Makes the locks and returns the one that guards the pool.
CriticalSection* HandleThreadInit();
void HandleDeinit();

/// A drawing object gets its functions from the output solution that `parent` belongs to.
void* Win32VCreateHandle(void* parent, unsigned int type);
/// Doesn't destroy its children, nor what its user words point to.
void Win32VDestroyHandle(void* handle);
int Win32VIsValidHandle(void* handle, unsigned int type);
unsigned int Win32VGetHandleType(void* handle);
void* Win32VGetHandleParent(void* handle);
/// The handle itself or its nearest ancestor of this type.
void* Win32VGetHandleParentByType(void* handle, unsigned int type);
HandleSlot* Win32VGetHandlePointerFunc(void* handle);

void* Win32VGetHandleUserData(void* handle, unsigned int word);
/// Returns the word that was there.
void* Win32VSetHandleUserData(void* handle, unsigned int word, void* value);
void* Win32VGetHandleByUserData(void const* value, unsigned int word, unsigned int type);

/// The count is the caller's own: handles live until they are destroyed.
unsigned int Win32VGetHandleUseCount(void* handle);
unsigned int Win32VIncrementHandleUseCount(void* handle);
/// -1 when the count is 0 already.
int Win32VDecrementHandleUseCount(void* handle);
}

namespace qel {

/// The record in user word 0 of a live handle of this type; null for any other handle.
void* recordOf(void* handle, unsigned int type);

/// Copies the record into a block of its own, and makes a handle with the block in user word 0. Null when memory runs out.
template<typename Record>
void* createHandleFor(Record record, unsigned int type)
{
    auto* const block = static_cast<Record*>(SYSNativeAlloc(sizeof(Record)));
    void* const handle = block ? Win32VCreateHandle(nullptr, type) : nullptr;
    if (!handle) {
        SYSNativeFree(block);
        return nullptr;
    }
    record.block = SYSNativeHandle(block);
    *block = record;
    Win32VSetHandleUserData(handle, 0, block);
    return handle;
}

}
