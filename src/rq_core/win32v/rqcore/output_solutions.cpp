#include "rq_core/win32v/rqcore/output_solutions.h"

#include "rq_core/util/Utf16Literal.h"
#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/SystemPath.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/font_object_cache.h"
#include "rq_core/win32v/rqcore/global_data.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/unix_layer.h"
#include "rq_core/win32v/rqcore/vectors.h"

#include <climits>
#include <iterator>
#include <utility>

using qel::SectionGuard;
using qel::utf16;

namespace {

constexpr std::size_t LONGEST_PATH = PATH_MAX + std::size(SNFindRecord{}.name);

/// A library that is told of every output solution.
struct Helper {
    char const* file;
    HVLIBRARY__* GlobalBlock::* library;
};
/// A new output solution is told to them in this order, and its end in the reverse order.
constexpr Helper HELPERS[] = {
    {"libzm_emul.so", &GlobalBlock::emulLibrary},
    {"libzm_dumper.so", &GlobalBlock::dumperLibrary},
    {"libzm_memchk.so", &GlobalBlock::memchkLibrary},
};
constexpr Helper const& DUMPER = HELPERS[1];

struct Wanted {
    OutputLibraryMatch match; ///< null takes any library
    unsigned int mode;
    unsigned int value;
    unsigned int type; ///< 0 is any

    bool fits(HVLIBRARY__* library) const { return !match || match(library, mode, value); }
    bool fits(OutputSolution const& solution) const { return type == 0 || solution.info.type == type; }
};

/// Goes through the files that may hold output solutions, and owns what is open meanwhile. Make it outside of the protected call that uses
/// it: a bail-out skips destructors.
class LibrarySearch {
public:
    LibrarySearch() = default;
    LibrarySearch(LibrarySearch const&) = delete;
    LibrarySearch& operator=(LibrarySearch const&) = delete;
    ~LibrarySearch()
    {
        closeLibrary();
        SNFindClose(m_files);
    }

    /// Loads the next file that is a library. Returns false when there is none.
    bool next()
    {
        closeLibrary();
        while (!library && findFile())
            library = SNLoadLibrary(m_path);
        return library;
    }

    HVLIBRARY__* library = nullptr;
    HVVECTOR__* solutions = nullptr; ///< what the library offers

private:
    void closeLibrary()
    {
        SPVectorDestroy(std::exchange(solutions, nullptr));
        SNFreeLibrary(std::exchange(library, nullptr));
    }

    bool findFile()
    {
        if (m_files ? !SNFindNextFile(m_files, &m_file) : !findFirstFile())
            return false;
        SPStringCopy(m_name, m_file.name);
        return true;
    }

    bool findFirstFile()
    {
        SPStringCopy(m_path, SNGetLibrarySpec());
        m_name = qel::fileNameIn(m_path);
        SPSubstringReplace(m_name, utf16<"*">, utf16<"os*">);
        // A pattern without a directory means the one of this library, never the current directory: others may be able to write there, and
        // their code would run.
        if (m_name != m_path)
            m_files = SNFindFirstFile(m_path, &m_file);
        if (m_files)
            return true;
        m_files = SNFindFirstFileInLibPath(m_path, &m_file, nullptr, nullptr);
        SPBytesToString(m_path, qel::technologyDirectory());
        m_name = m_path + SPStringLength(m_path);
        return m_files;
    }

