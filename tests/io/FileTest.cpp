/*
 * Checks how File builds, cleans up, splits and compares paths, and what it asks of and does to
 * the file system. Tables of cases pair an input with the exact text, order or exception expected,
 * while two tests hold File against std::filesystem over generated short paths. Tests that change
 * the disk do so in a ScratchDirectory of their own. Some depend on the working directory, which
 * the whole process shares, and some on Linux devices and /proc, so a test that changes directory
 * has to change back.
 */
#include "rq_core/io/File.h"

#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

using qel::File;
namespace fs = std::filesystem;

namespace {

std::string pathOf(char const* path)
{
    // Without a third argument the constructor normalises, so this is the cleaned-up path.
    return textOf(File(path).toString());
}

std::string relativePath(File const& directory, File const& file)
{
    // The output starts out filled, so that a relativePath() that appended to it or left it alone
    // would show "old" in the result.
    qel::WString path("old");
    file.relativePath(directory, path);
    return textOf(path.toString());
}

/// All paths of up to `most` characters out of `alphabet`.
std::vector<std::string> pathsOf(std::string const& alphabet, std::size_t most)
{
    // The list serves as its own queue: each path is extended by every character and the results
    // go to the end, so lengths never decrease and the loop may stop at the first path of full
    // length. The leading slash counts towards `most`: "ab./" with 9 gives 1 + 4 + ... + 4^8 =
    // 87381 paths. An index is used because push_back() may move the elements.
    std::vector<std::string> paths = {"/"};
    for (std::size_t i = 0; i < paths.size() && paths[i].size() < most; ++i) {
        for (char const c : alphabet)
            paths.push_back(paths[i] + c);
    }
    return paths;
}

}

TEST(File, Normalises)
{
    // Relative paths are completed with the working directory, so the expected texts are built
    // from it at run time. They assume that it isn't the root, which would give two slashes here.
    std::string const here = fs::current_path();
    struct {
        char const* path;
        std::string normal;
    } const cases[] = {
        {"/a/b/../c", "/a/c"},
        {"/a/b/c/../../d", "/a/d"},
        {"/a/b/../c/../d", "/a/d"},
        {"\\a\\b\\", "/a/b"},
        {"/a/b/.", "/a/b"},
        {"/a//b", "/a/b"},
        {"", here},
        {".", here},
        {"a\\b", here + "/a/b"},
        {"/", "/"},
        {"/////////", "/"},
        {"/a/..///", "/"},
        // What is not cleaned up: slashes merge in pairs, and steps need something before and behind them.
        {"/a///b", "/a//b"},
        {"/a////b", "/a//b"},
        {"/a/./b", "/a/./b"},
        {"/a/b/..", "/a/b/.."},
        {"/a/../../c", "/../c"},
        {"/a/.../b", "/a/.../b"},
        {"/.", "/."},
    };
    for (auto const& c : cases)
        EXPECT_EQ(pathOf(c.path), c.normal) << c.path;
    // With false as the third argument the path is taken as it stands, double and trailing slashes
    // included.
    EXPECT_EQ(textOf(File("a//b/", nullptr, false).toString()), "a//b/");
}

TEST(File, StaysTheSameWithAnAbsolutePath)
{
    // absolute() only puts the working directory in front and drops a trailing slash or a lone
    // ".". Backslashes stay part of the name and ".." stays in place.
    std::string const here = fs::current_path();
    struct {
        char const* path;
        std::string absolute;
    } const cases[] = {
        {"/a\\b/../c/", "/a\\b/../c"}, // "b" may be a link to elsewhere
        {"a\\b", here + "/a\\b"},
        {"", here},
        {".", here},
        {"/", "/"},
    };
    for (auto const& c : cases) {
        File const file = File(c.path, nullptr, false).absolute();
        EXPECT_EQ(textOf(file.toString()), c.absolute) << c.path;
        // The name is what follows the last slash, so "/" has an empty one.
        EXPECT_EQ(textOf(file.name().toString()), c.absolute.substr(c.absolute.rfind('/') + 1)) << c.path;
    }
}

TEST(File, NormalisesAsTheStandardLibraryDoes)
{
    // Counts the comparisons, because the filters below could otherwise skip everything unnoticed.
    int compared = 0;
    // The limit of 9 matters: "/a/../../c" has 10 characters and passes the filters, but File
    // makes "/../c" of it and the standard library "/c".
    for (std::string const& path : pathsOf("ab./", 9)) {
        // Without the oddities above.
        std::string const ended = path + "/";
        if (path.find("//") != std::string::npos || ended.find("/./") != std::string::npos || ended.ends_with("/../")
            || path.ends_with("/../") || path.starts_with("/.."))
            continue;
        std::string const standard = fs::path(path).lexically_normal();
        // Catches names that merely begin with two dots and come to the front only by normalising,
        // as "/a/../..b" does.
        if (standard.starts_with("/.."))
            continue;
        // The standard library keeps a trailing slash and File drops it, except for the root. The
        // flag counts as 1 in the subtraction, so "/a/b/" is compared as "/a/b".
        bool const hasEnd = standard.size() > 1 && standard.back() == '/';
        ASSERT_EQ(pathOf(path.c_str()), standard.substr(0, standard.size() - hasEnd)) << path;
        ++compared;
    }
    EXPECT_GT(compared, 10000);
}

