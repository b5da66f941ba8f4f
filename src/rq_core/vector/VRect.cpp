/*
 * Keeps a box in two forms that must agree: an anchor (m_origin at m_alignPoint) with size,
 * directions, ascent and rotation, and the four corners that follow from them. Setters change the
 * first form and call updateCorners(), which holds the anchor still and moves the rest. Both
 * setRect() go the other way, from corners to size, rotation and anchor. Drawing, hit tests and
 * the bounding box read the corners alone. offsetOf() and turned() hold the geometry that both
 * ways share.
 */
#include "rq_core/vector/VRect.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/geometry/align_point.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/geometry/point_in_polygon.h"
#include "rq_core/iface/UQSimpleVect.h"
#include "rq_core/util/EnumText.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/Geometry.h"
#include "rq_core/util/Math.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace qel {

namespace {

/// Places in VRect::corners().
enum {
    // The order runs around the box, so that the corners can serve as a polygon in pointInRect()
    // and render().
    TOP_LEFT,
    TOP_RIGHT,
    BOTTOM_RIGHT,
    BOTTOM_LEFT,
};

/// Directions as transforms change them, without rounding: rounded corners would turn short edges and make all a little shorter each time.
class TransformedDirections {
public:
    explicit TransformedDirections(TransformStack const& transforms) { transforms.transformPoints(m_axes, m_axes, 3); }
    QELDPOINTtag of(double x, double y) const
    {
        auto const& [origin, right, down] = m_axes;
        // Subtracting the image of the origin removes any shift. For a transform that doubles and
        // shifts by 10 the axes become (10, 10), (12, 10) and (10, 12), so (3, 4) gives (6, 8).
        return {x * (right.x - origin.x) + y * (down.x - origin.x), x * (right.y - origin.y) + y * (down.y - origin.y)};
    }

private:
    QELDPOINTtag m_axes[3] = {{0, 0}, {1, 0}, {0, 1}};
};

}

/// The way from the upper left corner to another point of the box.
struct VRect::Offset {
    Offset operator+(Offset const& other) const { return {x + other.x, y + other.y}; }
    // Division drops the fraction towards 0: 5 becomes 2, and -5 becomes -2.
    Offset half() const { return {x / 2, y / 2}; }

    // Wider than the coordinates, so that the sum of two edges can't overflow.
    long long x;
    long long y;
};

VRect::VRect(Pen const* pen, Brush const* brush)
    : VShape(pen, brush)
{
}

VRect::VRect(BoxStyle const& style)
    : VShape(nullptr, nullptr)
    , m_boxStyle(std::make_unique<BoxStyle>(style))
{
}

VRect::VRect(GDIRECTtag const& rect, UQAlignPointtag alignPoint, Pen const* pen, Brush const* brush)
    : VRect(pen, brush)
{
    // Must come before the assignment, which works out m_origin for the alignment point that is
    // set by then.
    setAlignPoint(alignPoint);
    *this = rect;
}

VRect::VRect(GDIRECTtag const& rect, UQAlignPointtag alignPoint, BoxStyle const& style)
    : VRect(style)
{
    setAlignPoint(alignPoint);
    *this = rect;
}

VRect::VRect(int x, int y, int width, int height, UQAlignPointtag alignPoint, Pen const* pen, Brush const* brush)
    : VRect(pen, brush)
{
    setAlignPoint(alignPoint);
    setOrigin(x, y);
    setSize(width, height);
}

VRect::VRect(int x, int y, int width, int height, UQAlignPointtag alignPoint, BoxStyle const& style)
    : VRect(style)
{
    setAlignPoint(alignPoint);
    setOrigin(x, y);
    setSize(width, height);
}

VRect::VRect(VRect const& other)
    : VRect(nullptr, nullptr)
{
    *this = other;
}

VRect* VRect::clone() const
{
    auto copy = std::make_unique<VRect>(*this);
    // The copy constructor goes through operator=, which takes geometry and box style but nothing
    // that belongs to VShape.
    copy->copyLook(*this);
    return copy.release();
}

