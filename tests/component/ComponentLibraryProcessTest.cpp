/*
 * Runs ComponentLibrary against small shared libraries and checks when they are loaded, what they
 * list and how failures are reported. The fixture starts the runtime and puts a host into the
 * global data, where the libraries' calls are recorded as texts such as "records:0". Loading is
 * put off until componentInfo finds no description at hand or a description is asked for a
 * component. Descriptions added beforehand keep their places, and the library's own are appended.
 */
#include "rq_core/component/ComponentLibrary.h"

#include "component/TestContext.h"
#include "rq_core/component/Pipeline.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "standins/StandInHost.h"
#include "util/InThreads.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"
#include "win32v/rqcore/Runtime.h"

#include <dlfcn.h>

using namespace qel;

namespace {

/// Records the calls to the component libraries in tests/standins/.
class ComponentLibraryTest : public testing::Test {
protected:
    ComponentLibraryTest() { SYSSetGlobalData(10, &m_host); }

    // Empties the record while returning it, so each check sees only the calls since the one
    // before.
    std::vector<std::string> takeCalls() { return std::exchange(m_host.calls, {}); }

private:
    // Declared first, so the runtime is up before the constructor's body stores the host, and it
    // is taken down after the host is gone.
    StartedRuntime m_runtime{THREADMODEL_PTHREADS};
    StandInHost m_host;
};

File standIn(char const* name)
{
    return File(*File::getTechnologyDirectory(), name);
}

bool isLoaded(File const& file)
{
    // With RTLD_NOLOAD, dlopen succeeds only for a library that is already in the process. The
    // handle still counts as a reference, so it must be closed again, or this check would itself
    // keep the library loaded.
    void* const library = dlopen(file.toString().value(), RTLD_LAZY | RTLD_NOLOAD);
    return library && dlclose(library) == 0;
}

/// Adds a description, as reading a registry file does.
ComponentInfo& describe(ComponentLibrary& library, char const* uid)
{
    auto& info = *library.createComponent(uid, utf16<"Known">, utf16<"">, utf16<"2">, utf16<"Tests">);
    // The lists of a description can't be read until endSetup has run, so it is completed before
    // anyone gets it.
    info.beginSetup();
    info.addInterface(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, 1);
    info.endSetup();
    return info;
}

}

TEST_F(ComponentLibraryTest, ListsItsComponents)
{
    File const file = standIn("librecords_many.so");
    {
        ComponentLibrary library(file);
        EXPECT_FALSE(isLoaded(file));
        // An index out of range gives null, but the question is enough to load the library.
        EXPECT_EQ(library.componentInfo(-1), nullptr);
        EXPECT_TRUE(isLoaded(file));
        EXPECT_STREQ(library.componentInfo(0)->identifier().uid(), "records:0");
        EXPECT_STREQ(library.componentInfo(255)->identifier().uid(), "records:255");
        EXPECT_EQ(library.componentInfo(256), nullptr);
        std::vector<std::string> const calls = takeCalls();
        // Indexes 0 to 255 were asked for and 256 never was: listing stops after 256 records
        // without looking for an end.
        EXPECT_EQ(calls.size(), 256u);
        EXPECT_EQ(calls.back(), "records:255");
    }
    // The end of the scope destroyed the ComponentLibrary, and that unloads the file.
    EXPECT_FALSE(isLoaded(file));
}

TEST_F(ComponentLibraryTest, IsLoadedOnceAlsoWithoutComponents)
{
    ComponentLibrary library(standIn("librecords_none.so"));
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(library.componentInfo(0), nullptr);
    // A library without components counts as loaded, so the second round does not ask it again.
    EXPECT_EQ(takeCalls(), std::vector<std::string>{"records:0"});
}

TEST_F(ComponentLibraryTest, KeepsWhatComesBeforeABadRecord)
{
    ComponentLibrary library(standIn("librecords_flawed.so"));
    // The first question reads all records, so it throws for a later one although it asks for
    // index 0. The two records before that stay, and the following questions neither throw nor
    // read anew: three calls in all.
    expectException(15, "ComponentInfo requires a valid company string", [&] { library.componentInfo(0); });
    EXPECT_STREQ(library.componentInfo(1)->identifier().uid(), "records:1");
    EXPECT_EQ(library.componentInfo(2), nullptr);
    EXPECT_EQ(takeCalls().size(), 3u);
}

