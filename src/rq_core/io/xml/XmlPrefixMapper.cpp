/*
 * Numbers the URIs of a document and keeps its prefix mappings as a stack, ordered by context. A
 * uri id is an index into m_uris, which only grows. A started mapping goes on top of m_mappings
 * and becomes the newest of its prefix; popPrefixContext() takes off those of the ended context
 * and brings back what they hid. Apart from that, viewUpTo() links the mappings in force that
 * share a URI. Those links change only in viewUpTo(), so inForce() doesn't see a new mapping
 * before the next such call.
 */
#include "rq_core/io/xml/XmlPrefixMapper.h"

#include <memory>
#include <utility>

namespace qel {

namespace {

using Text = AbstractString<unsigned short>;

WString const& xmlUri()
{
    // Never deleted, so it can still be used while static objects are destroyed at exit.
    static WString const& uri = *new WString("http://www.w3.org/XML/1998/namespace");
    return uri;
}

// A view, not a copy, so the text must outlive it wherever it serves as a key.
std::string_view bytesOf(Text const& text)
{
    return {reinterpret_cast<char const*>(text.value()), static_cast<std::size_t>(text.length()) * sizeof(unsigned short)};
}

/// The value for the text, or `missing`.
template<typename Value>
Value find(std::map<std::string_view, Value> const& values, unsigned short const* text, Value missing)
{
    auto const entry = values.find(bytesOf(Text(text, -1)));
    return entry == values.end() ? missing : entry->second;
}

/// The newest mapping of the id, or null.
PREFIXMAPPINGtag const* newestOfUri(ArrayList<PREFIXMAPPINGtag*> const& mappings, unsigned int uriId)
{
    // Hidden mappings count too, unlike in inForce().
    for (auto const* mapping = mappings.end(); mapping != mappings.begin();) {
        if ((*--mapping)->uriId == uriId)
            return *mapping;
    }
    return nullptr;
}

}

XmlPrefixMapper::~XmlPrefixMapper() = default;

unsigned int XmlPrefixMapper::registerUri(unsigned short const* uri)
{
    if (!uri)
        uri = &Text::EMPTY_STRING_BUF;
    unsigned int const known = uriIdFromUri(uri);
    if (known != UNKNOWN)
        return known;
    // Comes first, so that m_inForce is never shorter than m_uris, whose size inForce() checks.
    m_inForce.add(nullptr);
    addOwned(m_uris, std::make_unique<WString>(uri));
    unsigned int const uriId = static_cast<unsigned int>(m_uris.size() - 1);
    m_uriIds.emplace(bytesOf(*m_uris.last()), uriId);
    return uriId;
}

unsigned int XmlPrefixMapper::uriIdFromUri(unsigned short const* uri) const
{
    return uri ? find(m_uriIds, uri, UNKNOWN) : UNKNOWN;
}

unsigned short const* XmlPrefixMapper::uriFromUriId(unsigned int uriId) const
{
    return uriId < static_cast<unsigned int>(m_uris.size()) ? m_uris.begin()[uriId]->value() : nullptr;
}

WString const& XmlPrefixMapper::uriStringFromUriId(unsigned int uriId) const
{
    return uriId < static_cast<unsigned int>(m_uris.size()) ? *m_uris.begin()[uriId] : WString::EMPTY_STRING();
}

bool XmlPrefixMapper::isXmlUri(unsigned int uriId) const
{
    return uriStringFromUriId(uriId).equals(xmlUri());
}

unsigned int XmlPrefixMapper::startPrefixMapping(unsigned short const* prefix, unsigned short const* uri)
{
    unsigned int const uriId = registerUri(uri);
    addOwned(m_mappings, std::make_unique<PREFIXMAPPINGtag>(m_contextDepth, uriId, prefix));
    PREFIXMAPPINGtag* const mapping = m_mappings.last();
    // A prefix already in the map keeps its key, a view into the text of its oldest mapping. That
    // one is the last of the prefix to end, so the key doesn't outlast its text.
    mapping->hidden = std::exchange(m_newestOfPrefix[bytesOf(mapping->prefix)], mapping);
    return uriId;
}

void XmlPrefixMapper::popPrefixContext()
{
    if (m_contextDepth == 0)
        return;
    --m_contextDepth;
    // Must come before the deletion, since the links may still lead to the mappings that end.
    int const left = viewUpTo(m_contextDepth);
    // Goes from the newest down. If contexts 1 and 2 both map "a", the end of context 2 makes the
    // mapping of context 1 the newest again.
    while (m_mappings.size() > left) {
        std::unique_ptr<PREFIXMAPPINGtag const> const ended(m_mappings.remove(m_mappings.size() - 1));
        if (ended->hidden)
            m_newestOfPrefix[bytesOf(ended->prefix)] = ended->hidden;
        else
            m_newestOfPrefix.erase(bytesOf(ended->prefix));
    }
}

unsigned int XmlPrefixMapper::uriIdFromPrefix(unsigned short const* prefix) const
{
    if (!prefix)
        return UNKNOWN;
    PREFIXMAPPINGtag const* const mapping = find<PREFIXMAPPINGtag*>(m_newestOfPrefix, prefix, nullptr);
    return mapping ? mapping->uriId : UNKNOWN;
}

unsigned int XmlPrefixMapper::resolvePrefix(unsigned short const* prefix)
{
    unsigned int const uriId = uriIdFromPrefix(prefix);
    // A mapping of "xml" in the document comes first; without one, the URI is registered at first
    // use.
    return uriId == UNKNOWN && prefix && WString::swstrcmp("xml", prefix) == 0 ? registerUri(xmlUri().value()) : uriId;
}

unsigned int XmlPrefixMapper::defaultUriId() const
{
    unsigned int const uriId = uriIdFromPrefix(&Text::EMPTY_STRING_BUF);
    return uriId == UNKNOWN ? NO_NAMESPACE : uriId;
}

unsigned short const* XmlPrefixMapper::prefixFromUriId(unsigned int uriId) const
{
    auto const* const mapping = newestOfUri(m_mappings, uriId);
    return mapping ? mapping->prefix.value() : nullptr;
}

WString const& XmlPrefixMapper::prefixStringFromUriId(unsigned int uriId) const
{
    auto const* const mapping = newestOfUri(m_mappings, uriId);
    return mapping ? mapping->prefix : WString::EMPTY_STRING();
}

int XmlPrefixMapper::viewUpTo(unsigned int contextDepth)
{
    PREFIXMAPPINGtag* const* const mappings = m_mappings.begin();
    int size = m_mappings.size();
    while (size > 0 && mappings[size - 1]->contextDepth > contextDepth)
        --size;
    for (; m_viewSize < size; ++m_viewSize) {
        PREFIXMAPPINGtag& mapping = *mappings[m_viewSize];
        // The hidden mapping leaves first. If both have the same URI, `older` would otherwise
        // point to one that is no longer in force.
        if (mapping.hidden)
            leaveForce(*mapping.hidden);
        mapping.older = m_inForce.get(static_cast<int>(mapping.uriId));
        enterForce(mapping);
    }
    // Undoes the loop above step by step in reverse, which the links kept by leaveForce() depend
    // on.
    while (m_viewSize > size) {
        PREFIXMAPPINGtag& mapping = *mappings[--m_viewSize];
        leaveForce(mapping);
        if (mapping.hidden)
            enterForce(*mapping.hidden);
    }
    return size;
}

/// Puts the mapping between its neighbours in the list of its URI. One that comes back still knows them, since mappings come back in the
/// reverse order.
void XmlPrefixMapper::enterForce(PREFIXMAPPINGtag& mapping)
{
    mapping.isInForce = true;
    if (mapping.older)
        mapping.older->newer = &mapping;
    if (mapping.newer)
        mapping.newer->older = &mapping;
    else
        m_inForce.put(static_cast<int>(mapping.uriId), &mapping);
}

// The mapping keeps its own links, from which enterForce() puts it back. If "a" and then "b" stand
// for one URI and "a" leaves, "b" loses its older neighbour, while "a" still has "b" as its newer
// one.
void XmlPrefixMapper::leaveForce(PREFIXMAPPINGtag& mapping)
{
    mapping.isInForce = false;
    if (mapping.older)
        mapping.older->newer = mapping.newer;
    if (mapping.newer)
        mapping.newer->older = mapping.older;
    else
        m_inForce.put(static_cast<int>(mapping.uriId), mapping.older);
}

PREFIXMAPPINGtag const* XmlPrefixMapper::inForce(unsigned int uriId) const
{
    // The check also turns away ids such as NO_NAMESPACE, which are no index.
    return uriId < static_cast<unsigned int>(m_uris.size()) ? m_inForce.get(static_cast<int>(uriId)) : nullptr;
}

}
