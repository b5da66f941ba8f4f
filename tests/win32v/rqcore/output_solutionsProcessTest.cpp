#include "rq_core/win32v/rqcore/output_solutions.h"

#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/font_object_cache.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/unix_layer.h"
#include "standins/StandInHost.h"
#include "util/InThreads.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "win32v/rqcore/FailingAllocation.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

using Calls = std::vector<std::string>;

namespace {

// The return value 77 is one that the runtime doesn't produce itself in these tests, so a caller
// that gets it back knows that the call went through this function. The handle has to be destroyed
// here, because the tests expect it to be invalid afterwards.
int deleteObject(HVOUTPUT__*, void* object)
{
    StandInHost::report("delete");
    Win32VDestroyHandle(object);
    return 77;
}

/// What a back end says about an output solution. Its name is its type.
struct Info : OutputSolutionInfo {
    explicit Info(unsigned int itsType, unsigned int itsId = 0)
        : OutputSolutionInfo{}
    {
        // The name is the type in decimal, so Info(2, 7) is found by the name "2". The tests can
        // thus look up the same solution by name and by type.
        SPBytesToString(name, std::to_string(itsType).c_str());
        type = itsType;
        id = itsId;
        output.GDIDeleteObject = deleteObject;
    }
};

/// A host that keeps its back ends in a directory of its own.
class OutputSolutions : public testing::Test {
protected:
    // The members are built before this body runs, so the runtime is already started when the host
    // is registered and the pattern is set. The pattern names the scratch directory, which keeps
    // back ends lying beside the real library out of the search.
    OutputSolutions()
    {
        SYSSetGlobalData(10, &m_host);
        SPBytesToString(SNGetLibrarySpec(), (m_directory / "lib*.so").c_str());
    }
    // A first unit of zero brings back the default pattern for whatever runs next in the process.
    // The body runs before the members go, and these go in reverse order: the runtime ends while
    // the host and the directory that its libraries came from still exist.
    ~OutputSolutions() override { *SNGetLibrarySpec() = 0; }

    /// Puts a library beside the back ends.
    void add(std::string const& name, char const* file)
    {
        std::filesystem::copy_file(std::string(qel::technologyDirectory()) + file, m_directory / name);
    }
    // The scripted library is the same file each time. What it does is looked up by the name of
    // its copy, so the name is also the key in the host's table and two back ends need two names.
    void add(std::string const& name, BackEnd const& backEnd)
    {
        add(name, "libscripted.so");
        m_host.backEnds[name] = backEnd;
    }

    /// What was asked of the stand-ins since the last time.
    Calls takeCalls() { return std::exchange(m_host.calls, {}); }

    StandInHost m_host;
    ScratchDirectory m_directory;
    StartedRuntime m_runtime{THREADMODEL_PTHREADS};
    Info m_first{1, 7};
    Info m_second{2, 7};
    Info m_third{3};
};

// Adds up the used entries of the chunks that hold this type of handle. Slots of the pool without
// a chunk are null and are passed over.
unsigned int liveHandles(unsigned int type)
{
    unsigned int count = 0;
    for (HandleChunk const* const chunk : gWin32VCommonHandlePool->chunks)
        count += chunk && chunk->type == type ? chunk->used : 0;
    return count;
}

}

