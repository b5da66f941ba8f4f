/*
 * Builds the value of a `font-family` property from UTF-16 names, and holds the replacements for
 * known families. The value has up to three parts: the preferred names, the family in quotes, and
 * a ready list of fallbacks. The preferred names come as one comma-separated text that is cut into
 * items, and each item is written quoted or as plain words, depending on how it was given and
 * whether it is a reserved word. Both ways share the same escaping helpers. The fallbacks bypass
 * them, being constants already in CSS form.
 */
#include "rq_core/style/CSSFontStack.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/WString.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <span>

namespace qel {

namespace {

// `family` is compared with the bare name, so it has no quotes. `fallbacks` is copied into the
// value as it stands, so names with spaces in it must bring their own.
struct Row {
    char const* family;
    char const* fallbacks;
};

// The first match wins, so a second row for the same family would have no effect. Each list ends
// in a generic family, which still works when none of the named fonts is installed.
constexpr Row ROWS[] = {
    {"Albany MT", R"(Arial, "Helvetica Neue", Helvetica, sans-serif)"},
    {"Albany WT", R"(Arial, "Helvetica Neue", Helvetica, sans-serif)"},
    {"Albany WT J", R"(Arial, "Helvetica Neue", Helvetica, sans-serif)"},
    {"Albany WT K", R"(Arial, "Helvetica Neue", Helvetica, sans-serif)"},
    {"Albany WT SC", R"(Arial, "Helvetica Neue", Helvetica, sans-serif)"},
    {"Albany WT TC", R"(Arial, "Helvetica Neue", Helvetica, sans-serif)"},
    {"Arial", R"("Helvetica Neue", Helvetica, sans-serif)"},
    {"Arial Black", R"("Arial Bold", Gadget, sans-serif)"},
    {"Arial Narrow", R"("Liberation Sans Narrow", Arial, sans-serif)"},
    {"Arial Rounded MT Bold", R"("Helvetica Rounded", Arial, sans-serif)"},
    {"Avant Garde", R"(Avantgarde, "Century Gothic", CenturyGothic, "AppleGothic", sans-serif)"},
    {"Calibri", R"(Candara, Segoe, "Segoe UI", Optima, Arial, sans-serif)"},
    {"Candara", R"(Calibri, Segoe, "Segoe UI", Optima, Arial, sans-serif)"},
    {"Century Gothic", R"(CenturyGothic, AppleGothic, sans-serif)"},
    {"Franklin Gothic Medium", R"("Franklin Gothic", "ITC Franklin Gothic", Arial, sans-serif)"},
    {"Futura", R"("Trebuchet MS", Arial, sans-serif)"},
    {"Geneva", R"(Tahoma, Verdana, sans-serif)"},
    {"Gill Sans", R"("Gill Sans MT", Calibri, sans-serif)"},
    {"Helvetica Neue", R"(Helvetica, Arial, sans-serif)"},
    {"Impact",
        R"(Haettenschweiler, "Franklin Gothic Bold", Charcoal, "Helvetica Inserat", "Bitstream Vera Sans Bold", "Arial Black", sans-serif)"},
    {"Liberation Sans", R"(Arial, "Helvetica Neue", Helvetica, sans-serif)"},
    {"Liberation Sans Narrow", R"("Arial Narrow", Arial, sans-serif)"},
    {"Lucida Grande", R"("Lucida Sans Unicode", "Lucida Sans", Geneva, Verdana, sans-serif)"},
    {"Optima", R"(Segoe, "Segoe UI", Candara, Calibri, Arial, sans-serif)"},
    {"Segoe UI", R"(Frutiger, "Frutiger Linotype", "Dejavu Sans", "Helvetica Neue", Arial, sans-serif)"},
    {"Tahoma", R"(Verdana, Segoe, sans-serif)"},
    {"Trebuchet MS", R"("Lucida Grande", "Lucida Sans Unicode", "Lucida Sans", Tahoma, sans-serif)"},
    {"Verdana", R"(Geneva, sans-serif)"},
    {"Baskerville", R"("Baskerville Old Face", "Hoefler Text", Garmond, "Times New Roman", serif)"},
    {"Big Caslon", R"("Book Antiqua", "Palatino Linotype", Georgia, serif)"},
    {"Bodoni MT", R"(Didot, "Didot LT STD", "Hoefler Text", Garamond, "Times New Roman", serif)"},
    {"Book Antiqua", R"(Palatino, "Palatino Linotype", "Palatino LT STD", Georgia, serif)"},
    {"Calisto MT", R"("Bookman Old Style", Bookman, "Goudy Old Style", Garamond, "Hoefler Text", "Bitstream Charter", Georgia, serif)"},
    {"Cambria", R"(Georgia, serif)"},
    {"Didot", R"("Didot LT STD", "Hoefler Text", Garamond, "Times New Roman", serif)"},
    {"Garamond", R"(Baskerville, "Baskerville Old Face", "Hoefler Text", "Times New Roman", serif)"},
    {"Georgia", R"(Times, "Times New Roman", serif)"},
    {"Goudy Old Style", R"(Garamond, "Big Caslon", "Times New Roman", serif)"},
    {"Hoefler Text", R"("Baskerville Old Face", Garamond, "Times New Roman", serif)"},
    {"Liberation Serif", R"("Times New Roman", TimesNewRoman, Times, Baskerville, Georgia, serif)"},
    {"Lucida Bright", R"(Georgia, serif)"},
    {"Palatino", R"("Palatino Linotype", "Palatino LT STD", "Book Antiqua", Georgia, serif)"},
    {"Perpetua", R"(Baskerville, "Big Caslon", "Palatino Linotype", Palatino, "URW Palladio L", "Nimbus Roman No9 L", serif)"},
    {"Rockwell", R"("Courier Bold", Courier, Georgia, Times, "Times New Roman", serif)"},
    {"Rockwell Extra Bold", R"("Rockwell Bold", monospace)"},
    {"TimesNewRoman", R"("Times New Roman", Times, Baskerville, Georgia, serif)"},
    {"Times New Roman", R"(TimesNewRoman, Times, Baskerville, Georgia, serif)"},
    {"Andale Mono", R"(AndaleMono, monospace)"},
    {"Andale Duospace WT", R"(AndaleMono, monospace)"},
    {"Andale Duospace WT J", R"(AndaleMono, monospace)"},
    {"Andale Duospace WT K", R"(AndaleMono, monospace)"},
    {"Andale Duospace WT SC", R"(AndaleMono, monospace)"},
    {"Andale Duospace WT TC", R"(AndaleMono, monospace)"},
    {"Consolas", R"(Monaco, monospace)"},
    {"Courier New", R"(Courier, "Lucida Sans Typewriter", "Lucida Typewriter", monospace)"},
    {"Cumberland MT", R"(Courier, "Lucida Sans Typewriter", "Lucida Typewriter", monospace)"},
    {"Letter Gothic MT", R"(Courier, "Lucida Sans Typewriter", "Lucida Typewriter", monospace)"},
    {"Liberation Mono", R"("Courier New", Courier, "Lucida Sans Typewriter", "Lucida Typewriter", monospace)"},
    {"Lucida Sans Console", R"("Lucida Sans Typewriter", Monaco, "Bitstream Vera Sans Mono", monospace)"},
    {"Lucida Sans Typewriter", R"("Lucida Console", Monaco, "Bitstream Vera Sans Mono", monospace)"},
    {"Monaco", R"(Consolas, "Lucida Console", monospace)"},
    {"Copperplate", R"("Copperplate Gothic Light", fantasy)"},
    {"Papyrus", R"(fantasy)"},
    {"Brush Script MT", R"(cursive)"},
    {"Simplified Arabic", R"("Aleem Urdu Unicode", Andalus, Diwani, "Al Bayan", Baghdad, Nadeem, cursive)"},
};

/// For families that are not listed.
constexpr char const* DEFAULT_FALLBACKS = R"("Albany MT", Arial, "Helvetica Neue", Helvetica, sans-serif)";

using Text = std::span<unsigned short const>;

// Takes one code point off the front of `text`, which must not be empty. The units D83D DE00 come
// out as 1F600 and shorten the text by two; a surrogate without its partner is returned as it is
// and counts as one unit.
unsigned int takeCharacter(Text& text)
{
    unsigned int const unit = text[0];
    bool const isPair = text.size() > 1 && isHighSurrogate(unit) && isLowSurrogate(text[1]);
    unsigned int const character = isPair ? joinSurrogates(unit, text[1]) : unit;
    text = text.subspan(isPair ? 2 : 1);
    return character;
}

void appendHexEscape(String& out, unsigned int character)
{
    // Eight hex digits hold any 32-bit number. No terminating zero is written, hence the explicit
    // length below.
    char digits[8];
    char const* const end = std::to_chars(digits, std::end(digits), character, 16).ptr;
    // The space ends the escape and isn't part of the name. Without it, é followed by a would
    // become \e9a, which is one different character.
    out.append('\\').append(digits, static_cast<int>(end - digits)).append(' ');
}

/// Writes a character of a name: as it is if `isPlain`, else with a backslash. Characters that aren't ASCII, or might end the sheet, become
/// a backslash and their number.
void appendCharacter(String& out, unsigned int character, bool isPlain)
{
    // Tested first, so that a character outside printable ASCII gets a number even where the
    // caller calls it plain.
    if (character < ' ' || character > '~' || character == '<')
        return appendHexEscape(out, character);
    // A backslash before 0 to 9 or a to f would start a numeric escape, so callers must pass these
    // as plain or use appendHexEscape().
    if (!isPlain)
        out.append('\\');
    out.append(static_cast<char>(character));
}

// Writes a CSS string. The quote in use and the backslash get a backslash, so a"b in double quotes
// becomes "a\"b", while an apostrophe there stays as it is.
void appendQuoted(String& out, Text name, char quote)
{
    out.append(quote);
    while (!name.empty()) {
        unsigned int const character = takeCharacter(name);
        appendCharacter(out, character, character != '\\' && character != static_cast<unsigned char>(quote));
    }
    out.append(quote);
}

/// A name without quotes is a row of words, each an identifier.
void appendWords(String& out, Text name)
{
    for (bool atStart = true; !name.empty();) {
        unsigned int const character = takeCharacter(name);
        // An identifier can't begin with a digit, and a mere backslash would make the digit a hex
        // number. So "8 Bit" becomes \38  Bit: the first space ends the escape, the second
        // separates the words.
        if (atStart && isDigit(character))
            appendHexEscape(out, character);
        else
            appendCharacter(
                out, character, isLetterOrDigit(character) || character == ' ' || character == '_' || (character == '-' && !atStart));
        atStart = character == ' ';
    }
}

/// Takes the first item off a list. A comma between quotes belongs to the name.
Text takeItem(Text& list)
{
    auto place = std::find_if(list.begin(), list.end(), [](unsigned short unit) { return unit != ' '; });
    if (place != list.end() && (*place == '"' || *place == '\'')) {
        auto const closing = std::find(place + 1, list.end(), *place);
        // Without a closing quote the opening one is an ordinary character, and the item ends at
        // the next comma.
        if (closing != list.end())
            place = closing;
    }
    // The item keeps its leading spaces. From the list "A, B", C the search starts at the closing
    // quote, so the item is "A, B" with its quotes.
    Text const item(list.begin(), std::find(place, list.end(), ','));
    // Drops the comma too, if there is one. A list that isn't empty gets shorter even when the
    // item is empty, and the loop in appendList() relies on that.
    list = list.subspan(std::min(item.size() + 1, list.size()));
    return item;
}

/// Words that stand for a whole value, whatever the property. As the name of a font they need quotes.
bool isReserved(Text name)
{
    constexpr char const* WORDS[] = {"inherit", "initial", "unset", "revert", "revert-layer", "default"};
    WString const text(name.data(), 0, static_cast<int>(name.size()));
    return std::any_of(std::begin(WORDS), std::end(WORDS), [&](char const* word) { return text.equalsIgnoreCase(word); });
}

/// Appends the names of a list and tells whether there were any.
bool appendList(String& out, Text list)
{
    bool hasNames = false;
    while (!list.empty()) {
        Text name = takeItem(list);
        while (!name.empty() && name.back() == ' ')
            name = name.first(name.size() - 1);
        // Blank items vanish together with their comma: A, ,B becomes A,B.
        if (name.empty())
            continue;
        if (hasNames)
            out.append(',');
        hasNames = true;
        // Needs no test for an empty name, because the trimming above leaves a last character that
        // isn't a space.
        for (; name.front() == ' '; name = name.subspan(1))
            out.append(' ');
        // The size test keeps a lone quote from counting as both the opening and the closing one.
        bool const isQuoted = name.size() > 1 && name.front() == name.back() && (name.front() == '"' || name.front() == '\'');
        if (isQuoted)
            appendQuoted(out, name.subspan(1, name.size() - 2), static_cast<char>(name.front()));
        else if (isReserved(name))
            appendQuoted(out, name, '"');
        else
            appendWords(out, name);
    }
    return hasNames;
}

// The view points into the string's own buffer, so it must not outlive `text`.
Text unitsOf(WString const& text)
{
    return {text.value(), static_cast<std::size_t>(text.length())};
}

}

bool CSSFontStack::fontFamilyToFontStack(WString const& family, WString const& preferredName, String& out)
{
    // A preferred name of only blanks and commas writes nothing, and then the separator must be
    // left out too: a value can't start with a comma.
    if (appendList(out, unitsOf(preferredName)))
        out.append(", ");
    if (family.length() > 0)
        appendQuoted(out, unitsOf(family), '"');
    else
        out.append("Arial");
    // For Verdana with My Font preferred, the value is My Font, "Verdana", Geneva, sans-serif. An
    // empty family matches no row, so Arial is followed by the default list.
    auto const* row = std::find_if(std::begin(ROWS), std::end(ROWS), [&](Row const& known) { return family.equals(known.family); });
    out.append(", ").append(row != std::end(ROWS) ? row->fallbacks : DEFAULT_FALLBACKS);
    return true;
}

}
