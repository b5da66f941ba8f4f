/*
 * Converts between the library's strings and the standard ones, which tests can compare and print.
 */
#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

#include <ostream>
#include <string>
#include <vector>

/// UTF-16 literals as the library takes them: units(u"text").
inline unsigned short const* units(char16_t const* text)
{
    // Nothing is copied: the result points at the literal itself.
    return reinterpret_cast<unsigned short const*>(text);
}

/// What a test compares and prints.
inline std::string textOf(qel::AbstractString<char> const& text)
{
    // The length is passed along, so a zero byte inside the text does not end it.
    return std::string(text.value(), static_cast<std::size_t>(text.length()));
}
inline std::u16string textOf(qel::AbstractString<unsigned short> const& text)
{
    return std::u16string(text.value(), text.value() + text.length());
}
inline std::u16string textOf(unsigned short const* text)
{
    // Null gets a text of its own, so a failed comparison can tell it from an empty string.
    return text ? textOf(qel::WString(text)) : u"(null)";
}
inline std::vector<std::string> textsOf(qel::ArrayList<qel::String*> const& list)
{
    std::vector<std::string> texts;
    // The pointers are followed unchecked, so the list may hold no null.
    for (qel::String const* text : list)
        texts.push_back(textOf(*text));
    return texts;
}
