/*
 * Checks a composition that puts its children in rows or columns and begins a new line when one is
 * full. The line breaks come first, from the width for rows and the height for columns. Then
 * alignment shares out the room left within and between the lines. A flow that may shrink repeats
 * this with smaller boxes until they fit or its passes run out. Many expectations are whole
 * layouts written as text, each box as its place and size, in the order of the children.
 */
#include "rq_core/composition/FlowComposition.h"

#include "composition/TestBox.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/composition/ShrinkStep.h"
#include "util/Throws.h"

#include <climits>
#include <deque>

using qel::FlowComposition;

namespace {

// Both first values of their kind: directions below COLUMNS run in rows, those from it on in
// columns.
constexpr auto ROWS = UQFLOWDIRECTION_RIGHT_DOWN;
constexpr auto COLUMNS = UQFLOWDIRECTION_DOWN_RIGHT;

FlowComposition flow(UQFlowDirectiontag direction, bool shrinkToFit = false)
{
    return FlowComposition(1, 1, direction, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, shrinkToFit);
}

template<typename Boxes>
void addAll(FlowComposition& box, Boxes& children)
{
    for (auto& child : children)
        box.add(child);
}

}

TEST(FlowComposition, PlacesBoxesAsABrowserDoes)
{
    // From Chromium: a flex container with wrapping, 150 by 122 or for columns 182 by 70. `alignment` counts for the glyphs (left, right,
    // center, left) and for the lines (flex-start, flex-end, center, space-around).
    struct {
        int direction;
        int alignment;
        std::vector<GDIPOINTtag> places;
    } const cases[] = {
        {0, 1, {{0, 0}, {30, 0}, {90, 0}, {0, 30}, {40, 30}, {110, 30}}},
        {0, 2, {{10, 68}, {40, 68}, {100, 68}, {20, 98}, {60, 98}, {130, 98}}},
        {0, 3, {{5, 34}, {35, 34}, {95, 34}, {10, 64}, {50, 64}, {120, 64}}},
        {0, 4, {{0, 17}, {30, 17}, {90, 17}, {0, 81}, {40, 81}, {110, 81}}},
        {1, 1, {{0, 92}, {30, 92}, {90, 92}, {0, 68}, {40, 68}, {110, 68}}},
        {1, 2, {{10, 24}, {40, 24}, {100, 24}, {20, 0}, {60, 0}, {130, 0}}},
        {1, 3, {{5, 58}, {35, 58}, {95, 58}, {10, 34}, {50, 34}, {120, 34}}},
        {1, 4, {{0, 75}, {30, 75}, {90, 75}, {0, 17}, {40, 17}, {110, 17}}},
        {2, 1, {{110, 0}, {50, 0}, {0, 0}, {90, 30}, {20, 30}, {0, 30}}},
        {2, 2, {{120, 68}, {60, 68}, {10, 68}, {110, 98}, {40, 98}, {20, 98}}},
        {2, 3, {{115, 34}, {55, 34}, {5, 34}, {100, 64}, {30, 64}, {10, 64}}},
        {2, 4, {{110, 17}, {50, 17}, {0, 17}, {90, 81}, {20, 81}, {0, 81}}},
        {3, 1, {{110, 92}, {50, 92}, {0, 92}, {90, 68}, {20, 68}, {0, 68}}},
        {3, 2, {{120, 24}, {60, 24}, {10, 24}, {110, 0}, {40, 0}, {20, 0}}},
        {3, 3, {{115, 58}, {55, 58}, {5, 58}, {100, 34}, {30, 34}, {10, 34}}},
        {3, 4, {{110, 75}, {50, 75}, {0, 75}, {90, 17}, {20, 17}, {0, 17}}},
        {4, 1, {{0, 0}, {0, 20}, {0, 50}, {60, 0}, {60, 20}, {60, 44}}},
        {4, 2, {{52, 10}, {52, 30}, {52, 60}, {112, 10}, {112, 30}, {112, 54}}},
        {4, 3, {{26, 5}, {26, 25}, {26, 55}, {86, 5}, {86, 25}, {86, 49}}},
        {4, 4, {{13, 0}, {13, 20}, {13, 50}, {99, 0}, {99, 20}, {99, 44}}},
        {5, 1, {{122, 0}, {122, 20}, {122, 50}, {52, 0}, {52, 20}, {52, 44}}},
        {5, 2, {{70, 10}, {70, 30}, {70, 60}, {0, 10}, {0, 30}, {0, 54}}},
        {5, 3, {{96, 5}, {96, 25}, {96, 55}, {26, 5}, {26, 25}, {26, 49}}},
        {5, 4, {{109, 0}, {109, 20}, {109, 50}, {13, 0}, {13, 20}, {13, 44}}},
        {6, 1, {{0, 40}, {0, 10}, {0, 0}, {60, 40}, {60, 16}, {60, 0}}},
        {6, 2, {{52, 50}, {52, 20}, {52, 10}, {112, 50}, {112, 26}, {112, 10}}},
        {6, 3, {{26, 45}, {26, 15}, {26, 5}, {86, 45}, {86, 21}, {86, 5}}},
        {6, 4, {{13, 40}, {13, 10}, {13, 0}, {99, 40}, {99, 16}, {99, 0}}},
        {7, 1, {{122, 40}, {122, 10}, {122, 0}, {52, 40}, {52, 16}, {52, 0}}},
        {7, 2, {{70, 50}, {70, 20}, {70, 10}, {0, 50}, {0, 26}, {0, 10}}},
        {7, 3, {{96, 45}, {96, 15}, {96, 5}, {26, 45}, {26, 21}, {26, 5}}},
        {7, 4, {{109, 40}, {109, 10}, {109, 0}, {13, 40}, {13, 16}, {13, 0}}},
    };
    // In the first case, 30 + 60 + 50 = 140 fits into 150 and the next 40 doesn't, so the rows are
    // 30 and 24 high. Of the height of 122, 68 is left. The second alignment puts all of it above
    // the rows, the third half of it, 34, and the fourth gives each row 34, 17 on either side: the
    // rows begin at 17 and 17 + 30 + 34 = 81.
    for (auto const& c : cases) {
        SCOPED_TRACE(std::to_string(c.direction) + ", " + std::to_string(c.alignment));
        bool const isColumns = c.direction >= COLUMNS;
        // The fourth alignment spreads only the lines here. The glyphs within them stay at the
        // left, as in the browser's figures.
        int const forGlyphs = c.alignment == UQHORIZALIGN_JUSTIFY ? UQHORIZALIGN_LEFT : c.alignment;
        // Rows align glyphs horizontally and lines vertically, columns the other way round.
        // Vertical alignments are the same numbers moved up by 16 bits, so one number from the
        // table can serve for both.
        FlowComposition box(1, 1, static_cast<UQFlowDirectiontag>(c.direction),
            static_cast<UQHorizAligntag>(isColumns ? c.alignment : forGlyphs),
            static_cast<UQVertAligntag>((isColumns ? forGlyphs : c.alignment) << 16), false);
        TestBox children[] = {{30, 20}, {60, 30}, {50, 10}, {40, 20}, {70, 24}, {20, 16}};
        addAll(box, children);
        isColumns ? box.setSize(182, 70) : box.setSize(150, 122);
        EXPECT_EQ(placesOf(box), c.places);
    }
}

