#pragma once

struct GDIPOINTtag;

namespace qel {

class GdiLayer;
class VArc;

/// Fills shapes on a layer, in logical coordinates. Layers make it out of a Brush and call it themselves. If you call it, do so after
/// Win32VLayer::selectNullPen(), or the shape gets an outline.
class GdiBrush {
protected:
    virtual ~GdiBrush() = default;

public:
    /// A brush made for a layer in alpha mode serves only such layers.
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
