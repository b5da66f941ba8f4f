/*
 * Checks the geometry that glyphs share and the behaviour of single glyphs. A place is a point
 * together with an anchor that says which part of the box lies there, and the helpers reckon from
 * one anchor to another for coordinates that grow either way. On top of this come stored places,
 * client areas, limits and preferred sizes, and the text dump, which uses the same rectangles. The
 * last test pins down the order of the virtual methods.
 */
#include "composition/TestBox.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/MultiGlyph.h"
#include "util/Slots.h"

#include <gtest/gtest.h>

using qel::GlyphPos;
using qel::GlyphUtils;

namespace {

constexpr UQAlignPointtag ANCHORS[] = {UQALIGNPOINT_TOP_LEFT, UQALIGNPOINT_TOP_RIGHT, UQALIGNPOINT_TOP_CENTER, UQALIGNPOINT_BOTTOM_LEFT,
    UQALIGNPOINT_BOTTOM_RIGHT, UQALIGNPOINT_BOTTOM_CENTER, UQALIGNPOINT_MIDDLE_LEFT, UQALIGNPOINT_MIDDLE_RIGHT, UQALIGNPOINT_MIDDLE_CENTER,
    UQALIGNPOINT_BASELINE_LEFT, UQALIGNPOINT_BASELINE_RIGHT, UQALIGNPOINT_BASELINE_CENTER};

}

TEST(GlyphUtils, FindsOnePointOfABoxFromAnother)
{
    EXPECT_EQ(GlyphUtils::offsetX(10, 5, UQALIGNPOINT_TOP_LEFT, UQALIGNPOINT_TOP_CENTER, -1), 8); // a half is cut, then turned round
    EXPECT_EQ(GlyphUtils::offsetX(10, 5, UQALIGNPOINT_TOP_LEFT, UQALIGNPOINT_BOTTOM_LEFT, 1), 10);
    // From the right edge at 10 the box begins at 5, and its middle is 5 + 2 = 7. Halves are
    // always cut from the left or top, so it isn't 10 - 2.
    EXPECT_EQ(GlyphUtils::offsetX(10, 5, UQALIGNPOINT_TOP_RIGHT, UQALIGNPOINT_TOP_CENTER, 1), 7);
    // With a baseline of 0 the box counts as standing on its lower edge: 100 - 20. With 15 in the
    // next line the top lies 15 above the point.
    EXPECT_EQ(GlyphUtils::offsetY(100, 20, 0, UQALIGNPOINT_BASELINE_LEFT, UQALIGNPOINT_TOP_LEFT, 1), 80);
    EXPECT_EQ(GlyphUtils::offsetY(100, 20, 15, UQALIGNPOINT_BASELINE_LEFT, UQALIGNPOINT_TOP_LEFT, 1), 85);
    // This number is reckoned from the top edge, so the bottom lies 20 further on.
    EXPECT_EQ(GlyphUtils::offsetY(100, 20, 0, static_cast<UQAlignPointtag>(0x40001), UQALIGNPOINT_BOTTOM_LEFT, 1), 120);

    GDIRECTtag rect;
    // The rectangle follows the direction, so its right side may be smaller than its left.
    GlyphUtils::getGlyphRect(0, 0, 10, 20, UQALIGNPOINT_TOP_LEFT, rect, -1, 1);
    EXPECT_EQ(rect, (GDIRECTtag{0, 0, -10, 20}));
}

TEST(GlyphUtils, ComesBackFromEveryPoint)
{
    // The sizes are odd on purpose of the check: a half must be cut alike there and back, or some
    // pairs would return one pixel off.
    for (UQAlignPointtag from : ANCHORS) {
        for (UQAlignPointtag to : ANCHORS) {
            for (int direction : {1, -1}) {
                int const x = GlyphUtils::offsetX(10, 7, from, to, direction);
                int const y = GlyphUtils::offsetY(20, 9, 6, from, to, direction);
                EXPECT_EQ(GlyphUtils::offsetX(x, 7, to, from, direction), 10);
                EXPECT_EQ(GlyphUtils::offsetY(y, 9, 6, to, from, direction), 20);
            }
        }
    }
}

