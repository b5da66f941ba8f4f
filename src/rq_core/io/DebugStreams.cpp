/*
 * Gives debug output its lines, headings and indentation. DebugOutputStream collects bytes in
 * m_line and, without a logger id, sends whole lines to stderr. In DebugPrintStream,
 * beginStream(), endStream() and beginBlock() leave marks, and writeBlocks() turns these into
 * headers, rules and tabs just before the next text. The text gathers in m_output, which
 * writeOutput() passes to PrintStream.
 */
#include "rq_core/io/DebugStreams.h"

#include "rq_core/io/Closing.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace qel {

namespace {

constexpr char HEADER_LINE[] = "************************************************************";
constexpr char OUTER_RULE[] = "============================================================";
constexpr char INNER_RULE[] = "------------------------------------------------------------";
constexpr char INNERMOST_RULE[] = "------------------------------";
constexpr char TABS[] = "\t\t\t\t\t\t\t\t";
constexpr int TAB_COUNT = sizeof TABS - 1;

char const* ruleAt(int depth)
{
    return depth <= 1 ? OUTER_RULE : depth == 2 ? INNER_RULE : INNERMOST_RULE;
}

/// The bytes before the first newline.
int lineLength(unsigned char const* data, int count)
{
    void const* const newline = std::memchr(data, '\n', static_cast<std::size_t>(count));
    return newline ? static_cast<int>(static_cast<unsigned char const*>(newline) - data) : count;
}

}

DebugOutputStream::~DebugOutputStream()
{
    quietly([this] { DebugOutputStream::flush(); });
}

void DebugOutputStream::flush()
{
    int const length = m_line.length();
    if (length == 0)
        return;
    // Flushing in the middle of a line ends it there: "ab", a flush and "cd" become two lines.
    if (m_line.value()[length - 1] != '\n')
        m_line.append('\n');
    if (!m_sysLoggerId)
        std::fputs(m_line.value(), stderr);
    m_line.setLength(0);
}

void DebugOutputStream::write(unsigned char const* data, int count)
{
    while (count > 0) {
        int const length = lineLength(data, count);
        // A length below `count` means that a newline was found, and it belongs to the part. Of
        // "ab\ncd", the first 3 bytes are flushed and "cd" waits in m_line.
        bool const isWhole = length < count;
        int const part = length + isWhole;
        m_line.append(reinterpret_cast<char const*>(data), part);
        if (isWhole)
            flush();
        data += part;
        count -= part;
    }
}

void DebugOutputStream::setSysLoggerId(char const* id)
{
    if (id == m_sysLoggerId)
        return;
    // Text collected so far must go out while the old id still holds.
    flush();
    m_sysLoggerId = id;
}

void DebugOutputStream::setLogLevel(tagUQLOGLEVEL level)
{
    if (level == m_logLevel)
        return;
    flush();
    m_logLevel = level;
}

DebugPrintStream::~DebugPrintStream()
{
    deleteArrayListContents(m_streamNames);
}

void DebugPrintStream::writeBlocks()
{
    // Due after a stream begins or ends, so the outer stream's name appears again when text
    // follows an inner one. With no stream left, the mark waits for the next one.
    if (m_isHeaderDue && m_streamNames.size() > 0) {
        startLine();
        m_output.append('\n').append(HEADER_LINE).append('\n');
        m_output.append(*m_streamNames.last()).append('\n');
        m_isHeaderDue = false;
    }
    int tabs = m_depth;
    if (m_isRuleDue) {
        startLine();
        // The title below the rule is indented like the rule.
        --tabs;
        // At depth 2, the rule and its title get one tab and the lines after them get two.
        indent(tabs);
        m_output.append(ruleAt(m_depth)).append('\n');
        m_isRuleDue = false;
    }
    if (m_isAtLineStart) {
        indent(tabs);
        m_isAtLineStart = false;
    }
}

void DebugPrintStream::startLine()
{
    if (m_isAtLineStart)
        return;
    m_output.append('\n');
    m_isAtLineStart = true;
}

void DebugPrintStream::indent(int tabs)
{
    // Ten tabs are written as 8 and then 2. A count of 0 or less writes nothing.
    for (; tabs > 0; tabs -= TAB_COUNT)
        m_output.append(TABS, std::min(tabs, TAB_COUNT));
}

void DebugPrintStream::writeOutput()
{
    // Names the base class because this class's own write() would add the text to m_output again.
    auto const write = [this] { PrintStream::write(m_output.bytes(), m_output.length()); };
    // The buffer is emptied even if the write throws, so the next call doesn't repeat the text.
    if (m_output.length() > 0)
        runBoth(write, [this] { m_output.setLength(0); });
}

void DebugPrintStream::unfilteredPrintln(char const* text)
{
    // Skips writeBlocks(), so the text gets no header, rule or tabs, and whatever is due stays
    // due.
    m_output.append(text).append('\n');
    writeOutput();
}

void DebugPrintStream::write(int byte)
{
    unsigned char const lowByte = static_cast<unsigned char>(byte);
    // Called for a newline too, so a line ended by this method has its tabs even when it is empty.
    writeBlocks();
    write(&lowByte, 1);
}

void DebugPrintStream::write(unsigned char const* data, int count)
{
    while (count > 0) {
        // Outside all blocks nothing is indented, so the text needs no cutting.
        int part = m_depth > 0 ? lineLength(data, count) : count;
        // At depth 1, "a\nb" takes three rounds: "a" with its tab, the newline alone, then "b"
        // with a tab. An empty line gets no tabs.
        if (part > 0) {
            writeBlocks();
        } else {
            part = 1;
            m_isAtLineStart = true;
        }
        m_output.append(reinterpret_cast<char const*>(data), part);
        data += part;
        count -= part;
    }
    writeOutput();
}

void DebugPrintStream::beginStream(char const* name)
{
    addOwned(m_streamNames, std::make_unique<String>(name));
    m_isHeaderDue = true;
}

void DebugPrintStream::endStream()
{
    if (m_streamNames.size() == 0)
        throw Exception(ERR_INVALID_ARGUMENT, "Not currently in a stream");
    // The list owns the names, so the one taken out is deleted here.
    delete m_streamNames.remove(m_streamNames.size() - 1);
    m_isHeaderDue = true;
}

void DebugPrintStream::beginBlock(bool ruled)
{
    // The current line must end before the depth changes, since its tabs belong to the old depth.
    if (!m_isAtLineStart)
        println();
    m_isRuleDue = ruled;
    ++m_depth;
}

void DebugPrintStream::endBlock()
{
    if (!m_isAtLineStart)
        println();
    // A surplus call leaves the depth at 0.
    m_depth = std::max(m_depth - 1, 0);
    PrintStream::flush();
}

void DebugPrintStream::writeIndent(int count, char c)
{
    // Whatever is due comes first, together with the tabs of the line, and the requested
    // characters follow.
    writeBlocks();
    printIndent(count, c == '\t' ? ' ' : c);
    writeOutput();
}

}
