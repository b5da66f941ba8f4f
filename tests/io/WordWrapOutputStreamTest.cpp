/*
 * Checks a stream that breaks text into lines by a width in bytes, at blanks where it can and
 * within a word where it must. The current line is held back until it is complete or the stream
 * ends, so the tests tell what was passed on from what is pending.
 */
#include "rq_core/io/WordWrapOutputStream.h"

#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "util/Throws.h"

TEST(WordWrapOutputStream, BreaksLinesAtBlanks)
{
    // A line is broken as soon as it holds `width` bytes. With 5 and "a b c d", the fifth byte is
    // 'c': "a b" goes out, the blank is dropped, and "c" begins the next line.
    struct {
        int width;
        char const* text;
        char const* lines;
        char const* pending;
    } const cases[] = {
        {10, "hello world again", "hello\nworld\n", "again"}, {10, "hello \t world", "hello\n", "world"}, // the whole run goes
        {5, "abcdefgh", "abcde\n", "fgh"}, {5, "  abcdef", "  abc\n", "def"},                             // only blanks before the word
        {5, "ab   cd", "ab\n", "cd"}, {5, "a b c d", "a b\n", "c d"}, {10, "ab\ncd", "ab\n", "cd"}, {10, "\r\nab\r", "\r\nab\r", ""},
        {1, "a b", "a\n \nb\n", ""}, {0, "a", "a\n", ""}, // as with 1
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.text) + " in " + std::to_string(c.width));
        RecordedOutput output;
        {
            qel::WordWrapOutputStream stream(output, c.width);
            writeText(stream, c.text);
            // Flushing doesn't push out an unfinished line. The destructor does, without a line
            // feed and without closing the output.
            stream.flush();
            EXPECT_EQ(output.take(), c.lines);
        }
        EXPECT_EQ(output.text, c.pending);
        EXPECT_EQ(output.closed, 0);
    }
}

TEST(WordWrapOutputStream, KeepsCharactersWhole)
{
    // With 5, "äö" takes 4 bytes and the first byte of "ü" fills the line, so the whole "ü" moves
    // down.
    struct {
        int width;
        std::string text;
        std::string lines;
    } const cases[] = {
        {8, "中文沒有空格", "中文\n沒有\n空格"}, {6, "中文沒有空格", "中文\n沒有\n空格\n"}, {5, "äöü a\u0308", "äö\nü\na\u0308"},
        {7, "a\U0001F600\U0001F600", "a\U0001F600\n\U0001F600"}, {2, "a中\U0001F600", "a\n中\n\U0001F600\n"}, // wider than the line
        {3, "ab\xE4zz\xFC\x80\x80\x80\x80", "ab\n\xE4zz\n\xFC\x80\x80\n\x80\x80"},                            // not UTF-8
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        RecordedOutput output;
        qel::WordWrapOutputStream stream(output, c.width);
        writeText(stream, c.text);
        stream.close();
        EXPECT_EQ(output.text, c.lines);
    }
}

TEST(WordWrapOutputStream, KeepsTheLineThatAFullDiskRefuses)
{
    RecordedOutput output;
    qel::WordWrapOutputStream stream(output, 5);
    writeText(stream, "ab c");
    output.isFull = true;
    // The first 'd' completes the line and is kept although the call throws. The other two are
    // refused, as the line still can't go out; 'e' later joins "cd".
    for (int i = 0; i < 3; ++i)
        expectException(28, "No space left on device", [&] { stream.write('d'); });
    output.isFull = false;
    stream.write('e');
    stream.close();
    EXPECT_EQ(output.text, "ab\ncde");
    EXPECT_EQ(output.closed, 1);
}
