/*
 * Searches scratch directories through the FindFirstFileW functions, the FileFind class and
 * File::listFiles, and compares the findings with what the system itself reports. Flat searches
 * are set against fnmatch, and sizes and times against stat. The File tests then check that a
 * pattern may contain a path, that results are appended to the caller's list, and that listed
 * files can be reached again even when their names are not valid UTF-8.
 */
#include "rq_core/io/FileFind.h"

#include "rq_core/util/ArrayList.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <fnmatch.h>
#include <sys/stat.h>

#include <map>
#include <set>

using qel::File;
using qel::FileFind;
namespace fs = std::filesystem;

namespace {

using Names = std::set<std::string>;

std::string nameOf(FINDDATAtag const& entry)
{
    return textOf(qel::WString(entry.name).toString());
}

/// What a flat search finds.
Names namesOf(std::string const& pattern)
{
    Names names;
    FINDDATAtag entry;
    void* const search = FindFirstFileW(qel::WString(pattern.c_str()).value(), &entry);
    // The first call already fills the entry, so it is stored before the next one is asked for. A
    // search that finds nothing is null, which skips the loop, and FindClose() takes that null
    // too.
    for (bool isFound = search; isFound; isFound = FindNextFileW(search, &entry))
        names.insert(nameOf(entry));
    FindClose(search);
    return names;
}

/// What the system's own matcher picks from a directory.
Names fittingNamesOf(std::string const& directory, std::string const& pattern)
{
    Names names;
    for (fs::directory_entry const& entry : fs::directory_iterator(directory)) {
        std::string const name = entry.path().filename();
        // FNM_NOESCAPE makes a backslash an ordinary character. FNM_PERIOD is not given, so a
        // wildcard also matches the dot at the start of a hidden name.
        if (fnmatch(pattern.c_str(), name.c_str(), FNM_NOESCAPE) == 0)
            names.insert(name);
    }
    return names;
}

}

TEST(FindFirstFileW, MatchesAsTheSystemDoes)
{
    ScratchDirectory const directory;
    for (char const* const name : {"a", "ab", "abc", "a.txt", "b.TXT", ".txt", ".profile", "long name", "\xC3\xA4", "x*y"})
        directory.write(name);
    fs::create_directory(directory / "folder.txt");
    for (char const* const pattern :
        {"a", "a*", "?", "??", "??*", "*?c", "*.txt", "*.TXT", "a**c", "*o*e", "b*", "missing", "?*?*?", "*ab*"}) {
        Names found = namesOf(directory / pattern);
        // The search reports these two entries where the pattern fits them, but a
        // directory_iterator leaves them out, so they must go before the comparison.
        found.erase(".");
        found.erase("..");
        EXPECT_EQ(found, fittingNamesOf(directory.path(), pattern)) << pattern;
    }
}

TEST(FindFirstFileW, KeepsItsOddities)
{
    ScratchDirectory const directory;
    directory.write("a.txt.txt"); // the run ends at the first ".txt"
    // The "*" takes just the "a", the pattern is used up by the first ".txt", and the second one
    // is left over. fnmatch would try a longer run and accept the name, which is why this case
    // stands apart from the comparison above.
    EXPECT_EQ(namesOf(directory / "*.txt"), Names());
    EXPECT_EQ(namesOf(directory / "*"), Names({".", "..", "a.txt.txt"}));
    EXPECT_EQ(namesOf(directory / "missing/*"), Names());
    // Without a wildcard the path itself is looked up, not its contents, and the entry bears its
    // last component. For "." that is the real name of the current directory.
    EXPECT_EQ(namesOf("/tmp"), Names({"tmp"}));
    EXPECT_EQ(namesOf("/et*"), fittingNamesOf("/", "et*"));
    EXPECT_EQ(namesOf("."), Names({fs::current_path().filename()}));
    FINDDATAtag entry;
    EXPECT_EQ(FindNextFileW(nullptr, &entry), 0);
    EXPECT_EQ(FindClose(nullptr), 0);
}

