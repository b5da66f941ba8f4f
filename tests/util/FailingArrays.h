#pragma once

#include <cstdlib>
#include <new>

// For a test program of its own: it replaces the memory for arrays, where texts and lists keep what they hold, by one that can run out.

/// Which of the next arrays gets no memory; 0 for none.
inline int failingArray = 0;

void* operator new[](std::size_t size)
{
    void* const memory = failingArray > 0 && --failingArray == 0 ? nullptr : std::malloc(size);
    if (!memory)
        throw std::bad_alloc();
    return memory;
}

void operator delete[](void* memory) noexcept
{
    std::free(memory);
}

void operator delete[](void* memory, std::size_t) noexcept
{
    std::free(memory);
}

/// Runs `action` without memory for its `array`th array, counted from 1. False when it didn't need that many.
template<typename Action>
bool runsOutOfMemory(int array, Action action)
{
    failingArray = array;
    try {
        action();
        failingArray = 0;
        return false;
    } catch (std::bad_alloc const&) {
        return true;
    }
}
