#pragma once

#include "rq_core/util/Exception.h"
#include "rq_core/util/HashChains.h"
#include "rq_core/util/WString.h"

#include <concepts>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <string_view>
#include <type_traits>

namespace qel {

template<typename K, typename V>
struct HashMapEntry;
template<typename K, typename V>
class HashMapIteratorBase;

/// A map from keys to values.
///
///     HashMap<WString, int> ages;
///     ages.put("Ann", 30);
///     if (int* const age = ages.find("Ann"))
///         ++*age;
///
/// Keys are numbers, texts, plain records, and objects that have their own hashCode() and can be made without arguments and assigned, so
/// not Long; for more see HashKey. The map never owns what keys and values point to. Iterators and forEach() go through it in an order of
/// its own, which is always the same after the same calls. Whoever chooses the keys can make it slow: limit how many you take from others.
template<typename K, typename V>
class HashMap : public Object {
public:
    HashMap() = default;
    HashMap(HashMap const&) = delete;
    HashMap& operator=(HashMap const&) = delete;

    /// Replaces the value of a key that is there; the key stays the one that came first.
    void put(K key, V value) { m_chains.put(std::move(key), std::move(value)); }
    bool containsKey(K const& key) const { return m_chains.find(key); }
    /// The value's place, good until the map changes; null for a key that is not there.
    V* find(K const& key)
    {
        Entry* const entry = m_chains.find(key);
        return entry ? &entry->value : nullptr;
    }
    /// Throws code 25 for a key that is not there. So does remove().
    V get(K const& key) const { return existing(key).value; }
    void remove(K const& key);
    /// Removes the entries for which `condition(key, value)` holds, and calls `visit(value)` with each that is gone. Needs no memory.
    template<typename Condition, typename Visitor>
    void removeIf(Condition condition, Visitor visit);
    void clear() { m_chains.clear(); }
    unsigned int size() const { return m_chains.state.count; }
    /// Calls `visit(key, value)` for every entry; it may change the value. Needs no memory, so destructors can use it.
    template<typename Visitor>
    void forEach(Visitor visit)
    {
        m_chains.forEach([&](Entry& entry) { visit(std::as_const(entry.key), entry.value); });
    }

private:
    friend class HashMapIteratorBase<K, V>;

    using Entry = HashMapEntry<K, V>;
    struct State {
        unsigned int mask = 0;
        unsigned int count = 0;
        float loadFactor = 0.5f;
        unsigned int freeHint = 0xFFFFFFFF;
    };

    Entry& existing(K const& key) const
    {
        if (Entry* const entry = m_chains.find(key))
            return *entry;
        throw Exception(ERR_NOT_FOUND, "item could not be found");
    }

    HashChains<Entry, State> m_chains;
};

/// Goes through a map. Each nextKey(), nextValue() and next() moves on: for keys with their values take forEach(). Don't change the map
/// meanwhile.
template<typename K, typename V>
class HashMapIteratorBase {
public:
    virtual ~HashMapIteratorBase() = default;
    virtual bool hasNext() { return m_fresh ? m_count != 0 : m_current != nullptr; }
    virtual K nextKey() { return step().key; }
    virtual V nextValue() { return step().value; }

protected:
    explicit HashMapIteratorBase(HashMap<K, V> const& map)
        : m_buckets(map.m_chains.buckets.get())
        , m_overflow(map.m_chains.overflow.get())
        , m_bucketCount(map.m_chains.bucketCount)
        , m_count(map.size())
    {
    }

private:
    using Entry = HashMapEntry<K, V>;

    Entry const& step();
    Entry const* firstFrom(unsigned int bucket);

    Entry const* m_buckets;
    Entry const* m_overflow;
    unsigned int m_bucketIndex = 0;
    unsigned int m_bucketCount;
    unsigned int m_count;
    bool m_fresh = true;
    Entry const* m_current = nullptr;
};

template<typename K, typename V>
class HashMapKeyIterator : public HashMapIteratorBase<K, V> {
public:
    explicit HashMapKeyIterator(HashMap<K, V> const& map)
        : HashMapIteratorBase<K, V>(map)
    {
    }
    virtual K next() { return this->nextKey(); }
};

template<typename K, typename V>
class HashMapValueIterator : public HashMapIteratorBase<K, V> {
public:
    explicit HashMapValueIterator(HashMap<K, V> const& map)
        : HashMapIteratorBase<K, V>(map)
    {
    }
    virtual V next() { return this->nextValue(); }
};

/// Goes through the keys in ascending order, as they were when it was made.
template<std::same_as<unsigned int> K, typename V>
class HashMapSortedKeyIterator {
public:
    explicit HashMapSortedKeyIterator(HashMap<K, V> const& map);
    virtual ~HashMapSortedKeyIterator() = default;

