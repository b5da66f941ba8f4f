#pragma once

#include "rq_core/program/CommandLineArg.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

class File;
class InputStream;

/// Reads the command line of a program, such as "convert a.doc -pages 3 -v":
///
///     #include "rq_core/program/CommandLine.h"
///
///     PathArg input("input", "Document to convert", nullptr, true, UQPATH_EXISTING_FILE);
///     IntegerArg pages("pages", "count", "Number of pages", false);
///     BooleanArg verbose('v', "verbose", "Report progress");
///     CommandLineArg* const arguments[] = {&input, &pages, &verbose};
///     CommandLine commandLine("convert");
///     commandLine.defineArguments(arguments, 3);
///     if (!commandLine.processCommandLine(argc, argv))
///         return 2; // all that was wrong stands on the standard error
///     // now input.path(), pages.value() and verbose.value() are what was given
///
/// Behind a flag of one letter the value can follow at once: "-oFILE". So such a flag is known by its letter alone: for a switch, "-vq" and
/// "-version" are "-v". Values can't begin with "-". "-?" prints a usage text and ends the process. "--help" isn't known: look for it
/// yourself and call printUsage(). One thread at a time.
class CommandLine {
public:
    /// With `allowAbbreviations` the first letters of a long flag are enough. If they fit several, the argument that was defined first is
    /// meant.
    explicit CommandLine(char const* name, bool allowAbbreviations = false);
    CommandLine(CommandLine const&) = delete;
    CommandLine& operator=(CommandLine const&) = delete;
    virtual ~CommandLine();

    /// The argument stays the caller's. Returns its index. Throws when its flag would be taken for that of an earlier argument.
    virtual int defineArgument(CommandLineArg& arg);
    virtual void defineArguments(CommandLineArg* const* args, int count);
    /// Forgets all values, but not how many words without a flag were read: the next one goes to the next argument.
    virtual void resetArgumentValues();

    /// Reads the arguments of main(). Returns whether all were right, as the other functions do, but only this one reports required
    /// arguments that are missing.
    virtual bool processCommandLine(int argc, char** argv);
    /// Reads all words of a text. Double quotes keep the blanks in a word. They can't be escaped, and a word in quotes can be a flag, also
    /// "-?": refuse texts from others that hold a quote or begin with "-".
    virtual bool processArgument(char* text);
    /// Reads the words in a file. A file that leads to itself again is reported as an error.
    virtual bool processScript(File const& file);
    virtual bool processScript(InputStream& in);

    /// With null it shows the name that the constructor got.
    virtual void printUsage(char const* name);
    /// Writes a line to the standard error. All output comes through here: override it to send that elsewhere.
    virtual void errorOutput(char const* text);

    bool processArgumentString(String const& text);
    bool processArguments(ArrayList<String*>& words);

    /// The argument for a word that begins with "-", given without it, or null.
    CommandLineArg* getFlaggedArg(char const* text) const;
    /// The argument for the word at this place, from 0, among those without a flag, or null.
    CommandLineArg* getUnflaggedArg(int index) const;

    /// Text before and behind the usage text.
    void setUsageHeader(char const* text) { m_usageHeader = text; }
    void setUsageFooter(char const* text) { m_usageFooter = text; }

private:
    /// Handles the word at `i` and moves on to the last one that it took.
    bool processWord(ArrayList<String*> const& words, int& i);
    bool report(String const& error);

    String m_commandName;
    bool m_allowAbbreviations;
    ArrayList<CommandLineArg*> m_arguments;
    /// How many words without a flag were read.
    int m_unflaggedCount = 0;
    String m_usageHeader;
    String m_usageFooter;
};

}
