/*
 * Drives the hash tables through their public calls and compares the outcome with simple models,
 * with expected return codes and with the internal record behind the handle. The fixture owns a
 * runtime and one table with number keys, and its helpers work out buckets and walk the keys.
 * Calls on a table return 0 for success and 1 for a missing key or a handle that is no table; a
 * walk that is over returns 2, and so does destroying a handle that is no live table. Walks
 * through the table share one built-in cursor, so a test has to reset it before it starts again.
 */
#include "rq_core/win32v/rqcore/hash_tables.h"

#include "rq_core/win32v/rqcore/hash_functions.h"
#include "rq_core/win32v/rqcore/sets.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

namespace {

unsigned int bucketOf(SPHashRecord const& table, int key)
{
    // The mask picks a bucket only because the bucket count is a power of two. With 64 buckets,
    // key 0 with hash 0x6b4ed927 falls into 0x27, which is bucket 39.
    return SPHashLongKey(reinterpret_cast<void*>(std::intptr_t{key})) & (table.bucketCount - 1);
}

/// The first numbers that share a bucket with 0 in a new table.
std::vector<int> crowdedKeys(SPHashRecord const& table, std::size_t count)
{
    // Key 0 matches itself and so comes first. The answer holds for the present bucket count only,
    // since growing widens the mask and may spread these keys.
    std::vector<int> keys;
    for (int key = 0; keys.size() < count; ++key) {
        if (bucketOf(table, key) == bucketOf(table, 0))
            keys.push_back(key);
    }
    return keys;
}

/// A table of numbers that each point to a place of their own.
class Tables : public testing::Test {
protected:
    // Runs before the members are destroyed, so the runtime still exists. It destroys whatever
    // table m_table names by then, which lets a test put another in its place.
    ~Tables() override { SPHashDestroy(m_table); }

    static std::vector<int> keys(HVHASH__* table)
    {
        std::vector<int> keys;
        // Uses the table's built-in cursor and leaves it at the end; whoever walks the table
        // afterwards has to reset it.
        SPHashResetIterator(table);
        for (void* key; SPHashNext(table, &key, nullptr) == 0;)
            keys.push_back(static_cast<int>(reinterpret_cast<std::intptr_t>(key)));
        return keys;
    }
    // Looks the record up on each call, so it follows m_table when a test replaces the table.
    SPHashRecord& record() const { return *static_cast<SPHashRecord*>(qel::recordOf(m_table, HANDLE_HASH)); }

    // Must stay above m_table: members are initialized in the order of declaration, and the table
    // is created inside a running runtime.
    Runtime m_runtime{THREADMODEL_PTHREADS};
    HVHASH__* m_table = SPHashCreate(SPKEY_LONG);
    int m_a = 1;
    int m_b = 2;
};

}

TEST_F(Tables, KeepTheirOrderThroughAddingRemovingAndGrowing)
{
    // The fixed seed makes each run repeat the same 20,000 steps, so a failure can be reproduced.
    std::mt19937 random(1);
    std::vector<int> expected; // in the order in which the keys were added last
    for (int i = 0; i < 20000; ++i) {
        int const key = static_cast<int>(random() % 2000) - 1000;
        // The key leaves the model in both branches below. Adding a key that is already there
        // therefore moves it to the back, as the table is expected to do too.
        bool const isThere = std::erase(expected, key) > 0;
        ASSERT_EQ(SPHashContainsLongKey(m_table, key), isThere);
        if (random() % 3 == 0) {
            ASSERT_EQ(SPHashRemoveByLong(m_table, key), isThere ? 0 : 1);
        } else {
            // Between 1 and 100 numbers, so that a new value often differs in size from the one it
            // replaces. Each holds the key, which the last loop reads back.
            std::vector<int> const value(1 + random() % 100, key);
            ASSERT_EQ(SPHashAddByLong(m_table, key, value.data(), static_cast<unsigned int>(value.size() * sizeof key), nullptr), 0u);
            expected.push_back(key);
        }
        ASSERT_EQ(SPHashSize(m_table), expected.size());
        if (i % 1000 != 0)
            continue;
        std::vector<int> inOrder = expected;
        auto const bucket = [&](int k) { return bucketOf(record(), k); };
        // A walk visits the buckets in ascending order and, within a bucket, the entries in the
        // order of their last adding; the stable sort keeps the latter. If 5, 9 and 7 were added
        // in turn, with 5 and 7 in bucket 3 and 9 in bucket 1, the walk gives 9, 5, 7.
        std::stable_sort(inOrder.begin(), inOrder.end(), [&](int a, int b) { return bucket(a) < bucket(b); });
        ASSERT_EQ(keys(m_table), inOrder);
        std::vector<bool> occupied(record().bucketCount);
        for (int const k : expected)
            occupied[bucket(k)] = true;
        // Entries behind the first of their bucket count as chained, so the difference is the
        // number of buckets in use.
        ASSERT_EQ(record().count - record().chainedCount, std::count(occupied.begin(), occupied.end(), true));
    }
    EXPECT_EQ(record().bucketCount, 2048u);
    for (int const key : expected) {
        int* value;
        ASSERT_EQ(SPHashGetByLong(m_table, key, &value), 0u);
        EXPECT_EQ(*value, key);
    }
    EXPECT_EQ(SPHashRemoveAll(m_table), 0u);
    EXPECT_EQ(SPHashSize(m_table), 0u);
    // Emptying a table keeps the buckets it has grown to.
    EXPECT_EQ(record().bucketCount, 2048u);
    EXPECT_EQ(keys(m_table), std::vector<int>());
}

