#include "rq_core/component/ComponentRegistry.h"

#include "component/TestContext.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/IOException.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/util/Utf16Literal.h"
#include "standins/StandInHost.h"
#include "util/InThreads.h"
#include "util/ScarceMemory.h"
#include "util/Texts.h"
#include "win32v/rqcore/ProductDirectory.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <sys/mman.h>
#include <sys/resource.h>

using namespace qel;

namespace {

std::string standIn(char const* name)
{
    Dl_info core;
    dladdr(reinterpret_cast<void*>(&FileEntryPoint), &core);
    return std::filesystem::path(core.dli_fname).replace_filename(name);
}

/// Sets how many files can be open. Returns the former number.
rlim_t setMostFiles(rlim_t count)
{
    rlimit old;
    getrlimit(RLIMIT_NOFILE, &old);
    rlimit const limit{count, old.rlim_max};
    setrlimit(RLIMIT_NOFILE, &limit);
    return old.rlim_cur;
}

bool isLoaded(std::string const& path)
{
    return readFile("/proc/self/maps").find(path) != std::string::npos;
}

}

namespace {

/// The file of a registry with a library of two components and one component alone.
std::string writeRegistryFile()
{
    auto const setUp = [](ComponentInfoImpl& info) {
        info.beginSetup();
        info.addInterface(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, 1);
        info.endSetup();
    };
    auto library = std::make_unique<ComponentLibrary>(File((productDirectory() / "libvq_ab.so").c_str()));
    for (char const* uid : {"first", "second"})
        setUp(*library->createComponent(uid, nullptr, nullptr, utf16<"1">, utf16<"Tests">));
    ComponentInfoImpl alone("third", "", "", "1", "Tests");
    setUp(alone);
    ComponentRegistry registry;
    registry.addComponentLibrary(*library.release());
    registry.registerComponent(alone);
    std::string const path = productDirectory() / "compreg.bin";
    FileOutputStream file(File(path.c_str()));
    registry.write(file, *File::getTechnologyDirectory());
    file.close();
    return path;
}

int countComponents()
{
    int count = 0;
    for (char const* uid : {"first", "second", "third"})
        count += ComponentRegistry::instance().getComponentInfo(uid) != nullptr;
    return count;
}

}

TEST(ComponentRegistryInstance, IsEmptyWithoutAGoodFile)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    EXPECT_EQ(countComponents(), 0);
    ComponentRegistry::deinit();
    std::string const path = writeRegistryFile();
    EXPECT_EQ(countComponents(), 3);
    ComponentRegistry::deinit();

    std::filesystem::resize_file(path, std::filesystem::file_size(path) - 1);
    EXPECT_EQ(countComponents(), 0);
    ComponentRegistry::deinit();

    writeRegistryFile();
    // The sanitiser opens a file when it meets a class for the first time.
    EXPECT_THROW(FileInputStream{File("/missing")}, IOException);
    rlim_t const all = setMostFiles(0);
    EXPECT_THROW(ComponentRegistry::instance(), IOException);
    setMostFiles(all);
    EXPECT_EQ(countComponents(), 0);
}

TEST(ComponentRegistryInstance, IsWholeOrEmptyWhenMemoryRunsOut)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    writeRegistryFile();
    int blocks = 0;
    bool isRead = false;
    for (; !isRead && blocks < 1000; ++blocks) {
        bool const hasFailed = runsOutOfMemory(blocks, [] { ComponentRegistry::instance(); });
        int const count = countComponents();
        EXPECT_TRUE(count == 0 || count == 3) << count << " with " << blocks;
        isRead = !hasFailed && count == 3;
        ComponentRegistry::deinit();
    }
    EXPECT_TRUE(isRead);
    EXPECT_GT(blocks, 20);
}

TEST(ComponentRegistry, LetsOthersInWhateverItsCallersDo)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    FaultHandlers const handlers;
    ComponentRegistry registry;
    auto const othersAreServed = [&] { inThreads(1, [&] { EXPECT_EQ(registry.getComponentInfo("none"), nullptr); }); };

    void* const refused = mmap(nullptr, 4096, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    EXPECT_EQ(protectedCall([&] { registry.getComponentInfo(static_cast<char const*>(refused)); }), ERR_INVALID_ADDRESS);
    othersAreServed();

    struct SlowStream : NullOutputStream {
        explicit SlowStream(std::function<void()> wait)
            : m_wait(std::move(wait))
        {
        }
        using NullOutputStream::write;
        void write(unsigned char const*, int) override { m_wait(); }
        std::function<void()> m_wait;
    } slow(othersAreServed);
    PrintStream text(slow);
    registry.write(text, true);
    registry.write(slow, File("/"));
}

TEST(ComponentRegistry, TakesABetterLibraryForOneThatCrashed)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    FaultHandlers const handlers;
    std::string const path = productDirectory() / "librecords.so";
    ComponentRegistry registry;
    for (int i = 0; i < 2; ++i) {
        std::filesystem::copy_file(standIn("librecords_useless.so"), path);
        EXPECT_THROW(registry.registerComponentLibrary(File(path.c_str())), Exception);
        std::filesystem::remove(path);
    }
    std::filesystem::copy_file(standIn("librecords_many.so"), path);
    EXPECT_EQ(registry.registerComponentLibrary(File(path.c_str())), 256);
}