TEST(FlowComposition, GoesOnToItsMaximumHoweverItGrew)
{
    FlowComposition box = flow(ROWS);
    box.setMaximumWidth(100);
    TestBox children[] = {{30, 20}, {60, 20}, {50, 20}, {40, 20}};
    // After the first box the flow is 30 wide. If that counted as its limit, the second box would
    // begin a new row, although both fit into the maximum of 100.
    addAll(box, children); // lays out each time
    EXPECT_EQ(layoutOf(box), "0,0 30x20; 30,0 60x20; 0,20 50x20; 50,20 40x20");
    EXPECT_EQ(box.width(), 90);
    EXPECT_EQ(box.height(), 40);
    box.setMaximumWidth(-1);
    // Without the maximum all four boxes go into one row: 30 + 60 + 50 + 40 = 180.
    box.layout();
    EXPECT_EQ(box.width(), 180);
    EXPECT_EQ(box.height(), 20);
}

TEST(FlowComposition, AlignsInsideTheSizeThatItGets)
{
    FlowComposition box(1, 1, UQFLOWDIRECTION_RIGHT_UP, UQHORIZALIGN_RIGHT, UQVERTALIGN_BOTTOM, false);
    box.setMaximumWidth(100);
    TestBox children[] = {{60, 20}, {80, 20}, {50, 20}};
    addAll(box, children);
    // No two neighbours fit into 100, so each box has its own row. The boxes are aligned within
    // 80, the widest row, and not within the maximum. The first row lies at the bottom because the
    // flow goes up.
    EXPECT_EQ(layoutOf(box), "20,40 60x20; 0,20 80x20; 30,0 50x20");
    EXPECT_EQ(box.width(), 80);
}

