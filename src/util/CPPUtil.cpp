#include "util/CPPUtil.h"

#include "util/Exception.h"
#include "util/Mutex.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>

namespace {

constexpr int MOST_FUNCTIONS = 32;

constinit std::atomic<qel::CriticalSection*> processLock = nullptr;

// The functions have a lock of their own: some register before the runtime was started.
constinit std::mutex registryLock;
constinit CPPUtilDeinitFunction functions[MOST_FUNCTIONS] = {};
constinit int functionCount = 0;

/// Null when none is left.
CPPUtilDeinitFunction takeNewestFunction()
{
    std::lock_guard const guard(registryLock);
    return functionCount > 0 ? functions[--functionCount] : nullptr;
}

}

void CPPUtilInit()
{
    if (processLock)
        return;
    try {
        processLock = new qel::CriticalSection;
    } catch (std::exception const&) {
        // Without memory the runtime goes on without the lock.
    } catch (qel::Exception const&) {
    }
}

void CPPUtilEnterCriticalSection() noexcept
{
    if (qel::CriticalSection* const lock = processLock)
        lock->lock();
}

void CPPUtilLeaveCriticalSection() noexcept
{
    if (qel::CriticalSection* const lock = processLock)
        lock->unlock();
}

void CPPUtilRegisterDeinitFunction(CPPUtilDeinitFunction function)
{
    std::lock_guard const guard(registryLock);
    CPPUtilDeinitFunction* const end = functions + functionCount;
    if (functionCount < MOST_FUNCTIONS && std::find(functions, end, function) == end)
        functions[functionCount++] = function;
}

void CPPUtilDeinit()
{
    try {
        qel::ProcessLock const guard;
        while (CPPUtilDeinitFunction const function = takeNewestFunction())
            function();
    } catch (...) {
        // Nobody is left to hear of it.
    }
    delete processLock.exchange(nullptr);
}

void CPPUtilFinal() { }
