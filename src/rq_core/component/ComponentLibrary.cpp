#include "rq_core/component/ComponentLibrary.h"

#include "rq_core/io/Closing.h"
#include "rq_core/program/DynamicLibrary.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"

namespace qel {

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

    // Making the component may take long and call back, so the lock is left before.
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

ComponentLibrary::~ComponentLibrary()
{
    // The descriptions may point into the code.
    deleteArrayListContents(m_components);
    delete m_loadedLibrary.load();
}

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
    if (m_components.size() == 0)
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
    if (!m_file) {
        m_errorText = "No library file is specified for this component.";
        return;
    }
    if (!m_file->isFile()) {
        m_errorText = String("The component library '").append(m_file->toString()).append("' is not present.");
        return;
    }
    std::unique_ptr<DynamicLibrary> library;
    try {
        library = std::make_unique<DynamicLibrary>(*m_file);
    } catch (Exception const& e) {
        m_errorText = e.toString();
        return;
    }
    auto const getRecord = reinterpret_cast<decltype(&UQGetComponentInfo)>(library->queryFunction("UQGetComponentInfo"));
    if (!getRecord)
        return;
    // Also when a record is bad the library stays: the descriptions before it lead into its code.
    auto const keep = [&] {
        m_errorText.setLength(0);
        m_loadedLibrary.store(library.release(), std::memory_order_release);
    };
    runBoth([&] { readRecords(getRecord); }, keep);
}

void ComponentLibrary::readRecords(decltype(&UQGetComponentInfo) getRecord)
{
    constexpr unsigned int MOST_RECORDS = 256;
    bool const isKnown = m_components.size() > 0;
    for (unsigned int i = 0; i < MOST_RECORDS; ++i) {
        UQCOMPONENTINFOtag const* const record = getRecord(i);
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
