#include "rq_core/scene3d/CornerTable.h"

#include "rq_core/scene3d/Figure3D.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <limits>

namespace qel {

/// Some kinds of figures lie in front of every plane, whatever their vertices say.
static bool isAlwaysInFront(Figure3D& figure)
{
    auto const setRelations = [&](int relation) {
        for (int i = 0, count = figure.vertexCount(); i < count; ++i)
            figure.vertexAt(i).relation = relation;
    };
    setRelations(RELATION_BEHIND);
    bool const isInFront = figure.vertexRelationship() == RELATION_IN_FRONT;
    setRelations(RELATION_UNKNOWN);
    return isInFront;
}

FlatFigure::FlatFigure(Figure3D& source)
    : figure(&source)
{
    int const count = source.vertexCount();
    if (count > 2 && source.plane())
        plane = source.plane()->normal.aligned.z < 0 ? source.plane()->turnedRound() : *source.plane();
    // What isn't a number lies on no side.
    constexpr float NOWHERE = std::numeric_limits<float>::quiet_NaN();
    std::fill_n(corners, CORNERS, Point3D{NOWHERE, NOWHERE, NOWHERE});
    if (isAlwaysInFront(source)) {
        fixedSides = SIDE_FRONT;
        return;
    }
    for (int i = 0; i < std::min(count, CORNERS); ++i)
        corners[i] = source.vertexAt(i).world;
    for (int i = CORNERS; i < count; ++i)
        moreCorners.push_back(source.vertexAt(i).world);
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
    auto const isOff = [&](Point3D const& corner) { return std::abs(distanceOf(corner)) > tolerance; };
    return plane && std::none_of(std::begin(corners), std::end(corners), isOff)
        && std::none_of(moreCorners.begin(), moreCorners.end(), isOff);
}

void CornerTable::clear(float tolerance)
{
    m_tolerance = tolerance;
    for (auto& column : m_coordinates)
        column.clear();
    m_moreCorners.clear();
    m_fixedSides.clear();
}

void CornerTable::add(FlatFigure const& figure)
{
    for (Point3D const& corner : figure.moreCorners)
        m_moreCorners.push_back({static_cast<int>(m_fixedSides.size()), corner});
    auto* column = m_coordinates;
    for (auto const& [x, y, z] : figure.corners) {
        (column++)->push_back(x);
        (column++)->push_back(y);
        (column++)->push_back(z);
    }
    m_fixedSides.push_back(figure.fixedSides);
}

void CornerTable::findSides(FlatFigure const& plane, int begin, int end)
{
    auto const [nx, ny, nz] = plane.plane->normal.world;
    float const d = plane.plane->d;
    float const tolerance = m_tolerance;
    float const* columns[3 * FlatFigure::CORNERS];
    std::transform(std::begin(m_coordinates), std::end(m_coordinates), columns, [](auto const& column) { return column.data(); });
    int const* const fixedSides = m_fixedSides.data();
    int* const sides = m_sides.data();
    for (int i = begin; i < end; ++i) {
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

CornerTable::Counts CornerTable::compare(FlatFigure const& plane, int exception, int limit)
{
    assert(plane.plane);
    int const count = static_cast<int>(m_fixedSides.size());
    m_sides.resize(m_fixedSides.size());
    Counts counts;
    auto corner = m_moreCorners.begin();
    // Most planes are given up after a few figures.
    for (int begin = 0, block = 16; begin < count && counts.spanning <= limit; begin += block, block *= 2) {
        int const end = std::min(begin + block, count);
        findSides(plane, begin, end);
        for (; corner != m_moreCorners.end() && corner->figure < end; ++corner) {
            float const distance = plane.distanceOf(corner->point);
            m_sides[corner->figure] |= distance > m_tolerance ? SIDE_FRONT : distance < -m_tolerance ? SIDE_BACK : 0;
        }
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

}