TEST(ComponentRegistry, AddsAComponentWholeOrNotAtAll)
{
    ComponentInfoImpl info("urn:x-qel:c:test", "", "", "1", "Tests");
    for (int blocks = 0, isAdded = 0; !isAdded; ++blocks) {
        ComponentRegistry registry;
        isAdded = !runsOutOfMemory(blocks, [&] { registry.registerComponent(info); });
        EXPECT_EQ(registry.getComponentInfo("urn:x-qel:c:test"), isAdded ? &info : nullptr);
        StringOutputStream text;
        PrintStream stream(text);
        registry.write(stream, false);
        EXPECT_EQ(text.text().equals("Component Registry: 0 libraries, 0 components:\n"), !isAdded);
    }
}

TEST(ComponentRegistry, KeepsALibraryOfWhichItHasAComponent)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    File const file(standIn("libvq_test.so").c_str());
    int count = 0;
    int partly = 0;
    for (int blocks = 0; count < 2 && blocks < 5000; ++blocks) {
        ComponentRegistry registry;
        auto const countComponents = [&] {
            int found = 0;
            for (char const* uid : {"urn:x-qel:c:test-source", "urn:x-qel:c:test-sink"}) {
                ComponentInfo* const info = registry.getComponentInfo(uid);
                found += info && textOf(info->identifier().name()) == u"Test";
            }
            return found;
        };
        runsOutOfMemory(blocks, [&] { registry.registerComponentLibrary(file); });
        count = countComponents();
        partly += count == 1;
        // The next call adds the others.
        EXPECT_EQ(registry.registerComponentLibrary(file), 2 - count);
        EXPECT_EQ(countComponents(), 2);
    }
    EXPECT_EQ(count, 2);
    EXPECT_GT(partly, 0);
}

TEST(ComponentLibrary, GoesOnWhenThereIsMemoryAgain)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    File const file(standIn("libvq_test.so").c_str());
    TestContext context;
    for (int blocks = 0, isLoaded = 0; !isLoaded; ++blocks) {
        // One is known from a registry file.
        ComponentLibrary library(file);
        ComponentInfo& sink = *library.createComponent("urn:x-qel:c:test-sink", nullptr, nullptr, utf16<"1">, utf16<"Tests">);
        isLoaded = !runsOutOfMemory(blocks, [&] { library.loadLibrary(); });
        Component* const component = sink.createInstance(context);
        ASSERT_NE(component, nullptr);
        sink.deleteInstance(*component);
        ASSERT_NE(library.componentInfo(1), nullptr);
        EXPECT_STREQ(library.componentInfo(1)->identifier().uid(), "urn:x-qel:c:test-source");
    }
}

TEST(ComponentRegistryInstance, LoadsALibraryWithItsFirstComponent)
{
    std::string const path = productDirectory() / "librecords_many.so";
    std::filesystem::copy_file(standIn("librecords_many.so"), path);
    {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        ComponentRegistry& registry = ComponentRegistry::instance();
        EXPECT_EQ(registry.getComponentInfo("records:0"), nullptr);
        String error("before");
        EXPECT_EQ(registry.registerComponentLibrary(File(path.c_str()), &error), 256);
        EXPECT_STREQ(error.value(), "");
        error = "before";
        EXPECT_EQ(registry.registerComponentLibrary(File(path.c_str()), &error), 0);
        EXPECT_STREQ(error.value(), "before");
        FileOutputStream file(File((productDirectory() / "compreg.bin").c_str()));
        registry.write(file, *File::getTechnologyDirectory());
        file.close();
    }
    EXPECT_FALSE(isLoaded(path));

    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    StandInHost host;
    SYSSetGlobalData(10, &host);
    inThreads(8, [&] {
        TestContext context;
        ComponentInfo* const info = ComponentRegistry::instance().getComponentInfo("records:7");
        ASSERT_NE(info, nullptr);
        EXPECT_STREQ(info->identifier().uid(), "records:7");
    });
    NullOutputStream nowhere;
    PrintStream stream(nowhere);
    ComponentRegistry::instance().write(stream, true);
    EXPECT_FALSE(isLoaded(path));

    inThreads(8, [&] {
        TestContext context;
        ComponentInfo& info = *ComponentRegistry::instance().getComponentInfo("records:7");
        info.deleteInstance(*info.createInstance(context));
    });
    EXPECT_TRUE(isLoaded(path));
    EXPECT_EQ(std::count(host.calls.begin(), host.calls.end(), "records:0"), 1);
    EXPECT_EQ(std::count(host.calls.begin(), host.calls.end(), "create records:7"), 8);
    ComponentRegistry::deinit();
    ComponentRegistry::deinit();
    EXPECT_FALSE(isLoaded(path));
}