TEST_F(ComponentLibraryTest, MayCrashWhileItDescribesItsComponents)
{
    // Must outlive the calls below: a fault inside the library then arrives as an exception and
    // does not end the process.
    FaultHandlers const handlers;
    TestContext context;
    for (char const* name : {"librecords_crasher.so", "librecords_unreadable.so"}) {
        SCOPED_TRACE(name);
        File const file = standIn(name);
        std::string const reason = "The library '" + textOf(file.toString()) + "' crashed while it described its components";
        ComponentLibrary library(file);
        ComponentInfo& before = describe(library, "records:1");
        ComponentInfo& behind = describe(library, "records:3");
        expectException(ERR_INVALID_ADDRESS, reason.c_str(), [&] { before.createInstance(context); });
        // Another thread can take the lock only if the failed load has released it.
        inThreads(1, [] { ProcessLock const isFree; });

        // The crash is reported once. After that the library counts as loaded, and what it
        // described before the crash can be made.
        EXPECT_NE(before.createInstance(context), nullptr);
        // The crash came before this record was read, so its creation fails, with the kept reason
        // added to the message.
        expectException(
            469, ("Component library for 'records:3' could not be loaded. " + reason).c_str(), [&] { behind.createInstance(context); });
    }
}

TEST_F(ComponentLibraryTest, SaysWhyItCanNotBeLoaded)
{
    ScratchDirectory const scratch;
    std::string const path = scratch / "later.so";
    // One object meets three states of the same path: no file, a file that is no library, and a
    // proper library. Each question tries to load until it succeeds.
    ComponentLibrary library(File(path.c_str()));
    EXPECT_EQ(library.componentInfo(0), nullptr);
    EXPECT_EQ(textOf(library.errorText()), "The component library '" + path + "' is not present.");

    scratch.write("later.so", "no library");
    EXPECT_EQ(library.componentInfo(0), nullptr);
    EXPECT_NE(textOf(library.errorText()).find("Unable to load library '" + path + "'"), std::string::npos);
    EXPECT_NE(textOf(library.errorText()).find("file too short"), std::string::npos); // in the words of the loader

    std::filesystem::copy_file(standIn("librecords_none.so").toString().value(), path, std::filesystem::copy_options::overwrite_existing);
    EXPECT_EQ(library.componentInfo(0), nullptr);
    // The result is null here too, as the library has no components; only the empty error text
    // tells this from a failed load.
    EXPECT_EQ(textOf(library.errorText()), "");

    // Made without a file, the object has no path to give, and asking for one throws.
    ComponentLibrary const linkedIn;
    EXPECT_EQ(linkedIn.file(), nullptr);
    expectException(18, "No library has been specified", [&] { linkedIn.getLibraryPath(); });
}

TEST_F(ComponentLibraryTest, IsNoComponentLibraryWithoutTheEntryPoint)
{
    File const file = standIn("libvq_da.so");
    ComponentLibrary library(file);
    // The file itself loads, so the text names the missing function and not an error of the
    // loader.
    EXPECT_EQ(library.componentInfo(0), nullptr);
    EXPECT_EQ(textOf(library.errorText()), "The library '" + textOf(file.toString()) + "' has no function UQGetComponentInfo.");
}

TEST_F(ComponentLibraryTest, IsThereAsLongAsWhatItThrows)
{
    try {
        // The temporary is destroyed while the exception is on its way out. The type and text of
        // the exception may lie in the library, which therefore has to stay mapped until the
        // handler has finished.
        ComponentLibrary(standIn("librecords_thrower.so")).componentInfo(0);
        FAIL();
    } catch (std::exception const& e) {
        EXPECT_STREQ(e.what(), "There are no records");
    }
}

