/*
 * Checks where a PipelineLog sends its messages and how it words them. Without listeners it
 * collects the text itself; with listeners it passes messages on and collects nothing, while
 * warnings and errors are counted in both cases. One table of messages serves both ways, so each
 * entry holds the two wordings. Further tests let listeners log or throw while they are being
 * told, and feed the log text that it produced itself.
 */
#include "rq_core/component/PipelineLog.h"

#include "component/TestContext.h"
#include "rq_core/util/Utf16Literal.h"
#include "standins/TestComponents.h"
#include "util/Slots.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

class PipelineLogTest : public testing::Test {
protected:
    // The table expects the listener to receive plain information too, not only warnings and
    // errors.
    PipelineLogTest() { listener.setThreshold(UQLOGLEVEL_INFO); }
    // Runs before the members are destroyed, so info is still there to delete the component that
    // it created.
    ~PipelineLogTest() override { info.deleteInstance(component); }

    std::string collected() const { return log.text().toString().value(); }
    // Takes the text away, so the next call returns only what was logged since.
    std::string heard() { return listener.takeText().value(); }

    // The order matters: component is created from info and context, and info comes from
    // components, so these must be initialized first.
    TestContext context;
    TestComponents components;
    TestComponentInfo& info = components.add({.uid = "urn:x-qel:c:reader"});
    Component& component = *info.createInstance(context);
    SimpleLog listener;
    PipelineLog log;
};

// One way of logging and its results: collected is the log's own text when nobody listens, heard
// is what a listener writes.
struct Message {
    void (*send)(PipelineLog&, Component&);
    char const* collected;
    char const* heard;
    unsigned int warnings;
    unsigned int errors;
};

// A null message leaves no text, yet a null warning is still counted. Severity and component are
// worded into the collected text, whereas a listener gets the component in brackets and no
// severity. For an exception with a component, the listener gets the component as a line of
// context between the message and the context already there.
Message const s_messages[] = {
    {[](PipelineLog& l, Component&) { l.logInfo("a"); }, "a", "a\n", 0, 0},
    {[](PipelineLog& l, Component&) { l.logWarning("a"); }, "WARNING: a", "a\n", 1, 0},
    {[](PipelineLog& l, Component&) { l.logError(utf16<"a">); }, "ERROR: a", "a\n", 0, 1},
    {[](PipelineLog& l, Component& c) { l.logInfo(c, "a"); }, "reader: a", "[reader] a\n", 0, 0},
    {[](PipelineLog& l, Component& c) { l.logWarning(c, utf16<"a">); }, "WARNING in reader: a", "[reader] a\n", 1, 0},
    {[](PipelineLog& l, Component& c) { l.logError(c, "a"); }, "ERROR in reader: a", "[reader] a\n", 0, 1},
    {[](PipelineLog& l, Component&) { l.logInfo(static_cast<char const*>(nullptr)); }, "", "", 0, 0},
    {[](PipelineLog& l, Component& c) { l.logWarning(c, static_cast<char const*>(nullptr)); }, "", "", 1, 0},
    {[](PipelineLog& l, Component&) { l.logError(Exception(7, "a", nullptr, "b.cpp", 3)); }, "ERROR: a\n     Reported in: b.cpp, line 3",
        "a\n     Reported in: b.cpp, line 3\n", 0, 1},
    {[](PipelineLog& l, Component& c) {
         Exception e(7, "a");
         e.addContext("b");
         l.logError(c, e);
     },
        "ERROR in reader: a\n     b", "a\n     reader\nb\n", 0, 1},
};

TEST_F(PipelineLogTest, CollectsMessagesWhileThereAreNoListeners)
{
    for (Message const& message : s_messages) {
        SCOPED_TRACE(message.collected);
        // A new log for each message, because collected text would otherwise pile up from one
        // entry to the next.
        PipelineLog fresh;
        message.send(fresh, component);
        EXPECT_STREQ(fresh.text().toString().value(), message.collected);
        EXPECT_EQ(fresh.warningCount(), message.warnings);
        EXPECT_EQ(fresh.errorCount(), message.errors);
    }
}