TEST(GlyphUtils, MovesARectangleToTheAnchor)
{
    TestBox box(40, 20);
    struct {
        UQAlignPointtag anchor;
        int dx;
        int dy;
    } const cases[] = {
        {UQALIGNPOINT_TOP_LEFT, 0, 0},
        {UQALIGNPOINT_MIDDLE_CENTER, 20, 10},
        {UQALIGNPOINT_BOTTOM_RIGHT, 40, 20},
        {UQALIGNPOINT_BASELINE_RIGHT, 0, 0},
    };
    // The rectangle moves back by the distance from its top left corner to the anchor, 20 and 10
    // for the middle of 40 by 20. A baseline anchor leaves it where it is, even sideways.
    for (auto const& c : cases) {
        SCOPED_TRACE(c.anchor);
        GDIRECTtag rect{0, 0, 40, 20};
        GlyphUtils::adjustAnchorPoint(box, c.anchor, rect.left, rect.top, rect.right, rect.bottom);
        EXPECT_EQ(rect, (GDIRECTtag{-c.dx, -c.dy, 40 - c.dx, 20 - c.dy}));
    }
}

TEST(GlyphUtils, FindsTheClientArea)
{
    struct {
        UQAlignPointtag anchor;
        int xDir;
        int yDir;
        GDIRECTtag rect;
    } const cases[] = {
        {UQALIGNPOINT_TOP_LEFT, 1, 1, {501, 702, 597, 746}},
        {UQALIGNPOINT_BOTTOM_RIGHT, 1, 1, {401, 652, 497, 696}},
        {UQALIGNPOINT_MIDDLE_CENTER, 1, 1, {451, 677, 547, 721}},
        {UQALIGNPOINT_TOP_LEFT, -1, -1, {499, 698, 403, 654}},
        {UQALIGNPOINT_BOTTOM_RIGHT, -1, -1, {599, 748, 503, 704}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(std::to_string(c.anchor) + ", " + std::to_string(c.xDir));
        qel::MultiGlyph box(c.xDir, c.yDir);
        box.setSize(100, 50);
        // The padding lies inside the 100 by 50 set before. From 500, 700 the client area
        // therefore runs from 501, 702 to 500 + 100 - 3 = 597 and 700 + 50 - 4 = 746. Anchored at
        // the bottom right, the box first moves back by its whole size.
        box.editBorder()->editPadding() = qel::LengthRect(1, 2, 3, 4, UQLINEARUNITS_PX);
        GDIRECTtag rect;
        GlyphUtils::getClientRect(box, 500, 700, c.anchor, rect, c.xDir, c.yDir);
        EXPECT_EQ(rect, c.rect);
    }
}

TEST(GlyphPos, KeepsItsAnchorWhenItMoves)
{
    TestBox box(40, 20);
    GlyphPos pos(box, 1, 2);
    pos.anchor = UQALIGNPOINT_BOTTOM_RIGHT;
    // The given point is for the top left corner, but what is stored is the point of the entry's
    // own anchor: 100 + 40 and 50 + 20.
    pos.setPos(100, 50, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(pos.point, (GDIPOINTtag{140, 70}));
    EXPECT_EQ(pos.anchor, UQALIGNPOINT_BOTTOM_RIGHT);
}

TEST(SimpleGlyph, TakesSizesWithinItsLimits)
{
    TestSimpleBox box;
    box.setWidth(-5);
    box.setWidth(7);
    box.setWidth(7);
    EXPECT_EQ(box.width(), 7);
    // Neither the negative width nor the repeated 7 counts as a change.
    EXPECT_EQ(box.sizeChanges, 1);

    // Limits change the size at once and don't hold later.
    box.setMinWidth(50);
    EXPECT_EQ(box.width(), 50);
    box.setWidth(20);
    EXPECT_EQ(box.width(), 20);
    box.setMaxWidth(-1);
    EXPECT_EQ(box.width(), 20);
    box.setMaxWidth(10);
    EXPECT_EQ(box.width(), 10);

    box.sizeChanges = 0;
    // Raises both sides but reports one change, so whoever listens reacts once.
    box.setMinSize(30, 40);
    EXPECT_EQ(box.sizeChanges, 1);
    // The width has no limit with -1, and the height goes down to 15 even though the minimum set
    // before is 40: the limit set last wins.
    box.setMaxSize(-1, 15);
    EXPECT_EQ(box.width(), 30);
    EXPECT_EQ(box.height(), 15);
}

TEST(SimpleGlyph, HasItsPreferredSizeUntilOneIsSet)
{
    TestSimpleBox box;
    box.setPrefSize(25, 35);
    EXPECT_EQ(box.width(), 25);
    EXPECT_EQ(box.height(), 35);
    EXPECT_EQ(box.sizeChanges, 0);
    // The width already comes from the first preference, and a later one doesn't alter it.
    box.setPrefWidth(60);
    EXPECT_EQ(box.width(), 25);
}

TEST(Glyph, DumpsItselfAndWhatLiesInIt)
{
    TestBox box(40, 20);
    std::string const size = "Size:      40, 20\nMin Size:  0, 0\nMax Size:  -1, -1\nPref Size: 40, 20\n";
    // The first line is the type's name as GCC and Clang encode it, with its length in front, so
    // other compilers may give another text. The cast reaches the toString() that takes no
    // position.
    EXPECT_STREQ(static_cast<qel::Object const&>(box).toString().value(), ("7TestBox\nBounding Rect: (0,0) -> (40,20)\n" + size).c_str());

    qel::MultiGlyph parent(1, 1);
    parent.setSize(100, 60);
    parent.addChild(box, 50, 40)->anchor = UQALIGNPOINT_MIDDLE_CENTER;
    // The child's middle lies at 1000 + 50, 40, so its box begins at 1050 - 20 = 1030 and 40 - 10
    // = 30. What lies inside a glyph is indented by a tab.
    std::string const dump = parent.toString(1000, 0).value();
    std::string const own = "N3qel10MultiGlyphE\nBounding Rect: (1000,0) -> (1100,60)\nSize:      100, 60\nMin Size:  0, 0\n"
                            "Max Size:  -1, -1\nPref Size: 0, 0\nClient Rect: (1000,0) -> (1100,60)\nClient Size: 100, 60\n\n";
    EXPECT_EQ(dump.substr(0, own.size()), own);
    EXPECT_NE(dump.find("7TestBox\n\tBounding Rect: (1030,30) -> (1070,50)\n"), std::string::npos) << dump;
}

TEST(Glyph, OperationsKeepTheirPlaces)
{
    using qel::CompoundGlyph;
    using qel::Glyph;
    // Places are counted from this method on, so what a base class puts before it doesn't matter.
    // Adding, removing or moving a virtual method shifts those behind it, and code built against
    // the old order would then call the wrong one.
    std::size_t const first = slotOf(&Glyph::width);
    EXPECT_EQ(slotOf(&Glyph::height) - first, 6u);
    EXPECT_EQ(slotOf(&Glyph::render) - first, 15u);
    // The cast picks one of several methods of this name, whose address would otherwise be
    // ambiguous.
    EXPECT_EQ(slotOf(static_cast<qel::String& (Glyph::*)(int, int)>(&Glyph::toString)) - first, 16u);
    EXPECT_EQ(slotOf(&CompoundGlyph::childCount) - first, 19u);
    EXPECT_EQ(slotOf(&CompoundGlyph::clientHeight) - first, 28u);
    EXPECT_EQ(slotOf(&qel::MultiGlyph::layout) - first, 29u);
    EXPECT_EQ(slotOf(&qel::MultiGlyph::contentsChanged) - first, 30u);
}
