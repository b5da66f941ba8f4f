#pragma once

#include "rq_core/style/LineEndStyle.h"
#include "rq_core/vector/Poly.h"

namespace qel {

class Pen;
class TransformStack;

/// Makes the head of a line, such as an arrowhead, as a polygon at its place:
///
///     Poly<GDIPOINTtag, int> line, head; // `line` has its points already
///     Pen headPen(pen);                  // Pen.h
///     LineEndToPoly(*pen.lineEnd()).renderLineEnd(line, head, headPen, 1, false, false);
///     out.polygon(head.points(), head.pointCount(), &headPen, &pen.brush()); // a UQSimpleVect
///
/// pen.lineEnd() is null for a line without a head. Draw the line afterwards: it may be shorter now. The style must outlive the renderer,
/// which can be used for any number of lines.
class LineEndToPoly : public VectorShapeRenderer {
public:
    explicit LineEndToPoly(LineEndStyle const& style)
        : m_style(&style)
    {
    }
    LineEndToPoly(LineEndToPoly const& other)
        : LineEndToPoly(*other.m_style)
    {
    }
    LineEndToPoly& operator=(LineEndToPoly const&) = delete;

    /// Puts the head into `arrow`, which must be empty. A head of size 1 is 72 units thick plus the width of the pen, which suits lines in
    /// twips. `scale` makes it larger or smaller: heads out of documents need about 0.1 when you draw in pixels. With the flag
    /// SOLINEEND_SHORTENS_LINE the line ends at the head afterwards, but goes on to the tip of an open arrow or a slash. The pen becomes
    /// the one to draw the head with: solid, with the head's own cap and join; so give a copy of the line's. The last two arguments have no
    /// effect.
    void renderLineStart(Poly<GDIPOINTtag, int>& line, Poly<GDIPOINTtag, int>& arrow, Pen& pen, float scale, bool, bool);
    void renderLineEnd(Poly<GDIPOINTtag, int>& line, Poly<GDIPOINTtag, int>& arrow, Pen& pen, float scale, bool, bool);
    /// Adds the transforms that bring a head from (0, 0) to (x, y), turned by `angle` if the style allows that.
    void buildTransform(TransformStack& transforms, int x, int y, int, int thickness, float angle) const;

    // The style's program calls these while a head is made. Don't call them yourself.

    void beginShape() override { }
    void endShape() override { }
    void selectPen(int) override { }
    void setPenEndcap(UQPenEndcaptag endcap) override;
    void setPenJoin(UQPenJointag join) override;
    void selectBrush(int) override { }
    void beginPath() override { }
    void endPath() override;
    void moveTo(int x, int y) override;
    void lineTo(int x, int y) override;
    void ellipse(int xRadius, int yRadius) override;
    void ellipseTo(int x, int y) override;

private:
    /// A head with its tip at (0, 0). Its coordinates are rounded last: if they were turned afterwards, small heads would lose their shape.
    using Head = Poly<QELDPOINTtag, double>;

    void renderTip(Poly<GDIPOINTtag, int>& line, bool isStart, Poly<GDIPOINTtag, int>& arrow, Pen& pen, float scale);
    void drawHead(Head& head, Pen& pen, float scale);
    /// How far from the tip the line goes on behind the head.
    int insetOf(Head const& head) const;
    /// Puts the head into `arrow`, with its tip at that of the line, which goes on in the direction of `way`.
    void placeHead(Head& head, GDIPOINTtag const& tip, QELDPOINTtag const& way, int inset, Poly<GDIPOINTtag, int>& arrow) const;
    void addEllipse(QELDPOINTtag const& centre, double xRadius, double yRadius);
    QELDPOINTtag scaled(int x, int y) const;

    LineEndStyle const* m_style;
    Head* m_target = nullptr;
    Pen* m_pen = nullptr;
    float m_scaleX = 0;
    float m_scaleY = 0;
    QELDPOINTtag m_current = {};
    bool m_pendingMove = false;
};

}
