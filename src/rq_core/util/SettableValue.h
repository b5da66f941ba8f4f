#pragma once

#include <utility>

namespace qel {

/// A value that may not have been given.
template<typename T>
class SettableValue {
public:
    SettableValue() = default;
    /// Not set; value() gives `preset` until it is.
    explicit SettableValue(T preset)
        : m_value(std::move(preset))
    {
    }
    virtual ~SettableValue() = default;

    /// Ask isSet() first.
    T const& value() const { return m_value; }
    bool isSet() const { return m_isSet; }
    void set(T value)
    {
        m_value = std::move(value);
        m_isSet = true;
    }
    /// The value itself stays.
    void clear() { m_isSet = false; }

private:
    T m_value{};
    bool m_isSet = false;
};

}
