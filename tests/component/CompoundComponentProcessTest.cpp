#include "rq_core/component/CompoundComponent.h"

#include "component/TestContext.h"
#include "rq_core/component/ComponentImpl.h"
#include "rq_core/component/ComponentInfoImpl.h"
#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

struct CountingInfo : ComponentInfoImpl {
    CountingInfo()
        : ComponentInfoImpl("counted", "", "", "1.0", "Tests")
    {
    }
    Component* createInstance(ComponentContext& context) override
    {
        auto* const component = new ComponentImpl(*this, context);
        ++alive;
        return component;
    }
    void deleteInstance(Component& component) override
    {
        delete static_cast<ComponentImpl*>(&component);
        --alive;
    }
    int alive = 0;
};

TEST(CompoundComponentProcess, GivesAComponentBackThatItCantKeep)
{
    TestContext context;
    CountingInfo info;
    int blocks = 0;
    bool isShort = true;
    for (; isShort; ++blocks) {
        CompoundComponent compound(context);
        isShort = runsOutOfMemory(blocks, [&] { compound.addComponent(info); });
        EXPECT_EQ(info.alive, compound.children().size());
    }
    EXPECT_GT(blocks, 2);
    EXPECT_EQ(info.alive, 0);
}

}
