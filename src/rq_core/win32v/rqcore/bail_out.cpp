#include "rq_core/win32v/rqcore/bail_out.h"

#include "rq_core/util/ErrorCodes.h"
#include "rq_core/win32v/rqcore/LoaderCall.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/global_data.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <pthread.h>
#include <ucontext.h>

#include <atomic>
#include <cstring>
#include <iterator>
#include <mutex>

namespace {

constexpr int MOST_POINTS = 50;
constexpr int MOST_POINTS_WITHOUT_THREADS = 20;

struct BailOutPoint {
    sigjmp_buf context;
    // Where the point was pushed; only debuggers look here.
    char const* file;
    int line;
};

/// The points of one thread, the innermost last.
struct BailOutStack {
    unsigned int generation;
    int count;
    BailOutPoint points[MOST_POINTS];
};

// With any other TLS model the first look at these may allocate memory, which a fault handler must not do.

/// What this thread has pushed while the thread model had no threads. The contexts stay with their owners.
[[gnu::tls_model("initial-exec")]] constinit thread_local sigjmp_buf* gBail[MOST_POINTS_WITHOUT_THREADS]{};
[[gnu::tls_model("initial-exec")]] constinit thread_local short gBailStackTop = -1;
[[gnu::tls_model("initial-exec")]] constinit thread_local unsigned int s_bailOutCount = 0;

/// Holds every thread's stack until the thread ends, which may be after the runtime has stopped. So the key is never deleted.
constinit pthread_key_t gBailoutKey{};
constinit std::atomic<bool> s_hasKey = false;
constinit std::mutex s_keyMutex;
/// Goes up when the runtime stops. Points from before don't count any more: the functions that pushed them may have returned.
constinit std::atomic<unsigned int> s_generation = 0;

/// Counts a point only after it was written completely: a fault can bail out at any moment.
template<typename Count>
void countPoint(Count& count)
{
    std::atomic_signal_fence(std::memory_order_release);
    ++count;
}

void freeStack(void* stack)
{
    SYSNativeFree(stack);
}

bool makeKey()
{
    std::lock_guard const guard(s_keyMutex);
    if (!s_hasKey && pthread_key_create(&gBailoutKey, freeStack) == 0)
        s_hasKey = true;
    return s_hasKey;
}

BailOutStack* threadStack()
{
    auto* const stack = s_hasKey ? static_cast<BailOutStack*>(pthread_getspecific(gBailoutKey)) : nullptr;
    if (stack && stack->generation != s_generation) {
        stack->count = 0;
        stack->generation = s_generation;
    }
    return stack;
}

BailOutStack* makeThreadStack()
{
    if (BailOutStack* const stack = threadStack())
        return stack;
    auto* const stack = makeKey() ? static_cast<BailOutStack*>(SYSNativeAlloc(sizeof(BailOutStack))) : nullptr;
    if (!stack)
        return nullptr;
    stack->generation = s_generation;
    stack->count = 0;
    if (pthread_setspecific(gBailoutKey, stack) != 0) {
        SYSNativeFree(stack);
        return nullptr;
    }
    return stack;
}

constexpr int SAVED_SIGNALS[] = {SIGINT, SIGILL, SIGABRT, SIGBUS, SIGFPE, SIGUSR1, SIGSEGV, SIGALRM};
/// The actions in force before ours; a cleared one is the default action.
constinit struct sigaction s_savedActions[std::size(SAVED_SIGNALS)]{};

struct sigaction* savedAction(unsigned int signal)
{
    for (std::size_t i = 0; i < std::size(SAVED_SIGNALS); ++i) {
        if (static_cast<unsigned int>(SAVED_SIGNALS[i]) == signal)
            return &s_savedActions[i];
    }
    return nullptr;
}

struct Fault {
    int signal;
    unsigned int code;
};
constexpr Fault FAULTS[] = {
    {SIGABRT, qel::ERR_CRASH},
    {SIGFPE, qel::ERR_ARITHMETIC_FAULT},
    {SIGILL, qel::ERR_CRASH},
    {SIGBUS, qel::ERR_BUS_FAULT},
    {SIGSEGV, qel::ERR_INVALID_ADDRESS},
};

unsigned int codeOf(int signal)
{
    for (Fault const& fault : FAULTS) {
        if (fault.signal == signal)
            return fault.code;
    }
    return 0;
}

void handleFault(int signal, siginfo_t* info, void* context)
{
    // Win32VBailOut() jumps out of this handler. Unblock the signals before, or the next fault would end the process.
    sigset_t blocked;
    pthread_sigmask(SIG_SETMASK, &static_cast<ucontext_t*>(context)->uc_sigmask, &blocked);
    if (qel::LoaderCall::leaveLibrary(codeOf(signal), *static_cast<ucontext_t*>(context)))
        return;
    Win32VBailOut(codeOf(signal));
    pthread_sigmask(SIG_SETMASK, &blocked, nullptr);

    auto const number = static_cast<unsigned int>(signal);
    struct sigaction const saved = *savedAction(number);
    // Only a signal that kill() or raise() has sent can be ignored. A real fault would happen again at once, for ever.
    bool const wasSent = info->si_code <= 0;
    if (saved.sa_handler == SIG_IGN && wasSent)
        return;
    if (saved.sa_handler != SIG_IGN && saved.sa_handler != SIG_DFL) {
        if (saved.sa_flags & SA_RESETHAND) // The host wants it called only once.
            savedAction(number)->sa_handler = SIG_DFL;
        if (saved.sa_flags & SA_SIGINFO) {
            saved.sa_sigaction(signal, info, context);
            return;
        }
        // Such a handler usually only reports the fault, which would happen again at once. So the process ends after it.
        saved.sa_handler(signal);
    }
    // The signal is blocked in here, so it ends the process when this handler returns.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

}

void Win32VInitBailOut()
{
    gBailStackTop = -1;
    makeKey();
}

void Win32VDeInitBailOut()
{
    ++s_generation;
    if (BailOutStack* const stack = threadStack()) {
        pthread_setspecific(gBailoutKey, nullptr);
        freeStack(stack);
    }
}

int Win32VPushBailOutEx(void* context, char const* file, int line)
{
    if (!qel::modelHasThreads())
        return Win32VPushBailOutExNoThreads(context, file, line);
    BailOutStack* const stack = makeThreadStack();
    if (!stack)
        return 0;
    SPInitCSArray();
    if (stack->count == MOST_POINTS)
        return 0;
    BailOutPoint& point = stack->points[stack->count];
    std::memcpy(&point.context, context, sizeof point.context);
    point.file = file;
    point.line = line;
    countPoint(stack->count);
    return 1;
}

int Win32VPushBailOut(void* context)
{
    return Win32VPushBailOutEx(context, "Unknown", 0);
}

void Win32VPopBailOut()
{
    if (!qel::modelHasThreads()) {
        Win32VPopBailOutNoThreads();
        return;
    }
    BailOutStack* const stack = threadStack();
    if (stack && stack->count > 0)
        --stack->count;
}

void Win32VBailOut(unsigned int code)
{
    if (!qel::modelHasThreads()) {
        Win32VBailOutNoThreads(code);
        return;
    }
    BailOutStack* const stack = threadStack();
    if (!stack || stack->count == 0)
        return;
    --stack->count;
    ++s_bailOutCount;
    // siglongjmp() can't pass on a 0: it becomes -1 here, and 65535 under a model without threads.
    siglongjmp(stack->points[stack->count].context, code ? static_cast<int>(code) : -1);
}

int Win32VPushBailOutExNoThreads(void* context, char const*, int)
{
    return Win32VPushBailOutNoThreads(context);
}

int Win32VPushBailOutNoThreads(void* context)
{
    if (gBailStackTop == MOST_POINTS_WITHOUT_THREADS - 1)
        return 0;
    gBail[gBailStackTop + 1] = static_cast<sigjmp_buf*>(context);
    countPoint(gBailStackTop);
    return 1;
}

void Win32VPopBailOutNoThreads()
{
    if (gBailStackTop >= 0)
        --gBailStackTop;
}

void Win32VBailOutNoThreads(unsigned int code)
{
    if (gBailStackTop < 0 || !gBail[gBailStackTop])
        return;
    ++s_bailOutCount;
    siglongjmp(*gBail[gBailStackTop--], code ? static_cast<int>(code) : 65535);
}

void Win32VSetSignalHandler(unsigned int signal, Win32VSignalHandler handler)
{
    struct sigaction* const saved = savedAction(signal);
    if (!saved)
        return;
    int const number = static_cast<int>(signal);
    struct sigaction previous;
    sigaction(number, nullptr, &previous);
    // Installed twice, a handler must not be saved as its own predecessor.
    if (previous.sa_sigaction != handler)
        *saved = previous;

    struct sigaction action{};
    action.sa_sigaction = handler;
    action.sa_flags = SA_SIGINFO | (previous.sa_flags & SA_ONSTACK);
    for (Fault const& fault : FAULTS)
        sigaddset(&action.sa_mask, fault.signal);
    sigaddset(&action.sa_mask, SIGTERM);
    sigaction(number, &action, nullptr);
}

void Win32VRestoreSignalHandler(unsigned int signal)
{
    struct sigaction* const saved = savedAction(signal);
    if (!saved)
        return;
    sigaction(static_cast<int>(signal), saved, nullptr);
    *saved = {};
}

void Win32VSetUnixSignalHandlers()
{
    for (Fault const& fault : FAULTS)
        Win32VSetSignalHandler(static_cast<unsigned int>(fault.signal), handleFault);
}

void Win32VRestoreUnixSignalHandlers()
{
    for (Fault const& fault : FAULTS)
        Win32VRestoreSignalHandler(static_cast<unsigned int>(fault.signal));
}

VMRExceptionTrap::VMRExceptionTrap(int pushed, char const*, int)
    : m_pushed(pushed)
{
}

VMRExceptionTrap::~VMRExceptionTrap()
{
    if (m_pushed)
        Win32VPopBailOut();
}

int qel::bailOutPointCount()
{
    if (!modelHasThreads())
        return gBailStackTop + 1;
    BailOutStack const* const stack = threadStack();
    return stack ? stack->count : 0;
}

bool qel::modelHasThreads()
{
    return gGlobalBlock.threadModel != THREADMODEL_NONE && gGlobalBlock.threadModel != THREADMODEL_NULL;
}

bool qel::areFaultsHandled()
{
    struct sigaction action;
    sigaction(SIGABRT, nullptr, &action);
    return action.sa_sigaction == handleFault;
}

unsigned int qel::bailOutCount()
{
    return s_bailOutCount;
}
