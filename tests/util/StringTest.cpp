#include "rq_core/util/String.h"
#include "rq_core/iface/SharedEnums.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <random>

using qel::String;
using qel::WString;

// String('a') doesn't compile: it would make room for 97 bytes.
static_assert(std::is_constructible_v<String, std::size_t> && !std::is_constructible_v<String, char>);
// Nor does valueOf("text"), which would give "true".
template<typename Text, typename Value>
concept HasTextFor = requires(Value value) { Text::valueOf(value); };
static_assert(HasTextFor<String, bool> && !HasTextFor<String, char const*> && !HasTextFor<WString, char const*>);

// Nor does append(65), which would append "A".
template<typename Value>
concept CanAppend = requires(String text, Value value) { text.append(value); };
static_assert(CanAppend<char> && !CanAppend<int>);

// Nor does equals() with UTF-16 text, which would always be false.
template<typename Other>
concept CanEqual = requires(String text, Other other) { text.equals(other); };
static_assert(CanEqual<String> && CanEqual<char const*> && CanEqual<std::nullptr_t> && !CanEqual<WString>);

TEST(String, GrowsInPowersOfTwo)
{
    EXPECT_EQ(String().capacity(), 0);
    EXPECT_EQ(String(5).capacity(), 16);
    EXPECT_EQ(String(16).capacity(), 32);
    EXPECT_EQ(String(31).capacity(), 32);
    EXPECT_EQ(String(100).capacity(), 128);
    EXPECT_THROW(String(1 << 30), std::bad_alloc);
}

TEST(String, CutsWhatASubclassHasNoRoomFor)
{
    struct Field : String {
        explicit Field(int most)
            : m_most(most)
        {
        }
        int insureCapacity(int capacity) override { return m_most == 0 ? 0 : grow(std::min(capacity, m_most)); }
        int m_most;
    };
    for (int const most : {0, 10}) { // a buffer of 10 takes 16
        Field appended(most), latin1(most), utf8(most), umlauts(most);
        unsigned short const* const text = units(u"0123456789 0123456789");
        for (int i = 0; i < 2; ++i) {
            appended.append("0123456789 0123456789");
            latin1.appendLatin1(text, 21);
            utf8.appendUTF8(text, 21);
            umlauts.appendUTF8(units(u"\u00FC\u00FC\u00FC\u00FC\u00FC\u00FC\u00FC\u00FC\u00FC"), 9);
        }
        EXPECT_EQ(textOf(appended), most == 0 ? "" : "0123456789 01234");
        EXPECT_EQ(textOf(latin1), textOf(appended));
        EXPECT_EQ(textOf(utf8), textOf(appended));
        EXPECT_EQ(textOf(umlauts), most == 0 ? "" : "\u00FC\u00FC\u00FC\u00FC\u00FC\u00FC\u00FC\u00FC");
    }
}

TEST(String, TakesPartsOfOtherText)
{
    EXPECT_EQ(textOf(String("abc", 1)), "bc");
    EXPECT_EQ(textOf(String("abc", 4)), "");
    EXPECT_EQ(textOf(String("abc", -1)), "");
    EXPECT_EQ(textOf(String("hello", 1, 100)), "ello");
    EXPECT_EQ(textOf(String("hello", 1, 2)), "el");
    EXPECT_EQ(textOf(String("hello", 1, 0)), "");
    EXPECT_EQ(textOf(String("hello", 5, 1)), "");
    EXPECT_EQ(textOf(String("ab\0cd", 0, 5)), "ab");
    EXPECT_EQ(textOf(String(String("hello"), 1, 100)), "ello");
    EXPECT_EQ(textOf(String(String("hello"), 9, 1)), "");
    EXPECT_EQ(textOf(String(static_cast<char const*>(nullptr))), "");
}

TEST(String, AppendsUnitsAsTheyAre)
{
    String text("ab");
    text.append('\0').append("c\0d", 3).append("xyz", -1).append(String("hello"), 3).append(String("hello"), 1, 1);
    EXPECT_EQ(textOf(text), std::string("abc\0dloe", 8));
    EXPECT_EQ(textOf(String(text)), "abc"); // a copy ends at the zero
    String const moved = std::move(text);
    EXPECT_EQ(moved.length(), 8);
}

TEST(String, SurvivesItsOwnText)
{
    String text("0123456789");
    for (int i = 0; i < 5; ++i)
        text.append(text);
    EXPECT_EQ(text.length(), 320);
    text.append(text.value() + 315);
    EXPECT_EQ(textOf(text).substr(318), "8956789");
    text.setValue(text.value() + 320);
    EXPECT_EQ(textOf(text), "56789");
    text.setValue(text);
    EXPECT_EQ(textOf(text), "56789");
    text = *&text;
    EXPECT_EQ(textOf(text), "56789");
}

TEST(String, SetsItsLength)
{
    String text("ab");
    text.setLength(5);
    EXPECT_EQ(textOf(text), "ab   ");
    text.setLength(1);
    EXPECT_EQ(textOf(text), "a");
    text.setLength(-1);
    EXPECT_EQ(textOf(text), "a");
    String().setLength(0);
}

