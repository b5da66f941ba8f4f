/*
 * Reads arguments from a command line, a string or a script into CommandLineArg objects that were
 * defined beforehand. The words reach processWord() through processArguments(); it finds the
 * argument by its flag, or by its place among the words without one, and sets the value. An
 * argument that names a script has it carried out at once, so processWord() can be entered again
 * from within itself. An error is printed and makes the result false, but the words after it are
 * still processed. Only processCommandLine() checks that required arguments are set.
 */
#include "rq_core/program/CommandLine.h"

#include "rq_core/io/BufferedInputStream.h"
#include "rq_core/io/File.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/util/StringTokenizer.h"
#include "rq_core/util/Trimmed.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace qel {

namespace {

constexpr int SCRIPT_BLOCK_SIZE = 4096;
/// Where the descriptions of the usage text begin, unless an argument needs more room.
constexpr int DESCRIPTION_COLUMN = 10;

/// The scripts that the thread is reading, each with the one that called it.
class OpenScript {
public:
    // Puts itself on top of the thread's list, and the destructor takes it off, also when an
    // exception passes. This needs objects that end in the reverse order of their start, as local
    // variables do.
    OpenScript(CommandLine const& reader, File const& file)
        : m_reader(&reader)
        , m_file(file)
        , m_caller(s_innermost)
    {
        s_innermost = this;
    }
    OpenScript(OpenScript const&) = delete;
    OpenScript& operator=(OpenScript const&) = delete;
    ~OpenScript() { s_innermost = m_caller; }

    // Reader and file must both match, so two readers may have the same script open.
    static bool isOpen(CommandLine const& reader, File const& file)
    {
        OpenScript const* script = s_innermost;
        while (script && !(script->m_reader == &reader && script->m_file.equals(file)))
            script = script->m_caller;
        return script;
    }

private:
    static thread_local OpenScript const* s_innermost;

    CommandLine const* m_reader;
    // A copy, since the script may change the argument that has the caller's file.
    File m_file;
    OpenScript const* m_caller;
};

constinit thread_local OpenScript const* OpenScript::s_innermost = nullptr;

String contentsOf(File const& file)
{
    FileInputStream stream(file);
    String contents;
    char block[SCRIPT_BLOCK_SIZE];
    for (int count; (count = stream.read(reinterpret_cast<unsigned char*>(block), SCRIPT_BLOCK_SIZE)) > 0;)
        contents.append(block, count);
    return contents;
}

// A flag of one character is compared with the first character of the text alone, since the value
// may follow directly, as in "-p5". For a longer flag, abbreviations let the text be any beginning
// of it: "pag" fits "pages", but "pagesize" doesn't. An empty flag fits nothing.
bool matches(String const& flag, char const* text, bool allowAbbreviations)
{
    if (flag.length() < 2)
        return flag.length() == 1 && *flag.value() == *text;
    return allowAbbreviations ? std::strncmp(flag.value(), text, std::strlen(text)) == 0 : std::strcmp(flag.value(), text) == 0;
}

/// '{name}', or '[name]' when it can be left out.
String positionalForm(CommandLineArg const& arg)
{
    char const* const brackets = arg.isRequired() ? "{}" : "[]";
    return String::valueOf(brackets[0]).append(arg.name()).append(brackets[1]);
}

/// '-flag {name}'
String flaggedForm(char const* flag, CommandLineArg const& arg)
{
    String form("-");
    form.append(flag);
    if (arg.acceptsValue())
        form.append(" {").append(arg.name()).append('}');
    return form;
}

/// For the first line of the usage text: '[-p[ages] {count}]'
String shortForm(CommandLineArg const& arg, bool allowAbbreviations)
{
    String flag(arg.flag());
    if (flag.length() == 0)
        return positionalForm(arg);
    if (allowAbbreviations && flag.length() > 1)
        flag = String(arg.flag(), 0, 1).append('[').append(arg.flag(), 1).append(']');
    String const form = flaggedForm(flag.value(), arg);
    return arg.isRequired() ? form : String("[").append(form).append(']');
}

/// For the lines below it, one for each argument: '-p {count}, -pages {count}'
String longForm(CommandLineArg const& arg, bool allowAbbreviations)
{
    String const& flag = arg.flag();
    if (flag.length() == 0)
        return positionalForm(arg);
    String const form = flaggedForm(flag.value(), arg);
    if (!allowAbbreviations || flag.length() == 1)
        return form;
    return flaggedForm(String(flag, 0, 1).value(), arg).append(", ").append(form);
}

/// The description begins at `column`, which grows when `form` needs more room.
String usageLine(String const& form, char const* description, int& column)
{
    String line("    ");
    line.append(form).append("  ");
    // The width leaves out the bytes that isContinuation() picks, so it differs from the length in
    // bytes. "-?" gives 8, so at column 10 the line grows by 2. "-p {count}, -pages {count}" gives
    // 32, which then holds for the lines after it too, while earlier lines stay as they were.
    int const width = line.length() - static_cast<int>(std::count_if(line.bytes(), line.bytes() + line.length(), isContinuation));
    column = std::max(column, width);
    line.setLength(line.length() + column - width);
    return line.append(description);
}

}

