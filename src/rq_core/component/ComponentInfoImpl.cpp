#include "rq_core/component/ComponentInfoImpl.h"

#include "rq_core/component/Component.h"
#include "rq_core/component/Interface.h"
#include "rq_core/component/Parameter.h"
#include "rq_core/util/ArrayList.h"

#include <cstring>
#include <span>

namespace qel {

struct ComponentInfoImpl::ComponentSetup {
    OwningList<Parameter> parameters;
    OwningList<Interface> interfaces;
    OwningList<Interface> references;
};

/// The complete declarations, which it deletes.
struct ComponentInfoImpl::ComponentSpec {
    explicit ComponentSpec(ComponentSetup& setup)
        : parameters(setup.parameters.size())
        , interfaces(setup.interfaces.size())
        , references(setup.references.size())
    {
        // The arrays have their full size, so handing the pointers over can't throw and lose one.
        take(setup.parameters, parameters);
        take(setup.interfaces, interfaces);
        take(setup.references, references);
    }
    ~ComponentSpec()
    {
        deleteArrayContents(parameters);
        deleteArrayContents(interfaces);
        deleteArrayContents(references);
    }

    Array<Parameter const*> parameters;
    Array<Interface const*> interfaces;
    Array<Interface const*> references;

private:
    template<typename T>
    static void take(ArrayList<T*>& from, Array<T const*>& to)
    {
        std::copy(from.begin(), from.end(), to.begin());
        from.clear();
    }
};

struct ComponentInfoImpl::FlatRecord : UQCOMPONENTINFOtag {
    std::unique_ptr<ParameterRow[]> parameterRows;
    std::unique_ptr<InterfaceRow[]> interfaceRows;
    std::unique_ptr<InterfaceRow[]> referenceRows;
};

namespace {

constexpr char UID_CHARACTERS[] = "-0123456789:ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz";

bool isEmpty(auto const* text)
{
    return !text || !*text;
}

UQCOMPONENTINFOtag::ParameterRow rowOf(Parameter const& parameter)
{
    return {parameter.id(), parameter.type(), parameter.isRequired(), parameter.name().value()};
}

UQCOMPONENTINFOtag::InterfaceRow rowOf(Interface const& interface)
{
    return {interface.port(), interface.protocol(), interface.formatId(), interface.isRequired()};
}

/// Makes the rows of a record, and sets `first` and `count` in it. Without declarations it returns null and leaves them 0.
template<typename Declaration, typename Row>
std::unique_ptr<Row[]> makeRows(Array<Declaration const*> const* declarations, Row const*& first, unsigned int& count)
{
    if (!declarations || declarations->length() == 0)
        return nullptr;
    count = static_cast<unsigned int>(declarations->length());
    auto rows = std::make_unique<Row[]>(count);
    std::transform(declarations->begin(), declarations->end(), rows.get(), [](Declaration const* d) { return rowOf(*d); });
    first = rows.get();
    return rows;
}

}

ComponentInfoImpl::ComponentInfoImpl(char const* uid, char const* name, char const* description, char const* version, char const* company,
    CREATECOMPONENTINSTANCEPROC create, DELETECOMPONENTINSTANCEPROC destroy, void* userData)
    : ComponentInfoImpl(StaticIdentifier(uid, name, description, version, company), create, destroy, userData)
{
}

ComponentInfoImpl::ComponentInfoImpl(char const* uid, unsigned short const* name, unsigned short const* description,
    unsigned short const* version, unsigned short const* company, CREATECOMPONENTINSTANCEPROC create, DELETECOMPONENTINSTANCEPROC destroy,
    void* userData)
    : ComponentInfoImpl(StaticIdentifier(uid, name, description, version, company), create, destroy, userData)
{
}

ComponentInfoImpl::ComponentInfoImpl(
    Identifier const& identifier, CREATECOMPONENTINSTANCEPROC create, DELETECOMPONENTINSTANCEPROC destroy, void* userData)
    : ComponentInfoImpl(create, destroy, userData)
{
    m_identifier = std::make_unique<StaticIdentifier>(identifier);
}

ComponentInfoImpl::ComponentInfoImpl(CREATECOMPONENTINSTANCEPROC create, DELETECOMPONENTINSTANCEPROC destroy, void* userData)
    : m_create(create)
    , m_delete(destroy)
    , m_userData(userData)
{
}

ComponentInfoImpl::ComponentInfoImpl(UQCOMPONENTINFOtag const& record)
    : ComponentInfoImpl(StaticIdentifier(record.identifier), record.createInstance, record.deleteInstance, record.userData)
{
    beginSetup();
    for (auto const& row : std::span(record.parameters, record.parameterCount))
        addParameter(row.id, row.type, row.isRequired, row.name);
    for (auto const& row : std::span(record.interfaces, record.interfaceCount))
        addInterface(row.port, row.protocol, row.formatId);
    for (auto const& row : std::span(record.references, record.referenceCount))
        addReference(row.port, row.protocol, row.formatId, row.isRequired);
    endSetup();
}

ComponentInfoImpl::~ComponentInfoImpl() = default;

Identifier const& ComponentInfoImpl::identifier() const
{
    if (!m_identifier)
        throw Exception(ERR_FAILED, "ComponentInfoImpl subclasses must pass in an identifier or override the identifier() method");
    return *m_identifier;
}

Component* ComponentInfoImpl::createInstance(ComponentContext& context)
{
    if (!m_create) {
        throw Exception(ERR_FAILED,
            "ComponentInfoImpl instances must pass in a CREATECOMPONENTINSTANCEPROC or override the createInstance() method in a subclass");
    }
    return static_cast<Component*>(m_create(identifier().uid(), m_userData, &context));
}

void ComponentInfoImpl::deleteInstance(Component& component)
{
    if (!m_delete) {
        throw Exception(ERR_FAILED,
            "ComponentInfoImpl instances must pass in a DELETECOMPONENTINSTANCEPROC or override the deleteInstance() method in a subclass");
    }
    m_delete(&component, identifier().uid(), m_userData);
}

Array<Parameter const*> const* ComponentInfoImpl::parameters() const
{
    return &specFor("parameters()").parameters;
}

Array<Interface const*> const* ComponentInfoImpl::interfaces() const
{
    return &specFor("interfaces()").interfaces;
}

Array<Interface const*> const* ComponentInfoImpl::references() const
{
    return &specFor("references()").references;
}

ComponentInfoImpl::ComponentSpec const& ComponentInfoImpl::specFor(char const* operation) const
{
    if (!m_spec)
        throw Exception(ERR_FAILED, String("ComponentInfoImpl must be set up before ").append(operation).append(" is called"));
    return *m_spec;
}

void ComponentInfoImpl::beginSetup()
{
    if (m_spec)
        throw Exception(ERR_FAILED, "ComponentInfoImpl has already been set up");
    if (m_setup)
        throw Exception(ERR_FAILED, "beginSetup has already been called");
    m_setup = std::make_unique<ComponentSetup>();
}

ComponentInfoImpl::ComponentSetup& ComponentInfoImpl::openSetup()
{
    if (m_spec)
        throw Exception(ERR_FAILED, "ComponentInfoImpl has already been set up");
    if (!m_setup)
        throw Exception(ERR_FAILED, "beginSetup has not been called");
    return *m_setup;
}

void ComponentInfoImpl::addInterface(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    addOwned(openSetup().interfaces, std::make_unique<Interface>(port, protocol, formatId, false));
}

void ComponentInfoImpl::addInterfaces(Interface const* interfaces, int count)
{
    for (int i = 0; i < count; ++i)
        addInterface(interfaces[i].port(), interfaces[i].protocol(), interfaces[i].formatId());
}

void ComponentInfoImpl::addReference(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, bool isRequired)
{
    addOwned(openSetup().references, std::make_unique<Interface>(port, protocol, formatId, isRequired));
}

void ComponentInfoImpl::addRequiredReference(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    addReference(port, protocol, formatId, true);
}

void ComponentInfoImpl::addOptionalReference(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    addReference(port, protocol, formatId, false);
}

void ComponentInfoImpl::addReferences(Interface const* references, int count)
{
    for (int i = 0; i < count; ++i)
        addReference(references[i].port(), references[i].protocol(), references[i].formatId(), references[i].isRequired());
}

template<typename Char>
void ComponentInfoImpl::addParameter(unsigned int id, UQOptionTypetag type, bool isRequired, Char const* name)
{
    addOwned(openSetup().parameters, std::make_unique<Parameter>(id, type, isRequired, name));
}

void ComponentInfoImpl::addRequiredParameter(unsigned int id, UQOptionTypetag type, char const* name)
{
    addParameter(id, type, true, name);
}

void ComponentInfoImpl::addRequiredParameter(unsigned int id, UQOptionTypetag type, unsigned short const* name)
{
    addParameter(id, type, true, name);
}

void ComponentInfoImpl::addOptionalParameter(unsigned int id, UQOptionTypetag type, char const* name)
{
    addParameter(id, type, false, name);
}

void ComponentInfoImpl::addOptionalParameter(unsigned int id, UQOptionTypetag type, unsigned short const* name)
{
    addParameter(id, type, false, name);
}

void ComponentInfoImpl::addParameters(Parameter const* parameters, int count)
{
    for (int i = 0; i < count; ++i)
        addParameter(parameters[i].id(), parameters[i].type(), parameters[i].isRequired(), parameters[i].name().value());
}

void ComponentInfoImpl::endSetup()
{
    m_spec = std::make_unique<ComponentSpec>(openSetup());
    m_setup.reset();
    check(*this);
}

void ComponentInfoImpl::check(ComponentInfo const& info)
{
    Identifier const& id = info.identifier();
    if (isEmpty(id.uid()))
        throw IllegalArgumentException("ComponentInfo requires a valid uid");
    if (id.uid()[std::strspn(id.uid(), UID_CHARACTERS)] != '\0')
        throw IllegalArgumentException("ComponentInfo uid must consist only of characters a..z and 0..9");
    if (isEmpty(id.version()))
        throw IllegalArgumentException("ComponentInfo requires a valid version string");
    if (isEmpty(id.company()))
        throw IllegalArgumentException("ComponentInfo requires a valid company string");
    if (!info.interfaces() || info.interfaces()->length() == 0)
        throw IllegalArgumentException("ComponentInfo requires at least one interface");
}

UQCOMPONENTINFOtag const& ComponentInfoImpl::toStruct()
{
    if (m_record)
        return *m_record;
    auto record = std::make_unique<FlatRecord>();
    Identifier const& id = identifier();
    record->identifier = {id.uid(), id.name(), id.description(), id.version(), id.company()};
    record->createInstance = CreateComponentInfoImplInstance;
    record->deleteInstance = DeleteComponentInfoImplInstance;
    record->userData = this;
    record->parameterRows = makeRows(parameters(), record->parameters, record->parameterCount);
    record->interfaceRows = makeRows(interfaces(), record->interfaces, record->interfaceCount);
    record->referenceRows = makeRows(references(), record->references, record->referenceCount);
    m_record = std::move(record);
    return *m_record;
}

}

void* CreateComponentInfoImplInstance(char const*, void* userData, void* context)
{
    return static_cast<qel::ComponentInfoImpl*>(userData)->createInstance(*static_cast<qel::ComponentContext*>(context));
}

void DeleteComponentInfoImplInstance(void* component, char const*, void* userData)
{
    static_cast<qel::ComponentInfoImpl*>(userData)->deleteInstance(*static_cast<qel::Component*>(component));
}
