#include "rq_core/component/CompoundComponent.h"

#include "rq_core/component/ComponentLog.h"
#include "rq_core/component/Interface.h"
#include "rq_core/component/Parameter.h"
#include "rq_core/component/declarations.h"
#include "rq_core/io/Closing.h"
#include "rq_core/win32v/rqcore/bail_out.h"

#include <cxxabi.h>

#include <atomic>
#include <unordered_set>

namespace qel {

namespace {

/// Counts the children that compounds get and lose, in the whole process. A compound can't know that one of its children is a compound,
/// too, and has changed. So it makes its lists anew when this number is another one.
constinit std::atomic<unsigned long long> s_changes = 1;

/// Hashes and compares declarations by what they declare.
struct Sameness {
    std::size_t operator()(Parameter const* parameter) const { return parameter->id(); }
    bool operator()(Parameter const* a, Parameter const* b) const { return a->id() == b->id(); }
    std::size_t operator()(Interface const* interface) const
    {
        return interface->formatId() ^ static_cast<std::size_t>(interface->protocol()) << 16
            ^ static_cast<std::size_t>(interface->port()) << 32;
    }
    bool operator()(Interface const* a, Interface const* b) const { return a->matches(b->port(), b->protocol(), b->formatId()); }
};

template<typename Declaration>
using Seen = std::unordered_set<Declaration const*, Sameness, Sameness>;

template<typename Merged, typename Declaration>
Array<Declaration const*> const* merge(
    ArrayList<COMPONENTTRACKtag*> const& children, Merged& merged, Array<Declaration const*> const* (ComponentInfo::*declared)() const)
{
    unsigned long long const changes = s_changes;
    if (merged.list && merged.changes == changes)
        return merged.list.get();
    Seen<Declaration> seen;
    ArrayList<Declaration const*> first;
    for (COMPONENTTRACKtag const* child : children) {
        for (Declaration const* declaration : all((child->component->componentInfo().*declared)())) {
            if (seen.insert(declaration).second)
                first.add(declaration);
        }
    }
    // A list that is still right stays: a caller may be reading it.
    auto const known = all(merged.list.get());
    if (!std::equal(known.begin(), known.end(), first.begin(), first.end())) {
        merged.list.reset();
        if (first.size() > 0) {
            merged.list = std::make_unique<Array<Declaration const*>>(first.size());
            std::copy(first.begin(), first.end(), merged.list->begin());
        }
    }
    merged.changes = changes;
    return merged.list.get();
}

/// The three numbers that identify an interface, packed into one. 0 when they are too large for that.
unsigned int keyOf(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    if (port < 0 || port > 0xFF || (protocol & ~0xFF) != 0xF000 || formatId > 0xFFFF)
        return 0;
    return static_cast<unsigned int>(port) << 24 | (protocol & 0xFFu) << 16 | formatId;
}

}

CompoundComponent::CompoundComponent()
    : m_identifier("compound_component", "Compound Component", "Special component for composing multiple subcomponents into one", "1.0",
          "Quenmar Corporation")
{
}

CompoundComponent::CompoundComponent(ComponentContext& context)
    : CompoundComponent()
{
    m_context = &context;
}

CompoundComponent::~CompoundComponent()
{
    release();
}

void CompoundComponent::release() noexcept
{
    if (m_parent)
        m_parent->forget(*this);
    quietly([this] {
        destroy();
        deleteInstance(*this);
    });
}

String const& CompoundComponent::toString() const
{
    if (m_text.length() == 0) {
        String text(identifier().uid());
        text.append('[').appendInteger(reinterpret_cast<std::uintptr_t>(this), 0, 16).append(']');
        m_text = std::move(text);
    }
    return m_text;
}

void CompoundComponent::addComponent(ComponentInfo& info)
{
    if (m_state != COMPONENTSTATE_NEW)
        throw IllegalStateException("Components may only be added to a new CompoundComponent");
    Component* const component = info.createInstance(context());
    if (!component)
        throw Exception(ERR_NO_INSTANCE, String("No instance of component '").append(info.identifier().uid()).append("' could be made"));
    try {
        addNewComponent(*component);
    } catch (...) {
        quietly([&] { info.deleteInstance(*component); });
        throw;
    }
}

void CompoundComponent::addNewComponent(Component& component)
{
    addOwned(m_children, std::make_unique<COMPONENTTRACKtag>(&component, COMPONENTSTATE_NEW));
    ++s_changes;
}

void CompoundComponent::addNewComponent(CompoundComponent& compound)
{
    m_compounds.reserve(m_compounds.size() + 1); // so that push_back() can't fail when the compound is a child already
    addNewComponent(static_cast<Component&>(compound));
    m_compounds.push_back(&compound);
    compound.m_parent = this;
}

/// Removes a child that is being deleted, and the interfaces that it published.
void CompoundComponent::forget(CompoundComponent& compound) noexcept
{
    compound.m_parent = nullptr;
    std::erase(m_compounds, &compound);
    for (int i = m_children.size(); i-- > 0;) {
        if (m_children.get(i)->component == &compound)
            delete m_children.remove(i);
    }
    ++s_changes;
    for (CompoundComponent* above = this; above; above = above->m_parent) {
        if (above->m_state >= COMPONENTSTATE_CREATED && above->m_state <= COMPONENTSTATE_EXECUTING)
            quietly([above] { above->collectInterfaces(); });
    }
}

Component* CompoundComponent::createInstance(ComponentContext&)
{
    throw Exception(ERR_NO_INSTANCE, "Can't call createInstance on CompoundComponent.");
}

void CompoundComponent::deleteInstance(Component& component)
{
    for (CompoundComponent* compound : std::exchange(m_compounds, {}))
        compound->m_parent = nullptr;
    try {
        while (m_children.size() > 0) {
            Component& child = *m_children.get(0)->component;
            delete m_children.remove(0);
            ++s_changes;
            if (unsigned int const crash = protectedCall([&] { child.componentInfo().deleteInstance(child); }))
                throw Exception(crash, "A component crashed while it was deleted");
        }
    } catch (...) {
        // One child failed: delete those that are left, then pass the exception on.
        quietly([&] { deleteInstance(component); });
        throw;
    }
    forgetInterfaces();
}

Array<Parameter const*> const* CompoundComponent::parameters() const
{
    return merge(m_children, m_parameters, &ComponentInfo::parameters);
}

Array<Interface const*> const* CompoundComponent::interfaces() const
{
    return merge(m_children, m_interfaces, &ComponentInfo::interfaces);
}

Array<Interface const*> const* CompoundComponent::references() const
{
    return merge(m_children, m_references, &ComponentInfo::references);
}

ComponentContext& CompoundComponent::context()
{
    if (!m_context)
        throw Exception(ERR_FAILED, "Subclass must override CompoundComponent::context()");
    return *m_context;
}

/// Calls every child and gives it the state `next`. Stops at the first failure and runs `undo`, also when a child has aborted or destroyed
/// the compound.
template<typename Call, typename Undo>
unsigned int CompoundComponent::advance(ComponentState next, char const* operation, Call call, Undo undo)
{
    unsigned int const before = m_state;
    for (int i = 0; i < m_children.size(); ++i) {
        COMPONENTTRACKtag& child = *m_children.get(i);
        try {
            if (unsigned int const code = call(*child.component)) {
                logComponentError(*child.component, code, operation);
                undo();
                return code;
            }
        } catch (...) {
            logCaught(*child.component, operation);
            undo();
            throw;
        }
        child.state = std::max<unsigned int>(child.state, next);
        if (m_state != before) {
            undo();
            return ERR_ILLEGAL_STATE;
        }
    }
    m_state = next;
    return 0;
}

unsigned int CompoundComponent::create()
{
    if (m_state != COMPONENTSTATE_NEW) {
        destroy();
        return ERR_ILLEGAL_STATE;
    }
    auto const create = [](Component& child) { return child.create(); };
    unsigned int const code = advance(COMPONENTSTATE_CREATED, "create", create, [this] { destroy(); });
    if (code == 0)
        collectInterfaces();
    return code;
}

void CompoundComponent::collectInterfaces()
{
    forgetInterfaces();
    Seen<Interface> seen;
    for (int i = 0; i < m_children.size(); ++i) {
        Component& child = *m_children.get(i)->component;
        seen.clear();
        for (Interface const* interface : all(child.componentInfo().interfaces())) {
            unsigned int const key = keyOf(interface->port(), interface->protocol(), interface->formatId());
            if (key == 0 || !seen.insert(interface).second)
                continue;
            ArrayList<void*>* offered = m_offered.get(key);
            if (!offered) {
                auto added = std::make_unique<ArrayList<void*>>();
                m_offered.put(key, added.get());
                offered = added.release();
            }
            child.queryInterfaces(interface->port(), interface->protocol(), interface->formatId(), *offered);
        }
    }
}

void CompoundComponent::forgetInterfaces()
{
    m_offered.forEach([](unsigned int, ArrayList<void*>* offered) { delete offered; });
    m_offered.clear();
}

bool CompoundComponent::queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found)
{
    if (m_state > COMPONENTSTATE_EXECUTING)
        return false;
    unsigned int const key = keyOf(port, protocol, formatId);
    if (m_state != COMPONENTSTATE_NEW && key != 0) {
        ArrayList<void*> const* const offered = m_offered.get(key);
        if (!offered)
            return false;
        for (void* interface : *offered)
            found.add(interface);
        return true;
    }
    bool isAnswered = false;
    for (int i = 0; i < m_children.size(); ++i) {
        Component& child = *m_children.get(i)->component;
        auto const interfaces = all(child.componentInfo().interfaces());
        auto const matches = [&](Interface const* interface) { return interface->matches(port, protocol, formatId); };
        if (std::any_of(interfaces.begin(), interfaces.end(), matches) && child.queryInterfaces(port, protocol, formatId, found))
            isAnswered = true;
    }
    return isAnswered;
}

