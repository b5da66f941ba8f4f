/*
 * Turns a Brush into a native brush and fills shapes with it. createWin32VBrush() picks the kind:
 * solid colours and patterns get their native handle at once, hatches when they are first
 * selected. A fill selects the brush on the layer's device context, along with its colours and
 * fill mode, and then calls the native drawing function. The device context keeps only the latest
 * of these settings, so each fill selects anew.
 */
#include "rq_core/gdi/Win32VBrush.h"

#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/style/Brush.h"
#include "rq_core/vector/VArc.h"

#include <type_traits>

namespace qel {

namespace {

Win32VBrush* createSolid(HVOUTPUT__* output, unsigned int color, UQPolyFillModetag fillMode, bool alphaMode)
{
    NativeOwner<HVBRUSH__> handle(functionsOf(output).GDICreateSolidBrush(output, color & 0xFFFFFF), {output});
    if (!handle)
        return nullptr;
    auto* const brush = new Win32VBrush(output, handle.get(), fillMode, alphaMode);
    // Released only now: had `new` thrown, the owner would still have deleted the handle.
    handle.release();
    return brush;
}

/// Documents bring patterns: whether their rows hold what they claim.
bool isSound(SOPATTERNtag const& pattern)
{
    // The product is computed in 64 bits, with planes and depth cut to the 16 bits that the native
    // record takes. A row of 10 pixels with one plane and one bit each needs (10 + 7) / 8 = 2
    // bytes, so a bytesPerRow of 1 is refused. A width, depth or plane count of 0 gives 0 bits and
    // is refused, too.
    unsigned long long const bitsPerRow = 1ull * pattern.width * (pattern.planes & 0xFFFF) * (pattern.bitsPerPixel & 0xFFFF);
    return bitsPerRow > 0 && pattern.height > 0 && (bitsPerRow + 7) / 8 <= pattern.bytesPerRow;
}

Win32VBrush* createPattern(HVOUTPUT__* output, Brush const& brush)
{
    SOPATTERNtag const& pattern = brush.pattern();
    if (!isSound(pattern))
        return nullptr;
    OutputVtable const& functions = functionsOf(output);
    // The pixels follow the pattern's header in memory, so &pattern + 1 is where they start.
    GDIBITMAPtag const record{static_cast<int>(pattern.type), static_cast<int>(pattern.width), static_cast<int>(pattern.height),
        static_cast<int>(pattern.bytesPerRow), static_cast<unsigned short>(pattern.planes),
        static_cast<unsigned short>(pattern.bitsPerPixel), const_cast<SOPATTERNtag*>(&pattern + 1)};
    // The bitmap is needed only to make the brush and is deleted on return. If it is null, no
    // brush is tried and the result is null.
    NativeOwner<HVBITMAP__> const bitmap(functions.GDICreateBitmapIndirect(output, &record), {output});
    NativeOwner<HVBRUSH__> handle(bitmap ? functions.GDICreatePatternBrush(output, bitmap.get()) : nullptr, {output});
    if (!handle)
        return nullptr;
    unsigned int const foreground = brush.foregroundColor();
    functions.GDIEscape(output, OUTPUTESCAPE_PATTERN_BRUSH, 0, &foreground, handle.get());
    // A value of 255 means a fully transparent background. The constructor without a background
    // colour is taken then, and selectBrush() leaves the gaps open.
    auto* const made = brush.backgroundAlpha().value() == 255
        ? new Win32VBrush(output, handle.get(), foreground, brush.polyFillMode(), false)
        : new Win32VBrush(output, handle.get(), foreground, brush.backgroundColor(), brush.polyFillMode(), false);
    handle.release();
    return made;
}

/// Calls the operation with the brush selected.
template<typename... Parameters>
void fill(Win32VBrush& brush, GdiLayer& layer, void (*DCVtable::*operation)(HVDC__*, Parameters...),
    std::type_identity_t<Parameters>... arguments)
{
    // Has to come before the drawing, which uses whatever brush the device context holds. The call
    // is virtual, so a hatch can make its handle here. The parameter types are deduced from the
    // operation alone, and std::type_identity_t lets the arguments convert to them.
    brush.selectBrush(layer);
    HVDC__* const dc = layer.getDC();
    (functionsOf(dc).*operation)(dc, arguments...);
}

}

Win32VBrush* Win32VBrush::createWin32VBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode)
{
    // Alpha mode draws the alpha value as a grey: 128, or 0x80, becomes 0x808080.
    unsigned int const grey = brush.foregroundAlpha() * 0x010101u;
    bool const hasGaps = brush.backgroundAlpha().value() == 255;
    // Comes before the test for alpha mode, because the gaps have to stay open there as well. A
    // hatch with a background falls through and becomes a plain grey area in alpha mode.
    if (brush.style() == UQBRUSHSTYLE_HATCHED && hasGaps)
        return new Win32VHatchBrush(
            output, static_cast<unsigned int>(brush.hatch()), alphaMode ? grey : brush.foregroundColor(), brush.polyFillMode(), alphaMode);
    if (alphaMode)
        return createSolid(output, grey, brush.polyFillMode(), true);
    switch (brush.style()) {
    case UQBRUSHSTYLE_SOLID:
        return createSolid(output, brush.solidColor(), brush.polyFillMode(), false);
    case UQBRUSHSTYLE_HATCHED:
        return new Win32VHatchBrush(output, static_cast<unsigned int>(brush.hatch()), brush.foregroundColor(), brush.backgroundColor(),
            brush.polyFillMode(), false);
    case UQBRUSHSTYLE_PATTERN:
        return createPattern(output, brush);
    default:
        return nullptr;
    }
}

