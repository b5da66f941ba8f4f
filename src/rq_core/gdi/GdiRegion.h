#pragma once

struct GDIPOINTtag;
struct HVREGION__;
enum GDICOMBINEMODE : int;
enum GDIPOLYFILLMODE : int;

namespace qel {

class GdiLayer;

/// A set of pixels that clips what a layer draws. It starts empty, and the shapes that it takes in are combined with what it holds. They
/// are in device coordinates, or in logical ones of the layer when `isDevice` is false. Calls throw code 18 when the device is out of
/// regions, and change nothing then. Its owner ends it with destroy().
class GdiRegion {
protected:
    virtual ~GdiRegion() = default;

public:
    virtual void destroy() = 0;
    /// Empties it.
    virtual void reset() = 0;
    /// The other region stays as it is, and the caller's.
    virtual void region(HVREGION__* other, GDICOMBINEMODE mode) = 0;
    /// The other region must come from the same factory.
    virtual void region(GdiRegion& other, GDICOMBINEMODE mode) = 0;
    virtual void rect(GdiLayer& layer, int left, int top, int right, int bottom, GDICOMBINEMODE mode, bool isDevice) = 0;
    virtual void polygon(
        GdiLayer& layer, GDIPOINTtag const* points, unsigned int count, GDIPOLYFILLMODE fillMode, GDICOMBINEMODE mode, bool isDevice)
        = 0;
    virtual void polyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount,
        GDIPOLYFILLMODE fillMode, GDICOMBINEMODE mode, bool isDevice)
        = 0;
};

}
