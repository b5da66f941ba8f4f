#include "io/IntegerTrie.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <new>
#include <string>

namespace {

/// Which of the next arrays gets no memory; 0 for none.
int s_failing = 0;

}

void* operator new[](std::size_t size)
{
    void* const memory = s_failing > 0 && --s_failing == 0 ? nullptr : std::malloc(size);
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

TEST(IntegerTrie, KeepsItsKeysWhenMemoryRunsOut)
{
    // Both keys together take more nodes than a new trie has.
    std::string const shared(900, 'x');
    std::string const first = shared + "a";
    std::string const second = shared + "b";
    int failures = 0;
    for (bool isStored = false; !isStored;) {
        qel::IntegerTrie trie(0, qel::KeyStringMap::defaultMap, nullptr);
        trie.put(first.c_str(), 1);
        s_failing = failures + 1;
        try {
            trie.put(second.c_str(), 2);
            isStored = true;
        } catch (std::bad_alloc const&) {
            ++failures;
        }
        s_failing = 0;
        SCOPED_TRACE(failures);
        trie.validate();
        EXPECT_EQ(trie.get(first.c_str()), 1);
        EXPECT_EQ(trie.put(second.c_str(), 3), isStored ? 2 : 0);
        EXPECT_EQ(trie.get(first.c_str()), 1);
    }
    EXPECT_GE(failures, 2); // to copy the key and to make more nodes
}
