/*
 * Turns the border styles of a box into lines and rectangles on one of two outputs. The
 * renderBorderFrame() overloads end in render(), which fills the box first and then draws four
 * equal sides of one line as a single rectangle. Otherwise it decides for each corner which side
 * goes on or whether the lines join, draws the joined corners, and then draws the sides between
 * the ends that these decisions give. Stripes splits the thickness of a side into lines and gaps
 * by its row in DEFS; corners and sides both use it, so their lines meet.
 */
#include "rq_core/vector/VectorBorderRenderer.h"

#include "rq_core/geometry/coordinates.h"
#include "rq_core/iface/UQSimpleVect.h"
#include "rq_core/iface/UQVect.h"
#include "rq_core/style/BoxStyle.h"
#include "rq_core/style/Pen.h"

#include <algorithm>
#include <cassert>
#include <iterator>

namespace qel {

namespace {

// A total is the sum of the parts, except in the rows for NONE and HAIRLINE: there the sum is 0,
// and the 1 keeps the division in Stripes valid. A hairline thus gets width 0. The row for NONE
// must stay first, because Side::defOf() falls back on it.
constexpr BORDERDEFtag DEFS[] = {
    {UQBORDERSTYLE_NONE, 1, {0}, 1, UQPENSTYLE_NONE}, // also stands for all that are missing here
    {UQBORDERSTYLE_SOLID, 1, {1}, 1, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_DOUBLE, 3, {1, 1, 1}, 3, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_HAIRLINE, 1, {0}, 1, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_SINGLE, 1, {1}, 1, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_RIDGE, 2, {1, 0}, 1, UQPENSTYLE_INSIDE_FRAME},
    {UQBORDERSTYLE_DOTTED, 1, {1}, 1, UQPENSTYLE_DOT},
    {UQBORDERSTYLE_DASHED, 1, {1}, 1, UQPENSTYLE_DASH},
    {UQBORDERSTYLE_DASH_DOT, 1, {1}, 1, UQPENSTYLE_DASH_DOT},
    {UQBORDERSTYLE_DASH_DOT_DOT, 1, {1}, 1, UQPENSTYLE_DASH_DOT_DOT},
    {UQBORDERSTYLE_THICK_THIN, 3, {2, 1, 1}, 4, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_THIN_THICK, 3, {1, 1, 2}, 4, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_THIN_THICK_THIN, 5, {1, 1, 2, 1, 1}, 6, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_THICK_THIN_THICK, 5, {2, 1, 1, 1, 2}, 7, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_DOUBLE_THICK, 3, {2, 1, 2}, 5, UQPENSTYLE_SOLID},
};

int pixelsOf(Length const& length)
{
    return truncateTo<int>(length.getValueAsUnits(UQLINEARUNITS_PX, 96));
}

struct Side {
    explicit Side(BorderStyle const& style)
        : line(style)
        , def(defOf(style))
        , width(pixelsOf(style.lineWidth()))
    {
    }
    static BORDERDEFtag const& defOf(BorderStyle const& style)
    {
        auto const* const def = std::ranges::find(DEFS, static_cast<unsigned int>(style.style()), &BORDERDEFtag::code);
        return def == std::end(DEFS) ? DEFS[0] : *def;
    }

    bool isDrawn() const { return def.code != UQBORDERSTYLE_NONE; }
    bool looksLike(Side const& other) const
    {
        // Comparing addresses is enough, as defOf() returns rows of DEFS. All kinds that are
        // missing there share the first row and so count as the same kind.
        return &def == &other.def && line.lineWidth().equals(other.line.lineWidth()) && line.borderBrush().equals(other.line.borderBrush());
    }

