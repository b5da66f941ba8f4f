/*
 * Paints pictures on the layer's current device context. Raw bitmap rows get a device header and
 * colour table and are stretched to the target, once if the picture is opaque and three times if
 * it has a transparent colour. An image is copied unscaled from its own layer, or from a temporary
 * one made of it.
 */
#include "rq_core/gdi/GdiOwner.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VBitmap.h"
#include "rq_core/gdi/Win32VFactory.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cstdlib>

namespace qel {

namespace {

constexpr int MOST_COLORS = 256;

/// A picture's head as devices take it.
struct PictureInfo {
    GDIBITMAPINFOHEADERtag header;
    unsigned int colors[MOST_COLORS]; ///< 0x00RRGGBB
};

bool isDepth(unsigned int bitsPerPixel)
{
    return bitsPerPixel == 1 || bitsPerPixel == 4 || bitsPerPixel == 8 || bitsPerPixel == 16 || bitsPerPixel == 24 || bitsPerPixel == 32;
}

/// How many rows there are in so many bytes. Only the last one may go without its padding.
int countRows(int width, int height, int bitsPerPixel, unsigned int size)
{
    // Rows are padded to 4 bytes, so 3 pixels of 24 bits use 9 bytes of a 12-byte row. From 21
    // bytes, 12 remain after one unpadded row, and 12 / 12 + 1 gives 2 rows. With 8 bytes the rest
    // is negative and there is no row.
    long long const bits = 1ll * width * bitsPerPixel;
    long long const rest = size - (bits + 7) / 8;
    return rest < 0 ? 0 : static_cast<int>(std::min<long long>(height, rest / ((bits + 31) / 32 * 4) + 1));
}

}

void Win32VLayer::drawBitmap(int x1, int y1, int x2, int y2, tagSOBITMAPHEADER const& header, unsigned char const* bits,
    unsigned int bitsSize, unsigned int const* palette, unsigned int paletteCount)
{
    auto const depth = static_cast<unsigned short>(header.bitsPerPixel);
    auto const planes = static_cast<unsigned short>(header.planes);
    if (header.width <= 0 || header.height <= 0 || planes != 1 || !isDepth(depth))
        return;
    int const rows = countRows(header.width, header.height, depth, bitsSize);
    if (rows == 0)
        return;

    // Pixels of up to 8 bits may name any colour of the table.
    unsigned int const colorCount = depth <= 8 ? 1u << depth : std::min<unsigned int>(paletteCount, MOST_COLORS);
    bool const isBottomUp = header.flags & SOBITMAP_BOTTOM_UP;
    // A negative height tells the device that the rows run from the top down.
    PictureInfo info{
        {sizeof info.header, header.width, isBottomUp ? rows : -rows, 1, depth, 0, bitsSize, 0, 0, colorCount, colorCount}, {}};
    // The lowest byte of a palette entry goes to the red place, so 0x0000FF becomes 0xFF0000.
    // Table entries beyond the given palette stay black.
    for (unsigned int i = 0; i < std::min(colorCount, paletteCount); ++i)
        info.colors[i] = (palette[i] & 0xFF) << 16 | (palette[i] & 0xFF00) | (palette[i] >> 16 & 0xFF);

    // Rows that are missing leave their place free.
    long long const wholeHeight = std::abs(1ll * y2 - y1) + 1;
    long long const height = wholeHeight * rows / header.height;
    // With 4 of 10 rows and a whole height of 100, 40 units are drawn. Bottom-up rows begin with
    // the lowest one, so where y grows downwards the picture starts 60 units further on.
    long long const y = std::min(y1, y2) + (isBottomUp != m_mappingMode.isUpwards() ? wholeHeight - height : 0);
    auto const draw = [&](PictureInfo const& picture, RasterOperation operation) {
        functionsOf(m_currentDC)
            .GDIStretchDIBits(m_currentDC, std::min(x1, x2), truncateTo<int>(y), truncateTo<int>(std::abs(1ll * x2 - x1) + 1),
                truncateTo<int>(height), 0, 0, header.width, rows, bits, &picture.header, 0, operation);
    };
    if (depth > 8 || !(header.colorFlags & SOBITMAP_HAS_TRANSPARENT_COLOR)) {
        draw(info, RASTEROPERATION_COPY);
        return;
    }
    // The second step clears all but the transparent pixels, which the third one then turns back.
    PictureInfo mask{info.header, {}};
    // For target D and picture P, an opaque pixel goes through D ^ P, 0 and P, a transparent one
    // through D ^ P, D ^ P and D. An index outside the table leaves the mask black and the whole
    // picture opaque.
    if (header.transparentIndex < std::min(colorCount, paletteCount))
        mask.colors[header.transparentIndex] = 0xFFFFFFFF;
    draw(info, RASTEROPERATION_XOR);
    draw(mask, RASTEROPERATION_AND);
    draw(info, RASTEROPERATION_XOR);
}

void Win32VLayer::drawImage(GdiImage& image, int x, int y, int sourceX, int sourceY, int width, int height)
{
    // Declared out here because the device context of a temporary layer is still needed for the
    // copy below.
    GdiOwner<GdiLayer> temporary;
    GdiLayer* source = dynamic_cast<Win32VBitmap&>(image).derivedLayer();
    if (!source) {
        temporary.reset(m_factory.createLayer(image));
        source = temporary.get();
    }
    functionsOf(m_currentDC).GDIBitBlt(m_currentDC, x, y, width, height, source->getDC(), sourceX, sourceY, RASTEROPERATION_COPY);
}

}
