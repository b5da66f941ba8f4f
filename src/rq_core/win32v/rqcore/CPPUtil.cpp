#include "rq_core/win32v/rqcore/CPPUtil.h"

#include "rq_core/util/Exception.h"
#include "rq_core/util/Mutex.h"
#include "rq_core/win32v/rqcore/bail_out.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>

namespace {

constexpr int MOST_FUNCTIONS = 32;

constinit std::atomic<qel::CriticalSection*> s_processLock = nullptr;

// The functions have a lock of their own: some register before the runtime was started.
constinit std::mutex s_registryLock;
constinit CPPUtilDeinitFunction s_functions[MOST_FUNCTIONS] = {};
constinit int s_functionCount = 0;

/// Null when none is left.
CPPUtilDeinitFunction takeNewestFunction()
{
    std::lock_guard const guard(s_registryLock);
    return s_functionCount > 0 ? s_functions[--s_functionCount] : nullptr;
}

}

void CPPUtilInit()
{
    if (s_processLock)
        return;
    try {
        s_processLock = new qel::CriticalSection;
    } catch (std::exception const&) {
        // Out of memory: the runtime goes on without the lock.
    } catch (qel::Exception const&) {
    }
}

void CPPUtilEnterCriticalSection() noexcept
{
    if (qel::CriticalSection* const lock = s_processLock)
        lock->lock();
}

void CPPUtilLeaveCriticalSection() noexcept
{
    if (qel::CriticalSection* const lock = s_processLock)
        lock->unlock();
}

void CPPUtilRegisterDeinitFunction(CPPUtilDeinitFunction function)
{
    std::lock_guard const guard(s_registryLock);
    CPPUtilDeinitFunction* const end = s_functions + s_functionCount;
    if (s_functionCount < MOST_FUNCTIONS && std::find(s_functions, end, function) == end)
        s_functions[s_functionCount++] = function;
}

void CPPUtilDeinit()
{
    try {
        qel::ProcessLock const guard;
        while (CPPUtilDeinitFunction const function = takeNewestFunction())
            qel::protectedCall(function);
    } catch (...) {
        // The runtime is stopping: there is no caller who could handle it.
    }
    delete s_processLock.exchange(nullptr);
}

void CPPUtilFinal() { }
