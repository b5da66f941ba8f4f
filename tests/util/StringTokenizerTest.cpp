/*
 * Checks how text is cut into tokens, both for byte strings and for strings of 16-bit units.
 * Tables pair an input with the tokens it must give, and one helper drains a tokenizer of either
 * width into byte strings, so the same expected list serves both. Other tests drive a single
 * tokenizer call by call; there the order matters, because a read moves the position and may bring
 * new delimiters. The last test joins the tokens of random texts and compares them with the
 * source.
 */
#include "rq_core/util/StringTokenizer.h"

#include "util/Texts.h"
#include "util/Throws.h"

#include <random>
#include <vector>

using qel::String;
using qel::StringTokenizer;
using qel::WString;
using qel::WStringTokenizer;

namespace {

// Wide tokens become bytes through toString(), and a unit that has no byte comes out as "?", which
// is how U+0120 shows up in an expected token below.
template<typename Tokenizer>
std::vector<std::string> tokensOf(Tokenizer tokenizer)
{
    std::vector<std::string> tokens;
    while (tokenizer.hasMoreTokens())
        tokens.push_back(textOf(tokenizer.nextToken().toString()));
    return tokens;
}

}

TEST(StringTokenizer, CutsAtDelimiters)
{
    struct {
        char const* text;
        // Null means that nothing cuts, so "a b" stays whole; leaving the argument out would cut
        // at blanks.
        char const* delimiters;
        // When true, each delimiter is a token of its own, so "--" gives two. When false, a run of
        // delimiters only separates and leaves no empty tokens, so ",,," gives none.
        bool returned;
        std::vector<std::string> tokens;
    } const cases[] = {
        {" a,b,,c ", ", ", false, {"a", "b", "c"}},
        {"2024-01:5Z", "+-:.TZ", true, {"2024", "-", "01", ":", "5", "Z"}},
        {"--", "-", true, {"-", "-"}},
        {",,,", ",", false, {}},
        {"", ",", true, {}},
        {"a b", nullptr, false, {"a b"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(tokensOf(StringTokenizer(c.text, c.delimiters, c.returned)), c.tokens);
        EXPECT_EQ(tokensOf(WStringTokenizer(c.text, c.delimiters, c.returned)), c.tokens);
        EXPECT_EQ(StringTokenizer(c.text, c.delimiters, c.returned).countTokens(), static_cast<int>(c.tokens.size()));
    }
    EXPECT_EQ(tokensOf(StringTokenizer("a b,c", ",")), (std::vector<std::string>{"a b", "c"}));
    // The default delimiters include tab, carriage return, line feed, blank and form feed, but not
    // the vertical tab, so "d\ve" stays one token.
    EXPECT_EQ(tokensOf(StringTokenizer("a\tb\r\n c\fd\ve")), (std::vector<std::string>{"a", "b", "c", "d\ve"}));
    EXPECT_EQ(tokensOf(WStringTokenizer(units(u"a\u0120b c"))),
        (std::vector<std::string>{"a?b", "c"})); // U+0120 is no blank, though its low byte is
}

TEST(StringTokenizer, KeepsQuotedTextTogether)
{
    struct {
        // A quote character also opens a token in the middle of a word: "a|b c|d" is cut before
        // and after the quoted part although no blank stands there.
        char const* text;
        std::vector<std::string> bare;
        std::vector<std::string> quoted;
    } const cases[] = {
        {"say |hello world| now", {"say", "hello world", "now"}, {"say", "|hello world|", "now"}},
        {"|a~b|", {"a~b"}, {"|a~b|"}}, // another quote character does not close it
        {"a|b c|d", {"a", "b c", "d"}, {"a", "|b c|", "d"}},
        {"|a b", {"a b"}, {"|a b"}}, // never closed: runs to the end
        {"|| x", {"", "x"}, {"||", "x"}},
        {"x |", {"x", ""}, {"x", "|"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(tokensOf(StringTokenizer(c.text, " ", "|~")), c.bare);
        EXPECT_EQ(tokensOf(WStringTokenizer(c.text, " ", "|~", false, true)), c.quoted);
    }
    // A character that is both opens a quoted token only where delimiters are returned.
    EXPECT_EQ(tokensOf(StringTokenizer("|a b|", " |", "|", false, false)), (std::vector<std::string>{"a", "b"}));
    // Here "|" is looked at as a quote first, so the blank inside is kept. In the call above it
    // merely separates, and the blank cuts "a" from "b".
    EXPECT_EQ(tokensOf(StringTokenizer("|a b|", " |", "|", true, false)), (std::vector<std::string>{"a b"}));
}

TEST(StringTokenizer, ReadsTheLastTokenAgainWithOtherDelimiters)
{
    StringTokenizer tokenizer("a-b c-d");
    EXPECT_STREQ(tokenizer.nextToken("-").value(), "a"); // nothing was read yet
    // New delimiters send the tokenizer back to the start of the last token: "a" was read up to
    // "-", and from the same place a blank now ends "a-b".
    EXPECT_STREQ(tokenizer.nextToken(" ").value(), "a-b");
    // This question finds "c-d" ahead of time. The next call must cut that token anew with its own
    // delimiters, not hand it out whole.
    EXPECT_TRUE(tokenizer.hasMoreTokens());
    EXPECT_STREQ(tokenizer.nextToken("-").value(), "c"); // the token that was waiting
    EXPECT_STREQ(tokenizer.nextToken(nullptr).value(), "c-d");

    StringTokenizer quoted("|a b| c", " ", "|", false, false);
    EXPECT_STREQ(quoted.nextToken().value(), "a b");
    EXPECT_STREQ(quoted.nextToken(" ").value(), "a"); // the opening quote is not read again
}

TEST(StringTokenizer, CountsWithoutMovingOn)
{
    StringTokenizer tokenizer("a b c");
    tokenizer.nextToken();
    EXPECT_TRUE(tokenizer.hasMoreTokens());
    EXPECT_EQ(tokenizer.countTokens(), 2);
    EXPECT_STREQ(tokenizer.nextToken().value(), "b");
    EXPECT_STREQ(tokenizer.nextToken().value(), "c");
    // Reading past the end throws and leaves the tokenizer at its end, so it can still be asked
    // for more tokens afterwards.
    expectException(15, "No more tokens", [&] { tokenizer.nextToken(); });
    EXPECT_FALSE(tokenizer.hasMoreTokens());
}

TEST(StringTokenizer, LosesNoCharacterOfAnyText)
{
    // The fixed seed gives the same texts in each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int run = 0; run < 5000; ++run) {
        String text;
        for (unsigned int length = random() % 12; length > 0; --length)
            text.append("ab ,|~\xE9"[random() % 7]);
        // With delimiters returned and quotes kept, each character belongs to some token, so
        // joining the tokens must give the text again, including unclosed quotes and the byte
        // above 0x7F.
        StringTokenizer tokenizer(text, " ,", "|~", true, true);
        String joined;
        while (tokenizer.hasMoreTokens())
            joined.append(tokenizer.nextToken());
        ASSERT_EQ(textOf(joined), textOf(text));
    }
}
