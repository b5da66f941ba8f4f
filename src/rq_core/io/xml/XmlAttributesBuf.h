#pragma once

#include "rq_core/io/xml/XmlAttributes.h"
#include "rq_core/io/xml/XmlNames.h"
#include "rq_core/io/xml/XmlParserBuffer.h"
#include "rq_core/util/Utf16Literal.h"

#include <memory>

namespace qel {

class XmlPrefixMapper;

/// The attributes that XmlParser hands to a sink, good during its startElement() only. Nothing is copied: names and values lie in the
/// parser's text, where it has put a zero behind each of them.
class XmlAttributesBuf : public XmlAttributes {
public:
    /// The position of a prefix that is not there.
    static constexpr int NO_POSITION = -1;

    explicit XmlAttributesBuf(XmlParserBuffer& buffer)
        : m_buffer(buffer)
    {
    }
    XmlAttributesBuf(XmlAttributesBuf const&) = delete;
    XmlAttributesBuf& operator=(XmlAttributesBuf const&) = delete;

    int attributeCount() override { return m_count; }
    unsigned int uriId(int i) override { return m_rows[i].uriId; }
    unsigned short const* name(int i) override { return textAt(m_rows[i].name); }
    unsigned short const* value(int i) override { return textAt(m_rows[i].value); }
    unsigned short const* value(unsigned int uriId, char const* name) override { return valueIfAny(findAttribute(uriId, name)); }
    unsigned short const* value(unsigned int uriId, unsigned short const* name) override { return valueIfAny(findAttribute(uriId, name)); }
    using XmlAttributes::value;
    /// Null when the name has none.
    virtual unsigned short const* prefix(int i) { return textAt(m_rows[i].prefix); }
    // These compare the prefix as it is written; null or "" means none.
    virtual unsigned short const* value(char const* prefix, char const* name) { return valueIfAny(findAttribute(prefix, name)); }
    virtual unsigned short const* value(unsigned short const* prefix, unsigned short const* name)
    {
        return valueIfAny(findAttribute(prefix, name));
    }

    void clear() { m_count = 0; }
    /// The index of a new row.
    int allocAttribute();
    void addAttribute(int prefix, int name, int value);
    /// An attribute with the same prefix and name gets the new value; else it is added.
    void setAttribute(int prefix, int name, int value);
    /// Sets the uri ids. The mapper must know the namespace declarations of the tag.
    void mapPrefixIds(XmlPrefixMapper& mapper);

    /// The first attribute with that name, or -1.
    template<typename Char>
    int findAttribute(unsigned int uriId, Char const* name) const;
    template<typename Char>
    int findAttribute(Char const* prefix, Char const* name) const;

    static bool stringsEqual(char const* a, unsigned short const* b) { return isSameXmlName(a, b); }
    static bool stringsEqual(unsigned short const* a, unsigned short const* b) { return isSameXmlName(a, b); }

private:
    struct Row {
        unsigned int uriId;
        // Positions in the document.
        int prefix;
        int name;
        int value;
    };

    unsigned short const* textAt(int position) const { return m_buffer.textAt(position); }
    unsigned short const* valueIfAny(int i) { return i < 0 ? nullptr : value(i); }

    XmlParserBuffer& m_buffer;
    std::unique_ptr<Row[]> m_rows;
    int m_capacity = 0;
    int m_count = 0;
};

template<typename Char>
int XmlAttributesBuf::findAttribute(unsigned int uriId, Char const* name) const
{
    for (int i = 0; i < m_count; ++i) {
        if (m_rows[i].uriId == uriId && isSameXmlName(name, textAt(m_rows[i].name)))
            return i;
    }
    return -1;
}

template<typename Char>
int XmlAttributesBuf::findAttribute(Char const* prefix, Char const* name) const
{
    constexpr Char NO_PREFIX = 0;
    for (int i = 0; i < m_count; ++i) {
        unsigned short const* const rowPrefix = textAt(m_rows[i].prefix);
        if (isSameXmlName(prefix ? prefix : &NO_PREFIX, rowPrefix ? rowPrefix : utf16<"">) && isSameXmlName(name, textAt(m_rows[i].name)))
            return i;
    }
    return -1;
}

}
