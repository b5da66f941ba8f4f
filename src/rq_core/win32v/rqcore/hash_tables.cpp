/*
 * Implements chained hash tables that callers know only by handle: a call turns its handle into an
 * SPHashRecord and works on that. An addition builds the complete entry first, looks for its key,
 * links the entry at the end of its bucket and then may double the buckets. Entries don't move
 * when the buckets do, so the address of a copied value holds until its entry is replaced or
 * removed. Linking and unlinking must keep count and chainedCount right, because growth is decided
 * by them. Small entries come from blocks owned by the table and are used again through lists
 * sorted by size.
 */
#include "rq_core/win32v/rqcore/hash_tables.h"

#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_functions.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <algorithm>
#include <cassert>
#include <cstdint>
#include <cstring>
#include <functional>
#include <type_traits>
#include <utility>

#include <sys/mman.h>

namespace {

constexpr unsigned int FAILED = 1;
constexpr unsigned int AT_END = 2;
constexpr unsigned int NO_TABLE = 2;

constexpr unsigned int FIRST_BUCKETS = 64;
constexpr std::size_t BUCKET_SIZE = sizeof(SPHashEntry*);
// Keeps the byte size of the buckets within 32 bits. As grow() doubles only up to half of this,
// the last step is from 2^27 to 2^28 buckets, and a bucket number always fits into the int of a
// cursor.
constexpr unsigned int MOST_BUCKETS = 0xFFFFFFFF / BUCKET_SIZE;
// A table grows when both are exceeded: entries for each bucket, and the part of the buckets that is occupied.
constexpr double FULL = 0.65;
constexpr double SPREAD = 0.5;

/// Sizes of entries are multiples of this, so that each is aligned.
constexpr unsigned int ENTRY_STEP = alignof(std::max_align_t);
// There are 17 lists, and list 0 stays empty because no entry has size 0. That leaves 16 steps of
// 16 bytes: entries of up to 256 bytes are small.
constexpr unsigned int LARGEST_SMALL_ENTRY = (std::extent_v<decltype(SPHashStore::freed)> - 1) * ENTRY_STEP;

// The C library keeps freed blocks of up to 1 KB for the next table. It gives larger ones back to the system, which is slower.
constexpr std::size_t SMALL_BLOCK = 1024;
constexpr std::size_t LARGE_PAGE = 1 << 21;
constexpr std::size_t LARGE_BLOCK = 4 * LARGE_PAGE;
/// From here on a table takes large blocks.
constexpr unsigned int MANY_BUCKETS = 1 << 17;

/// A number in the place of a pointer.
void const* toKey(int number)
{
    // Widening to intptr_t keeps the sign: -1 becomes a pointer with all 64 bits set, and
    // toNumber() gets -1 back from the low 32.
    return reinterpret_cast<void const*>(std::intptr_t{number});
}

int toNumber(void const* key)
{
    return static_cast<int>(reinterpret_cast<std::intptr_t>(key));
}

SPHashRecord* findRecord(HVHASH__* table)
{
    // Null when the handle has no record of this type, which the callers check before they touch
    // the table.
    return static_cast<SPHashRecord*>(qel::recordOf(table, HANDLE_HASH));
}

bool areEqual(unsigned int keyKind, void const* a, void const* b)
{
    // Must agree with the hash function chosen in SPHashCreate(): keys that are equal here need
    // equal hashes, or find() looks in the wrong bucket. Numbers compare by their low 32 bits,
    // pointers by all 64, although only the low 32 bits of a pointer are hashed.
    switch (keyKind) {
    case SPKEY_STRING:
        return std::strcmp(static_cast<char const*>(a), static_cast<char const*>(b)) == 0;
    case SPKEY_LONG:
        return toNumber(a) == toNumber(b);
    case SPKEY_WIDE:
        return SPStringCompare(static_cast<unsigned short const*>(a), static_cast<unsigned short const*>(b)) == 0;
    default:
        return a == b;
    }
}

/// The link to the entry with this key, or the null link at the end of its bucket.
SPHashEntry** find(SPHashRecord const& table, void const* key, unsigned int hash)
{
    // The mask replaces a division and works only because the number of buckets is a power of two.
    // With 64 buckets, hash 70 gives 70 & 63 = bucket 6. Comparing the stored hashes first spares
    // most comparisons of texts.
    SPHashEntry** link = &table.buckets[hash & (table.bucketCount - 1)];
    while (*link && ((*link)->hash != hash || !areEqual(table.keyKind, (*link)->key, key)))
        link = &(*link)->next;
    // Returning the link instead of the entry lets remove() unhook an entry and append() add one
    // without looking for the predecessor again.
    return link;
}

SPHashEntry** find(SPHashRecord const& table, void const* key)
{
    return find(table, key, table.hash(key));
}

SPHashEntry* findEntry(HVHASH__* table, void const* key)
{
    SPHashRecord const* const record = findRecord(table);
    return record ? *find(*record, key) : nullptr;
}

/// Whether a link is the start of a bucket, not the `next` of an entry.
bool isBucket(SPHashRecord const& table, SPHashEntry* const* link)
{
    // The link may lie inside an entry, outside the array of buckets. std::less orders such
    // unrelated pointers reliably, which a plain < doesn't promise.
    return !std::less<>()(link, table.buckets) && std::less<>()(link, table.buckets + table.bucketCount);
}

/// Every access to a large table goes to another page of memory. With huge pages most of them are quick.
void* allocatePages(std::size_t size)
{
    if (size < LARGE_PAGE)
        return SYSNativeAlloc(static_cast<unsigned int>(size));
    void* const pages = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (pages == MAP_FAILED)
        return nullptr;
    // Only advice, so the result doesn't matter: the pages are usable without it.
    madvise(pages, size, MADV_HUGEPAGE);
    return pages;
}

void freePages(void* pages, std::size_t size)
{
    // The size decides how the memory is given back, so it must be the one passed to
    // allocatePages(). For buckets the change comes at 262144, which take 2 MB.
    if (size < LARGE_PAGE)
        SYSNativeFree(pages);
    else
        munmap(pages, size);
}

bool addBlock(SPHashRecord& table)
{
    std::size_t const size = table.bucketCount < MANY_BUCKETS ? SMALL_BLOCK : LARGE_BLOCK;
    auto* const block = static_cast<SPHashBlock*>(allocatePages(size));
    if (!block)
        return false;
    *block = {table.store.blocks, size};
    table.store.blocks = block;
    // Entries start behind the head of the block. Whatever was left in the previous block isn't
    // used any more, but it is freed with that block.
    table.store.unused = reinterpret_cast<unsigned char*>(block + 1);
    table.store.unusedSize = size - sizeof *block;
    return true;
}

void* cutFromBlock(SPHashRecord& table, std::size_t size)
{
    SPHashStore& store = table.store;
    // A new block has room for any small entry: even one of 1024 bytes keeps 1008 after its head,
    // and 256 is the most that is asked for.
    if (store.unusedSize < size && !addBlock(table))
        return nullptr;
    store.unusedSize -= size;
    return std::exchange(store.unused, store.unused + size);
}

/// Null when memory runs out. Only the block and the size are set.
SPHashEntry* allocateEntry(SPHashRecord& table, std::size_t neededSize)
{
    // Rounds up to the next step: 58 bytes become 64 and belong to list 4. The size is stored in
    // 32 bits, hence the limit that follows.
    std::size_t const size = (neededSize + ENTRY_STEP - 1) / ENTRY_STEP * ENTRY_STEP;
    if (size > 0xFFFFFFFF)
        return nullptr;
    SPHashStore& store = table.store;
    void* block;
    if (size > LARGEST_SMALL_ENTRY) {
        block = SYSNativeAlloc(static_cast<unsigned int>(size));
        // Counts only blocks that were really allocated, since freeAllEntries() walks the table
        // until this number is 0.
        store.largeCount += block ? 1 : 0;
    } else {
        SPHashEntry*& freed = store.freed[size / ENTRY_STEP];
        block = freed ? std::exchange(freed, freed->next) : cutFromBlock(table, size);
    }
    auto* const entry = static_cast<SPHashEntry*>(block);
    if (entry) {
        entry->block = SYSNativeHandle(block);
        entry->size = static_cast<unsigned int>(size);
    }
    return entry;
}

void freeEntry(SPHashStore& store, SPHashEntry* entry)
{
    if (entry->size > LARGEST_SMALL_ENTRY) {
        SYSNativeFree(entry);
        --store.largeCount;
    } else {
        // A small entry keeps its size while it waits in the list, but its `next` now belongs to
        // the list. Whoever walks a bucket must have read `next` before.
        entry->next = std::exchange(store.freed[entry->size / ENTRY_STEP], entry);
    }
}

void remove(SPHashRecord& table, SPHashEntry** link)
{
    assert(*link);
    SPHashEntry* const entry = std::exchange(*link, (*link)->next);
    // After the exchange the link leads to the successor. If there is one, either it moves up to
    // be first or the removed entry was chained itself; both ways one chained entry less. Without
    // a successor the entry was chained only if the link isn't the bucket. Removing the sole entry
    // of a bucket changes nothing here.
    if (*link || !isBucket(table, link))
        --table.chainedCount;
    --table.count;
    freeEntry(table.store, entry);
}

/// `link` is the end of a bucket.
void append(SPHashRecord& table, SPHashEntry** link, SPHashEntry* entry)
{
    assert(!*link);
    *link = entry;
    if (!isBucket(table, link))
        ++table.chainedCount;
    ++table.count;
}

/// Entries lie all over the memory. Asked for ahead of time, they are there when the walk through the table reaches them.
void prefetchEntryAfter(SPHashRecord const& table, unsigned int bucket)
{
    constexpr unsigned int AHEAD = 16;
    // The check keeps the read inside the array. An empty bucket does no harm, as prefetching a
    // null pointer doesn't fault.
    if (bucket + AHEAD < table.bucketCount)
        __builtin_prefetch(table.buckets[bucket + AHEAD]);
}

/// The first bucket with an entry from this one on, or the number of buckets.
unsigned int occupiedFrom(SPHashRecord const& table, unsigned int bucket)
{
    for (; bucket < table.bucketCount; ++bucket) {
        prefetchEntryAfter(table, bucket);
        if (table.buckets[bucket])
            break;
    }
    return bucket;
}

SPHashEntry** allocateBuckets(unsigned int count)
{
    return static_cast<SPHashEntry**>(allocatePages(count * BUCKET_SIZE));
}

void freeBuckets(SPHashEntry** buckets, unsigned int count)
{
    freePages(buckets, count * BUCKET_SIZE);
}

/// Doubles the buckets. Without memory for more they only get fuller.
void grow(SPHashRecord& table)
{
    unsigned int const oldCount = table.bucketCount;
    SPHashEntry** const buckets = oldCount <= MOST_BUCKETS / 2 ? allocateBuckets(2 * oldCount) : nullptr;
    if (!buckets)
        return;
    // Starts as if all entries were chained; each new bucket that turns out to be occupied then
    // takes one off.
    table.chainedCount = table.count;
    for (unsigned int bucket = 0; bucket < oldCount; ++bucket) {
        prefetchEntryAfter(table, bucket);
        // One more bit of the hash counts now.
        SPHashEntry** ends[] = {&buckets[bucket], &buckets[bucket + oldCount]};
        // Entries are relinked, not copied, and keep their order. With 64 old buckets, hashes 6
        // and 70 share bucket 6; 70 & 64 is set, so that entry goes to bucket 6 + 64 = 70. Writing
        // through `end` touches only entries already passed, so `entry->next` is still the old
        // link when the loop reads it.
        for (SPHashEntry* entry = table.buckets[bucket]; entry; entry = entry->next) {
            SPHashEntry**& end = ends[entry->hash & oldCount ? 1 : 0];
            *end = entry;
            end = &entry->next;
        }
        *ends[0] = nullptr;
        *ends[1] = nullptr;
        table.chainedCount -= (buckets[bucket] ? 1 : 0) + (buckets[bucket + oldCount] ? 1 : 0);
    }
    freeBuckets(std::exchange(table.buckets, buckets), oldCount);
    table.bucketCount = 2 * oldCount;
}

unsigned int textSize(unsigned int keyKind, void const* key)
{
    // In bytes with the terminator. 0 means that the key is no text and makeEntry() stores the
    // pointer itself.
    switch (keyKind) {
    case SPKEY_STRING:
        return static_cast<unsigned int>(std::strlen(static_cast<char const*>(key))) + 1;
    case SPKEY_WIDE:
        return (SPStringLength(static_cast<unsigned short const*>(key)) + 1) * 2;
    default:
        return 0;
    }
}

/// An entry for insert() with the key and, unless its size is 0, a copy of the value. Null when memory runs out.
SPHashEntry* makeEntry(SPHashRecord& table, void const* key, void const* value, unsigned int valueSize)
{
    unsigned int const keySize = textSize(table.keyKind, key);
    // The key follows the value, at an even offset because UTF-16 needs it. A 4-byte value and the
    // key "width" give offset 48 + 4 = 52 and 52 + 6 = 58 bytes; a 3-byte value is padded to the
    // same offset.
    std::size_t const keyOffset = sizeof(SPHashEntry) + valueSize + valueSize % 2;
    SPHashEntry* const entry = allocateEntry(table, keyOffset + keySize);
    if (!entry)
        return nullptr;
    // Copies are made before insert() removes an old entry, so key and value may point into the
    // very entry that is replaced.
    entry->key = keySize > 0 ? std::memcpy(reinterpret_cast<unsigned char*>(entry) + keyOffset, key, keySize) : key;
    entry->value = valueSize > 0 ? std::memcpy(entry + 1, value, valueSize) : const_cast<void*>(value);
    entry->valueBlock = valueSize > 0 ? SYSNativeHandle(entry->value) : nullptr;
    return entry;
}

/// Replaces an entry with an equal key.
void insert(SPHashRecord& table, SPHashEntry* entry)
{
    // Drops the upper half of a pointer passed as a number, so that a walk hands out the same key
    // whichever function added it.
    if (table.keyKind == SPKEY_LONG)
        entry->key = toKey(toNumber(entry->key));
    entry->hash = table.hash(entry->key);
    entry->next = nullptr;
    SPHashEntry** link = find(table, entry->key, entry->hash);
    if (*link) {
        // The new value refers to the table's own copy of the old one: keep it, since replacing the entry would free it.
        if ((*link)->valueBlock && (*link)->value == entry->value) {
            // Only a value held by reference can get here, as a copy would lie in the new entry.
            // The old entry keeps its valueBlock, so the value still counts as the table's own.
            freeEntry(table.store, entry);
            return;
        }
        remove(table, link);
        // The link now leads to the successor of the removed entry, but append() needs the end of
        // the bucket. A replaced entry therefore becomes the youngest there.
        link = find(table, entry->key, entry->hash);
    }
    append(table, link, entry);
    // The difference is the number of occupied buckets. With 64 buckets the table grows once it
    // has at least 42 entries and 33 occupied buckets; with many collisions it waits, since more
    // buckets would help little.
    if (table.count > FULL * table.bucketCount && table.count - table.chainedCount > SPREAD * table.bucketCount)
        grow(table);
}

void handOut(void* out, void const* pointer)
{
    if (out)
        std::memcpy(out, &pointer, sizeof pointer);
}

constexpr SPHashCursor START = {-1, nullptr};

unsigned int bucketAfter(SPHashCursor const& cursor)
{
    return static_cast<unsigned int>(cursor.bucket + 1);
}

bool hasNext(SPHashRecord const& table, SPHashCursor const& cursor)
{
    // At START any entry at all will do, so no bucket is searched. Later the rest of the bucket
    // counts first, then the buckets behind it.
    return table.count > 0 && (cursor.bucket < 0 || cursor.next || occupiedFrom(table, bucketAfter(cursor)) < table.bucketCount);
}

/// The next entry, or null at the end. The cursor has left the entry behind already: it may be removed.
SPHashEntry* step(SPHashRecord const& table, SPHashCursor& cursor)
{
    SPHashEntry* entry = cursor.next;
    if (!entry) {
        unsigned int const bucket = occupiedFrom(table, bucketAfter(cursor));
        // The cursor stays as it is at the end, so further calls give null again.
        if (bucket == table.bucketCount)
            return nullptr;
        cursor.bucket = static_cast<int>(bucket);
        entry = table.buckets[bucket];
    }
    cursor.next = entry->next;
    return entry;
}

void freeAllEntries(SPHashRecord& table)
{
    // Only large entries need to be freed one by one, and the walk ends with the last of them; a
    // table of small entries isn't walked at all. Afterwards the buckets still hold old addresses,
    // so the caller has to clear them.
    for (SPHashCursor cursor = START; table.store.largeCount > 0;)
        freeEntry(table.store, step(table, cursor));
    while (SPHashBlock* const block = table.store.blocks) {
        table.store.blocks = block->previous;
        freePages(block, block->size);
    }
    table.store = {};
}

unsigned int handOutNext(SPHashRecord const* table, SPHashCursor* cursor, void* key, void* value)
{
    // Cleared before anything can fail: SPIterNextPointer() relies on this to return null at the
    // end or without a table.
    handOut(key, nullptr);
    handOut(value, nullptr);
    if (!table)
        return FAILED;
    SPHashEntry const* const entry = step(*table, *cursor);
    if (!entry)
        return AT_END;
    handOut(key, entry->key);
    handOut(value, entry->value);
    return 0;
}

}

