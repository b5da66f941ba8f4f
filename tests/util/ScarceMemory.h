#pragma once

#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <new>

/// How many more blocks of memory the whole program gets. A negative number stands for no limit.
constinit int blocksLeft = -1;
/// How often the program got none.
constinit int refusals = 0;

inline bool isBlockLeft()
{
    if (blocksLeft == 0) {
        ++refusals;
        return false;
    }
    if (blocksLeft > 0)
        --blocksLeft;
    return true;
}

inline void* takeBlock(std::size_t size)
{
    void* const block = isBlockLeft() ? std::malloc(size) : nullptr;
    if (!block)
        throw std::bad_alloc();
    return block;
}

// These stand before the system's own for the whole program, the library included.

[[gnu::noinline]] void* operator new(std::size_t size)
{
    return takeBlock(size);
}
[[gnu::noinline]] void* operator new[](std::size_t size)
{
    return takeBlock(size);
}
[[gnu::noinline]] void* operator new(std::size_t size, std::nothrow_t const&) noexcept
{
    return isBlockLeft() ? std::malloc(size) : nullptr;
}
[[gnu::noinline]] void* operator new[](std::size_t size, std::nothrow_t const&) noexcept
{
    return isBlockLeft() ? std::malloc(size) : nullptr;
}
[[gnu::noinline]] void operator delete(void* block) noexcept
{
    std::free(block);
}
[[gnu::noinline]] void operator delete[](void* block) noexcept
{
    std::free(block);
}
[[gnu::noinline]] void operator delete(void* block, std::size_t) noexcept
{
    std::free(block);
}
[[gnu::noinline]] void operator delete[](void* block, std::size_t) noexcept
{
    std::free(block);
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // which ask for memory before this can work
extern "C" void* calloc(std::size_t count, std::size_t size) noexcept
{
    void* const block = isBlockLeft() ? std::aligned_alloc(alignof(std::max_align_t), count * size) : nullptr;
    return block ? std::memset(block, 0, count * size) : nullptr;
}
#endif

/// Runs `action` with so many blocks of memory. False when it needed no more.
template<typename Action>
bool runsOutOfMemory(int blocks, Action action)
{
    blocksLeft = blocks;
    try {
        action();
        blocksLeft = -1;
        return false;
    } catch (std::bad_alloc const&) {
        blocksLeft = -1;
        return true;
    }
}
