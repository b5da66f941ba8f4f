#pragma once

namespace qel {

/// The use count of a shared object. The caller of the last unlock() frees the object.
class Lockable {
public:
    virtual void lock() = 0;
    /// Returns the uses that are left.
    virtual unsigned int unlock() = 0;
    virtual unsigned int lockCount() const = 0;

protected:
    ~Lockable() = default;
};

/// A use count as a member or as a base. One thread at a time.
class ConcreteLockable : public Lockable {
public:
    /// With `deleteOnLastUnlock` the object must live on the heap: its last unlock() deletes it.
    ConcreteLockable(unsigned int initialCount, bool deleteOnLastUnlock)
        : m_count(initialCount)
        , m_deleteOnLastUnlock(deleteOnLastUnlock)
    {
    }

    void lock() override { ++m_count; }
    /// Throws code 18 when no use is left.
    unsigned int unlock() override;
    unsigned int lockCount() const override { return m_count; }
    virtual ~ConcreteLockable() = default;

private:
    unsigned int m_count;
    bool m_deleteOnLastUnlock;
};

}
