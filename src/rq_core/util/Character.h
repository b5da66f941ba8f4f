#pragma once

#include "rq_core/util/Object.h"

namespace qel {

/// A UTF-16 unit as an object; its value never changes.
class Character : public Object2 {
public:
    Character(unsigned short value)
        : m_value(value)
    {
    }

    int hashCode() const override { return m_value; }
    bool equals(Object const& other) const override;
    /// The unit's low byte; no text when that is 0.
    String const& toString() const override;

private:
    unsigned short const m_value;
};

}
