#pragma once

#include "rq_core/io/xml/XmlAttributesBuf.h"

#include <vector>

namespace qel {

class XmlDataSink;

enum XmlCardinalitytag : int;

/// Reads an XML 1.0 document and tells a sink what stands in it.
///
///     #include "rq_core/io/FileStreams.h"
///
///     FileInputStream input("note.xml");
///     XmlParser(input).parseDocument(sink); // your own XmlDataSink, or an XmlOutputStream for a copy
///
/// The document is read as UTF-8, whatever its declaration says. It must begin with that declaration, "<?xml": all others are refused with
/// "Encoding not supported" (code 15). Document types are refused, too, and names with characters beyond U+FFFF. Processing instructions
/// are passed over. Line ends stay as they are written.
///
/// References are not resolved. In a text "&" is an error, so texts with "&", "<" or ">" that XmlOutputStream writes can't be read back,
/// unless cdata() wrote them; pretty printing puts a line end and tabs around these. To read a text with `&amp;`, replace that by
/// `<![CDATA[&]]>` first, but not in attribute values: these keep what is written, and a copy escapes it again, as `&amp;amp;`.
///
/// A prefix that isn't declared is no error: its names have the uri id XmlPrefixMapper::UNKNOWN. In a copy an element loses the prefix, and
/// an attribute throws.
class XmlParser {
public:
    /// The stream stays the caller's and is not closed.
    explicit XmlParser(InputStream& input);
    XmlParser(XmlParser const&) = delete;
    XmlParser& operator=(XmlParser const&) = delete;
    virtual ~XmlParser();

    /// Once for each parser. What follows the root element is read up to the first thing that can't stand there, which is no error. A
    /// document that is wrong throws an XmlParserException with the place. So does an Exception of the sink, but for those of its
    /// startDocument() and endDocument(), which pass as they are.
    void parseDocument(XmlDataSink& sink);

protected:
    enum ObjectType {
        WHITESPACE = 1,
        CHARACTER_DATA = 2,
        COMMENT = 3,
        PROCESSING_INSTRUCTION = 4,
        CDATA_SECTION = 5,
        XML_DECLARATION = 6,
        DOCUMENT_TYPE = 7,
        START_TAG = 13,
        END_TAG = 14,
    };

    // The steps of the grammar. Each begins at the parser's position and moves it behind what it has read.
    void parseRequiredProlog(XmlDataSink& sink);
    void parseRequiredXmlDecl();
    void parseRequiredVersionInfo();
    void parseOptionalEncodingDecl() { parseOptionalDeclaration("encoding"); }
    void parseOptionalSDDecl() { parseOptionalDeclaration("standalone"); }
    void parseMisc(XmlDataSink& sink, XmlCardinalitytag cardinality);
    void parseWhitespace(XmlDataSink& sink);
    void parseComment(XmlDataSink& sink);
    void parsePI();
    void parseElement(XmlDataSink& sink);
    void parseElementContent(XmlDataSink& sink);
    void parseOptionalCharData(XmlDataSink& sink);
    void parseCDATA(XmlDataSink& sink);
    void parseAttribute();
    /// What begins at the position. At the end of the document that is CHARACTER_DATA.
    ObjectType identifyNextObject();

    // These two don't move the parser's position. They return the one behind what they have read.
    /// `prefix` and `colon` receive NO_POSITION when the name has none.
    int parseQualifiedName(int position, int* prefix, int* colon, int* local);
    int parseRequiredEq(int position);

private:
    static constexpr int NO_POSITION = XmlAttributesBuf::NO_POSITION;

    using TextEvent = void (XmlDataSink::*)(unsigned short const* text, int length);

    struct QualifiedName {
        int prefix;
        int colon;
        int local;
        int end;
    };
    struct Attribute {
        QualifiedName name;
        int value;
        int valueEnd;
    };

    void parseOptionalDeclaration(char const* name);
    void parseSection(XmlDataSink& sink, char const* start, char const* end, TextEvent event);
    QualifiedName parseName();
    bool parseAttributes();
    void terminate(QualifiedName const& name);
    void listAttributes(XmlPrefixMapper& mapper);
    unsigned int uriIdOf(QualifiedName const& name, XmlPrefixMapper& mapper);
    void parseEndTag(unsigned int uriId, unsigned short const* name, XmlPrefixMapper& mapper);
    void deliverText(XmlDataSink& sink, TextEvent event, int begin, int end);
    template<typename Event>
    void deliver(int position, Event event);

    XmlParserBuffer m_buffer;
    int m_position = 0;
    std::unique_ptr<XmlAttributesBuf> m_attributes;
    /// Of the tag that is being read.
    std::vector<Attribute> m_tagAttributes;
    /// The local names of the open elements, each with its terminator.
    std::vector<unsigned short> m_openNames;
    int m_depth = 0;
};

/// How often something may stand in a document.
enum XmlCardinalitytag : int {
    XMLCARDINALITY_ONE = 1,
    XMLCARDINALITY_ONE_OR_MORE = 2,
    XMLCARDINALITY_ZERO_OR_ONE = 3,
    XMLCARDINALITY_ZERO_OR_MORE = 4,
};

}
