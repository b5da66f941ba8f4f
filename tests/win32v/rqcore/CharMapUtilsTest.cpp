/*
 * Checks the default character sets kept for the whole process and the search for a character set
 * by the name of a font.
 */
#include "rq_core/win32v/rqcore/CharMapUtils.h"

#include <gtest/gtest.h>

#include <string>

using qel::CharMapUtils;

TEST(CharMapUtils, FindCharacterSets)
{
    for (unsigned int const i : {0u, 1u, 2u, 4u})
        CharMapUtils::setDefaultCharset(CHARSETID{i}, 100 + i);
    EXPECT_EQ(CharMapUtils::getDefaultCharset(CHARSETID{2}), 102u);
    // The value set for 4 isn't kept.
    EXPECT_EQ(CharMapUtils::getDefaultCharset(CHARSETID{4}), 0u);

    // For an unknown face the fallback can pick a default: 0x10100 gives the one of 1, and
    // 0x30100, with none set for 3, that of 0.
    struct {
        std::u16string name;
        unsigned int fallback;
        unsigned int charSet;
    } const cases[] = {
        {u"Wing Dings", 0, 0x201D0100},
        {u"8514OEM", 0, 0x11B50100},
        {u"ZapfDingbats BT", 0, 0x20040100},
        {u"Unknown Face", 0x10100, 101},
        {u"Unknown Face", 0x20100, 102},
        {u"Unknown Face", 0x30100, 100},
        {u"", 0, 100},
        {u"zz", 0x14E40100, 0x14E40100},
        {std::u16string(200, u'w'), 7, 7},
    };
    // Taken by value, as the function wants a pointer to text that isn't const.
    for (auto c : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << c.charSet);
        EXPECT_EQ(CharMapUtils::getCharSetFromName(reinterpret_cast<unsigned short*>(c.name.data()), c.fallback), c.charSet);
    }
    EXPECT_EQ(CharMapUtils::getCharSetFromName(nullptr, 7), 7u);
    // Clears the shared defaults for tests that follow.
    for (unsigned int i = 0; i < 3; ++i)
        CharMapUtils::setDefaultCharset(CHARSETID{i}, 0);
}
