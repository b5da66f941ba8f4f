/*
 * Checks that an elliptical arc comes out the same whichever values it is made from: three points,
 * a rectangle, a centre with radii, or axes with end points. Known arcs are compared with exact
 * numbers, random ones are rebuilt from their own values within a tolerance. Straight arcs and
 * coordinates at the limits of int are tried as well.
 */
#include "rq_core/vector/VArc.h"

#include "rq_core/util/Math.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

using namespace qel;

namespace {

constexpr float PI = Math::PI;

/// How far a point lies from the ellipse, in parts of its radii.
double distanceFromOutline(GDIPOINTtag const& point, VArc const& arc)
{
    double const dx = point.x - arc.centre().x;
    double const dy = point.y - arc.centre().y;
    double const cosine = std::cos(arc.rotation());
    double const sine = std::sin(arc.rotation());
    // The offset is turned back into the ellipse's own axes and divided by the radii, which makes
    // the outline a circle of radius 1. A point at twice the radius gives 1, the centre gives -1.
    return std::hypot((dx * cosine + dy * sine) / arc.xRadius(), (dy * cosine - dx * sine) / arc.yRadius()) - 1;
}

}

TEST(VArc, IsTheCircleThroughThreePoints)
{
    // Going from PI down to 0 passes (10, 10) at PI / 2, hence a sweep of -PI rather than PI.
    VArc const arc({0, 0}, {10, 10}, {20, 0}, 0.0f);
    EXPECT_EQ(arc.rect(), (GDIRECTtag{0, -10, 20, 10}));
    EXPECT_EQ(arc.centre(), (GDIPOINTtag{10, 0}));
    EXPECT_EQ(arc.xRadius(), 10);
    EXPECT_EQ(arc.yRadius(), 10);
    EXPECT_EQ(arc.startAngle(), PI);
    EXPECT_EQ(arc.endAngle(), 0);
    EXPECT_EQ(arc.sweep(), -PI);

    // The arc passes its middle point from every start and in both directions.
    for (int start = 0; start < 360; start += 15) {
        // The middle point, a third of the way along, decides the direction: start 0 with sweep
        // -300 ends where 60 would, but passes -100.
        for (int const sweep : {-300, -90, 45, 200}) {
            auto const at = [](float degrees) {
                float const angle = degrees * PI / 180;
                // A radius of a million keeps the error of cutting to whole units far below the
                // 1e-4 allowed.
                return GDIPOINTtag{static_cast<int>(std::cos(angle) * 1e6f), static_cast<int>(std::sin(angle) * 1e6f)};
            };
            auto const first = static_cast<float>(start);
            auto const turn = static_cast<float>(sweep);
            EXPECT_NEAR(VArc(at(first), at(first + turn / 3), at(first + turn), 0.0f).sweep(), turn * PI / 180, 1e-4)
                << start << " " << sweep;
        }
    }
}

