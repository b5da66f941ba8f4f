/*
 * Tells on which side of a plane the figures of a set lie, and looks for gaps between them where a
 * plane cuts none. A FlatFigure takes the corners and the plane from a figure; clear() and then
 * add() copy the corners into the table, which compare() and findGap() read. The first corners lie
 * in columns, one for each coordinate, and the rest in a list sorted by figure. Both searches use
 * the same tolerance, so a gap that is found also divides the figures for compare().
 */
#include "rq_core/scene3d/CornerTable.h"

#include "rq_core/scene3d/Figure3D.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace qel {

/// Whether the figure counts as in front of every plane, wherever its vertices lie. Texts do.
static bool isAlwaysInFront(Figure3D& figure)
{
    auto const setRelations = [&](int relation) {
        for (int i = 0, count = figure.vertexCount(); i < count; ++i)
            figure.vertexAt(i).relation = relation;
    };
    // A figure that reports being in front although its vertices are all marked as behind doesn't
    // go by its vertices. The test overwrites their relations and leaves them unknown.
    setRelations(RELATION_BEHIND);
    bool const isInFront = figure.vertexRelationship() == RELATION_IN_FRONT;
    setRelations(RELATION_UNKNOWN);
    return isInFront;
}

/// Makes the plane of a figure go through corners that lie far apart. It was made through the first ones, and on a curve these are so close
/// to each other that rounding tilts it.
static void steadyPlane(Plane3D& plane, Figure3D& figure)
{
    auto const farthest = [&](auto distanceOf) {
        float most = 0;
        Vertex3D* result = plane.p0;
        for (int i = 0, count = figure.vertexCount(); i < count; ++i) {
            float const distance = distanceOf(figure.vertexAt(i).world);
            if (distance > most && std::isfinite(distance)) {
                most = distance;
                result = &figure.vertexAt(i);
            }
        }
        return result;
    };
    // Kept as a copy, because calculateWorldNormal() replaces it and the direction is needed for
    // the test below.
    Point3D const normal = plane.normal.world;
    Point3D const start = plane.p0->world;
    plane.p1 = farthest([&](Point3D const& corner) { return corner.distanceToPoint(start); });
    Point3D const way = plane.p1->world - start;
    // The length of the product is the distance from the line p0-p1 times the length of `way`,
    // which is the same for all corners. With way (4, 0, 0) and a corner at (1, 3, 0) from the
    // start it is 12, for a distance of 3.
    plane.p2 = farthest([&](Point3D const& corner) { return Point3D::crossProduct(way, corner - start).vectorLength(); });
    // The new corners may run the other way round, which would swap front and back. Exchanging two
    // of them restores the old direction.
    if (plane.calculateWorldNormal() && Point3D::dotProduct(plane.normal.world, normal) < 0) {
        std::swap(plane.p1, plane.p2);
        plane.calculateWorldNormal();
    }
}

FlatFigure::FlatFigure(Figure3D& source)
    : figure(&source)
{
    int const count = source.vertexCount();
    if (count > 2 && source.plane() && source.plane()->normal.world.isFinite())
        plane = source.plane()->normal.aligned.z < 0 ? source.plane()->turnedRound() : *source.plane();
    if (plane && count > CORNERS)
        steadyPlane(*plane, source);
    // Corners that are missing are not numbers, and so on no side of any plane.
    constexpr float NOWHERE = std::numeric_limits<float>::quiet_NaN();
    std::fill_n(corners, CORNERS, Point3D{NOWHERE, NOWHERE, NOWHERE});
    if (isAlwaysInFront(source)) {
        // The corners stay missing, so this is the only side that compare() finds, and findSpans()
        // drops the figure.
        fixedSides = SIDE_FRONT;
        return;
    }
    for (int i = 0; i < count; ++i) {
        Point3D const& corner = source.vertexAt(i).world;
        // The slot of a corner that isn't finite stays missing, and the later ones keep their
        // places.
        if (!corner.isFinite())
            continue;
        size = std::max(size, corner.distanceToPoint(source.vertexAt(0).world));
        if (i < CORNERS)
            corners[i] = corner;
        else
            moreCorners.push_back(corner);
    }
}

Extents3D FlatFigure::extents() const
{
    Extents3D extents;
    for (Point3D const& corner : corners)
        extents += corner;
    for (Point3D const& corner : moreCorners)
        extents += corner;
    return extents;
}

