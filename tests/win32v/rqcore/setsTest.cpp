/*
 * Checks sets of numbers, pointers and strings through their return codes, their iteration and the
 * ownership of copied elements. Adding returns 0 even for an element that is there already, while
 * removing a missing one returns 1. Null sets give an error value or an empty answer.
 */
#include "rq_core/win32v/rqcore/sets.h"

#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

TEST(SPSet, HoldsEachElementOnce)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    HVSET__* const numbers = SPSetCreate(SPKEY_LONG);
    for (int const number : {5, -1, 0, 5})
        EXPECT_EQ(SPSetAddLong(numbers, number), 0u);
    EXPECT_EQ(SPSetSize(numbers), 3u);
    EXPECT_EQ(SPSetContainsLong(numbers, -1), 1);
    std::vector<int> elements;
    while (SPSetHasNext(numbers))
        elements.push_back(SPSetNextLong(numbers));
    // Past the end the answer is 0, which is also an element here. Only SPSetHasNext can tell the
    // two apart.
    EXPECT_EQ(SPSetNextLong(numbers), 0);
    // A separate iterator must give the same order as the set's own. The order itself isn't
    // promised, so the elements are sorted before they are compared.
    SPIter iterator;
    EXPECT_EQ(SPSetCreateIterator(numbers, &iterator), 0u);
    for (int const element : elements)
        EXPECT_EQ(SPIterNextLong(&iterator), element);
    std::sort(elements.begin(), elements.end());
    EXPECT_EQ(elements, (std::vector<int>{-1, 0, 5}));
    EXPECT_EQ(SPSetRemoveLong(numbers, -1), 0u);
    EXPECT_EQ(SPSetRemoveLong(numbers, -1), 1u);
    EXPECT_EQ(SPSetRemoveAll(numbers), 0u);
    EXPECT_EQ(SPSetSize(numbers), 0u);
    EXPECT_EQ(SPSetDestroy(numbers), 0u);

    EXPECT_EQ(SPSetCreate(0), nullptr);
    EXPECT_EQ(SPSetAddLong(nullptr, 1), 0xFFFFFFFF);
    EXPECT_EQ(SPSetAddPointer(nullptr, "a", 2, nullptr), 0xFFFFFFFF);
    EXPECT_EQ(SPSetRemoveLong(nullptr, 1), 0xFFFFFFFF);
    EXPECT_EQ(SPSetRemoveAll(nullptr), 0xFFFFFFFF);
    EXPECT_EQ(SPSetSize(nullptr), 0xFFFFFFFF);
    EXPECT_EQ(SPSetContainsLong(nullptr, 1), 0);
    EXPECT_EQ(SPSetHasNext(nullptr), 0);
    EXPECT_EQ(SPSetNextString(nullptr), nullptr);
    EXPECT_EQ(SPSetResetIterator(nullptr), 1u);
    EXPECT_EQ(SPSetCreateIterator(nullptr, &iterator), 1u);
}

TEST(SPSet, OwnsItsCopies)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    // The sanitiser sees whether each copy is freed once, whatever takes it out of its set. They are large to have their own memory.
    std::string const text(1000, 't');
    auto const size = static_cast<unsigned int>(text.size() + 1);
    // Elements are told apart by address here, so three copies of one text are three elements.
    HVSET__* const pointers = SPSetCreate(SPKEY_POINTER);
    char* copies[3];
    for (char*& copy : copies)
        EXPECT_EQ(SPSetAddPointer(pointers, text.c_str(), size, &copy), 0u);
    EXPECT_EQ(SPSetSize(pointers), 3u);
    EXPECT_EQ(SPSetRemovePointer(pointers, copies[0]), 0u);
    // Adding a copy that the set owns already must neither free it nor make the set forget that it
    // owns it.
    EXPECT_EQ(SPSetAddReference(pointers, copies[1]), 0u);
    EXPECT_EQ(copies[1], text);
    EXPECT_EQ(SPSetContainsPointer(pointers, copies[2]), 1);
    EXPECT_EQ(SPSetDestroy(pointers), 0u);

    HVSET__* const texts = SPSetCreate(SPKEY_STRING);
    char* copy;
    // Strings are compared by content. The second call must hand out an address that stays
    // readable and belongs to the set, as it is used for the removal below.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(SPSetAddPointer(texts, text.c_str(), size, &copy), 0u);
    EXPECT_EQ(SPSetAddString(texts, text.c_str()), 0u);
    EXPECT_EQ(copy, text);
    EXPECT_EQ(SPSetSize(texts), 1u);
    EXPECT_EQ(static_cast<char*>(SPSetNextString(texts)), text);
    EXPECT_EQ(SPSetRemovePointer(texts, copy), 0u);
    SPSetAddPointer(texts, text.c_str(), size, nullptr);
    EXPECT_EQ(SPSetRemoveString(texts, text.c_str()), 0u);
    SPSetAddPointer(texts, text.c_str(), size, nullptr);
    EXPECT_EQ(SPSetRemoveAll(texts), 0u);
    SPSetAddPointer(texts, text.c_str(), size, nullptr);
    EXPECT_EQ(SPSetDestroy(texts), 0u);
}
