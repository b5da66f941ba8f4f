/*
 * Runs text through the UTF-8 decoder and encoder streams and compares the result with known bytes
 * or units, first for the whole range of characters from U+0020 up, then for malformed input,
 * split pairs, failures and closing. The helper decoded() pulls units out of a source that
 * delivers small portions, and encoded() pushes units into a recording output. Both take sizes as
 * parameters, because the result must not depend on where a read, a write or a buffer cuts a
 * character. Several encoder tests also follow which bytes have reached the output so far, so the
 * order of write, flush and take matters there.
 */
#include "rq_core/io/CodingStreams.h"

#include "io/PiecewiseInput.h"
#include "io/RecordedOutput.h"
#include "util/SystemUtf8.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <vector>

namespace {

/// Everything the decoder makes of `bytes` when the source delivers at most `portion` of them a read. It is read `room` units at a time.
std::u16string decoded(std::string const& bytes, int portion, int room = 1000)
{
    PiecewiseInput source(bytes, portion);
    qel::UTF8DecoderInputStream decoder(source);
    std::u16string text;
    unsigned short part[1000];
    // The block read reports the end with 0, which ends the loop, whereas read() for one unit
    // returns -1 there. The room must not exceed the 1000 units of the array.
    while (int const count = decoder.read(part, room))
        text.append(part, part + count);
    return text;
}

std::string encoded(std::u16string const& text, int bufferSize)
{
    RecordedOutput output;
    qel::UTF8EncoderOutputStream encoder(output, bufferSize);
    // The length is passed on its own because a text may contain zero units, as one of the cases
    // below does.
    encoder.write(units(text.c_str()), static_cast<int>(text.size()));
    // Closing must come before the look at the output: it empties the buffer and turns a first
    // half still waiting for its partner into "?".
    encoder.close();
    return output.text;
}

}

TEST(CodingStreams, AgreeWithTheSystemOnEveryCharacter)
{
    std::u32string characters;
    std::u16string text;
    for (char32_t c = 0x20; c <= 0x10FFFF; ++c) {
        // The surrogate range holds halves of pairs, not characters, so it has no UTF-8 form to
        // compare with.
        if (c >= 0xD800 && c < 0xE000)
            continue;
        characters += c;
        if (c > 0xFFFF) {
            // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 that a pair does not store.
            // For U+1F600, c >> 10 is 0x7D and gives 0xD83D, and the low ten bits are 0x200 and
            // give 0xDE00.
            text += static_cast<char16_t>(0xD7C0 + (c >> 10));
            text += static_cast<char16_t>(0xDC00 + (c & 0x3FF));
        } else {
            text += static_cast<char16_t>(c);
        }
    }
    std::string const bytes = systemUtf8(characters);
    // Portions of 1 and 3 bytes cut characters between two reads of the source, and a room of 1
    // makes the two units of a pair come out in separate reads.
    for (int const portion : {1, 3, 16384}) {
        for (int const room : {1, 1000})
            EXPECT_TRUE(decoded(bytes, portion, room) == text) << portion << " for " << room;
    }
    for (int const bufferSize : {0, 4, 100, 1'000'000})
        EXPECT_TRUE(encoded(text, bufferSize) == bytes) << bufferSize;
}

TEST(DecoderInputStream, MarksWhatIsNoCharacterHoweverItArrives)
{
    // The number of marks depends on the kind of error. F4 90 80 80 has the shape of one character
    // and gives one "?", while E2 82 is broken off by C3 and gives one for each of its two bytes;
    // C3 then still starts a character. An encoded surrogate passes as a plain unit.
    struct {
        std::string bytes;
        std::u16string text;
    } const cases[] = {
        {"A\xC3\xA9\xE2\x82\xAC", u"A\u00E9\u20AC"},
        {"\xF4\x90\x80\x80.", u"?."}, // beyond U+10FFFF
        {"\x80\xFF.", u"??."},
        {"\xC3.", u"?."},
        {"\xE2\x82\xC3\xA9", u"??\u00E9"},
        {"\xED\xA0\x80", {0xD800}},
        // The end cuts a character off.
        {"A\xC3", u"A"},
        {"A\xF0\x9F\x98", u"A"},
    };
    for (auto const& c : cases) {
        // The longest case has 6 bytes, so these portions range from single bytes to the whole
        // input at once.
        for (int portion = 1; portion <= 6; ++portion)
            EXPECT_EQ(decoded(c.bytes, portion), c.text) << c.bytes << " by " << portion;
    }
}

