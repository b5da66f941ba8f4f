/*
 * Computes directions, distances, rotations, bounds, circle intersections, tangents and ellipse
 * angles. Integer coordinates are widened to double before they are subtracted, and results go
 * back to `int` at the end. Tangents are reduced to the intersection of two circles, so they share
 * its rounding and its reasons to fail.
 */
#include "rq_core/util/Geometry.h"

#include "rq_core/util/Math.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>

namespace qel {

namespace {

/// Two coordinates can be further apart than an `int` can say.
double difference(int to, int from)
{
    return static_cast<double>(to) - from;
}

float directionOf(double dx, double dy)
{
    // With two zeros atan2() can also give pi, depending on their signs, hence the test.
    return dx == 0 && dy == 0 ? 0 : static_cast<float>(std::atan2(dy, dx));
}

double lengthOf(double dx, double dy)
{
    return std::sqrt(dx * dx + dy * dy);
}

}

bool Geometry::angleInRange(float angle, float start, float end)
{
    angle = Math::normalizeAngle(angle, 0.0f);
    start = Math::normalizeAngle(start, 0.0f);
    end = Math::normalizeAngle(end, 0.0f);
    // A start above the end means that the arc runs past the point where normalized angles begin
    // again. With start 3 and end 1, the angles 3.1 and 0.5 lie on it and 2 doesn't.
    if (start <= end)
        return start <= angle && angle <= end;
    return angle >= start || angle <= end;
}

float Geometry::angleBetweenPoints(int x1, int y1, int x2, int y2)
{
    return directionOf(difference(x2, x1), difference(y2, y1));
}

float Geometry::angleBetweenPoints(double x1, double y1, double x2, double y2)
{
    return directionOf(x2 - x1, y2 - y1);
}

int Geometry::distanceBetweenPoints(int x1, int y1, int x2, int y2)
{
    return truncateTo<int>(lengthOf(difference(x2, x1), difference(y2, y1)));
}

double Geometry::distanceBetweenPoints(double x1, double y1, double x2, double y2)
{
    return lengthOf(x2 - x1, y2 - y1);
}

void Geometry::rotateAroundPoint(GDIPOINTtag const& point, GDIPOINTtag const& centre, float angle, GDIPOINTtag& out)
{
    float const sine = std::sin(angle);
    float const cosine = std::cos(angle);
    auto const dx = static_cast<float>(difference(point.x, centre.x));
    auto const dy = static_cast<float>(difference(point.y, centre.y));
    // The offset loses its fraction before it is added, so both sides of the centre round alike:
    // from 10, offsets of 2.7 and -2.7 lead to 12 and 8.
    auto const moved = [](int from, float offset) { return truncateTo<int>(from + std::trunc(static_cast<double>(offset))); };
    out = {moved(centre.x, dx * cosine - dy * sine), moved(centre.y, dx * sine + dy * cosine)};
}

GDIRECTtag Geometry::boundsOf(GDIPOINTtag const* points, unsigned int count)
{
    if (count == 0)
        return {};
    // Starting from the first point, not from 0, keeps the origin out of the bounds.
    GDIRECTtag bounds{points->x, points->y, points->x, points->y};
    for (GDIPOINTtag const* point = points + 1; point != points + count; ++point) {
        bounds.left = std::min(bounds.left, point->x);
        bounds.top = std::min(bounds.top, point->y);
        bounds.right = std::max(bounds.right, point->x);
        bounds.bottom = std::max(bounds.bottom, point->y);
    }
    return bounds;
}

bool Geometry::circleIntersectionPoints(
    int x1, int y1, int radius1, int x2, int y2, int radius2, int* firstX, int* firstY, int* secondX, int* secondY)
{
    double const r1 = radius1;
    double const r2 = radius2;
    double const dx = difference(x2, x1);
    double const dy = difference(y2, y1);
    double const distance = std::trunc(lengthOf(dx, dy));
    // In turn: the same centre, too far apart, one circle inside the other. The first test also
    // keeps the divisions below from dividing by 0.
    if (distance == 0 || r1 + r2 < distance || distance < std::fabs(r1 - r2))
        return false;

    // The line through both points crosses the one between the centres here, at a right angle.
    double const along = (r1 * r1 - r2 * r2 + distance * distance) / (2 * distance);
    // Centres (0,0) and (6,0) with radii 5 give along 3 and height 4, so the points are (3,4) and
    // (3,-4).
    double const baseX = x1 + along * dx / distance;
    double const baseY = y1 + along * dy / distance;
    // With large radii the squares are rounded, and touching circles may come out below 0.
    double const height = std::sqrt(std::max(r1 * r1 - along * along, 0.0));

    *firstX = truncateTo<int>(baseX - dy * height / distance);
    *firstY = truncateTo<int>(baseY + dx * height / distance);
    *secondX = truncateTo<int>(baseX + dy * height / distance);
    *secondY = truncateTo<int>(baseY - dx * height / distance);
    return true;
}

bool Geometry::calculateTangents(int centreX, int centreY, int radius, int x, int y, int* firstX, int* firstY, int* secondX, int* secondY)
{
    // The tangents touch the circle where it meets another: the one whose diameter runs from its centre to the point.
    auto const middle = [](int a, int b) { return static_cast<int>((static_cast<long long>(a) + b) / 2); };
    // For radius 6 around (0,0) and the point (10,0), the other circle has centre (5,0) and radius
    // 5. They meet at (3.6,4.8) and (3.6,-4.8), which become (3,4) and (3,-4).
    int const middleX = middle(x, centreX);
    int const middleY = middle(y, centreY);
    int const middleRadius = distanceBetweenPoints(centreX, centreY, middleX, middleY);
    return circleIntersectionPoints(centreX, centreY, radius, middleX, middleY, middleRadius, firstX, firstY, secondX, secondY);
}

float Geometry::ellipseAngle(float xRadius, float yRadius, float angle)
{
    if (xRadius == yRadius || !std::isfinite(angle))
        return angle;
    float rest = angle;
    // The loops below would take long for a far angle, and in a large enough float subtracting pi
    // changes nothing, so they would not end.
    if (std::fabs(angle) > Math::FAR_ANGLE)
        rest = static_cast<float>(std::fmod(static_cast<double>(angle), Math::PI));
    float halfTurns = angle - rest;
    for (; rest > Math::HALF_PI; rest -= Math::PI)
        halfTurns += Math::PI;
    for (; rest < -Math::HALF_PI; rest += Math::PI)
        halfTurns -= Math::PI;
    // On the axes both angles are equal, and tan() has no finite value at a quarter turn.
    if (rest == 0 || std::fabs(rest) == Math::HALF_PI)
        return angle;
    // atan() answers within a quarter turn of 0, so the half turns set aside are added back. With
    // radii 2 and 1, 0.785 becomes 1.107, and 3.927 becomes 4.249.
    return std::atan(std::tan(rest) * xRadius / yRadius) + halfTurns;
}

}
