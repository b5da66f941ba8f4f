#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"

namespace qel {

class BorderRenderer;
class BoxStyle;
class CompoundGlyph;
class Glyph;
class GlyphPos;
class UQVect;

/// Where the points and edges of glyphs lie, and marks to make them visible. The directions are those of Glyph::xDir() and yDir().
class GlyphUtils {
public:
    /// Where the point `to` of a box lies when its point `from` lies at `x`.
    static int offsetX(int x, int width, UQAlignPointtag from, UQAlignPointtag to, int xDir);
    /// The baseline counts from the top; 0 stands for the bottom.
    static int offsetY(int y, int height, int baseline, UQAlignPointtag from, UQAlignPointtag to, int yDir);
    /// The top left corner of a glyph whose point `anchor` lies at (x, y).
    static GDIPOINTtag getCorner(Glyph& glyph, int x, int y, UQAlignPointtag anchor);

    /// Moves a point by (x, y), at most to where coordinates end.
    static GDIPOINTtag moved(GDIPOINTtag const& point, int x, int y);
    /// Whether others lie in the glyph, which it may lay out whenever its size changes.
    static bool hasChildren(Glyph& glyph);
    /// Whether the glyph, or anything in it, gets taller where it is narrower.
    static bool wraps(Glyph& glyph);

    // Rectangles of boxes whose point `anchor` lies at (x, y). With a direction of -1 their edges are in reverse.

    static void getGlyphRect(int x, int y, int width, int height, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir);
    static void getGlyphRect(Glyph& glyph, int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir);
    static void getClientRect(CompoundGlyph& glyph, int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir);
    /// Moves a rectangle that begins at the glyph's point `anchor` to where the glyph is. Baselines aren't known here and move nothing.
    static void adjustAnchorPoint(Glyph& glyph, UQAlignPointtag anchor, int& left, int& top, int& right, int& bottom);

    /// Draws a border around such a rectangle. To a renderer the upper and the left side are those with the smaller coordinates, so with a
    /// direction of -1 it gets the sides exchanged. It may be null.
    static void renderBorder(BorderRenderer* renderer, BoxStyle const& border, GDIRECTtag const& rect);

    // Frames for viewers. Colours are colour words.

    static void drawBorderHotspot(int left, int top, int right, int bottom, unsigned int color, UQPenStyletag style, UQVect& out);
    static void drawBorderHotspot(Glyph& glyph, int x, int y, UQAlignPointtag anchor, unsigned int color, UQPenStyletag style, UQVect& out);
    /// Here and below (x, y) is the origin of the client area that the place belongs to.
    static void drawBorderHotspot(GlyphPos& pos, int x, int y, unsigned int color, UQPenStyletag style, UQVect& out);
    /// Frames the client area of a glyph with its top left corner at (x, y), whatever the anchor, then all that lies in it. Each level
    /// takes the next colour, and the last one serves for the rest.
    static void drawChildBorderHotspots(
        CompoundGlyph& glyph, int x, int y, UQAlignPointtag anchor, unsigned int const* colors, int count, UQVect& out);

    // Tooltips. For a glyph they tell its place and sizes after the text, which is the name of its class when it is null.

    static void drawTooltipHotspot(int left, int top, int right, int bottom, char const* text, UQVect& out);
    static void drawTooltipHotspot(Glyph& glyph, int x, int y, UQAlignPointtag anchor, char const* text, UQVect& out);
    static void drawTooltipHotspot(GlyphPos& pos, int x, int y, UQVect& out) { drawTooltipHotspot(pos, x, y, nullptr, out); }
    static void drawTooltipHotspot(GlyphPos& pos, int x, int y, char const* text, UQVect& out);
    /// All that lies in a glyph with its top left corner at (x, y), whatever the anchor.
    static void drawChildTooltipHotspots(CompoundGlyph& glyph, int x, int y, UQAlignPointtag anchor, UQVect& out);
};

}
