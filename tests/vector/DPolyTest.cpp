/*
 * Checks a path of floating-point points: how curves and arcs are flattened into it, which points
 * lie inside, and how it is copied and measured. The tests build a path through its add methods
 * and read the points back as a vector. Closed squares serve as subpaths for the inside test.
 */
#include "rq_core/vector/DPoly.h"

#include <gtest/gtest.h>

#include <vector>

using Points = std::vector<QELDPOINTtag>;
using qel::DPoly;

namespace {

Points pointsOf(DPoly const& poly)
{
    return {poly.points(), poly.points() + poly.pointCount()};
}

// Closing the subpath makes the next square start one of its own instead of being joined to this
// one.
void addSquare(DPoly& poly, int left, int top, int size)
{
    GDIPOINTtag const square[] = {{left, top}, {left + size, top}, {left + size, top + size}, {left, top + size}};
    poly.addPoints(square, 4);
    poly.closeSubpath();
}

}

TEST(DPoly, FlattensCurves)
{
    // The points of the longer ones are those of fontTools.misc.bezierTools.
    struct {
        // The last argument is the number of points, both ends included, so 5 means steps of a
        // quarter. At 1/4 the first curve has x = 0.375 * 10 + 0.0625 * 40 = 6.25. Fewer than two
        // still give both ends, and a curve whose control points lie on its ends gives just these.
        void (*build)(DPoly&);
        Points points;
    } const cases[] = {
        {[](DPoly& poly) { poly.addQuadBezier({0, 0}, {10, 20}, {40, 0}, 5); }, {{0, 0}, {6.25, 7.5}, {15, 10}, {26.25, 7.5}, {40, 0}}},
        {[](DPoly& poly) { poly.addQuadBezier({0, 0}, {10, 20}, {40, 0}, 0); }, {{0, 0}, {40, 0}}},
        {[](DPoly& poly) { poly.addCubicBezier({0, 0}, {0, 40}, {40, 40}, {40, 0}, 5); },
            {{0, 0}, {6.25, 22.5}, {20, 30}, {33.75, 22.5}, {40, 0}}},
        {[](DPoly& poly) { poly.addCubicBezier({0, 0}, {0, 40}, {40, 40}, {40, 0}, 2); }, {{0, 0}, {40, 0}}},
        {[](DPoly& poly) { poly.addCubicBezier({0, 0}, {0, 0}, {40, 0}, {40, 0}, 9); }, {{0, 0}, {40, 0}}},
    };
    for (auto const& c : cases) {
        DPoly poly;
        c.build(poly);
        EXPECT_EQ(pointsOf(poly), c.points) << &c - cases;
    }

    DPoly path; // Straight curves don't repeat the point where the path ends.
    path.addCubicBezier({0, 0}, {0, 0}, {5, 5}, {5, 5}, 9);
    path.addCubicBezier({5, 5}, {5, 5}, {9, 9}, {9, 9}, 9);
    // This one adds both its ends, so (9, 9) stands twice.
    path.addQuadBezier({9, 9}, {9, 9}, {0, 9}, 2);
    EXPECT_EQ(pointsOf(path), (Points{{0, 0}, {5, 5}, {9, 9}, {9, 9}, {0, 9}}));
}

TEST(DPoly, DrawsArcsBetweenWholeCoordinates)
{
    for (float const rotation : {0.0f, 1.0f}) {
        DPoly poly;
        poly.addArc(qel::VArc(GDIPOINTtag{100, 50}, 0.5f, 2.0f, 10, 10, rotation), 360);
        ASSERT_EQ(poly.pointCount(), 22);
        // Both radii are 10, so the distance from the centre is the same at any rotation. Points
        // rounded to whole coordinates would miss it by far more than the tolerance.
        for (QELDPOINTtag const& point : pointsOf(poly))
            EXPECT_NEAR(std::hypot(point.x - 100, point.y - 50), 10, 1e-5);
    }
}

TEST(DPoly, TestsPointsAgainstAllSubpaths)
{
    DPoly poly;
    EXPECT_FALSE(poly.pointInPoly({0, 0}));
    addSquare(poly, 0, 0, 10);
    // A point on the right edge is inside, one on the left edge is not.
    EXPECT_TRUE(poly.pointInPoly({10, 5}));
    EXPECT_FALSE(poly.pointInPoly({0, 5}));
    addSquare(poly, 100, 0, 40);
    // It runs in the same direction as the square around it, so it is a hole because two outlines
    // enclose its points, not because of its direction.
    addSquare(poly, 110, 10, 20); // a hole
    struct {
        GDIPOINTtag point;
        bool isInside;
    } const cases[] = {{{5, 5}, true}, {{50, 5}, false}, {{50, 1}, false}, {{105, 20}, true}, {{120, 20}, false}, {{135, 20}, true}};
    for (auto const& c : cases)
        EXPECT_EQ(poly.pointInPoly(c.point), c.isInside) << c.point.x;
}

TEST(DPoly, CopiesItsPoints)
{
    DPoly poly;
    EXPECT_EQ(poly.addPoints(0), nullptr);
    poly.addPoint(-0.5, 2.7, false);
    poly.addPoint(3.9, -1.2, false);
    DPoly const copy(poly);
    // The copy must have points of its own, as the original loses its points here.
    poly.reset();
    GDIRECTtag bounds;
    copy.getBoundingRect(bounds);
    // Coordinates are cut towards zero: -0.5 becomes 0 and -1.2 becomes -1, where rounding down
    // would give -1 and -2.
    EXPECT_EQ(bounds, (GDIRECTtag{0, -1, 3, 2}));
    // The rectangle still holds the old bounds, so an empty path has to set it to zeros.
    poly.getBoundingRect(bounds);
    EXPECT_EQ(bounds, (GDIRECTtag{}));
}