TEST_F(Tables, GrowWhenFullAndWellSpread)
{
    for (int key = 0; record().bucketCount == 64; ++key) {
        unsigned int const occupied = record().count - record().chainedCount;
        // Checked before each adding: a table of 64 buckets may not be left with 42 entries, about
        // two thirds, while 33 buckets, just over half, are in use. The adding that reaches both
        // limits has to double the buckets, which ends the loop.
        ASSERT_FALSE(record().count >= 42 && occupied >= 33) << "it should have grown";
        SPHashAddReferenceByLong(m_table, key, nullptr);
    }
    EXPECT_GE(record().count, 42u);
    EXPECT_EQ(record().bucketCount, 128u);

    SPHashDestroy(m_table);
    m_table = SPHashCreate(SPKEY_LONG);
    // With all 100 keys in one bucket, the entries pass 42 but a single bucket is in use. More
    // buckets are not asked for, and 99 entries are chained.
    for (int const key : crowdedKeys(record(), 100))
        SPHashAddReferenceByLong(m_table, key, nullptr);
    EXPECT_EQ(record().bucketCount, 64u);
    EXPECT_EQ(record().chainedCount, 99u);
}

TEST_F(Tables, GetLarge)
{
    // So many that buckets and entries lie on large pages.
    constexpr int COUNT = 300'000;
    for (int key = 0; key < COUNT; ++key)
        ASSERT_EQ(SPHashAddByLong(m_table, key, &key, sizeof key, nullptr), 0u);
    // 300,000 entries are more than two thirds of 2^18 buckets (about 174,763) but fewer than two
    // thirds of 2^19 (about 349,525).
    EXPECT_EQ(record().bucketCount, 1u << 19);
    int found = 0;
    for (int key = 0; key < COUNT; ++key) {
        // Starts as null in each round, so that a failed lookup cannot count the value of the key
        // before.
        int* value = nullptr;
        SPHashGetByLong(m_table, key, &value);
        found += value && *value == key;
    }
    EXPECT_EQ(found, COUNT);
    EXPECT_EQ(SPHashRemoveAll(m_table), 0u);
    EXPECT_EQ(SPHashAddReferenceByLong(m_table, 1, &m_a), 0u);
    EXPECT_EQ(keys(m_table), std::vector<int>{1});
}

TEST_F(Tables, TreatKeysByTheirKind)
{
    char const text[] = "key";
    // An array of its own, so that its address differs from that of text although the characters
    // are the same.
    char const sameText[] = "key";
    char16_t const wide[] = u"k\u0141";
    char16_t const sameWide[] = u"k\u0141";
    // The low halves of these are equal.
    auto* const high = reinterpret_cast<void*>(0x700000005);
    auto* const low = reinterpret_cast<void*>(5);
    struct {
        unsigned int kind;
        void const* key;
        void const* other;
        bool areEqual;
    } const cases[] = {
        {SPKEY_POINTER, text, sameText, false},
        {SPKEY_POINTER, high, low, false},
        {SPKEY_STRING, text, sameText, true},
        {SPKEY_STRING, text, "Key", false},
        {SPKEY_LONG, high, low, true},
        {SPKEY_WIDE, wide, sameWide, true},
        {SPKEY_WIDE, wide, u"kA", false},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.kind);
        HVHASH__* const table = SPHashCreate(c.kind);
        // The kind given at creation decides how keys compare, not the name of the function. Each
        // kind is therefore used through both the pointer and the string calls.
        EXPECT_EQ(SPHashAddReferenceByPointer(table, c.key, &m_a), 0u);
        EXPECT_EQ(SPHashContainsStringKey(table, c.other), c.areEqual);
        EXPECT_EQ(SPHashAddReferenceByString(table, c.other, &m_b), 0u);
        EXPECT_EQ(SPHashSize(table), c.areEqual ? 1 : 2);
        void* value;
        EXPECT_EQ(SPHashGetByPointer(table, c.key, &value), 0u);
        // Equal keys share one entry, whose value the second adding replaced; otherwise the first
        // entry still has its own.
        EXPECT_EQ(value, c.areEqual ? &m_b : &m_a);
        // The key out of the table goes away with its entry.
        void* key;
        EXPECT_EQ(SPHashNext(table, &key, nullptr), 0u);
        // Replaces the very entry that the key came from, so the table has to finish reading the
        // key before it lets that entry go.
        EXPECT_EQ(SPHashAddByPointer(table, key, &m_b, sizeof m_b, nullptr), 0u);
        EXPECT_EQ(SPHashRemoveByString(table, c.other), 0u);
        EXPECT_EQ(SPHashDestroy(table), 0u);
    }
    EXPECT_EQ(SPHashCreate(0), nullptr);
    EXPECT_EQ(SPHashCreate(5), nullptr);
}