TEST(String, HashesItsBytes)
{
    String text("abcd");
    EXPECT_EQ(text.hashCode(), 0x64636261);
    EXPECT_EQ(static_cast<unsigned int>(text.hashCodeNoCase()), 0x80636205);
    EXPECT_EQ(text.hashCode(), 0x64636261);
    text.append('e');
    EXPECT_EQ(text.hashCode(), 0x64636204);
    EXPECT_EQ(String().hashCode(), 0);
    EXPECT_EQ(static_cast<unsigned int>(String("ABCD").hashCodeNoCase()), 0x80434205);
    EXPECT_EQ(static_cast<unsigned int>(String("a\xE9").hashCodeNoCase()), 0xFFFFE961); // bytes have a sign on every processor

    EXPECT_EQ(text.hashCode(), 0x64636204);
    text.value()[4] = 'f';
    EXPECT_EQ(text.hashCode(), 0x64636207);
}

TEST(String, ComparesWithViews)
{
    using View = qel::AbstractString<char>;
    EXPECT_TRUE(String("abc").equals("abc") && !String("abc").equals("ab"));
    EXPECT_LT(String("abc").compareTo("abd"), 0);
    char const unterminated[] = {'a', 'b', 'c'};
    EXPECT_TRUE(String("abc").equals(View(unterminated, 3)));
    EXPECT_TRUE(View("abcdef", 3).equals(String("abc")));
    EXPECT_FALSE(String("abc").equals(String("abd")));
    EXPECT_FALSE(String("abc").equals(static_cast<qel::Object const&>(WString("abc"))));
    EXPECT_EQ(View(unterminated, 3).compareTo(View("abcdef", 3)), 0);

    struct {
        char const* a;
        char const* b;
        int order;
    } const cases[] = {{"b", "a", 1}, {"", "a", -1}, {"a", "", 1}, {"", "", 0}, {"ab", "abc", -'c'}, {"\xE9", "a", -0x17 - 'a'}};
    for (auto const& c : cases)
        EXPECT_EQ(String(c.a).compareTo(String(c.b)), c.order) << c.a << " " << c.b;
}

TEST(String, ComparesUpToTheFirstZero)
{
    auto const order = [](char const* a, char const* b) {
        if (!*a || !*b)
            return (*a != 0) - (*b != 0);
        for (; *a && *a == *b; ++b)
            ++a;
        return static_cast<signed char>(*a) - static_cast<signed char>(*b);
    };
    std::mt19937 random(1);
    for (int i = 0; i < 100000; ++i) {
        std::string texts[2] = {std::string(random() % 30, 'x')};
        texts[1] = texts[0] + std::string(random() % 4 == 0 ? 9 : 0, 'x');
        String strings[2];
        WString wide[2];
        for (int t = 0; t < 2; ++t) {
            for (unsigned int changes = random() % 3; changes > 0 && !texts[t].empty(); --changes)
                texts[t][random() % texts[t].size()] = "\0y\xE9"[random() % 3];
            strings[t].append(texts[t].data(), static_cast<int>(texts[t].size()));
            wide[t].append(texts[t].data(), 0, static_cast<int>(texts[t].size()));
        }
        int const expected = order(texts[0].c_str(), texts[1].c_str());
        bool const equal = expected == 0 && texts[0].size() == texts[1].size();
        ASSERT_EQ(strings[0].compareTo(strings[1]), expected) << texts[0] << " " << texts[1];
        ASSERT_EQ(strings[0].equals(strings[1]), equal) << texts[0] << " " << texts[1];
        ASSERT_EQ(wide[0].equals(wide[1]), equal) << texts[0] << " " << texts[1];
    }
}

TEST(String, WritesNumbers)
{
    EXPECT_EQ(textOf(String::valueOf('\0')), "");
    EXPECT_EQ(textOf(String::valueOf(true)), "true");
    EXPECT_EQ(textOf(String::valueOf(short(-5))), "-5");
    EXPECT_EQ(textOf(String::valueOf(static_cast<unsigned char>(200))), "200");
    EXPECT_EQ(textOf(String::valueOf(static_cast<unsigned short>(65))), "65");
    EXPECT_EQ(textOf(String::valueOf(sizeof(String))), "48");
    EXPECT_EQ(textOf(String::valueOf(UQFONTWEIGHT_BOLD)), "700");
    EXPECT_EQ(textOf(String::valueOf(2.0f)), "2");
    EXPECT_EQ(textOf(String::valueOf(1.5)), "1.5");
    EXPECT_EQ(
        textOf(String("n=").appendInteger(255, 4, 16, true).append(' ').appendInteger(1234567, 0, 10, false, true)), "n=0x00FF 1,234,567");
    EXPECT_EQ(textOf(String("n=").appendInteger(5, 0, 1)), "n=");
    EXPECT_EQ(textOf(String("x").appendDouble(1234.5, 2).append(';').appendDouble(7.25, 0)), "x1234.5;7");
    // A number keeps all its digits, however little room the buffer has left.
    EXPECT_EQ(textOf(String().appendInteger(-1, 0, 2)), "-1");
    EXPECT_EQ(String().appendInteger(~0u, 0, 2).length(), 32);
}

TEST(String, ReadsNumbers)
{
    struct {
        char const* text;
        int start;
        int radix;
        int value;
        int end;
    } const cases[] = {{"  42x", 0, 10, 42, 4}, {"ab17", 2, 10, 17, 4}, {"ab17", 9, 10, 0, 9}, {"ab17", 0, 1, 0, 0}, {"5", -1, 10, 0, -1}};
    for (auto const& c : cases) {
        int end = 99;
        EXPECT_EQ(String(c.text).toLong(c.start, &end, c.radix), c.value) << c.text;
        EXPECT_EQ(end, c.end) << c.text;
    }
    EXPECT_EQ(String("-9000000000").toLongLong(), -9000000000);
    EXPECT_EQ(String("P1.5D").toDouble(1), 1.5);
    EXPECT_TRUE(String("=true").toBoolean(1));
}
