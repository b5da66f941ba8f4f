/*
 * Keeps a number that can follow another one through a factor. Changes are passed up the chain of
 * references to the value that holds the number, and the news comes back down through
 * valueChanged() to each follower.
 */
#include "rq_core/composition/DynamicValue.h"

#include "rq_core/util/ListenerWalk.h"

#include <utility>

namespace qel {

template<typename T>
DynamicValue<T>::~DynamicValue()
{
    // The result is stored before the reference goes, so that followers can still read value() in
    // valueDestroyed().
    if (m_reference) {
        m_ownValue = value();
        leaveReference();
        DynamicValue::notifyListeners();
    }
    for (ListenerWalk walk(m_listeners); auto* const listener = walk.next();)
        listener->valueDestroyed(*this);
}

template<typename T>
void DynamicValue<T>::setValue(T value)
{
    // With factor 2, setting 10 sets the other value to 5. Listeners here hear of it through
    // valueChanged().
    if (m_reference && !m_detachOnSet) {
        m_reference->setValue(value / m_factor);
        return;
    }
    if (m_reference)
        leaveReference();
    m_ownValue = value;
    notifyListeners();
}

template<typename T>
void DynamicValue<T>::setReference(DynamicValue& reference, T factor, bool pushValue, bool detachOnSet)
{
    // A cycle would make value() call itself without end.
    for (DynamicValue const* followed = &reference; followed; followed = followed->m_reference) {
        if (followed == this)
            throw Exception(ERR_INVALID_ARGUMENT, "DynamicValue: Can't set a reference to itself");
    }
    T const shown = value();
    // Adding comes before leaving: when the same value is followed again, one of the two entries
    // remains.
    reference.m_listeners.add(this);
    if (m_reference)
        leaveReference();
    m_reference = &reference;
    m_factor = factor;
    if (pushValue)
        reference.setValue(shown / factor);
    m_detachOnSet = detachOnSet;
}

template<typename T>
void DynamicValue<T>::leaveReference()
{
    auto& listeners = m_reference->m_listeners;
    listeners.remove(listeners.indexOf(this));
    m_reference = nullptr;
    m_detachOnSet = false;
}

template<typename T>
void DynamicValue<T>::valueChanged(DynamicValue& source)
{
    if (&source == m_reference)
        notifyListeners();
}

template<typename T>
void DynamicValue<T>::valueDestroyed(DynamicValue& source)
{
    if (&source != m_reference)
        return;
    // The reference is cleared first, so that setValue() stores the number here and not in the
    // value being destroyed.
    T const shown = value();
    m_reference = nullptr;
    m_detachOnSet = false;
    setValue(shown);
}

template<typename T>
void DynamicValue<T>::notifyListeners()
{
    for (ListenerWalk walk(m_listeners); auto* const listener = walk.next();)
        listener->valueChanged(*this);
}

template class DynamicValue<float>;

}
