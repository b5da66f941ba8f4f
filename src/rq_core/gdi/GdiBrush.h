#pragma once

struct GDIPOINTtag;

namespace qel {

class GdiLayer;
class VArc;

/// Fills shapes on a layer. A layer makes it for a Brush, on which it stays for the next time. The shapes are in logical coordinates. Only
/// the inside is painted, with the layer's null pen selected: with any other pen a shape may get an outline. Never delete through it.
class GdiBrush {
protected:
    virtual ~GdiBrush() = default;

public:
    /// Whether it was made for a layer in alpha mode, and serves only such layers.
    virtual bool alphaMode() const = 0;

    virtual void fillRectangle(GdiLayer& layer, int left, int top, int right, int bottom) = 0;
    virtual void fillRoundRect(GdiLayer& layer, int left, int top, int right, int bottom, int radiusX, int radiusY) = 0;
    virtual void fillPie(GdiLayer& layer, VArc const& arc) = 0;
    virtual void fillChord(GdiLayer& layer, VArc const& arc) = 0;
    virtual void fillEllipse(GdiLayer& layer, int centerX, int centerY, int radiusX, int radiusY) = 0;
    virtual void fillPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count) = 0;
    virtual void fillPolyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount) = 0;
};

}
