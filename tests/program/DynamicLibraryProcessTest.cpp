/*
 * Checks how libraries are loaded, shared, searched and unloaded while the runtime starts and
 * stops, and what happens when loading fails, is interrupted or crashes. A replacement for
 * dlopen() counts the loads and can make one fail, and small helper libraries misbehave on demand.
 * DynamicLibrary holds a library for as long as the object lives, DynamicFunction for the run of
 * the runtime. Tests that depend on the end of the process run in a child, where a crash shows as
 * a wrong exit code.
 */
#include "rq_core/program/DynamicLibrary.h"

#include "rq_core/iface/ComponentRecords.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "rq_core/win32v/rqcore/unix_layer.h"
#include "util/InThreads.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"
#include "win32v/rqcore/Runtime.h"

#include <dlfcn.h>

#include <cerrno>
#include <cstdlib>
#include <thread>
#include <vector>

using namespace qel;

namespace {

// Counted by the dlopen() below and set back by the test that reads it.
constinit int loads = 0;
/// When it isn't 0, the next dlopen() fails with this error number.
constinit int failure = 0;

/// A library that comes with the C library, and that isn't loaded yet.
std::string unusedLibrary()
{
    // The address of getpid leads to the file of the C library, whose directory also has the
    // library wanted here. This spares the test a fixed path, which differs between systems.
    Dl_info info;
    dladdr(dlsym(RTLD_DEFAULT, "getpid"), &info);
    return std::filesystem::path(info.dli_fname).replace_filename("libBrokenLocale.so.1");
}

// A function that unusedLibrary() exports.
constexpr char const* FUNCTION = "__ctype_get_mb_cur_max";

std::string bytesOf(char const* library)
{
    return readFile(File(*File::getTechnologyDirectory(), library).toString().value());
}

/// The bytes of a library that crashes as the variable CRASH_AT says.
std::string frailLibrary()
{
    return bytesOf("librecords_frail.so");
}

// RTLD_NOLOAD gives a handle only for a library that is already loaded, but it adds a reference.
// Without the dlclose() the question itself would keep the library in memory.
bool isLoaded(std::string const& path)
{
    void* const library = dlopen(path.c_str(), RTLD_LAZY | RTLD_NOLOAD);
    return library && dlclose(library) == 0;
}

}

// Replaces the function of the system in the whole program, also for the library.
extern "C" void* dlopen(char const* file, int mode) noexcept
{
    if (failure != 0) {
        // The exchange disarms the failure, so the calls after this one reach the real loader.
        errno = std::exchange(failure, 0);
        return nullptr;
    }
    // Questions by isLoaded() are no loads and must not be counted.
    loads += !(mode & RTLD_NOLOAD);
    // RTLD_NEXT skips this definition and finds the next one, that of the system. A plain call
    // would recurse for ever.
    return reinterpret_cast<decltype(&dlopen)>(dlsym(RTLD_NEXT, "dlopen"))(file, mode);
}

TEST(DynamicLibrary, IsLoadedAsLongAsItLives)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    std::string const path = unusedLibrary();
    // If something else had loaded it already, the checks for loading and unloading would prove
    // nothing.
    ASSERT_FALSE(isLoaded(path));
    {
        DynamicLibrary library(File(path.c_str()));
        EXPECT_TRUE(isLoaded(path));
        EXPECT_NE(library.queryFunction(FUNCTION), nullptr);
        EXPECT_EQ(library.GetFunctionPointer(String(FUNCTION)), library.queryFunction(FUNCTION));
        EXPECT_EQ(library.queryFunction("missing"), nullptr);
        EXPECT_EQ(textOf(library.toString()), "DynamicLibrary[" + path + "]");
        EXPECT_STREQ(library.identifier().uid(), "libBrokenLocale.so.1");

        // The doubled slash stays in this path, yet both objects must count as equal, and so they
        // need the same hash code.
        DynamicLibrary const same(File(("/" + path).c_str(), nullptr, false));
        EXPECT_TRUE(same.equals(library));
        EXPECT_EQ(same.hashCode(), library.hashCode());
        EXPECT_FALSE(same.equals(library.file()));
    }
    // Both objects are gone here, so each must have given back its own reference.
    EXPECT_FALSE(isLoaded(path));
}

