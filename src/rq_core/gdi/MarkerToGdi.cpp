#include "rq_core/gdi/MarkerToGdi.h"

#include "rq_core/gdi/GdiLayer.h"
#include "rq_core/gdi/MappingMode.h"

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

/// A device leaves out the last pixel of a line. Where that is the only one the line goes on to the next.
void MarkerToGdi::drawLine(int x1, int y1, int x2, int y2) const
{
    MappingMode const& mapping = m_layer->mappingMode();
    GDIPOINTtag pixels[] = {{x1, y1}, {x2, y2}};
    mapping.LPtoDP(pixels, 2);
    if (pixels[0] == pixels[1]) {
        x2 = mapping.pointOn({moved(pixels[0].x, 1), pixels[0].y}).x;
        if (x2 == x1) // A unit is larger than a pixel.
            x2 = moved(x1, 1);
    }
    m_layer->line(x1, y1, x2, y2, pen());
}

void MarkerToGdi::lineTo(int x, int y)
{
    m_path.lineTo(x, y, [&](int x1, int y1, int x2, int y2) { drawLine(x1, y1, x2, y2); });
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