CommandLine::CommandLine(char const* name, bool allowAbbreviations)
    : m_commandName(name)
    , m_allowAbbreviations(allowAbbreviations)
{
}

CommandLine::~CommandLine() = default;

// Keeps the address, so the argument must live as long as it is in use here. The test refuses more
// than equal flags: once "p" is defined, "pages" is refused, because "-pages" would be read as
// "p". Returns the argument's index.
int CommandLine::defineArgument(CommandLineArg& arg)
{
    if (arg.flag().length() > 0 && getFlaggedArg(arg.flag().value()))
        throw Exception(ERR_INVALID_ARGUMENT, "Two arguments may not have the same flag string");
    m_arguments.add(&arg);
    return m_arguments.size() - 1;
}

// When one argument is refused, the exception leaves those before it defined.
void CommandLine::defineArguments(CommandLineArg* const* args, int count)
{
    for (int i = 0; i < count; ++i)
        defineArgument(*args[i]);
}

// The first argument defined that fits is taken: with "pages" before "path", the abbreviation "pa"
// means "pages".
CommandLineArg* CommandLine::getFlaggedArg(char const* text) const
{
    auto const* const place = std::find_if(m_arguments.begin(), m_arguments.end(),
        [&](CommandLineArg const* arg) { return matches(arg->flag(), text, m_allowAbbreviations); });
    return place == m_arguments.end() ? nullptr : *place;
}

// `index` counts down over the arguments without a flag, and one that accepts multiple values
// takes all places from its own on. With a single one and then a multiple one, index 0 gives the
// first, and 1, 2 and so on the second. Arguments without a flag that are defined after a multiple
// one are not reached.
CommandLineArg* CommandLine::getUnflaggedArg(int index) const
{
    for (CommandLineArg* const arg : m_arguments) {
        if (arg->flag().length() == 0 && (index-- == 0 || arg->acceptsMultiple()))
            return arg;
    }
    return nullptr;
}

void CommandLine::resetArgumentValues()
{
    for (CommandLineArg* const arg : m_arguments)
        arg->resetValue();
}

bool CommandLine::processCommandLine(int argc, char** argv)
{
    OwningList<String> words;
    for (int i = 1; i < argc; ++i)
        addOwned(words, std::make_unique<String>(argv[i]));
    bool accepted = processArguments(words);
    // Comes after all words, since a script among them may have set the argument. Each missing one
    // is reported, not just the first.
    for (CommandLineArg const* const arg : m_arguments) {
        if (arg->isRequired() && !arg->isSet())
            accepted = report(String("ERROR: Must specify a value for the ").append(arg->name()).append(" argument."));
    }
    return accepted;
}

bool CommandLine::processArgument(char* text)
{
    return processArgumentString(text);
}

bool CommandLine::processArgumentString(String const& text)
{
    StringTokenizer tokenizer(text, " \t\r\n", "\"", false, false);
    OwningList<String> words;
    while (tokenizer.hasMoreTokens())
        addOwned(words, std::make_unique<String>(tokenizer.nextToken()));
    return processArguments(words);
}

bool CommandLine::processArguments(ArrayList<String*>& words)
{
    bool accepted = true;
    // `i` goes by reference, since processWord() moves it on when the value is a word of its own.
    // With `&=` the call is made even after a failure.
    for (int i = 0; i < words.size(); ++i)
        accepted &= processWord(words, i);
    return accepted;
}

