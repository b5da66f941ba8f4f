#pragma once

#include "rq_core/io/File.h"
#include "rq_core/program/SimpleLog.h"

#include <cstdio>
#include <memory>

struct _SYSTEMTIME;

namespace qel {

class OutputStream;

/// Writes its UTF-16 messages into files, one for every local day: PREFIX20261219.log. Each message has the time before it and is in
/// the file when the call returns. 8-bit messages, exceptions too, only join the log's text.
class TextLog : public SimpleLog {
public:
    /// The directory is made when it is needed. Of the prefix the first 48 bytes count.
    TextLog(File const& directory, String const& prefix);
    TextLog(WString const& directory, String const& prefix)
        : TextLog(File(directory), prefix)
    {
    }
    ~TextLog() override;

    /// The next message opens it again.
    void closeLogFile();

protected:
    /// The file for the day of `now`. Under the log's lock.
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
