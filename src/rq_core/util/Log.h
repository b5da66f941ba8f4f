#pragma once

namespace qel {

class Exception;

/// Where any part of the system reports what it did and what went wrong.
///
/// A call throws when the message can't be written, on a full disk for instance. Catch that inside a `catch` block, too: otherwise it may
/// end the program.
///
/// Log files and streams take UTF-16 messages only: `logInfo("...")` and exceptions never get there. Call `logInfo(utf16<"...">)`, and for
/// an exception `logError(WString(SimpleLog::describe(e)).value())`. Pipelines and many components report in 8 bits: to see that in a file,
/// listen with a SimpleLog and hand its text on, as examples/export/main.cpp does.
class Log {
public:
    // Null is the empty text.

    virtual void logInfo(char const* text) = 0;
    virtual void logInfo(unsigned short const* text) = 0;
    virtual void logWarning(char const* text) = 0;
    virtual void logWarning(unsigned short const* text) = 0;
    virtual void logError(char const* text) = 0;
    virtual void logError(unsigned short const* text) = 0;
    virtual void logError(Exception& exception) = 0;
    /// For one that was caught as constant: logs only read.
    void logError(Exception const& exception) { logError(const_cast<Exception&>(exception)); }

protected:
    ~Log() = default;
};

}