TEST(FlowComposition, ShrinksUntilItFits)
{
    TestBox children[] = {{60, 20}, {60, 20}, {60, 20}, {60, 20}, {60, 20}, {60, 20}};
    FlowComposition box = flow(ROWS, true);
    addAll(box, children);
    box.setWidth(180); // the height is free
    EXPECT_EQ(layoutOf(box), "0,0 60x20; 60,0 60x20; 120,0 60x20; 0,20 60x20; 60,20 60x20; 120,20 60x20");
    // Two rows of 20 must go into 20, so the boxes are halved. Then all six fit into one row of
    // 180, which takes only 10 of the height; they don't grow again.
    box.setHeight(20);
    EXPECT_EQ(layoutOf(box), "0,0 30x10; 30,0 30x10; 60,0 30x10; 90,0 30x10; 120,0 30x10; 150,0 30x10");
    // A step takes off at least a twentieth, so the width becomes 60 * 0.95 = 57. In the same way
    // a height of 99 below turns 100 into 95, while 50 needs a larger step and gets it exactly.
    box.setSize(180, 39); // 0.975 is too little to shrink by
    EXPECT_EQ(children[0].width(), 57);
    TestBox tall(10, 100);
    FlowComposition single = flow(ROWS, true);
    single.add(tall);
    for (auto const& [height, shrunk] : {std::pair(99, 95), std::pair(50, 50)}) {
        single.setSize(10, height);
        EXPECT_EQ(tall.height(), shrunk);
    }
    // With this minimum only one box goes into a row of 60, so the sixth lies five box heights
    // down, whatever height the passes end with.
    for (TestBox& child : children)
        child.minimum.width = 60;
    box.setSize(60, 39); // ten passes and no more
    EXPECT_EQ(box.childPosAt(5).y, children[0].height() * 5);
}

TEST(FlowComposition, SizesABoxOnceWhereverItGoes)
{
    // These prefer the size they have: sized twice, they would shrink twice.
    TestSimpleBox children[] = {{100, 20}, {100, 20}, {100, 20}, {100, 20}};
    FlowComposition box = flow(ROWS, true);
    // Each layout starts from the size that the boxes have, so those from the four calls of add()
    // must not run before the final size is known. The one that remains halves the boxes: four
    // rows of 20 are twice the height of 40.
    box.suspendLayout();
    addAll(box, children);
    box.setSize(100, 40);
    box.resumeLayout();
    EXPECT_EQ(layoutOf(box), "0,0 50x10; 50,0 50x10; 0,10 50x10; 50,10 50x10");
}

