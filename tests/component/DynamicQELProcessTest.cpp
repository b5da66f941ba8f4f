#include "rq_core/component/DynamicQEL.h"

#include "standins/callSum.h"
#include "util/ScratchDirectory.h"
#include "util/Throws.h"
#include "win32v/rqcore/Runtime.h"

#include <dlfcn.h>

#include <string_view>
#include <utility>

using namespace qel;

namespace {

/// Puts a small library of the system under another name, and returns one of its functions.
char const* placeLibrary(std::string const& path)
{
    Dl_info info;
    dladdr(dlsym(RTLD_DEFAULT, "getpid"), &info);
    std::filesystem::copy_file(std::filesystem::path(info.dli_fname).replace_filename("libBrokenLocale.so.1"), path);
    return "__ctype_get_mb_cur_max";
}

bool isLoaded(std::string const& path)
{
    void* const library = dlopen(path.c_str(), RTLD_LAZY | RTLD_NOLOAD);
    return library && dlclose(library) == 0;
}

template<typename... Parameters>
void expectMissing(DynamicQEL& siblings, unsigned int (DynamicQEL::*function)(Parameters...), std::string const& name)
{
    expectException(17, ("Unable to dynamically load " + name).c_str(), [&] { (siblings.*function)(Parameters()...); });
}

/// A value that is different for every argument and fills all its bytes.
template<typename Type>
Type sample(int argument)
{
    unsigned long long const bytes = 0x0101010101010101ull * static_cast<unsigned int>(0x81 + argument);
    Type value;
    std::memcpy(&value, &bytes, sizeof value);
    return value;
}

template<typename... Parameters>
void expectCall(DynamicQEL& siblings, unsigned int (DynamicQEL::*function)(Parameters...), char const* name)
{
    [&]<int... ARGUMENTS>(std::integer_sequence<int, ARGUMENTS...>) {
        EXPECT_EQ((siblings.*function)(sample<Parameters>(ARGUMENTS)...), callSum(name, sample<Parameters>(ARGUMENTS)...)) << name;
    }(std::make_integer_sequence<int, sizeof...(Parameters)>());
}

}

TEST(DynamicQEL, HandsEveryArgumentOn)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    DynamicQEL siblings;
#define FUNCTION(library, name, ...)                                                                                                       \
    if (#name == std::string_view("TACloseText"))                                                                                          \
        expectMissing(siblings, &DynamicQEL::name, #name);                                                                                 \
    else                                                                                                                                   \
        expectCall(siblings, &DynamicQEL::name, #name);
#include "rq_core/component/SiblingFunctions.inc"
}

TEST(DynamicQEL, SaysWhichFunctionIsMissing)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    ScratchDirectory const scratch;
    scratch.write("libvq_da.so", "no library");
    DynamicQEL siblings(File(scratch.path().c_str()));
    EXPECT_FALSE(siblings.loadDA() || siblings.loadEX() || siblings.loadFI() || siblings.loadAN() || siblings.loadTA());
    EXPECT_EQ(siblings.getDAFunction("DAInitEx"), nullptr);
    int functions = 0;
#define FUNCTION(library, name, ...)                                                                                                       \
    expectMissing(siblings, &DynamicQEL::name, #name);                                                                                     \
    ++functions;
#include "rq_core/component/SiblingFunctions.inc"
    EXPECT_EQ(functions, 37);
}

TEST(DynamicQEL, FindsALibraryThatComesLater)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    using Siblings = DynamicQEL;
    struct {
        char const* file;
        bool (Siblings::*load)();
        void* (Siblings::*getFunction)(char const*);
    } const libraries[] = {
        {"libvq_da.so", &Siblings::loadDA, &Siblings::getDAFunction},
        {"libvq_ex.so", &Siblings::loadEX, &Siblings::getEXFunction},
        {"libvq_fi.so", &Siblings::loadFI, &Siblings::getFIFunction},
        {"libvq_anno.so", &Siblings::loadAN, &Siblings::getANFunction},
        {"libvq_ta.so", &Siblings::loadTA, &Siblings::getTAFunction},
    };
    ScratchDirectory const scratch;
    {
        DynamicQEL siblings(File(scratch.path().c_str()));
        for (auto const& [file, load, getFunction] : libraries) {
            SCOPED_TRACE(file);
            EXPECT_FALSE((siblings.*load)());
            char const* const function = placeLibrary(scratch / file);
            EXPECT_NE((siblings.*getFunction)(function), nullptr);
            EXPECT_EQ((siblings.*getFunction)("missing"), nullptr);
            EXPECT_TRUE((siblings.*load)());
            EXPECT_TRUE(isLoaded(scratch / file));
        }
        expectMissing(siblings, &DynamicQEL::TACloseText, "TACloseText");
        EXPECT_TRUE(isLoaded(scratch / "libvq_ta.so"));
    }
    for (auto const& library : libraries)
        EXPECT_FALSE(isLoaded(scratch / library.file));
}

TEST(DynamicQEL, GoesOnInTheNextRunAfterInit)
{
    ScratchDirectory const scratch;
    char const* const function = placeLibrary(scratch / "libvq_fi.so");
    DynamicQEL siblings(File(scratch.path().c_str()));
    for (int run = 0; run < 2; ++run) {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        EXPECT_EQ(siblings.getFIFunction(function) != nullptr, run == 0);
        siblings.init();
        EXPECT_NE(siblings.getFIFunction(function), nullptr);
    }
}