HVHASH__* SPHashCreate(unsigned int keyKind)
{
    SPHashRecord table = {};
    table.keyKind = keyKind;
    table.bucketCount = FIRST_BUCKETS;
    table.cursor = START;
    switch (keyKind) {
    case SPKEY_POINTER:
    case SPKEY_LONG:
        table.hash = SPHashLongKey;
        break;
    case SPKEY_STRING:
        table.hash = SPHashCharKey;
        break;
    case SPKEY_WIDE:
        table.hash = SPHashWideKey;
        break;
    default:
        return nullptr;
    }
    table.buckets = allocateBuckets(FIRST_BUCKETS);
    if (!table.buckets)
        return nullptr;
    // Searches and walks stop at null, so each bucket needs it before the first use.
    std::fill_n(table.buckets, FIRST_BUCKETS, nullptr);
    void* const handle = qel::createHandleFor(table, HANDLE_HASH);
    if (!handle)
        freeBuckets(table.buckets, FIRST_BUCKETS);
    return static_cast<HVHASH__*>(handle);
}

unsigned int SPHashDestroy(HVHASH__* table)
{
    SPHashRecord* const record = findRecord(table);
    if (!record)
        return NO_TABLE;
    // This needs the handle and the record, so it comes first. The record then still has its
    // buckets and their number, which are needed to free them before the record itself goes.
    SPHashRemoveAll(table);
    freeBuckets(record->buckets, record->bucketCount);
    SYSNativeFree(record);
    Win32VDestroyHandle(table);
    return 0;
}

