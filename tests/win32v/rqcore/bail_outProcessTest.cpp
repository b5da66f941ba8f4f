/*
 * Causes real memory faults and raises signals, then checks where each one ends: at the innermost
 * protectedCall with a code for the signal, or, without a point, at the action installed before.
 * Handlers fall back on what they find when they are set, so a test installs that action first.
 * Faults that end the process run in the child of a death test, and the parent goes on.
 */
#include "rq_core/win32v/rqcore/character_maps.h"
#include "rq_core/win32v/rqcore/logger.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <sys/mman.h>

#include <cstdio>
#include <cstdlib>
#include <thread>
#include <utility>

using qel::protectedCall;

namespace {

/// Memory that the system refuses to read and to write.
void* const s_refused = mmap(nullptr, 4096, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);

void fault()
{
    *static_cast<int volatile*>(s_refused) = 1;
}

void exitWithSignal(int signal, siginfo_t*, void*)
{
    std::_Exit(signal);
}

/// Goes on after the first fault.
void exitAtTheSecondCall(int, siginfo_t*, void*)
{
    static bool s_wasCalled = false;
    if (std::exchange(s_wasCalled, true))
        std::_Exit(1);
}

sigjmp_buf s_start;

// Leaves the handler by a jump. The mask that sigsetjmp saved comes back with it, so the next
// SIGSEGV isn't blocked.
void startAgain(int signal)
{
    exitAtTheSecondCall(signal, nullptr, nullptr);
    siglongjmp(s_start, 1);
}

void faultAtEachStart()
{
    sigsetjmp(s_start, 1);
    fault();
}

class Faults : public testing::Test {
protected:
    // m_runtime outlives the destructor's body, so the handlers are taken back while the bail-out
    // points still exist.
    Faults() { removeFaultHandlers(); }
    ~Faults() override { Win32VRestoreUnixSignalHandlers(); }

    Runtime m_runtime{THREADMODEL_PTHREADS};
};

using FaultsDeathTest = Faults;

}

TEST_F(Faults, BecomeBailOuts)
{
    Win32VSetUnixSignalHandlers();
    // If the signal stayed blocked after the first jump, the second fault would kill the process.
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(protectedCall(fault), 961u);
    struct {
        int signal;
        unsigned int code;
    } const cases[] = {{SIGABRT, 960}, {SIGILL, 960}, {SIGBUS, 963}, {SIGFPE, 969}, {SIGSEGV, 961}};
    for (auto const& c : cases)
        EXPECT_EQ(protectedCall([&] { std::raise(c.signal); }), c.code) << "signal " << c.signal;
}

TEST_F(Faults, PassAPointThatWasNotComplete)
{
    Win32VSetUnixSignalHandlers();
    // The context can't be touched, so the fault must land at protectedCall's point and not at the
    // half-made one.
    EXPECT_EQ(protectedCall([] { Win32VPushBailOut(s_refused); }), 961u);
}

TEST_F(Faults, LeaveNoLockTaken)
{
    Win32VSetUnixSignalHandlers();
    CharMapState damaged = {{0, 0xFFFF}, {static_cast<CharMapPage*>(s_refused)}, nullptr};
    EXPECT_EQ(protectedCall([&] { Win32VReleaseMap(&damaged); }), 0u);
    EXPECT_EQ(SPCreateCriticalSection("Data.CharMap")->LockCount(), 0);

    SPLoggerInitBroker();
    auto const* const damagedText = static_cast<char const*>(s_refused);
    EXPECT_EQ(protectedCall([=] { SPLoggerPrintf(nullptr, 0, "SYSLOGGER_STDERR", LOGLEVEL_INFO, "%s", damagedText); }), 961u);
    EXPECT_EQ(protectedCall([=] { SPLoggerPrintf(damagedText, 0, "SYSLOGGER_STDERR", LOGLEVEL_INFO, "text"); }), 961u);
    // The lock of a stdio stream is recursive, so only another thread notices that it is still
    // held.
    std::thread([] {
        EXPECT_EQ(ftrylockfile(stderr), 0);
        funlockfile(stderr);
    }).join();
    SPLoggerDeInit();
}

