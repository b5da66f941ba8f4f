/*
 * Checks whom an EventDispatcher calls, in which order, and what happens when handlers change the
 * list while it is being worked through. The fixture's handlers append their names to one shared
 * string, so a whole dispatch can be compared with a short text such as "bab". Crowd then repeats
 * the same question at random: its members join, leave and start nested dispatches from within
 * their calls, and every dispatch checks its own counts when it ends. The last test pins down the
 * slots of the virtual operations.
 */
#include "rq_core/component/EventDispatcher.h"

#include "util/Slots.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <functional>
#include <map>
#include <random>

using namespace qel;

namespace {

/// Writes its name, then calls `then`.
class Handler : public EventHandler {
public:
    Handler(char const* name, std::string& heard)
        : m_name(name)
        , m_heard(heard)
    {
    }

    void handleEvent(char const*, Event&) override
    {
        m_heard += m_name;
        then();
    }

    // Does nothing by default. Tests replace it to act from inside a running dispatch, after the
    // name has been written.
    std::function<void()> then = [] { };

private:
    char const* m_name;
    std::string& m_heard;
};

class EventDispatcherTest : public testing::Test {
protected:
    /// The names of the handlers that were called, in their order.
    std::string dispatch(char const* event = "event") { return dispatch(dispatcher, event); }
    std::string dispatch(EventDispatcher& from, char const* event = "event")
    {
        // Emptied first, so the result holds the calls of this dispatch alone. When a handler
        // throws, the return is skipped and heard keeps what was written until then.
        heard.clear();
        ImageExportEvent image(1);
        from.dispatchEvent(event, image);
        return heard;
    }
    void add(std::initializer_list<Handler*> handlers)
    {
        for (Handler* handler : handlers)
            dispatcher.addEventListener(name, *handler);
    }

    /// The event for which add() adds handlers.
    char const* name = "event";
    // The three handlers hold a reference to this string, which makes the order of their calls
    // visible across handlers.
    std::string heard;
    Handler a{"a", heard};
    Handler b{"b", heard};
    Handler c{"c", heard};
    EventDispatcher dispatcher;
};

}

TEST_F(EventDispatcherTest, TellsHandlersInTheOrderOfRegistration)
{
    // Registering b twice makes it hear the event twice. One removal takes away only its first
    // entry, so "bab" becomes "ab"; removing c, which was never added, changes nothing.
    add({&b, &a, &b});
    EXPECT_EQ(dispatch(), "bab");
    dispatcher.removeEventListener("event", b);
    dispatcher.removeEventListener("event", c);
    EXPECT_EQ(dispatch(), "ab");

    // The copy takes over the entries but has lists of its own: c and the name "another" must not
    // turn up in the original.
    EventDispatcher copy(dispatcher);
    copy.addEventListener("event", c);
    copy.addEventListener("another", c);
    EXPECT_EQ(dispatch(copy), "abc");
    EXPECT_EQ(dispatch(), "ab");
    EXPECT_FALSE(dispatcher.hasEventListener("another"));

    dispatcher.removeEventListener("event", a);
    dispatcher.removeEventListener("event", b);
    EXPECT_EQ(dispatch(), "");
    // The name stays known although its last handler has gone, so hasEventListener() does not tell
    // whether anybody would be called.
    EXPECT_TRUE(dispatcher.hasEventListener("event"));
}

