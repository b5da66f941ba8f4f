/*
 * Declares an abstract interface for outlining lines, boxes, arcs and polygons, in which the layer
 * is passed to each call instead of being held.
 */
#pragma once

// Forward declarations are enough, since these types appear here only behind pointers and
// references.
struct GDIPOINTtag;

namespace qel {

class GdiLayer;
class VArc;

/// Draws outlines on a layer. Nothing implements or calls it yet: layers take a Pen.
class GdiPen {
protected:
    // Protected, so that code which merely holds a GdiPen can't delete it through this type.
    virtual ~GdiPen() = default;

public:
    virtual void drawLine(GdiLayer& layer, int x1, int y1, int x2, int y2) = 0;
    virtual void drawRectangle(GdiLayer& layer, int left, int top, int right, int bottom) = 0;
    virtual void drawRoundRect(GdiLayer& layer, int left, int top, int right, int bottom, int radiusX, int radiusY) = 0;
    virtual void drawArc(GdiLayer& layer, VArc const& arc) = 0;
    virtual void drawPie(GdiLayer& layer, VArc const& arc) = 0;
    virtual void drawChord(GdiLayer& layer, VArc const& arc) = 0;
    virtual void drawEllipse(GdiLayer& layer, int centerX, int centerY, int radiusX, int radiusY) = 0;
    virtual void drawPolyline(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count) = 0;
    virtual void drawPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count) = 0;
    virtual void drawPolyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount) = 0;
};

}
