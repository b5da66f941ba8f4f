/*
 * Turns the calls of a marker that is being rendered into polygons, lines and ellipses on one of
 * two outputs. The constructor used decides which: it sets m_vect or m_simpleVect, and the drawing
 * lambdas test m_simpleVect. m_path either collects a shape until endPath() or calls the lambda at
 * once. Pen and brush are looked up only when something is drawn, so a path gets the choice that
 * holds at its end.
 */
#include "rq_core/vector/MarkerToVect.h"

#include "rq_core/iface/UQSimpleVect.h"
#include "rq_core/iface/UQVect.h"

namespace qel {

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
    return m_useOwnPen ? &m_ownPen : m_marker->pen();
}

Brush const* MarkerToVect::brush() const
{
    // Without SOC_MARKER_FILLED there is no brush, even after setBrush() and selectBrush(0).
    if (!m_brushSelected || !(m_marker->type().value() & Marker::SOC_MARKER_FILLED))
        return nullptr;
    return m_useOwnBrush ? &m_ownBrush : m_marker->brush();
}

void MarkerToVect::endPath()
{
    m_path.end([&](GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount) {
        if (m_simpleVect)
            m_simpleVect->polyPolygon(points, counts, polygonCount, pen(), brush());
        else
            m_vect->polyPolygon(points, counts, polygonCount, pen(), brush(), m_transforms);
    });
}

void MarkerToVect::lineTo(int x, int y)
{
    m_path.lineTo(x, y, [&](int x1, int y1, int x2, int y2) {
        if (m_simpleVect)
            m_simpleVect->line(x1, y1, x2, y2, pen());
        else
            m_vect->line(x1, y1, x2, y2, pen(), m_transforms);
    });
}

// The lambda holds only `this`, so it may outlive the call but not the renderer. As the return
// type is deduced, this definition has to stay above ellipse() and ellipseTo().
auto MarkerToVect::drawEllipse() const
{
    return [&](int centerX, int centerY, int radiusX, int radiusY) {
        if (m_simpleVect)
            m_simpleVect->ellipse(centerX, centerY, radiusX, radiusY, pen(), brush());
        else
            m_vect->ellipse(centerX, centerY, radiusX, radiusY, pen(), brush(), m_transforms);
    };
}

void MarkerToVect::ellipse(int xRadius, int yRadius)
{
    m_path.ellipse(xRadius, yRadius, drawEllipse());
}

void MarkerToVect::ellipseTo(int x, int y)
{
    m_path.ellipseTo(x, y, drawEllipse());
}

}
