#include "rq_core/win32v/rqcore/unix_layer.h"

#include "rq_core/util/NoCancellation.h"
#include "rq_core/win32v/rqcore/LoaderCall.h"
#include "rq_core/win32v/rqcore/SystemPath.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/global_data.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <sys/stat.h>
#include <unistd.h>
#include <unwind.h>

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstring>
#include <vector>

using qel::SystemPath;

namespace {

/// Whether a library ends too early, as while it is being copied. The loader would crash in the middle of it, with its lock taken.
bool isCutOff(char const* path)
{
    int const file = open(path, O_RDONLY | O_CLOEXEC);
    struct stat status;
    ElfW(Ehdr) header;
    bool isCut = false;
    if (pread(file, &header, sizeof header, 0) == sizeof header && header.e_phentsize == sizeof(ElfW(Phdr)) && fstat(file, &status) == 0) {
        auto const size = static_cast<std::size_t>(status.st_size);
        for (std::size_t i = 0; i < header.e_phnum && !isCut; ++i) {
            ElfW(Phdr) part;
            auto const place = static_cast<off_t>(header.e_phoff + i * sizeof part);
            isCut = pread(file, &part, sizeof part, place) != sizeof part || part.p_offset > size || part.p_filesz > size - part.p_offset;
        }
    }
    close(file);
    return isCut;
}

/// dlopen() that ends in std::terminate() when an exception leaves a static object, since the loader would stay locked after it. In code of
/// g++ the functions of the loader are still on the stack then, so the fault handler finds them.
void* openWithoutExceptions(char const* file) noexcept
{
    // The compiler sees that dlopen() is declared as if it never threw. Through this pointer it must expect an exception.
    void* (*volatile load)(char const*, int) = dlopen;
    return load(file, RTLD_LAZY);
}

/// A library that can't be used, since it or one that it needs has crashed while they were loaded.
struct CrashedLibrary {
    void* library; ///< It stays in memory, so no other gets its handle.
    unsigned int fault;
    CrashedLibrary* next;
};
constinit CrashedLibrary* s_crashedLibraries = nullptr;

/// Null when no such library is loaded.
void* findLoaded(char const* file)
{
    return dlopen(file, RTLD_LAZY | RTLD_NOLOAD);
}

/// Calls `visit` with each library that this one needs.
template<typename Visit>
void visitNeeded(void* library, Visit visit)
{
    link_map* file;
    dlinfo(library, RTLD_DI_LINKMAP, &file);
    ElfW(Dyn) const* names = file->l_ld;
    while (names->d_tag != DT_STRTAB)
        ++names;
    for (ElfW(Dyn) const* entry = file->l_ld; entry->d_tag != DT_NULL; ++entry) {
        if (entry->d_tag != DT_NEEDED)
            continue;
        if (void* const needed = findLoaded(std::bit_cast<char const*>(names->d_un.d_ptr + entry->d_un.d_val))) {
            dlclose(needed); // It stays as long as `library`.
            visit(needed);
        }
    }
}

/// Returns the code with which the library, or one that it needs, has crashed before, or 0.
unsigned int firstFault(void* library)
{
    std::vector<void*> libraries{library};
    for (std::size_t i = 0; i < libraries.size(); ++i) {
        for (CrashedLibrary const* crashed = s_crashedLibraries; crashed; crashed = crashed->next) {
            if (crashed->library == libraries[i])
                return crashed->fault;
        }
        visitNeeded(libraries[i], [&](void* needed) {
            if (std::find(libraries.begin(), libraries.end(), needed) == libraries.end())
                libraries.push_back(needed);
        });
    }
    return 0;
}

/// Whether the loader has mapped the file with the library or after it.
bool isAsNew(link_map const* file, void* library)
{
    link_map* first;
    dlinfo(library, RTLD_DI_LINKMAP, &first);
    std::vector<ElfW(Addr)> files; // in the order in which they were mapped
    auto const add = [](dl_phdr_info* each, std::size_t, void* all) {
        static_cast<decltype(files)*>(all)->push_back(each->dlpi_addr);
        return 0;
    };
    dl_iterate_phdr(add, &files);
    return std::find(std::find(files.begin(), files.end(), first->l_addr), files.end(), file->l_addr) != files.end();
}

/// Returns the code with which the library, or one that it needs, has crashed in this call or before, or 0.
unsigned int crashBehind(void* library, qel::LoaderCall const& call)
{
    if (call.fault() == 0)
        return library && s_crashedLibraries ? firstFault(library) : 0;
    // The code that crashed may belong to a library that this one needs: then neither can be used. An older library, such as libc, was only
    // called and is sound.
    Dl_info code;
    void* file;
    void* crashed = nullptr;
    if (library && dladdr1(call.crashedCode(), &code, &file, RTLD_DL_LINKMAP) != 0 && isAsNew(static_cast<link_map*>(file), library))
        crashed = findLoaded(code.dli_fname);
    for (void* const each : {library, crashed}) {
        if (each)
            s_crashedLibraries = new CrashedLibrary{each, call.fault(), s_crashedLibraries};
    }
    return call.fault();
}

/// Whether the library must stay: because one of its functions is still running in this thread, further up the stack, or because the
/// process is ending and static objects may still call it.
///
/// A library often stops the runtime that it has started, and the last stop frees the libraries of components and output solutions, so this
/// does happen. To keep all of them until the process ends would be simpler. But while a library is loaded, the loader returns it for any
/// new file with the same path: a host could not replace a plug-in and start the runtime again.
bool isStillNeeded(void* library)
{
    struct Search {
        link_map* library = nullptr;
        bool isNeeded = false;
    } search;
    dlinfo(library, RTLD_DI_LINKMAP, &search.library);
    auto const look = [](_Unwind_Context* frame, void* data) {
        auto& [wanted, isNeeded] = *static_cast<Search*>(data);
        // The return address can be the first byte of the next function. One byte before it is still the caller.
        auto* const call = reinterpret_cast<void*>(_Unwind_GetIP(frame) - 1);
        Dl_info function;
        void* caller;
        if (dladdr1(call, &function, &caller, RTLD_DL_LINKMAP) != 0)
            isNeeded = isNeeded || caller == wanted || (function.dli_sname && std::strcmp(function.dli_sname, "exit") == 0);
        return _URC_NO_REASON;
    };
    _Unwind_Backtrace(look, &search);
    return search.isNeeded;
}

}

