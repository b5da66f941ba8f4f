/*
 * Answers file, directory and search calls in the Windows style with POSIX calls. Incoming paths
 * pass through SystemPath, and results go back as 16-bit strings, records, handles and plain
 * numbers. A search keeps its pattern and open directory in a heap record behind a handle, from
 * the find-first calls through SNFindNextFile() to SNFindClose(). Copying goes from copyFile()
 * through copyOpenFile() to copyBytes(), and each stage keeps the errno of the step that failed.
 * The library's own directory is looked up once and shared by the functions that search or report
 * it.
 */
#include "rq_core/win32v/rqcore/unix_layer.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Date.h"
#include "rq_core/util/outgoing_text.h"
#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/SystemPath.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <memory>
#include <new>
#include <string_view>
#include <tuple>
#include <utility>

using qel::CopyResult;
using qel::fileNameIn;
using qel::SystemPath;

namespace {

constexpr unsigned int LONGEST_SHORT_NAME = 8;
constexpr unsigned int LONGEST_SHORT_EXTENSION = 3;

/// What callers of the Windows function have room for.
constexpr std::size_t TEMPORARY_PATH_SIZE = 260;
// Up to 5 bytes of the caller's prefix and the final zero.
constexpr std::size_t TEMPORARY_PREFIX_SIZE = 5 + 1;

// The limit for one call of copy_file_range(), not for the file: copyBytes() repeats the call
// until nothing more is copied.
constexpr std::size_t MOST_COPIED_AT_ONCE = 1 << 30;
constexpr std::size_t BLOCK_SIZE = 0x10000;

constexpr unsigned int LIBRARY_SPEC_SIZE = 4096;
// An empty string means that it hasn't been filled yet. SNGetLibrarySpec() writes the default
// then, so a caller who empties it gets the default back with the next call.
constinit unsigned short s_librarySpec[LIBRARY_SPEC_SIZE]{};

/// User word 0 of a search's handle; word 1 is its memory handle.
struct SearchRecord {
    // The whole path with its directory. The part to match is taken from it again for each step of
    // the search.
    char pattern[8192];
    DIR* directory;
    // Belongs to `directory`: the next readdir() may overwrite it, and closedir() ends it.
    dirent* entry;
};

// Wraps the array so that a function can return it by value.
struct AbsolutePath {
    char text[PATH_MAX];
};

// All fields stay zero when the time can't be converted.
_SYSTEMTIME localTime(std::time_t time)
{
    _SYSTEMTIME fields{};
    std::tm local{};
    if (localtime_r(&time, &local))
        qel::Date::AnsiTMToSystemTime(&local, &fields);
    return fields;
}

// The owner's and the group's bit count only if the effective user or group is that of the file. A
// file with mode 0644 that belongs to another user and group is not writable here: its only write
// bit is the owner's.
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
    // The extension is measured with its dot, hence the 1. "REPORT.TXT" has length 10 and stem 6,
    // so 4 characters remain, which is just allowed. Without a dot the stem is the whole name and
    // nothing remains.
    if (stem > LONGEST_SHORT_NAME || length - stem > LONGEST_SHORT_EXTENSION + 1)
        return false;
    // Checked before anything is changed, so a refused name is still as it was.
    if (std::any_of(name, name + length, [](char c) { return c != qel::upperCase(c); }))
        return false;
    std::transform(name, name + length, name, qel::lowerCase<char>);
    return true;
}

/// An open file. Close it with close(): that may fail, and a thread that is cancelled in a destructor ends the program. The destructor only
/// closes what a cancelled thread has left open.
class Descriptor {
public:
    // Takes over the result of open() even if that failed: a negative number is kept for the
    // caller to test, and the destructor leaves it alone.
    explicit Descriptor(int number)
        : m_number(number)
    {
    }
    Descriptor(Descriptor const&) = delete;
    Descriptor& operator=(Descriptor const&) = delete;
    ~Descriptor()
    {
        if (m_number >= 0)
            ::close(m_number);
    }

    operator int() const { return m_number; }
    // The number is given up before the call. Even if closing fails, the destructor doesn't close
    // it again, when another thread may already have got the same number for its own file.
    int close() { return ::close(std::exchange(m_number, -1)); }

private:
    int m_number;
};

