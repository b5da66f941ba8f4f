#include "rq_core/io/PrintStream.h"

#include "io/RecordedOutput.h"
#include "rq_core/io/MemoryStreams.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <filesystem>
#include <functional>

using namespace std::string_literals;

namespace {

template<typename T>
qel::Array<T> arrayOf(std::basic_string<T> const& text)
{
    qel::Array<T> array(static_cast<int>(text.size()));
    std::copy(text.begin(), text.end(), array.begin());
    return array;
}

constexpr unsigned short wide(char16_t unit)
{
    return unit;
}

template<typename Value>
concept Printable = requires(qel::PrintStream& stream, Value value) { stream.print(value); };
static_assert(Printable<char const*> && !Printable<int*>); // which would print as "true"

std::string printed(std::function<void(qel::PrintStream&)> const& print)
{
    RecordedOutput output;
    qel::PrintStream stream(output);
    print(stream);
    return output.text;
}

}

TEST(PrintStream, PrintsInOnePieceAndKnowsWhetherTheLineHasEnded)
{
    qel::String const text("text\n");
    qel::String const empty;
    std::u16string const longText(5000, u'\u4E0A');
    qel::WString const wideText(units(u"\u4E0A"));
    enum { GOES_ON, ENDED, AS_BEFORE };
    struct {
        std::function<void(qel::PrintStream&)> print;
        std::string text;
        int line;
    } const cases[] = {
        {[](auto& s) { s.print(true); }, "true", GOES_ON},
        {[](auto& s) { s.print('x'); }, "x", GOES_ON},
        {[](auto& s) { s.print('\n'); }, "\n", ENDED},
        {[](auto& s) { s.print('\0'); }, "\0"s, GOES_ON},
        {[](auto& s) { s.print(wide(u'\u4E0A')); }, "上", GOES_ON}, // a line feed in its low byte
        {[](auto& s) { s.print(u'\u00FC'); }, "ü", GOES_ON},
        {[](auto& s) { s.print(u'\n'); }, "\n", ENDED},
        {[](auto& s) { s.print("ab\n"); }, "ab\n", ENDED},
        {[](auto& s) { s.print("ab\n", 2); }, "ab", GOES_ON},
        {[](auto& s) { s.print("a\0\n", 3); }, "a\0\n"s, ENDED},
        {[](auto& s) { s.print("\n", 0); }, "", GOES_ON},
        {[](auto& s) { s.print("\n", -2); }, "", GOES_ON},
        {[](auto& s) { s.print(units(u"\u00FC \u00C3\u00BC \U0001F600\n")); }, "ü ü \U0001F600\n", ENDED}, // the second came as bytes
        {[](auto& s) { s.print(units(u"A\u0100\n"), 2); }, "A\u0100", GOES_ON},
        {[](auto& s) { s.print(units(u"a\0\n"), 3); }, "a", GOES_ON},
        {[](auto& s) { s.print(units(u"\n"), -2); }, "", GOES_ON},
        {[&](auto& s) { s.print(units(longText.c_str())); }, std::filesystem::path(longText), GOES_ON},
        {[](auto& s) { s.print(arrayOf("a\0\n"s)); }, "a\0\n"s, ENDED},
        {[](auto& s) { s.print(qel::Array<char>(0)); }, "", GOES_ON},
        {[](auto& s) { s.print(arrayOf<unsigned short>({'A', 0, 0x100, '\n'})); }, "A\0\u0100\n"s, ENDED},
        {[](auto& s) { s.print(qel::Array<unsigned short>(0)); }, "", GOES_ON},
        {[&](auto& s) { s.print(text); }, "text\n", ENDED},
        {[&](auto& s) { s.print(&text); }, "text\n", ENDED},
        {[&](auto& s) { s.print(wideText); }, "上", GOES_ON},
        {[&](auto& s) { s.print(empty); }, "", GOES_ON},
        {[](auto& s) { s.print(static_cast<char const*>(nullptr), 3); }, "(null)", AS_BEFORE},
        {[](auto& s) { s.print(static_cast<unsigned short const*>(nullptr)); }, "(null)", AS_BEFORE},
        {[](auto& s) { s.print(static_cast<qel::Object const*>(nullptr)); }, "null", AS_BEFORE},
        {[](auto& s) { s.print(-42); }, "-42", AS_BEFORE},
        {[](auto& s) { s.print(255ULL, 4, 16); }, "00FF", AS_BEFORE},
        {[](auto& s) { s.print(1.5f); }, "1.5", GOES_ON},
        {[](auto& s) { s.print(1.5); }, "1.5", GOES_ON},
        {[](auto& s) { s.println(); }, "\n", ENDED},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(&c - cases);
        for (bool const before : {true, false}) {
            RecordedOutput output;
            qel::PrintStream stream(output);
            if (!before)
                stream.printIndent(0, '\t');
            c.print(stream);
            EXPECT_EQ(output.text, c.text);
            EXPECT_EQ(output.blocks.size(), c.text.empty() ? 0 : 1);
            EXPECT_EQ(stream.isAtLineStart(), c.line == AS_BEFORE ? before : c.line == ENDED);
        }
    }
}

TEST(PrintStream, PrintsWhatItsTargetGrows)
{
    qel::String text("a\n");
    qel::StringOutputStream output(text);
    qel::PrintStream stream(output);
    std::string expected = "a\n";
    for (int i = 0; i < 12; ++i) {
        stream.print(text);
        expected += expected;
        EXPECT_EQ(textOf(text), expected);
        EXPECT_TRUE(stream.isAtLineStart());
    }
}

