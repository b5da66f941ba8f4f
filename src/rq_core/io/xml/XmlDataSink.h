#pragma once

namespace qel {

class XmlAttributes;
class XmlPrefixMapper;

/// Who receives an XML document as events: the parser drives it, the writer is one. Elements and attributes name their namespace by
/// its uri id in the sink's mapper. Texts are terminated and hold only during the call; a length of 0 stands for "up to the
/// terminator".
class XmlDataSink {
public:
    /// Stays with the sink. Whoever sends events starts the prefix mappings of an element before its startElement() and ends them after
    /// its endElement().
    virtual XmlPrefixMapper* prefixMapper() = 0;
    virtual void startDocument() = 0;
    virtual void endDocument() = 0;
    virtual void startElement(unsigned int uriId, unsigned short const* name, XmlAttributes& attributes) = 0;
    virtual void endElement(unsigned int uriId, unsigned short const* name) = 0;
    virtual void text(unsigned short const* text, int length) = 0;
    /// Blanks outside the root element.
    virtual void ignorableWhitespace(unsigned short const* text, int length) = 0;
    virtual void cdata(unsigned short const* text, int length) = 0;
    virtual void comment(unsigned short const* text, int length) = 0;
    /// The name alone, without "&" and ";".
    virtual void externalEntityRef(unsigned short const* name, int length) = 0;
    virtual ~XmlDataSink() = default;
};

}
