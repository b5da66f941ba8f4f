/*
 * Checks that the runtime is built by its first user and taken down by its last, with threads,
 * bail-outs and cancellation getting in between. Win32VInit and Win32VDeinit move a use count in
 * the global block, and a block of zeros is the sign of a complete end. A replaced debug output
 * function also catches the text of failed assertions for the last test.
 */
#include "rq_core/win32v/rqcore/startup.h"

#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "rq_core/win32v/rqcore/debugging.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/logger.h"
#include "rq_core/win32v/rqcore/threads.h"
#include "util/InThreads.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <string>
#include <thread>

namespace {

std::string s_debugText;

// Compares all bytes and not single fields, so a pointer or counter added to the block later is
// covered too.
bool isZero(GlobalBlock const& block)
{
    auto const* const bytes = reinterpret_cast<char const*>(&block);
    return std::all_of(bytes, bytes + sizeof block, [](char byte) { return byte == 0; });
}

}

// The library calls this one instead of its own.
void Win32VDebugString(char const* text)
{
    s_debugText = text;
}

TEST(Startup, CountsItsUsers)
{
    for (int process = 0; process < 2; ++process) {
        // The run number rises only when the count leaves zero. The second Win32VInit therefore
        // changes neither it nor the thread table.
        unsigned int const run = qel::runtimeRun() + 1;
        EXPECT_EQ(Win32VInit(), 1u);
        HVHASH__* const threads = gGlobalBlock.threads;
        EXPECT_NE(threads, nullptr);
        EXPECT_EQ(SPLoggerIsActive("SYSLOGGER_NULL"), 1);
        EXPECT_EQ(Win32VInit(), 2u);
        EXPECT_EQ(qel::runtimeRun(), run);
        EXPECT_EQ(gGlobalBlock.threads, threads);

        Win32VDeinit();
        EXPECT_EQ(gGlobalBlock.threads, threads);
        Win32VDeinit();
        EXPECT_TRUE(isZero(gGlobalBlock));
        // One call more than there were users: the count has to stay at 0 and not wrap around.
        Win32VDeinit();
        EXPECT_EQ(gGlobalBlock.useCount, 0u);
    }
}

// A program may have made a table before a library that it loads starts the runtime.
TEST(Startup, KeepsTheHandlesThatAreThere)
{
    HVHASH__* const table = SPHashCreate(SPKEY_LONG);
    SPHashAddReferenceByLong(table, 1, nullptr);
    Win32VInit();
    EXPECT_EQ(SPHashSize(table), 1u);
    SPHashDestroy(table);
    Win32VDeinit();
}

TEST(Startup, KeepsTheBailOutPointAroundIt)
{
    for (unsigned short const threadModel : {THREADMODEL_NONE, THREADMODEL_PTHREADS}) {
        SCOPED_TRACE(threadModel);
        setThreads(threadModel, 1);
        // Win32VInit must leave the caller's bail-out point in place, so that the 5 thrown
        // afterwards still arrives here.
        EXPECT_EQ(qel::protectedCall([] {
            Win32VInit();
            Win32VBailOut(5);
        }),
            5u);
        Win32VDeinit();
    }
    // A point of the process can't be popped once threads have their own.
    qel::protectedCall([] {
        setThreads(THREADMODEL_PTHREADS, 1);
        Win32VInit();
    });
    Win32VDeinit();
    // No point is left now, so the call has to come back. A point that was left behind would lead
    // into a call that has already returned.
    Win32VBailOut(5);
}

TEST(Startup, MakesLocksOnlyForAHostWithThreads)
{
    // With threads off all locks are null, which the lambda turns into an empty name.
    // Win32VThreadInit answers with the pool lock and follows the same rule.
    for (unsigned short const threads : {1, 0}) {
        StartedRuntime const runtime(THREADMODEL_PTHREADS, threads);
        auto const nameOf = [](CriticalSection const* section) { return section ? section->Name() : ""; };
        struct {
            CriticalSection const* section;
            char const* name;
        } const cases[] = {{gGlobalBlock.outputLock, "Data.OutSol"}, {gGlobalBlock.libraryLock, "Data.Library"},
            {gGlobalBlock.threadLock, "Data.Thread"}, {gGlobalBlock.handleLock, "Data.Handle"}, {gGlobalBlock.poolLock, "Data.Pool"},
            {Win32VThreadInit(), "Data.Pool"}};
        for (auto const& c : cases)
            EXPECT_STREQ(nameOf(c.section), threads ? c.name : "");
    }
}

TEST(Startup, KeepsNobodyWaiting)
{
    auto const start = std::chrono::steady_clock::now();
    inThreads(8, [] {
        Win32VInit();
        EXPECT_NE(gGlobalBlock.threads, nullptr);
    });
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500));
    EXPECT_EQ(gGlobalBlock.useCount, 8u);
    // The users have ended by now, so the count must not depend on which thread gives it back.
    for (int i = 0; i < 8; ++i)
        Win32VDeinit();
    EXPECT_TRUE(isZero(gGlobalBlock));
}

