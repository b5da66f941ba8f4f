/*
 * Draws the frame of a box, with its fill, on one of two vector outputs. The public calls all lead
 * to render(), which works out the outer and inner edges and paints the fill first. Four like
 * sides of a single line become one rectangle. Otherwise each corner is classified, lines that
 * join are drawn around it, and then the four sides are drawn as far as their corners let them. A
 * table says how the width of a side is shared out between its lines and gaps.
 */
#include "vector/VectorBorderRenderer.h"

#include "iface/UQSimpleVect.h"
#include "iface/UQVect.h"
#include "style/BoxStyle.h"
#include "style/Pen.h"
#include "util/Truncate.h"

#include <algorithm>
#include <iterator>

namespace qel {

namespace {

// The parts are lines and gaps in turn, given as shares of the total. With {2, 1, 1} of 4, a side
// 8 wide has a line of 4, a gap of 2 and a line of 2. The first entry must stay first, because
// defOf() falls back on it.
constexpr BORDERDEFtag DEFS[] = {
    {UQBORDERSTYLE_NONE, 1, {0}, 1, UQPENSTYLE_NONE}, // also stands for all that are missing here
    {UQBORDERSTYLE_SOLID, 1, {1}, 1, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_DOUBLE, 3, {1, 1, 1}, 3, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_HAIRLINE, 1, {0}, 1, UQPENSTYLE_SOLID},
    {0x8, 1, {1}, 1, UQPENSTYLE_SOLID},
    {UQBORDERSTYLE_RIDGE, 2, {1, 0}, 1, UQPENSTYLE_INSIDE_FRAME},
    {UQBORDERSTYLE_DOTTED, 1, {1}, 1, UQPENSTYLE_DOT},
    {UQBORDERSTYLE_DASHED, 1, {1}, 1, UQPENSTYLE_DASH},
    {0x100, 1, {1}, 1, UQPENSTYLE_DASH_DOT},
    {0x200, 1, {1}, 1, UQPENSTYLE_DASH_DOT_DOT},
    {0x400, 3, {2, 1, 1}, 4, UQPENSTYLE_SOLID},
    {0x800, 3, {1, 1, 2}, 4, UQPENSTYLE_SOLID},
    {0x1000, 5, {1, 1, 2, 1, 1}, 6, UQPENSTYLE_SOLID},
    {0x2000, 5, {2, 1, 1, 1, 2}, 7, UQPENSTYLE_SOLID},
    {0x4000, 3, {2, 1, 2}, 5, UQPENSTYLE_SOLID},
};

BORDERDEFtag const& defOf(BorderStyle const& line)
{
    auto const* const def = std::ranges::find(DEFS, static_cast<unsigned int>(line.style()), &BORDERDEFtag::code);
    return def == std::end(DEFS) ? DEFS[0] : *def;
}

/// What two sides do where they meet.
enum Corner {
    // The horizontal side runs to the outer edge of the box, and the vertical one stops at the
    // inner edge.
    HORIZONTAL_GOES_ON = 1,
    VERTICAL_GOES_ON = 2,
    // Both sides stop at the inner edges, and drawCorner() draws what lies between.
    LINES_JOIN = 4,
};

// Styles are tested as bits. Only equal styles of several lines join: 0x400 with 0x400 does, but
// with 0x800 the horizontal side goes on. The order of the tests decides ties, so for two sides of
// 0x100 the horizontal one goes on, and for two of 0x8 the vertical one.
Corner classifyBorderPair(BorderStyle const& verticalSide, BorderStyle const& horizontalSide)
{
    constexpr int SEVERAL_LINES = 0x7C02;
    constexpr int BROKEN_LINE_OR_NONE = 0x3A1;
    int const vertical = verticalSide.style();
    int const horizontal = horizontalSide.style();
    if (vertical == horizontal && vertical & SEVERAL_LINES)
        return LINES_JOIN;
    if (horizontal & BROKEN_LINE_OR_NONE)
        return HORIZONTAL_GOES_ON;
    return vertical & BROKEN_LINE_OR_NONE || horizontal == 8 ? VERTICAL_GOES_ON : HORIZONTAL_GOES_ON;
}

int pixelWidth(BorderStyle const& line)
{
    return truncateTo<int>(line.lineWidth().getValueAsUnits(UQLINEARUNITS_PX, 96));
}

/// One line of a side.
struct Stripe {
    // The lower coordinate of the line's share of the band.
    int position;
    int width;
};

/// The lines of a side whose band reaches across from one coordinate to another.
class Stripes {
public:
    // Every second part is a line, so 5 parts make 3 lines, the most that the array holds, and 2
    // parts make one.
    Stripes(BORDERDEFtag const& def, int from, int to)
        : m_count((def.count + 1) / 2)
    {
        // Division drops the remainder: a band of 7 in thirds gives 2, 2 and 2, and the last pixel
        // stays unused at the far end. The product is taken in 64 bits so that it can't overflow.
        auto const share = [&](int part) { return def.parts[part] * (1LL * to - from) / def.total; };
        long long position = from;
        for (int i = 0; i < m_count; ++i) {
            long long const width = share(2 * i);
            // A band that runs backwards gives lines of width 0 at their lower end: one line from
            // 10 to 4 is put at 4.
            m_stripes[i] = {truncateTo<int>(position + std::min(width, 0LL)), truncateTo<int>(std::max(width, 0LL))};
            // The last line may have no gap behind it, so the part is read only if the definition
            // has one.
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

/// The one of the two outputs that is there.
struct Output {
    void line(int x1, int y1, int x2, int y2, Pen const& pen) const
    {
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
    LinePen(BORDERDEFtag const& def, Brush const& brush, UQVect* vect, UQSimpleVect* simpleVect)
        : m_out{vect, simpleVect}
    {
        m_pen.setPen(brush, 0, 0, static_cast<UQPenStyletag>(def.penStyle), UQPENENDCAP_FLAT, UQPENJOIN_ROUND);
    }

    void draw(int x1, int y1, int x2, int y2, int width)
    {
        // The lines of a side share this pen but may differ in width, so it is set anew for each.
        m_pen.setWidth(width);
        m_pen.setHeight(width);
        m_out.line(x1, y1, x2, y2, m_pen);
    }

private:
    Output m_out;
    Pen m_pen;
};

void renderLine(BorderStyle const& line, int left, int top, int right, int bottom, UQVect* vect, UQSimpleVect* simpleVect)
{
    if (line.style() != UQBORDERSTYLE_NONE)
        VectorBorderRenderer::render(line, line, line, line, nullptr, left, top, right, bottom, vect, simpleVect);
}

// With a null border nothing at all is drawn, not even the fill.
void renderBox(BoxStyle const& box, int left, int top, int right, int bottom, UQVect* vect, UQSimpleVect* simpleVect)
{
    RectBorderStyle const& border = box.border();
    if (!border.isNull())
        VectorBorderRenderer::render(
            border.left(), border.top(), border.right(), border.bottom(), &box.fill(), left, top, right, bottom, vect, simpleVect);
}

}

// This call and the next use the outputs that the renderer holds. The others draw to the one they
// are given and pass null for its counterpart.
void VectorBorderRenderer::renderBorderFrame(BorderStyle const& line, int left, int top, int right, int bottom)
{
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

void VectorBorderRenderer::render(BorderStyle const& left, BorderStyle const& top, BorderStyle const& right, BorderStyle const& bottom,
    Brush const* fill, int x1, int y1, int x2, int y2, UQVect* vect, UQSimpleVect* simpleVect)
{
    // The caller may name any two opposite corners; from here on left is not beyond right, nor top
    // beyond bottom.
    auto const [outerLeft, outerRight] = std::minmax({x1, x2});
    auto const [outerTop, outerBottom] = std::minmax({y1, y2});
    int const innerLeft = truncateTo<int>(1LL * outerLeft + pixelWidth(left));
    int const innerTop = truncateTo<int>(1LL * outerTop + pixelWidth(top));
    int const innerRight = truncateTo<int>(1LL * outerRight - pixelWidth(right));
    int const innerBottom = truncateTo<int>(1LL * outerBottom - pixelWidth(bottom));

    Output const out = {vect, simpleVect};
    // The fill reaches to the outer edges and comes first, so it shows in the gaps between border
    // lines and the lines lie on top.
    if (fill && fill->style() != UQBRUSHSTYLE_NONE)
        out.rect(outerLeft, outerTop, outerRight, outerBottom, nullptr, fill);

    BORDERDEFtag const& topDef = defOf(top);
    // Definitions are compared by address, so all styles missing from the table count as alike,
    // and as no border.
    auto const isLikeTop = [&](BorderStyle const& side) {
        return &defOf(side) == &topDef && side.lineWidth().equals(top.lineWidth()) && side.borderBrush().equals(top.borderBrush());
    };
    // One pen can't draw lines with gaps between them, so sides of more than one part go the long
    // way even if they are all alike.
    if (topDef.count == 1 && isLikeTop(left) && isLikeTop(right) && isLikeTop(bottom)) {
        if (topDef.code == UQBORDERSTYLE_NONE)
            return;
        Pen pen;
        pen.setPen(top.borderBrush(), pixelWidth(top), pixelWidth(top), static_cast<UQPenStyletag>(topDef.penStyle), UQPENENDCAP_FLAT,
            UQPENJOIN_MITER);
        // Right and bottom are the inner edges because a line is placed by the lower coordinate of
        // its band. In a box from 0 to 100 with a width of 2 the right line is at 98, just where
        // drawVertical() would put it.
        out.rect(outerLeft, outerTop, innerRight, innerBottom, &pen, nullptr);
        return;
    }

    // The vertical side comes first in each pair; swapped, the wrong side would go on.
    Corner const topLeft = classifyBorderPair(left, top);
    Corner const topRight = classifyBorderPair(right, top);
    Corner const bottomLeft = classifyBorderPair(left, bottom);
    Corner const bottomRight = classifyBorderPair(right, bottom);
    auto const join
        = [&](Corner corner, BorderStyle const& vertical, BorderStyle const& horizontal, int outerX, int outerY, int innerX, int innerY) {
              // Joining sides have the same style, so the definition of the horizontal one serves
              // for both, while each keeps its own brush.
              if (corner == LINES_JOIN && defOf(horizontal).code != UQBORDERSTYLE_NONE)
                  drawCorner(defOf(horizontal), outerX, outerY, innerX, innerY, vertical.borderBrush(), horizontal.borderBrush(), vect,
                      simpleVect);
          };
    join(topLeft, left, top, outerLeft, outerTop, innerLeft, innerTop);
    join(topRight, right, top, outerRight, outerTop, innerRight, innerTop);
    join(bottomLeft, left, bottom, outerLeft, outerBottom, innerLeft, innerBottom);
    join(bottomRight, right, bottom, outerRight, outerBottom, innerRight, innerBottom);

    // An end goes to the outer edge only if this side goes on there. At joined lines it stops at
    // the inner edge, where the lines of drawCorner() start.
    auto const horizontal = [&](BorderStyle const& side, Corner atLeft, Corner atRight, int from, int to) {
        if (defOf(side).code != UQBORDERSTYLE_NONE)
            drawHorizontal(defOf(side), atLeft == HORIZONTAL_GOES_ON ? outerLeft : innerLeft, from,
                atRight == HORIZONTAL_GOES_ON ? outerRight : innerRight, to, side.borderBrush(), vect, simpleVect);
    };
    auto const vertical = [&](BorderStyle const& side, Corner atTop, Corner atBottom, int from, int to) {
        if (defOf(side).code != UQBORDERSTYLE_NONE)
            drawVertical(defOf(side), from, atTop == VERTICAL_GOES_ON ? outerTop : innerTop, to,
                atBottom == VERTICAL_GOES_ON ? outerBottom : innerBottom, side.borderBrush(), vect, simpleVect);
    };
    // The bands are given in rising order on all sides, so parts count from the top or the left.
    // With {2, 1, 1} the thick line is outermost at the top and left, but innermost at the bottom
    // and right.
    horizontal(top, topLeft, topRight, outerTop, innerTop);
    horizontal(bottom, bottomLeft, bottomRight, innerBottom, outerBottom);
    vertical(left, topLeft, bottomLeft, outerLeft, innerLeft);
    vertical(right, topRight, bottomRight, innerRight, outerRight);
}

void VectorBorderRenderer::drawHorizontal(
    BORDERDEFtag const& def, int x1, int y1, int x2, int y2, Brush const& brush, UQVect* vect, UQSimpleVect* simpleVect)
{
    LinePen pen(def, brush, vect, simpleVect);
    // The band lies between y1 and y2, and x1 and x2 are the ends of each line.
    for (Stripe const& stripe : Stripes(def, y1, y2))
        pen.draw(x1, stripe.position, x2, stripe.position, stripe.width);
}

void VectorBorderRenderer::drawVertical(
    BORDERDEFtag const& def, int x1, int y1, int x2, int y2, Brush const& brush, UQVect* vect, UQSimpleVect* simpleVect)
{
    LinePen pen(def, brush, vect, simpleVect);
    for (Stripe const& stripe : Stripes(def, x1, x2))
        pen.draw(stripe.position, y1, stripe.position, y2, stripe.width);
}

// Pairs the lines of both sides from the outside in, and draws each pair as an angle open towards
// the inner corner. With thirds, outer corner (0, 0) and inner corner (6, 6), the lines are at 0
// and 4, each 2 wide. The outer horizontal line runs from x 6 to -1, the inner one from 6 to 3.
void VectorBorderRenderer::drawCorner(BORDERDEFtag const& def, int outerX, int outerY, int innerX, int innerY, Brush const& verticalBrush,
    Brush const& horizontalBrush, UQVect* vect, UQSimpleVect* simpleVect)
{
    bool const isLeft = outerX < innerX;
    bool const isTop = outerY < innerY;
    // Rising order matches the bands of the sides, so the lines meet those of drawHorizontal() and
    // drawVertical() even where thick and thin ones differ.
    Stripes const across(def, std::min(outerX, innerX), std::max(outerX, innerX));
    Stripes const down(def, std::min(outerY, innerY), std::max(outerY, innerY));
    LinePen verticalPen(def, verticalBrush, vect, simpleVect);
    LinePen horizontalPen(def, horizontalBrush, vect, simpleVect);
    // Both sets come from the same definition and so have the same count, whatever the widths of
    // the two sides.
    for (int i = 0; i < across.count(); ++i) {
        // At a right or bottom corner the outermost line is the last of its set, so the index is
        // turned round there.
        Stripe const& vertical = across.fromOutside(i, isLeft);
        Stripe const& horizontal = down.fromOutside(i, isTop);
        // The horizontal line ends where the outer edge of the vertical one is.
        int const half = (vertical.width + 1) / 2;
        horizontalPen.draw(innerX, horizontal.position, vertical.position + (isLeft ? -half : half), horizontal.position, horizontal.width);
        verticalPen.draw(vertical.position, horizontal.position, vertical.position, innerY, vertical.width);
    }
}

}
