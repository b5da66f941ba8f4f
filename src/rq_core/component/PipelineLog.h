#pragma once

#include "rq_core/component/ComponentLog.h"
#include "rq_core/program/MultiLog.h"
#include "rq_core/util/WString.h"

namespace qel {

/// The log of a pipeline. It passes every message to its listeners, or collects it in text() while there are none, and counts warnings and
/// errors. A message can have several lines: in texts from others replace line ends, which would forge further messages.
///
/// Listeners may log to it themselves. They hear their own messages, too, but only the first few: the others go to text(). Where a Log& is
/// wanted, pass it as MultiLog& or ComponentLog&, since both are a Log.
class PipelineLog : public MultiLog, public ComponentLog {
public:
    // A null text is not logged. As a warning or an error it counts.

    void logInfo(char const* text) override { info(nullptr, text); }
    void logInfo(unsigned short const* text) override { info(nullptr, text); }
    void logWarning(char const* text) override { warning(nullptr, text); }
    void logWarning(unsigned short const* text) override { warning(nullptr, text); }
    void logError(char const* text) override { error(nullptr, text); }
    void logError(unsigned short const* text) override { error(nullptr, text); }
    void logError(Exception& exception) override { error(nullptr, exception); }
    void logError(Exception const& exception) { MultiLog::logError(exception); }

    PipelineLog() = default;
    ~PipelineLog() override;

    void logInfo(Component& component, char const* text) override { info(&component, text); }
    void logInfo(Component& component, unsigned short const* text) override { info(&component, text); }
    void logWarning(Component& component, char const* text) override { warning(&component, text); }
    void logWarning(Component& component, unsigned short const* text) override { warning(&component, text); }
    void logError(Component& component, char const* text) override { error(&component, text); }
    void logError(Component& component, unsigned short const* text) override { error(&component, text); }
    /// Adds the component's uid to the context of the exception, if there are listeners.
    void logError(Component& component, Exception& exception) override { error(&component, exception); }

    void logMissingInterface(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) override;
    void logUndeclaredInterface(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) override;
    void logUndeclaredReference(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) override;
    void logMissingParameter(Component& component, unsigned int id) override;
    void logUndeclaredParameter(Component& component, unsigned int id) override;
    void logInvalidParameter(Component& component, unsigned int id, char const* reason) override;

    unsigned int warningCount() const { return m_warningCount; }
    unsigned int errorCount() const { return m_errorCount; }
    /// The messages that no listener heard, each on a new line.
    WString const& text() const { return m_text; }
    /// Sets the counts to 0 and keeps the text. That grows with every document, so a program that runs many adds a listener.
    void reset() { m_warningCount = m_errorCount = 0; }

    /// The component's uid, without "urn:x-qel:c:" at its start.
    static char const* getShortenedUID(Component& component);
    /// '[uid] text'. The next call with the same type of text overwrites it.
    char const* formatLogMessage(Component& component, char const* text);
    unsigned short const* formatLogMessage(Component& component, unsigned short const* text);
    /// Begins a line of text(): 'ERROR in uid: '. Level and component may be null.
    void appendLogMessagePrefix(char const* level, Component* component);
    void appendLogMessage(char const* level, Component* component, char const* text);
    void appendLogMessage(char const* level, Component* component, unsigned short const* text);

private:
    template<typename T>
    void info(Component* component, T const* text);
    template<typename T>
    void warning(Component* component, T const* text);
    template<typename T>
    void error(Component* component, T const* text);
    void error(Component* component, Exception& exception);
    template<typename T, typename Pass>
    void log(char const* level, Component* component, T const* text, Pass pass);
    template<typename Pass>
    void tellListeners(Pass pass);
    bool isHeard() const;

    String m_message;
    WString m_wideMessage;
    WString m_text;
    unsigned int m_warningCount = 0;
    unsigned int m_errorCount = 0;
    /// How many messages the listeners have been told since they began to hear the current one: more than one if they log themselves.
    int m_told = 0;
};

}
