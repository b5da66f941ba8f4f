/*
 * Lets a component be tested alone by being its context and its log at once. log() returns the
 * object itself, so everything logged lands in one list of strings that a test can compare.
 * Queries are counted and answered from a list the test fills, and parameters come from a map it
 * can set.
 */
#pragma once

#include "rq_core/component/Component.h"
#include "rq_core/component/ComponentInfo.h"
#include "rq_core/component/ComponentLog.h"
#include "rq_core/component/Interface.h"
#include "rq_core/program/SimpleLog.h"
#include "rq_core/util/Identifier.h"
#include "rq_core/util/ParameterMap.h"

#include <string>
#include <vector>

/// A context for components outside of any pipeline. What they log goes into a list, as 'uid error: text'.
class TestContext : public qel::ComponentContext, public qel::ComponentLog {
public:
    // The component logs into the same object it got as its context.
    qel::ComponentLog& log() override { return *this; }
    /// Gives all of `others`, whatever is asked for.
    bool queryInterfaces(UQComponentPorttag, UQProtocoltag, unsigned int, qel::ArrayList<void*>& found) override
    {
        // Counts the queries, so a test can tell whether a component asked again or kept what it
        // had found.
        ++queries;
        for (void* other : others)
            found.add(other);
        return false; // callers must not use the result
    }
    qel::UQParameters* parameters() override { return &values; }

    // Without a component there is no uid in front: logInfo("x") becomes "info: x".
    void logInfo(char const* text) override { add("info", text); }
    // The wide overloads mark their entries, so a test sees which one was called even when the
    // text is the same.
    void logInfo(unsigned short const* text) override { add("wide info", text); }
    void logWarning(char const* text) override { add("warning", text); }
    void logWarning(unsigned short const* text) override { add("wide warning", text); }
    void logError(char const* text) override { add("error", text); }
    void logError(unsigned short const* text) override { add("wide error", text); }
    void logError(qel::Exception& e) override { add("exception", qel::SimpleLog::describe(e).value()); }

    // With a component "in" and the text "x" the entry reads "in info: x".
    void logInfo(qel::Component& c, char const* text) override { add(uidOf(c) + "info", text); }
    void logInfo(qel::Component& c, unsigned short const* text) override { add(uidOf(c) + "wide info", text); }
    void logWarning(qel::Component& c, char const* text) override { add(uidOf(c) + "warning", text); }
    void logWarning(qel::Component& c, unsigned short const* text) override { add(uidOf(c) + "wide warning", text); }
    void logError(qel::Component& c, char const* text) override { add(uidOf(c) + "error", text); }
    void logError(qel::Component& c, unsigned short const* text) override { add(uidOf(c) + "wide error", text); }
    void logError(qel::Component& c, qel::Exception& e) override { add(uidOf(c) + "exception", qel::SimpleLog::describe(e).value()); }

    void logMissingInterface(qel::Component& c, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) override
    {
        // The Interface is built just for its text form, so the entry names port, protocol and
        // format the way that class prints them.
        add(uidOf(c) + "misses", qel::Interface(port, protocol, formatId, true).toString(false).value());
    }
    void logUndeclaredInterface(qel::Component& c, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) override
    {
        add(uidOf(c) + "does not offer", qel::Interface(port, protocol, formatId, true).toString(false).value());
    }
    void logUndeclaredReference(qel::Component& c, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) override
    {
        add(uidOf(c) + "does not need", qel::Interface(port, protocol, formatId, true).toString(false).value());
    }
    // The temporary string lives until add() returns, which has copied the text by then.
    void logMissingParameter(qel::Component& c, unsigned int id) override { add(uidOf(c) + "misses", std::to_string(id).c_str()); }
    void logUndeclaredParameter(qel::Component& c, unsigned int id) override
    {
        add(uidOf(c) + "does not read", std::to_string(id).c_str());
    }
    void logInvalidParameter(qel::Component& c, unsigned int id, char const* reason) override
    {
        // The number belongs to the start, the reason to the text: "in refuses 4: reason".
        add(uidOf(c) + "refuses " + std::to_string(id), reason);
    }

    // In the order logged. Nothing here empties it, so a test clears it between steps if it must.
    std::vector<std::string> messages;
    // Handed out as they are and not owned; they must be pointers of the type the asking component
    // expects.
    std::vector<void*> others;
    int queries = 0;
    qel::ParameterMap values;

private:
    // Ends with a blank, so callers can append the kind of entry directly.
    static std::string uidOf(qel::Component& component) { return component.componentInfo().identifier().uid() + std::string(" "); }
    // Taking a WString lets narrow and wide texts share this one method, as both convert to it.
    void add(std::string const& start, qel::WString const& text) { messages.push_back(start + ": " + text.toString().value()); }
};
