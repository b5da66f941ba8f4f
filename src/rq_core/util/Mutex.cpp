#include "rq_core/util/Mutex.h"

#include "rq_core/util/UnixSystemException.h"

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

// lock() writes the owner before the count, and here the count is read first: a count above 0 never comes with the owner of an earlier
// lock.
bool Mutex::isMine() const
{
    return m_count.load(std::memory_order_acquire) > 0 && m_owner.load(std::memory_order_relaxed) == pthread_self();
}

void Mutex::lock()
{
    if (!isMine()) {
        lockAccessMutex();
        m_owner.store(pthread_self(), std::memory_order_relaxed);
    }
    m_count.store(m_count.load(std::memory_order_relaxed) + 1, std::memory_order_release);
}

void Mutex::unlock()
{
    if (!isMine())
        return;
    int const left = m_count.load(std::memory_order_relaxed) - 1;
    m_count.store(left, std::memory_order_release);
    if (left == 0)
        unlockAccessMutex();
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