TEST(File, SplitsItsPath)
{
    // A parent is given without its trailing slash, so entries directly below the root have an
    // empty one, just like names without a slash. An empty name leaves "/tmp/" when the path is
    // not normalised, but "/tmp" with the name "tmp" when it is. A null directory counts as the
    // root.
    struct {
        File file;
        char const* path;
        char const* parent;
        char const* name;
    } const cases[] = {
        {File("/tmp", "a.txt"), "/tmp/a.txt", "/tmp", "a.txt"},
        {File("/usr"), "/usr", "", "usr"},
        {File("/"), "/", "", ""},
        {File("plain", nullptr, false), "plain", "", "plain"},
        {File("/tmp", "", false), "/tmp/", "/tmp", ""},
        {File(qel::WString("/tmp"), qel::WString(), false), "/tmp/", "/tmp", ""},
        {File(qel::WString("/tmp"), qel::WString()), "/tmp", "", "tmp"},
        {File(qel::String("/tmp"), "../a"), "/a", "", "a"},
        {File(File("/x/y"), qel::String("z")), "/x/y/z", "/x/y", "z"},
        {File(File("/x/y"), units(u"z")), "/x/y/z", "/x/y", "z"},
        {File(static_cast<char const*>(nullptr), "a", false), "/a", "", "a"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.path);
        EXPECT_TRUE(c.file.path().equals(c.path));
        EXPECT_TRUE(c.file.parent().equals(c.parent));
        EXPECT_TRUE(c.file.name().equals(c.name));
    }
}

TEST(File, IsTheSameFromTextAndFromBytes)
{
    ScratchDirectory const directory;
    File const base(directory.path().c_str());
    for (char16_t const* const name : {u"\u00FCber.txt", u"D\u00FCssel \u0391\u03B8.txt", u"\u0141\u012E\u012F", u"\u4E0A \U0001F600"}) {
        // The standard library converts the UTF-16 name to UTF-8 here, which gives the bytes that
        // File has to arrive at by itself.
        std::string const bytes = fs::path(name);
        SCOPED_TRACE(bytes);
        File const file(base, units(name));
        EXPECT_EQ(textOf(file.toString()), directory / bytes);
        EXPECT_EQ(textOf(file.name()), name);
        // The directory is made under the name given as text and looked up under the name given as
        // bytes, so both must lead to the same entry on disk.
        file.mkdir();
        EXPECT_TRUE(File(base, bytes.c_str()).isDirectory());
    }

    // A name ends at a zero, so "../" can't hide behind one.
    qel::WString name;
    // The count of 7 takes in the zero and what follows it. Were the zero just dropped, the name
    // would read "a/../b" and lead to "/x/b".
    name.append(units(u"a/.\0./b"), 7);
    EXPECT_EQ(textOf(File(qel::WString("/x"), name).toString()), "/x/a");
}

TEST(File, KeepsBytesThatAreNoText)
{
    ScratchDirectory const directory;
    fs::path const before = fs::current_path();
    // Relative paths should end up in the scratch directory. The old working directory is put back
    // at the end, since other tests build their expectations from it.
    fs::current_path(directory.path());
    // A lone 0xFC is not valid UTF-8, so it survives only if File keeps the bytes it was given
    // rather than converting them to text and back.
    File const old("\xFC");
    EXPECT_EQ(textOf(old.toString()), directory / "\xFC");
    // None of them exists.
    struct {
        // Bytes and text can be mixed in one path: what came as bytes stays as it is, and what is
        // added as text becomes UTF-8. Going through path() loses the bytes, as 0xFC turns into
        // the character u-umlaut, which is written as two bytes.
        File file;
        char const* path;
    } const cases[] = {
        {old, "\xFC"}, {File(old, "\xE4"), "\xFC/\xE4"}, {File(old, units(u"\u00E4")), "\xFC/ä"},
        {File(old, units(u"a\\..\\\u00E4\\")), "\xFC/ä"}, {File("\xFC", nullptr, false).absolute(), "\xFC"},
        {File(old, units(u"../\u00E4")).absolute(), "ä"}, {File(old.path()), "ü"}, // this is text
    };
    for (auto const& c : cases)
        EXPECT_EQ(textOf(c.file.toString()), directory / c.path);

    // From here on the entries exist under their single-byte names, and the same text that gave
    // UTF-8 paths above has to find them. What a File made from text refers to thus depends on
    // what is on disk.
    old.mkdir();
    directory.write("\xFC/\xE4");
    EXPECT_TRUE(File(File(old.path()), units(u"\u00E4")).isFile());
    EXPECT_TRUE(File(units(u".\\\u00FC\\\u00E4")).isFile());
    fs::current_path(before);
}

