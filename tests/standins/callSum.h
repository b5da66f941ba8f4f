#pragma once

#include <cstring>

/// A number that tells a call from any other: by the function's name, and by the sizes, values and order of the arguments.
template<typename... Arguments>
unsigned int callSum(char const* name, Arguments... arguments)
{
    unsigned int sum = 0;
    auto const add = [&](unsigned long long value) {
        sum = (sum * 31 + static_cast<unsigned int>(value)) * 31 + static_cast<unsigned int>(value >> 32);
    };
    [[maybe_unused]] auto const addArgument = [&](auto argument) {
        unsigned long long value = 0;
        std::memcpy(&value, &argument, sizeof argument);
        add(sizeof argument);
        add(value);
    };
    for (; *name; ++name)
        add(static_cast<unsigned char>(*name));
    (addArgument(arguments), ...);
    return sum;
}

/// Defines a function of a sibling library that returns the sum of its call.
#define SIBLING_FUNCTION(name, parameters, ...)                                                                                            \
    extern "C" unsigned int name parameters                                                                                                \
    {                                                                                                                                      \
        return callSum(#name __VA_OPT__(, ) __VA_ARGS__);                                                                                  \
    }
