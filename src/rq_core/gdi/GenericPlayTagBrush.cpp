/*
 * Has the document's engine play an object as tiles over a rectangle. fillClippedRectangle() takes
 * the layer's device context, lends it to the engine and saves its state; the guards undo this in
 * reverse order. tileEmbeddedObject() then works out the size of a tile from the tile record, the
 * object and the area, and passes the first tile to the generator's callback.
 */
#include "rq_core/gdi/GenericPlayTagBrush.h"

#include "rq_core/gdi/LayerDC.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/util/ErrorCodes.h"

#include <cstring>
#include <utility>

namespace qel {

namespace {

/// Lends the engine a device context until the end of the scope.
class EngineDC {
public:
    // Keeps the context that the engine had, so loans can be nested and each gives back the one
    // before.
    EngineDC(VMRDCONTEXTtag& engine, HVDC__* dc)
        : m_engine(engine)
        , m_previous(std::exchange(engine.dc, dc))
    {
        ++engine.nesting;
    }
    EngineDC(EngineDC const&) = delete;
    EngineDC& operator=(EngineDC const&) = delete;
    ~EngineDC()
    {
        m_engine.dc = m_previous;
        --m_engine.nesting;
    }

private:
    VMRDCONTEXTtag& m_engine;
    HVDC__* m_previous;
};

/// Puts everything that is set or selected back at the end of the scope. It is 0 when the device can't save it.
class SavedDC {
public:
    explicit SavedDC(HVDC__* dc)
        : m_dc(dc)
        , m_state(functionsOf(dc).GDISaveDC(dc))
    {
    }
    SavedDC(SavedDC const&) = delete;
    SavedDC& operator=(SavedDC const&) = delete;
    ~SavedDC()
    {
        // Names the saved state itself, so states that were saved later and left behind go too.
        if (m_state)
            functionsOf(m_dc).GDIRestoreDC(m_dc, m_state);
    }

    operator int() const { return m_state; }

private:
    HVDC__* m_dc;
    int m_state;
};

GDISIZEtag toLogical(HVDC__* dc, GDISIZEtag const& size)
{
    // The second point takes out the origin, and distances stay positive whichever way the axes
    // run.
    GDIPOINTtag points[] = {{size.width, size.height}, {0, 0}};
    functionsOf(dc).GDIDPtoLP(dc, points, 2);
    return {distance(points[0].x, points[1].x), distance(points[0].y, points[1].y)};
}

int scaled(int length, int numerator, int denominator)
{
    // The product is formed in 64 bits. Callers make sure that the denominator isn't 0.
    return truncateTo<int>(1LL * length * numerator / denominator);
}

GDISIZEtag fitInto(GDIRECTtag const& area, GDISIZEtag const& tile, unsigned int flags)
{
    GDISIZEtag const size = {distance(area.left, area.right), distance(area.top, area.bottom)};
    bool const fitsBoth = flags & SOTILEINFO_FIT_HEIGHT && flags & SOTILEINFO_FIT_WIDTH;
    // A tile without a width or height takes the whole area, which also keeps 0 out of the
    // divisions below.
    if (fitsBoth || tile.width == 0 || tile.height == 0)
        return size;
    // The other side follows in proportion: a tile of 40 by 20 in an area 100 high becomes 200 by
    // 100.
    if (flags & SOTILEINFO_FIT_HEIGHT)
        return {scaled(tile.width, size.height, tile.height), size.height};
    if (flags & SOTILEINFO_FIT_WIDTH)
        return {size.width, scaled(tile.height, size.width, tile.width)};
    return tile;
}

}

// Only the addresses of the object and tile records are kept, so both must outlive the brush.
GenericPlayTagBrush::GenericPlayTagBrush(HVOUTPUT__* output, VMRDGENINFOtag* generator, SOEMBEDDEDOBJECTtag const& object,
    SOTILEINFOtag const& tile, unsigned int uniqueId, UQPolyFillModetag fillMode, bool alphaMode)
    : GenericBrush(output, fillMode, alphaMode)
    , m_generator(generator)
    , m_object(&object)
    , m_tile(&tile)
    , m_uniqueId(uniqueId)
{
}

bool GenericPlayTagBrush::hasEngine() const
{
    return m_generator && m_generator->callback && m_generator->context;
}

void GenericPlayTagBrush::fillClippedRectangle(GdiLayer& layer, int left, int top, int right, int bottom)
{
    if (!hasEngine())
        return;
    LayerDC const dc(layer);
    EngineDC const engine(*m_generator->context, dc);
    // The state goes back at the end of this statement, while the engine still has the context. If
    // it can't be saved, nothing is painted.
    if (SavedDC const state(dc); state)
        tileEmbeddedObject(dc, {left, top, right, bottom});
}

unsigned int GenericPlayTagBrush::tileEmbeddedObject(HVDC__* dc, GDIRECTtag const& rect)
{
    if (!hasEngine())
        return 0;
    VMRDREQUESTtag request = {.uniqueId = m_uniqueId,
        .area = rect,
        .context = m_generator->context,
        .generatorValue = m_generator->value,
        .unknown256 = 4,
        .unknown264 = 1};
    std::memcpy(&request, m_object, sizeof *m_object);
    // Cleared after the copy, so that the copy can't overwrite the 0.
    request.object12 = 0;

    GDISIZEtag tile = {static_cast<int>(m_tile->width), static_cast<int>(m_tile->height)};
    if (m_tile->flags & SOTILEINFO_DEVICE_UNITS)
        tile = toLogical(dc, tile);
    if (unsigned int const fromObject = m_tile->flags & (SOTILEINFO_WIDTH_FROM_OBJECT | SOTILEINFO_HEIGHT_FROM_OBJECT)) {
        // The callback answers in the request's width and height, which are device units and are
        // converted below.
        if (m_generator->callback(m_generator, VMRDREQUEST_SIZE, 0, &request) != 0)
            return ERR_FAILED;
        GDISIZEtag const object = toLogical(dc, {request.width, request.height});
        // An object without a size is no error, but it can't give a ratio.
        if (object.width == 0 || object.height == 0)
            return 0;
        // Equal to one flag means that the other isn't set. A tile height of 50 and an object of
        // 300 by 100 give a width of 150; with both flags the tile takes the object's size.
        if (fromObject == SOTILEINFO_WIDTH_FROM_OBJECT)
            tile.width = scaled(tile.height, object.width, object.height);
        else if (fromObject == SOTILEINFO_HEIGHT_FROM_OBJECT)
            tile.height = scaled(tile.width, object.height, object.width);
        else
            tile = object;
    }
    // Comes last, so fitting overrides a size that came from the object.
    tile = fitInto(rect, tile, m_tile->flags);
    if (tile.width < 1 || tile.height < 1)
        return 0;

    // A positive offset moves the first tile to the left and up: 10 with an area starting at 100
    // gives 90.
    int const left = moved(rect.left, -1LL * static_cast<int>(m_tile->offsetX));
    int const top = moved(rect.top, -1LL * static_cast<int>(m_tile->offsetY));
    request.firstTile = {left, top, moved(left, tile.width), moved(top, tile.height)};
    return m_generator->callback(m_generator, VMRDREQUEST_PLAY, 0, &request);
}

}
