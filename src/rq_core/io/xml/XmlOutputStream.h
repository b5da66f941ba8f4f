#pragma once

#include "rq_core/io/xml/XmlAttributesImpl.h"
#include "rq_core/io/xml/XmlDataSink.h"
#include "rq_core/io/xml/XmlPrefixMapper.h"

#include <cassert>
#include <string_view>
#include <vector>

namespace qel {

class OutputStream;

/// Writes a document as XML 1.0 in UTF-8.
///
///     #include "rq_core/io/FileStreams.h"
///
///     FileOutputStream output("note.xml");
///     XmlOutputStream xml(output);
///     xml.startDocument();
///     xml.startElement("note");
///     xml.attribute("", "id", "7");
///     xml.text("Bread & butter");
///     xml.endElement("note");
///     xml.endDocument(); // <?xml version="1.0" encoding="UTF-8"?><note id="7">Bread &amp; butter</note>
///
/// 8-bit texts are Latin-1: in a source file in UTF-8 write utf16<u"Müller">, from util/Utf16Literal.h, not "Müller". 8-bit names are
/// ASCII.
///
/// A start tag is written when the next event comes: until then it takes attributes, and an element that ends at once becomes "<note/>".
/// Names are written without a check, and end tags aren't compared with start tags.
///
/// Namespaces have prefixes. Start them in a context of the element that needs them, and end the context behind the element:
///
///     XmlPrefixMapper& mapper = *xml.prefixMapper();
///     mapper.pushPrefixContext();
///     unsigned int const svg = mapper.startPrefixMapping("svg", "http://www.w3.org/2000/svg");
///     xml.startElement(svg, "rect");
///     xml.endElement("rect"); // <svg:rect xmlns:svg="http://www.w3.org/2000/svg"/>
///     mapper.popPrefixContext();
///
/// Without a context the parent's tag may declare the prefix, and "" would put the parent itself into the namespace.
///
/// Calls after close() write nothing. One thread at a time uses the writer and its mapper.
class XmlOutputStream : public XmlDataSink {
public:
    /// `replacement` is written for characters that XML can't carry. The stream and the mapper stay the caller's; without a mapper the
    /// writer makes its own.
    explicit XmlOutputStream(OutputStream& output, unsigned short replacement = '*', XmlPrefixMapper* mapper = nullptr);
    XmlOutputStream(XmlOutputStream const&) = delete;
    XmlOutputStream& operator=(XmlOutputStream const&) = delete;
    /// Closes the output.
    ~XmlOutputStream() override;

    XmlPrefixMapper* prefixMapper() override { return m_mapper; }
    /// Right behind the start tag of an element the document stands in that element. Elsewhere the elements that are open are forgotten.
    void startDocument() override;
    void endDocument() override;
    void startElement(unsigned int uriId, unsigned short const* name, XmlAttributes& attributes) override;
    void endElement(unsigned int uriId, unsigned short const* name) override { endElement(uriId, name, true); }
    // A length of 0 means up to the terminator, not an empty text.
    void text(unsigned short const* text, int length = 0) override;
    void ignorableWhitespace(unsigned short const* blanks, int length) override { text(blanks, length); }
    void cdata(unsigned short const* text, int length = 0) override;
    void comment(unsigned short const* text, int length = 0) override;
    void externalEntityRef(unsigned short const* name, int length = 0) override;

    virtual void close();
    virtual void flush();
    /// Writes the start tag that has been held back, if there is one; with `empty` as "<name/>".
    virtual void flushElementStart(bool empty);

    /// `styleSheet` is the address of an XSL style sheet; null or "" for none. It is written as it is: pass "&amp;" for "&", and no address
    /// from others that holds a quote or "?>".
    void startDocument(char const* styleSheet);
    /// `text` is what stands between "<!DOCTYPE " and ">".
    void writeDoctype(char const* text);
    /// Puts elements on lines of their own, also within a text, where the line ends and tabs become a part of it. The next one is indented
    /// by `depth` tabs, or with -1 by one for each open element.
    void enablePrettyPrint(bool on, int depth = -1);
    /// In spite of its name: other than 0, texts keep their control characters, which XML forbids.
    void setFontTablesMissing(short keepControls) { m_keepControls = keepControls; }
    /// How characters above U+007F are written: 0 in UTF-8, 1 by their names in HTML ("&uuml;"), which other readers of XML don't know,
    /// 2 by number ("&#252;"). 1 and 2 are for documents whose names, comments and CDATA sections are ASCII: references mean nothing there.
    void setEntityMode(unsigned int mode) { m_entityMode = mode; }

