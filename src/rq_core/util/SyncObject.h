#pragma once

#include "rq_core/util/ArrayList.h"

#include <atomic>
#include <memory>
#include <pthread.h>

namespace qel {

/// Something that threads can wait for: it is signalled, or not yet. When it is destroyed, no thread may be waiting for it and no
/// list may hold it. A system call that fails throws UnixSystemException.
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
    /// True wakes everybody who waits for the object or for a list that holds it.
    void setSignalled(bool signalled);

    /// Wakes one more condition from now on; its waiters hold `mutex` while they look at the object.
    void addCondition(pthread_cond_t& condition, pthread_mutex_t& mutex);
    void removeCondition(pthread_cond_t& condition);

private:
    pthread_cond_t m_condition;
    pthread_mutex_t m_mutex;
    // Whom to wake, with the mutex of each; the object's own pair comes first.
    ArrayList<pthread_cond_t*> m_conditions;
    ArrayList<pthread_mutex_t*> m_mutexes;
    std::atomic<bool> m_signalled = false;
    // Tells a waiter that the object was signalled, even if it no longer is.
    std::atomic<unsigned int> m_timesSignalled = 0;
};

/// Set and reset by hand.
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
    /// Like SyncObject::wait(), but the objects must be signalled when the waiter looks: a moment may be missed.
    int wait(unsigned int ms, bool all);

private:
    int m_count = 0;
    std::unique_ptr<SyncObject*[]> m_objects;
    int m_capacity = 0;
    pthread_cond_t m_condition;
    pthread_mutex_t m_mutex;
};

}