TEST_F(FaultsDeathTest, LeaveNothingBlocked)
{
    Win32VSetUnixSignalHandlers();
    EXPECT_EQ(protectedCall(fault), 961u);
    // SIGTERM would stay pending if the handler's mask had outlived the jump.
    EXPECT_EXIT(std::raise(SIGTERM), testing::KilledBySignal(SIGTERM), "");
}

TEST_F(FaultsDeathTest, WithoutAPointGoToTheActionBefore)
{
    auto const install = [](void (*before)(int)) {
        std::signal(SIGSEGV, before);
        // Twice: it must not take itself for the action before.
        Win32VSetUnixSignalHandlers();
        Win32VSetUnixSignalHandlers();
    };
    install(SIG_DFL);
    EXPECT_EXIT(fault(), testing::KilledBySignal(SIGSEGV), "");
    install(SIG_IGN);
    // The system doesn't let a real fault be ignored, whereas the raised signal below is simply
    // dropped.
    EXPECT_EXIT(fault(), testing::KilledBySignal(SIGSEGV), "");
    std::raise(SIGSEGV);

    Win32VRestoreUnixSignalHandlers();
    Win32VSetSignalHandler(SIGSEGV, exitWithSignal);
    Win32VSetUnixSignalHandlers();
    EXPECT_EXIT(fault(), testing::ExitedWithCode(SIGSEGV), "");
}

TEST_F(FaultsDeathTest, GoOnlyOnceToAnActionThatIsToBeTakenOnce)
{
    struct sigaction once{};
    auto const install = [&] {
        Win32VRestoreUnixSignalHandlers();
        sigaction(SIGSEGV, &once, nullptr);
        Win32VSetUnixSignalHandlers();
    };
    once.sa_handler = startAgain;
    once.sa_flags = static_cast<int>(SA_RESETHAND);
    install();
    // The first fault jumps back, and the second must meet the default action. Were startAgain
    // still in place, it would exit with 1.
    EXPECT_EXIT(faultAtEachStart(), testing::KilledBySignal(SIGSEGV), "");

    once.sa_sigaction = exitAtTheSecondCall;
    once.sa_flags |= SA_SIGINFO;
    install();
    EXPECT_EXIT(fault(), testing::KilledBySignal(SIGSEGV), "");
    // Uses up the one call. The child of the death test had its own s_wasCalled, so here the
    // handler returns.
    std::raise(SIGSEGV);
    EXPECT_EQ(protectedCall(fault), 961u); // Points still count after it.
}

TEST_F(Faults, KeepTheSavedActions)
{
    auto const actionOf = [](int signal) {
        struct sigaction action;
        sigaction(signal, nullptr, &action);
        return action;
    };
    std::signal(SIGINT, SIG_IGN);
    Win32VSetSignalHandler(SIGINT, exitWithSignal);
    EXPECT_EQ(actionOf(SIGINT).sa_sigaction, exitWithSignal);
    Win32VRestoreSignalHandler(SIGINT);
    EXPECT_EQ(actionOf(SIGINT).sa_handler, SIG_IGN);
    // Nothing is saved any more, so a second restore leads to the default.
    Win32VRestoreSignalHandler(SIGINT);
    EXPECT_EQ(actionOf(SIGINT).sa_handler, SIG_DFL);

    std::signal(SIGQUIT, SIG_DFL); // A shell script starts what runs in the background with SIGQUIT ignored.
    Win32VSetSignalHandler(SIGQUIT, exitWithSignal);
    // Unlike SIGINT above, SIGQUIT doesn't get the new handler.
    EXPECT_EQ(actionOf(SIGQUIT).sa_handler, SIG_DFL);
}
