/*
 * Checks the geometry of Point3D: its text form, angles, normals, the triangle test, and where
 * segments meet planes or each other. Besides fixed cases with easy numbers, two tests run over
 * many random points to catch rounding trouble that chosen values would miss. Their generators
 * have fixed seeds, so a failure can be repeated.
 */
#include "rq_core/scene3d/Point3D.h"

#include "rq_core/util/Math.h"
#include "rq_core/util/String.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using qel::Point3D;

namespace {

std::string textOf(Point3D const& point)
{
    qel::String text;
    point.toString(text);
    return text.value();
}

// Braces evaluate their parts from left to right, so the draws are x, y and z in that order.
// Between the parentheses of a call the order would be left open.
Point3D randomPoint(std::mt19937& random)
{
    std::uniform_real_distribution<float> coordinate(-100, 100);
    return {coordinate(random), coordinate(random), coordinate(random)};
}

}

TEST(Point3D, PrintsWholeNumbersOfAnySize)
{
    // Fractions are cut towards zero, and -0.5 prints as 0 without a sign.
    EXPECT_EQ(textOf({3.7f, -3.7f, -0.5f}), "(3,-3,0)");
    EXPECT_EQ(textOf({1.9f, 2e9f, -2e9f}), "(1,2000000000,-2000000000)");
    // 2.5e9 is more than an int can hold, so words take the place of the number; NaN prints as 0.
    EXPECT_EQ(textOf({2.5e9f, -2.5e9f, NAN}), "(+LARGEVAL,-LARGEVAL,0)");
}

TEST(Point3D, MeasuresDirections)
{
    EXPECT_EQ(Point3D(0, 0, 5).psi(), 0); // with no x there is no direction, whatever z is
    EXPECT_FLOAT_EQ(Point3D(1, 0, 1).psi(), qel::Math::PI / 4);
    EXPECT_EQ(Point3D().phi(), 0);
    EXPECT_FLOAT_EQ(Point3D(0, -2, 0).phi(), -qel::Math::HALF_PI);
    // The sign is negative from x towards y and positive the other way round, so the order of the
    // two points matters.
    EXPECT_FLOAT_EQ(Point3D().vertexAngle({1, 0, 0}, {0, 1, 0}), -qel::Math::HALF_PI);
    EXPECT_FLOAT_EQ(Point3D().vertexAngle({0, 1, 0}, {1, 0, 0}), qel::Math::HALF_PI);
    // A vector without length has no direction, and callers get NaN rather than 0.
    EXPECT_TRUE(std::isnan(Point3D().angleToVector({1, 0, 0})));

    std::mt19937 random(1);
    for (int i = 0; i < 10000; ++i) {
        Point3D const vector = randomPoint(random);
        // Rounding can carry a cosine slightly past 1 or -1, where acos gives NaN. NaN fails both
        // comparisons, so this also proves that such values are caught.
        EXPECT_LT(vector.angleToVector(vector * 3), 0.001f);
        EXPECT_GT(vector.angleToVector(vector * -0.1f), 3.14f);
    }
}

TEST(Point3D, ThreePointsOnALineHaveNoNormal)
{
    // Starts with other values to show that a failed call sets the normal to zero instead of
    // leaving it alone.
    Point3D normal{7, 7, 7};
    EXPECT_FALSE(Point3D::calculateNormal({0, 0, 0}, {1, 1, 1}, {3, 3, 3}, normal));
    EXPECT_EQ(normal, Point3D());
    EXPECT_TRUE(Point3D::calculateNormal({0, 0, 0}, {2, 0, 0}, {0, 2, 0}, normal));
    EXPECT_EQ(normal, Point3D(0, 0, 1));
    EXPECT_FALSE(Point3D().normalize());
    // The distance has a sign: 7 - 3 = 4 is positive on the side the normal (0, 0, 1) points to.
    EXPECT_EQ(Point3D(1, 2, 7).distanceToPlane({0, 0, 3}, {1, 0, 3}, {0, 1, 3}), 4);
}

TEST(Point3D, BordersAreOutsideATriangle)
{
    Point3D const a{0, 0, 1}, b{10, 0, 1}, c{0, 10, 1};
    EXPECT_TRUE(Point3D(2, 3, 1).inTriangle(a, b, c));
    // Corners and edge midpoints come first, then two points outside: (6, 6) lies beyond the long
    // edge, as 6 + 6 is more than 10.
    for (Point3D const& point : {a, b, c, (a + b) / 2, (b + c) / 2, Point3D(6, 6, 1), Point3D(-1, 2, 1)})
        EXPECT_FALSE(point.inTriangle(a, b, c)) << textOf(point);
    // With one corner given twice the triangle has no area, so nothing is inside it.
    EXPECT_FALSE(b.inTriangle(a, b, a));
}

