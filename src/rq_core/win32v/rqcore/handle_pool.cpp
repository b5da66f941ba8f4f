/*
 * Gives out handles as numbers that encode a chunk and a slot, and turns them back into slots. The
 * HandlePool functions work on any pool and leave locking to the caller; the Win32V functions
 * apply them to the common pool. Changes that several threads may make at once go through
 * changePool(), while lookups take no lock and rely on the order in which chunks, counts and bits
 * are published. A free slot is kept zeroed, and creation, searches and cleanup depend on that.
 */
#include "rq_core/win32v/rqcore/handle_pool.h"

#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/global_data.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/output_solutions.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>
#include <iterator>
#include <mutex>
#include <type_traits>
#include <utility>

unsigned int const SET_FLAGS[32]
    = {0x80000000, 0x40000000, 0x20000000, 0x10000000, 0x08000000, 0x04000000, 0x02000000, 0x01000000, 0x00800000, 0x00400000, 0x00200000,
        0x00100000, 0x00080000, 0x00040000, 0x00020000, 0x00010000, 0x00008000, 0x00004000, 0x00002000, 0x00001000, 0x00000800, 0x00000400,
        0x00000200, 0x00000100, 0x00000080, 0x00000040, 0x00000020, 0x00000010, 0x00000008, 0x00000004, 0x00000002, 0x00000001};