unsigned int SPHashAddByPointer(HVHASH__* table, void const* key, void const* value, unsigned int size, void* out)
{
    SPHashRecord* const record = findRecord(table);
    if (!record)
        return FAILED;
    SPHashEntry* const entry = makeEntry(*record, key, value, size);
    if (!entry)
        return FAILED;
    insert(*record, entry);
    // With a copied value insert() never discards the new entry, so its address is valid here,
    // even if the table has just grown. For a reference `out` stays untouched.
    if (size > 0)
        handOut(out, entry->value);
    return 0;
}

unsigned int SPHashAddByString(HVHASH__* table, void const* key, void const* value, unsigned int size, void* out)
{
    return SPHashAddByPointer(table, key, value, size, out);
}

unsigned int SPHashAddByLong(HVHASH__* table, int key, void const* value, unsigned int size, void* out)
{
    return SPHashAddByPointer(table, toKey(key), value, size, out);
}

unsigned int SPHashAddReferenceByPointer(HVHASH__* table, void const* key, void* value)
{
    return SPHashAddByPointer(table, key, value, 0, nullptr);
}

unsigned int SPHashAddReferenceByString(HVHASH__* table, void const* key, void* value)
{
    return SPHashAddByPointer(table, key, value, 0, nullptr);
}

unsigned int SPHashAddReferenceByLong(HVHASH__* table, int key, void* value)
{
    return SPHashAddByPointer(table, toKey(key), value, 0, nullptr);
}