// Sets neither colour, so selecting this brush leaves the text and background colours of the
// device context alone.
Win32VBrush::Win32VBrush(HVOUTPUT__* output, HVBRUSH__* handle, UQPolyFillModetag fillMode, bool alphaMode)
    : Win32VStyleObject(output, handle)
    , m_fillMode(fillMode)
    , m_alphaMode(alphaMode)
{
}

Win32VBrush::Win32VBrush(
    HVOUTPUT__* output, HVBRUSH__* handle, unsigned int foreground, unsigned int background, UQPolyFillModetag fillMode, bool alphaMode)
    : Win32VStyleObject(output, handle)
    , m_foreground(foreground)
    , m_background(background)
    , m_fillMode(fillMode)
    , m_alphaMode(alphaMode)
{
}

Win32VBrush::Win32VBrush(HVOUTPUT__* output, HVBRUSH__* handle, unsigned int foreground, UQPolyFillModetag fillMode, bool alphaMode)
    : Win32VStyleObject(output, handle)
    , m_foreground(foreground)
    , m_fillMode(fillMode)
    , m_alphaMode(alphaMode)
{
}

Win32VBrush::Win32VBrush(HVOUTPUT__* output, GDISTOCKOBJECT id, UQPolyFillModetag fillMode, bool alphaMode)
    : Win32VStyleObject(output, id)
    , m_fillMode(fillMode)
    , m_alphaMode(alphaMode)
{
}

void Win32VBrush::fillRectangle(GdiLayer& layer, int left, int top, int right, int bottom)
{
    fill(*this, layer, &DCVtable::GDIRectangle, left, top, right, bottom);
}

void Win32VBrush::fillRoundRect(GdiLayer& layer, int left, int top, int right, int bottom, int radiusX, int radiusY)
{
    GDIRECTtag const box = layer.mappingMode().onePixelLarger({left, top, right, bottom});
    // GDIRoundRect takes the full width and height of the corner ellipse, so the radii are
    // doubled: 3 becomes 6.
    fill(*this, layer, &DCVtable::GDIRoundRect, box.left, box.top, box.right, box.bottom, moved(radiusX, radiusX), moved(radiusY, radiusY));
}

// The layer's drawArc() makes the native call here instead of fill(), so the brush is selected
// separately first. fillChord() works the same way.
void Win32VBrush::fillPie(GdiLayer& layer, VArc const& arc)
{
    selectBrush(layer);
    dynamic_cast<Win32VLayer&>(layer).drawArc(&DCVtable::GDIPie, arc);
}

void Win32VBrush::fillChord(GdiLayer& layer, VArc const& arc)
{
    selectBrush(layer);
    dynamic_cast<Win32VLayer&>(layer).drawArc(&DCVtable::GDIChord, arc);
}