    // Without a uri id an element belongs to the default namespace.
    void startElement(unsigned int uriId, char const* name, XmlAttributes& attributes)
    {
        startElement(uriId, WString(name).value(), attributes);
    }
    template<typename Char>
    void startElement(Char const* name, XmlAttributes& attributes)
    {
        startElement(prefixMapper()->defaultUriId(), name, attributes);
    }
    template<typename Char>
    void startElement(unsigned int uriId, Char const* name)
    {
        XmlAttributesImpl none(XmlPrefixMapper::NO_PREFIX);
        startElement(uriId, name, none);
    }
    template<typename Char>
    void startElement(Char const* name)
    {
        startElement(prefixMapper()->defaultUriId(), name);
    }
    /// `mayBeEmpty` allows "<name/>" for an element without content.
    void endElement(unsigned int uriId, unsigned short const* name, bool mayBeEmpty);
    /// With an 8-bit name the virtual endElement() isn't called: if your class overrides that, pass UTF-16 names.
    void endElement(unsigned int uriId, char const* name, bool mayBeEmpty = true);
    /// In the namespace of its start tag.
    template<typename Char>
    void endElement(Char const* name)
    {
        endElement(m_openElements.empty() ? XmlPrefixMapper::NO_NAMESPACE : m_openElements.back().uriId, name);
    }

    // At most `length` bytes, up to a zero byte.
    void text(char const* bytes, int length = INT_MAX) { widened(bytes, length, &XmlOutputStream::text); }
    void ignorableWhitespace(char const* bytes, int length) { widened(bytes, length, &XmlOutputStream::ignorableWhitespace); }
    void cdata(char const* bytes, int length = INT_MAX) { widened(bytes, length, &XmlOutputStream::cdata); }
    void comment(char const* bytes, int length = INT_MAX) { widened(bytes, length, &XmlOutputStream::comment); }
    void externalEntityRef(char const* bytes, int length = INT_MAX) { widened(bytes, length, &XmlOutputStream::externalEntityRef); }

    // Add to the element that was started last, while it has no content; else they throw code 15. The prefix is written as it is. Readers
    // of XML take tabs and line ends in a value for blanks. Only HTML allows an attribute without a value.
    void attribute(WString const& prefix, WString const& name, WString const& value);
    void attribute(WString const& prefix, WString const& name);

    // For subclasses that write more than the events above.
    void writeUnicodeString(unsigned short const* name, int length);
    void writeUnicodeTextString(unsigned short const* text, int length);
    void writeUnicodeAttrString(unsigned short const* value, int length);
    /// Writes a reference if setEntityMode() asks for one; else returns false.
    bool writeEntity(unsigned int codePoint);
    void writeUnmappableCharacter();
    /// Writes the bytes as they are; a `length` of 0 means up to the terminator. For the content of an element call
    /// flushElementStart(false) first: else they land before its start tag or inside it.
    void writeRawStringFlush(char const* bytes, int length);
    void writeIndent();

private:
    static constexpr int BUFFER_SIZE = 4096;

    struct OpenElement {
        unsigned int uriId;
        /// What m_declaredMappings was before its tag.
        int declaredBefore;
        /// Where the prefix of its tag stands in m_prefixes.
        int prefixStart;
        /// Without a name it has no tags, only its content.
        bool hasName;
    };

    void widened(char const* bytes, int length, void (XmlOutputStream::*event)(unsigned short const*, int))
    {
        WString const text(bytes, 0, length);
        (this->*event)(text.value(), text.length());
    }
    /// Flushes unless the buffer has room for `count` bytes, at most BUFFER_SIZE.
    void makeRoom(int count)
    {
        if (count > BUFFER_SIZE - m_used) {
            assert(count <= BUFFER_SIZE);
            emptyBuffer();
        }
    }
    void emptyBuffer();
    void put(char byte)
    {
        makeRoom(1);
        m_buffer[m_used++] = static_cast<unsigned char>(byte);
    }
    void put(std::string_view bytes);
    void writeUnits(unsigned short const* units, int length, unsigned int context);
    void writeCharacter(unsigned int character, unsigned int context);
    /// Writes the content of a comment or CDATA section. Calls before(character) for each character.
    template<typename Before>
    void writeSection(unsigned short const* text, int length, Before before);
    void writePrefix(unsigned short const* prefix);
    void beginPendingTag();
    void addAttribute(WString const& prefix, WString const& name, unsigned short const* value);
    void writeAttribute(unsigned short const* prefix, unsigned short const* name, unsigned short const* value);
    void beginEndTag(unsigned int uriId, bool mayIndent);
    /// Ends an element whose start tag is held back or was never written. False when there is an end tag to write.
    bool endWithoutTag();
    void leaveElement();
    void forgetOpenElements();

    OutputStream& m_output;
    bool m_isOpen = true;
    bool m_prettyPrint = false;
    unsigned int m_entityMode = 0;
    int m_depth = 0;
    short m_keepControls = 0;
    unsigned char m_buffer[BUFFER_SIZE];
    int m_used = 0;
    // The start tag that is held back. Without a name there is none.
    unsigned int m_pendingUriId = XmlPrefixMapper::UNKNOWN;
    WString m_pendingName;
    XmlAttributesImpl m_pendingAttributes;
    unsigned short m_replacement;
    unsigned int m_replacementLength;
    XmlPrefixMapper* m_mapper;
    bool m_ownsMapper;
    /// How many of the mapper's mappings are declared at this place of the output.
    int m_declaredMappings = 0;
    bool m_afterText = false;
    /// The mapper's depth at startElement(): what lies deeper belongs to a child.
    unsigned int m_pendingContextDepth = 0;
    bool m_isPendingTagBegun = false;
    std::vector<OpenElement> m_openElements;
    /// The prefixes of the open elements, one behind the other.
    WString m_prefixes;
};

}
