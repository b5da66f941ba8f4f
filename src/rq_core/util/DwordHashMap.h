#pragma once

#include "rq_core/util/Array.h"
#include "rq_core/util/HashChains.h"

namespace qel {

template<typename V>
struct DwordHashMapEntry;

/// A map from numbers to pointers. It doesn't own what they point to. For a key that is not there get() returns null.
template<typename V>
class DwordHashMap {
public:
    DwordHashMap() = default;
    DwordHashMap(DwordHashMap const&) = delete;
    DwordHashMap& operator=(DwordHashMap const&) = delete;
    virtual ~DwordHashMap() = default;

    /// `value` must not be null.
    void put(unsigned int key, V value)
    {
        if (!value)
            throw IllegalArgumentException("DwordHashMap.put(): value is null");
        m_chains.put(key, value);
    }
    V get(unsigned int key) const
    {
        Entry const* const entry = m_chains.find(key);
        return entry ? entry->value : nullptr;
    }
    /// Doubles the buckets; put() does so in time.
    void rehash() { m_chains.rehash(); }
    void clear() { m_chains.clear(); }
    unsigned int size() const { return m_chains.state.count; }

    /// All keys, and all values in the same order, which is always the same after the same calls.
    Array<unsigned int> keys() const { return collect(&Entry::key); }
    Array<V> values() const { return collect(&Entry::value); }
    /// Calls `visit(key, value)` for every entry, in this order, too. Needs no memory, so destructors can use it.
    template<typename Visitor>
    void forEach(Visitor visit) const
    {
        m_chains.forEach([&](Entry const& entry) { visit(entry.key, entry.value); });
    }

private:
    using Entry = DwordHashMapEntry<V>;
    struct State {
        unsigned int freeHint = 0;
        unsigned int mask = 0;
        unsigned int count = 0;
        float loadFactor = 0.5f;
    };

    template<typename Field>
    Array<Field> collect(Field Entry::* field) const
    {
        Array<Field> fields(static_cast<int>(size()));
        Field* place = fields.data();
        m_chains.forEach([&](Entry const& entry) { *place++ = entry.*field; });
        return fields;
    }

    HashChains<Entry, State> m_chains;
};

template<typename V>
struct DwordHashMapEntry {
    unsigned int key = 0;
    V value = nullptr;
    unsigned int next = END_OF_CHAIN;

    static bool usesWideHash(unsigned int /*mask*/) { return false; }
    static unsigned int hash(unsigned int key, unsigned int /*mask*/)
    {
        unsigned int hash = ~key + (key << 15);
        hash ^= hash >> 12;
        hash += hash << 2;
        hash ^= hash >> 4;
        hash *= 2057;
        return hash ^ hash >> 16;
    }
    bool holds(unsigned int other, std::uint64_t) const { return key == other; }
    bool isFree() const { return !value; }
    void fill(unsigned int newKey, V newValue, std::uint64_t)
    {
        key = newKey;
        value = newValue;
    }
};

}
