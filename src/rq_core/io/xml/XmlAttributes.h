#pragma once

namespace qel {

/// The attributes of a start tag, named by uri id and local name, in their order. Namespace declarations are not among them.
class XmlAttributes {
public:
    virtual int attributeCount() = 0;
    // These are for 0 to attributeCount() - 1.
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
