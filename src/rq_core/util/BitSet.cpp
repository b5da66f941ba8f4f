#include "rq_core/util/BitSet.h"

#include "rq_core/util/Exception.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace qel {

namespace {

/// The mask of a byte's first `count` numbers.
constexpr int firstBits(int count)
{
    return 0xFF00 >> count & 0xFF;
}

}

BitSet::BitSet(unsigned char* bytes, int nbits)
    : m_bytes(bytes)
    , m_fixed(true)
    , m_byteCount(static_cast<int>((std::max(nbits, 0) + 7LL) / 8))
    , m_size(std::max(nbits, 0))
{
}

BitSet::~BitSet()
{
    if (!m_fixed)
        delete[] m_bytes;
}

int BitSet::hashCode() const
{
    return static_cast<int>(hashdata(m_bytes, static_cast<unsigned int>(m_byteCount)));
}

bool BitSet::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* set = dynamic_cast<BitSet const*>(&other);
    if (!set)
        return false;
    int const size = std::max(m_size, set->m_size);
    int const whole = size / 8;
    for (int i = 0; i < whole; ++i) {
        if (byteAt(i) != set->byteAt(i))
            return false;
    }
    return ((byteAt(whole) ^ set->byteAt(whole)) & firstBits(size % 8)) == 0;
}

String const& BitSet::toString() const
{
    String& text = getToStringBuf().append("{");
    for (int i = nextSetBit(0); i >= 0; i = nextSetBit(i + 1))
        text.append(", ").appendInteger(i);
    return text.append("}");
}

BitSet* BitSet::clone() const
{
    auto* const copy = new BitSet(m_size);
    std::copy_n(m_bytes, m_byteCount, copy->m_bytes);
    return copy;
}

bool BitSet::insureCapacity(int nbits)
{
    if (m_size >= nbits)
        return true;
    if (m_fixed)
        return false;
    int byteCount = 32;
    while (byteCount * 8LL < nbits)
        byteCount *= 2;
    auto* const bytes = new unsigned char[static_cast<std::size_t>(byteCount)]();
    std::copy_n(m_bytes, m_byteCount, bytes);
    delete[] std::exchange(m_bytes, bytes);
    m_byteCount = byteCount;
    m_size = static_cast<int>(std::min<long long>(byteCount * 8LL, INT_MAX));
    return true;
}

/// The byte of bit `i`, for which a set of its own makes room.
unsigned char& BitSet::byteToChange(int i)
{
    bool const hasRoom = !m_fixed || (i <= m_size && i / 8 < m_byteCount);
    if (i < 0 || i == INT_MAX || !hasRoom)
        throw Exception(ERR_OUT_OF_RANGE, "The specified bit index exceeds the size of the BitSet");
    insureCapacity(i + 1);
    return m_bytes[i / 8];
}

void BitSet::set(int i, bool value)
{
    unsigned char& byte = byteToChange(i);
    if (value)
        byte |= s_byteMask[i % 8];
    else
        byte &= ~s_byteMask[i % 8];
}

void BitSet::flip(int i)
{
    unsigned char& byte = byteToChange(i);
    byte ^= s_byteMask[i % 8];
}

void BitSet::clear(int i)
{
    if (i >= 0 && i / 8 < m_byteCount)
        m_bytes[i / 8] &= ~s_byteMask[i % 8];
}

void BitSet::set(int from, int to, bool value)
{
    for (int i = from; i < to; ++i)
        set(i, value);
}

void BitSet::flip(int from, int to)
{
    for (int i = from; i < to; ++i)
        flip(i);
}

void BitSet::clear(int from, int to)
{
    for (int i = std::max(from, 0); i < to && i / 8 < m_byteCount; ++i)
        clear(i);
}

void BitSet::clear()
{
    std::fill_n(m_bytes, m_byteCount, 0);
}

template<typename Operation>
void BitSet::combine(BitSet const& other, Operation operation)
{
    insureCapacity(other.m_size);
    int const common = std::min(m_size, other.m_size);
    int const whole = common / 8;
    for (int i = 0; i < whole; ++i)
        m_bytes[i] = static_cast<unsigned char>(operation(m_bytes[i], other.m_bytes[i]));
    if (int const rest = firstBits(common % 8)) {
        int const combined = operation(m_bytes[whole], other.m_bytes[whole]);
        m_bytes[whole] = static_cast<unsigned char>((m_bytes[whole] & ~rest) | (combined & rest));
    }
}

void BitSet::andSet(BitSet const& other)
{
    combine(other, [](int a, int b) { return a & b; });
}

void BitSet::orSet(BitSet const& other)
{
    combine(other, [](int a, int b) { return a | b; });
}

void BitSet::xorSet(BitSet const& other)
{
    combine(other, [](int a, int b) { return a ^ b; });
}

void BitSet::andNotSet(BitSet const& other)
{
    combine(other, [](int a, int b) { return a & ~b; });
}

bool BitSet::intersects(BitSet const& other) const
{
    int const common = std::min(m_size, other.m_size);
    int const whole = common / 8;
    for (int i = 0; i < whole; ++i) {
        if (m_bytes[i] & other.m_bytes[i])
            return true;
    }
    return (byteAt(whole) & other.byteAt(whole) & firstBits(common % 8)) != 0;
}

int BitSet::cardinality() const
{
    int const whole = m_size / 8;
    int count = bitsIn(byteAt(whole) & firstBits(m_size % 8));
    for (int i = 0; i < whole; ++i)
        count += bitsIn(m_bytes[i]);
    return count;
}

int BitSet::length() const
{
    int end = m_size;
    while (end > 0 && !get(end - 1))
        end -= end % 8 == 0 && m_bytes[end / 8 - 1] == 0 ? 8 : 1;
    return end;
}

int BitSet::nextSetBit(int from) const
{
    int i = std::max(from, 0);
    while (i < m_size && !get(i))
        i += i % 8 == 0 && i <= m_size - 8 && m_bytes[i / 8] == 0 ? 8 : 1;
    return i < m_size ? i : -1;
}

int BitSet::nextClearBit(int from) const
{
    int i = std::max(from, 0);
    while (get(i))
        i += i % 8 == 0 && m_bytes[i / 8] == 0xFF ? 8 : 1;
    return i;
}

}
