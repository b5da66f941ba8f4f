/*
 * Checks copying, moving, describing and searching files, temporary names and the library's own
 * directory. Most tests build a small scene in a scratch directory, call one function with wide
 * text and compare the outcome with the standard library or the system. The helpers at the top
 * translate between narrow and wide text, and find() collects a whole search into a set.
 */
#include "rq_core/win32v/rqcore/unix_layer.h"

#include "util/ScratchDirectory.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <fnmatch.h>
#include <sys/stat.h>
#include <unistd.h>

#include <ctime>
#include <random>
#include <set>
#include <thread>

namespace {

namespace fs = std::filesystem;

qel::WString wide(std::string const& text)
{
    return text.c_str();
}

std::string narrow(unsigned short const* text)
{
    return textOf(qel::WString(text).toString());
}

int copy(std::string const& from, std::string const& to)
{
    return SNCopyFile(wide(from).value(), wide(to).value());
}

// A name that turns up twice fails the check on insert. After the close the search must refuse to
// go on, which is tried on each successful search. With exactCase at 0 upper and lower case are
// the same.
std::set<std::string> find(std::string const& pattern, unsigned short exactCase = 0)
{
    std::set<std::string> names;
    SNFindRecord found{};
    found.exactCase = exactCase;
    HVSEARCH__* const search = SNFindFirstFile(wide(pattern).value(), &found);
    if (!search)
        return names;
    do
        EXPECT_TRUE(names.insert(narrow(found.name)).second);
    while (SNFindNextFile(search, &found));
    EXPECT_EQ(SNFindClose(search), 0);
    EXPECT_EQ(SNFindNextFile(search, &found), 0);
    return names;
}

}

TEST(UnixLayer, CopiesFiles)
{
    ScratchDirectory const scratch;
    std::string const text(200000, 'x');
    std::string const source = scratch.write("source", text);
    // The old target is longer than the source, so it must be cut; otherwise "more" would stay at
    // the end.
    std::string const old = scratch.write("old", text + "more");
    EXPECT_EQ(copy(source, old), 1);
    EXPECT_EQ(readFile(old), text);

    EXPECT_EQ(copy(source, scratch / "missing/new"), 0);
    EXPECT_EQ(copy(scratch / "missing", old), 0);
    // A directory can't be copied as a file. Such a failure has to show before the target is
    // opened for writing, as the old text must survive.
    EXPECT_EQ(copy(scratch.path(), old), 0);
    EXPECT_EQ(readFile(old), text);
}

TEST(UnixLayer, LeavesAFileThatIsCopiedOntoItself)
{
    ScratchDirectory const scratch;
    std::string const source = scratch.write("source", "text");
    fs::create_hard_link(source, scratch / "hard");
    fs::create_symlink(source, scratch / "soft");
    // All three names lead to one file. Emptying the target before reading would destroy the
    // source, so the copy must notice this and report success without a change.
    for (char const* name : {"source", "hard", "soft"}) {
        EXPECT_EQ(copy(source, scratch / name), 1);
        EXPECT_EQ(readFile(source), "text");
    }
}

TEST(UnixLayer, GivesCopiesTheRightsOfTheirSource)
{
    struct {
        unsigned int source;
        unsigned int copy;
    } const cases[] = {{0600, 0600}, {0755, 0755}, {0400, 0600}, {04555, 0755}};
    mode_t const mask = umask(022);
    for (auto const& c : cases) {
        ScratchDirectory const scratch;
        std::string const source = scratch.write("source", "text");
        fs::permissions(source, fs::perms{c.source});
        EXPECT_EQ(copy(source, scratch / "copy"), 1);
        EXPECT_EQ(fs::status(scratch / "copy").permissions(), fs::perms{c.copy});
    }
    umask(mask);
}

TEST(UnixLayer, NeverDeletesADevice)
{
    ScratchDirectory const scratch;
    // Writing to /dev/full fails as on a full disk. Cleaning up after a failed copy must not
    // remove a target that isn't a regular file.
    fs::create_symlink("/dev/full", scratch / "full");
    EXPECT_EQ(copy(scratch.write("source", "text"), scratch / "full"), 0);
    EXPECT_TRUE(fs::is_symlink(scratch / "full"));
}

