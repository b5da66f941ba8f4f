/*
 * Draws lines, shapes and arcs with a pen and a brush. Open lines go through drawLine; closed
 * shapes go through drawShape, which fills the inside and then hands the outline to drawLine. Both
 * select the tools, wrap the drawing in a Blend if there is transparency, and have a guard put the
 * old objects back, while their callers supply the covered area and the device call as callbacks.
 * Upright arcs use the device's own arc calls, and other arcs are turned into points first.
 */
#include "rq_core/gdi/GdiBrush.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/gdi/arc_outline.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/style/Pen.h"
#include "rq_core/util/Geometry.h"
#include "rq_core/util/Math.h"
#include "rq_core/vector/VArc.h"

#include <cmath>
#include <memory>
#include <numeric>
#include <optional>

namespace qel {

namespace {

/// What an outline covers around the line itself.
GDIRECTtag outlineArea(GDIRECTtag const& shape, Pen const& pen, MappingMode const& mapping)
{
    // Half of the pen lies on either side of the line, but square caps and mitred corners reach
    // further. A pen of width 4 gets a margin of 2, with square caps 4, and with mitred joins 20.
    // A width of 0 counts as 1.
    int const width = std::max({pen.width(), pen.height(), 1});
    double margin = width / 2.0;
    if (pen.endcap() == UQPENENDCAP_SQUARE)
        margin = width;
    if (pen.join() == UQPENJOIN_MITER)
        margin = 5.0 * width; // Longer corners are cut off.
    // The larger scale may give a pen its width in pixels, which is more units along the other axis.
    GDISIZEtag const& window = mapping.window().extents;
    GDISIZEtag const& viewport = mapping.viewport().extents;
    // How many times more pixels a unit has along x than along y. At 2 pixels per x unit and 1 per
    // y unit this is 2, so a margin of 5 stays 5 along x and becomes 10 along y.
    double const xToY = std::fabs(1.0 * viewport.width * window.height / (1.0 * viewport.height * window.width));
    int const xMargin = truncateTo<int>(margin * std::max(1.0, 1 / xToY));
    int const yMargin = truncateTo<int>(margin * std::max(1.0, xToY));
    GDIRECTtag const area = ordered(shape);
    return {moved(area.left, -xMargin), moved(area.top, -yMargin), moved(area.right, xMargin), moved(area.bottom, yMargin)};
}

/// Whether the rotation of the ellipse moves any of its points by a unit or more.
bool isTurned(VArc const& arc)
{
    // The shift grows with the difference of the radii, so a circle never counts as turned. Radii
    // of 100 and 90 with a rotation of 0.05 give about 0.5, which still passes as upright; a
    // rotation of 0.2 gives about 2 and does not.
    return std::fabs(std::sin(arc.rotation())) * static_cast<float>(distance(arc.xRadius(), arc.yRadius())) >= 1;
}

GDIRECTtag areaOf(VArc const& arc)
{
    if (arc.isStraight())
        return {arc.startPoint().x, arc.startPoint().y, arc.endPoint().x, arc.endPoint().y};
    if (!isTurned(arc))
        return arc.rect();
    // However it is turned, the ellipse stays within a circle of its larger radius.
    int const radius = std::max(arc.xRadius(), arc.yRadius());
    return VArc::rectAround(arc.centre(), radius, radius);
}

}

/// Puts back what a drawing operation has replaced, also after an exception.
struct Win32VLayer::ObjectGuard {
    Win32VLayer& layer;