TEST_F(EventDispatcherTest, TellsNamesApart)
{
    // This name and the next differ only in the case of one letter, and each must reach its own
    // handler.
    dispatcher.addEventListener(RequestedFontEvent::m_eventName, a);
    dispatcher.addEventListener("doc.requestedFont", b);
    dispatcher.addEventListener("doc.\xC3\xA9t\xC3\xA9 2", c);
    EXPECT_EQ(dispatch("doc.requestedfont"), "a");
    EXPECT_EQ(dispatch("doc.requestedFont"), "b");
    EXPECT_EQ(dispatch("doc.\xC3\xA9t\xC3\xA9 2"), "c");

    // A beginning of a registered name and a longer form of one must not match. Asking,
    // dispatching and removing accept empty and null names and do nothing, unlike adding, which
    // throws for them below.
    for (char const* unknown : {"doc", "doc.requestedfonts", "", static_cast<char const*>(nullptr)}) {
        EXPECT_FALSE(dispatcher.hasEventListener(unknown));
        EXPECT_EQ(dispatch(unknown), "");
        dispatcher.removeEventListener(unknown, a);
    }
    for (char const* refused : {"", static_cast<char const*>(nullptr), "x\1"}) {
        expectException(15, "Invalid key character", [&] { dispatcher.addEventListener(refused, a); });
        EXPECT_FALSE(dispatcher.hasEventListener(refused));
    }
    // A refused name must leave the dispatcher usable, so a proper one is added after the three
    // exceptions.
    dispatcher.addEventListener("next", b);
    EXPECT_EQ(dispatch("next"), "b");
}

TEST_F(EventDispatcherTest, GivesHandlersTheNameAndTheEvent)
{
    struct : EventHandler {
        void handleEvent(char const* name, Event& event) override
        {
            nameHeard = name;
            fontHeard = textOf(dynamic_cast<RequestedFontEvent&>(event).fontName().toString());
        }

        char const* nameHeard = nullptr;
        std::string fontHeard;
    } handler;
    char const font[] = "doc.requestedfont";
    dispatcher.addEventListener(font, handler);
    RequestedFontEvent event(WString("Serif").value(), 12);
    dispatcher.dispatchEvent(font, event);
    // Compares pointers, not characters: the handler must receive the very array that was passed
    // to dispatchEvent().
    EXPECT_EQ(handler.nameHeard, font);
    EXPECT_EQ(handler.fontHeard, "Serif");
    EXPECT_EQ(event.value(), 12u);
}

TEST_F(EventDispatcherTest, LetsHandlersChangeTheirList)
{
    // These actions read name when they run, not when they are made, so they work on the event of
    // the case being tested.
    auto const addTo = [&](Handler& handler) { return [&] { dispatcher.addEventListener(name, handler); }; };
    auto const remove = [&](Handler& handler) { return [&] { dispatcher.removeEventListener(name, handler); }; };
    auto const renew = [&](Handler& handler) {
        return [&] {
            dispatcher.removeEventListener(name, handler);
            dispatcher.addEventListener(name, handler);
        };
    };
    // A handler added during a dispatch is still called by it, but none is called again for being
    // added anew. In "a brings c" the first dispatch goes on to c; in the second, a adds c once
    // more and c is nevertheless heard once. In "a registers once more" the new entry of a counts
    // only from the next dispatch: "ab", then "aba".
    struct {
        char const* what;
        std::function<void()> whenAIsCalled;
        char const* heard;
        char const* heardNext;
    } const cases[] = {
        {"a leaves", remove(a), "ab", "b"},
        {"a sends b away", remove(b), "a", "a"},
        {"a brings c", addTo(c), "abc", "abc"},
        {"a comes back at the end", renew(a), "ab", "ba"},
        {"a registers once more", addTo(a), "ab", "aba"},
        {"b moves to the end", renew(b), "ab", "ab"},
    };
    for (auto const& test : cases) {
        SCOPED_TRACE(test.what);
        // Each case uses its own text as the event name, so entries left by earlier cases are not
        // heard. It must be set before add(), which registers under this name.
        name = test.what;
        a.then = test.whenAIsCalled;
        add({&a, &b});
        EXPECT_EQ(dispatch(name), test.heard);
        EXPECT_EQ(dispatch(name), test.heardNext);
    }
}

