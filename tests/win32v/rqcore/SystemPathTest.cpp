#include "rq_core/win32v/rqcore/SystemPath.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <cerrno>

using qel::SystemPath;

TEST(SystemPath, KeepsBytesAndEncodesTheRest)
{
    struct {
        std::u16string path;
        char const* bytes;
    } const cases[] = {
        {u"/tmp/a.txt", "/tmp/a.txt"},
        {u"\u00C3\u00A4\u00FF", "\xC3\xA4\xFF"}, // came as bytes, goes as bytes
        {u"\u012E\u012F", "\u012E\u012F"},       // "." and "/" in their low bytes
        {u"\u20AC\U0001F600", "\u20AC\U0001F600"},
        {u"a\xD83D!", "a?!"},
        {u"\xDE00\xD83D", "??"},
        {std::u16string(u"a\0b", 3), "ab"},
    };
    for (auto const& c : cases) {
        char bytes[20];
        EXPECT_EQ(qel::pathToBytes(units(c.path.data()), c.path.size(), bytes, sizeof bytes), std::strlen(c.bytes));
        EXPECT_STREQ(bytes, c.bytes);
    }
    EXPECT_STREQ(SystemPath(nullptr), "");
    EXPECT_STREQ(SystemPath(units(u"\u20AC")), "\u20AC");
}

TEST(SystemPath, TellsHowLongAPathWouldBe)
{
    char bytes[] = "#####";
    EXPECT_EQ(qel::pathToBytes(units(u"ab\u20AC"), 3, bytes, 4), 5u);
    EXPECT_EQ(bytes[3], 0);
    EXPECT_EQ(bytes[4], '#');
    EXPECT_EQ(qel::pathToBytes(units(u"ab"), 2, nullptr, 0), 2u);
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