TEST(UnixLayer, ClosesFilesWhenAThreadIsStoppedInACopy)
{
    auto const openFiles = [] { return std::distance(fs::directory_iterator("/proc/self/fd"), {}); };
    ScratchDirectory const scratch;
    std::string const pipe = scratch / "pipe";
    mkfifo(pipe.c_str(), 0600);
    // Opened for both directions so that the open doesn't wait for a partner. As long as this end
    // is open, the copy sees no end of file and blocks after the four bytes.
    int const writer = open(pipe.c_str(), O_RDWR);
    ASSERT_EQ(write(writer, "text", 4), 4);
    auto const before = openFiles();
    std::thread copying([&] { copy(pipe, scratch / "copy"); });
    // Once the text has arrived, both files of the copy are known to be open, so the cancellation
    // really meets it in the middle.
    while (readFile(scratch / "copy") != "text")
        std::this_thread::yield();
    pthread_cancel(copying.native_handle()); // It waits for more text.
    copying.join();
    EXPECT_EQ(openFiles(), before);
    close(writer);
}

TEST(UnixLayer, CopiesFilesInAThreadWithLittleStack)
{
    ScratchDirectory const scratch;
    std::string files[] = {scratch.write("source", "text"), scratch / "copy"};
    auto const copyFirst = [](void* names) -> void* {
        auto const* const paths = static_cast<std::string const*>(names);
        qel::copyFile(paths[0].c_str(), paths[1].c_str(), true);
        return nullptr;
    };
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    // These are 65536 bytes, so a large copy buffer on the stack would overflow it.
    pthread_attr_setstacksize(&attributes, 0x10000);
    pthread_t thread;
    ASSERT_EQ(pthread_create(&thread, &attributes, copyFirst, files), 0);
    pthread_join(thread, nullptr);
    pthread_attr_destroy(&attributes);
    EXPECT_EQ(readFile(files[1]), "text");
}

TEST(UnixLayer, TriesShortUpperCaseNamesInLowerCase)
{
    struct {
        char const* name;
        char const* file;
        int isCopied;
    } const cases[] = {
        {"REPORT_1.TXT", "report_1.txt", 1},
        {"README", "readme", 1},
        {"Report.TXT", "report.txt", 0},
        {"REPORT_12.TXT", "report_12.txt", 0},
        {"PAGE.HTML", "page.html", 0},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        ScratchDirectory const scratch;
        scratch.write(c.file, "text");
        EXPECT_EQ(copy(scratch / c.name, scratch / "copy"), c.isCopied);
        EXPECT_EQ(readFile(scratch / "copy"), c.isCopied ? "text" : "");
    }
}

TEST(UnixLayer, MovesAndDeletesFiles)
{
    ScratchDirectory const scratch;
    std::string const source = scratch.write("source", "text");
    std::string const target = scratch / "target";
    EXPECT_EQ(SNMoveFile(wide(source).value(), wide(target).value()), 1);
    // The source is gone after the first move, and the failed second one must leave the target
    // alone.
    EXPECT_EQ(SNMoveFile(wide(source).value(), wide(target).value()), 0);
    EXPECT_EQ(readFile(target), "text");
    EXPECT_EQ(SNDeleteFile(wide(target).value()), 1);
    EXPECT_EQ(SNDeleteFile(wide(target).value()), 0);
    EXPECT_EQ(SNDeleteFile(nullptr), 0);
}

TEST(UnixLayer, TellsAboutFiles)
{
    ScratchDirectory const scratch;
    std::string const file = scratch.write("file", "text");
    // The first time is the access, the second the modification. The modification lies 999999999
    // ns after its second, yet 0 milliseconds are expected, so fractions are dropped and not
    // rounded. Setting the times also changes the status time to now, which is why that compares
    // as later.
    timespec const times[] = {{1000000000, 0}, {1700000000, 999999999}};
    ASSERT_EQ(utimensat(AT_FDCWD, file.c_str(), times, 0), 0);

    SNFileInfo info;
    ASSERT_EQ(SNGetFileInfo(wide(file).value(), &info), 1);
    EXPECT_EQ(info.attributes, 0u);
    EXPECT_EQ(info.size, 4u);
    std::tm const modified = *std::localtime(&times[1].tv_sec);
    EXPECT_EQ(info.modified.year, modified.tm_year + 1900);
    EXPECT_EQ(info.modified.hour, modified.tm_hour);
    EXPECT_EQ(info.modified.second, modified.tm_sec);
    EXPECT_EQ(info.modified.milliseconds, 0);
    EXPECT_EQ(info.accessed.year, 2001);
    EXPECT_EQ(SNCompareTimes(&info.statusChanged, &info.modified), 1);

    chmod(file.c_str(), 0444);
    SNGetFileInfo(wide(file).value(), &info);
    EXPECT_EQ(info.attributes, SNATTRIBUTE_READ_ONLY);
    SNGetFileInfo(wide(scratch.path()).value(), &info);
    EXPECT_EQ(info.attributes, SNATTRIBUTE_DIRECTORY);

    EXPECT_EQ(SNGetFileInfo(wide(scratch / "missing").value(), &info), 0);
    // A failure clears the record, so nothing of the directory asked about before remains.
    EXPECT_EQ(info.modified.year, 0);
}

