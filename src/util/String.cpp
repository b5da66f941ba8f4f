/*
 * Supplies a shared empty string, Latin-1 appending and conversions from simple values.
 */
#include "util/String.h"

namespace qel {

String const& String::EMPTY_STRING()
{
    // It is never freed, so destructors that run at exit can still use it.
    static String const& empty = *new String;
    return empty;
}

String& String::appendLatin1(unsigned short const* text, int count)
{
    if (count <= 0)
        return *this;
    makeRoom(count);
    char* end = m_buffer + m_length;
    for (unsigned short const* const textEnd = text + count; text != textEnd; ++text) {
        // Zeros are skipped, and each other unit gives one byte, so room for `count` is enough.
        if (*text)
            *end++ = *text > 0xFF ? '?' : static_cast<char>(*text);
    }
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