TEST_F(Tables, OwnCopiesOfValues)
{
    int* copy = nullptr;
    EXPECT_EQ(SPHashAddByLong(m_table, 1, &m_a, sizeof m_a, &copy), 0u);
    ASSERT_NE(copy, &m_a);
    EXPECT_EQ(*copy, m_a);
    // Values are compared by address: the copy is found, while m_a is not, although both hold 1.
    EXPECT_EQ(SPHashContainsValue(m_table, copy), 1);
    EXPECT_EQ(SPHashContainsValue(m_table, &m_a), 0);
    EXPECT_EQ(SPHashIsElementReference(m_table, reinterpret_cast<void*>(1)), 0);

    // The value may be the copy that it replaces.
    EXPECT_EQ(SPHashAddByLong(m_table, 1, copy, sizeof m_a, &copy), 0u);
    EXPECT_EQ(*copy, m_a);
    // The new entry refers to memory of the entry that it replaces. Key 2 is then added because it
    // could take over that memory; the copy must still read 1.
    EXPECT_EQ(SPHashAddReferenceByLong(m_table, 1, copy), 0u);
    EXPECT_EQ(SPHashAddByLong(m_table, 2, &m_b, sizeof m_b, nullptr), 0u);
    EXPECT_EQ(*copy, m_a);
    EXPECT_EQ(SPHashRemoveByLong(m_table, 2), 0u);

    // A size of 0 stores the pointer itself instead of a copy, so the entry now counts as a
    // reference.
    EXPECT_EQ(SPHashAddByLong(m_table, 1, &m_b, 0, &copy), 0u);
    EXPECT_EQ(SPHashContainsValue(m_table, &m_b), 1);
    EXPECT_EQ(SPHashIsElementReference(m_table, reinterpret_cast<void*>(1)), 1);
    EXPECT_EQ(SPHashIsElementReference(m_table, reinterpret_cast<void*>(2)), 0);
    EXPECT_EQ(SPHashSize(m_table), 1u);
}

TEST_F(Tables, UseTheMemoryOfRemovedEntriesAgain)
{
    SPHashAddByLong(m_table, 0, &m_a, sizeof m_a, nullptr);
    // Key 0 stays in the table, so the store is never empty during the loop. After 999 rounds of
    // adding, replacing and removing, its blocks must still start at the same address.
    void const* const blocks = record().store.blocks;
    for (int key = 1; key < 1000; ++key) {
        SPHashAddByLong(m_table, key, &m_a, sizeof m_a, nullptr);
        SPHashAddByLong(m_table, key, &m_b, sizeof m_b, nullptr);
        SPHashRemoveByLong(m_table, key);
    }
    EXPECT_EQ(record().store.blocks, blocks);
    SPHashRemoveAll(m_table);
    EXPECT_EQ(record().store.blocks, nullptr);
}

