#pragma once

#include "rq_core/vector/Poly.h"

namespace qel {

/// A path in double precision that takes curves as rows of points. How many points a curve gets is up to the caller.
class DPoly : public Poly<QELDPOINTtag, double> {
public:
    using Poly::addPoints;
    void addPoints(GDIPOINTtag const* points, int count);
    /// With its ends the curve gets `count` points, but never less than two.
    void addQuadBezier(GDIPOINTtag const& start, GDIPOINTtag const& control, GDIPOINTtag const& end, int count);
    /// The same; only a straight curve gets no more than its ends, and those not again where the subpath ends there already.
    void addCubicBezier(
        GDIPOINTtag const& start, GDIPOINTtag const& control1, GDIPOINTtag const& control2, GDIPOINTtag const& end, int count);

    /// By the even-odd rule, with each subpath closed.
    bool pointInPoly(GDIPOINTtag const& point) const;
};

}