TEST_F(OutputSolutions, AreFoundByKind)
{
    // The null in the middle of the list must not end it: type 2 comes after it and is still
    // expected. The numbers 1 and 4 are the codes, the binary ones the bits that the kinds are
    // compared with.
    add("libos_a.so", {1, 0b0011, {&m_first, nullptr, &m_second}});
    add("libos_b.so", {4, 0b0110, {&m_third}});
    struct {
        unsigned int kind;
        unsigned int value;
        unsigned int type;
        // With type 0 the last fitting solution wins, so code 1 gives type 2 and not type 1. For
        // the bits, 0b0110 is wholly contained only in the second back end, while 0b1001 shares a
        // bit only with 0b0011. Asking for code 1 and type 3 finds nothing, because type 3 belongs
        // to the back end with code 4.
        unsigned int found; ///< its type; 0 is none
    } const cases[] = {
        {0, 1, 0, 0},
        {OUTPUTKIND_CODE, 1, 0, 2},
        {OUTPUTKIND_CODE, 1, 1, 1},
        {OUTPUTKIND_CODE, 1, 3, 0},
        {OUTPUTKIND_CODE, 4, 0, 3},
        {OUTPUTKIND_CODE, 5, 0, 0},
        {OUTPUTKIND_ALL_BITS, 0b0110, 0, 3},
        {OUTPUTKIND_ALL_BITS, 0b0111, 0, 0},
        {OUTPUTKIND_ANY_BIT, 0b1001, 0, 2},
        {OUTPUTKIND_ANY_BIT, 0b1000, 0, 0},
        {OUTPUTKIND_1_OR_4, 0, 0, 2},
        {OUTPUTKIND_1_OR_4, 0, 1, 1},
        {OUTPUTKIND_1_OR_4, 0, 9, 3}, // the second choice has any type
        {OUTPUTKIND_4_OR_1, 0, 0, 3},
        {OUTPUTKIND_4_OR_1, 0, 9, 2},
        {OUTPUTKIND_1, 0, 0, 2},
        {OUTPUTKIND_4, 0, 0, 3},
        {OUTPUTKIND_4, 0, 1, 0},
        {9, 1, 0, 0},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::Message() << "kind " << c.kind << ", value " << c.value << ", type " << c.type);
        HVOUTPUT__* const handle = Win32VLoadOSEx(c.kind, c.value, c.type);
        EXPECT_EQ(Win32VGetOutputSolutionType(handle), c.found);
        unsigned int const count = Win32VGetOutputSolutionCount();
        // Asking again must find what is loaded already: the same handle comes back and the count
        // doesn't grow.
        EXPECT_EQ(Win32VLoadOSEx(c.kind, c.value, c.type), handle);
        EXPECT_EQ(Win32VGetOutputSolutionCount(), count);
        // Without this a later case could be answered by a back end that an earlier case had
        // loaded.
        OutSolDeinit();
    }
}

TEST_F(OutputSolutions, ComeTogetherWhenAllAreLoaded)
{
    add("libos_a.so", {1, 0, {&m_first, &m_second}});
    add("libos_b.so", {4, 0, {&m_third}});
    HVOUTPUT__* const last = Win32VLoadOS(OUTPUTKIND_ALL, 0);
    EXPECT_NE(last, nullptr);
    EXPECT_EQ(Win32VLoadOS(OUTPUTKIND_ALL, 0), last);
    EXPECT_EQ(Win32VGetOutputSolutionCount(), 3u);
    // No function to choose a back end is given here, only the type 1. The answer is the solution
    // of that type, not the last one, and the count of 3 shows that nothing was loaded twice.
    EXPECT_EQ(Win32VGetOutputSolutionType(OutSolInitEx(nullptr, 0, 0, 1)), 1u);
    EXPECT_EQ(Win32VGetOutputSolutionCount(), 3u);
}

TEST_F(OutputSolutions, ComeAndGoInOrder)
{
    add("libos_a.so", {1, 0, {&m_first, &m_second}});
    // The second round must look just like the first, including the "count" call. A back end that
    // stayed loaded, or a helper that kept its state, would change the list of calls.
    for (int start = 0; start < 2; ++start) {
        HVOUTPUT__* const handle = Win32VLoadOS(OUTPUTKIND_1, 0);
        EXPECT_EQ(takeCalls(), (Calls{"count", "emul begin", "dumper begin", "emul begin", "dumper begin"}));
        void* const font = Win32VCreateHandle(handle, 1);
        unsigned char const description[292]{};
        // The font goes into the cache under its output solution and is never deleted by the test.
        // The single "delete" below therefore comes from the runtime, which has to empty the cache
        // while the back end's function can still be called.
        SYSFCAdd(handle, reinterpret_cast<GDIFONTINFOtag const*>(description), font);

        OutSolDeinit();
        EXPECT_EQ(takeCalls(), (Calls{"dumper end", "emul end", "delete", "dumper end", "emul end", "dumper end of all", "back end ends"}));
        for (unsigned int const type : {1u, 0u + HANDLE_OUTPUT, 0u + HANDLE_LIBRARY, 0u + HANDLE_VECTOR, 0u + HANDLE_SEARCH})
            EXPECT_EQ(liveHandles(type), 0u) << "type " << type;
        EXPECT_EQ(Win32VGetOutputSolutionCount(), 0u);
    }
}

