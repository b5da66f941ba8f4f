#pragma once

#include "rq_core/util/Object.h"

#include <algorithm>
#include <atomic>
#include <climits>
#include <concepts>
#include <cstring>
#include <functional>
#include <string>
#include <type_traits>
#include <utility>

namespace qel {

/// What String and WString have in common, and by itself a view of text that it doesn't own. `T` is `char` or, for UTF-16,
/// `unsigned short`. Several threads may read one text.
template<typename T>
class AbstractString : public Object {
public:
    /// The terminator to which value() points when there is no text. Don't write to it.
    inline static constinit T EMPTY_STRING_BUF = 0;

    /// With a `length` of -1 the text ends at its terminator. Plain text can be passed wherever a view is asked for: text.equals("abc").
    AbstractString(T const* text, int length = -1)
        : m_value(text)
        , m_length(!text || length == 0 || !*text ? 0
                  : length < 0                    ? lengthOf(text)
                                                  : length)
    {
    }
    AbstractString(AbstractString const& other)
        : AbstractObject()
        , Object()
        , m_value(other.m_value)
        , m_length(other.m_length)
    {
    }
    AbstractString& operator=(AbstractString const&) = delete;
    ~AbstractString() override = default;

    int hashCode() const override;
    bool equals(Object const& other) const override;
    virtual int capacity() const { return m_length; }
    /// Never null.
    virtual T const* value() const { return m_value ? m_value : &EMPTY_STRING_BUF; }
    /// The text as streams, archives and checksums take it. Only 8-bit text has this and compareTo().
    unsigned char const* bytes() const { return reinterpret_cast<unsigned char const*>(value()); }
    /// Another hash. In spite of its name it differs for "abc" and "ABC".
    virtual int hashCodeNoCase() const;

    int length() const { return m_length; }
    /// Whether both have the same length and the same units. Where both have a zero in the same place, what follows it doesn't count.
    bool equals(AbstractString const& other) const
    {
        return m_length == other.m_length
            && (m_length == 0 || std::memcmp(m_value, other.m_value, static_cast<std::size_t>(m_length) * sizeof(T)) == 0
                || endsTogether(other));
    }
    /// Negative when this text sorts before `other`, positive when after it. Bytes from 0x80 on sort before ASCII.
    int compareTo(AbstractString const& other) const;

    /// The units before the terminator, at most `limit`; 0 for null.
    static int lengthOf(T const* text, int limit = INT_MAX);

protected:
    AbstractString() = default;

    T const* m_value = nullptr;
    int m_length = 0;
    // The hash that was asked for last: that of hashCode() is positive, that of hashCodeNoCase() negative. 0 when there is none.
    mutable std::atomic<int> m_hash = 0;

private:
    /// Whether a zero unit ends both texts before they differ.
    bool endsTogether(AbstractString const& other) const;
};

/// What can be written as an integer. Enumerations count by their values.
template<typename T>
concept IntegerOrEnum = std::integral<T> || std::is_enum_v<T>;

/// Text that can change, in a buffer of its own. The buffer has room for `capacity` units and a terminator, and never shrinks.
template<typename T>
class AbstractMutableString : public AbstractString<T> {
public:
    AbstractMutableString(AbstractMutableString const&) = delete;
    ~AbstractMutableString() override { delete[] m_auxiliary; }

    using AbstractString<T>::value;
    int capacity() const override { return m_capacity; }
    T const* value() const override { return m_buffer ? m_buffer : &this->EMPTY_STRING_BUF; }
    /// For changing units in place. Call it again when the text has grown, and after hashCode(): else the old hash stays.
    virtual T* value()
    {
        this->m_hash.store(0, std::memory_order_relaxed);
        return m_buffer ? m_buffer : &this->EMPTY_STRING_BUF;
    }
    /// Whether `text` points into this buffer: then it is lost when the buffer grows.
    bool holds(T const* text) const
    {
        return m_buffer && !std::less<>()(text, m_buffer) && !std::less<>()(m_buffer + this->m_length, text);
    }
    /// Makes room for so many units if the class can grow, and returns the capacity.
    virtual int insureCapacity(int) { return m_capacity; }