// Copies from the current position of both files to the end of the source. With null offsets
// copy_file_range() moves these positions itself, so read() and write() go on exactly where it
// stopped.
CopyResult copyBytes(int from, int to)
{
    // The system copies fastest by itself, where it can. It says neither why it stopped nor whether it could: the loop below copies what is
    // left and meets the error, if there is one.
    while (copy_file_range(from, nullptr, to, nullptr, MOST_COPIED_AT_ONCE, 0) > 0) { }

    // On the heap: some threads have less stack than this.
    std::unique_ptr<char[]> const block(new (std::nothrow) char[BLOCK_SIZE]);
    if (!block)
        return CopyResult::NOT_READ;
    for (;;) {
        // Repeated when a signal interrupts it. A size of 0 is the end of the file, and the only
        // way to success.
        ssize_t const size = TEMP_FAILURE_RETRY(read(from, block.get(), BLOCK_SIZE));
        if (size <= 0)
            return size == 0 ? CopyResult::COPIED : CopyResult::NOT_READ;
        // write() may take less than it is offered. If it takes 40000 of 65536 bytes, the next
        // round offers the 25536 bytes from position 40000 on.
        for (ssize_t done = 0; done < size;) {
            ssize_t const written = TEMP_FAILURE_RETRY(write(to, block.get() + done, static_cast<std::size_t>(size - done)));
            if (written < 0)
                return CopyResult::NOT_WRITTEN;
            done += written;
        }
    }
}

// Leaves `source` open for the caller to close. The order matters: the destination is compared
// with the source before it is opened, and emptied only once it is known to be a regular file.
CopyResult copyOpenFile(int source, char const* to, bool overwrite)
{
    struct stat from;
    if (fstat(source, &from) != 0)
        return CopyResult::NO_SOURCE;
    if (S_ISDIR(from.st_mode)) {
        // A directory can be opened for reading, so no call has failed yet and errno must be set
        // by hand.
        errno = EISDIR;
        return CopyResult::NO_SOURCE;
    }
    struct stat old;
    bool const isThere = stat(to, &old) == 0;
    // The same device and inode mean the same file, perhaps by way of a link, as stat() follows
    // links. Going on would empty the source before it is read. This counts as copied even without
    // `overwrite`.
    if (isThere && old.st_dev == from.st_dev && old.st_ino == from.st_ino)
        return CopyResult::COPIED;

    // Devices and pipes take what is written to them. Else there must be nothing, not even a link that leads nowhere.
    int const exclusive = overwrite || (isThere && !S_ISREG(old.st_mode)) ? 0 : O_EXCL;
    // The rights matter only if the file is created, and the process's umask still takes bits
    // away. A source with mode 0444 asks for 0644, so that its owner can write to the copy later.
    Descriptor destination(open(to, O_WRONLY | O_CREAT | O_CLOEXEC | exclusive, (from.st_mode & 0777) | S_IWUSR));
    if (destination < 0)
        return CopyResult::NO_DESTINATION;
    struct stat made;
    // Only a regular file is emptied here and deleted after a failure. A device such as
    // "/dev/null" must survive both.
    bool const isFile = fstat(destination, &made) == 0 && S_ISREG(made.st_mode);
    // open() could do this, too. But it can take a while, and a thread that is cancelled in open() leaves the file open.
    if (isFile && ftruncate(destination, 0) != 0)
        return CopyResult::NO_DESTINATION;
    CopyResult result = copyBytes(source, destination);
    // Kept because close() and unlink() below may change errno.
    int error = errno;
    // Some file systems report a full disk only here.
    if (destination.close() != 0 && result == CopyResult::COPIED) {
        // Only after a copy that went well; otherwise the earlier error is the one to report.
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
    // Where the pattern goes on after the last "*", and where the run that this star stands for
    // ends at present. Null until a star has been met.
    char const* behindStar = nullptr;
    char const* runEnd = nullptr;
    while (*name) {
        // The star begins with an empty run. For "a*c" and "abcc", "c" fails at "b", so the run
        // grows to "b". Then "c" fits, but the pattern ends while a "c" is left, so the run grows
        // to "bc", and the last "c" fits.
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
    // Stars at the end may stand for nothing: "a*" fits "a".
    while (*pattern == '*')
        ++pattern;
    return !*pattern;
}

SearchRecord* searchOf(HVSEARCH__* handle)
{
    return static_cast<SearchRecord*>(qel::recordOf(handle, HANDLE_SEARCH));
}

// Takes a record without an open directory, too, as openSearch() has one when it fails.
void freeSearch(SearchRecord* search)
{
    if (search->directory)
        closedir(search->directory);
    SYSNativeFree(search);
}

// Cuts the path before its last part for the time of the call, then puts the character back:
// "/tmp/a*.so" is opened as "/tmp/". The text must therefore be writable. A pattern without a
// directory searches the current one.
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
    // `base` is "" or the directory of the library, which is shorter than PATH_MAX, so it fits
    // into the 8192 bytes.
    std::size_t const start = std::strlen(std::strcpy(search->pattern, base));
    // A result as large as the buffer counts as too long. Nothing is opened then, since a cut
    // pattern could name another directory.
    bool const fits = qel::appendToPath(search->pattern, start, sizeof search->pattern, pattern) < sizeof search->pattern;
    search->directory = fits ? openDirectoryOf(search->pattern) : nullptr;
    search->entry = nullptr;
    if (search->directory)
        return search;
    freeSearch(search);
    return nullptr;
}

// The caller must have set `found->exactCase`, as the first match is already looked for here.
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
    // Both words must be set before SNFindNextFile() runs, which gets its record through the
    // handle.
    Win32VSetHandleUserData(handle, 0, search);
    Win32VSetHandleUserData(handle, 1, SYSNativeHandle(search));
    if (SNFindNextFile(handle, found))
        return handle;
    // Frees the record together with the handle, so the record must not be freed here again.
    SNFindClose(handle);
    return nullptr;
}