unsigned int CompoundComponent::attach()
{
    if (m_state != COMPONENTSTATE_CREATED)
        return ERR_ILLEGAL_STATE;
    auto const attach = [](Component& child) { return child.attach(); };
    return advance(COMPONENTSTATE_ATTACHED, "attach", attach, [] { });
}

unsigned int CompoundComponent::parameterChanged(unsigned int id)
{
    unsigned int result = 0;
    for (int i = findReader(id, 0); i >= 0; i = findReader(id, i + 1)) {
        COMPONENTTRACKtag const& child = *m_children.get(i);
        if (child.state == COMPONENTSTATE_DESTROYED)
            continue;
        unsigned int const code = callChild(*child.component, "parameterChanged", [id](Component& c) { return c.parameterChanged(id); });
        if (result == 0)
            result = code;
    }
    return result;
}

/// The place of the next child that reads the parameter, or -1. Children may be added between two calls.
int CompoundComponent::findReader(unsigned int id, int firstChild)
{
    if (m_readers.empty() || m_readersChanges != s_changes)
        collectReaders();
    auto const next = std::lower_bound(m_readers.begin(), m_readers.end(), std::pair(id, firstChild));
    return next != m_readers.end() && next->first == id ? next->second : -1;
}

void CompoundComponent::collectReaders()
{
    unsigned long long const changes = s_changes;
    std::vector<std::pair<unsigned int, int>> readers;
    for (int i = 0; i < m_children.size(); ++i) {
        for (Parameter const* parameter : all(m_children.get(i)->component->componentInfo().parameters()))
            readers.emplace_back(parameter->id(), i);
    }
    std::sort(readers.begin(), readers.end());
    readers.erase(std::unique(readers.begin(), readers.end()), readers.end());
    m_readers = std::move(readers);
    m_readersChanges = changes;
}

