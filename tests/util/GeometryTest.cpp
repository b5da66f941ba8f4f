/*
 * Checks angles, distances, rotation, circles, tangents and ellipses with cases that can be worked
 * out by hand. Angles are in radians. Results in whole numbers have their fractions cut off, and
 * they must hold even where differences or squares exceed 32 bits.
 */
#include "rq_core/util/Geometry.h"

#include "rq_core/util/Math.h"

#include <gtest/gtest.h>

#include <climits>

using qel::Geometry;
using qel::Math;

namespace {

// The coordinates start at -1, so comparing with Points{false} also shows that a call without a
// result leaves its outputs alone.
struct Points {
    bool found;
    int x1 = -1;
    int y1 = -1;
    int x2 = -1;
    int y2 = -1;

    bool operator==(Points const&) const = default;
};

Points meet(int x1, int y1, int r1, int x2, int y2, int r2)
{
    Points p;
    p.found = Geometry::circleIntersectionPoints(x1, y1, r1, x2, y2, r2, &p.x1, &p.y1, &p.x2, &p.y2);
    return p;
}

Points tangents(int centreX, int centreY, int radius, int x, int y)
{
    Points p;
    p.found = Geometry::calculateTangents(centreX, centreY, radius, x, y, &p.x1, &p.y1, &p.x2, &p.y2);
    return p;
}

}

TEST(Geometry, FindsAnglesOnAnArc)
{
    // From three quarters of a turn to one quarter the arc runs through 0; with the ends exchanged
    // it is the other half.
    float const start = 3 * Math::HALF_PI;
    EXPECT_TRUE(Geometry::angleInRange(0, start, Math::HALF_PI));
    EXPECT_TRUE(Geometry::angleInRange(Math::PI / 4, start, Math::HALF_PI));
    EXPECT_TRUE(Geometry::angleInRange(start, start, Math::HALF_PI));
    EXPECT_FALSE(Geometry::angleInRange(Math::PI, start, Math::HALF_PI));
    EXPECT_TRUE(Geometry::angleInRange(Math::PI, Math::HALF_PI, start));
    EXPECT_FALSE(Geometry::angleInRange(0, Math::HALF_PI, start));
}

TEST(Geometry, MeasuresBetweenPoints)
{
    EXPECT_EQ(Geometry::angleBetweenPoints(3, 4, 3, 4), 0);
    EXPECT_FLOAT_EQ(Geometry::angleBetweenPoints(0, 0, 0, 10), Math::HALF_PI);
    EXPECT_FLOAT_EQ(Geometry::angleBetweenPoints(1.0, 1.0, 0.5, 0.5), -3 * Math::PI / 4);
    EXPECT_EQ(Geometry::distanceBetweenPoints(0, 0, 3, 4), 5);
    EXPECT_EQ(Geometry::distanceBetweenPoints(0, 0, 1, 1), 1);
    EXPECT_DOUBLE_EQ(Geometry::distanceBetweenPoints(0.0, 0.0, 1.0, 1.0), std::sqrt(2.0));
    // Further apart than an int can say.
    EXPECT_FLOAT_EQ(Geometry::angleBetweenPoints(INT_MIN, 0, INT_MAX, 0), 0);
    // The distance is 2^32 - 1, so the result stops at the largest int.
    EXPECT_EQ(Geometry::distanceBetweenPoints(INT_MIN, 0, INT_MAX, 0), INT_MAX);
}

TEST(Geometry, RotatesAPointInPlace)
{
    GDIPOINTtag point = {110, 20};
    // Point and result are the same object, so x must not be overwritten before y is computed from
    // it. 10 + 86.6 is cut to 96.
    Geometry::rotateAroundPoint(point, {10, 20}, Math::PI / 6, point);
    EXPECT_EQ(point, (GDIPOINTtag{96, 70})); // 86.6 and 50.0 from the centre
    Geometry::rotateAroundPoint({110, 20}, {10, 20}, -Math::PI / 4, point);
    EXPECT_EQ(point, (GDIPOINTtag{80, -50}));
    Geometry::rotateAroundPoint({INT_MAX, 0}, {INT_MIN, 0}, 0, point);
    EXPECT_EQ(point, (GDIPOINTtag{INT_MAX, 0}));
}

TEST(Geometry, FindsWhereCirclesMeet)
{
    EXPECT_EQ(meet(0, 0, 5, 8, 0, 5), (Points{true, 4, 3, 4, -3}));
    // Circles that touch give their one point twice.
    EXPECT_EQ(meet(0, 0, 5, 10, 0, 5), (Points{true, 5, 0, 5, 0}));
    // There is no result when the circles are apart, when one lies inside the other, or when they
    // are the same.
    EXPECT_EQ(meet(0, 0, 1, 5, 0, 1), Points{false});
    EXPECT_EQ(meet(0, 0, 9, 1, 0, 1), Points{false});
    EXPECT_EQ(meet(3, 4, 5, 3, 4, 5), Points{false});
    // The squares are beyond 32 bits.
    EXPECT_EQ(meet(0, 0, 500000, 800000, 0, 500000), (Points{true, 400000, 300000, 400000, -300000}));
}

TEST(Geometry, FindsTangents)
{
    // 30, 40 and 50 make a right triangle: the tangent points lie 18 along the way and 24 beside it.
    EXPECT_EQ(tangents(0, 0, 30, 50, 0), (Points{true, 18, 24, 18, -24}));
    // From inside the circle there is no tangent.
    EXPECT_EQ(tangents(0, 0, 30, 20, 0), Points{false});
}

TEST(Geometry, ConvertsEllipseAngles)
{
    // The tangent is scaled by the ratio of the axes: 2 / 1 times tan(pi/4) is 2.
    EXPECT_FLOAT_EQ(Geometry::ellipseAngle(2, 1, Math::PI / 4), std::atan(2.0f));
    EXPECT_EQ(Geometry::ellipseAngle(3, 3, 1.25f), 1.25f);
    EXPECT_EQ(Geometry::ellipseAngle(2, 1, 0), 0);
    EXPECT_EQ(Geometry::ellipseAngle(2, 1, -Math::HALF_PI), -Math::HALF_PI);
    for (float angle = -20; angle < 20; angle += 0.37f) {
        float const parametric = Geometry::ellipseAngle(2, 1, angle);
        // The point itself: seen from the centre it stands at the angle given.
        EXPECT_NEAR(std::sin(std::atan2(std::sin(parametric), 2 * std::cos(parametric)) - angle), 0, 1e-5) << angle;
        // The sine above is also 0 when the result is half a turn off; this check rules that out
        // and keeps it in the same turn.
        EXPECT_NEAR(parametric, angle, Math::HALF_PI) << angle;
        EXPECT_NEAR(Geometry::inverseEllipseAngle(2, 1, parametric), angle, 1e-5) << angle;
    }
    // Floats near 1e9 are 64 apart, so one step is allowed.
    EXPECT_NEAR(Geometry::ellipseAngle(2, 1, 1e9f), 1e9f, 64);
    EXPECT_EQ(Geometry::ellipseAngle(2, 1, HUGE_VALF), HUGE_VALF);
}