TEST(FileFind, DescribesWhatItFinds)
{
    ScratchDirectory const directory;
    fs::create_directory(directory / "folder");
    // The size is beyond 32 bits on purpose, and resizing sets it without writing the data.
    fs::resize_file(directory.write("large"), 5'000'000'000);
    fs::permissions(directory.write("protected", "123"), fs::perms(0444));
    directory.write(".hidden");
    fs::create_symlink("/missing", directory / ".broken");
    std::map<std::string, unsigned int> const attributes = {
        {"folder", FINDDATA_DIRECTORY}, {"large", 0}, {"protected", FINDDATA_READ_ONLY}, {".hidden", FINDDATA_HIDDEN},
        {".broken", 0}, // the system tells nothing
    };

    FileFind search(directory.path().c_str(), "*");
    // An empty name marks that there is no current entry, before the first findNext() and again
    // after the last.
    EXPECT_EQ(search.entry().name[0], 0);
    // The second round shows that reset() makes a finished search start over with the same result.
    for (int round = 0; round < 2; ++round) {
        std::size_t count = 0;
        for (; search.findNext(); ++count) {
            std::string const name = nameOf(search.entry());
            SCOPED_TRACE(name);
            // The map lacks "." and "..", so this also proves that FileFind leaves them out.
            ASSERT_TRUE(attributes.contains(name));
            EXPECT_EQ(search.entry().attributes, attributes.at(name));
            // The zeros matter for the broken link: stat() fails and leaves the structure alone,
            // so a size and a time of 0 are expected.
            struct stat status = {};
            stat((directory / name).c_str(), &status);
            // The entry keeps the low 32 bits of the size: 5,000,000,000 becomes 705,032,704.
            EXPECT_EQ(search.entry().size, static_cast<unsigned int>(status.st_size));
            // The system counts seconds here, and modified() milliseconds.
            EXPECT_EQ(search.modified(), status.st_mtime * 1000);
        }
        EXPECT_EQ(count, attributes.size());
        EXPECT_EQ(search.findNext(), 0);
        EXPECT_EQ(search.entry().name[0], 0);
        EXPECT_EQ(search.modified(), 0);
        search.reset();
    }
    FileFind missing(File("/missing"), "*");
    EXPECT_EQ(missing.findNext(), 0);
    EXPECT_EQ(missing.findNext(), 0);
}

TEST(File, ListsItsFiles)
{
    ScratchDirectory const directory;
    fs::create_directory(directory / "folder");
    // The last name contains a backslash, which must not turn it into a file "b" inside the folder
    // that exists beside it.
    for (char const* const name : {"a", ".b", "\xC3\xA4", "folder\\b"})
        directory.write(name);
    File const base(directory.path().c_str());
    qel::OwningList<File> files;
    EXPECT_EQ(base.listFiles(files), 4);
    // The list is not cleared between calls: the one match is added behind the four from before,
    // which makes five. The folder is not counted.
    EXPECT_EQ(base.listFiles(files, "a*"), 1);
    ASSERT_EQ(files.size(), 5);
    for (File const* const file : files)
        EXPECT_TRUE(file->isFile());
    EXPECT_TRUE(files.last()->equals(File(base, "a")));
    EXPECT_EQ(File("/").listFiles(files, "missing"), 0);
}

TEST(File, ListsFilesWhereTheyLie)
{
    ScratchDirectory const directory;
    fs::create_directories(directory / "a/deep");
    fs::create_directories(directory / "a\\b");
    directory.write("a/deep/1");
    directory.write("a\\b/2");
    File const base(directory.path().c_str());
    // The pattern is resolved against the directory even when it starts with "/", and a "\" in it
    // separates like "/". A File made with false as its last argument keeps the "\" as part of the
    // name instead.
    struct {
        // Some cases bind a temporary to this reference. It lives as long as the array, because
        // the array is initialised as an aggregate with braces.
        File const& directory;
        char const* pattern;
        char const* file;
    } const cases[] = {
        {base, "a/deep/*", "a/deep/1"}, {base, "a\\deep\\*", "a/deep/1"}, {base, "/a/../a/deep/*", "a/deep/1"},
        {File(base, "a/deep"), "", ""},                                                       // the directory itself, which is no file
        {File(base, "a/deep/1"), "", "a/deep/1"}, {File(base, "a\\b", false), "*", "a\\b/2"}, // here the "\" is part of a name
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.pattern);
        qel::OwningList<File> files;
        // The comparison yields true or false, so the expected count is 1 where a file is named
        // and 0 otherwise.
        ASSERT_EQ(c.directory.listFiles(files, c.pattern), *c.file != 0);
        if (*c.file) {
            EXPECT_EQ(textOf(files.last()->toString()), directory / c.file);
        }
    }
}

TEST(File, ReachesWhatItHasListed)
{
    ScratchDirectory const directory;
    File const folder((directory / "M\xFCller").c_str()); // from before UTF-8
    folder.mkdir();
    // The first name is split into two literals because "b" and "e" are hexadecimal digits and
    // would be read as part of the escape. The last one mixes a valid two-byte character with a
    // lone FC. Each file contains its own name, so reading it shows whether the right one was
    // reached.
    for (char const* const name : {"\xFC"
                                   "ber.txt",
             "über.txt", "Düssel Αθ.txt", "\xC3\xBC\xFC"})
        directory.write(std::string("M\xFCller/") + name, name);

    qel::OwningList<File> files;
    EXPECT_EQ(folder.listFiles(files), 4);
    File const copies((directory / "copies").c_str());
    copies.mkdir();
    for (File const* const file : files) {
        std::string const path = textOf(file->toString());
        std::string const name = path.substr(path.rfind('/') + 1);
        SCOPED_TRACE(name);
        EXPECT_EQ(readFile(path), name);
        file->copyTo(File(file->path()), true); // onto itself
        File const copy(copies, file->name());
        file->renameTo(copy);
        EXPECT_FALSE(file->exists());
        copy.deleteFile();
    }
    // The folders can be deleted once they are empty, so this and the check below confirm that
    // each listed file was really moved and removed.
    folder.deleteFile();
    copies.deleteFile();
    EXPECT_TRUE(fs::is_empty(directory.path()));
}