TEST(UnixLayer, ComparesTimes)
{
    // The third field is the day of the week and has no part in the order. Larger units decide
    // first: 16.000 s is later than 15.500 s, and the end of 2023 is earlier although its month,
    // day and hour are greater.
    _SYSTEMTIME const time = {2024, 2, 4, 29, 12, 30, 15, 500};
    struct {
        _SYSTEMTIME other;
        int order;
    } const cases[] = {
        {{2024, 2, 0, 29, 12, 30, 15, 500}, 0}, // the same day, whatever it is called
        {{2024, 2, 4, 29, 12, 30, 15, 499}, 1},
        {{2024, 2, 4, 29, 12, 30, 16, 0}, -1},
        {{2023, 12, 4, 31, 23, 59, 59, 999}, 1},
    };
    for (auto const& c : cases)
        EXPECT_EQ(SNCompareTimes(&time, &c.other), c.order);
}

TEST(UnixLayer, FindsWhatFitsThePattern)
{
    ScratchDirectory const scratch;
    std::set<std::string> names = {"a", "b"};
    for (int i = 0; i < 4; ++i) {
        // Walks over a copy, because the set itself grows meanwhile. Four rounds make all words of
        // one to five letters from a and b: 2 + 4 + 8 + 16 + 32 = 62 names.
        for (std::string const& name : std::set(names))
            names.insert({name + "a", name + "b"});
    }
    for (std::string const& name : names)
        scratch.write(name);

    // The fixed seed gives the same 300 patterns in each run. They have zero to six characters,
    // and fnmatch says what each should find, once with exact case and once without.
    std::mt19937 random(1);
    for (int i = 0; i < 300; ++i) {
        std::string pattern;
        for (auto length = random() % 7; length > 0; --length)
            pattern += "abA*?"[random() % 5];
        SCOPED_TRACE(pattern);
        for (int flags : {0, FNM_CASEFOLD}) {
            std::set<std::string> expected = names;
            std::erase_if(expected, [&](std::string const& name) { return fnmatch(pattern.c_str(), name.c_str(), flags) != 0; });
            EXPECT_EQ(find(scratch / pattern, flags == 0), expected);
        }
    }
}

TEST(UnixLayer, PassesOverDirectories)
{
    ScratchDirectory const scratch;
    scratch.write("Name.txt");
    fs::create_directory(scratch / "folder.txt");
    fs::create_symlink(scratch / "folder.txt", scratch / "alias.txt");
    fs::create_symlink("nowhere", scratch / "dangling.txt");
    // A link to a directory is passed over like the directory, but a link to nothing still counts
    // as a file.
    EXPECT_EQ(find(scratch / "*.TXT"), (std::set<std::string>{"Name.txt", "dangling.txt"}));
    EXPECT_EQ(find(scratch / "missing/*"), std::set<std::string>());
    EXPECT_EQ(find("/proc/self/comm"), std::set<std::string>{"comm"});

    // An unknown time is cleared with what follows it.
    SNFindRecord found;
    // The bytes of 0xFF make visible what the search writes. The dangling link has no time, so
    // that part must turn to zero, while exactCase belongs to the caller and stays.
    std::memset(&found, 0xFF, sizeof found);
    SNFindClose(SNFindFirstFile(wide(scratch / "d*").value(), &found));
    EXPECT_EQ(found.modified.year, 0);
    EXPECT_EQ(found.unused616[9], 0);
    EXPECT_EQ(found.exactCase, 0xFFFF);

    // A pattern that is too long would fit other files when cut.
    EXPECT_EQ(find(scratch / (std::string(8192, '*') + "x")), std::set<std::string>());
}

