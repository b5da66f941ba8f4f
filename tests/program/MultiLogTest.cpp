/*
 * Checks how a MultiLog hands messages to its listeners: at which method each kind arrives, in
 * what order the listeners hear it, and what holds when the list changes in the middle of a
 * message. The Listener objects of a test append their lines to one shared string, so its text
 * also shows the order between listeners. After each line they run a hook, through which a test
 * adds or removes listeners or throws.
 */
#include "rq_core/program/MultiLog.h"

#include "util/Texts.h"
#include "util/Throws.h"

#include <functional>

using qel::MultiLog;

namespace {

/// Writes its name and the message, then calls `then`.
class Listener : public qel::Log {
public:
    Listener(char const* name, std::string& heard)
        : m_name(name)
        , m_heard(heard)
    {
    }

    void logInfo(char const* text) override { hear("info", text); }
    void logInfo(unsigned short const* text) override { hear("wide info", qel::WString(text).toString().value()); }
    void logWarning(char const* text) override { hear("warning", text); }
    void logWarning(unsigned short const* text) override { hear("wide warning", qel::WString(text).toString().value()); }
    void logError(char const* text) override { hear("error", text); }
    void logError(unsigned short const* text) override { hear("wide error", qel::WString(text).toString().value()); }
    void logError(qel::Exception& exception) override { hear("exception", exception.message().value()); }

    // Runs after the line is recorded, so even a listener that throws or removes itself has left
    // its trace.
    std::function<void()> then = [] { };

private:
    void hear(char const* kind, char const* text)
    {
        m_heard.append(m_name).append(" ").append(kind).append(" ").append(text).append("\n");
        then();
    }

    char const* m_name;
    std::string& m_heard;
};

}

TEST(MultiLog, PassesEveryMessageOn)
{
    std::string heard;
    Listener a("a", heard);
    MultiLog log;
    // Nobody listens yet, and the expected text shows that the message isn't kept for a later
    // listener.
    log.logInfo("lost");
    log.addLogListener(a);
    log.logInfo("1");
    log.logInfo(units(u"2"));
    log.logWarning("3");
    log.logWarning(units(u"4"));
    log.logError("5");
    log.logError(units(u"6"));
    qel::Exception const exception(18, "7");
    log.logError(exception);
    EXPECT_EQ(heard, "a info 1\na wide info 2\na warning 3\na wide warning 4\na error 5\na wide error 6\na exception 7\n");
}

TEST(MultiLog, ListenersComeAndGo)
{
    std::string heard;
    auto const hearInfo = [&heard](MultiLog& log) {
        heard.clear();
        log.logInfo("");
        return heard;
    };
    Listener a("a", heard), b("b", heard), c("c", heard);
    MultiLog log;
    log.addLogListener(b);
    log.addLogListener(a);
    log.addLogListener(b);   // stays where it is
    log.addLogListener(log); // would pass messages to itself for ever
    log.removeLogListener(c);
    EXPECT_EQ(hearInfo(log), "b info \na info \n");

    // The listener added during the message stands behind the current one, so it still hears this
    // message.
    a.then = [&] { log.addLogListener(c); };
    EXPECT_EQ(hearInfo(log), "b info \na info \nc info \n");
    // Removing itself must not make the loop skip a neighbour: a and c still hear this message,
    // and b is gone only from the next.
    b.then = [&] { log.removeLogListener(b); };
    EXPECT_EQ(hearInfo(log), "b info \na info \nc info \n");
    EXPECT_EQ(hearInfo(log), "a info \nc info \n");

    // The exception reaches the caller and ends the round, so c hears nothing. The lambda doesn't
    // return then, which is why the text is read from the string itself.
    a.then = [] { throw qel::Exception(18, "Disk full"); };
    expectException(18, "Disk full", [&] { hearInfo(log); });
    EXPECT_EQ(heard, "a info \n");
}
