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

    /// Moves a point by (x, y). Coordinates that would be too large for an int stay at its limit.
    static GDIPOINTtag moved(GDIPOINTtag const& point, int x, int y);
    /// Whether other glyphs lie in this one.
    static bool hasChildren(Glyph& glyph);
    /// Whether the glyph, or one that lies in it, gets taller where it is narrower. What lies in a StaticGlyph doesn't count: that has the
    /// size which its owner states.
    static bool wraps(Glyph& glyph);
    /// Whether the glyph surely tells its height for another width than the one it has: texts do, and layouts of this library with nothing
    /// else in them. All others must get their width before they are asked: texts that scale or turn themselves, and boxes, since the
    /// height of a photo follows from its width.
    static bool foresees(Glyph& glyph);

    // Rectangles of boxes whose point `anchor` lies at (x, y). With a direction of -1 their edges are in reverse.

    static void getGlyphRect(int x, int y, int width, int height, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir);
    static void getGlyphRect(Glyph& glyph, int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir);
    static void getClientRect(CompoundGlyph& glyph, int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect, int xDir, int yDir);
    /// Takes a rectangle of the glyph's size whose top left corner lies where the glyph's point `anchor` should, and moves it there.
    /// Anchors on the baseline move nothing.
    static void adjustAnchorPoint(Glyph& glyph, UQAlignPointtag anchor, int& left, int& top, int& right, int& bottom);

    /// Draws a border around such a rectangle, or nothing when there is no renderer. A renderer takes the side with the smaller coordinate
    /// for the left or the upper one, so with a direction of -1 it gets the sides exchanged.
    static void renderBorder(BorderRenderer* renderer, BoxStyle const& border, GDIRECTtag const& rect);

    // Frames that a viewer shows around glyphs. Colours are colour words.

    static void drawBorderHotspot(int left, int top, int right, int bottom, unsigned int color, UQPenStyletag style, UQVect& out);
    static void drawBorderHotspot(Glyph& glyph, int x, int y, UQAlignPointtag anchor, unsigned int color, UQPenStyletag style, UQVect& out);
    /// (x, y) is the origin of the client area that the place belongs to.
    static void drawBorderHotspot(GlyphPos& pos, int x, int y, unsigned int color, UQPenStyletag style, UQVect& out);
    /// Frames the client area of a glyph, and then all that lies in it. The top left corner of the glyph lies at (x, y), whatever the
    /// anchor. Each level takes the next colour; when there is none left, it takes the last one.
    static void drawChildBorderHotspots(
        CompoundGlyph& glyph, int x, int y, UQAlignPointtag anchor, unsigned int const* colors, int count, UQVect& out);

    // Tooltips. That of a glyph tells its place and its sizes after the text. Without a text it begins with the name of the class. 8-bit
    // text is Latin-1.

    static void drawTooltipHotspot(int left, int top, int right, int bottom, char const* text, UQVect& out);
    static void drawTooltipHotspot(Glyph& glyph, int x, int y, UQAlignPointtag anchor, char const* text, UQVect& out);
    /// (x, y) is the origin of the client area that the place belongs to.
    static void drawTooltipHotspot(GlyphPos& pos, int x, int y, UQVect& out) { drawTooltipHotspot(pos, x, y, nullptr, out); }
    static void drawTooltipHotspot(GlyphPos& pos, int x, int y, char const* text, UQVect& out);
    /// For all that lies in a glyph whose top left corner lies at (x, y), whatever the anchor.
    static void drawChildTooltipHotspots(CompoundGlyph& glyph, int x, int y, UQAlignPointtag anchor, UQVect& out);
};

}
