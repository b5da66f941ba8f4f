/*
 * Holds the declaration of a parameter and turns its number into a name for toString(). The names
 * come from Parameters.inc, which also defines the constants, and are found by binary search.
 */
#include "rq_core/component/Parameter.h"

#include "rq_core/util/EnumText.h"

#include <algorithm>

namespace qel {

namespace {

struct NamedParameter {
    unsigned int id;
    char const* name;
};

constexpr NamedParameter PARAMETERS[] = {
#define NAME(id, name) {id, #name},
#include "rq_core/component/names/Parameters.inc"
};
// Strictly ascending, so a number that is listed twice doesn't compile.
static_assert(std::ranges::is_sorted(PARAMETERS, std::ranges::less_equal(), &NamedParameter::id));

}

Parameter::Parameter(unsigned int id, UQOptionTypetag type, bool isRequired, char const* name)
    : m_id(id)
    , m_type(type)
    , m_isRequired(isRequired)
    , m_name(name)
{
}

Parameter::Parameter(unsigned int id, UQOptionTypetag type, bool isRequired, unsigned short const* name)
    : m_id(id)
    , m_type(type)
    , m_isRequired(isRequired)
    , m_name(name)
{
}

Parameter::Parameter(Parameter const&) = default;
Parameter::~Parameter() = default;

String const& Parameter::toString() const
{
    String& text = getToStringBuf();
    text << m_type;
    // paramIdToString() returns a text even for an unknown number, so its result can be appended
    // without a null check.
    return text.append(" ").append(paramIdToString(m_id)).append(m_isRequired ? " (required)" : " (optional)");
}

char const* Parameter::paramIdToString(unsigned int id)
{
    auto const* const found = std::ranges::lower_bound(PARAMETERS, id, {}, &NamedParameter::id);
    return found != std::end(PARAMETERS) && found->id == id ? found->name : "(Unrecognized Parameter)";
}

}
