#pragma once

namespace qel {

/// The attributes of a start tag in their order, without its namespace declarations. Each is named by the uri id of its namespace and its
/// local name. For one without a prefix that is XmlPrefixMapper::NO_PREFIX:
///
///     #include "rq_core/io/xml/XmlPrefixMapper.h"
///
///     unsigned short const* const id = attributes.value(XmlPrefixMapper::NO_PREFIX, "id"); // null when there is none
class XmlAttributes {
public:
    virtual int attributeCount() = 0;
    // `i` is 0 to attributeCount() - 1.
    virtual unsigned int uriId(int i) = 0;
    virtual unsigned short const* name(int i) = 0;
    /// Null when the attribute has no value.
    virtual unsigned short const* value(int i) = 0;
    /// The value of the first attribute with that name, else null. 8-bit names are for ASCII.
    virtual unsigned short const* value(unsigned int uriId, char const* name) = 0;
    virtual unsigned short const* value(unsigned int uriId, unsigned short const* name) = 0;
    virtual unsigned short const* value(unsigned int uriId, char const* name, unsigned short const* whenMissing)
    {
        auto const* const found = value(uriId, name);
        return found ? found : whenMissing;
    }
    virtual unsigned short const* value(unsigned int uriId, unsigned short const* name, unsigned short const* whenMissing)
    {
        auto const* const found = value(uriId, name);
        return found ? found : whenMissing;
    }
    virtual ~XmlAttributes() = default;
};

}
