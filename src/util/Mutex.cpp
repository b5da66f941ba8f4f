/*
 * Builds a lock that its owner may take again from two pthread mutexes. The access mutex is held
 * as long as the lock is, while the control mutex is held briefly to guard the owner and the
 * count.
 */
#include "util/Mutex.h"

#include "util/UnixSystemException.h"

namespace qel {

Mutex::Mutex()
{
    UnixSystemException::check(pthread_mutex_init(&m_control, nullptr), "pthread_mutex_init failed");
    UnixSystemException::check(pthread_mutex_init(&m_access, nullptr), "pthread_mutex_init failed");
}

Mutex::~Mutex()
{
    pthread_mutex_destroy(&m_control);
    pthread_mutex_destroy(&m_access);
}

void Mutex::lock()
{
    pthread_t const self = pthread_self();
    // A free lock is ours at once. Only when it is taken do we ask by whom.
    if (pthread_mutex_trylock(&m_access) != 0) {
        lockControlMutex();
        // The count must be tested too, as the owner's id stays behind after the last unlock.
        bool const mine = m_count > 0 && m_owner == self;
        m_count += mine;
        unlockControlMutex();
        if (mine)
            return;
        // The control mutex must be free during this wait, or the owner could never get through
        // unlock().
        lockAccessMutex();
    }
    lockControlMutex();
    m_owner = self;
    m_count = 1;
    unlockControlMutex();
}

void Mutex::unlock()
{
    lockControlMutex();
    // Calls from other threads are ignored. A count of 2 drops to 1 and keeps the lock.
    if (m_count > 0 && m_owner == pthread_self() && --m_count == 0)
        unlockAccessMutex();
    unlockControlMutex();
}

void Mutex::lockControlMutex()
{
    UnixSystemException::check(pthread_mutex_lock(&m_control), "pthread_mutex_lock failed for control mutex");
}

void Mutex::unlockControlMutex()
{
    UnixSystemException::check(pthread_mutex_unlock(&m_control), "pthread_mutex_unlock failed for control mutex");
}

void Mutex::lockAccessMutex()
{
    UnixSystemException::check(pthread_mutex_lock(&m_access), "pthread_mutex_lock failed for access mutex");
}

void Mutex::unlockAccessMutex()
{
    UnixSystemException::check(pthread_mutex_unlock(&m_access), "pthread_mutex_unlock failed for access mutex");
}

}
