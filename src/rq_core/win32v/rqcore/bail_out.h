#pragma once

#include "rq_core/win32v/rqcore/critical_sections.h"

#include <csetjmp>
#include <csignal>

// Plain functions have no exceptions. In their place a function sets a bail-out point, and Win32VBailOut(), called anywhere below it, jumps
// back there with a code. qel::protectedCall() does all of this:
//
//     unsigned int const code = qel::protectedCall([&] { result = work(); }); // 0, or what work() passed to Win32VBailOut()
//
// Every thread has its own points.

extern "C" {

/// Forgets the points that this thread has set with Win32VPushBailOutNoThreads().
void Win32VInitBailOut();
/// Forgets the other points, in all threads.
void Win32VDeInitBailOut();

/// Makes `context`, saved with sigsetjmp(), the innermost point. Returns 0 when there is no room for another.
int Win32VPushBailOutEx(void* context, char const* file, int line);
int Win32VPushBailOut(void* context);
void Win32VPopBailOut();
/// Jumps to the innermost point and pops it. Returns only when there is none.
void Win32VBailOut(unsigned int code);

// Under THREADMODEL_NONE and THREADMODEL_NULL the functions above call these. There is room for 20 points in place of 50, and a context is
// not copied: it must live until its point is popped.

int Win32VPushBailOutExNoThreads(void* context, char const* file, int line);
int Win32VPushBailOutNoThreads(void* context);
void Win32VPopBailOutNoThreads();
void Win32VBailOutNoThreads(unsigned int code);

using Win32VSignalHandler = void (*)(int signal, siginfo_t*, void* context);

/// Installs a handler and saves the action before it. Only for SIGINT, SIGILL, SIGABRT, SIGBUS, SIGFPE, SIGUSR1, SIGSEGV and SIGALRM.
void Win32VSetSignalHandler(unsigned int signal, Win32VSignalHandler);
/// Puts the saved action back, or the default one.
void Win32VRestoreSignalHandler(unsigned int signal);
/// From now on SIGABRT, SIGFPE, SIGILL, SIGBUS and SIGSEGV bail out with a code from 960 on, see ErrorCodes.h. Without a bail-out point
/// the action that was there before follows. If that is a handler without SA_SIGINFO, the process ends after it.
///
/// A crash inside malloc() or free(), as after a write past the end of a block, leaves the heap locked: the next allocation can wait for
/// ever. So end the process soon after such a code, or run code that you don't trust in a process of its own.
///
/// An endless recursion leaves no stack for the handler, so the process ends. To get a code for it, too, first install any action for
/// SIGSEGV with SA_ONSTACK, and give each thread a second stack with sigaltstack().
void Win32VSetUnixSignalHandlers();
void Win32VRestoreUnixSignalHandlers();
}

/// Pops a point when its scope ends, if the push before it succeeded.
class VMRExceptionTrap {
public:
    VMRExceptionTrap(int pushed, char const* file, int line);
    VMRExceptionTrap(VMRExceptionTrap const&) = delete;
    VMRExceptionTrap& operator=(VMRExceptionTrap const&) = delete;
    ~VMRExceptionTrap();

private:
    int m_pushed;
};
static_assert(sizeof(VMRExceptionTrap) == 4);

namespace qel {

/// False under THREADMODEL_NONE and THREADMODEL_NULL.
bool modelHasThreads();
/// How many points a bail-out of this thread could reach.
int bailOutPointCount();
/// Whether the handlers of Win32VSetUnixSignalHandlers() are installed.
bool areFaultsHandled();
/// How many bail-outs there were in this thread. Each may have skipped destructors.
unsigned int bailOutCount();

/// Runs `body` and returns 0, or the code of the bail-out that ended it, which is never 0. A bail-out skips destructors, so nothing inside
/// `body` may own anything: make owners outside. Don't nest more than 50 calls, or 20 without threads: those further in catch no bail-out.
template<typename Body>
unsigned int protectedCall(Body&& body, char const* file = __builtin_FILE(), int line = __builtin_LINE())
{
    sigjmp_buf context;
    if (int const code = sigsetjmp(context, 0))
        return static_cast<unsigned int>(code);
    VMRExceptionTrap const trap(Win32VPushBailOutEx(context, file, line), file, line);
    body();
    return 0;
}

/// A protectedCall() that holds a lock and leaves it after a bail-out, too. Use it for work that reads a caller's memory, which can end in
/// a bail-out: under a SectionGuard alone the lock would stay taken.
///
///     unsigned int const code = qel::lockedCall(section, [&] { total += valueOf(record); });
template<typename Body>
unsigned int lockedCall(::CriticalSection* section, Body&& body, char const* file = __builtin_FILE(), int line = __builtin_LINE())
{
    SectionGuard const lock(section);
    return protectedCall(body, file, line);
}

}