    ~ObjectGuard() { layer.restoreObjects(); }
};

/// While this object exists everything is drawn half-transparent. Pens and brushes have to be selected again after it was made.
class Win32VLayer::Blend {
public:
    Blend(Win32VLayer& layer, GDIRECTtag const& area)
        : m_layer(layer)
        , m_area(area)
    {
        // The selection is undone before the blend starts and again before it ends, so no pen or
        // brush chosen on one side stays selected across the change.
        m_layer.restoreObjects();
        m_layer.startAlphaBlend(area.left, area.top, area.right, area.bottom);
    }
    // A copy would end the same blend a second time.
    Blend(Blend const&) = delete;
    Blend& operator=(Blend const&) = delete;
    ~Blend()
    {
        m_layer.restoreObjects();
        m_layer.endAlphaBlend(m_area.left, m_area.top, m_area.right, m_area.bottom);
    }

private:
    Win32VLayer& m_layer;
    GDIRECTtag m_area;
};

/// Calls `draw` with the pen selected. `areaOf` is only called for a half-transparent pen.
template<typename AreaOf, typename Draw>
void Win32VLayer::drawLine(Pen const* pen, AreaOf areaOf, Draw draw)
{
    ObjectGuard const guard{*this};
    // This first selection shows whether there is anything to draw. If a blend follows, its
    // constructor undoes the selection, which is why the pen is selected once more below.
    if (!selectPen(pen))
        return;
    // Declared after the guard and so destroyed before it: the blend ends first, then the guard
    // restores the objects.
    std::optional<Blend> blend;
    if (m_transparency) {
        blend.emplace(*this, outlineArea(areaOf(), *pen, m_mappingMode));
        selectPen(pen);
    }
    // The device context is looked up only now, after a blend may have started, and must not be
    // fetched earlier and kept.
    draw(functionsOf(m_currentDC), m_currentDC);
}

/// First the inside, then the outline.
template<typename AreaOf, typename Fill, typename Draw>
void Win32VLayer::drawShape(Pen const* pen, Brush const* brush, AreaOf areaOf, Fill fill, Draw drawOutline)
{
    ObjectGuard const guard{*this};
    if (GdiBrush* const native = selectBrush(brush)) {
        // This blend ends with the block, before the outline begins, so inside and outline are
        // blended separately, each with its own area.
        std::optional<Blend> blend;
        if (m_transparency)
            blend.emplace(*this, areaOf());
        // Without this the fill could draw a border with whatever pen is selected.
        selectNullPen();
        fill(*native);
    }
    drawLine(pen, areaOf, [&](DCVtable const& functions, HVDC__* dc) {
        // The inside is already done. The device's closed shapes would fill it again with the
        // selected brush.
        selectNullBrush();
        drawOutline(functions, dc);
    });
}

void Win32VLayer::line(int x1, int y1, int x2, int y2, Pen const* pen)
{
    drawLine(
        pen, [&] { return GDIRECTtag{x1, y1, x2, y2}; },
        [&](DCVtable const& functions, HVDC__* dc) {
            functions.GDIMoveToEx(dc, x1, y1, nullptr);
            functions.GDILineTo(dc, x2, y2);
        });
}

void Win32VLayer::polyline(GDIPOINTtag const* points, unsigned int count, Pen const* pen)
{
    if (count == 0) {
        // The guard in drawLine is not reached on this way out, so the objects are restored here.
        // The bounds are never asked for without points.
        restoreObjects();
        return;
    }
    drawLine(
        pen, [&] { return Geometry::boundsOf(points, count); },
        [&](DCVtable const& functions, HVDC__* dc) {
            selectNullBrush();
            functions.GDIPolyline(dc, points, count);
        });
}

/// Where the device sees the right and bottom edges of the bounding rectangle. An outline there would be invisible, so it moves to the last
/// pixels before them.
struct Win32VLayer::FarCorner {
    GDIPOINTtag edges;
    GDIPOINTtag lastPixel;

