#pragma once

#include "rq_core/scene3d/Extents3D.h"
#include "rq_core/scene3d/Plane3D.h"

#include <limits>
#include <optional>
#include <vector>

namespace qel {

class Figure3D;

/// On which sides of a plane a figure has corners. 0 means that it lies in the plane.
enum Sides : int {
    SIDE_FRONT = 1,
    SIDE_BACK = 2,
    SIDE_BOTH = SIDE_FRONT | SIDE_BACK,
};

/// What BSPNode needs to know of a figure again and again.
struct FlatFigure {
    static constexpr int CORNERS = 4; ///< Few figures have more.

    explicit FlatFigure(Figure3D& source);

    Extents3D extents() const;
    /// Whether all corners are as close to the plane as `tolerance`.
    bool isFlat(float tolerance) const;

    Figure3D* figure;
    int fixedSides = 0; ///< SIDE_FRONT for texts, which are in front of every plane. They have no corners here.
    Point3D corners[CORNERS];
    std::vector<Point3D> moreCorners;
    float size = 0;               ///< From the first corner to the farthest.
    std::optional<Plane3D> plane; ///< It faces the viewer. Lines, texts and figures that lack one of its corners have none.
    int planeNumber = 0;          ///< Flat figures in the same plane have the same number.
};

/// A plane across an axis, which is a unit vector.
struct Gap {
    Point3D axis;
    float position; ///< the distance from the origin
};

/// The corners of figures, laid out so that a processor can compare several with a plane at once.
class CornerTable {
public:
    struct Counts {
        int inFront = 0;
        int behind = 0;
        int spanning = 0;
    };

    /// Empties the table and makes room for `count` figures. What lies closer to a plane than `tolerance` is on it.
    void clear(int count, float tolerance);
    void add(FlatFigure const& figure);
    /// Finds the sides of all figures but `exception`. Stops early when more than `limit` are on both sides.
    Counts compare(Plane3D const& plane, int exception, int limit);
    /// The Sides of a figure, as the last compare() found them.
    int sides(int i) const { return m_sides[i]; }
    /// Finds a plane across one of the axes that has figures on both sides and cuts none, if there is one. It may touch figures.
    std::optional<Gap> findGap(std::vector<Point3D> const& axes);

private:
    struct Corner {
        int figure;
        Point3D point;
    };

    /// From where to where a figure reaches along an axis.
    struct Span {
        float min = std::numeric_limits<float>::infinity();
        float max = -std::numeric_limits<float>::infinity();
    };

    void findSides(Plane3D const& plane, int begin, int end);
    void findSpans(Point3D const& axis);
    bool isCovered(Span const& all);

    float m_tolerance = 0;
    int m_count = 0;
    std::vector<float> m_coordinates[3 * FlatFigure::CORNERS]; ///< x of the first corner of all figures, y of the first corner, ...
    std::vector<Corner> m_moreCorners;                         ///< the fifth corners and so on, figure by figure
    std::vector<int> m_fixedSides;
    std::vector<int> m_sides;
    std::vector<Span> m_spans;  ///< of the figures that have one: texts don't
    std::vector<int> m_changes; ///< for isCovered()
};

}
