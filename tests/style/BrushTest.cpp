/*
 * Takes brushes through the styles solid, hatched, pattern, gradient, tile and none. A shared
 * table makes one brush of each style, and several tests run over it to check copying, comparing,
 * writing and the release of an attached native object. The others look at one style closely: how
 * much of a pattern is kept, how gradient stops are sorted and averaged, how a tile follows a
 * transform. A brush owns what it holds, so its setters must also cope with arguments that point
 * into the brush itself.
 */
#include "rq_core/style/Brush.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/style/Palette.h"
#include "rq_core/style/Pen.h"
#include "svg/WrittenCSS.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <cstring>
#include <functional>

using qel::Brush;
using qel::GRADIENT_STOPtag;

namespace {

// The low byte is red and the third is blue.
constexpr unsigned int RED = 0x0000FF;
constexpr unsigned int BLUE = 0xFF0000;
constexpr unsigned int WHITE = 0xFFFFFF;

/// 8 x 8 pixels, of which the upper left one is set.
struct SmallPattern {
    SOPATTERNtag head = {0, 8, 8, 2, 1, 1};
    // A row takes two bytes, of which the picture uses the first. Eight rows make 16 bytes, and
    // with the 24 of the head the whole is 40.
    unsigned char rows[16] = {0x80};
};

constexpr SOGRADIENTtag GRADIENT = {0, 1, 2, 90, 3};
// The stops are out of order and two of them share 50 percent, so sorting has to keep equal
// positions in the order given. The last number is the stop's alpha, where 0 is opaque.
constexpr GRADIENT_STOPtag STOPS[] = {{50, 1, 10}, {0, RED, 20}, {50, 2, 30}, {100, BLUE, 40}};

SOEMBEDDEDOBJECTtag const object = {{1, 2, 3}};
SOTILEINFOtag const tile = {0, 10, 20, 0, 0};

/// One brush of each style.
std::vector<std::pair<char const*, std::function<void(Brush&)>>> const styles = {
    {"solid", [](Brush& brush) { brush.setSolidBrush(RED, 128); }},
    {"hatched", [](Brush& brush) { brush.setHatchedBrush(RED, BLUE, UQBRUSHHATCH_CROSS, 5); }},
    {"pattern", [](Brush& brush) { brush.setPatternBrush(RED, SmallPattern().head, sizeof(SmallPattern)); }},
    {"gradient", [](Brush& brush) { brush.setGradientBrush(GRADIENT, STOPS, 4); }},
    {"tile",
        [](Brush& brush) {
            // The tile has to come before its effect: the effect setter refuses other styles, and
            // setting a tile drops the effect that was there.
            brush.setPlaytagBrush(nullptr, object, tile, 7);
            qel::RenderEffect effect(1);
            effect.grayscale();
            brush.setPlaytagRenderEffect(effect);
        }},
    {"none", [](Brush& brush) { brush.setNull(); }},
};

}

TEST(Brush, CopiesEqualAndHashAlike)
{
    for (auto const& [name, make] : styles) {
        SCOPED_TRACE(name);
        Brush brush;
        make(brush);
        Brush const copy(brush);
        EXPECT_TRUE(copy.equals(static_cast<qel::Object const&>(brush)));
        EXPECT_EQ(copy.hashCode(), brush.hashCode());
        Brush const& same = brush;
        // Assigns the brush to itself. If the old contents were released before the new ones are
        // copied, they would be lost here.
        brush = same;
        EXPECT_TRUE(copy.equals(brush));

        for (auto const& [otherName, makeOther] : styles) {
            Brush other;
            makeOther(other);
            // Both brushes were built separately, so patterns, stops and effects must be compared
            // by content and not by address.
            EXPECT_EQ(brush.equals(other), std::strcmp(name, otherName) == 0) << otherName;
        }
        // The draw mode counts in the comparison and the hash for all styles, even for a brush
        // that is none.
        brush.setVectorDrawMode(UQVectorDrawModetag{7});
        EXPECT_FALSE(copy.equals(brush));
        EXPECT_NE(copy.hashCode(), brush.hashCode());
    }
    Brush brush(nullptr);
    EXPECT_EQ(brush.style(), UQBRUSHSTYLE_NONE);
    brush.setBackgroundAlpha(255); // set now, but the same value
    EXPECT_TRUE(brush.equals(Brush()));
    // The high byte 2 makes no difference here: both brushes are black.
    EXPECT_TRUE(Brush(0).equals(Brush(GDICOLORtag{0x02000000})));
}

