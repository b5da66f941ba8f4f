/*
 * Checks that Matrix3D applies its operations to a point in the order of the calls, that products
 * may be written over their own operands, and that results are cut to whole numbers. The expected
 * point of the first test comes from a separate calculation in double precision, step by step
 * beside the matrix. The last test sends points through a TransformStack by way of Transform3D,
 * where the transform pushed last acts on the point first.
 */
#include "rq_core/scene3d/Matrix3D.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/scene3d/Transform3D.h"
#include "rq_core/util/Math.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

using qel::Math;
using qel::Matrix3D;
using qel::Point3D;

namespace {

/// What a Matrix3D should do, by the textbook and in double precision.
struct Reference {
    double x, y, z;

    // Turns the pair from a towards b, so (1, 0) becomes (0, 1) after a quarter turn. Callers pass
    // the axes in cyclic order, y-z, z-x and x-y, as swapping them would reverse the turn.
    void turn(double& a, double& b, double radians)
    {
        // The second line still needs a as it was before the first one overwrote it.
        double const oldA = a;
        a = oldA * std::cos(radians) - b * std::sin(radians);
        b = oldA * std::sin(radians) + b * std::cos(radians);
    }
};

}

TEST(Matrix3D, AppliesOperationsInTheirOrder)
{
    Matrix3D matrix;
    Reference reference{3, -4, 5};
    matrix.translate(10, 20, -30);
    reference = {13, 16, -25};
    matrix.rotateX(0.7f);
    reference.turn(reference.y, reference.z, 0.7f);
    matrix.scale(2, -1, 0.5f);
    reference = {reference.x * 2, -reference.y, reference.z / 2};
    matrix.rotateY(-2.1f);
    reference.turn(reference.z, reference.x, -2.1f);
    matrix.rotateZ(100);
    reference.turn(reference.x, reference.y, 100);

    Point3D point{3, -4, 5};
    point *= matrix;
    EXPECT_NEAR(point.x, reference.x, 1e-4);
    EXPECT_NEAR(point.y, reference.y, 1e-4);
    EXPECT_NEAR(point.z, reference.z, 1e-4);
}

TEST(Matrix3D, MultipliesIntoItsOwnOperands)
{
    Matrix3D a, b;
    a.rotateX(1);
    a.translate(1, 2, 3);
    b.scale(2, 3, 4);
    b.m[0][3] = 5; // counts in products only
    Matrix3D product, left = a, right = b;
    Matrix3D::dotProduct(a, b, product);
    // The result is also an operand here, so the product must not read elements it has already
    // replaced. The comparisons below are exact, without a tolerance.
    Matrix3D::dotProduct(left, b, left);
    Matrix3D::dotProduct(a, right, right);
    Matrix3D squared = a;
    squared *= squared;
    Matrix3D expectedSquare;
    Matrix3D::dotProduct(a, a, expectedSquare);
    for (int i = 0; i < 16; ++i) {
        EXPECT_EQ(left.m[i / 4][i % 4], product.m[i / 4][i % 4]);
        EXPECT_EQ(right.m[i / 4][i % 4], product.m[i / 4][i % 4]);
        EXPECT_EQ(squared.m[i / 4][i % 4], expectedSquare.m[i / 4][i % 4]);
    }
    // The 5 in the fourth column neither shifts nor divides the point.
    Point3D const plain = Point3D(1, 1, 1) *= Matrix3D(), withColumn = Point3D(1, 1, 1) *= b;
    EXPECT_EQ(plain, Point3D(1, 1, 1));
    EXPECT_EQ(withColumn, Point3D(2, 3, 4));
}

TEST(Matrix3D, CutsWholeNumbers)
{
    Matrix3D quarterTurn;
    quarterTurn.rotateZ(Math::HALF_PI);
    int x = 1, y = 0, z = 9;
    quarterTurn.transformPoint(&x, &y, &z);
    // The cosine of the rounded angle is not quite 0 and is cut to 0, but y has to be exactly 1,
    // since 0.9999999 would be cut to 0 as well.
    EXPECT_EQ(Point3D(x, y, z), Point3D(0, 1, 9));

    Matrix3D huge;
    huge.scale(1e20f, -1e20f, 1);
    GDIPOINTtag points[] = {{0, 0}, {7, 7}};
    Point3D const source[] = {{1, 1, 1}, {2, 2, 2}};
    huge.transformPoints(source, points, 1);
    // Values beyond the range of int stop at its ends; a plain cast would be undefined there.
    EXPECT_EQ(points[0], (GDIPOINTtag{INT_MAX, INT_MIN}));
    huge.transformPoints(source, points, -1);
    // Neither the count of 1 nor the negative count may touch the second point.
    EXPECT_EQ(points[1], (GDIPOINTtag{7, 7}));
}

TEST(Transform3D, CutsPointsOnceBehindTheWholeStack)
{
    qel::TransformStack stack;
    GDIPOINTtag out[2];
    Point3D const points[] = {{2.7f, -2.7f, 0}, {1.9f, -1.9f, 5}};
    qel::Transform3D(stack).transformPoints(points, out, 2);
    EXPECT_EQ(out[0], (GDIPOINTtag{2, -2}));

    stack.pushTranslationTransform(10, 20);
    qel::Transform3D(stack).transformPoint(points[1], out[1]);
    // y shows when the cut happens: -1.9 + 20 = 18.1 gives 18, while cutting first would give -1 +
    // 20 = 19.
    EXPECT_EQ(out[1], (GDIPOINTtag{11, 18}));
    stack.pushScaleTransform({0, 0}, 10, 10);
    qel::Transform3D(stack).transformPoint(points[1], out[1]);
    // Scaled first, then moved: 19 + 10 = 29 and -19 + 20 = 1.
    EXPECT_EQ(out[1], (GDIPOINTtag{29, 1}));
}