bool FlatFigure::isFlat(float tolerance) const
{
    // Missing corners are never off, since comparisons with NaN are false. The plane is tested
    // before this is first called.
    auto const isOff = [&](Point3D const& corner) { return std::abs(plane->distanceOf(corner)) > tolerance; };
    return plane && std::none_of(std::begin(corners), std::end(corners), isOff)
        && std::none_of(moreCorners.begin(), moreCorners.end(), isOff);
}

void CornerTable::clear(int count, float tolerance)
{
    // `count` is the room for add(), which writes by index and doesn't grow the columns.
    m_tolerance = tolerance;
    m_count = 0;
    for (auto& column : m_coordinates)
        column.resize(static_cast<std::size_t>(count));
    m_moreCorners.clear();
    m_fixedSides.resize(static_cast<std::size_t>(count));
}

void CornerTable::add(FlatFigure const& figure)
{
    // The figures are added in order, so this list is sorted by figure, which compare() relies on.
    for (Point3D const& corner : figure.moreCorners)
        m_moreCorners.push_back({m_count, corner});
    auto* column = m_coordinates;
    for (auto const& [x, y, z] : figure.corners) {
        (*column++)[m_count] = x;
        (*column++)[m_count] = y;
        (*column++)[m_count] = z;
    }
    m_fixedSides[m_count++] = figure.fixedSides;
}

void CornerTable::findSides(Plane3D const& plane, int begin, int end)
{
    auto const [nx, ny, nz] = plane.normal.world;
    float const d = plane.d;
    float const tolerance = m_tolerance;
    float const* columns[3 * FlatFigure::CORNERS];
    std::transform(std::begin(m_coordinates), std::end(m_coordinates), columns, [](auto const& column) { return column.data(); });
    int const* const fixedSides = m_fixedSides.data();
    int* const sides = m_sides.data();
    for (int i = begin; i < end; ++i) {
        // Starting from 0 leaves a figure within the tolerance on no side. With a tolerance of
        // 0.1, distances of -0.05 and 0.3 give only the front. For a missing corner both
        // comparisons are false and the values stay.
        float lowest = 0;
        float highest = 0;
        for (int c = 0; c < 3 * FlatFigure::CORNERS; c += 3) {
            float const distance = nx * columns[c][i] + ny * columns[c + 1][i] + nz * columns[c + 2][i] - d;
            lowest = distance < lowest ? distance : lowest;
            highest = distance > highest ? distance : highest;
        }
        sides[i] = fixedSides[i] | (highest > tolerance ? SIDE_FRONT : 0) | (lowest < -tolerance ? SIDE_BACK : 0);
    }
}

CornerTable::Counts CornerTable::compare(Plane3D const& plane, int exception, int limit)
{
    // Once more than `limit` figures span the plane, the counts cover only the blocks done so far.
    // The figure with the index `exception` is counted nowhere, nor are figures that lie in the
    // plane.
    m_sides.resize(m_fixedSides.size());
    Counts counts;
    auto corner = m_moreCorners.begin();
    // In growing blocks, since most planes exceed the limit after a few figures.
    for (int begin = 0, block = 16; begin < m_count && counts.spanning <= limit; begin += block, block *= 2) {
        int const end = std::min(begin + block, m_count);
        findSides(plane, begin, end);
        // The position in the list carries over from block to block, so it is walked once.
        for (; corner != m_moreCorners.end() && corner->figure < end; ++corner) {
            float const distance = plane.distanceOf(corner->point);
            m_sides[corner->figure] |= distance > m_tolerance ? SIDE_FRONT : distance < -m_tolerance ? SIDE_BACK : 0;
        }
        // Comes after both sources of sides, or a further corner could bring the figure back into
        // the counts.
        if (exception >= begin && exception < end)
            m_sides[exception] = 0;
        int const* const sides = m_sides.data();
        for (int i = begin; i < end; ++i) {
            counts.inFront += sides[i] == SIDE_FRONT;
            counts.behind += sides[i] == SIDE_BACK;
            counts.spanning += sides[i] == SIDE_BOTH;
        }
    }
    return counts;
}