bool CommandLine::processWord(ArrayList<String*> const& words, int& i)
{
    char const* const word = words.get(i)->value();
    bool const isFlagged = *word == '-';
    // The count runs on from call to call, so the words without a flag in a script take the places
    // that follow those before it.
    CommandLineArg* const arg = isFlagged ? getFlaggedArg(word + 1) : getUnflaggedArg(m_unflaggedCount++);
    if (!arg) {
        // Reached only if no argument fits, so one with the flag "?" comes first. It ends the
        // whole program.
        if (std::strcmp(word, "-?") == 0) {
            printUsage(nullptr);
            std::exit(1);
        }
        return report(String("ERROR: ").append(word).append(" is not a valid argument.\n"));
    }
    if (!arg->acceptsValue()) {
        arg->setValue(nullptr, nullptr);
        return true;
    }

    // "-p5" has its value in the same word, "5". A bare "-p" and a longer flag leave the value
    // empty, and the next word is taken: "-p 5", "-pages 5".
    char const* value = !isFlagged ? word : arg->flag().length() == 1 ? word + 2 : "";
    if (!*value && i + 1 < words.size())
        value = words.get(++i)->value();
    // A flag that follows is thus not mistaken for the value. The rule also excludes negative
    // numbers.
    if (!*value || *value == '-')
        return report(String("ERROR: The argument ").append(word).append(" requires a value.\n"));
    String reason;
    if (!arg->setValue(value, &reason)) {
        String error("ERROR: The value '");
        error.append(value).append("' is not valid for argument {").append(arg->name()).append('}');
        if (reason.length() > 0)
            error.append(": ").append(reason);
        return report(error.append('\n'));
    }
    // The script is carried out here, before the next word is looked at.
    auto const* const script = dynamic_cast<ScriptArg const*>(arg);
    // A copy of the path, since the script may set its own argument anew.
    return !script || !script->path() || processScript(File(*script->path()));
}

bool CommandLine::processScript(File const& file)
{
    // Without this, a script that names itself, directly or through another, would be read without
    // end. Naming it twice in a row is allowed, since the first run is off the list by then.
    if (OpenScript::isOpen(*this, file))
        return report(String("ERROR: The script '").append(file.toString()).append("' calls itself.\n"));
    OpenScript const script(*this, file);
    String contents;
    // Covers the reading alone; an exception thrown while the script's words are processed goes on
    // to the caller.
    try {
        contents = contentsOf(file);
    } catch (Exception const& e) {
        return report(e.toString());
    }
    // `contents` is declared earlier and so outlives the stream over its bytes.
    DataBufferInputStream stream(contents.bytes(), static_cast<unsigned int>(contents.length()));
    return processScript(stream);
}

bool CommandLine::processScript(InputStream& in)
{
    BufferedInputStream stream(in, SCRIPT_BLOCK_SIZE);
    String text;
    for (String item; stream.readLine(item, LINETERMINATOR_QWS_KEEPQUOTES, false);) {
        String const words = trimmed(item);
        // The lines become one text before any word is processed, so a value may stand on the line
        // below its flag: "-p" and "5" give "-p 5 ".
        if (words.length() > 0)
            text.append(words).append(' ');
    }
    return processArgumentString(text);
}

void CommandLine::printUsage(char const* name)
{
    errorOutput("\n");
    if (m_usageHeader.length() > 0)
        errorOutput(m_usageHeader.value());
    String line("USAGE: ");
    line.append(name ? name : m_commandName.value());
    for (CommandLineArg const* const arg : m_arguments)
        line.append(' ').append(shortForm(*arg, m_allowAbbreviations));
    errorOutput(line.value());

    int column = DESCRIPTION_COLUMN;
    for (CommandLineArg const* const arg : m_arguments)
        errorOutput(usageLine(longForm(*arg, m_allowAbbreviations), arg->description().value(), column).value());
    errorOutput(usageLine("-?", "Print this usage message", column).value());
    if (m_usageFooter.length() > 0)
        errorOutput(m_usageFooter.value());
}

void CommandLine::errorOutput(char const* text)
{
    // The text is passed as data, not as the format, so a percent sign in it is printed as it
    // stands. The added line feed leaves an empty line after messages that already end in one.
    std::fprintf(stderr, "%s\n", text);
}

// The result is always false, so that callers can print an error and fail in one statement.
bool CommandLine::report(String const& error)
{
    errorOutput(error.value());
    return false;
}

}
