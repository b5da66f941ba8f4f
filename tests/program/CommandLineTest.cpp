/*
 * Checks how a command line hands words to its arguments, whether they come from the shell, a
 * single string or a script. Words with a flag go to the argument that has it, the others go by
 * position, and what fits nowhere is reported while reading goes on. A recording subclass collects
 * the messages and the names of finished scripts, and a small converter program supplies a typical
 * set of arguments. Arguments must outlive the reading, because the values end up in the objects
 * that the tests defined.
 */
#include "rq_core/program/CommandLine.h"

#include "io/PiecewiseInput.h"
#include "rq_core/io/File.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"

using namespace qel;

namespace {

/// Keeps its messages, a line end behind each.
class RecordedCommandLine : public CommandLine {
public:
    using CommandLine::CommandLine;
    using CommandLine::processScript;
    bool processScript(File const& file) override
    {
        // The name is recorded after the call, so a nested script comes before the one that called
        // it. If the call throws, no name is recorded.
        bool const accepted = CommandLine::processScript(file);
        scripts.push_back(textOf(file.name()));
        return accepted;
    }
    void errorOutput(char const* text) override { output.append(text).append("\n"); }

    // Empties the record as well, so each check sees just the messages since the last one.
    std::string take() { return std::exchange(output, {}); }

    std::string output;
    std::vector<std::u16string> scripts; ///< in the order in which they ended
};

/// A program that converts a document.
struct Converter {
    // The command line gets the addresses of the members, so a copied Converter would have a
    // command line that fills the arguments of the original. The members are ready by now, since
    // they are initialised before this body runs.
    explicit Converter(bool allowAbbreviations = false)
        : commandLine("convert", allowAbbreviations)
    {
        CommandLineArg* const arguments[] = {&input, &file, &count, &verbose};
        commandLine.defineArguments(arguments, 4);
    }

    /// The words as a shell would hand them over.
    bool process(std::vector<char const*> words)
    {
        // The first word is the name of the program, as in main(), and is not taken as an
        // argument.
        words.insert(words.begin(), "convert");
        // No null pointer ends the vector, so the count alone tells where the words stop.
        return commandLine.processCommandLine(static_cast<int>(words.size()), const_cast<char**>(words.data()));
    }

    // Puts the outcome into one line to compare: an absent path shows as a hyphen and an absent
    // input as nothing, so an untouched converter gives " - 0".
    std::string values() const
    {
        return textOf(input.value()) + " " + (file.path() ? file.path()->toString().value() : "-") + " " + std::to_string(count.value())
            + (verbose.value() ? " v" : "");
    }

    StringArg input{"input", "Document to convert", nullptr, true};
    PathArg file{'o', "file", "Output file", nullptr, false, UQPATH_ANY};
    IntegerArg count{"pages", "count", "Number of pages", false};
    BooleanArg verbose{'v', "verbose", "Report progress"};
    RecordedCommandLine commandLine;
};

}

TEST(CommandLine, ExplainsItself)
{
    Converter converter;
    // Null stands for the name given to the constructor.
    converter.commandLine.printUsage(nullptr);
    // Descriptions start two columns behind the widest entry so far. The 14 characters of -pages
    // {count} make that 16, to which -v and -? are padded, while the shorter entries before it
    // keep their own width.
    EXPECT_EQ(converter.commandLine.take(),
        "\n\n"
        "USAGE: convert {input} [-o {file}] [-pages {count}] [-v]\n"
        "    {input}  Document to convert\n"
        "    -o {file}  Output file\n"
        "    -pages {count}  Number of pages\n"
        "    -v              Report progress\n"
        "    -?              Print this usage message\n");

    Converter brief(true);
    brief.commandLine.setUsageHeader("Converts documents.");
    brief.commandLine.setUsageFooter("See also: export");
    brief.commandLine.printUsage("conv");
    // The brackets in -p[ages] mark what may be left out: p is enough to tell the flag from -o and
    // -v. The list below then shows the short and the full form.
    EXPECT_EQ(brief.commandLine.take(),
        "\n\n"
        "Converts documents.\n"
        "USAGE: conv {input} [-o {file}] [-p[ages] {count}] [-v]\n"
        "    {input}  Document to convert\n"
        "    -o {file}  Output file\n"
        "    -p {count}, -pages {count}  Number of pages\n"
        "    -v                          Report progress\n"
        "    -?                          Print this usage message\n"
        "See also: export\n");

    RecordedCommandLine plain("plain", false);
    plain.printUsage(nullptr);
    EXPECT_EQ(plain.take(), "\n\nUSAGE: plain\n    -?    Print this usage message\n");
    StringArg text("κείμενο", "Greek", nullptr, true);
    plain.defineArgument(text);
    plain.printUsage(nullptr);
    // The width counts characters, not bytes. {κείμενο} has 9 characters, so -? is padded to 11
    // columns; its 16 bytes in UTF-8 would have given 18.
    EXPECT_EQ(plain.take(), "\n\nUSAGE: plain {κείμενο}\n    {κείμενο}  Greek\n    -?         Print this usage message\n");
    // Asking for the usage ends the process with code 1, so it runs in a child process. The plain
    // base class is used because its text must reach the standard error stream, which the test
    // reads.
    EXPECT_EXIT(CommandLine("plain", false).processArgumentString("-?"), testing::ExitedWithCode(1), "\n\nUSAGE: plain\n");
}

