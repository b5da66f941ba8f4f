/*
 * Makes bitmaps, draws pictures on a surface, and moves rows of pixels between bitmaps and
 * buffers. Both drawing calls end in stretch, which asks a function for the colour of each visible
 * pixel; one reads a copy of another surface, the other a Picture decoded on the fly. Reading and
 * writing rows share forEachLine, which checks the header and finds the rows. Calls outside the
 * supported forms throw Misuse, and addPictureOperations puts the operations into the table.
 */
#include "Calls.h"
#include "rq_core/util/Truncate.h"

#include <cstdlib>
#include <cstring>

namespace device {

namespace {

// Sizes are limited, so that products fit.
constexpr int LONGEST_SIDE = 32767;

HVBITMAP__* makeBitmap(Context& context, int width, int height, int bitsPerPixel)
{
    // The check comes before the object is made, so a refused size leaves nothing to delete. At
    // 32767 x 32767 with 4 bytes per pixel the bits take 4294705156 bytes, which an unsigned int
    // just holds.
    if (width <= 0 || height <= 0 || width > LONGEST_SIDE || height > LONGEST_SIDE)
        return nullptr;
    Bitmap& bitmap = create<Bitmap>(context.output);
    bitmap.allocate(width, height, bitsPerPixel, 0);
    return static_cast<HVBITMAP__*>(bitmap.handle);
}

HVBITMAP__* GDICreateCompatibleBitmap(Context& context, int width, int height)
{
    return makeBitmap(context, width, height, 32);
}

HVBITMAP__* GDICreateDIBSection(Context& context, GDIBITMAPINFOHEADERtag const* header, unsigned int usage, void** bits,
    GDIBITMAPINFOHEADERtag const* same, unsigned int offset)
{
    // Only plain bitmaps with 24 bits are made, and `bits` must be null, so no caller gets a
    // pointer to the pixels. A negative height passes here, but makeBitmap then returns null.
    if (header->size != sizeof *header || header->planes != 1 || header->bitsPerPixel != 24 || header->compression != 0 || usage != 0
        || bits || same != header || offset != 0)
        throw Misuse{"bitmaps like this can't be made"};
    return makeBitmap(context, header->width, header->height, 24);
}

/// How a picture's pixels join those of the surface.
int drawModeOf(unsigned int rasterOperation)
{
    switch (rasterOperation) {
    case RASTEROPERATION_COPY:
        return UQVECTORDRAWMODE_COPY;
    case RASTEROPERATION_XOR:
        return UQVECTORDRAWMODE_XOR;
    case RASTEROPERATION_AND:
        return UQVECTORDRAWMODE_AND;
    default:
        throw Misuse{"there is no such raster operation"};
    }
}

/// Stretches a picture over a rectangle. `colorAt` is asked for columns and rows from its top left corner, and gives none where it is open.
/// It stands upright, also where the y axis points up.
template<typename ColorAt>
void stretch(Context& context, GDIRECTtag const& target, int width, int height, int drawMode, ColorAt colorAt)
{
    long long const targetWidth = target.right - target.left;
    long long const targetHeight = target.bottom - target.top;
    // The divisions below count on runs from within the target. These rule out a width or height
    // of 0 and keep rows and columns inside the picture.
    context.forEachVisible(Region(target), [&](Run const& run) {
        // Scales down to the row at or before the exact place: 2 rows over 3 pixels give 0, 0, 1.
        // The product is formed in 64 bits, as a large target would overflow an int.
        auto const row = static_cast<int>(1ll * (run.y - target.top) * height / targetHeight);
        for (int x = run.left; x < run.right; ++x) {
            auto const column = static_cast<int>(1ll * (x - target.left) * width / targetWidth);
            if (std::optional<unsigned int> const color = colorAt(column, row))
                context.setPixel(x, run.y, *color, drawMode);
        }
    });
}

GDIRECTtag areaOn(Context const& context, int x, int y, int width, int height)
{
    // The far corner is added up in 64 bits, since x + width can exceed an int.
    return context.toPixels({x, y, qel::truncateTo<int>(1ll * x + width), qel::truncateTo<int>(1ll * y + height)});
}

/// What lies beyond the source's bitmap isn't copied.
void GDIBitBlt(
    Context& context, int x, int y, int width, int height, HVDC__* source, int sourceX, int sourceY, unsigned int rasterOperation)
{
    // An unknown operation throws here, before any pixel is read or drawn.
    int const drawMode = drawModeOf(rasterOperation);
    Context& from = get<Context>(source, context.output);
    Bitmap& bitmap = *from.state.bitmap;
    // `area` is the whole source rectangle in the source's pixels, and may reach beyond its
    // bitmap. `part` is what the bitmap really has of it, and may be empty.
    GDIRECTtag const area = areaOn(from, sourceX, sourceY, width, height);
    GDIRECTtag const part{
        std::max(area.left, 0), std::max(area.top, 0), std::min(area.right, bitmap.width), std::min(area.bottom, bitmap.height)};
    // Both may be the same surface.
    std::vector<unsigned int> colors;
    // The copy is complete before anything is drawn. Otherwise overlapping areas of one surface
    // would read pixels that were already overwritten.
    for (int row = part.top; row < part.bottom; ++row) {
        for (int column = part.left; column < part.right; ++column)
            colors.push_back(bitmap.color(column, row));
    }
    auto const colorAt = [&](int column, int row) -> std::optional<unsigned int> {
        // Moves from the area's corner to that of the copied part. If the area begins at -3 and
        // the part at 0, columns 0 to 2 become negative and stay open, and column 5 reads copied
        // column 2. With an empty part every place is open.
        column += area.left - part.left;
        row += area.top - part.top;
        if (column < 0 || row < 0 || column >= part.right - part.left || row >= part.bottom - part.top)
            return {};
        return colors[static_cast<std::size_t>(row) * static_cast<std::size_t>(part.right - part.left) + static_cast<std::size_t>(column)];
    };
    // Both areas are in pixels, each by its own context's units, so the picture is scaled where
    // those differ.
    stretch(context, areaOn(context, x, y, width, height), area.right - area.left, area.bottom - area.top, drawMode, colorAt);
}

/// A picture as documents bring it: a header with a colour table, and rows that are padded to four bytes.
class Picture {
public:
    // The colour table follows the header directly. Nothing is copied, so header and bits must
    // outlive the picture. If `colorsUsed` is 0, up to 8 bits mean a full table, such as 16
    // colours for 4 bits.
    Picture(GDIBITMAPINFOHEADERtag const* header, void const* bits)
        : m_header(*header)
        , m_colors(reinterpret_cast<unsigned char const*>(header + 1))
        , m_colorCount(header->colorsUsed || header->bitsPerPixel > 8 ? header->colorsUsed : 1u << header->bitsPerPixel)
        , m_bits(static_cast<unsigned char const*>(bits))
    {
        int const depth = header->bitsPerPixel;
        if (header->size != sizeof *header || header->planes != 1 || header->compression != 0
            || (depth != 1 && depth != 4 && depth != 8 && depth != 24 && depth != 32))
            throw Misuse{"there are no such pictures"};
        // Only the height may be negative. It then means that the rows run from the top.
        if (header->width <= 0 || header->height == 0 || header->width > LONGEST_SIDE || std::abs(header->height) > LONGEST_SIDE)
            throw Misuse{"the picture has no size"};
        // Rounds up to whole groups of 32 bits. A row of 5 pixels with 24 bits has 120 bits, or 15
        // bytes, and takes 16. The limit on the width keeps the product within an int.
        m_bytesPerRow = (header->width * depth + 31) / 32 * 4;
        // The last row needs no padding.
        if (header->imageSize && header->imageSize < (height() - 1ll) * m_bytesPerRow + (header->width * depth + 7) / 8)
            throw Misuse{"the picture has more rows than bytes"};
    }