    unsigned short m_path[LONGEST_PATH];
    unsigned short* m_name = nullptr; ///< its part behind the directory
    HVSEARCH__* m_files = nullptr;
    SNFindRecord m_file{};
};

template<typename Function>
Function* entryPoint(HVLIBRARY__* library, char const* name)
{
    return reinterpret_cast<Function*>(SNGetProcAddress(library, name));
}

int matchesKind(HVLIBRARY__* library, unsigned int mode, unsigned int value)
{
    auto* const ask = entryPoint<decltype(GNProc)>(library, "GNProc");
    if (!ask)
        return 0;
    switch (mode) {
    case OUTPUTKIND_CODE:
        return ask(nullptr, 1, nullptr, nullptr, nullptr) == value;
    case OUTPUTKIND_ALL_BITS:
        return (ask(nullptr, 2, nullptr, nullptr, nullptr) & value) == value;
    case OUTPUTKIND_ANY_BIT:
        return (ask(nullptr, 2, nullptr, nullptr, nullptr) & value) != 0;
    default:
        return 0;
    }
}

/// For an unknown `kind` the result has mode 0: nothing is wanted.
Wanted wantedFor(unsigned int kind, unsigned int value, unsigned int type)
{
    switch (kind) {
    case OUTPUTKIND_ALL:
        return {nullptr, kind, 0, 0};
    case OUTPUTKIND_CODE:
    case OUTPUTKIND_ALL_BITS:
    case OUTPUTKIND_ANY_BIT:
        return {matchesKind, kind, value, type};
    case OUTPUTKIND_1_OR_4:
    case OUTPUTKIND_1:
        return {matchesKind, OUTPUTKIND_CODE, 1, type};
    case OUTPUTKIND_4_OR_1:
    case OUTPUTKIND_4:
        return {matchesKind, OUTPUTKIND_CODE, 4, type};
    default:
        return {};
    }
}

/// Returns false when "libzm_emul.so" is missing, without which there are no output solutions. The files are looked for only once.
bool loadHelpers()
{
    if (gGlobalBlock.helperUseCount++ == 0) {
        for (Helper const& helper : HELPERS) {
            unsigned short path[LONGEST_PATH];
            SPBytesToString(path, qel::technologyDirectory());
            SPBytesToString(path + SPStringLength(path), helper.file);
            gGlobalBlock.*helper.library = SNLoadLibrary(path);
        }
    }
    return gGlobalBlock.emulLibrary;
}

void tell(Helper const& helper, char const* event, OutputSolution* solution)
{
    HVLIBRARY__* const library = gGlobalBlock.*helper.library;
    // Asked with a null library, the loader would search the whole process.
    if (auto* const function = library ? entryPoint<decltype(ZMInit)>(library, event) : nullptr)
        function(solution);
}

OutputSolution* solutionAt(unsigned int index)
{
    return static_cast<OutputSolution*>(SPVectorElementAt(gGlobalBlock.outputSolutions, static_cast<int>(index)));
}

/// The last one that `fits`, or null.
template<typename Fits>
OutputSolution* findSolution(Fits fits)
{
    for (unsigned int i = SPVectorSize(gGlobalBlock.outputSolutions); i-- > 0;) {
        OutputSolution* const solution = solutionAt(i);
        if (fits(*solution))
            return solution;
    }
    return nullptr;
}

/// Null when there was no handle left as the solution was added.
HVOUTPUT__* handleOf(OutputSolution* solution)
{
    if (solution && !solution->handle) {
        solution->handle = static_cast<HVOUTPUT__*>(Win32VCreateHandle(nullptr, HANDLE_OUTPUT));
        Win32VSetHandleUserData(solution->handle, 0, solution);
    }
    return solution ? solution->handle : nullptr;
}

OutputSolution* solutionOf(HVOUTPUT__* handle)
{
    return static_cast<OutputSolution*>(qel::recordOf(handle, HANDLE_OUTPUT));
}

/// The handle that this library got when it was loaded before. The loader gives the same address each time.
HVLIBRARY__* loadedBefore(HVLIBRARY__* library)
{
    auto const loaderHandle = [](HVLIBRARY__* handle) { return Win32VGetHandleUserData(handle, 0); };
    OutputSolution const* const solution
        = findSolution([&](OutputSolution const& other) { return loaderHandle(other.library) == loaderHandle(library); });
    return solution ? solution->library : nullptr;
}

/// Returns whether the library offers something that is wanted, and there is memory for all that it offers.
bool readSolutions(LibrarySearch& search, Wanted const& wanted)
{
    auto* const count = entryPoint<decltype(GNGetOutputSolutionCount)>(search.library, "GNGetOutputSolutionCount");
    auto* const infoAt = entryPoint<decltype(GNGetOutputSolutionInfoAt)>(search.library, "GNGetOutputSolutionInfoAt");
    if (!count || !infoAt)
        return false;
    search.solutions = SPVectorCreate();
    bool isWanted = false;
    for (unsigned int i = 0, end = count(); i < end; ++i) {
        OutputSolutionInfo const* const info = infoAt(i);
        if (!info)
            continue;
        OutputSolution solution{nullptr, search.library, *info, {}};
        *std::rbegin(solution.info.name) = 0;
        *std::rbegin(solution.info.description) = 0;
        if (!SPVectorAddElement(search.solutions, &solution, sizeof solution))
            return false;
        isWanted = isWanted || wanted.fits(solution);
    }
    return isWanted;
}

/// Adds all of them or, without memory, none.
bool addSolutions(HVVECTOR__* solutions)
{
    if (!gGlobalBlock.outputSolutions)
        gGlobalBlock.outputSolutions = SPVectorCreate();
    unsigned int const oldCount = SPVectorSize(gGlobalBlock.outputSolutions);
    for (int i = 0; void const* const offered = SPVectorElementAt(solutions, i); ++i) {
        if (!SPVectorAddElement(gGlobalBlock.outputSolutions, offered, sizeof(OutputSolution))) {
            SPVectorSetSize(gGlobalBlock.outputSolutions, oldCount);
            return false;
        }
    }
    return true;
}

/// Gives handles to the solutions from this index on, and tells the helpers of them. Returns the last wanted one.
HVOUTPUT__* startSolutions(unsigned int first, Wanted const& wanted)
{
    HVOUTPUT__* found = nullptr;
    for (unsigned int i = first; OutputSolution* const solution = solutionAt(i); ++i) {
        solution->info.helperData = SPHashCreate(SPKEY_LONG);
        HVOUTPUT__* const handle = handleOf(solution);
        for (Helper const& helper : HELPERS)
            tell(helper, "ZMInit", solution);
        if (wanted.fits(*solution))
            found = handle;
    }
    return found;
}

/// Null when the library is no use.
HVOUTPUT__* takeLibrary(LibrarySearch& search, Wanted const& wanted)
{
    if (HVLIBRARY__* const known = loadedBefore(search.library)) {
        if (!wanted.fits(known))
            return nullptr;
        return handleOf(findSolution([&](OutputSolution const& other) { return other.library == known && wanted.fits(other); }));
    }
    unsigned int const first = SPVectorSize(gGlobalBlock.outputSolutions);
    if (!wanted.fits(search.library) || !readSolutions(search, wanted) || !addSolutions(search.solutions))
        return nullptr;
    HVLIBRARY__* const library = std::exchange(search.library, nullptr);
    if (wanted.match) {
        if (!gGlobalBlock.outputLibraries)
            gGlobalBlock.outputLibraries = SPVectorCreate();
        SPVectorAddReference(gGlobalBlock.outputLibraries, library);
    }
    return startSolutions(first, wanted);
}

HVOUTPUT__* loadSolutions(LibrarySearch& search, Wanted const& wanted)
{
    if (!loadHelpers())
        return nullptr;
    HVOUTPUT__* found = nullptr;
    while (!(found && wanted.match) && search.next()) {
        if (HVOUTPUT__* const handle = takeLibrary(search, wanted))
            found = handle;
    }
    return found;
}

/// Runs `body` while no other thread changes the output solutions. Returns the code of a bail-out.
template<typename Body>
unsigned int changeSolutions(Body&& body)
{
    LibrarySearch search;
    return qel::lockedCall(gGlobalBlock.outputLock, [&] { body(search); });
}

template<typename Part>
Part* partOf(void* handle, Part OutputSolutionInfo::* part)
{
    OutputSolution* const solution = Win32VSupportGetOS(handle);
    return solution ? &(solution->info.*part) : nullptr;
}

void* valueUnder(HVHASH__* table, unsigned int key)
{
    void* value = nullptr;
    SPHashGetByLong(table, static_cast<int>(key), &value);
    return value;
}

// Each library ends in a protected call of its own, so that all of them end, even when one fails.

void endSolution(OutputSolution* solution)
{
    qel::protectedCall([=] {
        SYSFCDelete(solution->handle);
        for (auto helper = std::rbegin(HELPERS); helper != std::rend(HELPERS); ++helper)
            tell(*helper, "ZMDeInit", solution);
    });
    SPHashDestroy(solution->info.helperData);
    Win32VDestroyHandle(solution->handle);
}

void endLibrary(HVLIBRARY__* library)
{
    qel::protectedCall([=] {
        if (auto* const end = entryPoint<decltype(GNDeInit)>(library, "GNDeInit"))
            end();
    });
    SNFreeLibrary(library);
}

}