bool makeAbsolute(char const* path, AbsolutePath& absolute)
{
    // realpath() needs an existing file and resolves links. A path that is absolute already is
    // only copied, with its links as they are.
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
        // The directory is a piece of the variable without a zero at its end, so its length has to
        // be passed along.
        int const length = std::snprintf(path, sizeof path, "%.*s/librq_core.so", static_cast<int>(directory.size()), directory.data());
        if (length < static_cast<int>(sizeof path) && access(path, F_OK) == 0)
            return makeAbsolute(path, file);
        if (others.empty())
            return false;
        // With "/a::/b" the loop tries ".", "/a", "." for the empty entry, and "/b".
        directory = others.substr(0, others.find(':'));
        // Removes the entry and its colon. The last entry has no colon, so the count is limited to
        // what is left.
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
    // A failed attempt may leave part of a path behind. Emptying it makes the result "" rather
    // than a wrong directory.
    if (!isKnown && !findLibraryFile(path))
        path.text[0] = 0;
    *fileNameIn(path.text) = 0;
    return path;
}

/// Looks for the directory while the library is loaded: a relative path leads elsewhere once the current directory has changed.
[[maybe_unused]] char const* const s_foundAtLoad = qel::technologyDirectory();

bool makeTemporaryFile(char const* directory, char const* prefix, char (&path)[TEMPORARY_PATH_SIZE])
{
    std::size_t const length = std::strlen(directory);
    // An empty directory is refused, which sends SNGetTempFileName() on to "/tmp". The next line
    // also needs a last character to look at.
    if (length == 0)
        return false;
    char const* const separator = directory[length - 1] == '/' ? "" : "/";
    if (std::snprintf(path, sizeof path, "%s%s%sXXXXXX", directory, separator, prefix) >= static_cast<int>(sizeof path))
        return false;
    // Replaces the six X in `path` and creates the file in the same step, so no other process can
    // take the name in between. The file stays after it is closed and keeps the name reserved.
    int const file = mkostemp(path, O_CLOEXEC);
    if (file < 0)
        return false;
    close(file);
    return true;
}

}

// A link is deleted itself, not the file that it leads to.
int SNDeleteFile(unsigned short const* path)
{
    return unlink(SystemPath(path)) == 0;
}

int SNMoveFile(unsigned short const* from, unsigned short const* to)
{
    // Both converted paths are temporaries that live until the end of this statement, so they
    // outlast the call.
    return std::rename(SystemPath(from), SystemPath(to)) == 0;
}