TEST_F(OutputSolutions, LeaveNothingWhenTheyAreNotWanted)
{
    add("libos_a.so", {1, 0, {&m_first, &m_second}});
    // The back end has types 1 and 2 but not 3. It is asked for its list and closed again before
    // emulation or dumper begin for it, hence "count" alone.
    EXPECT_EQ(Win32VLoadOSEx(OUTPUTKIND_1, 0, 3), nullptr);
    EXPECT_EQ(takeCalls(), Calls{"count"});
    // Two library handles remain, for the emulation and the dumper. A third would be the back end
    // that nobody wanted.
    EXPECT_EQ(Win32VGetOutputSolutionCount(), 0u);
    // The helpers stay.
    EXPECT_EQ(liveHandles(HANDLE_LIBRARY), 2u);
}

TEST_F(OutputSolutions, AreFoundBesideBrokenLibraries)
{
    // Five candidates that fit the pattern but give no solution: a text file, a dangling link, a
    // library of another purpose, an empty list and a list with only a null. None may stop the
    // search or keep a library open.
    m_directory.write("libos_text.so", "This is no library.");
    std::filesystem::create_symlink("missing", m_directory / "libos_link.so");
    add("libos_other.so", "libzm_dumper.so");
    add("libos_empty.so", BackEnd{1, 0, {}});
    add("libos_null.so", BackEnd{1, 0, {nullptr}});
    EXPECT_EQ(Win32VLoadOS(OUTPUTKIND_ALL, 0), nullptr);
    EXPECT_EQ(Win32VLoadOS(OUTPUTKIND_1, 0), nullptr);
    EXPECT_EQ(liveHandles(HANDLE_LIBRARY), 2u);

    // A search without result must not be remembered as final, since the back end that arrives now
    // has to be found by the next load.
    add("libos_a.so", {1, 0, {&m_first}});
    HVOUTPUT__* const handle = Win32VLoadOS(OUTPUTKIND_ALL, 0);
    EXPECT_EQ(Win32VGetOutputSolutionType(handle), 1u);
    EXPECT_EQ(Win32VLoadOS(OUTPUTKIND_1, 0), handle);
}

TEST_F(OutputSolutions, LeaveNothingOpenAfterABailOut)
{
    // The fourth value is called while the back end is being loaded. Its bail-out is caught inside
    // the load, which then answers null.
    add("libos_a.so", {1, 0, {&m_first}, [] { Win32VBailOut(5); }});
    EXPECT_EQ(Win32VLoadOS(OUTPUTKIND_1, 0), nullptr);
    auto const bailOut = [](HVLIBRARY__*, unsigned int mode, unsigned int value) {
        Win32VBailOut(mode + value);
        return 1;
    };
    // A bail-out of the choosing function does reach the caller instead: 20 and 3 are handed
    // through to it, and 20 + 3 = 23 comes out. On that way the search, the library and the lock
    // still have to be given back, which the counts below check.
    EXPECT_EQ(qel::protectedCall([&] { OutSolInitEx(bailOut, 20, 3, 0); }), 23u);

    EXPECT_EQ(liveHandles(HANDLE_SEARCH), 0u);
    EXPECT_EQ(liveHandles(HANDLE_LIBRARY), 2u);
    EXPECT_EQ(SPCreateCriticalSection("Data.OutSol")->LockCount(), 0);
}

TEST_F(OutputSolutions, EndEvenWhenOneFails)
{
    // The fifth value is called at the end of a back end. Both bail out, so whichever comes first,
    // the other must still be ended and the libraries, helpers included, closed.
    add("libos_a.so", {1, 0, {&m_first}, [] {}, [] { Win32VBailOut(5); }});
    add("libos_b.so", {4, 0, {&m_second}, [] {}, [] { Win32VBailOut(5); }});
    Win32VLoadOS(OUTPUTKIND_1, 0);
    Win32VLoadOS(OUTPUTKIND_4, 0);
    EXPECT_EQ(qel::protectedCall(OutSolDeinit), 0u);
    EXPECT_EQ(std::count(m_host.calls.begin(), m_host.calls.end(), "back end ends"), 2);
    EXPECT_EQ(liveHandles(HANDLE_LIBRARY), 0u);
}

