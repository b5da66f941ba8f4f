#pragma once

#include "rq_core/geometry/coordinates.h"
#include "rq_core/vector/Poly.h"

namespace qel {

/// For renderers of shape programs: keeps the current point and the path that is being built, and calls the `draw` functions of the
/// renderer with what has to be drawn.
class MarkerPath {
public:
    void begin()
    {
        m_points.reset();
        m_isOpen = true;
    }

    /// Calls `draw(points, counts, polygonCount)` if there is anything to draw.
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

    /// Inside a path only the path moves: the current point, which is the centre of ellipses, stays where it is.
    void moveTo(int x, int y)
    {
        if (m_isOpen) {
            m_points.closeSubpath();
            m_points.addPoint(x, y, false);
        } else {
            m_current = {x, y};
        }
    }

    /// Outside a path calls `draw(x1, y1, x2, y2)`.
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

    /// Around the current point. Outside a path calls `draw(centerX, centerY, radiusX, radiusY)`.
    template<typename Draw>
    void ellipse(int radiusX, int radiusY, Draw draw)
    {
        addEllipse(m_current, radiusX, radiusY, draw);
    }

    /// An ellipse in the box between the current point and this one; `draw` as in ellipse().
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
