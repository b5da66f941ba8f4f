/*
 * Creates, finds and retires the objects behind the handles, and implements the operations that
 * make and delete them. enlist numbers an object and gives it a handle, find turns a handle back
 * into the object and checks it, and retire marks it deleted but leaves it in memory. Handles used
 * after deletion can therefore be recognised and reported. Stock objects are made on demand, once
 * for each output solution and id. endObjects closes a run: it reports what was left over and
 * starts the numbers again.
 */
#include "Objects.h"

#include "Calls.h"

#include <map>

namespace device {

namespace {

/// All that ever were. Neither they nor the list are freed.
std::vector<Object*>& s_objects = *new std::vector<Object*>;
// Objects before this index belong to runs that endObjects has closed.
std::size_t s_firstOfRun = 0;
std::map<Kind, int> s_numbers;
// By output solution and id. An id without an object is kept as null.
std::map<std::pair<HVOUTPUT__*, int>, Object*> s_stock;

/// Handles of the runtime are odd numbers, all others addresses, which are even.
bool isNumber(void const* handle)
{
    return reinterpret_cast<std::uintptr_t>(handle) % 2 == 1;
}

Object* objectBehind(void* handle)
{
    // An address is taken as it is; find looks at the kind afterwards.
    if (!isNumber(handle))
        return static_cast<Object*>(handle);
    unsigned int const type = Win32VGetHandleType(handle);
    // Device contexts and regions have their object in user data 0, put there by enlist. Other
    // handles of the runtime lead to null, which find reports.
    return type == HANDLE_DC || type == HANDLE_REGION ? static_cast<Object*>(Win32VGetHandleUserData(handle, 0)) : nullptr;
}

}

std::string Object::name() const
{
    static std::map<Kind, char const*> const names = {{Kind::PEN, "pen "}, {Kind::BRUSH, "brush "}, {Kind::FONT, "font "},
        {Kind::BITMAP, "bitmap "}, {Kind::REGION, "region "}, {Kind::DC, "dc "}};
    // Gives names such as "pen 3" or "stock brush 0", where the number of a stock object is its
    // id. Contexts go without "stock", even the surfaces that are marked so.
    return (isStock && kind != Kind::DC ? "stock " : "") + (names.at(kind) + std::to_string(number));
}

void Bitmap::allocate(int itsWidth, int itsHeight, int itsBitsPerPixel, unsigned char value)
{
    width = itsWidth;
    height = itsHeight;
    bitsPerPixel = itsBitsPerPixel;
    // Rounds a row up to a multiple of four bytes: 33 pixels of 1 bit need 8 bytes, 10 pixels need
    // 4.
    bytesPerRow = (itsWidth * itsBitsPerPixel + 31) / 32 * 4;
    bits.assign(static_cast<std::size_t>(bytesPerRow) * static_cast<std::size_t>(itsHeight), value);
}

void enlist(Object& object, Kind kind, HVOUTPUT__* output)
{
    object.kind = kind;
    object.output = output;
    // Counts from 1 within a kind, which keeps names in logs predictable from run to run.
    object.number = ++s_numbers[kind];
    object.handle = &object;
    if (kind == Kind::DC || kind == Kind::REGION) {
        // These two kinds need a handle of the runtime, whose user data leads back to the object.
        // The others use their address as handle.
        object.handle = Win32VCreateHandle(output, kind == Kind::DC ? HANDLE_DC : HANDLE_REGION);
        Win32VSetHandleUserData(object.handle, 0, &object);
    }
    s_objects.push_back(&object);
}

Object* find(void* handle, HVOUTPUT__* output)
{
    // Null is no misuse here; callers decide what it means.
    if (!handle)
        return nullptr;
    Object* const object = objectBehind(handle);
    if (!object || object->kind < Kind::PEN || object->kind > Kind::DC)
        throw Misuse{"a handle is no object"};
    // Can still be read because retired objects aren't freed. This check comes before the one for
    // the output solution, so a deleted foreign object is reported as deleted.
    if (object->isDeleted)
        throw Misuse{object->name() + " is deleted"};
    // Without an output solution, as when a call is logged, the owner doesn't matter.
    if (output && object->output != output)
        throw Misuse{object->name() + " belongs to another output solution"};
    return object;
}

void retire(Object& object)
{
    // Gives up the pixels, which take the most room, and keeps the rest for find. Doing this twice
    // changes nothing more, which endObjects relies on when it retires objects that are already
    // deleted.
    object.isDeleted = true;
    if (object.kind == Kind::BITMAP)
        std::exchange(static_cast<Bitmap&>(object).bits, {});
    else if (object.kind == Kind::REGION)
        std::exchange(static_cast<ClipRegion&>(object).pixels, {});
    else if (object.kind == Kind::DC)
        release(static_cast<Context&>(object));
}

void endObjects()
{
    for (; s_firstOfRun < s_objects.size(); ++s_firstOfRun) {
        Object& object = *s_objects[s_firstOfRun];
        // Both reports have to come before retire, which sets isDeleted.
        if (!object.isDeleted && !object.isStock)
            misuses.push_back(object.name() + " was never deleted");
        if (!object.isDeleted && object.kind == Kind::DC && static_cast<Context&>(object).transparency != 0)
            misuses.push_back(object.name() + " was left transparent");
        retire(object);
        // Runtime handles are destroyed here and not at deletion, so until the end of the run a
        // deleted context or region is still found and named.
        if (isNumber(object.handle))
            Win32VDestroyHandle(object.handle);
    }
    s_numbers.clear();
    // The stock objects have just been retired, so the next run must make new ones.
    s_stock.clear();
}

unsigned int countObjects()
{
    return static_cast<unsigned int>(std::count_if(s_objects.begin() + static_cast<std::ptrdiff_t>(s_firstOfRun), s_objects.end(),
        [](Object const* object) { return !object->isDeleted && !object->isStock; }));
}

namespace {

Brush& makeSolidBrush(HVOUTPUT__* output, unsigned int color)
{
    Brush& brush = create<Brush>(output);
    // Sets all 64 pixels of the pattern, so fill leaves no gaps for the background.
    std::fill_n(brush.rows, 8, static_cast<unsigned char>(0xFF));
    brush.color = color;
    return brush;
}

Pen& makeThinPen(HVOUTPUT__* output, UQPenStyletag style, unsigned int color)
{
    Pen& pen = create<Pen>(output);
    pen.nib.style = style;
    pen.color = color;
    return pen;
}

Object* makeStock(HVOUTPUT__* output, int id)
{
    // Indexed by the ids below GDISTOCKOBJECT_NULL_BRUSH, from white to black.
    static constexpr unsigned int BRUSH_COLORS[] = {0xFFFFFF, 0xC0C0C0, 0x808080, 0x404040, 0};
    switch (id) {
    case GDISTOCKOBJECT_NULL_BRUSH: {
        Brush& brush = create<Brush>(output);
        brush.isNull = true;
        return &brush;
    }
    case GDISTOCKOBJECT_WHITE_PEN:
        return &makeThinPen(output, UQPENSTYLE_SOLID, 0xFFFFFF);
    case GDISTOCKOBJECT_BLACK_PEN:
        return &makeThinPen(output, UQPENSTYLE_SOLID, 0);
    case GDISTOCKOBJECT_NULL_PEN:
        return &makeThinPen(output, UQPENSTYLE_NONE, 0);
    case GDISTOCKOBJECT_FIXED_FONT:
    case GDISTOCKOBJECT_SYSTEM_FONT:
    case GDISTOCKOBJECT_DEFAULT_GUI_FONT:
        return &create<Font>(output);
    default:
        return id >= 0 && id < GDISTOCKOBJECT_NULL_BRUSH ? &makeSolidBrush(output, BRUSH_COLORS[id]) : nullptr;
    }
}

}

Object* findStock(HVOUTPUT__* output, int id)
{
    auto const [entry, isNew] = s_stock.try_emplace({output, id});
    // The entry is inserted as null first, so an unknown id is tried once and stays null.
    if (isNew && (entry->second = makeStock(output, id))) {
        // Takes back the number used up when the object was made. Otherwise the numbers of
        // ordinary objects would depend on which stock objects had been asked for before.
        --s_numbers[entry->second->kind];
        entry->second->number = id;
        entry->second->isStock = true;
    }
    return entry->second;
}

// The operations

namespace {

template<typename Handle>
Handle* handleOf(Object const& object)
{
    return static_cast<Handle*>(object.handle);
}

HVPEN__* GDICreatePenIndirect(HVOUTPUT__* output, GDILOGPENtag const* record)
{
    // The style packs three parts: 0x2102 is line style 2, end cap 0x100 and join 0x2000. Stray
    // bits in the low byte make the line style too large and are rejected with it.
    unsigned int const style = record->style & 0xFF;
    if (style > UQPENSTYLE_INSIDE_FRAME || record->style > 0x2FFF || record->width < 0 || record->height < 0)
        throw Misuse{"there is no such pen"};
    Pen& pen = create<Pen>(output);
    // The nib has one width, the larger of the two given.
    pen.nib = {static_cast<UQPenStyletag>(style), static_cast<UQPenEndcaptag>(record->style & 0xF00),
        static_cast<UQPenJointag>(record->style & 0xF000), std::max(record->width, record->height)};
    pen.color = static_cast<unsigned int>(record->red | record->green << 8 | record->blue << 16);
    return handleOf<HVPEN__>(pen);
}

HVBRUSH__* GDICreateSolidBrush(HVOUTPUT__* output, unsigned int color)
{
    return handleOf<HVBRUSH__>(makeSolidBrush(output, color));
}

/// Lines across, down, falling and rising, and both of these pairs crossed.
HVBRUSH__* GDICreateBrushIndirect(HVOUTPUT__* output, GDILOGBRUSHtag const* record)
{
    if (record->style != UQBRUSHSTYLE_HATCHED || record->hatch > 5)
        throw Misuse{"there is no such hatch"};
    Brush& brush = create<Brush>(output);
    brush.color = static_cast<unsigned int>(record->red | record->green << 8 | record->blue << 16);
    for (int y = 0; y < 8; ++y) {
        int const across = y == 4 ? 0xFF : 0;
        int const down = 0x08;
        int const falling = 0x80 >> y;
        int const rising = 1 << y;
        // In row 2 falling is 0x20 and rising 0x04, so hatch 5 gets 0x24. Row 4 is the one that
        // `across` fills.
        int const lines[] = {across, down, falling, rising, across | down, falling | rising};
        brush.rows[y] = static_cast<unsigned char>(lines[record->hatch]);
    }
    return handleOf<HVBRUSH__>(brush);
}

/// Only for patterns: one bit a pixel.
HVBITMAP__* GDICreateBitmapIndirect(HVOUTPUT__* output, GDIBITMAPtag const* record)
{
    // Other formats are refused with null and not reported, unlike rows too short for their width.
    if (record->planes != 1 || record->bitsPerPixel != 1)
        return nullptr;
    // A width of 10 needs 2 bytes. The sum is made in `long long`, so it can't overflow for the
    // greatest widths.
    if (record->width <= 0 || record->height <= 0 || record->bytesPerRow < (record->width + 7ll) / 8 || !record->bits)
        throw Misuse{"the rows don't hold the bitmap"};
    Bitmap& bitmap = create<Bitmap>(output);
    bitmap.allocate(record->width, record->height, 1, 0);
    // Copied row by row, because the caller's rows may have another length than these, which are
    // multiples of four bytes.
    for (int y = 0; y < record->height; ++y)
        std::copy_n(static_cast<unsigned char const*>(record->bits) + static_cast<std::ptrdiff_t>(y) * record->bytesPerRow,
            (record->width + 7) / 8, bitmap.row(y));
    return handleOf<HVBITMAP__>(bitmap);
}

HVBRUSH__* GDICreatePatternBrush(HVOUTPUT__* output, HVBITMAP__* handle)
{
    Bitmap& bitmap = get<Bitmap>(handle, output);
    if (bitmap.bitsPerPixel != 1)
        throw Misuse{bitmap.name() + " is no pattern"};
    Brush& brush = create<Brush>(output);
    brush.usesTextColor = true;
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 8; ++x) {
            // A smaller bitmap repeats within the 8 by 8 pixels; of a larger one the upper left
            // corner is used. The brush keeps its own copy, so the bitmap may be deleted
            // afterwards.
            int const column = x % bitmap.width;
            // A cleared bit is ink and a set one background: the byte 0x0F becomes the row 0xF0.
            bool const isInk = !(bitmap.row(y % bitmap.height)[column / 8] >> (7 - column % 8) & 1);
            brush.rows[y] = static_cast<unsigned char>(brush.rows[y] | isInk << (7 - x));
        }
    }
    return handleOf<HVBRUSH__>(brush);
}