TEST(VArc, IsTheSameFarFromTheOrigin)
{
    for (int const away : {0, 9'000'000, -2'000'000'000}) {
        SCOPED_TRACE(away);
        // Near 2,000,000,000 floats are 128 apart, so a radius of 20 would be lost if absolute
        // coordinates were handled as floats.
        VArc const arc({away, away}, {away + 20, away + 20}, {away + 40, away}, 0.0f);
        EXPECT_EQ(arc.centre(), (GDIPOINTtag{away + 20, away}));
        EXPECT_EQ(arc.xRadius(), 20);
        EXPECT_EQ(arc.rect(), (GDIRECTtag{away, away - 20, away + 40, away + 20}));
        EXPECT_EQ(arc.sweep(), -PI);
        EXPECT_TRUE(VArc({away, away}, {away + 1, away + 1}, {away + 3, away + 3}, 0.0f).isStraight());
    }
}

TEST(VArc, IsStraightWhenThreePointsLieOnALine)
{
    GDIPOINTtag const ends[] = {{0, 0}, {2000000000, 1}};
    // A middle that equals the start counts as straight, and so does one half a unit off the line,
    // which runs at y 0.5 there.
    for (GDIPOINTtag const middle : {ends[0], GDIPOINTtag{1000000000, 0}}) {
        VArc const arc(ends[0], middle, ends[1], 0.0f);
        EXPECT_TRUE(arc.isStraight());
        EXPECT_EQ(arc.endPoint(), ends[1]);
        EXPECT_EQ(arc.sweep(), 0);
        EXPECT_EQ(arc.xRadius(), 0);
        EXPECT_EQ(arc.yRadius(), 0);
        GDIRECTtag rectangle;
        expectException(18, "VArc: Can not calculate center point for a straight line arc", [&] { arc.getBoundingRect(rectangle); });
        expectException(18, "VArc: Can not calculate start angle for a straight line arc", [&] { arc.startAngle(); });
    }
}

TEST(VArc, RunsInTheDirectionAskedFor)
{
    GDIRECTtag const rect = {0, 0, 100, 50};
    EXPECT_EQ(VArc(rect, 0, PI / 2, 0, false).sweep(), PI / 2);
    // The end angle is shifted by a whole turn until it lies on the side asked for. Equal angles
    // stay a sweep of 0 and don't become a full turn.
    EXPECT_EQ(VArc(rect, 0, PI / 2, 0, true).endAngle(), PI / 2 - Math::TWO_PI);
    EXPECT_EQ(VArc(rect, PI / 2, 0, 0, false).endAngle(), Math::TWO_PI);
    EXPECT_EQ(VArc(rect, 1, 1, 0, true).sweep(), 0);
    // Points off the ellipse only give directions from the centre (50, 25): (50, 1000) becomes
    // (50, 50).
    VArc const towards(rect, {50, 1000}, {-7, 25}, 0, false);
    EXPECT_EQ(towards.startPoint(), (GDIPOINTtag{50, 50}));
    EXPECT_EQ(towards.endPoint(), (GDIPOINTtag{1, 25})); // distances from the centre are rounded upwards
}

TEST(VArc, WorksOutTheOtherValues)
{
    struct {
        char const* from;
        std::function<VArc(VArc const&)> make;
    } const cases[] = {
        {"start, radii and angles",
            [](VArc const& arc) {
                return VArc(arc.startPoint(), arc.xRadius(), arc.yRadius(), arc.startAngle(), arc.sweep(), arc.rotation());
            }},
        {"rectangle and angles",
            [](VArc const& arc) { return VArc(arc.rect(), arc.startAngle(), arc.endAngle(), arc.rotation(), arc.sweep() < 0); }},
        {"axes and ends",
            [](VArc const& arc) {
                // A quarter turn that starts at the angle of rotation begins and ends on the two
                // axes, so its end points describe the ellipse for the constructor below.
                VArc const axes(arc.centre(), arc.rotation(), PI / 2, arc.xRadius(), arc.yRadius(), arc.rotation());
                return VArc(arc.centre(), axes.startPoint(), axes.endPoint(), arc.startPoint(), arc.endPoint(), arc.sweep() < 0);
            }},
    };
    std::mt19937 random(5);
    auto const pick = [&](int from, int to) { return std::uniform_int_distribution(from, to)(random); };
    for (int i = 0; i < 300; ++i) {
        GDIPOINTtag const centre = {pick(-99999, 99999), pick(-99999, 99999)};
        // In radians 6 is just short of a full turn, so the sweep stays below one; 0 is among the
        // values tried.
        VArc const arc(centre, static_cast<float>(pick(1, 6)), static_cast<float>(pick(-6, 6)), pick(1000, 5000), pick(1000, 5000),
            static_cast<float>(pick(0, 6)));
        EXPECT_LT(std::abs(distanceFromOutline(arc.startPoint(), arc)), 0.003);
        EXPECT_LT(std::abs(distanceFromOutline(arc.endPoint(), arc)), 0.003);
        for (auto const& c : cases) {
            SCOPED_TRACE(c.from);
            VArc const other = c.make(arc);
            EXPECT_NEAR(other.centre().x, arc.centre().x, 1);
            EXPECT_NEAR(other.centre().y, arc.centre().y, 1);
            EXPECT_NEAR(other.rect().left, arc.rect().left, 3);
            EXPECT_NEAR(other.rect().bottom, arc.rect().bottom, 3);
            EXPECT_NEAR(other.endPoint().x, arc.endPoint().x, 12);
            EXPECT_NEAR(other.endPoint().y, arc.endPoint().y, 12);
        }
    }
}

TEST(VArc, FindsTheRadiusOfACircle)
{
    EXPECT_EQ(VArc(-3, 4, 0, 0, 1.0f, 0.0f).xRadius(), 5);
    VArc const steep(1, 1000000, 0, 0, 1.0f, 0.0f);
    EXPECT_EQ(steep.yRadius(), 1000000);
    EXPECT_EQ(steep.endAngle(), steep.startAngle() + 1);
}

TEST(VArc, RefusesCircles)
{
    VArc const arc(GDIPOINTtag{1, 2}, 0.0f, 1.0f, 3, 4, 0.0f);
    // The circles meant here are circular reasoning: a centre to be worked out from the centre.
    expectException(18, "Unknown values in VArc::calcValues", [&] { arc.calcValues(VArc::CENTRE, VArc::CENTRE); });
}

TEST(VArc, StaysInsideAllCoordinates)
{
    constexpr int FAR = 2147483647;
    VArc const arc(GDIPOINTtag{FAR, -FAR}, 0.5f, 1.0f, FAR, FAR, 1.0f);
    // The right edge would lie at twice FAR and the top at minus twice FAR; both stop at the
    // limits of int, the top at -FAR - 1.
    EXPECT_EQ(arc.rect(), (GDIRECTtag{0, -FAR - 1, FAR, 0}));
    EXPECT_EQ(arc.startPoint().x, FAR);
    VArc const wide(-FAR, -FAR, FAR, FAR, 0.0f, 1.0f, 0.0f);
    // This rectangle is twice FAR wide, more than an int holds, and must still give the right
    // centre and radius.
    EXPECT_EQ(wide.centre(), (GDIPOINTtag{0, 0}));
    EXPECT_EQ(wide.xRadius(), FAR);
}