TEST(File, ComparesPaths)
{
    File const empty("", nullptr, false);
    struct {
        File a;
        File b;
        // The difference of the first two UTF-16 units that differ, where a path that ends early
        // counts as having a zero there: "/ab" against "/abc" gives 0 - 'c'. An empty path is a
        // case of its own with -1 or 1. Units compare unsigned, so 0xFFFF is greater than 'a'.
        int order;
    } const cases[] = {
        {File("/ab"), File("/ab"), 0},
        {File("/ab"), File("/abc"), -'c'},
        {File("/a"), File("/A"), 'a' - 'A'},
        {empty, File("/a"), -1},
        {File("/a"), empty, 1},
        {empty, empty, 0},
        {File(units(u"/\uFFFF")), File("/a"), 0xFFFF - 'a'},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(c.a.compareTo(c.b), c.order);
        EXPECT_EQ(c.a.equals(c.b), c.order == 0);
        // The cast picks the overload for any Object, which must agree with the one for File.
        EXPECT_EQ(c.a.equals(static_cast<qel::Object const&>(c.b)), c.order == 0);
    }
    EXPECT_EQ(File("/a/b").hashCode(), qel::WString("/a/b").hashCode());
    // Equal hash codes don't make a string equal to a File with the same path.
    EXPECT_FALSE(File("/a").equals(qel::WString("/a")));
}

