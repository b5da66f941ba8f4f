#pragma once

#include "rq_core/scene3d/Extents3D.h"
#include "rq_core/scene3d/Plane3D.h"

#include <optional>
#include <vector>

namespace qel {

class Figure3D;

/// The sides of a plane on which a figure has corners, as a set. Empty: it lies in the plane.
enum Sides : int {
    SIDE_FRONT = 1,
    SIDE_BACK = 2,
    SIDE_BOTH = SIDE_FRONT | SIDE_BACK,
};

/// What sorting asks of a figure again and again.
struct FlatFigure {
    static constexpr int CORNERS = 4; ///< More are rare.

    explicit FlatFigure(Figure3D& source);

    Extents3D extents() const;
    /// From the plane, which must be there. Signed: the viewer stands on the positive side.
    float distanceOf(Point3D const& point) const { return Point3D::dotProduct(plane->normal.world, point) - plane->d; }
    /// Whether all corners are as close to the plane as `tolerance`.
    bool isFlat(float tolerance) const;

    Figure3D* figure;
    int fixedSides = 0; ///< those on which it is for every plane
    Point3D corners[CORNERS];
    std::vector<Point3D> moreCorners;
    std::optional<Plane3D> plane; ///< By which others can be divided. It faces the viewer.
    int planeNumber = 0;          ///< Flat figures in the same plane have the same.
};

/// Figures, laid out so that several are compared with a plane at once.
class CornerTable {
public:
    struct Counts {
        int inFront = 0;
        int behind = 0;
        int spanning = 0;
    };

    /// What lies closer to a plane than `tolerance` is on it.
    void clear(float tolerance);
    void add(FlatFigure const& figure);
    /// Finds the sides of all figures but one; `plane` must have a plane. Stops early when more than `limit` are on both sides.
    Counts compare(FlatFigure const& plane, int exception, int limit);
    /// As the last comparison found them.
    int sides(int i) const { return m_sides[i]; }

private:
    struct Corner {
        int figure;
        Point3D point;
    };

    void findSides(FlatFigure const& plane, int begin, int end);

    float m_tolerance = 0;
    std::vector<float> m_coordinates[3 * FlatFigure::CORNERS]; ///< the first x of all figures, the first y, ...
    std::vector<Corner> m_moreCorners;                         ///< figure by figure
    std::vector<int> m_fixedSides;
    std::vector<int> m_sides;
};

}
