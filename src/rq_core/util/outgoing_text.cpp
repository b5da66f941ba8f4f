#include "rq_core/util/outgoing_text.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/WString.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace qel {

namespace {

constexpr unsigned int LONE_SURROGATE_MARKER = '?';
constexpr char ZERO_MARKER = '?';
constexpr int LONGEST_CHARACTER = 4;

/// How many bytes a character of UTF-8 has, going by the first two. 0 when none begins with them.
int lengthFromStart(unsigned int first, unsigned int second)
{
    if (first >= 0xC2 && first <= 0xDF)
        return 2;
    // The second byte rules out what a shorter form would do for, surrogates, and what lies beyond U+10FFFF.
    if (first >= 0xE0 && first <= 0xEF)
        return (first == 0xE0 && second < 0xA0) || (first == 0xED && second > 0x9F) ? 0 : 3;
    if (first >= 0xF0 && first <= 0xF4)
        return (first == 0xF0 && second < 0x90) || (first == 0xF4 && second > 0x8F) ? 0 : 4;
    return 0;
}

// Real text can spell characters, too, where a word ends before a no-break space or a guillemet:
//
//     LIBERTÉ !      "É" and the no-break space are the bytes of "ɠ"
//     »Spaß«         "ß«" are those of an accent in an African script
//     « liberté »    "é", the no-break space and "»" are those of "頻"
//
// Bytes look different: letters of other scripts stand beside each other, and not behind Latin letters.

constexpr unsigned short NO_BREAK_SPACE = 0xA0;
/// What can follow the last letter of a word: no-break spaces, soft hyphens, "NESCAFÉ®", "EMPLOYÉ·E".
constexpr std::u16string_view SIGNS = u"\u00A0\u00AD«»®·";

/// These units begin the bytes of letters that do stand behind Latin ones: the "ʻ" of "Oʻahu", Greek and Cyrillic letters.
constexpr std::u16string_view LIKELY_BYTES = u"ÊÎÐ";

bool contains(std::u16string_view units, char16_t unit)
{
    return units.find(unit) != units.npos;
}

bool isLetter(unsigned int unit)
{
    return hasCharType(unit, CHARTYPE_LETTER) || unit >= 0xC0;
}

/// Whether a number stands before `text`, also with a blank between them.
bool isBehindNumber(unsigned short const* begin, unsigned short const* text)
{
    if (text != begin && (text[-1] == ' ' || text[-1] == NO_BREAK_SPACE))
        --text;
    return text != begin && isDigit(text[-1]);
}

/// Whether the `length` units at `text`, which spell a character, are text all the same.
bool isRealText(unsigned short const* begin, unsigned short const* text, int length, unsigned short const* end)
{
    unsigned int const before = text == begin ? 0 : text[-1];
    unsigned int const after = text + length == end ? 0 : text[length];
    bool const isBehindBytes = isContinuation(before) && before != NO_BREAK_SPACE;
    bool const isBesideBytes = isBehindBytes || (after >= 0xC0 && after <= 0xFF);
    // "1250 Å²" could be "ų", but that is the end of a word, or stands alone as in "lapai (-ų)".
    if (text[0] == u'Å' && contains(u"²³", text[1]))
        return isBehindNumber(begin, text) && !isLetter(after);
    // "1½×¾" and "Ø½" would be no character and an Arabic letter that hardly any language has.
    if (contains(u"¼½¾", text[1]) && (text[0] == u'×' || (text[0] == u'Ø' && !isBehindBytes)))
        return true;
    if (text[0] < u'È' || isBesideBytes)
        return false;

    bool const isBehindSmall = before >= 'a' && before <= 'z';
    bool const endsWord = isLetter(before) || text[0] == u'È' || text[0] == u'à'; // these two are words by themselves
    if (text[0] == u'ß')
        return endsWord;
    if (text[0] == u'×') // "3 × 4"
        return before == NO_BREAK_SPACE && text[1] == NO_BREAK_SPACE;
    // "QUANTITÉ¹" has a note, but "Û²" is the digit of "A۲".
    bool const isNote = contains(u"¹²³", text[1]) && text[0] != u'Û' && isLetter(before) && !isLetter(after);
    if (length == 2)
        return endsWord && !isBehindSmall && !contains(LIKELY_BYTES, text[0]) && (isNote || contains(SIGNS, text[1]));
    if (text[1] == NO_BREAK_SPACE)
        return (endsWord || before == NO_BREAK_SPACE) && contains(u"\u00A0«»", text[2]);
    return isBehindSmall && contains(SIGNS, text[1]) && text[2] == NO_BREAK_SPACE; // "«liberté» :"
}

unsigned char* writeCharacter(unsigned char* out, unsigned short const*& text, unsigned short const* end)
{
    unsigned int character = *text++;
    if (isHighSurrogate(character) && text != end && isLowSurrogate(*text))
        character = joinSurrogates(character, *text++);
    else if (isHighSurrogate(character) || isLowSurrogate(character))
        character = LONE_SURROGATE_MARKER;
    return writeUTF8(out, character);
}

/// Writes units that begin like a character of UTF-8, a byte each.
unsigned char* writeSpelled(unsigned char* out, unsigned short const* begin, unsigned short const*& text, unsigned short const* end)
{
    int const length = lengthFromStart(text[0], text[1]);
    bool const isSpelled = length > 0 && end - text >= length && std::all_of(text + 2, text + length, isContinuation);
    if (!isSpelled || isRealText(begin, text, length, end))
        return writeCharacter(out, text, end);
    text += length;
    return std::transform(text - length, text, out, [](unsigned short unit) { return static_cast<unsigned char>(unit); });
}

}