TEST(DecoderInputStream, ReadsAndSkipsUnits)
{
    PiecewiseInput source("\xEF\xBF\xBF" + std::string(20'000, 'x') + "yz");
    qel::UTF8DecoderInputStream decoder(source);
    EXPECT_EQ(decoder.read(), 0xFFFF); // which is not the end
    EXPECT_EQ(decoder.skip(-1), 0);
    EXPECT_EQ(decoder.skip(20'000), 20'000);
    unsigned short text[10];
    EXPECT_EQ(decoder.read(text, -1), 0);
    EXPECT_EQ(decoder.read(text, 1), 1);
    EXPECT_EQ(text[0], 'y');
    // One unit, the "z", is left, so skip() returns what it really passed and not the 10 asked
    // for.
    EXPECT_EQ(decoder.skip(10), 1);
    EXPECT_EQ(decoder.read(), -1);
    EXPECT_EQ(decoder.read(), -1);
    // Reaching the end leaves the source open; it takes close() to close it.
    EXPECT_EQ(source.closed, 0);
    decoder.close();
    EXPECT_EQ(source.closed, 1);
}

TEST(DecoderInputStream, GoesOnAfterAFailedRead)
{
    PiecewiseInput source("a\xC3\xA9", 2);
    source.failsAt = 2;
    qel::UTF8DecoderInputStream decoder(source);
    EXPECT_EQ(decoder.read(), 'a');
    // C3, the first byte of a two-byte character, has been taken when the source fails. The
    // decoder must keep it, or the A9 that follows could not complete 0xE9 once the source works
    // again.
    expectException(5, "Input/output error", [&] { decoder.read(); });
    source.failsAt = std::string::npos;
    EXPECT_EQ(decoder.read(), 0xE9);
}

TEST(EncoderOutputStream, MarksWhatItCannotWrite)
{
    // Control characters other than tab, newline and carriage return become "?", but 0x7F passes.
    // In D83D D83D DE00 the first unit is alone and is marked, while the second still finds its
    // partner.
    struct {
        std::u16string text;
        char const* bytes;
    } const cases[] = {
        {u"\t\n\r ~\x7F", "\t\n\r ~\x7F"},
        {{0, 7, 0x1F}, "???"},
        {{0xD83D, u'.', 0xDE00}, "?.?"}, // another unit stands between them
        {{0xD83D, 0xD83D, 0xDE00}, "?\xF0\x9F\x98\x80"},
        {{u'a', 0xD83D}, "a?"},
    };
    for (auto const& c : cases) {
        for (int const bufferSize : {0, 100})
            EXPECT_EQ(encoded(c.text, bufferSize), c.bytes);
    }
}

TEST(EncoderOutputStream, JoinsPairsWhoseHalvesComeApart)
{
    RecordedOutput output;
    {
        // Nine bytes are just enough for two characters of four bytes and the "a", so nothing has
        // to leave before the flush.
        qel::UTF8EncoderOutputStream encoder(output, 9);
        for (unsigned short const unit : {0xD83D, 0xDE00, 0xD842, 0xDFB7})
            encoder.write(unit);
        encoder.write(units(u"a\xD83D"), 2);
        // A flush sends out whole characters but keeps the D83D waiting. It neither becomes "?"
        // nor is lost, and the DE00 written next completes it.
        encoder.flush();
        encoder.write(units(u"\xDE00"), 1);
        EXPECT_EQ(output.take(), "\U0001F600\U00020BB7a");
        // Bytes between its two units tear a pair.
        encoder.write(0xD83D);
        encoder.write(reinterpret_cast<unsigned char const*>("b"), 1);
        EXPECT_EQ(output.take(), "\U0001F600?b");
        // Six digits and a character of four bytes make 10, one more than fits. The digits go out
        // and the character stays in the buffer as a whole.
        encoder.write(units(u"123456\xD83D\xDE00"), 8); // more than the buffer holds
        EXPECT_EQ(output.take(), "123456");
        encoder.flush();
        EXPECT_EQ(output.take(), "\U0001F600");
        // A second half without a first is marked, and so is the first half that still waits when
        // the encoder is destroyed, which gives the two marks below.
        encoder.write(0xDE00);
        encoder.write(0xD83D);
    }
    EXPECT_EQ(output.take(), "??");

    qel::UTF8EncoderOutputStream smallest(output, 0);
    for (unsigned short const unit : {0xD83D, 0xD83D, 0xDE00})
        smallest.write(unit);
    smallest.flush();
    EXPECT_EQ(output.take(), "?\U0001F600");
}

TEST(EncoderOutputStream, WritesWholeCharacters)
{
    RecordedOutput output;
    qel::UTF8EncoderOutputStream encoder(output, 4);
    // Each of these characters takes 3 bytes, so the second does not fit into the 4 and pushes the
    // first out. In the same way the 2 bytes of 0xE9 push out the second.
    encoder.write(units(u"\u20AC\u20AC"), 2);
    EXPECT_EQ(output.take(), "\xE2\x82\xAC");
    encoder.write(0xE9);
    EXPECT_EQ(output.take(), "\xE2\x82\xAC");
    // Raw bytes must come behind what is buffered, so the encoder first sends the waiting 0xE9 and
    // then these bytes unchanged.
    encoder.write(reinterpret_cast<unsigned char const*>("<\xC3\xA9>"), 4); // encoded already
    EXPECT_EQ(output.take(), "\xC3\xA9<\xC3\xA9>");
    encoder.write(units(u"x"), -1);
    encoder.write(0x10041); // only the low unit counts
    encoder.close();
    EXPECT_EQ(output.take(), "A");
    EXPECT_EQ(output.closed, 1);

    // After close() both forms of write are ignored without an exception, and a second close()
    // does not close the output again.
    encoder.write(units(u"written too late"), 16);
    encoder.write(reinterpret_cast<unsigned char const*>("written too late"), 16);
    encoder.close();
    EXPECT_EQ(output.take(), "");
    EXPECT_EQ(output.closed, 1);
}

TEST(EncoderOutputStream, TellsOfAFullDiskUntilItIsDestroyed)
{
    RecordedOutput output;
    output.isFull = true;
    {
        qel::UTF8EncoderOutputStream encoder(output, 100);
        encoder.write('a');
        // The failed byte may still be pending when the block ends, and the destructor must cope
        // with the full output without throwing.
        expectException(28, "No space left on device", [&] { encoder.flush(); });
    }
    qel::UTF8EncoderOutputStream encoder(output, 100);
    encoder.write('a');
    expectException(28, "No space left on device", [&] { encoder.close(); });
    // The output gets closed although the last bytes could not be written.
    EXPECT_EQ(output.closed, 1);
}
