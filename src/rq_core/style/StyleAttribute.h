#pragma once

#include "rq_core/style/Style.h"
#include "rq_core/util/SettableValue.h"

#include <memory>
#include <utility>

namespace qel {

// How a BasicStyle keeps what it has itself. There are three kinds of values, by what the getters of styles give; all can do what a
// SettableValue can.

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
class OwnValue<bool> : public SettableValue<bool> {
};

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

/// One attribute: the style's own value, if it has any, and the operations that read the attribute from other styles. What `IS_SET` gives
/// tells whether there is a value in force.
template<auto GET, auto IS_INHERITED, auto IS_SET = GET>
class StyleAttribute : public OwnValue<decltype((std::declval<Style const&>().*GET)())> {
public:
    using Value = decltype((std::declval<Style const&>().*GET)());

    Value inForce(StyledObject const* parent) const { return this->isSet() || !parent ? this->value() : (parent->style()->*GET)(); }
    bool isInForce(StyledObject const* parent) const { return this->isSet() || (parent && isSetIn(*parent->style())); }

    /// The own object. It begins as a copy of the one in force.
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
    /// Takes over what `source` has itself, or what is in force there, if there is anything.
    template<typename Part>
    void copy(Part const& source, bool withInherited)
    {
        if (isSetIn(source) && (withInherited || !(source.*IS_INHERITED)()))
            this->set((source.*GET)());
    }
};

}