    GDIPOINTtag keepInside(GDIPOINTtag const& point) const
    {
        return {keepInside(point.x, edges.x, lastPixel.x), keepInside(point.y, edges.y, lastPixel.y)};
    }

private:
    static int keepInside(int coordinate, int edge, int last)
    {
        // Handles axes running either way. With the edge at 100 and the last pixel at 99, 100
        // becomes 99, while 50 and 101 stay. With -100 and -99, -100 becomes -99. If both values
        // are equal, nothing moves.
        bool const isBehind = edge > last ? coordinate > last && coordinate <= edge : coordinate < last && coordinate >= edge;
        return isBehind ? last : coordinate;
    }
};

auto Win32VLayer::farCorner() const -> FarCorner
{
    GDIRECTtag pixels;
    m_mappingMode.LPtoDP(m_boundingRect, &pixels);
    // This has to come before the pixels are put in order: only the unordered rectangle shows
    // whether an axis is mirrored, in which case the logical left or top is the far edge on the
    // device.
    GDIPOINTtag const edges{pixels.left > pixels.right ? m_boundingRect.left : m_boundingRect.right,
        pixels.top > pixels.bottom ? m_boundingRect.top : m_boundingRect.bottom};
    pixels = ordered(pixels);
    // Equal edges and last pixels make keepInside return its points unchanged.
    if (pixels.left == pixels.right || pixels.top == pixels.bottom) // It covers nothing.
        return {edges, edges};
    return {edges, m_mappingMode.pointOn({pixels.right - 1, pixels.bottom - 1})};
}

void Win32VLayer::rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush)
{
    GDIPOINTtag corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    // Only an outline needs the shift. A mere filling keeps the full rectangle, since moving its
    // corners would leave the last pixels bare.
    if (leavesLines(pen)) {
        FarCorner const far = farCorner();
        for (GDIPOINTtag& corner : corners)
            corner = far.keepInside(corner);
    }
    polygon(corners, 4, pen, brush);
}

void Win32VLayer::poly(GDIPOINTtag const* points, unsigned int count, Pen const* pen)
{
    if (!pen)
        return;
    // The caller's points are const, so the shifted ones go into a copy. If there is no memory for
    // it, the line is left out and nothing is thrown.
    std::unique_ptr<GDIPOINTtag[]> const moved(new (std::nothrow) GDIPOINTtag[count]);
    if (!moved)
        return;
    FarCorner const far = farCorner();
    std::transform(points, points + count, moved.get(), [&](GDIPOINTtag const& point) { return far.keepInside(point); });
    polyline(moved.get(), count, pen);
}

void Win32VLayer::polygon(GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush)
{
    if (count == 0) {
        restoreObjects();
        return;
    }
    drawShape(
        pen, brush, [&] { return Geometry::boundsOf(points, count); }, [&](GdiBrush& native) { native.fillPolygon(*this, points, count); },
        [&](DCVtable const& functions, HVDC__* dc) { functions.GDIPolygon(dc, points, count); });
}

void Win32VLayer::polyPolygon(
    GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount, Pen const* pen, Brush const* brush)
{
    if (polygonCount == 0) {
        restoreObjects();
        return;
    }
    // The points of all polygons lie one after the other, so the sum of the counts is their total:
    // counts of 3 and 4 give bounds over 7 points.
    drawShape(
        pen, brush, [&] { return Geometry::boundsOf(points, std::accumulate(counts, counts + polygonCount, 0u)); },
        [&](GdiBrush& native) { native.fillPolyPolygon(*this, points, counts, polygonCount); },
        [&](DCVtable const& functions, HVDC__* dc) { functions.GDIPolyPolygon(dc, points, counts, polygonCount); });
}

void Win32VLayer::roundrect(int left, int top, int right, int bottom, int radiusX, int radiusY, Pen const* pen, Brush const* brush)
{
    drawShape(
        pen, brush, [&] { return GDIRECTtag{left, top, right, bottom}; },
        [&](GdiBrush& native) { native.fillRoundRect(*this, left, top, right, bottom, radiusX, radiusY); },
        [&](DCVtable const& functions, HVDC__* dc) {
            // The device takes the full width and height of the corner ellipse, so a radius of 5
            // is passed as 10.
            functions.GDIRoundRect(dc, left, top, right, bottom, moved(radiusX, radiusX), moved(radiusY, radiusY));
        });
}

void Win32VLayer::circle(int centerX, int centerY, int radius, Pen const* pen, Brush const* brush)
{
    ellipse(centerX, centerY, radius, radius, pen, brush);
}

