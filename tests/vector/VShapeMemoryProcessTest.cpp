/*
 * Clones a small VGroup tree with a growing count handed to runsOutOfMemory(), until the copy
 * succeeds, and then checks that the tree copied from is unchanged.
 */
#include "rq_core/vector/VGroup.h"
#include "rq_core/vector/VLine.h"
#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

using namespace qel;

/// The address sanitiser reports what a copy that failed leaves behind.
TEST(VGroup, CopiesAllOrNothingWhenMemoryRunsOut)
{
    VGroup group, inner;
    VLine first(nullptr), second(nullptr);
    first.setObjectName("name");
    inner.addChild(first);
    inner.editStyle();
    group.addChild(inner);
    group.addChild(second);
    int blocks = 0;
    while (runsOutOfMemory(blocks, [&] {
        std::unique_ptr<VGroup> const copy(group.clone());
        // A group that dies merely lets its children go, so the cloned ones are deleted first.
        copy->deleteChildren();
    }))
        ++blocks;
    EXPECT_GT(blocks, 5);
    EXPECT_EQ(group.lastChild(), &second);
}
