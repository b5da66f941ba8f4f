#pragma once

namespace qel {

class XmlAttributes;
class XmlPrefixMapper;

/// Receives an XML document as a row of calls. XmlParser calls a sink; XmlOutputStream is a sink that writes the document.
/// Elements and attributes name their namespace by its uri id in the sink's mapper. Texts end with a zero unit and are good during the
/// call only; a length of 0 means up to that unit.
class XmlDataSink {
public:
    /// Belongs to the sink, and is never null: a sink that doesn't look at namespaces needs one, too. The caller starts the prefix mappings
    /// of an element before its startElement() and ends them after its endElement().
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
