/*
 * Checks that a Character's text comes from its low byte, while the hash code and equality use the
 * whole unit.
 */
#include "rq_core/util/Character.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::Character;

TEST(Character, ShowsItsLowByte)
{
    EXPECT_EQ(textOf(Character(0x0141).toString()), "A");
    EXPECT_EQ(textOf(Character(0x0100).toString()), "");
    EXPECT_EQ(Character(0x0141).hashCode(), 0x0141);
    EXPECT_TRUE(Character(u'A').equals(Character(u'A')));
    EXPECT_FALSE(Character(u'A').equals(Character(0x0141)));
}
