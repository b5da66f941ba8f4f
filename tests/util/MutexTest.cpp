#include "rq_core/util/Mutex.h"

#include "util/InThreads.h"

#include <gtest/gtest.h>

#include <atomic>
#include <mutex>
#include <thread>

using qel::Mutex;

TEST(Mutex, LetsOneThreadInAndThatAgain)
{
    constexpr int ROUNDS = 20000;
    Mutex mutex;
    int count = 0;
    inThreads(4, [&] {
        for (int round = 0; round < ROUNDS; ++round) {
            std::lock_guard const outer(mutex);
            std::lock_guard const inner(mutex);
            ++count;
        }
    });
    EXPECT_EQ(count, 4 * ROUNDS);
}

TEST(Mutex, IsFreeAfterAsManyUnlocksByItsOwner)
{
    Mutex mutex;
    mutex.unlock(); // free: nothing happens
    for (int i = 0; i < 3; ++i)
        mutex.lock();
    std::thread([&] { mutex.unlock(); }).join(); // not the owner: nothing happens

    std::atomic<bool> entered = false;
    std::thread other([&] {
        std::lock_guard const guard(mutex);
        entered = true;
    });
    mutex.unlock();
    mutex.unlock();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_FALSE(entered);
    mutex.unlock();
    other.join();
    EXPECT_TRUE(entered);
}