    // Only referred to, so the style must outlive the Side.
    BorderStyle const& line;
    BORDERDEFtag const& def;
    int width; ///< in pixels
};

/// What two sides do where they meet.
enum Corner {
    // The side that goes on reaches across the outermost line of the other one, which stops at the
    // innermost line of the first. The values are compared as a whole and not combined.
    HORIZONTAL_GOES_ON = 1,
    VERTICAL_GOES_ON = 2,
    LINES_JOIN = 4,
};

/// At the upper right and the lower left corner the lines are `mirrored`: those of one side begin at the outer edge, of the other at the
/// inner one.
Corner classifyBorderPair(Side const& verticalSide, Side const& horizontalSide, bool mirrored)
{
    constexpr int SEVERAL_LINES = UQBORDERSTYLE_DOUBLE | UQBORDERSTYLE_THICK_THIN | UQBORDERSTYLE_THIN_THICK | UQBORDERSTYLE_THIN_THICK_THIN
        | UQBORDERSTYLE_THICK_THIN_THICK | UQBORDERSTYLE_DOUBLE_THICK;
    constexpr int BROKEN_LINE_OR_NONE
        = UQBORDERSTYLE_NONE | UQBORDERSTYLE_DOTTED | UQBORDERSTYLE_DASHED | UQBORDERSTYLE_DASH_DOT | UQBORDERSTYLE_DASH_DOT_DOT;
    int const vertical = verticalSide.line.style();
    int const horizontal = horizontalSide.line.style();
    bool const isMirrorImage = (vertical == UQBORDERSTYLE_THICK_THIN && horizontal == UQBORDERSTYLE_THIN_THICK)
        || (vertical == UQBORDERSTYLE_THIN_THICK && horizontal == UQBORDERSTYLE_THICK_THIN);
    // Parts are listed from left to right and from top to bottom. At the upper right corner a
    // THIN_THICK right side therefore has its thick line outside, just like a THICK_THIN top, and
    // the lines pair up by width. At a corner that isn't mirrored, these two kinds don't join.
    if (vertical & SEVERAL_LINES && (vertical == horizontal || (mirrored && isMirrorImage)))
        return LINES_JOIN;
    // The order of the tests settles ties: where both sides are dotted, the horizontal one goes
    // on. It also does between two solid sides, by the last line.
    if (horizontal & BROKEN_LINE_OR_NONE)
        return HORIZONTAL_GOES_ON;
    return vertical & BROKEN_LINE_OR_NONE || horizontal == UQBORDERSTYLE_SINGLE ? VERTICAL_GOES_ON : HORIZONTAL_GOES_ON;
}

/// One line of a side.
struct Stripe {
    int position;
    int width;
};

/// The lines of a side whose band reaches across from one coordinate to another.
class Stripes {
public:
    // Parts with an even index are lines, those with an odd one gaps. A count of 5 gives 3 lines,
    // and the 2 of RIDGE gives 1. The six parts of a row can hold no more than the 3 lines that
    // m_stripes has room for.
    Stripes(BORDERDEFtag const& def, int from, int to)
        : m_count((def.count + 1) / 2)
    {
        // Multiplies in 64 bits before dividing, and the division drops the remainder. DOUBLE from
        // 0 to 10 has shares of 10 / 3 = 3, so its lines begin at 0 and 6, each 3 wide, and the
        // last unit of the band stays unused.
        auto const share = [&](int part) { return def.parts[part] * (1LL * to - from) / def.total; };
        long long position = from;
        for (int i = 0; i < m_count; ++i) {
            long long const width = share(2 * i);
            // A band that runs backwards gives lines of width 0. DOUBLE from 10 to 1 has shares of
            // -3, which puts its lines at 7 and 4.
            m_stripes[i] = {truncateTo<int>(position + std::min(width, 0LL)), truncateTo<int>(std::max(width, 0LL))};
            position += m_stripes[i].width + (2 * i + 1 < def.count ? share(2 * i + 1) : 0);
        }
    }

