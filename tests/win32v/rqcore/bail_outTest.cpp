/*
 * Checks where Win32VBailOut goes on: at the point that the thread's innermost protectedCall has
 * pushed, which then returns the code. Points belong to one thread, their number is limited by the
 * thread model, and without a point the call just returns. A Runtime sets the points up and takes
 * them down again.
 */
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <optional>
#include <thread>

using qel::protectedCall;

TEST(BailOut, GoesOnAtTheInnermostPoint)
{
    for (unsigned short const threadModel : {THREADMODEL_PTHREADS, THREADMODEL_NONE}) {
        SCOPED_TRACE(threadModel);
        Runtime const runtime(threadModel);
        int steps = 0;
        unsigned int inner = 0;
        // The third call raises steps to 1, code 5 skips the line with 100, and the next ++ makes
        // it 2. Code 0 would look like success, so it arrives as -1, which is 65535 in the model
        // without threads.
        unsigned int const outer = protectedCall([&] {
            inner = protectedCall([&] {
                EXPECT_EQ(protectedCall([&] { ++steps; }), 0u);
                Win32VBailOut(5);
                steps = 100;
            });
            ++steps;
            Win32VBailOut(0);
        });
        EXPECT_EQ(steps, 2);
        EXPECT_EQ(inner, 5u);
        EXPECT_EQ(outer, threadModel == THREADMODEL_NONE ? 65535 : 0xFFFFFFFF);

        // Without a point it comes back.
        Win32VBailOut(7);
        ++steps;
        EXPECT_EQ(steps, 3);
    }
}

TEST(BailOut, HasRoomForSoManyPoints)
{
    struct {
        unsigned short threadModel;
        int room;
    } const cases[] = {{THREADMODEL_PTHREADS, 50}, {THREADMODEL_IDS, 50}, {2, 50}, {THREADMODEL_NONE, 20}, {THREADMODEL_NULL, 20}};
    for (auto const& c : cases) {
        SCOPED_TRACE(c.threadModel);
        Runtime const runtime(c.threadModel);
        sigjmp_buf context{};
        for (int i = 0; i < c.room; ++i)
            EXPECT_EQ(Win32VPushBailOut(context), 1);
        EXPECT_EQ(Win32VPushBailOut(context), 0);
        // This is one pop more than there were points. The count must stop at zero, or the next
        // push would go wrong.
        for (int i = 0; i <= c.room; ++i)
            Win32VPopBailOut();
        EXPECT_EQ(Win32VPushBailOut(context), 1);
        Win32VPopBailOut();
    }
}

TEST(BailOut, PassesCallsThatFoundNoRoom)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    sigjmp_buf context{};
    // With 49 of 50 places taken, the outer call gets the last one and the inner call none, so
    // code 5 skips ++returned.
    for (int i = 0; i < 49; ++i)
        Win32VPushBailOut(context);
    int returned = 0;
    EXPECT_EQ(protectedCall([&] {
        protectedCall([] { Win32VBailOut(5); });
        ++returned;
    }),
        5u);
    EXPECT_EQ(returned, 0);
}

TEST(BailOut, StaysInItsThread)
{
    for (unsigned short const threadModel : {THREADMODEL_PTHREADS, THREADMODEL_NONE}) {
        SCOPED_TRACE(threadModel);
        Runtime const runtime(threadModel);
        unsigned int const before = qel::bailOutCount();
        EXPECT_EQ(protectedCall([] {
            std::thread([] {
                Win32VBailOut(1);
                EXPECT_EQ(protectedCall([] { Win32VBailOut(2); }), 2u);
                // Code 1 met no point and isn't counted; only code 2 is.
                EXPECT_EQ(qel::bailOutCount(), 1u);
            }).join();
            Win32VBailOut(3);
        }),
            3u);
        EXPECT_EQ(qel::bailOutCount(), before + 1);
    }
}

TEST(BailOut, WorksAfterARestartAndWithoutAStart)
{
    {
        Runtime const runtime(THREADMODEL_PTHREADS);
        EXPECT_EQ(protectedCall([] { Win32VBailOut(1); }), 1u);
    }
    Runtime const runtime(THREADMODEL_PTHREADS);
    EXPECT_EQ(protectedCall([] { Win32VBailOut(1); }), 1u);
    // The destructor ends the bail-outs a second time, so that has to be harmless too.
    Win32VDeInitBailOut();
    EXPECT_EQ(protectedCall([] { Win32VBailOut(1); }), 1u);
}

TEST(BailOut, ForgetsThePointsOfAThreadThatOutlivesTheRuntime)
{
    std::optional<Runtime> runtime(std::in_place, THREADMODEL_PTHREADS);
    // The sanitiser sees whether the thread's points are freed in the end.
    std::thread([&] {
        // Another thread ends the runtime while this one is inside a point. The new runtime must
        // not know that point, so code 5 finds nowhere to go and returns.
        protectedCall([&] { std::thread([&] { runtime.reset(); }).join(); });
        runtime.emplace(THREADMODEL_PTHREADS);
        Win32VBailOut(5);
        EXPECT_EQ(protectedCall([] { Win32VBailOut(6); }), 6u);
    }).join();
}