TEST(File, FindsTheWayFromADirectory)
{
    // Whole names are compared, so "/a/b" and "/a/bc" share only "/a". From "/a/b/c" to "/a/d"
    // there are two names to leave, b and c, hence "../../d". Paths without a common first name
    // give the absolute path of the file.
    struct {
        char const* directory;
        char const* file;
        char const* path;
    } const cases[] = {
        {"/a/b", "/a/b", "."},
        {"/a/b", "/a/b/c/d", "c/d"},
        {"/a/b/c", "/a/d", "../../d"},
        {"/a/b", "/a", "../."},
        {"/a/b", "/a/bc", "../bc"},
        {"/x/y", "/z/w", "/z/w"},
        {"/", "/a", "/a"},
        {"/a", "/", "/"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(relativePath(File(c.directory), File(c.file)), c.path) << c.directory << " to " << c.file;
    EXPECT_EQ(relativePath(File("", nullptr, false), File("/a")), "/a");

    // The set merges the spellings that normalise to the same path, so each pair of directory and
    // file is tried once.
    std::set<std::string> paths;
    for (std::string const& path : pathsOf("ab/", 7))
        paths.insert(fs::path(path).lexically_normal());
    for (std::string const& directory : paths) {
        for (std::string const& file : paths) {
            // This also skips the root, which only the table above covers.
            if (directory.ends_with('/') || file.ends_with('/'))
                continue;
            // Appending an absolute path replaces what is before it, so the answers that are
            // absolute pass this check too.
            fs::path const reached = (directory / fs::path(relativePath(File(directory.c_str()), File(file.c_str())))).lexically_normal();
            // An answer like "../." normalises to a path with a trailing slash: from "/a/b" to
            // "/a" it reaches "/a/", and parent_path() takes the slash off.
            ASSERT_EQ(reached.has_filename() ? reached : reached.parent_path(), file) << directory;
        }
    }
}

TEST(File, AsksAndChangesTheFileSystem)
{
    ScratchDirectory const directory;
    File const base(directory.path().c_str());
    File const file(directory.write("file", "12345").c_str());
    EXPECT_TRUE(file.exists() && file.isFile() && file.canRead() && !file.isDirectory());
    EXPECT_EQ(file.length(), 5u);
    EXPECT_TRUE(base.isDirectory() && !base.isFile());
    // This size doesn't fit into 32 bits: a length cut down to them would be 705032704.
    fs::resize_file(directory / "file", 5'000'000'000);
    EXPECT_EQ(file.length(), 5'000'000'000u);

    File const deep(base, "x/y/z");
    // mkdirs() makes the missing parents as well. Repeating it, or calling mkdir() on a directory
    // that is there, is no error.
    deep.mkdirs();
    deep.mkdirs();
    deep.mkdir();
    EXPECT_TRUE(deep.isDirectory());
    File const moved(base, "moved");
    // Only the entry on disk moves. Both objects keep their paths, so `file` now names nothing.
    file.renameTo(moved);
    EXPECT_TRUE(!file.exists() && moved.isFile());

    moved.deleteFile();
    moved.deleteFile(); // nothing there
    // Only the last directory of the path goes, its parents stay.
    deep.deleteFile();
    EXPECT_TRUE(!moved.exists() && !deep.exists() && File(base, "x/y").isDirectory());
    EXPECT_FALSE(moved.canRead());

    // Opening a pipe to read normally blocks until someone opens it to write, so a canRead() that
    // did this would hang here.
    ASSERT_EQ(mkfifo((directory / "pipe").c_str(), 0600), 0);
    EXPECT_TRUE(File(base, "pipe").canRead()); // without waiting for a writer
}

TEST(File, CopiesFiles)
{
    ScratchDirectory const directory;
    // The odd length is no multiple of any even buffer size, so a copy in such pieces ends with a
    // partial one.
    std::string const text(200'001, 'x');
    File const base(directory.path().c_str());
    File const source(directory.write("source", text).c_str());
    File const copy(base, "copy");
    source.copyTo(copy, false);
    EXPECT_EQ(readFile(directory / "copy"), text);
    expectException(18, "Destination file already exists", [&] { source.copyTo(copy, false); });
    expectException(18, "Can not copy a file over an existing directory", [&] { source.copyTo(base, true); });
    // The new text is much shorter than the old copy, whose remains would show if the destination
    // were not cut to length.
    directory.write("source", "short");
    source.copyTo(copy, true);
    EXPECT_EQ(readFile(directory / "copy"), "short");

    // Copying a file onto itself leaves it as it is, whatever its names.
    fs::create_hard_link(directory / "source", directory / "link");
    // Emptying the destination before reading would destroy the source here. Comparing paths can't
    // prevent that for the hard link, which has another path but is the same file.
    source.copyTo(source, true);
    source.copyTo(File(base, "link"), true);
    EXPECT_EQ(readFile(directory / "source"), "short");

    // Nothing is written through a link that leads nowhere, but a device takes what it gets.
    fs::create_symlink(directory / "elsewhere", directory / "dangling");
    // A check that follows the link finds nothing there, so creating the file has to fail by
    // itself instead of making "elsewhere".
    expectException(18, "Failed to create destination file", [&] { source.copyTo(File(base, "dangling"), false); });
    EXPECT_FALSE(fs::exists(directory / "elsewhere"));
    // The device exists, but is accepted even though overwriting is not allowed.
    source.copyTo(File("/dev/null"), false);

    // The copy has to read until the end of the input, not as many bytes as length() says.
    File const version("/proc/version"); // its length() is 0
    version.copyTo(copy, true);
    EXPECT_EQ(readFile(directory / "copy"), readFile("/proc/version"));

    // The source is opened before the destination is touched, so the old copy survives this
    // failure.
    expectException(7, "Failed to open source file", [&] { File(base, "missing").copyTo(copy, true); });
    EXPECT_TRUE(copy.exists());
    expectException(7, "Failed to create destination file", [&] { source.copyTo(File(base, "missing/copy"), true); });
    // This file opens, but reading at its start fails. By then the destination has been emptied,
    // so it is removed rather than left incomplete.
    expectException(18, "Failed to read source file", [&] { File("/proc/self/mem").copyTo(copy, true); });
    EXPECT_FALSE(copy.exists());
    // The device /dev/full refuses every write for lack of space.
    expectException(18, "Failed to write destination file", [&] { source.copyTo(File("/dev/full"), true); });
}

// In these cases code 7 goes with a path of which some part is missing, and 18 with other
// refusals.
TEST(File, SaysWhatTheSystemRefused)
{
    ScratchDirectory const directory;
    std::string const path = directory.write("file");
    File const file(path.c_str());
    File const base(directory.path().c_str());
    File const missing(base, "missing/file");
    // The slash binds more tightly than the plus signs, so the full path is put together before
    // the quotes go around it.
    auto const messageOf = [&](std::string const& before, std::string const& name) { return before + " '" + directory / name + "'"; };

    expectException(7, "Could not retrieve file data", [&] { missing.length(); });
    expectException(7, messageOf("Failed to create directory", "missing/file").c_str(), [&] { missing.mkdir(); });
    // The message names the entry that is in the way, not the whole path that was asked for.
    expectException(18, messageOf("Failed to create directory", "file").c_str(), [&] { File(file, "a/b").mkdirs(); });
    expectException(18, messageOf("Failed to create directory", "file").c_str(), [&] { file.mkdir(); });
    // The directory still holds "file", and deleteFile() doesn't remove contents.
    expectException(18, ("Failed to remove directory '" + directory.path() + "'").c_str(), [&] { base.deleteFile(); });
    std::string const move = messageOf("Failed to move file", "file") + " to '" + directory / "missing/file" + "'";
    expectException(7, move.c_str(), [&] { file.renameTo(missing); });
    EXPECT_TRUE(file.isFile());
}