TEST(PrintStream, PrintsNumbers)
{
    struct {
        std::function<void(qel::PrintStream&)> print;
        std::string text;
    } const cases[] = {
        {[](auto& s) { s.print(std::numeric_limits<long long>::min()); }, "-9223372036854775808"},
        {[](auto& s) { s.print(4294967295U); }, "4294967295"},
        {[](auto& s) { s.print(~0ULL); }, "18446744073709551615"},
        {[](auto& s) { s.print(sizeof(int)); }, "4"},
        {[](auto& s) { s.print(-3L); }, "-3"},
        {[](auto& s) { s.print(short{-2}); }, "-2"},
        {[](auto& s) { s.print(~0ULL, 0, 10); }, "18446744073709551615"},
        {[](auto& s) { s.print(0ULL, 0, 10); }, "0"},
        {[](auto& s) { s.print(7ULL, 3, 10); }, "007"},
        {[](auto& s) { s.print(255ULL, 0, 8); }, ""},
        {[](auto& s) { s.print(2.5, 2); }, "2.5"},
        {[](auto& s) { s.print(100.0, 0); }, "100"},
        {[](auto& s) { s.print(1.0 / 3); }, "0.333333"},
        {[](auto& s) { s.print(0.1f, 10); }, "0.1000000015"},
        {[](auto& s) { s.print(0.1f, 100); }, "0.100000001490116119384765625"},
        {[](auto& s) { s.print(1 / 3.0f, 100); }, "0.3333333432674407958984375"},
        {[](auto& s) { s.print(-std::numeric_limits<float>::max()); }, "-340282346638528859811704183484516925440"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(printed(c.print), c.text);
    // Longer texts are cut.
    EXPECT_EQ(printed([](auto& s) { s.print(std::numeric_limits<float>::min(), 200); }).size(), 63);
    EXPECT_EQ(printed([](auto& s) { s.print(std::numeric_limits<double>::min(), 1000); }).size(), 511);
}

TEST(PrintStream, EndsLinesAfterEverythingItPrints)
{
    EXPECT_EQ(printed([](auto& s) {
        s.println("text");
        s.println(wide(u'A'));
        s.println(-1);
        s.println(1U);
        s.println(0.25, 1);
        s.println(qel::String("object"));
        EXPECT_TRUE(s.isAtLineStart());
    }),
        "text\nA\n-1\n1\n0.2\nobject\n");
}

TEST(PrintStream, PrintsWhatKnowsHowToPrintItself)
{
    struct {
        qel::PSPrintable&& printable;
        std::string text;
    } const cases[] = {
        {qel::PSHex(10, 2), "0A"},
        {qel::PSHex(-1, 2), "FFFFFFFF"},
        {qel::PSRGB(0x000000FF), "rgb(255,0,0)"},
        {qel::PSRGB(0x01000005), "palette(5)"},
        {qel::PSRGB(0x02030201), "palette-rgb(1,2,3)"},
        {qel::PSNewline(), "\n"},
        {qel::PSEscape("a\"b", '"'), R"("a\"b")"},
        {qel::PSEscape("\tx'?\\", 0), R"(\tx\'\?\\)"},
        {qel::PSEscape("\x01\a\b\n\v\f\r\x1B\x7F\xE9", '\''), "'\\x01\\a\\b\\n\\v\\f\\r\\x1B\x7F\\xE9'"},
        {qel::PSEscape(units(u"\u00E9\u0141"), 0), R"(\xC3\xA9\xC5\x81)"},
        {qel::PSEscape(qel::WString("\xC3\xA9"), 0), R"(\xC3\xA9)"},
        {qel::PSEscape(qel::String("a\n"), 0), R"(a\n)"},
        {qel::PSEscape(static_cast<char const*>(nullptr), '"'), R"("")"},
    };
    for (auto& c : cases)
        EXPECT_EQ(printed([&](auto& s) { c.printable.print(s); }), c.text);
}

TEST(PrintStream, EscapesTextSoThatCompilersReadItBack)
{
    // A literal as the compiler reads it, and as it stands in the source.
#define AND_SOURCE(literal) literal, #literal
    struct {
        std::string text;
        char const* source;
    } const cases[] = {
        {AND_SOURCE("Gr\xC3\xB6\xC3\237e")},
        {AND_SOURCE("\xC3\2740 \001F \x01g\xC3\xBC")},
        {AND_SOURCE("\?\?/ \a\0339\t")},
    };
#undef AND_SOURCE
    for (auto const& c : cases)
        EXPECT_EQ(printed([&](auto& s) { qel::PSEscape(c.text.c_str(), '"').print(s); }), c.source);
}

TEST(PrintStream, ClosesItsTargetButNotTheOneBefore)
{
    RecordedOutput first;
    RecordedOutput second;
    {
        qel::PrintStream stream(first);
        stream.print("1");
        stream.setOutputStream(&second);
        stream.print("2");
        stream.write(0x133);
        stream.setOutputStream(nullptr);
        stream.println("lost");
        EXPECT_TRUE(stream.isAtLineStart());
        stream.setOutputStream(&second);
    }
    EXPECT_EQ(first.text, "1");
    EXPECT_EQ(first.closed, 0);
    EXPECT_EQ(second.text, "23");
    EXPECT_EQ(second.closed, 1);
    {
        qel::PrintStream stream(second);
        expectException(257, "Flushed after close()", [&] { stream.setOutputStream(nullptr); });
    }
    EXPECT_EQ(second.closed, 1); // the old target was left, though flushing it failed
}

TEST(PrintStream, TellsOfAFullDiskUntilItIsDestroyed)
{
    RecordedOutput output;
    qel::PrintStream stream(output);
    output.isFull = true;
    expectException(28, "No space left on device", [&] { stream.print("text"); });
    EXPECT_TRUE(stream.isAtLineStart());
    output.isFull = false;
    stream.close();
    expectException(257, "Flushed after close()", [&] { stream.close(); });
}
