/*
 * Keeps attributes in a pool whose first m_count entries are the list; the others are spares,
 * which allocAttribute() empties and uses again after clear() or remove().
 */
#include "rq_core/io/xml/XmlAttributesImpl.h"

#include "rq_core/io/xml/XmlPrefixMapper.h"

namespace qel {

XmlAttributesImpl& XmlAttributesImpl::operator=(XmlAttributes& source)
{
    if (&source != this) {
        clear();
        copyFrom(source);
    }
    return *this;
}

int XmlAttributesImpl::allocAttribute()
{
    if (m_count == m_pool.size())
        addOwned(m_pool, std::make_unique<XMLATTRIBUTEtag>());
    XMLATTRIBUTEtag& attribute = *m_pool.get(m_count);
    attribute.uriId = XmlPrefixMapper::UNKNOWN;
    attribute.name.setLength(0);
    attribute.value.setLength(0);
    attribute.hasNoValue = false;
    return m_count++;
}

void XmlAttributesImpl::copyFrom(XmlAttributes& source)
{
    // An empty list takes the attributes without a search, so duplicates in the source are kept;
    // otherwise a later one replaces the earlier.
    bool const wasEmpty = m_count == 0;
    int const count = source.attributeCount();
    for (int i = 0; i < count; ++i) {
        unsigned int const uriId = source.uriId(i);
        unsigned short const* const name = source.name(i);
        unsigned short const* const value = source.value(i);
        if (wasEmpty)
            value ? addAttribute(uriId, name, value) : addAttribute(uriId, name);
        else
            value ? setAttribute(uriId, name, value) : setAttribute(uriId, name);
    }
}

unsigned int XmlAttributesImpl::checked(unsigned int uriId)
{
    if (uriId == XmlPrefixMapper::UNKNOWN)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid default uri id in XmlAttributesImpl");
    return uriId;
}

void XmlAttributesImpl::remove(int i)
{
    if (i < 0)
        return;
    // The entry goes back into the pool as a spare instead of being freed; the lower m_count takes
    // it out of the list.
    m_pool.add(m_pool.remove(i));
    --m_count;
}

}
