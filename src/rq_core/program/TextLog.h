#pragma once

#include "rq_core/io/File.h"
#include "rq_core/program/SimpleLog.h"

#include <cstdio>
#include <memory>

struct _SYSTEMTIME;

namespace qel {

class OutputStream;

/// Writes messages into a file for each day, such as logs/app20261219.log:
///
///     #include "rq_core/program/TextLog.h"
///     #include "rq_core/util/Utf16Literal.h"
///
///     TextLog log(File("logs"), "app");
///     log.setThreshold(UQLOGLEVEL_INFO); // until then nothing is written, not even errors
///     log.logInfo(utf16<"Started">);
///
/// Only UTF-16 messages get into the file, with their time and in UTF-8. Control characters, U+2028 and U+2029 become blanks there, but for
/// tabs and line feeds. Messages in 8 bits and exceptions are added to text(): see Log. A message is in the file when the call returns. If
/// it can't be written, the call throws. An empty message writes its time without a line end. Any number of threads may log.
class TextLog : public SimpleLog {
public:
    /// The first message makes the directory. Only the first 48 bytes of the prefix are used.
    TextLog(File const& directory, String const& prefix);
    TextLog(WString const& directory, String const& prefix)
        : TextLog(File(directory), prefix)
    {
    }
    ~TextLog() override;

    /// Closes the file. The next message opens it again.
    void closeLogFile();

protected:
    /// The file for the day of `now`. Call it only in writeMessage(), where the log is locked.
    OutputStream& getLogFile(_SYSTEMTIME& now);

    using SimpleLog::writeMessage;
    void writeMessage(tagUQLOGLEVEL level, unsigned short const* text, unsigned int length) override;

private:
    File m_directory;
    String m_prefix;
    // The day of the open file.
    int m_year = -1;
    int m_month = -1;
    int m_day = -1;
    std::unique_ptr<OutputStream> m_stream;
    /// The file under the stream.
    std::FILE* m_file = nullptr;
};

}