VRect& VRect::operator=(VRect const& other)
{
    if (this == &other)
        return *this;
    if (!other.m_boxStyle)
        m_boxStyle.reset();
    else if (m_boxStyle)
        m_boxStyle->set(*other.m_boxStyle);
    else
        m_boxStyle = std::make_unique<BoxStyle>(*other.m_boxStyle);
    m_origin = other.m_origin;
    m_alignPoint = other.m_alignPoint;
    m_xDir = other.m_xDir;
    m_yDir = other.m_yDir;
    // Copied rather than worked out again: the corners given to setRect() may differ from what
    // updateCorners() would make of the size and rotation.
    m_corners = other.m_corners;
    m_width = other.m_width;
    m_height = other.m_height;
    m_ascent = other.m_ascent;
    m_rotation = other.m_rotation;
    return *this;
}

VRect& VRect::operator=(GDIRECTtag const& rect)
{
    setRect(rect.left, rect.top, rect.right, rect.bottom);
    return *this;
}

template<typename T>
void VRect::change(T& own, T value)
{
    // An equal value must not reach updateCorners(), which could replace corners that setRect()
    // took as they were.
    if (own == value)
        return;
    own = value;
    updateCorners();
}

void VRect::setOrigin(int x, int y)
{
    change(m_origin, {x, y});
}

void VRect::setAlignPoint(UQAlignPointtag alignPoint)
{
    // Called before anything changes, so that the box stays as it was when this throws.
    offsetOf(alignPoint); // throws for an unknown one
    // The anchor stays and the box moves. With the origin at (0, 0), size 100 x 50 and both
    // directions 1, going from top left to bottom right puts the upper left corner at (-100, -50).
    change(m_alignPoint, alignPoint);
}

void VRect::setSize(int width, int height)
{
    if (width == m_width && height == m_height)
        return;
    m_width = width;
    m_height = height;
    updateCorners();
}

void VRect::setXDir(int dir)
{
    change(m_xDir, dir);
}

void VRect::setYDir(int dir)
{
    change(m_yDir, dir);
}

void VRect::setRotationAngle(float radians)
{
    change(m_rotation, radians);
}

void VRect::setAscent(int ascent)
{
    if (m_ascent.isSet() && m_ascent.value() == ascent)
        return;
    m_ascent.set(ascent);
    // The ascent only says where the baseline lies, so for other alignment points no corner
    // depends on it.
    bool const isHeldAtBaseline = verticalOf(m_alignPoint) == UQVERTALIGN_BASELINE;
    if (isHeldAtBaseline)
        updateCorners();
}

void VRect::setRect(int left, int top, int right, int bottom)
{
    m_corners = {{{left, top}, {right, top}, {right, bottom}, {left, bottom}}};
    // The direction is multiplied in here and again in turned(), so with 1 or -1 the edge comes
    // out as given. For top 0, bottom 50 and m_yDir -1 the height is -50, and turned() makes 50 of
    // it.
    m_width = truncateTo<int>((1LL * right - left) * m_xDir);
    m_height = truncateTo<int>((1LL * bottom - top) * m_yDir);
    m_rotation = 0;
    // Comes last, because offsetPoint() reads the size and rotation set above.
    offsetPoint(UQALIGNPOINT_TOP_LEFT, m_corners[TOP_LEFT], m_alignPoint, m_origin);
}

void VRect::setRect(GDIPOINTtag const& topLeft, GDIPOINTtag const& topRight, GDIPOINTtag const& bottomRight, GDIPOINTtag const& bottomLeft)
{
    m_corners = {topLeft, topRight, bottomRight, bottomLeft};
    // Size and rotation come from the bottom and left edges alone. The corners are kept as given,
    // even if they form no exact rectangle, until something calls updateCorners().
    m_width = Geometry::distanceBetweenPoints(m_corners[BOTTOM_LEFT], m_corners[BOTTOM_RIGHT]);
    m_height = Geometry::distanceBetweenPoints(m_corners[BOTTOM_LEFT], m_corners[TOP_LEFT]);
    double const dx = 1.0 * m_corners[BOTTOM_RIGHT].x - m_corners[BOTTOM_LEFT].x;
    double const dy = 1.0 * m_corners[BOTTOM_RIGHT].y - m_corners[BOTTOM_LEFT].y;
    // Negated because turned() lets a positive rotation run against y. With both directions 1, a
    // bottom edge from (0, 0) to (0, 100) gives minus half pi, for which turned(100, 0) leads back
    // to (0, 100).
    m_rotation = -Geometry::angleBetweenPoints(0.0, 0.0, dx * m_xDir, dy * m_yDir);
    offsetPoint(UQALIGNPOINT_TOP_LEFT, m_corners[TOP_LEFT], m_alignPoint, m_origin);
}

