/*
 * Checks the parts of the system layer that touch the whole process: the working directory, the
 * environment and the resource limits. A replaced dladdr and child processes bring about the ways
 * in which the library has to find its own directory.
 */
#include "rq_core/win32v/rqcore/unix_layer.h"

#include "util/ScratchDirectory.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <dlfcn.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>

namespace {

namespace fs = std::filesystem;

}

/// Stands in for the loader's function, also while the library is loaded.
extern "C" int dladdr(void const* address, Dl_info* info) noexcept
{
    // RTLD_NEXT skips this definition and finds the loader's own. The variable is set only for
    // child processes that must manage without it.
    static auto const original = reinterpret_cast<int (*)(void const*, Dl_info*)>(dlsym(RTLD_NEXT, "dladdr"));
    return std::getenv("DLADDR_FAILS") ? 0 : original(address, info);
}

TEST(CurrentDirectory, ChangesForTheWholeProcess)
{
    ScratchDirectory const scratch;
    EXPECT_EQ(SNSetCurrentDirectory(qel::WString(scratch.path().c_str()).value()), 1);
    EXPECT_EQ(SNSetCurrentDirectory(units(u"missing")), 0);

    unsigned short directory[100];
    auto const length = static_cast<unsigned int>(scratch.path().size());
    EXPECT_EQ(SNGetCurrentDirectory(length + 1, directory), length);
    EXPECT_EQ(textOf(qel::WString(directory).toString()), scratch.path());
    // One unit is missing for the terminator, so the answer is 0 and the buffer is emptied.
    EXPECT_EQ(SNGetCurrentDirectory(length, directory), 0u);
    EXPECT_EQ(directory[0], 0);

    scratch.write("here");
    SNFindRecord found{};
    SNFindClose(SNFindFirstFile(units(u"H?re"), &found));
    EXPECT_EQ(textOf(qel::WString(found.name).toString()), "here");
    SNSetCurrentDirectory(units(u"/"));
}

TEST(TechnologyDirectory, StaysWhenTheCurrentDirectoryChanges)
{
    fs::path const library = fs::path(qel::technologyDirectory()).parent_path();
    // Only the children have this variable. They change the directory first, so a path kept in
    // relative form would now lead nowhere.
    if (std::getenv("LD_LIBRARY_PATH")) {
        SNSetCurrentDirectory(units(u"/"));
        EXPECT_TRUE(library.is_absolute());
        EXPECT_TRUE(fs::exists(library / "librq_core.so"));
        return;
    }
    std::string const program = fs::read_symlink("/proc/self/exe");
    std::string const folder = library.filename();
    // The first path is relative, the second has a missing and an empty entry before the right
    // one, and the third starts with an entry of 5000 characters.
    std::string const settings[] = {
        "LD_LIBRARY_PATH=" + folder,
        "DLADDR_FAILS=1 LD_LIBRARY_PATH=missing::" + folder,
        "DLADDR_FAILS=1 LD_LIBRARY_PATH=" + std::string(5000, 'x') + ":'" + library.string() + "'",
    };
    for (std::string const& setting : settings) {
        std::string const command = "cd '" + library.parent_path().string() + "' && " + setting + " '" + program + "'";
        EXPECT_EQ(std::system((command + " --gtest_filter=TechnologyDirectory.*").c_str()), 0) << setting;
    }
}

TEST(SNCopyFile, LeavesNothingWhenTheDiskIsFull)
{
    ScratchDirectory const scratch;
    std::string const source = scratch.write("source", std::string(100000, 'x'));
    // Going over the size limit normally kills the process. With the signal ignored the write
    // fails instead, after 70000 of the 100000 bytes.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    rlimit const low = {70000, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &low);
    EXPECT_EQ(SNCopyFile(qel::WString(source.c_str()).value(), qel::WString((scratch / "copy").c_str()).value()), 0);
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_FALSE(fs::exists(scratch / "copy"));
}
