#include "rq_core/util/outgoing_text.h"

#include "rq_core/util/WString.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>

namespace qel {

namespace {

constexpr unsigned int LONE_SURROGATE_MARKER = '?';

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

/// The number of units that spell one character of UTF-8, a byte each. 0 when these don't.
int spelledLength(unsigned short const* text, unsigned short const* end)
{
    if (end - text < 2)
        return 0;
    int const length = lengthFromStart(text[0], text[1]);
    bool const isSpelled = end - text >= length && std::all_of(text + 1, text + std::max(length, 1), isContinuation);
    return isSpelled ? length : 0;
}

}

unsigned char* writeOutgoing(unsigned char* out, unsigned short const*& text, unsigned short const* end)
{
    if (int const length = spelledLength(text, end)) {
        text += length;
        return std::transform(text - length, text, out, [](unsigned short unit) { return static_cast<unsigned char>(unit); });
    }
    unsigned int character = *text++;
    if (isHighSurrogate(character) && text != end && isLowSurrogate(*text))
        character = joinSurrogates(character, *text++);
    else if (isHighSurrogate(character) || isLowSurrogate(character))
        character = LONE_SURROGATE_MARKER;
    return writeUTF8(out, character);
}

std::size_t textToBytes(unsigned short const* text, std::size_t count, char* bytes, std::size_t room)
{
    std::size_t length = 0;
    unsigned short const* const end = text + count;
    while (text != end) {
        // Most text is ASCII, which needs no closer look. A zero is overwritten by what follows it.
        if (*text < 0x80) {
            char const character = static_cast<char>(*text++);
            if (length < room)
                bytes[length] = character;
            length += character != 0;
            continue;
        }
        unsigned char encoded[4];
        auto const size = static_cast<std::size_t>(writeOutgoing(encoded, text, end) - encoded);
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
    unsigned short const* const end = text + SPStringLength(text);
    while (text != end) {
        unsigned char character[4];
        std::ptrdiff_t const size = writeOutgoing(character, text, end) - character;
        if (size > outEnd - out)
            break;
        out = std::copy_n(character, size, out);
    }
    return out;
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
