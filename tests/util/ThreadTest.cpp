/*
 * Follows thread objects through start, join, interruption, stop and cancellation. join() gives 0
 * when the thread has ended and 1 when the time ran out, whereas wait(), which treats the thread
 * as a signalled object, gives 0 or -1. One helper turns a lambda into the work of a thread;
 * another is a thread that sleeps until it is interrupted. Events hold the work at a known point,
 * so the checks do not depend on timing.
 */
#include "rq_core/util/Thread.h"

#include "util/Throws.h"

#include <cerrno>
#include <chrono>
#include <functional>
#include <memory>
#include <vector>

using namespace qel;
using std::chrono::milliseconds;
using std::chrono::steady_clock;

namespace {

class Work : public Runnable {
public:
    // Each test declares its work before the thread that runs it, so the work is destroyed after
    // the thread.
    explicit Work(std::function<void()> work)
        : m_work(std::move(work))
    {
    }
    void run() override { m_work(); }

private:
    std::function<void()> m_work;
};

/// Sleeps until it is interrupted.
class Listener : public Thread {
public:
    // The thread must end here, before the members of this class go, because run() still writes to
    // one of them.
    ~Listener() override { stop(); }
    void run() override
    {
        EXPECT_EQ(m_interruptEvent.wait(FOREVER), 0);
        wasInterrupted = isInterrupted();
    }

    bool wasInterrupted = false;
};

}

TEST(Thread, IsSignalledWhenItsWorkHasEnded)
{
    SyncEvent go;
    int runs = 0;
    Work work([&] {
        go.wait(SyncObject::FOREVER);
        ++runs;
    });
    Thread thread(work);
    EXPECT_FALSE(thread.isCreated());
    // Alive means that the end has not been signalled, which is also true before the first start.
    // join() nevertheless returns at once, as there is nothing to wait for.
    EXPECT_TRUE(thread.isAlive());
    EXPECT_EQ(thread.join(), 0);
    EXPECT_EQ(thread.join(10000), 0);

    // The second round shows that the same object can be started again after its work has ended.
    for (int round = 1; round <= 2; ++round) {
        EXPECT_EQ(thread.start(), 0);
        // A start while the work still runs is refused, and the count of runs further down shows
        // that it did not run the work twice.
        EXPECT_EQ(thread.start(), EBUSY);
        EXPECT_TRUE(thread.isCreated());
        EXPECT_EQ(thread.join(0), 1);
        auto const start = steady_clock::now();
        EXPECT_EQ(thread.join(20), 1);
        EXPECT_GE(steady_clock::now() - start, milliseconds(20));
        EXPECT_EQ(thread.wait(0), -1);

        go.set();
        EXPECT_EQ(thread.join(10000), 0);
        EXPECT_EQ(thread.wait(SyncObject::FOREVER), 0);
        EXPECT_FALSE(thread.isAlive());
        EXPECT_EQ(thread.join(), 0);
        EXPECT_EQ(thread.join(), 0);
        EXPECT_EQ(runs, round);
        // Without this the work of the second round would not stop at the event, and the checks
        // for a running thread would fail.
        go.reset();
    }
    EXPECT_EQ(thread.stop(), 0);
    EXPECT_FALSE(thread.isCreated());
}

TEST(Thread, EndsByItselfWhenItListens)
{
    auto const start = steady_clock::now();
    Listener listener;
    EXPECT_EQ(listener.start(), 0);
    EXPECT_EQ(listener.stop(), 0);
    // The listener would sleep forever by itself, so a quick end shows that stop() woke it.
    EXPECT_LT(steady_clock::now() - start, milliseconds(1000));
    EXPECT_TRUE(listener.wasInterrupted);
    EXPECT_FALSE(listener.isInterrupted());
    EXPECT_FALSE(listener.isAlive());
}

TEST(Thread, ForgetsAnInterruptionWhenItStartsAgain)
{
    std::vector<bool> interruptions;
    Thread* self = nullptr;
    Work work([&] { interruptions.push_back(self->isInterrupted()); });
    Thread thread(work);
    self = &thread;
    thread.interrupt();
    for (int run = 0; run < 3; ++run) {
        EXPECT_EQ(thread.start(), 0);
        thread.join();
        thread.interrupt();
    }
    // The interruption sent before the very first start is still seen by the work. Those sent
    // after a run has ended are wiped by the next start, hence one true and two false.
    EXPECT_EQ(interruptions, (std::vector{true, false, false}));
}

TEST(Thread, IsCancelledWhenItDoesNotListen)
{
    auto const object = std::make_shared<int>();
    Work work([&] {
        // A second owner on the thread's stack: only if cancelling unwinds that stack does the
        // count at the end fall back to 1.
        auto const copy = object;
        while (true)
            Thread::sleep(10000);
    });
    Thread thread(work);
    EXPECT_EQ(thread.start(), 0);
    EXPECT_EQ(thread.destroy(), 0);
    EXPECT_EQ(thread.wait(0), 0);
    EXPECT_EQ(object.use_count(), 1);
}

TEST(Thread, IsStoppedByAThreadThatIsBeingCancelled)
{
    bool wasInterrupted = false;
    Work work([&] {
        // The request stays pending until the thread reaches a point where it may be cancelled.
        // Starting and stopping the listener must not be such a point, or the result would never
        // be stored.
        pthread_cancel(pthread_self());
        Listener listener;
        listener.start();
        listener.stop();
        wasInterrupted = listener.wasInterrupted;
        Thread thread;
        thread.start();
    });
    Thread thread(work);
    EXPECT_EQ(thread.start(), 0);
    EXPECT_EQ(thread.join(), 0);
    EXPECT_TRUE(wasInterrupted);
}

TEST(Thread, MayStopItself)
{
    SyncEvent stopped;
    Thread* self;
    bool wentOn = false;
    Work work([&] {
        // The new thread may get here before start() has noted that it exists, so it waits for
        // that.
        while (!self->isCreated())
            Thread::sleep(1);
        // A thread cannot wait for its own end, so this call returns at once and the work goes on.
        EXPECT_EQ(self->stop(), 0);
        EXPECT_FALSE(self->isCreated());
        stopped.set();
        Thread::sleep(10);
        wentOn = true;
    });
    {
        Thread thread(work);
        self = &thread;
        EXPECT_EQ(thread.start(), 0);
        // The thread object is destroyed right after this, while the work is probably still
        // asleep. Its destructor has to wait for the work although stop() has already been called,
        // otherwise `wentOn` could still be false.
        stopped.wait(SyncObject::FOREVER);
    }
    EXPECT_TRUE(wentOn);
}

TEST(Thread, CanNotWaitForItself)
{
    Thread* self;
    Work work([&] {
        while (!self->isCreated())
            Thread::sleep(1);
        // Joining itself would block forever; the error from pthread_join arrives as an exception
        // instead.
        expectException(18, "pthread_join failed", [&] { self->join(); });
    });
    Thread thread(work);
    self = &thread;
    EXPECT_EQ(thread.start(), 0);
    EXPECT_EQ(thread.join(), 0);
}

TEST(Thread, CanNotBeHalted)
{
    Thread thread;
    // Before the start both calls merely return false; on a started thread they throw.
    EXPECT_FALSE(thread.suspend());
    EXPECT_FALSE(thread.resume());
    EXPECT_EQ(thread.start(), 0);
    expectException(17, "Thread::suspend() not supported", [&] { thread.suspend(); });
    expectException(17, "Thread::resume() not supported", [&] { thread.resume(); });
    EXPECT_EQ(Thread::currentThreadId(), 0u);
}
