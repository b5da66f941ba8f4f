#pragma once

#include "rq_core/style/Marker.h"
#include "rq_core/vector/MarkerPath.h"

namespace qel {

class UQSimpleVect;
class UQVect;

/// Draws a marker onto a vector stream or a simple output:
///
///     MarkerToVect renderer(marker, out);
///     renderer.setPen(Pen(0u)); // or marker.setPen(): without a pen there is no outline
///     for (GDIPOINTtag const& point : points)
///         marker.render(renderer, point.x, point.y);
///
/// Marker, output and transforms must outlive the renderer.
class MarkerToVect : public VectorShapeRenderer {
public:
    /// The transforms are handed on with each call of the stream, and may be null.
    MarkerToVect(Marker const& marker, UQVect& out, TransformStack* transforms);
    MarkerToVect(Marker const& marker, UQSimpleVect& out);

    // These replace the marker's own pen and brush. Only markers with SOC_MARKER_FILLED use a brush.
    void setPen(Pen const& pen);
    void setBrush(Brush const& brush);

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
    Pen const* pen() const;
    Brush const* brush() const;
    auto drawEllipse() const;

    Marker const* m_marker;
    UQVect* m_vect = nullptr;
    TransformStack* m_transforms = nullptr;
    UQSimpleVect* m_simpleVect = nullptr;
    Pen m_ownPen;
    bool m_useOwnPen = false;
    bool m_penSelected = false;
    Brush m_ownBrush;
    bool m_useOwnBrush = false;
    bool m_brushSelected = false;
    MarkerPath m_path;
};

}
