/*
 * Keeps a sliding window of the document, decoded from UTF-8, and scans it for the parser. The
 * scanning methods ask hasUnit() before they look at a position; when it lies beyond the window,
 * readTo() calls addToBuffer(), which decodes more and has makeRoom() clear space once the window
 * is full. Text from the save offset on is kept, so a caller moves that offset forward as it
 * finishes with text and must not go back before it. Line and column are kept for that offset
 * alone and counted on from there for an error message.
 */
#include "rq_core/io/xml/XmlParserBuffer.h"

#include "rq_core/io/CodingStreams.h"
#include "rq_core/io/xml/XmlNames.h"
#include "rq_core/io/xml/XmlParserException.h"
#include "rq_core/util/CharTypes.h"

#include <cassert>
#include <climits>
#include <cstdint>
#include <cstring>
#include <utility>

namespace qel {

namespace {

constexpr char const* TOO_LARGE = "document too large";
constexpr char const* NO_WHITESPACE_LEFT = "End of stream when expecting whitespace";

/// A set of ASCII characters, a bit for each.
class CharSet {
public:
    explicit CharSet(char const* characters)
    {
        // The top bit of the seven picks the word and the lower six the bit: 'a' is 0x61, so it is
        // bit 33 of word 1.
        for (; *characters; ++characters)
            m_bits[(*characters & 0x7F) >> 6] |= std::uint64_t(1) << (*characters & 0x3F);
    }
    bool contains(unsigned short unit) const { return unit < 0x80 && (m_bits[unit >> 6] >> (unit & 0x3F) & 1); }

private:
    std::uint64_t m_bits[2] = {};
};

}

XmlParserBuffer::XmlParserBuffer(InputStream& input)
    : m_input(input)
{
}

// Stands here because the header only declares the decoder's class, and unique_ptr needs the whole
// class to delete it.
XmlParserBuffer::~XmlParserBuffer() = default;

/// XML 1.0, appendix F, as far as it is about UTF-8.
void XmlParserBuffer::initializeBuffer()
{
    constexpr char MARK[] = {'\xEF', '\xBB', '\xBF'};
    constexpr char DECLARATION[] = {'<', '?', 'x', 'm'};
    unsigned char start[sizeof DECLARATION];
    int count = readFully(m_input, start, sizeof MARK);
    bool const hasMark = count == sizeof MARK && std::memcmp(start, MARK, sizeof MARK) == 0;
    if (!hasMark) {
        count += readFully(m_input, start + count, static_cast<int>(sizeof start) - count);
        if (count < static_cast<int>(sizeof start) || std::memcmp(start, DECLARATION, sizeof start) != 0)
            throw Exception(ERR_INVALID_ARGUMENT, "Encoding not supported");
    }
    m_decoder = std::make_unique<UTF8DecoderInputStream>(m_input);
    m_window.reset(new unsigned short[m_capacity + 1u]);
    // The decoder goes on behind the bytes already taken from the stream. A mark is not text and
    // is dropped, but "<?xm" belongs to the document and becomes its first four units.
    m_dataEnd = hasMark ? m_window.get() : std::copy_n(start, count, m_window.get());
}

unsigned short* XmlParserBuffer::addToBuffer(unsigned short* place)
{
    if (m_isEndOfInput)
        return place;
    // Kept as a position, since makeRoom() may move the text or replace the window.
    int const position = m_windowStart + static_cast<int>(place - m_window.get());
    if (!m_window)
        initializeBuffer();
    else if (length() == m_capacity)
        makeRoom();
    // The second limit keeps positions within an int. The window alone never makes the room 0, as
    // makeRoom() always frees some.
    int const room = std::min(m_capacity - length(), INT_MAX - (m_windowStart + length()));
    if (room == 0)
        throwParserException(TOO_LARGE, m_saveOffset);
    int const count = m_decoder->read(m_dataEnd, room);
    // An empty read or a negative count ends the input for good: later calls return at once.
    m_isEndOfInput = count < 1;
    m_dataEnd += std::max(count, 0);
    *m_dataEnd = 0;
    return textAt(position);
}

bool XmlParserBuffer::readTo(int position)
{
    while (!m_isEndOfInput && position - m_windowStart >= length())
        addToBuffer(m_dataEnd);
    return position - m_windowStart < length();
}

// Moves the kept text to the front when at least half of the window can go, and otherwise doubles
// the window, so no copy gains only a little room. In a full window of 32768 units, a save offset
// 20000 units in moves 12768 units and frees 20000; one 10000 units in copies 22768 units to a
// window of 65536.
void XmlParserBuffer::makeRoom()
{
    unsigned short const* const saved = textAt(m_saveOffset);
    if (m_saveOffset - m_windowStart >= m_capacity / 2) {
        m_dataEnd = std::copy<unsigned short const*>(saved, m_dataEnd, m_window.get());
    } else {
        // A capacity of 2^30 can't double within an int. The error is placed at the save offset,
        // for which no text needs counting.
        if (m_capacity > INT_MAX / 2)
            throwParserException(TOO_LARGE, m_saveOffset);
        std::unique_ptr<unsigned short[]> larger(new unsigned short[m_capacity * 2u + 1]);
        m_dataEnd = std::copy<unsigned short const*>(saved, m_dataEnd, larger.get());
        m_window = std::move(larger);
        m_capacity *= 2;
    }
    m_windowStart = m_saveOffset;
}

unsigned short XmlParserBuffer::setChar(int position, unsigned short unit)
{
    assert(position >= m_windowStart && position - m_windowStart <= length()); // the last place is that of the closing 0
    return std::exchange(*textAt(position), unit);
}

void XmlParserBuffer::setSaveOffset(int position)
{
    if (position < m_saveOffset)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid offset in XmlParserBuffer::setSaveOffset");
    // Must come before the offset moves, while the units passed over are still sure to be in the
    // window.
    m_line += countLineEnders(m_saveOffset, position, &m_column);
    m_saveOffset = position;
}

// From column 0, the units a, b, line feed, c, d give one line and column 2. Nothing is read here,
// so the whole range must be in the window.
int XmlParserBuffer::countLineEnders(int begin, int end, int* column) const
{
    int lines = 0;
    for (; begin < end; ++begin) {
        ++*column;
        if (*textAt(begin) == '\n') {
            ++lines;
            *column = 0;
        }
    }
    return lines;
}

int XmlParserBuffer::skipChars(int position, char const* set, bool inSet)
{
    CharSet const characters(set);
    return findUnit(position, [=](unsigned short unit) { return characters.contains(unit) == inSet; });
}

// Throws at the end of the document even though the whitespace is optional; whitespace that runs
// up to the end is accepted.
int XmlParserBuffer::skipOptionalWhitespace(int position)
{
    if (!hasUnit(position))
        throwParserException(NO_WHITESPACE_LEFT, position);
    return findUnit(position, [](unsigned short unit) { return !isWhiteSpace(unit); });
}

int XmlParserBuffer::skipRequiredWhitespace(int position)
{
    int const end = skipOptionalWhitespace(position);
    if (end == position)
        throwParserException("Expected whitespace", position);
    return end;
}

int XmlParserBuffer::skipRequiredChar(int position, unsigned short unit)
{
    // Narrowed for the message alone; the comparison below takes the whole unit.
    char const text[] = {static_cast<char>(unit), 0};
    if (!hasUnit(position))
        throwExpected("End of stream when expecting '", text, "'", position);
    if (*textAt(position) != unit)
        throwExpected("Expecting character '", text, "'", position);
    return position + 1;
}

int XmlParserBuffer::skipRequiredChar(int position, char const* set)
{
    if (!hasUnit(position))
        throwExpected("End of stream when expecting one of [", set, "]", position);
    if (!CharSet(set).contains(*textAt(position)))
        throwExpected("Expecting one of [", set, "]", position);
    return position + 1;
}

int XmlParserBuffer::skipRequiredString(int position, char const* text)
{
    int end = position;
    for (char const* c = text; *c; ++c, ++end) {
        if (!hasUnit(end))
            throwExpected("End of stream when expecting value '", text, "'", position);
        if (*textAt(end) != xmlUnitOf(*c))
            throwExpected("Expected value '", text, "'", position);
    }
    return end;
}

// Tries the whole string at each unit equal to its first. For "-->" in "--->", place 0 fails at
// its third unit and 1 is returned. The loop keeps a position, not a pointer, since matchString()
// may read more and move the window.
int XmlParserBuffer::findRequiredString(int position, char const* text)
{
    unsigned short const first = xmlUnitOf(*text);
    int place = position;
    for (;; ++place) {
        place = findUnit(place, [=](unsigned short unit) { return unit == first; });
        if (!hasUnit(place))
            throwExpected("End of stream when expecting '", text, "'", position);
        if (matchString(place, text))
            return place;
    }
}

bool XmlParserBuffer::matchString(int position, char const* text)
{
    for (; *text; ++text, ++position) {
        if (!hasUnit(position) || *textAt(position) != xmlUnitOf(*text))
            return false;
    }
    return true;
}

bool XmlParserBuffer::matchString(int begin, int end, char const* text)
{
    return static_cast<int>(std::strlen(text)) == end - begin && matchString(begin, text);
}

// The value ends at the next quote of the same kind, so the other kind may occur in it. If "1.0"
// has its opening quote at position 20, `begin` gets 21, `end` gets 24, and 25 is returned.
int XmlParserBuffer::parseQuotedString(int position, int* begin, int* end, char const* required)
{
    unsigned short const quote = unitAt(position);
    if (quote != '"' && quote != '\'')
        throwParserException("Expected quoted string", position);
    int const valueEnd = findUnit(position + 1, [=](unsigned short unit) { return unit == quote; });
    if (!hasUnit(valueEnd))
        throwParserException("Expected quoted string", position);
    if (begin)
        *begin = position + 1;
    if (end)
        *end = valueEnd;
    if (required && !matchString(position + 1, valueEnd, required))
        throwExpected("Expected value '", required, "'", position);
    return valueEnd + 1;
}

void XmlParserBuffer::throwExpected(char const* before, char const* expected, char const* after, int position) const
{
    throwParserException(String(before).append(expected).append(after).value(), position);
}

// Counts on from the save offset, so the position must not lie before it and the text between must
// be in the window.
void XmlParserBuffer::throwParserException(char const* message, int position) const
{
    int column = m_column;
    int const line = m_line + countLineEnders(m_saveOffset, position, &column);
    throw XmlParserException(String(message).append(" at [").appendInteger(line).append(':').appendInteger(column).append(']'));
}

}
