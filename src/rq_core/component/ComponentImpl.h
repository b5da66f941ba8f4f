#pragma once

#include "rq_core/component/Component.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Log.h"
#include "rq_core/util/SettableValue.h"
#include "rq_core/util/UQParameters.h"

namespace qel {

class Interface;
class Parameter;

/// Types that bindParameter() converts from what the parameters hold: integers and enumerations, float, and pointers to classes.
template<typename T>
concept WidenedParameter
    = ParameterInteger<T> || std::is_same_v<T, float> || std::conjunction_v<std::is_pointer<T>, std::is_class<std::remove_pointer_t<T>>>;

/// The base class of components. Override create() to publish interfaces, attach() to find those of other components, and
/// parameterChanged() to read parameters. The description of the component must declare them all: see ComponentInfoImpl.h.
///
///     #include "rq_core/component/ComponentImpl.h"
///     #include "rq_core/component/InterfaceNames.h"
///     #include "rq_core/iface/UQActiveComponent.h"
///     #include "rq_core/iface/UQDocument.h"
///
///     class Reader : public ComponentImpl, public UQActiveComponent { // does the work of its pipeline, step by step
///     public:
///         using ComponentImpl::ComponentImpl;
///         unsigned int create() override
///         {
///             return publishInterface<UQActiveComponent>(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT, this);
///         }
///         unsigned int attach() override
///         {
///             return bindInterface(&m_document, UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQDOCUMENT);
///         }
///         unsigned int executeFirst() override
///         {
///             m_document->start_document();
///             m_document->end_document();
///             return ERR_END_OF_OUTPUT; // 0 when there is more to do: then executeNext() comes next
///         }
///         unsigned int executeNext() override { return ERR_END_OF_OUTPUT; }
///         unsigned int abortFileHandle() override { return 0; }
///
///     private:
///         UQDocument* m_document = nullptr; // published by a component nearer to the sink, on UQCOMPONENTPORT_SOURCE
///     };
///
/// Functions that publish and bind log their failures and return a code, which create() and attach() can return. Only a parameter of the
/// wrong type isn't logged.
///
/// A component library can be compiled with -fno-rtti, except for source files with streams or glyphs of its own: rq_core looks at the
/// types of these objects, and the program ends when they have none.
class ComponentImpl : public Object, public Component, public Log {
public:
    /// Both must outlive the component.
    ComponentImpl(ComponentInfo& info, ComponentContext& context);
    ComponentImpl(ComponentImpl const&) = delete;
    ComponentImpl& operator=(ComponentImpl const&) = delete;
    ~ComponentImpl() override;

    /// The uid, and the component's address: 'uid[7F02A6C0]'.
    String const& toString() const override;

    ComponentInfo& componentInfo() override { return m_info; }
    ComponentContext& context() override { return m_context; }
    unsigned int create() override;
    unsigned int attach() override;
    unsigned int parameterChanged(unsigned int id) override;
    unsigned int beginExecute(bool isFirstStep) override;
    unsigned int endExecute() override;
    void abort() override;
    void detach() override;
    void destroy() override;
    bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) override;

    // These name the component in the log of the pipeline. A TextLog or an OutputStreamLog writes UTF-16 messages only: see Log.

    void logInfo(char const* text) override;
    void logInfo(unsigned short const* text) override;
    void logWarning(char const* text) override;
    void logWarning(unsigned short const* text) override;
    void logError(char const* text) override;
    void logError(unsigned short const* text) override;
    void logError(Exception& exception) override;
    using Log::logError;

protected:
    /// Offers an interface of this component to others. They get a void pointer to it, so name the class that `formatId` stands for:
    ///
    ///     publishInterface<UQDocument>(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_UQDOCUMENT, this);
    template<typename T>
    unsigned int publishInterface(
        UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, std::type_identity_t<T>* interface)
    {
        return publishInterface(port, protocol, formatId, static_cast<void*>(interface));
    }
    /// For a void pointer that was made from a pointer to exactly the class that `formatId` stands for.
    unsigned int publishInterface(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, void* interface);
    /// `this` points to the component, not to the interface in it: name the class, as above.
    unsigned int publishInterface(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ComponentImpl*) = delete;

    /// Finds an interface of another component; except on SOURCE and SINK it can also be the component's own. It is null when none offers
    /// it, which is a failure only if the description requires it. When several components offer a UQDocument, calls to the one that is
    /// found reach them all. So a component in an adapter stage must not pass these calls on. Of other interfaces the nearest towards the
    /// source or the sink is found.
    unsigned int bindInterface(void** interface, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId);
    /// `T` must be the class that `formatId` stands for.
    template<typename T>
    unsigned int bindInterface(T** interface, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId);

    /// Finds what the description says of a parameter. With another type it returns a code, but sets `declaration` all the same.
    unsigned int findDeclaredParameter(unsigned int id, UQOptionTypetag type, Parameter const** declaration);

    // Each reads a parameter. When it has no value, the variable stays as it was, which is a failure only if the description requires the
    // parameter. Texts, also those in lists, are gone when the parameter is set again: read them anew in parameterChanged().

    unsigned int bindParameter(bool* value, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(long long* value, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(double* value, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(char const** text, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(unsigned short const** text, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(ArrayList<char const*>& texts, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(ArrayList<unsigned short const*>& texts, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(void** pointer, unsigned int id, bool* isFound = nullptr);
    /// Integers are cut to the size of `T`. A pointer must have the type with which the host has set it.
    template<WidenedParameter T>
    unsigned int bindParameter(T* value, unsigned int id, bool* isFound = nullptr);
    /// Copies a record. `length` must be the one with which the host has set it, or there is no value.
    unsigned int bindParameter(void* block, unsigned int length, unsigned int id, bool* isFound = nullptr);
    /// Without a value of the parameter, `value` stays as it was, set or not.
    template<typename T>
    unsigned int bindParameter(SettableValue<T>& value, unsigned int id);

private:
    class InterfaceImpl;
    class JoinedDocuments;

    template<typename... Target>
    unsigned int readParameter(unsigned int id, UQOptionTypetag type, bool* isFound, Target&&... target);
    void buildToString() const;

    ComponentInfo& m_info;
    ComponentContext& m_context;
    mutable String m_text;
    // Both lists own their elements.
    ArrayList<InterfaceImpl*> m_published;
    ArrayList<InterfaceImpl*> m_joined;
};

template<typename T>
unsigned int ComponentImpl::bindInterface(T** interface, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    void* found;
    unsigned int const code = bindInterface(&found, port, protocol, formatId);
    *interface = static_cast<T*>(found);
    return code;
}

template<WidenedParameter T>
unsigned int ComponentImpl::bindParameter(T* value, unsigned int id, bool* isFound)
{
    std::conditional_t<std::is_pointer_v<T>, void*, std::conditional_t<std::is_same_v<T, float>, double, long long>> found{};
    bool ownFlag = false;
    if (!isFound)
        isFound = &ownFlag;
    unsigned int const code = bindParameter(&found, id, isFound);
    if (code == 0 && *isFound)
        *value = static_cast<T>(found);
    return code;
}

template<typename T>
unsigned int ComponentImpl::bindParameter(SettableValue<T>& value, unsigned int id)
{
    T found{};
    bool isFound = false;
    unsigned int const code = bindParameter(&found, id, &isFound);
    if (isFound)
        value.set(found);
    return code;
}

}
