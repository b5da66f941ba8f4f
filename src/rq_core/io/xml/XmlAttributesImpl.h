#pragma once

#include "rq_core/io/xml/XmlAttributes.h"
#include "rq_core/io/xml/XmlNames.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

namespace qel {

struct XMLATTRIBUTEtag {
    unsigned int uriId;
    WString name;
    WString value;
    bool hasNoValue;
};

/// A list of attributes to fill and hand to XmlOutputStream:
///
///     #include "rq_core/io/xml/XmlOutputStream.h"
///
///     XmlAttributesImpl attributes(XmlPrefixMapper::NO_PREFIX);
///     attributes.addAttribute(XmlPrefixMapper::NO_PREFIX, "width", 640);
///     xml.startElement("picture", attributes);
///
/// To add, set or remove an attribute under XmlPrefixMapper::UNKNOWN throws code 15.
class XmlAttributesImpl : public XmlAttributes {
public:
    /// `defaultUriId` has no effect.
    explicit XmlAttributesImpl(unsigned int defaultUriId)
        : m_defaultUriId(defaultUriId)
    {
    }
    XmlAttributesImpl(XmlAttributes& source, unsigned int defaultUriId)
        : XmlAttributesImpl(defaultUriId)
    {
        copyFrom(source);
    }
    XmlAttributesImpl(XmlAttributesImpl const&) = delete;
    XmlAttributesImpl& operator=(XmlAttributes& source);
    XmlAttributesImpl& operator=(XmlAttributesImpl& source) { return *this = static_cast<XmlAttributes&>(source); }

    int attributeCount() override { return m_count; }
    unsigned int uriId(int i) override { return m_pool.get(i)->uriId; }
    unsigned short const* name(int i) override { return m_pool.get(i)->name.value(); }
    unsigned short const* value(int i) override { return m_pool.get(i)->hasNoValue ? nullptr : m_pool.get(i)->value.value(); }
    unsigned short const* value(unsigned int uriId, char const* name) override { return valueIfAny(findAttribute(uriId, name)); }
    unsigned short const* value(unsigned int uriId, unsigned short const* name) override { return valueIfAny(findAttribute(uriId, name)); }
    using XmlAttributes::value;

    void clear() { m_count = 0; }
    /// The index of a new attribute that has an empty name and value and no uri id yet.
    int allocAttribute();
    /// `name` is UTF-16 or ASCII. `value` is UTF-16, Latin-1, a bool, a double, or an integer, which up to three arguments may follow: the
    /// least number of digits, the radix, and whether a prefix shows that radix ("0x"). Without `value` the attribute has none, which only
    /// HTML allows.
    template<typename Char, typename... Value>
    void addAttribute(unsigned int uriId, Char const* name, Value... value)
    {
        setValue(append(checked(uriId), name), value...);
    }
    /// Gives an attribute that is there the new value; else it is added.
    template<typename Char, typename... Value>
    void setAttribute(unsigned int uriId, Char const* name, Value... value)
    {
        int const i = findAttribute(checked(uriId), name);
        setValue(i < 0 ? append(uriId, name) : *m_pool.get(i), value...);
    }
    template<typename Char>
    void removeAttribute(unsigned int uriId, Char const* name)
    {
        remove(findAttribute(checked(uriId), name));
    }
    /// The first attribute with that name, or -1.
    template<typename Char>
    int findAttribute(unsigned int uriId, Char const* name) const;
    /// Adds the attributes of `source`. If the list was not empty, those with names that are there already replace the old ones.
    void copyFrom(XmlAttributes& source);

private:
    static unsigned int checked(unsigned int uriId);

    unsigned short const* valueIfAny(int i) { return i < 0 ? nullptr : value(i); }
    void remove(int i);

    template<typename Char>
    XMLATTRIBUTEtag& append(unsigned int uriId, Char const* name)
    {
        XMLATTRIBUTEtag& attribute = *m_pool.get(allocAttribute());
        attribute.uriId = uriId;
        attribute.name.setValue(name);
        return attribute;
    }

    static void setValue(XMLATTRIBUTEtag& attribute)
    {
        attribute.value.setLength(0);
        attribute.hasNoValue = true;
    }
    template<typename Char>
    static void setValue(XMLATTRIBUTEtag& attribute, Char const* text)
    {
        attribute.value.setValue(text);
        attribute.hasNoValue = false;
    }
    static void setValue(XMLATTRIBUTEtag& attribute, WString const& text) { setValue(attribute, text.value()); }
    static void setValue(XMLATTRIBUTEtag& attribute, bool value) { setValue(attribute, value ? "true" : "false"); }
    static void setValue(XMLATTRIBUTEtag& attribute, double value)
    {
        setValue(attribute, "");
        attribute.value.appendDouble(value);
    }
    template<IntegerOrEnum Number>
    static void setValue(XMLATTRIBUTEtag& attribute, Number value, int minDigits = 0, int radix = 10, bool prefix = false)
    {
        setValue(attribute, "");
        attribute.value.appendInteger(value, minDigits, radix, prefix);
    }

    [[maybe_unused]] unsigned int m_defaultUriId;
    OwningList<XMLATTRIBUTEtag> m_pool;
    int m_count = 0;
};

template<typename Char>
int XmlAttributesImpl::findAttribute(unsigned int uriId, Char const* name) const
{
    for (int i = 0; i < m_count; ++i) {
        XMLATTRIBUTEtag const& attribute = *m_pool.get(i);
        if (attribute.uriId == uriId && isSameXmlName(name, attribute.name.value()))
            return i;
    }
    return -1;
}

}
