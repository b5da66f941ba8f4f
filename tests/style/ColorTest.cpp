/*
 * Checks colours given as RGB words or as hue, saturation and lightness: how they print for style
 * sheets, when they are equal and what a conversion there and back may cost. Both kinds come down
 * to a word with red in the low byte, plus an alpha where 0 is opaque.
 */
#include "rq_core/style/Color.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace qel;

TEST(Color, WritesItselfForStyleSheets)
{
    // The short form needs two equal digits in all three channels, so 0x0A0B0C keeps six. Alpha is
    // turned round: 204 leaves 51 / 255 = 0.2.
    struct {
        unsigned int rgb;
        unsigned char alpha;
        char const* text;
    } const cases[] = {
        {0xFFFFFF, 0, "#FFF"},
        {0xEFCDAB, 0, "#ABCDEF"},
        {0x110000, 0, "#001"},
        {0x0A0B0C, 0, "#0C0B0A"},
        {0x02000080, 0, "#800000"}, // the high byte is no colour
        {0x000080, 128, "rgba(128,0,0,0.498)"},
        {0, 1, "rgba(0,0,0,0.996)"},
        {0, 204, "rgba(0,0,0,0.2)"},
        {0, 255, "rgba(0,0,0,0)"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(textOf(RGBColor(c.rgb, c.alpha).toString()), c.text);
}

TEST(Color, ComparesByWordAndTransparency)
{
    RGBColor const red(255, 0, 0, 7);
    EXPECT_TRUE(red.equals(HSLColor(0, 1, 0.5f, 7)));
    EXPECT_TRUE(HSLColor(red).equals(static_cast<Object const&>(red)));
    EXPECT_FALSE(red.equals(RGBColor(255, 0, 0)));
    // The high byte isn't printed but does count when colours are compared.
    EXPECT_FALSE(red.equals(RGBColor(0x010000FFu, 7)));
    EXPECT_FALSE(red.equals(static_cast<Object const&>(String("#F00"))));
}

TEST(Color, TurnsHueSaturationAndLightnessIntoWords)
{
    // Lightness is multiplied by 255 and cut off, so 0.5 gives 127. At 2 the product is 510, or
    // 0x1FE, and its low byte 0xFE remains.
    struct {
        float hue, saturation, lightness;
        unsigned int rgb;
    } const cases[] = {
        {0, 1, 0.5f, 0x0000FF},
        {120, 1, 0.5f, 0x00FF00},
        {240, 1, 0.5f, 0xFF0000},
        {60, 1, 0.25f, 0x007F7F},
        {0, 0, 0.5f, 0x7F7F7F}, // truncated
        {0, 0, 2, 0xFEFEFE},    // wraps
        {0, 0, 1e30f, 0xFFFFFF},
        {NAN, 0, NAN, 0},
    };
    for (auto const& c : cases)
        EXPECT_EQ(HSLColor(c.hue, c.saturation, c.lightness).getRGB(), c.rgb) << c.hue << ' ' << c.saturation << ' ' << c.lightness;
}

TEST(Color, SurvivesHueSaturationAndLightness)
{
    // The step adds 1, 3 and 7 to the three bytes, which spreads 254 samples over many mixtures.
    for (unsigned int rgb = 0; rgb <= 0xFFFFFF; rgb += 0x010307) {
        unsigned int const back = HSLColor(rgb).getRGB();
        for (int shift = 0; shift < 24; shift += 8) {
            // Cutting off may lose one step in a channel, but must not add one. Greys, below, have
            // to come back exactly.
            int const lost = static_cast<int>(rgb >> shift & 0xFF) - static_cast<int>(back >> shift & 0xFF);
            ASSERT_TRUE(lost == 0 || lost == 1) << std::hex << rgb << " became " << back;
        }
    }
    for (unsigned int grey = 0; grey <= 0xFF; ++grey)
        EXPECT_EQ(HSLColor(grey * 0x010101).getRGB(), grey * 0x010101);
}
