#pragma once

struct GDIPOINTtag;
struct HVREGION__;
enum GDICOMBINEMODE : int;
enum GDIPOLYFILLMODE : int;

namespace qel {

class GdiLayer;

/// A set of pixels, for GdiLayer::setClipRegion(). Each call combines another shape with what is there. Of the two the new one comes first:
/// GDICOMBINEMODE_DIFFERENCE is the new shape without what was there. So to cut a hole, begin with the hole:
///
///     region->rect(*layer, 40, 40, 60, 60, GDICOMBINEMODE_COPY, true); // iface/SharedEnums.h
///     region->rect(*layer, 0, 0, 100, 100, GDICOMBINEMODE_DIFFERENCE, true);
///
/// At first a region is unset and clips nothing. One that is left without pixels clips everything.
///
/// Coordinates are those of the device, or logical ones of the layer when `isDevice` is false. Calls throw code 18 when the device is out
/// of regions, and change nothing then.
class GdiRegion {
protected:
    virtual ~GdiRegion() = default;

public:
    virtual void destroy() = 0;
    /// Makes the region unset again.
    virtual void reset() = 0;
    /// The other region stays as it is and belongs to the caller.
    virtual void region(HVREGION__* other, GDICOMBINEMODE mode) = 0;
    /// The other region must come from the same factory. An unset one changes nothing, whatever the mode.
    virtual void region(GdiRegion& other, GDICOMBINEMODE mode) = 0;

    // An unset region takes these shapes as they are, whatever the mode.

    virtual void rect(GdiLayer& layer, int left, int top, int right, int bottom, GDICOMBINEMODE mode, bool isDevice) = 0;
    virtual void polygon(
        GdiLayer& layer, GDIPOINTtag const* points, unsigned int count, GDIPOLYFILLMODE fillMode, GDICOMBINEMODE mode, bool isDevice)
        = 0;
    virtual void polyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount,
        GDIPOLYFILLMODE fillMode, GDICOMBINEMODE mode, bool isDevice)
        = 0;
};

}
