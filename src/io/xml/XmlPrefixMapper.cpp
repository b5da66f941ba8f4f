/*
 * Resolves XML prefixes to namespace URIs and back. Each distinct URI is stored once and its index
 * is its id, so ids can be compared instead of texts. Mappings form a stack: new ones go to the
 * end with the current context depth, popping a context takes its own off again, and searches run
 * from the end, so that inner declarations hide outer ones. URIs stay when a context ends, which
 * keeps their ids valid.
 */
#include "io/xml/XmlPrefixMapper.h"

#include <algorithm>

namespace qel {

namespace {

using Text = AbstractString<unsigned short>;

WString const& xmlUri()
{
    // Never deleted, so it can still be used while other static objects are being destroyed.
    static WString const& uri = *new WString("http://www.w3.org/XML/1998/namespace");
    return uri;
}

/// The newest mapping that fits, or null.
template<typename Fits>
PREFIXMAPPINGtag const* newest(ArrayList<PREFIXMAPPINGtag*> const& mappings, Fits fits)
{
    for (auto const* mapping = mappings.end(); mapping != mappings.begin();) {
        if (fits(**--mapping))
            return *mapping;
    }
    return nullptr;
}

PREFIXMAPPINGtag const* newestOfUri(ArrayList<PREFIXMAPPINGtag*> const& mappings, unsigned int uriId)
{
    return newest(mappings, [=](PREFIXMAPPINGtag const& mapping) { return mapping.uriId == uriId; });
}

}

XmlPrefixMapper::~XmlPrefixMapper()
{
    deleteArrayListContents(m_mappings);
    deleteArrayListContents(m_uris);
}

unsigned int XmlPrefixMapper::registerUri(unsigned short const* uri)
{
    // Null gets the id of EMPTY_STRING_BUF here, whereas uriIdFromUri() answers UNKNOWN for it.
    if (!uri)
        uri = &Text::EMPTY_STRING_BUF;
    unsigned int const known = uriIdFromUri(uri);
    if (known != UNKNOWN)
        return known;
    addOwned(m_uris, std::make_unique<WString>(uri));
    return static_cast<unsigned int>(m_uris.size() - 1);
}

unsigned int XmlPrefixMapper::uriIdFromUri(unsigned short const* uri) const
{
    if (!uri)
        return UNKNOWN;
    Text const text(uri, -1);
    auto const* const place = std::find_if(m_uris.begin(), m_uris.end(), [&](WString const* known) { return known->equals(text); });
    return place == m_uris.end() ? UNKNOWN : static_cast<unsigned int>(place - m_uris.begin());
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
    // Compares the text, as this URI has no fixed id: it gets the next free one when it is first
    // registered.
    return uriStringFromUriId(uriId).equals(xmlUri());
}

unsigned int XmlPrefixMapper::startPrefixMapping(unsigned short const* prefix, unsigned short const* uri)
{
    unsigned int const uriId = registerUri(uri);
    addOwned(m_mappings, std::make_unique<PREFIXMAPPINGtag>(m_contextDepth, uriId, prefix));
    return uriId;
}

void XmlPrefixMapper::popPrefixContext()
{
    if (m_contextDepth == 0)
        return;
    --m_contextDepth;
    // Depths never fall towards the end of the list, so the loop may stop at the first mapping
    // that stays. Going from depth 2 to 1 deletes those of depth 2 and keeps those of 0 and 1.
    while (m_mappings.size() > 0 && m_mappings.last()->contextDepth > m_contextDepth)
        delete m_mappings.remove(m_mappings.size() - 1);
}

unsigned int XmlPrefixMapper::uriIdFromPrefix(unsigned short const* prefix) const
{
    if (!prefix)
        return UNKNOWN;
    Text const text(prefix, -1);
    auto const* const mapping = newest(m_mappings, [&](PREFIXMAPPINGtag const& other) { return other.prefix.equals(text); });
    return mapping ? mapping->uriId : UNKNOWN;
}

unsigned int XmlPrefixMapper::resolvePrefix(unsigned short const* prefix)
{
    unsigned int const uriId = uriIdFromPrefix(prefix);
    // The prefix xml is bound without a declaration. Its URI is registered only when somebody
    // asks, and a mapping made for xml goes first.
    return uriId == UNKNOWN && prefix && WString::swstrcmp("xml", prefix) == 0 ? registerUri(xmlUri().value()) : uriId;
}

unsigned int XmlPrefixMapper::defaultUriId() const
{
    auto const* const mapping = newest(m_mappings, [](PREFIXMAPPINGtag const& other) { return other.prefix.length() == 0; });
    return mapping ? mapping->uriId : NO_NAMESPACE;
}

unsigned short const* XmlPrefixMapper::prefixFromUriId(unsigned int uriId) const
{
    auto const* const mapping = newestOfUri(m_mappings, uriId);
    // The text belongs to the mapping, so it must not be used after the context of that mapping is
    // popped.
    return mapping ? mapping->prefix.value() : nullptr;
}

WString const& XmlPrefixMapper::prefixStringFromUriId(unsigned int uriId) const
{
    auto const* const mapping = newestOfUri(m_mappings, uriId);
    return mapping ? mapping->prefix : WString::EMPTY_STRING();
}

}