HVREGION__* makeRegion(HVOUTPUT__* output, Region pixels)
{
    ClipRegion& region = create<ClipRegion>(output);
    region.pixels = std::move(pixels);
    return handleOf<HVREGION__>(region);
}

HVREGION__* GDICreateRectRgn(HVOUTPUT__* output, int left, int top, int right, int bottom)
{
    return makeRegion(output, Region({left, top, right, bottom}));
}

HVREGION__* GDICreatePolyPolygonRgn(
    HVOUTPUT__* output, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, GDIPOLYFILLMODE mode)
{
    if (mode != GDIPOLYFILLMODE_ALTERNATE && mode != GDIPOLYFILLMODE_WINDING)
        throw Misuse{"there is no such fill mode"};
    std::vector<Outline> outlines(polygons);
    for (Outline& outline : outlines) {
        // `points` runs on through one array for all polygons. With counts 3 and 4, the second
        // outline starts at point 3.
        for (unsigned int i = 0; i < *counts; ++i, ++points)
            outline.points.push_back({static_cast<double>(points->x), static_cast<double>(points->y)});
        ++counts;
    }
    return makeRegion(output, inside(outlines, mode));
}

HVREGION__* GDICreatePolygonRgn(HVOUTPUT__* output, GDIPOINTtag const* points, unsigned int count, GDIPOLYFILLMODE mode)
{
    // A single polygon is a list of one, with its count as the array of counts.
    return GDICreatePolyPolygonRgn(output, points, &count, 1, mode);
}

