#pragma once

#include "rq_core/geometry/ShapeProgram.h"
#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/Object.h"

namespace qel {

class VectorShapeRenderer;

/// A small shape that is kept as a program: a line end, a marker, or one of your own.
///
///     class Flag : public VectorShape {
///     public:
///         VECTORSHAPEDEFtag const* shapeDef() const override
///         {
///             using namespace shape;
///             static constexpr VECTORSHAPEDEFtag program[]
///                 = {PEN, BRUSH, BEGIN_PATH, move(0, 0), line(0, -20), line(12, -14), line(0, -8), END_PATH, END};
///             return program;
///         }
///     };
///
///     MarkerToGdi renderer(*layer, &pen, &brush); // gdi/MarkerToGdi.h
///     Flag().render(renderer, 100, 50);
class VectorShape : public Object2 {
public:
    /// Null when there is nothing to draw.
    virtual VECTORSHAPEDEFtag const* shapeDef() const = 0;

    /// Drives the renderer through the program, with all points moved by (dx, dy).
    void render(VectorShapeRenderer& renderer, int dx, int dy) const;
    /// Around the ends of all lines and the corners of ellipseTo(); an ellipse given by its radii doesn't count.
    GDIRECTtag boundingBox() const;
    /// The size of the bounding box, both edges included. Either pointer may be null.
    void defaultSize(int* width, int* height) const;
};

/// Draws a shape program: VectorShape::render() calls one function for each record. A choice of 0 selects the pen or brush, any other none.
class VectorShapeRenderer {
public:
    virtual ~VectorShapeRenderer() = default;
    virtual void beginShape() = 0;
    virtual void endShape() = 0;
    virtual void selectPen(int choice) = 0;
    virtual void setPenEndcap(UQPenEndcaptag endcap) = 0;
    virtual void setPenJoin(UQPenJointag join) = 0;
    virtual void selectBrush(int choice) = 0;
    virtual void beginPath() = 0;
    virtual void endPath() = 0;
    virtual void moveTo(int x, int y) = 0;
    virtual void lineTo(int x, int y) = 0;
    virtual void ellipse(int xRadius, int yRadius) = 0;
    virtual void ellipseTo(int x, int y) = 0;
};

}
