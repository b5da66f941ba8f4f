#pragma once

#include <algorithm>
#include <bit>
#include <cstring>
#include <type_traits>

namespace qel {

/// `value` with its bytes in the opposite order.
template<typename Value>
Value reversedBytes(Value value)
{
    static_assert(std::is_arithmetic_v<Value> && sizeof(Value) <= 8);
    if constexpr (sizeof(Value) == 2)
        return std::bit_cast<Value>(__builtin_bswap16(std::bit_cast<unsigned short>(value)));
    else if constexpr (sizeof(Value) == 4)
        return std::bit_cast<Value>(__builtin_bswap32(std::bit_cast<unsigned int>(value)));
    else if constexpr (sizeof(Value) == 8)
        return std::bit_cast<Value>(__builtin_bswap64(std::bit_cast<unsigned long long>(value)));
    else
        return value;
}

/// The number whose bytes lie at `bytes`, aligned or not.
template<typename Value>
Value loadValue(unsigned char const* bytes, std::endian order)
{
    Value value;
    std::memcpy(&value, bytes, sizeof value);
    return order == std::endian::native ? value : reversedBytes(value);
}

template<typename Value>
void storeValue(unsigned char* bytes, Value value, std::endian order)
{
    if (order != std::endian::native)
        value = reversedBytes(value);
    std::memcpy(bytes, &value, sizeof value);
}

/// Turns values from the machine's order into `order`, or back.
template<typename Value>
void convertOrder(Value* values, int count, std::endian order)
{
    if (order != std::endian::native)
        std::transform(values, values + count, values, reversedBytes<Value>);
}

}
