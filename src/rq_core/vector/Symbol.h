#pragma once

#include "rq_core/vector/StyledPoly.h"

namespace qel {

/// A small drawing that is used again and again, such as a sign on a map:
///
///     Symbol flag;
///     flag.setBrush(&red); // before the points, or they aren't drawn
///     flag.addPoint(0, 0, false);
///     flag.addPoint(20, 5, false);
///     flag.addPoint(0, 10, false);
///     flag.render(300, 200, nullptr, out);
///
/// In a tree of shapes it draws nothing.
class Symbol : public StyledPoly {
public:
    void reset() override;

    /// The rectangle that was set. getBoundingRect() measures the points.
    GDIRECTtag const& boundingRect() const { return m_boundingRect; }
    void setBoundingRect(int left, int top, int right, int bottom) { m_boundingRect = {left, top, right, bottom}; }

    /// A polygon for each part of a subpath that has one look. Points in front of the first setPen() or setBrush() are left out. The
    /// transforms, which may be null, apply before the way to (x, y).
    void render(int x, int y, TransformStack const* transforms, UQSimpleVect& out) const;
    void render(UQSimpleVect&, UQText&) const override { }

private:
    // Not used here, but sibling libraries are compiled for this layout.
    int m_reservedA = -1;
    int m_reservedB = -1;
    GDIRECTtag m_boundingRect = {};
};

}
