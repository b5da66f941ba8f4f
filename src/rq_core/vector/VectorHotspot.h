#pragma once

#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/style/Marker.h"
#include "rq_core/util/WString.h"

#include <memory>

namespace qel {

/// An area of a drawn page that the mouse can point at:
///
///     GDIPOINTtag const corners[] = {{10, 10}, {90, 10}, {90, 40}, {10, 40}};
///     VectorTooltipHotspot const bar(utf16<u"March: 12">, 9, corners, 4); // Utf16Literal.h
///     if (bar.containsPoint(mouse))
///         show(bar.text());
///
/// Each kind has a class of its own with what belongs to it, such as the text of a tooltip. Hotspots never change and own all they hold.
class VectorHotspot {
public:
    /// Throws code 15 for fewer than 3 points.
    VectorHotspot(UQHotspotTypetag type, GDIPOINTtag const* points, int count);
    virtual ~VectorHotspot() = default;

    /// By the even-odd rule.
    bool containsPoint(GDIPOINTtag const& p) const;

    UQHotspotTypetag type() const { return m_type; }
    GDIRECTtag const& bounds() const { return m_bounds; }
    GDIPOINTtag const* points() const { return m_points.get(); }
    int pointCount() const { return m_pointCount; }

private:
    GDIRECTtag m_bounds;
    std::unique_ptr<GDIPOINTtag[]> m_points;
    int m_pointCount;
    UQHotspotTypetag m_type;
};

class VectorTooltipHotspot : public VectorHotspot {
public:
    /// The length counts UTF-16 units; 0xFFFFFFFF takes all up to the terminating zero.
    VectorTooltipHotspot(unsigned short const* text, unsigned int length, GDIPOINTtag const* points, int count)
        : VectorHotspot(UQHOTSPOTTYPE_TOOLTIP, points, count)
        , m_text(text, 0, static_cast<int>(length))
    {
    }

    WString const& text() const { return m_text; }

private:
    WString m_text;
};

class VectorBorderHotspot : public VectorHotspot {
public:
    VectorBorderHotspot(Pen const& pen, GDIPOINTtag const* points, int count)
        : VectorHotspot(UQHOTSPOTTYPE_BORDER, points, count)
        , m_pen(pen)
    {
    }

    Pen const& pen() const { return m_pen; }

private:
    Pen m_pen;
};

class VectorMarkerHotspot : public VectorHotspot {
public:
    /// Type and size are those of a Marker, which gets a solid pen in this colour.
    VectorMarkerHotspot(
        GDIPOINTtag const& anchor, unsigned int markerType, int markerSize, unsigned int color, GDIPOINTtag const* points, int count);
    VectorMarkerHotspot(int x, int y, unsigned int markerType, int markerSize, unsigned int color, GDIPOINTtag const* points, int count)
        : VectorMarkerHotspot(GDIPOINTtag{x, y}, markerType, markerSize, color, points, count)
    {
    }

    GDIPOINTtag const& anchor() const { return m_anchor; }
    Marker const& marker() const { return m_marker; }

private:
    GDIPOINTtag m_anchor;
    Marker m_marker;
};

class VectorAnnotationHotspot : public VectorHotspot {
public:
    VectorAnnotationHotspot(VMRPOStag const& position, GDIPOINTtag const* points, int count, WString const& text)
        : VectorHotspot(UQHOTSPOTTYPE_ANNOTATION, points, count)
        , m_position(position)
        , m_text(text)
    {
    }

    VMRPOStag const& position() const { return m_position; }
    WString const& text() const { return m_text; }

private:
    VMRPOStag m_position;
    WString m_text;
};

/// An area that shows a part of the document's text, from one position to another.
class VectorTextHotspot : public VectorHotspot {
public:
    VMRPOStag const& start() const { return m_start; }
    VMRPOStag const& end() const { return m_end; }

protected:
    VectorTextHotspot(UQHotspotTypetag type, VMRPOStag const& start, VMRPOStag const& end, GDIPOINTtag const* points, int count)
        : VectorHotspot(type, points, count)
        , m_start(start)
        , m_end(end)
    {
    }

private:
    VMRPOStag m_start;
    VMRPOStag m_end;
};

class VectorTextFrameHotspot : public VectorTextHotspot {
public:
    VectorTextFrameHotspot(VMRPOStag const& start, VMRPOStag const& end, GDIPOINTtag const* points, int count)
        : VectorTextHotspot(UQHOTSPOTTYPE_TEXT_FRAME, start, end, points, count)
    {
    }
};

class VectorTextSelectionHotspot : public VectorTextHotspot {
public:
    VectorTextSelectionHotspot(VMRPOStag const& start, VMRPOStag const& end, GDIPOINTtag const* points, int count)
        : VectorTextHotspot(UQHOTSPOTTYPE_TEXT_SELECTION, start, end, points, count)
    {
    }
};

}
