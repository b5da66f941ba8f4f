#pragma once

#include "rq_core/util/Handles.h"

#include <cstddef>

// Hash tables behind handles:
//
//     HVHASH__* const table = SPHashCreate(SPKEY_STRING);
//     SPHashAddByString(table, "width", &width, sizeof width, nullptr); // the table keeps a copy
//     void* value;
//     if (SPHashGetByString(table, "width", &value) == 0)
//         width = *static_cast<int*>(value);
//     SPIter entries;
//     SPHashCreateIterator(table, &entries);
//     for (void* key; SPIterNext(&entries, &key, &value) == 0;)
//         std::puts(static_cast<char*>(key));
//     SPHashDestroy(table);
//
// A table is for one thread at a time. Functions return 0 when they succeed and 1 when they don't, unless they say otherwise. Pass the
// address of a `void*` for `out`, and for `key` and `value` at the end of an argument list, or null if you don't need it.

/// What the keys of a table are, whichever function they are passed to.
enum SPKeyKind : unsigned int {
    SPKEY_POINTER = 1,
    SPKEY_STRING = 2, ///< 8-bit text
    SPKEY_LONG = 3,   ///< 32 bits with a sign
    SPKEY_WIDE = 4,   ///< UTF-16 text
};

struct SPIter;

extern "C" {

/// Null for a kind that is no SPKeyKind.
HVHASH__* SPHashCreate(unsigned int keyKind);
/// 2 when this is no table.
unsigned int SPHashDestroy(HVHASH__*);

/// Adds a copy of the value and writes its address to `out`; with size 0 the value is held by reference. An entry with this key is
/// replaced.
unsigned int SPHashAddByPointer(HVHASH__*, void const* key, void const* value, unsigned int size, void* out);
unsigned int SPHashAddByString(HVHASH__*, void const* key, void const* value, unsigned int size, void* out);
unsigned int SPHashAddByLong(HVHASH__*, int key, void const* value, unsigned int size, void* out);
unsigned int SPHashAddReferenceByPointer(HVHASH__*, void const* key, void* value);
unsigned int SPHashAddReferenceByString(HVHASH__*, void const* key, void* value);
unsigned int SPHashAddReferenceByLong(HVHASH__*, int key, void* value);

/// `out` stays as it is when the key isn't there.
unsigned int SPHashGetByPointer(HVHASH__*, void const* key, void* out);
unsigned int SPHashGetByLong(HVHASH__*, int key, void* out);
/// `out` becomes null when the key isn't there.
unsigned int SPHashGetByString(HVHASH__*, void const* key, void* out);

unsigned int SPHashRemoveByPointer(HVHASH__*, void const* key);
unsigned int SPHashRemoveByString(HVHASH__*, void const* key);
unsigned int SPHashRemoveByLong(HVHASH__*, int key);
unsigned int SPHashRemoveAll(HVHASH__*);

int SPHashContainsPointerKey(HVHASH__*, void const* key);
int SPHashContainsStringKey(HVHASH__*, void const* key);
int SPHashContainsLongKey(HVHASH__*, int key);
/// Whether a value lies at this address.
int SPHashContainsValue(HVHASH__*, void const* value);
/// Whether the value of this key is there and held by reference.
int SPHashIsElementReference(HVHASH__*, void const* key);
/// 0xFFFFFFFF when this is no table.
unsigned int SPHashSize(HVHASH__*);

// A table has a cursor of its own, for one user. After a change it has to be reset, unless only the entry that it gave last was removed.

unsigned int SPHashResetIterator(HVHASH__*);
int SPHashHasNext(HVHASH__*);
/// 2 at the end.
unsigned int SPHashNext(HVHASH__*, void* key, void* value);

/// Returns 0. Without a table the iterator stays as it is.
unsigned int SPHashCreateIterator(HVHASH__*, SPIter*);
int SPIterHasNext(SPIter*);
/// 2 at the end.
unsigned int SPIterNext(SPIter*, void* key, void* value);
/// The next key; at the end null or, for numbers, 0.
void* SPIterNextPointer(SPIter*);
void* SPIterNextString(SPIter*);
int SPIterNextLong(SPIter*);
unsigned int SPIterReset(SPIter*);
}

// The records behind the handles.

/// Followed by the table's own copies of the value and of a text that is the key.
struct SPHashEntry {
    HVMEM__* block;
    void const* key;
    HVMEM__* valueBlock; ///< the table's own copy; null for a reference
    void* value;
    SPHashEntry* next; ///< in the same bucket
    unsigned int hash;
    unsigned int size; ///< with what follows
};
static_assert(sizeof(SPHashEntry) % alignof(std::max_align_t) == 0, "the value follows");

struct SPHashBlock {
    SPHashBlock* previous;
    std::size_t size; ///< with this head
};

/// The memory of a table's entries. Small ones are cut from blocks that stay until the table is emptied; a large one has its own.
struct SPHashStore {
    SPHashBlock* blocks;   ///< the latest
    unsigned char* unused; ///< in the latest block
    std::size_t unusedSize;
    SPHashEntry* freed[17]; ///< small entries to use again, by their size in steps of 16 bytes
    unsigned int largeCount;
};

/// A place in the order of a table: bucket after bucket, in each the oldest entry first.
struct SPHashCursor {
    int bucket; ///< -1 before the first step
    SPHashEntry* next;
};

/// User word 0 of a table's handle.
struct SPHashRecord {
    HVMEM__* block;
    SPHashEntry** buckets; ///< the first entry of each
    unsigned int keyKind;
    unsigned int count;
    unsigned int bucketCount;  ///< a power of two
    unsigned int chainedCount; ///< entries that are not the first in their bucket
    SPHashCursor cursor;
    unsigned char unused48[8];
    unsigned int (*hash)(void const* key);
    SPHashStore store;
};
static_assert(offsetof(SPHashRecord, cursor) == 32 && offsetof(SPHashRecord, hash) == 56);

/// A cursor over a hash table or a set, owned by the caller. It needs no clean-up and holds until the table changes; only the entry that it
/// gave last may be removed.
struct SPIter {
    HVHASH__* table;
    SPHashCursor cursor;
};
static_assert(sizeof(SPIter) == 24);

namespace qel {

/// Adds a copy of the data under itself: a text by what it says, anything else by the address of the copy, which is returned. Null when
/// there is nothing to copy or memory runs out.
void* addCopyAsKey(HVHASH__*, void const* data, unsigned int size);

}
