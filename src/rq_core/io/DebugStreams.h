#pragma once

#include "rq_core/io/PrintStream.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/LogLevel.h"
#include "rq_core/util/WString.h"

namespace qel {

/// Writes to the standard error, line by line. With a system logger id it writes nothing.
class DebugOutputStream : public OutputStream {
public:
    /// Null means no id. The text is not copied.
    DebugOutputStream(char const* sysLoggerId, tagUQLOGLEVEL level)
        : m_sysLoggerId(sysLoggerId)
        , m_logLevel(level)
    {
    }
    DebugOutputStream(DebugOutputStream const&) = delete;
    DebugOutputStream& operator=(DebugOutputStream const&) = delete;
    ~DebugOutputStream() override;

    void close() override { flush(); }
    /// Writes the line that has begun, and ends it.
    void flush() override;
    /// Keeps the byte, even a line end, until flush() or until a block ends a line. A zero byte is dropped.
    void write(int byte) override { m_line.append(static_cast<char>(byte)); }
    void write(unsigned char const* data, int count) override;

    // A change flushes what was written before it.
    void setSysLoggerId(char const* id);
    void setLogLevel(tagUQLOGLEVEL level);

private:
    char const* m_sysLoggerId;
    tagUQLOGLEVEL m_logLevel;
    String m_line;
};

/// Prints dumps with headers and indented blocks:
///
///     DebugPrintStream dump(target);
///     dump.beginStream("Shapes");
///     dump.beginBlock(true); // a rule; the next line is the block's title
///     dump.println("Circle");
///     dump.println("radius 5"); // indented by a tab
///     dump.endBlock();
///     dump.endStream();
///
/// Headers and rules are written with the next output, so what stays empty leaves none. One thread at a time.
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
    /// When another stream is still open, its header is written again.
    void endStream() override;
    /// Begins a new line, unless one has just begun. Outside all blocks only the println() forms below count for that, not "\n" in a text.
    /// A `ruled` block starts with a rule and a title, its first line. Both are indented one tab less than the other lines.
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

    /// Writes a line without headers, rules and indentation.
    void unfilteredPrintln(char const* text = nullptr);

private:
    /// Puts the header, the rule and the indentation that are due into m_output.
    void writeBlocks();
    /// Writes m_output to the target, in one piece.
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
    /// Whether the next byte begins a line, after all kinds of output. isAtLineStart() doesn't know of write().
    bool m_isAtLineStart = true;
    ArrayList<String*> m_streamNames;
    bool m_isHeaderDue = false;
    bool m_isRuleDue = false;
    /// Output that still waits for writeOutput(). It is a copy, since the printed text may lie in a buffer that the target replaces.
    String m_output;
};

}
