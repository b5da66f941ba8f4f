#include "rq_core/geometry/Matrix.h"

#include "rq_core/util/Math.h"
#include "util/Slots.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

using qel::Matrix;

GDIPOINTtag mapped(Matrix const& matrix, int x, int y)
{
    matrix.transformPoint(&x, &y);
    return {x, y};
}

/// A record with a rotation by a quarter turn and an origin.
constexpr SOTRANSFORMtag QUARTER_TURN = {0x02, 100, 50, 0, 0, 0, 0, 0, 0, 900};

}

TEST(Matrix, MapsPointsAsRecordsSay)
{
    struct {
        char const* what;
        SOTRANSFORMtag record;
        GDIPOINTtag point;
        GDIPOINTtag result;
        char const* text;
    } const cases[] = {
        {"nothing", {}, {7, 8}, {7, 8}, ""},
        {"fields whose flags are missing", {0, 0, 0, 5, 6, 0x20001, 0x20001, 0x10001, 0x10001, 900}, {7, 8}, {7, 8}, ""},
        {"a translation", {0x0C, 0, 0, 10, -2}, {1, 1}, {11, -1}, "translate(10px,-2px) "},
        {"a scale about its origin", {0x30, 10, 0, 0, 0, 0x20001, 0x10002}, {5, 3}, {0, 1},
            "translate(10px,0px) scale(2,0.5) translate(-10px,-0px) "},
        {"a scale about (0, 0)", {0x20000030, 10, 0, 0, 0, 0x20001, 0x20001}, {5, 0}, {10, 0},
            "translate(20px,0px) scale(2,2) translate(-10px,-0px) "},
        {"a mirror", {0x10, 0, 0, 0, 0, 0xFFFF0001}, {5, 3}, {-5, 3}, "scale(-1,1) "},
        {"a skew in x", {0x40, 0, 0, 0, 0, 0, 0, 0x10004}, {0, 8}, {2, 8}, "skewX(0.25) "},
        {"a skew in y", {0x80, 0, 0, 0, 0, 0, 0, 0, 0xFFFF0002}, {8, 0}, {8, -4}, "skewY(-0.5) "},
        {"a skew of n/n", {0x40, 0, 0, 0, 0, 0, 0, 0x30003}, {0, 8}, {8, 8}, "skewX(1) "},
        {"ratios without a denominator", {0x50, 0, 0, 0, 0, 0x10000, 0, 0x10000}, {7, 8}, {7, 8}, ""},
        {"0/0 is 1", {0x10}, {7, 8}, {7, 8}, ""},
        {"a rotation", QUARTER_TURN, {200, 50}, {100, -50}, "translate(100px,50px) rotate(270) translate(-100px,-50px) "},
        {"a rotation by a negative angle, which is clockwise", {0x02, 0, 0, 0, 0, 0, 0, 0, 0, -450}, {100, 0}, {70, 70}, "rotate(405) "},
        {"a rotation before a scale", {0x12, 0, 0, 0, 0, 0x20001, 0, 0, 0, 1800}, {9, 0}, {-9, 0}, "rotate(180) "},
        {"an origin alone", {0, 0, 5}, {7, 8}, {7, 8}, "translate(0px,5px) translate(-0px,-5px) "},
        {"an absolute origin alone", {0x20000000, 3, 4}, {7, 8}, {7, 8}, "translate(3px,4px) translate(-3px,-4px) "},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        Matrix const matrix(c.record);
        EXPECT_EQ(mapped(matrix, c.point.x, c.point.y), c.result);
        EXPECT_EQ(textOf(matrix.toString()), c.text);
    }
}

TEST(Matrix, SettersIgnoreWhatChangesNothing)
{
    Matrix matrix;
    matrix.setXTranslate(0);
    matrix.setYScale(1.0f);
    matrix.setXSkew(0.0f);
    matrix.setRotation(0);
    EXPECT_TRUE(matrix.isIdentity());
    matrix.setXTranslate(5);
    matrix.setXTranslate(0);
    EXPECT_EQ(mapped(matrix, 1, 1), (GDIPOINTtag{6, 1}));
    matrix.reset();
    EXPECT_TRUE(matrix.isIdentity());
    matrix.setRotation(qel::Math::TWO_PI);
    EXPECT_FALSE(matrix.isIdentity());
}

TEST(Matrix, CutsResultsToWholeNumbers)
{
    Matrix turn;
    turn.setOrigin(100, 50);
    turn.setRotation(qel::Math::HALF_PI); // whose cosine is slightly negative
    EXPECT_EQ(mapped(turn, 200, 50), (GDIPOINTtag{99, -50}));

    Matrix half;
    half.setXTranslate(-0.5f);
    half.setYScale(1e20f);
    EXPECT_EQ(mapped(half, 0, 1), (GDIPOINTtag{0, std::numeric_limits<int>::max()}));
    half.setYScale(std::numeric_limits<float>::quiet_NaN());
    EXPECT_EQ(mapped(half, 0, 1), (GDIPOINTtag{0, 0}));
}

TEST(Matrix, MapsArraysAndRectanglesInPlace)
{
    Matrix const matrix(QUARTER_TURN);
    GDIPOINTtag points[] = {{100, 50}, {200, 50}};
    matrix.transformPoints(points, points, 2);
    EXPECT_EQ(points[1], (GDIPOINTtag{100, -50}));
    GDIRECTtag rect = {100, 50, 200, 60};
    matrix.transformRect(rect, rect);
    EXPECT_EQ(rect, (GDIRECTtag{100, -50, 110, 50}));
}

TEST(Matrix, EqualsWhatMapsAlike)
{
    Matrix turned;
    turned.setRotation(1);
    Matrix terms;
    terms.setXScale(qel::Math::cos(1.0f));
    terms.setYScale(qel::Math::cos(1.0f));
    terms.setXSkew(qel::Math::sin(1.0f));
    terms.setYSkew(-qel::Math::sin(1.0f));
    EXPECT_TRUE(turned.equals(terms));
    EXPECT_TRUE(turned.equals(static_cast<qel::Object const&>(terms)));
    EXPECT_NE(turned.hashCode(), terms.hashCode());
    EXPECT_FALSE(turned.equals(Matrix()));
    EXPECT_FALSE(turned.equals(qel::String("x")));
    EXPECT_FALSE(Matrix(SOTRANSFORMtag{0x80000000}).equals(Matrix()));

    Matrix copy(turned);
    EXPECT_EQ(copy.hashCode(), turned.hashCode());
    EXPECT_EQ(slotOf(static_cast<bool (Matrix::*)(Matrix const&) const>(&Matrix::equals)), 7u);
}

TEST(RelativePointTracker, AddsUpPoints)
{
    qel::RelativePointTracker tracker;
    GDIPOINTtag points[] = {{1, 1}, {2, 0}, {0, -5}};
    tracker.relatePoints(points, 3);
    EXPECT_EQ(points[1], (GDIPOINTtag{3, 1}));
    EXPECT_EQ(points[2], (GDIPOINTtag{3, -4}));
    int x = std::numeric_limits<int>::max(), y = 10;
    tracker.relatePoint(&x, &y);
    EXPECT_EQ(x, std::numeric_limits<int>::min() + 2);
    EXPECT_EQ(y, 6);
    double exactX = 0.5, exactY = 0;
    tracker.relatePoint(&exactX, &exactY);
    EXPECT_EQ(exactX, 3.5);
    tracker.reset();
    tracker.relatePoint(&exactX, &exactY);
    EXPECT_EQ(exactX, 3.5);
}