TEST_F(PipelineLogTest, HandsMessagesToItsListeners)
{
    log.addLogListener(listener);
    for (Message const& message : s_messages) {
        SCOPED_TRACE(message.collected);
        // Sets the counts back to zero, so those of the table apply to a single message.
        log.reset();
        message.send(log, component);
        EXPECT_EQ(heard(), message.heard);
        EXPECT_EQ(log.warningCount(), message.warnings);
        EXPECT_EQ(log.errorCount(), message.errors);
    }
    // Nothing may be collected as well as handed on, over all the messages of the table.
    EXPECT_EQ(collected(), "");
}

TEST_F(PipelineLogTest, ALineEndsBetweenCollectedMessagesAndTheyStay)
{
    log.logWarning("a");
    log.reset();
    // reset() has cleared the count but not the text, which is now logged into itself. The message
    // must survive the growth of the text that it is part of.
    log.logInfo(log.text().value());
    EXPECT_EQ(collected(), "WARNING: a\nWARNING: a");
    EXPECT_EQ(log.warningCount(), 0u);
}

TEST_F(PipelineLogTest, FormatsWhatItFormattedBefore)
{
    // The result of the inner call is the argument of the outer one, so it must stay readable
    // while the next text is put together.
    EXPECT_STREQ(log.formatLogMessage(component, log.formatLogMessage(component, "a")), "[reader] [reader] a");
    WString const twice(log.formatLogMessage(component, log.formatLogMessage(component, WString("a").value())));
    EXPECT_STREQ(twice.toString().value(), "[reader] [reader] a");
}

TEST_F(PipelineLogTest, ComplaintsNameWhatTheyAreAbout)
{
    // The three complaints about interfaces share one signature, so one call with a member pointer
    // serves them all.
    auto const document = [&](void (ComponentLog::*complain)(Component&, UQComponentPorttag, UQProtocoltag, unsigned int)) {
        (log.*complain)(component, UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_UQDOCUMENT);
    };
    document(&ComponentLog::logMissingInterface);
    document(&ComponentLog::logUndeclaredInterface);
    document(&ComponentLog::logUndeclaredReference);
    // The fixture's component declares no parameters, so number 4 is described by its general
    // name, with the type "unknown" and as required.
    log.logMissingParameter(component, 4);
    log.logUndeclaredParameter(component, 4);
    // Without a reason the message ends after the parameter; with one, a colon and the reason
    // follow.
    log.logInvalidParameter(component, 4, nullptr);
    log.logInvalidParameter(component, 4, "too wide");
    EXPECT_EQ(collected(),
        "ERROR in reader: Required interface 'source - iface - FI_UQDOCUMENT (required)' was not found\n"
        "ERROR in reader: Component tried to publish interface 'source - iface - FI_UQDOCUMENT (required)' that was not declared in its "
        "ComponentInfo\n"
        "ERROR in reader: Component tried to bind to interface 'source - iface - FI_UQDOCUMENT (required)' that was not declared as a "
        "reference in its ComponentInfo\n"
        "ERROR in reader: Component requires parameter 'unknown VMROPT_GRAPHIC_WIDTH (required)' that was not set\n"
        "ERROR in reader: Component tried to bind to parameter 'unknown VMROPT_GRAPHIC_WIDTH (required)' that was not declared in its "
        "ComponentInfo\n"
        "ERROR in reader: Component reported an invalid value for parameter 'unknown VMROPT_GRAPHIC_WIDTH (required)'\n"
        "ERROR in reader: Component reported an invalid value for parameter 'unknown VMROPT_GRAPHIC_WIDTH (required)': too wide");
    EXPECT_EQ(log.errorCount(), 7u);
}

