/*
 * Collects a start tag's attributes as rows of text positions; mapPrefixIds() turns their prefixes
 * into uri ids afterwards, when the mapper knows the tag's declarations.
 */
#include "rq_core/io/xml/XmlAttributesBuf.h"

#include "rq_core/io/xml/XmlPrefixMapper.h"

#include <algorithm>

namespace qel {

namespace {

constexpr int FIRST_CAPACITY = 32;

}

int XmlAttributesBuf::allocAttribute()
{
    if (m_count == m_capacity) {
        int const capacity = m_capacity == 0 ? FIRST_CAPACITY : m_capacity * 2;
        std::unique_ptr<Row[]> rows(new Row[static_cast<std::size_t>(capacity)]);
        // Rows from m_count on are not set yet, so just the used ones are copied. The capacity
        // goes 32, 64, 128.
        std::copy_n(m_rows.get(), m_count, rows.get());
        m_rows = std::move(rows);
        m_capacity = capacity;
    }
    m_rows[m_count].uriId = XmlPrefixMapper::UNKNOWN;
    return m_count++;
}

void XmlAttributesBuf::addAttribute(int prefix, int name, int value)
{
    // allocAttribute() runs before the row is looked up, so this writes into the grown array.
    m_rows[allocAttribute()] = {XmlPrefixMapper::NO_NAMESPACE, prefix, name, value};
}

void XmlAttributesBuf::setAttribute(int prefix, int name, int value)
{
    int const i = findAttribute(textAt(prefix), textAt(name));
    if (i < 0)
        addAttribute(prefix, name, value);
    else
        m_rows[i].value = value;
}

void XmlAttributesBuf::mapPrefixIds(XmlPrefixMapper& mapper)
{
    for (int i = 0; i < m_count; ++i)
        m_rows[i].uriId = m_rows[i].prefix == NO_POSITION ? XmlPrefixMapper::NO_PREFIX : mapper.resolvePrefix(textAt(m_rows[i].prefix));
}

}
