#include "rq_core/component/ComponentLibrary.h"

#include "rq_core/program/DynamicLibrary.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "rq_core/win32v/rqcore/bail_out.h"

#include <span>

namespace qel {

namespace {

/// Reads all that a record points to, and returns how much that is.
long long sizeOf(UQCOMPONENTINFOtag const& record)
{
    UQIDENTIFIERtag const& identifier = record.identifier;
    long long size = String::lengthOf(identifier.uid);
    for (unsigned short const* text : {identifier.name, identifier.description, identifier.version, identifier.company})
        size += WString::lengthOf(text);
    for (auto const& row : std::span(record.parameters, record.parameterCount))
        size += WString::lengthOf(row.name);
    for (auto const& rows : {std::span(record.interfaces, record.interfaceCount), std::span(record.references, record.referenceCount)}) {
        for (auto const& row : rows)
            size += row.isRequired;
    }
    return size;
}

}

ComponentLibrary::ComponentInfoWrapper::ComponentInfoWrapper(ComponentLibrary& library, UQCOMPONENTINFOtag const& record)
    : ComponentInfoImpl(record)
    , m_library(library)
{
}

ComponentLibrary::ComponentInfoWrapper::ComponentInfoWrapper(ComponentLibrary& library, char const* uid, unsigned short const* name,
    unsigned short const* description, unsigned short const* version, unsigned short const* company)
    : ComponentInfoImpl(uid, name, description, version, company)
    , m_library(library)
{
}

ComponentLibrary::ComponentInfoWrapper::~ComponentInfoWrapper() = default;

Component* ComponentLibrary::ComponentInfoWrapper::createInstance(ComponentContext& context)
{
    if (m_library.isLoaded() && m_create)
        return ComponentInfoImpl::createInstance(context);

    // The lock is released before the component is made: that may take long and call back.
    CREATECOMPONENTINSTANCEPROC create;
    void* userData;
    {
        ProcessLock const guard;
        if (!m_create)
            m_library.loadLibrary();
        if (!m_create) {
            String message("Component library for '");
            message.append(identifier().uid()).append("' could not be loaded. ").append(m_library.errorText());
            throw Exception(ERR_NO_INSTANCE, message);
        }
        create = m_create;
        userData = m_userData;
    }
    return static_cast<Component*>(create(identifier().uid(), userData, &context));
}

ComponentLibrary::ComponentLibrary() = default;

ComponentLibrary::ComponentLibrary(File const& file)
    : m_file(std::make_unique<File>(file))
{
}

ComponentLibrary::~ComponentLibrary() = default;

File const& ComponentLibrary::getLibraryPath() const
{
    if (!m_file)
        throw Exception(ERR_FAILED, "No library has been specified");
    return *m_file;
}

ComponentLibrary::ComponentInfoWrapper* ComponentLibrary::componentInfo(int index)
{
    auto const find = [&] { return index >= 0 && index < m_components.size() ? m_components[index] : nullptr; };
    if (isLoaded())
        return find();
    ProcessLock const guard;
    // Descriptions from a registry file do without the library. But if it is open and not yet loaded, memory ran out while its records were
    // read: then the rest is missing.
    if (m_components.size() == 0 || m_getRecord)
        loadLibrary();
    return find();
}

void ComponentLibrary::loadLibrary()
{
    if (isLoaded())
        return;
    ProcessLock const guard;
    if (isLoaded())
        return;
    m_errorText = open();
    if (m_errorText.length() > 0)
        return;
    try {
        readRecords();
    } catch (Exception const& e) {
        // To read the records again wouldn't help. The descriptions before the invalid one can be used. But askFor() may have unloaded all.
        m_errorText = e.message();
        m_isLoaded.store(m_library != nullptr, std::memory_order_release);
        throw;
    }
    m_isLoaded.store(true, std::memory_order_release);
}

/// Opens the library, unless it is open. Returns why that failed, or an empty text.
String ComponentLibrary::open()
{
    if (m_getRecord)
        return "";
    if (!m_file)
        return "No library file is specified for this component.";
    if (!m_file->isFile())
        return String("The component library '").append(m_file->toString()).append("' is not present.");
    try {
        auto library = std::make_unique<DynamicLibrary>(*m_file);
        m_getRecord = reinterpret_cast<decltype(m_getRecord)>(library->queryFunction("UQGetComponentInfo"));
        if (!m_getRecord)
            return String("The library '").append(m_file->toString()).append("' has no function UQGetComponentInfo.");
        m_library = std::move(library);
    } catch (Exception const& e) {
        return e.toString();
    }
    return "";
}

/// Asks the library for a record. When it crashes, or the record can't be read, this throws: a bail-out to the caller's point would leave
/// the process lock taken.
UQCOMPONENTINFOtag const* ComponentLibrary::askFor(unsigned int index)
{
    UQCOMPONENTINFOtag const* volatile record = nullptr;
    long long volatile size = 0;
    unsigned int const code = protectedCall([&] {
        record = m_getRecord(index);
        if (record)
            size = sizeOf(*record);
    });
    if (code == 0)
        return record;
    if (m_components.size() == 0) {
        // Nothing needs its code. It is unloaded at once, since during an exception it would stay, and a better one could not replace it.
        m_getRecord = nullptr;
        m_library.reset();
    }
    throw Exception(code, String("The library '").append(m_file->toString()).append("' crashed while it described its components"));
}

void ComponentLibrary::readRecords()
{
    constexpr unsigned int MOST_RECORDS = 256;
    bool const isKnown = m_components.size() > 0;
    for (unsigned int i = 0; i < MOST_RECORDS; ++i) {
        UQCOMPONENTINFOtag const* const record = askFor(i);
        if (!record)
            return;
        AbstractString<char> const uid(record->identifier.uid);
        auto const known = std::find_if(m_components.begin(), m_components.end(),
            [&](ComponentInfoWrapper const* info) { return uid.equals(info->identifier().uid()); });
        if (!isKnown || known == m_components.end()) {
            createComponent(*record);
            continue;
        }
        (*known)->m_create = record->createInstance;
        (*known)->m_delete = record->deleteInstance;
        (*known)->m_userData = record->userData;
    }
}

ComponentLibrary::ComponentInfoWrapper* ComponentLibrary::createComponent(UQCOMPONENTINFOtag const& record)
{
    addOwned(m_components, std::make_unique<ComponentInfoWrapper>(*this, record));
    return m_components.last();
}

ComponentLibrary::ComponentInfoWrapper* ComponentLibrary::createComponent(char const* uid, unsigned short const* name,
    unsigned short const* description, unsigned short const* version, unsigned short const* company)
{
    addOwned(m_components, std::make_unique<ComponentInfoWrapper>(*this, uid, name, description, version, company));
    return m_components.last();
}

}
