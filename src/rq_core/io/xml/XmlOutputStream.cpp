/*
 * Turns the calls of a sink into the UTF-8 bytes of a document, gathered in m_buffer before they
 * go to the output. startElement() just notes a start tag; flushElementStart() writes it when
 * content follows, and an end that comes first can make it an empty-element tag. Until then
 * attribute() can add to it. m_openElements, m_prefixes and m_declaredMappings follow the nesting,
 * so that an end tag repeats the prefix of its start tag and mappings are declared on the tag that
 * brings them. UTF-16 names, text and attribute values pass through writeUnits(), which escapes by
 * context.
 */
#include "rq_core/io/xml/XmlOutputStream.h"

#include "rq_core/io/Closing.h"
#include "rq_core/io/xml/XmlEntityTable.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>

namespace qel {

namespace {

constexpr std::string_view DECLARATION = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";
constexpr unsigned int HIGHEST_REPLACEMENT = 0x7FF;
constexpr int LONGEST_CHARACTER = 4;
constexpr unsigned int UNMAPPABLE = 0xFFFFFFFF;

/// The place of a character decides whether it is escaped.
enum Context : unsigned int {
    NAME = 1, ///< names, comments and CDATA sections
    TEXT = 2,
    TEXT_WITH_CONTROLS = 4,
    ATTRIBUTE = 8,
};

/// The contexts in which an ASCII character is not written as it is (XML 1.0, 2.2 and 2.4).
constexpr auto ESCAPED_IN = [] {
    std::array<unsigned char, 128> contexts{};
    for (int c = 0; c < 0x20; ++c)
        contexts[c] = NAME | TEXT | ATTRIBUTE;
    // Must follow the loop above, which has marked these three as well.
    for (char const c : {'\t', '\n', '\r'})
        contexts[c] = 0;
    for (char const c : {'<', '>', '&'})
        contexts[c] = TEXT | TEXT_WITH_CONTROLS | ATTRIBUTE;
    for (char const c : {'"', '\''})
        contexts[c] = ATTRIBUTE;
    return contexts;
}();

// Expects one of the five characters marked above besides the controls. Controls don't get here,
// since takeMappable() makes them UNMAPPABLE, so the default case is the apostrophe.
constexpr std::string_view referenceOf(unsigned int character)
{
    switch (character) {
    case '<':
        return "&lt;";
    case '>':
        return "&gt;";
    case '&':
        return "&amp;";
    case '"':
        return "&quot;";
    default:
        return "&apos;";
    }
}

std::string_view bytesOf(char const* text)
{
    return {text, static_cast<std::size_t>(String::lengthOf(text))};
}

unsigned short const* endOf(unsigned short const* text, int length)
{
    return text + (length > 0 ? length : WString::lengthOf(text));
}

/// Whether a unit is a character that XML can carry.
bool isMappable(unsigned int unit)
{
    // Below 0x80 the NAME bit marks just the controls that XML 1.0 forbids. Surrogates fail even
    // in a valid pair, which sends writeUnits() to takeMappable() to join them.
    return unit < 0x80 ? !(ESCAPED_IN[unit] & NAME) : unit < 0xD800 || (unit >= 0xE000 && unit <= 0xFFFD);
}

/// Takes the next character, or UNMAPPABLE in the place of one that XML can't carry.
unsigned int takeMappable(unsigned short const*& units, unsigned short const* end)
{
    // At least one unit is taken, so loops over a text come to an end. 0xD83D 0xDE00 gives
    // U+1F600; 0xD83D before "A" gives UNMAPPABLE, and "A" stays for the next call.
    unsigned int const unit = *units++;
    if (isHighSurrogate(unit) && units != end && isLowSurrogate(*units))
        return joinSurrogates(unit, *units++);
    return isMappable(unit) ? unit : UNMAPPABLE;
}

/// The prefix for names of the namespace. An attribute needs one that is not empty, as the default namespace is not for attributes
/// (Namespaces in XML, 6.2).
unsigned short const* prefixOf(unsigned int uriId, bool isAttribute, XmlPrefixMapper const& mapper)
{
    if (uriId >= XmlPrefixMapper::NO_NAMESPACE)
        return utf16<"">;
    if (mapper.isXmlUri(uriId))
        return utf16<"xml">;
    auto const* mapping = mapper.inForce(uriId);
    if (isAttribute && mapping && mapping->prefix.length() == 0)
        mapping = mapping->older;
    return mapping ? mapping->prefix.value() : utf16<"">;
}

}

XmlOutputStream::XmlOutputStream(OutputStream& output, unsigned short replacement, XmlPrefixMapper* mapper)
    : m_output(output)
    , m_pendingAttributes(XmlPrefixMapper::NO_PREFIX)
    , m_replacement(replacement)
    , m_mapper(mapper ? mapper : new XmlPrefixMapper)
    , m_ownsMapper(!mapper)
{
    if (replacement > HIGHEST_REPLACEMENT || !isMappable(replacement))
        m_replacement = '*';
    m_replacementLength = m_replacement < 0x80 ? 1 : 2;
}

XmlOutputStream::~XmlOutputStream()
{
    // The part of a subclass is gone by now, so the flush() within close() is the one of this
    // class.
    quietly([this] { XmlOutputStream::close(); });
    if (m_ownsMapper)
        delete m_mapper;
}

void XmlOutputStream::startDocument()
{
    // A document may be parsed into an element that was just begun: the element's start tag is held back, and its prefix context goes on.
    // Otherwise the open elements were left by a document that broke off.
    bool const isInNewElement = m_pendingName.length() > 0 && m_pendingContextDepth <= prefixMapper()->contextDepth();
    // A tag that attribute() has begun is partly written and must get its ">" before the
    // declaration.
    if (m_isPendingTagBegun)
        flushElementStart(false);
    if (!isInNewElement)
        forgetOpenElements();
    put(DECLARATION);
}

void XmlOutputStream::forgetOpenElements()
{
    // A pending element has not raised m_depth yet, as flushElementStart() does that. With a and b
    // open and c pending m_depth is 2: c leaves it alone, b and a bring it to 0.
    if (m_pendingName.length() > 0) {
        m_pendingName.setLength(0);
        leaveElement();
    }
    for (; !m_openElements.empty(); leaveElement())
        m_depth -= m_openElements.back().hasName;
}

void XmlOutputStream::startDocument(char const* styleSheet)
{
    startDocument();
    if (!styleSheet || !*styleSheet)
        return;
    put("<?xml-stylesheet type=\"text/xsl\" href=\"");
    put(bytesOf(styleSheet));
    put("\"?>");
}

void XmlOutputStream::writeDoctype(char const* text)
{
    put("<!DOCTYPE ");
    put(bytesOf(text));
    put('>');
}

void XmlOutputStream::endDocument()
{
    flushElementStart(false);
    flush();
}

void XmlOutputStream::enablePrettyPrint(bool on, int depth)
{
    if (on == m_prettyPrint)
        return;
    // The held back tag is written in the old mode, and before m_depth is set, because it raises
    // m_depth by one.
    flushElementStart(false);
    m_prettyPrint = on;
    if (depth != -1)
        m_depth = depth;
}

void XmlOutputStream::startElement(unsigned int uriId, unsigned short const* name, XmlAttributes& attributes)
{
    // The parent's tag comes first: it can't be empty any more, and its mappings must be in
    // m_declaredMappings before the entry below saves that number.
    flushElementStart(false);
    m_pendingName.setValue(name);
    m_openElements.push_back({uriId, m_declaredMappings, m_prefixes.length(), m_pendingName.length() > 0});
    m_pendingUriId = uriId;
    // Mappings started after this call belong to a child; the depth keeps them out of this tag,
    // which is written later.
    m_pendingContextDepth = prefixMapper()->contextDepth();
    m_pendingAttributes = attributes;
}

void XmlOutputStream::flushElementStart(bool empty)
{
    if (m_pendingName.length() == 0)
        return;
    beginPendingTag();
    XmlPrefixMapper& mapper = *prefixMapper();
    int const mappingCount = mapper.viewUpTo(m_pendingContextDepth);
    // Mappings before m_declaredMappings stand in the tags of open ancestors. If those hold 2 and
    // this element brings one more, just i = 2 is looked at. leaveElement() puts the old number
    // back.
    for (int i = m_declaredMappings; i < mappingCount; ++i) {
        PREFIXMAPPINGtag const& mapping = *mapper.mappings().get(i);
        if (mapping.isInForce && !mapper.isXmlUri(mapping.uriId))
            writeAttribute(utf16<"xmlns">, mapping.prefix.value(), mapper.uriFromUriId(mapping.uriId));
    }
    put(empty ? "/>" : ">");

    m_declaredMappings = mappingCount;
    m_pendingName.setLength(0);
    m_isPendingTagBegun = false;
    ++m_depth;
    m_afterText = false;
}

/// Writes the name and attributes of the start tag that has been held back, unless attribute() has done it already.
void XmlOutputStream::beginPendingTag()
{
    if (m_isPendingTagBegun)
        return;
    if (m_prettyPrint)
        writeIndent();

    XmlPrefixMapper& mapper = *prefixMapper();
    mapper.viewUpTo(m_pendingContextDepth);
    unsigned short const* const prefix = prefixOf(m_pendingUriId, false, mapper);
    put('<');
    writePrefix(prefix);
    writeUnits(m_pendingName.value(), m_pendingName.length(), NAME);
    for (int i = 0; i < m_pendingAttributes.attributeCount(); ++i) {
        unsigned int const uriId = m_pendingAttributes.uriId(i);
        writeAttribute(prefixOf(uriId, true, mapper), m_pendingAttributes.name(i), m_pendingAttributes.value(i));
    }

    // The prefixes of the open elements lie end to end: "svg" within "x" gives "xsvg", with
    // prefixStart 0 and 1. The innermost one ends at the string's own zero, so beginEndTag() needs
    // no length.
    m_prefixes.append(prefix);
    m_pendingAttributes.clear();
    m_pendingUriId = XmlPrefixMapper::UNKNOWN;
    m_isPendingTagBegun = true;
}

void XmlOutputStream::endElement(unsigned int uriId, unsigned short const* name, bool mayBeEmpty)
{
    if (!mayBeEmpty)
        flushElementStart(false);
    if (endWithoutTag())
        return;
    beginEndTag(uriId, true);
    writeUnicodeString(name, 0);
    put('>');
}

void XmlOutputStream::endElement(unsigned int uriId, char const* name, bool mayBeEmpty)
{
    // Must be read before the flush, which empties the name. An element without content gets its
    // end tag right behind the start tag, not on a new line.
    bool const hasContent = m_pendingName.length() == 0;
    if (!mayBeEmpty)
        flushElementStart(false);
    if (endWithoutTag())
        return;
    beginEndTag(uriId, hasContent);
    put(bytesOf(name));
    put('>');
}

bool XmlOutputStream::endWithoutTag()
{
    // A tag still pending means that no content came, so it is closed with "/>", and the step that
    // the flush added to m_depth is undone.
    if (m_pendingName.length() > 0) {
        flushElementStart(true);
        --m_depth;
    } else if (m_openElements.empty() || m_openElements.back().hasName) {
        return false;
    }
    leaveElement();
    return true;
}

void XmlOutputStream::beginEndTag(unsigned int uriId, bool mayIndent)
{
    // Goes down first, so that the end tag is indented like its start tag. After text there is no
    // indent, as it would add blanks to the text.
    --m_depth;
    if (mayIndent && m_prettyPrint && !m_afterText)
        writeIndent();
    put("</");
    // The prefix of the start tag counts: since then the mapper may have got another one for the namespace.
    if (!m_openElements.empty() && m_openElements.back().uriId == uriId) {
        writePrefix(m_prefixes.value() + m_openElements.back().prefixStart);
    } else {
        XmlPrefixMapper& mapper = *prefixMapper();
        mapper.viewUpTo(mapper.contextDepth());
        writePrefix(prefixOf(uriId, false, mapper));
    }
    // Comes last, because it cuts off the prefix that was just written.
    leaveElement();
}

void XmlOutputStream::leaveElement()
{
    m_afterText = false;
    if (m_openElements.empty())
        return;
    m_declaredMappings = m_openElements.back().declaredBefore;
    m_prefixes.setLength(m_openElements.back().prefixStart);
    m_openElements.pop_back();
}

void XmlOutputStream::text(unsigned short const* text, int length)
{
    flushElementStart(false);
    writeUnicodeTextString(text, length);
    m_afterText = true;
}

void XmlOutputStream::externalEntityRef(unsigned short const* name, int length)
{
    flushElementStart(false);
    put('&');
    writeUnicodeString(name, length);
    put(';');
    m_afterText = true;
}

void XmlOutputStream::cdata(unsigned short const* text, int length)
{
    flushElementStart(false);
    if (m_prettyPrint)
        writeIndent();
    put("<![CDATA[");
    // Counts the "]" right before the character. In "a]]>b" it is 2 at the ">", so the output is
    // <![CDATA[a]]]]><![CDATA[>b]]>.
    int brackets = 0;
    writeSection(text, length, [&](unsigned int character) {
        // "]]>" would end the section (XML 1.0, 2.7), so its ">" goes into another section.
        if (character == '>' && brackets >= 2)
            put("]]><![CDATA[");
        brackets = character == ']' ? brackets + 1 : 0;
    });
    put("]]>");
}

void XmlOutputStream::comment(unsigned short const* text, int length)
{
    flushElementStart(false);
    if (m_prettyPrint)
        writeIndent();
    put("<!--");
    // Stays true past a single first hyphen. "->x" becomes <!--- >x-->, and "a--b-" becomes <!--a-
    // -b- -->.
    bool atStart = true;
    bool afterHyphen = false;
    writeSection(text, length, [&](unsigned int character) {
        // Hyphens must not meet in a comment, nor at its end (XML 1.0, 2.5). And in SVG within a page, browsers end a comment that begins
        // with ">" or "->" right there.
        bool const isHyphen = character == '-';
        if ((afterHyphen && isHyphen) || (atStart && character == '>'))
            put(' ');
        atStart = atStart && isHyphen && !afterHyphen;
        afterHyphen = isHyphen;
    });
    put(afterHyphen ? " -->" : "-->");
}

template<typename Before>
void XmlOutputStream::writeSection(unsigned short const* text, int length, Before before)
{
    unsigned short const* const end = endOf(text, length);
    while (text != end) {
        unsigned int const character = takeMappable(text, end);
        // The check sees the replacement, as that is what gets written: a "-" put in for an
        // unmappable character must not meet another one.
        before(character == UNMAPPABLE ? m_replacement : character);
        writeCharacter(character, NAME);
    }
}

void XmlOutputStream::attribute(WString const& prefix, WString const& name, WString const& value)
{
    addAttribute(prefix, name, value.value());
}

void XmlOutputStream::attribute(WString const& prefix, WString const& name)
{
    addAttribute(prefix, name, nullptr);
}

void XmlOutputStream::addAttribute(WString const& prefix, WString const& name, unsigned short const* value)
{
    // The name is empty when no start tag is pending, so this throws once text or a child has
    // followed the tag.
    if (m_pendingName.length() == 0)
        throw Exception(ERR_INVALID_ARGUMENT, "XmlOutputStream::attribute: Not in an element tag");
    beginPendingTag();
    writeAttribute(prefix.value(), name.value(), value);
}

void XmlOutputStream::writeAttribute(unsigned short const* prefix, unsigned short const* name, unsigned short const* value)
{
    put(' ');
    writeUnicodeString(prefix, 0);
    // With an empty name, as for the default namespace, "xmlns" gets no colon.
    if (*prefix && *name)
        put(':');
    writeUnicodeString(name, 0);
    if (!value)
        return;
    put("=\"");
    writeUnicodeAttrString(value, 0);
    put('"');
}

void XmlOutputStream::writePrefix(unsigned short const* prefix)
{
    if (!*prefix)
        return;
    writeUnicodeString(prefix, 0);
    put(':');
}

void XmlOutputStream::writeUnicodeString(unsigned short const* name, int length)
{
    writeUnits(name, length, NAME);
}

void XmlOutputStream::writeUnicodeTextString(unsigned short const* text, int length)
{
    // No control is marked for TEXT_WITH_CONTROLS, so with m_keepControls they pass unchanged.
    writeUnits(text, length, m_keepControls != 0 ? TEXT_WITH_CONTROLS : TEXT);
}

void XmlOutputStream::writeUnicodeAttrString(unsigned short const* value, int length)
{
    writeUnits(value, length, ATTRIBUTE);
}

void XmlOutputStream::writeUnits(unsigned short const* units, int length, unsigned int context)
{
    unsigned short const* const end = endOf(units, length);
    unsigned char const* const full = m_buffer + BUFFER_SIZE - LONGEST_CHARACTER;
    bool const asUTF8 = m_entityMode == 0;
    while (units != end) {
        makeRoom(LONGEST_CHARACTER);
        unsigned char* out = m_buffer + m_used;
        while (units != end && out <= full) {
            unsigned int const unit = *units;
            // Leaves the loop for units that need more than plain encoding: those to escape,
            // non-ASCII ones in an entity mode, and surrogates. In "a<b" the loop copies a,
            // writeCharacter() puts &lt;, and the next round copies b.
            if (unit < 0x80 ? ESCAPED_IN[unit] & context : !asUTF8 || !isMappable(unit))
                break;
            out = writeUTF8(out, unit);
            ++units;
        }
        // writeCharacter() appends at m_used, so the local position is stored first. If only the
        // room ran out, the outer loop asks for more.
        m_used = static_cast<int>(out - m_buffer);
        if (units != end && out <= full)
            writeCharacter(takeMappable(units, end), context);
    }
}

void XmlOutputStream::writeCharacter(unsigned int character, unsigned int context)
{
    if (character == UNMAPPABLE) {
        // In names, comments and CDATA sections a reference would not be read as one, so the
        // replacement goes out unescaped. Elsewhere it is treated like other characters: "<"
        // becomes &lt;.
        if (context == NAME)
            return writeUnmappableCharacter();
        character = m_replacement;
    }
    if (character >= 0x80) {
        if (writeEntity(character))
            return;
        makeRoom(LONGEST_CHARACTER);
        m_used = static_cast<int>(writeUTF8(m_buffer + m_used, character) - m_buffer);
    } else if (ESCAPED_IN[character] & context) {
        put(referenceOf(character));
    } else {
        put(static_cast<char>(character));
    }
}

bool XmlOutputStream::writeEntity(unsigned int codePoint)
{
    if (m_entityMode == 1) {
        auto const* const entity = std::ranges::lower_bound(XmlEntityTable, codePoint, {}, &XmlEntity::codePoint);
        if (entity == std::end(XmlEntityTable) || entity->codePoint != codePoint)
            return false;
        put({entity->reference, entity->length});
        return true;
    }
    if (m_entityMode == 2) {
        // Room for the ten digits of the greatest 32-bit number. U+20AC becomes &#8364;.
        char digits[10];
        char const* const end = std::to_chars(std::begin(digits), std::end(digits), codePoint).ptr;
        put("&#");
        put({digits, end});
        put(';');
        return true;
    }
    return false;
}

void XmlOutputStream::writeUnmappableCharacter()
{
    makeRoom(static_cast<int>(m_replacementLength));
    m_used = static_cast<int>(writeUTF8(m_buffer + m_used, m_replacement) - m_buffer);
}

void XmlOutputStream::writeIndent()
{
    put('\n');
    for (int i = 0; i < m_depth; ++i)
        put('\t');
}

void XmlOutputStream::writeRawStringFlush(char const* bytes, int length)
{
    std::string_view const raw = length > 0 ? std::string_view(bytes, static_cast<std::size_t>(length)) : bytesOf(bytes);
    // The buffered bytes come earlier in the document, so they must leave before a long string,
    // which goes straight to the output and bypasses the buffer.
    if (m_used > 0)
        emptyBuffer();
    if (raw.size() < BUFFER_SIZE)
        put(raw);
    else if (m_isOpen)
        m_output.write(reinterpret_cast<unsigned char const*>(raw.data()), static_cast<int>(raw.size()));
}

void XmlOutputStream::put(std::string_view bytes)
{
    while (!bytes.empty()) {
        std::string_view const piece = bytes.substr(0, BUFFER_SIZE);
        makeRoom(static_cast<int>(piece.size()));
        std::memcpy(m_buffer + m_used, piece.data(), piece.size());
        m_used += static_cast<int>(piece.size());
        bytes.remove_prefix(piece.size());
    }
}

void XmlOutputStream::emptyBuffer()
{
    flush();
    // A flush() of a subclass may leave bytes behind.
    if (m_used > 0)
        XmlOutputStream::flush();
}

void XmlOutputStream::flush()
{
    if (m_isOpen && m_used > 0)
        m_output.write(m_buffer, m_used);
    // Done after close() as well: the bytes are dropped then, and the buffer can be filled again.
    m_used = 0;
    if (m_isOpen)
        m_output.flush();
}

void XmlOutputStream::close()
{
    if (!m_isOpen)
        return;
    // m_isOpen must stay true while flush() runs, or the last bytes would be dropped. The guard
    // clears it on the way out, after an exception too, so that the destructor doesn't try again.
    struct ClosedAtTheEnd {
        bool& isOpen;
        ~ClosedAtTheEnd() { isOpen = false; }
    } const guard{m_isOpen};
    closeAfter([this] { flush(); }, m_output);
}

}
