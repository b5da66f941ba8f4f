/*
 * Runs an EventDispatcher short of memory. Registering and copying are repeated with a growing
 * block count until they succeed, and each failed round must leave no listener and no copy behind.
 * Removal is tried with a count of zero, from inside a running dispatch, and must succeed at once.
 */
#include "rq_core/component/EventDispatcher.h"

#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

#include <optional>

using namespace qel;

namespace {

struct Counter : EventHandler {
    void handleEvent(char const*, Event&) override { ++calls; }

    int calls = 0;
};

int callsOf(Counter& counter, EventDispatcher& dispatcher, char const* name)
{
    counter.calls = 0;
    ImageExportEvent event(1);
    dispatcher.dispatchEvent(name, event);
    return counter.calls;
}

}

TEST(EventDispatcher, RegistersWhollyOrNotAtAll)
{
    Counter counter;
    EventDispatcher dispatcher;
    dispatcher.addEventListener("export.image", counter);
    for (char const* name : {"export.page", "export.image.large", "x"}) {
        // The condition does the registering. Its last round succeeds and ends the loop, so
        // exactly one call is expected afterwards; two would mean that a failed round had left
        // something behind.
        for (int blocks = 0; runsOutOfMemory(blocks, [&] { dispatcher.addEventListener(name, counter); }); ++blocks)
            EXPECT_FALSE(dispatcher.hasEventListener(name));
        EXPECT_EQ(callsOf(counter, dispatcher, name), 1);
        EXPECT_EQ(callsOf(counter, dispatcher, "export.image"), 1);
    }

    std::optional<EventDispatcher> copy;
    for (int blocks = 0; runsOutOfMemory(blocks, [&] { copy.emplace(dispatcher); }); ++blocks)
        EXPECT_FALSE(copy);
    EXPECT_EQ(callsOf(counter, *copy, "export.page"), 1);
}

TEST(EventDispatcher, RemovesWithoutMemory)
{
    struct : Counter {
        void handleEvent(char const* name, Event& event) override
        {
            Counter::handleEvent(name, event);
            // The handler leaves during its own call, so the first callsOf() counts 1 and the
            // second 0.
            EXPECT_FALSE(runsOutOfMemory(0, [&] { dispatcher.removeEventListener(name, *this); }));
        }

        EventDispatcher dispatcher;
    } handler;
    handler.dispatcher.addEventListener("event", handler);
    EXPECT_EQ(callsOf(handler, handler.dispatcher, "event"), 1);
    EXPECT_EQ(callsOf(handler, handler.dispatcher, "event"), 0);
}
