/*
 * Renders box borders into recorders that keep each call as a string, and compares coordinates,
 * colours and pen widths. line() makes one side and boxOf() puts four of them together. callsFor()
 * draws the box through both the simple and the stream interface and expects the same calls, so
 * its users test the two at once. The later tests draw on larger pages to see how stripes are
 * divided and which side owns a corner.
 */
#include "rq_core/vector/VectorBorderRenderer.h"

#include "rq_core/style/BoxStyle.h"
#include "svg/SvgSimpleVect.h"
#include "svg/SvgVect.h"

#include <gtest/gtest.h>

#include <limits>

using Calls = std::vector<std::string>;

namespace {

// The style is a plain int, so that values which combine several styles, such as 0x402, can be
// tried as well.
qel::BorderStyle line(int style, float width, unsigned int color = 0)
{
    qel::BorderStyle border;
    border.set(color, 0, width, UQLINEARUNITS_PX, static_cast<UQBorderStyletag>(style), false);
    return border;
}

Calls callsFor(qel::BoxStyle const& box)
{
    SvgSimpleVect simple;
    qel::VectorBorderRenderer(simple).renderBorderFrame(box, 110, 60, 10, 10); // the corners in any order
    SvgVect stream;
    qel::VectorBorderRenderer(stream).renderBorderFrame(box, 10, 10, 110, 60);
    EXPECT_EQ(simple.calls, stream.calls);
    return simple.calls;
}

qel::BoxStyle boxOf(
    qel::BorderStyle const& left, qel::BorderStyle const& top, qel::BorderStyle const& right, qel::BorderStyle const& bottom)
{
    qel::BoxStyle box;
    box.editBorder().editLeft() = left;
    box.editBorder().editTop() = top;
    box.editBorder().editRight() = right;
    box.editBorder().editBottom() = bottom;
    return box;
}

/// At the upper left corner: the side that runs through it, "-" or "|", or "+" where their lines join.
char const* cornerOf(int left, int top)
{
    // Keeps the start of the last long line in each direction. On a page of 1000 with sides of
    // 100, the long lines are those of the sides themselves.
    struct : SvgSimpleVect {
        void line(int x1, int y1, int x2, int y2, qel::Pen const*) override
        {
            // Shorter lines belong to the corner.
            if (x2 - x1 > 500)
                acrossFrom = x1;
            if (y2 - y1 > 500)
                downFrom = y1;
        }
        int acrossFrom = 0;
        int downFrom = 0;
    } page;
    qel::BorderStyle const none;
    qel::VectorBorderRenderer(page).renderBorderFrame(boxOf(line(left, 100), line(top, 100), none, none), 0, 0, 1000, 1000);
    // A line that runs through the corner starts at the edge or half a width outside it, hence the
    // test for 0 or less. If both sides start further in, short lines join them. The top side is
    // asked first.
    return page.acrossFrom <= 0 ? "-" : page.downFrom <= 0 ? "|" : "+";
}

}

