#include "rq_core/util/HashMap.h"
#include "rq_core/util/DwordHashMap.h"

#include "util/Texts.h"
#include "util/Throws.h"

#include <algorithm>
#include <map>
#include <random>
#include <set>
#include <vector>

using namespace qel;

namespace {

/// The order in which the maps show their keys, in plain words: new keys go to the end of their chain, the last key of a chain fills
/// the gap of a removed one, and there are always more than twice as many chains as keys.
class KeyOrder {
public:
    explicit KeyOrder(unsigned int (*hash)(unsigned int))
        : m_hash(hash)
    {
    }

    void add(unsigned int key)
    {
        if (++m_count * 2 >= m_chains.size()) {
            auto const old = std::exchange(m_chains, Chains(m_chains.size() * 2));
            for (auto const& chain : old) {
                for (unsigned int const other : chain)
                    chainOf(other).push_back(other);
            }
        }
        chainOf(key).push_back(key);
    }
    void remove(unsigned int key)
    {
        auto& chain = chainOf(key);
        *std::find(chain.begin(), chain.end(), key) = chain.back();
        chain.pop_back();
        --m_count;
    }
    std::vector<unsigned int> keys() const
    {
        std::vector<unsigned int> keys;
        for (auto const& chain : m_chains)
            keys.insert(keys.end(), chain.begin(), chain.end());
        return keys;
    }

private:
    using Chains = std::vector<std::vector<unsigned int>>;

    std::vector<unsigned int>& chainOf(unsigned int key) { return m_chains[m_hash(key) % m_chains.size()]; }

    unsigned int (*m_hash)(unsigned int);
    Chains m_chains = Chains(128);
    std::size_t m_count = 0;
};

template<typename Iterator>
auto rest(Iterator iterator)
{
    std::vector<decltype(iterator.next())> elements;
    while (iterator.hasNext())
        elements.push_back(iterator.next());
    return elements;
}

/// A name of at most eight letters. What stands behind its end doesn't count.
struct Name {
    char letters[8];
};

unsigned int placeOf(unsigned int hash)
{
    return (hash * 31 >> 10 | hash * 1021 >> 20) ^ hash;
}

WString cellText(unsigned int number)
{
    return WString("Cell ").appendInteger(number);
}

/// An object with a second hash code beside that of all objects.
struct Fruit : Object {
    Fruit(char const* fruit = nullptr)
        : name(fruit)
    {
    }
    int hashCode() const override { return name.hashCode(); }
    int hashCode(int seed) const { return hashCode() ^ seed; }
    bool equals(Object const& other) const override { return name.equals(static_cast<Fruit const&>(other).name); }

    String name;
};

/// Runs out of memory on request.
struct Fragile {
    Fragile()
    {
        if (s_failing)
            throw std::bad_alloc();
    }
    inline static bool s_failing = false;
};

}

template<>
struct qel::HashKey<Name> {
    static unsigned int hash(Name const& name)
    {
        return Object::hashdata(
            reinterpret_cast<unsigned char const*>(name.letters), static_cast<unsigned int>(strnlen(name.letters, sizeof(Name))));
    }
    static bool equal(Name const& a, Name const& b) { return std::strncmp(a.letters, b.letters, sizeof(Name)) == 0; }
};

TEST(HashMap, DoesWhatAMapDoesInItsOwnOrder)
{
    std::mt19937 random(11);
    HashMap<unsigned int, int> map;
    std::map<unsigned int, int> expected;
    KeyOrder order(placeOf);
    for (int step = 0; step < 30000; ++step) {
        // Multiples of a large power of two share their buckets.
        unsigned int const key = random() % 1500 * (step % 2 ? 1 : 1u << 20);
        if (random() % 5 < 3) {
            map.put(key, step);
            if (expected.insert_or_assign(key, step).second)
                order.add(key);
        } else if (expected.erase(key)) {
            map.remove(key);
            order.remove(key);
        } else {
            EXPECT_FALSE(map.containsKey(key));
            EXPECT_THROW(map.remove(key), Exception);
        }
        if (step == 29999 || step % 1000 == 0) {
            ASSERT_EQ(map.size(), expected.size());
            ASSERT_EQ(rest(HashMapKeyIterator(map)), order.keys());
            std::vector<unsigned int> ascending;
            for (auto const& entry : expected)
                ascending.push_back(entry.first);
            ASSERT_EQ(rest(HashMapSortedKeyIterator(map)), ascending);
            std::vector<int> values;
            for (unsigned int const k : order.keys()) {
                ASSERT_EQ(map.get(k), expected[k]);
                values.push_back(expected[k]);
            }
            ASSERT_EQ(rest(HashMapValueIterator(map)), values);
            std::vector<unsigned int> visited;
            map.forEach([&](unsigned int k, int& value) {
                visited.push_back(k);
                value = -value;
            });
            ASSERT_EQ(visited, order.keys());
            for (auto& [k, value] : expected)
                ASSERT_EQ(*map.find(k), value = -value);
        }
    }
    EXPECT_EQ(map.find(7'000'000), nullptr);
    map.clear();
    EXPECT_EQ(map.size(), 0u);
    EXPECT_TRUE(rest(HashMapKeyIterator(map)).empty());
    map.put(1, 1);
    EXPECT_EQ(map.get(1), 1);
}

