#pragma once

#include "rq_core/util/Log.h"
#include "rq_core/util/LogLevel.h"
#include "rq_core/util/Mutex.h"
#include "rq_core/util/String.h"

#include <atomic>

namespace qel {

/// Collects messages in a text, 8-bit and UTF-16 ones alike:
///
///     #include "rq_core/program/SimpleLog.h"
///     #include "rq_core/program/System.h"
///
///     SimpleLog log;
///     log.setThreshold(UQLOGLEVEL_WARNING); // takes errors and warnings; until then it takes nothing, not even errors
///     log.logError("No such page");
///     System::err().print(log.text());
///
/// Subclasses write messages to files and streams. Any number of threads may log.
class SimpleLog : public Log {
public:
    /// What ends a line of a log.
    static String const& LOG_LINEEND;

    SimpleLog() = default;
    SimpleLog(SimpleLog const&) = delete;
    SimpleLog& operator=(SimpleLog const&) = delete;

    void logInfo(char const* text) override { message(UQLOGLEVEL_INFO, text); }
    void logInfo(unsigned short const* text) override { message(UQLOGLEVEL_INFO, text); }
    void logWarning(char const* text) override { message(UQLOGLEVEL_WARNING, text); }
    void logWarning(unsigned short const* text) override { message(UQLOGLEVEL_WARNING, text); }
    void logError(char const* text) override { message(UQLOGLEVEL_ERROR, text); }
    void logError(unsigned short const* text) override { message(UQLOGLEVEL_ERROR, text); }
    /// Logs the text of describe() as an 8-bit message.
    void logError(Exception& exception) override;
    using Log::logError;

    virtual ~SimpleLog();

    void message(tagUQLOGLEVEL level, char const* text) { writeUpToThreshold(level, text); }
    void message(tagUQLOGLEVEL level, unsigned short const* text) { writeUpToThreshold(level, text); }

    /// The log takes messages up to this level: errors are 0, warnings 1, infos 2. A negative one takes nothing.
    int threshold() const { return m_threshold.load(std::memory_order_relaxed); }
    void setThreshold(int level) { m_threshold.store(level, std::memory_order_relaxed); }

    /// The messages so far, each with a line feed behind it. takeText() also removes them from the log, which otherwise only grows.
    String text() const;
    String takeText();

    /// The exception's message, with lines for its context and for the place in the source, as far as they are known.
    static String describe(Exception const& exception);

protected:
    // Subclasses override these to write messages elsewhere. The log is locked while they run.

    /// Adds the message to the text.
    virtual void writeMessage(tagUQLOGLEVEL level, char const* text, unsigned int length);
    /// Turns the message into UTF-8 for the other writer.
    virtual void writeMessage(tagUQLOGLEVEL level, unsigned short const* text, unsigned int length);

    mutable Mutex m_mutex;
    std::atomic<int> m_threshold = -99;
    String m_text;
    /// For writeMessage(), which may overwrite it.
    String m_buffer;

private:
    template<typename Unit>
    void writeUpToThreshold(tagUQLOGLEVEL level, Unit const* text)
    {
        if (level <= threshold())
            write(level, text);
    }
    template<typename Unit>
    void write(tagUQLOGLEVEL level, Unit const* text);
};

}
