#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/geometry/coordinates.h"

#include <algorithm>
#include <climits>
#include <memory>
#include <tuple>

namespace qel {

namespace {

/// A header as devices take it, with room for a colour table.
struct BitmapInfo {
    GDIBITMAPINFOHEADERtag header{sizeof header};
    unsigned int color = 0;
};

struct NativeBlockDeleter {
    void operator()(void* block) const { SYSNativeFree(block); }
};
using PixelBuffer = std::unique_ptr<unsigned char[], NativeBlockDeleter>;

/// Two bitmaps of the same format.
struct BitmapPair {
    unsigned char const* drawn;
    unsigned char* background;
    int width;
    int height;
    long long bytesPerRow;
    int bytesPerPixel;
    bool isBottomUp;

    /// What a device tells of its bitmaps may be wrong.
    bool isSound() const { return width > 0 && height > 0 && 1ll * width * bytesPerPixel <= bytesPerRow; }
    /// The area is in device pixels, with all its sides included.
    void mix(GDIRECTtag const& area, unsigned int transparency) const;
};

void mixRow(unsigned char const* drawn, unsigned char* background, std::size_t size, unsigned int transparency)
{
    for (std::size_t i = 0; i < size; ++i) {
        unsigned int const mixed = (background[i] * transparency + drawn[i] * (255 - transparency)) >> 8;
        // `>> 8` divides by 256, not by 255, which makes colours a little darker. So pixels that were not drawn on stay as they are.
        background[i] = drawn[i] == background[i] ? background[i] : static_cast<unsigned char>(mixed);
    }
}

void BitmapPair::mix(GDIRECTtag const& area, unsigned int transparency) const
{
    int const left = std::max(area.left, 0);
    int const right = std::min(area.right, width - 1);
    if (left > right)
        return;
    auto const size = static_cast<std::size_t>(right - left + 1) * static_cast<std::size_t>(bytesPerPixel);
    for (int y = std::max(area.top, 0); y <= std::min(area.bottom, height - 1); ++y) {
        long long const first = (isBottomUp ? height - 1 - y : y) * bytesPerRow + 1ll * left * bytesPerPixel;
        mixRow(drawn + first, background + first, size, transparency);
    }
}

/// Larger by three pixels or units on every side: one for what is rounded on the way there, one for the way back, one for a pen's width.
GDIRECTtag widened(GDIRECTtag const& area)
{
    return {moved(area.left, -3), moved(area.top, -3), moved(area.right, 3), moved(area.bottom, 3)};
}

}

HVBITMAP__* Win32VLayer::createDIBSection(HVDC__* dc, int width, int height)
{
    BitmapInfo info;
    info.header.width = width;
    info.header.height = height;
    info.header.planes = 1;
    info.header.bitsPerPixel = 24;
    return functionsOf(dc).GDICreateDIBSection(dc, &info.header, 0, nullptr, &info.header, 0);
}

void Win32VLayer::startAlphaBlend(int left, int top, int right, int bottom)
{
    DCVtable const& own = functionsOf(m_ownDC);
    if (!m_isAlphaBlend || m_transparency == 0 || own.GDIGetDeviceCaps(m_ownDC, DEVICECAPABILITY_TECHNOLOGY) == TECHNOLOGY_WITHOUT_BLENDING)
        return;
    m_savedTransparency = static_cast<unsigned char>(
        functionsOf(output()).GDIEscape(output(), OUTPUTESCAPE_TRANSPARENCY, m_transparency, m_ownDC, nullptr));
    // Without copies the shape is drawn directly, and so opaque.
    if (!prepareCopies())
        return;
    DCVtable const& drawn = functionsOf(m_drawn.dc);
    // A copy without the clip region does as well: what is drawn beyond it isn't copied back.
    NativeOwner<HVREGION__> const clip(functionsOf(output()).GDICreateRectRgn(output(), 0, 0, 1, 1), {output()});
    bool const isClipped = clip && own.GDIGetClipRgn(m_ownDC, clip.get()) == 1;
    drawn.GDISelectClipRgn(m_drawn.dc, isClipped ? clip.get() : nullptr);
    drawn.GDISetROP2(m_drawn.dc, own.GDIGetROP2(m_ownDC));
    m_currentDC = m_drawn.dc;

    GDIRECTtag const area = blendArea(left, top, right, bottom);
    copyArea(m_drawn.dc, m_ownDC, area);
    copyArea(m_background.dc, m_ownDC, area);
}

void Win32VLayer::endAlphaBlend(int left, int top, int right, int bottom)
{
    if (std::optional<unsigned char> const previous = std::exchange(m_savedTransparency, {}))
        functionsOf(output()).GDIEscape(output(), OUTPUTESCAPE_TRANSPARENCY, *previous, m_ownDC, nullptr);
    if (m_currentDC == m_ownDC)
        return;
    m_currentDC = m_ownDC;

    GDIRECTtag const area = blendArea(left, top, right, bottom);
    GDIRECTtag pixels;
    m_mappingMode.LPtoDP(area, &pixels);
    if (Win32VGetOutputSolutionID(output()) == OUTPUTID_DIRECT_PIXELS) {
        if (mixBitmaps(ordered(pixels)))
            copyArea(m_ownDC, m_background.dc, area);
    } else if (mixCopiesOfBitmaps(ordered(pixels))) {
        copyArea(m_ownDC, m_background.dc, area);
        releaseAlphaDC();
    }
}

/// The logical area that is copied: what is drawn may be rounded to pixels beyond the area given.
GDIRECTtag Win32VLayer::blendArea(int left, int top, int right, int bottom) const
{
    // The width and height must fit an integer, too.
    auto const near = [](int coordinate) { return std::clamp(coordinate, INT_MIN / 2, INT_MAX / 2); };
    GDIRECTtag area = ordered({near(left), near(top), near(right), near(bottom)});
    constexpr GDISIZEtag ONE{1, 1}; // With any other extents coordinates are rounded, also where both are equal.
    if (m_mappingMode.window().extents == ONE && m_mappingMode.viewport().extents == ONE)
        return area;
    m_mappingMode.LPtoDP(&area);
    area = widened(ordered(area));
    m_mappingMode.DPtoLP(&area);
    return widened(ordered(area));
}

void Win32VLayer::copyArea(HVDC__* to, HVDC__* from, GDIRECTtag const& area)
{
    auto const length = [](int first, int last) { return truncateTo<int>(1ll + last - first); };
    functionsOf(to).GDIBitBlt(to, area.left, area.top, length(area.left, area.right), length(area.top, area.bottom), from, area.left,
        area.top, RASTEROPERATION_COPY);
}

/// For output solutions that give access to their pixels. False when the bitmaps can't be mixed.
bool Win32VLayer::mixBitmaps(GDIRECTtag const& area) const
{
    OutputVtable const& functions = functionsOf(output());
    GDIBITMAPtag drawn{}, background{};
    if (!functions.GDIGetObject(output(), m_drawn.bitmap, sizeof drawn, &drawn)
        || !functions.GDIGetObject(output(), m_background.bitmap, sizeof background, &background))
        return false;
    auto const format = [](GDIBITMAPtag const& b) { return std::tie(b.width, b.height, b.bytesPerRow, b.planes, b.bitsPerPixel); };
    BitmapPair const pair{static_cast<unsigned char*>(drawn.bits), static_cast<unsigned char*>(background.bits), drawn.width, drawn.height,
        drawn.bytesPerRow, drawn.bitsPerPixel == 24 ? 3 : 4, false};
    if (format(drawn) != format(background) || drawn.planes != 1 || drawn.bitsPerPixel < 24 || !pair.drawn || !pair.background
        || !pair.isSound())
        return false;
    pair.mix(area, m_transparency);
    return true;
}

/// For output solutions whose bitmaps mixBitmaps() can't mix: reads both, mixes them and writes the result back.
bool Win32VLayer::mixCopiesOfBitmaps(GDIRECTtag const& area) const
{
    DCVtable const& functions = functionsOf(m_ownDC);
    BitmapInfo drawn, background;
    auto const read = [&](Copy const& copy, BitmapInfo& info, unsigned int lines, void* pixels) {
        return functions.GDIGetDIBits(m_ownDC, copy.bitmap, 0, lines, pixels, &info.header, 0) != 0;
    };
    if (!read(m_drawn, drawn, 0, nullptr) || !read(m_background, background, 0, nullptr))
        return false;
    GDIBITMAPINFOHEADERtag const& format = drawn.header;
    auto const formatOf
        = [](GDIBITMAPINFOHEADERtag const& h) { return std::tie(h.width, h.height, h.imageSize, h.planes, h.bitsPerPixel); };
    if (formatOf(format) != formatOf(background.header) || format.planes != 1 || format.bitsPerPixel != 24 || format.height <= 0)
        return false;

    auto const lines = static_cast<unsigned int>(format.height);
    PixelBuffer const drawnPixels(static_cast<unsigned char*>(SYSNativeAlloc(format.imageSize)));
    PixelBuffer const pixels(static_cast<unsigned char*>(SYSNativeAlloc(format.imageSize)));
    BitmapPair const pair{drawnPixels.get(), pixels.get(), format.width, format.height, format.imageSize / lines, 3, true};
    if (!drawnPixels || !pixels || !pair.isSound() || !read(m_drawn, drawn, lines, drawnPixels.get())
        || !read(m_background, background, lines, pixels.get()))
        return false;
    pair.mix(area, m_transparency);
    functions.GDISetDIBits(m_ownDC, m_background.bitmap, 0, lines, pixels.get(), &background.header, 0);
    return true;
}

/// False when the device has no memory for them.
bool Win32VLayer::prepareCopies()
{
    GDISIZEtag const size = surfaceSize();
    if (size.width <= 0 || size.height <= 0)
        return false;
    if (size != m_copySize)
        releaseAlphaDC();
    m_copySize = size;
    return prepareCopy(m_drawn) && prepareCopy(m_background);
}

bool Win32VLayer::prepareCopy(Copy& copy) const
{
    if (!copy.dc) {
        copy.dc = functionsOf(m_ownDC).GDICreateCompatibleDC(m_ownDC);
        copy.bitmap = copy.dc ? createDIBSection(copy.dc, m_copySize.width, m_copySize.height) : nullptr;
        if (!copy.bitmap) {
            releaseCopy(output(), copy);
            return false;
        }
        copy.replacedBitmap = functionsOf(copy.dc).GDISelectObject(copy.dc, copy.bitmap);
    }
    sendMappingMode(copy.dc);
    return true;
}

/// In pixels. Of a device that doesn't tell its size only the area that the layer covers is known.
GDISIZEtag Win32VLayer::surfaceSize() const
{
    GDIBITMAPtag record{};
    if (askSurface(record))
        return {record.width, record.height};
    GDIRECTtag covered;
    m_mappingMode.LPtoDP(m_boundingRect, &covered);
    if (covered.left == covered.right || covered.top == covered.bottom)
        return {};
    return {std::max(covered.left, covered.right), std::max(covered.top, covered.bottom)};
}

/// Only a bitmap that isn't selected tells its size, so another one takes its place for the moment.
bool Win32VLayer::askSurface(GDIBITMAPtag& record) const
{
    DCVtable const& own = functionsOf(m_ownDC);
    NativeOwner<HVBITMAP__> const placeholder(own.GDICreateCompatibleBitmap(m_ownDC, 1, 1), {output()});
    if (!placeholder)
        return false;
    auto* const surface = static_cast<HVBITMAP__*>(own.GDISelectObject(m_ownDC, placeholder.get()));
    bool const isKnown = surface && functionsOf(output()).GDIGetObject(output(), surface, sizeof record, &record) == sizeof record;
    own.GDISelectObject(m_ownDC, surface);
    return isKnown;
}

void Win32VLayer::releaseAlphaDC()
{
    releaseCopy(output(), m_drawn);
    releaseCopy(output(), m_background);
}

void Win32VLayer::releaseCopy(HVOUTPUT__* output, Copy& copy)
{
    if (copy.replacedBitmap)
        functionsOf(copy.dc).GDISelectObject(copy.dc, copy.replacedBitmap);
    if (copy.dc)
        functionsOf(copy.dc).GDIDeleteDC(copy.dc);
    if (copy.bitmap)
        functionsOf(output).GDIDeleteObject(output, copy.bitmap);
    copy = {};
}

}