HVOUTPUT__* Win32VLoadOSEx(unsigned int kind, unsigned int value, unsigned int type)
{
    Wanted const wanted = wantedFor(kind, value, type);
    if (!wanted.mode)
        return nullptr;
    HVOUTPUT__* handle = nullptr;
    unsigned int const code = changeSolutions([&](LibrarySearch& search) {
        if (wanted.match)
            handle = handleOf(findSolution([&](OutputSolution const& other) { return wanted.fits(other) && wanted.fits(other.library); }));
        if (!handle)
            handle = loadSolutions(search, wanted);
    });
    if (handle || code)
        return handle;
    switch (kind) {
    case OUTPUTKIND_1_OR_4:
        return Win32VLoadOS(OUTPUTKIND_4, 0);
    case OUTPUTKIND_4_OR_1:
        return Win32VLoadOS(OUTPUTKIND_1, 0);
    default:
        return nullptr;
    }
}

HVOUTPUT__* Win32VLoadOS(unsigned int kind, unsigned int value)
{
    return Win32VLoadOSEx(kind, value, 0);
}

HVOUTPUT__* OutSolInitEx(OutputLibraryMatch match, unsigned int mode, unsigned int value, unsigned int type)
{
    HVOUTPUT__* handle = nullptr;
    unsigned int const code = changeSolutions([&](LibrarySearch& search) { handle = loadSolutions(search, {match, mode, value, type}); });
    if (code)
        Win32VBailOut(code);
    return handle;
}