TEST_F(Tables, SayWhatIsMissing)
{
    HVSET__* const set = SPSetCreate(SPKEY_LONG);
    void* const sameNumber = set;
    // No handle, a handle of another kind and an empty table: lookups must answer alike for the
    // three.
    for (HVHASH__* const table : {static_cast<HVHASH__*>(nullptr), static_cast<HVHASH__*>(sameNumber), m_table}) {
        SCOPED_TRACE(table);
        void* out = &m_a;
        EXPECT_EQ(SPHashGetByLong(table, 1, &out), 1u);
        EXPECT_EQ(SPHashGetByPointer(table, nullptr, &out), 1u);
        EXPECT_EQ(out, &m_a);
        // A failed lookup by string clears the output, whereas those by number and pointer above
        // left it alone.
        EXPECT_EQ(SPHashGetByString(table, nullptr, &out), 1u);
        EXPECT_EQ(out, nullptr);
        EXPECT_EQ(SPHashGetByString(table, nullptr, nullptr), 1u);
        EXPECT_EQ(SPHashRemoveByLong(table, 1), 1u);
        EXPECT_EQ(SPHashContainsLongKey(table, 1), 0);
        EXPECT_EQ(SPHashContainsValue(table, nullptr), 0);
        EXPECT_EQ(SPHashHasNext(table), 0);
        void* key = &m_a;
        out = &m_a;
        EXPECT_EQ(SPHashNext(table, &key, &out), table == m_table ? 2 : 1);
        EXPECT_EQ(key, nullptr);
        EXPECT_EQ(out, nullptr);
        // The calls below fail for bad handles only. The real table has to survive for the fixture
        // to destroy.
        if (table == m_table)
            continue;
        EXPECT_EQ(SPHashAddReferenceByLong(table, 1, &m_a), 1u);
        EXPECT_EQ(SPHashRemoveAll(table), 1u);
        EXPECT_EQ(SPHashResetIterator(table), 1u);
        EXPECT_EQ(SPHashSize(table), 0xFFFFFFFF);
        EXPECT_EQ(SPHashDestroy(table), 2u);
    }
    // Succeeds only if the attempt to destroy the set as a table left it alone.
    EXPECT_EQ(SPSetDestroy(set), 0u);
    EXPECT_EQ(SPSetDestroy(set), 2u);
}

TEST_F(Tables, AreWalkedByManyCursors)
{
    SPIter iterator;
    EXPECT_EQ(SPHashCreateIterator(m_table, &iterator), 0u);
    EXPECT_EQ(SPIterHasNext(&iterator), 0);
    EXPECT_EQ(SPIterNext(&iterator, nullptr, nullptr), 2u);

    // Three keys in one chain and one elsewhere: 0 falls into bucket 39, and -1 with hash
    // 0xfe64c182 into bucket 2. The walk thus starts with -1, though it was added last.
    std::vector<int> added = crowdedKeys(record(), 3);
    added.push_back(-1);
    for (int const key : added)
        SPHashAddReferenceByLong(m_table, key, &m_a);
    std::vector<int> const order = keys(m_table);
    ASSERT_EQ(order.size(), 4u);

    EXPECT_EQ(SPIterReset(&iterator), 0u);
    // Needed because keys() has moved the built-in cursor to the end. The loop then advances both
    // cursors in turn to show that neither moves the other.
    SPHashResetIterator(m_table);
    for (int const key : order) {
        EXPECT_EQ(SPIterHasNext(&iterator), 1);
        EXPECT_EQ(SPIterNextLong(&iterator), key);
        void* value;
        EXPECT_EQ(SPHashHasNext(m_table), 1);
        EXPECT_EQ(SPHashNext(m_table, nullptr, &value), 0u);
        EXPECT_EQ(value, &m_a);
    }
    EXPECT_EQ(SPIterHasNext(&iterator), 0);
    // The 0 at the end looks like the key 0, which this table contains; SPIterHasNext tells the
    // two apart.
    EXPECT_EQ(SPIterNextLong(&iterator), 0);
    EXPECT_EQ(SPHashHasNext(m_table), 0);
    EXPECT_EQ(SPHashNext(m_table, nullptr, nullptr), 2u);

    // Tear-down code removes each entry that it was given.
    SPHashResetIterator(m_table);
    // Removing the entry just returned must not make the cursor lose its place, or entries would
    // be left over.
    for (void* key; SPHashNext(m_table, &key, nullptr) == 0;)
        EXPECT_EQ(SPHashRemoveByPointer(m_table, key), 0u);
    EXPECT_EQ(SPHashSize(m_table), 0u);

    EXPECT_EQ(SPIterHasNext(nullptr), 0);
    EXPECT_EQ(SPIterNext(nullptr, nullptr, nullptr), 1u);
    EXPECT_EQ(SPIterNextString(nullptr), nullptr);
    EXPECT_EQ(SPIterReset(nullptr), 1u);
}

TEST_F(Tables, GoWithTheirHandle)
{
    HVHASH__* const table = SPHashCreate(SPKEY_STRING);
    SPIter iterator;
    SPHashCreateIterator(table, &iterator);
    EXPECT_EQ(SPHashDestroy(table), 0u);
    EXPECT_EQ(SPHashDestroy(table), 2u);
    EXPECT_EQ(SPHashAddReferenceByString(table, "a", nullptr), 1u);
    // The iterator outlives its table and has to report the missing table with 1, not the end of a
    // walk with 2.
    EXPECT_EQ(SPIterNext(&iterator, nullptr, nullptr), 1u);
}