TEST(Brush, HashesWhatItCompares)
{
    Brush first, second;
    // The brushes differ in the last argument alone, which neither equals nor the hash takes into
    // account.
    first.setPlaytagBrush(nullptr, object, tile, 1);
    second.setPlaytagBrush(nullptr, object, tile, 2);
    EXPECT_TRUE(first.equals(second));
    EXPECT_EQ(first.hashCode(), second.hashCode());

    SmallPattern pattern;
    first.setPatternBrush(RED, pattern.head, sizeof pattern);
    pattern.rows[1] = 1; // beyond the picture
    second.setPatternBrush(RED, pattern.head, sizeof pattern);
    EXPECT_TRUE(first.equals(second));
    EXPECT_EQ(first.hashCode(), second.hashCode());
    // Byte 14 is the first of the last row and so part of the picture, unlike byte 1 above.
    pattern.rows[14] = 1;
    second.setPatternBrush(RED, pattern.head, sizeof pattern);
    EXPECT_FALSE(first.equals(second));
}

TEST(Brush, TakesItsOwnPartsAsArguments)
{
    Brush brush;
    brush.setPatternBrush(RED, SmallPattern().head, sizeof(SmallPattern));
    // The head and the rows passed in lie in the memory this call replaces, so they must be copied
    // before it is freed.
    brush.setPatternBrush(BLUE, brush.pattern(), brush.patternSize());
    EXPECT_EQ(brush.pattern().height, 8u);
    // The rows follow the head directly in memory.
    EXPECT_EQ(reinterpret_cast<unsigned char const*>(&brush.pattern() + 1)[0], 0x80);

    brush.setGradientBrush(GRADIENT, STOPS, 4);
    brush.setGradientBrush(brush.gradient(), STOPS, 2);
    EXPECT_EQ(brush.gradient().angle, 90u);

    brush.setPlaytagBrush(nullptr, object, tile, 7);
    brush.setPlaytagRenderEffect(qel::RenderEffect(5));
    // The argument is the effect the brush already owns. Deleting it first would leave nothing to
    // copy.
    brush.setPlaytagRenderEffect(*brush.playtagRenderEffect());
    EXPECT_EQ(brush.playtagRenderEffect()->identifier(), 5u);
    Brush const copy(brush);
    // The copy has an effect of its own, so neither brush depends on how long the other lives.
    EXPECT_NE(copy.playtagRenderEffect(), brush.playtagRenderEffect());
    brush.setPlaytagBrush(nullptr, brush.playtagObject(), brush.playtagTile(), 8);
    EXPECT_EQ(brush.playtagObject(), object);
    EXPECT_EQ(brush.playtagRenderEffect(), nullptr);
}

TEST(Brush, KeepsNoMorePatternThanThereIs)
{
    // The height is cut to the whole rows that fit behind the head of 24 bytes. With two bytes a
    // row, 39 leaves 15 bytes and so 7 rows, and 24 leaves none.
    struct {
        SOPATTERNtag head;
        unsigned int size;
        unsigned int height;
    } const cases[] = {
        {{0, 8, 8, 2, 1, 1}, 40, 8}, {{0, 8, 8, 2, 1, 1}, 39, 7}, {{0, 8, 8, 2, 1, 1}, 24, 0},
        {{0, 8, 8, 2, 1, 1}, 12, 0},                                                                  // not even a whole head
        {{0, 8, 0xFFFFFFFF, 0, 1, 1}, 40, 0}, {{0, 0xFFFFFFFF, 2, 8, 0xFFFFFFFF, 0xFFFFFFFF}, 40, 2}, // rows as wide as they are long
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.size);
        SmallPattern pattern;
        pattern.head = c.head;
        Brush brush;
        brush.setPatternBrush(RED, pattern.head, c.size);
        EXPECT_EQ(brush.pattern().height, c.height);
        // A full head is kept even when the caller gave 12 bytes, so pattern() can be read in all
        // cases.
        EXPECT_GE(brush.patternSize(), 24u);
        EXPECT_TRUE(brush.equals(Brush(brush)));
        EXPECT_EQ(brush.hashCode(), Brush(brush).hashCode());
    }
}