TEST_F(OutputSolutions, ComeAllOrNotAtAllWhenMemoryRunsOut)
{
    add("libos_a.so", {1, 0, {&m_first, &m_second, &m_third}});
    // Each round lets a later allocation fail. A counter that is still zero or more after the load
    // means that the load got by without reaching the failing one, so all earlier places have been
    // tried and the loop ends.
    for (int call = 0, left = -1; left < 0; ++call) {
        SCOPED_TRACE(call);
        Win32VLoadOS(OUTPUTKIND_4, 0); // The helpers are looked for only once.
        allocationsToFailure = call;
        Win32VLoadOSEx(OUTPUTKIND_1, 0, 3);
        left = std::exchange(allocationsToFailure, -1);
        // Whether the load before succeeded is left open. If it had kept only some of the
        // solutions, this one would find a wrong count or miss type 3.
        EXPECT_EQ(Win32VGetOutputSolutionType(Win32VLoadOSEx(OUTPUTKIND_1, 0, 3)), 3u);
        EXPECT_EQ(Win32VGetOutputSolutionCount(), 3u);
        OutSolDeinit();
    }
}

TEST_F(OutputSolutions, TellWhatTheyAre)
{
    // Name and description fill their arrays of 32 and 128 units with no terminator. Readers must
    // cut them to 31 and 127 units and end them themselves.
    std::u16string const name(32, 'n');
    std::copy_n(name.begin(), 32, m_first.name);
    std::fill_n(m_first.description, 128, static_cast<unsigned short>('d'));
    add("libos_a.so", {1, 0, {&m_first, &m_second, &m_third}});
    HVOUTPUT__* const third = Win32VLoadOS(OUTPUTKIND_1, 0);
    HVOUTPUT__* const first = Win32VGetOutputSolutionAt(0);
    HVOUTPUT__* const second = Win32VGetOutputSolutionAt(1);
    EXPECT_EQ(Win32VGetOutputSolutionAt(2), third);
    EXPECT_EQ(Win32VGetOutputSolutionAt(3), nullptr);

    unsigned short text[2][128];
    Win32VGetOutputSolutionNameAndDescription(first, text[0], text[1]);
    EXPECT_EQ(textOf(text[0]), name.substr(0, 31));
    EXPECT_EQ(textOf(text[1]), std::u16string(127, 'd'));
    Win32VGetOutputSolutionNameAndDescription(third, text[0], nullptr);
    EXPECT_EQ(textOf(text[0]), u"3");
    EXPECT_EQ(Win32VGetOutputSolutionByName(units(u"2")), second);
    EXPECT_EQ(Win32VGetOutputSolutionByName(units(u"")), nullptr);

    EXPECT_EQ(Win32VGetOutputSolutionID(first), 7u);
    // Siblings share an id. The first two have id 7 and find each other by type, while type 3 has
    // id 0 and is no sibling.
    EXPECT_EQ(Win32VGetOutputSolutionSibling(first, 1), first);
    EXPECT_EQ(Win32VGetOutputSolutionSibling(first, 2), second);
    EXPECT_EQ(Win32VGetOutputSolutionSibling(first, 3), nullptr);

    EXPECT_EQ(Win32VGetOutputSolutionType(nullptr), 0u);
    EXPECT_EQ(Win32VGetOutputSolutionID(nullptr), 0xFFFFFFFF);
    EXPECT_EQ(Win32VGetOutputSolutionSibling(nullptr, 0), nullptr);
    EXPECT_EQ(Win32VGetOutputVtable(nullptr), nullptr);
}

