/*
 * Checks the heads that LineEndToPoly puts on the ends of a line, and what it does to the line and
 * the pen on the way. Drawn does the drawing for all tests: its constructor fills a poly, renders
 * one end and keeps the line, the head and the pen to compare. The tests go from plain heads to
 * shortened lines, then to lines with both heads and to coordinates near the limits of int.
 */
#include "rq_core/vector/LineEndToPoly.h"

#include "rq_core/style/Pen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

using IntPoly = qel::Poly<GDIPOINTtag, int>;
using Points = std::vector<GDIPOINTtag>;

namespace {

Points pointsOf(IntPoly const& poly)
{
    // With two pointers the braces pick the vector's range constructor, so an empty poly gives an
    // empty vector.
    return {poly.points(), poly.points() + poly.pointCount()};
}

struct Drawn {
    Drawn(unsigned int kind, unsigned int flags, Points const& points, bool isStart = false, float scale = 1)
    {
        IntPoly poly;
        for (GDIPOINTtag const& point : points)
            poly.addPoint(point.x, point.y, false);
        IntPoly arrow;
        qel::LineEndStyle const style(tagSOLINEEND{0, kind, qel::ratioWord(1, 1), qel::ratioWord(1, 1), flags | SOLINEEND_FIXED_SIZE});
        qel::LineEndToPoly renderer(style);
        if (isStart)
            renderer.renderLineStart(poly, arrow, pen, scale, false, false);
        else
            renderer.renderLineEnd(poly, arrow, pen, scale, false, false);
        line = pointsOf(poly);
        head = pointsOf(arrow);
    }

    // Initialised before the constructor's body runs, so the renderer gets a finished pen. What it
    // changes there can be read afterwards.
    qel::Pen pen{0};
    Points line;
    Points head;
};

}

TEST(LineEndToPoly, PlacesHeadsAlongTheLine)
{
    // The heads are drawn while this table is built; the loop below just compares. An arrow to
    // (500, 0) has its back at 500 - 54 = 446 and 36 to either side, and at scale 2 at 500 - 108 =
    // 392 and 72. A head at the start faces the other way, so the points of its bar come in the
    // opposite order. Two equal points give no direction, and the bar comes out as if not turned.
    struct {
        char const* what;
        Drawn drawn;
        Points head;
    } const cases[] = {
        {"to the right", {SOLINEEND_FILLED_ARROW, 0, {{0, 0}, {500, 0}}}, {{500, 0}, {446, -36}, {446, 36}, {500, 0}}},
        {"twice the size", {SOLINEEND_FILLED_ARROW, 0, {{0, 0}, {500, 0}}, false, 2}, {{500, 0}, {392, -72}, {392, 72}, {500, 0}}},
        {"the start", {SOLINEEND_BAR, 0, {{0, 0}, {0, 500}}, true}, {{36, 0}, {-36, 0}}},
        {"a bar has no length to turn by", {SOLINEEND_BAR, 0, {{0, 0}, {0, 500}}}, {{-36, 500}, {36, 500}}},
        {"a short line turns its head, too", {SOLINEEND_BAR, SOLINEEND_SHORTENS_LINE, {{0, 0}, {0, 5}, {0, 5}}}, {{-36, 5}, {36, 5}}},
        {"not turned", {SOLINEEND_BAR, SOLINEEND_NOT_TURNED, {{0, 0}, {0, 500}}}, {{0, 536}, {0, 464}}},
        {"moved along the line", {SOLINEEND_BAR, SOLINEEND_MOVED_BY_HALF_THICKNESS, {{0, 0}, {0, 500}}}, {{-36, 536}, {36, 536}}},
        {"no line at all", {SOLINEEND_BAR, 0, {{7, 7}, {7, 7}}}, {{7, 43}, {7, -29}}},
        {"a single point", {SOLINEEND_BAR, 0, {{7, 7}}}, {}},
        {"no head", {0, 0, {{0, 0}, {0, 500}}}, {}},
    };
    for (auto const& c : cases)
        EXPECT_EQ(c.drawn.head, c.head) << c.what;
}

TEST(LineEndToPoly, SmallHeadsPointWhereTheirLineDoes)
{
    for (int degrees = 0; degrees < 360; degrees += 5) {
        SCOPED_TRACE(degrees);
        double const angle = degrees * qel::Math::PI / 180;
        // The casts cut off fractions, so the line's direction differs a little from angle. The
        // check below therefore goes by tip.
        GDIPOINTtag const tip = {static_cast<int>(200 * std::cos(angle)), static_cast<int>(200 * std::sin(angle))};
        Drawn const drawn(SOLINEEND_FILLED_ARROW, SOLINEEND_SHORTENS_LINE, {{0, 0}, tip}, false, 0.25f);
        ASSERT_EQ(drawn.head.size(), 4u);
        EXPECT_EQ(drawn.head[0], tip);
        double const backX = (drawn.head[1].x + drawn.head[2].x) / 2.0;
        double const backY = (drawn.head[1].y + drawn.head[2].y) / 2.0;
        // atan2() jumps from π to -π, so nearly equal directions can seem almost a turn apart.
        // std::remainder() takes whole turns out: 6.26 becomes -0.02.
        EXPECT_NEAR(std::remainder(std::atan2(tip.y - backY, tip.x - backX) - std::atan2(tip.y, tip.x), qel::Math::TWO_PI), 0, 0.05);

        // Far from the origin the head is the same.
        constexpr int AWAY = 1'999'999'999;
        // Floats of this size are 128 apart, so a head computed from absolute coordinates in float
        // would lose its shape.
        Drawn const away(SOLINEEND_FILLED_ARROW, SOLINEEND_SHORTENS_LINE, {{AWAY, -AWAY}, {AWAY + tip.x, tip.y - AWAY}}, false, 0.25f);
        for (std::size_t i = 0; i < 4; ++i)
            EXPECT_EQ(away.head[i], (GDIPOINTtag{AWAY + drawn.head[i].x, drawn.head[i].y - AWAY}));
    }
}

