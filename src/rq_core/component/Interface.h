#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/Object.h"

namespace qel {

/// Declares an interface that a component offers or needs: on which side (UQComponentPorttag), how the components talk, and the number of
/// the class (see InterfaceNames.h). Two components are connected when protocol and number are the same and their ports face each other:
/// SOURCE and SINK. All other ports are the same on both sides. equals() plays no part.
class Interface : public Object2 {
public:
    Interface() = default;
    Interface(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, bool isRequired)
        : m_port(port)
        , m_protocol(protocol)
        , m_formatId(formatId)
        , m_isRequired(isRequired)
    {
    }
    Interface(Interface const& other)
        : Interface(other.m_port, other.m_protocol, other.m_formatId, other.m_isRequired)
    {
    }
    Interface& operator=(Interface const&) = default;
    ~Interface() override;

    UQComponentPorttag port() const { return m_port; }
    UQProtocoltag protocol() const { return m_protocol; }
    unsigned int formatId() const { return m_formatId; }
    /// For an interface that a component needs: whether the component can't work without it.
    bool isRequired() const { return m_isRequired; }
    bool matches(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) const
    {
        return m_port == port && m_protocol == protocol && m_formatId == formatId;
    }

    /// 'source - iface - FI_UQDOCUMENT (required)'. The text is kept in the object, so copy an Interface that threads share.
    String const& toString() const override { return toString(true); }
    String const& toString(bool verbose) const;
    /// The header of the class, or with other protocols the type of handle that is passed. Null when there is neither.
    char const* interfaceClassName() const;

    /// Null for an id without a name.
    static char const* formatIdToString(unsigned int formatId);
    /// Appends the name, or 'Unknown FI (1999)'.
    static String& formatIdToString(String& out, unsigned int formatId);

private:
    UQComponentPorttag m_port{};
    UQProtocoltag m_protocol{0xF000};
    unsigned int m_formatId = 1999;
    bool m_isRequired = false;
};

}
