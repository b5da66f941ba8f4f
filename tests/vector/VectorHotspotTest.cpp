/*
 * Checks which points the polygon of a hotspot takes in, that fewer than three points are refused,
 * and that the various kinds of hotspot give back what they were made with.
 */
#include "rq_core/vector/VectorHotspot.h"

#include "util/Throws.h"

#include <gtest/gtest.h>

#include <climits>

namespace {

constexpr GDIPOINTtag TRIANGLE[] = {{0, 0}, {10, 0}, {0, 10}};

}

TEST(VectorHotspot, ContainsWhatLiesWithinItsPolygon)
{
    // A point counts as inside if a ray from it crosses the outline an odd number of times: in the
    // polygon that goes around twice, the ray from 50, 50 crosses at 80 and 100 and the point is
    // outside. A square owns its borders at the greatest x and the smallest y but not the opposite
    // ones. The last two cases need differences up to 2^32 - 1, more than an int holds, to tell
    // neighbours of the diagonal apart.
    struct {
        std::vector<GDIPOINTtag> polygon;
        GDIPOINTtag point;
        bool isInside;
    } const cases[] = {
        {{{0, 0}, {10, 0}, {0, 10}}, {2, 2}, true},
        {{{0, 0}, {10, 0}, {0, 10}}, {8, 8}, false}, // but within its bounds
        {{{0, 0}, {10, 0}, {0, 10}}, {11, 5}, false},
        {{{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}}, {5, 5}, true}, // the first point again
        {{{0, 0}, {10, 0}, {10, 10}, {0, 10}}, {10, 0}, true},        // the border of the greatest x and the smallest y
        {{{0, 0}, {10, 0}, {10, 10}, {0, 10}}, {0, 5}, false},
        {{{0, 0}, {10, 0}, {10, 10}, {0, 10}}, {5, 10}, false},
        {{{0, 0}, {100, 0}, {100, 100}, {20, 100}, {20, 20}, {80, 20}, {80, 80}, {0, 80}}, {50, 50}, false}, // around twice
        {{{INT_MIN, INT_MIN}, {INT_MAX, INT_MIN}, {INT_MAX, INT_MAX}}, {1, 0}, true},
        {{{INT_MIN, INT_MIN}, {INT_MAX, INT_MIN}, {INT_MAX, INT_MAX}}, {0, 1}, false},
    };
    for (auto const& c : cases) {
        qel::VectorTooltipHotspot const hotspot(nullptr, 0, c.polygon.data(), static_cast<int>(c.polygon.size()));
        EXPECT_EQ(hotspot.containsPoint(c.point), c.isInside) << &c - cases;
    }
}

TEST(VectorHotspot, NeedsAnArea)
{
    // The count has to be compared as a signed number, since -1 read as unsigned would pass for a
    // huge one.
    for (int const count : {2, 0, -1})
        expectException(15, "Hotspots must have at least 3 points", [&] { qel::VectorTooltipHotspot(nullptr, 0, TRIANGLE, count); });
}

TEST(VectorHotspot, BringsWhatItHasToTell)
{
    // The length is an upper limit: 2 cuts the text to "ti", and the greatest value takes it up to
    // its end.
    struct {
        unsigned int length;
        char const* text;
    } const cases[] = {{2, "ti"}, {0xFFFFFFFF, "tip"}, {0, ""}};
    for (auto const& c : cases) {
        // The WString is gone after this statement, so the hotspot must hold its own copy of the
        // text.
        qel::VectorTooltipHotspot const tooltip(qel::WString("tip").value(), c.length, TRIANGLE, 3);
        EXPECT_STREQ(tooltip.text().toString().value(), c.text);
        EXPECT_EQ(tooltip.type(), UQHOTSPOTTYPE_TOOLTIP);
        EXPECT_EQ(tooltip.bounds(), (GDIRECTtag{0, 0, 10, 10}));
    }

    qel::VectorBorderHotspot const border(qel::Pen(0xFFu), TRIANGLE, 3);
    EXPECT_TRUE(border.pen().equals(qel::Pen(0xFFu)));

    qel::VectorMarkerHotspot const marker(7, 8, 3 | qel::Marker::SOC_MARKER_FILLED, 12, 0xFF00, TRIANGLE, 3);
    EXPECT_EQ(marker.anchor(), (GDIPOINTtag{7, 8}));
    EXPECT_EQ(marker.marker().type().value(), 3 | qel::Marker::SOC_MARKER_FILLED);
    EXPECT_EQ(marker.marker().pen()->style(), UQPENSTYLE_SOLID);
    // The colour handed over comes back as the brush of the marker's pen.
    EXPECT_EQ(marker.marker().pen()->brush().solidColor(), 0xFF00u);

    VMRPOStag const start = {{1}}, end = {{2}};
    EXPECT_EQ(qel::VectorAnnotationHotspot(start, TRIANGLE, 3, qel::WString("note")).position(), start);
    EXPECT_EQ(qel::VectorTextFrameHotspot(start, end, TRIANGLE, 3).end(), end);
    qel::VectorTextSelectionHotspot const selection(start, end, TRIANGLE, 3);
    EXPECT_EQ(selection.start(), start);
    EXPECT_EQ(selection.type(), UQHOTSPOTTYPE_TEXT_SELECTION);
}