TEST(UnixLayer, SearchesTheRootDirectory)
{
    std::set<std::string> files;
    for (fs::directory_entry const& entry : fs::directory_iterator("/")) {
        // Follows links, so a link in the root that leads to a directory is left out here as in
        // the search.
        if (!entry.is_directory())
            files.insert(entry.path().filename());
    }
    EXPECT_EQ(find("/*"), files);
}

TEST(UnixLayer, KnowsWhereTheLibraryLies)
{
    unsigned short directory[4096] = {'?'};
    ASSERT_EQ(SNGetTechDir(directory, 4096), 4096u);
    std::string const path = narrow(directory);
    EXPECT_EQ(path, qel::technologyDirectory());
    EXPECT_TRUE(fs::exists(path + "librq_core.so"));

    // The size includes the terminator. With enough room the answer is the size given, and with
    // one unit less it is 0 and the buffer isn't touched.
    auto const needed = static_cast<unsigned int>(path.size() + 1);
    EXPECT_EQ(SNGetTechDir(directory, needed), needed);
    directory[0] = '?';
    EXPECT_EQ(SNGetTechDir(directory, needed - 1), 0u);
    EXPECT_EQ(directory[0], '?');

    SNFindRecord found{};
    // Too small on purpose: the file is found all the same, size is raised to what is needed and
    // the directory isn't written. The next call passes that size back and gets the path. The
    // directory in the pattern is ignored in favour of the library's own.
    unsigned int size = 3;
    SNFindClose(SNFindFirstFileInLibPath(units(u"/elsewhere/librq_c*"), &found, directory, &size));
    EXPECT_EQ(narrow(found.name), "librq_core.so");
    EXPECT_EQ(size, needed);
    EXPECT_EQ(directory[0], '?');
    SNFindClose(SNFindFirstFileInLibPath(units(u"librq_c*"), &found, directory, &size));
    EXPECT_EQ(narrow(directory), path);
    EXPECT_EQ(SNFindFirstFileInLibPath(units(u"missing"), &found, nullptr, nullptr), nullptr);
}

TEST(UnixLayer, MakesTemporaryFiles)
{
    ScratchDirectory const scratch;
    std::string const tooLong = scratch.path() + std::string(250, '/');
    struct {
        std::string directory;
        char16_t const* prefix;
        std::string start;
    } const cases[] = {
        {scratch.path(), u"prefix", scratch / "prefi"},
        {scratch.path(), u"Gr\u00F6\u00DFe", scratch / "Grö"}, // "ß" doesn't fit
        {scratch.path() + "/", nullptr, scratch / ""},
        {scratch / "missing", u"rq", "/tmp/rq"},
        {"", u"rq", "/tmp/rq"},
        {tooLong, u"rq", "/tmp/rq"},
    };
    for (auto const& c : cases) {
        unsigned short path[260];
        unsigned int const length = SNGetTempFileName(wide(c.directory).value(), c.prefix ? units(c.prefix) : nullptr, 0, path);
        std::string const file = narrow(path);
        // Six characters make the name unique. The start is measured in bytes, in which ö counts
        // as two.
        EXPECT_EQ(length, c.start.size() + 6);
        EXPECT_EQ(file.substr(0, c.start.size()), c.start);
        struct stat status;
        EXPECT_EQ(stat(file.c_str(), &status), 0);
        EXPECT_EQ(status.st_mode, S_IFREG | 0600u);
        std::remove(file.c_str());
    }
}

TEST(UnixLayer, HasAPatternForLibraries)
{
    EXPECT_EQ(narrow(SNGetLibrarySpec()), "lib*.so");
    // The caller gets the buffer itself and may change it in place. Emptying it restores the
    // default at the next call, which hosts can use to undo their own pattern.
    SNGetLibrarySpec()[0] = 'L';
    EXPECT_EQ(narrow(SNGetLibrarySpec()), "Lib*.so");
    SNGetLibrarySpec()[0] = 0;
    EXPECT_EQ(narrow(SNGetLibrarySpec()), "lib*.so");
}