void CornerTable::findSpans(Point3D const& axis)
{
    // Restores the entries that the last call erased.
    m_spans.resize(m_fixedSides.size());
    auto const [ax, ay, az] = axis;
    float const* columns[3 * FlatFigure::CORNERS];
    std::transform(std::begin(m_coordinates), std::end(m_coordinates), columns, [](auto const& column) { return column.data(); });
    Span* const spans = m_spans.data();
    for (int i = 0; i < m_count; ++i) {
        Span span;
        for (int c = 0; c < 3 * FlatFigure::CORNERS; c += 3) {
            float const position = ax * columns[c][i] + ay * columns[c + 1][i] + az * columns[c + 2][i];
            span.min = position < span.min ? position : span.min;
            span.max = position > span.max ? position : span.max;
        }
        spans[i] = span;
    }
    for (auto const& [figure, point] : m_moreCorners) {
        float const position = Point3D::dotProduct(axis, point);
        spans[figure] = {std::min(spans[figure].min, position), std::max(spans[figure].max, position)};
    }
    // A span that has seen a corner has min <= max, so these have none. They go last, because
    // afterwards an index no longer tells the figure.
    std::erase_if(m_spans, [](Span const& span) { return span.min > span.max; });
}

/// Whether each part of the axis lies within a span, so that there can't be a gap. Where figures overlap everywhere, this finds it out much
/// faster than sorting.
bool CornerTable::isCovered(Span const& all)
{
    // A plane has a figure on both sides only where it is more than the tolerance inside the span.
    // So the spans and the whole range are shortened by it at both ends.
    double const begin = 1.0 * all.min + m_tolerance;
    double const length = 1.0 * all.max - m_tolerance - begin;
    // False only means that nothing is proved; findGap() then sorts and looks closely.
    if (!(length > m_tolerance))
        return false;
    int const parts = std::min(m_count, 1024);
    double const partsPerUnit = parts / length;
    // How many more spans cover a part than the one before it.
    m_changes.assign(static_cast<std::size_t>(parts) + 1, 0);
    for (auto const& [min, max] : m_spans) {
        if (!(min < max))
            continue;
        double const first = (1.0 * min + m_tolerance - begin) * partsPerUnit;
        double const end = (1.0 * max - m_tolerance - begin) * partsPerUnit;
        // Only parts that are covered entirely count. With 5 parts on a length of 10, a shortened
        // span from 3 to 8 gives 1.5 and 4, so parts 2 and 3.
        int const firstPart = first > 0 ? static_cast<int>(first) + 1 : 0;
        // Rounding could put the end just below the last part, which would then never be covered.
        int const endPart = max == all.max ? parts : static_cast<int>(end);
        if (firstPart < endPart) {
            ++m_changes[firstPart];
            --m_changes[endPart];
        }
    }
    int spans = 0;
    // The running sum is the number of spans over a part. The last entry only takes the ends and
    // is no part.
    return std::all_of(m_changes.begin(), m_changes.end() - 1, [&](int change) { return (spans += change) > 0; });
}

std::optional<Gap> CornerTable::findGap(std::vector<Point3D> const& axes)
{
    std::optional<Gap> best;
    int fewest = 0; // figures on the emptier side of the best gap
    for (Point3D const& axis : axes) {
        // A third of the figures on the emptier side is good enough to skip the other axes: 3 of
        // 9, for example.
        if (3 * fewest >= m_count)
            break;
        findSpans(axis);
        Span all;
        for (Span const& span : m_spans)
            all = {std::min(all.min, span.min), std::max(all.max, span.max)};
        if (isCovered(all))
            continue;
        int const count = static_cast<int>(m_spans.size());
        std::sort(m_spans.begin(), m_spans.end(), [](Span const& a, Span const& b) { return a.min < b.min; });
        // The farthest end of the spans before i. With a tolerance of 0.1 and spans 0 to 2, 1 to 3
        // and 5 to 6, it is 3 at the last one, which starts beyond it: a gap at 3 with two figures
        // behind and one in front.
        float reach = all.min;
        for (int i = 0; i < count; ++i) {
            // These are the distances by which compare() finds the sides, so both will have figures.
            bool const isGap = m_spans[i].min - reach >= -m_tolerance && all.min - reach < -m_tolerance && all.max - reach > m_tolerance;
            if (isGap && std::min(i, count - i) > fewest) {
                fewest = std::min(i, count - i);
                best = {axis, reach};
            }
            // The spans are sorted by their start, so an earlier one may reach farther than this
            // one.
            reach = std::max(reach, m_spans[i].max);
        }
    }
    return best;
}

}