    virtual K next()
    {
        if (!hasNext())
            throw Exception(ERR_OUT_OF_RANGE, "HashMap.next(): No more entries.");
        return m_keys[m_index++];
    }
    /// False as well when the map has shrunk to fewer keys than were handed out.
    virtual bool hasNext() { return m_index < std::min(m_map->size(), m_count); }

    /// For qsort().
    static int qcompare(void const* a, void const* b)
    {
        K const x = *static_cast<K const*>(a);
        K const y = *static_cast<K const*>(b);
        return (x > y) - (x < y);
    }

private:
    HashMap<K, V> const* m_map;
    std::unique_ptr<HashMapKeyIterator<K, V>> m_iterator;
    std::unique_ptr<K[]> m_keys;
    unsigned int m_index = 0;
    unsigned int m_count;
};

/// How keys are hashed and compared. Plain records count by all their bytes, also those between the fields: clear a record before you fill
/// it. For a key of another kind write a specialisation beside its type, with hash() and equal(). If many keys share a hash(), add a
/// wideHash() that tells them apart.
template<typename K>
struct HashKey {
    static_assert(std::is_trivially_copyable_v<K> && !std::is_pointer_v<K>, "specialise HashKey for this type");
    static unsigned int hash(K const& key) { return Object::hashdata(reinterpret_cast<unsigned char const*>(&key), sizeof(K)); }
    /// Two fields that are equal cancel each other out in hash(): the cells of a sheet with 2,000 rows and columns have only 2,048 hashes.
    /// A key of four bytes is its own hash and needs no other.
    static std::uint64_t wideHash(K const& key)
        requires(sizeof(K) != 4)
    {
        return std::hash<std::string_view>()({reinterpret_cast<char const*>(&key), sizeof(K)});
    }
    static bool equal(K const& a, K const& b) { return std::memcmp(&a, &b, sizeof(K)) == 0; }
};

template<>
struct HashKey<unsigned int> {
    static unsigned int hash(unsigned int key) { return key; }
    static bool equal(unsigned int a, unsigned int b) { return a == b; }
};

/// Objects that are keys themselves.
template<std::derived_from<Object> K>
struct HashKey<K> {
    // Object::hashCode() differs from copy to copy. A class with several functions of that name passes, as their type can't be asked for.
    static_assert(
        !requires { requires std::is_same_v<decltype(&K::hashCode), decltype(&Object::hashCode)>; },
        "equal objects need equal hashes: give this class a hashCode(), or specialise HashKey for it");
    static unsigned int hash(K const& key) { return static_cast<unsigned int>(key.hashCode()); }
    static bool equal(K const& a, K const& b) { return a.equals(b); }
};

/// Texts count by their units. Those behind a pointer stay with the caller and must outlive their entry.
template<typename K>
struct TextHashKey {
    static unsigned int hash(K const& key) { return static_cast<unsigned int>(textOf(key).hashCode()); }
    /// A million texts that differ only in digits have fewer than a thousand hashes.
    static std::uint64_t wideHash(K const& key) { return std::hash<std::string_view>()(bytesOf(key)); }
    static bool equal(K const& a, K const& b) { return bytesOf(a) == bytesOf(b); }

private:
    static auto const& textOf(K const& key)
    {
        if constexpr (std::is_pointer_v<K>)
            return *key;
        else
            return key;
    }
    static std::string_view bytesOf(K const& key)
    {
        auto const& text = textOf(key);
        using Unit = std::remove_cvref_t<decltype(*text.value())>;
        Unit const* const units = text.AbstractString<Unit>::value(); // without a virtual call
        return {reinterpret_cast<char const*>(units), static_cast<std::size_t>(text.length()) * sizeof *units};
    }
};
template<>
struct HashKey<String> : TextHashKey<String> { };
template<>
struct HashKey<WString> : TextHashKey<WString> { };
template<>
struct HashKey<WString*> : TextHashKey<WString*> { };
template<>
struct HashKey<WString const*> : TextHashKey<WString const*> { };

template<typename K, typename V>
struct HashMapEntry {
    K key{};
    V value{};
    unsigned int next = END_OF_CHAIN;
    unsigned short used = 0;
    /// Tells most keys apart without comparing them.
    unsigned short mark = 0;

