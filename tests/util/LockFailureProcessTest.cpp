#include "rq_core/util/Mutex.h"
#include "rq_core/util/SyncObject.h"

#include "util/Throws.h"

#include <cerrno>
#include <dlfcn.h>
#include <functional>
#include <string_view>

using namespace qel;

namespace {

/// The system call that fails next time, once.
constinit std::string_view failing;

template<typename... Args>
int call(char const* name, Args... args)
{
    if (failing == name) {
        failing = {};
        return ENOMEM;
    }
    return reinterpret_cast<int (*)(Args...)>(dlsym(RTLD_NEXT, name))(args...);
}

}

// These stand before the system's own for the whole program, the library included.
extern "C" {

int pthread_mutex_init(pthread_mutex_t* mutex, pthread_mutexattr_t const* attributes)
{
    return call("pthread_mutex_init", mutex, attributes);
}

int pthread_cond_init(pthread_cond_t* condition, pthread_condattr_t const* attributes)
{
    return call("pthread_cond_init", condition, attributes);
}

int pthread_mutex_lock(pthread_mutex_t* mutex)
{
    return call("pthread_mutex_lock", mutex);
}

int pthread_mutex_unlock(pthread_mutex_t* mutex)
{
    return call("pthread_mutex_unlock", mutex);
}
}

TEST(LockFailure, IsReportedWithTheCall)
{
    Mutex mutex;
    SyncEvent event;
    struct {
        char const* call;
        char const* message;
        std::function<void()> action;
    } const cases[] = {
        {"pthread_mutex_init", "pthread_mutex_init failed", [] { Mutex(); }},
        {"pthread_mutex_lock", "pthread_mutex_lock failed for control mutex", [&] { mutex.lockControlMutex(); }},
        {"pthread_mutex_lock", "pthread_mutex_lock failed for access mutex", [&] { mutex.lock(); }},
        {"pthread_cond_init", "pthread_cond_init failed", [] { SyncObject(); }},
        {"pthread_mutex_init", "pthread_mutex_init failed", [] { SyncObjectList(); }},
        {"pthread_mutex_lock", "pthread_mutex_lock failed", [&] { event.wait(0); }},
        // These come last, since they leave the mutexes locked.
        {"pthread_mutex_unlock", "pthread_mutex_unlock failed for control mutex", [&] { mutex.unlockControlMutex(); }},
        {"pthread_mutex_unlock", "pthread_mutex_unlock failed for access mutex", [&] { mutex.unlockAccessMutex(); }},
        {"pthread_mutex_unlock", "pthread_mutex_unlock failed", [&] { event.wait(0); }},
    };
    for (auto const& c : cases) {
        failing = c.call;
        expectException(30, c.message, c.action);
    }
}
