#pragma once

#include "rq_core/geometry/coordinates.h"
#include "rq_core/vector/Poly.h"

namespace qel {

/// Where the renderer of a shape program stands: the current point, and the path that it builds. What is to be drawn goes to functions of
/// the renderer.
class MarkerPath {
public:
    void begin()
    {
        m_points.reset();
        m_isOpen = true;
    }

    /// `draw(points, counts, polygonCount)`, if there is anything to draw.
    template<typename Draw>
    void end(Draw draw)
    {
        if (m_points.pointCount() > 1) {
            draw(m_points.points(), reinterpret_cast<unsigned int const*>(m_points.subpathLengths()),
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

    /// `draw(x1, y1, x2, y2)` outside a path.
    template<typename Draw>
    void lineTo(int x, int y, Draw draw)
    {
        if (m_isOpen) {
            m_points.addPoint(x, y, true);
            return;
        }
        draw(m_current.x, m_current.y, x, y);
        m_current = {x, y};
    }

    /// `draw(centerX, centerY, radiusX, radiusY)` outside a path.
    template<typename Draw>
    void ellipse(int radiusX, int radiusY, Draw draw)
    {
        addEllipse(m_current, radiusX, radiusY, draw);
    }

    /// The same between the current point and this one.
    template<typename Draw>
    void ellipseTo(int x, int y, Draw draw)
    {
        auto const radius = [](int a, int b) { return static_cast<int>(std::abs(1LL * a - b) / 2); };
        addEllipse({middle(m_current.x, x), middle(m_current.y, y)}, radius(m_current.x, x), radius(m_current.y, y), draw);
        m_current = {x, y};
    }

private:
    template<typename Draw>
    void addEllipse(GDIPOINTtag const& center, int radiusX, int radiusY, Draw draw)
    {
        // Markers are small.
        constexpr int SEGMENTS_PER_TURN = 16;
        if (m_isOpen)
            m_points.addEllipse(center.x, center.y, radiusX, radiusY, false, false, SEGMENTS_PER_TURN);
        else
            draw(center.x, center.y, radiusX, radiusY);
    }

    Poly<GDIPOINTtag, int> m_points;
    bool m_isOpen = false;
    GDIPOINTtag m_current{};
};

}
