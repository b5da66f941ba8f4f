#pragma once

#include "rq_core/vector/Poly.h"

namespace qel {

/// A path in double precision, with Bézier curves turned into short lines:
///
///     DPoly drop;
///     drop.addCubicBezier({50, 0}, {-50, 100}, {150, 100}, {50, 0}, 40); // 40 points
///     bool const isInside = drop.pointInPoly({50, 40});
class DPoly : public Poly<QELDPOINTtag, double> {
public:
    using Poly::addPoints;
    void addPoints(GDIPOINTtag const* points, int count);
    /// The curve gets `count` points, both ends included, but at least two.
    void addQuadBezier(GDIPOINTtag const& start, GDIPOINTtag const& control, GDIPOINTtag const& end, int count);
    /// As addQuadBezier(). But if both control points lie on the ends next to them, only the ends are added, and the start only if the path
    /// isn't there already.
    void addCubicBezier(
        GDIPOINTtag const& start, GDIPOINTtag const& control1, GDIPOINTtag const& control2, GDIPOINTtag const& end, int count);

    /// By the even-odd rule, with each subpath closed.
    bool pointInPoly(GDIPOINTtag const& point) const;
};

}
