#pragma once

#include "rq_core/io/xml/XmlAttributesImpl.h"
#include "rq_core/io/xml/XmlDataSink.h"
#include "rq_core/io/xml/XmlPrefixMapper.h"

#include <cassert>
#include <string_view>
#include <vector>

namespace qel {

class OutputStream;

/// Writes a document as XML 1.0 in UTF-8. A start tag waits for the next event, so that an element without content can end at once.
/// Prefix mappings that were started on prefixMapper() before or just after startElement() are declared in that element's tag.
/// Calls after close() write nothing. One thread at a time uses the writer and its mapper.
class XmlOutputStream : public XmlDataSink {
public:
    /// `replacement` is written for characters that XML can't carry. If it is one of them, or above U+07FF, "*" takes its place.
    /// The stream and the mapper stay with the caller; without a mapper the writer has its own.
    explicit XmlOutputStream(OutputStream& output, unsigned short replacement = '*', XmlPrefixMapper* mapper = nullptr);
    XmlOutputStream(XmlOutputStream const&) = delete;
    XmlOutputStream& operator=(XmlOutputStream const&) = delete;
    /// Closes the output.
    ~XmlOutputStream() override;

    XmlPrefixMapper* prefixMapper() override { return m_mapper; }
    void startDocument() override;
    void endDocument() override;
    void startElement(unsigned int uriId, unsigned short const* name, XmlAttributes& attributes) override;
    void endElement(unsigned int uriId, unsigned short const* name) override { endElement(uriId, name, true); }
    void text(unsigned short const* text, int length = 0) override;
    void ignorableWhitespace(unsigned short const* blanks, int length) override { text(blanks, length); }
    void cdata(unsigned short const* text, int length = 0) override;
    void comment(unsigned short const* text, int length = 0) override;
    void externalEntityRef(unsigned short const* name, int length = 0) override;

    virtual void close();
    virtual void flush();
    /// Writes the start tag that waits, if there is one, and ends the element with it when that is `empty`.
    virtual void flushElementStart(bool empty);

    /// Names a style sheet too, unless `styleSheet` is null or empty.
    void startDocument(char const* styleSheet);
    void writeDoctype(char const* text);
    /// A `depth` of -1 keeps the indentation where it is.
    void enablePrettyPrint(bool on, int depth = -1);
    /// Other than 0: text keeps its control characters.
    void setFontTablesMissing(short keepControls) { m_keepControls = keepControls; }
    /// How characters above U+007F are written: 0 in UTF-8, 1 by the names that HTML has for them, 2 by number. That goes for names,
    /// comments and CDATA sections too, where readers know no references.
    void setEntityMode(unsigned int mode) { m_entityMode = mode; }

    // 8-bit names and texts are ASCII, or Latin-1 except in end tags. An element without uri id belongs to the default namespace.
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
    void endElement(unsigned int uriId, char const* name, bool mayBeEmpty = true);
    /// In the namespace of its start tag.
    template<typename Char>
    void endElement(Char const* name)
    {
        endElement(m_openElements.empty() ? XmlPrefixMapper::NO_NAMESPACE : m_openElements.back().uriId, name);
    }

    // Of these the first `length` bytes count, up to a terminator.
    void text(char const* bytes, int length = INT_MAX) { widened(bytes, length, &XmlOutputStream::text); }
    void ignorableWhitespace(char const* bytes, int length) { widened(bytes, length, &XmlOutputStream::ignorableWhitespace); }
    void cdata(char const* bytes, int length = INT_MAX) { widened(bytes, length, &XmlOutputStream::cdata); }
    void comment(char const* bytes, int length = INT_MAX) { widened(bytes, length, &XmlOutputStream::comment); }
    void externalEntityRef(char const* bytes, int length = INT_MAX) { widened(bytes, length, &XmlOutputStream::externalEntityRef); }

    // More attributes for the start tag that waits: the prefix as it is to be written, the name and the value, if there is one.
    void attribute(WString const& prefix, WString const& name, WString const& value);
    void attribute(WString const& prefix, WString const& name);

    // What tags are made of, for subclasses that write more than the events say.
    void writeUnicodeString(unsigned short const* name, int length);
    void writeUnicodeTextString(unsigned short const* text, int length);
    void writeUnicodeAttrString(unsigned short const* value, int length);
    /// False when the character is to be written as it is.
    bool writeEntity(unsigned int codePoint);
    void writeUnmappableCharacter();
    /// Bytes as they are; a `length` of 0 stands for "up to the terminator".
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
    /// Writes a comment's or CDATA section's content; `before` gets each character first.
    template<typename Before>
    void writeSection(unsigned short const* text, int length, Before before);
    void writePrefix(unsigned short const* prefix);
    void beginPendingTag();
    void addAttribute(WString const& prefix, WString const& name, unsigned short const* value);
    void writeAttribute(unsigned short const* prefix, unsigned short const* name, unsigned short const* value);
    void beginEndTag(unsigned int uriId, bool mayIndent);
    /// Ends an element whose start tag waits or was never written; false when there is an end tag to write.
    bool endWithoutTag();
    void leaveElement();

    OutputStream& m_output;
    bool m_isOpen = true;
    bool m_prettyPrint = false;
    unsigned int m_entityMode = 0;
    int m_depth = 0;
    short m_keepControls = 0;
    unsigned char m_buffer[BUFFER_SIZE];
    int m_used = 0;
    // The start tag that waits; without a name there is none.
    unsigned int m_pendingUriId = XmlPrefixMapper::UNKNOWN;
    WString m_pendingName;
    XmlAttributesImpl m_pendingAttributes;
    unsigned short m_replacement;
    unsigned int m_replacementLength;
    XmlPrefixMapper* m_mapper;
    bool m_ownsMapper;
    /// How many of the mapper's mappings hold in the output so far.
    int m_declaredMappings = 0;
    bool m_afterText = false;
    /// The mapper's depth at startElement(): what lies deeper belongs to a child.
    unsigned int m_pendingContextDepth = 0;
    bool m_isPendingTagBegun = false;
    std::vector<OpenElement> m_openElements;
    /// The prefixes that their tags were written with, one behind the other.
    WString m_prefixes;
};

}
