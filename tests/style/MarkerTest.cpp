/*
 * Records what markers draw and compares it as text. A marker is made from a type, which combines
 * a kind from 1 to 17 with flags, and a size; from these it builds a shape of drawing records
 * centred on the origin. Pen and brush are optional additions that copies take along, and setting
 * the marker anew rebuilds the shape and may drop the brush.
 */
#include "rq_core/style/Marker.h"

#include "geometry/RecordedShape.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <climits>

using qel::Marker;

TEST(Marker, DrawsItsKindAtItsSize)
{
    /// Markers of crossing lines stand on a filled square.
    std::string const ground
        = "<; pen -1; brush 0; begin; move -10,-10; line -10,10; line 10,10; line 10,-10; line -10,-10; end; pen 0; brush -1; ";
    // Four strokes, each from the centre to a corner; kinds 6 and 8 share them.
    std::string const x = "move 0,0; line -10,-10; move 0,0; line -10,10; move 0,0; line 10,10; move 0,0; line 10,-10; ";
    struct {
        // BOXED and CIRCLED put an outline with brush -1 in front of the kind's own drawing.
        unsigned int type;
        // Coordinates reach half the size in each direction, with the fraction cut off: 2000 gives
        // 1000, 3 gives 1, and INT_MAX gives 1073741823 without overflowing.
        int size;
        std::string program;
    } const cases[] = {
        {1, 100, ""},
        {2 | Marker::SOC_MARKER_FILLED, 2000,
            "<; pen 0; brush 0; begin; move -1000,-1000; line 1000,-1000; line 1000,1000; line -1000,1000; line -1000,-1000; end; >"},
        {3 | Marker::SOC_MARKER_BOXED, 2,
            "<; pen 0; brush -1; begin; move -1,-1; line 1,-1; line 1,1; line -1,1; line -1,-1; end; "
            "pen 0; brush 0; begin; move -1,0; line 0,1; line 1,0; line 0,-1; line -1,0; end; >"},
        {4, 20, ground + "move -10,0; line 10,0; move 0,-10; line 0,10; >"},
        {5 | Marker::SOC_MARKER_CIRCLED, 10, "<; pen 0; brush -1; move 0,0; ellipse 5,5; pen 0; brush 0; move 0,0; ellipse 5,5; >"},
        {6, 20, ground + x + ">"},
        {7, 3, "<; pen 0; brush 0; begin; move 0,-1; line 1,1; line -1,1; line 0,-1; end; >"},
        {8, 20, ground + x + "move 0,-10; line 0,10; >"},
        {9, 20, ground + "move -6,0; line 6,0; move -5,-6; line 5,6; move 5,-6; line -5,6; >"},
        {10, 20, ground + "move 0,0; line -10,-10; move 0,0; line 10,-10; move 0,0; line 0,10; >"},
        {11, 20, "<; pen 0; brush -1; move 0,-10; line 0,10; >"},
        {12, INT_MAX, "<; pen 0; brush -1; move -1073741823,0; line 1073741823,0; >"},
        {13, 20, "<; pen 0; brush -1; move 0,-10; line 0,0; >"},
        {14, 20, "<; pen 0; brush -1; move 0,0; line 0,10; >"},
        {15, 20, "<; pen 0; brush -1; move -10,0; line 0,0; >"},
        {16, 20, "<; pen 0; brush -1; move 0,0; line 10,0; >"},
        {17, 9, "<; pen 0; brush -1; move 0,0; line 0,0; >"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.type);
        EXPECT_EQ(RecordedShape(Marker(c.type, c.size), 0, 0).text, c.program);
    }
    // Two squares of nine records each (pen, brush, begin, move, four lines, end) and one more
    // make 19.
    EXPECT_EQ(Marker::countShapeDefs(Marker(2 | Marker::SOC_MARKER_BOXED, 2000).shapeDef()), 19);
    EXPECT_EQ(Marker::countShapeDefs(nullptr), 0);
}

TEST(Marker, RefusesUnknownKinds)
{
    expectException(15, "Invalid marker type", [] { Marker(0, 10); });
    expectException(15, "Invalid marker type", [] { Marker(18, 10); });
    Marker marker(2, 10);
    // Flags without a kind are refused before anything changes, so the old shape stays. With an
    // unknown kind the shape is already gone when the exception arrives, and callers that catch it
    // hold a marker that draws nothing.
    expectException(15, "SOC_MARKER_DEFAULT is not a valid marker type", [&] { marker.setMarker(Marker::SOC_MARKER_FILLED, 10); });
    EXPECT_NE(marker.shapeDef(), nullptr);
    expectException(15, "Invalid marker type", [&] { marker.setMarker(18, 10); });
    EXPECT_EQ(marker.shapeDef(), nullptr);
}

TEST(Marker, CopiesPenAndBrush)
{
    Marker marker(3 | Marker::SOC_MARKER_FILLED, 8);
    EXPECT_STREQ(marker.toString().value(), "type=SOC_MARKER_DIAMOND  SOC_MARKER_FILLED ; size=8");
    EXPECT_EQ(marker.pen(), nullptr);
    // The lowest byte is red and the next one green, so 0xFF prints as #F00 and 0xFF00 as #0F0.
    marker.setPen(qel::Pen(0xFF));
    marker.setBrush(qel::Brush(0xFF00));
    Marker const copy(marker);
    EXPECT_STREQ(copy.toString().value(), "type=SOC_MARKER_DIAMOND  SOC_MARKER_FILLED ; size=8; pen=1lu UQPenStyle #F00; brush=#0F0");
    // The copy prints and draws its type, yet does not report it as set.
    EXPECT_FALSE(copy.type().isSet());
    // Kind 1 draws nothing, so the shape compared below must have come with the assignment.
    Marker assigned(1, 1);
    assigned = copy;
    EXPECT_TRUE(assigned.size().isSet());
    EXPECT_EQ(RecordedShape(assigned, 0, 0).text, RecordedShape(marker, 0, 0).text);
    assigned.setMarker(3, 8);
    EXPECT_EQ(assigned.brush(), nullptr); // only filled markers have one
}