TEST(FlowComposition, ShrinksNestedFlowsOnceEach)
{
    std::vector<TestBox> boxes(64, TestBox(20, 10));
    // A deque, because the flows refer to each other and emplace_back() leaves references to its
    // elements valid. A vector would move them.
    std::deque<FlowComposition> flows;
    // Splits the boxes in halves down to single ones and joins each pair of halves in a flow. The
    // count must be a power of two, or boxes would be left out. The lambda takes itself as a
    // parameter, since it can't name itself.
    auto const nest = [&](auto const& self, std::size_t first, std::size_t count) -> qel::Glyph& {
        if (count == 1)
            return boxes[first];
        FlowComposition& made = flows.emplace_back(1, 1, ROWS, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, true);
        made.add(self(self, first, count / 2));
        made.add(self(self, first + count / 2, count / 2));
        return made;
    };
    qel::Glyph& outer = nest(nest, 0, boxes.size());
    // Building the tree has already sized the box, so only what the next call adds is counted.
    int const before = boxes[0].sizeChanges;
    // The 64 boxes lie six flows deep. If each flow tried sizes on its own, the attempts would
    // multiply from level to level, and the innermost box would be sized far more often than the
    // limit below.
    outer.setSize(300, 5);
    EXPECT_LT(boxes[0].width(), 20);
    EXPECT_LE(boxes[0].sizeChanges - before, qel::MAX_SHRINK_PASSES) << "only the innermost flow tries sizes";
}

TEST(FlowComposition, SpreadsGlyphsAndLines)
{
    struct {
        UQFlowDirectiontag direction;
        int width;
        int height;
        // With 0 a row takes as many glyphs as fit.
        int perRow;
        char const* layout;
    } const cases[] = {
        {ROWS, 112, 60, 0, "3,5 50x20; 59,5 50x20; 6,35 50x20"}, {ROWS, 112, 60, 1, "31,0 50x20; 31,20 50x20; 31,40 50x20"},
        {UQFLOWDIRECTION_LEFT_DOWN, 112, 60, 0, "59,5 50x20; 3,5 50x20; 56,35 50x20"},
        {ROWS, 112, 30, 0, "3,-2 50x20; 59,-2 50x20; 6,13 50x20"}, // rows overlap where they must
        {COLUMNS, 120, 48, 0, "5,2 50x20; 5,26 50x20; 65,2 50x20"},
        {COLUMNS, 90, 48, 0, "0,2 50x20; 0,26 50x20; 50,2 50x20"}, // columns never do
    };
    // In the first case two boxes leave 12 of 112, so each has 3 on either side: 3 and 3 + 50 + 6
    // = 59. The single box in the last row stands half of that 12 in, at 6, not in the middle at
    // 31. Rows have 20 to share and begin at 5 and 35. With a height of 30 they lack 10, and the
    // first begins at -2, as the half of 5 is cut towards zero.
    for (auto const& c : cases) {
        SCOPED_TRACE(c.layout);
        FlowComposition box(1, 1, c.direction, UQHORIZALIGN_JUSTIFY, UQVERTALIGN_SPREAD, false);
        box.setGlyphsPerRow(c.perRow);
        TestBox children[] = {{50, 20}, {50, 20}, {50, 20}};
        addAll(box, children);
        box.setSize(c.width, c.height);
        EXPECT_EQ(layoutOf(box), c.layout);
    }
}

TEST(FlowComposition, GivesABoxThatSizesItselfOnlyWhatItNeeds)
{
    FlowComposition outer = flow(ROWS);
    FlowComposition inner = flow(ROWS);
    TestBox children[] = {{60, 20}, {60, 20}, {60, 20}};
    addAll(inner, children);
    outer.add(inner);
    // Two boxes fit into a row of 130, so the inner flow needs two rows. It gets the full width
    // but only 40 of height, and the outer flow takes its own height from that.
    outer.setWidth(130);
    EXPECT_EQ(layoutOf(outer), "0,0 130x40");
    EXPECT_EQ(outer.height(), 40);
    // A flow in rows finds its height from its width, and one in columns its width from its
    // height. A flow in rows that shrinks no longer does so, since it fits itself into the height
    // it is given.
    EXPECT_TRUE(inner.autoHeight());
    EXPECT_FALSE(inner.autoWidth());
    EXPECT_TRUE(flow(COLUMNS).autoWidth());
    EXPECT_FALSE(flow(ROWS, true).autoHeight());
}

