/*
 * Checks how a font family and a list of preferred names become the value of a CSS font-family
 * property. The preferred names come first, mostly without quotes, then the family in quotes, its
 * substitutes and a generic name. The cases cover which substitutes are chosen, how characters are
 * escaped with and without quotes, and how a list of names is split.
 */
#include "rq_core/style/CSSFontStack.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

std::string stackOf(char16_t const* family, char16_t const* preferred = u"")
{
    // The stack is appended to what the string holds already, so these 13 characters must survive
    // and are cut off again.
    String out("font-family: ");
    EXPECT_TRUE(CSSFontStack::fontFamilyToFontStack(units(family), units(preferred), out));
    return textOf(out).substr(13);
}

}

TEST(CSSFontStack, ListsWhatStandsInForAFamily)
{
    // Names are matched by case: "arial" isn't Arial and gets the longer list for unknown
    // families. An empty family is replaced by Arial, without quotes.
    struct {
        char16_t const* family;
        char16_t const* preferred;
        char const* css;
    } const cases[] = {
        {u"Georgia", u"Candara", R"(Candara, "Georgia", Times, "Times New Roman", serif)"},
        {u"Arial", u"", R"("Arial", "Helvetica Neue", Helvetica, sans-serif)"},
        {u"arial", u"", R"("arial", "Albany MT", Arial, "Helvetica Neue", Helvetica, sans-serif)"},
        {u"", u"", R"(Arial, "Albany MT", Arial, "Helvetica Neue", Helvetica, sans-serif)"},
        {u"Rockwell Extra Bold", u"", R"("Rockwell Extra Bold", "Rockwell Bold", monospace)"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(stackOf(c.family, c.preferred), c.css);
}

// WeasyPrint reads every result as the names that went in.
TEST(CSSFontStack, EscapesNames)
{
    // Without quotes, punctuation needs a backslash too, and so does a digit or hyphen that begins
    // a word: 72 becomes \37 2. The space after a hex escape ends it, or a following digit would
    // be read as part of the code. A surrogate pair becomes one escape, \1f600.
    struct {
        char16_t const* name;
        char const* quoted;
        char const* unquoted;
    } const cases[] = {
        {u"a\"b\\c", R"("a\"b\\c")", R"(a\"b\\c)"},
        {u"</style>", R"("\3c /style>")", R"(\3c \/style\>)"},
        {u"\u660E\u671D", R"("\660e \671d ")", R"(\660e \671d )"},
        {u"\u6622", R"("\6622 ")", R"(\6622 )"}, // its low byte is a quote
        {u"\U0001F600\n\x7F", R"("\1f600 \a \7f ")", R"(\1f600 \a \7f )"},
        {u"Bodoni 72 -x-y_z", R"("Bodoni 72 -x-y_z")", R"(Bodoni \37 2 \-x-y_z)"},
        {u"a;b{}", R"("a;b{}")", R"(a\;b\{\})"},
        // Words that mean something to every property, and without quotes end this one. Beside others they don't.
        {u"Initial", R"("Initial")", R"("Initial")"},
        {u"inherit", R"("inherit")", R"("inherit")"},
        {u"DEFAULT", R"("DEFAULT")", R"("DEFAULT")"},
        {u"Unset", R"("Unset")", R"("Unset")"},
        {u"Revert", R"("Revert")", R"("Revert")"},
        {u"revert-layer", R"("revert-layer")", R"("revert-layer")"},
        {u"Initial Sans", R"("Initial Sans")", "Initial Sans"},
    };
    for (auto const& c : cases) {
        std::string const rest = R"(, "Albany MT", Arial, "Helvetica Neue", Helvetica, sans-serif)";
        EXPECT_EQ(stackOf(c.name), c.quoted + rest);
        // As a preferred name it goes without quotes, and the empty family adds the Arial behind
        // it.
        EXPECT_EQ(stackOf(u"", c.name), c.unquoted + std::string(", Arial") + rest);
    }
}

TEST(CSSFontStack, TakesListsOfPreferredNames)
{
    // Empty entries are dropped, and a comma inside quotes doesn't split. Quotes hold a name
    // together if they enclose the whole entry; otherwise they are escaped like other characters,
    // as in "A" B.
    struct {
        char16_t const* preferred;
        char const* css;
    } const cases[] = {
        {u"A,B, C", "A,B, C, "},
        {u", A, ,B ,", " A,B, "},
        {u" , ,", ""},
        {u"\"A, B\", 'C\"', D'E", R"("A, B", 'C"', D\'E, )"},
        {u"\"A\\\"B\"", R"("A\\\"B", )"},
        {u"\"A, B", R"(\"A, B, )"}, // the quote is never closed
        {u"\"A\" B", R"(\"A\" B, )"},
        {u"\"", R"(\", )"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(stackOf(u"Papyrus", c.preferred), c.css + std::string(R"("Papyrus", fantasy)"));
}
