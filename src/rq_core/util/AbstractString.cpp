#include "rq_core/util/AbstractString.h"

#include "rq_core/util/NumberText.h"

#include <bit>
#include <charconv>
#include <cstdint>
#include <new>

namespace qel {

namespace {

/// Runs `parse` on the terminated text from index `start` on and turns the pointer it leaves behind into an index.
template<typename T, typename Parser>
auto parseFrom(AbstractMutableString<T> const& text, int start, int* end, Parser parse)
{
    using Value = decltype(parse(text.value(), nullptr));
    int stop = start;
    Value value = 0;
    if (start >= 0 && start < text.length()) {
        T const* const begin = text.value() + start;
        T const* at = begin;
        value = parse(begin, &at);
        stop += static_cast<int>(at - begin);
    }
    if (end)
        *end = stop;
    return value;
}

/// How many units two texts share at their beginning, up to a zero unit. Both must have `length` units: eight bytes are compared at a time.
template<typename T>
inline int sharedLength(T const* a, T const* b, int length)
{
    constexpr int BITS = 8 * sizeof(T);
    constexpr int STEP = 64 / BITS;
    constexpr std::uint64_t ONES = ~std::uint64_t{0} / ((1 << BITS) - 1);
    int i = 0;
    for (; i <= length - STEP; i += STEP) {
        std::uint64_t ofA, ofB;
        std::memcpy(&ofA, a + i, sizeof ofA);
        std::memcpy(&ofB, b + i, sizeof ofB);
        // The lowest bit stands in the first unit that differs or is zero.
        std::uint64_t const stops = (ofA ^ ofB) | ((ofA - ONES) & ~ofA & ONES << (BITS - 1));
        if (stops != 0)
            return i + std::countr_zero(stops) / BITS;
    }
    while (i < length && a[i] == b[i] && a[i])
        ++i;
    return i;
}

/// The units before the first zero among `length` that can be read.
int lengthBeforeZero(char const* text, int length)
{
    return AbstractString<char>::lengthOf(text, length);
}
int lengthBeforeZero(unsigned short const* text, int length)
{
    return sharedLength(text, text, length);
}

/// Room for 64 digits with their separators, prefix and sign.
constexpr int NUMBER_AREA = 130;

}

template<typename T>
int AbstractMutableString<T>::toLong(int start, int* end, int radix) const
{
    return parseFrom(*this, start, end, [=](T const* text, T const** stop) { return CPPUTILIntFromString<int>(text, -1, stop, radix); });
}

template<typename T>
long long AbstractMutableString<T>::toLongLong(int start, int* end, int radix) const
{
    return parseFrom(
        *this, start, end, [=](T const* text, T const** stop) { return CPPUTILIntFromString<long long>(text, -1, stop, radix); });
}

template<typename T>
double AbstractMutableString<T>::toDouble(int start, int* end) const
{
    return parseFrom(*this, start, end, [](T const* text, T const** stop) { return CPPUTILFloatFromString<double>(text, -1, stop); });
}

template<typename T>
bool AbstractMutableString<T>::toBoolean(int start, int* end) const
{
    return parseFrom(*this, start, end, [](T const* text, T const** stop) { return CPPUTILBooleanFromString(text, -1, stop); });
}

template<typename T>
int AbstractString<T>::hashCode() const
{
    int const cached = m_hash.load(std::memory_order_relaxed);
    if (cached > 0)
        return cached;
    auto const* bytes = reinterpret_cast<unsigned char const*>(m_value);
    int const hash = static_cast<int>(hashdata(bytes, static_cast<unsigned int>(m_length) * sizeof(T)) & 0x7FFFFFFF);
    m_hash.store(hash, std::memory_order_relaxed);
    return hash;
}

template<typename T>
int AbstractString<T>::hashCodeNoCase() const
{
    int const cached = m_hash.load(std::memory_order_relaxed);
    if (cached < 0)
        return cached;
    // `char` has a sign on some processors only.
    using Unit = std::conditional_t<std::is_same_v<T, char>, signed char, T>;
    unsigned int hash = 0;
    for (int i = 0; i < m_length; ++i)
        hash ^= static_cast<unsigned int>(static_cast<Unit>(m_value[i])) << i % 3 * 8;
    int const marked = static_cast<int>(hash | 0x80000000);
    m_hash.store(marked, std::memory_order_relaxed);
    return marked;
}

template<typename T>
bool AbstractString<T>::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* text = dynamic_cast<AbstractString const*>(&other);
    return text && equals(*text);
}

template<typename T>
bool AbstractString<T>::endsTogether(AbstractString const& other) const
{
    int const shared = sharedLength(m_value, other.m_value, m_length);
    return m_value[shared] == other.m_value[shared];
}

template<typename T>
int AbstractString<T>::compareTo(AbstractString const& other) const
{
    int const shared = sharedLength(m_value, other.m_value, std::min(m_length, other.m_length));
    signed char const a = shared < m_length ? m_value[shared] : 0;
    signed char const b = shared < other.m_length ? other.m_value[shared] : 0;
    bool const oneIsEmpty = shared == 0 && (a == 0 || b == 0);
    return oneIsEmpty ? (a != 0) - (b != 0) : a - b;
}

