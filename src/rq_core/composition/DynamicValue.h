#pragma once

#include "rq_core/util/ArrayList.h"

namespace qel {

template<typename T>
class DynamicValue;

/// What a value tells those that follow it. To be told of changes, derive from DynamicValue, follow the value with setReference() and
/// override valueChanged().
template<typename T>
class DynamicValueListener {
public:
    virtual ~DynamicValueListener() = default;
    virtual void valueChanged(DynamicValue<T>& source) = 0;
    virtual void valueDestroyed(DynamicValue<T>& source) = 0;
};

/// A number, or a multiple of another DynamicValue that it follows. When that one is destroyed, this one keeps its last value. There is
/// only DynamicValue<float>. One thread at a time.
template<typename T>
class DynamicValue : public DynamicValueListener<T> {
public:
    explicit DynamicValue(T value)
        : m_ownValue(value)
    {
    }
    DynamicValue(DynamicValue const&) = delete;
    DynamicValue& operator=(DynamicValue const&) = delete;
    ~DynamicValue() override;

    T value() const { return m_reference ? m_reference->value() * m_factor : m_ownValue; }
    bool hasReference() const { return m_reference; }
    /// On a value that follows another, this changes the other one.
    virtual void setValue(T value);
    /// From now on this is `factor`, which must not be 0, times the other value. With `pushValue` the other value changes so that this one
    /// stays as it is. With `detachOnSet` the next setValue() leaves the other value alone, and this one no longer follows it. Throws code
    /// 15 when the other value follows this one.
    void setReference(DynamicValue& reference, T factor, bool pushValue, bool detachOnSet);

    void valueChanged(DynamicValue& source) override;
    void valueDestroyed(DynamicValue& source) override;
    virtual void notifyListeners();

private:
    void leaveReference();

    T m_ownValue;
    DynamicValue* m_reference = nullptr;
    bool m_detachOnSet = false;
    T m_factor = 1;
    ArrayList<DynamicValueListener<T>*> m_listeners;
};

extern template class DynamicValue<float>;

}