void OutSolDeinit()
{
    for (unsigned int i = 0; OutputSolution* const solution = solutionAt(i); ++i)
        endSolution(solution);
    qel::protectedCall([] { tell(DUMPER, "ZMDeInit", nullptr); });
    SPVectorDestroy(std::exchange(gGlobalBlock.outputSolutions, nullptr));

    for (int i = 0; void* const library = SPVectorElementAt(gGlobalBlock.outputLibraries, i); ++i)
        endLibrary(static_cast<HVLIBRARY__*>(library));
    SPVectorDestroy(std::exchange(gGlobalBlock.outputLibraries, nullptr));

    for (auto helper = std::rbegin(HELPERS); helper != std::rend(HELPERS); ++helper)
        SNFreeLibrary(std::exchange(gGlobalBlock.*helper->library, nullptr));
    gGlobalBlock.helperUseCount = 0;
}

unsigned int Win32VGetOutputSolutionCount()
{
    SectionGuard const lock(gGlobalBlock.outputLock);
    return SPVectorSize(gGlobalBlock.outputSolutions);
}

HVOUTPUT__* Win32VGetOutputSolutionAt(unsigned short index)
{
    SectionGuard const lock(gGlobalBlock.outputLock);
    OutputSolution const* const solution = solutionAt(index);
    return solution ? solution->handle : nullptr;
}

HVOUTPUT__* Win32VGetOutputSolutionByName(unsigned short const* name)
{
    HVOUTPUT__* handle = nullptr;
    qel::lockedCall(gGlobalBlock.outputLock,
        [&] { handle = handleOf(findSolution([=](OutputSolution const& other) { return SPStringCompare(other.info.name, name) == 0; })); });
    return handle;
}