TEST_F(EventDispatcherTest, EndsWithWhatAHandlerThrows)
{
    add({&a, &b});
    a.then = [] { throw 1; };
    EXPECT_THROW(dispatch(), int);
    // The exception ends the dispatch before b has its turn.
    EXPECT_EQ(heard, "a");
    // The dispatch that has ended hears of no removal any more.
    a.then = [&] { dispatcher.removeEventListener("event", a); };
    EXPECT_EQ(dispatch(), "ab");
    EXPECT_EQ(dispatch(), "b");
}

namespace {

/// Handlers that register, remove and dispatch at random while they are called, each registered once at most.
class Crowd {
public:
    /// Expects that every handler that stays, or is there at the end, hears the event once, and none twice.
    void dispatch()
    {
        ++m_depth;
        // Every dispatch has its own counts, so a nested one does not add to those of the dispatch
        // around it.
        Call call;
        m_dispatcher.dispatchEvent("event", call);
        --m_depth;
        for (Member& member : m_members) {
            // A member that was not called has no entry yet; the lookup creates one with 0.
            int const calls = call.calls[&member];
            EXPECT_LE(calls, 1);
            // Who has left may have been called or not, but who is registered now must have been
            // called, even if it joined during the dispatch.
            EXPECT_TRUE(calls == 1 || !member.isRegistered);
        }
    }
    void change()
    {
        Member& member = m_members[random(std::size(m_members))];
        toggle(member);
        // One time in four the member is toggled twice: a registered one leaves and returns at the
        // end of the list, another joins and leaves at once.
        if (random(4) == 0)
            toggle(member);
    }

private:
    struct Call : Event {
        std::map<EventHandler*, int> calls;
    };
    struct Member : EventHandler {
        void handleEvent(char const*, Event& event) override
        {
            ++dynamic_cast<Call&>(event).calls[this];
            if (crowd->random(3) == 0)
                crowd->toggle(*this);
            for (std::size_t changes = crowd->random(4); changes > 0; --changes)
                crowd->change();
            // The outermost dispatch runs at depth 1, so at most four are nested and the recursion
            // ends.
            if (crowd->m_depth < 4 && crowd->random(6) == 0)
                crowd->dispatch();
        }

        Crowd* crowd = nullptr;
        bool isRegistered = false;
    };

    void toggle(Member& member)
    {
        member.crowd = this;
        if (member.isRegistered)
            m_dispatcher.removeEventListener("event", member);
        else
            m_dispatcher.addEventListener("event", member);
        // Must change along with the dispatcher, because both the choice above and the check in
        // dispatch() rely on it.
        member.isRegistered = !member.isRegistered;
    }
    std::size_t random(std::size_t end) { return m_random() % end; }

    // Seeded by default, so every run takes the same sequence and a failure can be repeated.
    std::mt19937 m_random;
    EventDispatcher m_dispatcher;
    Member m_members[12];
    int m_depth = 0;
};

}

TEST(EventDispatcher, TellsEverybodyOnceWhateverTheyDo)
{
    Crowd crowd;
    // Stops at the first failure, since later rounds would build on a list that is already wrong.
    for (int i = 0; i < 5000 && !testing::Test::HasFailure(); ++i) {
        crowd.change();
        crowd.dispatch();
    }
}

TEST(EventDispatcher, HasItsOperationsInOrder)
{
    EXPECT_EQ(slotOf(&EventHandler::handleEvent), 0);
    // The cast selects the overload with exactly this signature. The four operations are expected
    // next to each other, in slots 2 to 5.
    EXPECT_EQ(slotOf(static_cast<void (EventDispatcher::*)(char const*, Event&)>(&EventDispatcher::dispatchEvent)), 2);
    EXPECT_EQ(slotOf(static_cast<void (EventDispatcher::*)(char const*, EventHandler&)>(&EventDispatcher::addEventListener)), 3);
    EXPECT_EQ(slotOf(static_cast<void (EventDispatcher::*)(char const*, EventHandler&)>(&EventDispatcher::removeEventListener)), 4);
    EXPECT_EQ(slotOf(static_cast<bool (EventDispatcher::*)(char const*)>(&EventDispatcher::hasEventListener)), 5);
}
