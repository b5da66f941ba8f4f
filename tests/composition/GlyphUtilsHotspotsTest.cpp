/*
 * Draws frames and tooltips for boxes and compares the text of the calls that reach an SvgVect, in
 * their exact order. The expected corners follow from position, anchor, size and axis direction.
 * Calls pile up in `out`, so a test that draws several times into one SvgVect has to expect them
 * all together.
 */
#include "composition/TestBox.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/MultiGlyph.h"
#include "svg/SvgVect.h"

#include <gtest/gtest.h>

using qel::GlyphUtils;
using Calls = std::vector<std::string>;

namespace {

// Red sits in the lowest byte and blue in the third, so 0xFF comes out as #F00.
constexpr unsigned int RED = 0xFF;
constexpr unsigned int GREEN = 0xFF00;
constexpr unsigned int BLUE = 0xFF0000;

}

TEST(GlyphHotspots, FrameAGlyphWhereverItsAnchorIs)
{
    // With a direction of -1 an axis runs the other way and left may exceed right: centred on 100,
    // the 40 wide box goes from 120 to 80. The baseline counts as the bottom edge here.
    struct {
        int xDir;
        int yDir;
        UQAlignPointtag anchor;
        char const* call;
    } const cases[] = {
        {1, 1, UQALIGNPOINT_BOTTOM_RIGHT, "border 60 80 100 100, pen #F00 1"},
        {1, 1, UQALIGNPOINT_BASELINE_LEFT, "border 100 80 140 100, pen #F00 1"},
        {1, -1, UQALIGNPOINT_BOTTOM_RIGHT, "border 60 120 100 100, pen #F00 1"},
        {-1, -1, UQALIGNPOINT_MIDDLE_CENTER, "border 120 110 80 90, pen #F00 1"},
    };
    for (auto const& c : cases) {
        TestBox box(40, 20, c.xDir, c.yDir);
        SvgVect out;
        GlyphUtils::drawBorderHotspot(box, 100, 100, c.anchor, RED, UQPENSTYLE_SOLID, out);
        EXPECT_EQ(out.calls, Calls{c.call});
    }

    TestBox box(40, 20);
    SvgVect out;
    qel::GlyphPos pos(box, 50, 50);
    for (auto anchor : {UQALIGNPOINT_TOP_LEFT, UQALIGNPOINT_MIDDLE_CENTER, UQALIGNPOINT_BASELINE_RIGHT}) {
        pos.anchor = anchor;
        GlyphUtils::drawBorderHotspot(pos, 100, 100, RED, UQPENSTYLE_SOLID, out);
    }
    EXPECT_EQ(out.calls,
        (Calls{"border 150 150 190 170, pen #F00 1", "border 130 140 170 160, pen #F00 1", "border 110 130 150 150, pen #F00 1"}));
}

TEST(GlyphHotspots, FrameATreeWithAColourForEachLevel)
{
    TestBox leaf(10, 10);
    qel::MultiGlyph inner(1, 1);
    qel::MultiGlyph outer(1, 1);
    inner.setSize(40, 40);
    outer.setSize(100, 100);
    // The leaf ends at (40,40) in inner, which starts at (60,0) in outer, so its frame ends at
    // (100,40).
    inner.addChild(leaf, 40, 40)->anchor = UQALIGNPOINT_BOTTOM_RIGHT;
    outer.addChild(inner, 100, 0)->anchor = UQALIGNPOINT_TOP_RIGHT;
    unsigned int const colors[] = {RED, GREEN, BLUE};
    // A glyph with children gets another frame of style 2 in its own level's colour, so inner is
    // framed twice. Levels beyond the last colour go on using it, and without colours nothing is
    // drawn.
    struct {
        int count;
        Calls calls;
    } const cases[] = {
        {3,
            {"border 0 0 100 100, pen #F00 1 style 2", "border 60 0 100 40, pen #0F0 1", "border 60 0 100 40, pen #0F0 1 style 2",
                "border 90 30 100 40, pen #00F 1"}},
        {1,
            {"border 0 0 100 100, pen #F00 1 style 2", "border 60 0 100 40, pen #F00 1", "border 60 0 100 40, pen #F00 1 style 2",
                "border 90 30 100 40, pen #F00 1"}},
        {0, {}},
    };
    for (auto const& c : cases) {
        SvgVect out;
        GlyphUtils::drawChildBorderHotspots(outer, 0, 0, UQALIGNPOINT_TOP_LEFT, colors, c.count, out);
        EXPECT_EQ(out.calls, c.calls);
    }
}

TEST(GlyphHotspots, TellPlaceAndSizes)
{
    TestSimpleBox box(40, 20);
    SvgVect out;
    GlyphUtils::drawTooltipHotspot(box, 10, 5, UQALIGNPOINT_TOP_LEFT, "Box", out);
    qel::MultiGlyph parent(1, 1);
    // The bottom right corner (50,25) less 40 by 20 gives (10,5) again, so three tooltips share
    // one rectangle.
    qel::GlyphPos* const pos = parent.addChild(box, 50, 25);
    pos->anchor = UQALIGNPOINT_BOTTOM_RIGHT;
    GlyphUtils::drawTooltipHotspot(*pos, 0, 0, "Box", out);
    GlyphUtils::drawChildTooltipHotspots(parent, 0, 0, UQALIGNPOINT_TOP_LEFT, out);
    GlyphUtils::drawTooltipHotspot(1, 2, 3, 4, "", out);
    std::string const rest = ": (10,5)->(50,25)\nSize (40,20), MinSize (0,0), PrefSize (40,20)";
    EXPECT_EQ(out.calls,
        (Calls{"tooltip 10 5 50 25 Box" + rest, "tooltip 10 5 50 25 Box" + rest, "tooltip 10 5 50 25 13TestSimpleBox" + rest,
            "tooltip 1 2 3 4 "}));
}
