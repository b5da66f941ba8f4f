#pragma once

#include "rq_core/win32v/rqcore/critical_sections.h"

#include <csetjmp>
#include <csignal>

// A bail-out leaves failed work deep below and goes on at the innermost bail-out point, with a code. Every thread has points of its own;
// under thread models 0 and 135 the process has one set, for a single thread.

extern "C" {

/// Empties the process's set of points.
void Win32VInitBailOut();
/// Forgets the points of all threads.
void Win32VDeInitBailOut();

/// Makes `context`, saved with sigsetjmp(), the innermost point. Returns 0 when there is no room for another.
int Win32VPushBailOutEx(void* context, char const* file, int line);
int Win32VPushBailOut(void* context);
void Win32VPopBailOut();
/// Goes on at the innermost point, which is popped. Returns only when there is none.
void Win32VBailOut(unsigned int code);

// The same on the process's set, whatever the thread model.

int Win32VPushBailOutExNoThreads(void* context, char const* file, int line);
int Win32VPushBailOutNoThreads(void* context);
void Win32VPopBailOutNoThreads();
void Win32VBailOutNoThreads(unsigned int code);

using Win32VSignalHandler = void (*)(int signal, siginfo_t*, void* context);

/// Installs a handler and saves the action before it. Only for SIGINT, SIGILL, SIGABRT, SIGBUS, SIGFPE, SIGUSR1, SIGSEGV and SIGALRM.
void Win32VSetSignalHandler(unsigned int signal, Win32VSignalHandler);
/// Puts the saved action back, or the default one.
void Win32VRestoreSignalHandler(unsigned int signal);
/// Turns SIGABRT, SIGFPE, SIGILL, SIGBUS and SIGSEGV into bail-outs with codes from 960. Without a point the saved action follows.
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

/// Runs `body` and returns 0, or the code of a bail-out that ended it. The bail-out skips destructors, so nothing inside `body` may own
/// anything: make owners outside.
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

/// The same under a lock, which is left after a bail-out too. Whatever reads memory of a caller can end in one, so under a lock it runs
/// in here and not under a SectionGuard alone.
///
///     lockedCall(gGlobalBlock.poolLock, [&] { handle = createHandle(parent, type); });
///     return handle;
template<typename Body>
unsigned int lockedCall(::CriticalSection* section, Body&& body, char const* file = __builtin_FILE(), int line = __builtin_LINE())
{
    SectionGuard const lock(section);
    return protectedCall(body, file, line);
}

}
