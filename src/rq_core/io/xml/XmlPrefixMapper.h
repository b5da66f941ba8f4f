#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

#include <string_view>
#include <unordered_map>

namespace qel {

/// A namespace prefix in force; an empty one stands for the default namespace.
struct PREFIXMAPPINGtag {
    /// How many contexts were open when the mapping started.
    unsigned int contextDepth;
    unsigned int uriId;
    WString prefix;
    /// The mapping of the same prefix that this one hides, or null.
    PREFIXMAPPINGtag* hidden;
    // The mapper's view has these.
    bool isInForce;
    PREFIXMAPPINGtag* older; ///< the next one in force that has the same URI, or null
    PREFIXMAPPINGtag* newer;
};

/// The namespaces of a document. Each URI gets a small number, its uri id, by which the XML classes name it and which holds for the
/// mapper's life; prefixes stand for URIs within the context, usually an element, in which they were started.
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
    /// Where names without a prefix belong.
    unsigned int defaultUriId() const;
    /// Null when no mapping has that id.
    unsigned short const* prefixFromUriId(unsigned int uriId) const;
    WString const& prefixStringFromUriId(unsigned int uriId) const;

    /// The mappings in force, oldest first; their context depths never fall.
    ArrayList<PREFIXMAPPINGtag*> const& mappings() const { return m_mappings; }
    unsigned int contextDepth() const { return m_contextDepth; }

    // A view of the mappings for a writer, who comes behind: those of the next element may have started already.

    /// Limits the view to the contexts up to that depth. Returns how many mappings it has, the oldest ones.
    int viewUpTo(unsigned int contextDepth);
    /// The newest mapping of the id whose prefix no newer one has taken, as far as the view goes; null when there is none.
    PREFIXMAPPINGtag const* inForce(unsigned int uriId) const;

private:
    void enterForce(PREFIXMAPPINGtag& mapping);
    void leaveForce(PREFIXMAPPINGtag& mapping);

    OwningList<WString> m_uris;
    OwningList<PREFIXMAPPINGtag> m_mappings;
    unsigned int m_contextDepth = 0;
    // By the bytes of the URIs and prefixes above: documents may have any number of them.
    std::unordered_map<std::string_view, unsigned int> m_uriIds;
    std::unordered_map<std::string_view, PREFIXMAPPINGtag*> m_newestOfPrefix;
    int m_viewSize = 0;
    /// By uri id.
    ArrayList<PREFIXMAPPINGtag*> m_inForce;
};

}