    int width() const { return m_header.width; }
    int height() const { return std::abs(m_header.height); }

    unsigned int color(int column, int row) const
    {
        int const depth = m_header.bitsPerPixel;
        // With a positive height the bottom row comes first in memory, so row 0 is the last one
        // there.
        int const memoryRow = m_header.height > 0 ? height() - 1 - row : row;
        unsigned char const* pixel = m_bits + static_cast<std::ptrdiff_t>(memoryRow) * m_bytesPerRow + column * depth / 8;
        if (depth <= 8) {
            // The leftmost pixel has the highest bits of a byte. With 4 bits, column 5 starts at
            // bit 20, that is in byte 2, and a shift of 0 takes its lower half.
            unsigned int const index = *pixel >> (8 - depth - column * depth % 8) & ((1 << depth) - 1);
            // A table may be shorter than the depth allows, and the check keeps the index from
            // reading past it.
            if (index >= m_colorCount)
                throw Misuse{"a pixel has no colour"};
            pixel = m_colors + 4 * index;
        }
        // Table entries have the same order of bytes as pixels, so both end here. The bytes 0x10,
        // 0x20, 0x30 give 0x102030, with red lowest.
        return static_cast<unsigned int>(pixel[2] | pixel[1] << 8 | pixel[0] << 16);
    }

private:
    GDIBITMAPINFOHEADERtag const& m_header;
    unsigned char const* m_colors;
    unsigned int m_colorCount;
    unsigned char const* m_bits;
    int m_bytesPerRow;
};

void GDIStretchDIBits(Context& context, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth, int sourceHeight,
    void const* bits, GDIBITMAPINFOHEADERtag const* header, unsigned int usage, unsigned int rasterOperation)
{
    // The constructor checks the header, so it has to come before its sizes are compared.
    Picture const picture(header, bits);
    if (sourceX != 0 || sourceY != 0 || sourceWidth != picture.width() || sourceHeight != picture.height() || usage != 0)
        throw Misuse{"only whole pictures are drawn"};
    stretch(context, areaOn(context, x, y, width, height), sourceWidth, sourceHeight, drawModeOf(rasterOperation),
        [&](int column, int row) { return std::optional(picture.color(column, row)); });
}

/// Calls `copy` with the buffer's place for each line, from the bottom, and with the bitmap's row.
template<typename Copy>
int forEachLine(
    Context& context, HVBITMAP__* handle, unsigned int firstLine, unsigned int lines, GDIBITMAPINFOHEADERtag const* header, Copy copy)
{
    // The header's height must equal the bitmap's, so buffers that run from the top, with a
    // negative height, are refused.
    Bitmap& bitmap = get<Bitmap>(handle, context.output);
    if (header->size != sizeof *header || header->width != bitmap.width || header->height != bitmap.height
        || header->bitsPerPixel != bitmap.bitsPerPixel)
        throw Misuse{"the header doesn't fit " + bitmap.name()};
    auto const height = static_cast<unsigned int>(bitmap.height);
    // Comparing with the difference avoids a sum that could wrap round, and the first test keeps
    // the difference from doing so.
    if (firstLine > height || lines > height - firstLine)
        throw Misuse{bitmap.name() + " has fewer lines"};
    auto const bytesPerRow = static_cast<std::size_t>(bitmap.bytesPerRow);
    for (unsigned int i = 0; i < lines; ++i)
        copy(i * bytesPerRow, bitmap.row(static_cast<int>(height - 1 - firstLine - i)), bytesPerRow);
    return static_cast<int>(lines);
}

int GDIGetDIBits(Context& context, HVBITMAP__* handle, unsigned int firstLine, unsigned int lines, void* buffer,
    GDIBITMAPINFOHEADERtag* header, unsigned int)
{
    if (buffer)
        return forEachLine(context, handle, firstLine, lines, header, [=](std::size_t place, unsigned char const* row, std::size_t size) {
            std::memcpy(static_cast<unsigned char*>(buffer) + place, row, size);
        });
    // Without a buffer only the header is filled in, so that callers learn how many bytes to
    // provide. Its `size` isn't set here, but forEachLine demands it when the header comes back
    // with a buffer.
    Bitmap const& bitmap = get<Bitmap>(handle, context.output);
    header->width = bitmap.width;
    header->height = bitmap.height;
    header->planes = 1;
    header->bitsPerPixel = static_cast<unsigned short>(bitmap.bitsPerPixel);
    header->imageSize = static_cast<unsigned int>(bitmap.bits.size());
    return 1;
}

int GDISetDIBits(Context& context, HVBITMAP__* handle, unsigned int firstLine, unsigned int lines, void const* buffer,
    GDIBITMAPINFOHEADERtag const* header, unsigned int)
{
    // The same walk as for reading, with the copy turned round: here the bitmap's row is the
    // target.
    return forEachLine(context, handle, firstLine, lines, header, [=](std::size_t place, unsigned char* row, std::size_t size) {
        std::memcpy(row, static_cast<unsigned char const*>(buffer) + place, size);
    });
}

}

void addPictureOperations(DCVtable& table)
{
    ENTRY(table, GDICreateCompatibleBitmap);
    ENTRY(table, GDICreateDIBSection);
    ENTRY(table, GDIBitBlt);
    ENTRY(table, GDIStretchDIBits);
    ENTRY(table, GDIGetDIBits);
    ENTRY(table, GDISetDIBits);
}

}
