/*
 * Makes the layers, bitmaps and regions of one output solution, and the pens, brushes and fonts
 * that wrap its stock objects. Stock requests are checked by id and go through stockValue(), which
 * keeps what it makes until the factory ends. Rounded rectangles and ellipses become outlines of
 * points and take the same path as polygons, through createPolygonRegion(). The other objects
 * belong to the caller. Layers keep a reference to the factory, so it must outlive them.
 */
#include "rq_core/gdi/Win32VFactory.h"

#include "rq_core/gdi/GdiOwner.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VBitmap.h"
#include "rq_core/gdi/Win32VBrush.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/gdi/Win32VRegion.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/style/Font.h"
#include "rq_core/style/Pen.h"
#include "rq_core/util/Geometry.h"
#include "rq_core/vector/Poly.h"

#include <numeric>

namespace qel {

namespace {

// One segment for each degree of a full turn.
constexpr int SEGMENTS_PER_TURN = 360;

// Throws std::bad_cast for a layer of another kind. regionOf() calls it outside its try block, so
// that error reaches the caller and doesn't end as a null region.
Win32VLayer& nativeLayer(GdiLayer& layer)
{
    return dynamic_cast<Win32VLayer&>(layer);
}

/// Null when the device is out of regions.
template<typename AddShape>
GdiRegion* regionOf(GdiLayer& layer, AddShape addShape)
{
    GdiOwner<Win32VRegion> region(new Win32VRegion(nativeLayer(layer)));
    try {
        addShape(*region);
        return region.release();
    } catch (Exception const&) {
        return nullptr;
    }
}

// Any value other than ALTERNATE counts as WINDING, so an unknown mode never reaches the device.
GDIPOLYFILLMODE nativeFillMode(unsigned int fillMode)
{
    return fillMode == GDIPOLYFILLMODE_ALTERNATE ? GDIPOLYFILLMODE_ALTERNATE : GDIPOLYFILLMODE_WINDING;
}

}

Win32VFactory::~Win32VFactory()
{
    // The style values go first because they refer to the stock objects through their sysData. The
    // use taken in stockValue() keeps those objects until the second loop gives it up.
    for (StyleProperty* const value : m_stock)
        delete value;
    for (Win32VStyleObject* const object : m_stockObjects)
        object->unlock();
}

HVOUTPUT__* Win32VFactory::output() const
{
    requireOutput(m_output, m_run);
    return m_output;
}

// Asks the same as output() but doesn't throw, so destructors can call it.
bool Win32VFactory::isUsable() const
{
    return isOutputThere(m_output, m_run);
}

StyleProperty* Win32VFactory::getStockObject(GDISTOCKOBJECT id) const
{
    for (StyleProperty* const value : m_stock) {
        // The id is read from the attached native object. A value is found only while its sysData
        // is a Win32VStyleObject with that id.
        auto const* const object = dynamic_cast<Win32VStyleObject*>(value->sysData());
        if (object && object->stockId() == id)
            return value;
    }
    return nullptr;
}

template<typename Value, typename Native, typename... Arguments>
Value const* Win32VFactory::stockValue(GDISTOCKOBJECT id, Arguments... arguments)
{
    if (StyleProperty const* const known = getStockObject(id))
        return dynamic_cast<Value const*>(known);
    auto object = std::make_unique<Native>(output(), id, arguments...);
    // Nothing has been stored yet, so a failure leaves no trace and the next request tries again.
    if (!object->handle())
        return nullptr;
    // Taken before the move, which leaves `object` empty.
    Native& kept = *object;
    addOwned(m_stockObjects, std::move(object));
    // This is the factory's own use. It keeps the object when someone attaches another one to the
    // style value.
    kept.lock();
    auto value = std::make_unique<Value>();
    value->setSysData(kept);
    addOwned(m_stock, std::move(value));
    return static_cast<Value const*>(m_stock.last());
}

Brush const* Win32VFactory::getStockBrush(GDISTOCKOBJECT id, UQPolyFillModetag fillMode, bool alphaMode)
{
    bool const isBrush = id >= GDISTOCKOBJECT_WHITE_BRUSH && id <= GDISTOCKOBJECT_NULL_BRUSH;
    return isBrush ? stockValue<Brush, Win32VBrush>(id, fillMode, alphaMode) : nullptr;
}

Pen const* Win32VFactory::getStockPen(GDISTOCKOBJECT id, bool alphaMode)
{
    bool const isPen = id >= GDISTOCKOBJECT_WHITE_PEN && id <= GDISTOCKOBJECT_NULL_PEN;
    return isPen ? stockValue<Pen, Win32VPen>(id, alphaMode) : nullptr;
}

Font const* Win32VFactory::getStockFont(GDISTOCKOBJECT id, bool alphaMode)
{
    // These three are the only fonts handed out; other ids give null.
    bool const isFont = id == GDISTOCKOBJECT_FIXED_FONT || id == GDISTOCKOBJECT_SYSTEM_FONT || id == GDISTOCKOBJECT_DEFAULT_GUI_FONT;
    return isFont ? stockValue<Font, Win32VFont>(id, alphaMode) : nullptr;
}

GdiLayer* Win32VFactory::createLayer(HVDC__* dc)
{
    return new Win32VLayer(*this, dc);
}

GdiLayer* Win32VFactory::createLayer(GdiImage& bitmap)
{
    // The new layer takes its factory from the layer that owns the bitmap, not from this object.
    // An image that isn't a Win32VBitmap throws std::bad_cast.
    return new Win32VLayer(dynamic_cast<Win32VBitmap&>(bitmap));
}

GdiBitmap* Win32VFactory::createBitmap(GdiLayer& layer, int width, int height)
{
    return new Win32VBitmap(nativeLayer(layer), width, height);
}

GdiRegion* Win32VFactory::createRegion(GdiLayer& layer)
{
    return new Win32VRegion(nativeLayer(layer));
}

GdiRegion* Win32VFactory::createRectRegion(GdiLayer& layer, int left, int top, int right, int bottom, GDIRECTtag* bounds)
{
    // Written before the region is made, so the bounds are set even when the result is null. The
    // sides are stored as given, without being put in order.
    if (bounds)
        *bounds = {left, top, right, bottom};
    return regionOf(layer, [&](GdiRegion& region) { region.rect(layer, left, top, right, bottom, GDICOMBINEMODE_INTERSECT, false); });
}

GdiRegion* Win32VFactory::createRoundRectRegion(
    GdiLayer& layer, int x1, int y1, int x2, int y2, int radiusX, int radiusY, GDIRECTtag* bounds)
{
    // Swapped corners are accepted: from here on left <= right and top <= bottom.
    auto const [left, top, right, bottom] = ordered({x1, y1, x2, y2});
    // Devices limit the radii of what they draw in the same way, and take them without their signs.
    radiusX = std::min(distance(0, radiusX), distance(left, right) / 2);
    // A box 100 high limits a radius of 80, or of -80, to 50, so that the corners meet but don't
    // overlap.
    radiusY = std::min(distance(0, radiusY), distance(top, bottom) / 2);
    // A corner that is flat in one direction is no curve, so both radii become 0 and the corners
    // are sharp.
    if (radiusX == 0 || radiusY == 0)
        radiusX = radiusY = 0;
    // Between the centres of the corners.
    GDIRECTtag const inner{moved(left, radiusX), moved(top, radiusY), moved(right, -1ll * radiusX), moved(bottom, -1ll * radiusY)};
    Poly<GDIPOINTtag, int> outline;
    auto const addCorner = [&](int x, int y, float from, float to) {
        GDIRECTtag const box = VArc::rectAround({x, y}, radiusX, radiusY);
        outline.addArc(VArc(box.left, box.top, box.right, box.bottom, from, to, 0), SEGMENTS_PER_TURN);
    };
    // The outline starts on the left side and, with y pointing down, runs clockwise: each quarter
    // turn is followed by the point where the next corner begins.
    addCorner(inner.left, inner.top, Math::PI, 3 * Math::HALF_PI);
    outline.addPoint(inner.right, top, true);
    addCorner(inner.right, inner.top, 3 * Math::HALF_PI, Math::TWO_PI);
    outline.addPoint(right, inner.bottom, true);
    addCorner(inner.right, inner.bottom, 0, Math::HALF_PI);
    outline.addPoint(inner.left, bottom, true);
    addCorner(inner.left, inner.bottom, Math::HALF_PI, Math::PI);
    outline.addPoint(left, inner.top, true);
    outline.closeSubpath();
    return createPolygonRegion(layer, outline.points(), static_cast<unsigned int>(outline.pointCount()), bounds, GDIPOLYFILLMODE_ALTERNATE);
}

GdiRegion* Win32VFactory::createEllipseRegion(GdiLayer& layer, int left, int top, int right, int bottom, GDIRECTtag* bounds)
{
    // Sums and differences are taken in 64 bits, so extreme coordinates don't overflow. Halves
    // lose their fraction: sides 10 and 21 give the centre 31 / 2 = 15 and the radius 11 / 2 = 5.
    auto const half = [](long long length) { return truncateTo<int>(length / 2); };
    Poly<GDIPOINTtag, int> outline;
    outline.addEllipse(half(1ll * left + right), half(1ll * top + bottom), half(std::llabs(1ll * right - left)),
        half(std::llabs(1ll * bottom - top)), false, false, SEGMENTS_PER_TURN);
    return createPolygonRegion(layer, outline.points(), static_cast<unsigned int>(outline.pointCount()), bounds, GDIPOLYFILLMODE_ALTERNATE);
}

GdiRegion* Win32VFactory::createPolygonRegion(
    GdiLayer& layer, GDIPOINTtag const* points, unsigned int count, GDIRECTtag* bounds, unsigned int fillMode)
{
    if (!points || count == 0)
        return nullptr;
    if (bounds) {
        *bounds = Geometry::boundsOf(points, count);
        // The right and bottom bounds lie one beyond the outermost points: x from 0 to 10 gives
        // left 0 and right 11.
        bounds->right = moved(bounds->right, 1);
        bounds->bottom = moved(bounds->bottom, 1);
    }
    return regionOf(
        layer, [&](GdiRegion& region) { region.polygon(layer, points, count, nativeFillMode(fillMode), GDICOMBINEMODE_INTERSECT, false); });
}

GdiRegion* Win32VFactory::createPolyPolygonRegion(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts,
    unsigned int polygonCount, GDIRECTtag* bounds, unsigned int fillMode)
{
    if (!points || !counts || polygonCount == 0)
        return nullptr;
    // The points of all polygons follow one another in one array, so counts of 4 and 3 mean that 7
    // points are measured.
    if (bounds)
        *bounds = Geometry::boundsOf(points, std::accumulate(counts, counts + polygonCount, 0u));
    return regionOf(layer, [&](GdiRegion& region) {
        region.polyPolygon(layer, points, counts, polygonCount, nativeFillMode(fillMode), GDICOMBINEMODE_INTERSECT, false);
    });
}

}

qel::GdiFactory* CUCreateWin32VFactory(HVOUTPUT__* output)
{
    return new qel::Win32VFactory(output);
}
