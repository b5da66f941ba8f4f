#include "rq_core/program/DynamicLibrary.h"

#include "rq_core/util/Exception.h"
#include "rq_core/util/StaticOrder.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "rq_core/win32v/rqcore/unix_layer.h"

#include <dlfcn.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <exception>

namespace qel {

namespace {

[[gnu::init_priority(RQ_INIT_LIBRARIES)]] LastingObject<ArrayList<DynamicLibrary*>> s_libraries;

}

DynamicLibrary::DynamicLibrary(File const& file)
    : m_file(file.path())
    , m_handle(LoadLibrary(file))
{
}

DynamicLibrary::~DynamicLibrary()
{
    // The code of the exception may lie in the library.
    if (isFromThisRun() && std::uncaught_exceptions() == 0)
        UnloadLibrary(m_handle);
}

bool DynamicLibrary::equals(Object const& other) const
{
    auto const* library = dynamic_cast<DynamicLibrary const*>(&other);
    return library && m_file.equals(library->m_file);
}

String const& DynamicLibrary::toString() const
{
    return getToStringBuf().append("DynamicLibrary[").append(m_file.toString()).append(']');
}

Identifier const& DynamicLibrary::identifier()
{
    if (!m_identifier) {
        loadVersionInfo();
        WString const& name = m_file.name();
        m_identifier = std::make_unique<StaticIdentifier>(String().appendUTF8(name.value(), name.length()), m_versionTexts[NAME],
            m_versionTexts[DESCRIPTION], m_versionTexts[VERSION], m_versionTexts[COMPANY]);
    }
    return *m_identifier;
}

void* DynamicLibrary::LoadLibrary(File const& file)
{
    if (!file.isFile())
        throw Exception(ERR_INVALID_ARGUMENT, "libPath must specify a library file");
    errno = 0;
    dlerror(); // forgets the last one
    unsigned int fault;
    if (void* const handle = loadLibrary(file.path().value(), fault))
        return handle;
    if (fault != 0)
        throw Exception(fault, String("The library '").append(file.toString()).append("' crashed while it was loaded"));
    // The loader reports errors through dlerror() and often leaves errno alone.
    int const error = errno;
    Exception failure(error != 0 ? static_cast<unsigned int>(error) : ERR_FAILED,
        String("Unable to load library '").append(file.toString()).append('\''));
    char const* const reason = dlerror();
    if (reason || error != 0)
        failure.addContext(reason ? reason : strerrordesc_np(error));
    throw failure;
}

void DynamicLibrary::UnloadLibrary(void* handle)
{
    SNFreeLibrary(static_cast<HVLIBRARY__*>(handle));
}

void* DynamicLibrary::GetFunctionPointer(void* handle, File const&, char const* name)
{
    return SNGetProcAddress(static_cast<HVLIBRARY__*>(handle), name);
}

void DynamicLibrary::queryVersionValue(void*, unsigned short const*, unsigned int, WString& value)
{
    value.setLength(0);
}

unsigned int DynamicLibrary::loadResourceString(unsigned int, unsigned short* text, unsigned int size)
{
    if (size > 0)
        *text = 0;
    return 0;
}

unsigned int DynamicLibrary::loadMessageString(unsigned int, unsigned short*, unsigned int)
{
    return 0;
}

constinit ArrayList<DynamicLibrary*>& DynamicFunction::s_loadedLibraries = s_libraries.object;

void* DynamicFunction::getFunctionPointer(File const& library, char const* function)
{
    ProcessLock const guard;
    if (!library.isFile())
        return nullptr;
    auto const found = std::find_if(s_loadedLibraries.begin(), s_loadedLibraries.end(),
        [&](auto* loaded) { return loaded->isFromThisRun() && loaded->file().equals(library); });
    if (found != s_loadedLibraries.end())
        return (*found)->queryFunction(function);
    // Before the library is loaded: the last function that was registered runs first, and those of the library need its code.
    CPPUtilRegisterDeinitFunction(DynamicFunctionDeinit);
    addOwned(s_loadedLibraries, std::make_unique<DynamicLibrary>(library));
    return s_loadedLibraries.last()->queryFunction(function);
}

void* DynamicFunction::getFunctionPointer(WString const& library, char const* function)
{
    return getFunctionPointer(File(*File::getTechnologyDirectory(), library), function);
}

void DynamicFunction::cleanup()
{
    ProcessLock const guard;
    // remove() comes first, since a library may stop the runtime while it is unloaded, which calls cleanup() again.
    while (s_loadedLibraries.size() > 0)
        delete s_loadedLibraries.remove(0);
}

void DynamicFunctionDeinit()
{
    DynamicFunction::cleanup();
}

}