TEST_F(ComponentLibraryTest, MayBeCompiledWithoutTypes)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "The sanitisers ask every object for its type";
#endif
    ComponentLibrary library(standIn("libuntyped.so"));
    Pipeline pipeline;
    // Adding, creating and running the component must all work without run-time type information
    // from its library.
    pipeline.sourceStage().addComponent(*library.componentInfo(0));
    EXPECT_EQ(pipeline.create(), 0u);
    EXPECT_EQ(pipeline.executeFirst(), ERR_END_OF_OUTPUT);
}

TEST_F(ComponentLibraryTest, IsLoadedWhenAComponentIsMade)
{
    File const file = standIn("librecords_many.so");
    TestContext context;
    ComponentLibrary library(file);
    ComponentInfo& known = describe(library, "records:7");
    ComponentInfo& gone = describe(library, "records:gone");
    // With descriptions at hand, componentInfo goes by those alone and does not load the library
    // to look for more.
    EXPECT_EQ(library.componentInfo(0), &known);
    EXPECT_EQ(library.componentInfo(2), nullptr);
    EXPECT_FALSE(isLoaded(file));

    Component* const component = known.createInstance(context);
    ASSERT_NE(component, nullptr);
    EXPECT_TRUE(isLoaded(file));
    known.deleteInstance(*component);
    std::vector<std::string> const calls = takeCalls();
    // Only the last two calls matter; the listing during the load was recorded before them.
    EXPECT_EQ(std::vector(calls.end() - 2, calls.end()), (std::vector<std::string>{"create records:7", "delete records:7"}));

    // Its own description stands; the others are added.
    EXPECT_EQ(textOf(known.identifier().name()), u"Known");
    EXPECT_EQ(known.interfaces()->get(0)->port(), UQCOMPONENTPORT_SOURCE);
    // The two known descriptions keep indexes 0 and 1. Of the 256 records, "records:7" is already
    // known and is not added again, so 255 follow at 2 to 256, and 257 is past the end.
    EXPECT_STREQ(library.componentInfo(2)->identifier().uid(), "records:0");
    EXPECT_EQ(library.componentInfo(256 + 1), nullptr);

    // The library loaded well but has no such uid, so no reason follows the message. Neither
    // attempt asks the library again.
    for (int i = 0; i < 2; ++i) {
        expectException(469, "Component library for 'records:gone' could not be loaded. ", [&] { gone.createInstance(context); });
    }
    EXPECT_TRUE(takeCalls().empty());
}

TEST_F(ComponentLibraryTest, TriesAgainForEveryComponent)
{
    ScratchDirectory const scratch;
    std::string const path = scratch / "later.so";
    TestContext context;
    ComponentLibrary library(File(path.c_str()));
    ComponentInfo& info = describe(library, "records:0");
    std::string const message
        = "Component library for 'records:0' could not be loaded. The component library '" + path + "' is not present.";
    // A failed load is not remembered: once the file is there, the same description can make its
    // component.
    expectException(469, message.c_str(), [&] { info.createInstance(context); });
    std::filesystem::copy_file(standIn("librecords_many.so").toString().value(), path);
    EXPECT_NE(info.createInstance(context), nullptr);

    ComponentLibrary linkedIn;
    expectException(469, "Component library for 'uid' could not be loaded. No library file is specified for this component.",
        [&] { describe(linkedIn, "uid").createInstance(context); });
}

TEST_F(ComponentLibraryTest, IsLoadedOnceByManyThreads)
{
    ComponentLibrary library(standIn("librecords_many.so"));
    ComponentInfo& info = describe(library, "records:0");
    inThreads(8, [&] {
        TestContext context;
        info.deleteInstance(*info.createInstance(context));
        // "records:0" was described beforehand at index 0 and is not added twice, so index 1 is
        // "records:1" for every thread.
        EXPECT_STREQ(library.componentInfo(1)->identifier().uid(), "records:1");
    });
    std::vector<std::string> const calls = takeCalls();
    // A second load would record the uid again. Creations are recorded with "create" in front, so
    // they do not match.
    EXPECT_EQ(std::count(calls.begin(), calls.end(), "records:0"), 1);
    EXPECT_EQ(std::count(calls.begin(), calls.end(), "records:255"), 1);
}
