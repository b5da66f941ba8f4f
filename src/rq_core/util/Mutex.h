#pragma once

#include <atomic>
#include <pthread.h>

namespace qel {

/// A lock that its owner can take again: `std::lock_guard const guard(mutex);`. No thread may hold it when it is destroyed.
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

    // The two POSIX mutexes inside. lock() takes the access mutex; the control mutex is free for your own use.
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

/// Another name for Mutex. After `using namespace qel` write qel::CriticalSection, or ::CriticalSection for a named lock of the runtime.
using CriticalSection = Mutex;

}
