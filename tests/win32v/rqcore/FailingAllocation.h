#pragma once

#include <dlfcn.h>

#include <cstddef>

/// How many blocks of memory the program gets before one is refused; -1: all of them. Include this only in a
/// "…ProcessTest.cpp".
inline constinit int allocationsToFailure = -1;

// Replaces the function of the C library in the whole program, this library included.
extern "C" void* malloc(std::size_t size) noexcept
{
    using Call = void* (*)(std::size_t);
    static constinit Call original = nullptr;
    if (!original)
        original = reinterpret_cast<Call>(dlsym(RTLD_NEXT, "malloc"));
    bool const failsNow = allocationsToFailure >= 0 && allocationsToFailure-- == 0;
    return failsNow ? nullptr : original(size);
}

/// The leak checker leaves out what the dynamic linker keeps, but only when the linker calls malloc() itself. Here the function above
/// stands in between.
extern "C" char const* __lsan_default_suppressions()
{
    return "leak:/ld-linux";
}
