/*
 * Turns UTF-16 text into the byte path that system calls take, and checks it against real files.
 * Names come out in UTF-8 unless a file with the old bytes exists, so the tests of old names
 * create some first. Other tests append within a fixed room and exceed the system's limit.
 */
#include "rq_core/win32v/rqcore/SystemPath.h"

#include "util/ScratchDirectory.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <cerrno>

using qel::SystemPath;

TEST(SystemPath, IsInUTF8)
{
    EXPECT_STREQ(SystemPath(nullptr), "");
    EXPECT_STREQ(SystemPath(units(u"/tmp//M\u00FCller \u20AC/")), "/tmp//Müller €/");
    // 0xC3 and 0xBC are the UTF-8 bytes of ü, each in a unit of its own; they must not be encoded
    // again.
    EXPECT_STREQ(SystemPath(units(u"/M\u00C3\u00BCller")), "/Müller"); // came as bytes
}

TEST(SystemPath, KeepsTheBytesOfOldNames)
{
    ScratchDirectory const directory;
    std::filesystem::create_directory(directory / "\xFC");
    directory.write("\xFC/\xE4");
    directory.write("\xFC/ß");
    symlink("/missing", (directory / "\xFC/\xF6").c_str());
    auto const systemPath = [](std::string const& path) { return std::string(SystemPath(qel::WString(path.c_str()).value())); };
    for (char const* const name : {"\xFC", "\xFC/\xE4", "\xFC/ß", "\xFC/\xF6", "\xFC/new", "new"})
        EXPECT_EQ(systemPath(directory / name), directory / name);

    errno = 1;
    // The folder keeps its byte because it exists, while the missing name in it becomes UTF-8.
    EXPECT_EQ(systemPath(directory / "\xFC/\xFC"), directory / "\xFC/ü"); // there is none
    EXPECT_EQ(errno, 1);
}

TEST(SystemPath, GrowsBehindWhatIsThere)
{
    constexpr std::size_t ROOM = 6;
    struct {
        char16_t const* text;
        std::size_t length;
        char const* path;
    } const cases[] = {
        {u"", 1, "/"},
        {u"a/b", 4, "/a/b"},
        {u"a/bc", 5, "/a/bc"},
        {u"a/bcd", ROOM, "/a/bc"}, // cut, as all that follow
        {u"a/bc/d", ROOM, "/a/bc"},
        {u"a/b\u20AC/d", ROOM, "/a/b\xE2"},
        {u"abcdefgh/i", ROOM, "/abcd"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.path);
        char path[] = "/######";
        // A cut shows as a result of 6 or more. The final zero needs the sixth place, so at most
        // five bytes of text remain.
        EXPECT_EQ(std::min(qel::appendToPath(path, 1, ROOM, units(c.text)), ROOM), c.length);
        EXPECT_STREQ(path, c.path);
        EXPECT_EQ(path[ROOM], '#');
    }
}

TEST(SystemPath, FailsWhenItIsTooLongForTheSystem)
{
    // The cut path would be the root directory.
    std::u16string path(PATH_MAX - 1, u'/');
    EXPECT_EQ(access(SystemPath(units(path.c_str())), F_OK), 0);
    path += u"/missing";
    EXPECT_EQ(access(SystemPath(units(path.c_str())), F_OK), -1);
    EXPECT_EQ(errno, ENAMETOOLONG);
}
