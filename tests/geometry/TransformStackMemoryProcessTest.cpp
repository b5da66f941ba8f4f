/*
 * Makes three ways of changing a TransformStack fail for want of memory and checks that the stack
 * is left as it was. For each change the inner loop lets a growing number of blocks through,
 * starting with none, until the change succeeds. After a failure the stack must still equal its
 * model and pop its one translation.
 */
#include "rq_core/geometry/TransformStack.h"

#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

using qel::TransformStack;

TEST(TransformStack, StaysAsItWasWhenMemoryRunsOut)
{
    TransformStack source;
    source.pushTranslationTransform(1, 0);
    source.pushScaleTransform({0, 0}, 2, 2);
    source.pushTranslationTransform(1, 0);
    SOTRANSFORMtag const records[] = {{0x04, 0, 0, 1}, {0x04, 0, 0, 1}, {0x04, 0, 0, 1}};
    void (*const changes[])(TransformStack&, TransformStack const&, SOTRANSFORMtag const*) = {
        [](TransformStack& stack, TransformStack const& other, SOTRANSFORMtag const*) { stack.pushTransforms(other); },
        [](TransformStack& stack, TransformStack const&, SOTRANSFORMtag const* three) { stack.pushTransforms(three, 3); },
        [](TransformStack& stack, TransformStack const& other, SOTRANSFORMtag const*) { stack = other; },
    };
    for (auto const change : changes) {
        TransformStack before;
        before.pushTranslationTransform(7, 0);
        int blocks = 0;
        for (;; ++blocks) {
            TransformStack stack(before);
            if (!runsOutOfMemory(blocks, [&] { change(stack, source, records); }))
                break;
            EXPECT_TRUE(stack.equals(before));
            EXPECT_EQ(stack.popTransforms(), 1);
            EXPECT_TRUE(stack.isIdentity());
        }
        // At least three failed rounds show that the change allocates several times, so failures
        // midway were tried too.
        EXPECT_GT(blocks, 2);
    }
}
