/*
 * Lays out lines of boxes with known sizes and checks where they end up, mostly through
 * layoutOf(), which gives the position and size of each child as text. A change of the line's size
 * lays the children out again, unless suspendLayout() holds that back until resumeLayout(). Two
 * tests change the minimum of a child during such a pause, so that one layout sees it together
 * with the new size.
 */
#include "rq_core/composition/LinearComposition.h"

#include "composition/TestBox.h"

#include <gtest/gtest.h>

#include <climits>
#include <deque>

using qel::LinearComposition;

namespace {

constexpr auto ROW = UQLINEARDIRECTION_LEFT_TO_RIGHT;
constexpr auto COLUMN = UQLINEARDIRECTION_TOP_TO_BOTTOM;

LinearComposition line(UQLinearDirectiontag direction)
{
    return LinearComposition(1, 1, direction, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
}

}

TEST(LinearComposition, PlacesBoxesAsABrowserDoes)
{
    // From Chromium: a flex container without wrapping, 200 by 30 or for columns 60 by 100. `alignment` runs along the line (flex-start,
    // flex-end, center, space-between) and across it (start, end, center, start).
    struct {
        int direction;
        int alignment;
        // In {0, 4} the boxes take 30 + 60 + 50 = 140 of 200, and the other 60 make two gaps of
        // 30: the boxes start at 0, 60 and 150.
        std::vector<GDIPOINTtag> places;
    } const cases[] = {
        {0, 1, {{0, 0}, {30, 0}, {90, 0}}},
        {0, 2, {{60, 10}, {90, 0}, {150, 20}}},
        {0, 3, {{30, 5}, {60, 0}, {120, 10}}},
        {0, 4, {{0, 0}, {60, 0}, {150, 0}}},
        {1, 1, {{170, 0}, {110, 0}, {60, 0}}},
        {1, 2, {{110, 10}, {50, 0}, {0, 20}}},
        {1, 3, {{140, 5}, {80, 0}, {30, 10}}},
        {1, 4, {{170, 0}, {80, 0}, {0, 0}}},
        {2, 1, {{0, 0}, {0, 20}, {0, 50}}},
        {2, 2, {{30, 40}, {0, 60}, {10, 90}}},
        {2, 3, {{15, 20}, {0, 40}, {5, 70}}},
        {2, 4, {{0, 0}, {0, 40}, {0, 90}}},
        {3, 1, {{0, 80}, {0, 50}, {0, 40}}},
        {3, 2, {{30, 40}, {0, 10}, {10, 0}}},
        {3, 3, {{15, 60}, {0, 30}, {5, 20}}},
        {3, 4, {{0, 80}, {0, 30}, {0, 0}}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(std::to_string(c.direction) + ", " + std::to_string(c.alignment));
        bool const isColumn = c.direction >= COLUMN;
        // Spreading makes sense along the line only; across it the start is asked for instead.
        int const across = c.alignment == UQHORIZALIGN_JUSTIFY ? UQHORIZALIGN_LEFT : c.alignment;
        // The vertical values are the horizontal ones shifted by 16 bits, so one number serves for
        // both axes.
        LinearComposition box(1, 1, static_cast<UQLinearDirectiontag>(c.direction),
            static_cast<UQHorizAligntag>(isColumn ? across : c.alignment),
            static_cast<UQVertAligntag>((isColumn ? c.alignment : across) << 16));
        TestBox children[] = {{30, 20}, {60, 30}, {50, 10}};
        for (TestBox& child : children)
            box.add(child);
        isColumn ? box.setSize(60, 100) : box.setSize(200, 30);
        EXPECT_EQ(placesOf(box), c.places);
    }
}

TEST(LinearComposition, ShrinksItsBoxesUntilTheyFit)
{
    LinearComposition box = line(ROW);
    TestBox children[] = {{100, 20}, {100, 20}, {100, 20}};
    for (TestBox& child : children)
        box.add(child);
    // 240 / 300 is 0.8, so each box goes from 100 to 80.
    box.setSize(240, 20);
    EXPECT_EQ(layoutOf(box), "0,0 80x20; 80,0 80x20; 160,0 80x20");
    box.setWidth(300);
    EXPECT_EQ(layoutOf(box), "0,0 100x20; 100,0 100x20; 200,0 100x20");
    box.setWidth(12); // a tenth is the least
    EXPECT_EQ(layoutOf(box), "0,0 10x20; 10,0 10x20; 20,0 10x20");
    box.suspendLayout();
    box.setSize(300, 15);
    children[0].minimum.height = 20;
    box.resumeLayout(); // one child stays too tall, so all shrink as far as they may
    EXPECT_EQ(layoutOf(box), "0,0 10x20; 10,0 10x15; 20,0 10x15");

    // Boxes that prefer the size they have shrink by what is left each time, and stay small.
    LinearComposition simple = line(ROW);
    TestSimpleBox simpleChildren[] = {{100, 20}, {100, 20}};
    for (TestSimpleBox& child : simpleChildren)
        simple.add(child);
    // 170 / 200 is 0.85, and 72 is 100 x 0.85 x 0.85 cut to a whole number. From then on the boxes
    // prefer 72, so a width of 200 brings nothing back.
    simple.setSize(170, 20);
    EXPECT_EQ(layoutOf(simple), "0,0 72x20; 72,0 72x20");
    simple.setWidth(200);
    EXPECT_EQ(layoutOf(simple), "0,0 72x20; 72,0 72x20");
}

TEST(LinearComposition, StopsWhenTheBoxesShrinkNoMore)
{
    LinearComposition box(1, 1, ROW, UQHORIZALIGN_JUSTIFY, UQVERTALIGN_TOP);
    TestBox children[] = {{100, 20}, {100, 20}};
    for (TestBox& child : children)
        box.add(child);
    box.suspendLayout();
    box.setSize(190, 20);
    // The boxes now need at least 2 x 98 = 196, more than 190. The layout has to end all the same,
    // and the missing 6 must not become a negative gap, which would put the second box at 92.
    for (TestBox& child : children)
        child.minimum.width = 98;
    box.resumeLayout();
    EXPECT_EQ(layoutOf(box), "0,0 98x20; 98,0 98x20"); // too long: they run over the end
}

TEST(LinearComposition, MakesAColumnNarrowBeforeItAsksForHeights)
{
    /// Text: half as wide, twice as high.
    class Text : public TestSimpleBox {
    public:
        int preferredWidth(int) override { return 200; }
        // At the preferred width of 200 this gives 20, at the 100 of the column 40. Without a
        // width yet it answers 0 instead of dividing by zero.
        int preferredHeight(int) override { return width() > 0 ? 4000 / width() : 0; }
    };
    LinearComposition box = line(COLUMN);
    Text text;
    box.add(text);
    box.setSize(100, 500);
    EXPECT_EQ(layoutOf(box), "0,0 100x40");
}

TEST(LinearComposition, JustifiesASingleBox)
{
    for (auto direction : {ROW, COLUMN}) {
        // A single box has no gaps, so sharing the spare room among count - 1 of them would divide
        // by zero.
        LinearComposition box(1, 1, direction, UQHORIZALIGN_JUSTIFY, UQVERTALIGN_SPREAD);
        box.setSize(100, 100);
        TestBox child(40, 20);
        box.add(child);
        EXPECT_EQ(layoutOf(box), "0,0 40x20");
    }
}

TEST(LinearComposition, AddsSizesUpAlongTheLine)
{
    TestBox a(30, 20);
    TestBox b(50, 40);
    a.minimum = {10, 5};
    b.minimum = {20, 15};
    a.maximum = {30, 20};
    b.maximum = {50, 40};
    LinearComposition row = line(ROW);
    LinearComposition column = line(COLUMN);
    for (LinearComposition* box : {&row, &column}) {
        EXPECT_EQ(box->preferredWidth(0), 0);
        box->add(a);
        box->add(b);
        box->editBorder()->editMargin().set(1, UQLINEARUNITS_PT); // 1 1/3 pixels: 2 2/3 for both sides
    }
    // The margin adds 2 whole pixels: 30 + 50 becomes 82 along the row, and the larger height of
    // 40 becomes 42.
    EXPECT_EQ(row.preferredWidth(0), 82);
    EXPECT_EQ(row.preferredHeight(0), 42);
    EXPECT_EQ(row.minimumWidth(), 32);
    EXPECT_EQ(row.maximumHeight(), 42);
    EXPECT_EQ(column.preferredWidth(0), 52);
    EXPECT_EQ(column.preferredHeight(0), 62);
    EXPECT_EQ(column.minimumHeight(), 22);
    EXPECT_EQ(column.maximumWidth(), 52);

    // A maximum of -1 means no limit, and one such child lifts the row's limit both along and
    // across.
    TestSimpleBox unlimited(10, 10);
    row.add(unlimited);
    EXPECT_EQ(row.maximumWidth(), -1);
    EXPECT_EQ(row.maximumHeight(), -1);
}

TEST(LinearComposition, AsksForAMaximumOnceHoweverDeepItLies)
{
    struct CountingBox : TestBox {
        using TestBox::TestBox;
        int maximumWidth() override
        {
            ++questions;
            return 60;
        }
        int questions = 0;
    };
    CountingBox box(50, 20);
    // A deque leaves its elements in place as it grows at the end, so `inner` and the lines around
    // it keep pointing at living objects.
    std::deque<LinearComposition> lines;
    qel::Glyph* inner = &box;
    for (int i = 0; i < 12; ++i) {
        LinearComposition& outer = lines.emplace_back(1, 1, i % 2 ? ROW : COLUMN, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
        outer.add(*inner);
        inner = &outer;
    }
    // Building the lines may have asked already, so the count starts here. Two questions at each
    // of the 12 levels would make 4096.
    box.questions = 0;
    EXPECT_EQ(inner->maximumWidth(), 60);
    EXPECT_EQ(box.questions, 1);
}

TEST(LinearComposition, FitsItselfWithinAThinBorder)
{
    LinearComposition box = line(ROW);
    box.suspendLayout();
    box.editBorder()->editBorder().setLineWidth(1, UQLINEARUNITS_PT);
    TestBox children[] = {{100, 20}, {100, 20}, {100, 20}};
    for (TestBox& child : children)
        box.add(child);
    // No size is set, so the box takes the one it prefers. If the 2 2/3 pixels of border were
    // rounded down for the outer size but up for the room inside, the boxes would find 299 instead
    // of 300 and shrink.
    box.resumeLayout();
    EXPECT_EQ(layoutOf(box), "0,0 100x20; 100,0 100x20; 200,0 100x20");
}

TEST(LinearComposition, ReckonsWithHugeSizes)
{
    LinearComposition box = line(ROW);
    TestBox wide(INT_MAX / 2, 20);
    TestBox wider(INT_MAX, 20);
    box.suspendLayout();
    box.add(wide);
    box.add(wider);
    // The sum is about one and a half times INT_MAX and has to stop at the limit instead of
    // wrapping round to a negative number.
    EXPECT_EQ(box.preferredWidth(0), INT_MAX);
    box.resumeLayout();
    EXPECT_EQ(box.childPosAt(1).x, INT_MAX / 2);
}
