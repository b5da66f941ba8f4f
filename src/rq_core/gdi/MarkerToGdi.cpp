#include "rq_core/gdi/MarkerToGdi.h"

#include "rq_core/gdi/GdiLayer.h"

namespace qel {

MarkerToGdi::MarkerToGdi(GdiLayer& layer, Pen const* pen, Brush const* brush)
    : m_pen(pen)
    , m_brush(brush)
    , m_layer(&layer)
{
}

void MarkerToGdi::endPath()
{
    m_path.end([&](GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount) {
        m_layer->polyPolygon(points, counts, polygonCount, pen(), brush());
    });
}

void MarkerToGdi::lineTo(int x, int y)
{
    m_path.lineTo(x, y, [&](int x1, int y1, int x2, int y2) { m_layer->line(x1, y1, x2, y2, pen()); });
}

auto MarkerToGdi::drawEllipse() const
{
    return
        [&](int centerX, int centerY, int radiusX, int radiusY) { m_layer->ellipse(centerX, centerY, radiusX, radiusY, pen(), brush()); };
}

void MarkerToGdi::ellipse(int xRadius, int yRadius)
{
    m_path.ellipse(xRadius, yRadius, drawEllipse());
}

void MarkerToGdi::ellipseTo(int x, int y)
{
    m_path.ellipseTo(x, y, drawEllipse());
}

}
