#pragma once

struct GDIPOINTtag;
struct GDIRECTtag;
struct HVDC__;
enum GDISTOCKOBJECT : int;
enum UQPolyFillModetag : int;

namespace qel {

class Brush;
class Font;
class GdiBitmap;
class GdiImage;
class GdiLayer;
class GdiRegion;
class Pen;

/// Makes layers to draw on, and bitmaps and regions for them; GdiLayer.h shows how. All of them belong to the caller, who ends each with
/// its destroy() before the factory itself. Layers and images that are passed in must come from the same factory.
class GdiFactory {
protected:
    virtual ~GdiFactory() = default;

public:
    virtual void destroy() = 0;

    // Stock objects, which every device has ready. They belong to the factory; null when the device lacks one. On a layer stock pens draw
    // no lines and stock brushes fill nothing: only their native objects are of use.

    virtual Brush const* getStockBrush(GDISTOCKOBJECT id, UQPolyFillModetag fillMode, bool alphaMode) = 0;
    virtual Pen const* getStockPen(GDISTOCKOBJECT id, bool alphaMode) = 0;
    virtual Font const* getStockFont(GDISTOCKOBJECT id, bool alphaMode) = 0;

    /// The device context must not be null.
    virtual GdiLayer* createLayer(HVDC__* dc) = 0;
    /// A layer that draws into a bitmap. A bitmap has at most one layer: destroy that before the bitmap.
    virtual GdiLayer* createLayer(GdiImage& bitmap) = 0;
    /// A bitmap in the format of the layer, which must outlive it. The size is in pixels. Fill it before you draw: what it shows at first
    /// is up to the device.
    virtual GdiBitmap* createBitmap(GdiLayer& layer, int width, int height) = 0;

    // Regions of a shape, in logical coordinates of the layer. They are null when the shape has no points or the device is out of regions.
    // `bounds`, which may be null, receives the box around the shape. `fillMode` is a GDIPOLYFILLMODE.

    virtual GdiRegion* createRegion(GdiLayer& layer) = 0;
    virtual GdiRegion* createRectRegion(GdiLayer& layer, int left, int top, int right, int bottom, GDIRECTtag* bounds) = 0;
    virtual GdiRegion* createRoundRectRegion(
        GdiLayer& layer, int left, int top, int right, int bottom, int radiusX, int radiusY, GDIRECTtag* bounds)
        = 0;
    virtual GdiRegion* createEllipseRegion(GdiLayer& layer, int left, int top, int right, int bottom, GDIRECTtag* bounds) = 0;
    virtual GdiRegion* createPolygonRegion(
        GdiLayer& layer, GDIPOINTtag const* points, unsigned int count, GDIRECTtag* bounds, unsigned int fillMode)
        = 0;
    virtual GdiRegion* createPolyPolygonRegion(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts,
        unsigned int polygonCount, GDIRECTtag* bounds, unsigned int fillMode)
        = 0;
};

}