unsigned char* writeOutgoing(unsigned char* out, unsigned short const* begin, unsigned short const*& text, unsigned short const* end)
{
    bool const mayBeBytes = text[0] <= 0xFF && end - text > 1 && isContinuation(text[1]);
    return mayBeBytes ? writeSpelled(out, begin, text, end) : writeCharacter(out, text, end);
}

std::size_t textToBytes(unsigned short const* text, std::size_t count, char* bytes, std::size_t room)
{
    std::size_t length = 0;
    unsigned short const* const begin = text;
    unsigned short const* const end = text + count;
    while (text != end) {
        // Most text is ASCII, which needs no closer look. Without a zero its neighbours could be a word that nobody checked.
        if (*text < 0x80) {
            if (length < room)
                bytes[length] = *text ? static_cast<char>(*text) : ZERO_MARKER;
            ++text;
            ++length;
            continue;
        }
        unsigned char encoded[LONGEST_CHARACTER];
        unsigned short const* next = text;
        auto const size = static_cast<std::size_t>(writeOutgoing(encoded, begin, next, end) - encoded);
        text = next;
        if (length < room)
            std::copy_n(encoded, std::min(size, room - length), bytes + length);
        length += size;
    }
    if (room > 0)
        bytes[std::min(length, room - 1)] = 0;
    return length;
}

unsigned char* writeFitting(unsigned char* out, std::size_t room, unsigned short const* text)
{
    unsigned char const* const outEnd = out + room;
    unsigned short const* const begin = text;
    unsigned short const* const end = text + SPStringLength(text);
    while (text != end) {
        unsigned char character[LONGEST_CHARACTER];
        std::ptrdiff_t const size = writeOutgoing(character, begin, text, end) - character;
        if (size > outEnd - out)
            break;
        out = std::copy_n(character, size, out);
    }
    return out;
}

String& appendDecoded(String& bytes, unsigned short const* text, int count)
{
    unsigned char area[256];
    unsigned char const* const full = std::end(area) - LONGEST_CHARACTER;
    for (unsigned short const* const end = text + count; text != end;) {
        unsigned char* out = area;
        while (text != end && out <= full) {
            if (*text < 0x80)
                *out++ = static_cast<unsigned char>(*text++);
            else
                out = writeCharacter(out, text, end);
        }
        bytes.append(reinterpret_cast<char const*>(area), static_cast<int>(out - area));
    }
    return bytes;
}

String const& outgoingText(AbstractObject const& object, String& area)
{
    auto const* const text = dynamic_cast<AbstractString<unsigned short> const*>(&object);
    if (!text)
        return object.toString();
    area.setLength(0);
    return area.appendUTF8(text->value(), text->length());
}

}
