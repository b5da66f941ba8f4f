#pragma once

#include "rq_core/style/Style.h"
#include "rq_core/util/SettableValue.h"

#include <memory>
#include <utility>

namespace qel {

// How a BasicStyle keeps its own values. The getters of styles return numbers, flags or pointers to objects. For each of the three there is
// an OwnValue, with the functions of a SettableValue.

/// A number, not set while it is 0.
template<typename T>
class OwnValue {
public:
    bool isSet() const { return m_value != T{}; }
    T value() const { return m_value; }
    void set(T value) { m_value = value; }
    void clear() { m_value = {}; }

private:
    T m_value{};
};

/// A flag, true or false or not set.
template<>
class OwnValue<bool> : public SettableValue<bool> { };

/// A copy of an object, null while it is not set.
template<typename T>
class OwnValue<T const*> {
public:
    bool isSet() const { return m_value != nullptr; }
    T const* value() const { return m_value.get(); }
    void set(T const* value)
    {
        if (!value)
            clear();
        else if (!m_value)
            m_value = std::make_unique<T>(*value);
        else if (m_value.get() != value)
            *m_value = *value;
    }
    void clear() { m_value.reset(); }

protected:
    std::unique_ptr<T> m_value;
};

/// One attribute of a style: its own value, if it has one, and the getters that read the attribute of other styles. `IS_SET` tells whether
/// a value is in force.
template<auto GET, auto IS_INHERITED, auto IS_SET = GET>
class StyleAttribute : public OwnValue<decltype((std::declval<Style const&>().*GET)())> {
public:
    using Value = decltype((std::declval<Style const&>().*GET)());

    Value inForce(StyledObject const* parent) const { return this->isSet() || !parent ? this->value() : (parent->style()->*GET)(); }
    bool isInForce(StyledObject const* parent) const { return this->isSet() || (parent && isSetIn(*parent->style())); }

    /// The style's own object, to change. If there is none yet, it is made as a copy of the one in force.
    auto& edit(StyledObject const* parent)
    {
        if (!this->isSet())
            this->set(inForce(parent));
        if (!this->isSet())
            this->m_value = std::make_unique<typename decltype(this->m_value)::element_type>();
        return *this->m_value;
    }

    template<typename Part>
    static bool isSetIn(Part const& style)
    {
        return static_cast<bool>((style.*IS_SET)());
    }
    /// Takes over the value of `source`, if it has one itself or, with `withInherited`, inherits one.
    template<typename Part>
    void copy(Part const& source, bool withInherited)
    {
        if (isSetIn(source) && (withInherited || !(source.*IS_INHERITED)()))
            this->set((source.*GET)());
    }
};

}