TEST(HashMap, ComparesKeysByWhatTheySay)
{
    WString const first("Sans"), same("Sans"), longer("Sans Bold");
    HashMap<WString const*, int> texts;
    texts.put(&first, 1);
    texts.put(&same, 2);
    texts.put(&longer, 3);
    EXPECT_EQ(texts.get(&first), 2);
    WString const sameHash("nsSa");
    ASSERT_EQ(sameHash.hashCode(), first.hashCode());
    EXPECT_FALSE(texts.containsKey(&sameHash));
    auto const keys = rest(HashMapKeyIterator(texts));
    EXPECT_EQ(keys.size(), 2u);
    // The key that came first stays: its owner finds it again.
    EXPECT_NE(std::find(keys.begin(), keys.end(), &first), keys.end());

    WString title("Sans"), sameTitle("Sans");
    HashMap<WString*, int> titles;
    titles.put(&title, 1);
    EXPECT_TRUE(titles.containsKey(&sameTitle));

    HashMap<String, int> prices;
    prices.put("pear", 1);
    prices.put(String("pe").append("ar"), 2);
    prices.put("fig", 3);
    EXPECT_EQ(prices.size(), 2u);
    EXPECT_EQ(prices.get("pear"), 2);
    EXPECT_FALSE(prices.containsKey("apple"));
    HashMap<Fruit, int> fruits;
    fruits.put("pear", 1);
    EXPECT_TRUE(fruits.containsKey("pear"));

    struct Request {
        unsigned int words[73];
    };
    HashMap<Request, int> requests;
    requests.put({{1, 2, 3}}, 1);
    requests.put({{3, 2, 1}}, 2); // the same hash
    EXPECT_EQ(requests.get({{1, 2, 3}}), 1);
    EXPECT_EQ(requests.get({{3, 2, 1}}), 2);
    EXPECT_FALSE(requests.containsKey({{1, 2, 2, 1}}));

    HashMap<Name, int> names;
    names.put({"mono\0ab"}, 1);
    names.put({"mono\0xy"}, 2);
    names.put({{'m', 'o', 'n', 'o', 's', 'p', 'a', 'c'}}, 3);
    EXPECT_EQ(names.size(), 2u);
    EXPECT_EQ(names.get({"mono"}), 2);
}

TEST(HashMap, KeepsTheOrderOfTextsUpTo8191)
{
    HashMap<WString, unsigned int> map;
    KeyOrder order([](unsigned int number) { return placeOf(static_cast<unsigned int>(cellText(number).hashCode())); });
    for (unsigned int i = 0; i < 8191; ++i) {
        map.put(cellText(i), i);
        order.add(i);
    }
    EXPECT_EQ(rest(HashMapValueIterator(map)), order.keys());

    for (unsigned int i = 8191; i < 20000; ++i) {
        map.put(cellText(i), i);
        ASSERT_TRUE(map.containsKey(cellText(i)));
    }
    std::vector<unsigned int> numbers = rest(HashMapValueIterator(map));
    std::sort(numbers.begin(), numbers.end());
    ASSERT_EQ(numbers.size(), 20000u);
    for (unsigned int i = 0; i < 20000; ++i) {
        ASSERT_EQ(numbers[i], i);
        ASSERT_EQ(map.get(cellText(i)), i);
    }
}

TEST(HashMap, SpreadsManyTextsThatDifferInDigitsOnly)
{
    constexpr unsigned int MASK = 0x3FFFF;
    std::set<std::uint64_t> buckets;
    for (unsigned int i = 0; i < 100000; ++i)
        buckets.insert(HashMapEntry<WString, int>::hash(cellText(i), MASK) & MASK);
    EXPECT_GT(buckets.size(), 80000u);
}