TEST(Brush, ABlankSmallPatternIsOneColour)
{
    SmallPattern pattern;
    pattern.rows[0] = 0;
    Brush brush;
    // With a background colour, a small pattern without a set pixel turns into a solid brush of
    // the first colour and keeps the alpha of 9. The overload without a background, below, leaves
    // it a pattern.
    brush.setPatternBrush(RED, BLUE, pattern.head, sizeof pattern, 9);
    EXPECT_TRUE(brush.equals(Brush(RED, 9)));
    brush.setPatternBrush(RED, pattern.head, sizeof pattern);
    EXPECT_EQ(brush.style(), UQBRUSHSTYLE_PATTERN);
}

TEST(Brush, SortsTheStopsOfAGradient)
{
    Brush brush;
    brush.setGradientBrush(GRADIENT, STOPS, 4);
    unsigned int const positions[] = {0, 50, 50, 100}, colors[] = {RED, 1, 2, BLUE};
    ASSERT_EQ(brush.gradientStopCount(), 4u);
    for (unsigned int i = 0; i < 4; ++i) {
        EXPECT_EQ(brush.gradientStopPercent(i), positions[i]);
        EXPECT_EQ(brush.gradientStopColor(i), colors[i]);
    }
    // The alphas of the brush come from the ends after sorting: 20 from the stop at 0 percent, 40
    // from the one at 100.
    EXPECT_EQ(brush.foregroundAlpha(), 20);
    EXPECT_EQ(brush.backgroundAlpha().value(), 40);
    expectException(15, "Invalid stop index", [&] { brush.gradientStopColor(4); });

    // Without stops there is no end to take an alpha from, so the 20 from before stays and the
    // average is 0.
    brush.setGradientBrush(GRADIENT, nullptr, 0);
    EXPECT_EQ(brush.foregroundAlpha(), 20);
    EXPECT_EQ(brush.gradientAverageColor(), 0u);
    // Nothing is compared afterwards: the call passes if it copes with a gradient that has no end
    // stops to recolour.
    brush.setForegroundColor(BLUE);
}

TEST(Brush, AveragesGradients)
{
    // Stretches between stops count by their length, and the result is cut off: black to white
    // gives 127.5 and so 0x7F, and so does going to white and back.
    struct {
        std::vector<GRADIENT_STOPtag> stops;
        unsigned int average;
    } const cases[] = {
        {{{0, RED}}, RED}, {{{0, 0}, {100, WHITE}}, 0x7F7F7F}, {{{0, 0}, {50, WHITE}, {100, 0}}, 0x7F7F7F},
        {{{0, 0}, {300, WHITE}, {4000000000u, RED}}, 0}, // the middle lies beyond the end
    };
    for (auto const& c : cases) {
        Brush brush;
        brush.setGradientBrush(GRADIENT, c.stops.data(), static_cast<unsigned int>(c.stops.size()));
        EXPECT_EQ(brush.gradientAverageColor(), c.average);
    }
}