void Win32VLayer::ellipse(int centerX, int centerY, int radiusX, int radiusY, Pen const* pen, Brush const* brush)
{
    GDIRECTtag const box = VArc::rectAround({centerX, centerY}, radiusX, radiusY);
    drawShape(
        pen, brush, [&] { return box; }, [&](GdiBrush& native) { native.fillEllipse(*this, centerX, centerY, radiusX, radiusY); },
        [&](DCVtable const& functions, HVDC__* dc) { functions.GDIEllipse(dc, box.left, box.top, box.right, box.bottom); });
}

void Win32VLayer::arc(VArc const& arc, Pen const* pen)
{
    drawLine(
        pen, [&] { return areaOf(arc); },
        [&](DCVtable const&, HVDC__*) {
            selectNullBrush();
            drawArc(&DCVtable::GDIArc, arc);
        });
}

void Win32VLayer::pie(VArc const& arc, Pen const* pen, Brush const* brush)
{
    drawShape(
        pen, brush, [&] { return areaOf(arc); }, [&](GdiBrush& native) { native.fillPie(*this, arc); },
        [&](DCVtable const&, HVDC__*) { drawArc(&DCVtable::GDIPie, arc); });
}

void Win32VLayer::chord(VArc const& arc, Pen const* pen, Brush const* brush)
{
    drawShape(
        pen, brush, [&] { return areaOf(arc); }, [&](GdiBrush& native) { native.fillChord(*this, arc); },
        [&](DCVtable const&, HVDC__*) { drawArc(&DCVtable::GDIChord, arc); });
}

void Win32VLayer::drawArc(ArcOperation operation, VArc const& arc)
{
    if (!std::isfinite(arc.sweep()))
        return;
    // Devices know only upright ellipses.
    if (arc.isStraight() || isTurned(arc)) {
        drawArcAsPoints(operation, arc);
        return;
    }
    float const sweep = arc.sweep();
    GDIRECTtag const& box = arc.rect();
    GDIPOINTtag first = arc.startPoint();
    GDIPOINTtag second = arc.endPoint();

    // To the device two equal points mean the whole ellipse.
    GDIPOINTtag ends[] = {first, second};
    m_mappingMode.LPtoDP(ends, 2);
    // Both ends fall on one pixel and the sweep is below half a turn, so the arc is too small to
    // see and would otherwise come out as a whole ellipse. With a larger sweep the whole ellipse
    // is right.
    if (ends[0] == ends[1] && sweep != 0 && std::fabs(sweep) < Math::PI)
        return;

    // Devices draw counter-clockwise from the first point to the second, but arcs with a positive sweep run clockwise.
    if (sweep > 0 || (sweep == 0 && operation != &DCVtable::GDIArc))
        std::swap(first, second);
    (functionsOf(m_currentDC).*operation)(m_currentDC, box.left, box.top, box.right, box.bottom, first.x, first.y, second.x, second.y);
}

void Win32VLayer::drawArcAsPoints(ArcOperation operation, VArc const& arc)
{
    // A straight arc is left out here, as it is drawn from its own points even if its sweep is 0.
    if (arc.sweep() == 0 && !arc.isStraight()) {
        // The whole ellipse, as on a device.
        VArc const whole(arc.centre(), arc.startAngle(), Math::TWO_PI, arc.xRadius(), arc.yRadius(), arc.rotation());
        drawArcAsPoints(operation, whole);
        return;
    }
    // A polyline leaves the arc open, whereas a polygon joins the last point of a pie or chord to
    // the first. Fewer than two points draw nothing.
    bool const isOpen = operation == &DCVtable::GDIArc;
    auto const outline = isOpen ? arcOutline(arc) : operation == &DCVtable::GDIPie ? pieOutline(arc) : chordOutline(arc);
    auto const draw = isOpen ? &DCVtable::GDIPolyline : &DCVtable::GDIPolygon;
    if (outline.pointCount() > 1)
        (functionsOf(m_currentDC).*draw)(m_currentDC, outline.points(), static_cast<unsigned int>(outline.pointCount()));
}

void Win32VLayer::invertRect(int left, int top, int right, int bottom)
{
    GDIRECTtag const rectangle{left, top, right, bottom};
    functionsOf(m_currentDC).GDIInvertRect(m_currentDC, &rectangle);
    restoreObjects();
}

}
