/*
 * Exercises a list of colours with an alpha value for each and the lookup that turns a document's
 * colour into a real one. Changes to the list take effect on its hash and on the HSL colours that
 * it keeps for reuse. Bad counts are tolerated, whereas bad indices throw.
 */
#include "rq_core/style/Palette.h"

#include "util/Throws.h"

#include <gtest/gtest.h>

#include <climits>

using namespace qel;

TEST(Palette, ResolvesColorsOfDocuments)
{
    unsigned int const colors[] = {0x112233, 0x02445566};
    Palette palette;
    palette.setPalette(colors, 2);
    struct {
        // The top byte decides: 1 makes the rest an index, which gives 0 when past the end; 2 is
        // stripped, leaving the colour; 0 and 5 pass unchanged. An entry found by index is
        // returned as it is, even with a top byte of 2.
        unsigned int color;
        unsigned int resolved;
    } const cases[] = {
        {0x01000000, 0x112233},
        {0x01000001, 0x02445566}, // once is enough
        {0x01000002, 0},
        {0x01FFFFFF, 0},
        {0x02ABCDEF, 0xABCDEF},
        {0xABCDEF, 0xABCDEF},
        {0x05000001, 0x05000001},
    };
    for (auto const& c : cases)
        EXPECT_EQ(palette.resolveColor(c.color), c.resolved) << std::hex << c.color;
}

TEST(Palette, GrowsAndCopies)
{
    Palette palette;
    for (unsigned int i = 0; i < 70; ++i)
        palette.addColor(i, static_cast<unsigned char>(i));
    Palette copy(palette);
    EXPECT_TRUE(copy.equals(palette));
    EXPECT_EQ(copy.hashCode(), palette.hashCode());
    copy = *&copy;
    ASSERT_EQ(copy.count(), 70);
    EXPECT_EQ(copy.color(69), 69u);
    EXPECT_EQ(copy.alpha(69), 69);

    copy.setAlpha(3, 4);
    EXPECT_FALSE(copy.equals(static_cast<Object const&>(palette)));
    EXPECT_NE(copy.hashCode(), palette.hashCode());

    unsigned int const colors[] = {1, 2};
    copy.setPalette(colors, 2);
    copy.addColors(colors, 2);
    // A negative count adds nothing here, but makes setPalette empty the list below.
    copy.addColors(colors, -1);
    EXPECT_EQ(copy.count(), 4);
    // Colours that come without an alpha get 0.
    EXPECT_EQ(copy.alpha(1), 0);
    copy.setPalette(colors, -1);
    EXPECT_TRUE(copy.equals(Palette()));
}

TEST(Palette, KeepsHSLColorsUntilItChanges)
{
    unsigned int const colors[] = {0, 0xFF, 0xFF00};
    Palette palette;
    palette.setPalette(colors, 3);
    HSLColor const& green = palette.hslColor(2);
    EXPECT_EQ(green.hue(), 120);
    EXPECT_EQ(&palette.hslColor(2), &green);
    // The kept HSL colour is out of date now, so it is fetched again instead of being read through
    // the old reference.
    palette.setAlpha(2, 9);
    EXPECT_EQ(palette.hslColor(2).alpha(), 9);

    // The nearest indices outside 0 to 2, and the extremes.
    for (int const i : {-1, 3, INT_MIN, INT_MAX}) {
        expectException(15, "Invalid palette index", [&] { palette.hslColor(i); });
        expectException(15, "Invalid palette index", [&] { palette.setAlpha(i, 1); });
    }
}
