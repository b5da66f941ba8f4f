/*
 * Checks a glyph that puts a border round one child and takes its size from both. A size given to
 * the border goes on to the child less the insets, so the child's own limits decide what becomes
 * of it. Drawing is watched from two sides: the border renderer notes the frame or the page notes
 * its calls, and the child notes where it was drawn. Children and renderers are declared before
 * the border that refers to them, so they outlive it.
 */
#include "rq_core/composition/BorderGlyph.h"

#include "composition/TestBorderRenderer.h"
#include "composition/TestBox.h"
#include "rq_core/vector/VectorBorderRenderer.h"
#include "svg/SvgSimpleVect.h"
#include "util/Throws.h"

using qel::BorderGlyph;

namespace {

/// 10 1/4 pixels at the left and at the top, 10 1/2 at the right and at the bottom.
void setBrokenInsets(BorderGlyph& border)
{
    // Opposite sides add up to 20.75, and the tests expect 20: the broken part of the sum is cut,
    // not rounded up.
    border.editBorder().editMargin() = qel::LengthRect(10.25f, 10.25f, 10.5f, 10.5f, UQLINEARUNITS_PX);
}

}

TEST(BorderGlyph, IsAsLargeAsItsChildAndTheBorder)
{
    TestBox child(100, 50);
    child.minimum = {10, 5};
    BorderGlyph border(1, 1);
    setBrokenInsets(border);
    EXPECT_EQ(border.width(), 20);
    border.setWidth(500); // there is no child to take it
    EXPECT_EQ(border.width(), 20);

    border.setChild(child);
    EXPECT_EQ(border.width(), 120);
    EXPECT_EQ(border.minimumHeight(), 25);
    EXPECT_EQ(border.preferredWidth(0), 120);
    EXPECT_EQ(border.maximumWidth(), -1);
    EXPECT_EQ(border.clientLeft(), 10);
    EXPECT_EQ(border.clientRight(), 110);
    // Not 99, or the child would lose a pixel at each layout.
    EXPECT_EQ(border.clientWidth(), 100);
    EXPECT_EQ(child.width(), 100);
    EXPECT_EQ(child.height(), 50);
}

TEST(BorderGlyph, SizesItsChildWithItself)
{
    TestBox child(100, 50);
    child.minimum = {10, 5};
    child.maximum = {90, -1};
    BorderGlyph border(1, 1, child);
    setBrokenInsets(border);
    border.setWidth(70);
    EXPECT_EQ(border.width(), 70);
    EXPECT_EQ(child.width(), 50);
    // A width of 0 less the insets lies below zero, so the child stops at its minimum of 10. The
    // height has room: 40 - 20 leaves it 20.
    border.setSize(0, 40);
    EXPECT_EQ(child.width(), 10);
    EXPECT_EQ(border.height(), 40);
    border.setWidth(1000);
    EXPECT_EQ(child.width(), 90);
}

TEST(BorderGlyph, HoldsOneChild)
{
    TestBox child(100, 50);
    TestBorderRenderer renderer;
    BorderGlyph border(1, 1, child);
    setBrokenInsets(border);
    border.setBorderRenderer(&renderer);
    // The border is 120 by 70 and hangs by its top right corner, so the frame runs from 200 - 120
    // = 80 to 200. The child lies 10 further in on both axes.
    border.render(200, 100, UQALIGNPOINT_TOP_RIGHT);
    EXPECT_EQ(renderer.frames, (std::vector<GDIRECTtag>{{80, 100, 200, 170}}));
    EXPECT_EQ(child.drawn, (std::vector<TestBox::Drawn>{{90, 110, UQALIGNPOINT_TOP_LEFT}}));

    // With a child present, indexes below 1 all mean that child, while 1 is refused. Without a
    // child even 0 is refused.
    EXPECT_EQ(border.childAt(-3), &child);
    EXPECT_EQ(border.childPosAt(0), (GDIPOINTtag{0, 0}));
    EXPECT_EQ(border.childAnchorPointAt(7), UQALIGNPOINT_TOP_LEFT);
    expectException(15, "BorderGlyph may only have one child", [&] { border.childAt(1); });
    EXPECT_EQ(border.removeChild(), &child);
    EXPECT_EQ(border.removeChild(), nullptr);
    EXPECT_EQ(border.childCount(), 0);
    expectException(15, "BorderGlyph may only have one child", [&] { border.childPosAt(0); });
}

TEST(BorderGlyph, ItsSidesFollowTheDirectionsOfThePage)
{
    struct {
        int xDir;
        int yDir;
        std::vector<std::string> calls;
        GDIPOINTtag child;
    } const cases[] = {
        {1, 1, {"rect 1 2 27 26, brush #F00", "line 1 2 27 2, pen #000 2"}, {1, 4}},
        {-1, 1, {"rect -27 2 -1 26, brush #F00", "line -27 2 -1 2, pen #000 2"}, {-1, 4}},
        {1, -1, {"rect 1 -26 27 -2, brush #F00", "line 1 -4 27 -4, pen #000 2"}, {1, -4}},
        {-1, -1, {"rect -27 -26 -1 -2, brush #F00", "line -27 -4 -1 -4, pen #000 2"}, {-1, -4}},
    };
    // The margins and the top line of 2 make the child start at 1 and 2 + 2 = 4. A direction of -1
    // turns the sign of each coordinate, and rectangles and lines still name the smaller
    // coordinate first, so the line at 2 becomes one at -4 and not at -2.
    for (auto const& c : cases) {
        SvgSimpleVect page;
        qel::VectorBorderRenderer renderer(page);
        TestBox child(26, 22);
        BorderGlyph border(c.xDir, c.yDir, child);
        border.editBorder().editMargin() = qel::LengthRect(1, 2, 3, 4, UQLINEARUNITS_PX);
        border.editBorder().editBorder().editTop().set(0, 0, 2, UQLINEARUNITS_PX, UQBORDERSTYLE_SOLID, false);
        border.editBorder().editFill() = qel::Brush(0xFFu);
        border.setBorderRenderer(&renderer);
        border.render(0, 0, UQALIGNPOINT_TOP_LEFT);
        EXPECT_EQ(page.calls, c.calls);
        EXPECT_EQ(child.drawn, (std::vector<TestBox::Drawn>{{c.child.x, c.child.y, UQALIGNPOINT_TOP_LEFT}}));
    }
}
