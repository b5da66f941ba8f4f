/*
 * Runs a table of attribute texts through the 8-bit and the UTF-16 tokenizer and compares the
 * tokens in order. Each row has two expectations, because the UTF-16 tokenizer drops some
 * punctuation that the other returns.
 */
#include "rq_core/util/AttributeTokenizer.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::AttributeTokenizer;
using qel::WAttributeTokenizer;

namespace {

/// The tokens with a "|" behind each.
template<typename Tokenizer>
std::string tokensOf(Tokenizer tokenizer)
{
    std::string tokens;
    while (tokenizer.hasMoreTokens()) {
        // The text is taken before nextToken() moves on, so a peek that advanced the tokenizer
        // would show up as a mismatch.
        std::string const next = textOf(tokenizer.peekNextToken().toString());
        EXPECT_EQ(textOf(tokenizer.nextToken().toString()), next);
        tokens += next + "|";
    }
    // Past the end both calls must give an empty token rather than fail.
    EXPECT_EQ(tokenizer.peekNextToken().length() + tokenizer.nextToken().length(), 0);
    return tokens;
}

}

TEST(AttributeTokenizer, TellsNumbersWordsAndPunctuation)
{
    struct {
        char const* text;
        char const* tokens;
        char const* utf16Tokens;
    } const cases[] = {
        {"10pt  12pt", "10|pt|12|pt|", "10|pt|12|pt|"},
        {"rgb(255,0, 0)", "rgb|(|255|,|0|,|0|)|", "rgb|255|0|0|"},
        {"50%", "50|%|", "50|"},
        {"#ff0000", "#|ff|0000|", "ff|0000|"},
        {"1.5em -3mm", "1.5|em|-3|mm|", "1.5|em|-3|mm|"},
        {"12mm3", "12|mm|3|", "12|mm|3|"}, // what was cut off is cut again
        {"x-10 margin-left a1b h1 abc.", "x|-10|margin-left|a1b|h|1|abc|.|", "x|-10|margin-left|a1b|h|1|abc|.|"},
        {"1-2 +.5", "1-2|+.5|", "1-2|+.5|"},
        {"1\xE9", "1|\xE9|", "1|\xE9|"},
        {"   ", "", ""},
        {"", "", ""},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(tokensOf(AttributeTokenizer(c.text)), c.tokens);
        EXPECT_EQ(tokensOf(WAttributeTokenizer(c.text)), c.utf16Tokens);
    }
}

TEST(AttributeTokenizer, KeepsItsDelimiters)
{
    AttributeTokenizer tokenizer("a:b");
    // Other delimiters passed to a call yield an empty token and leave the place alone: the plain
    // nextToken() after it still finds "a" and stops before the colon.
    EXPECT_EQ(tokenizer.nextToken("b").length(), 0);
    EXPECT_EQ(tokenizer.countTokens(), 0);
    EXPECT_STREQ(tokenizer.nextToken().value(), "a");
}