void GDICombineRgn(ClipRegion& to, HVREGION__* first, HVREGION__* second, GDICOMBINEMODE mode)
{
    if (mode < GDICOMBINEMODE_INTERSECT || mode > GDICOMBINEMODE_COPY)
        throw Misuse{"there is no such way to combine regions"};
    to.pixels = Region::combine(get<ClipRegion>(first, to.output).pixels, get<ClipRegion>(second, to.output).pixels, mode);
}

int GDIDeleteObject(HVOUTPUT__* output, void* handle)
{
    Object* const object = find(handle, output);
    // Contexts are deleted with GDIDeleteDC, so they are a misuse here, as is null.
    if (!object || object->kind == Kind::DC)
        throw Misuse{"there is nothing to delete"};
    // An object must be deselected first, in saved states as well.
    if (object->isStock || isSelected(*object))
        throw Misuse{object->name() + (object->isStock ? " belongs to the device" : " is selected")};
    retire(*object);
    return 1;
}

/// Only the first output solution lets its pixels be changed from outside.
int GDIGetObject(HVOUTPUT__* output, HVBITMAP__* handle, int size, GDIBITMAPtag* record)
{
    Bitmap& bitmap = get<Bitmap>(handle, output);
    // The size must match exactly. It is also the result, so success differs from the 0 of a
    // failure.
    if (size != sizeof *record)
        throw Misuse{"a bitmap's record has another size"};
    *record = {0, bitmap.width, bitmap.height, bitmap.bytesPerRow, 1, static_cast<unsigned short>(bitmap.bitsPerPixel),
        Win32VGetOutputSolutionID(output) == OUTPUTID_DIRECT_PIXELS ? bitmap.bits.data() : nullptr};
    return size;
}

