/*
 * Adds the reading of lines and words to a buffered source. readLine() chooses a method by mode,
 * and each of these collects text with takeUntil(), which lets countBefore() search the buffer and
 * fillBuffer() bring more. A zero byte stops the search in every mode and is treated like the end
 * of the input.
 */
#include "rq_core/io/BufferedInputStream.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cstdint>
#include <cstring>

namespace qel {

namespace {

/// A bit for each byte in the set, `1 << byte`.
using ByteSet = unsigned long long;

constexpr ByteSet setOf(char byte)
{
    // Works for bytes below 64 only; a larger shift is undefined.
    return 1ULL << byte;
}

constexpr ByteSet CR = setOf('\r');
constexpr ByteSet LF = setOf('\n');
constexpr ByteSet WHITESPACE = setOf(' ') | setOf('\t') | CR | LF;
constexpr ByteSet QUOTES = setOf('"') | setOf('\'');

/// How many bytes come before the first one that is in `set`.
int countBefore(ByteSet set, unsigned char const* begin, unsigned char const* end)
{
    constexpr std::uint64_t EACH = 0x0101010101010101;
    // Bytes from `bound` on aren't in the set: words of eight bytes are searched for smaller ones, and only those are looked up.
    unsigned int const bound = static_cast<unsigned int>(std::bit_width(set));
    unsigned char const* at = begin;
    while (end - at >= 8) {
        std::uint64_t word;
        std::memcpy(&word, at, sizeof word);
        // Marks the top bit of bytes below `bound`. For whitespace the bound is 0x21: 0x20 - 0x21
        // borrows and sets the bit, 0x41 - 0x21 = 0x20 doesn't. `~word` rules out bytes from 0x80
        // on. A borrow can wrongly mark a byte above a real candidate, but the lowest mark is
        // right, and only that one is used.
        std::uint64_t const candidates = (word - bound * EACH) & ~word & 0x80 * EACH;
        // Relies on little-endian order, where the lowest byte comes first in memory. A mark in
        // the third byte is bit 23, and 23 / 8 = 2 bytes are passed. Without a mark the count is
        // 64, which passes all 8.
        at += std::countr_zero(candidates) / 8;
        if (candidates == 0)
            continue;
        if (set >> *at & 1)
            return static_cast<int>(at - begin);
        // This byte was below the bound but not in the set. The next word begins right behind it,
        // at any alignment, hence the memcpy().
        ++at;
    }
    // The bound is tested first, since it keeps the shift below 64.
    while (at != end && (*at >= bound || !(set >> *at & 1)))
        ++at;
    return static_cast<int>(at - begin);
}

/// The result of a readLine…() that has met `terminator`, which is 0 at the end of the input.
bool finishLine(String& line, char terminator, bool keepTerminator)
{
    // Text without a terminator at the end is still a line: after "abc" the result is true, and
    // false on the next call.
    if (terminator == 0)
        return line.length() > 0;
    if (keepTerminator)
        line.append(terminator);
    return true;
}

}

int BufferedInputStream::available()
{
    // `0LL` makes the sum a long long, so a large one is cut to INT_MAX instead of overflowing.
    return static_cast<int>(std::min<long long>(INT_MAX, 0LL + m_source->available() + buffered()));
}

bool BufferedInputStream::readLine(String& line, LINETERMINATORtag mode, bool keepTerminator)
{
    switch (mode) {
    case LINETERMINATOR_COMPAT:
        return readLineCompat(line, keepTerminator);
    case LINETERMINATOR_CR:
        return readLineCR(line, keepTerminator);
    case LINETERMINATOR_LF:
        return readLineLF(line, keepTerminator);
    case LINETERMINATOR_CRLF:
        return readLineCRLF(line, keepTerminator);
    case LINETERMINATOR_WS:
        return readLineWS(line, keepTerminator);
    case LINETERMINATOR_QWS:
        return readLineQWS(line, keepTerminator, true);
    case LINETERMINATOR_QWS_KEEPQUOTES:
        return readLineQWS(line, keepTerminator, false);
    }
    return false;
}

char BufferedInputStream::takeUntil(ByteSet stops, String& line)
{
    for (;;) {
        int const count = countBefore(stops | setOf('\0'), m_position, m_dataEnd);
        // Appended before the buffer is filled again, so a line can be longer than the buffer. The
        // stop byte is taken from the input but left to the caller to append.
        line.append(reinterpret_cast<char const*>(m_position), count);
        m_position += count;
        if (m_position != m_dataEnd)
            return static_cast<char>(*m_position++);
        fillBuffer();
        if (m_position == m_dataEnd)
            return 0;
    }
}

bool BufferedInputStream::readUntil(ByteSet stops, String& line, bool keepTerminator)
{
    line.setLength(0);
    char const stop = takeUntil(stops, line);
    return finishLine(line, stop, keepTerminator);
}

bool BufferedInputStream::readLineCompat(String& line, bool keepTerminator)
{
    line.setLength(0);
    char stop;
    // A CR is dropped wherever it stands, and only LF ends the line: "a\rb\r\n" gives "ab".
    do
        stop = takeUntil(CR | LF, line);
    while (stop == '\r');
    return finishLine(line, stop, keepTerminator);
}

bool BufferedInputStream::readLineCR(String& line, bool keepTerminator)
{
    return readUntil(CR, line, keepTerminator);
}

bool BufferedInputStream::readLineLF(String& line, bool keepTerminator)
{
    return readUntil(LF, line, keepTerminator);
}

bool BufferedInputStream::readLineCRLF(String& line, bool keepTerminator)
{
    line.setLength(0);
    // A CR ends the line only with an LF behind it, and a lone LF is plain text: "a\rb\r\n" gives
    // "a\rb".
    while (takeUntil(CR, line) != 0) {
        short next;
        do
            next = read();
        while (next == '\r'); // several in a row are read as one
        // Covers both the end, -1, and a zero byte. The CR before it is not added to the line.
        if (next < 1)
            break;
        if (next == '\n') {
            if (keepTerminator)
                line.append("\r\n");
            return true;
        }
        line.append('\r').append(static_cast<char>(next));
    }
    return line.length() > 0;
}

bool BufferedInputStream::readLineWS(String& line, bool keepTerminator)
{
    // Two blanks in a row have an empty line between them, for which the result is true.
    return readUntil(WHITESPACE, line, keepTerminator);
}

bool BufferedInputStream::readLineQWS(String& line, bool keepTerminator, bool stripQuotes)
{
    line.setLength(0);
    for (;;) {
        char const stop = takeUntil(WHITESPACE | QUOTES, line);
        if (stop != '"' && stop != '\'')
            return finishLine(line, stop, keepTerminator);
        // Only quotes at the beginning are stripped: "b c" in quotes gives b c, but in a"b c" the
        // quotes stay.
        bool const kept = !stripQuotes || line.length() > 0;
        if (kept)
            line.append(stop);
        // Whitespace and the other kind of quote are plain text up to the matching quote. If that
        // never comes, what was collected is the result.
        if (takeUntil(setOf(stop), line) == 0)
            return line.length() > 0;
        if (kept)
            line.append(stop);
    }
}

}
