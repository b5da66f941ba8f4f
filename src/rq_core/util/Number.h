#pragma once

#include "rq_core/util/NumberText.h"
#include "rq_core/util/Truncate.h"
#include "rq_core/util/WString.h"

#include <bit>
#include <concepts>
#include <limits>

namespace qel {

/// A number as an object; its value never changes. Numbers of different types are never equal: Long(5) isn't Short(5).
/// NumberText.h says how text is read and written; text that doesn't begin with a number gives 0.
template<typename T>
class Number : public Object2 {
public:
    /// For floating point the smallest normal value above 0.
    static constexpr T MIN_VALUE = std::numeric_limits<T>::min();
    static constexpr T MAX_VALUE = std::numeric_limits<T>::max();

    Number(T value)
        : m_value(value)
    {
    }
    template<typename Char>
    Number(Char const* text, int radix = 10)
        requires std::integral<T>
        : Number(fromString(text, -1, nullptr, radix))
    {
    }
    template<typename Char>
    Number(AbstractMutableString<Char> const& text, int radix = 10)
        requires std::integral<T>
        : Number(text.value(), radix)
    {
    }
    template<typename Char>
    Number(Char const* text)
        requires std::floating_point<T>
        : Number(fromString(text))
    {
    }
    template<typename Char>
    Number(AbstractMutableString<Char> const& text)
        requires std::floating_point<T>
        : Number(text.value())
    {
    }

    int hashCode() const override { return as<int>(); }
    bool equals(Object const& other) const override;
    /// Floating-point numbers have six decimals at most.
    String const& toString() const override;

    // Integers are cut to the width asked for. Floating point gives its whole part, or the nearest limit when that doesn't fit.
    virtual unsigned char byteValue() const { return as<unsigned char>(); }
    virtual short shortValue() const { return as<short>(); }
    virtual int longValue() const { return as<int>(); }
    virtual long long longLongValue() const { return as<long long>(); }
    virtual unsigned short wordValue() const { return as<unsigned short>(); }
    virtual unsigned int dwordValue() const { return as<unsigned int>(); }
    virtual float floatValue() const { return as<float>(); }
    virtual double doubleValue() const { return as<double>(); }

    template<typename Char>
    static T fromString(Char const* text, int length = -1, std::type_identity_t<Char> const** end = nullptr, int radix = 10)
        requires std::integral<T>
    {
        if constexpr (std::is_signed_v<T>)
            return CPPUTILIntFromString<T>(text, length, end, radix);
        else
            return CPPUTILUnsignedIntFromString<T>(text, length, end, radix);
    }
    template<typename Char>
    static T fromString(Char const* text, int length = -1, std::type_identity_t<Char> const** end = nullptr)
        requires std::floating_point<T>
    {
        return CPPUTILFloatFromString<T>(text, length, end);
    }
    template<typename Char>
    static Char* toString(T value, Char* buffer, int size, int minDigits = 0, int radix = 10, bool prefix = false)
        requires std::integral<T>
    {
        if constexpr (std::is_signed_v<T>)
            return CPPUTILIntToString(value, buffer, size, minDigits, radix, prefix, false);
        else
            return CPPUTILUnsignedIntToString(value, buffer, size, minDigits, radix, prefix, false);
    }

private:
    template<typename To>
    To as() const
    {
        if constexpr (std::floating_point<T> && std::integral<To>)
            return truncateTo<To>(m_value);
        else
            return static_cast<To>(m_value);
    }

    T const m_value;
};

extern template class Number<unsigned char>;
extern template class Number<short>;
extern template class Number<unsigned short>;
extern template class Number<int>;
extern template class Number<unsigned int>;
extern template class Number<float>;
extern template class Number<double>;

class Byte : public Number<unsigned char> {
public:
    using Number::Number;
};

class Short : public Number<short> {
public:
    using Number::Number;
};

class Word : public Number<unsigned short> {
public:
    using Number::Number;
};

class Long : public Number<int> {
public:
    using Number::Number;

    /// One above the lowest `int`, so that every value has its opposite.
    static constexpr int MIN_VALUE = -MAX_VALUE;

    /// The index of the lowest bit that is set; 32 for 0.
    static int numberOfTrailingZeros(int value) { return std::countr_zero(static_cast<unsigned int>(value)); }
};

class Dword : public Number<unsigned int> {
public:
    using Number::Number;
};

class Float : public Number<float> {
public:
    using Number::Number;

    int hashCode() const override { return std::bit_cast<int>(floatValue()); }
};

class Double : public Number<double> {
public:
    using Number::Number;

    /// Both halves of the value's bits, joined by OR.
    int hashCode() const override;
};

}