TEST(FlowComposition, TakesTheRoomOfAllItsLinesInALine)
{
    struct {
        UQLinearDirectiontag line;
        UQFlowDirectiontag flow;
        GDISIZEtag size;
        char const* layout;
    } const cases[] = {
        {UQLINEARDIRECTION_TOP_TO_BOTTOM, ROWS, {130, 100}, "0,0 60x20; 0,20 130x40; 0,60 60x20"},
        {UQLINEARDIRECTION_LEFT_TO_RIGHT, COLUMNS, {300, 50}, "0,0 60x20; 60,0 120x50; 180,0 60x20"},
    };
    // The inner flow breaks into two lines in both cases, and the box after it must begin behind
    // the second: at 20 + 40 = 60 below each other, at 60 + 120 = 180 side by side.
    for (auto const& c : cases) {
        SCOPED_TRACE(c.layout);
        TestBox children[] = {{60, 20}, {60, 20}, {60, 20}};
        TestBox before(60, 20);
        TestBox after(60, 20);
        FlowComposition inner = flow(c.flow);
        addAll(inner, children);
        qel::LinearComposition line(1, 1, c.line, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
        line.add(before);
        line.add(inner);
        line.add(after);
        line.setSize(c.size.width, c.size.height);
        EXPECT_EQ(layoutOf(line), c.layout);
    }
}

TEST(FlowComposition, AddsItsBorder)
{
    FlowComposition box = flow(ROWS);
    // Border and boxes are all in place before the one layout that is checked.
    box.suspendLayout();
    box.editBorder()->editMargin().set(1, UQLINEARUNITS_PT);
    TestBox children[] = {{60, 20}, {70, 30}};
    addAll(box, children);
    box.resumeLayout();
    EXPECT_EQ(layoutOf(box), "0,0 60x20; 60,0 70x30"); // in one row, though the border takes broken pixels
    EXPECT_EQ(box.width(), 132);
    EXPECT_EQ(box.height(), 32);
    EXPECT_EQ(box.minimumWidth(), 2);
    // A width of 0 isn't taken as a limit here: the answer is one row, 30 + 2, where two rows
    // would need 52.
    EXPECT_EQ(box.preferredHeight(0), 32);
}

TEST(FlowComposition, ReckonsWithHugeSizes)
{
    for (auto const direction : {ROWS, COLUMNS}) {
        FlowComposition box(1, 1, direction, UQHORIZALIGN_RIGHT, UQVERTALIGN_BOTTOM, false);
        TestBox children[] = {{INT_MAX, INT_MAX}, {INT_MAX, INT_MAX}};
        // Two such boxes already add up to more than an int holds, so the sums must not be
        // reckoned in plain int. In rows the width is then cut to the 100 of the flow, while in
        // columns a box keeps its full width.
        addAll(box, children);
        box.setSize(100, 100);
        EXPECT_EQ(children[1].width(), direction == ROWS ? 100 : INT_MAX);
    }
}

TEST(FlowComposition, RefusesUnknownDirections)
{
    FlowComposition box = flow(COLUMNS);
    expectException(15, "Invalid flow direction", [&] { box.setDirection(static_cast<UQFlowDirectiontag>(8)); });
    // The refused number can be read back although the call threw, while the flow still arranges
    // its boxes in columns. The constructor refuses unknown directions too.
    EXPECT_EQ(box.direction(), 8);
    EXPECT_TRUE(box.autoWidth()); // goes on as before
    expectException(15, "Invalid flow direction", [] { flow(static_cast<UQFlowDirectiontag>(-1)); });
}
