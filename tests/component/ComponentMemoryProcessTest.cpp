#include "component/TestContext.h"
#include "standins/TestComponents.h"
#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

using namespace qel;

// The sanitisers see whether everything is freed, and once.

TEST(ComponentInfoImpl, RunsOutOfMemoryAtAnyPlace)
{
    Interface const interfaces[] = {iface(UQCOMPONENTPORT_SINK, FI_UQDOCUMENT), iface(UQCOMPONENTPORT_SINK, FI_UQVECT)};
    Parameter const parameter(1, UQOPTIONTYPE_STRING, true, "name");
    int blocks = 0;
    while (runsOutOfMemory(blocks, [&] {
        ComponentInfoImpl info("uid", "", "", "1", "c");
        info.beginSetup();
        info.addInterfaces(interfaces, 2);
        info.addReferences(interfaces, 2);
        info.addParameters(&parameter, 1);
        info.endSetup();
        ComponentInfoImpl const copy(info.toStruct());
    }))
        ++blocks;
    EXPECT_GT(blocks, 20);
}

TEST(ComponentInfoImpl, EndsItsSetupWhenThereIsMemoryAgain)
{
    for (int blocks = 0, isDone = 0; !isDone; ++blocks) {
        ComponentInfoImpl info("uid", "", "", "1", "c");
        info.beginSetup();
        info.addInterface(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQDOCUMENT);
        isDone = !runsOutOfMemory(blocks, [&] { info.endSetup(); });
        if (!isDone)
            info.endSetup();
        EXPECT_EQ(info.interfaces()->length(), 1);
    }
}

TEST(ComponentImpl, RunsOutOfMemoryAtAnyPlace)
{
    TestContext context;
    TestComponentInfo info({.uid = "test", .needs = {iface(UQCOMPONENTPORT_SINK, FI_UQDOCUMENT)}}, [](std::string const&) { });
    TestComponent document(info, context);
    context.others = {document.interfaceOf(FI_UQDOCUMENT), document.interfaceOf(FI_UQDOCUMENT)};
    int blocks = 0;
    while (runsOutOfMemory(blocks, [&] {
        TestComponent component(info, context);
        component.publishInterface(UQCOMPONENTPORT_SERVICE, UQPROTOCOL_IFACE, 0, &context);
        UQDocument* joined;
        component.bindInterface(&joined, UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQDOCUMENT);
        joined->start_page();
    }))
        ++blocks;
    EXPECT_GT(blocks, 5);
}