TEST(CommandLine, GivesEachArgumentItsWordsAndReportsTheRest)
{
    // A value may stand in the same word as its flag, as in -o/b.pdf, and a repeated flag keeps
    // the last value. A wrong word doesn't stop the reading: behind five of them, -v still takes
    // effect. An empty word is passed over and uses up no position, or a.doc would be one too
    // many.
    struct {
        std::vector<char const*> words;
        char const* values;
        char const* errors;
    } const cases[] = {
        {{"a.doc", "-o", "/b.pdf", "-pages", "3", "-v"}, "a.doc /b.pdf 3 v", ""},
        {{"-o/b.pdf", "-vx", "a.doc"}, "a.doc /b.pdf 0 v", ""},
        {{"a.doc", "-pages", "1", "-pages", "2"}, "a.doc - 2", ""},
        {{}, " - 0", "ERROR: Must specify a value for the input argument.\n"},
        {{"a.doc", "b.doc", "-x", "-", "--v", "-page", "-v"}, "a.doc - 0 v",
            "ERROR: b.doc is not a valid argument.\n\n"
            "ERROR: -x is not a valid argument.\n\n"
            "ERROR: - is not a valid argument.\n\n"
            "ERROR: --v is not a valid argument.\n\n"
            "ERROR: -page is not a valid argument.\n\n"},
        // The word behind a flag is taken with it, even if it is no value.
        {{"a.doc", "-pages", "-v", "-o"}, "a.doc - 0",
            "ERROR: The argument -pages requires a value.\n\n"
            "ERROR: The argument -o requires a value.\n\n"},
        {{"a.doc", "-pages", "abc"}, "a.doc - 0",
            "ERROR: The value 'abc' is not valid for argument {count}: Must be a valid integer number\n\n"},
        {{"", "a.doc"}, "a.doc - 0", ""},
    };
    for (auto const& c : cases) {
        Converter converter;
        // One error is enough for a false answer, even though the good words were applied.
        EXPECT_EQ(converter.process(c.words), !*c.errors);
        EXPECT_EQ(converter.commandLine.take(), c.errors);
        EXPECT_EQ(converter.values(), c.values);
    }
}

TEST(CommandLine, FindsArgumentsByTheirFlags)
{
    BooleanArg output("output", "", ""), overwrite("overwrite", "", ""), v('v', "", ""), verbose("verbose", "", "");
    CommandLine brief("", true);
    EXPECT_EQ(brief.defineArgument(output), 0);
    EXPECT_EQ(brief.defineArgument(overwrite), 1);
    // An abbreviation goes to the first argument defined whose flag begins with it, so o means
    // output although it fits overwrite as well, and ov is needed for the latter. A text longer
    // than the flag finds nothing.
    EXPECT_EQ(brief.getFlaggedArg("o"), &output);
    EXPECT_EQ(brief.getFlaggedArg("out"), &output);
    EXPECT_EQ(brief.getFlaggedArg("ov"), &overwrite);
    EXPECT_EQ(brief.getFlaggedArg(""), &output);
    EXPECT_EQ(brief.getFlaggedArg("outputs"), nullptr);

    // A flag must not be taken for one before it.
    struct {
        bool allowAbbreviations;
        CommandLineArg& first;
        CommandLineArg& second;
        bool clash;
    } const cases[] = {{false, verbose, v, false}, {false, v, verbose, true}, {false, v, v, true}, {true, verbose, v, true}};
    // Without abbreviations, a flag also matches a longer word that begins with it. Defined first,
    // v would catch every -verbose, so that order is refused while the other is fine. With
    // abbreviations, v is a short form of verbose too and clashes even behind it.
    for (auto const& c : cases) {
        CommandLine commandLine("", c.allowAbbreviations);
        commandLine.defineArgument(c.first);
        if (c.clash)
            expectException(15, "Two arguments may not have the same flag string", [&] { commandLine.defineArgument(c.second); });
        else
            EXPECT_EQ(commandLine.defineArgument(c.second), 1);
        // A refused argument leaves the first one in place. Where that is v, it is found for
        // verbose because the word begins with v.
        EXPECT_EQ(commandLine.getFlaggedArg("verbose"), &c.first);
    }
}