void Win32VBrush::fillEllipse(GdiLayer& layer, int centerX, int centerY, int radiusX, int radiusY)
{
    // GDIEllipse wants the box around the ellipse, not its centre and radii.
    GDIRECTtag const box = VArc::rectAround({centerX, centerY}, radiusX, radiusY);
    fill(*this, layer, &DCVtable::GDIEllipse, box.left, box.top, box.right, box.bottom);
}

void Win32VBrush::fillPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count)
{
    fill(*this, layer, &DCVtable::GDIPolygon, points, count);
}

// The points of all polygons lie one after another: counts of {4, 3} take the first four points
// and then the next three. The fill mode set by selectBrush() decides how overlapping parts are
// filled.
void Win32VBrush::fillPolyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount)
{
    fill(*this, layer, &DCVtable::GDIPolyPolygon, points, counts, polygonCount);
}

void Win32VBrush::selectBrush(GdiLayer& layer)
{
    auto& target = dynamic_cast<Win32VLayer&>(layer);
    HVDC__* const dc = target.getDC();
    DCVtable const& functions = functionsOf(dc);
    GDICOLORtag color;
    if (m_foreground) {
        Win32VLayer::SOCOLORToGDICOLOR(*m_foreground, color);
        functions.GDISetTextColor(dc, color.word);
    }
    if (m_background) {
        Win32VLayer::SOCOLORToGDICOLOR(*m_background, color);
        functions.GDISetBkColor(dc, color.word);
    }
    // Set either way, or the opaque mode of an earlier brush would fill the gaps of this one.
    functions.GDISetBkMode(dc, m_background ? BACKGROUNDMODE_OPAQUE : BACKGROUNDMODE_TRANSPARENT);
    // The cast relies on both enumerations numbering their modes alike.
    functions.GDISetPolyFillMode(dc, static_cast<GDIPOLYFILLMODE>(m_fillMode));
    if (handle())
        target.selectObject(static_cast<HVBRUSH__*>(handle()));
    else
        target.selectNullBrush(); // or the brush of an earlier shape would fill this one
}

Win32VHatchBrush::Win32VHatchBrush(
    HVOUTPUT__* output, unsigned int kind, unsigned int foreground, UQPolyFillModetag fillMode, bool alphaMode)
    : Win32VBrush(output, nullptr, foreground, fillMode, alphaMode)
    , m_kind(kind)
{
}

Win32VHatchBrush::Win32VHatchBrush(
    HVOUTPUT__* output, unsigned int kind, unsigned int foreground, unsigned int background, UQPolyFillModetag fillMode, bool alphaMode)
    : Win32VBrush(output, nullptr, foreground, background, fillMode, alphaMode)
    , m_kind(kind)
{
}

void Win32VHatchBrush::selectBrush(GdiLayer& layer)
{
    // Runs until a handle has been made. If the device makes none, the base class selects the null
    // brush and the next selection tries again.
    if (!handle()) {
        // The kinds from UQBRUSHHATCH_HORIZONTAL2 on are a second series, mapped onto the first
        // with the same offset: UQBRUSHHATCH_HORIZONTAL2 + 2 becomes UQBRUSHHATCH_HORIZONTAL + 2.
        unsigned int const kind = m_kind >= UQBRUSHHATCH_HORIZONTAL2 ? m_kind - UQBRUSHHATCH_HORIZONTAL2 + UQBRUSHHATCH_HORIZONTAL : m_kind;
        // Both constructors set a foreground, so there is a value to read.
        unsigned int const color = *foreground();
        // The colour is split from its lowest byte up: 0x102030 gives 0x30, 0x20, 0x10. Kinds 1 to
        // 5 become the native 0 to 4, and others, 0 included, become 5.
        GDILOGBRUSHtag const record{UQBRUSHSTYLE_HATCHED, static_cast<unsigned char>(color), static_cast<unsigned char>(color >> 8),
            static_cast<unsigned char>(color >> 16), 0, kind >= 1 && kind <= 5 ? kind - 1 : 5};
        setHandle(functionsOf(output()).GDICreateBrushIndirect(output(), &record));
    }
    Win32VBrush::selectBrush(layer);
}

}
