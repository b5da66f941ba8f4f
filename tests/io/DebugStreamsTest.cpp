/*
 * Checks the exact text that two debugging streams produce. DebugOutputStream collects bytes into
 * lines and hands them to the standard error, or elsewhere once it has a logger id, so its tests
 * capture the standard error around each step and depend on what earlier steps left in the stream.
 * DebugPrintStream lays out dumps with headers, rules and indentation; its tests run a series of
 * calls and compare everything the target received. Headers and rules are owed until something is
 * printed, which explains most of the expected texts.
 */
#include "rq_core/io/DebugStreams.h"

#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "rq_core/io/MemoryStreams.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <functional>

using namespace std::string_literals;

namespace {

std::string const ASTERISKS(60, '*');
std::string const EQUALS(60, '=');
std::string const HYPHENS(60, '-');
std::string const FEW_HYPHENS(30, '-');

/// What reaches the standard error while `action` runs.
std::string errorOutput(std::function<void()> const& action)
{
    // One capture can be active at a time, so calls of this function must not be nested.
    testing::internal::CaptureStderr();
    action();
    return testing::internal::GetCapturedStderr();
}

}

TEST(DebugOutputStream, HandsOnWholeLines)
{
    qel::DebugOutputStream stream(nullptr, UQLOGLEVEL_INFO);
    // The "%d" must come out as it is, which shows that the text is not used as a format. The "b"
    // has no newline yet and waits for the flush, which adds one.
    EXPECT_EQ(errorOutput([&] { writeText(stream, "100%d\n\nb"); }), "100%d\n\n");
    EXPECT_EQ(errorOutput([&] { stream.flush(); }), "b\n");
    EXPECT_EQ(errorOutput([&] { stream.close(); }), "");
    // Bytes written one at a time are merely collected, even a newline, and the zero is dropped.
    // The "a" and its newline therefore come out with the next block that contains a newline. All
    // this happens after close(), which does not end the use of this stream.
    EXPECT_EQ(errorOutput([&] {
        stream.write('a');
        stream.write(0);
        stream.write('\n');
        writeText(stream, "");
    }),
        "");
    EXPECT_EQ(errorOutput([&] { writeText(stream, "x\n"); }), "a\nx\n");
    // The temporary is destroyed within the captured action, and its destructor hands on the
    // unfinished line with a newline added.
    EXPECT_EQ(errorOutput([] { writeText(*std::make_unique<qel::DebugOutputStream>(nullptr, UQLOGLEVEL_INFO), "last"); }), "last\n");
}

TEST(DebugOutputStream, FlushesBeforeItsIdOrLevelChanges)
{
    char const id[] = "logger";
    qel::DebugOutputStream stream(nullptr, UQLOGLEVEL_INFO);
    writeText(stream, "a");
    // Setting the level it already has flushes nothing, so the "a" is still there for the real
    // change below.
    EXPECT_EQ(errorOutput([&] { stream.setLogLevel(UQLOGLEVEL_INFO); }), "");
    EXPECT_EQ(errorOutput([&] { stream.setLogLevel(UQLOGLEVEL_ERROR); }), "a\n");
    writeText(stream, "b");
    EXPECT_EQ(errorOutput([&] { stream.setSysLoggerId(id); }), "b\n");
    // With an id set, lines no longer go to the standard error. The first line is handed on
    // elsewhere and "kept" remains in the stream.
    EXPECT_EQ(errorOutput([&] { writeText(stream, "dropped\nkept"); }), "");
    stream.setSysLoggerId(id);
    EXPECT_EQ(errorOutput([&] {
        // The rest is flushed under the old id before the id is taken away. Were the order
        // reversed, "kept" would appear on the standard error.
        stream.setSysLoggerId(nullptr);
        stream.flush();
    }),
        "");
}

