#include "rq_core/component/EventDispatcher.h"

#include "rq_core/io/KeyStringMap.h"
#include "rq_core/util/StaticOrder.h"

#include <algorithm>
#include <vector>

namespace qel {

namespace {

[[gnu::init_priority(RQ_INIT_TEXTS)]] LastingObject<String> s_requestedFont("doc.requestedfont");

}

constinit String const& RequestedFontEvent::m_eventName = s_requestedFont.object;

Event::~Event() = default;
RequestedFontEvent::~RequestedFontEvent() = default;
ImageExportEvent::~ImageExportEvent() = default;
AnnotationRenderEvent::~AnnotationRenderEvent() = default;

/// Where a call of dispatchEvent() stands in its list, while handlers change that list.
class EventDispatcher::Dispatch {
public:
    Dispatch(Dispatch*& running, ArrayList<EventHandler*> const& handlers)
        : m_running(running)
        , m_outer(running)
        , m_handlers(handlers)
        , m_firstAdded(handlers.size())
    {
        running = this;
    }
    Dispatch(Dispatch const&) = delete;
    Dispatch& operator=(Dispatch const&) = delete;
    ~Dispatch() { m_running = m_outer; }

    Dispatch* outer() const { return m_outer; }
    bool isThrough(ArrayList<EventHandler*> const& handlers) const { return &m_handlers == &handlers; }

    /// Null at the end.
    EventHandler* next()
    {
        while (m_next < m_handlers.size()) {
            int const i = m_next++;
            if (i < m_firstAdded || !wasCalled(i))
                return m_handlers[i];
        }
        return nullptr;
    }

    /// To be told before the handler at `i` is removed.
    void remember(int i)
    {
        if (i < m_next)
            m_calledAndRemoved.push_back(m_handlers[i]);
    }
    void closeGap(int i)
    {
        m_next -= i < m_next;
        m_firstAdded -= i < m_firstAdded;
    }

private:
    /// Whether the handler at `i` also stands before it, or did.
    bool wasCalled(int i) const
    {
        auto const isSame = [&](EventHandler const* other) { return other == m_handlers[i]; };
        return std::any_of(m_handlers.begin(), m_handlers.begin() + i, isSame)
            || std::any_of(m_calledAndRemoved.begin(), m_calledAndRemoved.end(), isSame);
    }

    Dispatch*& m_running;
    Dispatch* m_outer;
    ArrayList<EventHandler*> const& m_handlers;
    int m_next = 0;
    /// Behind the handlers that were there at the beginning.
    int m_firstAdded;
    std::vector<EventHandler*> m_calledAndRemoved;
};

EventDispatcher::EventDispatcher()
    : m_names(-1, KeyStringMap::defaultMap, nullptr)
{
}

EventDispatcher::EventDispatcher(EventDispatcher const& other)
    : m_names(other.m_names)
{
    for (ArrayList<EventHandler*> const* handlers : other.m_lists) {
        addOwned(m_lists, std::make_unique<ArrayList<EventHandler*>>(handlers->size()));
        for (EventHandler* handler : *handlers)
            m_lists.last()->add(handler);
    }
}

EventDispatcher::~EventDispatcher() = default;

ArrayList<EventHandler*>* EventDispatcher::getListenerList(char const* name)
{
    int const i = m_names.get(name);
    return i < 0 ? nullptr : m_lists[i];
}

ArrayList<EventHandler*>* EventDispatcher::createListenerList(char const* name)
{
    if (ArrayList<EventHandler*>* const handlers = getListenerList(name))
        return handlers;
    if (!name || !*name)
        throw IllegalArgumentException("Invalid key character");
    // With room, so that the first handler can't fail any more and leave a name without any.
    addOwned(m_lists, std::make_unique<ArrayList<EventHandler*>>(4));
    try {
        m_names.put(name, m_lists.size() - 1);
    } catch (...) {
        delete m_lists.remove(m_lists.size() - 1);
        throw;
    }
    return m_lists.last();
}

void EventDispatcher::addEventListener(char const* name, EventHandler& handler)
{
    createListenerList(name)->add(&handler);
}

void EventDispatcher::removeEventListener(char const* name, EventHandler& handler)
{
    ArrayList<EventHandler*>* const handlers = getListenerList(name);
    int const i = handlers ? handlers->indexOf(&handler) : -1;
    if (i < 0)
        return;
    auto const tellDispatches = [&](void (Dispatch::*change)(int)) {
        for (Dispatch* dispatch = m_running; dispatch; dispatch = dispatch->outer()) {
            if (dispatch->isThrough(*handlers))
                (dispatch->*change)(i);
        }
    };
    tellDispatches(&Dispatch::remember); // the only step that can fail
    tellDispatches(&Dispatch::closeGap);
    handlers->remove(i);
}

bool EventDispatcher::hasEventListener(char const* name)
{
    return getListenerList(name);
}

void EventDispatcher::dispatchEvent(char const* name, Event& event)
{
    ArrayList<EventHandler*> const* const handlers = getListenerList(name);
    if (!handlers)
        return;
    Dispatch dispatch(m_running, *handlers);
    while (EventHandler* const handler = dispatch.next())
        handler->handleEvent(name, event);
}

}
