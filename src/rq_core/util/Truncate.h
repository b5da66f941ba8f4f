#pragma once

#include <concepts>
#include <limits>
#include <utility>

namespace qel {

/// The whole part of `value`, which a plain cast gives only inside the range of `Integer`. Beyond it the nearest limit, and 0 for
/// not-a-number.
template<std::integral Integer, std::floating_point Floating>
constexpr Integer truncateTo(Floating value)
{
    using Limits = std::numeric_limits<Integer>;
    // The highest value may round up to one that no longer fits.
    if (value >= static_cast<Floating>(Limits::max()))
        return Limits::max();
    if (value <= static_cast<Floating>(Limits::min()))
        return Limits::min();
    return value == value ? static_cast<Integer>(value) : 0;
}

/// An integer in a smaller type, or that type's nearest limit. For sums that are made in 64 bits so that they can't overflow.
template<std::integral Integer, std::integral Wide>
constexpr Integer truncateTo(Wide value)
{
    using Limits = std::numeric_limits<Integer>;
    if (std::cmp_greater(value, Limits::max()))
        return Limits::max();
    if (std::cmp_less(value, Limits::min()))
        return Limits::min();
    return static_cast<Integer>(value);
}

}
