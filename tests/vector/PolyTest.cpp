/*
 * Checks how Poly gathers points into subpaths, copies itself and turns arcs and ellipses into
 * points, and how VEllipse draws through such outlines. Most expectations are counts of points or
 * lengths of subpaths, since these show where a curve was cut and whether a point was dropped. The
 * last test checks the drawn outline against the equation of the ellipse.
 */
#include "rq_core/vector/Poly.h"

#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/vector/VEllipse.h"
#include "svg/SvgSimpleVect.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

using IntegerPoly = Poly<GDIPOINTtag, int>;

constexpr float PI = Math::PI;

std::vector<int> lengthsOf(IntegerPoly const& poly)
{
    return {poly.subpathLengths(), poly.subpathLengths() + poly.subpathCount()};
}

int pointsOf(VArc const& arc, int segmentsPerTurn)
{
    IntegerPoly poly;
    poly.addArc(arc, segmentsPerTurn);
    return poly.pointCount();
}

}

TEST(Poly, CutsPointsIntoSubpaths)
{
    IntegerPoly poly;
    // Left uninitialised, so the comparison also shows that an empty poly writes a rectangle of
    // zeros.
    GDIRECTtag rectangle;
    poly.getBoundingRect(rectangle);
    EXPECT_EQ(rectangle, GDIRECTtag{});
    poly.addPoint(0, 0, true);
    poly.addPoint(5, -5, true);
    poly.addPoint(5, -5, true);
    poly.closeSubpath();
    poly.addPoint(5, -5, true);
    poly.closeSubpath(); // a single point is no subpath
    poly.addPoint(5, -5, true);
    // With true, a point equal to the one before it in its subpath is left out; with false it is
    // kept. So the first subpath has 2 of its 3 points, and the last one has (5, -5) twice.
    poly.addPoint(5, -5, false);
    EXPECT_EQ(lengthsOf(poly), (std::vector{2, 2}));
    poly.getBoundingRect(rectangle);
    EXPECT_EQ(rectangle, (GDIRECTtag{0, -5, 5, 0}));
    poly.reset();
    poly.addPoint(1, 2, true);
    EXPECT_EQ(lengthsOf(poly), std::vector{1});
}

TEST(Poly, ClonesGrowOn)
{
    // An empty poly and a filled one. The 300 points make 60 closed subpaths of 5 and leave none
    // open.
    for (int const count : {0, 300}) {
        IntegerPoly poly;
        for (int i = 0; i < count; ++i) {
            poly.addPoint(i, i, false);
            if (i % 5 == 4)
                poly.closeSubpath();
        }
        std::unique_ptr<IntegerPoly> const copy(poly.clone());
        EXPECT_EQ(lengthsOf(*copy), std::vector(static_cast<std::size_t>(count / 5), 5));
        // Grows the copy well past what it was cloned with. Its old and new points must all be
        // there, and the original must keep its count.
        for (int i = count; i < 2000; ++i)
            copy->addPoint(i, i, false);
        for (int i = 0; i < 2000; ++i)
            ASSERT_EQ(copy->points()[i].y, i);
        EXPECT_EQ(poly.pointCount(), count);
    }
}

