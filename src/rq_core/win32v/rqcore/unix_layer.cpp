#include "rq_core/win32v/rqcore/unix_layer.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Date.h"
#include "rq_core/util/outgoing_text.h"
#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/LoaderCall.h"
#include "rq_core/win32v/rqcore/SystemPath.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/global_data.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <sys/stat.h>
#include <unistd.h>
#include <unwind.h>

#include <algorithm>
#include <bit>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <string_view>
#include <tuple>
#include <vector>

using qel::CopyResult;
using qel::fileNameIn;
using qel::SystemPath;

namespace {

constexpr unsigned int LONGEST_SHORT_NAME = 8;
constexpr unsigned int LONGEST_SHORT_EXTENSION = 3;

/// What callers of the Windows function have room for.
constexpr std::size_t TEMPORARY_PATH_SIZE = 260;
constexpr std::size_t TEMPORARY_PREFIX_SIZE = 5 + 1;

constexpr std::size_t MOST_COPIED_AT_ONCE = 1 << 30;

constexpr unsigned int LIBRARY_SPEC_SIZE = 4096;
constinit unsigned short s_librarySpec[LIBRARY_SPEC_SIZE]{};

/// User word 0 of a search's handle; word 1 is its memory handle.
struct SearchRecord {
    char pattern[8192];
    DIR* directory;
    dirent* entry;
};

struct AbsolutePath {
    char text[PATH_MAX];
};

_SYSTEMTIME localTime(std::time_t time)
{
    _SYSTEMTIME fields{};
    std::tm local{};
    if (localtime_r(&time, &local))
        qel::Date::AnsiTMToSystemTime(&local, &fields);
    return fields;
}

bool isWritable(struct stat const& file)
{
    return (file.st_uid == geteuid() && file.st_mode & S_IWUSR) || (file.st_gid == getegid() && file.st_mode & S_IWGRP)
        || file.st_mode & S_IWOTH;
}

/// Turns a name such as "REPORT.TXT" into lower case. Returns false when it has lower-case letters or is too long.
bool foldShortName(char* name)
{
    std::size_t const length = std::strlen(name);
    char const* const dot = std::strrchr(name, '.');
    std::size_t const stem = dot ? static_cast<std::size_t>(dot - name) : length;
    if (stem > LONGEST_SHORT_NAME || length - stem > LONGEST_SHORT_EXTENSION + 1)
        return false;
    if (std::any_of(name, name + length, [](char c) { return c != qel::upperCase(c); }))
        return false;
    std::transform(name, name + length, name, qel::lowerCase<char>);
    return true;
}

CopyResult copyBytes(int from, int to)
{
    // The system copies fastest by itself, where it can. It says neither why it stopped nor whether it could: the loop below copies what is
    // left and meets the error, if there is one.
    while (copy_file_range(from, nullptr, to, nullptr, MOST_COPIED_AT_ONCE, 0) > 0) { }

    char block[0x10000];
    for (;;) {
        ssize_t const size = TEMP_FAILURE_RETRY(read(from, block, sizeof block));
        if (size <= 0)
            return size == 0 ? CopyResult::COPIED : CopyResult::NOT_READ;
        for (ssize_t done = 0; done < size;) {
            ssize_t const written = TEMP_FAILURE_RETRY(write(to, block + done, static_cast<std::size_t>(size - done)));
            if (written < 0)
                return CopyResult::NOT_WRITTEN;
            done += written;
        }
    }
}

CopyResult copyOpenFile(int source, char const* to, bool overwrite)
{
    struct stat from;
    if (fstat(source, &from) != 0)
        return CopyResult::NO_SOURCE;
    if (S_ISDIR(from.st_mode)) {
        errno = EISDIR;
        return CopyResult::NO_SOURCE;
    }
    struct stat old;
    bool const isThere = stat(to, &old) == 0;
    if (isThere && old.st_dev == from.st_dev && old.st_ino == from.st_ino)
        return CopyResult::COPIED;

    // Devices and pipes take what is written to them. Else there must be nothing, not even a link that leads nowhere.
    int const exclusive = overwrite || (isThere && !S_ISREG(old.st_mode)) ? 0 : O_EXCL;
    int const destination = open(to, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC | exclusive, (from.st_mode & 0777) | S_IWUSR);
    if (destination < 0)
        return CopyResult::NO_DESTINATION;
    struct stat made;
    bool const isFile = fstat(destination, &made) == 0 && S_ISREG(made.st_mode);
    CopyResult result = copyBytes(source, destination);
    int error = errno;
    // Some file systems report a full disk only here.
    if (close(destination) != 0 && result == CopyResult::COPIED) {
        result = CopyResult::NOT_WRITTEN;
        error = errno;
    }
    if (result != CopyResult::COPIED && isFile)
        unlink(to);
    errno = error;
    return result;
}

/// "*" stands for any run of characters and "?" for one.
bool matches(char const* pattern, char const* name, bool exactCase)
{
    char const* behindStar = nullptr;
    char const* runEnd = nullptr;
    while (*name) {
        if (*pattern == '*') {
            behindStar = ++pattern;
            runEnd = name;
        } else if (*pattern == '?' || *pattern == *name || (!exactCase && qel::lowerCase(*pattern) == qel::lowerCase(*name))) {
            ++pattern;
            ++name;
        } else if (behindStar) {
            // Let the last "*" stand for one character more. Those before it need no second try.
            pattern = behindStar;
            name = ++runEnd;
        } else {
            return false;
        }
    }
    while (*pattern == '*')
        ++pattern;
    return !*pattern;
}

SearchRecord* searchOf(HVSEARCH__* handle)
{
    return static_cast<SearchRecord*>(qel::recordOf(handle, HANDLE_SEARCH));
}

void freeSearch(SearchRecord* search)
{
    if (search->directory)
        closedir(search->directory);
    SYSNativeFree(search);
}

DIR* openDirectoryOf(char* pattern)
{
    char* const name = fileNameIn(pattern);
    if (name == pattern)
        return opendir(".");
    char const first = *name;
    *name = 0;
    DIR* const directory = opendir(pattern);
    *name = first;
    return directory;
}

/// Opens the directory of the pattern, which stands in `base`.
SearchRecord* openSearch(char const* base, unsigned short const* pattern)
{
    auto* const search = static_cast<SearchRecord*>(SYSNativeAlloc(sizeof(SearchRecord)));
    if (!search)
        return nullptr;
    std::size_t const start = std::strlen(std::strcpy(search->pattern, base));
    bool const fits = qel::appendToPath(search->pattern, start, sizeof search->pattern, pattern) < sizeof search->pattern;
    search->directory = fits ? openDirectoryOf(search->pattern) : nullptr;
    search->entry = nullptr;
    if (search->directory)
        return search;
    freeSearch(search);
    return nullptr;
}

HVSEARCH__* findFirst(char const* base, unsigned short const* pattern, SNFindRecord* found)
{
    SearchRecord* const search = openSearch(base, pattern);
    if (!search)
        return nullptr;
    auto* const handle = static_cast<HVSEARCH__*>(Win32VCreateHandle(nullptr, HANDLE_SEARCH));
    if (!handle) {
        freeSearch(search);
        return nullptr;
    }
    Win32VSetHandleUserData(handle, 0, search);
    Win32VSetHandleUserData(handle, 1, SYSNativeHandle(search));
    if (SNFindNextFile(handle, found))
        return handle;
    SNFindClose(handle);
    return nullptr;
}

bool makeAbsolute(char const* path, AbsolutePath& absolute)
{
    if (*path != '/')
        return realpath(path, absolute.text);
    return std::snprintf(absolute.text, sizeof absolute.text, "%s", path) < static_cast<int>(sizeof absolute.text);
}

/// Looks for this library's file in the current directory and in those where the loader looks.
bool findLibraryFile(AbsolutePath& file)
{
    char const* const variable = std::getenv("LD_LIBRARY_PATH");
    std::string_view others = variable ? variable : "";
    std::string_view directory = ".";
    for (;;) {
        char path[PATH_MAX];
        int const length = std::snprintf(path, sizeof path, "%.*s/librq_core.so", static_cast<int>(directory.size()), directory.data());
        if (length < static_cast<int>(sizeof path) && access(path, F_OK) == 0)
            return makeAbsolute(path, file);
        if (others.empty())
            return false;
        directory = others.substr(0, others.find(':'));
        others.remove_prefix(std::min(directory.size() + 1, others.size()));
        if (directory.empty())
            directory = ".";
    }
}

AbsolutePath findTechnologyDirectory()
{
    AbsolutePath path{};
    Dl_info library;
    // Ask for a function that isn't exported: the address of an exported one may be that of a stub in the program.
    bool const isKnown = dladdr(reinterpret_cast<void*>(&findTechnologyDirectory), &library) != 0 && makeAbsolute(library.dli_fname, path);
    if (!isKnown && !findLibraryFile(path))
        path.text[0] = 0;
    *fileNameIn(path.text) = 0;
    return path;
}

/// Looks for the directory while the library is loaded: a relative path leads elsewhere once the current directory has changed.
[[maybe_unused]] char const* const s_foundAtLoad = qel::technologyDirectory();

/// When `size` is too small, it becomes the size that is needed, and the result is false.
bool writeTechnologyDirectory(unsigned short* directory, unsigned int& size)
{
    char const* const path = qel::technologyDirectory();
    auto const needed = static_cast<unsigned int>(std::strlen(path) + 1);
    if (size < needed) {
        size = needed;
        return false;
    }
    SPBytesToString(directory, path);
    return true;
}

bool makeTemporaryFile(char const* directory, char const* prefix, char (&path)[TEMPORARY_PATH_SIZE])
{
    std::size_t const length = std::strlen(directory);
    if (length == 0)
        return false;
    char const* const separator = directory[length - 1] == '/' ? "" : "/";
    if (std::snprintf(path, sizeof path, "%s%s%sXXXXXX", directory, separator, prefix) >= static_cast<int>(sizeof path))
        return false;
    int const file = mkostemp(path, O_CLOEXEC);
    if (file < 0)
        return false;
    close(file);
    return true;
}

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

/// Returns the code with which the library, or one that it needs, crashed now or before, or 0.
unsigned int crashBehind(void* library, qel::LoaderCall const& call)
{
    if (call.fault() == 0)
        return library && s_crashedLibraries ? firstFault(library) : 0;
    Dl_info crashed;
    void* file;
    void* cause = nullptr;
    // A constructor may have left the stack when it makes its last call. An older library that it calls then, such as libc, is sound.
    if (library && dladdr1(call.crashedCode(), &crashed, &file, RTLD_DL_LINKMAP) != 0 && isAsNew(static_cast<link_map*>(file), library))
        cause = findLoaded(crashed.dli_fname);
    for (void* const each : {library, cause}) {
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

int SNDeleteFile(unsigned short const* path)
{
    return unlink(SystemPath(path)) == 0;
}

int SNMoveFile(unsigned short const* from, unsigned short const* to)
{
    return std::rename(SystemPath(from), SystemPath(to)) == 0;
}

int SNCopyFile(unsigned short const* from, unsigned short const* to)
{
    SystemPath const destination(to);
    char source[PATH_MAX + 1];
    std::strcpy(source, SystemPath(from));
    CopyResult result = qel::copyFile(source, destination, true);
    if (result == CopyResult::NO_SOURCE && foldShortName(fileNameIn(source)))
        result = qel::copyFile(source, destination, true);
    return result == CopyResult::COPIED;
}

int SNGetFileInfo(unsigned short const* path, SNFileInfo* info)
{
    *info = {};
    struct stat file;
    if (stat(SystemPath(path), &file) != 0)
        return 0;
    if (S_ISDIR(file.st_mode))
        info->attributes |= SNATTRIBUTE_DIRECTORY;
    if (!isWritable(file))
        info->attributes |= SNATTRIBUTE_READ_ONLY;
    info->statusChanged = localTime(file.st_ctime);
    info->accessed = localTime(file.st_atime);
    info->modified = localTime(file.st_mtime);
    info->size = static_cast<unsigned int>(file.st_size);
    return 1;
}

int SNCompareTimes(_SYSTEMTIME const* a, _SYSTEMTIME const* b)
{
    auto const fieldsOf = [](_SYSTEMTIME const& time) {
        return std::tie(time.year, time.month, time.day, time.hour, time.minute, time.second, time.milliseconds);
    };
    auto const order = fieldsOf(*a) <=> fieldsOf(*b);
    return (order > 0) - (order < 0);
}

HVSEARCH__* SNFindFirstFile(unsigned short const* pattern, SNFindRecord* found)
{
    return findFirst("", pattern, found);
}

int SNFindNextFile(HVSEARCH__* handle, SNFindRecord* found)
{
    SearchRecord* const search = searchOf(handle);
    if (!search)
        return 0;
    char const* const pattern = fileNameIn(search->pattern);
    while ((search->entry = readdir(search->directory))) {
        char const* const name = search->entry->d_name;
        if (!matches(pattern, name, found->exactCase) || std::strlen(name) >= std::size(found->name))
            continue;
        struct stat file;
        bool const isKnown = fstatat(dirfd(search->directory), name, &file, 0) == 0;
        if (isKnown && S_ISDIR(file.st_mode))
            continue;
        SPBytesToString(found->name, name);
        if (isKnown)
            found->modified = localTime(file.st_mtime);
        else
            std::memset(&found->modified, 0, offsetof(SNFindRecord, exactCase) - offsetof(SNFindRecord, modified));
        return 1;
    }
    return 0;
}

int SNFindClose(HVSEARCH__* handle)
{
    if (SearchRecord* const search = searchOf(handle)) {
        freeSearch(search);
        Win32VDestroyHandle(handle);
    }
    return 0;
}

HVSEARCH__* SNFindFirstFileInLibPath(unsigned short const* pattern, SNFindRecord* found, unsigned short* directory, unsigned int* size)
{
    char const* const base = qel::technologyDirectory();
    HVSEARCH__* const search = *base ? findFirst(base, fileNameIn(pattern), found) : nullptr;
    if (search && directory)
        writeTechnologyDirectory(directory, *size);
    return search;
}

unsigned int SNGetTechDir(unsigned short* directory, unsigned int size)
{
    unsigned int room = size;
    return *qel::technologyDirectory() && writeTechnologyDirectory(directory, room) ? size : 0;
}

unsigned short* SNGetLibrarySpec()
{
    if (!*s_librarySpec)
        SPBytesToString(s_librarySpec, "lib*.so");
    return s_librarySpec;
}

unsigned int SNGetCurrentDirectory(unsigned int size, unsigned short* directory)
{
    if (size == 0)
        return 0;
    *directory = 0;
    char path[PATH_MAX];
    if (!getcwd(path, sizeof path) || std::strlen(path) >= size)
        return 0;
    return SPStringLength(SPBytesToString(directory, path));
}

int SNSetCurrentDirectory(unsigned short const* path)
{
    return chdir(SystemPath(path)) == 0;
}

unsigned int SNGetTempFileName(unsigned short const* directory, unsigned short const* prefix, unsigned int, unsigned short* path)
{
    char start[TEMPORARY_PREFIX_SIZE]{};
    if (prefix)
        qel::writeFitting(reinterpret_cast<unsigned char*>(start), TEMPORARY_PREFIX_SIZE - 1, prefix);
    char made[TEMPORARY_PATH_SIZE];
    if (!makeTemporaryFile(SystemPath(directory), start, made) && !makeTemporaryFile("/tmp", start, made))
        made[0] = 0;
    return SPStringLength(SPBytesToString(path, made));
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

unsigned int SNGetTempPath(unsigned int, unsigned short*)
{
    return 0;
}

unsigned int SNGetModuleFileName(void*, unsigned short* path)
{
    *path = 0;
    return 0;
}

void* SNGetModuleHandle(unsigned short const*)
{
    return nullptr;
}

int SNLoadString(void*, unsigned int, char*, int)
{
    return 0;
}

int SNLoadStringW(void*, unsigned int, unsigned short*, int)
{
    return 0;
}

char const* qel::technologyDirectory()
{
    static AbsolutePath const s_directory = findTechnologyDirectory();
    return s_directory.text;
}

CopyResult qel::copyFile(char const* from, char const* to, bool overwrite)
{
    int const source = open(from, O_RDONLY | O_CLOEXEC);
    if (source < 0)
        return CopyResult::NO_SOURCE;
    CopyResult const result = copyOpenFile(source, to, overwrite);
    int const error = errno;
    close(source);
    errno = error;
    return result;
}