    int count() const { return m_count; }
    Stripe const* begin() const { return m_stripes; }
    Stripe const* end() const { return m_stripes + m_count; }
    /// Counted from the outer edge of the box, which is where the band begins or where it ends.
    Stripe const& fromOutside(int i, bool isOutsideFirst) const { return m_stripes[isOutsideFirst ? i : m_count - 1 - i]; }

private:
    int m_count;
    Stripe m_stripes[3];
};

/// How far a side reaches at a corner with `other`, which lies between these edges.
int endAt(Side const& other, int outerEdge, int innerEdge, Corner corner, Corner goesOn)
{
    bool const isOutside = corner == goesOn;
    // Joined lines are already drawn by joinLines() up to the inner edges, so the side begins
    // there. Next to a side that isn't drawn there is no line to reach, and the edges of its band
    // serve instead.
    if (corner == LINES_JOIN || !other.isDrawn())
        return isOutside ? outerEdge : innerEdge;
    // The side ends at the far edge of the outermost line of `other`, or at the near edge of the innermost. The middle of a line lies on
    // the first edge of its stripe. An odd width is rounded up, so that no half unit stays open.
    Stripes const lines(other.def, std::min(outerEdge, innerEdge), std::max(outerEdge, innerEdge));
    bool const isOuterFirst = outerEdge < innerEdge;
    auto const& [position, width] = lines.fromOutside(isOutside ? 0 : lines.count() - 1, isOuterFirst);
    // A left side with one line from 0 to 5 has the middle of that line at 0. A horizontal side
    // that goes on then starts at 0 - 3 = -3, and one that stops starts at 0 + 2 = 2. For a right
    // side from 95 to 100 the ends are 98 and 93.
    long long const half = (1LL * width + isOutside) / 2;
    return moved(position, isOutside == isOuterFirst ? -half : half);
}

/// Draws on one of two outputs; the other one is null.
struct Output {
    void line(int x1, int y1, int x2, int y2, Pen const& pen) const
    {
        // Only simpleVect is tested, so vect must be set when that is null.
        if (simpleVect)
            simpleVect->line(x1, y1, x2, y2, &pen);
        else
            vect->line(x1, y1, x2, y2, &pen, nullptr);
    }
    void rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush) const
    {
        if (simpleVect)
            simpleVect->rect(left, top, right, bottom, pen, brush);
        else
            vect->rect(left, top, right, bottom, pen, brush, nullptr);
    }

    UQVect* vect;
    UQSimpleVect* simpleVect;
};

/// Draws the lines of a side, each in its width.
class LinePen {
public:
    LinePen(BORDERDEFtag const& def, Brush const& brush, Output const& out)
        : m_out(out)
    {
        // Flat caps add nothing beyond the end points, so the lines end just where endAt() and
        // joinLines() put them. The width of 0 is a placeholder until draw() sets that of the
        // stripe.
        m_pen.setPen(brush, 0, 0, static_cast<UQPenStyletag>(def.penStyle), UQPENENDCAP_FLAT, UQPENJOIN_ROUND);
    }

    void draw(int x1, int y1, int x2, int y2, int width)
    {
        m_pen.setWidth(width);
        m_pen.setHeight(width);
        m_out.line(x1, y1, x2, y2, m_pen);
    }

private:
    Output m_out;
    Pen m_pen;
};

/// Draws the lines of two sides to where they meet, the outermost to the outermost.
void joinLines(BORDERDEFtag const& verticalDef, Brush const& verticalBrush, BORDERDEFtag const& horizontalDef, Brush const& horizontalBrush,
    GDIPOINTtag const& outer, GDIPOINTtag const& inner, Output const& out)
{
    bool const isLeft = outer.x < inner.x;
    bool const isTop = outer.y < inner.y;
    Stripes const across(verticalDef, std::min(outer.x, inner.x), std::max(outer.x, inner.x));
    Stripes const down(horizontalDef, std::min(outer.y, inner.y), std::max(outer.y, inner.y));
    LinePen verticalPen(verticalDef, verticalBrush, out);
    LinePen horizontalPen(horizontalDef, horizontalBrush, out);
    // Both rows must have the same number of lines, since one index serves both.
    // classifyBorderPair() lets only equal kinds or THICK_THIN with THIN_THICK join, and
    // drawCorner() passes the same row twice.
    for (int i = 0; i < across.count(); ++i) {
        Stripe const& vertical = across.fromOutside(i, isLeft);
        Stripe const& horizontal = down.fromOutside(i, isTop);
        // As far as the outer edge of the vertical line.
        long long const half = (1LL * vertical.width + 1) / 2;
        // For DOUBLE sides 9 thick with the outer corner at (0, 0), the outer lines lie at 0 and
        // the inner ones at 6, each 3 wide. The horizontal lines run from 9 to -2 and from 9 to 4.
        int const end = truncateTo<int>(vertical.position + (isLeft ? -half : half));
        horizontalPen.draw(inner.x, horizontal.position, end, horizontal.position, horizontal.width);
        // Starts at the middle of the horizontal line, which already covers the corner.
        verticalPen.draw(vertical.position, horizontal.position, vertical.position, inner.y, vertical.width);
    }
}

void renderLine(BorderStyle const& line, int left, int top, int right, int bottom, UQVect* vect, UQSimpleVect* simpleVect)
{
    if (line.style() != UQBORDERSTYLE_NONE)
        VectorBorderRenderer::render(line, line, line, line, nullptr, left, top, right, bottom, vect, simpleVect);
}

void renderBox(BoxStyle const& box, int left, int top, int right, int bottom, UQVect* vect, UQSimpleVect* simpleVect)
{
    RectBorderStyle const& border = box.border();
    LengthRect const& margin = box.margin();
    // Sorted before the margins are applied, so that the left margin goes to the smaller x even
    // when the caller swaps the corners.
    GDIRECTtag const outer = ordered({left, top, right, bottom});
    GDIRECTtag const rect = {moved(outer.left, pixelsOf(margin.left())), moved(outer.top, pixelsOf(margin.top())),
        moved(outer.right, -1LL * pixelsOf(margin.right())), moved(outer.bottom, -1LL * pixelsOf(margin.bottom()))};
    // Margins wider than the box leave nothing to draw: 6 on both sides of a width of 10 give left
    // 6 and right 4. render() would sort these edges again and draw a box from 4 to 6.
    if (border.isNull() || rect.left > rect.right || rect.top > rect.bottom)
        return;
    VectorBorderRenderer::render(border.left(), border.top(), border.right(), border.bottom(), &box.fill(), rect.left, rect.top, rect.right,
        rect.bottom, vect, simpleVect);
}

}