unsigned int SPHashGetByPointer(HVHASH__* table, void const* key, void* out)
{
    SPHashEntry const* const entry = findEntry(table, key);
    if (!entry)
        return FAILED;
    handOut(out, entry->value);
    return 0;
}

unsigned int SPHashGetByLong(HVHASH__* table, int key, void* out)
{
    return SPHashGetByPointer(table, toKey(key), out);
}

unsigned int SPHashGetByString(HVHASH__* table, void const* key, void* out)
{
    // The lookup leaves `out` alone when it fails, so it is cleared here.
    unsigned int const result = SPHashGetByPointer(table, key, out);
    if (result != 0)
        handOut(out, nullptr);
    return result;
}

unsigned int SPHashRemoveByPointer(HVHASH__* table, void const* key)
{
    SPHashRecord* const record = findRecord(table);
    SPHashEntry** const link = record ? find(*record, key) : nullptr;
    if (!link || !*link)
        return FAILED;
    remove(*record, link);
    return 0;
}

unsigned int SPHashRemoveByString(HVHASH__* table, void const* key)
{
    return SPHashRemoveByPointer(table, key);
}

unsigned int SPHashRemoveByLong(HVHASH__* table, int key)
{
    return SPHashRemoveByPointer(table, toKey(key));
}

unsigned int SPHashRemoveAll(HVHASH__* table)
{
    SPHashRecord* const record = findRecord(table);
    if (!record)
        return FAILED;
    freeAllEntries(*record);
    record->cursor = START;
    // The buckets keep the number they have grown to; filling the table again doesn't have to
    // repeat the growth.
    std::fill_n(record->buckets, record->bucketCount, nullptr);
    record->count = 0;
    record->chainedCount = 0;
    return 0;
}