void VRect::transform(TransformStack const& transforms)
{
    TransformedDirections const directions(transforms);
    double const cosine = std::cos(static_cast<double>(m_rotation));
    double const sine = std::sin(static_cast<double>(m_rotation));
    double const side = m_width < 0 ? -1 : 1;
    // These are the directions of the two edges as turned() lays them out, but in double and with
    // length 1. So the length of each result is the factor by which that edge grows.
    QELDPOINTtag const across = directions.of(side * cosine * m_xDir, side * -sine * m_yDir);
    QELDPOINTtag const down = directions.of(sine * m_xDir, cosine * m_yDir);
    auto const grown = [](int length, QELDPOINTtag const& direction) {
        // Rounds to the nearest unit, where a plain cast would shrink the box: 10 grown by 1.26 is
        // 13, not 12.
        return truncateTo<int>(std::round(length * std::hypot(direction.x, direction.y)));
    };
    m_width = grown(distance(0, m_width), across);
    m_height = grown(distance(0, m_height), down);
    if (m_ascent.isSet())
        m_ascent.set(grown(m_ascent.value(), down));

    // Multiplying by the directions undoes their mirroring. The next step turns the edge back by
    // the old rotation, so that only the turn made by the transform remains.
    double const x = across.x * m_xDir;
    double const y = across.y * m_yDir;
    double const turn = std::atan2(cosine * y + sine * x, cosine * x - sine * y);
    // Without a turn the rotation keeps its exact value, so that 0 stays 0 for the tests in
    // turned() and equals(). A transform that takes the x axis to the y axis gives a turn of half
    // pi, and 0 becomes minus half pi. The remainder keeps the result between -pi and pi.
    if (turn != 0)
        m_rotation = static_cast<float>(std::remainder(m_rotation - turn, 2 * std::numbers::pi));
    transforms.transformPoint(m_origin, m_origin);
    // Builds the corners from the new anchor, size and rotation. Its edges stand at right angles
    // again, so a shear is not kept.
    updateCorners();
}

void VRect::offsetPoint(UQAlignPointtag from, GDIPOINTtag const& point, UQAlignPointtag to, GDIPOINTtag& out) const
{
    if (from == to) {
        out = point;
        return;
    }
    // Goes back from the known point to the upper left corner and on to the wanted one. In an
    // upright box of 100 x 50 with both directions 1, (100, 50) as bottom right gives (50, 0) as
    // top centre.
    Offset const back = offsetOf(from);
    Offset const on = offsetOf(to);
    out = {truncateTo<int>(point.x - back.x + on.x), truncateTo<int>(point.y - back.y + on.y)};
}

VRect::Offset VRect::offsetOf(UQAlignPointtag point) const
{
    Offset const across = turned(m_width, 0);
    Offset const down = turned(0, m_height);
    // Until an ascent is set the baseline is the lower edge.
    Offset const toBaseline = m_ascent.isSet() ? turned(0, m_ascent.value()) : down;
    switch (point) {
    case UQALIGNPOINT_TOP_LEFT:
        return {0, 0};
    case UQALIGNPOINT_TOP_RIGHT:
        return across;
    case UQALIGNPOINT_TOP_CENTER:
        return across.half();
    case UQALIGNPOINT_BOTTOM_LEFT:
        return down;
    case UQALIGNPOINT_BOTTOM_RIGHT:
        return across + down;
    case UQALIGNPOINT_BOTTOM_CENTER:
        return across.half() + down;
    case UQALIGNPOINT_MIDDLE_LEFT:
        return down.half();
    case UQALIGNPOINT_MIDDLE_RIGHT:
        return across + down.half();
    case UQALIGNPOINT_MIDDLE_CENTER:
        return (across + down).half();
    case UQALIGNPOINT_BASELINE_LEFT:
        return toBaseline;
    case UQALIGNPOINT_BASELINE_RIGHT:
        return across + toBaseline;
    case UQALIGNPOINT_BASELINE_CENTER:
        return across.half() + toBaseline;
    }
    throw Exception(ERR_INVALID_ARGUMENT, "Invalid alignment point");
}

