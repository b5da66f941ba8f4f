#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"

namespace qel {

/// How the logical coordinates of a drawing become device pixels: the window is moved and scaled onto the viewport.
///
///     MappingMode twips(GDIMAPMODE_ANISOTROPIC);
///     twips.setWindowExtents(1440, 1440); // so many logical units
///     twips.setViewportExtents(96, 96);   // are so many pixels
///     layer->setMappingMode(twips);
///
/// A negative extent turns its axis round; 0 counts as 1 where it divides. The mode itself is for the device context and changes no result
/// here.
class MappingMode {
public:
    struct Frame {
        GDIPOINTtag origin{0, 0};
        GDISIZEtag extents{1, 1};

        bool operator==(Frame const&) const = default;
    };

    /// One logical unit is one pixel.
    explicit MappingMode(GDIMAPMODE mode)
        : m_mode(mode)
    {
    }
    MappingMode(MappingMode const&) = default;
    MappingMode& operator=(MappingMode const&) = default;
    virtual ~MappingMode() = default;

    GDIMAPMODE mode() const { return m_mode; }
    Frame const& window() const { return m_window; }
    Frame const& viewport() const { return m_viewport; }

    void setMappingMode(GDIMAPMODE mode) { m_mode = mode; }
    void setWindowOrigin(int x, int y) { m_window.origin = {x, y}; }
    void setWindowExtents(int width, int height) { m_window.extents = {width, height}; }
    void setViewportOrigin(int x, int y) { m_viewport.origin = {x, y}; }
    void setViewportExtents(int width, int height) { m_viewport.extents = {width, height}; }

    bool equals(MappingMode const& other) const
    {
        return m_mode == other.m_mode && m_window == other.m_window && m_viewport == other.m_viewport;
    }

    // Logical to device coordinates. Source and target may be the same. A rectangle's corners are converted one by one: where an axis is
    // turned round, left comes out greater than right.

    void LPtoDP(int* x, int* y) const { convert(m_window, m_viewport, x, y); }
    void LPtoDP(GDIPOINTtag* points, int count) const { LPtoDP(points, points, count); }
    void LPtoDP(GDIPOINTtag const* source, GDIPOINTtag* target, int count) const { convert(m_window, m_viewport, source, target, count); }
    void LPtoDP(GDIRECTtag const& source, GDIRECTtag* target) const { convert(m_window, m_viewport, source, target); }
    void LPtoDP(GDIRECTtag* rectangle) const { LPtoDP(*rectangle, rectangle); }

    // Device to logical coordinates, in the same way.

    void DPtoLP(int* x, int* y) const { convert(m_viewport, m_window, x, y); }
    void DPtoLP(GDIPOINTtag* points, int count) const { DPtoLP(points, points, count); }
    void DPtoLP(GDIPOINTtag const* source, GDIPOINTtag* target, int count) const { convert(m_viewport, m_window, source, target, count); }
    void DPtoLP(GDIRECTtag const& source, GDIRECTtag* target) const { convert(m_viewport, m_window, source, target); }
    void DPtoLP(GDIRECTtag* rectangle) const { DPtoLP(*rectangle, rectangle); }

    /// A logical point that comes out on this pixel, if there is one: that of DPtoLP() may lie on the pixel beside.
    GDIPOINTtag pointOn(GDIPOINTtag const& pixel) const;

    // Whether a logical axis runs against that of the device.

    bool isLeftwards() const { return (m_window.extents.width < 0) != (m_viewport.extents.width < 0); }
    bool isUpwards() const { return (m_window.extents.height < 0) != (m_viewport.extents.height < 0); }

    /// A logical rectangle that reaches one device pixel further to the right and down, as the device sees it. Devices leave out these
    /// edges of a rectangle, and without a pen the last pixels before them, too.
    GDIRECTtag onePixelLarger(GDIRECTtag rectangle) const;

private:
    static void convert(Frame const& from, Frame const& to, int* x, int* y);
    static void convert(Frame const& from, Frame const& to, GDIPOINTtag const* source, GDIPOINTtag* target, int count);
    static void convert(Frame const& from, Frame const& to, GDIRECTtag const& source, GDIRECTtag* target);

    GDIMAPMODE m_mode;
    Frame m_window;
    Frame m_viewport;
};

}
