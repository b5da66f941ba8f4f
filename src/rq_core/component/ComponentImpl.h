#pragma once

#include "rq_core/component/Component.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Log.h"
#include "rq_core/util/SettableValue.h"
#include "rq_core/util/UQParameters.h"

namespace qel {

class Interface;
class Parameter;

/// What parameters keep as something wider: integers and enumerations, float, and pointers to classes.
template<typename T>
concept WidenedParameter
    = ParameterInteger<T> || std::is_same_v<T, float> || std::conjunction_v<std::is_pointer<T>, std::is_class<std::remove_pointer_t<T>>>;

/// What components derive from. It offers, finds and reads for them what their description declares, and logs in their name.
///
/// Publish in create() and bind in attach(): before that the others have published nothing. What fails is logged, but for a wrong type of
/// parameter, and returned as a code that create() and attach() can pass on.
///
/// A component library can be compiled without run-time types (-fno-rtti), save for streams and glyphs of its own: the library looks at
/// their types, and one without ends the program. Put these into a source file that is compiled with them.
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

    // Log files and streams show the UTF-16 messages alone: see Log.

    void logInfo(char const* text) override;
    void logInfo(unsigned short const* text) override;
    void logWarning(char const* text) override;
    void logWarning(unsigned short const* text) override;
    void logError(char const* text) override;
    void logError(unsigned short const* text) override;
    void logError(Exception& exception) override;
    using Log::logError;

protected:
    /// Offers an interface, which stays the component's. Name the class that `formatId` stands for, since others get a bare pointer to it:
    ///
    ///     publishInterface<UQDocument>(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_UQDOCUMENT, this);
    template<typename T>
    unsigned int publishInterface(
        UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, std::type_identity_t<T>* interface)
    {
        return publishInterface(port, protocol, formatId, static_cast<void*>(interface));
    }
    /// The same for a pointer to exactly that class.
    unsigned int publishInterface(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, void* interface);
    /// `this` alone points to the component, not to the interface in it: name the class, as above.
    unsigned int publishInterface(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ComponentImpl*) = delete;

    /// Finds an interface of the others. It is null when nobody offers it, which is a failure only where the description requires it.
    /// Several documents become one that tells them all; of other interfaces it is the first.
    unsigned int bindInterface(void** interface, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId);
    /// `T` must be the class that `formatId` names.
    template<typename T>
    unsigned int bindInterface(T** interface, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId);

    /// The declaration is also given when it has another type.
    unsigned int findDeclaredParameter(unsigned int id, UQOptionTypetag type, Parameter const** declaration);

    // Read a parameter. Without a value, which is a failure only where the description requires one, the target stays as it was. Texts and
    // lists hold until the parameter is set again: read them anew in parameterChanged().

    unsigned int bindParameter(bool* value, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(long long* value, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(double* value, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(char const** text, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(unsigned short const** text, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(ArrayList<char const*>& texts, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(ArrayList<unsigned short const*>& texts, unsigned int id, bool* isFound = nullptr);
    unsigned int bindParameter(void** pointer, unsigned int id, bool* isFound = nullptr);
    /// Integers keep their low bits. A class must be exactly the one to which the host's pointer pointed.
    template<WidenedParameter T>
    unsigned int bindParameter(T* value, unsigned int id, bool* isFound = nullptr);
    /// `length` must be the block's own.
    unsigned int bindParameter(void* block, unsigned int length, unsigned int id, bool* isFound = nullptr);
    /// Sets the value only when there is one.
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