TEST(DebugPrintStream, LaysOutDumps)
{
    struct {
        char const* what;
        std::function<void(qel::DebugPrintStream&)> print;
        std::string text;
    } const cases[] = {
        {"plain text",
            [](auto& s) {
                s.print("a\nb");
                s.println();
            },
            "a\nb\n"},
        {"a stream with a ruled block",
            [](auto& s) {
                s.beginStream("Glyphs");
                s.print("abc");
                s.println();
                // The rule and the first line behind it, the block's title, stand at the outer
                // level; the lines after the title are indented by one tab. Ending the block also
                // ends an open line.
                s.beginBlock(true);
                s.println("x");
                s.print("y\nz");
                s.endBlock();
                s.endStream();
            },
            "\n" + ASTERISKS + "\nGlyphs\nabc\n" + EQUALS + "\nx\n\ty\n\tz\n"},
        {"nested blocks",
            [](auto& s) {
                // The rule depends on the depth: 60 equals signs outermost, 60 hyphens one level
                // down and 30 hyphens below that.
                for (char const* name : {"one", "two", "three", "four"}) {
                    s.beginBlock(true);
                    s.println(name);
                }
                s.println(qel::String("four"));
                s.endBlock();
                s.println("three");
            },
            EQUALS + "\none\n\t" + HYPHENS + "\n\ttwo\n\t\t" + FEW_HYPHENS + "\n\t\tthree\n\t\t\t" + FEW_HYPHENS
                + "\n\t\t\tfour\n\t\t\t\tfour\n\t\t\tthree\n"},
        {"a block without a rule, on a line of its own",
            [](auto& s) {
                s.print("a");
                // Starting a block ends the open line "a", so that "b" can be indented on a line
                // of its own.
                s.beginBlock(false);
                s.print("b");
                s.endBlock();
                // Ending a block when none is open changes nothing: "c" stands at the left edge
                // without another newline.
                s.endBlock(); // one too many
                s.print("c");
            },
            "a\n\tb\nc"},
        {"many levels",
            [](auto& s) {
                for (int i = 0; i < 20; ++i)
                    s.beginBlock(false);
                s.print("deep");
            },
            std::string(20, '\t') + "deep"},
        {"nested streams; the outer header comes back",
            [](auto& s) {
                // A header is written with the first output of its stream. "outer" has printed
                // nothing when "inner" begins, so its header first appears before "b", and
                // "silent" gets none. Ending the outer stream adds nothing, hence "bc".
                s.beginStream("outer");
                s.beginStream("inner");
                s.print("a");
                s.endStream();
                s.beginStream("silent");
                s.endStream();
                s.print("b");
                s.endStream();
                s.print("c");
            },
            "\n" + ASTERISKS + "\ninner\na\n\n" + ASTERISKS + "\nouter\nbc"},
        {"all print forms",
            [](auto& s) {
                s.beginBlock(false);
                s.print(units(u"wide"));
                s.print(qel::WString(" text\n"));
                // An indent asked for with a tab comes out as three spaces, while other
                // characters, such as the dots below, are repeated as given.
                s.writeIndent(3, '\t');
                s.writeIndent(2, '.');
                s.writeInteger(-1);
                s.write('\n');
                s.writeInteger(4294967295U);
                s.write('\n');
                s.writeIntegerHex(255, 4);
                s.write('\n');
                s.writeFloat(0.5f, 2);
                s.write('\n');
                s.writeDouble(0.25, -1);
                // The unfiltered forms bypass the layout: "bare" gets no tab, and the stream does
                // not notice that a new line has begun, so "on" gets none either. The newline of
                // println("on") is noticed again, and the empty line behind it has its tab.
                s.unfilteredPrintln();
                s.unfilteredPrintln("bare");
                s.println("on");
                s.println();
            },
            "\twide text\n\t   ..-1\n\t4294967295\n\t00FF\n\t0.5\n\t0.25\nbare\non\n\t\n"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        RecordedOutput output;
        {
            qel::DebugPrintStream stream(output);
            c.print(stream);
        }
        EXPECT_EQ(output.text, c.text);
        EXPECT_EQ(output.closed, 1);
    }
}

TEST(DebugPrintStream, LaysOutWhatKnowsOnlyAPrintStream)
{
    RecordedOutput output;
    qel::DebugPrintStream stream(output);
    // Calls through the base class must reach the same layout code, including forms such as
    // println(5), whose digit is indented below the title.
    qel::PrintStream& printer = stream;
    printer.beginBlock(true);
    printer.println("title");
    printer.println(5);
    printer.print(qel::String("a\nb"));
    printer.endBlock();
    EXPECT_EQ(output.text, EQUALS + "\ntitle\n\t5\n\ta\n\tb\n");
}

TEST(DebugPrintStream, PrintsWhatItsTargetGrows)
{
    qel::String text("a\nb");
    qel::StringOutputStream output(text);
    qel::DebugPrintStream stream(output);
    stream.beginStream("s");
    stream.beginBlock(true);
    // The string printed is also the string the stream appends to. The header and the rule are
    // still owed at this point, so the string holds "a\nb" when the call starts and grows during
    // it; just those three characters may be printed, not the text added meanwhile.
    stream.print(text);
    EXPECT_EQ(textOf(text), "a\nb\n" + ASTERISKS + "\ns\n" + EQUALS + "\na\n\tb");
}

TEST(DebugPrintStream, RefusesToEndAStreamThatNeverBegan)
{
    RecordedOutput output;
    qel::DebugPrintStream stream(output);
    expectException(15, "Not currently in a stream", [&] { stream.endStream(); });
    // The refused call must leave the stream usable and without a header.
    stream.print("a");
    EXPECT_EQ(output.text, "a");
}
