#include "rq_core/gdi/GdiOwner.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VBitmap.h"
#include "rq_core/gdi/Win32VFactory.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/gdi/Win32VStyleObject.h"
#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/iface/FontRecords.h"
#include "rq_core/style/Brush.h"
#include "rq_core/style/Font.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cstdlib>

namespace qel {

namespace {

/// What the output solution draws the font with: null for all but stock fonts.
HVFONT__* nativeFontOf(Font const& font, HVOUTPUT__* output)
{
    if (!font.sysData())
        font.setSysData(*new Win32VFont(output, font));
    auto const* const native = dynamic_cast<Win32VFont*>(font.sysData());
    return native && native->isFor(output) ? static_cast<HVFONT__*>(native->handle()) : nullptr;
}

/// Calls `visit` with each line and its length, also with empty ones. A line feed at the very end starts none.
template<typename Visit>
void forEachLine(unsigned short const* text, unsigned int length, Visit visit)
{
    constexpr std::ptrdiff_t LONGEST = 65535; // for output solutions
    for (unsigned short const* const end = text + length; text != end;) {
        unsigned short const* const lineEnd = std::find(text, end, '\n');
        visit(text, static_cast<unsigned short>(std::min(lineEnd - text, LONGEST)));
        text = lineEnd == end ? end : lineEnd + 1;
    }
}

int lineHeightOn(HVDC__* dc)
{
    GDITEXTMETRICtag metrics{};
    functionsOf(dc).GDIGetTextMetrics(dc, &metrics);
    return metrics.height;
}

unsigned int alignmentFlags(UQHorizAligntag horizontal, UQVertAligntag vertical)
{
    constexpr unsigned int RIGHT = 2, CENTER = 6, BOTTOM = 8, BASELINE = 24;
    unsigned int const first = horizontal == UQHORIZALIGN_RIGHT ? RIGHT : horizontal == UQHORIZALIGN_CENTER ? CENTER : 0;
    unsigned int const second = vertical == UQVERTALIGN_BOTTOM ? BOTTOM : vertical == UQVERTALIGN_BASELINE ? BASELINE : 0;
    return first | second;
}

}

void Win32VLayer::drawString(int x, int y, unsigned short const* text, unsigned int length, UQHorizAligntag horizontal,
    UQVertAligntag vertical, Font const& font, Brush const& brush)
{
    HVDC__* const dc = m_currentDC;
    DCVtable const& functions = functionsOf(dc);
    HVFONT__* const native = nativeFontOf(font, output());
    NativeSelection const selection(dc, native);
    GDICOLORtag color;
    SOCOLORToGDICOLOR(brush.solidColor(), color);
    functions.GDISetTextColor(dc, color.word);
    functions.GDISetBkMode(dc, BACKGROUNDMODE_TRANSPARENT);
    functions.GDISetTextAlign(dc, alignmentFlags(horizontal, vertical));

    long long lineY = y;
    long long lineHeight = 0;
    forEachLine(text, length, [&](unsigned short const* line, unsigned short count) {
        if (line != text) {
            if (lineHeight == 0)
                lineHeight = m_mappingMode.isUpwards() ? -lineHeightOn(dc) : lineHeightOn(dc);
            lineY += lineHeight;
        }
        if (count > 0)
            functions.GDITextOut(dc, native, x, truncateTo<int>(lineY), line, count, nullptr, nullptr);
    });
}

void Win32VLayer::measureString(unsigned short const* text, unsigned int length, Font const& font, GDISIZEtag* size)
{
    *size = {};
    HVFONT__* const native = nativeFontOf(font, output());
    if (!native)
        return;
    HVDC__* const dc = m_currentDC;
    NativeSelection const selection(dc, native);
    int const lineHeight = lineHeightOn(dc);
    long long height = lineHeight;
    forEachLine(text, length, [&](unsigned short const* line, unsigned short count) {
        if (count > 0)
            size->width = std::max(size->width, functionsOf(dc).GDIGetTextWidth(dc, line, count));
        if (line != text)
            height += lineHeight;
    });
    size->height = truncateTo<int>(height);
}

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
    long long const bits = 1ll * width * bitsPerPixel;
    long long const rest = size - (bits + 7) / 8;
    return rest < 0 ? 0 : static_cast<int>(std::min<long long>(height, rest / ((bits + 31) / 32 * 4) + 1));
}

}

void Win32VLayer::drawBitmap(int x1, int y1, int x2, int y2, tagSOBITMAPHEADER const& header, unsigned char const* bits,
    unsigned int bitsSize, unsigned int const* palette, unsigned int paletteCount)
{
    constexpr unsigned int BOTTOM_UP = 1, HAS_TRANSPARENT_COLOR = 16;
    auto const depth = static_cast<unsigned short>(header.bitsPerPixel);
    auto const planes = static_cast<unsigned short>(header.planes);
    if (header.width <= 0 || header.height <= 0 || planes != 1 || !isDepth(depth))
        return;
    int const rows = countRows(header.width, header.height, depth, bitsSize);
    if (rows == 0)
        return;

    // Pixels of up to 8 bits may name any colour of the table.
    unsigned int const colorCount = depth <= 8 ? 1u << depth : std::min<unsigned int>(paletteCount, MOST_COLORS);
    bool const isBottomUp = header.flags & BOTTOM_UP;
    PictureInfo info{
        {sizeof info.header, header.width, isBottomUp ? rows : -rows, 1, depth, 0, bitsSize, 0, 0, colorCount, colorCount}, {}};
    for (unsigned int i = 0; i < std::min(colorCount, paletteCount); ++i)
        info.colors[i] = (palette[i] & 0xFF) << 16 | (palette[i] & 0xFF00) | (palette[i] >> 16 & 0xFF);

    // Rows that are missing leave their place free.
    long long const wholeHeight = std::abs(1ll * y2 - y1) + 1;
    long long const height = wholeHeight * rows / header.height;
    long long const y = std::min(y1, y2) + (isBottomUp != m_mappingMode.isUpwards() ? wholeHeight - height : 0);
    auto const draw = [&](PictureInfo const& picture, RasterOperation operation) {
        functionsOf(m_currentDC)
            .GDIStretchDIBits(m_currentDC, std::min(x1, x2), truncateTo<int>(y), truncateTo<int>(std::abs(1ll * x2 - x1) + 1),
                truncateTo<int>(height), 0, 0, header.width, rows, bits, &picture.header, 0, operation);
    };
    if (depth > 8 || !(header.colorFlags & HAS_TRANSPARENT_COLOR)) {
        draw(info, RASTEROPERATION_COPY);
        return;
    }
    // The second step clears all but the transparent pixels, which the third one then turns back.
    PictureInfo mask{info.header, {}};
    if (header.transparentIndex < std::min(colorCount, paletteCount))
        mask.colors[header.transparentIndex] = 0xFFFFFFFF;
    draw(info, RASTEROPERATION_XOR);
    draw(mask, RASTEROPERATION_AND);
    draw(info, RASTEROPERATION_XOR);
}

void Win32VLayer::drawImage(GdiImage& image, int x, int y, int sourceX, int sourceY, int width, int height)
{
    GdiOwner<GdiLayer> temporary;
    GdiLayer* source = dynamic_cast<Win32VBitmap&>(image).derivedLayer();
    if (!source) {
        temporary.reset(m_factory.createLayer(image));
        source = temporary.get();
    }
    functionsOf(m_currentDC).GDIBitBlt(m_currentDC, x, y, width, height, source->getDC(), sourceX, sourceY, RASTEROPERATION_COPY);
}

}
