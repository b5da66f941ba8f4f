#pragma once

#include "rq_core/util/ArrayList.h"

#include <atomic>
#include <memory>
#include <pthread.h>

namespace qel {

/// Something that threads can wait for, such as the end of a Thread or a SyncEvent:
///
///     SyncEvent isReady;
///     isReady.wait(SyncObject::FOREVER); // in one thread
///     isReady.set();                     // in another
///
/// When it is destroyed, no thread may be waiting for it and no list may hold it. A system call that fails throws UnixSystemException.
class SyncObject {
public:
    /// A time-out that never runs out.
    static constexpr unsigned int FOREVER = 0xFFFFFFFF;

    SyncObject();
    SyncObject(SyncObject const&) = delete;
    SyncObject& operator=(SyncObject const&) = delete;
    virtual ~SyncObject();

    /// Returns 0 once the object is signalled, if only for a moment, -1 after `ms` milliseconds and -2 when the system interrupts.
    virtual int wait(unsigned int ms);
    bool isSignalled() const { return m_signalled; }
    /// With true it wakes all threads that wait for the object or for a list that holds it.
    void setSignalled(bool signalled);

    /// For SyncObjectList: setSignalled(true) will also wake threads that wait on `condition`. They must hold `mutex` when they look at the
    /// object.
    void addCondition(pthread_cond_t& condition, pthread_mutex_t& mutex);
    void removeCondition(pthread_cond_t& condition);

private:
    pthread_cond_t m_condition;
    pthread_mutex_t m_mutex;
    // The conditions to wake and the mutex of each; the object's own are the first.
    ArrayList<pthread_cond_t*> m_conditions;
    ArrayList<pthread_mutex_t*> m_mutexes;
    std::atomic<bool> m_signalled = false;
    // Tells a waiter that the object was signalled, even if it no longer is.
    std::atomic<unsigned int> m_timesSignalled = 0;
};

/// An object that is signalled from set() to reset().
class SyncEvent : public SyncObject {
public:
    void set() { setSignalled(true); }
    void reset() { setSignalled(false); }
};

/// Waits for any or all of several objects. They stay with the caller and must outlive the list; add them before threads wait.
class SyncObjectList {
public:
    SyncObjectList();
    SyncObjectList(SyncObjectList const&) = delete;
    SyncObjectList& operator=(SyncObjectList const&) = delete;
    virtual ~SyncObjectList();

    void add(SyncObject& object);
    SyncObject& get(int i) const;
    bool isSignalled(bool all) const;
    /// Like SyncObject::wait(), but an object that is signalled only for a moment may be missed.
    int wait(unsigned int ms, bool all);

private:
    int m_count = 0;
    std::unique_ptr<SyncObject*[]> m_objects;
    int m_capacity = 0;
    pthread_cond_t m_condition;
    pthread_mutex_t m_mutex;
};

}