TEST(Brush, ColoursMoveTheEndsOfAGradient)
{
    for (bool isReversed : {false, true}) {
        SOGRADIENTtag gradient = GRADIENT;
        // The top bit of the kind swaps the ends: the foreground then moves the last stop in place
        // of the first.
        gradient.kind = isReversed ? 0x80000000 : 0;
        Brush brush;
        brush.setGradientBrush(gradient, STOPS, 4);
        brush.setForegroundColor(0);                // which it is already
        EXPECT_EQ(brush.gradientStopColor(0), RED); // so nothing happens
        unsigned int const colors[] = {0x123456, 0x654321};
        qel::Palette palette;
        palette.setPalette(colors, 2);
        // Index 1 of the palette is 0x654321. The far end changes too, to the white background
        // colour, so the stop's earlier colour is lost.
        brush.setForegroundColor(0x01000001, &palette);
        EXPECT_EQ(brush.gradientStopColor(isReversed ? 3 : 0), 0x654321u);
        EXPECT_EQ(brush.gradientStopColor(isReversed ? 0 : 3), WHITE);
    }
}

TEST(Brush, StandsForOneColour)
{
    // Hatch 0 stands for the background and 5 for the foreground. Hatch 13 mixes them by alpha:
    // 100 leaves 155 parts of each colour, and for white on white the sum of 310 stops at 255.
    struct {
        int hatch;
        unsigned int foreground, background;
        unsigned char alpha;
        unsigned int color;
    } const cases[] = {
        {0, RED, BLUE, 0, BLUE}, {5, RED, BLUE, 0, RED}, {13, RED, BLUE, 0, RED}, {13, RED, BLUE, 255, BLUE},
        {13, RED, BLUE, 100, 0x9B009B}, // 155 of each
        {13, WHITE, WHITE, 100, WHITE}, // not more than white
    };
    for (auto const& c : cases) {
        Brush brush;
        brush.setHatchedBrush(c.foreground, c.background, UQBrushHatchtag{c.hatch}, c.alpha);
        EXPECT_EQ(brush.solidColor(), c.color);
    }
}

TEST(Brush, ReadsLogRecords)
{
    // A solid record's alpha isn't taken over: the brush equals an opaque one in spite of the 200.
    Brush brush(GDILOGBRUSHtag{0, 0x12, 0x34, 0x56, 200, 0});
    EXPECT_TRUE(brush.equals(Brush(0x563412)));
    // The hatch is translated, here from 2 to 4. The record's white is passed over and the
    // foreground stays as it was, but its alpha of 9 is used.
    brush.setLogBrush({2, 255, 255, 255, 9, 2});
    EXPECT_EQ(brush.hatch(), 4);
    EXPECT_EQ(brush.foregroundColor(), 0x563412u);
    EXPECT_EQ(brush.foregroundAlpha(), 9);
    EXPECT_EQ(brush.backgroundAlpha().value(), 255);
    // Gives the background values that the next record could disturb. Hatch 6 becomes 0, and with
    // it the alpha goes to the background while its colour stays red.
    brush.setBackgroundAlpha(0);
    brush.setBackgroundColor(RED);
    brush.setLogBrush({2, 0, 0, 0, 9, 6});
    EXPECT_EQ(brush.hatch(), 0);
    EXPECT_EQ(brush.backgroundColor(), RED);
    EXPECT_EQ(brush.backgroundAlpha().value(), 9);
    brush.setLogBrush({3});
    EXPECT_EQ(brush.style(), UQBRUSHSTYLE_NONE);
}

TEST(Brush, AnswersOnlyForItsStyle)
{
    Brush brush(RED);
    std::function<void()> const wrongQuestions[] = {
        [&] { brush.hatch(); },
        [&] { brush.pattern(); },
        [&] { brush.gradientStopCount(); },
        [&] { brush.playtagTile(); },
        [&] { brush.setPlaytagRenderEffect(qel::RenderEffect(1)); },
    };
    for (auto const& ask : wrongQuestions)
        expectException(18, "Incorrect brush style", ask);
    // The refused effect must not have changed the brush on its way to the exception.
    EXPECT_TRUE(brush.equals(Brush(RED)));
}

