#pragma once

#include "rq_core/util/ListenerWalk.h"
#include "rq_core/util/Log.h"

namespace qel {

/// Passes each message on to several logs:
///
///     MultiLog log;
///     log.addLogListener(file); // a TextLog
///     log.addLogListener(screen); // an OutputStreamLog
///
/// They are told in this order. When one throws, the others don't get the message. They stay the caller's. Listeners may be added and
/// removed while they are told, but not while another thread logs.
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

    /// Does nothing for a log that was added already, and for this one.
    void addLogListener(Log& log);
    /// Does nothing for a log that was not added.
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
