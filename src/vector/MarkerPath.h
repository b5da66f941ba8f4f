#pragma once

#include "vector/Poly.h"

namespace qel {

/// Where the renderer of a shape program stands: the current point, and the path that it builds. What is to be drawn goes to functions of the
/// renderer.
class MarkerPath {
public:
    void begin()
    {
        m_points.reset();
        m_isOpen = true;
    }

    /// `polyPolygon(points, counts, polygonCount)`, if there is anything to draw.
    template<typename PolyPolygon>
    void end(PolyPolygon polyPolygon)
    {
        if (m_points.pointCount() > 1) {
            polyPolygon(m_points.points(), reinterpret_cast<unsigned int const*>(m_points.subpathLengths()),
                static_cast<unsigned int>(m_points.subpathCount()));
        }
        m_points.reset();
        m_isOpen = false;
    }

    /// In a path the current point, the centre of ellipses, stays where it is.
    void moveTo(int x, int y)
    {
        if (m_isOpen) {
            m_points.closeSubpath();
            m_points.addPoint(x, y, false);
        } else {
            m_current = {x, y};
        }
    }

    /// `line(x1, y1, x2, y2)` outside a path.
    template<typename Line>
    void lineTo(int x, int y, Line line)
    {
        if (m_isOpen) {
            m_points.addPoint(x, y, true);
            return;
        }
        line(m_current.x, m_current.y, x, y);
        m_current = {x, y};
    }

    /// `ellipse(centerX, centerY, radiusX, radiusY)` outside a path.
    template<typename Ellipse>
    void ellipse(int radiusX, int radiusY, Ellipse ellipse)
    {
        addEllipse(m_current, radiusX, radiusY, ellipse);
    }

    /// The same between the current point and this one.
    template<typename Ellipse>
    void ellipseTo(int x, int y, Ellipse ellipse)
    {
        auto const middle = [](int a, int b) { return static_cast<int>((1LL * a + b) / 2); };
        auto const radius = [](int a, int b) { return static_cast<int>(std::abs(1LL * a - b) / 2); };
        addEllipse({middle(m_current.x, x), middle(m_current.y, y)}, radius(m_current.x, x), radius(m_current.y, y), ellipse);
        m_current = {x, y};
    }

private:
    template<typename Ellipse>
    void addEllipse(GDIPOINTtag const& center, int radiusX, int radiusY, Ellipse ellipse)
    {
        // Markers are small.
        constexpr int SEGMENTS_PER_TURN = 16;
        if (m_isOpen)
            m_points.addEllipse(center.x, center.y, radiusX, radiusY, false, false, SEGMENTS_PER_TURN);
        else
            ellipse(center.x, center.y, radiusX, radiusY);
    }

    Poly<GDIPOINTtag, int> m_points;
    bool m_isOpen = false;
    GDIPOINTtag m_current{};
};

}