TEST(HashMap, SpreadsTheCellsOfASheet)
{
    struct Cell {
        int row;
        int column;
    };
    HashMap<Cell, int> map;
    KeyOrder order([](unsigned int number) { return placeOf(number / 1000 ^ number % 1000); });
    constexpr unsigned int MASK = 0x3FFFF;
    std::set<std::uint64_t> buckets;
    for (int i = 0; i < 100000; ++i) {
        Cell const cell{i / 1000, i % 1000};
        if (i < 8191) {
            map.put(cell, i);
            order.add(static_cast<unsigned int>(i));
        }
        buckets.insert(HashMapEntry<Cell, int>::hash(cell, MASK) & MASK);
    }
    std::vector<int> const values = rest(HashMapValueIterator(map));
    EXPECT_EQ(std::vector<unsigned int>(values.begin(), values.end()), order.keys());
    EXPECT_GT(buckets.size(), 80000u);
}

TEST(HashMap, GivesAwayWhatIsPicked)
{
    HashMap<unsigned int, int> map;
    for (int i = 0; i < 1000; ++i)
        map.put(static_cast<unsigned int>(i) * 3, i);
    std::vector<int> taken;
    map.removeIf([](unsigned int key, int) { return key % 2 == 0; }, [&](int value) { taken.push_back(value); });
    std::sort(taken.begin(), taken.end());
    ASSERT_EQ(taken.size(), 500u);
    for (int i = 0; i < 1000; ++i) {
        EXPECT_EQ(std::binary_search(taken.begin(), taken.end(), i), i % 2 == 0);
        EXPECT_EQ(map.containsKey(static_cast<unsigned int>(i) * 3), i % 2 != 0);
    }
}

TEST(HashMap, SaysWhatIsNotThere)
{
    HashMap<unsigned int, int> map;
    HashMapKeyIterator none(map);
    EXPECT_FALSE(none.hasNext());
    expectException(137, "HashMap.next(): No entries.", [&] { none.next(); });
    expectException(25, "item could not be found", [&] { map.get(1); });
    expectException(25, "item could not be found", [&] { map.remove(1); });

    map.put(1, 10);
    HashMapValueIterator one(map);
    EXPECT_EQ(one.next(), 10);
    EXPECT_FALSE(one.hasNext());
    expectException(137, "HashMap.next(): No more entries.", [&] { one.next(); });
}

TEST(HashMap, SortsItsKeysAsUnsignedNumbers)
{
    HashMap<unsigned int, int> map;
    for (unsigned int const key : {5u, 1u, 0x80000001u, 3u})
        map.put(key, 0);
    HashMapSortedKeyIterator sorted(map);
    map.put(2, 0); // comes too late
    for (unsigned int const key : {1u, 3u, 5u, 0x80000001u})
        EXPECT_EQ(sorted.next(), key);
    EXPECT_FALSE(sorted.hasNext());
    expectException(137, "HashMap.next(): No more entries.", [&] { sorted.next(); });
}

TEST(HashMap, StaysAsItWasWhenItCannotGrow)
{
    HashMap<unsigned int, Fragile> map;
    for (unsigned int key = 0; key < 63; ++key)
        map.put(key, Fragile());
    Fragile const value;
    Fragile::s_failing = true;
    EXPECT_THROW(map.put(63, value), std::bad_alloc);
    Fragile::s_failing = false;
    EXPECT_EQ(map.size(), 63u);
    EXPECT_FALSE(map.containsKey(63));
    EXPECT_EQ(rest(HashMapKeyIterator(map)).size(), 63u);
    map.put(63, value);
    EXPECT_TRUE(map.containsKey(63));
}

TEST(DwordHashMap, DoesWhatAMapDoesInItsOwnOrder)
{
    std::mt19937 random(13);
    std::vector<int> objects(3000);
    DwordHashMap<int*> map;
    std::map<unsigned int, int*> expected;
    KeyOrder order([](unsigned int key) {
        key = ~key + (key << 15);
        key = key ^ key >> 12;
        key = key + (key << 2);
        key = key ^ key >> 4;
        key = key * 2057;
        return key ^ key >> 16;
    });
    for (int& object : objects) {
        unsigned int const key = random() % 2000;
        map.put(key, &object);
        if (expected.insert_or_assign(key, &object).second)
            order.add(key);
    }
    ASSERT_EQ(map.size(), expected.size());
    auto const keys = map.keys();
    auto const values = map.values();
    ASSERT_EQ(std::vector<unsigned int>(keys.begin(), keys.end()), order.keys());
    for (int i = 0; i < keys.length(); ++i) {
        ASSERT_EQ(values[i], expected[keys[i]]);
        ASSERT_EQ(map.get(keys[i]), values[i]);
    }
    EXPECT_EQ(map.get(2000), nullptr);
    expectException(15, "DwordHashMap.put(): value is null", [&] { map.put(keys[0], nullptr); });

    map.clear();
    EXPECT_EQ(map.get(keys[0]), nullptr);
    EXPECT_EQ(map.keys().length(), 0);
}
