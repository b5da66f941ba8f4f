#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/WString.h"

namespace qel {

/// Declares a parameter that a component reads: its number (see ParameterNames.h), the type of its value and a name for people. Parameters
/// with the same number are the same; equals() plays no part.
class Parameter : public Object2 {
public:
    Parameter() = default;
    Parameter(unsigned int id, UQOptionTypetag type, bool isRequired, char const* name);
    Parameter(unsigned int id, UQOptionTypetag type, bool isRequired, unsigned short const* name);
    Parameter(Parameter const& other);
    Parameter& operator=(Parameter const&) = default;
    ~Parameter() override;

    unsigned int id() const { return m_id; }
    UQOptionTypetag type() const { return m_type; }
    /// Whether the component can't work without a value.
    bool isRequired() const { return m_isRequired; }
    WString const& name() const { return m_name; }

    /// 'integer VMROPT_GRAPHIC_WIDTH (required)'. The text is kept in the object, so copy a Parameter that threads share.
    String const& toString() const override;

    /// "(Unrecognized Parameter)" for a number without a name.
    static char const* paramIdToString(unsigned int id);

private:
    unsigned int m_id = 0;
    UQOptionTypetag m_type{};
    bool m_isRequired = false;
    WString m_name;
};

}