TEST(VectorBorderRenderer, DrawsLines)
{
    qel::BorderStyle const none;
    qel::BorderStyle const solid = line(8, 3);
    // A double side of 9 is split into three parts of 3: lines at 10 and 16 with a gap between
    // them.
    qel::BorderStyle const twice = line(UQBORDERSTYLE_DOUBLE, 9);
    // With a width of 4 the right side lies at 110 - 4 = 106. The lines above and below run from
    // 10 - 2 = 8 to 106 + 2 = 108, and those at the sides fit between them, from 10 + 2 = 12 to 56
    // - 2 = 54.
    qel::BorderStyle const red = line(UQBORDERSTYLE_SOLID, 4, 0xFF);
    qel::BorderStyle const blue = line(UQBORDERSTYLE_SOLID, 4, 0xFF0000);
    // With a width of 3 the ends would be 10 - 1.5 = 8.5 and 107 + 1.5 = 108.5; they are moved
    // outwards to 8 and 109.
    qel::BorderStyle const redOdd = line(UQBORDERSTYLE_SOLID, 3, 0xFF);
    qel::BorderStyle const blueOdd = line(UQBORDERSTYLE_SOLID, 3, 0xFF0000);
    // Combines two styles that are drawn when they stand alone. Such a side draws nothing and,
    // unlike one of UQBORDERSTYLE_NONE, takes up no room: a line below it still runs from 10 to
    // 110.
    qel::BorderStyle const unknown = line(0x402, 5);
    // The box spans 10, 10 to 110, 60. Four equal solid sides of 3 become a single rectangle,
    // whose far corner is 110 - 3 = 107 and 60 - 3 = 57.
    struct {
        qel::BoxStyle box;
        Calls calls;
    } const cases[] = {
        {boxOf(solid, solid, solid, solid), {"rect 10 10 107 57, pen #000 3"}},
        {boxOf(none, twice, none, none), {"line 10 10 110 10, pen #000 3", "line 10 16 110 16, pen #000 3"}},
        {boxOf(unknown, unknown, unknown, unknown), {}},
        // Lines lie with their middle on the first edge of their stripe, and end at the edges of the others.
        {boxOf(red, blue, red, blue),
            {"line 8 10 108 10, pen #00F 4", "line 8 56 108 56, pen #00F 4", "line 10 12 10 54, pen #F00 4",
                "line 106 12 106 54, pen #F00 4"}},
        // With odd widths lines end half a unit beyond the edge, so that no gap stays open.
        {boxOf(redOdd, blueOdd, redOdd, blueOdd),
            {"line 8 10 109 10, pen #00F 3", "line 8 57 109 57, pen #00F 3", "line 10 11 10 56, pen #F00 3",
                "line 107 11 107 56, pen #F00 3"}},
        // Lines that don't share the width of their side evenly leave a rest, which must not stay open either.
        {boxOf(none, line(UQBORDERSTYLE_DOUBLE, 5), red, line(UQBORDERSTYLE_HAIRLINE, 5)),
            {"line 10 10 108 10, pen #000 1", "line 10 12 108 12, pen #000 1", "line 10 55 108 55, pen #000 0",
                "line 106 12 106 55, pen #F00 4"}},
        {boxOf(red, none, line(UQBORDERSTYLE_DOUBLE, 5), blue),
            {"line 8 56 108 56, pen #00F 4", "line 10 10 10 54, pen #F00 4", "line 105 10 105 54, pen #000 1",
                "line 107 10 107 54, pen #000 1"}},
        // A side that isn't drawn keeps its width free.
        {boxOf(line(UQBORDERSTYLE_NONE, 20), red, line(UQBORDERSTYLE_NONE, 30), line(UQBORDERSTYLE_NONE, 5)),
            {"line 30 10 80 10, pen #F00 4"}},
        {boxOf(red, line(UQBORDERSTYLE_NONE, 20), none, line(UQBORDERSTYLE_NONE, 10)), {"line 10 30 10 50, pen #F00 4"}},
        {boxOf(unknown, unknown, none, red), {"line 10 56 110 56, pen #F00 4"}},
        // A single line above wins over double ones at the sides.
        {boxOf(twice, line(UQBORDERSTYLE_DASHED, 1), none, none),
            {"line 8 10 110 10, pen #000 1 style 1", "line 10 10 10 60, pen #000 3", "line 16 10 16 60, pen #000 3"}},
    };
    // The difference of the pointers is the index of the case that failed.
    for (auto const& c : cases)
        EXPECT_EQ(callsFor(c.box), c.calls) << &c - cases;
}

