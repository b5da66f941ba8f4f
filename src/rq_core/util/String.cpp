/*
 * Adds converted UTF-16 units to the end of a text and makes texts of single values. Both
 * conversions take from makeRoom() how many units to use, write behind the old end and let
 * setEnd() set the new length.
 */
#include "rq_core/util/String.h"

#include "rq_core/util/outgoing_text.h"

#include <algorithm>
#include <new>

namespace qel {

String const& String::EMPTY_STRING()
{
    static String const& empty = *new String;
    return empty;
}

String& String::appendUTF8(unsigned short const* text, int count)
{
    if (count <= 0 || makeRoom(count) == 0)
        return *this;
    // Most texts are ASCII and fit right away.
    auto const units = static_cast<std::size_t>(count);
    auto const room = static_cast<std::size_t>(m_capacity - m_length);
    // The result is the size that the whole text needs, even if that is more than the room. Two
    // euro signs need 6 bytes: with room for 4 the text is converted a second time below.
    std::size_t size = textToBytes(text, units, m_buffer + m_length, room + 1);
    if (size > room) {
        m_buffer[m_length] = 0; // the text stays as it was when memory runs out
        if (size > INT_MAX)
            throw std::bad_alloc();
        size = static_cast<std::size_t>(makeRoom(static_cast<int>(size)));
        textToBytes(text, units, m_buffer + m_length, size + 1);
    }
    setEnd(m_length + static_cast<int>(size));
    return *this;
}

String& String::appendLatin1(unsigned short const* text, int count)
{
    count = count > 0 ? makeRoom(count) : 0;
    if (count == 0)
        return *this;
    char* end = m_buffer + m_length;
    for (unsigned short const* const textEnd = text + count; text != textEnd; ++text) {
        if (*text != 0)
            *end++ = *text > 0xFF ? '?' : static_cast<char>(*text);
    }
    // Zeros are skipped, so the length comes from `end`: 0x41, 0, 0x20AC adds "A?", two bytes.
    setEnd(static_cast<int>(end - m_buffer));
    return *this;
}

String String::valueOf(char value)
{
    String text;
    text.append(value);
    return text;
}

String String::valueOf(bool value)
{
    return value ? "true" : "false";
}

String String::valueOf(double value)
{
    String text;
    text.appendDouble(value);
    return text;
}

}
