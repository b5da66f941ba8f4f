/*
 * Checks how a buffered stream cuts its input into lines or tokens, and how it reads and counts
 * bytes. linesOf calls readLine until it returns false and collects the results, which are
 * compared with a table of modes and then, for random bytes, with what the standard library makes
 * of them. The remaining tests cover an unknown mode, available and closing.
 */
#include "rq_core/io/BufferedInputStream.h"

#include "io/PiecewiseInput.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <random>
#include <sstream>
#include <vector>

using namespace std::string_literals;

namespace {

std::vector<std::string> linesOf(std::string const& bytes, qel::LINETERMINATORtag mode, bool keepTerminator, int portion)
{
    PiecewiseInput source(bytes, portion);
    qel::BufferedInputStream stream(source, 256);
    std::vector<std::string> lines;
    // Starts with old text so that the check after the loop proves that readLine empties the line
    // at the end of the input.
    qel::String line("from before");
    while (stream.readLine(line, mode, keepTerminator))
        lines.push_back(textOf(line));
    EXPECT_EQ(line.length(), 0);
    return lines;
}

}

TEST(BufferedInputStream, SplitsLinesAndTokens)
{
    using namespace qel;
    // In COMPAT mode LF ends a line and CR is dropped wherever it stands, so "\rc\rd" gives "cd".
    // In WS mode each separator ends a token, and two in a row leave an empty one between them.
    // The QWS modes keep blanks within quotes; QWS removes a pair of quotes just where it begins a
    // token, so 'a''b c' becomes a'b c'.
    struct {
        LINETERMINATORtag mode;
        std::string bytes;
        std::vector<std::string> lines;
        // The character that ended the token stays, but removed quotes do not come back: "a b"
        // with a blank behind it gives a b and that blank. COMPAT mode keeps "\n" where the input
        // had "\r\n".
        std::vector<std::string> withTerminators;
    } const cases[] = {
        {LINETERMINATOR_COMPAT, "ab\r\n\n\rc\rd", {"ab", "", "cd"}, {"ab\n", "\n", "cd"}},
        {LINETERMINATOR_CR, "a\nb\r\rc\r", {"a\nb", "", "c"}, {"a\nb\r", "\r", "c\r"}},
        {LINETERMINATOR_LF, "a\rb\n\nc", {"a\rb", "", "c"}, {"a\rb\n", "\n", "c"}},
        {LINETERMINATOR_CRLF, "a\rb\nc\r\n\r\nd\r", {"a\rb\nc", "", "d"}, {"a\rb\nc\r\n", "\r\n", "d"}},
        {LINETERMINATOR_CRLF, "a\r\r\n\r\rb", {"a", "\rb"}, {"a\r\n", "\rb"}}, // only the last of several CR counts
        {LINETERMINATOR_WS, " x\ty\v\"z \"\r\n", {"", "x", "y\v\"z", "\"", ""}, {" ", "x\t", "y\v\"z ", "\"\r", "\n"}},
        {LINETERMINATOR_QWS, "\"a b\" 'c\"\n'd \"\" e", {"a b", "c\"\nd", "", "e"}, {"a b ", "c\"\nd ", " ", "e"}},
        {LINETERMINATOR_QWS, "x\"y z\" 'a''b c' 'd ", {"x\"y z\"", "a'b c'", "d "}, {"x\"y z\" ", "a'b c' ", "d "}},
        {LINETERMINATOR_QWS_KEEPQUOTES, "\"a b\" c'd\te'\"", {"\"a b\"", "c'd\te'\""}, {"\"a b\" ", "c'd\te'\""}},
        // Reading goes on behind a zero byte.
        {LINETERMINATOR_LF, "ab\0cd\n"s, {"ab", "cd"}, {"ab", "cd\n"}},
        {LINETERMINATOR_QWS, "'a \0b' c"s, {"a ", "b' c"}, {"a ", "b' c"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.bytes) + " in mode " + std::to_string(c.mode));
        // Small portions put the border between two reads inside CR LF pairs and quoted tokens,
        // which must not change the result.
        for (int const portion : {1, 2, 100}) {
            EXPECT_EQ(linesOf(c.bytes, c.mode, false, portion), c.lines);
            EXPECT_EQ(linesOf(c.bytes, c.mode, true, portion), c.withTerminators);
        }
    }
}

TEST(BufferedInputStream, SplitsLikeTheStandardLibrary)
{
    // The fixed seed gives the same bytes in each run.
    std::mt19937 random(3);
    std::string bytes(100'000, ' ');
    for (char& byte : bytes) {
        // Seven of eight bytes get the high bit, so they are no separators; the others lie below
        // 64, where blank, tab, CR and LF are. Zero is left out because it ends a line for
        // readLine but not for getline, and "\v" and "\f" because operator>> splits at them.
        do
            byte = static_cast<char>(random() % 8 ? 0x80 | random() : random() % 64);
        while (byte == '\0' || byte == '\v' || byte == '\f');
    }
    std::string text;
    std::vector<std::string> lines;
    for (std::istringstream in(bytes); std::getline(in, text);)
        lines.push_back(text);
    // Compared with == because EXPECT_EQ would print both long lists on a failure.
    EXPECT_TRUE(linesOf(bytes, qel::LINETERMINATOR_LF, false, 1000) == lines);

    std::vector<std::string> words;
    for (std::istringstream in(bytes); in >> text;)
        words.push_back(text);
    std::vector<std::string> tokens = linesOf(bytes, qel::LINETERMINATOR_WS, false, 1000);
    // operator>> skips a run of separators as a whole, while WS mode returns an empty token
    // between two of them.
    std::erase(tokens, "");
    EXPECT_TRUE(tokens == words);
}

TEST(BufferedInputStream, LeavesTheLineAloneInAnUnknownMode)
{
    PiecewiseInput source("ab\ncd");
    qel::BufferedInputStream stream(source, 256);
    qel::String line("untouched");
    EXPECT_FALSE(stream.readLine(line, static_cast<qel::LINETERMINATORtag>(7), false));
    EXPECT_STREQ(line.value(), "untouched");
    // The mode is checked before anything is read, so no input is lost.
    EXPECT_EQ(source.reads, 0);
}

TEST(BufferedInputStream, CountsWhatIsAtHandHereAndBelow)
{
    PiecewiseInput source("0123456789", 4);
    qel::BufferedInputStream stream(source, 256);
    EXPECT_EQ(stream.available(), 10);
    EXPECT_EQ(stream.read(), '0');
    // The byte just read is gone, but what it brought into the buffer still counts together with
    // what is left in the source.
    EXPECT_EQ(stream.available(), 9);
    unsigned char data[20];
    // Fetches the 9 bytes that are left in one call, though the source has portions of 4.
    EXPECT_EQ(stream.read(data, 20), 9);
    stream.close();
    EXPECT_EQ(source.closed, 1);
}
