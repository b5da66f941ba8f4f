/*
 * Reads a document in one pass by recursive descent and turns what it finds into calls on an
 * XmlDataSink. The parse methods share m_position, which moves forward through m_buffer, and
 * identifyNextObject() looks ahead from there to choose the next step. Names and texts go to the
 * sink as pointers into the buffer, ended by a zero written over the unit behind them. So a tag is
 * first read to its end as positions, and its zeros are written afterwards. parseElement() calls
 * itself through parseElementContent(), and the names of the open elements wait on a stack for
 * their end tags.
 */
#include "rq_core/io/xml/XmlParser.h"

#include "rq_core/io/xml/XmlDataSink.h"
#include "rq_core/io/xml/XmlPrefixMapper.h"
#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/outgoing_text.h"

#include <algorithm>
#include <array>

namespace qel {

namespace {

/// Elements within each other. Each takes room on the call stack.
constexpr int MOST_NESTED = 2048;

// Both ends belong to the range, so a single unit such as '_' stands as {'_', '_'}.
struct UnitRange {
    unsigned short first;
    unsigned short last;
};

// XML 1.0, 2.3, up to U+FFFF.
constexpr UnitRange NAME_START[]
    = {{':', ':'}, {'A', 'Z'}, {'_', '_'}, {'a', 'z'}, {0xC0, 0xD6}, {0xD8, 0xF6}, {0xF8, 0x2FF}, {0x370, 0x37D}, {0x37F, 0x1FFF},
        {0x200C, 0x200D}, {0x2070, 0x218F}, {0x2C00, 0x2FEF}, {0x3001, 0xD7FF}, {0xF900, 0xFDCF}, {0xFDF0, 0xFFFD}};
// Allowed behind the first unit of a name but not as the first: "a7" is a name, "7a" isn't.
constexpr UnitRange FURTHER_NAME[] = {{'-', '.'}, {'0', '9'}, {0xB7, 0xB7}, {0x300, 0x36F}, {0x203F, 0x2040}};

template<std::size_t COUNT>
constexpr bool isWithin(UnitRange const (&ranges)[COUNT], unsigned int unit)
{
    return std::any_of(ranges, ranges + COUNT, [=](UnitRange range) { return unit >= range.first && unit <= range.last; });
}

// Built from the same ranges at compile time, so that a unit below 128 costs one lookup instead of
// a walk through two lists. A change to the ranges reaches the table by itself.
constexpr std::array<bool, 128> ASCII_NAME = [] {
    std::array<bool, 128> isName{};
    for (unsigned int unit = 0; unit < isName.size(); ++unit)
        isName[unit] = isWithin(NAME_START, unit) || isWithin(FURTHER_NAME, unit);
    return isName;
}();

// Surrogates, 0xD800 to 0xDFFF, lie in the gap between the ranges that end at 0xD7FF and begin at
// 0xF900. A name therefore ends before one, and the step that follows the name refuses it.
bool isNameUnit(unsigned short unit)
{
    return unit < ASCII_NAME.size() ? ASCII_NAME[unit] : isWithin(NAME_START, unit) || isWithin(FURTHER_NAME, unit);
}

/// The prefix mappings of one element.
class PrefixContext {
public:
    explicit PrefixContext(XmlPrefixMapper& mapper)
        : m_mapper(mapper)
    {
        m_mapper.pushPrefixContext();
    }
    // A copy would pop the same context a second time.
    PrefixContext(PrefixContext const&) = delete;
    PrefixContext& operator=(PrefixContext const&) = delete;
    // Runs also when an exception leaves parseElement(), so pushes and pops on the sink's mapper
    // stay in pairs.
    ~PrefixContext() { m_mapper.popPrefixContext(); }

private:
    XmlPrefixMapper& m_mapper;
};

}

// The attribute list refers to m_buffer, so m_buffer must stay declared before m_attributes in the
// class: members are initialized in that order.
XmlParser::XmlParser(InputStream& input)
    : m_buffer(input)
    , m_attributes(new XmlAttributesBuf(m_buffer))
{
}

XmlParser::~XmlParser() = default;

void XmlParser::parseDocument(XmlDataSink& sink)
{
    // The sink hears of the document before anything is read. If the parsing throws later,
    // endDocument() isn't called.
    sink.startDocument();
    parseRequiredProlog(sink);
    if (identifyNextObject() != START_TAG)
        m_buffer.throwParserException("expected ( EmptyElemTag | STag )", m_position);
    parseElement(sink);
    parseMisc(sink, XMLCARDINALITY_ZERO_OR_MORE);
    sink.endDocument();
}

void XmlParser::parseRequiredProlog(XmlDataSink& sink)
{
    parseRequiredXmlDecl();
    parseMisc(sink, XMLCARDINALITY_ZERO_OR_MORE);
}

/// XML 1.0, 2.8, except that the declaration is required.
void XmlParser::parseRequiredXmlDecl()
{
    m_position = m_buffer.skipRequiredString(m_position, "<?xml");
    parseRequiredVersionInfo();
    parseOptionalEncodingDecl();
    parseOptionalSDDecl();
    // The two optional parts are tried in a fixed order, so with "standalone" before "encoding"
    // the latter is still unread here and fails as a missing "?>".
    m_position = m_buffer.skipRequiredString(m_buffer.skipOptionalWhitespace(m_position), "?>");
}

void XmlParser::parseRequiredVersionInfo()
{
    m_position = m_buffer.skipRequiredString(m_buffer.skipRequiredWhitespace(m_position), "version");
    int version;
    // Receives the position where the value begins; the method returns the one behind the closing
    // quote. The value is compared in place, without a copy.
    m_position = m_buffer.parseQuotedString(parseRequiredEq(m_position), &version, nullptr, nullptr);
    if (!m_buffer.matchString(version, "1.1") && !m_buffer.matchString(version, "1.0"))
        m_buffer.throwParserException("Unpected XML version", m_position);
}

/// Passes over "encoding" or "standalone" with its value, which changes nothing here.
void XmlParser::parseOptionalDeclaration(char const* name)
{
    // The blanks are passed over even if the name doesn't follow. That does no harm, because the
    // caller accepts "?>" with or without blanks before it.
    m_position = m_buffer.skipOptionalWhitespace(m_position);
    if (m_buffer.matchString(m_position, name))
        m_position = m_buffer.parseQuotedString(parseRequiredEq(m_buffer.skipRequiredString(m_position, name)), nullptr, nullptr, nullptr);
}

int XmlParser::parseRequiredEq(int position)
{
    position = m_buffer.skipRequiredChar(m_buffer.skipOptionalWhitespace(position), '=');
    return m_buffer.skipOptionalWhitespace(position);
}

XmlParser::ObjectType XmlParser::identifyNextObject()
{
    unsigned short const unit = m_buffer.unitAt(m_position);
    if (unit != '<')
        return hasCharType(unit, CHARTYPE_WHITE_SPACE) ? WHITESPACE : CHARACTER_DATA;
    auto const begins = [this](char const* markup) { return m_buffer.matchString(m_position, markup); };
    switch (m_buffer.unitAt(m_position + 1)) {
    case '/':
        return END_TAG;
    case '?':
        // The blank belongs to the test: without it "<?xml-stylesheet" would be taken for a
        // declaration.
        return begins("<?xml ") ? XML_DECLARATION : PROCESSING_INSTRUCTION;
    case '!':
        if (begins("<!--"))
            return COMMENT;
        if (begins("<![CDATA["))
            return CDATA_SECTION;
        if (begins("<!DOCTYPE"))
            return DOCUMENT_TYPE;
    }
    // Also reached by "<" before anything unknown, such as "<5" or "<!ELEMENT". parseName() then
    // refuses it, since neither '5' nor '!' begins a name.
    return START_TAG;
}

void XmlParser::parseMisc(XmlDataSink& sink, XmlCardinalitytag cardinality)
{
    bool const isRequired = cardinality == XMLCARDINALITY_ONE || cardinality == XMLCARDINALITY_ONE_OR_MORE;
    bool const isSingle = cardinality == XMLCARDINALITY_ONE || cardinality == XMLCARDINALITY_ZERO_OR_ONE;
    int const start = m_position;
    // Each turn that doesn't return moves the position by at least one unit, so the loop ends.
    // With XMLCARDINALITY_ZERO_OR_MORE it goes on until something else than a blank, comment or
    // instruction comes.
    do {
        m_buffer.setSaveOffset(m_position);
        switch (identifyNextObject()) {
        case WHITESPACE:
            parseWhitespace(sink);
            break;
        case COMMENT:
            parseComment(sink);
            break;
        case PROCESSING_INSTRUCTION:
            parsePI();
            break;
        default:
            if (isRequired && m_position == start)
                m_buffer.throwParserException("expected ( Comment | PI | S )", m_position);
            return;
        }
    } while (!isSingle);
}

void XmlParser::parseWhitespace(XmlDataSink& sink)
{
    int const start = m_position;
    m_position = m_buffer.skipRequiredWhitespace(start);
    deliverText(sink, &XmlDataSink::ignorableWhitespace, start, m_position);
}

void XmlParser::parseComment(XmlDataSink& sink)
{
    parseSection(sink, "<!--", "-->", &XmlDataSink::comment);
}

void XmlParser::parseCDATA(XmlDataSink& sink)
{
    parseSection(sink, "<![CDATA[", "]]>", &XmlDataSink::cdata);
}

void XmlParser::parseSection(XmlDataSink& sink, char const* start, char const* end, TextEvent event)
{
    int const content = m_buffer.skipRequiredString(m_position, start);
    // The search begins behind the opening mark, so the two marks can't share units: "<!-->" is
    // not a complete comment.
    int const contentEnd = m_buffer.findRequiredString(content, end);
    deliverText(sink, event, content, contentEnd);
    m_position = m_buffer.skipRequiredString(contentEnd, end);
}

/// Passes over the instruction: XmlDataSink has no call for it.
void XmlParser::parsePI()
{
    int const content = m_buffer.skipRequiredString(m_position, "<?");
    m_position = m_buffer.skipRequiredString(m_buffer.findRequiredString(content, "?>"), "?>");
}

/// XML 1.0, 3.1.
void XmlParser::parseElement(XmlDataSink& sink)
{
    // Tested before counting: the 2048th element finds a depth of 2047 and passes, the one within
    // it finds 2048 and throws.
    if (m_depth == MOST_NESTED)
        m_buffer.throwParserException("Too many elements within each other", m_position);
    ++m_depth;
    XmlPrefixMapper& mapper = *sink.prefixMapper();
    // Opened before the declarations of the tag are listed, and closed when the method returns.
    // The prefixes are thus still mapped while the sink handles endElement().
    PrefixContext const context(mapper);

    m_position = m_buffer.skipRequiredChar(m_position, '<');
    QualifiedName const name = parseName();
    bool const isEmpty = parseAttributes();
    // This counts the lines of the tag, before a zero takes the place of a line feed behind a name.
    m_buffer.setSaveOffset(m_position);
    terminate(name);
    // Must come before uriIdOf(), because a tag may declare its own prefix, as <svg:rect
    // xmlns:svg="..."> does.
    listAttributes(mapper);
    unsigned int const uriId = uriIdOf(name, mapper);
    unsigned short const* const local = m_buffer.textAt(name.local);
    deliver(m_position, [&] { sink.startElement(uriId, local, *m_attributes); });
    // One list serves all elements, so it has to be empty again before a child fills it. The
    // attributes are there for the sink just during startElement().
    m_attributes->clear();

    std::size_t const openName = m_openNames.size();
    // Copies the name with its zero, as the end tag may come much later. For "svg:rect" at 10,
    // local is 14 and end is 18: 18 - 14 + 1 gives 5 units, "rect" and the zero.
    m_openNames.insert(m_openNames.end(), local, local + (name.end - name.local) + 1);
    if (!isEmpty) {
        parseElementContent(sink);
        // The address is taken anew from the index here and below: names of children may have made
        // the vector move its storage.
        parseEndTag(uriId, &m_openNames[openName], mapper);
    }
    deliver(m_position, [&] { sink.endElement(uriId, &m_openNames[openName]); });
    m_openNames.resize(openName);
    --m_depth;
}

/// Reads the start tag to its end; true when the element ends with it.
bool XmlParser::parseAttributes()
{
    m_tagAttributes.clear();
    for (;;) {
        m_position = m_buffer.skipOptionalWhitespace(m_position);
        // What is neither "/>" nor ">" has to begin an attribute, so a lone "/" ends in the error
        // of parseName().
        bool const isEmpty = m_buffer.matchString(m_position, "/>");
        if (isEmpty || m_buffer.unitAt(m_position) == '>') {
            m_position += isEmpty ? 2 : 1;
            return isEmpty;
        }
        parseAttribute();
    }
}

void XmlParser::parseAttribute()
{
    // Holds positions, and writes no zeros yet: the unit behind a name may be the "=" that is read
    // next.
    Attribute attribute;
    attribute.name = parseName();
    m_position = m_buffer.parseQuotedString(parseRequiredEq(m_position), &attribute.value, &attribute.valueEnd, nullptr);
    m_tagAttributes.push_back(attribute);
}

XmlParser::QualifiedName XmlParser::parseName()
{
    QualifiedName name;
    name.end = parseQualifiedName(m_position, &name.prefix, &name.colon, &name.local);
    m_position = name.end;
    return name;
}

int XmlParser::parseQualifiedName(int position, int* prefix, int* colon, int* local)
{
    if (!isWithin(NAME_START, m_buffer.unitAt(position)))
        m_buffer.throwParserException("NameStartChar expected", position);
    *prefix = NO_POSITION;
    *colon = NO_POSITION;
    *local = position;
    // Stops at the first colon or behind the name. For "<svg:rect>" with "<" at 0, the prefix
    // begins at 1, the colon is at 4, the local name begins at 5 and the end is 9.
    int const end = m_buffer.findUnit(position, [](unsigned short unit) { return unit == ':' || !isNameUnit(unit); });
    if (m_buffer.unitAt(end) != ':')
        return end;
    *prefix = position;
    *colon = end;
    *local = end + 1;
    return m_buffer.findUnit(end + 1, [](unsigned short unit) { return !isNameUnit(unit); });
}

void XmlParser::terminate(QualifiedName const& name)
{
    // With a prefix there are two zeros, so that prefix and local name become separate strings.
    // They aren't undone, so the parser must already be past the name.
    if (name.colon != NO_POSITION)
        m_buffer.setChar(name.colon, 0);
    m_buffer.setChar(name.end, 0);
}

/// Terminates the attributes of the tag. The namespace declarations among them (Namespaces in XML, 3) go to the mapper, the others into
/// the list.
void XmlParser::listAttributes(XmlPrefixMapper& mapper)
{
    for (auto const& [name, value, valueEnd] : m_tagAttributes) {
        terminate(name);
        m_buffer.setChar(valueEnd, 0);
        auto const* const prefix = m_buffer.textAt(name.prefix);
        auto const* const local = m_buffer.textAt(name.local);
        // xmlns:svg="u" has the prefix "xmlns" and maps "svg"; xmlns="u" has no prefix and maps
        // null, the default namespace.
        if (isSameXmlName("xmlns", prefix ? prefix : local))
            mapper.startPrefixMapping(prefix ? local : nullptr, m_buffer.textAt(value));
        else
            m_attributes->addAttribute(name.prefix, name.local, value);
    }
    // Waits until all declarations are known, since one may stand behind the attribute that uses
    // it: <a x:b="1" xmlns:x="u">.
    m_attributes->mapPrefixIds(mapper);
}

unsigned int XmlParser::uriIdOf(QualifiedName const& name, XmlPrefixMapper& mapper)
{
    // The prefix must have its zero by now. A name without one takes the default namespace.
    return name.prefix == NO_POSITION ? mapper.defaultUriId() : mapper.resolvePrefix(m_buffer.textAt(name.prefix));
}

void XmlParser::parseElementContent(XmlDataSink& sink)
{
    for (;;) {
        // Takes blanks along, so within an element they reach the sink as text(), not as
        // ignorableWhitespace().
        parseOptionalCharData(sink);
        m_buffer.setSaveOffset(m_position);
        switch (identifyNextObject()) {
        case START_TAG:
            parseElement(sink);
            break;
        case CDATA_SECTION:
            parseCDATA(sink);
            break;
        case COMMENT:
            parseComment(sink);
            break;
        case PROCESSING_INSTRUCTION:
            parsePI();
            break;
        case END_TAG:
            return;
        default:
            // Reached at "&" and at the end of the document, so an element that isn't closed is an
            // error.
            m_buffer.throwParserException("expected (element | Reference | CDSect | PI | Comment)", m_position);
        }
    }
}

void XmlParser::parseOptionalCharData(XmlDataSink& sink)
{
    int const start = m_position;
    m_position = m_buffer.skipChars(start, "<&", true);
    if (m_position != start)
        deliverText(sink, &XmlDataSink::text, start, m_position);
}

void XmlParser::parseEndTag(unsigned int uriId, unsigned short const* name, XmlPrefixMapper& mapper)
{
    m_position = m_buffer.skipRequiredString(m_position, "</");
    int const start = m_position;
    QualifiedName const endName = parseName();
    m_position = m_buffer.skipRequiredChar(m_buffer.skipOptionalWhitespace(m_position), '>');

    // The unit is put back below because it may be a line feed, as in "</note" with ">" on the
    // next line, which must still be there when lines are counted.
    unsigned short const afterName = m_buffer.setChar(endName.end, 0);
    if (endName.colon != NO_POSITION)
        m_buffer.setChar(endName.colon, 0);
    // Compares the uri id and the local name; the spelling of the prefix doesn't count.
    bool const isSame = uriIdOf(endName, mapper) == uriId && isSameXmlName(name, m_buffer.textAt(endName.local));
    m_buffer.setChar(endName.end, afterName);
    if (isSame)
        return;

    String message("Expecting end tag </");
    WString const& prefix = mapper.prefixStringFromUriId(uriId);
    if (prefix.length() > 0)
        appendDecoded(message, prefix.value(), prefix.length()).append(':');
    m_buffer.throwParserException(appendDecoded(message, name, WString::lengthOf(name)).append('>').value(), start);
}

void XmlParser::deliverText(XmlDataSink& sink, TextEvent event, int begin, int end)
{
    // The unit behind the text, often the "<" of the next tag, is still to be read, so it is
    // restored after the call. For the empty comment "<!---->" the zero stands at `begin` itself,
    // so a sink that takes a length of 0 as "up to the terminator" finds an empty text.
    unsigned short const next = m_buffer.setChar(end, 0);
    deliver(begin, [&] { (sink.*event)(m_buffer.textAt(begin), end - begin); });
    m_buffer.setChar(end, next);
}

/// An exception of the sink becomes an error of the document at the position.
template<typename Event>
void XmlParser::deliver(int position, Event event)
{
    try {
        // Runs a call of the sink and no parsing, so an error of the parser itself isn't wrapped a
        // second time.
        event();
    } catch (Exception const& refusal) {
        m_buffer.throwParserException(refusal.message().value(), position);
    }
}

}
