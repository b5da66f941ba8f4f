#pragma once

#include "rq_core/iface/UQCSS.h"
#include "rq_core/util/WString.h"

namespace qel {

/// An address such as `ftp://server:8080/docs/index.html?lang=en#top`, whole and in parts. It can be the value of a property in a style
/// sheet, where it is written as `url(...)`. Line ends and tabs are dropped, as browsers do. One thread at a time, even for const calls.
class URL : public Object, public UQCSS::PropertyValue {
public:
    /// A null protocol is "http", a null host this machine, port 0 none. Nothing is encoded: pass each name in the path through
    /// encodeURIComponent() first, or a "?" in it begins the query.
    URL(unsigned short const* protocol, unsigned short const* host, int port, unsigned short const* path)
    {
        set(protocol, host, port, nullptr, nullptr, path, nullptr, nullptr);
    }
    URL(WString const& protocol, WString const& host, int port, WString const& path)
        : URL(protocol.value(), host.value(), port, path.value())
    {
    }
    URL(unsigned short const* protocol, unsigned short const* host, unsigned short const* path)
        : URL(protocol, host, 0, path)
    {
    }
    URL(WString const& protocol, WString const& host, WString const& path)
        : URL(protocol, host, 0, path)
    {
    }
    /// Text without "://" throws.
    URL(WString const& spec) { set(spec); }
    URL(unsigned short const* spec)
        : URL(WString(spec))
    {
    }
    /// The text is appended to the other address as it is: "../a" is not resolved.
    URL(URL const& context, WString const& spec)
        : URL(WString(context.m_spec).append(spec))
    {
    }
    URL(URL const& context, unsigned short const* spec)
        : URL(context, WString(spec))
    {
    }

    int hashCode() const override { return m_spec.hashCode(); }
    bool equals(Object const& other) const override;
    /// In Latin-1: other characters become "?", and the address leads elsewhere. For them pass spec() to appendDecoded() in
    /// outgoing_text.h.
    String const& toString() const override { return m_spec.toString(); }
    /// `url(...)` in UTF-8. Brackets, quotes and the like are escaped, so that no address can end the value.
    String const& toCSSString() const override;

    bool equals(URL const& other) const { return m_spec.equals(other.m_spec); }

    void set(WString const& spec);
    /// `fourth` and `fifth` have no effect.
    void set(unsigned short const* protocol, unsigned short const* host, int port, unsigned short const* fourth,
        unsigned short const* fifth, unsigned short const* path, unsigned short const* query, unsigned short const* ref);

    /// The whole address.
    WString const& spec() const { return m_spec; }
    WString const& protocol() const { return m_protocol; }
    /// Without the port, but with a user name that stands before it.
    WString const& host() const { return m_host; }
    /// 0 when the address names none.
    int port() const { return m_port; }
    /// With "/" for every backslash. If the address was given as a whole, the path has no "/" at its beginning: "docs/index.html".
    WString const& path() const { return m_path; }
    /// What follows the path's last "/".
    WString const& fileName() const { return m_fileName; }
    WString const& query() const { return m_query; }
    WString const& ref() const { return m_ref; }

    /// 80 for "http", else 0.
    static int getDefaultPort(WString const& protocol);
    /// Replaces `out` with the text. ASCII letters, digits and -_.!~*() stay, the others become their bytes in UTF-8: "ü" is "%C3%BC", also
    /// in the name of a file.
    static WString& encodeURIComponent(unsigned short const* text, WString& out);
    /// As encodeURIComponent(), but -./=?_~ stay. In spite of its name it isn't for whole addresses: ":" becomes "%3A".
    static WString& encodeURI(unsigned short const* text, WString& out);
    /// Changes any text into the name of an anchor: ASCII letters, digits, "-" and "." stay, and "_" stands for all that lies between them,
    /// "b" for what lies before them. So all Greek or Chinese titles become "b": add a number to tell them apart.
    static WString& makeLegalBookmarkName(WString& name);

private:
    URL() = default;

    WString m_protocol;
    WString m_host;
    int m_port = 0;
    WString m_fourth;
    WString m_fifth;
    WString m_path;
    WString m_fileName;
    WString m_query;
    WString m_ref;
    WString m_spec;
    mutable String m_css;
};

}
