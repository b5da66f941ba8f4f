#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/WString.h"

namespace qel {

/// A parameter that a component reads: its number (see ParameterNames.h), the type of its value and the name by which people know it.
/// Parameters are matched by their numbers, not by equals().
class Parameter : public Object2 {
public:
    Parameter() = default;
    // Null is the empty name.
    Parameter(unsigned int id, UQOptionTypetag type, bool isRequired, char const* name);
    Parameter(unsigned int id, UQOptionTypetag type, bool isRequired, unsigned short const* name);
    Parameter(Parameter const& other);
    Parameter& operator=(Parameter const&) = default;
    ~Parameter() override;

    unsigned int id() const { return m_id; }
    UQOptionTypetag type() const { return m_type; }
    /// The component can't work without a value.
    bool isRequired() const { return m_isRequired; }
    WString const& name() const { return m_name; }

    /// 'integer VMROPT_GRAPHIC_WIDTH (required)'. Writes into the object: not for descriptions that threads share.
    String const& toString() const override;

    /// Never null.
    static char const* paramIdToString(unsigned int id);

private:
    unsigned int m_id = 0;
    UQOptionTypetag m_type{};
    bool m_isRequired = false;
    WString m_name;
};

}
