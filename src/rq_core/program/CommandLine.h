#pragma once

#include "rq_core/program/CommandLineArg.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

class File;
class InputStream;

/// Gives the words of a command line to the arguments of a program, "-o FILE" or "-oFILE" to the one with the flag "o" and a word
/// without a flag to the next positional one. It reports every problem, goes on behind it and answers false in the end. Values can't
/// begin with "-". "-?" prints a usage text and ends the process. One thread at a time.
class CommandLine {
public:
    /// With `allowAbbreviations` the beginning of a long flag does, too. The argument that was defined first takes it.
    explicit CommandLine(char const* name, bool allowAbbreviations = false);
    CommandLine(CommandLine const&) = delete;
    CommandLine& operator=(CommandLine const&) = delete;
    virtual ~CommandLine();

    /// The argument stays the caller's. Returns its index. Throws when its flag would be read as that of an argument before it.
    virtual int defineArgument(CommandLineArg& arg);
    virtual void defineArguments(CommandLineArg* const* args, int count);
    /// Words without flags still go to the positional arguments behind those that had some.
    virtual void resetArgumentValues();

    /// The words behind the program's own name. This form alone insists on the required arguments.
    virtual bool processCommandLine(int argc, char** argv);
    /// A text of words. Double quotes hold one together.
    virtual bool processArgument(char* text);
    /// Reads the words of a file. One that calls itself is reported.
    virtual bool processScript(File const& file);
    virtual bool processScript(InputStream& in);

    virtual void printUsage(char const* name);
    /// Where all messages go: a line on the standard error.
    virtual void errorOutput(char const* text);

    bool processArgumentString(String const& text);
    bool processArguments(ArrayList<String*>& words);

    /// The argument that a word without its "-" belongs to, or null.
    CommandLineArg* getFlaggedArg(char const* text) const;
    /// The argument that takes the positional word of this number, or null.
    CommandLineArg* getUnflaggedArg(int index) const;

    /// Text around the usage text.
    void setUsageHeader(char const* text) { m_usageHeader = text; }
    void setUsageFooter(char const* text) { m_usageFooter = text; }

private:
    /// Handles the word at `i` and moves on to the last one that it took.
    bool processWord(ArrayList<String*> const& words, int& i);
    bool report(String const& error);

    String m_commandName;
    bool m_allowAbbreviations;
    ArrayList<CommandLineArg*> m_arguments;
    /// The positional words so far.
    int m_unflaggedCount = 0;
    String m_usageHeader;
    String m_usageFooter;
};

}
