/*
 * Computes sets of pixels by scanning rows. Shapes and runs are broken into crossings, each of
 * which changes the depth of a layer at one place of a row. Sorting them and adding up the depths
 * then gives runs in order, whether for a fill mode or for combining two regions.
 */
#include "Region.h"

#include <cmath>

namespace device {

namespace {

/// No device reaches further.
constexpr int FARTHEST = 32767;

/// The first pixel at or behind a place.
int firstPixel(double place)
{
    // Limiting comes before the cast, since a double beyond an int's range has no defined result,
    // and it also bounds the rows of an outline. 2 stays 2, and 2.1 becomes 3.
    return static_cast<int>(std::ceil(std::clamp<double>(place, -FARTHEST, FARTHEST)));
}

}

Region::Region(GDIRECTtag const& rectangle)
{
    if (rectangle.left >= rectangle.right)
        return;
    // Each row makes a run, so the rows are limited to keep a huge rectangle from filling the
    // memory.
    for (int y = std::max(rectangle.top, -FARTHEST), end = std::min(rectangle.bottom, FARTHEST); y < end; ++y)
        m_runs.push_back({y, rectangle.left, rectangle.right});
}

Region Region::combine(Region const& first, Region const& second, GDICOMBINEMODE mode)
{
    if (mode == GDICOMBINEMODE_COPY)
        return first;
    Crossings crossings;
    for (Run const& run : first.m_runs)
        crossings.addRun(run, 0);
    for (Run const& run : second.m_runs)
        crossings.addRun(run, 1);
    // Each region has its own layer, so that the modes can tell them apart. No mode accepts a
    // pixel outside both, as where() requires.
    return std::move(crossings).where([=](bool inFirst, bool inSecond) {
        switch (mode) {
        case GDICOMBINEMODE_INTERSECT:
            return inFirst && inSecond;
        case GDICOMBINEMODE_UNION:
            return inFirst || inSecond;
        case GDICOMBINEMODE_XOR:
            return inFirst != inSecond;
        default:
            return inFirst && !inSecond;
        }
    });
}

void Crossings::addRun(Run const& run, int layer)
{
    m_crossings.push_back({run.y, run.left, layer, 1});
    m_crossings.push_back({run.y, run.right, layer, -1});
}

void Crossings::addOutline(Points const& points, int step)
{
    for (std::size_t i = 0; i < points.size(); ++i) {
        Point top = points[i];
        Point bottom = points[(i + 1) % points.size()];
        // Taken before the swap, as it records which way the outline ran.
        int const direction = top.y < bottom.y ? step : -step;
        // Always from the top, so that neighbours which share an edge leave no gap.
        if (top.y > bottom.y)
            std::swap(top, bottom);
        // The row at the bottom end is left to the next edge, so a shared corner counts once. An
        // edge from (0, 0) to (4, 2) crosses row 0 at 0 and row 1 at 2. Level edges have no rows,
        // and so never divide by their height of 0.
        for (int y = firstPixel(top.y), end = firstPixel(bottom.y); y < end; ++y)
            m_crossings.push_back({y, firstPixel(top.x + (y - top.y) * (bottom.x - top.x) / (bottom.y - top.y)), 0, direction});
    }
}

void Crossings::addPart(Points const& points)
{
    // Twice the area, whose sign tells which way the part runs round. Turning the step with it
    // gives all parts the same sign of depth, so that overlaps can't cancel out.
    double area = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        Point const& next = points[(i + 1) % points.size()];
        area += points[i].x * next.y - next.x * points[i].y;
    }
    addOutline(points, area < 0 ? -1 : 1);
}

template<typename IsInside>
Region Crossings::where(IsInside isInside) &&
{
    std::sort(m_crossings.begin(), m_crossings.end(),
        [](Crossing const& a, Crossing const& b) { return std::tie(a.y, a.x) < std::tie(b.y, b.x); });
    Region region;
    int depths[2]{};
    bool wasInside = false;
    for (auto crossing = m_crossings.begin(); crossing != m_crossings.end();) {
        auto const [y, x, layer, step] = *crossing;
        // All steps at one place are added before asking, so runs 0 to 5 and 5 to 9 merge into
        // one. The steps of a row add up to 0, which is why the depths needn't be reset.
        // `isInside` must refuse depths of 0, or a run would reach into the next row.
        for (; crossing != m_crossings.end() && crossing->y == y && crossing->x == x; ++crossing)
            depths[crossing->layer] += crossing->step;
        bool const isNowInside = isInside(depths[0], depths[1]);
        if (isNowInside && !wasInside)
            region.m_runs.push_back({y, x, x});
        else if (wasInside && !isNowInside)
            region.m_runs.back().right = x;
        wasInside = isNowInside;
    }
    return region;
}

Region Crossings::filled(GDIPOLYFILLMODE mode) &&
{
    // Depths may be negative, and then an odd one leaves -1, hence the comparison with 0.
    return std::move(*this).where([=](int depth, int) { return mode == GDIPOLYFILLMODE_WINDING ? depth != 0 : depth % 2 != 0; });
}

}
