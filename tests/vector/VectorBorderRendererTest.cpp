#include "rq_core/vector/VectorBorderRenderer.h"

#include "rq_core/style/BoxStyle.h"
#include "svg/SvgSimpleVect.h"
#include "svg/SvgVect.h"

#include <gtest/gtest.h>

#include <limits>

using Calls = std::vector<std::string>;

namespace {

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

}

TEST(VectorBorderRenderer, DrawsLines)
{
    qel::BorderStyle const none;
    qel::BorderStyle const solid = line(8, 3);
    qel::BorderStyle const twice = line(UQBORDERSTYLE_DOUBLE, 9);
    qel::BorderStyle const red = line(UQBORDERSTYLE_SOLID, 4, 0xFF);
    qel::BorderStyle const blue = line(UQBORDERSTYLE_SOLID, 4, 0xFF0000);
    qel::BorderStyle const unknown = line(0x402, 5);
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
        // A single line above wins over double ones at the sides.
        {boxOf(twice, line(UQBORDERSTYLE_DASHED, 1), none, none),
            {"line 9 10 110 10, pen #000 1 style 1", "line 10 11 10 60, pen #000 3", "line 16 11 16 60, pen #000 3"}},
    };
    for (auto const& c : cases)
        EXPECT_EQ(callsFor(c.box), c.calls) << &c - cases;
}

TEST(VectorBorderRenderer, JoinsSeveralLinesAtTheCorners)
{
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
    ASSERT_EQ(calls.size(), 24u);
    EXPECT_EQ(Calls(calls.begin(), calls.begin() + 8), corners);
    EXPECT_EQ(calls[16], "line 18 10 102 10, pen #000 4");
}

TEST(VectorBorderRenderer, StopsAtTheEndOfTheCoordinates)
{
    constexpr int LOWEST = std::numeric_limits<int>::min();
    qel::BorderStyle const twice = line(UQBORDERSTYLE_DOUBLE, 9);
    SvgSimpleVect page;
    qel::VectorBorderRenderer::renderBorderFrame(twice, LOWEST, LOWEST, 0, 0, page);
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
    box = qel::BoxStyle();
    box.editFill() = qel::Brush(0xFFu);
    EXPECT_EQ(callsFor(box), Calls());

    SvgSimpleVect page;
    qel::VectorBorderRenderer::renderBorderFrame(qel::BorderStyle(), 0, 0, 9, 9, page);
    qel::VectorBorderRenderer::renderBorderFrame(qel::BorderStyle(0), 0, 0, 9, 9, page);
    EXPECT_EQ(page.calls, Calls{"rect 0 0 8 8, pen #000 1"});
}
