#pragma once

#include "rq_core/util/ListenerWalk.h"
#include "rq_core/util/Log.h"

namespace qel {

/// Passes every message on to its listeners, in the order in which they came, until one throws. They stay the caller's and may come and
/// go while they hear a message, but not while another thread logs.
class MultiLog : public Log {
public:
    void logInfo(char const* text) override { forEach<char const*>(&Log::logInfo, text); }
    void logInfo(unsigned short const* text) override { forEach<unsigned short const*>(&Log::logInfo, text); }
    void logWarning(char const* text) override { forEach<char const*>(&Log::logWarning, text); }
    void logWarning(unsigned short const* text) override { forEach<unsigned short const*>(&Log::logWarning, text); }
    void logError(char const* text) override { forEach<char const*>(&Log::logError, text); }
    void logError(unsigned short const* text) override { forEach<unsigned short const*>(&Log::logError, text); }
    void logError(Exception& exception) override { forEach<Exception&>(&Log::logError, exception); }
    using Log::logError;

    virtual ~MultiLog();

    /// A log that is there already is not added again, nor is this one to itself.
    void addLogListener(Log& log);
    /// Does nothing for a log that is not there.
    void removeLogListener(Log& log);
    bool hasListeners() const { return m_listeners.size() > 0; }

private:
    template<typename Message>
    void forEach(void (Log::*operation)(Message), Message message)
    {
        for (ListenerWalk walk(m_listeners); Log* const log = walk.next();)
            (log->*operation)(message);
    }

    ArrayList<Log*> m_listeners;
};

}
