#pragma once

#include <dlfcn.h>

#include <cstddef>

/// How many blocks of memory the program gets before one is refused; -1: all of them. For a program of its own, in one file.
inline constinit int allocationsToFailure = -1;

// Stands before the system's own for the whole program, the library included.
extern "C" void* malloc(std::size_t size) noexcept
{
    using Call = void* (*)(std::size_t);
    static constinit Call original = nullptr;
    if (!original)
        original = reinterpret_cast<Call>(dlsym(RTLD_NEXT, "malloc"));
    bool const failsNow = allocationsToFailure >= 0 && allocationsToFailure-- == 0;
    return failsNow ? nullptr : original(size);
}

/// The leak checker forgives the dynamic linker what it keeps, but knows it only as a direct caller.
extern "C" char const* __lsan_default_suppressions()
{
    return "leak:/ld-linux";
}
