/*
 * Turns fill calls into the painting of a clipped box. Rectangles and ellipses become regions
 * directly, while pies and chords become polygons first. A polygon is either drawn with a native
 * brush, if the subclass settles for one colour, or becomes a region too. The layer's clip region
 * is shared state, so it is saved before each clipped painting and put back afterwards.
 */
#include "rq_core/gdi/GenericBrush.h"

#include "rq_core/gdi/GdiFactory.h"
#include "rq_core/gdi/GdiOwner.h"
#include "rq_core/gdi/GdiRegion.h"
#include "rq_core/gdi/GenericGradientBrush.h"
#include "rq_core/gdi/GenericPlayTagBrush.h"
#include "rq_core/gdi/LayerDC.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/arc_outline.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/style/Brush.h"

#include <numeric>

namespace qel {

namespace {

/// Puts the clip region of a layer back at the end of the scope.
class SavedClip {
public:
    explicit SavedClip(GdiLayer& layer)
        : m_layer(layer)
        , m_region(layer.factory().createRegion(layer))
    {
        // When nothing is clipped the saved region stays unset, and copying it back in the
        // destructor then ends clipping again.
        layer.getClipRegion(*m_region);
    }
    SavedClip(SavedClip const&) = delete;
    SavedClip& operator=(SavedClip const&) = delete;
    ~SavedClip() { m_layer.setClipRegion(*m_region, GDICOMBINEMODE_COPY); }

private:
    GdiLayer& m_layer;
    GdiOwner<GdiRegion> m_region;
};

/// Paints and ends the region, if there is one.
void fillRegion(GenericBrush& brush, GdiLayer& layer, GdiRegion* shape, GDIRECTtag const& bounds)
{
    // Ownership is taken before anything is painted, so the region is destroyed even if painting
    // throws. A null shape paints nothing.
    GdiOwner<GdiRegion> const region(shape);
    if (region)
        brush.fillClipRegion(layer, *region, bounds);
}

void fillOutline(GenericBrush& brush, GdiLayer& layer, Poly<GDIPOINTtag, int> const& outline)
{
    brush.fillPolygon(layer, outline.points(), static_cast<unsigned int>(outline.pointCount()));
}

/// Draws with a native brush in one colour.
template<typename Draw>
void drawFlat(GdiLayer& layer, HVOUTPUT__* output, unsigned int color, Draw draw)
{
    // The order of these locals matters: they end in reverse, so the brush is deselected before it
    // is deleted, and both happen while the device context is still held.
    LayerDC const dc(layer);
    // Only the low 24 bits are passed on as the colour: 0x800000FF becomes 0x0000FF, which is red.
    NativeOwner<HVBRUSH__> const brush(functionsOf(output).GDICreateSolidBrush(output, color & 0xFFFFFF), {output});
    if (!brush)
        return;
    NativeSelection const selection(dc, brush.get());
    draw(dc);
}

}

GenericBrush* GenericBrush::createGenericBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode)
{
    if (brush.style() == UQBRUSHSTYLE_TILE) {
        return new GenericPlayTagBrush(output, brush.playtagGen(), brush.playtagObject(), brush.playtagTile(), brush.playtagUniqueId(),
            brush.polyFillMode(), alphaMode);
    }
    if (brush.style() != UQBRUSHSTYLE_GRADIENT)
        return nullptr;
    // The mask leaves only the bits that tell the kind of gradient, so other bits set in the field
    // don't disturb the choice.
    switch (brush.gradient().kind & SOGRADIENT_KIND) {
    case SOGRADIENT_LINEAR:
        return new GenericLinearGradientBrush(output, brush, alphaMode);
    case SOGRADIENT_RADIAL:
        return new GenericRadialGradientBrush(output, brush, alphaMode);
    case SOGRADIENT_RECTANGULAR:
        return new GenericBoxRadialGradientBrush(output, brush, alphaMode);
    default:
        return nullptr;
    }
}

GenericBrush::GenericBrush(HVOUTPUT__* output, UQPolyFillModetag fillMode, bool alphaMode)
    : m_output(output)
    , m_fillMode(fillMode)
    , m_alphaMode(alphaMode)
    , m_run(runtimeRun())
{
}

// The count starts at 0, so a brush that was never locked is deleted by the first call as well.
// After two locks the first call returns 1, and the second deletes the brush and returns 0. Don't
// touch the brush after a 0.
unsigned int GenericBrush::unlock()
{
    if (m_locks > 1)
        return static_cast<unsigned int>(--m_locks);
    delete this;
    return 0;
}