namespace {

// A handle has its chunk's index in bits 12 to 27 and its slot's in bits 4 to 11. The other bits are the same in every handle.
constexpr unsigned int COMMON_BITS = 0xF000000F;
// Null lacks these bits, so it fails the test in findChunk() like any number that isn't a handle.
constexpr unsigned int MARK = 0x80000001;
constexpr unsigned int CHUNK_SHIFT = 12;
constexpr unsigned int SLOT_SHIFT = 4;

constexpr unsigned int MOST_CHUNKS = std::extent_v<decltype(HandlePool::chunks)>;
constexpr unsigned int SLOTS = std::extent_v<decltype(HandleChunk::entries)>;
constexpr unsigned int USER_WORDS = std::extent_v<decltype(HandleSlot::userData)>;
/// Handle numbers are used again, so a chain of parents can lead back to its start. Searches stop after this many.
constexpr int MOST_ANCESTORS = 65536;

/// Where to look for room in the common pool: no chunk of this type has any before this one. Types that share a place in the table
/// overwrite each other's hint.
struct RoomHint {
    unsigned int type;
    unsigned int chunk;
};
constinit RoomHint s_roomHints[64]{};

RoomHint& roomHint(unsigned int type)
{
    // Types 102 and 166, for example, both land on place 38. The type stored in the hint tells
    // whose it is.
    return s_roomHints[type % std::size(s_roomHints)];
}

// Looking a handle up and changing its words takes no lock. Other threads may create, destroy and search for handles meanwhile, so what
// they share is read and written atomically.

template<typename Word>
Word load(Word& word)
{
    // Pairs with store(): a thread that sees a new count, chunk pointer or bit also sees
    // everything written before it.
    return std::atomic_ref(word).load(std::memory_order_acquire);
}

template<typename Word>
void store(Word& word, Word value)
{
    std::atomic_ref(word).store(value, std::memory_order_release);
}

void* toHandle(unsigned int chunk, unsigned int slot)
{
    // Chunk 2 and slot 3 give 0x80000001 | 0x2000 | 0x30, which is 0x80002031.
    return qel::toHandle<void>(MARK | chunk << CHUNK_SHIFT | slot << SLOT_SHIFT);
}

unsigned int chunkOf(unsigned int number)
{
    return (number & ~COMMON_BITS) >> CHUNK_SHIFT;
}

unsigned int slotOf(unsigned int number)
{
    // The mask needs SLOTS to be a power of two. It also drops the chunk's bits, which lie above
    // the slot's.
    return number >> SLOT_SHIFT & (SLOTS - 1);
}

bool isInUse(HandleChunk& chunk, unsigned int slot)
{
    // Slot 33 is the second highest bit of word 1, 0x40000000.
    return load(chunk.inUse[slot / 32]) & SET_FLAGS[slot % 32];
}

void setInUse(HandleChunk& chunk, unsigned int slot, bool inUse)
{
    unsigned int& word = chunk.inUse[slot / 32];
    unsigned int const flag = SET_FLAGS[slot % 32];
    // Only the write is atomic, not the whole update, so two threads must not do this at once. The
    // bit must really change, or `used` drifts away from the number of bits that are set.
    store(word, inUse ? word | flag : word & ~flag);
    chunk.used += inUse ? 1 : -1;
}

/// The chunk of a live handle, or null.
HandleChunk* findChunk(HandlePool* pool, unsigned int number)
{
    // The count is checked before the pointer is read, since entries at or past it may not be
    // filled. A stale handle passes once its slot has been given out again.
    if ((number & COMMON_BITS) != MARK || chunkOf(number) >= load(pool->chunkCount))
        return nullptr;
    HandleChunk* const chunk = load(pool->chunks[chunkOf(number)]);
    return chunk && isInUse(*chunk, slotOf(number)) ? chunk : nullptr;
}

/// The index of the first chunk of this type with a free slot, or the number of chunks.
unsigned int findRoom(HandlePool* pool, unsigned int type)
{
    auto const hasRoom = [type](HandleChunk const* chunk) { return chunk && chunk->type == type && chunk->used < SLOTS; };
    RoomHint& hint = roomHint(type);
    // Hints describe the common pool alone. Any other pool is searched from its first chunk and
    // leaves them untouched.
    bool const isCommon = pool == gWin32VCommonHandlePool;
    // The pool may have been emptied since the hint was written.
    unsigned int index = isCommon && hint.type == type ? std::min(hint.chunk, pool->chunkCount) : 0;
    while (index < pool->chunkCount && !hasRoom(pool->chunks[index]))
        ++index;
    // When no chunk has room this stores the number of chunks, which is just where addChunk() puts
    // the next one.
    if (isCommon)
        hint = {type, index};
    return index;
}

bool addChunk(HandlePool* pool, unsigned int type)
{
    if (pool->chunkCount == MOST_CHUNKS)
        return false;
    auto* const chunk = static_cast<HandleChunk*>(SYSNativeAlloc(sizeof(HandleChunk)));
    if (!chunk)
        return false;
    std::memset(chunk, 0, sizeof *chunk);
    chunk->block = SYSNativeHandle(chunk);
    chunk->type = type;
    chunk->slotsAddress = chunk->entries;
    chunk->inUseAddress = chunk->inUse;
    // The pointer goes in before the count is raised. The other way round, a lookup without a lock
    // could accept an index whose chunk isn't there yet.
    store(pool->chunks[pool->chunkCount], chunk);
    store(pool->chunkCount, pool->chunkCount + 1);
    return true;
}

/// The slot for the next handle: one that was never used, else the first free one. SLOTS when there is none.
unsigned int takeSlot(HandleChunk& chunk)
{
    // Taking unused slots first puts off the reuse of numbers: a destroyed handle's slot isn't
    // given out again until all 256 of its chunk have been.
    if (chunk.nextFresh < SLOTS)
        return chunk.nextFresh++;
    unsigned int slot = 0;
    while (slot < SLOTS && chunk.inUse[slot / 32] == 0xFFFFFFFF)
        slot += 32;
    // Bits count from the highest, so the leading ones are the slots taken before the first gap.
    // If word 1 is 0xE0000000, the result is 32 + 3 = 35.
    return slot < SLOTS ? slot + static_cast<unsigned int>(std::countl_one(chunk.inUse[slot / 32])) : SLOTS;
}

HandleSlot* slotBehind(void* handle)
{
    return HandlePoolGetHandlePointer(gWin32VCommonHandlePool, handle);
}

/// Guards the common pool for hosts that have made no lock. Recursive, since the end of a handle ends the table of its extra data.
constinit std::recursive_mutex s_poolMutex;

/// Runs `body` while no other thread changes the common pool.
template<typename Body>
void changePool(Body&& body)
{
    CriticalSection* const lock = gGlobalBlock.poolLock;
    // Without a host lock this mutex is held until the function returns, so it covers the whole of
    // `body`.
    std::unique_lock guard(s_poolMutex, std::defer_lock);
    if (!lock)
        guard.lock();
    qel::lockedCall(lock, body);
}

/// The functions of a drawing object that belongs to `parent`.
void const* functionsFor(unsigned int type, void* parent)
{
    // Types that aren't drawing objects get null, and their parent isn't asked.
    switch (type) {
    case HANDLE_WINDOW:
        return Win32VGetWindowVtable(parent);
    case HANDLE_DC:
        return Win32VGetDCVtable(parent);
    case HANDLE_FONT_BANK:
        return Win32VGetFontBankVtable(parent);
    case HANDLE_PALETTE:
        return Win32VGetPaletteVtable(parent);
    case HANDLE_REGION:
        return Win32VGetRegionVtable(parent);
    case HANDLE_PRINTER:
        return Win32VGetPrinterVtable(parent);
    default:
        return nullptr;
    }
}

}