void* SNNativeLoadLibrary(unsigned short const* path)
{
    SystemPath const file(path);
    int const error = errno;
    if (isCutOff(file)) {
        errno = ENOEXEC;
        return nullptr;
    }
    errno = error;
    if (!*file) // The loader would return the program itself.
        return nullptr;
    return qel::areFaultsHandled() ? openWithoutExceptions(file) : dlopen(file, RTLD_LAZY);
}

void* SNNativeGetProcAddress(void* library, char const* name)
{
    return dlsym(library, name);
}

int SNNativeFreeLibrary(void* library)
{
    if (!library)
        return 0;
    if (!isStillNeeded(library))
        dlclose(library);
    return 1;
}

HVLIBRARY__* SNLoadLibrary(unsigned short const* path)
{
    unsigned int fault;
    return qel::loadLibrary(path, fault);
}

HVLIBRARY__* qel::loadLibrary(unsigned short const* path, unsigned int& fault)
{
    void* library = nullptr;
    LoaderCall call;
    {
        SectionGuard const lock(gGlobalBlock.libraryLock);
        // A thread that was stopped while it waited ends here. Inside the loader it would leave that locked for ever.
        pthread_testcancel();
        NoCancellation const guard;
        fault = protectedCall([&] { library = SNNativeLoadLibrary(path); });
        // Still locked, since the loader gives the half initialised library to the next thread.
        if (fault == 0)
            fault = crashBehind(library, call);
    }
    if (!library || fault != 0)
        return nullptr;
    auto* const handle = static_cast<HVLIBRARY__*>(Win32VCreateHandle(nullptr, HANDLE_LIBRARY));
    if (handle)
        Win32VSetHandleUserData(handle, 0, library);
    else
        SNNativeFreeLibrary(library);
    return handle;
}

void* SNGetProcAddress(HVLIBRARY__* handle, char const* name)
{
    if (!handle)
        return SNNativeGetProcAddress(RTLD_DEFAULT, name);
    void* const library = qel::recordOf(handle, HANDLE_LIBRARY);
    return library ? SNNativeGetProcAddress(library, name) : nullptr;
}

int SNFreeLibrary(HVLIBRARY__* handle)
{
    void* const library = qel::recordOf(handle, HANDLE_LIBRARY);
    if (!library)
        return 0;
    qel::LoaderCall call;
    qel::lockedCall(gGlobalBlock.libraryLock, [&] { SNNativeFreeLibrary(library); });
    Win32VDestroyHandle(handle);
    return 1;
}