bool GenericBrush::isFor(HVOUTPUT__* output) const
{
    // The same pointer isn't enough: the output solution must also still be there, judged by the
    // run noted in the constructor.
    return output == m_output && isOutputThere(output, m_run);
}

void GenericBrush::fillRectangle(GdiLayer& layer, int left, int top, int right, int bottom)
{
    GDIRECTtag const area = ordered({left, top, right, bottom});
    GDIRECTtag bounds{};
    GdiRegion* const region = layer.factory().createRectRegion(layer, area.left, area.top, area.right, area.bottom, &bounds);
    fillRegion(*this, layer, region, bounds);
}

void GenericBrush::fillRoundRect(GdiLayer& layer, int left, int top, int right, int bottom, int radiusX, int radiusY)
{
    GDIRECTtag bounds{};
    GdiRegion* const region = layer.factory().createRoundRectRegion(layer, left, top, right, bottom, radiusX, radiusY, &bounds);
    fillRegion(*this, layer, region, bounds);
}

void GenericBrush::fillEllipse(GdiLayer& layer, int centerX, int centerY, int radiusX, int radiusY)
{
    // The factory wants the edges of a box, so the centre and the radii are converted first.
    GDIRECTtag const area = VArc::rectAround({centerX, centerY}, radiusX, radiusY);
    GDIRECTtag bounds{};
    GdiRegion* const region = layer.factory().createEllipseRegion(layer, area.left, area.top, area.right, area.bottom, &bounds);
    fillRegion(*this, layer, region, bounds);
}

void GenericBrush::fillPie(GdiLayer& layer, VArc const& arc)
{
    // This ends in the virtual fillPolygon(), so pies can get the flat fill too, and a subclass
    // that overrides that method also changes pies and chords.
    fillOutline(*this, layer, pieOutline(arc));
}

void GenericBrush::fillChord(GdiLayer& layer, VArc const& arc)
{
    fillOutline(*this, layer, chordOutline(arc));
}

void GenericBrush::fillPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count)
{
    if (!points || count == 0)
        return;
    // The box is needed before any region exists, to decide on the flat fill. That is why the
    // factory gets null for its bounds below.
    GDIRECTtag const bounds = Geometry::boundsOf(points, count);
    // Set only when useFlatFill() returns true, so don't read it otherwise.
    unsigned int color;
    if (useFlatFill(layer, bounds, &color)) {
        // The native call also draws an outline with the pen that is selected in the device
        // context, hence the need for a null pen there.
        drawFlat(layer, m_output, color, [&](HVDC__* dc) { functionsOf(dc).GDIPolygon(dc, points, count); });
        return;
    }
    fillRegion(*this, layer, layer.factory().createPolygonRegion(layer, points, count, nullptr, m_fillMode), bounds);
}

void GenericBrush::fillPolyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount)
{
    // The points of all polygons lie in one row, so counts of 3 and 4 mean 7 points. Null counts
    // give 0, and nothing is drawn.
    unsigned int const count = counts ? std::accumulate(counts, counts + polygonCount, 0u) : 0;
    if (!points || count == 0)
        return;
    GDIRECTtag const bounds = Geometry::boundsOf(points, count);
    unsigned int color;
    if (useFlatFill(layer, bounds, &color)) {
        drawFlat(layer, m_output, color, [&](HVDC__* dc) { functionsOf(dc).GDIPolyPolygon(dc, points, counts, polygonCount); });
        return;
    }
    fillRegion(*this, layer, layer.factory().createPolyPolygonRegion(layer, points, counts, polygonCount, nullptr, m_fillMode), bounds);
}

void GenericBrush::fillClipRegion(GdiLayer& layer, GdiRegion& region, GDIRECTtag const& bounds)
{
    // Must come before the clip region changes. Its destructor restores the old one, even if the
    // subclass throws while painting.
    SavedClip const clip(layer);
    // Intersecting keeps the clipping that the caller has set, where a copy would let the brush
    // paint outside it.
    layer.setClipRegion(region, GDICOMBINEMODE_INTERSECT);
    fillClippedRectangle(layer, bounds.left, bounds.top, bounds.right, bounds.bottom);
}

bool GenericBrush::useFlatFill(GdiLayer&, GDIRECTtag const&, unsigned int*)
{
    return false;
}

}