TEST_F(PipelineLogTest, AParameterGoesByTheNameThatTheComponentHasForIt)
{
    // Equals 536870912, a number without a general name. The component's own name is used for it;
    // OWN + 1 is declared with an empty name and appears as 536870913; OWN + 2 is not declared and
    // appears as unknown and required. For number 4 the general name wins over "width".
    constexpr unsigned int OWN = 0x20000000;
    TestComponentInfo& writer = components.add({.uid = "writer",
        .reads
        = {{4, UQOPTIONTYPE_INTEGER, true, "width"}, {OWN, UQOPTIONTYPE_STRING, true, units(u"\u03C6\u03AC\u03BA\u03B5\u03BB\u03BF\u03C2")},
            {OWN + 1, UQOPTIONTYPE_BOOLEAN, false, ""}}});
    Component& other = *writer.createInstance(context);
    for (unsigned int const id : {4u, OWN, OWN + 1, OWN + 2})
        log.logMissingParameter(other, id);
    EXPECT_EQ(collected(),
        "ERROR in writer: Component requires parameter 'integer VMROPT_GRAPHIC_WIDTH (required)' that was not set\n"
        "ERROR in writer: Component requires parameter 'string \u03C6\u03AC\u03BA\u03B5\u03BB\u03BF\u03C2 (required)' that was not set\n"
        "ERROR in writer: Component requires parameter 'boolean 536870913 (optional)' that was not set\n"
        "ERROR in writer: Component requires parameter 'unknown 536870914 (required)' that was not set");
    // The fixture deletes only its own component, so this one has to be deleted here.
    writer.deleteInstance(other);
}

TEST_F(PipelineLogTest, ListenersMayLogAndTheOthersStillHearTheFirstMessage)
{
    struct Complainer : MultiLog { // SimpleLog keeps its lock while it writes
        void logError(char const* text) override
        {
            ++heard;
            // Logs from inside the call that delivers a message, which leads back to this listener
            // until the log stops passing complaints on.
            log->logError(*component, String("No room for ").append(text).value());
        }
        using MultiLog::logError;
        PipelineLog* log;
        Component* component;
        unsigned int heard = 0;
    };
    for (int const count : {1, 5}) {
        SCOPED_TRACE(count);
        PipelineLog fresh;
        // Made in its final size, because the log is given the addresses of the elements and they
        // must not move.
        std::vector<Complainer> complainers(static_cast<std::size_t>(count));
        for (Complainer& complainer : complainers) {
            complainer.log = &fresh;
            complainer.component = &component;
            fresh.addLogListener(complainer);
        }
        fresh.addLogListener(listener);
        for (unsigned int round = 1; round < 3; ++round) {
            fresh.reset();
            fresh.logError(component, "a");
            for (Complainer const& complainer : complainers)
                EXPECT_EQ(complainer.heard, 8 * round); // the message and seven about it
            // Each complainer hears eight messages and answers each with one error. Together with
            // the first message that makes 9 errors for one complainer and 41 for five.
            EXPECT_EQ(fresh.errorCount(), 1u + 8 * static_cast<unsigned int>(count));
            std::string const all = heard();
            // Picks the last line heard; the search starts before the closing line break. The
            // listener was added last and must still get the first message, after all the
            // complaints that it caused.
            EXPECT_EQ(all.substr(all.rfind('\n', all.size() - 2) + 1), "[reader] a\n");
        }
        // The complaint that is no longer passed on ends up in the log's own text, so it is not
        // lost.
        EXPECT_EQ(textOf(fresh.text()).find(u"ERROR in reader: No room for [reader] No room for "), 0u);
    }
}

TEST_F(PipelineLogTest, AListenersExceptionPassesAndNothingIsCounted)
{
    struct : MultiLog {
        void logError(char const*) override { throw Exception(9, "Disk full"); }
        using MultiLog::logError;
    } full;
    log.addLogListener(full);
    // Every round must throw. If a message cut short by an exception still counted as being told,
    // the log would at some point stop handing it on, and a later round would pass without an
    // exception.
    for (int i = 0; i < 20; ++i) // more often than a message may be told again
        EXPECT_THROW(log.logError(component, "a"), Exception);
    EXPECT_EQ(log.errorCount(), 0u);
    EXPECT_EQ(collected(), "");
}

TEST(PipelineLogSlots, ComponentOperationsFollowThoseOfTheLog)
{
    // The operations without a component start at slot 0, those with one at slot 9.
    EXPECT_EQ(slotOf(static_cast<void (PipelineLog::*)(char const*)>(&PipelineLog::logInfo)), 0u);
    EXPECT_EQ(slotOf(static_cast<void (PipelineLog::*)(Component&, char const*)>(&PipelineLog::logInfo)), 9u);
    EXPECT_EQ(slotOf(static_cast<void (PipelineLog::*)(Component&, Exception&)>(&PipelineLog::logError)), 15u);
    EXPECT_EQ(slotOf(&PipelineLog::logInvalidParameter), 21u);
}

}
