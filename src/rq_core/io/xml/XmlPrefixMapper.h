#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

#include <map>
#include <string_view>

namespace qel {

struct PREFIXMAPPINGtag;

/// The namespaces of a document. Each URI gets a number, its uri id, which the XML classes take in its place and which is good as long as
/// the mapper. A prefix stands for a URI within the context in which it was started, usually an element.
///
///     unsigned int const svg = mapper.startPrefixMapping("svg", "http://www.w3.org/2000/svg");
///
/// One thread at a time.
class XmlPrefixMapper {
public:
    // Uri ids that stand for no URI.
    static constexpr unsigned int NO_NAMESPACE = 0xFFFF0000;
    /// An attribute without prefix: the default namespace is not for attributes.
    static constexpr unsigned int NO_PREFIX = 0xFFFF0001;
    static constexpr unsigned int UNKNOWN = 0xFFFFFFFF;

    XmlPrefixMapper() = default;
    XmlPrefixMapper(XmlPrefixMapper const&) = delete;
    XmlPrefixMapper& operator=(XmlPrefixMapper const&) = delete;
    virtual ~XmlPrefixMapper();

    /// The URI's id, a new one if it has none yet.
    unsigned int registerUri(unsigned short const* uri);
    unsigned int registerUri(char const* uri) { return registerUri(WString(uri).value()); }
    unsigned int uriIdFromUri(unsigned short const* uri) const;
    unsigned int uriIdFromUri(char const* uri) const { return uriIdFromUri(WString(uri).value()); }
    /// Null when the id stands for no URI.
    unsigned short const* uriFromUriId(unsigned int uriId) const;
    WString const& uriStringFromUriId(unsigned int uriId) const;
    /// Whether the id stands for the namespace that every document calls "xml" without declaring it.
    bool isXmlUri(unsigned int uriId) const;

    /// Registers the URI and returns its id. The newest mapping of a prefix hides the older ones.
    unsigned int startPrefixMapping(unsigned short const* prefix, unsigned short const* uri);
    unsigned int startPrefixMapping(char const* prefix, char const* uri)
    {
        return startPrefixMapping(WString(prefix).value(), WString(uri).value());
    }
    void pushPrefixContext() { ++m_contextDepth; }
    /// Ends the mappings that were started since the matching push.
    void popPrefixContext();

    unsigned int uriIdFromPrefix(unsigned short const* prefix) const;
    /// uriIdFromPrefix() for the names of a document, where "xml" needs no mapping.
    unsigned int resolvePrefix(unsigned short const* prefix);
    /// Where names without a prefix belong. Without a default namespace that is NO_NAMESPACE, but within xmlns="" the id of an empty URI.
    unsigned int defaultUriId() const;
    /// Null when no mapping has that id.
    unsigned short const* prefixFromUriId(unsigned int uriId) const;
    WString const& prefixStringFromUriId(unsigned int uriId) const;

    /// The mappings in force, oldest first; their context depths never fall.
    ArrayList<PREFIXMAPPINGtag*> const& mappings() const { return m_mappings; }
    unsigned int contextDepth() const { return m_contextDepth; }

    // For XmlOutputStream: when it writes a tag, the mappings of the next element may have started already.

    /// Leaves deeper contexts out of what inForce() sees. Returns the number of mappings that remain; they are the oldest ones.
    int viewUpTo(unsigned int contextDepth);
    /// The newest mapping of the id whose prefix has not been mapped again since, or null.
    PREFIXMAPPINGtag const* inForce(unsigned int uriId) const;

private:
    void enterForce(PREFIXMAPPINGtag& mapping);
    void leaveForce(PREFIXMAPPINGtag& mapping);

    OwningList<WString> m_uris;
    OwningList<PREFIXMAPPINGtag> m_mappings;
    unsigned int m_contextDepth = 0;
    // By the bytes of the URIs and prefixes above. Documents may have any number of them, and in a hash table they could share a hash.
    std::map<std::string_view, unsigned int> m_uriIds;
    std::map<std::string_view, PREFIXMAPPINGtag*> m_newestOfPrefix;
    int m_viewSize = 0;
    /// The newest mapping in force for each uri id.
    ArrayList<PREFIXMAPPINGtag*> m_inForce;
};

/// One prefix and the namespace that it stands for; an empty one stands for the default namespace.
struct PREFIXMAPPINGtag {
    /// How many contexts were open when the mapping started.
    unsigned int contextDepth;
    unsigned int uriId;
    WString prefix;
    /// The mapping of the same prefix that this one hides, or null.
    PREFIXMAPPINGtag* hidden;
    // Set by XmlPrefixMapper::viewUpTo().
    bool isInForce;
    // The nearest mappings in force with the same URI, or null.
    PREFIXMAPPINGtag* older;
    PREFIXMAPPINGtag* newer;
};

}