int SNCopyFile(unsigned short const* from, unsigned short const* to)
{
    SystemPath const destination(to);
    // A copy that can be changed, since foldShortName() works in place. Only the last part is
    // folded: "/data/REPORT.TXT" becomes "/data/report.txt", and the directories keep their case.
    char source[PATH_MAX + 1];
    std::strcpy(source, SystemPath(from));
    CopyResult result = qel::copyFile(source, destination, true);
    // Only a source that couldn't be used leads to a second try. After a failure at the
    // destination another name wouldn't help.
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
    // Higher bits are dropped: a file of 5 GiB is reported with 1073741824 bytes, which is 1 GiB.
    info->size = static_cast<unsigned int>(file.st_size);
    return 1;
}

int SNCompareTimes(_SYSTEMTIME const* a, _SYSTEMTIME const* b)
{
    auto const fieldsOf = [](_SYSTEMTIME const& time) {
        // The tuples are compared from left to right, and the first field that differs decides.
        // December 2023 comes before January 2024 because of the year, whatever the months are.
        return std::tie(time.year, time.month, time.day, time.hour, time.minute, time.second, time.milliseconds);
    };
    auto const order = fieldsOf(*a) <=> fieldsOf(*b);
    // Turns the ordering into a number: later gives 1 - 0, earlier 0 - 1, equal 0 - 0.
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
    // readdir() returns null at the end and after an error alike, so both end the search with 0.
    while ((search->entry = readdir(search->directory))) {
        char const* const name = search->entry->d_name;
        // A name that doesn't fit into the record with its final zero is passed over, not cut: a
        // cut name would name no file.
        if (!matches(pattern, name, found->exactCase) || std::strlen(name) >= std::size(found->name))
            continue;
        struct stat file;
        // Looks in the open directory, so a change of the current directory during the search does
        // no harm. Links are followed: one to a directory is passed over below, while one that
        // leads nowhere is still reported.
        bool const isKnown = fstatat(dirfd(search->directory), name, &file, 0) == 0;
        if (isKnown && S_ISDIR(file.st_mode))
            continue;
        SPBytesToString(found->name, name);
        // Without a known time, the 26 bytes from `modified` up to `exactCase` are zeroed.
        // `exactCase` itself must stay, as the next call reads it again.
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
    // 0 can only mean a lack of room here, as the directory is known once a search has been
    // opened. With 20 bytes in the path and `*size` 20, the final zero doesn't fit and `*size`
    // becomes 21. The search stays open all the same.
    if (search && directory && SNGetTechDir(directory, *size) == 0)
        *size = static_cast<unsigned int>(std::strlen(base) + 1);
    return search;
}

unsigned int SNGetTechDir(unsigned short* directory, unsigned int size)
{
    char const* const path = qel::technologyDirectory();
    if (!*path || std::strlen(path) >= size)
        return 0;
    SPBytesToString(directory, path);
    return size;
}

unsigned short* SNGetLibrarySpec()
{
    if (!*s_librarySpec)
        SPBytesToString(s_librarySpec, "lib*.so");
    return s_librarySpec;
}

unsigned int SNGetCurrentDirectory(unsigned int size, unsigned short* directory)
{
    // Without room not even the empty string below could be written.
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
    // The last byte is held back from the limit and stays zero from the initialisation, so the
    // prefix always ends.
    if (prefix)
        qel::writeFitting(reinterpret_cast<unsigned char*>(start), TEMPORARY_PREFIX_SIZE - 1, prefix);
    char made[TEMPORARY_PATH_SIZE];
    // "/tmp" is tried only after the caller's directory has failed. If both fail, the caller gets
    // an empty path and the length 0.
    if (!makeTemporaryFile(SystemPath(directory), start, made) && !makeTemporaryFile("/tmp", start, made))
        made[0] = 0;
    return SPStringLength(SPBytesToString(path, made));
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
    // Set up by the first call, which s_foundAtLoad makes during loading. As a local static it is
    // ready even for a call from another file's initialisation, and it doesn't change afterwards.
    static AbsolutePath const s_directory = findTechnologyDirectory();
    return s_directory.text;
}

CopyResult qel::copyFile(char const* from, char const* to, bool overwrite)
{
    Descriptor source(open(from, O_RDONLY | O_CLOEXEC));
    if (source < 0)
        return CopyResult::NO_SOURCE;
    CopyResult const result = copyOpenFile(source, to, overwrite);
    // Closing the source may change errno, but the caller needs the value that belongs to
    // `result`. The source was only read, so the outcome of closing it doesn't matter.
    int const error = errno;
    source.close();
    errno = error;
    return result;
}
