/*
 * Turns values into bytes and hands them to the target stream. Texts and floating-point numbers
 * end in printBytes(), which records whether they ended a line. Integers and the words for null
 * pointers go through writeText(), which leaves that record alone. UTF-16 text is first encoded by
 * printUnits(). All output leaves through the two write() functions, which drop it when there is
 * no target, and the PS classes at the end print through the same functions.
 */
#include "rq_core/io/PrintStream.h"

#include "rq_core/io/Closing.h"
#include "rq_core/util/NumberText.h"
#include "rq_core/util/WString.h"
#include "rq_core/util/outgoing_text.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <climits>
#include <cstring>
#include <memory>

namespace qel {

namespace {

/// In units; longer texts are encoded on the heap.
constexpr int SHORT_TEXT = 512;
// A UTF-16 unit becomes at most three bytes of UTF-8. A surrogate pair becomes four, but it has
// two units, so the room suffices.
constexpr int BYTES_A_UNIT = 3;
constexpr int NUMBER_AREA = 130;
constexpr int LONGEST_FLOAT = 63;
// With the default six digits the longest double has 317 characters: a sign, 309 digits, the point
// and 6 more. Only a higher precision can reach the cut.
constexpr int LONGEST_DOUBLE = 511;

enum ColourKind : unsigned int {
    COLOUR_PALETTE_INDEX = 1,
    COLOUR_PALETTE_RGB = 2,
};

}

PrintStream::~PrintStream()
{
    // An exception must not leave a destructor, or the program ends.
    quietly([this] { PrintStream::close(); });
}

void PrintStream::close()
{
    if (!m_target)
        return flush();
    closeAfter([this] { flush(); }, *m_target);
}

void PrintStream::flush()
{
    if (m_target)
        m_target->flush();
}

void PrintStream::write(int byte)
{
    // Only the low eight bits count: 0x141 is written as 0x41.
    unsigned char const lowByte = static_cast<unsigned char>(byte);
    if (m_target)
        write(&lowByte, 1);
}

void PrintStream::write(unsigned char const* data, int count)
{
    if (m_target)
        m_target->write(data, count);
}

void PrintStream::setOutputStream(OutputStream* target)
{
    runBoth([this] { flush(); }, [&] { m_target = target; });
}

void PrintStream::writeText(char const* text, int count)
{
    if (count > 0)
        write(reinterpret_cast<unsigned char const*>(text), count);
}

void PrintStream::printBytes(char const* text, int count)
{
    // Look first: the text may lie in a buffer that the target replaces.
    bool const endsLine = count > 0 && text[count - 1] == '\n';
    writeText(text, count);
    // Comes after the write, so a write that throws leaves the old value.
    setAtLineStart(endsLine);
}

void PrintStream::printUnits(unsigned short const* text, int count)
{
    unsigned char area[BYTES_A_UNIT * SHORT_TEXT];
    std::unique_ptr<unsigned char[]> longArea;
    if (count > SHORT_TEXT)
        longArea.reset(new unsigned char[BYTES_A_UNIT * static_cast<std::size_t>(count)]);
    unsigned char* const bytes = longArea ? longArea.get() : area;
    unsigned char* out = bytes;
    // A negative count is taken as 0. Both branches have to move `text` on, or the loop would not
    // end.
    for (unsigned short const* const end = text + std::max(count, 0); text != end;) {
        if (*text < 0x80) // most text, so it takes the short way
            *out++ = static_cast<unsigned char>(*text++);
        else
            out = writeOutgoing(out, text, end);
    }
    // The whole text is encoded before the first write, so the target gets it in one piece.
    printBytes(reinterpret_cast<char const*>(bytes), static_cast<int>(out - bytes));
}

void PrintStream::print(bool value)
{
    print(value ? "true" : "false");
}

void PrintStream::print(char c)
{
    printBytes(&c, 1);
}

void PrintStream::print(unsigned short unit)
{
    printUnits(&unit, 1);
}

void PrintStream::print(Array<char> const& text)
{
    printBytes(text.data(), text.length());
}

void PrintStream::print(Array<unsigned short> const& text)
{
    printUnits(text.data(), text.length());
}

void PrintStream::print(char const* text, int count)
{
    if (!text)
        return writeText("(null)", 6);
    printBytes(text, count == -1 ? String::lengthOf(text) : count);
}

void PrintStream::print(unsigned short const* text, int count)
{
    if (!text)
        return writeText("(null)", 6);
    printUnits(text, WString::lengthOf(text, count == -1 ? INT_MAX : count));
}

void PrintStream::print(Object const& object)
{
    // The reference below may point into `area`, so `area` has to live until the bytes are
    // printed.
    String area;
    String const& text = outgoingText(object, area);
    printBytes(text.value(), text.length());
}

void PrintStream::print(Object const* object)
{
    if (!object)
        return writeText("null", 4);
    print(*object);
}

void PrintStream::print(long long value)
{
    char area[NUMBER_AREA];
    // to_chars() writes no terminator, so the length comes from its end pointer. The longest
    // value, -9223372036854775808, has 20 characters and fits.
    writeText(area, static_cast<int>(std::to_chars(area, area + NUMBER_AREA, value).ptr - area));
}

void PrintStream::print(unsigned long long value, int digits, int radix)
{
    if (radix != 10 && radix != 16)
        return;
    char area[NUMBER_AREA];
    writeText(area, static_cast<int>(CPPUTILUnsignedIntToString(value, area, NUMBER_AREA, digits, radix, false, false) - area));
}

void PrintStream::print(float value, int precision)
{
    FixedPointText const number(value, precision);
    printBytes(number.text(), std::min(number.length(), LONGEST_FLOAT));
}

void PrintStream::print(double value, int precision)
{
    FixedPointText const number(value, precision);
    printBytes(number.text(), std::min(number.length(), LONGEST_DOUBLE));
}

void PrintStream::printIndent(int count, char c)
{
    for (int i = 0; i < count; ++i)
        write(c);
    // write() doesn't keep this record, so it is set here, even when `count` is 0.
    setAtLineStart(false);
}

void PrintStream::println()
{
    print('\n');
}

void PSHex::print(PrintStream& stream)
{
    // The cast comes before the widening to 64 bits: -1 becomes ffffffff, not sixteen digits.
    stream.print(static_cast<unsigned int>(m_value), m_digits, 16);
}

void PSRGB::print(PrintStream& stream)
{
    unsigned int const kind = m_colour >> 24;
    String text;
    if (kind == COLOUR_PALETTE_INDEX) {
        // 0x01000005 gives "palette(5)".
        text.append("palette(").appendInteger(m_colour & 0xFFFFFF);
    } else {
        text.append(kind == COLOUR_PALETTE_RGB ? "palette-rgb(" : "rgb(");
        // Red is in the lowest byte: 0x02030201 gives "palette-rgb(1,2,3)".
        text.appendInteger(m_colour & 0xFF).append(',');
        text.appendInteger(m_colour >> 8 & 0xFF).append(',');
        text.appendInteger(m_colour >> 16 & 0xFF);
    }
    stream.print(text.append(')'));
}

void PSNewline::print(PrintStream& stream)
{
    stream.println();
}

PSEscape::PSEscape(Object const& object, char quote)
{
    String area;
    setValue(outgoingText(object, area).value(), quote);
}

PSEscape::PSEscape(unsigned short const* text, char quote)
    : PSEscape(WString(text), quote)
{
}

void PSEscape::setValue(char const* text, char quote)
{
    // Both strings have the same order, so a place in one is the place in the other: the line feed
    // is at index 3, and so is its letter n.
    static constexpr char ESCAPED[] = "\a\b\t\n\v\f\r\"'?\\";
    static constexpr char LETTERS[] = "abtnvfr\"'?\\";

    String escaped;
    escaped.append(quote);
    bool isBehindNumber = false;
    // A null pointer counts as empty text. The loop stops at the zero byte, so strchr() never gets
    // it and can't match its own terminator.
    for (; text && *text; ++text) {
        unsigned int const byte = static_cast<unsigned char>(*text);
        // In C a \x escape takes in all hex digits that follow. Byte 1 before an "a" therefore
        // becomes \x01""a: the literal is closed and opened again.
        if (isBehindNumber && std::isxdigit(static_cast<int>(byte)))
            escaped.append("\"\""); // or the digit would belong to the number
        isBehindNumber = false;
        if (char const* const place = std::strchr(ESCAPED, *text)) {
            escaped.append('\\').append(LETTERS[place - ESCAPED]);
        } else if (byte < 0x20 || byte >= 0x80) {
            escaped.append("\\x").appendInteger(byte, 2, 16);
            isBehindNumber = true;
        } else {
            escaped.append(*text);
        }
    }
    // The member changes only here, so an append that throws leaves the old text.
    m_text = std::move(escaped.append(quote));
}

void PSEscape::print(PrintStream& stream)
{
    stream.print(m_text);
}

}
