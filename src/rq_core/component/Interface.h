#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/Object.h"

namespace qel {

/// One end of a connection between components: what kind of end it is, how it talks, and the number of its class (see InterfaceNames.h).
/// Interfaces are matched by these three, not by equals(). What the components pass each other is a bare pointer to exactly that class:
/// see ComponentImpl::publishInterface().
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
    /// Of a reference: the component can't work without it.
    bool isRequired() const { return m_isRequired; }
    bool matches(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) const
    {
        return m_port == port && m_protocol == protocol && m_formatId == formatId;
    }

    /// 'source - iface - FI_UQDOCUMENT (required)'. Writes into the object: not for descriptions that threads share.
    String const& toString() const override { return toString(true); }
    String const& toString(bool verbose) const;
    /// The header that declares the class, or the type of handle that the protocol passes; null when there is none.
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
