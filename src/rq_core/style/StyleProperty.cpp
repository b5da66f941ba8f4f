/*
 * Holds a lock on at most one Lockable at a time and caches the hash. objectChanged() drops both.
 */
#include "rq_core/style/StyleProperty.h"

#include <utility>

namespace qel {

StyleProperty::StyleProperty(Lockable& object)
    : m_sysData(&object)
{
    object.lock();
}

StyleProperty::~StyleProperty()
{
    StyleProperty::objectChanged();
}

int StyleProperty::hashCode() const
{
    unsigned int hash = m_hash.load(std::memory_order_relaxed);
    // 0 stands for not computed yet, so a hash that really is 0 is calculated on each call.
    if (hash == 0) {
        hash = calculateHashCode();
        m_hash.store(hash, std::memory_order_relaxed);
    }
    return static_cast<int>(hash);
}

void StyleProperty::setSysData(Lockable& object) const
{
    const_cast<StyleProperty*>(this)->setSysData(object);
}

void StyleProperty::setSysData(Lockable& object)
{
    // Setting the same object again must not lock it twice, as only one unlock follows.
    if (m_sysData == &object)
        return;
    removeSysData();
    m_sysData = &object;
    object.lock();
}

void StyleProperty::removeSysData() const
{
    const_cast<StyleProperty*>(this)->removeSysData();
}

void StyleProperty::removeSysData()
{
    // The pointer is cleared before unlocking, so a repeated call does nothing.
    if (Lockable* const object = std::exchange(m_sysData, nullptr))
        object->unlock();
}

void StyleProperty::objectChanged()
{
    removeSysData();
    m_hash.store(0, std::memory_order_relaxed);
}

}
