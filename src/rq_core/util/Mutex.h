#pragma once

#include <atomic>
#include <pthread.h>

namespace qel {

/// A lock that its owner can take again; std::lock_guard fits. It must be free when it is destroyed.
/// A system call that fails throws UnixSystemException.
class Mutex {
public:
    Mutex();
    Mutex(Mutex const&) = delete;
    Mutex& operator=(Mutex const&) = delete;
    virtual ~Mutex();

    void lock();
    /// Undoes one lock(); does nothing for a thread that doesn't own the lock.
    void unlock();

    // The system's locks under this one. Nobody but the callers of these takes the control mutex.
    void lockControlMutex();
    void unlockControlMutex();
    void lockAccessMutex();
    void unlockAccessMutex();

private:
    bool isMine() const;

    pthread_mutex_t m_control;
    // Held by the owner.
    pthread_mutex_t m_access;
    // The last owner, also when the lock is free.
    std::atomic<pthread_t> m_owner = static_cast<pthread_t>(-1);
    std::atomic<int> m_count = 0;
};

/// The same lock; the runtime's named locks are another class, ::CriticalSection.
using CriticalSection = Mutex;

}
