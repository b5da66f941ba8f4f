#pragma once

#include "rq_core/io/PrintStream.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/LogLevel.h"
#include "rq_core/util/WString.h"

namespace qel {

/// Hands what is written to it to the standard error, line by line. With a system logger id its lines are dropped.
class DebugOutputStream : public OutputStream {
public:
    /// The id stays the caller's; null is none.
    DebugOutputStream(char const* sysLoggerId, tagUQLOGLEVEL level)
        : m_sysLoggerId(sysLoggerId)
        , m_logLevel(level)
    {
    }
    DebugOutputStream(DebugOutputStream const&) = delete;
    DebugOutputStream& operator=(DebugOutputStream const&) = delete;
    ~DebugOutputStream() override;

    void close() override { flush(); }
    /// Ends the line that has begun.
    void flush() override;
    /// Waits for the next block or flush(), also with a line end. A zero byte is dropped.
    void write(int byte) override { m_line.append(static_cast<char>(byte)); }
    void write(unsigned char const* data, int count) override;

    // What was written before a change is flushed first.
    void setSysLoggerId(char const* id);
    void setLogLevel(tagUQLOGLEVEL level);

private:
    char const* m_sysLoggerId;
    tagUQLOGLEVEL m_logLevel;
    String m_line;
};

/// Lays out dumps: streams with a header each, and nested blocks that are indented by tabs. Headers, rules and indentation wait for
/// the next output. One thread at a time.
class DebugPrintStream : public PrintStream {
public:
    explicit DebugPrintStream(OutputStream& target)
        : PrintStream(target)
    {
    }
    ~DebugPrintStream() override;

    void write(int byte) override;
    void write(unsigned char const* data, int count) override;
    void beginStream(char const* name) override;
    /// The header of the stream around it, if there is one, is written again.
    void endStream() override;
    /// Begins on a new line; outside all blocks only this class's println() counts as the end of one. A `ruled` block starts with a rule
    /// and a title, its first line, both indented one tab less.
    void beginBlock(bool ruled) override;
    void endBlock() override;

    using PrintStream::print;
    using PrintStream::println;
    virtual void print(char const* text) { printInLayout(text); }
    virtual void print(unsigned short const* text) { printInLayout(text); }
    virtual void print(String const& text) { printInLayout(text); }
    virtual void print(WString const& text) { printInLayout(text); }
    virtual void println() { printLineInLayout(); }
    virtual void println(char const* text) { printLineInLayout(text); }
    virtual void println(String const& text) { printLineInLayout(text); }
    /// As printIndent(), but with blanks for tabs.
    virtual void writeIndent(int count, char c);
    virtual void writeInteger(int value) { printInLayout(value); }
    virtual void writeInteger(unsigned int value) { printInLayout(value); }
    virtual void writeIntegerHex(unsigned int value, int digits) { printInLayout(value, digits, 16); }
    virtual void writeFloat(float value, int precision) { printInLayout(value, precision); }
    virtual void writeDouble(double value, int precision) { printInLayout(value, precision); }

    /// A line as it is, outside the layout.
    void unfilteredPrintln(char const* text = nullptr);

private:
    /// Lays out what is due before the next output.
    void writeBlocks();
    /// Hands on what was laid out, in one write.
    void writeOutput();
    template<typename... Arguments>
    void printInLayout(Arguments const&... arguments)
    {
        writeBlocks();
        PrintStream::print(arguments...);
        writeOutput(); // an empty text has written nothing
    }
    template<typename... Arguments>
    void printLineInLayout(Arguments const&... arguments)
    {
        writeBlocks();
        PrintStream::println(arguments...);
        m_isAtLineStart = true;
    }
    void startLine();
    void indent(int tabs);

    int m_depth = 0;
    /// For the layout; isAtLineStart() is about the print forms.
    bool m_isAtLineStart = true;
    ArrayList<String*> m_streamNames;
    bool m_isHeaderDue = false;
    bool m_isRuleDue = false;
    /// Laid out but not written yet: what is printed may lie in a buffer that the target grows.
    String m_output;
};

}
