/*
 * Gives components their default behaviour: steps that do nothing and succeed, the exchange of
 * interfaces, typed access to parameters, and logging. What the ComponentInfo declares decides
 * what is allowed, and undeclared use is logged and refused with a code. A component publishes its
 * interfaces in create() and binds those of others in attach(), since only then have all been
 * published. Binding asks the context, which in turn reaches the queryInterfaces() of the
 * components.
 */
#include "rq_core/component/ComponentImpl.h"

#include "rq_core/component/ComponentInfo.h"
#include "rq_core/component/ComponentLog.h"
#include "rq_core/component/Interface.h"
#include "rq_core/component/InterfaceNames.h"
#include "rq_core/component/Parameter.h"
#include "rq_core/component/UQBroadcaster.h"
#include "rq_core/component/declarations.h"
#include "rq_core/util/Identifier.h"

#include <cstdint>

namespace qel {

/// An interface that was published or found, with its declaration.
class ComponentImpl::InterfaceImpl : public Interface {
public:
    InterfaceImpl(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, void* interface)
        : Interface(port, protocol, formatId, false)
        , m_interface(interface)
    {
    }

    void* interface() const { return m_interface; }

protected:
    // Not private, because JoinedDocuments can fill it only after its own member has been
    // constructed.
    void* m_interface;
};

/// A UQDocument that stands for those of several components.
class ComponentImpl::JoinedDocuments : public InterfaceImpl {
public:
    JoinedDocuments(UQComponentPorttag port, ArrayList<void*> const& documents)
        : InterfaceImpl(port, UQPROTOCOL_IFACE, FI_UQDOCUMENT, nullptr)
    {
        // The cast is right only if each pointer was a UQDocument pointer when it became a void
        // pointer.
        for (void* document : documents)
            m_broadcaster.listeners.add(static_cast<UQDocument*>(document));
        // Converted to the base class first: the address of that part may differ from the address
        // of the broadcaster, and users cast the void pointer straight back to UQDocument.
        m_interface = static_cast<UQDocument*>(&m_broadcaster);
    }

private:
    // Part of this object, so a joined document that was bound ends with the component that bound
    // it.
    UQDocumentBroadcaster m_broadcaster;
};

namespace {

/// The first one that matches, or null.
template<typename List>
auto findInterface(List const& list, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    auto const found = std::find_if(list.begin(), list.end(), [&](auto* i) { return i->matches(port, protocol, formatId); });
    return found == list.end() ? nullptr : *found;
}

}

ComponentImpl::ComponentImpl(ComponentInfo& info, ComponentContext& context)
    : m_info(info)
    , m_context(context)
{
}

ComponentImpl::~ComponentImpl()
{
    // Deletes the records only. The published objects behind them are not owned here and remain
    // with whoever made them.
    deleteArrayListContents(m_published);
    deleteArrayListContents(m_joined);
}

String const& ComponentImpl::toString() const
{
    // Built at the first call and kept; an empty text means that this hasn't happened yet.
    if (m_text.length() == 0)
        buildToString();
    return m_text;
}

void ComponentImpl::buildToString() const
{
    String text(m_info.identifier().uid());
    // The address tells apart several components that come from the same ComponentInfo.
    text.append('[').appendInteger(reinterpret_cast<std::uintptr_t>(this), 0, 16).append(']');
    m_text = std::move(text);
}

unsigned int ComponentImpl::create()
{
    return 0;
}

unsigned int ComponentImpl::attach()
{
    return 0;
}

unsigned int ComponentImpl::parameterChanged(unsigned int)
{
    return 0;
}

unsigned int ComponentImpl::beginExecute(bool)
{
    return 0;
}

unsigned int ComponentImpl::endExecute()
{
    return 0;
}

void ComponentImpl::abort() { }
void ComponentImpl::detach() { }
void ComponentImpl::destroy() { }

// Records an interface for queryInterfaces() to hand out. The pointer must be to the class that
// `formatId` stands for, since the type is lost here. After an error nothing is recorded.
unsigned int ComponentImpl::publishInterface(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, void* interface)
{
    if (!interface) {
        logError("NULL interface in publishInterface");
        return ERR_INVALID_ARGUMENT;
    }
    // Checked against the declared interfaces, while bindInterface() checks against the declared
    // references.
    if (!findInterface(all(componentInfo().interfaces()), port, protocol, formatId)) {
        context().log().logUndeclaredInterface(*this, port, protocol, formatId);
        return ERR_UNDECLARED_INTERFACE;
    }
    addOwned(m_published, std::make_unique<InterfaceImpl>(port, protocol, formatId, interface));
    return 0;
}

bool ComponentImpl::queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found)
{
    // Only the first match is given out, so a second interface published under the same three
    // values stays hidden behind it.
    InterfaceImpl const* const published = findInterface(m_published, port, protocol, formatId);
    if (published)
        found.add(published->interface());
    return published;
}