TEST(VectorBorderRenderer, DrawsEachStyleWithItsOwnLines)
{
    // The position counts from the outer edge of the top side. A width of 420 divides evenly by 2
    // to 7, so all the stripes come out whole: for 0x400 they are a half at 0 and a quarter at
    // 315, with a gap of a quarter between.
    struct Stripe {
        int position;
        int width;
    };
    struct {
        int style;
        UQPenStyletag pen;
        std::vector<Stripe> stripes; ///< of a side that is 420 wide
        char const* corners;         ///< with a solid side, a dashed one and one of its own style
    } const cases[] = {
        {0, UQPENSTYLE_SOLID, {{0, 420}}, "-|-"},
        {0x1, UQPENSTYLE_NONE, {}, ""},
        {0x2, UQPENSTYLE_SOLID, {{0, 140}, {280, 140}}, "-|+"},
        {0x4, UQPENSTYLE_SOLID, {{0, 0}}, "-|-"},
        {0x8, UQPENSTYLE_SOLID, {{0, 420}}, "|||"},
        {0x10, UQPENSTYLE_INSIDE_FRAME, {{0, 420}}, "-|-"},
        {0x20, UQPENSTYLE_DOT, {{0, 420}}, "---"},
        {0x40, UQPENSTYLE_NONE, {}, ""}, // no style
        {0x80, UQPENSTYLE_DASH, {{0, 420}}, "---"},
        {0x100, UQPENSTYLE_DASH_DOT, {{0, 420}}, "---"},
        {0x200, UQPENSTYLE_DASH_DOT_DOT, {{0, 420}}, "---"},
        {0x400, UQPENSTYLE_SOLID, {{0, 210}, {315, 105}}, "-|+"},
        {0x800, UQPENSTYLE_SOLID, {{0, 105}, {210, 210}}, "-|+"},
        {0x1000, UQPENSTYLE_SOLID, {{0, 70}, {140, 140}, {350, 70}}, "-|+"},
        {0x2000, UQPENSTYLE_SOLID, {{0, 120}, {180, 60}, {300, 120}}, "-|+"},
        {0x4000, UQPENSTYLE_SOLID, {{0, 168}, {252, 168}}, "-|+"},
    };
    qel::BorderStyle const none;
    for (auto const& c : cases) {
        SCOPED_TRACE(c.style);
        Calls above;
        for (Stripe const& stripe : c.stripes) {
            std::string const y = std::to_string(stripe.position);
            std::string const pen = ", pen #000 " + std::to_string(stripe.width);
            // The recorder names a pen style only if it isn't solid, so the expected text does the
            // same.
            above.push_back("line 0 " + y + " 1000 " + y + pen + (c.pen == UQPENSTYLE_SOLID ? "" : " style " + std::to_string(c.pen)));
        }
        SvgSimpleVect page;
        qel::VectorBorderRenderer(page).renderBorderFrame(boxOf(none, line(c.style, 420), none, none), 0, 0, 1000, 1000);
        EXPECT_EQ(page.calls, above);

        std::string corners;
        // The style under test is the top side and meets three left sides in turn. For 0x2, "-\|+"
        // means that it runs over a solid side, gives way to a dashed one and joins one of its own
        // kind. Styles without stripes leave no corner to ask about.
        for (int const left : {int{UQBORDERSTYLE_SOLID}, int{UQBORDERSTYLE_DASHED}, c.style})
            corners += c.stripes.empty() ? "" : cornerOf(left, c.style);
        EXPECT_EQ(corners, c.corners);
    }
}

TEST(VectorBorderRenderer, LeavesMarginsFree)
{
    qel::BorderStyle const solid = line(UQBORDERSTYLE_SOLID, 2);
    qel::BoxStyle box = boxOf(solid, solid, solid, solid);
    box.editFill() = qel::Brush(0xFFu);
    // The box shrinks to 10 + 5 = 15, 110 - 7 = 103 and 60 - 8 = 52, and at the top 16.75 is cut
    // to 16. The fill covers this whole area, while the rectangle of the border ends one pen width
    // of 2 earlier.
    box.editMargin() = qel::LengthRect(5, 6.75f, 7, 8, UQLINEARUNITS_PX);
    EXPECT_EQ(callsFor(box), (Calls{"rect 15 16 103 52, brush #F00", "rect 15 16 101 50, pen #000 2"}));
    // Margins of 50 use up the whole width of 100, so not even the fill is drawn.
    box.editMargin().set(50, UQLINEARUNITS_PX);
    EXPECT_EQ(callsFor(box), Calls()); // nothing is left
}