TEST_F(OutputSolutions, ServeTheirObjects)
{
    HVHASH__* const capabilities = SPHashCreate(SPKEY_LONG);
    m_first.capabilities = capabilities;
    add("libos_a.so", {1, 0, {&m_first}});
    HVOUTPUT__* const handle = Win32VLoadOS(OUTPUTKIND_1, 0);
    void* const dc = Win32VCreateHandle(handle, HANDLE_DC);
    // The object belongs to the device context and that to the output solution, so queries on the
    // object have to climb two steps. The stranger has no parent and so no solution to ask.
    void* const object = Win32VCreateHandle(dc, 1);
    void* const stranger = Win32VCreateHandle(nullptr, 1);

    EXPECT_EQ(Win32VSupportSetBOOL(capabilities, 1, 2), 1);
    EXPECT_EQ(Win32VSupportSetBOOL(capabilities, 2, 0), 1);
    EXPECT_EQ(Win32VSupportSetPVOID(capabilities, 0xFFFFFFFF, dc), 1);
    EXPECT_EQ(Win32VSupportSetPVOID(nullptr, 1, dc), 0);
    // A flag is stored as 0 or 1: the 2 set above comes back as 1. A pointer also counts as a set
    // flag, and a missing key as an unset one.
    EXPECT_EQ(Win32VSupportQueryPVOID(object, 1), qel::toHandle<void>(1));
    EXPECT_EQ(Win32VSupportQueryPVOID(object, 0xFFFFFFFF), dc);
    for (auto const& [key, flag] : std::map<unsigned int, int>{{1, 1}, {2, 0}, {3, 0}, {0xFFFFFFFF, 1}}) {
        EXPECT_EQ(Win32VSupportQueryBOOL(object, key), flag) << "key " << key;
        EXPECT_EQ(Win32VSupportQueryBOOL(stranger, key), 0);
    }
    SPHashAddReferenceByLong(Win32VSupportGetOS(dc)->info.helperData, 5, dc);
    EXPECT_EQ(Win32VSupportGetZMData(object, 5), dc);
    EXPECT_EQ(Win32VSupportGetZMData(object, 6), nullptr);
    EXPECT_EQ(Win32VSupportGetOSType(object), 1u);
    EXPECT_EQ(Win32VSupportGetOSType(stranger), 0u);

    EXPECT_EQ(Win32VDeleteObjectNOS(object), 77);
    EXPECT_EQ(Win32VIsValidHandle(object, 1), 0);
    // Without an output solution there is no function to call. The answer is 1 and the handle
    // stays valid.
    EXPECT_EQ(Win32VDeleteObjectNOS(stranger), 1);
    EXPECT_EQ(Win32VIsValidHandle(stranger, 1), 1);
    SPHashDestroy(capabilities);
}

TEST_F(OutputSolutions, AreLoadedOnceForAllThreads)
{
    // Three libraries with 40 solutions each give 120, so index 119 is the last. A thread that saw
    // a list half filled would miss it, and a second loading would raise the final count.
    for (char const* const name : {"libos_a.so", "libos_b.so", "libos_c.so"})
        add(name, {1, 0b1, std::vector<OutputSolutionInfo*>(40, &m_first)});
    inThreads(4, [] {
        for (int round = 0; round < 20; ++round) {
            Win32VLoadOS(OUTPUTKIND_ALL, 0);
            EXPECT_EQ(Win32VGetOutputSolutionType(Win32VGetOutputSolutionAt(119)), 1u);
            EXPECT_NE(Win32VGetOutputSolutionByName(units(u"1")), nullptr);
        }
    });
    EXPECT_EQ(Win32VGetOutputSolutionCount(), 120u);
}

TEST_F(OutputSolutions, AreLookedForBesideTheLibraryUnlessTheHostSaysMore)
{
    add("libos_a.so", {1, 0, {&m_first}});
    std::filesystem::current_path(m_directory.path());
    // The working directory holds libos_a.so, yet that name finds nothing, so a bare name isn't
    // searched for there. The empty pattern and the one with a missing directory both end up
    // beside the library, where two solutions lie and the last is called "Test 2".
    for (std::string const pattern : {"", "libos_a.so", "/missing/lib*.so"}) {
        SPBytesToString(SNGetLibrarySpec(), pattern.c_str());
        HVOUTPUT__* const handle = Win32VLoadOS(OUTPUTKIND_1, 0);
        EXPECT_EQ(Win32VGetOutputSolutionByName(units(u"Test 2")), handle) << pattern;
        EXPECT_EQ(Win32VGetOutputSolutionCount(), pattern == "libos_a.so" ? 0u : 2u);
        OutSolDeinit();
    }
    std::filesystem::current_path("/");
}

TEST(OutputSolutionsWithoutEmulation, AreNotLoaded)
{
    std::string const libraries = qel::technologyDirectory();
    // The parent makes a directory with links to the library and a back end but not to the
    // emulation, then runs this test again from there. In that child the file is missing, so it
    // goes on to the checks below.
    if (std::filesystem::exists(libraries + "libzm_emul.so")) {
        // Once more, with the library in another place.
        ScratchDirectory const directory;
        for (char const* const file : {"librq_core.so", "libos_test.so"})
            std::filesystem::create_symlink(libraries + file, directory / file);
        std::string const program = std::filesystem::read_symlink("/proc/self/exe");
        std::string const command = "LD_LIBRARY_PATH=" + directory.path() + " '" + program + "' --gtest_filter=*WithoutEmulation*";
        EXPECT_EQ(std::system(command.c_str()), 0);
        return;
    }
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    // Repeated because the helpers are looked for only once: later loads must remember that one is
    // missing.
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(Win32VLoadOS(OUTPUTKIND_ALL, 0), nullptr);
}
