/*
 * Translates between numbers and names, using tables the caller supplies. Number to name is plain
 * indexing after a range check. For name to number, the first lookup loads a trie from a block of
 * bytes and publishes it in the caller's slot with an atomic exchange; later lookups read the slot
 * without taking the lock.
 */
#include "rq_core/io/StringTable.h"

#include "rq_core/io/IntegerTrie.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/NameTries.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"

#include <atomic>
#include <memory>

namespace qel {

namespace {

STRTBL_VARIANTtag const* variantOf(int id, int variant, STRTBL_ENTRYtag const* rows, int count)
{
    // Row 0 is refused, as 0 is the result for an unknown name. With a count of 5, the numbers 1
    // to 4 are good.
    if (id < 1 || id >= count || variant < 0 || variant >= rows[id].count)
        return nullptr;
    return &rows[id].variants[variant];
}

IntegerTrie const* trieIn(IntegerTrie** slot)
{
    // Pairs with the release in buildTrie: a thread that sees the pointer also sees the loaded
    // trie.
    return std::atomic_ref(*slot).load(std::memory_order_acquire);
}

}

char const* StringTable::toString(int id, int variant, STRTBL_ENTRYtag const* rows, int count)
{
    auto const* const found = variantOf(id, variant, rows, count);
    return found ? found->name : nullptr;
}

char const* StringTable::toComment(int id, int variant, STRTBL_ENTRYtag const* rows, int count)
{
    auto const* const found = variantOf(id, variant, rows, count);
    return found ? found->comment : nullptr;
}

int StringTable::fromString(char const* name, IntegerTrie** slot, NameTrie const& names, void (*deinit)())
{
    if (!trieIn(slot)) {
        ProcessLock const lock;
        buildTrie(slot, names.block, names.length);
        CPPUtilRegisterDeinitFunction(deinit);
    }
    return trieIn(slot)->get(name);
}

void StringTable::buildTrie(IntegerTrie** slot, unsigned char const* block, int length)
{
    ProcessLock const lock;
    if (trieIn(slot))
        return;
    auto trie = std::make_unique<IntegerTrie>(0, KeyStringMap::defaultMap, nullptr);
    DataBufferInputStream stream(block, static_cast<unsigned int>(length));
    trie->read(stream);
    // The lock does nothing before the runtime is started. So another thread may have filled the slot in the meantime.
    IntegerTrie* expected = nullptr;
    // When the exchange fails, `trie` still owns the surplus object and frees it.
    if (std::atomic_ref(*slot).compare_exchange_strong(expected, trie.get(), std::memory_order_release, std::memory_order_relaxed))
        trie.release();
}

void StringTable::destroyTrie(IntegerTrie** slot)
{
    ProcessLock const lock;
    // The slot is null before the delete runs, so a second call deletes nothing.
    delete std::atomic_ref(*slot).exchange(nullptr);
}

}
