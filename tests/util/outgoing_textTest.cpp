/*
 * Checks how wide text is turned into UTF-8 when its units may be characters or may each hold one
 * byte of UTF-8 already. Units that spell a valid sequence are passed on as those bytes, others
 * are encoded, and both can occur in one text. Several ways lead to this conversion: into a buffer
 * with a terminator, appended to a string, cut to a given room, or from a string object. The tests
 * expect the same reading from them.
 */
#include "rq_core/util/outgoing_text.h"

#include "rq_core/util/String.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <filesystem>

TEST(OutgoingText, KeepsSpelledBytesAndEncodesTheRest)
{
    // A run of byte-like units counts as UTF-8 only if it is complete, of the shortest form and no
    // surrogate; otherwise each unit is encoded by itself. Lone surrogates and zeros become "?".
    // The text with the zero needs its explicit length of 9, as a literal alone would end there.
    struct {
        std::u16string text;
        char const* bytes;
    } const cases[] = {
        {u"a.txt", "a.txt"},
        {u"Müller \u20AC \U0001F600", "Müller € \U0001F600"},
        {u"M\u00C3\u00BCller \u00E2\u0082\u00AC \u00F0\u009F\u0098\u0080", "Müller € \U0001F600"}, // a unit for each byte
        {u"\u00C3\u00BC\u00FC\u03B1", "üüα"},                                                      // both in one name
        {u"\u012E\u012F", "\u012E\u012F"},                                                         // "." and "/" in their low bytes
        {u"\u00C3", "Ã"},
        {u"\u00C3\u0141", "Ã\u0141"},
        {u"\u00E2\u0082", "\u00E2\u0082"},                         // the third byte is missing
        {u"\u00C0\u00AF", "\u00C0\u00AF"},                         // a longer form of "/"
        {u"\u00E0\u0080\u00AF", "\u00E0\u0080\u00AF"},             // and another
        {u"\u00ED\u00A0\u0080", "\u00ED\u00A0\u0080"},             // a surrogate in UTF-8
        {u"\u00F4\u0090\u0080\u0080", "\u00F4\u0090\u0080\u0080"}, // beyond U+10FFFF
        {u"a\xD83D!", "a?!"},
        {u"\xDE00\xD83D", "??"},
        {std::u16string(u"<scr\0ipt>", 9), "<scr?ipt>"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.bytes);
        char bytes[40];
        // The returned length doesn't count the terminator.
        EXPECT_EQ(qel::textToBytes(units(c.text.data()), c.text.size(), bytes, sizeof bytes), std::strlen(c.bytes));
        EXPECT_STREQ(bytes, c.bytes);
        qel::String text("> ");
        EXPECT_STREQ(text.appendUTF8(units(c.text.data()), static_cast<int>(c.text.size())).value(), (std::string("> ") + c.bytes).c_str());
    }
}

TEST(OutgoingText, TellsRealTextFromBytes)
{
    // Each could be the other: "É" and a no-break space are the bytes of "ɠ".
    char const* const texts[] = {
        "LIBERTÉ\u00A0! VOILÀ\u00A0; OÙ\u00A0?",
        "«\u00A0liberté\u00A0», «\u00A0à\u00A0», créé\u00A0»\u00A0:",
        "«liberté»\u00A0: Nescafé®\u00A0; NESCAFÉ®",
        "»Spaß«, Fuß\u00ADball, 5 Fuß², MENÜ\u00A05",
        "«COSÌ COM'È», «ADIÓ», SECCIÓ\u00A06",
        "PRÜ\u00ADFUNG, EMPLOYÉ·E·S, 210\u00A0×\u00A0297, $(WIDTH)\u00A0×\u00A0$(HEIGHT)",
        "QUANTITÉ¹ MILJØ² 1250 Å², 1250\u00A0Å³, 12Å² 3×½ 1½×¾ Ø½ Rohr\u00A0Ø¾",
        // These must be bytes again.
        "voilà naïve dû Štěstí Rīga từ CỠ Oʻahu tɫ 5λ",
        "Рига л IDЫ λ נ בנים حرث աջ գիր",
        "lapai (-ų) 1990-ųjų, 12 ųjų, u ų ū, PŲ A۲ Uʲ FȲR یؽ",
        "FM頻道 主頻 頻 任 USB頭 A廠 第3章 젠 ߒߞߏ",
    };
    // Each text is given in both forms, once decoded to characters and once widened byte by byte,
    // and both must end as the same bytes.
    for (char const* const text : texts) {
        // The standard library's path does the decoding, independent of the code under test.
        std::u16string const decoded = std::filesystem::path(text).u16string();
        EXPECT_EQ(textOf(qel::String().appendUTF8(units(decoded.data()), static_cast<int>(decoded.size()))), text);
        qel::WString const bytes(text);
        EXPECT_EQ(textOf(qel::String().appendUTF8(bytes.value(), bytes.length())), text);
    }
}

TEST(OutgoingText, TellsHowLongItWouldBe)
{
    // The result is the length needed, 5 bytes for "ab€", even if the room of 4 is too small. The
    // terminator then takes the last place of the room and the byte behind it stays untouched.
    // Null with no room just measures.
    char bytes[] = "#####";
    EXPECT_EQ(qel::textToBytes(units(u"ab\u20AC"), 3, bytes, 4), 5u);
    EXPECT_EQ(bytes[3], 0);
    EXPECT_EQ(bytes[4], '#');
    EXPECT_EQ(qel::textToBytes(units(u"ab"), 2, nullptr, 0), 2u);
}

TEST(OutgoingText, IsCutBetweenCharacters)
{
    // "€" takes three bytes, so with room for 4 it is dropped whole after "ab" instead of being
    // cut in two.
    struct {
        char16_t const* text;
        std::size_t room;
        char const* bytes;
    } const cases[] = {{u"ab€", 5, "ab€"}, {u"ab€", 4, "ab"}, {u"\U0001F600", 3, ""}, {u"", 3, ""}};
    for (auto const& c : cases) {
        unsigned char bytes[8];
        // No terminator is written; the returned pointer marks the end.
        unsigned char const* const end = qel::writeFitting(bytes, c.room, units(c.text));
        EXPECT_EQ(std::string(static_cast<unsigned char const*>(bytes), end), c.bytes);
    }
}

TEST(OutgoingText, IsThatOfAnyObject)
{
    // The old content of the area must not show up in the results. Each is read within the
    // expression that makes it, while the temporary argument still lives.
    qel::String area("old");
    EXPECT_EQ(textOf(qel::outgoingText(qel::WString(units(u"上")), area)), "上");
    EXPECT_EQ(textOf(qel::outgoingText(qel::AbstractString<unsigned short>(units(u"α")), area)), "α");
    EXPECT_EQ(textOf(qel::outgoingText(qel::String("ü"), area)), "ü");
}
