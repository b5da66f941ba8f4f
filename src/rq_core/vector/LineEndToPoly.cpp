#include "rq_core/vector/LineEndToPoly.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/style/Pen.h"

namespace qel {

namespace {

constexpr int SEGMENTS_PER_TURN = 360;

/// `share` of `whole` on the way from one point to another.
GDIPOINTtag pointBetween(GDIPOINTtag const& from, GDIPOINTtag const& to, long long share, int whole)
{
    auto const between = [&](int a, int b) { return truncateTo<int>(a + (1LL * b - a) * share / whole); };
    return {between(from.x, to.x), between(from.y, to.y)};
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
    drawHead(arrow, pen, scale);

    GDIRECTtag box;
    arrow.getBoundingRect(box);
    int const thickness = truncateTo<int>(1LL * box.bottom - box.top);
    int const inset = insetOf(box);

    // The way from the tip to where the line goes on, which gives the head its direction.
    auto const point = [&, first = line.points()](int i) -> GDIPOINTtag& { return first[isStart ? i : count - 1 - i]; };
    GDIPOINTtag const tip = point(0);
    GDIPOINTtag pivot = tip;
    int i = 0;
    int length = 0;
    long long beyond = -1LL * inset;
    while (beyond < 0 && ++i < count) {
        length = Geometry::distanceBetweenPoints(point(i - 1), point(i));
        beyond += length;
    }
    bool const isLongEnough = i < count;
    if (isLongEnough && i > 0)
        pivot = pointBetween(point(i), point(i - 1), beyond, length);
    // A line that is shorter than its head stays as it is at the start, but becomes a single segment at the end.
    if (m_style->flags() & SOLINEEND_SHORTENS_LINE && (isLongEnough || !isStart)) {
        for (int k = 0; k < std::min(i, count - 1); ++k)
            point(k) = pivot;
    }
    for (int k = 0; k < count && pivot == tip; ++k)
        pivot = point(k);

    TransformStack transforms;
    buildTransform(transforms, tip.x, tip.y, inset, thickness, -Geometry::angleBetweenPoints(pivot, tip));
    transforms.transformPoints(arrow.points(), arrow.points(), arrow.pointCount());
}

void LineEndToPoly::drawHead(Poly<GDIPOINTtag, int>& arrow, Pen& pen, float scale)
{
    struct Ending {
        ~Ending()
        {
            renderer.m_target = nullptr;
            renderer.m_pen = nullptr;
        }
        LineEndToPoly& renderer;
    } const ending{*this};
    m_target = &arrow;
    m_pen = &pen;
    m_current = {};
    m_pendingMove = false;
    pen.setStyle(UQPENSTYLE_SOLID);
    m_style->getScale(pen.width(), &m_scaleX, &m_scaleY);
    m_scaleX *= scale;
    m_scaleY *= scale;
    m_style->render(*this, 0, 0);
}

int LineEndToPoly::insetOf(GDIRECTtag const& head) const
{
    LineEnderDef const* const def = m_style->lineEnderDef();
    if (!def)
        return 0;
    int width;
    m_style->defaultSize(&width, nullptr);
    long long const inset = (width - def->inset) * (1LL * head.right - head.left) / width;
    int const beyondTip = std::max(head.right, 0);
    return truncateTo<int>(inset - beyondTip);
}

void LineEndToPoly::buildTransform(TransformStack& transforms, int x, int y, int, int thickness, float angle) const
{
    // The newest applies first.
    transforms.pushTranslationTransform(x, y);
    if (!(m_style->flags() & SOLINEEND_NOT_TURNED) && angle != 0) {
        float const tenths = angle * 1800 / Math::PI;
        transforms.pushRotationTransform({0, 0}, truncateTo<int>(tenths + (tenths > 0 ? 0.5f : -0.5f)));
    }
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
    m_target->closeSubpath();
}

void LineEndToPoly::moveTo(int x, int y)
{
    m_current = scaled(x, y);
    m_pendingMove = true;
}

void LineEndToPoly::lineTo(int x, int y)
{
    if (m_pendingMove) {
        m_target->closeSubpath();
        m_target->addPoint(m_current.x, m_current.y, false);
        m_pendingMove = false;
    }
    m_current = scaled(x, y);
    m_target->addPoint(m_current.x, m_current.y, true);
}

void LineEndToPoly::ellipse(int xRadius, int yRadius)
{
    GDIPOINTtag const radii = scaled(xRadius, yRadius);
    m_target->addEllipse(m_current.x, m_current.y, radii.x, radii.y, false, false, SEGMENTS_PER_TURN);
}

void LineEndToPoly::ellipseTo(int x, int y)
{
    GDIPOINTtag const from = m_current;
    m_current = scaled(x, y);
    GDIPOINTtag const centre = {middle(from.x, m_current.x), middle(from.y, m_current.y)};
    m_target->addEllipse(centre.x, centre.y, distance(centre.x, from.x), distance(centre.y, from.y), false, false, SEGMENTS_PER_TURN);
}

GDIPOINTtag LineEndToPoly::scaled(int x, int y) const
{
    return {truncateTo<int>(static_cast<float>(x) * m_scaleX), truncateTo<int>(static_cast<float>(y) * m_scaleY)};
}

}
