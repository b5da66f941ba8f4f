/*
 * Draws and measures an ellipse from its centre and two axis ends. Both radii are measured anew
 * for each call, and the first axis also gives the angle. An ellipse that isn't turned goes out as
 * such, a turned one as a polygon made of two half arcs.
 */
#include "rq_core/vector/VEllipse.h"

#include "rq_core/geometry/coordinates.h"
#include "rq_core/iface/UQSimpleVect.h"
#include "rq_core/vector/Poly.h"

namespace qel {

namespace {

constexpr int SEGMENTS_PER_TURN = 360;

}

VEllipse::VEllipse(GDIPOINTtag const& centre, int xRadius, int yRadius)
    : VEllipse(centre, {moved(centre.x, xRadius), centre.y}, {centre.x, moved(centre.y, yRadius)})
{
}

int VEllipse::distanceTo(GDIPOINTtag const& point) const
{
    return Geometry::distanceBetweenPoints(m_centre.x, m_centre.y, point.x, point.y);
}

void VEllipse::getBoundingRect(GDIRECTtag& rectangle) const
{
    double const dx = static_cast<double>(m_axisPoint1.x) - m_centre.x;
    double const dy = static_cast<double>(m_axisPoint1.y) - m_centre.y;
    double const length = std::hypot(dx, dy);
    // Without a length the first axis has no direction. It then counts as not turned, which also
    // avoids a division by zero.
    double const cosine = length > 0 ? dx / length : 1;
    double const sine = length > 0 ? dy / length : 0;
    double const xRadius = distanceTo(m_axisPoint1);
    double const yRadius = distanceTo(m_axisPoint2);
    // Half the width of a turned ellipse is the root of the squares of xRadius * cosine and
    // yRadius * sine. With radii 50 and 30 and the first axis pointing along y, cosine is 0 and
    // sine 1: 30 for the width, 50 for the height.
    double const width = std::hypot(xRadius * cosine, yRadius * sine);
    double const height = std::hypot(xRadius * sine, yRadius * cosine);
    rectangle = {truncateTo<int>(m_centre.x - width), truncateTo<int>(m_centre.y - height), truncateTo<int>(m_centre.x + width),
        truncateTo<int>(m_centre.y + height)};
}

void VEllipse::render(UQSimpleVect& out, UQText&) const
{
    int const xRadius = distanceTo(m_axisPoint1);
    int const yRadius = distanceTo(m_axisPoint2);
    float const angle = Geometry::angleBetweenPoints(m_centre.x, m_centre.y, m_axisPoint1.x, m_axisPoint1.y);
    Style const& look = *style();
    if (angle == 0) {
        out.ellipse(m_centre.x, m_centre.y, xRadius, yRadius, look.pen(), look.brush());
        return;
    }
    Poly<GDIPOINTtag, int> outline;
    GDIRECTtag const rect = VArc::rectAround(m_centre, xRadius, yRadius);
    outline.addArc(VArc(rect, angle, angle + Math::PI, angle, false), SEGMENTS_PER_TURN);
    outline.addArc(VArc(rect, angle + Math::PI, angle + Math::TWO_PI, angle, false), SEGMENTS_PER_TURN);
    int const count = outline.pointCount();
    out.polygon(count > 0 ? outline.points() : nullptr, count, look.pen(), look.brush());
}

}
