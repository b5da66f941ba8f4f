/*
 * Checks the handle that stands for a thread, depending on whether threads are on and whether the
 * thread model supplies ids. SPGetCurrentThread makes the handle on demand and keeps it in the
 * thread table of the global block, where it outlives its thread and can still be asked for its
 * status.
 */
#include "rq_core/win32v/rqcore/threads.h"

#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/memory.h"
#include "util/InThreads.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

namespace {

// The thread is joined before the return, so the caller gets the handle of a thread that has
// ended.
HVTHREAD__* handleOfAnotherThread()
{
    HVTHREAD__* handle = nullptr;
    std::thread([&handle] {
        handle = SPGetCurrentThread();
        EXPECT_EQ(SPGetCurrentThread(), handle);
        EXPECT_EQ(SNGetThreadStatus(handle), 0);
    }).join();
    return handle;
}

}

TEST(Threads, HaveHandlesOfTheirOwn)
{
    StartedRuntime const runtime(THREADMODEL_IDS);
    HVTHREAD__* const own = SPGetCurrentThread();
    EXPECT_EQ(Win32VIsValidHandle(own, HANDLE_THREAD), 1);
    EXPECT_EQ(Win32VGetHandleUserData(own, 0), reinterpret_cast<void*>(SNGetCurrentThread()));
    HVTHREAD__* const other = handleOfAnotherThread();
    EXPECT_NE(other, nullptr);
    EXPECT_NE(other, own);
    // The system takes a moment to forget a thread that was joined.
    auto const deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    // The deadline keeps a status that never changes from hanging the test; the check after the
    // loop then fails.
    while (SNGetThreadStatus(other) == 0 && std::chrono::steady_clock::now() < deadline)
        std::this_thread::yield();
    EXPECT_EQ(SNGetThreadStatus(other), 1);
    EXPECT_EQ(SNGetThreadStatus(own), 0);
    EXPECT_EQ(SNGetThreadStatus(nullptr), 0);

    // What another library keeps for a thread is freed when the runtime stops.
    void* data = nullptr;
    SPHashGetByPointer(gGlobalBlock.threads, own, &data);
    *static_cast<void**>(data) = SYSNativeAlloc(100);
}

TEST(Threads, ShareOneHandleWhileTheyAreOff)
{
    StartedRuntime const runtime(THREADMODEL_IDS, 0);
    HVTHREAD__* const own = SPGetCurrentThread();
    // With threads off there is one handle with a fixed id for everybody, and it never counts as
    // ended.
    EXPECT_EQ(Win32VGetHandleUserData(own, 0), qel::toHandle<void>(0xF0F0F0F0));
    EXPECT_EQ(handleOfAnotherThread(), own);
    EXPECT_EQ(SNGetThreadStatus(own), 0);
}

TEST(Threads, HaveLocksBeforeTheyHaveIds)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    EXPECT_EQ(SNGetCurrentThread(), 0u);
    EXPECT_EQ(SPGetCurrentThread(), nullptr);

    SNSetCriticalSectionFactoryType(THREADMODEL_IDS);
    std::atomic<int> running = 8;
    inThreads(running, [&running] {
        HVTHREAD__* const own = SPGetCurrentThread();
        // An id may come back once its thread has ended.
        --running;
        // All eight wait for each other, so their ids are in use at the same time and eight
        // entries must result.
        while (running)
            std::this_thread::yield();
        EXPECT_EQ(SPGetCurrentThread(), own);
    });
    EXPECT_EQ(SPHashSize(gGlobalBlock.threads), 8u);
}