template<typename T>
int AbstractMutableString<T>::grow(int wanted)
{
    if (wanted <= m_capacity)
        return m_capacity;
    long long capacity = 16;
    while (wanted >= 16 && capacity <= wanted)
        capacity *= 2;
    if (capacity > INT_MAX)
        throw std::bad_alloc();
    T* const buffer = new T[static_cast<std::size_t>(capacity) + 1];
    if (m_buffer)
        std::memcpy(buffer, m_buffer, (static_cast<std::size_t>(this->m_length) + 1) * sizeof(T));
    else
        buffer[0] = 0;
    delete[] m_buffer;
    m_buffer = buffer;
    m_capacity = static_cast<int>(capacity);
    this->m_value = buffer;
    return m_capacity;
}

template<typename T>
int AbstractMutableString<T>::makeRoom(int more)
{
    if (more <= m_capacity - this->m_length)
        return more;
    if (more > INT_MAX - this->m_length)
        throw std::bad_alloc();
    int const room = insureCapacity(this->m_length + more) - this->m_length;
    return std::clamp(room, 0, more);
}

template<typename T>
AbstractMutableString<T>& AbstractMutableString<T>::appendGrowing(T const* text, int count)
{
    bool const own = holds(text);
    std::ptrdiff_t const place = own ? text - m_buffer : 0;
    count = makeRoom(count);
    return count > 0 ? append(own ? m_buffer + place : text, count) : *this;
}

template<typename T>
void AbstractMutableString<T>::setLength(int length)
{
    if (length == this->m_length || length < 0)
        return;
    int const old = this->m_length;
    if (length > old)
        length = old + makeRoom(length - old);
    if (!m_buffer)
        return;
    std::fill(m_buffer + std::min(old, length), m_buffer + length, static_cast<T>(' '));
    setEnd(length);
}

template<typename T>
void AbstractMutableString<T>::setValue(T const* text, int offset, int count)
{
    bool const toTheEnd = count == -1;
    if (!text || offset < 0 || count < -1 || (toTheEnd && this->lengthOf(text, offset) < offset))
        count = 0;
    else
        count = this->lengthOf(text + offset, toTheEnd ? INT_MAX : count);
    if (count == 0)
        return setLength(0);
    // If `text` points into this buffer, there is room already, and insureCapacity() doesn't move it.
    count = std::min(count, insureCapacity(count));
    if (count == 0)
        return;
    std::memmove(m_buffer, text + offset, static_cast<std::size_t>(count) * sizeof(T));
    setEnd(count);
}

template<typename T>
AbstractMutableString<T>& AbstractMutableString<T>::appendAscii(char const* text, int count)
{
    count = makeRoom(count);
    if (count > 0) {
        std::copy_n(text, count, m_buffer + this->m_length);
        setEnd(this->m_length + count);
    }
    return *this;
}

template<typename T>
AbstractMutableString<T>& AbstractMutableString<T>::appendSigned(long long value, int minDigits, int radix, bool prefix, bool grouping)
{
    char area[NUMBER_AREA];
    if (radix == 10 && minDigits <= 1 && !grouping)
        return appendAscii(area, static_cast<int>(std::to_chars(area, area + NUMBER_AREA, value).ptr - area));
    char const* const end = CPPUTILIntToString(value, area, NUMBER_AREA, minDigits, radix, prefix, grouping);
    return end ? appendAscii(area, static_cast<int>(end - area)) : *this;
}

template<typename T>
AbstractMutableString<T>& AbstractMutableString<T>::appendUnsigned(
    unsigned long long value, int minDigits, int radix, bool prefix, bool grouping)
{
    char area[NUMBER_AREA];
    if (radix == 10 && minDigits <= 1 && !grouping)
        return appendAscii(area, static_cast<int>(std::to_chars(area, area + NUMBER_AREA, value).ptr - area));
    char const* const end = CPPUTILUnsignedIntToString(value, area, NUMBER_AREA, minDigits, radix, prefix, grouping);
    return end ? appendAscii(area, static_cast<int>(end - area)) : *this;
}

template<typename T>
AbstractMutableString<T>& AbstractMutableString<T>::appendDouble(double value, int decimals)
{
    FixedPointText const number(value, decimals);
    return appendAscii(number.text(), number.length());
}

template<typename T>
void AbstractMutableString<T>::copy(AbstractMutableString const& other)
{
    int const length = lengthBeforeZero(other.m_buffer, other.m_length);
    if (length == 0)
        return setLength(0);
    grow(length);
    std::memmove(m_buffer, other.m_buffer, static_cast<std::size_t>(length) * sizeof(T));
    setEnd(length);
}

template<typename T>
void AbstractMutableString<T>::steal(AbstractMutableString& other) noexcept
{
    std::swap(m_buffer, other.m_buffer);
    std::swap(m_capacity, other.m_capacity);
    std::swap(this->m_value, other.m_value);
    std::swap(this->m_length, other.m_length);
    this->m_hash.store(0, std::memory_order_relaxed);
    other.m_hash.store(0, std::memory_order_relaxed);
}

template class AbstractString<char>;
template class AbstractString<unsigned short>;
template class AbstractMutableString<char>;
template class AbstractMutableString<unsigned short>;

}
