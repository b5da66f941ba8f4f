/*
 * Turns a line end style into polygons at the tip of a line and shortens the line to make room.
 * renderTip() leads: drawHead() lets the style call back into moveTo(), lineTo() and the ellipses,
 * which collect a scaled head around (0, 0). insetOf() then tells how far the line has to retreat,
 * the walk along the line finds that place and with it the direction, and placeHead() turns the
 * head and moves it to the tip. m_target and m_pen are set only while the style draws, so the
 * callbacks work only then.
 */
#include "rq_core/vector/LineEndToPoly.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/style/Pen.h"

#include <cassert>
#include <cmath>

namespace qel {

namespace {

constexpr int SEGMENTS_PER_TURN = 360;

// The factor 1.0 makes the subtraction one of doubles, so that distant points can't overflow an
// int.
QELDPOINTtag wayBetween(GDIPOINTtag const& from, GDIPOINTtag const& to)
{
    return {1.0 * to.x - from.x, 1.0 * to.y - from.y};
}

// Rounds the way, not the sum, with halves away from zero: from 10 a way of -2.5 leads to 7.
GDIPOINTtag nearestPoint(GDIPOINTtag const& from, QELDPOINTtag const& way)
{
    return {truncateTo<int>(from.x + std::round(way.x)), truncateTo<int>(from.y + std::round(way.y))};
}

/// Whether the head consists of strokes, between which the line has to go on to the tip.
bool isOpen(unsigned int kind)
{
    return kind == SOLINEEND_OPEN_ARROW || kind == SOLINEEND_BAR_AND_OPEN_ARROW || kind == SOLINEEND_SLASH
        || kind == SOLINEEND_TWO_OPEN_ARROWS;
}

}

void LineEndToPoly::renderLineStart(Poly<GDIPOINTtag, int>& line, Poly<GDIPOINTtag, int>& arrow, Pen& pen, float scale, bool, bool)
{
    renderTip(line, true, arrow, pen, scale);
}

void LineEndToPoly::renderLineEnd(Poly<GDIPOINTtag, int>& line, Poly<GDIPOINTtag, int>& arrow, Pen& pen, float scale, bool, bool)
{
    renderTip(line, false, arrow, pen, scale);
}

void LineEndToPoly::renderTip(Poly<GDIPOINTtag, int>& line, bool isStart, Poly<GDIPOINTtag, int>& arrow, Pen& pen, float scale)
{
    int const count = line.pointCount();
    if (m_style->kind() == SOLINEEND_NONE || count < 2)
        return;
    Head head;
    drawHead(head, pen, scale);
    int const inset = insetOf(head);

    // The way from the tip to where the line goes on gives the head its direction. It isn't rounded, which would turn small heads.
    auto const point = [&, first = line.points()](int i) -> GDIPOINTtag& { return first[isStart ? i : count - 1 - i]; };
    GDIPOINTtag const tip = point(0);
    QELDPOINTtag way = {};
    int i = 0;
    int length = 0;
    // Negative while the walk is still within the inset. For an inset of 10 and segments of 6 and
    // 8 it goes from -10 to -4 and 4, and ends with `i` at 2. With an inset of 0 or less the walk
    // doesn't start, and `i` stays 0.
    long long beyond = -1LL * inset;
    while (beyond < 0 && ++i < count) {
        length = Geometry::distanceBetweenPoints(point(i - 1), point(i));
        beyond += length;
    }
    // Something has to be left, or the head at the other end would have no direction.
    bool const isLongEnough = i < count - 1 || (i < count && beyond > 0);
    if (isLongEnough && i > 0) {
        // Goes to the corner behind the inset and then back by what was too much: 4 of 8 in the
        // example above, half of the last segment.
        QELDPOINTtag const corner = wayBetween(tip, point(i));
        QELDPOINTtag const back = wayBetween(point(i), point(i - 1));
        double const share = static_cast<double>(beyond) / length;
        way = {corner.x + back.x * share, corner.y + back.y * share};
    }
    // A line that is too short stays as it is under the head at its start: the head at its end needs its last corners.
    if (m_style->flags() & SOLINEEND_SHORTENS_LINE && !isOpen(m_style->kind()) && (isLongEnough || !isStart)) {
        // The corners passed all move to the new end, so the number of points stays the same. The
        // farthest point never moves. On a line that is too short `way` is still zero here, which
        // gathers the others at the tip.
        for (int k = 0; k < std::min(i, count - 1); ++k)
            point(k) = nearestPoint(tip, way);
    }
    // Without a direction so far, the first point that differs from the tip gives it. If all are
    // equal, `way` stays zero.
    for (int k = 0; k < count && way == QELDPOINTtag{}; ++k)
        way = wayBetween(tip, point(k));
    placeHead(head, tip, way, inset, arrow);
}

void LineEndToPoly::placeHead(Head& head, GDIPOINTtag const& tip, QELDPOINTtag const& way, int inset, Poly<GDIPOINTtag, int>& arrow) const
{
    GDIRECTtag box;
    head.getBoundingRect(box);
    TransformStack transforms;
    // The transforms leave the tip at the origin; nearestPoint() adds its position below, after
    // the turn, as it rounds to whole units.
    buildTransform(transforms, 0, 0, inset, distance(box.top, box.bottom), -Geometry::angleBetweenPoints(way.x, way.y, 0.0, 0.0));
    transforms.transformPoints(head.points(), head.points(), head.pointCount());
    QELDPOINTtag const* point = head.points();
    for (int i = 0; i < head.subpathCount(); ++i) {
        for (QELDPOINTtag const* const end = point + head.subpathLengths()[i]; point < end; ++point) {
            GDIPOINTtag const placed = nearestPoint(tip, *point);
            arrow.addPoint(placed.x, placed.y, true);
        }
        arrow.closeSubpath();
    }
}

void LineEndToPoly::drawHead(Head& head, Pen& pen, float scale)
{
    // Clears both pointers on every way out, also by an exception, since the head and the pen
    // belong to the caller.
    struct Ending {
        ~Ending()
        {
            renderer.m_target = nullptr;
            renderer.m_pen = nullptr;
        }
        LineEndToPoly& renderer;
    } const ending{*this};
    m_target = &head;
    m_pen = &pen;
    m_current = {};
    m_pendingMove = false;
    // Must come before render(), in which the style may change the cap and join of this same pen.
    pen.setStyle(UQPENSTYLE_SOLID);
    m_style->getScale(pen.width(), &m_scaleX, &m_scaleY);
    m_scaleX *= scale;
    m_scaleY *= scale;
    m_style->render(*this, 0, 0);
}

int LineEndToPoly::insetOf(Head const& head) const
{
    LineEnderDef const* const def = m_style->lineEnderDef();
    if (!def)
        return 0;
    GDIRECTtag box;
    head.getBoundingRect(box);
    int width;
    m_style->defaultSize(&width, nullptr);
    // Scales the inset from the style's default width to the width drawn: with a default of 100, a
    // `def->inset` of 30 and a box from -190 to 10 it is 70 * 200 / 100 = 140, less the 10 beyond
    // the tip, so 130. The factor 1LL keeps the product from overflowing an int.
    long long const inset = (width - def->inset) * (1LL * box.right - box.left) / width;
    int const beyondTip = std::max(box.right, 0);
    return truncateTo<int>(inset - beyondTip);
}

void LineEndToPoly::buildTransform(TransformStack& transforms, int x, int y, int, int thickness, float angle) const
{
    // What is pushed last applies first.
    transforms.pushTranslationTransform(x, y);
    if (!(m_style->flags() & SOLINEEND_NOT_TURNED) && angle != 0) {
        // From radians to tenths of a degree: a quarter turn is 900. The half added away from zero
        // below makes the truncation round, so -12.7 becomes -13.
        float const tenths = angle * 1800 / Math::PI;
        transforms.pushRotationTransform({0, 0}, truncateTo<int>(tenths + (tenths > 0 ? 0.5f : -0.5f)));
    }
    // Applies before the rotation, so the shift follows the direction of the line.
    if (m_style->flags() & SOLINEEND_MOVED_BY_HALF_THICKNESS)
        transforms.pushTranslationTransform(thickness / 2, 0);
}

void LineEndToPoly::setPenEndcap(UQPenEndcaptag endcap)
{
    m_pen->setEndcap(endcap);
}

void LineEndToPoly::setPenJoin(UQPenJointag join)
{
    m_pen->setJoin(join);
}

void LineEndToPoly::endPath()
{
    assert(m_target); // only while a head is made
    m_target->closeSubpath();
}

void LineEndToPoly::moveTo(int x, int y)
{
    // Only remembered: a move that no line follows, as before an ellipse, leaves no stray point in
    // the head.
    m_current = scaled(x, y);
    m_pendingMove = true;
}

void LineEndToPoly::lineTo(int x, int y)
{
    if (m_pendingMove) {
        // The subpath before ends only now, when the new one is sure to get a line.
        m_target->closeSubpath();
        m_target->addPoint(m_current.x, m_current.y, false);
        m_pendingMove = false;
    }
    m_current = scaled(x, y);
    m_target->addPoint(m_current.x, m_current.y, true);
}

void LineEndToPoly::ellipse(int xRadius, int yRadius)
{
    // Scaling has no offset, so it suits radii as well as points. m_current stays at the centre.
    QELDPOINTtag const radii = scaled(xRadius, yRadius);
    addEllipse(m_current, radii.x, radii.y);
}

void LineEndToPoly::ellipseTo(int x, int y)
{
    QELDPOINTtag const from = m_current;
    m_current = scaled(x, y);
    // The old and the new position are opposite corners of the box around the ellipse: (0, 0) and
    // (10, 20) give the centre (5, 10) and radii 5 and 10. The new one may lie on either side,
    // hence fabs().
    QELDPOINTtag const centre = {(from.x + m_current.x) / 2, (from.y + m_current.y) / 2};
    addEllipse(centre, std::fabs(centre.x - from.x), std::fabs(centre.y - from.y));
}

void LineEndToPoly::addEllipse(QELDPOINTtag const& centre, double xRadius, double yRadius)
{
    m_target->addEllipse(truncateTo<int>(centre.x), truncateTo<int>(centre.y), truncateTo<int>(xRadius), truncateTo<int>(yRadius), false,
        false, SEGMENTS_PER_TURN);
}

QELDPOINTtag LineEndToPoly::scaled(int x, int y) const
{
    return {static_cast<double>(x) * m_scaleX, static_cast<double>(y) * m_scaleY};
}

}
