/*
 * Checks the conversion between UTF-16 units and UTF-8 bytes in both directions. The helpers give
 * the coder a buffer of the size it demands, run it once and cut the result to the count it
 * returns. Valid characters are compared with what the system's converter makes of them, while
 * malformed input is compared with tables: the encoder writes "*" for what it refuses, the decoder
 * "?". The last two tests call the coders directly, to see where a conversion stops for lack of
 * room and which sizes are refused.
 */
#include "rq_core/util/UTF8Coder.h"

#include "util/SystemUtf8.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <string>
#include <vector>

namespace {

// The encoder insists on six bytes for each unit, however few it needs, so two units get a buffer
// of 12. The returned count tells where the text ends; the "#" behind it is cut off.
std::string encoded(std::u16string const& text)
{
    std::string bytes(text.size() * 6, '#');
    int const count = qel::UTF8Encoder().encode(
        reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(bytes.size()), units(text.c_str()), static_cast<int>(text.size()));
    return bytes.substr(0, static_cast<std::size_t>(count));
}

// One unit for each byte is enough, since UTF-8 never yields more units than it has bytes: four
// bytes become at most a pair.
std::u16string decoded(std::string const& bytes)
{
    std::vector<unsigned short> text(bytes.size());
    int const count = qel::UTF8Decoder().decode(
        text.data(), static_cast<int>(text.size()), reinterpret_cast<unsigned char const*>(bytes.c_str()), static_cast<int>(bytes.size()));
    return std::u16string(text.begin(), text.begin() + count);
}

}

TEST(UTF8Coder, AgreesWithTheSystemOnEveryCharacter)
{
    std::u32string characters;
    std::u16string text;
    // Starts behind the control characters and ends at U+FFFD, because the encoder replaces most
    // of the former as well as U+FFFE and U+FFFF, so those would not survive the round trip.
    for (char32_t c = 0x20; c < 0xFFFE; ++c) {
        // Surrogates are halves of a pair and no characters of their own.
        if (c >= 0xD800 && c < 0xE000)
            continue;
        characters += c;
        text += static_cast<char16_t>(c);
    }
    EXPECT_TRUE(encoded(text) == systemUtf8(characters));
    EXPECT_TRUE(decoded(systemUtf8(characters)) == text);

    characters.clear();
    text.clear();
    for (char32_t c = 0x10000; c < 0x110000; ++c) {
        characters += c;
        // 0xD7C0 is 0xD800 less 0x10000 >> 10, which spares a subtraction. U+1F600 gives 0xD7C0 +
        // 0x7D = 0xD83D and 0xDC00 + 0x200 = 0xDE00.
        text += static_cast<char16_t>(0xD7C0 + (c >> 10));
        text += static_cast<char16_t>(0xDC00 + (c & 0x3FF));
    }
    EXPECT_TRUE(encoded(text) == systemUtf8(characters));
    EXPECT_TRUE(decoded(systemUtf8(characters)) == text);
}

