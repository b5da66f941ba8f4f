#pragma once

#include "rq_core/component/ComponentInfo.h"
#include "rq_core/iface/ComponentRecords.h"
#include "rq_core/util/Identifier.h"

#include <memory>

namespace qel {

/// The description of a component. Say between beginSetup() and endSetup() what the component offers, needs and reads. From then on any
/// thread may read the description. This one is for the Reader in ComponentImpl.h:
///
///     #include "rq_core/component/ComponentInfoImpl.h"
///     #include "rq_core/component/InterfaceNames.h"
///
///     class ReaderInfo : public ComponentInfoImpl {
///     public:
///         ReaderInfo()
///             : ComponentInfoImpl("reader", "Reader", "Reads nothing yet", "1.0", "Example")
///         {
///             beginSetup();
///             addInterface(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT);
///             addRequiredReference(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQDOCUMENT);
///             endSetup();
///         }
///         Component* createInstance(ComponentContext& context) override { return new Reader(*this, context); }
///         void deleteInstance(Component& component) override { delete static_cast<Reader*>(&component); }
///     };
///
/// Instead of overriding the last two, pass procedures that make and delete the component. They get and return it as a Component*:
///
///     return static_cast<Component*>(new Reader(info, *static_cast<ComponentContext*>(context)));
///     delete static_cast<Reader*>(static_cast<Component*>(component));
class ComponentInfoImpl : public ComponentInfo {
public:
    ComponentInfoImpl(char const* uid, char const* name, char const* description, char const* version, char const* company,
        CREATECOMPONENTINSTANCEPROC create = nullptr, DELETECOMPONENTINSTANCEPROC destroy = nullptr, void* userData = nullptr);
    ComponentInfoImpl(char const* uid, unsigned short const* name, unsigned short const* description, unsigned short const* version,
        unsigned short const* company, CREATECOMPONENTINSTANCEPROC create = nullptr, DELETECOMPONENTINSTANCEPROC destroy = nullptr,
        void* userData = nullptr);
    explicit ComponentInfoImpl(Identifier const& identifier, CREATECOMPONENTINSTANCEPROC create = nullptr,
        DELETECOMPONENTINSTANCEPROC destroy = nullptr, void* userData = nullptr);
    /// For subclasses that override identifier().
    explicit ComponentInfoImpl(
        CREATECOMPONENTINSTANCEPROC create = nullptr, DELETECOMPONENTINSTANCEPROC destroy = nullptr, void* userData = nullptr);
    /// Copies all that the record says, so that no setup is needed. The record's procedures make the components.
    explicit ComponentInfoImpl(UQCOMPONENTINFOtag const& record);
    ComponentInfoImpl(ComponentInfoImpl const&) = delete;
    ComponentInfoImpl& operator=(ComponentInfoImpl const&) = delete;

    Identifier const& identifier() const override;
    Component* createInstance(ComponentContext& context) override;
    void deleteInstance(Component& component) override;
    Array<Parameter const*> const* parameters() const override;
    Array<Interface const*> const* interfaces() const override;
    Array<Interface const*> const* references() const override;

    virtual ~ComponentInfoImpl();

    void beginSetup();

    void addInterface(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId);
    void addInterfaces(Interface const* interfaces, int count);
    void addRequiredReference(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId);
    void addOptionalReference(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId);
    void addReferences(Interface const* references, int count);
    void addRequiredParameter(unsigned int id, UQOptionTypetag type, char const* name);
    void addRequiredParameter(unsigned int id, UQOptionTypetag type, unsigned short const* name);
    void addOptionalParameter(unsigned int id, UQOptionTypetag type, char const* name);
    void addOptionalParameter(unsigned int id, UQOptionTypetag type, unsigned short const* name);
    void addParameters(Parameter const* parameters, int count);

    /// Runs check() at its end. When that throws, the description is set up all the same.
    void endSetup();
    /// Throws unless the description has a uid of letters, digits, "-", ":" and "_", a version, a company and an interface.
    static void check(ComponentInfo const& info);

    /// The record that a component library hands out, see UQGetComponentInfo(). It belongs to this description, so don't delete that while
    /// the record is in use. The first call makes it: then no other thread may call.
    UQCOMPONENTINFOtag const& toStruct();

private:
    struct ComponentSetup;
    struct ComponentSpec;
    struct FlatRecord;

    ComponentSetup& openSetup();
    void addReference(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, bool isRequired);
    template<typename Char>
    void addParameter(unsigned int id, UQOptionTypetag type, bool isRequired, Char const* name);
    ComponentSpec const& specFor(char const* operation) const;

    std::unique_ptr<Identifier> m_identifier;
    std::unique_ptr<ComponentSetup> m_setup;
    std::unique_ptr<ComponentSpec> m_spec;

protected:
    // ComponentLibrary sets them when it has loaded the code.
    CREATECOMPONENTINSTANCEPROC m_create;
    DELETECOMPONENTINSTANCEPROC m_delete;
    void* m_userData;

private:
    std::unique_ptr<FlatRecord> m_record;
};

}

// The procedures in the records of toStruct(). They call createInstance() and deleteInstance() of the ComponentInfoImpl in `userData`.

extern "C" void* CreateComponentInfoImplInstance(char const* uid, void* userData, void* context);
extern "C" void DeleteComponentInfoImplInstance(void* component, char const* uid, void* userData);
