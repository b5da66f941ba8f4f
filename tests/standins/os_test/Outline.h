#pragma once

#include "Region.h"

namespace device {

/// What a pen follows and a brush fills.
struct Outline {
    Points points;
    bool isClosed = true;
    /// A curve comes as points that are about a pixel apart.
    bool isCurved = false;
};

/// The pixels inside all of them together.
Region inside(std::vector<Outline> const& outlines, GDIPOLYFILLMODE mode);

struct Nib {
    UQPenStyletag style = UQPENSTYLE_SOLID;
    UQPenEndcaptag endCap = UQPENENDCAP_ROUND;
    UQPenJointag join = UQPENJOIN_ROUND;
    int width = 1; ///< in pixels
};

/// The pixels that a pen covers. The last pixel of an open outline stays free.
Region along(std::vector<Outline> const& outlines, Nib const& nib);

/// An ellipse around a centre.
struct Ellipse {
    Point center;
    double radiusX;
    double radiusY;

    /// Adds the points from one angle to another, in radians from the right downwards.
    void addArc(Points& points, double from, double to) const;
    /// Where the line from the centre to the point meets the ellipse.
    double angleTowards(Point const& point) const;
};

}