TEST(DynamicLibrary, SaysWhatCanNotBeLoaded)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    ScratchDirectory const scratch;
    expectException(15, "libPath must specify a library file", [&] { DynamicLibrary(File(scratch.path().c_str())); });
    std::string const text = scratch.write("text.so", "text");
    std::string const message = "Unable to load library '" + text + "'";
    // Each call makes and drops a library, so nothing of one attempt is left for the next.
    auto const load = [&] { DynamicLibrary(File(text.c_str())); };
    // The loader leaves no error number for this; a code of 0 would mean success.
    expectException(18, message.c_str(), load);
    // This time an error number is there, and it becomes the code of the exception in place of 18.
    failure = ENOMEM;
    expectException(ENOMEM, message.c_str(), load);
    // It may be loaded while it is being copied.
    std::string const whole = frailLibrary();
    // An eighth, a quarter and a half of the file still begin like a library, unlike the text
    // above. They get ENOEXEC, so a caller can tell an incomplete library from a file of another
    // kind.
    for (std::size_t const part : {8u, 4u, 2u}) {
        scratch.write("text.so", whole.substr(0, whole.size() / part));
        expectException(ENOEXEC, message.c_str(), load);
    }
}

TEST(DynamicLibrary, LeavesTheNextRunOfTheRuntimeAlone)
{
    File const file(*File::getTechnologyDirectory(), "librq_core.so");
    std::unique_ptr<DynamicLibrary> leftOver;
    {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        // This object outlives the run of the runtime in which it was made.
        leftOver = std::make_unique<DynamicLibrary>(file);
    }
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    DynamicLibrary library(file); // with the same handle
    // The left-over object must not find the function through a handle that now belongs to the new
    // library.
    EXPECT_EQ(leftOver->queryFunction("CPPUtilFinal"), nullptr);
    // Nor may its end close that handle, or the next search would fail.
    leftOver.reset();
    EXPECT_NE(library.queryFunction("CPPUtilFinal"), nullptr);
}

TEST(DynamicFunction, FindsWhatItFoundBeforeTheStart)
{
    File const file(*File::getTechnologyDirectory(), "librq_core.so");
    // The runtime isn't running yet, so this search has to work without it.
    void* const function = DynamicFunction::getFunctionPointer(file, "CPPUtilFinal");
    EXPECT_NE(function, nullptr);
    HandleDeinit(); // the start only forgets the handles that are there
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    EXPECT_EQ(DynamicFunction::getFunctionPointer(file, "CPPUtilFinal"), function);
}

TEST(DynamicFunction, LoadsALibraryOnceForTheRuntime)
{
    std::string const path = unusedLibrary();
    File const file(path.c_str());
    // The second round shows that the end of the runtime forgets the library: it has to be loaded
    // again, and once again only once.
    for (int start = 0; start < 2; ++start) {
        {
            StartedRuntime const runtime(THREADMODEL_PTHREADS);
            loads = 0;
            // Four threads ask at the same time. Whoever comes second must wait for the first load
            // rather than start another.
            std::vector<std::thread> threads;
            for (int i = 0; i < 4; ++i)
                threads.emplace_back([&] { EXPECT_NE(DynamicFunction::getFunctionPointer(file, FUNCTION), nullptr); });
            for (std::thread& thread : threads)
                thread.join();
            EXPECT_EQ(DynamicFunction::getFunctionPointer(file, "missing"), nullptr);
            EXPECT_EQ(loads, 1);

            // A path that is not normalised fits no library that was loaded.
            File const detour(("/" + path).c_str(), nullptr, false);
            for (int i = 0; i < 2; ++i)
                EXPECT_NE(DynamicFunction::getFunctionPointer(detour, FUNCTION), nullptr);
            // One load for the plain path and one for each of the two calls with the detour.
            EXPECT_EQ(loads, 3);
            EXPECT_TRUE(isLoaded(path));
        }
        // The end of the runtime must give back all three references; one left over would keep the
        // library loaded.
        EXPECT_FALSE(isLoaded(path));
    }
}

