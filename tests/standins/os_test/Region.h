#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"

#include <algorithm>
#include <tuple>
#include <vector>

namespace device {

/// In pixels. The centre of a pixel lies at its whole coordinates.
struct Point {
    double x;
    double y;
};
using Points = std::vector<Point>;

/// Pixels side by side, without `right`.
struct Run {
    int y;
    int left;
    int right;
};

/// A set of pixels: runs by row and column that neither overlap nor touch.
class Region {
public:
    Region() = default;
    /// Without the right and bottom edge. A rectangle with exchanged corners is empty.
    explicit Region(GDIRECTtag const& rectangle);
    static Region combine(Region const& first, Region const& second, GDICOMBINEMODE mode);

    std::vector<Run> const& runs() const { return m_runs; }
    /// Calls `visit` with each part of `run` that lies in the region.
    template<typename Visit>
    void forEachWithin(Run const& run, Visit visit) const
    {
        auto const isBefore = [](Run const& a, Run const& b) { return std::tie(a.y, a.right) <= std::tie(b.y, b.left); };
        for (auto i = std::lower_bound(m_runs.begin(), m_runs.end(), run, isBefore);
            i != m_runs.end() && i->y == run.y && i->left < run.right; ++i)
            visit(Run{run.y, std::max(run.left, i->left), std::min(run.right, i->right)});
    }

private:
    friend class Crossings;

    std::vector<Run> m_runs;
};

/// The places where rows of pixel centres enter and leave shapes. They give the pixels inside.
class Crossings {
public:
    /// A closed outline. Where several overlap, the fill mode decides.
    void addOutline(Points const& points) { addOutline(points, 1); }
    /// The same for a part of a greater shape: whichever way it runs round, all parts together are filled with GDIPOLYFILLMODE_WINDING.
    void addPart(Points const& points);
    void addRun(Run const& run, int layer = 0);

    Region filled(GDIPOLYFILLMODE mode) &&;

private:
    friend class Region;

    struct Crossing {
        int y;
        int x;
        int layer;
        int step;
    };

    void addOutline(Points const& points, int step);
    /// `isInside` is told how deep a pixel lies in layer 0 and in layer 1.
    template<typename IsInside>
    Region where(IsInside isInside) &&;

    std::vector<Crossing> m_crossings;
};

}
