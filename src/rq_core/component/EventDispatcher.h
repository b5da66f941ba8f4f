#pragma once

#include "rq_core/io/IntegerTrie.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

namespace qel {

/// What handlers are told about. Each kind of event adds what belongs to it.
class Event {
public:
    virtual ~Event();
};

/// Hears events. Never delete through it.
class EventHandler {
public:
    virtual void handleEvent(char const* name, Event& event) = 0;

protected:
    ~EventHandler() = default;
};

/// A document asks for a font.
class RequestedFontEvent : public Event {
public:
    /// The name under which it is dispatched. It is there for all other static objects.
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

/// Tells events to the handlers that are registered for their names, in the order of registration. Handlers may register, remove and
/// dispatch while they are called. They stay with the caller and must be removed before they go. One thread at a time.
class EventDispatcher {
public:
    EventDispatcher();
    /// Tells the same handlers, and from then on each has its own.
    EventDispatcher(EventDispatcher const& other);
    EventDispatcher& operator=(EventDispatcher const&) = delete;
    virtual ~EventDispatcher();

    /// A handler that is added meanwhile is called too, but not again if it has been called already. What a handler throws ends it.
    virtual void dispatchEvent(char const* name, Event& event);
    /// A handler that is registered twice is called twice. The empty name and those with a byte 1 throw.
    virtual void addEventListener(char const* name, EventHandler& handler);
    /// Takes back one registration, the oldest, if there is any.
    virtual void removeEventListener(char const* name, EventHandler& handler);
    /// Whether a handler has ever been registered for the name.
    virtual bool hasEventListener(char const* name);

    void dispatchEvent(String const& name, Event& event) { dispatchEvent(name.value(), event); }
    void addEventListener(String const& name, EventHandler& handler) { addEventListener(name.value(), handler); }
    void removeEventListener(String const& name, EventHandler& handler) { removeEventListener(name.value(), handler); }
    bool hasEventListener(String const& name) { return hasEventListener(name.value()); }

    // The handlers of a name, to look at. The list stays with the dispatcher.

    /// Null when no handler has ever been registered.
    ArrayList<EventHandler*>* getListenerList(char const* name);
    /// Makes the list if there is none.
    ArrayList<EventHandler*>* createListenerList(char const* name);

private:
    OwningList<ArrayList<EventHandler*>> m_lists;
    /// From the name to the place of its list.
    IntegerTrie m_names;
};

}