int SPHashContainsPointerKey(HVHASH__* table, void const* key)
{
    // Asks for the entry, not for its value, so a key with a null value counts as contained.
    return SPHashGetByPointer(table, key, nullptr) == 0;
}

int SPHashContainsStringKey(HVHASH__* table, void const* key)
{
    return SPHashContainsPointerKey(table, key);
}

int SPHashContainsLongKey(HVHASH__* table, int key)
{
    return SPHashContainsPointerKey(table, toKey(key));
}

int SPHashContainsValue(HVHASH__* table, void const* value)
{
    SPHashRecord const* const record = findRecord(table);
    if (!record)
        return 0;
    // A cursor of its own leaves the table's iteration undisturbed. The walk may visit every
    // entry, and a copied value is found only by the address of the copy.
    SPHashCursor cursor = START;
    SPHashEntry const* entry = step(*record, cursor);
    while (entry && entry->value != value)
        entry = step(*record, cursor);
    return entry != nullptr;
}

int SPHashIsElementReference(HVHASH__* table, void const* key)
{
    SPHashEntry const* const entry = findEntry(table, key);
    return entry && !entry->valueBlock;
}

unsigned int SPHashSize(HVHASH__* table)
{
    SPHashRecord const* const record = findRecord(table);
    return record ? record->count : 0xFFFFFFFF;
}