TEST(LineEndToPoly, ShortensTheLineUnderItsHead)
{
    // Cuts are measured along the line, not straight to the tip: 36 from the start of the line
    // with a corner are 20 down and 16 to the right, which gives (16, 20). The number of points
    // stays the same, as those passed by the cut move onto it.
    struct {
        unsigned int kind;
        Points line;
        Points atEnd;
        Points atStart;
    } const cases[] = {
        {SOLINEEND_FILLED_ARROW, {{0, 0}, {100, 0}}, {{0, 0}, {64, 0}}, {{36, 0}, {100, 0}}},
        {SOLINEEND_OPEN_ARROW, {{0, 0}, {100, 0}}, {{0, 0}, {100, 0}}, {{0, 0}, {100, 0}}}, // or the head would come off
        {SOLINEEND_DIAMOND, {{0, 0}, {0, 200}}, {{0, 0}, {0, 128}}, {{0, 72}, {0, 200}}},
        {SOLINEEND_CIRCLE, {{0, 0}, {0, 200}}, {{0, 0}, {0, 164}}, {{0, 36}, {0, 200}}}, // half of it lies beyond the tip
        {SOLINEEND_FILLED_ARROW, {{0, 0}, {0, 20}, {26, 20}, {100, 20}}, {{0, 0}, {0, 20}, {26, 20}, {64, 20}},
            {{16, 20}, {16, 20}, {26, 20}, {100, 20}}},
        {SOLINEEND_FILLED_ARROW, {{0, 0}, {36, 0}, {72, 0}}, {{0, 0}, {36, 0}, {36, 0}}, {{36, 0}, {36, 0}, {72, 0}}}, // to a corner
        {SOLINEEND_FILLED_ARROW, {{0, 0}, {5, 5}, {10, 0}}, {{0, 0}, {10, 0}, {10, 0}}, {{0, 0}, {5, 5}, {10, 0}}},    // too short
        {SOLINEEND_FILLED_ARROW, {{0, 0}, {60'000, 0}}, {{0, 0}, {59'964, 0}}, {{36, 0}, {60'000, 0}}},                // long
        {SOLINEEND_FILLED_ARROW, {{-1'000'000'000, 0}, {1'000'000'000, 0}}, {{-1'000'000'000, 0}, {999'999'964, 0}},
            {{-999'999'964, 0}, {1'000'000'000, 0}}},
    };
    for (auto const& c : cases) {
        // The index of the row. It needs c to be a reference into the array.
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(Drawn(c.kind, SOLINEEND_SHORTENS_LINE, c.line).line, c.atEnd);
        EXPECT_EQ(Drawn(c.kind, SOLINEEND_SHORTENS_LINE, c.line, true).line, c.atStart);
        EXPECT_EQ(Drawn(c.kind, 0, c.line).line, c.line);
    }
}

// Also where the first head takes up the whole line.
TEST(LineEndToPoly, BothHeadsPointAlongTheLine)
{
    for (int length = 1; length < 80; ++length) {
        for (bool const isStartFirst : {true, false}) {
            Drawn const first(SOLINEEND_FILLED_ARROW, SOLINEEND_SHORTENS_LINE, {{0, 0}, {0, length}}, isStartFirst);
            // Gets the line as the first head left it, so its direction must survive even where
            // nothing of its length does.
            Drawn const second(SOLINEEND_FILLED_ARROW, SOLINEEND_SHORTENS_LINE, first.line, !isStartFirst);
            EXPECT_EQ(second.head[1].y, second.head[2].y) << length << ", " << isStartFirst;
        }
    }
}

TEST(LineEndToPoly, EndsHugeHeadsAtTheLimits)
{
    constexpr int HIGHEST = std::numeric_limits<int>::max();
    constexpr int LOWEST = std::numeric_limits<int>::min();
    // The tip stays, while the back corners lie far outside int and must stop at its limits.
    // Casting such floats to int directly would be undefined.
    Points const expected = {{0, 0}, {LOWEST, LOWEST}, {LOWEST, HIGHEST}, {0, 0}};
    EXPECT_EQ(Drawn(SOLINEEND_FILLED_ARROW, 0, {{-10, 0}, {0, 0}}, false, 1e30f).head, expected);
}

TEST(LineEndToPoly, GivesThePenForTheHead)
{
    Drawn const drawn(SOLINEEND_CIRCLE, 0, {{0, 0}, {500, 0}});
    EXPECT_EQ(drawn.pen.join(), UQPENJOIN_ROUND);
    EXPECT_EQ(Drawn(SOLINEEND_DIAMOND, 0, {{0, 0}, {500, 0}}).pen.join(), UQPENJOIN_MITER);
    auto const [left, right] = std::minmax_element(drawn.head.begin(), drawn.head.end(), [](auto& a, auto& b) { return a.x < b.x; });
    EXPECT_EQ(left->x, 464);
    EXPECT_EQ(right->x, 536);
}
