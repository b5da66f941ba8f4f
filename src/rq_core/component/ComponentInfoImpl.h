#pragma once

#include "rq_core/component/ComponentInfo.h"
#include "rq_core/iface/ComponentRecords.h"
#include "rq_core/util/Identifier.h"

#include <memory>

namespace qel {

/// The description of a component, put together between beginSetup() and endSetup(); from then on any thread may read it.
///
/// Components are made by the two procedures, or by a subclass, which can have an identifier() of its own, too:
///
///     Component* createInstance(ComponentContext& context) override { return new Reader(*this, context); }
///     void deleteInstance(Component& component) override { delete static_cast<Reader*>(&component); }
class ComponentInfoImpl : public ComponentInfo {
public:
    ComponentInfoImpl(char const* uid, char const* name, char const* description, char const* version, char const* company,
        CREATECOMPONENTINSTANCEPROC create = nullptr, DELETECOMPONENTINSTANCEPROC destroy = nullptr, void* userData = nullptr);
    ComponentInfoImpl(char const* uid, unsigned short const* name, unsigned short const* description, unsigned short const* version,
        unsigned short const* company, CREATECOMPONENTINSTANCEPROC create = nullptr, DELETECOMPONENTINSTANCEPROC destroy = nullptr,
        void* userData = nullptr);
    explicit ComponentInfoImpl(Identifier const& identifier, CREATECOMPONENTINSTANCEPROC create = nullptr,
        DELETECOMPONENTINSTANCEPROC destroy = nullptr, void* userData = nullptr);
    /// The subclass has the identifier.
    explicit ComponentInfoImpl(
        CREATECOMPONENTINSTANCEPROC create = nullptr, DELETECOMPONENTINSTANCEPROC destroy = nullptr, void* userData = nullptr);
    /// A copy that is set up. The components still come from the record's procedures.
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

    /// Ends with check(). If that throws, what was added stands all the same.
    void endSetup();
    /// Throws when a description lacks a valid uid (letters, digits, "-", ":" and "_"), a version, a company or an interface.
    static void check(ComponentInfo const& info);

    /// What a component library hands out. It belongs to the description, which makes the components; the first call makes the record.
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
    // A subclass may know them only later.
    CREATECOMPONENTINSTANCEPROC m_create;
    DELETECOMPONENTINSTANCEPROC m_delete;
    void* m_userData;

private:
    std::unique_ptr<FlatRecord> m_record;
};

}

// The procedures in the records of toStruct(): they pass the call on to the ComponentInfoImpl in `userData`.

extern "C" void* CreateComponentInfoImplInstance(char const* uid, void* userData, void* context);
extern "C" void DeleteComponentInfoImplInstance(void* component, char const* uid, void* userData);