// Finds an interface of another component. The result is null after every error, and also after
// success when an optional interface is missing, so callers must test the pointer as well as the
// code.
unsigned int ComponentImpl::bindInterface(void** interface, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    *interface = nullptr;
    // A join made earlier is used again, so binding twice gives the same object and doesn't send
    // events through a second broadcaster. The declaration was checked when the join was made.
    if (InterfaceImpl const* const joined = findInterface(m_joined, port, protocol, formatId)) {
        *interface = joined->interface();
        return 0;
    }
    Interface const* const reference = findInterface(all(componentInfo().references()), port, protocol, formatId);
    if (!reference) {
        context().log().logUndeclaredReference(*this, port, protocol, formatId);
        return ERR_UNDECLARED_INTERFACE;
    }

    ArrayList<void*> found;
    context().queryInterfaces(port, protocol, formatId, found);
    if (found.size() == 0) {
        // Nobody offers an optional interface: this is no error, and the pointer stays null.
        if (!reference->isRequired())
            return 0;
        context().log().logMissingInterface(*this, port, protocol, formatId);
        return ERR_MISSING_INTERFACE;
    }
    // Documents are the one kind that can be shared out. If three are found, one broadcaster with
    // three listeners stands for them; of three interfaces of another kind, the first is taken.
    if (found.size() > 1 && protocol == UQPROTOCOL_IFACE && formatId == FI_UQDOCUMENT) {
        addOwned(m_joined, std::make_unique<JoinedDocuments>(port, found));
        *interface = m_joined.last()->interface();
    } else {
        *interface = found[0];
    }
    return 0;
}

unsigned int ComponentImpl::findDeclaredParameter(unsigned int id, UQOptionTypetag type, Parameter const** declaration)
{
    *declaration = nullptr;
    for (Parameter const* parameter : all(componentInfo().parameters())) {
        if (parameter->id() == id) {
            *declaration = parameter;
            // An id that is declared with another type ends the search too, and gets a code of its
            // own.
            return parameter->type() == type ? 0 : ERR_WRONG_PARAMETER_TYPE;
        }
    }
    context().log().logUndeclaredParameter(*this, id);
    return ERR_UNDECLARED_PARAMETER;
}

/// `target` is what one of the getters of UQParameters takes.
template<typename... Target>
unsigned int ComponentImpl::readParameter(unsigned int id, UQOptionTypetag type, bool* isFound, Target&&... target)
{
    // Checks the declaration, fetches the value, then judges its absence. When the declaration
    // check fails, neither the target nor `isFound` is touched, so callers should initialise both.
    Parameter const* declaration;
    if (unsigned int const code = findDeclaredParameter(id, type, &declaration))
        return code;
    // The types of the target choose the getter: one pointer or list for most, a block and its
    // length for a structure.
    bool const found = context().parameters()->get(id, target...);
    // Set before absence is judged, so the caller learns of it both with an optional parameter and
    // with the error for a required one.
    if (isFound)
        *isFound = found;
    if (found || !declaration->isRequired())
        return 0;
    context().log().logMissingParameter(*this, id);
    return ERR_MISSING_PARAMETER;
}

unsigned int ComponentImpl::bindParameter(bool* value, unsigned int id, bool* isFound)
{
    // In this and the following overloads, the option type must fit the pointer: it is compared
    // with the declaration, while the getter is chosen by the pointer alone.
    return readParameter(id, UQOPTIONTYPE_BOOLEAN, isFound, value);
}

unsigned int ComponentImpl::bindParameter(long long* value, unsigned int id, bool* isFound)
{
    return readParameter(id, UQOPTIONTYPE_INTEGER, isFound, value);
}

unsigned int ComponentImpl::bindParameter(double* value, unsigned int id, bool* isFound)
{
    return readParameter(id, UQOPTIONTYPE_FLOATING_POINT, isFound, value);
}

unsigned int ComponentImpl::bindParameter(char const** text, unsigned int id, bool* isFound)
{
    return readParameter(id, UQOPTIONTYPE_STRING, isFound, text);
}

unsigned int ComponentImpl::bindParameter(unsigned short const** text, unsigned int id, bool* isFound)
{
    return readParameter(id, UQOPTIONTYPE_WIDE_STRING, isFound, text);
}

unsigned int ComponentImpl::bindParameter(ArrayList<char const*>& texts, unsigned int id, bool* isFound)
{
    return readParameter(id, UQOPTIONTYPE_STRING_LIST, isFound, texts);
}

unsigned int ComponentImpl::bindParameter(ArrayList<unsigned short const*>& texts, unsigned int id, bool* isFound)
{
    return readParameter(id, UQOPTIONTYPE_WIDE_STRING_LIST, isFound, texts);
}

unsigned int ComponentImpl::bindParameter(void** pointer, unsigned int id, bool* isFound)
{
    return readParameter(id, UQOPTIONTYPE_POINTER, isFound, pointer);
}

unsigned int ComponentImpl::bindParameter(void* block, unsigned int length, unsigned int id, bool* isFound)
{
    // The length travels with the block, as a void pointer doesn't tell the getter how much room
    // there is.
    return readParameter(id, UQOPTIONTYPE_STRUCTURE, isFound, block, length);
}

// Each message carries this component, so that the log can name it.

void ComponentImpl::logInfo(char const* text)
{
    context().log().logInfo(*this, text);
}

void ComponentImpl::logInfo(unsigned short const* text)
{
    context().log().logInfo(*this, text);
}

void ComponentImpl::logWarning(char const* text)
{
    context().log().logWarning(*this, text);
}

void ComponentImpl::logWarning(unsigned short const* text)
{
    context().log().logWarning(*this, text);
}

void ComponentImpl::logError(char const* text)
{
    context().log().logError(*this, text);
}

void ComponentImpl::logError(unsigned short const* text)
{
    context().log().logError(*this, text);
}

void ComponentImpl::logError(Exception& exception)
{
    // Passes on the exception itself, not a text made from it.
    context().log().logError(*this, exception);
}

}