    /// Cuts the text or fills it up with blanks.
    void setLength(int length);
    /// A zero unit appends nothing.
    AbstractMutableString& append(T unit);
    /// Up to the terminator; null appends nothing.
    AbstractMutableString& append(T const* text) { return append(text, this->lengthOf(text)); }
    /// All `count` units, zeros too.
    AbstractMutableString& append(T const* text, int count);
    /// Other than in setValue(), a `count` of -1 appends nothing.
    AbstractMutableString& append(AbstractString<T> const& text, int offset = 0, int count = INT_MAX);
    /// Units of `text` from `offset` up to its terminator, at most `count` unless that is -1. With a `count` nothing checks that `offset`
    /// lies in the text; without one, a place outside gives an empty text.
    void setValue(T const* text, int offset = 0, int count = -1);
    void setValue(AbstractString<T> const& text) { setValue(text.value(), 0, text.length()); }
    /// Digits above 9 are upper case. `prefix` adds "0" (radix 8) or "0x" (radix 16), `grouping` a "," every three digits (radix 10).
    template<IntegerOrEnum Value>
    AbstractMutableString& appendInteger(Value value, int minDigits = 0, int radix = 10, bool prefix = false, bool grouping = false)
    {
        if constexpr (std::is_enum_v<Value>)
            return appendInteger(static_cast<std::underlying_type_t<Value>>(value), minDigits, radix, prefix, grouping);
        else if constexpr (std::is_signed_v<Value>)
            return appendSigned(value, minDigits, radix, prefix, grouping);
        else
            return appendUnsigned(value, minDigits, radix, prefix, grouping);
    }
    /// Fixed point with at most `decimals` digits behind the point (-1: six), no trailing zeros.
    AbstractMutableString& appendDouble(double value, int decimals = -1);

    /// The number or truth value that begins at `start`, or 0. `end` receives the index of the first unit that is not part of it. Integers
    /// that don't fit wrap around: toLong(), which has 32 bits, reads "4294967301" as 5. NumberText.h says the rest.
    int toLong(int start = 0, int* end = nullptr, int radix = 10) const;
    long long toLongLong(int start = 0, int* end = nullptr, int radix = 10) const;
    double toDouble(int start = 0, int* end = nullptr) const;
    bool toBoolean(int start = 0, int* end = nullptr) const;

protected:
    AbstractMutableString() = default;

    /// insureCapacity() for the classes that can grow: capacities are 16, 32, 64 and so on.
    int grow(int capacity);
    /// Room for `more` units behind the text, as far as the class can grow; returns how many of them fit.
    int makeRoom(int more);
    /// Copies the text up to its first zero unit.
    void copy(AbstractMutableString const& other);
    void steal(AbstractMutableString& other) noexcept;
    /// To be called after units were written behind the text.
    void setEnd(int length)
    {
        m_buffer[length] = 0;
        this->m_length = length;
        this->m_hash.store(0, std::memory_order_relaxed);
    }

    T* m_buffer = nullptr;
    int m_capacity = 0;
    T* m_auxiliary = nullptr;

private:
    AbstractMutableString& appendGrowing(T const* text, int count);
    /// Digits and signs, whatever the width of the units.
    AbstractMutableString& appendAscii(char const* text, int count);
    AbstractMutableString& appendSigned(long long value, int minDigits, int radix, bool prefix, bool grouping);
    AbstractMutableString& appendUnsigned(unsigned long long value, int minDigits, int radix, bool prefix, bool grouping);
};

// UTF-16 text has neither bytes() nor compareTo(). A `requires` clause would say this too, but g++ and clang mangle it differently:
// programs of one compiler wouldn't link with the library of the other.
template<>
unsigned char const* AbstractString<unsigned short>::bytes() const = delete;
template<>
int AbstractString<unsigned short>::compareTo(AbstractString const&) const = delete;

template<typename T>
inline int AbstractString<T>::lengthOf(T const* text, int limit)
{
    if (!text)
        return 0;
    if constexpr (std::is_same_v<T, char>) {
        // Without a limit the compiler knows the length of a literal.
        std::size_t const length = limit == INT_MAX ? std::char_traits<char>::length(text) : strnlen(text, static_cast<std::size_t>(limit));
        return static_cast<int>(std::min<std::size_t>(length, INT_MAX));
    }
    int length = 0;
    while (length < limit && text[length])
        ++length;
    return length;
}

template<typename T>
inline AbstractMutableString<T>& AbstractMutableString<T>::append(T unit)
{
    if (unit == 0 || (this->m_length == m_capacity && makeRoom(1) == 0))
        return *this;
    m_buffer[this->m_length] = unit;
    setEnd(this->m_length + 1);
    return *this;
}

template<typename T>
inline AbstractMutableString<T>& AbstractMutableString<T>::append(T const* text, int count)
{
    if (count <= 0 || !text)
        return *this;
    if (count > m_capacity - this->m_length)
        return appendGrowing(text, count);
    std::memmove(m_buffer + this->m_length, text, static_cast<std::size_t>(count) * sizeof(T));
    setEnd(this->m_length + count);
    return *this;
}

template<typename T>
inline AbstractMutableString<T>& AbstractMutableString<T>::append(AbstractString<T> const& text, int offset, int count)
{
    if (offset < 0 || offset >= text.length())
        return *this;
    return append(text.value() + offset, std::min(count, text.length() - offset));
}

extern template class AbstractString<char>;
extern template class AbstractString<unsigned short>;
extern template class AbstractMutableString<char>;
extern template class AbstractMutableString<unsigned short>;

}
