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

    qel::Pen pen{0};
    Points line;
    Points head;
};

}

TEST(LineEndToPoly, PlacesHeadsAlongTheLine)
{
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
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        ASSERT_EQ(c.drawn.head.size(), c.head.size());
        for (std::size_t i = 0; i < c.head.size(); ++i) { // a quarter turn loses fractions
            EXPECT_NEAR(c.drawn.head[i].x, c.head[i].x, 1) << i;
            EXPECT_NEAR(c.drawn.head[i].y, c.head[i].y, 1) << i;
        }
    }
}

TEST(LineEndToPoly, ShortensTheLineUnderItsHead)
{
    struct {
        unsigned int kind;
        Points line;
        Points atEnd;
        Points atStart;
    } const cases[] = {
        {SOLINEEND_FILLED_ARROW, {{0, 0}, {100, 0}}, {{0, 0}, {64, 0}}, {{36, 0}, {100, 0}}},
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
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(Drawn(c.kind, SOLINEEND_SHORTENS_LINE, c.line).line, c.atEnd);
        EXPECT_EQ(Drawn(c.kind, SOLINEEND_SHORTENS_LINE, c.line, true).line, c.atStart);
        EXPECT_EQ(Drawn(c.kind, 0, c.line).line, c.line);
    }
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
