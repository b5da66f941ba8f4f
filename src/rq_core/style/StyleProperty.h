#pragma once

#include "rq_core/util/Lockable.h"
#include "rq_core/util/Object.h"

#include <atomic>

namespace qel {

/// The base of style values such as Pen, Brush and Font. A value keeps its hash, and the native object that the drawing layer has made from
/// it, until the value changes. Const values do so, too: several threads may read one, but only one at a time may draw with it or call its
/// toString().
class StyleProperty : public Object2 {
public:
    StyleProperty() = default;
    explicit StyleProperty(Lockable& object);
    /// A copy starts without hash and attached object.
    StyleProperty(StyleProperty const& other)
        : AbstractObject()
        , Object()
        , Object2(other)
    {
    }
    StyleProperty& operator=(StyleProperty const&)
    {
        objectChanged();
        return *this;
    }
    ~StyleProperty() override;

    int hashCode() const override;

    /// Takes one use of `object` until the value changes; an object attached before is released first.
    virtual void setSysData(Lockable& object) const;
    virtual void setSysData(Lockable& object);
    virtual void removeSysData() const;
    /// A pen also releases the object of its brush.
    virtual void removeSysData();
    /// The hash of the value as it is now. hashCode() keeps it, unless it is 0.
    virtual unsigned int calculateHashCode() const = 0;
    /// Every change of the value ends with this: it forgets the hash and the attached object.
    virtual void objectChanged();

    /// The attached object, or null.
    Lockable* sysData() const { return m_sysData; }

protected:
    /// For setters: a value that is there already changes nothing.
    template<typename T>
    void change(T& own, T value)
    {
        if (own == value)
            return;
        own = value;
        objectChanged();
    }

private:
    mutable std::atomic<unsigned int> m_hash = 0;
    mutable Lockable* m_sysData = nullptr;
};

}
