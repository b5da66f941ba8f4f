/*
 * Describes an arc of an ellipse by the values its constructor was given and works out the others
 * when they are wanted. The bits in m_values.known tell which members hold. calcValues() goes
 * through the missing ones and leaves each to calcValue(), which may first ask calcValues() for
 * the values it depends on. The set of values in progress travels down this recursion, so that a
 * circle of needs ends in an exception. Results stay in m_values, even though the methods are
 * const.
 */
#include "rq_core/vector/VArc.h"

#include "rq_core/geometry/coordinates.h"
#include "rq_core/iface/UQSimpleVect.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/Geometry.h"
#include "rq_core/util/Math.h"

#include <algorithm>
#include <cassert>

namespace qel {

namespace {

GDIPOINTtag middleOf(GDIRECTtag const& rect)
{
    return {middle(rect.left, rect.right), middle(rect.top, rect.bottom)};
}

float directionTo(GDIPOINTtag const& point, GDIPOINTtag const& centre)
{
    return Geometry::angleBetweenPoints(centre.x, centre.y, point.x, point.y);
}

// Shifts the end by a full turn where needed, so that end - start has the sign of the direction.
// From 3 to 1, forwards gives an end of about 7.28 and a sweep of 4.28; backwards keeps 1, a sweep
// of -2. Equal angles give no sweep either way.
float endAngleOf(float start, float end, bool backwards)
{
    if (backwards)
        return end > start ? end - Math::TWO_PI : end;
    return start > end ? end + Math::TWO_PI : end;
}

}

VArc::VArc(Values const& values)
    : VShape(nullptr, nullptr)
    , m_values(values)
{
}

// The points needn't lie on the ellipse: only their directions from the middle of the rectangle
// are kept, and startPoint and endPoint are not marked as known.
VArc::VArc(GDIRECTtag const& rect, GDIPOINTtag const& start, GDIPOINTtag const& end, float rotation, bool backwards)
    : VArc(rect, directionTo(start, middleOf(rect)), directionTo(end, middleOf(rect)), rotation, backwards)
{
}

// Takes the angles as they are, so an end below the start means a negative sweep. The constructor
// with `backwards` puts them in order first.
VArc::VArc(int left, int top, int right, int bottom, float startAngle, float endAngle, float rotation)
    : VArc({.rect = {left, top, right, bottom},
          .startAngle = startAngle,
          .endAngle = endAngle,
          .rotation = rotation,
          .known = RECT | START_ANGLE | END_ANGLE})
{
}

VArc::VArc(GDIRECTtag const& rect, float startAngle, float endAngle, float rotation, bool backwards)
    : VArc(rect.left, rect.top, rect.right, rect.bottom, startAngle, endAngleOf(startAngle, endAngle, backwards), rotation)
{
}

// A circle through three points, running from start to end by way of the middle one. If no circle
// fits into int coordinates, the arc is marked as straight and only its two end points are known.
VArc::VArc(GDIPOINTtag const& start, GDIPOINTtag const& middle, GDIPOINTtag const& end, float rotation)
    : VArc({.startPoint = start, .endPoint = end, .rotation = rotation, .known = START_POINT | END_POINT})
{
    // Seen from the start, so that far from the origin nothing is lost in the products.
    double const x2 = 1.0 * middle.x - start.x, y2 = 1.0 * middle.y - start.y;
    double const x3 = 1.0 * end.x - start.x, y3 = 1.0 * end.y - start.y;
    double const square2 = x2 * x2 + y2 * y2, square3 = x3 * x3 + y3 * y3;
    double const area = 2 * (x2 * y3 - y2 * x3);
    // The centre relative to the start. For (0, 0), (10, 10) and (20, 0), area is -400, and the
    // centre is (-4000 / -400, 0 / -400) = (10, 0), with radius 10.
    double const centreX = (y3 * square2 - y2 * square3) / area;
    double const centreY = (x2 * square3 - x3 * square2) / area;
    double const radius = std::hypot(centreX, centreY);
    double const x = start.x + centreX, y = start.y + centreY;
    // False for NaN as well, which 0 / 0 gives when points coincide. The casts to int further down
    // depend on this test, since converting a double outside the range of int is undefined.
    auto const fits = [](double value) { return std::fabs(value) < 2147483648.0; };
    // Points on one line have no area: the divisions by 0 give values that don't fit.
    m_values.straight = !fits(x - radius) || !fits(x + radius) || !fits(y - radius) || !fits(y + radius);
    if (m_values.straight)
        return;

    auto const angleOf
        = [=](double px, double py) { return Math::normalizeAngle(Geometry::angleBetweenPoints(centreX, centreY, px, py), 0.0f); };
    float a1 = angleOf(0, 0);
    float const a2 = angleOf(x2, y2);
    float a3 = angleOf(x3, y3);
    bool const passesMiddle = (a1 < a2 && a2 < a3) || (a1 >= a2 && a2 > a3);
    // The way from a1 to a3 misses a2, so the smaller of the two ends goes up a turn and the arc
    // runs the other way round. With a1 = 1, a2 = 5 and a3 = 3, a1 becomes about 7.28 and the
    // sweep -4.28, which passes 5.
    if (!passesMiddle)
        (a3 <= a1 ? a3 : a1) += Math::TWO_PI;
    auto const whole = [](double value) { return static_cast<int>(value); };
    m_values = {
        .rect = {whole(x - radius), whole(y - radius), whole(x + radius), whole(y + radius)},
        .startPoint = start,
        .endPoint = end,
        .centre = {whole(x), whole(y)},
        .startAngle = a1,
        .endAngle = a3,
        .sweep = a3 - a1,
        .rotation = rotation,
        .xRadius = whole(radius),
        .yRadius = whole(radius),
        .known = ALL,
    };
}

// The first axis point gives both the rotation and the x radius. Of the second only the distance
// counts, not its direction. Start and end again serve only as directions.
VArc::VArc(GDIPOINTtag const& centre, GDIPOINTtag const& axis1, GDIPOINTtag const& axis2, GDIPOINTtag const& start, GDIPOINTtag const& end,
    bool backwards)
    : VArc({.centre = centre,
          .startAngle = directionTo(start, centre),
          .endAngle = endAngleOf(directionTo(start, centre), directionTo(end, centre), backwards),
          .rotation = Math::normalizeAngle(directionTo(axis1, centre), 0.0f),
          .xRadius = Geometry::distanceBetweenPoints(centre.x, centre.y, axis1.x, axis1.y),
          .yRadius = Geometry::distanceBetweenPoints(centre.x, centre.y, axis2.x, axis2.y),
          .known = CENTRE | START_ANGLE | END_ANGLE | X_RADIUS | Y_RADIUS})
{
}

// Without radii this is a circle: calcValue() takes the distance from start to centre for both.
VArc::VArc(int startX, int startY, int centreX, int centreY, float sweep, float rotation)
    : VArc({.startPoint = {startX, startY},
          .centre = {centreX, centreY},
          .sweep = sweep,
          .rotation = rotation,
          .known = START_POINT | CENTRE | SWEEP})
{
}

// The centre is found later, by going back from the start point by the offset that belongs to the
// start angle.
VArc::VArc(GDIPOINTtag const& start, int xRadius, int yRadius, float startAngle, float sweep, float rotation)
    : VArc({.startPoint = start,
          .startAngle = startAngle,
          .sweep = sweep,
          .rotation = rotation,
          .xRadius = xRadius,
          .yRadius = yRadius,
          .known = START_POINT | START_ANGLE | SWEEP | X_RADIUS | Y_RADIUS})
{
}

VArc::VArc(int startX, int startY, float startAngle, float sweep, int xRadius, int yRadius, float rotation)
    : VArc(GDIPOINTtag{startX, startY}, xRadius, yRadius, startAngle, sweep, rotation)
{
}

// Only the order of ints and floats tells this overload from the one whose point is the start:
// here the angles come before the radii.
VArc::VArc(GDIPOINTtag const& centre, float startAngle, float sweep, int xRadius, int yRadius, float rotation)
    : VArc({.centre = centre,
          .startAngle = startAngle,
          .sweep = sweep,
          .rotation = rotation,
          .xRadius = xRadius,
          .yRadius = yRadius,
          .known = CENTRE | START_ANGLE | SWEEP | X_RADIUS | Y_RADIUS})
{
}

// Takes over the values, with those worked out so far, but not the look, which clone() adds.
VArc::VArc(VArc const& other)
    : VArc(other.m_values)
{
}

VArc* VArc::clone() const
{
    // The unique_ptr frees the copy if copyLook() throws. After release() it belongs to the
    // caller.
    auto copy = std::make_unique<VArc>(*this);
    copy->copyLook(*this);
    return copy.release();
}

void VArc::render(UQSimpleVect& out, UQText&) const
{
    out.arc(*this, style()->pen());
}

GDIRECTtag VArc::rectAround(GDIPOINTtag const& centre, int xRadius, int yRadius)
{
    // The product is in long long because the negative of the smallest int doesn't fit into an
    // int.
    return {moved(centre.x, -1LL * xRadius), moved(centre.y, -1LL * yRadius), moved(centre.x, xRadius), moved(centre.y, yRadius)};
}

// The smallest of three limits: the arc's share of segmentsPerTurn, about one line for every 3
// units of the whole ellipse's perimeter, and a fixed maximum. A full circle of radius 10 has a
// perimeter of 62, so even at 360 per turn it gets 62 / 3 + 1 = 21 lines.
int VArc::segmentCount(int segmentsPerTurn) const
{
    double const turned = std::floor(static_cast<double>(180 * sweep() / Math::PI * static_cast<float>(segmentsPerTurn)) / 360);
    long long const x = xRadius();
    long long const y = yRadius();
    auto const single = [](long long sum) { return static_cast<float>(sum); };
    // Ramanujan's formula for the perimeter of an ellipse.
    int const perimeter = truncateTo<int>(Math::PI * (3 * single(x + y) - Math::sqrt(single(x + 3 * y) * single(3 * x + y))));
    // The last limit is for damaged sweeps: one of a million turns would take all memory.
    int const lines = std::min({truncateTo<int>(std::fabs(turned)), perimeter / 3 + 1, 100'000});
    // A short arc still gets one line, so that Poly::addArc() adds both its ends. With a sweep of
    // 0 the result is 0, and addArc() adds no points.
    return segmentsPerTurn > 0 && sweep() != 0 ? std::max(lines, 1) : lines;
}

void VArc::calcValues(unsigned int wanted, unsigned int inProgress) const
{
    // Without a rectangle CENTRE needs START_ANGLE, which needs CENTRE. If neither is known, the
    // second request for CENTRE stops here rather than recursing for ever.
    if (wanted & inProgress)
        throw Exception(ERR_FAILED, "Unknown values in VArc::calcValues");
    // Relies on the flags being single bits, with RECT the lowest and Y_RADIUS the highest.
    for (unsigned int value = RECT; value <= Y_RADIUS; value *= 2) {
        // Working out another value may have given this one already.
        if (!(wanted & value & ~m_values.known))
            continue;
        calcValue(value, inProgress | value);
        // Set only after calcValue() has returned, so a value whose calculation throws stays
        // unknown.
        m_values.known |= value;
    }
}

void VArc::calcValue(unsigned int value, unsigned int inProgress) const
{
    Values& v = m_values;
    // `v` refers to m_values itself, so whatever the nested call works out can be read from `v`
    // right afterwards.
    auto const need = [&](unsigned int others) {
        if (others & ~v.known)
            calcValues(others, inProgress);
    };
    auto const refuseStraight = [&](char const* name) {
        if (v.straight)
            throw Exception(ERR_FAILED, String("VArc: Can not calculate ").append(name).append(" for a straight line arc"));
    };
    switch (value) {
    case RECT:
        // There is no check for straight arcs here, but asking for their centre throws.
        need(CENTRE | X_RADIUS | Y_RADIUS);
        v.rect = rectAround(v.centre, v.xRadius, v.yRadius);
        break;
    case START_POINT:
        refuseStraight("start point");
        need(CENTRE | START_ANGLE | X_RADIUS | Y_RADIUS);
        v.startPoint = pointAt(v.startAngle);
        break;
    case END_POINT:
        refuseStraight("end point");
        need(CENTRE | END_ANGLE | X_RADIUS | Y_RADIUS);
        v.endPoint = pointAt(v.endAngle);
        break;
    case CENTRE:
        refuseStraight("center point");
        // The rectangle comes first because it needs no angles. Otherwise the offset is taken off
        // the start point: start (110, 50) and offset (10, 0) give (100, 50).
        if (v.known & RECT) {
            v.centre = middleOf(v.rect);
        } else {
            need(START_POINT | START_ANGLE | X_RADIUS | Y_RADIUS);
            GDIPOINTtag const offset = offsetAt(v.startAngle);
            v.centre = {moved(v.startPoint.x, -1LL * offset.x), moved(v.startPoint.y, -1LL * offset.y)};
        }
        break;
    case START_ANGLE:
        refuseStraight("start angle");
        need(START_POINT | CENTRE);
        v.startAngle = Math::normalizeAngle(directionTo(v.startPoint, v.centre), 0.0f);
        break;
    case END_ANGLE:
        refuseStraight("end angle");
        // The sweep is used if the start angle is known or follows from start point and centre.
        // Adding it keeps direction and full turns: 6 + 2 gives 8, where the normalized direction
        // of the end point would lose the turn.
        if ((v.known & SWEEP) && ((v.known & START_ANGLE) || !(~v.known & (START_POINT | CENTRE)))) {
            need(START_ANGLE | SWEEP);
            v.endAngle = v.startAngle + v.sweep;
        } else {
            need(END_POINT | CENTRE);
            v.endAngle = Math::normalizeAngle(directionTo(v.endPoint, v.centre), 0.0f);
        }
        break;
    case SWEEP:
        if (!v.straight) {
            need(START_ANGLE | END_ANGLE);
            v.sweep = v.endAngle - v.startAngle;
        }
        break;
    case X_RADIUS:
        // A straight arc has no radius, but asking for one doesn't throw: the member is left as it
        // is and then counts as known.
        if (v.straight)
            break;
        if (v.known & RECT) {
            need(CENTRE);
            v.xRadius = distance(v.centre.x, v.rect.left);
        } else {
            // Only circles come without their radii.
            need(START_POINT | CENTRE);
            v.xRadius = Geometry::distanceBetweenPoints(v.startPoint.x, v.startPoint.y, v.centre.x, v.centre.y);
        }
        break;
    case Y_RADIUS:
        if (v.straight)
            break;
        if (v.known & RECT) {
            need(CENTRE);
            v.yRadius = distance(v.centre.y, v.rect.top);
        } else {
            need(X_RADIUS);
            v.yRadius = v.xRadius;
        }
        break;
    }
}

GDIPOINTtag VArc::offsetAt(float angle) const
{
    Values const& v = m_values;
    // There is no inProgress set to pass on from here, so calcValue() has to get the radii with
    // need() before it calls this.
    assert((v.known & X_RADIUS) && (v.known & Y_RADIUS));
    auto const xRadius = static_cast<float>(v.xRadius);
    auto const yRadius = static_cast<float>(v.yRadius);
    // The angle is a direction seen from the centre. It is taken relative to the rotation and
    // turned into the parameter of the ellipse, which differs from it when the radii differ. The
    // point is then worked out on the unrotated ellipse and rotated last.
    float const t = Geometry::ellipseAngle(xRadius, yRadius, angle - v.rotation);
    GDIPOINTtag offset = {truncateTo<int>(Math::cos(t) * xRadius + 0.5f), truncateTo<int>(Math::sin(t) * yRadius + 0.5f)};
    Geometry::rotateAroundPoint(offset, {0, 0}, v.rotation, offset);
    return offset;
}

// Needs the centre as well as the radii; the cases START_POINT and END_POINT ask for them first.
GDIPOINTtag VArc::pointAt(float angle) const
{
    GDIPOINTtag const offset = offsetAt(angle);
    return {moved(m_values.centre.x, offset.x), moved(m_values.centre.y, offset.y)};
}
}