TEST(Startup, StandsThreadsThatComeAndGo)
{
    // Here the count may drop to 0 and rise again at any moment. Between its own two calls a
    // thread must nevertheless find the runtime initialized.
    inThreads(8, [] {
        for (int i = 0; i < 300; ++i) {
            Win32VInit();
            EXPECT_EQ(gGlobalBlock.isInitialized, 1u);
            Win32VDeinit();
        }
    });
    EXPECT_TRUE(isZero(gGlobalBlock));
}

TEST(Startup, MayBeRepeatedByEveryLibrary)
{
    // This user stays throughout, so the inner pairs never end the runtime, and the pool lock must
    // remain the same one.
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    inThreads(4, [] {
        for (int i = 0; i < 300; ++i) {
            Win32VInit();
            EXPECT_EQ(Win32VThreadInit(), SPCreateCriticalSection("Data.Pool"));
            Win32VDestroyHandle(Win32VCreateHandle(nullptr, HANDLE_MEMORY));
            Win32VDeinit();
        }
    });
    EXPECT_EQ(gGlobalBlock.useCount, 1u);
}

TEST(Startup, CanStillBeUsedByWhatRunsAtTheEnd)
{
    static unsigned int s_calls = 0;
    for (unsigned int process = 1; process <= 2; ++process) {
        // This thread model is needed because SPGetCurrentThread gives null under
        // THREADMODEL_PTHREADS. The registered function runs when the object leaves its scope,
        // hence process - 1 calls before that. Its own pair of init and deinit must not start the
        // end a second time.
        StartedRuntime const runtime(THREADMODEL_IDS);
        CPPUtilRegisterDeinitFunction([] {
            // It works as any user of the runtime does.
            Win32VInit();
            EXPECT_EQ(Win32VIsValidHandle(Win32VCreateHandle(nullptr, HANDLE_MEMORY), HANDLE_MEMORY), 1);
            EXPECT_NE(SPGetCurrentThread(), nullptr);
            EXPECT_EQ(SPLoggerIsActive("SYSLOGGER_NULL"), 1);
            Win32VDeinit();
            ++s_calls;
        });
        EXPECT_EQ(s_calls, process - 1);
    }
    EXPECT_EQ(s_calls, 2u);
}

TEST(Startup, EndsEvenWhenSomethingFailsThen)
{
    static bool s_isRun = false;
    setThreads(THREADMODEL_PTHREADS, 1);
    Win32VInit();
    CPPUtilRegisterDeinitFunction([] { s_isRun = true; });
    // Flag and failure sit in separate functions, so the bail-out of one must not take the other
    // along. Nor may it leave Win32VDeinit, which is why 0 comes out.
    CPPUtilRegisterDeinitFunction([] { Win32VBailOut(5); });
    EXPECT_EQ(qel::protectedCall(Win32VDeinit), 0u);
    EXPECT_TRUE(s_isRun);
    EXPECT_TRUE(isZero(gGlobalBlock));
}

TEST(Startup, IsNotLeftHalfDoneByACancelledThread)
{
    static bool s_isRun = false;
    setThreads(THREADMODEL_PTHREADS, 1);
    std::thread([] {
        // The request stays pending until the thread reaches a cancellation point. Win32VInit may
        // contain some, but has to finish its work and its count first.
        pthread_cancel(pthread_self());
        Win32VInit();
    }).join();
    EXPECT_EQ(gGlobalBlock.useCount, 1u);
    CPPUtilRegisterDeinitFunction([] {
        // Would end the thread right here if cancellation weren't held off during the deinit, and
        // the flag would stay false.
        pthread_testcancel();
        s_isRun = true;
    });
    std::thread([] {
        pthread_cancel(pthread_self());
        Win32VDeinit();
    }).join();
    EXPECT_TRUE(s_isRun);
    EXPECT_TRUE(isZero(gGlobalBlock));
}

TEST(Debugging, DescribesAFailedAssertion)
{
    struct {
        char const* expression;
        char const* message;
        char const* text;
    } const cases[] = {
        {"a == b", "differ", "ASSERT: x.cpp line 7; (a == b) \"differ\" error=-3\r\n"},
        {nullptr, nullptr, "ASSERT: x.cpp line 7; () error=-3\r\n"},
    };
    for (auto const& c : cases) {
        Win32VOnAssertionFailure(c.expression, c.message, -3, "x.cpp", 7);
        EXPECT_EQ(s_debugText, c.text);
    }
    // Long texts are cut: from an expression of 5000 characters, 1031 remain for the whole
    // message.
    Win32VOnAssertionFailure(std::string(5000, 'x').c_str(), nullptr, 0, "x.cpp", 7);
    EXPECT_EQ(s_debugText.size(), 1031u);
}