TEST(Poly, DrawsArcsAsFineAsTheyNeed)
{
    auto const arc = [](int xRadius, int yRadius, float sweep) { return VArc(GDIPOINTtag{0, 0}, 0.0f, sweep, xRadius, yRadius, 0.0f); };
    // Half a turn at 360 segments per turn takes 180 segments, so 181 points; at 16 it takes 8, so
    // 9 points. Small radii get fewer: 12 points for a radius of 5. A sweep shorter than one
    // segment still gives its two ends, a sweep of 0 gives nothing, and a huge one stops at
    // 100'000 segments. Three points on a line make a straight piece with 2 points.
    struct {
        VArc arc;
        int segmentsPerTurn;
        int points;
    } const cases[] = {
        {arc(100, 100, PI), 360, 181},
        {arc(100, 100, PI), 16, 9},
        {arc(5, 5, PI), 360, 12},
        {arc(1, 1, PI), 360, 4},
        {arc(100, 50, PI / 2), 360, 91},
        {arc(100, 100, Math::TWO_PI), 360, 211},
        {arc(100, 100, PI), 0, 0},
        {arc(20000, 20000, 0.01f), 360, 2}, // less than a degree is still drawn
        {arc(20000, 20000, -0.01f), 360, 2},
        {arc(100, 100, 0), 360, 0},
        {arc(0, 0, 1), 360, 1},
        {arc(1'000'000'000, 1'000'000'000, 1e9f), 360, 100'001}, // not gigabytes of them
        {VArc({0, 0}, {1, 1}, {2, 2}, 0.0f), 360, 2},
    };
    for (auto const& c : cases)
        EXPECT_EQ(pointsOf(c.arc, c.segmentsPerTurn), c.points) << c.points << " points";
}

TEST(Poly, ArcsRunFromTheirStartToTheirEnd)
{
    for (float const sweep : {-6.0f, -1.0f, 2.0f, 5.0f}) {
        for (float const rotation : {0.0f, 0.7f}) {
            VArc const arc(GDIPOINTtag{1000, 2000}, 1.0f, sweep, 900, 300, rotation);
            IntegerPoly poly;
            poly.addArc(arc, 360);
            GDIPOINTtag const* const last = poly.points() + poly.pointCount() - 1;
            EXPECT_NEAR(poly.points()->x, arc.startPoint().x, 1);
            EXPECT_NEAR(poly.points()->y, arc.startPoint().y, 1);
            EXPECT_NEAR(last->x, arc.endPoint().x, 1);
            EXPECT_NEAR(last->y, arc.endPoint().y, 1);
            // One degree on the longer radius of 900 is about 15.7 units, so a step of two
            // degrees, 31.4, would already fail.
            for (GDIPOINTtag const* point = poly.points(); point < last; ++point)
                EXPECT_LT(Geometry::distanceBetweenPoints(point->x, point->y, point[1].x, point[1].y), 30);
        }
    }
}

TEST(Poly, EllipsesAreSubpathsOfTheirOwn)
{
    IntegerPoly poly;
    poly.addPoint(0, 0, false);
    poly.addEllipse(10, 10, 100, 100, false, false, 16);
    // The ellipse comes as two halves of 8 segments, 9 points each, which is why points 8 and 9
    // are equal. The lone point added before it is gone.
    EXPECT_EQ(lengthsOf(poly), std::vector{18});
    EXPECT_EQ(poly.points()[0], (GDIPOINTtag{110, 10}));
    EXPECT_EQ(poly.points()[8], poly.points()[9]);
    poly.addEllipse(10, 10, 0, 0, false, false, 16);
    EXPECT_EQ(lengthsOf(poly), std::vector{18});
    // Its right end lies beyond int, but it must still be a closed subpath of 18 points, so that
    // the next point starts a new one.
    poly.addEllipse(2147483647, 0, 2147483647, 1, false, false, 16);
    poly.addPoint(1, 1, true);
    EXPECT_EQ(lengthsOf(poly), (std::vector{18, 18, 1}));
}

TEST(VEllipse, PointsWhereItsFirstAxisPoints)
{
    UQTextProxy text;
    SvgSimpleVect out;
    VEllipse(50, 60, 30, 20).render(out, text);
    EXPECT_EQ(out.calls[0], "ellipse 50 60 30 20, pen #000 0, brush #FFF");

    // Keeps the points of the polygon as which a turned ellipse is drawn.
    struct : SvgSimpleVect {
        void polygon(GDIPOINTtag const* points, int count, Pen const*, Brush const*) override { outline.assign(points, points + count); }
        std::vector<GDIPOINTtag> outline;
    } drawing;
    for (int const away : {0, -1'900'000'000}) {
        for (GDIPOINTtag const axis : {GDIPOINTtag{1000, 1000}, {-600, 800}, {0, 1500}, {-1500, 0}, {300, -900}}) {
            // The third point counts by its distance from the centre alone, so the second radius
            // is 300 even where that point lies on the first axis, as with (0, 1500).
            VEllipse const ellipse({away, away}, {away + axis.x, away + axis.y}, {away, away + 300});
            ellipse.render(drawing, text);
            GDIRECTtag const drawn = Geometry::boundsOf(drawing.outline.data(), static_cast<unsigned int>(drawing.outline.size()));
            GDIRECTtag bounds;
            ellipse.getBoundingRect(bounds);
            EXPECT_NEAR(drawn.left, bounds.left, 2);
            EXPECT_NEAR(drawn.top, bounds.top, 2);
            EXPECT_NEAR(drawn.right, bounds.right, 2);
            EXPECT_NEAR(drawn.bottom, bounds.bottom, 2);
            for (GDIPOINTtag const& point : drawing.outline) {
                // Its distances along and across the axis fit the radii.
                double const x = point.x - away;
                double const y = point.y - away;
                double const length = std::hypot(axis.x, axis.y);
                double const along = (x * axis.x + y * axis.y) / length;
                double const across = (y * axis.x - x * axis.y) / length;
                // For the end of the axis (1000, 1000), along is 2'000'000 / 1414.2 = 1414.2 and
                // across is 0, which gives exactly 1.
                ASSERT_NEAR(std::hypot(along / length, across / 300), 1, 0.01);
            }
        }
    }
}