void HandlePoolInit(HandlePool* pool)
{
    std::memset(pool, 0, sizeof *pool);
}

void HandlePoolDeinit(HandlePool* pool)
{
    for (HandleChunk*& chunk : pool->chunks) {
        if (!chunk)
            continue;
        if (chunk->type == HANDLE_MEMORY) {
            // Free slots are visited too. They are zero, so they have no locks to undo and a null
            // block.
            for (HandleSlot const& slot : chunk->entries) {
                auto* const memory = static_cast<HVMEM__*>(slot.userData[0]);
                // The use count of a memory handle is its number of locks, and each is undone
                // before the block is freed.
                for (unsigned int locks = slot.useCount; locks > 0; --locks)
                    SYSNativeUnlock(memory);
                SYSNativeFree(memory);
            }
        }
        SYSNativeFree(std::exchange(chunk, nullptr));
    }
    pool->chunkCount = 0;
}

void* HandlePoolCreateHandle(HandlePool* pool, unsigned int type)
{
    unsigned int const index = findRoom(pool, type);
    // If nothing has room, `index` equals the old chunk count. addChunk() appends at exactly that
    // place, so `index` is valid below either way.
    if (index == pool->chunkCount && !addChunk(pool, type))
        return nullptr;
    HandleChunk& chunk = *pool->chunks[index];
    unsigned int const slot = takeSlot(chunk);
    // The bits show no free slot although `used` was below 256. Setting it to full makes the next
    // search pass this chunk instead of failing on it again.
    if (slot == SLOTS) {
        chunk.used = SLOTS;
        return nullptr;
    }
    // The type is written before the bit is set, so a thread that finds the handle live also finds
    // its type.
    chunk.entries[slot].type = type;
    setInUse(chunk, slot, true);
    return toHandle(index, slot);
}

void HandlePoolDestroyHandle(HandlePool* pool, void* handle)
{
    unsigned int const number = qel::handleNumber(handle);
    HandleChunk* const chunk = findChunk(pool, number);
    if (!chunk)
        return;
    // The slot has to be zeroed because creation fills in little more than the type; old user
    // words would otherwise turn up in the next handle.
    chunk->entries[slotOf(number)] = {};
    setInUse(*chunk, slotOf(number), false);
    RoomHint& hint = roomHint(chunk->type);
    // With a hint of 5, freeing a slot in chunk 2 lowers it to 2, or the room there would be
    // missed. A hint that belongs to another type is left alone.
    if (pool == gWin32VCommonHandlePool && hint.type == chunk->type)
        hint.chunk = std::min(hint.chunk, chunkOf(number));
}

HandleSlot* HandlePoolGetHandlePointer(HandlePool* pool, void* handle)
{
    unsigned int const number = qel::handleNumber(handle);
    HandleChunk* const chunk = findChunk(pool, number);
    return chunk ? &chunk->entries[slotOf(number)] : nullptr;
}

void* HandlePoolFindHandle(HandlePool* pool, unsigned int word, unsigned int type, void const* value)
{
    if (word >= USER_WORDS)
        return nullptr;
    for (unsigned int index = 0; index < pool->chunkCount; ++index) {
        HandleChunk* const chunk = pool->chunks[index];
        if (!chunk || chunk->type != type)
            continue;
        for (unsigned int slot = 0; slot < SLOTS; ++slot) {
            // The bit must be checked as well: a search for null would otherwise match the zeroed
            // words of free slots.
            if (load(chunk->entries[slot].userData[word]) == value && isInUse(*chunk, slot))
                return toHandle(index, slot);
        }
    }
    return nullptr;
}

void HandleInit()
{
    HandlePoolInit(gWin32VCommonHandlePool);
}

CriticalSection* HandleThreadInit()
{
    qel::fillSlot(gGlobalBlock.handleLock, "Data.Handle");
    return qel::fillSlot(gGlobalBlock.poolLock, "Data.Pool");
}

void HandleDeinit()
{
    // From here on changePool() falls back to its own mutex. The cleanup below takes no lock, so
    // no other thread may still be using the pool.
    gGlobalBlock.handleLock = nullptr;
    gGlobalBlock.poolLock = nullptr;
    HandlePoolDeinit(gWin32VCommonHandlePool);
}

