#pragma once

#include "rq_core/util/Object.h"

namespace qel {

/// A set of numbers from 0 on, kept as bits: the highest bit of the first byte stands for 0. It grows as it needs to, or works on bytes of
/// the caller.
class BitSet : public Object2, public Cloneable {
public:
    BitSet() = default;
    explicit BitSet(int nbits) { insureCapacity(nbits); }
    /// Reads and writes the caller's bytes in place. Such a set never grows. Let `nbits` fill whole bytes, since some functions also see
    /// the bits behind it.
    BitSet(unsigned char* bytes, int nbits);
    BitSet(BitSet const&) = delete;
    BitSet& operator=(BitSet const&) = delete;
    ~BitSet() override;

    int hashCode() const override;
    /// Sets are equal when they have the same members, whatever their sizes.
    bool equals(Object const& other) const override;
    /// The members in ascending order, each with a separator before it: "{, 1, 3}".
    String const& toString() const override;
    /// A copy with bytes of its own, owned by the caller.
    BitSet* clone() const override;

    /// False when the set works on the caller's bytes and these are too few.
    bool insureCapacity(int nbits);
    /// How many bits there is room for.
    int size() const { return m_size; }

    bool get(int i) const { return i >= 0 && byteAt(i / 8) & s_byteMask[i % 8]; }
    // Where the caller's bytes have no room for the number, set() and flip() throw, and clear() does nothing.
    void set(int i, bool value = true);
    /// For a range say set(from, to, true).
    void set(int, int) = delete;
    void flip(int i);
    void clear(int i);
    // Bit by bit from `from` up to, but not including, `to`.
    void set(int from, int to, bool value);
    void flip(int from, int to);
    void clear(int from, int to);
    void clear();

    // Members beyond the size of `other` stay as they are, in andSet() too.
    void andSet(BitSet const& other);
    void orSet(BitSet const& other);
    void xorSet(BitSet const& other);
    void andNotSet(BitSet const& other);
    bool intersects(BitSet const& other) const;

    bool isEmpty() const { return nextSetBit(0) < 0; }
    int cardinality() const;
    /// The highest member plus 1; 0 without members.
    int length() const;
    /// The first member from `from` on, or -1.
    int nextSetBit(int from) const;
    /// The first number from `from` on that is no member.
    int nextClearBit(int from) const;

private:
    static constexpr unsigned char s_byteMask[8] = {0x80, 0x40, 0x20, 0x10, 0x08, 0x04, 0x02, 0x01};
    /// The bits that are set in half a byte.
    static constexpr unsigned char s_cardinality[16] = {0, 1, 1, 2, 1, 2, 2, 3, 1, 2, 2, 3, 2, 3, 3, 4};

    static int bitsIn(int byte) { return s_cardinality[byte >> 4] + s_cardinality[byte & 0x0F]; }
    /// 0 behind the last byte.
    unsigned char byteAt(int index) const { return index < m_byteCount ? m_bytes[index] : 0; }
    unsigned char& byteToChange(int i);
    template<typename Operation>
    void combine(BitSet const& other, Operation operation);

    unsigned char* m_bytes = nullptr;
    bool m_fixed = false;
    int m_byteCount = 0;
    int m_size = 0;
};

}