void* GDIGetStockObject(HVOUTPUT__* output, GDISTOCKOBJECT id)
{
    Object const* const object = findStock(output, id);
    // An id without a stock object gives null and no misuse.
    return object ? object->handle : nullptr;
}

int GDIEscape(HVOUTPUT__* output, int code, int value, void const* in, void* out)
{
    if (code == OUTPUTESCAPE_PATTERN_BRUSH) {
        // The brush is looked up but not changed.
        get<Brush>(out, output);
        return 0;
    }
    if (code != OUTPUTESCAPE_TRANSPARENCY || value < 0 || value > 255)
        throw Misuse{"there is no such escape"};
    // Returns the previous value, so a caller can put it back. One other than 0 on a context that
    // still exists at the end is reported by endObjects. The range check above makes the value fit
    // into a byte.
    return std::exchange(get<Context>(const_cast<void*>(in), output).transparency, static_cast<unsigned char>(value));
}

}

void addObjectOperations(OutputSolutionInfo& info)
{
    ENTRY(info.output, GDICreateBitmapIndirect);
    ENTRY(info.output, GDICreateBrushIndirect);
    ENTRY(info.output, GDICreatePatternBrush);
    ENTRY(info.output, GDICreatePenIndirect);
    ENTRY(info.output, GDICreatePolygonRgn);
    ENTRY(info.output, GDICreatePolyPolygonRgn);
    ENTRY(info.output, GDICreateRectRgn);
    ENTRY(info.output, GDICreateSolidBrush);
    ENTRY(info.output, GDIDeleteObject);
    ENTRY(info.output, GDIGetObject);
    ENTRY(info.output, GDIGetStockObject);
    ENTRY(info.output, GDIEscape);
    // Goes into the region table, since its first handle is the region that receives the result.
    ENTRY(info.region, GDICombineRgn);
}

}
