/*
 * Builds up a device region from rectangles, polygons and other regions. Shapes are converted to
 * device coordinates unless they are given so, made into native regions and combined with the one
 * held in m_handle, which is null until something has been added. The handle belongs to one
 * output, so that output is checked before the handle is used or deleted.
 */
#include "rq_core/gdi/Win32VRegion.h"

#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/geometry/coordinates.h"

#include <numeric>
#include <utility>
#include <vector>

namespace qel {

namespace {

/// The points in device coordinates. They are converted unless `isDevice` says that they are given so.
class DevicePoints {
public:
    DevicePoints(GdiLayer const& layer, GDIPOINTtag const* points, unsigned int count, bool isDevice)
        : m_points(points)
    {
        // Here the caller's array is only borrowed, so it has to outlive this object.
        if (isDevice)
            return;
        m_converted.resize(count);
        layer.mappingMode().LPtoDP(points, m_converted.data(), static_cast<int>(count));
        m_points = m_converted.data();
    }
    operator GDIPOINTtag const*() const { return m_points; }

private:
    GDIPOINTtag const* m_points;
    std::vector<GDIPOINTtag> m_converted;
};

}

Win32VRegion::Win32VRegion(Win32VLayer const& layer)
    : m_output(layer.output())
{
}

void Win32VRegion::reset()
{
    // The handle is forgotten even if its output is gone; it is deleted only through an output
    // that is still there.
    HVREGION__* const handle = std::exchange(m_handle, nullptr);
    if (handle && isOutputThere(m_output, m_run))
        functionsOf(m_output).GDIDeleteObject(m_output, handle);
}

HVOUTPUT__* Win32VRegion::output() const
{
    requireOutput(m_output, m_run);
    return m_output;
}

HVREGION__* Win32VRegion::handle() const
{
    if (m_handle)
        requireOutput(m_output, m_run);
    return m_handle;
}

void Win32VRegion::region(HVREGION__* other, GDICOMBINEMODE mode)
{
    if (!other)
        return;
    // An empty region is put in place first, so the mode applies even to the first region added.
    // In addRegion the first shape is taken over as it is.
    if (!handle())
        m_handle = makeRectRegion(output(), {}).release();
    // The other region is only read and stays with its owner. It is the first source, which
    // matters for modes that are not symmetric, such as a copy.
    functionsOf(m_handle).GDICombineRgn(m_handle, other, m_handle, mode);
}

void Win32VRegion::region(GdiRegion& other, GDICOMBINEMODE mode)
{
    region(dynamic_cast<Win32VRegion&>(other).handle(), mode);
}

void Win32VRegion::rect(GdiLayer& layer, int left, int top, int right, int bottom, GDICOMBINEMODE mode, bool isDevice)
{
    GDIRECTtag box{left, top, right, bottom};
    if (!isDevice) {
        layer.mappingMode().LPtoDP(&box);
        // The mapping may mirror an axis and so swap the edges. Device coordinates are taken as
        // they come.
        box = ordered(box);
    }
    addRegion(makeRectRegion(output(), box).release(), mode);
}

void Win32VRegion::polygon(
    GdiLayer& layer, GDIPOINTtag const* points, unsigned int count, GDIPOLYFILLMODE fillMode, GDICOMBINEMODE mode, bool isDevice)
{
    HVDC__* const dc = dynamic_cast<Win32VLayer&>(layer).getDC();
    // This changes the layer's own context and stays set afterwards; the region gets its fill mode
    // as an argument below.
    functionsOf(dc).GDISetPolyFillMode(dc, fillMode);
    DevicePoints const converted(layer, points, count, isDevice);
    addShape(functionsOf(output()).GDICreatePolygonRgn(output(), converted, count, fillMode), mode);
}

void Win32VRegion::polyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount,
    GDIPOLYFILLMODE fillMode, GDICOMBINEMODE mode, bool isDevice)
{
    HVDC__* const dc = dynamic_cast<Win32VLayer&>(layer).getDC();
    functionsOf(dc).GDISetPolyFillMode(dc, fillMode);
    DevicePoints const converted(layer, points, std::accumulate(counts, counts + polygonCount, 0u), isDevice);
    addShape(functionsOf(output()).GDICreatePolyPolygonRgn(output(), converted, counts, polygonCount, fillMode), mode);
}

void Win32VRegion::addShape(HVREGION__* made, GDICOMBINEMODE mode)
{
    // Reported here because addRegion passes over null without a word.
    if (!made)
        throw Exception(ERR_FAILED, "The device has no region for these polygons");
    addRegion(made, mode);
}

void Win32VRegion::addRegion(HVREGION__* added, GDICOMBINEMODE mode)
{
    if (!added)
        return;
    // Takes ownership of the added region: it is freed after combining, or released to m_handle if
    // it is the first one, whatever the mode.
    NativeOwner<HVREGION__> shape(added, {output()});
    if (handle())
        functionsOf(m_handle).GDICombineRgn(m_handle, shape.get(), m_handle, mode);
    else
        m_handle = shape.release();
}

}
