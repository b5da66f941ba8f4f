/*
 * Converts between the anchor points of a glyph and its rectangles, answers questions about the
 * kind of a glyph and what lies in it, and draws borders. The conversions rest on two distances,
 * from the start and from the top, which are turned by xDir and yDir only when they are added to a
 * coordinate. Rectangles may therefore come out with left greater than right or top greater than
 * bottom, and renderBorder() accepts them like that. The questions about contents go down through
 * the children recursively.
 */
#include "rq_core/composition/GlyphUtils.h"

#include "rq_core/composition/BorderGlyph.h"
#include "rq_core/composition/FlowComposition.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/composition/StaticGlyph.h"
#include "rq_core/composition/TextGlyph.h"
#include "rq_core/geometry/align_point.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/style/BorderRenderer.h"
#include "rq_core/style/BoxStyle.h"
#include "rq_core/util/Truncate.h"

#include <typeinfo>
#include <utility>

namespace qel {

namespace {

// Unknown anchors count as the start and the top.

int distanceFromStart(int width, UQAlignPointtag point)
{
    switch (horizontalOf(point)) {
    case UQHORIZALIGN_RIGHT:
        return width;
    case UQHORIZALIGN_CENTER:
        // Rounds down, so the center of a width of 25 lies at 12.
        return width / 2;
    default:
        return 0;
    }
}

int distanceFromTop(int height, int baseline, UQAlignPointtag point)
{
    switch (verticalOf(point)) {
    case UQVERTALIGN_BOTTOM:
        return height;
    case UQVERTALIGN_MIDDLE:
        return height / 2;
    case UQVERTALIGN_BASELINE:
        // Without a baseline the lower edge takes its place. Callers that pass 0 thus treat
        // BASELINE like BOTTOM.
        return baseline < 1 ? height : baseline;
    default:
        return 0;
    }
}

}

// Given that the point `from` lies at x, returns where the point `to` lies. From right to left
// with x = 300 and width 100 this is 300 + (0 - 100) * 1 = 200, and with xDir -1 it is 400. The
// 1LL makes the sum 64 bits wide, so that it can't overflow before truncateTo() brings it back to
// int.
int GlyphUtils::offsetX(int x, int width, UQAlignPointtag from, UQAlignPointtag to, int xDir)
{
    return truncateTo<int>(x + (1LL * distanceFromStart(width, to) - distanceFromStart(width, from)) * xDir);
}

int GlyphUtils::offsetY(int y, int height, int baseline, UQAlignPointtag from, UQAlignPointtag to, int yDir)
{
    return truncateTo<int>(y + (1LL * distanceFromTop(height, baseline, to) - distanceFromTop(height, baseline, from)) * yDir);
}

// Takes the directions from the glyph itself, whereas the rectangle methods below use those that
// the caller passes.
GDIPOINTtag GlyphUtils::getCorner(Glyph& glyph, int x, int y, UQAlignPointtag anchor)
{
    return {offsetX(x, glyph.width(), anchor, UQALIGNPOINT_TOP_LEFT, glyph.xDir()),
        offsetY(y, glyph.height(), 0, anchor, UQALIGNPOINT_TOP_LEFT, glyph.yDir())};
}

GDIPOINTtag GlyphUtils::moved(GDIPOINTtag const& point, int x, int y)
{
    return {qel::moved(point.x, x), qel::moved(point.y, y)};
}

bool GlyphUtils::hasChildren(Glyph& glyph)
{
    if (typeid(glyph) == typeid(TextGlyph)) // as most glyphs are: this is much faster than the cast
        return false;
    auto* const compound = dynamic_cast<CompoundGlyph*>(&glyph);
    return compound && compound->childCount() > 0;
}

// Tells whether the height of the glyph, or of something inside it, follows from the width.
// widthOf() and heightAt() rely on this: they take the size that such a glyph tells as it is, and
// don't scale it down to the least percentage.
bool GlyphUtils::wraps(Glyph& glyph)
{
    if (glyph.autoHeight())
        return true;
    auto* const compound = dynamic_cast<CompoundGlyph*>(&glyph);
    int const count = compound ? compound->childCount() : 0;
    // Such a box has the size that its owner states, whatever lies in it.
    if (count == 0 || dynamic_cast<StaticGlyph*>(compound))
        return false;
    for (int i = 0; i < count; ++i) {
        if (wraps(*compound->childAt(i)))
            return true;
    }
    return false;
}

// Holds only for a tree that consists of exactly these types down to the last child. The typeid
// comparisons shut out subclasses on purpose, since a subclass may override how it measures: a
// text with its own preferredWidth() gives false, and so does each layout around it. A layout
// without children gives true.
bool GlyphUtils::foresees(Glyph& glyph)
{
    if (typeid(glyph) == typeid(TextGlyph)) {
        TextObject const& text = static_cast<TextGlyph&>(glyph).text();
        return !text.autoScale() && !text.autoRotate();
    }
    if (typeid(glyph) != typeid(LinearComposition) && typeid(glyph) != typeid(FlowComposition) && typeid(glyph) != typeid(BorderGlyph))
        return false;
    auto& layout = static_cast<CompoundGlyph&>(glyph);
    for (int i = 0; i < layout.childCount(); ++i) {
        if (!foresees(*layout.childAt(i)))
            return false;
    }
    return true;
}

// Left and top are the edges where the glyph starts, not the smaller coordinates. With x = 300,
// width 100, an anchor at the right and xDir -1, left becomes 400 and right 300.
void GlyphUtils::getGlyphRect(int x, int y, int width, int height, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir)
{
    rect.left = offsetX(x, width, anchor, UQALIGNPOINT_TOP_LEFT, xDir);
    rect.top = offsetY(y, height, 0, anchor, UQALIGNPOINT_TOP_LEFT, yDir);
    rect.right = offsetX(x, width, anchor, UQALIGNPOINT_BOTTOM_RIGHT, xDir);
    rect.bottom = offsetY(y, height, 0, anchor, UQALIGNPOINT_BOTTOM_RIGHT, yDir);
}

void GlyphUtils::getGlyphRect(Glyph& glyph, int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir)
{
    getGlyphRect(x, y, glyph.width(), glyph.height(), anchor, rect, xDir, yDir);
}

void GlyphUtils::getClientRect(CompoundGlyph& glyph, int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir)
{
    GDIPOINTtag const corner = {
        offsetX(x, glyph.width(), anchor, UQALIGNPOINT_TOP_LEFT, xDir), offsetY(y, glyph.height(), 0, anchor, UQALIGNPOINT_TOP_LEFT, yDir)};
    // The client edges are added without another turn by xDir or yDir, so they have to count in
    // the directions of the page already.
    auto const [left, top] = moved(corner, glyph.clientLeft(), glyph.clientTop());
    auto const [right, bottom] = moved(corner, glyph.clientRight(), glyph.clientBottom());
    rect = {left, top, right, bottom};
}

// Shifts a rectangle that was measured from the top left corner so that it counts from the anchor.
// For a 100 by 40 glyph anchored in its center, 0 to 100 becomes -50 to 50, and 0 to 40 becomes
// -20 to 20. No direction is applied: the coordinates count to the right and downwards.
void GlyphUtils::adjustAnchorPoint(Glyph& glyph, UQAlignPointtag anchor, int& left, int& top, int& right, int& bottom)
{
    int const horizontal = horizontalOf(anchor);
    // What remains is the vertical part. With BASELINE or an unset part the rectangle stays as it
    // was.
    int const vertical = anchor - horizontal;
    bool const isInside = vertical == UQVERTALIGN_TOP || vertical == UQVERTALIGN_BOTTOM || vertical == UQVERTALIGN_MIDDLE;
    if (!isInside || horizontal == UQHORIZALIGN_NOT_SET)
        return;
    int const dx = distanceFromStart(glyph.width(), anchor);
    int const dy = distanceFromTop(glyph.height(), 0, anchor);
    left -= dx;
    right -= dx;
    top -= dy;
    bottom -= dy;
}

void GlyphUtils::renderBorder(BorderRenderer* renderer, BoxStyle const& border, GDIRECTtag const& rect)
{
    if (!renderer)
        return;
    auto const& [left, top, right, bottom] = rect;
    if (left <= right && top <= bottom) {
        renderer->renderBorderFrame(border, left, top, right, bottom);
        return;
    }
    // A copy, because the caller's style must keep its sides. The rectangle is passed on unturned,
    // and the sides are exchanged instead: with left 400 and right 300, the style's left border
    // goes with the edge at 300, which is the left one on the page. Border, margin and padding
    // have to change together, or widths and gaps would end up on opposite sides.
    BoxStyle turned(border);
    if (left > right) {
        std::swap(turned.editBorder().editLeft(), turned.editBorder().editRight());
        std::swap(turned.editMargin().left(), turned.editMargin().right());
        std::swap(turned.editPadding().left(), turned.editPadding().right());
    }
    // Independent of the test above, since a rectangle can be turned in both directions at once.
    if (top > bottom) {
        std::swap(turned.editBorder().editTop(), turned.editBorder().editBottom());
        std::swap(turned.editMargin().top(), turned.editMargin().bottom());
        std::swap(turned.editPadding().top(), turned.editPadding().bottom());
    }
    renderer->renderBorderFrame(turned, left, top, right, bottom);
}

}
