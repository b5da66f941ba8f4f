/*
 * Keeps both ends of a line in the order given, for drawing and measuring; the other constructors
 * lead to the one that takes two points, which hands VShape the pen and no brush.
 */
#pragma once

#include "rq_core/vector/VShape.h"

namespace qel {

/// A straight line.
class VLine : public VShape {
public:
    // Without a pen the line takes that of its group.

    explicit VLine(Pen const* pen)
        : VLine(0, 0, 0, 0, pen)
    {
    }
    VLine(GDIPOINTtag const& from, GDIPOINTtag const& to, Pen const* pen)
        : VShape(pen, nullptr)
        , m_from(from)
        , m_to(to)
    {
    }
    VLine(int x1, int y1, int x2, int y2, Pen const* pen)
        : VLine({x1, y1}, {x2, y2}, pen)
    {
    }

    VLine* clone() const override { return new VLine(*this); }
    void getBoundingRect(GDIRECTtag& rectangle) const override;
    void render(UQSimpleVect& out, UQText& text) const override;

private:
    GDIPOINTtag m_from;
    GDIPOINTtag m_to;
};

}