TEST(Point3D, SegmentsMeetPlanes)
{
    Point3D const a{0, 0, 0}, b{10, 0, 0};
    struct {
        char const* what;
        float x; ///< of the plane
        int crossing;
        Point3D point;
    } const cases[] = {
        {"between", 4, Point3D::CROSSING_BETWEEN, {4, 0, 0}},
        {"so close to the start that it is the start", 0.0005f, Point3D::CROSSING_AT_START, a},
        {"before the start", -30, Point3D::CROSSING_AT_START, a},
        {"at the end", 10, Point3D::CROSSING_AT_END, b},
        {"beyond the end", 12, Point3D::CROSSING_AT_END, b},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        Point3D point;
        // The plane is the one at x = c.x, given by three points. A plane that misses the segment
        // yields the nearer end and the same code as one that touches it there, so the code alone
        // doesn't tell them apart.
        EXPECT_EQ(Point3D::intersectionPoint(a, b, {c.x, 0, 0}, {c.x, 1, 0}, {c.x, 0, 1}, point), c.crossing);
        EXPECT_EQ(point, c.point);
        Point3D start = a; // The result may take the place of an end.
        EXPECT_EQ(Point3D::intersectionPoint(start, b, {c.x, 0, 0}, {c.x, 1, 0}, {c.x, 0, 1}, start), c.crossing);
        EXPECT_EQ(start, c.point);
    }
    Point3D untouched{7, 7, 7};
    // The segment runs parallel to the plane y = 1, and the result keeps its old value.
    EXPECT_EQ(Point3D::intersectionPoint(a, b, {0, 1, 0}, {1, 1, 0}, {0, 1, 1}, untouched), Point3D::CROSSING_NONE);
    EXPECT_EQ(untouched, Point3D(7, 7, 7));
}

// What decides whether a triangle is cut: never when it lies on one side, always in two edges when it doesn't.
TEST(Point3D, PlanesCrossTwoEdgesOfATriangleOrNone)
{
    std::mt19937 random(2);
    for (int i = 0; i < 50000; ++i) {
        Point3D const plane[] = {randomPoint(random), randomPoint(random), randomPoint(random)};
        Point3D const corners[] = {randomPoint(random), randomPoint(random), randomPoint(random)};
        int inFront = 0;
        int between = 0;
        bool isClose = false;
        for (int corner = 0; corner < 3; ++corner) {
            float const distance = corners[corner].distanceToPlane(plane[0], plane[1], plane[2]);
            // Crossings very near an end are reported as that end and not as between, so corners
            // close to the plane would upset the count.
            isClose |= std::abs(distance) < 0.1f;
            inFront += distance > 0;
            Point3D point;
            between += Point3D::intersectionPoint(corners[corner], corners[(corner + 1) % 3], plane[0], plane[1], plane[2], point)
                == Point3D::CROSSING_BETWEEN;
        }
        if (!isClose) {
            // With 0 or 3 corners in front the triangle lies on one side. With 1 or 2, the two
            // edges that join the sides are cut.
            ASSERT_EQ(between, inFront % 3 == 0 ? 0 : 2) << i;
        }
    }
}

TEST(Point3D, LinesComeClosest)
{
    Point3D onA, onB, meeting;
    EXPECT_TRUE(Point3D::closestPointOfApproach({0, 0, 0}, {4, 0, 0}, {1, -1, 3}, {1, 1, 3}, onA, onB));
    EXPECT_EQ(onA, Point3D(1, 0, 0));
    EXPECT_EQ(onB, Point3D(1, 0, 3));
    // Four points and a result select the form for two segments. These pass each other at a
    // distance of 3, so they have no common point.
    EXPECT_FALSE(Point3D::intersectionPoint({0, 0, 0}, {4, 0, 0}, {1, -1, 3}, {1, 1, 3}, meeting));
    EXPECT_TRUE(Point3D::intersectionPoint({0, 0, 0}, {4, 0, 0}, {1, 0, 0}, {1, 1, 0}, meeting)); // ends count
    EXPECT_EQ(meeting, Point3D(1, 0, 0));
    EXPECT_FALSE(Point3D::intersectionPoint({0, 0, 0}, {4, 0, 0}, {5, -1, 0}, {5, 1, 0}, meeting)); // beyond an end
    EXPECT_FALSE(Point3D::intersectionPoint({0, 0, 0}, {4, 0, 0}, {0, 1, 0}, {4, 1, 0}, meeting));  // parallel
}
