/*
 * Registers functions for the tear-down and reads from the shared string calls which of them
 * CPPUtilDeinit() ran and in what order; a last test exercises ProcessLock.
 */
#include "rq_core/win32v/rqcore/CPPUtil.h"

#include "rq_core/util/Exception.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

namespace {

std::string calls;

void a()
{
    calls += 'a';
}
void b()
{
    calls += 'b';
}
void thrower()
{
    calls += '!';
    throw qel::Exception(1, "teardown");
}
// Each number gives a function with its own address, because registering the same one again adds
// nothing.
template<int>
void filler()
{
    calls += '.';
}
template<int... I>
void registerFillers(std::integer_sequence<int, I...>)
{
    (CPPUtilRegisterDeinitFunction(filler<I>), ...);
}

std::string tearDown()
{
    calls.clear();
    CPPUtilDeinit();
    return calls;
}

}

TEST(CPPUtil, RunsFunctionsOnceNewestFirst)
{
    CPPUtilInit();
    CPPUtilRegisterDeinitFunction(a);
    CPPUtilRegisterDeinitFunction(b);
    CPPUtilRegisterDeinitFunction(a);
    // The second a is ignored and keeps its first place, so b, the newest, runs first.
    EXPECT_EQ(tearDown(), "ba");
    EXPECT_EQ(tearDown(), "");
}

TEST(CPPUtil, KeepsWhatAThrowingFunctionHeldUp)
{
    CPPUtilRegisterDeinitFunction(a);
    CPPUtilRegisterDeinitFunction(thrower);
    CPPUtilRegisterDeinitFunction(b);
    // The exception stays inside CPPUtilDeinit(). The thrower is already off the list, so the next
    // call goes on with a.
    EXPECT_EQ(tearDown(), "b!");
    EXPECT_EQ(tearDown(), "a");
}

TEST(CPPUtil, HasRoomForThirtyTwoFunctions)
{
    registerFillers(std::make_integer_sequence<int, 40>());
    // The eight functions beyond the limit are dropped silently.
    EXPECT_EQ(tearDown(), std::string(32, '.'));
}

TEST(CPPUtil, LocksOthersOutButNotItself)
{
    CPPUtilInit();
    int value = 0;
    auto const addUp = [&] {
        for (int i = 0; i < 10000; ++i) {
            qel::ProcessLock const outer;
            // A second lock in the same thread must not block.
            qel::ProcessLock const inner;
            ++value;
        }
    };
    std::thread other(addUp);
    addUp();
    other.join();
    EXPECT_EQ(value, 20000);
    CPPUtilDeinit();
    // Locking must still work after the tear-down.
    qel::ProcessLock const nothing;
}