unsigned int CompoundComponent::beginExecute(bool isFirstStep)
{
    if (m_state != COMPONENTSTATE_ATTACHED)
        return ERR_ILLEGAL_STATE;
    auto const begin = [isFirstStep](Component& child) { return child.beginExecute(isFirstStep); };
    return advance(COMPONENTSTATE_EXECUTING, "beginExecute", begin, [this] { endAfterFailure(); });
}

unsigned int CompoundComponent::endExecute()
{
    unsigned int result = 0;
    try {
        for (int i = 0; i < m_children.size(); ++i) {
            unsigned int const code = endChild(*m_children.get(i));
            if (result == 0)
                result = code;
        }
    } catch (...) {
        // One child failed: end the step for those that are left, then pass the exception on.
        endAfterFailure();
        throw;
    }
    if (m_state == COMPONENTSTATE_EXECUTING)
        m_state = COMPONENTSTATE_ATTACHED;
    return result;
}

void CompoundComponent::endAfterFailure()
{
    for (int i = 0; i < m_children.size(); ++i) {
        COMPONENTTRACKtag& child = *m_children.get(i);
        unsigned int crash = 0;
        // After a crash many components crash again here. That must not keep the others from ending their step.
        quietly([&] { crash = protectedCall([&] { endChild(child); }); });
        if (crash != 0)
            logComponentError(*child.component, crash, "endExecute");
    }
    if (m_state == COMPONENTSTATE_EXECUTING)
        m_state = COMPONENTSTATE_ATTACHED;
}

