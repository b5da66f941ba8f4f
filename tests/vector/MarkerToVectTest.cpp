/*
 * Checks which drawing calls MarkerToVect makes, by comparing them as text. The first test lets
 * whole markers render themselves, the second drives the renderer by hand through pens, brushes
 * and paths. The state from one call carries over to the next there, so the order of the calls
 * matters.
 */
#include "rq_core/vector/MarkerToVect.h"

#include "svg/SvgSimpleVect.h"
#include "svg/SvgVect.h"

#include <gtest/gtest.h>

using Calls = std::vector<std::string>;
using qel::Marker;

TEST(MarkerToVect, DrawsAtEachPoint)
{
    struct {
        unsigned int type;
        Calls calls;
    } const cases[] = {
        {Marker::SOC_MARKER_CIRCLE, {"ellipse 50 60 10 10, pen #000 1", "ellipse 50 60 10 10, pen #000 1"}},
        {Marker::SOC_MARKER_DIAMOND, {"polyPolygon 40 60 50 70 60 60 50 50 40 60, pen #000 1"}},
        {Marker::SOC_MARKER_DIAMOND | Marker::SOC_MARKER_FILLED, {"polyPolygon 40 60 50 70 60 60 50 50 40 60, pen #000 1, brush #F00"}},
        {Marker::SOC_MARKER_CROSS,
            {"polyPolygon 40 50 40 70 60 70 60 50 40 50", "line 40 60 60 60, pen #000 1", "line 50 50 50 70, pen #000 1"}},
    };
    for (auto const& c : cases) {
        Marker marker(c.type, 20);
        marker.setPen(qel::Pen(0));
        // Red is in the lowest byte, so this is #F00. All markers get the brush, but just the
        // filled one may use it.
        marker.setBrush(qel::Brush(0xFFu));
        SvgSimpleVect simple;
        qel::MarkerToVect onSimple(marker, simple);
        marker.render(onSimple, 50, 60);
        EXPECT_EQ(simple.calls, c.calls);
        SvgVect stream;
        // The same marker must give the same calls through either constructor.
        qel::MarkerToVect onStream(marker, stream, nullptr);
        marker.render(onStream, 50, 60);
        EXPECT_EQ(stream.calls, c.calls);
    }
}

TEST(MarkerToVect, KnowsPathsAndSingleLines)
{
    Marker const marker(Marker::SOC_MARKER_DIAMOND | Marker::SOC_MARKER_FILLED, 20);
    SvgSimpleVect page;
    qel::MarkerToVect renderer(marker, page);
    renderer.setPen(qel::Pen(0xFFu));
    renderer.setBrush(qel::Brush(0xFF00u));

    renderer.lineTo(5, 5); // nothing is selected yet
    renderer.selectPen(0);
    // Spans the box from (5, 5) to (10, 8). Halves are cut off: the centre (7.5, 6.5) becomes 7 6
    // and the radii 2.5 and 1.5 become 2 1.
    renderer.ellipseTo(10, 8);
    renderer.beginPath();
    renderer.moveTo(1, 1); // a single point
    renderer.moveTo(2, 2);
    renderer.lineTo(2, 2);
    renderer.lineTo(3, 3);
    renderer.selectBrush(0);
    renderer.endShape(); // closes the path
    renderer.beginPath();
    renderer.moveTo(1, 1);
    renderer.endPath();
    renderer.selectPen(-1);
    renderer.lineTo(0, 0); // from where the ellipse ended
    EXPECT_EQ(
        page.calls, (Calls{"line 0 0 5 5", "ellipse 7 6 2 1, pen #F00 1", "polyPolygon 2 2 3 3, pen #F00 1, brush #0F0", "line 10 8 0 0"}));

    page.calls.clear();
    renderer.beginPath();
    renderer.moveTo(50, 50);
    // The current point is (0, 0), where the last lineTo() outside a path ended. The path's own
    // moveTo() doesn't change it.
    renderer.ellipse(1, 1); // in a path, too, around the current point
    renderer.endPath();
    EXPECT_EQ(page.calls, Calls{"polyPolygon 1 0 0 0 0 0 -1 0 -1 0 0 0 0 0 1 0, brush #0F0"});
}
