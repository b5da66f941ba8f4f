/*
 * Keeps one handler list per event name: m_names maps the name to an index into m_lists. Adding a
 * handler creates the list on demand, while removing and dispatching only look it up. Lists are
 * not deleted when they become empty, so the indices stay valid as long as the dispatcher lives.
 */
#include "rq_core/component/EventDispatcher.h"

#include "rq_core/io/KeyStringMap.h"
#include "rq_core/util/ListenerWalk.h"
#include "rq_core/util/StaticOrder.h"

namespace qel {

namespace {

// Built at a set priority, because constructors of static objects may already use the name.
[[gnu::init_priority(RQ_INIT_TEXTS)]] LastingObject<String> s_requestedFont("doc.requestedfont");

}

constinit String const& RequestedFontEvent::m_eventName = s_requestedFont.object;

Event::~Event() = default;
RequestedFontEvent::~RequestedFontEvent() = default;
ImageExportEvent::~ImageExportEvent() = default;
AnnotationRenderEvent::~AnnotationRenderEvent() = default;

// Real indices start at 0, so -1 can stand for a name without a list.
EventDispatcher::EventDispatcher()
    : m_names(-1, KeyStringMap::defaultMap, nullptr)
{
}

EventDispatcher::EventDispatcher(EventDispatcher const& other)
    : m_names(other.m_names)
{
    // m_names is copied with its indices, so the lists must be rebuilt in the same order, empty
    // ones included. The handlers themselves are shared, not cloned.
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
    // It gets room for the first handlers, so that adding one to a new list can't fail.
    addOwned(m_lists, std::make_unique<ArrayList<EventHandler*>>(4));
    // The list is added before its name: with two lists present, the new one gets index 2. If
    // put() throws, it is taken out again, so that no list is left without a name.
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
    if (i >= 0)
        handlers->remove(i);
}

bool EventDispatcher::hasEventListener(char const* name)
{
    return getListenerList(name);
}

void EventDispatcher::dispatchEvent(char const* name, Event& event)
{
    // The pointer stays good while handlers run: a handler that registers a new name may make
    // m_lists grow, but each list is an object of its own on the heap.
    ArrayList<EventHandler*> const* const handlers = getListenerList(name);
    if (!handlers)
        return;
    for (ListenerWalk walk(*handlers); EventHandler* const handler = walk.next();)
        handler->handleEvent(name, event);
}

}
