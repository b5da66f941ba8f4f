#include "rq_core/io/IntegerTrie.h"

#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

#include <string>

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
        isStored = !runsOutOfMemory(failures, [&] { trie.put(second.c_str(), 2); });
        failures += !isStored;
        SCOPED_TRACE(failures);
        trie.validate();
        EXPECT_EQ(trie.get(first.c_str()), 1);
        EXPECT_EQ(trie.put(second.c_str(), 3), isStored ? 2 : 0);
        EXPECT_EQ(trie.get(first.c_str()), 1);
    }
    EXPECT_GE(failures, 2); // to copy the key and to make more nodes
}
