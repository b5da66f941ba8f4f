#include "rq_core/program/TextLog.h"

#include "rq_core/io/Closing.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/util/Date.h"
#include "rq_core/util/UnixSystemException.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <cerrno>
#include <mutex>

namespace qel {

namespace {

constexpr int PREFIX_LENGTH = 48;
constexpr int INDENT = 20;

/// The first bytes of a prefix, without half a character at their end.
String shortened(String const& prefix)
{
    int length = std::min(prefix.length(), PREFIX_LENGTH);
    while (length > 0 && isContinuation(prefix.bytes()[length]))
        --length;
    return String(prefix, 0, length);
}

/// '2026.12.19 09:05:03 '
void appendStamp(String& text, _SYSTEMTIME const& time)
{
    text.appendInteger(time.year, 4).append('.').appendInteger(time.month, 2).append('.').appendInteger(time.day, 2).append(' ');
    text.appendInteger(time.hour, 2).append(':').appendInteger(time.minute, 2).append(':').appendInteger(time.second, 2).append(' ');
}

/// The number of bytes of the control character or line separator that begins at `text`; 0 for others and for tabs.
int controlLength(unsigned char const* text)
{
    if ((text[0] < ' ' && text[0] != '\t') || text[0] == 0x7F)
        return 1;
    if (text[0] == 0xC2 && (text[1] & 0xE0) == 0x80) // U+0080 to U+009F
        return 2;
    if (text[0] == 0xE2 && text[1] == 0x80 && (text[2] & 0xFE) == 0xA8) // U+2028 and U+2029
        return 3;
    return 0;
}

/// Appends a line in UTF-8. Its control characters would forge other lines, or move the cursor of whoever reads the file in a terminal, so
/// they become blanks, but for tabs.
void appendLine(String& out, unsigned short const* text, int count)
{
    int const start = out.length();
    out.appendUTF8(text, count);
    char* end = out.value() + start;
    for (unsigned char const* next = out.bytes() + start; *next;) {
        int const length = controlLength(next);
        *end++ = length > 0 ? ' ' : static_cast<char>(*next);
        next += std::max(length, 1);
    }
    out.setLength(static_cast<int>(end - out.value()));
    out.append('\n');
}

}

TextLog::TextLog(File const& directory, String const& prefix)
    : m_directory(directory.absolute())
    , m_prefix(shortened(prefix))
{
}

TextLog::~TextLog()
{
    quietly([this] { closeLogFile(); });
}

void TextLog::closeLogFile()
{
    std::lock_guard const lock(m_mutex);
    if (!m_stream)
        return;
    m_year = m_month = m_day = -1;
    std::unique_ptr<OutputStream> const stream = std::move(m_stream);
    std::FILE* const file = std::exchange(m_file, nullptr);
    // Each message was flushed, and a failure of that was thrown then. It must not come again with the next message.
    quietly([&] { stream->close(); });
    std::fclose(file);
}

OutputStream& TextLog::getLogFile(_SYSTEMTIME& now)
{
    if (m_stream && m_day == now.day && m_month == now.month && m_year == now.year)
        return *m_stream;
    closeLogFile();
    m_year = now.year;
    m_month = now.month;
    m_day = now.day;
    String name(m_prefix);
    name.appendInteger(m_year, 4).appendInteger(m_month, 2).appendInteger(m_day, 2).append(".log");
    File const path(m_directory, name, false);
    String const failure = String("Failed to open log file '").append(path.toString()).append('\'');
    try {
        m_directory.mkdirs();
    } catch (Exception& e) {
        e.setMessage(failure.value()); // its context says why
        throw;
    }
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.toString().value(), "abe"), std::fclose);
    if (!file)
        throw UnixSystemException(errno, failure);
    m_stream = std::make_unique<FileOutputStream>(file.get());
    m_file = file.release();
    return *m_stream;
}

void TextLog::writeMessage(tagUQLOGLEVEL, unsigned short const* text, unsigned int length)
{
    _SYSTEMTIME now;
    Date().getLocalTime(now);
    OutputStream& file = getLogFile(now);
    m_buffer.setLength(0);
    appendStamp(m_buffer, now);
    unsigned short const* const end = text + length;
    while (text != end) {
        unsigned short const* const lineEnd = std::find(text, end, '\n');
        m_buffer.setLength(m_buffer.length() + INDENT);
        appendLine(m_buffer, text, static_cast<int>(lineEnd - text));
        text = lineEnd == end ? end : lineEnd + 1;
    }
    file.write(m_buffer.bytes(), m_buffer.length());
    file.flush();
}

}