    /// Callers see the order of the buckets. Up to 8,191 keys it follows from HashKey::hash(), which is also faster.
    static bool usesWideHash(unsigned int mask) { return HAS_WIDE_HASH && mask > 0x3FFF; }
    /// The highest 16 bits are the mark; `mask` cuts the bucket out of the lowest.
    static std::uint64_t hash(K const& key, unsigned int mask)
    {
        if constexpr (HAS_WIDE_HASH) {
            if (usesWideHash(mask))
                return HashKey<K>::wideHash(key);
        }
        unsigned int const hash = HashKey<K>::hash(key);
        std::uint64_t const mixed = (hash * 31 >> 10 | hash * 1021 >> 20) ^ hash;
        return mixed >> 16 << 48 | mixed;
    }
    bool holds(K const& other, std::uint64_t hash) const { return mark == hash >> 48 && HashKey<K>::equal(key, other); }
    bool isFree() const { return used == 0; }
    void fill(K newKey, V newValue, std::uint64_t hash)
    {
        key = std::move(newKey);
        value = std::move(newValue);
        used = 1;
        mark = static_cast<unsigned short>(hash >> 48);
    }

private:
    static constexpr bool HAS_WIDE_HASH = requires(K const& other) { HashKey<K>::wideHash(other); };
};

template<typename K, typename V>
void HashMap<K, V>::remove(K const& key)
{
    Entry& entry = existing(key);
    Entry* last = &m_chains.bucketOf(m_chains.hashOf(key));
    Entry* beforeLast = nullptr;
    while (Entry* const next = m_chains.following(*last))
        beforeLast = std::exchange(last, next);
    if (beforeLast)
        beforeLast->next = END_OF_CHAIN;
    // The end of the chain fills the gap.
    if (last != &entry) {
        last->next = entry.next;
        entry = std::move(*last);
    }
    *last = Entry();
    --m_chains.state.count;
}

template<typename K, typename V>
template<typename Condition, typename Visitor>
void HashMap<K, V>::removeIf(Condition condition, Visitor visit)
{
    for (unsigned int i = 0; i < m_chains.bucketCount; ++i) {
        for (Entry* entry = &m_chains.buckets[i]; entry && !entry->isFree();) {
            if (!condition(std::as_const(entry->key), std::as_const(entry->value))) {
                entry = m_chains.following(*entry);
                continue;
            }
            V value = std::move(entry->value);
            remove(entry->key); // another entry of the chain may stand here now
            visit(std::move(value));
        }
    }
}

template<typename K, typename V>
HashMapEntry<K, V> const& HashMapIteratorBase<K, V>::step()
{
    if (m_fresh) {
        m_fresh = false;
        m_current = firstFrom(0);
        if (!m_current)
            throw Exception(ERR_OUT_OF_RANGE, "HashMap.next(): No entries.");
    }
    if (!m_current)
        throw Exception(ERR_OUT_OF_RANGE, "HashMap.next(): No more entries.");
    Entry const& entry = *m_current;
    m_current = entry.next == END_OF_CHAIN ? firstFrom(m_bucketIndex + 1) : &m_overflow[entry.next];
    return entry;
}

/// The first used bucket at or after `bucket`, or null.
template<typename K, typename V>
HashMapEntry<K, V> const* HashMapIteratorBase<K, V>::firstFrom(unsigned int bucket)
{
    for (; bucket < m_bucketCount; ++bucket) {
        if (!m_buckets[bucket].isFree()) {
            m_bucketIndex = bucket;
            return &m_buckets[bucket];
        }
    }
    return nullptr;
}

template<std::same_as<unsigned int> K, typename V>
HashMapSortedKeyIterator<K, V>::HashMapSortedKeyIterator(HashMap<K, V> const& map)
    : m_map(&map)
    , m_iterator(std::make_unique<HashMapKeyIterator<K, V>>(map))
    , m_keys(std::make_unique<K[]>(map.size()))
    , m_count(map.size())
{
    for (unsigned int i = 0; i < m_count; ++i)
        m_keys[i] = m_iterator->next();
    std::qsort(m_keys.get(), m_count, sizeof(K), qcompare);
}

}