void VectorBorderRenderer::renderBorderFrame(BorderStyle const& line, int left, int top, int right, int bottom)
{
    // The constructors set one of the two pointers and leave the other null, as render() demands.
    renderLine(line, left, top, right, bottom, m_vect, m_simpleVect);
}

void VectorBorderRenderer::renderBorderFrame(BoxStyle const& box, int left, int top, int right, int bottom)
{
    renderBox(box, left, top, right, bottom, m_vect, m_simpleVect);
}

void VectorBorderRenderer::renderBorderFrame(BorderStyle const& line, int left, int top, int right, int bottom, UQSimpleVect& out)
{
    renderLine(line, left, top, right, bottom, nullptr, &out);
}

void VectorBorderRenderer::renderBorderFrame(BorderStyle const& line, int left, int top, int right, int bottom, UQVect& out)
{
    renderLine(line, left, top, right, bottom, &out, nullptr);
}

void VectorBorderRenderer::renderBorderFrame(BoxStyle const& box, int left, int top, int right, int bottom, UQSimpleVect& out)
{
    renderBox(box, left, top, right, bottom, nullptr, &out);
}

void VectorBorderRenderer::renderBorderFrame(BoxStyle const& box, int left, int top, int right, int bottom, UQVect& out)
{
    renderBox(box, left, top, right, bottom, &out, nullptr);
}

