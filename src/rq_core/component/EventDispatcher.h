#pragma once

#include "rq_core/io/IntegerTrie.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

namespace qel {

class Event;
class EventHandler;

/// Passes events to the handlers that are registered for their names:
///
///     #include "rq_core/component/EventDispatcher.h"
///     #include "rq_core/util/Utf16Literal.h"
///
///     EventDispatcher dispatcher;
///     dispatcher.addEventListener(RequestedFontEvent::m_eventName, handler); // an EventHandler of yours
///     RequestedFontEvent event(utf16<"Arial">, 0);
///     dispatcher.dispatchEvent(RequestedFontEvent::m_eventName, event);
///
/// Handlers stay the caller's: remove them before you delete them. While they are called, they may add and remove handlers and dispatch
/// events. One thread at a time.
class EventDispatcher {
public:
    EventDispatcher();
    /// The copy has the same handlers. Later changes of the one don't change the other.
    EventDispatcher(EventDispatcher const& other);
    EventDispatcher& operator=(EventDispatcher const&) = delete;
    virtual ~EventDispatcher();

    /// Calls the handlers in the order in which they were added. One that is added meanwhile is called, too, unless it was called already.
    /// An exception of a handler goes to the caller, and the handlers behind it are not called.
    virtual void dispatchEvent(char const* name, Event& event);
    /// A handler that is added twice is called twice. Throws for an empty name and for one with a byte 1.
    virtual void addEventListener(char const* name, EventHandler& handler);
    /// Of a handler that was added twice, only the first is removed.
    virtual void removeEventListener(char const* name, EventHandler& handler);
    /// Whether a handler was ever added for the name. Removing them all doesn't change that.
    virtual bool hasEventListener(char const* name);

    void dispatchEvent(String const& name, Event& event) { dispatchEvent(name.value(), event); }
    void addEventListener(String const& name, EventHandler& handler) { addEventListener(name.value(), handler); }
    void removeEventListener(String const& name, EventHandler& handler) { removeEventListener(name.value(), handler); }
    bool hasEventListener(String const& name) { return hasEventListener(name.value()); }

    // The handlers of a name. The list belongs to the dispatcher.

    /// Null when no handler was ever added.
    ArrayList<EventHandler*>* getListenerList(char const* name);
    /// Makes the list if there is none.
    ArrayList<EventHandler*>* createListenerList(char const* name);

private:
    OwningList<ArrayList<EventHandler*>> m_lists;
    /// The place of each name's list in m_lists.
    IntegerTrie m_names;
};

/// The base of all events.
class Event {
public:
    virtual ~Event();
};

/// Derive from it to receive events.
class EventHandler {
public:
    virtual void handleEvent(char const* name, Event& event) = 0;

protected:
    ~EventHandler() = default;
};

/// A document asks for a font.
class RequestedFontEvent : public Event {
public:
    /// The name under which it is dispatched. Constructors of static objects may use it.
    static String const& m_eventName;

    RequestedFontEvent(unsigned short const* fontName, unsigned int value)
        : m_fontName(fontName)
        , m_value(value)
    {
    }
    ~RequestedFontEvent() override;

    WString const& fontName() const { return m_fontName; }
    unsigned int value() const { return m_value; }

private:
    WString m_fontName;
    unsigned int m_value;
};

/// An image is exported.
class ImageExportEvent : public Event {
public:
    explicit ImageExportEvent(unsigned int value)
        : m_value(value)
    {
    }
    ~ImageExportEvent() override;

    unsigned int value() const { return m_value; }

private:
    unsigned int m_value;
};

/// An annotation is drawn.
class AnnotationRenderEvent : public Event {
public:
    explicit AnnotationRenderEvent(unsigned int value)
        : m_value(value)
    {
    }
    ~AnnotationRenderEvent() override;

    unsigned int value() const { return m_value; }

private:
    unsigned int m_value;
};

}
