/*
 * Checks how long the root of a Windows path is, and that conversion leaves a path as it is.
 */
#include "rq_core/util/VLPath.h"

#include <gtest/gtest.h>

#include <string>

TEST(VLPath, FindsTheRoot)
{
    // A root ends behind its last backslash: "\\server\" is 9 long. Where that backslash is
    // missing, the result is the length of the text plus one, as for "file" with 5.
    struct {
        char const* path;
        int length;
    } const cases[] = {
        {R"(C:\dir\file)", 3},
        {R"(\dir)", 1},
        {R"(\\server\share\x)", 9},
        {R"(\\?\C:\x)", 7},
        {R"(\\?\UNC\server\share)", 15},
        {"file", 5},
        {"", 1},
        {R"(\)", 1},
        {R"(\\)", 3},
        {R"(\\?)", 4},
        {R"(\\?\)", 5},
        {R"(\\?\UNC)", 8},
    };
    for (auto const& c : cases)
        EXPECT_EQ(qel::VLPGetRootLength(qel::WString(c.path).value()), c.length) << c.path;
    // A length beyond 16 bits must not wrap.
    EXPECT_EQ(qel::VLPGetRootLength(qel::WString(std::string(70000, 'x').c_str()).value()), 70001);
}

TEST(VLPath, ConvertsNothing)
{
    qel::VLPath path(qel::WString("C:\\dir").value());
    EXPECT_EQ(path.length(), 0);
    unsigned int length = 7;
    EXPECT_EQ(path.VLPConvert(&path, &length), &path);
    EXPECT_EQ(length, 7u);
}
