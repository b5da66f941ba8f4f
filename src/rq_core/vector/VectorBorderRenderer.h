#pragma once

#include "rq_core/style/BorderRenderer.h"

namespace qel {

class Brush;
class UQSimpleVect;
class UQVect;

struct BORDERDEFtag;

/// Draws borders as lines onto a vector stream or a simple output, which must outlive the renderer:
///
///     VectorBorderRenderer(out).renderBorderFrame(box, 0, 0, 200, 100); // a BoxStyle, or one BorderStyle for all sides
///
/// The margins of a box stay free, and a box without any border isn't filled either. Lines of an unknown kind are left out. The middle of
/// each line lies on the left or upper edge of its stripe, so a border stands half a line further left and up than the fill.
class VectorBorderRenderer : public BorderRenderer {
public:
    explicit VectorBorderRenderer(UQVect& out)
        : m_vect(&out)
    {
    }
    explicit VectorBorderRenderer(UQSimpleVect& out)
        : m_simpleVect(&out)
    {
    }

    void renderBorderFrame(BorderStyle const& line, int left, int top, int right, int bottom) override;
    void renderBorderFrame(BoxStyle const& box, int left, int top, int right, int bottom) override;

    static void renderBorderFrame(BorderStyle const& line, int left, int top, int right, int bottom, UQSimpleVect& out);
    static void renderBorderFrame(BorderStyle const& line, int left, int top, int right, int bottom, UQVect& out);
    static void renderBorderFrame(BoxStyle const& box, int left, int top, int right, int bottom, UQSimpleVect& out);
    static void renderBorderFrame(BoxStyle const& box, int left, int top, int right, int bottom, UQVect& out);

    // In the following one of the two outputs is null.

    /// The corners may come in any order, and `fill` may be null.
    static void render(BorderStyle const& left, BorderStyle const& top, BorderStyle const& right, BorderStyle const& bottom,
        Brush const* fill, int x1, int y1, int x2, int y2, UQVect* vect, UQSimpleVect* simpleVect);
    /// The lines of one side, in the band between two corners.
    static void drawHorizontal(
        BORDERDEFtag const& def, int x1, int y1, int x2, int y2, Brush const& brush, UQVect* vect, UQSimpleVect* simpleVect);
    static void drawVertical(
        BORDERDEFtag const& def, int x1, int y1, int x2, int y2, Brush const& brush, UQVect* vect, UQSimpleVect* simpleVect);
    /// Joins the lines of two sides, the outermost with the outermost. The square reaches from the corner of the box inwards.
    static void drawCorner(BORDERDEFtag const& def, int outerX, int outerY, int innerX, int innerY, Brush const& verticalBrush,
        Brush const& horizontalBrush, UQVect* vect, UQSimpleVect* simpleVect);

private:
    UQVect* m_vect = nullptr;
    UQSimpleVect* m_simpleVect = nullptr;
};

/// How the lines of a kind of border share its thickness.
struct BORDERDEFtag {
    unsigned int code; ///< UQBorderStyletag
    int count;         ///< of the parts in use
    short parts[6];    ///< a line, the gap behind it, the next line and so on, from left to right or from top to bottom
    int total;         ///< of all parts
    int penStyle;      ///< UQPenStyletag
};
static_assert(sizeof(BORDERDEFtag) == 28);

}