void* Win32VCreateHandle(void* parent, unsigned int type)
{
    void* handle = nullptr;
    changePool([&] {
        void const* const functions = functionsFor(type, parent);
        handle = HandlePoolCreateHandle(gWin32VCommonHandlePool, type);
        // If creation failed, `handle` is null, the lookup gives null too, and null is returned.
        if (HandleSlot* const slot = slotBehind(handle)) {
            slot->functions = functions;
            slot->parent = parent;
        }
    });
    return handle;
}

void Win32VDestroyHandle(void* handle)
{
    changePool([&] {
        // The table must go first, since destroying the handle zeroes the slot and with it the
        // only pointer to the table. The field is cleared before the table is destroyed.
        if (HandleSlot* const slot = slotBehind(handle))
            SPHashDestroy(std::exchange(slot->extraData, nullptr));
        HandlePoolDestroyHandle(gWin32VCommonHandlePool, handle);
    });
}

int Win32VIsValidHandle(void* handle, unsigned int type)
{
    HandleSlot const* const slot = slotBehind(handle);
    return slot && slot->type == type;
}

unsigned int Win32VGetHandleType(void* handle)
{
    HandleSlot const* const slot = slotBehind(handle);
    return slot ? slot->type : 0;
}

void* Win32VGetHandleParent(void* handle)
{
    HandleSlot const* const slot = slotBehind(handle);
    return slot ? slot->parent : nullptr;
}

void* Win32VGetHandleParentByType(void* handle, unsigned int type)
{
    for (int i = 0; i < MOST_ANCESTORS; ++i) {
        // The handle itself is tested first. At the top of the chain the parent is null, which has
        // no slot, so the search ends there with null.
        HandleSlot const* const slot = slotBehind(handle);
        if (!slot)
            return nullptr;
        if (slot->type == type)
            return handle;
        handle = slot->parent;
    }
    return nullptr;
}

HandleSlot* Win32VGetHandlePointerFunc(void* handle)
{
    return slotBehind(handle);
}

void* Win32VGetHandleUserData(void* handle, unsigned int word)
{
    HandleSlot* const slot = slotBehind(handle);
    return slot && word < USER_WORDS ? load(slot->userData[word]) : nullptr;
}

void* Win32VSetHandleUserData(void* handle, unsigned int word, void* value)
{
    HandleSlot* const slot = slotBehind(handle);
    if (!slot || word >= USER_WORDS)
        return nullptr;
    // Reading and storing are separate steps, so two threads that set the same word could both get
    // the same previous value.
    void* const previous = slot->userData[word];
    store(slot->userData[word], value);
    return previous;
}

void* Win32VGetHandleByUserData(void const* value, unsigned int word, unsigned int type)
{
    void* handle = nullptr;
    // The search reads the chunk list without atomics and therefore needs the lock, unlike a
    // lookup by handle.
    changePool([&] { handle = HandlePoolFindHandle(gWin32VCommonHandlePool, word, type, value); });
    return handle;
}

unsigned int Win32VGetHandleUseCount(void* handle)
{
    HandleSlot* const slot = slotBehind(handle);
    return slot ? load(slot->useCount) : 0;
}

unsigned int Win32VIncrementHandleUseCount(void* handle)
{
    unsigned int count = 0;
    // The lock keeps two threads from reading the same count and losing one of the increments. A
    // dead handle gives 0.
    changePool([&] {
        if (HandleSlot* const slot = slotBehind(handle)) {
            count = slot->useCount + 1;
            store(slot->useCount, count);
        }
    });
    return count;
}

int Win32VDecrementHandleUseCount(void* handle)
{
    // This stays -1 for a dead handle as well. Going from 1 to 0 returns 0 and leaves the handle
    // alive.
    int count = -1;
    changePool([&] {
        HandleSlot* const slot = slotBehind(handle);
        if (slot && slot->useCount > 0) {
            store(slot->useCount, slot->useCount - 1);
            count = static_cast<int>(slot->useCount);
        }
    });
    return count;
}

void* qel::recordOf(void* handle, unsigned int type)
{
    HandleSlot const* const slot = slotBehind(handle);
    // The type check keeps a caller from reading, say, a vector's record as a hash table's.
    return slot && slot->type == type ? slot->userData[0] : nullptr;
}
