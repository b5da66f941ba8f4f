/*
 * Reads short texts through an XmlParserBuffer and checks the positions it returns, the errors it
 * throws and what it keeps in memory. Positions count from the beginning of the text and stay
 * valid while the buffer moves on; methods that skip or parse return the position behind what they
 * accepted. The save offset marks how far back the caller still needs the text, and it only moves
 * forward.
 */
#include "rq_core/io/xml/XmlParserBuffer.h"

#include "io/PiecewiseInput.h"
#include "rq_core/io/xml/XmlParserException.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <functional>

using qel::XmlParserBuffer;

TEST(XmlParserBuffer, AcceptsUtf8Only)
{
    for (std::string const text : {"<?xml?>", "\xEF\xBB\xBF<?xml?>"}) {
        PiecewiseInput input(text, 1); // short reads say nothing about the encoding
        XmlParserBuffer buffer(input);
        // The byte order mark isn't counted: both texts have "<" at 0 and their last character at
        // 6.
        EXPECT_EQ(buffer.skipRequiredString(0, "<?xml"), 5);
        EXPECT_TRUE(buffer.hasUnit(6));
        EXPECT_FALSE(buffer.hasUnit(7));
        EXPECT_EQ(buffer.unitAt(7), 0);
    }
    for (std::string const text : {"", "<?x", "<a/>", "\xFE\xFF\x00<\x00?", "\xFF\xFE<\x00"}) {
        PiecewiseInput input(text);
        XmlParserBuffer buffer(input);
        // Construction alone doesn't throw. The encoding is examined with the first access to the
        // text.
        expectException(15, "Encoding not supported", [&] { buffer.hasUnit(0); });
    }
}

TEST(XmlParserBuffer, FindsAndRefuses)
{
    PiecewiseInput input("<?xm a='1\" 'b=\"\"\n \r\tcd");
    XmlParserBuffer buffer(input);
    int begin = 0;
    int end = 0;
    EXPECT_EQ(buffer.skipOptionalWhitespace(0), 0);
    EXPECT_EQ(buffer.skipRequiredWhitespace(4), 5);
    EXPECT_EQ(buffer.skipRequiredChar(5, "abc"), 6);
    EXPECT_EQ(buffer.skipRequiredChar(6, '='), 7);
    // The string starts with an apostrophe, so the quote at 9 is content. Begin and end enclose
    // positions 8 to 10, without the delimiters.
    EXPECT_EQ(buffer.parseQuotedString(7, &begin, &end, "1\" "), 12);
    EXPECT_TRUE(buffer.matchString(begin, end, "1\" "));
    EXPECT_FALSE(buffer.matchString(begin, end, "1\""));
    EXPECT_EQ(buffer.parseQuotedString(14, nullptr, nullptr, nullptr), 16);
    EXPECT_EQ(buffer.skipRequiredWhitespace(16), 20);
    // With true it stops at the first character from the set, with false at the first one outside
    // it.
    EXPECT_EQ(buffer.skipChars(0, "\n\r", true), 16);
    EXPECT_EQ(buffer.skipChars(20, "dc", false), 22);
    EXPECT_EQ(buffer.findRequiredString(0, "cd"), 20);
    EXPECT_EQ(buffer.skipRequiredString(0, ""), 0);

    // Positions are [line:column], both from 0. The line feed is at 16, so the end at 22 is [1:5];
    // the carriage return at 18 begins no line. A search or comparison that fails reports where it
    // began.
    struct {
        char const* message;
        std::function<void()> call;
    } const cases[] = {
        {"Expected whitespace [0:2]", [&] { buffer.skipRequiredWhitespace(2); }},
        {"End of stream when expecting whitespace [1:5]", [&] { buffer.skipOptionalWhitespace(22); }},
        {"Expecting character 'x' [0:4]", [&] { buffer.skipRequiredChar(4, 'x'); }},
        {"End of stream when expecting 'x' [1:5]", [&] { buffer.skipRequiredChar(22, 'x'); }},
        {"Expecting one of [xy] [1:0]", [&] { buffer.skipRequiredChar(17, "xy"); }},
        {"End of stream when expecting one of [xy] [1:5]", [&] { buffer.skipRequiredChar(22, "xy"); }},
        {"Expected value 'cx' [1:3]", [&] { buffer.skipRequiredString(20, "cx"); }},
        {"End of stream when expecting value 'cde' [1:3]", [&] { buffer.skipRequiredString(20, "cde"); }},
        {"End of stream when expecting 'ca' [0:2]", [&] { buffer.findRequiredString(2, "ca"); }},
        {"Expected quoted string [0:5]", [&] { buffer.parseQuotedString(5, nullptr, nullptr, nullptr); }},
        {"Expected quoted string [0:11]", [&] { buffer.parseQuotedString(11, nullptr, nullptr, nullptr); }},
        {"Expected value '2' [0:7]", [&] { buffer.parseQuotedString(7, nullptr, nullptr, "2"); }},
    };
    // The second round runs with the save offset at 2, the smallest position used in the cases.
    for (bool const isMoved : {false, true}) {
        for (auto const& c : cases) {
            std::string message = c.message;
            // The last bracket is searched for because "[xy]" contains one too.
            message.insert(message.rfind('['), "at ");
            expectException(9, message.c_str(), c.call);
        }
        // Lines and columns are counted on from the save offset.
        if (!isMoved)
            buffer.setSaveOffset(2);
    }
    expectException(15, "Invalid offset in XmlParserBuffer::setSaveOffset", [&] { buffer.setSaveOffset(1); });
}

TEST(XmlParserBuffer, SlidesAndGrowsOverLongTexts)
{
    std::string text = "<?xm";
    // The letters repeat every 23 characters, so text shifted by a power of two wouldn't match.
    for (int i = 0; i < 100'000; ++i)
        text += static_cast<char>('a' + i % 23);
    text += "\n!";
    PiecewiseInput input(text, 1000);
    XmlParserBuffer buffer(input);
    auto const charAt = [&](int position) { return static_cast<char>(buffer.unitAt(position)); };

    EXPECT_EQ(charAt(40'000), text[40'000]);
    ASSERT_NE(buffer.textAt(0), nullptr);
    // Until here the buffer had to grow to keep everything from 0 on. Now it may let go of what
    // lies before 40'000, and textAt() returns null there.
    buffer.setSaveOffset(40'000);
    EXPECT_EQ(charAt(70'000), text[70'000]);
    EXPECT_EQ(buffer.textAt(39'999), nullptr);
    EXPECT_EQ(charAt(40'000), text[40'000]);
    // Returns the character that was replaced, so that a caller can put it back.
    EXPECT_EQ(buffer.setChar(40'000, 0), text[40'000]);
    EXPECT_EQ(buffer.unitAt(40'000), 0);
    EXPECT_EQ(buffer.findRequiredString(40'001, "\n!"), 100'004);
    expectException(9, "x at [1:1]", [&] { buffer.throwParserException("x", 100'006); });
    // The end may be terminated in place too.
    EXPECT_EQ(buffer.setChar(100'006, 0), 0);
}