HVOUTPUT__* Win32VGetOutputSolutionSibling(HVOUTPUT__* handle, unsigned int type)
{
    OutputSolution const* const solution = solutionOf(handle);
    if (!solution || solution->info.type == type)
        return solution ? handle : nullptr;
    SectionGuard const lock(gGlobalBlock.outputLock);
    for (unsigned int i = 0; OutputSolution const* const other = solutionAt(i); ++i) {
        if (other->info.id == solution->info.id && other->info.type == type)
            return other->handle;
    }
    return nullptr;
}

void Win32VGetOutputSolutionNameAndDescription(HVOUTPUT__* handle, unsigned short* name, unsigned short* description)
{
    OutputSolution const* const solution = solutionOf(handle);
    if (solution && name)
        SPStringCopy(name, solution->info.name);
    if (solution && description)
        SPStringCopy(description, solution->info.description);
}

unsigned int Win32VGetOutputSolutionType(HVOUTPUT__* handle)
{
    OutputSolution const* const solution = solutionOf(handle);
    return solution ? solution->info.type : 0;
}

unsigned int Win32VGetOutputSolutionID(HVOUTPUT__* handle)
{
    OutputSolution const* const solution = solutionOf(handle);
    return solution ? solution->info.id : 0xFFFFFFFF;
}

OutputVtable* Win32VGetOutputVtable(HVOUTPUT__* handle)
{
    OutputSolution* const solution = solutionOf(handle);
    return solution ? &solution->info.output : nullptr;
}

OutputSolution* Win32VSupportGetOS(void* handle)
{
    return static_cast<OutputSolution*>(Win32VGetHandleUserData(Win32VGetHandleParentByType(handle, HANDLE_OUTPUT), 0));
}

unsigned int Win32VSupportGetOSType(void* handle)
{
    OutputSolution const* const solution = Win32VSupportGetOS(handle);
    return solution ? solution->info.type : 0;
}

WindowVtable* Win32VGetWindowVtable(void* handle)
{
    return partOf(handle, &OutputSolutionInfo::window);
}

DCVtable* Win32VGetDCVtable(void* handle)
{
    return partOf(handle, &OutputSolutionInfo::dc);
}

FontBankVtable* Win32VGetFontBankVtable(void* handle)
{
    return partOf(handle, &OutputSolutionInfo::fontBank);
}

PaletteVtable* Win32VGetPaletteVtable(void* handle)
{
    return partOf(handle, &OutputSolutionInfo::palette);
}

RegionVtable* Win32VGetRegionVtable(void* handle)
{
    return partOf(handle, &OutputSolutionInfo::region);
}

PrinterVtable* Win32VGetPrinterVtable(void* handle)
{
    return partOf(handle, &OutputSolutionInfo::printer);
}

int Win32VDeleteObjectNOS(void* object)
{
    OutputSolution const* const solution = Win32VSupportGetOS(object);
    return solution ? solution->info.output.GDIDeleteObject(solution->handle, object) : 1;
}

HVHASH__* Win32VSupportGetHash(void* handle)
{
    OutputSolution const* const solution = Win32VSupportGetOS(handle);
    return solution ? solution->info.capabilities : nullptr;
}

int Win32VSupportQueryBOOL(void* handle, unsigned int key)
{
    return Win32VSupportQueryPVOID(handle, key) != nullptr;
}

void* Win32VSupportQueryPVOID(void* handle, unsigned int key)
{
    return valueUnder(Win32VSupportGetHash(handle), key);
}

void* Win32VSupportGetZMData(void* handle, unsigned int key)
{
    OutputSolution const* const solution = Win32VSupportGetOS(handle);
    return solution ? valueUnder(solution->info.helperData, key) : nullptr;
}

int Win32VSupportSetBOOL(HVHASH__* capabilities, unsigned int key, unsigned short flag)
{
    return Win32VSupportSetPVOID(capabilities, key, qel::toHandle<void>(flag != 0));
}

int Win32VSupportSetPVOID(HVHASH__* capabilities, unsigned int key, void* value)
{
    return SPHashAddReferenceByLong(capabilities, static_cast<int>(key), value) == 0;
}