TEST(VectorBorderRenderer, JoinsSeveralLinesAtTheCorners)
{
    // Stripes are counted from the left or the top. Thick lines therefore lie outside if the left
    // and top sides have the thick stripe first and the right and bottom ones have it last. A side
    // of 8 splits into 4, a gap of 2, and 2.
    qel::BorderStyle const thickFirst = line(0x400, 8);
    qel::BorderStyle const thinFirst = line(0x800, 8);
    // Thick lines outside: each line of the frame runs around without a gap.
    Calls const calls = callsFor(boxOf(thickFirst, thickFirst, thinFirst, thinFirst));
    Calls const corners = {
        "line 18 10 8 10, pen #000 4",
        "line 10 10 10 18, pen #000 4", // upper left, outside
        "line 18 16 15 16, pen #000 2",
        "line 16 16 16 18, pen #000 2", // and inside
        "line 102 10 108 10, pen #000 4",
        "line 106 10 106 18, pen #000 4", // upper right
        "line 102 16 103 16, pen #000 2",
        "line 102 16 102 18, pen #000 2",
    };
    // Four corners with four short lines each come first, then two long lines for each of the four
    // sides: 16 + 8 = 24.
    ASSERT_EQ(calls.size(), 24u);
    EXPECT_EQ(Calls(calls.begin(), calls.begin() + 8), corners);
    // The first long line runs just between the corners, from 10 + 8 = 18 to 110 - 8 = 102.
    EXPECT_EQ(calls[16], "line 18 10 102 10, pen #000 4");
}

TEST(VectorBorderRenderer, StopsAtTheEndOfTheCoordinates)
{
    constexpr int LOWEST = std::numeric_limits<int>::min();
    qel::BorderStyle const twice = line(UQBORDERSTYLE_DOUBLE, 9);
    SvgSimpleVect page;
    qel::VectorBorderRenderer::renderBorderFrame(twice, LOWEST, LOWEST, 0, 0, page);
    // The corner line starts at the inner edge, 9 above the lowest int. Its other end would lie
    // half a pen width beyond the edge, which an int can't hold, so it stops at the lowest value.
    EXPECT_EQ(page.calls[0], "line -2147483639 -2147483648 -2147483648 -2147483648, pen #000 3");
}

TEST(VectorBorderRenderer, FillsBoxesThatHaveABorder)
{
    qel::BorderStyle const none;
    qel::BoxStyle box = boxOf(none, none, none, line(UQBORDERSTYLE_SOLID, 2));
    box.editFill() = qel::Brush(0xFFu);
    EXPECT_EQ(callsFor(box), (Calls{"rect 10 10 110 60, brush #F00", "line 10 58 110 58, pen #000 2"}));
    box.editFill().setNull();
    EXPECT_EQ(callsFor(box).size(), 1u);
    // Without any border the fill is not drawn either.
    box = qel::BoxStyle();
    box.editFill() = qel::Brush(0xFFu);
    EXPECT_EQ(callsFor(box), Calls());

    SvgSimpleVect page;
    qel::VectorBorderRenderer::renderBorderFrame(qel::BorderStyle(), 0, 0, 9, 9, page);
    // The default style draws nothing, whereas a style made from a colour gives a solid line of
    // width 1, so the rectangle ends at 9 - 1 = 8.
    qel::VectorBorderRenderer::renderBorderFrame(qel::BorderStyle(0), 0, 0, 9, 9, page);
    EXPECT_EQ(page.calls, Calls{"rect 0 0 8 8, pen #000 1"});
}
