/*
 * Sets up a layer on a device context and manages what is selected there: pens, brushes, clip
 * region, draw mode and mapping mode. Drawing goes to m_currentDC, which is the layer's own
 * context except while a blend draws on a copy; the mapping mode is sent to the own context and to
 * the copies. Native pens and brushes are made on first use and stay attached to the style objects
 * until one doesn't fit the layer's output or alpha mode. Selecting also records the transparency
 * that the blend uses later, and restoreObjects() must run before the blend ends.
 */
#include "rq_core/gdi/Win32VLayer.h"

#include "rq_core/gdi/GenericBrush.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VBitmap.h"
#include "rq_core/gdi/Win32VBrush.h"
#include "rq_core/gdi/Win32VFactory.h"
#include "rq_core/gdi/Win32VRegion.h"
#include "rq_core/style/Pen.h"
#include "rq_core/util/Exception.h"

namespace qel {

namespace {

/// A transparency.
constexpr unsigned char INVISIBLE = 255;

}

Win32VLayer::Win32VLayer(Win32VFactory& factory, HVDC__* dc)
    : m_factory(factory)
    , m_ownDC(dc)
    , m_currentDC(dc)
{
    // Named with its class because a constructor doesn't reach overrides in derived classes. A
    // null context is accepted and leaves the text mode in place.
    Win32VLayer::updateMappingMode();
}

Win32VLayer::Win32VLayer(Win32VBitmap& bitmap)
    : m_factory(bitmap.ownerLayer().m_factory)
    , m_boundingRect{0, 0, bitmap.width(), bitmap.height()}
    , m_bitmap(&bitmap)
{
    // Checked before the context is created, so there is nothing to free when this throws.
    if (bitmap.derivedLayer())
        throw Exception(ERR_INVALID_ARGUMENT, "Only one layer may be derived from a bitmap");
    HVDC__* const source = bitmap.ownerLayer().getDC();
    m_memoryDC = functionsOf(source).GDICreateCompatibleDC(source);
    if (!m_memoryDC)
        throw Exception(ERR_FAILED, "GDICreateCompatibleDC returned NULL");
    // Neither of these two members has a default value, so both are set before updateMappingMode()
    // reads m_ownDC.
    m_ownDC = m_memoryDC;
    m_currentDC = m_memoryDC;
    functionsOf(m_currentDC).GDISelectObject(m_memoryDC, bitmap.handle());
    Win32VLayer::updateMappingMode();
    // Comes last, so the bitmap names this layer only after every earlier step has worked.
    bitmap.setDerivedLayer(this);
}

Win32VLayer::~Win32VLayer()
{
    // Done even when the output has ended, because the bitmap outlives the layer and would keep a
    // dangling pointer.
    if (m_bitmap)
        m_bitmap->setDerivedLayer(nullptr);
    // The native objects went with the output. Going on would also make releaseAlphaDC() call
    // output(), which throws then, and an exception leaving a destructor ends the program.
    if (!m_factory.isUsable())
        return;
    releaseAlphaDC();
    if (m_memoryDC)
        functionsOf(m_memoryDC).GDIDeleteDC(m_memoryDC);
}

GdiFactory& Win32VLayer::factory()
{
    return m_factory;
}

HVOUTPUT__* Win32VLayer::output() const
{
    return m_factory.output();
}

void Win32VLayer::setAlphaMode(bool isOn)
{
    // Both select methods leave m_transparency alone in this mode, so it stays 0 and
    // startAlphaBlend() returns at once.
    m_isAlphaMode = isOn;
    // In alpha mode transparencies are painted as greys, and these are opaque.
    if (isOn)
        m_transparency = 0;
}

// Like setPixel(), this uses the current context, so during a blend it changes the copy and not
// the surface.
void Win32VLayer::floodFill(int x, int y, unsigned int color)
{
    functionsOf(m_currentDC).GDIFloodFill(m_currentDC, x, y, color);
}

void Win32VLayer::setPixel(int x, int y, unsigned int color)
{
    functionsOf(m_currentDC).GDISetPixel(m_currentDC, x, y, color);
}

// Mapping mode

void Win32VLayer::updateMappingMode()
{
    if (!m_ownDC)
        return;
    DCVtable const& own = functionsOf(m_ownDC);
    GDIMAPMODE const mode = own.GDIGetMapMode(m_ownDC);
    // A mode of 0 means that the context gave no answer. The layer then falls back to the text
    // mode and asks for neither origins nor extents.
    m_mappingMode = MappingMode(mode ? mode : GDIMAPMODE_TEXT);
    if (!mode)
        return;
    GDIPOINTtag origin{};
    own.GDIGetWindowOrgEx(m_ownDC, &origin);
    m_mappingMode.setWindowOrigin(origin.x, origin.y);
    own.GDIGetViewportOrgEx(m_ownDC, &origin);
    m_mappingMode.setViewportOrigin(origin.x, origin.y);
    readExtents();
}

void Win32VLayer::setMappingMode(MappingMode const& mode)
{
    m_mappingMode = mode;
    // Copies that don't exist yet are skipped here; prepareCopy() sends them the mode when a blend
    // needs them.
    for (HVDC__* const dc : {m_ownDC, m_drawn.dc, m_background.dc}) {
        if (dc)
            sendMappingMode(dc);
    }
    // Must follow the sending, or the context would answer with the extents of the former mode.
    if (m_ownDC)
        readExtents();
}

/// In most modes the device sets the extents itself.
void Win32VLayer::readExtents()
{
    DCVtable const& own = functionsOf(m_ownDC);
    // Starts from the known extents, so they survive when the device doesn't fill in an answer.
    GDISIZEtag window = m_mappingMode.window().extents;
    GDISIZEtag viewport = m_mappingMode.viewport().extents;
    own.GDIGetWindowExtEx(m_ownDC, &window);
    own.GDIGetViewportExtEx(m_ownDC, &viewport);
    m_mappingMode.setWindowExtents(window.width, window.height);
    m_mappingMode.setViewportExtents(viewport.width, viewport.height);
}

void Win32VLayer::sendMappingMode(HVDC__* dc) const
{
    DCVtable const& to = functionsOf(dc);
    auto const& [windowOrigin, windowExtents] = m_mappingMode.window();
    auto const& [viewportOrigin, viewportExtents] = m_mappingMode.viewport();
    // The mode comes first because GDI ignores extents set while a fixed mode is on. Window
    // extents precede viewport extents because the isotropic mode fits the viewport to the window.
    to.GDISetMapMode(dc, m_mappingMode.mode());
    to.GDISetWindowOrgEx(dc, windowOrigin.x, windowOrigin.y, nullptr);
    to.GDISetWindowExtEx(dc, windowExtents.width, windowExtents.height, nullptr);
    to.GDISetViewportOrgEx(dc, viewportOrigin.x, viewportOrigin.y, nullptr);
    to.GDISetViewportExtEx(dc, viewportExtents.width, viewportExtents.height, nullptr);
}

// Clipping

void Win32VLayer::getClipRegion(GdiRegion& region)
{
    // GDIGetClipRgn fills a region that already exists. The size of this one doesn't matter, since
    // it is overwritten.
    auto const clip = makeRectRegion(output(), {0, 0, 1, 1});
    if (functionsOf(m_currentDC).GDIGetClipRgn(m_currentDC, clip.get()))
        region.region(clip.get(), GDICOMBINEMODE_COPY);
    else
        region.reset();
}

void Win32VLayer::setClipRegion(GdiRegion& region, GDICOMBINEMODE mode)
{
    HVREGION__* const handle = dynamic_cast<Win32VRegion&>(region).handle();
    // Replaces the clip region outright; a null handle removes it. In the other modes a null
    // handle changes nothing.
    if (mode == GDICOMBINEMODE_COPY) {
        functionsOf(m_currentDC).GDISelectClipRgn(m_currentDC, handle);
        return;
    }
    if (!handle)
        return;
    auto const clip = makeRectRegion(output(), {0, 0, 1, 1});
    if (functionsOf(m_currentDC).GDIGetClipRgn(m_currentDC, clip.get())) {
        functionsOf(clip.get()).GDICombineRgn(clip.get(), handle, clip.get(), mode);
        // The device takes a copy of the region, so `clip` may be freed at the end of this block.
        functionsOf(m_currentDC).GDISelectClipRgn(m_currentDC, clip.get());
    } else {
        functionsOf(m_currentDC).GDISelectClipRgn(m_currentDC, handle);
    }
}

void Win32VLayer::clearClipRegion()
{
    functionsOf(m_currentDC).GDISelectClipRgn(m_currentDC, nullptr);
}

// Selecting

HVPEN__* Win32VLayer::selectObject(HVPEN__* pen)
{
    auto* const replaced = static_cast<HVPEN__*>(functionsOf(m_currentDC).GDISelectObject(m_currentDC, pen));
    // Only the first replaced pen is remembered. If pen 1 was in the context and pens 2 and 3 are
    // selected in turn, restoreObjects() brings back pen 1. Brushes work the same way.
    if (!m_replacedPen)
        m_replacedPen = replaced;
    return replaced;
}

HVBRUSH__* Win32VLayer::selectObject(HVBRUSH__* brush)
{
    auto* const replaced = static_cast<HVBRUSH__*>(functionsOf(m_currentDC).GDISelectObject(m_currentDC, brush));
    if (!m_replacedBrush)
        m_replacedBrush = replaced;
    return replaced;
}

void Win32VLayer::selectNullPen()
{
    // Stock objects belong to the system, so the layer keeps the handle without ever deleting it.
    if (!m_nullPen)
        m_nullPen = static_cast<HVPEN__*>(functionsOf(output()).GDIGetStockObject(output(), GDISTOCKOBJECT_NULL_PEN));
    selectObject(m_nullPen);
}

void Win32VLayer::selectNullBrush()
{
    if (!m_nullBrush)
        m_nullBrush = static_cast<HVBRUSH__*>(functionsOf(output()).GDIGetStockObject(output(), GDISTOCKOBJECT_NULL_BRUSH));
    selectObject(m_nullBrush);
}

void Win32VLayer::restoreObjects()
{
    // Emptying the member makes a second call harmless and lets the next selection be remembered
    // afresh. The pen goes back into the current context, so a blend must not have switched
    // contexts since it was replaced.
    if (HVPEN__* const pen = std::exchange(m_replacedPen, nullptr))
        functionsOf(m_currentDC).GDISelectObject(m_currentDC, pen);
    if (HVBRUSH__* const brush = std::exchange(m_replacedBrush, nullptr))
        functionsOf(m_currentDC).GDISelectObject(m_currentDC, brush);
}

/// Whether the pen draws anything. In alpha mode an invisible one does: white lines.
bool Win32VLayer::leavesLines(Pen const* pen) const
{
    return pen && pen->style() != UQPENSTYLE_NONE && (m_isAlphaMode || pen->brush().foregroundAlpha() != INVISIBLE);
}

bool Win32VLayer::selectPen(Pen const* pen)
{
    // Selects nothing, so the former pen stays in the context; the same goes for a pen without a
    // handle below. Only an invisible pen is replaced by the null pen.
    if (!pen || pen->style() == UQPENSTYLE_NONE)
        return false;
    auto const* native = dynamic_cast<Win32VPen*>(pen->sysData());
    // The attached object is used again only if it has a handle and suits both this alpha mode and
    // this output. A pen shared by layers in different modes is therefore remade at each change.
    if (!native || !native->handle() || native->alphaMode() != m_isAlphaMode || !native->isFor(output())) {
        auto made = std::make_unique<Win32VPen>(output(), *pen, m_isAlphaMode);
        pen->setSysData(*made);
        // Given up only after the pen has taken the object, so nothing leaks if attaching throws.
        native = made.release();
    }
    if (!native->handle())
        return false;
    if (!m_isAlphaMode) {
        m_transparency = pen->brush().foregroundAlpha();
        if (m_transparency == INVISIBLE) {
            selectNullPen();
            setVectorDrawMode(pen->vectorDrawMode());
            return false;
        }
    }
    selectObject(static_cast<HVPEN__*>(native->handle()));
    // Keeps the gaps of dashed lines from being filled with the background colour.
    functionsOf(m_currentDC).GDISetBkMode(m_currentDC, BACKGROUNDMODE_TRANSPARENT);
    setVectorDrawMode(pen->vectorDrawMode());
    return true;
}

GdiBrush* Win32VLayer::selectBrush(Brush const* brush)
{
    if (!brush || brush->style() == UQBRUSHSTYLE_NONE) {
        selectNullBrush();
        return nullptr;
    }
    GdiBrush* native = nativeBrushOf(*brush);
    if (!m_isAlphaMode) {
        m_transparency = brush->foregroundAlpha();
        // The native brush stays attached for later use, but the caller is told that there is
        // nothing to fill.
        if (m_transparency == INVISIBLE)
            native = nullptr;
    }
    setVectorDrawMode(brush->vectorDrawMode());
    if (!native)
        selectNullBrush();
    return native;
}

/// The native brush that is kept on `brush`. It is made when there is none that fits this layer.
GdiBrush* Win32VLayer::nativeBrushOf(Brush const& brush) const
{
    auto const fits = [this](auto const* object) { return object && object->alphaMode() == m_isAlphaMode && object->isFor(output()); };
    if (auto* const native = dynamic_cast<Win32VBrush*>(brush.sysData()); fits(native))
        return native;
    if (auto* const painted = dynamic_cast<GenericBrush*>(brush.sysData()); fits(painted))
        return painted;

    // When nothing could be made, the brush keeps what it had and the null is passed on, which
    // makes selectBrush() select the null brush.
    auto const attach = [&brush](auto* made) -> GdiBrush* {
        if (made)
            brush.setSysData(*made);
        return made;
    };
    switch (brush.style()) {
    case UQBRUSHSTYLE_SOLID:
    case UQBRUSHSTYLE_HATCHED:
    case UQBRUSHSTYLE_PATTERN:
        return attach(Win32VBrush::createWin32VBrush(output(), brush, m_isAlphaMode));
    case UQBRUSHSTYLE_GRADIENT:
    case UQBRUSHSTYLE_TILE:
        // In alpha mode they have only their transparency to show.
        return m_isAlphaMode ? attach(Win32VBrush::createWin32VBrush(output(), brush, true))
                             : attach(GenericBrush::createGenericBrush(output(), brush, false));
    default:
        // An unlisted style below TILE is an error, while one above it just fills nothing.
        if (brush.style() < UQBRUSHSTYLE_TILE)
            throw Exception(ERR_INVALID_ARGUMENT, "Unhandled brush type");
        return nullptr;
    }
}

void Win32VLayer::setVectorDrawMode(UQVectorDrawModetag mode)
{
    // Modes outside the range from BLACK to WHITE are ignored. The present mode is asked of the
    // device each time and not remembered here.
    DCVtable const& functions = functionsOf(m_currentDC);
    // Another layer may have changed the mode on the same device context.
    if (mode >= UQVECTORDRAWMODE_BLACK && mode <= UQVECTORDRAWMODE_WHITE && mode != functions.GDIGetROP2(m_currentDC))
        functions.GDISetROP2(m_currentDC, mode);
}

}
