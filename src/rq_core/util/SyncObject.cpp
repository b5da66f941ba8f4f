#include "rq_core/util/SyncObject.h"

#include "rq_core/util/UnixSystemException.h"

#include <algorithm>
#include <cerrno>
#include <ctime>
#include <mutex>

namespace qel {

namespace {

/// Guards the conditions of all objects. setSignalled() holds it to the end, so that the object isn't destroyed while it wakes others. It
/// is taken before any other mutex, and never while waiting.
constinit std::mutex s_registry;

void initialise(pthread_cond_t& condition, pthread_mutex_t& mutex)
{
    UnixSystemException::check(pthread_cond_init(&condition, nullptr), "pthread_cond_init failed");
    UnixSystemException::check(pthread_mutex_init(&mutex, nullptr), "pthread_mutex_init failed");
}

void lock(pthread_mutex_t& mutex)
{
    UnixSystemException::check(pthread_mutex_lock(&mutex), "pthread_mutex_lock failed");
}

void unlock(pthread_mutex_t& mutex)
{
    UnixSystemException::check(pthread_mutex_unlock(&mutex), "pthread_mutex_unlock failed");
}

timespec timeAfter(unsigned int ms)
{
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    time.tv_sec += ms / 1000;
    time.tv_nsec += ms % 1000 * 1000000L;
    if (time.tv_nsec >= 1000000000) {
        ++time.tv_sec;
        time.tv_nsec -= 1000000000;
    }
    return time;
}

/// Sleeps on the condition until `done()`, which is asked with the mutex held. Returns what wait() does.
template<typename Done>
int waitUntil(Done done, pthread_cond_t& condition, pthread_mutex_t& mutex, unsigned int ms)
{
    timespec const deadline = timeAfter(ms);
    int error = 0;
    lock(mutex);
    try {
        while (error == 0 && !done()) {
            error = ms == SyncObject::FOREVER ? pthread_cond_wait(&condition, &mutex)
                                              : pthread_cond_clockwait(&condition, &mutex, CLOCK_MONOTONIC, &deadline);
        }
    } catch (...) {
        // The thread was cancelled, but others go on with the object.
        pthread_mutex_unlock(&mutex);
        throw;
    }
    unlock(mutex);
    if (error == ETIMEDOUT)
        return -1;
    if (error == EINTR)
        return -2;
    UnixSystemException::check(error, "pthread_cond_wait failed");
    return 0;
}

}

SyncObject::SyncObject()
{
    initialise(m_condition, m_mutex);
    addCondition(m_condition, m_mutex);
}

SyncObject::~SyncObject()
{
    // The thread that signalled the object may still be waking others.
    s_registry.lock();
    s_registry.unlock();
    pthread_mutex_destroy(&m_mutex);
    pthread_cond_destroy(&m_condition);
}

int SyncObject::wait(unsigned int ms)
{
    unsigned int const before = m_timesSignalled;
    return waitUntil([&] { return m_signalled || m_timesSignalled != before; }, m_condition, m_mutex, ms);
}

void SyncObject::setSignalled(bool signalled)
{
    std::lock_guard const guard(s_registry);
    lock(m_mutex);
    m_signalled = signalled;
    m_timesSignalled += signalled;
    unlock(m_mutex);
    if (!signalled)
        return;
    for (int i = 0; i < m_conditions.size(); ++i) {
        // With the mutex held no waiter is between its look at the object and its sleep, where it would miss this call.
        lock(*m_mutexes.get(i));
        pthread_cond_broadcast(m_conditions.get(i));
        unlock(*m_mutexes.get(i));
    }
}

void SyncObject::addCondition(pthread_cond_t& condition, pthread_mutex_t& mutex)
{
    std::lock_guard const guard(s_registry);
    // Room first, so that both lists grow or none.
    m_mutexes.insureCapacity(m_mutexes.size() + 1);
    m_conditions.add(&condition);
    m_mutexes.add(&mutex);
}

void SyncObject::removeCondition(pthread_cond_t& condition)
{
    std::lock_guard const guard(s_registry);
    int const i = m_conditions.indexOf(&condition);
    if (i < 0)
        return;
    m_conditions.remove(i);
    m_mutexes.remove(i);
}

SyncObjectList::SyncObjectList()
{
    initialise(m_condition, m_mutex);
}

SyncObjectList::~SyncObjectList()
{
    for (int i = 0; i < m_count; ++i)
        get(i).removeCondition(m_condition);
    pthread_mutex_destroy(&m_mutex);
    pthread_cond_destroy(&m_condition);
}

void SyncObjectList::add(SyncObject& object)
{
    if (m_count == m_capacity) {
        int const capacity = m_capacity == 0 ? 8 : 2 * m_capacity;
        auto objects = std::make_unique<SyncObject*[]>(static_cast<std::size_t>(capacity));
        std::copy_n(m_objects.get(), m_count, objects.get());
        m_objects = std::move(objects);
        m_capacity = capacity;
    }
    object.addCondition(m_condition, m_mutex);
    m_objects[static_cast<std::size_t>(m_count++)] = &object;
}

SyncObject& SyncObjectList::get(int i) const
{
    if (i < 0 || i >= m_count)
        throw Exception(ERR_OUT_OF_RANGE, "SyncObjectList.get(): invalid parameter");
    return *m_objects[static_cast<std::size_t>(i)];
}

bool SyncObjectList::isSignalled(bool all) const
{
    for (int i = 0; i < m_count; ++i) {
        if (get(i).isSignalled() != all)
            return !all;
    }
    return all;
}

int SyncObjectList::wait(unsigned int ms, bool all)
{
    return waitUntil([&] { return isSignalled(all); }, m_condition, m_mutex, ms);
}

}
