/*
 * Describes an Interface as text and finds the class behind its number. Both rest on a table made
 * from Interfaces.inc, the list that also defines the FI_ constants, so a new entry there is
 * enough to give a number its name and header. findInterface() searches the table by halves, which
 * needs ascending ids.
 */
#include "rq_core/component/Interface.h"

#include "rq_core/util/EnumText.h"

#include <algorithm>

namespace qel {

namespace {

struct NamedInterface {
    unsigned int id;
    char const* name;
    char const* header;
};

constexpr NamedInterface INTERFACES[] = {
#define NAME(id, name, header) {id, #name, header},
#include "rq_core/component/names/Interfaces.inc"
};
// With less_equal, equal neighbours count as unsorted, too: ids 5, 5 stop the build just as 6, 5
// do. So each id has at most one entry.
static_assert(std::ranges::is_sorted(INTERFACES, std::ranges::less_equal(), &NamedInterface::id));

/// Null when the id has no name.
NamedInterface const* findInterface(unsigned int formatId)
{
    // lower_bound() gives the first entry that isn't below formatId, which may be a different one:
    // with ids 10 and 20, a search for 15 ends at 20. Hence the second comparison.
    auto const* const found = std::ranges::lower_bound(INTERFACES, formatId, {}, &NamedInterface::id);
    return found != std::end(INTERFACES) && found->id == formatId ? found : nullptr;
}

}

Interface::~Interface() = default;

String const& Interface::toString(bool verbose) const
{
    String& text = getToStringBuf();
    text << m_port;
    text.append(" - ") << m_protocol;
    formatIdToString(text.append(" - "), m_formatId);
    if (verbose)
        text.append(m_isRequired ? " (required)" : " (optional)");
    return text;
}

char const* Interface::interfaceClassName() const
{
    switch (m_protocol) {
    case UQPROTOCOL_STREAMINPUT:
    case UQPROTOCOL_STREAMOUTPUT:
        return "HIOFILE";
    case UQPROTOCOL_CHUNKER:
        return "HCHUNKER";
    case UQPROTOCOL_CHUNKERSO:
        return "HPROC";
    case UQPROTOCOL_XTREEPRODUCER:
    case UQPROTOCOL_XTREECONSUMER:
        return "HXDOCUMENT";
    // Only here does the number decide; for the protocols above, the handle type follows from the
    // protocol alone.
    case UQPROTOCOL_IFACE: {
        NamedInterface const* const found = findInterface(m_formatId);
        return found ? found->header : nullptr;
    }
    default:
        return nullptr;
    }
}

char const* Interface::formatIdToString(unsigned int formatId)
{
    NamedInterface const* const found = findInterface(formatId);
    return found ? found->name : nullptr;
}

String& Interface::formatIdToString(String& out, unsigned int formatId)
{
    if (char const* const name = formatIdToString(formatId))
        return out.append(name);
    return out.append("Unknown FI (").appendInteger(formatId).append(")");
}

}