/// Ends the step of a child that has begun one. It counts as ended also when this fails.
unsigned int CompoundComponent::endChild(COMPONENTTRACKtag& child)
{
    if (child.state != COMPONENTSTATE_EXECUTING)
        return 0;
    child.state = COMPONENTSTATE_ATTACHED;
    return callChild(*child.component, "endExecute", [](Component& c) { return c.endExecute(); });
}

/// Calls a child and logs its failure. The caller goes on with the other children.
template<typename Call>
unsigned int CompoundComponent::callChild(Component& child, char const* operation, Call call)
{
    try {
        unsigned int const code = call(child);
        if (isFailure(code))
            logComponentError(child, code, operation);
        return code;
    } catch (...) {
        logCaught(child, operation);
        throw;
    }
}

void CompoundComponent::abort()
{
    retreat(COMPONENTSTATE_ABORTED, "abort", &Component::abort);
}

void CompoundComponent::detach()
{
    retreat(COMPONENTSTATE_DETACHED, "detach", &Component::detach);
}

void CompoundComponent::destroy()
{
    retreat(COMPONENTSTATE_DESTROYED, "destroy", &Component::destroy);
    forgetInterfaces();
}

/// Calls every child that was created and is not yet in the state `next` or a later one. The compound itself gets the state first, so that
/// meanwhile no step begins and the children's interfaces aren't found. A crash is logged, like an exception: all children must have their
/// turn, and this often runs in a destructor, which a bail-out would leave half done.
void CompoundComponent::retreat(ComponentState next, char const* operation, void (Component::*call)())
{
    m_state = next;
    for (int i = 0; i < m_children.size(); ++i) {
        COMPONENTTRACKtag& child = *m_children.get(i);
        if (child.state == COMPONENTSTATE_NEW || child.state >= next)
            continue;
        child.state = next;
        try {
            if (unsigned int const crash = protectedCall([&] { (child.component->*call)(); }))
                logComponentError(*child.component, crash, operation);
        } catch (...) {
            logCaught(*child.component, operation);
        }
    }
}

void CompoundComponent::logComponentError(Component& child, unsigned int code, char const* operation)
{
    quietly([&] {
        String const text = String("Error ").appendInteger(code).append(" returned by ").append(operation);
        context().log().logError(child, text.value());
    });
}

void CompoundComponent::logComponentException(Component& child, Exception& exception, char const* operation)
{
    quietly([&] {
        exception.addContext(operation);
        context().log().logError(child, exception);
    });
}

void CompoundComponent::logComponentUnknownException(Component& child, char const* operation)
{
    quietly([&] { context().log().logError(child, String("Unknown exception in ").append(operation).value()); });
}

/// Call it inside `catch`. It logs the exception and throws only the one again that ends a cancelled thread. The compiler binds that one to
/// a null reference, hence the attribute.
[[gnu::no_sanitize("null")]] void CompoundComponent::logCaught(Component& child, char const* operation)
{
    try {
        throw;
    } catch (Exception& e) {
        logComponentException(child, e, operation);
    } catch (std::exception const& e) {
        quietly([&] { logComponentUnknownException(child, String(operation).append(": ").append(e.what()).value()); });
    } catch (abi::__forced_unwind const&) {
        throw;
    } catch (...) {
        logComponentUnknownException(child, operation);
    }
}

}