TEST(Brush, LightsAndShadesColours)
{
    // Each byte is multiplied by the second colour as a share of 255, then the third is added:
    // 0xFF * 0x80 / 255 + 2 = 0x82 in the middle. Sums stop at 255, as the next line shows.
    EXPECT_EQ(Brush::setColorLighting(0x80FF40, 0xFF80FF, 0x010203), 0x818243u);
    EXPECT_EQ(Brush::setColorLighting(WHITE, WHITE, WHITE), WHITE);
    EXPECT_EQ(Brush::shadeColor(0x123456, 1), 0x123456u);
    // A factor up to 1 scales each byte, so 0x80 becomes 0x40. One below zero gives black.
    EXPECT_EQ(Brush::shadeColor(0x204080, 0.5f), 0x102040u);
    EXPECT_EQ(Brush::shadeColor(WHITE, -1), 0u);
    EXPECT_EQ(Brush::shadeColor(RED, 2.5f), 0x7F7F7Fu);

    Brush brush;
    brush.setGradientBrush(GRADIENT, STOPS, 4);
    // Multiplying by 0 and adding 0x010101 turns any colour into 0x010101. In a gradient this
    // reaches the stops but not the background colour, in a hatched brush it does reach that.
    brush.setBrushLighting(0, 0x010101);
    EXPECT_EQ(brush.gradientStopColor(3), 0x010101u);
    EXPECT_EQ(brush.backgroundColor(), WHITE);
    brush.setHatchedBrush(RED, BLUE, UQBRUSHHATCH_CROSS);
    brush.setBrushLighting(0, 0x010101);
    EXPECT_EQ(brush.backgroundColor(), 0x010101u);
}

TEST(Brush, ScalesItsTile)
{
    Brush brush;
    brush.setPlaytagBrush(nullptr, object, tile, 7, 3);
    qel::TransformStack stack;
    Brush out(RED);
    // With no stack, an empty one or a mere shift the tile keeps its size, so the call returns
    // false and leaves the output alone.
    EXPECT_FALSE(brush.transform(nullptr, out));
    EXPECT_FALSE(brush.transform(&stack, out));
    stack.pushTranslationTransform(5, 5);
    EXPECT_FALSE(brush.transform(&stack, out));
    qel::TransformStack away;
    away.pushTranslationTransform(-0.5f, 3e8f);
    EXPECT_FALSE(brush.transform(&away, out));
    stack.pushScaleTransform({0, 0}, -2, 3);
    EXPECT_FALSE(Brush(BLUE).transform(&stack, out));
    EXPECT_TRUE(out.equals(Brush(RED)));
    EXPECT_TRUE(brush.transform(&stack, out));
    // The sign of a scale doesn't matter for a size: 10 * 2 and 20 * 3 give 20 by 60.
    EXPECT_EQ(out.playtagTile(), (SOTILEINFOtag{0, 20, 60, 0, 0}));
    EXPECT_EQ(out.foregroundAlpha(), 3);

    // One that is turned becomes as large as the box around it.
    struct {
        int angle; ///< in tenths of a degree
        unsigned int width;
        unsigned int height;
    } const turns[] = {{265, 18, 22}, {900, 20, 10}, {1800, 10, 20}};
    for (auto const& [angle, width, height] : turns) {
        qel::TransformStack turned;
        // At 26.5 degrees the box is 10 * 0.895 + 20 * 0.446 = 17.9 wide and 10 * 0.446 + 20 *
        // 0.895 = 22.4 high, rounded to 18 by 22.
        turned.pushRotationTransform({0, 0}, angle);
        // Starts from the original tile, since a transform that returns false would leave the
        // output as it is.
        out = brush;
        brush.transform(&turned, out);
        EXPECT_EQ(out.playtagTile(), (SOTILEINFOtag{0, width, height, 0, 0})) << angle;
    }
}

