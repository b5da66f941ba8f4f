#pragma once

#include "rq_core/win32v/rqcore/hash_tables.h"

extern "C" {

// A set is for one thread at a time. The results are those of hash_tables.h; without a set, functions that change it return 0xFFFFFFFF.

HVSET__* SPSetCreate(unsigned int keyKind);
/// 2 when this is no set.
unsigned int SPSetDestroy(HVSET__*);
/// Adds a copy of the data, which is the set's own, and writes its address to `out`. In a set of pointers this new address is the element,
/// whatever the data say. The size of a text includes its end.
unsigned int SPSetAddPointer(HVSET__*, void const* data, unsigned int size, void* out);
unsigned int SPSetAddReference(HVSET__*, void const* element);
unsigned int SPSetAddLong(HVSET__*, int element);
unsigned int SPSetAddString(HVSET__*, void const* element);
unsigned int SPSetRemovePointer(HVSET__*, void const* element);
unsigned int SPSetRemoveLong(HVSET__*, int element);
unsigned int SPSetRemoveString(HVSET__*, void const* element);
unsigned int SPSetRemoveAll(HVSET__*);
unsigned int SPSetSize(HVSET__*);
int SPSetContainsPointer(HVSET__*, void const* element);
int SPSetContainsLong(HVSET__*, int element);
int SPSetContainsString(HVSET__*, void const* element);
unsigned int SPSetResetIterator(HVSET__*);
int SPSetHasNext(HVSET__*);
/// The next element; at the end null or, for numbers, 0.
void* SPSetNextPointer(HVSET__*);
void* SPSetNextString(HVSET__*);
int SPSetNextLong(HVSET__*);
unsigned int SPSetCreateIterator(HVSET__*, SPIter*);
}

/// User word 0 of a set's handle.
struct SPSetRecord {
    HVMEM__* block;
    HVHASH__* table; ///< its keys are the elements
    unsigned int keyKind;
};