TEST(CommandLine, CountsPositionalWords)
{
    StringArg first("first", "", nullptr, false);
    StringListArg others("others", "", false, true);
    StringArg last("last", "", nullptr, true);
    RecordedCommandLine commandLine("", false);
    CommandLineArg* const arguments[] = {&first, &others, &last};
    commandLine.defineArguments(arguments, 3);
    // The word a goes to the first argument. The list then takes b and c and would take any
    // further word, so the argument behind it gets nothing.
    EXPECT_TRUE(commandLine.processArgumentString("a b c"));
    EXPECT_STREQ(first.value().value(), "a");
    EXPECT_EQ(others.values().size(), 2);
    // This clears the values but not the position reached, which is why d goes to the list again
    // and not to the first argument.
    commandLine.resetArgumentValues();
    EXPECT_TRUE(commandLine.processArgumentString("d")); // the count goes on
    EXPECT_FALSE(first.isSet());
    EXPECT_STREQ(others.values().last()->value(), "d");
    EXPECT_FALSE(last.isSet());
}

TEST(CommandLine, CutsTextsIntoWords)
{
    // Spaces, tabs and line ends separate words, and double quotes hold them together. A quote
    // also ends the word before it, so c"d"e gives three words.
    struct {
        char const* text;
        std::vector<std::string> words;
    } const cases[] = {
        {" a\tb\r\n\nc ", {"a", "b", "c"}},
        {R"("a  b" c"d"e)", {"a  b", "c", "d", "e"}},
        {"\"a\nb\"", {"a\nb"}},
        {"'a b'", {"'a", "b'"}}, // ordinary characters
        {"", {}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        StringListArg words("words", "", false, true);
        StringArg required("required", "", nullptr, true); // only insisted on at the end of a whole command line
        CommandLine commandLine("", false);
        commandLine.defineArgument(words);
        commandLine.defineArgument(required);
        EXPECT_TRUE(commandLine.processArgumentString(c.text));
        EXPECT_EQ(textsOf(words.values()), c.words);
        // The list collects words over several calls, so it is emptied before the same text comes
        // in by another way.
        words.resetValue();
        // This overload wants writable characters; the temporary string provides them until the
        // call is over.
        EXPECT_TRUE(commandLine.processArgument(std::string(c.text).data()));
        EXPECT_EQ(textsOf(words.values()), c.words);
        words.resetValue();
        PiecewiseInput script(c.text, 3);
        EXPECT_TRUE(commandLine.processScript(script));
        EXPECT_EQ(textsOf(words.values()), c.words);
        // The stream belongs to the caller, so reading the script must not close it.
        EXPECT_EQ(script.closed, 0);
    }
}

TEST(CommandLine, ReadsScripts)
{
    ScratchDirectory const directory;
    ScriptArg script('s', "script", "More arguments");
    StringListArg words("words", "", false, false);
    RecordedCommandLine commandLine("", false);
    commandLine.defineArgument(script);
    commandLine.defineArgument(words);

    // No line end follows the 3, so the end of the file must finish a word too.
    std::string const inner = directory.write("inner", "2\n3");
    std::string const outer = directory.write("outer", "1 -s" + inner + " -s" + inner + " 4");
    // The words of a script take the place of its flag, between those before and behind it.
    // Calling inner twice is allowed, because the first call has ended when the second begins.
    EXPECT_TRUE(commandLine.processArgumentString(("0 -s " + outer + " 5").c_str()));
    EXPECT_EQ(textsOf(words.values()), (std::vector<std::string>{"0", "1", "2", "3", "2", "3", "4", "5"}));
    EXPECT_EQ(commandLine.scripts, (std::vector<std::u16string>{u"inner", u"inner", u"outer"}));

    words.resetValue();
    // Now inner calls outer, which is still running. Just that call is refused: both scripts go on
    // with their next words, and since outer calls inner twice, the error comes twice.
    directory.write("inner", "2 -s" + outer + " 3");
    EXPECT_FALSE(commandLine.processScript(File(outer.c_str())));
    std::string const error = "ERROR: The script '" + outer + "' calls itself.\n\n";
    EXPECT_EQ(commandLine.take(), error + error);
    EXPECT_EQ(textsOf(words.values()), (std::vector<std::string>{"1", "2", "3", "2", "3", "4"}));

    std::string const missing = directory / "missing";
    // The argument tests the path before anything is opened, so this is an error about its value.
    // A script handed over directly, as below, fails at opening instead.
    EXPECT_FALSE(commandLine.processArgumentString(("-s" + missing).c_str()));
    EXPECT_EQ(
        commandLine.take(), "ERROR: The value '" + missing + "' is not valid for argument {script}: Must refer to an existing file\n\n");
    EXPECT_FALSE(commandLine.processScript(File(missing.c_str())));
    EXPECT_NE(commandLine.take().find("Error opening file for reading: " + missing), std::string::npos);

    // Only the file's own failures are messages.
    words.mapValue("a", 1);
    // With a word mapped, the list must look up what it gets, and a control character is refused
    // as a key by an exception.
    directory.write("inner", "\x02");
    // The second round shows that the exception left no trace. If the script still counted as
    // running, it would be reported as calling itself.
    for (int i = 0; i < 2; ++i)
        expectException(15, "Invalid key character", [&] { commandLine.processScript(File(inner.c_str())); });
}
