/*
 * Carries out the drawing steps of a marker on one of two outputs, the simple one if it is set.
 * Between beginPath() and endPath() figures are gathered as points and go out as one polygon call;
 * outside a path each line or ellipse goes out at once. Pen and brush are looked up at each
 * output, so a change within a path affects all of it.
 */
#include "vector/MarkerToVect.h"

#include "iface/UQSimpleVect.h"
#include "iface/UQVect.h"
#include "util/Truncate.h"

#include <cstdlib>

namespace qel {

namespace {

/// Markers are small.
constexpr int SEGMENTS_PER_TURN = 16;

}

MarkerToVect::MarkerToVect(Marker const& marker, UQVect& out, TransformStack* transforms)
    : m_marker(&marker)
    , m_vect(&out)
    , m_transforms(transforms)
{
}

MarkerToVect::MarkerToVect(Marker const& marker, UQSimpleVect& out)
    : m_marker(&marker)
    , m_simpleVect(&out)
{
}

void MarkerToVect::setPen(Pen const& pen)
{
    m_ownPen = pen;
    m_useOwnPen = true;
}

void MarkerToVect::setBrush(Brush const& brush)
{
    m_ownBrush = brush;
    m_useOwnBrush = true;
}

Pen const* MarkerToVect::pen() const
{
    if (!m_penSelected)
        return nullptr;
    // A pen set here goes before that of the marker.
    return m_useOwnPen ? &m_ownPen : m_marker->pen();
}

Brush const* MarkerToVect::brush() const
{
    // Even a brush set here has no effect unless the marker's type has the filled bit.
    if (!m_brushSelected || !(m_marker->type().value() & Marker::SOC_MARKER_FILLED))
        return nullptr;
    return m_useOwnBrush ? &m_ownBrush : m_marker->brush();
}

void MarkerToVect::beginPath()
{
    m_path.reset();
    m_inPath = true;
}

void MarkerToVect::endPath()
{
    // A single point makes no figure, so it is dropped.
    if (m_path.pointCount() > 1) {
        auto const* const lengths = reinterpret_cast<unsigned int const*>(m_path.subpathLengths());
        auto const count = static_cast<unsigned int>(m_path.subpathCount());
        if (m_simpleVect)
            m_simpleVect->polyPolygon(m_path.points(), lengths, count, pen(), brush());
        else
            m_vect->polyPolygon(m_path.points(), lengths, count, pen(), brush(), m_transforms);
    }
    m_path.reset();
    m_inPath = false;
}

void MarkerToVect::moveTo(int x, int y)
{
    // The current point stays as it is in a path, since it is the centre of ellipses.
    if (m_inPath) {
        m_path.closeSubpath();
        m_path.addPoint(x, y, false);
    } else {
        m_current = {x, y};
    }
}

void MarkerToVect::lineTo(int x, int y)
{
    if (m_inPath) {
        m_path.addPoint(x, y, true);
        return;
    }
    if (m_simpleVect)
        m_simpleVect->line(m_current.x, m_current.y, x, y, pen());
    else
        m_vect->line(m_current.x, m_current.y, x, y, pen(), m_transforms);
    m_current = {x, y};
}

void MarkerToVect::ellipseTo(int x, int y)
{
    // 64 bits keep the sum and the difference from overflowing. From 10 to 21 the middle is 15 and
    // the radius 5, both rounded down.
    auto const middle = [](int a, int b) { return static_cast<int>((1LL * a + b) / 2); };
    auto const radius = [](int a, int b) { return static_cast<int>(std::abs(1LL * a - b) / 2); };
    drawEllipse({middle(m_current.x, x), middle(m_current.y, y)}, radius(m_current.x, x), radius(m_current.y, y));
    // Unlike the other steps, this one moves the current point in a path too.
    m_current = {x, y};
}

void MarkerToVect::drawEllipse(GDIPOINTtag const& centre, int xRadius, int yRadius)
{
    if (m_inPath)
        m_path.addEllipse(centre.x, centre.y, xRadius, yRadius, false, false, SEGMENTS_PER_TURN);
    else if (m_simpleVect)
        m_simpleVect->ellipse(centre.x, centre.y, xRadius, yRadius, pen(), brush());
    else
        m_vect->ellipse(centre.x, centre.y, xRadius, yRadius, pen(), brush(), m_transforms);
}

}
