#pragma once

#include "rq_core/util/Log.h"
#include "rq_core/util/LogLevel.h"
#include "rq_core/util/Mutex.h"
#include "rq_core/util/String.h"

#include <atomic>

namespace qel {

/// Collects the messages up to a threshold in a text. Its heirs write them elsewhere. Any number of threads may log at once.
class SimpleLog : public Log {
public:
    /// What ends a line of a log.
    static String const& LOG_LINEEND;

    /// Writes nothing, errors neither, until a threshold is set.
    SimpleLog() = default;
    SimpleLog(SimpleLog const&) = delete;
    SimpleLog& operator=(SimpleLog const&) = delete;

    void logInfo(char const* text) override { message(UQLOGLEVEL_INFO, text); }
    void logInfo(unsigned short const* text) override { message(UQLOGLEVEL_INFO, text); }
    void logWarning(char const* text) override { message(UQLOGLEVEL_WARNING, text); }
    void logWarning(unsigned short const* text) override { message(UQLOGLEVEL_WARNING, text); }
    void logError(char const* text) override { message(UQLOGLEVEL_ERROR, text); }
    void logError(unsigned short const* text) override { message(UQLOGLEVEL_ERROR, text); }
    /// As the 8-bit message that describe() makes of it.
    void logError(Exception& exception) override;
    using Log::logError;

    virtual ~SimpleLog();

    void message(tagUQLOGLEVEL level, char const* text) { writeUpToThreshold(level, text); }
    void message(tagUQLOGLEVEL level, unsigned short const* text) { writeUpToThreshold(level, text); }

    /// The highest level that is written; a negative one silences the log.
    int threshold() const { return m_threshold.load(std::memory_order_relaxed); }
    void setThreshold(int level) { m_threshold.store(level, std::memory_order_relaxed); }

    /// The messages so far, each ended by a line feed. They pile up until somebody takes them.
    String text() const;
    String takeText();

    /// The exception's message, with lines for its context and for the place in the source, as far as they are known.
    static String describe(Exception const& exception);

protected:
    // The writers run one at a time, under the log's lock.

    /// Adds the message to the text.
    virtual void writeMessage(tagUQLOGLEVEL level, char const* text, unsigned int length);
    /// Turns the message into UTF-8 for the other writer.
    virtual void writeMessage(tagUQLOGLEVEL level, unsigned short const* text, unsigned int length);

    mutable Mutex m_mutex;
    std::atomic<int> m_threshold = -99;
    String m_text;
    /// For the writer that runs.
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
