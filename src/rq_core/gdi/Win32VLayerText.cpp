/*
 * Draws and measures text that may have several lines, split at line feeds. Both operations look
 * up the native font for the layer's output, select it for as long as they run, and walk through
 * the same lines, so the measured height fits the spacing used in drawing. The line height comes
 * from the selected font, which therefore has to be in place first.
 */
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/gdi/Win32VStyleObject.h"
#include "rq_core/iface/FontRecords.h"
#include "rq_core/style/Brush.h"
#include "rq_core/style/Font.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>

namespace qel {

namespace {

/// What the output solution draws the font with: null for all but stock fonts.
HVFONT__* nativeFontOf(Font const& font, HVOUTPUT__* output)
{
    // A handle belongs to one output, so a font made for another one counts as having none.
    auto const* const native = dynamic_cast<Win32VFont*>(font.sysData());
    return native && native->isFor(output) ? static_cast<HVFONT__*>(native->handle()) : nullptr;
}

/// Calls `visit` with each line and its length, also with empty ones. A line feed at the very end starts none.
template<typename Visit>
void forEachLine(unsigned short const* text, unsigned int length, Visit visit)
{
    constexpr std::ptrdiff_t LONGEST = 65535; // for output solutions
    // "a\n\nb\n" gives lines of 1, 0 and 1 characters, and an empty text gives no call at all. Of
    // a line of 70000 characters only the first 65535 are visited; the rest is skipped, not
    // carried over to another line.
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
    // The two directions use separate bits and can be joined: right and baseline give 2 | 24 = 26.
    // Left and top are 0.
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

    // The first line stays at y whatever the vertical alignment. With y = 100 and a line height of
    // 16 the next ones are at 116 and 132, or at 84 and 68 if y grows upwards. The sum is kept in
    // 64 bits so that many lines cannot overflow it.
    long long lineY = y;
    long long lineHeight = 0;
    forEachLine(text, length, [&](unsigned short const* line, unsigned short count) {
        if (line != text) {
            // Measured when a second line turns up, so single lines do without the query.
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
    // Without a native font the size remains 0 by 0.
    HVFONT__* const native = nativeFontOf(font, output());
    if (!native)
        return;
    HVDC__* const dc = m_currentDC;
    NativeSelection const selection(dc, native);
    int const lineHeight = lineHeightOn(dc);
    // One line is counted from the start, so even an empty text has a height. The first visited
    // line adds nothing, and "a\nb" at 16 gives 32.
    long long height = lineHeight;
    forEachLine(text, length, [&](unsigned short const* line, unsigned short count) {
        if (count > 0)
            size->width = std::max(size->width, functionsOf(dc).GDIGetTextWidth(dc, line, count));
        if (line != text)
            height += lineHeight;
    });
    size->height = truncateTo<int>(height);
}

}