TEST(UTF8Encoder, MarksWhatItCannotWrite)
{
    // An unpaired half costs one "*" and nothing else: the unit behind it is looked at afresh, so
    // "A" survives and a second 0xD83D can still open a pair.
    struct {
        std::u16string text;
        char const* bytes;
    } const cases[] = {
        {{u'a', 0xD83D}, "a*"}, // the second half never comes
        {{0xD83D, u'A'}, "*A"},
        {{0xDE00, u'A'}, "*A"},
        {{0xD83D, 0xD83D, 0xDE00}, "*\xF0\x9F\x98\x80"},
        {{0xFFFD, 0xFFFE, 0xFFFF}, "\xEF\xBF\xBD**"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(encoded(c.text), c.bytes);
    // Control characters, at every place of a longer text.
    for (char16_t control = 0; control < 0x20; ++control) {
        bool const allowed = control == '\t' || control == '\n' || control == '\r';
        // Moving the character through 20 places also catches an encoder that handles several
        // units at once and checks just some of them.
        for (std::size_t place = 0; place < 20; ++place) {
            std::string expected(20, 'x');
            std::u16string text(20, u'x');
            text[place] = control;
            expected[place] = allowed ? static_cast<char>(control) : '*';
            EXPECT_EQ(encoded(text), expected) << int{control};
        }
    }
}

TEST(UTF8Decoder, MarksEveryByteOfABrokenCharacter)
{
    // A sequence that is cut short or has a wrong lead byte gives one "?" for each byte, and
    // decoding resumes at the byte that broke it: E2 82 C3 A9 is two marks and a whole "é". Four
    // complete bytes with a value out of range give a single mark. A surrogate in three bytes
    // passes through as a unit.
    struct {
        std::string bytes;
        std::u16string text;
    } const cases[] = {
        {"\xC3"
         "A",
            u"?A"},
        {"A\xC3", u"A?"},
        {"\xE2\x82", u"??"},
        {"\xE2\x82\xC3\xA9", u"??\u00E9"},
        {"\xF0\x9F\x98", u"???"},
        {"\xF4\x90\x80\x80!", u"?!"}, // beyond U+10FFFF
        {"\xF0\x8F\xBF\xBF!", u"?!"}, // U+FFFF in more bytes than it needs
        {"\x80\xF8\xFF", u"???"},
        // "/", "<", U+007F and U+07FF in more bytes than they need. Only a zero may have them.
        {"\xC0\xAF\xE0\x80\xAF", u"?????"},
        {"\xC0\xBC\xC1\xBF\xE0\x9F\xBF", u"???????"},
        {"\xC0\x80", std::u16string(1, 0)},
        {"\xE0\x80\x80", u"???"},
        {"\xC2\x80\xE0\xA0\x80", u"\u0080\u0800"},
        {"\xED\xA0\x80", {0xD800}},
        {"12345678\xFF"
         "12345678\xC3",
            u"12345678?12345678?"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(decoded(c.bytes), c.text) << c.bytes;
}

TEST(UTF8Decoder, WaitsForRoomForBothHalvesOfAPair)
{
    unsigned char const bytes[] = {'a', 0xF0, 0x9F, 0x98, 0x80};
    unsigned char const* in = bytes;
    unsigned short text[3] = {};
    unsigned short* out = text;
    // Both pointers are advanced by the call. With room for two units, "a" takes one and the pair
    // doesn't fit into the other, so input and output stop before it and the next call can carry
    // on from there.
    qel::UTF8Decoder::decodeWhole(in, std::end(bytes), out, text + 2);
    EXPECT_EQ(in - bytes, 1);
    EXPECT_EQ(out - text, 1);
    qel::UTF8Decoder::decodeWhole(in, std::end(bytes), out, std::end(text));
    EXPECT_EQ(std::u16string(text, out), u"a\U0001F600");
}

TEST(UTF8Coder, WantsRoomForTheLongestText)
{
    // The "#" shows that a refused call writes nothing. The huge count makes the product overflow
    // an int; were it let through, the encoder would read far behind the two units of the text.
    unsigned char bytes[6] = {'#'};
    unsigned short text[2] = {'a', 'b'};
    qel::UTF8Encoder encoder;
    char const* const message = "UTF8Encoder::encode: Provided destination buffer must be at least 6 times as large as the source buffer";
    expectException(15, message, [&] { encoder.encode(bytes, 5, text, 1); });
    // Six times this count is 0 in 32 bits.
    expectException(15, message, [&] { encoder.encode(bytes, 6, text, 0x40000000); });
    EXPECT_EQ(bytes[0], '#');
    EXPECT_EQ(encoder.encode(bytes, 6, text, 1), 1);
    // Without units no room is needed, and a negative count is answered with 0 instead of an
    // exception.
    EXPECT_EQ(encoder.encode(bytes, 0, text, 0), 0);
    EXPECT_EQ(encoder.encode(bytes, 0, text, -1), 0);

    qel::UTF8Decoder decoder;
    expectException(15, "UTF8Decoder::decode: provided destination buffer must be at least as large as the source buffer",
        [&] { decoder.decode(text, 1, bytes, 2); });
    EXPECT_EQ(decoder.decode(text, 0, bytes, 0), 0);
}
