#pragma once

#include <algorithm>
#include <bit>
#include <cassert>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace qel {

/// The `next` of a chain's last entry.
inline constexpr unsigned int END_OF_CHAIN = 0xFFFFFFFF;

/// The tables of HashMap and DwordHashMap. A bucket holds the first entry of its chain, the overflow table the rest of every chain. New
/// keys go to the end of their chain. Users of the maps see this order: bucket after bucket, each with its chain.
///
/// `Entry` has a key, a value, the index `next` in the overflow table, and the rules for its keys: usesWideHash(), hash(), holds(),
/// isFree() and fill().
/// `State` has the fields mask, count, loadFactor and freeHint, in the order in which its map lays them out.
template<typename Entry, typename State>
struct HashChains {
    using Key = decltype(Entry::key);
    using Value = decltype(Entry::value);

    std::unique_ptr<Entry[]> buckets;
    /// A power of two, as overflowCount.
    unsigned int bucketCount;
    std::unique_ptr<Entry[]> overflow;
    unsigned int overflowCount;
    State state;

    explicit HashChains(unsigned int bucketSize = 128, unsigned int overflowSize = 128)
        : buckets(std::make_unique<Entry[]>(bucketSize))
        , bucketCount(bucketSize)
        , overflow(std::make_unique<Entry[]>(overflowSize))
        , overflowCount(overflowSize)
    {
        assert(std::has_single_bit(bucketSize) && std::has_single_bit(overflowSize)); // places are cut out of larger numbers with a mask
        state.mask = bucketSize - 1;
    }

    /// Null for a key that is not there.
    Entry* find(Key const& key) const
    {
        unsigned int last;
        return find(key, hashOf(key), last);
    }
    /// Replaces the value of a key that is there; the key stays the one that came first.
    void put(Key key, Value value);
    /// Doubles the buckets.
    void rehash();
    /// Empties both tables and keeps their sizes.
    void clear();

    /// It may be another one after rehash().
    auto hashOf(Key const& key) const { return Entry::hash(key, state.mask); }
    Entry& bucketOf(std::uint64_t hash) const { return buckets[hash & state.mask]; }
    /// The next entry of the chain, or null.
    Entry* following(Entry const& entry) const { return entry.next == END_OF_CHAIN ? nullptr : &overflow[entry.next]; }
    template<typename Visitor>
    void forEach(Visitor visit) const;

private:
    /// The place of a chain's entry: its index in the overflow table, or END_OF_CHAIN for the one in the bucket.
    Entry& entryAt(unsigned int place, std::uint64_t hash) const { return place == END_OF_CHAIN ? bucketOf(hash) : overflow[place]; }
    /// Leaves the place of the chain's end in `last` when the key is not there.
    Entry* find(Key const& key, std::uint64_t hash, unsigned int& last) const
    {
        last = END_OF_CHAIN;
        Entry* entry = &bucketOf(hash);
        if (entry->isFree())
            return nullptr;
        while (!entry->holds(key, hash)) {
            if (entry->next == END_OF_CHAIN)
                return nullptr;
            last = entry->next;
            entry = &overflow[last];
        }
        return entry;
    }
    unsigned int append(Key key, Value value, std::uint64_t hash, unsigned int last);
    unsigned int freePlace();
};

template<typename Entry, typename State>
void HashChains<Entry, State>::put(Key key, Value value)
{
    auto hash = hashOf(key);
    unsigned int last;
    if (Entry* const entry = find(key, hash, last)) {
        entry->value = std::move(value);
        return;
    }
    // Growing first leaves everything as it was when memory runs out.
    if (static_cast<float>(state.count + 1) / static_cast<float>(bucketCount) >= state.loadFactor) {
        rehash();
        hash = hashOf(key);
        find(key, hash, last); // for the new end of the chain
    }
    append(std::move(key), std::move(value), hash, last);
}

template<typename Entry, typename State>
void HashChains<Entry, State>::rehash()
{
    // Nothing may fail once the keys move. As the buckets double, chains only part, so the overflow table stays large enough. But with
    // another hash any key may need a place there; there are fewer than half as many as buckets.
    bool const isOtherHash = Entry::usesWideHash(state.mask) != Entry::usesWideHash(bucketCount * 2 - 1);
    HashChains larger(bucketCount * 2, isOtherHash ? std::max(overflowCount, bucketCount / 2) : overflowCount);
    // For each bucket the place of its chain's end: with many keys of one hash the chain may be long.
    std::vector<unsigned int> ends(larger.bucketCount, END_OF_CHAIN);
    forEach([&](Entry& entry) {
        auto const hash = larger.hashOf(entry.key);
        unsigned int& end = ends[hash & larger.state.mask];
        end = larger.append(std::move(entry.key), std::move(entry.value), hash, end);
    });
    *this = std::move(larger);
}

template<typename Entry, typename State>
void HashChains<Entry, State>::clear()
{
    std::fill_n(buckets.get(), bucketCount, Entry());
    std::fill_n(overflow.get(), overflowCount, Entry());
    state = State();
    state.mask = bucketCount - 1;
}

template<typename Entry, typename State>
template<typename Visitor>
void HashChains<Entry, State>::forEach(Visitor visit) const
{
    for (unsigned int i = 0; i < bucketCount; ++i) {
        for (Entry* entry = buckets[i].isFree() ? nullptr : &buckets[i]; entry; entry = following(*entry))
            visit(*entry);
    }
}

/// Puts a key that is not there yet behind the chain's last entry, and returns its place.
template<typename Entry, typename State>
unsigned int HashChains<Entry, State>::append(Key key, Value value, std::uint64_t hash, unsigned int last)
{
    unsigned int place = END_OF_CHAIN;
    if (!bucketOf(hash).isFree()) {
        place = freePlace();
        entryAt(last, hash).next = place;
    }
    entryAt(place, hash).fill(std::move(key), std::move(value), hash);
    ++state.count;
    return place;
}

/// Finds a free entry of the overflow table, which grows when it is full.
template<typename Entry, typename State>
unsigned int HashChains<Entry, State>::freePlace()
{
    unsigned int place = state.freeHint < overflowCount ? state.freeHint : 0;
    for (unsigned int left = overflowCount; left > 0; --left, place = (place + 1) & (overflowCount - 1)) {
        if (overflow[place].isFree())
            return state.freeHint = place;
    }
    auto larger = std::make_unique<Entry[]>(overflowCount * 2);
    std::move(overflow.get(), overflow.get() + overflowCount, larger.get());
    overflow = std::move(larger);
    state.freeHint = overflowCount;
    overflowCount *= 2;
    return state.freeHint;
}

}
