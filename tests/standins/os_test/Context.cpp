/*
 * Keeps the state of device contexts and implements the operations that change or query it.
 * Drawing code converts logical coordinates with toPixel and its relatives, then has fill or paint
 * visit the visible runs and mix colours into the selected bitmap. The contexts in use are listed,
 * so that isSelected can tell whether an object may be deleted or a bitmap selected. Operations
 * throw Misuse for wrong arguments; the entries made at the end catch it, report it and return 0.
 */
#include "Context.h"

#include "Calls.h"
#include "rq_core/util/Truncate.h"

#include <cmath>

namespace device {

int technology = 1;

namespace {

/// Further away nothing is drawn right, but in finite time.
constexpr int FARTHEST = 1 << 20;

/// Those that are in use.
std::vector<Context*> s_contexts;

// Multiplies as double, so large lengths don't overflow, and drops the sign. A length of 127 from
// an extent of 254 to one of -96 gives 48. An extent of 0 counts as 1, which avoids a division by
// zero.
int scaled(int length, int from, int to)
{
    return qel::truncateTo<int>(std::round(std::abs(1.0 * length * to / (from ? from : 1))));
}

GDISIZEtag scaled(GDISIZEtag const& size, GDISIZEtag const& from, GDISIZEtag const& to)
{
    return {scaled(size.width, from.width, to.width), scaled(size.height, from.height, to.height)};
}

}

GDIPOINTtag Context::toPixel(GDIPOINTtag point) const
{
    // Converts the parameter, which is a copy, in place. The limit of 1048576 either way bounds
    // the loops over shapes built from these points.
    state.mapping.LPtoDP(&point, 1);
    return {std::clamp(point.x, -FARTHEST, FARTHEST), std::clamp(point.y, -FARTHEST, FARTHEST)};
}

GDIRECTtag Context::toPixels(GDIRECTtag const& rectangle) const
{
    GDIPOINTtag const a = toPixel({rectangle.left, rectangle.top});
    GDIPOINTtag const b = toPixel({rectangle.right, rectangle.bottom});
    // An axis may run backwards, as y does in the metric modes, and would otherwise swap top and
    // bottom.
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

GDISIZEtag Context::sizeInPixels(GDISIZEtag const& size) const
{
    auto const [width, height] = scaled(size, state.mapping.window().extents, state.mapping.viewport().extents);
    // An upper limit is enough, because scaled lengths aren't negative.
    return {std::min(width, FARTHEST), std::min(height, FARTHEST)};
}

GDISIZEtag Context::sizeInUnits(GDISIZEtag const& pixels) const
{
    return scaled(pixels, state.mapping.viewport().extents, state.mapping.window().extents);
}

/// The bits of a draw mode, less 1, say what comes of the four combinations of a bit of the colour and one of the surface.
unsigned int Context::mix(int drawMode, unsigned int color, unsigned int old)
{
    // Mode 13 gives 12, binary 1100: both combinations with a set colour bit yield 1, so the
    // colour replaces the surface. Mode 7 gives 6, binary 0110, which is an exclusive or.
    int const results = drawMode - 1;
    unsigned int mixed = 0;
    if (results & 1)
        mixed |= ~color & ~old;
    if (results & 2)
        mixed |= ~color & old;
    if (results & 4)
        mixed |= color & ~old;
    if (results & 8)
        mixed |= color & old;
    return mixed;
}

void Context::fill(Region const& shape)
{
    Brush const& brush = *state.brush;
    if (brush.isNull)
        return;
    // A pattern brush has no colour of its own. It takes the text colour at the time of drawing,
    // so a later change of that colour shows.
    unsigned int const ink = brush.usesTextColor ? state.textColor : brush.color;
    forEachVisible(shape, [&](Run const& run) {
        // The pattern is anchored to the bitmap's corner and not to the shape, so neighbouring
        // shapes join without a seam. Runs are already cut to the bitmap, hence the remainders
        // aren't negative.
        unsigned char const row = brush.rows[run.y % 8];
        for (int x = run.left; x < run.right; ++x) {
            // The highest bit is the leftmost pixel: x = 10 is column 2 and reads bit 5.
            if (row >> (7 - x % 8) & 1)
                setPixel(x, run.y, ink, state.drawMode);
            else if (state.isOpaque)
                setPixel(x, run.y, state.backgroundColor, state.drawMode);
        }
    });
}

Context& createContext(HVOUTPUT__* output, int width, int height)
{
    Context& context = create<Context>(output);
    context.ownBitmap = &create<Bitmap>(output);
    context.ownBitmap->isStock = true; // It goes with the context.
    // Bytes of 0xFF make the 32-bit pixels white.
    context.ownBitmap->allocate(width, height, 32, 0xFF);
    // Names the pen, brush, font and bitmap; the rest of the state takes the defaults declared in
    // State.
    context.state = {static_cast<Pen*>(findStock(output, GDISTOCKOBJECT_BLACK_PEN)),
        static_cast<Brush*>(findStock(output, GDISTOCKOBJECT_WHITE_BRUSH)),
        static_cast<Font*>(findStock(output, GDISTOCKOBJECT_SYSTEM_FONT)), context.ownBitmap};
    // From here on isSelected sees what this context uses.
    s_contexts.push_back(&context);
    return context;
}

// Called by retire for a device context. Once it is off the list, its pen, brush, font and bitmap
// no longer count as selected and can be deleted. Its own bitmap must be retired here, because
// GDIDeleteObject refuses stock objects.
void release(Context& context)
{
    std::erase(s_contexts, &context);
    retire(*context.ownBitmap);
}

bool isSelected(Object const& object, Context const* except)
{
    // Saved states count too, since GDIRestoreDC could otherwise bring back a deleted object. The
    // context given as `except` is skipped entirely, with its saved states.
    auto const uses = [&](Context::State const& state) {
        return state.pen == &object || state.brush == &object || state.font == &object || state.bitmap == &object;
    };
    return std::any_of(s_contexts.begin(), s_contexts.end(), [&](Context const* context) {
        return context != except && (uses(context->state) || std::any_of(context->saved.begin(), context->saved.end(), uses));
    });
}

// The operations

namespace {

HVDC__* GDICreateCompatibleDC(Context& context)
{
    // Starts with a bitmap of a single pixel; to draw more, the caller selects a bigger one.
    return static_cast<HVDC__*>(createContext(context.output, 1, 1).handle);
}

void GDIDeleteDC(Context& context)
{
    retire(context);
}

int GDIGetDeviceCaps(Context&, int index)
{
    return index == DEVICECAPABILITY_TECHNOLOGY ? technology : 0;
}

/// The object that was selected stands in `place`.
template<typename Type>
void* exchange(Type*& place, Object& object)
{
    // Returns the handle of the object that was selected before, with which the caller can restore
    // it later.
    return std::exchange(place, static_cast<Type*>(&object))->handle;
}

void* GDISelectObject(Context& context, void* handle)
{
    // A null handle selects nothing and returns null without a misuse. An object that is deleted
    // or belongs to another output solution makes find throw.
    Object* const object = find(handle, context.output);
    if (!object)
        return nullptr;
    switch (object->kind) {
    case Kind::PEN:
        return exchange(context.state.pen, *object);
    case Kind::BRUSH:
        return exchange(context.state.brush, *object);
    case Kind::FONT:
        return exchange(context.state.font, *object);
    case Kind::BITMAP:
        // A bitmap can be in one context at a time, while pens, brushes and fonts may be shared.
        // This context is excepted, so selecting its current bitmap again is allowed.
        if (isSelected(*object, &context))
            throw Misuse{object->name() + " is selected elsewhere"};
        return exchange(context.state.bitmap, *object);
    default:
        throw Misuse{object->name() + " can't be selected"};
    }
}

int GDISaveDC(Context& context)
{
    context.saved.push_back(context.state);
    // Numbers start at 1, so 0 is left to mean failure, as when the entry lacks memory.
    return static_cast<int>(context.saved.size());
}

void GDIRestoreDC(Context& context, int number)
{
    if (number < 1 || static_cast<std::size_t>(number) > context.saved.size())
        throw Misuse{"no state was saved as " + std::to_string(number)};
    // Restoring also drops the state itself and those saved after it: with three saved, number 2
    // takes the second and leaves just the first. The copy has to come before the list shrinks.
    context.state = context.saved[static_cast<std::size_t>(number) - 1];
    context.saved.resize(static_cast<std::size_t>(number) - 1, context.state);
}

short GDIGetClipRgn(Context& context, HVREGION__* region)
{
    // Without a clip region the result is 0 and the given region keeps its content.
    if (context.state.clip)
        get<ClipRegion>(region, context.output).pixels = *context.state.clip;
    return context.state.clip.has_value();
}

void GDISelectClipRgn(Context& context, HVREGION__* region)
{
    context.state.clip.reset();
    // Copies the pixels, so the region may be changed or deleted afterwards without effect on the
    // context. A null region ends clipping.
    if (region)
        context.state.clip = get<ClipRegion>(region, context.output).pixels;
}

int GDIGetROP2(Context& context)
{
    return context.state.drawMode;
}

void GDISetROP2(Context& context, int drawMode)
{
    // mix reads the mode less 1 as four bits, which allows exactly 1 to 16.
    if (drawMode < 1 || drawMode > 16)
        throw Misuse{"there is no such draw mode"};
    context.state.drawMode = drawMode;
}

/// Other modes change nothing.
void GDISetPolyFillMode(Context& context, GDIPOLYFILLMODE mode)
{
    if (mode == GDIPOLYFILLMODE_ALTERNATE || mode == GDIPOLYFILLMODE_WINDING)
        context.state.fillMode = mode;
}

void GDISetBkMode(Context& context, int mode)
{
    if (mode != BACKGROUNDMODE_TRANSPARENT && mode != BACKGROUNDMODE_OPAQUE)
        throw Misuse{"there is no such background mode"};
    context.state.isOpaque = mode == BACKGROUNDMODE_OPAQUE;
}

unsigned int checkedColor(unsigned int color)
{
    if (color > 0xFFFFFF)
        throw Misuse{"a colour has three bytes"};
    return color;
}

void GDISetBkColor(Context& context, unsigned int color)
{
    // The check runs before the assignment, so a wrong colour leaves the old one in place.
    context.state.backgroundColor = checkedColor(color);
}

void GDISetTextColor(Context& context, unsigned int color)
{
    context.state.textColor = checkedColor(color);
}

void GDILPtoDP(Context& context, GDIPOINTtag* points, unsigned int count)
{
    context.state.mapping.LPtoDP(points, static_cast<int>(count));
}

void GDIDPtoLP(Context& context, GDIPOINTtag* points, unsigned int count)
{
    context.state.mapping.DPtoLP(points, static_cast<int>(count));
}

GDIMAPMODE GDIGetMapMode(Context& context)
{
    return context.state.mapping.mode();
}

void GDISetMapMode(Context& context, GDIMAPMODE mode)
{
    constexpr int PIXELS_PER_INCH = 96;
    constexpr int UNITS_PER_INCH[] = {254, 2540, 100, 1000, 1440}; // from GDIMAPMODE_LOMETRIC on
    if (mode < GDIMAPMODE_TEXT || mode > GDIMAPMODE_ANISOTROPIC)
        throw Misuse{"there is no such mapping mode"};
    context.state.mapping.setMappingMode(mode);
    if (mode == GDIMAPMODE_TEXT) {
        context.state.mapping.setWindowExtents(1, 1);
        context.state.mapping.setViewportExtents(1, 1);
    } else if (mode < GDIMAPMODE_ISOTROPIC) {
        // In the first of these modes 254 units make 96 pixels. The negative viewport height lets
        // y grow upwards: with both origins at 0, the point 254, 254 comes to 96, -96. The
        // isotropic and anisotropic modes get no extents here, because callers set them.
        int const units = UNITS_PER_INCH[mode - GDIMAPMODE_LOMETRIC];
        context.state.mapping.setWindowExtents(units, units);
        context.state.mapping.setViewportExtents(PIXELS_PER_INCH, -PIXELS_PER_INCH);
    }
}

/// Makes the longer side of the viewport fit the shorter one.
void keepCirclesRound(qel::MappingMode& mapping)
{
    auto const [window, viewport] = std::pair(mapping.window().extents, mapping.viewport().extents);
    double const scaleX = std::abs(1.0 * viewport.width / window.width);
    double const scaleY = std::abs(1.0 * viewport.height / window.height);
    // Both axes take the smaller scale. A window of 100 by 100 and a viewport of 200 by -50 have
    // scales 2 and 0.5, so the viewport becomes 50 by -50. Signs are kept, and with them the
    // directions of the axes; the minimum of 1 prevents an extent of 0.
    auto const fitted = [scale = std::min(scaleX, scaleY)](int windowExtent, int viewportExtent) {
        return static_cast<int>(std::copysign(std::max(1.0, std::round(std::abs(windowExtent * scale))), viewportExtent));
    };
    mapping.setViewportExtents(fitted(window.width, viewport.width), fitted(window.height, viewport.height));
}

/// Calls `set` where the extents aren't the device's own.
template<typename Set>
void changeExtents(Context& context, int width, int height, Set set)
{
    GDIMAPMODE const mode = context.state.mapping.mode();
    // Checked in the modes with fixed extents as well, although these then ignore the call without
    // a misuse.
    if (width == 0 || height == 0)
        throw Misuse{"an extent is 0"};
    if (mode >= GDIMAPMODE_ISOTROPIC)
        set(context.state.mapping);
    // Must follow `set`, as it works from the new extents. A change of either the window or the
    // viewport thus fits the viewport anew.
    if (mode == GDIMAPMODE_ISOTROPIC)
        keepCirclesRound(context.state.mapping);
}

void GDIGetWindowOrgEx(Context& context, GDIPOINTtag* origin)
{
    *origin = context.state.mapping.window().origin;
}

void GDIGetWindowExtEx(Context& context, GDISIZEtag* extents)
{
    *extents = context.state.mapping.window().extents;
}

void GDIGetViewportOrgEx(Context& context, GDIPOINTtag* origin)
{
    *origin = context.state.mapping.viewport().origin;
}

void GDIGetViewportExtEx(Context& context, GDISIZEtag* extents)
{
    *extents = context.state.mapping.viewport().extents;
}

void GDISetWindowOrgEx(Context& context, int x, int y, GDIPOINTtag* previous)
{
    // Read before the change, or the caller would get the new origin.
    if (previous)
        GDIGetWindowOrgEx(context, previous);
    context.state.mapping.setWindowOrigin(x, y);
}

void GDISetWindowExtEx(Context& context, int width, int height, GDISIZEtag* previous)
{
    // The old extents are written even if the new ones are then rejected or ignored.
    if (previous)
        GDIGetWindowExtEx(context, previous);
    changeExtents(context, width, height, [=](qel::MappingMode& mapping) { mapping.setWindowExtents(width, height); });
}

void GDISetViewportOrgEx(Context& context, int x, int y, GDIPOINTtag* previous)
{
    if (previous)
        GDIGetViewportOrgEx(context, previous);
    context.state.mapping.setViewportOrigin(x, y);
}

void GDISetViewportExtEx(Context& context, int width, int height, GDISIZEtag* previous)
{
    if (previous)
        GDIGetViewportExtEx(context, previous);
    changeExtents(context, width, height, [=](qel::MappingMode& mapping) { mapping.setViewportExtents(width, height); });
}

}

void addContextOperations(DCVtable& table)
{
    // ENTRY uses one name for the table's member, the operation and the logged text, so an
    // operation must be called exactly like its member.
    ENTRY(table, GDICreateCompatibleDC);
    ENTRY(table, GDIDeleteDC);
    ENTRY(table, GDIGetDeviceCaps);
    ENTRY(table, GDISelectObject);
    ENTRY(table, GDISaveDC);
    ENTRY(table, GDIRestoreDC);
    ENTRY(table, GDIGetClipRgn);
    ENTRY(table, GDISelectClipRgn);
    ENTRY(table, GDIGetROP2);
    ENTRY(table, GDISetROP2);
    ENTRY(table, GDISetPolyFillMode);
    ENTRY(table, GDISetBkMode);
    ENTRY(table, GDISetBkColor);
    ENTRY(table, GDISetTextColor);
    ENTRY(table, GDILPtoDP);
    ENTRY(table, GDIDPtoLP);
    ENTRY(table, GDIGetMapMode);
    ENTRY(table, GDISetMapMode);
    ENTRY(table, GDIGetWindowOrgEx);
    ENTRY(table, GDIGetWindowExtEx);
    ENTRY(table, GDIGetViewportOrgEx);
    ENTRY(table, GDIGetViewportExtEx);
    ENTRY(table, GDISetWindowOrgEx);
    ENTRY(table, GDISetWindowExtEx);
    ENTRY(table, GDISetViewportOrgEx);
    ENTRY(table, GDISetViewportExtEx);
}

}
