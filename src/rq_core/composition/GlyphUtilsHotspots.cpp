/*
 * Marks glyphs on the output with frames and tooltips. The overloads narrow step by step: a place
 * is resolved to the top left corner of its glyph, a glyph to its rectangle, and the four edges
 * then go to UQVect. The two functions for children walk the tree depth first: from the client
 * area of one glyph they find the corner of each child, mark it, and call themselves when the
 * child is a CompoundGlyph. Corners are absolute at each level, so a child's own anchor is
 * resolved once, by its parent's loop.
 */
#include "rq_core/composition/CompoundGlyph.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/iface/UQVect.h"
#include "rq_core/style/Pen.h"
#include "rq_core/util/WString.h"

namespace qel {

namespace {

GDIRECTtag clientRect(CompoundGlyph& glyph, int x, int y)
{
    GDIRECTtag rect;
    GlyphUtils::getClientRect(glyph, x, y, UQALIGNPOINT_TOP_LEFT, rect, glyph.xDir(), glyph.yDir());
    return rect;
}

/// Calls visit(child, corner) for each child of a glyph with this client area.
template<typename Visit>
void forEachChild(CompoundGlyph& glyph, GDIRECTtag const& client, Visit visit)
{
    // The count is read once, so a visitor must not add or remove children.
    int const count = glyph.childCount();
    for (int i = 0; i < count; ++i) {
        Glyph& child = *glyph.childAt(i);
        GDIPOINTtag const point = GlyphUtils::moved(glyph.childPosAt(i), client.left, client.top);
        visit(child, GlyphUtils::getCorner(child, point.x, point.y, glyph.childAnchorPointAt(i)));
    }
}

GDIPOINTtag cornerOf(GlyphPos const& pos, int x, int y)
{
    // The point of a place is relative to the client area, so the origin is added before the
    // anchor is resolved.
    GDIPOINTtag const point = GlyphUtils::moved(pos.point, x, y);
    return GlyphUtils::getCorner(*pos.glyph, point.x, point.y, pos.anchor);
}

GDIRECTtag rectAt(Glyph& glyph, int x, int y, UQAlignPointtag anchor)
{
    GDIRECTtag rect;
    GlyphUtils::getGlyphRect(glyph, x, y, anchor, rect, glyph.xDir(), glyph.yDir());
    return rect;
}

}

void GlyphUtils::drawBorderHotspot(int left, int top, int right, int bottom, unsigned int color, UQPenStyletag style, UQVect& out)
{
    Pen pen;
    pen.setPen(color, 0, 1, 1, style, UQPENENDCAP_ROUND, UQPENJOIN_ROUND);
    // The pen is a local variable: its address is valid only until this function returns.
    out.setBorderHotspot(left, top, right, bottom, &pen, nullptr);
}

void GlyphUtils::drawBorderHotspot(Glyph& glyph, int x, int y, UQAlignPointtag anchor, unsigned int color, UQPenStyletag style, UQVect& out)
{
    GDIRECTtag const rect = rectAt(glyph, x, y, anchor);
    drawBorderHotspot(rect.left, rect.top, rect.right, rect.bottom, color, style, out);
}

void GlyphUtils::drawBorderHotspot(GlyphPos& pos, int x, int y, unsigned int color, UQPenStyletag style, UQVect& out)
{
    GDIPOINTtag const corner = cornerOf(pos, x, y);
    drawBorderHotspot(*pos.glyph, corner.x, corner.y, UQALIGNPOINT_TOP_LEFT, color, style, out);
}

void GlyphUtils::drawChildBorderHotspots(
    CompoundGlyph& glyph, int x, int y, UQAlignPointtag, unsigned int const* colors, int count, UQVect& out)
{
    // Without a colour nothing is drawn, and the array isn't read.
    if (count < 1)
        return;
    GDIRECTtag const client = clientRect(glyph, x, y);
    drawBorderHotspot(client.left, client.top, client.right, client.bottom, *colors, UQPENSTYLE_DOT, out);
    // Advancing before the loop gives all children of this glyph the same colour. With colours A,
    // B, C the client area here gets A and the children B; a compound child then starts at B for
    // its client area, and its own children get C. At a count of 1 the pointer stays, so deeper
    // levels repeat the last colour.
    if (count > 1) {
        ++colors;
        --count;
    }
    forEachChild(glyph, client, [&](Glyph& child, GDIPOINTtag const& corner) {
        drawBorderHotspot(child, corner.x, corner.y, UQALIGNPOINT_TOP_LEFT, *colors, UQPENSTYLE_SOLID, out);
        if (auto* const compound = dynamic_cast<CompoundGlyph*>(&child))
            drawChildBorderHotspots(*compound, corner.x, corner.y, UQALIGNPOINT_TOP_LEFT, colors, count, out);
    });
}

void GlyphUtils::drawTooltipHotspot(int left, int top, int right, int bottom, char const* text, UQVect& out)
{
    WString const wide(text);
    out.setTooltipHotspot(left, top, right, bottom, wide.value(), static_cast<unsigned int>(wide.length()), nullptr);
}

void GlyphUtils::drawTooltipHotspot(Glyph& glyph, int x, int y, UQAlignPointtag anchor, char const* text, UQVect& out)
{
    GDIRECTtag const rect = rectAt(glyph, x, y, anchor);
    // The text comes first and the figures are appended: with "a" and a rectangle that begins at
    // (5, 7) the tip starts "a: (5,7)->".
    String tip(text ? text : glyph.className());
    auto const appendPair = [&tip](char const* label, int a, int b) {
        tip.append(label).append("(").appendInteger(a).append(",").appendInteger(b).append(")");
    };
    appendPair(": ", rect.left, rect.top);
    appendPair("->", rect.right, rect.bottom);
    appendPair("\nSize ", glyph.width(), glyph.height());
    appendPair(", MinSize ", glyph.minimumWidth(), glyph.minimumHeight());
    appendPair(", PrefSize ", glyph.preferredWidth(0), glyph.preferredHeight(0));
    drawTooltipHotspot(rect.left, rect.top, rect.right, rect.bottom, tip.value(), out);
}

void GlyphUtils::drawTooltipHotspot(GlyphPos& pos, int x, int y, char const* text, UQVect& out)
{
    GDIPOINTtag const corner = cornerOf(pos, x, y);
    drawTooltipHotspot(*pos.glyph, corner.x, corner.y, UQALIGNPOINT_TOP_LEFT, text, out);
}

void GlyphUtils::drawChildTooltipHotspots(CompoundGlyph& glyph, int x, int y, UQAlignPointtag, UQVect& out)
{
    // The outer glyph itself gets no tooltip. A child's is set before those of the glyphs inside
    // it.
    forEachChild(glyph, clientRect(glyph, x, y), [&out](Glyph& child, GDIPOINTtag const& corner) {
        drawTooltipHotspot(child, corner.x, corner.y, UQALIGNPOINT_TOP_LEFT, nullptr, out);
        if (auto* const compound = dynamic_cast<CompoundGlyph*>(&child))
            drawChildTooltipHotspots(*compound, corner.x, corner.y, UQALIGNPOINT_TOP_LEFT, out);
    });
}

}