VRect::Offset VRect::turned(int across, int down) const
{
    // Whole numbers keep this case exact, while float can't hold every length above 16,777,216.
    if (m_rotation == 0)
        return {1LL * across * m_xDir, 1LL * down * m_yDir};
    auto const width = static_cast<float>(across);
    auto const height = static_cast<float>(down);
    float const c = Math::cos(m_rotation);
    float const s = Math::sin(m_rotation);
    // With both directions 1, an edge of 100 across at a rotation of half pi leads to about (0,
    // -100), which is upwards where y grows downwards. The directions are applied after the turn,
    // so they mirror the turned box.
    return {1LL * truncateTo<int>(width * c + height * s) * m_xDir, 1LL * truncateTo<int>(height * c - width * s) * m_yDir};
}

void VRect::updateCorners()
{
    // Each corner is worked out from the anchor and not from its neighbour, so rounding doesn't
    // add up. A corner that is the anchor itself gets m_origin unchanged.
    offsetPoint(m_alignPoint, m_origin, UQALIGNPOINT_TOP_LEFT, m_corners[TOP_LEFT]);
    offsetPoint(m_alignPoint, m_origin, UQALIGNPOINT_TOP_RIGHT, m_corners[TOP_RIGHT]);
    offsetPoint(m_alignPoint, m_origin, UQALIGNPOINT_BOTTOM_RIGHT, m_corners[BOTTOM_RIGHT]);
    offsetPoint(m_alignPoint, m_origin, UQALIGNPOINT_BOTTOM_LEFT, m_corners[BOTTOM_LEFT]);
}

void VRect::getBoundingRect(GDIRECTtag& out) const
{
    auto const& [topLeft, topRight, bottomRight, bottomLeft] = m_corners;
    // All four corners count, since after a turn or with a negative direction any of them may be
    // the outermost.
    auto const [left, right] = std::minmax({topLeft.x, topRight.x, bottomRight.x, bottomLeft.x});
    auto const [top, bottom] = std::minmax({topLeft.y, topRight.y, bottomRight.y, bottomLeft.y});
    out = {left, top, right, bottom};
}

bool VRect::pointInRect(GDIPOINTtag const& point) const
{
    return isPointInPolygon(m_corners.data(), 4, point);
}

bool VRect::equals(GDIRECTtag const& rect) const
{
    // Corners are compared place by place, so a rectangle with left and right swapped doesn't
    // equal this one. Two opposite corners are enough for an upright box.
    return m_rotation == 0 && m_corners[TOP_LEFT] == GDIPOINTtag{rect.left, rect.top}
    && m_corners[BOTTOM_RIGHT] == GDIPOINTtag{rect.right, rect.bottom};
}

bool VRect::equals(VRect const& other) const
{
    // Size, ascent and box style are not compared; differences in them alone don't count.
    return m_corners == other.m_corners && m_alignPoint == other.m_alignPoint && m_rotation == other.m_rotation && m_xDir == other.m_xDir
        && m_yDir == other.m_yDir;
}

bool VRect::equals(Object const& other) const
{
    auto const* const rect = dynamic_cast<VRect const*>(&other);
    // The argument is a VRect here, which picks the overload above and not this one again.
    return rect && (rect == this || equals(*rect));
}

String const& VRect::toString() const
{
    auto const& [topLeft, topRight, bottomRight, bottomLeft] = m_corners;
    String& text = getToStringBuf();
    text.append("VRect( alignPoint=") << m_alignPoint;
    // Four numbers are enough when the edges follow the axes; otherwise all corners are written.
    if (topLeft.x == bottomLeft.x && topLeft.y == topRight.y && bottomRight.x == topRight.x && bottomRight.y == bottomLeft.y) {
        text.append("l=").appendInteger(topLeft.x).append(" t=").appendInteger(topLeft.y);
        text.append(" r=").appendInteger(bottomRight.x).append(" b=").appendInteger(bottomRight.y);
    } else {
        text.append("tl=") << topLeft;
        text.append(" tr=") << topRight;
        text.append(" br=") << bottomRight;
        text.append(" bl=") << bottomLeft;
    }
    return text.append(" ) ");
}

void VRect::render(UQSimpleVect& out, UQText&) const
{
    auto const& [topLeft, topRight, bottomRight, bottomLeft] = m_corners;
    // The first corner stands at the end again to close the outline: five points for four sides.
    GDIPOINTtag const outline[] = {topLeft, topRight, bottomRight, bottomLeft, topLeft};
    out.polygon(outline, std::size(outline), style()->pen(), style()->brush());
}

}