unsigned int SPHashResetIterator(HVHASH__* table)
{
    SPHashRecord* const record = findRecord(table);
    if (!record)
        return FAILED;
    record->cursor = START;
    return 0;
}

int SPHashHasNext(HVHASH__* table)
{
    SPHashRecord const* const record = findRecord(table);
    return record && hasNext(*record, record->cursor);
}

unsigned int SPHashNext(HVHASH__* table, void* key, void* value)
{
    SPHashRecord* const record = findRecord(table);
    return handOutNext(record, record ? &record->cursor : nullptr, key, value);
}

unsigned int SPHashCreateIterator(HVHASH__* table, SPIter* iterator)
{
    if (table)
        *iterator = {table, START};
    return 0;
}

int SPIterHasNext(SPIter* iterator)
{
    SPHashRecord const* const record = iterator ? findRecord(iterator->table) : nullptr;
    return record && hasNext(*record, iterator->cursor);
}

unsigned int SPIterNext(SPIter* iterator, void* key, void* value)
{
    return handOutNext(iterator ? findRecord(iterator->table) : nullptr, iterator ? &iterator->cursor : nullptr, key, value);
}

void* SPIterNextPointer(SPIter* iterator)
{
    void* key;
    SPIterNext(iterator, &key, nullptr);
    return key;
}

void* SPIterNextString(SPIter* iterator)
{
    return SPIterNextPointer(iterator);
}

int SPIterNextLong(SPIter* iterator)
{
    // The null at the end turns into 0, the same as for a key of 0. Where 0 can be a key,
    // SPIterHasNext() or the result of SPIterNext() tells them apart.
    return toNumber(SPIterNextPointer(iterator));
}

unsigned int SPIterReset(SPIter* iterator)
{
    if (!iterator)
        return FAILED;
    iterator->cursor = START;
    return 0;
}

void* qel::addCopyAsKey(HVHASH__* table, void const* data, unsigned int size)
{
    SPHashRecord* const record = findRecord(table);
    // For a table of texts the data must end with a terminator, since the key is measured by it
    // and not by `size`.
    SPHashEntry* const entry = record && size > 0 ? makeEntry(*record, data, data, size) : nullptr;
    if (!entry)
        return nullptr;
    bool const isText = record->keyKind == SPKEY_STRING || record->keyKind == SPKEY_WIDE;
    if (!isText)
        entry->key = entry->value;
    insert(*record, entry);
    return entry->value;
}
