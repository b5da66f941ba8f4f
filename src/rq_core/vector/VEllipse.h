#pragma once

#include "rq_core/vector/VShape.h"

namespace qel {

/// An ellipse, given by its centre and the ends of its two axes. The first end gives the direction, the second only a length.
class VEllipse : public VShape {
public:
    VEllipse()
        : VEllipse(0, 0, 0, 0)
    {
    }
    VEllipse(int centreX, int centreY, int xRadius, int yRadius)
        : VEllipse(GDIPOINTtag{centreX, centreY}, xRadius, yRadius)
    {
    }
    VEllipse(GDIPOINTtag const& centre, int xRadius, int yRadius);
    VEllipse(int centreX, int centreY, int x1, int y1, int x2, int y2)
        : VEllipse(GDIPOINTtag{centreX, centreY}, GDIPOINTtag{x1, y1}, GDIPOINTtag{x2, y2})
    {
    }
    VEllipse(GDIPOINTtag const& centre, GDIPOINTtag const& axisPoint1, GDIPOINTtag const& axisPoint2)
        : VShape(nullptr, nullptr)
        , m_centre(centre)
        , m_axisPoint1(axisPoint1)
        , m_axisPoint2(axisPoint2)
    {
    }

    VEllipse* clone() const override { return new VEllipse(*this); }
    void getBoundingRect(GDIRECTtag& rectangle) const override;
    void render(UQSimpleVect& out, UQText& text) const override;

private:
    int distanceTo(GDIPOINTtag const& point) const;

    GDIPOINTtag m_centre;
    GDIPOINTtag m_axisPoint1;
    GDIPOINTtag m_axisPoint2;
};

}
