#pragma once

#include "rq_core/util/Geometry.h"
#include "rq_core/util/Math.h"
#include "rq_core/util/Truncate.h"
#include "rq_core/vector/VArc.h"

#include <algorithm>
#include <limits>
#include <new>
#include <type_traits>

namespace qel {

/// Collects the points of polygons, with arcs and ellipses turned into short lines:
///
///     Poly<GDIPOINTtag, int> shape;
///     shape.addPoint(0, 0, false);
///     shape.addArc(arc, 360); // a line for each degree
///     out.polygon(shape.points(), shape.pointCount(), &pen, &brush); // a UQSimpleVect
///
/// The points may be cut into subpaths, which polyPolygon() draws. A Poly draws nothing by itself, not even in a tree of shapes. For many
/// polygons use one and reset() it: that keeps its memory.
template<typename Point, typename Coordinate>
class Poly : public VShape {
public:
    Poly()
        : VShape(nullptr, nullptr)
    {
    }
    /// Leaves out style and texts.
    Poly(Poly const& other);

    /// A plain polygon, also of a derived class.
    Poly* clone() const override { return new Poly(*this); }
    /// Between the outermost points.
    void getBoundingRect(GDIRECTtag& rectangle) const override;
    void render(UQSimpleVect&, UQText&) const override { }
    /// Takes all points away.
    virtual void reset();

    // Null before the first point. Adding points may move them to another address.
    Point* points() { return m_points.get(); }
    Point const* points() const { return m_points.get(); }
    int pointCount() const { return m_pointCount; }
    int const* subpathLengths() const { return m_subpathLengths.get(); }
    int subpathCount() const { return m_subpathCount; }

    /// With `skipDuplicate` a point is left out if the subpath ends there already.
    void addPoint(Coordinate x, Coordinate y, bool skipDuplicate);
    /// Adds `count` points for the caller to fill in, and returns the first; null when `count` is below 1.
    Point* addPoints(int count);
    /// Small arcs get fewer lines, see VArc::segmentCount().
    void addArc(VArc const& arc, int segmentsPerTurn);
    /// Adds a subpath of its own. The flags have no effect.
    void addEllipse(int centreX, int centreY, int xRadius, int yRadius, bool, bool, int segmentsPerTurn);
    /// The next point begins a new subpath. One with a single point is dropped.
    void closeSubpath();

protected:
    /// Makes room for `more` elements behind those in use: `first` at first, later twice as many as before.
    template<typename T>
    static void grow(std::unique_ptr<T[]>& array, int& capacity, int used, int more, int first);

private:
    template<typename T>
    static std::unique_ptr<T[]> copyOf(std::unique_ptr<T[]> const& array, int count);