TEST(DynamicFunction, UnloadsNoCodeThatIsStillToRun)
{
    // Two runs share this search: the first leaves a function registered in the library, the
    // second uses the library while the process comes to its end.
    auto const load = [] { return DynamicFunction::getFunctionPointer("librecords_starter.so", "UQGetComponentInfo"); };
    {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        load(); // registers a function for the end of the runtime
    }
    auto const run = [&] {
        {
            StartedRuntime const runtime(THREADMODEL_PTHREADS);
            reinterpret_cast<decltype(&UQGetComponentInfo)>(load())(0); // starts the runtime for itself
        }
        // A normal exit runs the handlers and destructors that are still registered. If their code
        // had been unloaded, the child would crash instead of ending with 0.
        std::exit(0);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

TEST(DynamicFunction, UnloadsNothingWhenTheProcessEnds)
{
    // A plain pointer has no destructor, so it can still be used while static objects are being
    // destroyed.
    static decltype(&UQGetComponentInfo) s_function;
    // The host stops the runtime with its static objects, of which others may still use the library.
    struct Host {
        StartedRuntime runtime{THREADMODEL_PTHREADS};
    };
    struct User {
        ~User() { s_function(0); }
    };
    auto const run = [] {
        // Static objects are destroyed in the reverse order of their construction. The host is
        // made last and stops the runtime first; the user then calls into the library, which must
        // still be there. Swapping these two lines would test nothing.
        static User const s_user;
        static Host const s_host;
        s_function
            = reinterpret_cast<decltype(s_function)>(DynamicFunction::getFunctionPointer("librecords_none.so", "UQGetComponentInfo"));
        std::exit(0);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

TEST(DynamicFunction, LeavesPlugInsThatStopTheRuntimeToTheirHost)
{
    std::string const path = textOf(File(*File::getTechnologyDirectory(), "librecords_starter.so").toString());
    // The test plays the host here and loads the plug-in itself, so the runtime has no claim on
    // it.
    void* const plugIn = dlopen(path.c_str(), RTLD_LAZY);
    ASSERT_NE(plugIn, nullptr);
    reinterpret_cast<void (*)()>(dlsym(plugIn, "useRuntime"))();
    dlclose(plugIn);
    // After the host's dlclose() no reference may be left, or the host could not get rid of its
    // plug-in.
    EXPECT_FALSE(isLoaded(path));
}

TEST(DynamicFunction, LetsALibraryStopTheRuntimeAsItGoes)
{
    auto const run = [] {
        // Started by hand and not with a StartedRuntime, because the stop and the cleanup must
        // come one after the other before the exit.
        setThreads(THREADMODEL_PTHREADS, 1);
        Win32VInit();
        Win32VThreadInit();
        void* const function = DynamicFunction::getFunctionPointer("librecords_starter.so", "UQGetComponentInfo");
        reinterpret_cast<decltype(&UQGetComponentInfo)>(function)(0);
        // The library has started the runtime for itself, so this is not the last stop. cleanup()
        // then unloads the library, which stops the runtime on its way out, while cleanup() is
        // still at work.
        Win32VDeinit();
        DynamicFunction::cleanup();
        std::exit(0);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

TEST(DynamicFunction, KnowsTheTechnologyDirectory)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    // The library is in the process already, so its own address of the function is what each
    // search must give, whatever kind of text holds the name.
    void* const function = reinterpret_cast<void*>(&CPPUtilFinal);
    EXPECT_EQ(DynamicFunction::getFunctionPointer("librq_core.so", "CPPUtilFinal"), function);
    EXPECT_EQ(DynamicFunction::getFunctionPointer(String("librq_core.so"), "CPPUtilFinal"), function);
    EXPECT_EQ(DynamicFunction::getFunctionPointer(units(u"librq_core.so"), "CPPUtilFinal"), function);
    // This library exists, but beside the C library. A bare name is looked for in the technology
    // directory and not where the system would look, and finding nothing gives null.
    EXPECT_EQ(DynamicFunction::getFunctionPointer("libBrokenLocale.so.1", FUNCTION), nullptr);

    ScratchDirectory const scratch;
    std::string const text = scratch.write("text.so", "text");
    // A file that is there but can't be loaded is an error, unlike one that is missing.
    EXPECT_THROW(DynamicFunction::getFunctionPointer(File(text.c_str()), FUNCTION), Exception);
}

TEST(DynamicLibrary, AThreadMayBeStoppedWhileItLoadsOne)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    FaultHandlers const handlers;
    File const file(unusedLibrary().c_str());
    bool wentOn = false;
    std::thread([&] {
        // The request stays pending until the thread reaches a point where it can be cancelled.
        // That happens inside the load, so the line behind it must not run.
        pthread_cancel(pthread_self());
        SNLoadLibrary(file.path().value());
        wentOn = true;
    }).join();
    EXPECT_FALSE(wentOn);
    // The stopped thread must leave no lock behind that would keep others from loading the same
    // library.
    EXPECT_NE(DynamicLibrary(file).queryFunction(FUNCTION), nullptr);
}

TEST(DynamicLibrary, IsLoadedToTheEndWhenItsThreadIsStopped)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    ScratchDirectory const scratch;
    File const file(scratch.write("library", frailLibrary()).c_str());
    // The library reads this variable while it starts, so it has to be set before the load.
    setenv("CRASH_AT", "stop", 1);
    HVLIBRARY__* library = nullptr;
    // The handle is assigned although the thread was to be stopped meanwhile: the stop has to wait
    // until the load is over. The join makes the handle safe to read here.
    std::thread([&] { library = SNLoadLibrary(file.path().value()); }).join();
    // If the loader had stayed locked, this would wait for ever.
    void* const isWhole = SNGetProcAddress(library, "isWhole");
    // The library's own variable tells whether its start ran to the end.
    EXPECT_TRUE(isWhole && *static_cast<bool*>(isWhole));
    EXPECT_EQ(SNFreeLibrary(library), 1);
}

#ifdef __x86_64__ // On other processors the loader stays locked after a crash.

TEST(DynamicLibrary, NobodyGetsOneThatNeedsAnotherThatCrashed)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    FaultHandlers const handlers;
    ScratchDirectory const scratch;
    setenv("CRASH_AT", "start", 1);
    for (char const* name : {"first", "second"}) { // The one that both need crashes only with the first.
        std::string const path = scratch.write(name, bytesOf("librecords_needy.so"));
        // The message names the library that was asked for, not the one it needs. The second is
        // refused although nothing crashes this time, because what it needs was left half started.
        expectException(ERR_INVALID_ADDRESS, ("The library '" + path + "' crashed while it was loaded").c_str(),
            [&] { DynamicLibrary{File(path.c_str())}; });
    }
    // The loader itself must still work for libraries that have nothing to do with the crash.
    EXPECT_NE(DynamicLibrary(File(*File::getTechnologyDirectory(), "librecords_none.so")).queryFunction("UQGetComponentInfo"), nullptr);
}

TEST(DynamicLibrary, MayCrashWhileItIsLoadedOrUnloaded)
{
    FaultHandlers const handlers;
    ScratchDirectory const scratch;
    struct {
        char const* moment;
        unsigned int code; ///< 0 when it is loaded all the same
    } const cases[] = {
        {"start", ERR_INVALID_ADDRESS},
        {"call", ERR_INVALID_ADDRESS}, // of a null pointer
        {"exception", ERR_CRASH},
        {"last call", ERR_INVALID_ADDRESS}, // to the C library, which others still can use
        {"path", 0},                        // in a call that ends well
        {"end", 0},
    };
    // The second round takes the files of the first in a new run of the runtime, with the variable
    // emptied so that nothing crashes. A library that crashed is refused all the same, since it is
    // still in the process in its broken state.
    for (bool const isCrashing : {true, false}) {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        for (auto const& c : cases) {
            SCOPED_TRACE(c.moment);
            std::string const path = isCrashing ? scratch.write(c.moment, frailLibrary()) : scratch / c.moment;
            File const file(path.c_str());
            setenv("CRASH_AT", isCrashing ? c.moment : "", 1);
            if (c.code == 0) {
                DynamicLibrary library(file);
                // A crash at the end of the library or inside a call that ends well leaves it
                // usable, so its start must be complete.
                EXPECT_TRUE(*static_cast<bool*>(library.queryFunction("isWhole")));
            } else {
                // A crashed library can't be unloaded, so the check below expects it to be still
                // loaded, whereas one that started well is gone with its object.
                expectException(c.code, ("The library '" + path + "' crashed while it was loaded").c_str(), [&] { DynamicLibrary{file}; });
            }
            // The loader has a lock of its own.
            std::thread([&] { EXPECT_EQ(isLoaded(path), c.code != 0); }).join();
        }
    }
}

TEST(DynamicLibrary, NobodyGetsALibraryThatCrashedInAnotherThread)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    FaultHandlers const handlers;
    ScratchDirectory const scratch;
    std::vector<File> files;
    // Many files give the threads many chances to meet at the same one.
    for (int i = 0; i < 50; ++i)
        files.emplace_back(scratch.write(std::to_string(i), frailLibrary()).c_str());
    setenv("CRASH_AT", "start", 1);
    // The four threads go through the files in the same order. One of them runs into the crash,
    // and the others, which find the library already in the process, must get an exception too
    // instead of a broken library.
    inThreads(4, [&] {
        for (File const& file : files)
            EXPECT_THROW(DynamicLibrary{file}, Exception);
    });
}

#endif