void VectorBorderRenderer::render(BorderStyle const& leftLine, BorderStyle const& topLine, BorderStyle const& rightLine,
    BorderStyle const& bottomLine, Brush const* fill, int x1, int y1, int x2, int y2, UQVect* vect, UQSimpleVect* simpleVect)
{
    assert(!vect != !simpleVect);
    Side const left(leftLine), top(topLine), right(rightLine), bottom(bottomLine);
    GDIRECTtag const outer = ordered({x1, y1, x2, y2});
    // A side takes up its line width here even when its kind isn't drawn.
    GDIRECTtag const inner = {moved(outer.left, left.width), moved(outer.top, top.width), moved(outer.right, -1LL * right.width),
        moved(outer.bottom, -1LL * bottom.width)};
    Output const out = {vect, simpleVect};
    // Comes before the lines, which would otherwise be covered, and before the early returns, so
    // that a box whose sides are all undrawn still gets its fill.
    if (fill && fill->style() != UQBRUSHSTYLE_NONE)
        out.rect(outer.left, outer.top, outer.right, outer.bottom, nullptr, fill);

    bool const isSingleLine = top.def.count == 1;
    // One rectangle gives mitred corners and needs no decision about them. RIDGE has a count of 2
    // and so takes the longer way below, although it draws a single line.
    if (isSingleLine && left.looksLike(top) && right.looksLike(top) && bottom.looksLike(top)) {
        if (!top.isDrawn())
            return;
        Pen pen;
        pen.setPen(
            topLine.borderBrush(), top.width, top.width, static_cast<UQPenStyletag>(top.def.penStyle), UQPENENDCAP_FLAT, UQPENJOIN_MITER);
        // The lines at the right and at the bottom are drawn at the start of their bands, as
        // drawVertical() and drawHorizontal() would do. With a width of 4 on a box from 0 to 100,
        // the rectangle reaches from 0 to 96.
        out.rect(outer.left, outer.top, inner.right, inner.bottom, &pen, nullptr);
        return;
    }

    auto const meet = [&](Side const& vertical, Side const& horizontal, bool mirrored, GDIPOINTtag const& from, GDIPOINTtag const& to) {
        Corner const corner = classifyBorderPair(vertical, horizontal, mirrored);
        // The kinds are tested as bits, so an unknown value may count as one of several lines and
        // still have no row in DEFS. Testing one side is enough: both are then the same kind, or
        // two known ones.
        if (corner == LINES_JOIN && horizontal.isDrawn())
            joinLines(vertical.def, vertical.line.borderBrush(), horizontal.def, horizontal.line.borderBrush(), from, to, out);
        return corner;
    };
    // Each call also draws its corner if the lines join there, so it must be made just once per
    // corner.
    Corner const topLeft = meet(left, top, false, {outer.left, outer.top}, {inner.left, inner.top});
    Corner const topRight = meet(right, top, true, {outer.right, outer.top}, {inner.right, inner.top});
    Corner const bottomLeft = meet(left, bottom, true, {outer.left, outer.bottom}, {inner.left, inner.bottom});
    Corner const bottomRight = meet(right, bottom, false, {outer.right, outer.bottom}, {inner.right, inner.bottom});

    auto const horizontal = [&](Side const& side, Corner atLeft, Corner atRight, int upper, int lower) {
        int const from = endAt(left, outer.left, inner.left, atLeft, HORIZONTAL_GOES_ON);
        int const to = endAt(right, outer.right, inner.right, atRight, HORIZONTAL_GOES_ON);
        if (side.isDrawn())
            drawHorizontal(side.def, from, upper, to, lower, side.line.borderBrush(), vect, simpleVect);
    };
    auto const vertical = [&](Side const& side, Corner atTop, Corner atBottom, int first, int last) {
        int const from = endAt(top, outer.top, inner.top, atTop, VERTICAL_GOES_ON);
        int const to = endAt(bottom, outer.bottom, inner.bottom, atBottom, VERTICAL_GOES_ON);
        if (side.isDrawn())
            drawVertical(side.def, first, from, last, to, side.line.borderBrush(), vect, simpleVect);
    };
    // The bands go from the smaller to the larger coordinate, hence inner before outer at the
    // bottom and at the right. THICK_THIN on all sides therefore has its thick line outside at the
    // top and left, but inside at the bottom and right. With DOUBLE sides 9 thick on a box from
    // (0, 0) to (100, 50), the horizontal lines run from 9 to 91, at 0 and 6 and at 41 and 47.
    horizontal(top, topLeft, topRight, outer.top, inner.top);
    horizontal(bottom, bottomLeft, bottomRight, inner.bottom, outer.bottom);
    vertical(left, topLeft, bottomLeft, outer.left, inner.left);
    vertical(right, topRight, bottomRight, inner.right, outer.right);
}

void VectorBorderRenderer::drawHorizontal(
    BORDERDEFtag const& def, int x1, int y1, int x2, int y2, Brush const& brush, UQVect* vect, UQSimpleVect* simpleVect)
{
    LinePen pen(def, brush, {vect, simpleVect});
    // y1 and y2 bound the band that is split into lines, while x1 and x2 are the ends of each
    // line. With y2 above y1 the lines get width 0.
    for (Stripe const& stripe : Stripes(def, y1, y2))
        pen.draw(x1, stripe.position, x2, stripe.position, stripe.width);
}

void VectorBorderRenderer::drawVertical(
    BORDERDEFtag const& def, int x1, int y1, int x2, int y2, Brush const& brush, UQVect* vect, UQSimpleVect* simpleVect)
{
    LinePen pen(def, brush, {vect, simpleVect});
    // Here x1 and x2 bound the band, and y1 and y2 are the ends.
    for (Stripe const& stripe : Stripes(def, x1, x2))
        pen.draw(stripe.position, y1, stripe.position, y2, stripe.width);
}

void VectorBorderRenderer::drawCorner(BORDERDEFtag const& def, int outerX, int outerY, int innerX, int innerY, Brush const& verticalBrush,
    Brush const& horizontalBrush, UQVect* vect, UQSimpleVect* simpleVect)
{
    // With one row for both sides the line counts agree, as joinLines() requires. Which corner it
    // is follows from how the outer point lies to the inner one.
    joinLines(def, verticalBrush, def, horizontalBrush, {outerX, outerY}, {innerX, innerY}, {vect, simpleVect});
}

}