    std::unique_ptr<Point[]> m_points;
    int m_pointCapacity = 0;
    int m_pointCount = 0;
    std::unique_ptr<int[]> m_subpathLengths;
    int m_subpathCapacity = 0;
    int m_subpathCount = 0;
    bool m_newSubpath = true; ///< The next point begins one.
};

template<typename Point, typename Coordinate>
Poly<Point, Coordinate>::Poly(Poly const& other)
    : VShape(nullptr, nullptr)
    , m_points(copyOf(other.m_points, other.m_pointCount))
    , m_pointCapacity(other.m_pointCount)
    , m_pointCount(other.m_pointCount)
    , m_subpathLengths(copyOf(other.m_subpathLengths, other.m_subpathCount))
    , m_subpathCapacity(other.m_subpathCount)
    , m_subpathCount(other.m_subpathCount)
    , m_newSubpath(other.m_newSubpath)
{
}

template<typename Point, typename Coordinate>
void Poly<Point, Coordinate>::getBoundingRect(GDIRECTtag& rectangle) const
{
    rectangle = {};
    if (m_pointCount == 0)
        return;
    Coordinate left = m_points[0].x, right = left;
    Coordinate top = m_points[0].y, bottom = top;
    for (int i = 1; i < m_pointCount; ++i) {
        left = std::min(left, m_points[i].x);
        top = std::min(top, m_points[i].y);
        right = std::max(right, m_points[i].x);
        bottom = std::max(bottom, m_points[i].y);
    }
    rectangle = {truncateTo<int>(left), truncateTo<int>(top), truncateTo<int>(right), truncateTo<int>(bottom)};
}

template<typename Point, typename Coordinate>
void Poly<Point, Coordinate>::reset()
{
    m_pointCount = 0;
    m_subpathCount = 0;
    m_newSubpath = true;
}

template<typename Point, typename Coordinate>
inline void Poly<Point, Coordinate>::addPoint(Coordinate x, Coordinate y, bool skipDuplicate)
{
    Point const point = {x, y};
    if (skipDuplicate && !m_newSubpath && m_pointCount > 0 && m_points[m_pointCount - 1] == point)
        return;
    *addPoints(1) = point;
}

template<typename Point, typename Coordinate>
inline Point* Poly<Point, Coordinate>::addPoints(int count)
{
    if (count < 1)
        return nullptr;
    grow(m_points, m_pointCapacity, m_pointCount, count, 256);
    if (m_newSubpath || m_subpathCount == 0) {
        grow(m_subpathLengths, m_subpathCapacity, m_subpathCount, 1, 32);
        m_subpathLengths[m_subpathCount++] = 0;
        m_newSubpath = false;
    }
    m_subpathLengths[m_subpathCount - 1] += count;
    Point* const added = &m_points[m_pointCount];
    m_pointCount += count;
    return added;
}

template<typename Point, typename Coordinate>
void Poly<Point, Coordinate>::addArc(VArc const& arc, int segmentsPerTurn)
{
    if (arc.isStraight()) {
        addPoint(arc.startPoint().x, arc.startPoint().y, true);
        addPoint(arc.endPoint().x, arc.endPoint().y, true);
        return;
    }
    GDIPOINTtag const centre = arc.centre();
    if (arc.xRadius() == 0 && arc.yRadius() == 0) {
        addPoint(centre.x, centre.y, true);
        return;
    }
    int const segments = arc.segmentCount(segmentsPerTurn);
    if (segments < 1)
        return;

    // Pixels depend on the last bit: all of this is in single precision, in this order.
    auto const xRadius = static_cast<float>(arc.xRadius());
    auto const yRadius = static_cast<float>(arc.yRadius());
    float const rotation = arc.rotation();
    float const start = Geometry::ellipseAngle(xRadius, yRadius, arc.startAngle() - rotation);
    float turn = Geometry::ellipseAngle(xRadius, yRadius, arc.endAngle() - rotation) - start;
    if (arc.sweep() > 0 ? turn < 0 : turn > 0)
        turn = -turn;
    float const cosine = Math::cos(rotation);
    float const sine = Math::sin(rotation);
    auto const from = [](int middle, float offset) {
        if constexpr (std::is_floating_point_v<Coordinate>)
            return middle + Coordinate{offset};
        else
            return truncateTo<Coordinate>(middle + truncateTo<long long>(offset));
    };
    Point* const points = addPoints(segments + 1);
    for (int i = 0; i <= segments; ++i) {
        float const angle = static_cast<float>(i) * turn / static_cast<float>(segments) + start;
        float const x = Math::cos(angle) * xRadius;
        float const y = Math::sin(angle) * yRadius;
        points[i] = {from(centre.x, cosine * x - sine * y), from(centre.y, sine * x + cosine * y)};
    }
}

template<typename Point, typename Coordinate>
void Poly<Point, Coordinate>::addEllipse(int centreX, int centreY, int xRadius, int yRadius, bool, bool, int segmentsPerTurn)
{
    closeSubpath();
    GDIRECTtag const rect = VArc::rectAround({centreX, centreY}, xRadius, yRadius);
    addArc(VArc(rect, 0, Math::PI, 0, false), segmentsPerTurn);
    addArc(VArc(rect, Math::PI, Math::TWO_PI, 0, false), segmentsPerTurn);
    closeSubpath();
}

template<typename Point, typename Coordinate>
void Poly<Point, Coordinate>::closeSubpath()
{
    if (!m_newSubpath && m_subpathCount > 0 && m_subpathLengths[m_subpathCount - 1] < 2)
        m_pointCount -= m_subpathLengths[--m_subpathCount];
    m_newSubpath = true;
}

template<typename Point, typename Coordinate>
template<typename T>
inline void Poly<Point, Coordinate>::grow(std::unique_ptr<T[]>& array, int& capacity, int used, int more, int first)
{
    long long const need = static_cast<long long>(used) + more;
    if (need <= capacity)
        return;
    long long wanted = capacity > 0 ? 2LL * capacity : first;
    while (wanted < need)
        wanted *= 2;
    if (wanted > std::numeric_limits<int>::max())
        throw std::bad_array_new_length();
    std::unique_ptr<T[]> larger(new T[static_cast<std::size_t>(wanted)]);
    std::copy_n(array.get(), used, larger.get());
    array = std::move(larger);
    capacity = static_cast<int>(wanted);
}

template<typename Point, typename Coordinate>
template<typename T>
std::unique_ptr<T[]> Poly<Point, Coordinate>::copyOf(std::unique_ptr<T[]> const& array, int count)
{
    if (count == 0)
        return nullptr;
    std::unique_ptr<T[]> copy(new T[static_cast<std::size_t>(count)]);
    std::copy_n(array.get(), count, copy.get());
    return copy;
}

}
