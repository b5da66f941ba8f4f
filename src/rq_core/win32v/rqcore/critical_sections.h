#pragma once

#include <pthread.h>

// A fixed set of named locks guards what the threads of the runtime share. The host chooses their class and switches locking on before it
// starts other threads; startup.h shows how.

/// A lock that the thread holding it may take again. Delete those of SNCreateCriticalSection() with SNDestroyCriticalSection(), but never a
/// named one.
class CriticalSection {
public:
    explicit CriticalSection(char const* name);
    CriticalSection(CriticalSection const&) = delete;
    CriticalSection& operator=(CriticalSection const&) = delete;
    virtual ~CriticalSection();

    virtual void Lock() { ++m_lockCount; }
    virtual void Unlock() { --m_lockCount; }
    /// 0 when the lock was free and is now taken.
    virtual int Trylock() { return 0; }
    /// The calling thread.
    virtual unsigned long Id() = 0;
    virtual void DisplayError(char const* operation, int error) = 0;

    int LockCount() const { return m_lockCount; }
    char const* Name() const { return m_name; }

protected:
    int m_lockCount = 0;
    int m_isReady = 0;

private:
    char* m_name;
};
static_assert(sizeof(CriticalSection) == 24);

/// For a single thread: nothing is locked and nothing counted.
class NULLCriticalSection : public CriticalSection {
public:
    using CriticalSection::CriticalSection;

    void Lock() override { }
    void Unlock() override { }
    unsigned long Id() override { return 0; }
    void DisplayError(char const*, int) override { }
};

class PthreadsCriticalSection : public CriticalSection {
public:
    explicit PthreadsCriticalSection(char const* name);
    /// Unlocks what its own thread still holds.
    ~PthreadsCriticalSection() override;

    void Lock() override;
    void Unlock() override;
    /// An error number when the lock was not taken. The count stays as it is in any case.
    int Trylock() override;
    unsigned long Id() override;
    /// Errors are not reported: the operation goes on.
    void DisplayError(char const*, int) override { }

private:
    pthread_mutex_t m_mutex;
};
static_assert(sizeof(PthreadsCriticalSection) == sizeof(CriticalSection) + sizeof(pthread_mutex_t));

extern "C" {

/// Chooses the class of the locks, a ThreadModel: 134 or 135. Returns 0, or 40961 for any other type.
unsigned int SPSetCriticalSectionFactoryType(unsigned int type);
/// Chooses a thread model without locks: 0, 1 or 2. Others are ignored.
void SNSetCriticalSectionFactoryType(short type);

/// Makes the named locks unless they exist. Any thread may call it at any time.
void SPInitCSArray();
/// Destroys the named locks. No thread may hold or use one any more.
void SPDeInitCSArray();

/// The lock with this name; unknown names share one. Null while locking is off. It lives until SPDeInitCSArray().
CriticalSection* SPCreateCriticalSection(char const* name);
/// Does nothing: SPDeInitCSArray() destroys the named locks.
void SPDestroyCriticalSection(CriticalSection*);
/// Both do nothing for null and while locking is off.
void SPEnterCriticalSection(CriticalSection*);
void SPLeaveCriticalSection(CriticalSection*);

/// A new lock, owned by the caller; null when the thread model has none.
CriticalSection* SNCreateCriticalSection(char const* name);
void SNDestroyCriticalSection(CriticalSection*);
/// Both do nothing.
void SNEnterCriticalSection(CriticalSection*);
void SNLeaveCriticalSection(CriticalSection*);
int SNCriticalSectionLockCount(CriticalSection*);
}

namespace qel {

/// Holds a lock as long as it lives. A bail-out skips its destructor, and the lock stays taken: use lockedCall() where one can happen.
class SectionGuard {
public:
    /// Null locks nothing.
    explicit SectionGuard(::CriticalSection* section)
        : m_section(section)
    {
        SPEnterCriticalSection(m_section);
    }
    SectionGuard(SectionGuard const&) = delete;
    SectionGuard& operator=(SectionGuard const&) = delete;
    ~SectionGuard() { SPLeaveCriticalSection(m_section); }

private:
    ::CriticalSection* m_section;
};

/// Stores the lock with this name in `slot` and returns it. If it is there already, nothing is written, since other threads may be reading
/// the slot.
::CriticalSection* fillSlot(::CriticalSection*& slot, char const* name);

}
