/*
 * Makes the process-wide File objects for the program, its directory, the temporary directory and
 * the technology directory. Each is built by sharedFile() on the first request and then handed out
 * again and again. initializeExecutableFile() has to run before getExecutableFile(), while
 * getExecutableDirectory() can fall back on the technology directory. staticDeinit() deletes them
 * all, so pointers from the getters must not be used after it.
 */
#include "rq_core/io/File.h"

#include "rq_core/util/Exception.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "rq_core/win32v/rqcore/unix_layer.h"

#include <cstdlib>

namespace qel {

namespace {

/// The program's own path. Empty without initializeExecutableFile().
String& startPath()
{
    // Never deleted, so it can still be used while static objects are destroyed at exit.
    static String& path = *new String;
    return path;
}

/// The file that `shared` points to. The first call makes it with `make`.
template<typename Make>
File const* sharedFile(std::atomic<File*>& shared, Make make)
{
    // Pairs with the release store below: whoever sees the pointer also sees the finished File.
    if (File const* const file = shared.load(std::memory_order_acquire))
        return file;
    ProcessLock const guard;
    // Another thread may have made the file while this one waited for the lock. If make() throws,
    // the pointer stays null and the next call tries again. The make() of getExecutableDirectory()
    // can come back here through getExecutableFile(), so one thread may take the lock twice.
    if (!shared.load(std::memory_order_relaxed)) {
        shared.store(new File(make()), std::memory_order_release);
        CPPUtilRegisterDeinitFunction(FileDeinit);
    }
    return shared.load(std::memory_order_relaxed);
}

}

constinit std::atomic<File*> File::s_executableFile = nullptr;
constinit std::atomic<File*> File::s_executableDirectory = nullptr;
constinit std::atomic<File*> File::s_tempDirectory = nullptr;
constinit std::atomic<File*> File::s_technologyDirectory = nullptr;

void File::initializeExecutableFile(char const* argVZero)
{
    if (!argVZero || !*argVZero)
        throw Exception(ERR_INVALID_ARGUMENT, "File::initializeExecutableFile: argVZero must be a nonempty string");
    // No lock is held here, so call this before other threads ask for the file. Once the shared
    // File exists, a new path doesn't change it.
    startPath() = File(argVZero).toString();
}

File const* File::getExecutableFile()
{
    return sharedFile(s_executableFile, [] {
        if (startPath().length() == 0)
            throw Exception(ERR_INVALID_ARGUMENT, "File::initializeExecutableFile must be called at program startup");
        return File(startPath(), nullptr, false);
    });
}

File const* File::getExecutableDirectory()
{
    return sharedFile(s_executableDirectory, [] {
        bool const isKnown = startPath().length() > 0;
        WString const directory = isKnown ? getExecutableFile()->parent() : WString(technologyDirectory());
        if (directory.length() == 0)
            throw Exception(ERR_ILLEGAL_STATE, "Unable to determine executable directory");
        return File(directory);
    });
}

File const* File::getTempDirectory()
{
    return sharedFile(s_tempDirectory, [] {
        // TMP goes before TMPDIR. The environment is read only when the File is made, so later
        // changes don't show.
        char const* directory = std::getenv("TMP");
        if (!directory)
            directory = std::getenv("TMPDIR");
        return File(directory ? directory : "/tmp");
    });
}

File const* File::getTechnologyDirectory()
{
    return sharedFile(s_technologyDirectory, [] {
        char const* const directory = technologyDirectory();
        if (!*directory)
            throw Exception(ERR_ILLEGAL_STATE, "Unable to determine technology directory");
        return File(directory);
    });
}

void File::staticDeinit()
{
    ProcessLock const guard;
    // The exchange leaves null behind: a second run deletes nothing, and a later getter makes a
    // new File.
    for (std::atomic<File*>* const shared : {&s_executableFile, &s_executableDirectory, &s_tempDirectory, &s_technologyDirectory})
        delete shared->exchange(nullptr);
}

void FileDeinit()
{
    File::staticDeinit();
}

}

void FileEntryPoint() { }
