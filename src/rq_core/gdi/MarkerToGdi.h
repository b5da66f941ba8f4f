#pragma once

#include "rq_core/geometry/VectorShape.h"
#include "rq_core/vector/MarkerPath.h"

namespace qel {

class Brush;
class GdiLayer;
class Pen;

/// Draws markers and other shape programs on a layer:
///
///     MarkerToGdi renderer(*layer, &pen, &brush);
///     Marker const diamond(Marker::SOC_MARKER_DIAMOND, 12); // Marker.h
///     for (GDIPOINTtag const& point : points)
///         diamond.render(renderer, point.x, point.y);
///
/// Pen and brush, which may be null, are used for every kind of marker, also without SOC_MARKER_FILLED. They and the layer must outlive the
/// renderer. In mapping modes whose y runs upwards markers stand on their heads.
class MarkerToGdi : public VectorShapeRenderer {
public:
    MarkerToGdi(GdiLayer& layer, Pen const* pen, Brush const* brush);

    void beginShape() override { }
    /// Also draws a path that is still open.
    void endShape() override { endPath(); }
    void selectPen(int choice) override { m_penSelected = choice == 0; }
    void setPenEndcap(UQPenEndcaptag) override { }
    void setPenJoin(UQPenJointag) override { }
    void selectBrush(int choice) override { m_brushSelected = choice == 0; }
    void beginPath() override { m_path.begin(); }
    void endPath() override;
    void moveTo(int x, int y) override { m_path.moveTo(x, y); }
    void lineTo(int x, int y) override;
    void ellipse(int xRadius, int yRadius) override;
    void ellipseTo(int x, int y) override;

private:
    Pen const* pen() const { return m_penSelected ? m_pen : nullptr; }
    Brush const* brush() const { return m_brushSelected ? m_brush : nullptr; }
    void drawLine(int x1, int y1, int x2, int y2) const;
    auto drawEllipse() const;

    Pen const* m_pen;
    Brush const* m_brush;
    GdiLayer* m_layer;
    bool m_penSelected = false;
    bool m_brushSelected = false;
    MarkerPath m_path;
};

}