TEST(Brush, WritesItself)
{
    struct {
        // The rows follow the order of the styles table and are matched by index, so a style added
        // there needs its row here. Alpha is turned round for CSS: 128 becomes 127 / 255 = 0.498.
        // A gradient prints all its stops with the alpha of the first, 235 / 255 = 0.922.
        char const* text;
        char const* fill;
        char const* stroke;
    } const expected[] = {
        {"rgba(255,0,0,0.498)", "fill:rgba(255,0,0,0.498);fill-rule:evenodd;", "stroke:rgba(255,0,0,0.498);"},
        {"UQBrushStyle UQBrushHatch rgba(255,0,0,0.98) rgba(0,0,255,0.98)", "fill-rule:evenodd;", ""},
        {"UQBrushStyle", "fill-rule:evenodd;", ""},
        {"UQBrushStyle rgba(255,0,0,0.922) 0%%, rgba(1,0,0,0.922) 50%%, rgba(2,0,0,0.922) 50%%, rgba(0,0,255,0.922) 100%%",
            "fill-rule:evenodd;", ""},
        {"UQBrushStyle", "fill-rule:evenodd;", ""},
        {"UQBrushStyle", "fill:none;", "stroke:none;"},
    };
    for (std::size_t i = 0; i < styles.size(); ++i) {
        SCOPED_TRACE(styles[i].first);
        Brush brush;
        styles[i].second(brush);
        EXPECT_EQ(textOf(brush.toString()), expected[i].text);
        EXPECT_EQ(writtenCSS(UQCSSPROPERTY_FILL, brush), expected[i].fill);
        EXPECT_EQ(writtenCSS(UQCSSPROPERTY_STROKE, brush), expected[i].stroke);
    }
    Brush blend;
    blend.setHatchedBrush(RED, BLUE, UQBRUSHHATCH_BACKGROUND);
    // This hatch is all background, so the stroke can be written as one colour, the blue one.
    EXPECT_EQ(writtenCSS(UQCSSPROPERTY_STROKE, blend, true), "stroke:#00F !important;");
    blend.setForegroundAlpha(255);
    // The alpha given here replaces the 255 set just before.
    blend.setPlaytagBrush(nullptr, object, tile, 7, 9);
    EXPECT_STREQ(blend.toString().value(), "UQBrushStyle, alpha=9");
}

// Browsers pass over "none" for a colour, and what an earlier rule says would show.
TEST(Brush, FillsNothingInTheWordsOfTheProperty)
{
    struct {
        UQCSSPropertytag property;
        char const* css;
    } const cases[] = {
        {UQCSSPROPERTY_BACKGROUND, "background:none;"},
        {UQCSSPROPERTY_BACKGROUND_COLOR, "background-color:transparent;"},
        {UQCSSPROPERTY_BORDER_LEFT_COLOR, "border-left-color:transparent;"},
        {UQCSSPROPERTY_COLOR, "color:transparent;"},
        {UQCSSPROPERTY_STOP_COLOR, "stop-color:transparent;"},
    };
    qel::Pen pen(RED);
    // A pen without a line has to choose the same words as an empty brush, so both go through the
    // table.
    pen.setNull();
    for (auto const& c : cases) {
        EXPECT_EQ(writtenCSS(c.property, Brush()), c.css);
        EXPECT_EQ(writtenCSS(c.property, pen), c.css);
    }
}

TEST(Brush, EveryChangeDropsTheNativeObject)
{
    qel::ConcreteLockable native(0, false);
    Brush brush(RED);
    brush.setSysData(native);
    // These values are the ones the brush already has, so the native object must stay locked.
    brush.setForegroundColor(RED);
    brush.setForegroundAlpha(0);
    brush.setVectorDrawMode(UQVECTORDRAWMODE_COPY);
    EXPECT_EQ(native.lockCount(), 1u);
    for (auto const& [name, make] : styles) {
        make(brush);
        EXPECT_EQ(native.lockCount(), 0u) << name;
        // Attached again for the next style. The table ends with none, which the check after the
        // loop relies on.
        brush.setSysData(native);
    }
    brush.setNull(); // it is none already
    EXPECT_EQ(native.lockCount(), 1u);
}
