/*
 * Tests events, and lists of events, with real threads and real time. A wait gives 0 once the
 * signal is there and -1 when its time has run out, and a wait of 0 just looks. Blocked waits run
 * in futures, so a test can see that a waiter still sleeps, send the signal and then collect the
 * result.
 */
#include "rq_core/util/SyncObject.h"

#include "util/Throws.h"

#include <chrono>
#include <future>
#include <memory>
#include <thread>

using namespace qel;
using std::chrono::milliseconds;
using std::chrono::steady_clock;

namespace {

// Ten seconds in milliseconds: long enough for a slow machine, yet a wake-up that never comes ends
// as a failed expectation and not as a test that hangs.
constexpr unsigned int LONG = 10000;

// Waits at most `ms` for the thread to finish and takes nothing from the future, so get() can
// still be called afterwards.
bool isDone(std::future<int> const& result, int ms = 0)
{
    return result.wait_for(milliseconds(ms)) == std::future_status::ready;
}

}

TEST(SyncEvent, WakesItsWaitersUntilItIsReset)
{
    SyncEvent event;
    EXPECT_EQ(event.wait(0), -1);
    auto waiter = std::async(std::launch::async, [&] { return event.wait(SyncObject::FOREVER); });
    auto another = std::async(std::launch::async, [&] { return event.wait(LONG); });
    EXPECT_FALSE(isDone(waiter, 20));
    event.set();
    EXPECT_EQ(waiter.get(), 0);
    EXPECT_EQ(another.get(), 0);
    // Waking two waiters has not used up the signal; it stays until reset() is called.
    EXPECT_EQ(event.wait(0), 0);
    event.reset();
    EXPECT_EQ(event.wait(0), -1);
}

TEST(SyncEvent, WakesItsWaitersEvenWhenResetAtOnce)
{
    SyncEvent event;
    auto waiter = std::async(std::launch::async, [&] { return event.wait(LONG); });
    // The first moment that finds the thread asleep must do; a busy machine may need some time to get it there.
    int moments = 0;
    // Each round gives the waiter 40 ms to finish or to fall asleep. A pulse that comes before it
    // sleeps is missed, and the next round tries again.
    while (!isDone(waiter, 40)) {
        event.set();
        event.reset();
        ++moments;
    }
    EXPECT_LE(moments, 5);
    EXPECT_EQ(waiter.get(), 0);
}

TEST(SyncObject, WaitsAsLongAsItIsTold)
{
    SyncEvent event;
    SyncObjectList list;
    list.add(event);
    // Part of a second must count whatever the clock's own fraction is.
    for (int ms : {1, 30, 60}) {
        auto const start = steady_clock::now();
        EXPECT_EQ(event.wait(static_cast<unsigned int>(ms)), -1);
        EXPECT_GE(steady_clock::now() - start, milliseconds(ms));
        EXPECT_EQ(list.wait(static_cast<unsigned int>(ms), false), -1);
        // The start time is not taken anew, so both waits together must have lasted twice as long:
        // 60 ms in the round of 30.
        EXPECT_GE(steady_clock::now() - start, milliseconds(2 * ms));
    }
}

TEST(SyncObjectList, WaitsForAnyOrAll)
{
    SyncEvent first;
    SyncEvent second;
    SyncObjectList list;
    // With no objects, "any" cannot be fulfilled and "all" already is.
    EXPECT_FALSE(list.isSignalled(false));
    EXPECT_TRUE(list.isSignalled(true));
    list.add(first);
    list.add(second);
    EXPECT_EQ(&list.get(1), &second);
    expectException(137, "SyncObjectList.get(): invalid parameter", [&] { list.get(2); });
    expectException(137, "SyncObjectList.get(): invalid parameter", [&] { list.get(-1); });

    auto any = std::async(std::launch::async, [&] { return list.wait(LONG, false); });
    auto all = std::async(std::launch::async, [&] { return list.wait(SyncObject::FOREVER, true); });
    EXPECT_FALSE(isDone(any, 20));
    // One event is enough for the waiter for any, while the one for all must sleep on until the
    // first is set too.
    second.set();
    EXPECT_EQ(any.get(), 0);
    EXPECT_FALSE(isDone(all, 20));
    first.set();
    EXPECT_EQ(all.get(), 0);
}

TEST(SyncObjectList, HoldsManyObjectsAndLetsThemGo)
{
    std::vector<SyncEvent> events(20);
    for (int round = 0; round < 2; ++round) {
        // The list goes at the end of each round while the events live on. The second round adds
        // the same events to a new list, so the old one must have left no trace in them.
        SyncObjectList list;
        for (SyncEvent& event : events)
            list.add(event);
        events.back().set();
        EXPECT_EQ(list.wait(0, false), 0);
        EXPECT_FALSE(list.isSignalled(true));
    }
    events.front().set(); // no list is left to be woken
}

TEST(SyncObject, MayGoAsSoonAsItIsSignalled)
{
    for (int round = 0; round < 500; ++round) {
        auto event = std::make_unique<SyncEvent>();
        // The thread gets the plain pointer, because the owning one is emptied before the thread
        // is joined.
        std::thread signaller([event = event.get()] { event->set(); });
        {
            SyncObjectList list;
            list.add(*event);
            // The result is ignored, as the signal may or may not have come yet; either way the
            // list has been registered and removed while set() may be running.
            list.wait(0, true);
        }
        EXPECT_EQ(event->wait(LONG), 0);
        // The event is destroyed possibly while set() is still on its way out, so set() must not
        // touch the object once a waiter can see the signal.
        event = nullptr;
        signaller.join();
    }
}

TEST(SyncObject, OutlivesACancelledWaiter)
{
    SyncEvent event;
    pthread_t waiter;
    auto const wait = [](void* object) -> void* {
        static_cast<SyncEvent*>(object)->wait(SyncObject::FOREVER);
        return nullptr;
    };
    ASSERT_EQ(pthread_create(&waiter, nullptr, wait, &event), 0);
    // Gives the thread time to get into its wait, so that the cancellation normally hits it there.
    std::this_thread::sleep_for(milliseconds(10));
    pthread_cancel(waiter);
    void* result;
    pthread_join(waiter, &result);
    EXPECT_EQ(result, PTHREAD_CANCELED);
    // If the cancelled wait had left a lock held, this call could block forever.
    event.set();
    EXPECT_EQ(event.wait(0), 0);
}
