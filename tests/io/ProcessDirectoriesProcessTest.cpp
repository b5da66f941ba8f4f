#include "rq_core/io/File.h"

#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

#include <cstdlib>
#include <filesystem>
#include <thread>
#include <vector>

using qel::File;
namespace fs = std::filesystem;

namespace {

fs::path libraryDirectory()
{
    Dl_info library;
    dladdr(reinterpret_cast<void*>(&FileEntryPoint), &library);
    return fs::canonical(library.dli_fname).parent_path();
}

}

// Must come first: initializeExecutableFile() can't be undone.
TEST(ProcessDirectories, ComeFromTheLibraryUntilTheProgramIsKnown)
{
    EXPECT_EQ(File::getTechnologyDirectory()->toString().value(), libraryDirectory());
    EXPECT_EQ(File::getExecutableDirectory()->toString().value(), libraryDirectory());
    expectException(15, "File::initializeExecutableFile must be called at program startup", [] { File::getExecutableFile(); });
    for (char const* const nothing : {static_cast<char const*>(nullptr), ""}) {
        expectException(
            15, "File::initializeExecutableFile: argVZero must be a nonempty string", [&] { File::initializeExecutableFile(nothing); });
    }
    File::staticDeinit();
}

TEST(ProcessDirectories, FollowTheProgramsFirstArgument)
{
    std::string const here = fs::current_path();
    struct {
        char const* argument;
        std::string file;
        std::string directory;
    } const cases[] = {
        {"bin/prog", here + "/bin/prog", here + "/bin"},
        {"prog", here + "/prog", here},
        {"/opt/rq/../prog", "/opt/prog", "/opt"},
    };
    for (auto const& c : cases) {
        File::initializeExecutableFile(c.argument);
        EXPECT_EQ(textOf(File::getExecutableFile()->toString()), c.file);
        EXPECT_EQ(textOf(File::getExecutableDirectory()->toString()), c.directory);
        File::initializeExecutableFile("/too/late");
        EXPECT_EQ(textOf(File::getExecutableFile()->toString()), c.file);
        File::staticDeinit();
    }
    File::initializeExecutableFile("/prog");
    expectException(147, "Unable to determine executable directory", [] { File::getExecutableDirectory(); });
    File::staticDeinit();
}

TEST(ProcessDirectories, TakeTemporaryFilesWhereTheEnvironmentSays)
{
    struct {
        char const* tmp;
        char const* tmpdir;
        std::string directory;
    } const cases[] = {
        {nullptr, nullptr, "/tmp"},
        {nullptr, "/var/tmp/", "/var/tmp"},
        {"/a", "/b", "/a"},
        {"", "/b", fs::current_path()},
    };
    auto const set = [](char const* name, char const* value) { value ? setenv(name, value, 1) : unsetenv(name); };
    for (auto const& c : cases) {
        set("TMP", c.tmp);
        set("TMPDIR", c.tmpdir);
        EXPECT_EQ(textOf(File::getTempDirectory()->toString()), c.directory);
        File::staticDeinit();
    }
}

TEST(ProcessDirectories, AreSharedByThreadsAndFreedAtTheEnd)
{
    CPPUtilInit();
    std::vector<File const*> files(8);
    std::vector<std::thread> threads;
    for (File const*& file : files) {
        threads.emplace_back([&] {
            for (int i = 0; i < 1000; ++i) {
                file = File::getTechnologyDirectory();
                if (!file->isDirectory() || file->hashCode() == 0)
                    file = nullptr;
            }
        });
    }
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(files, std::vector(8, File::getTechnologyDirectory()));
    CPPUtilDeinit(); // the leak check misses nothing
}
