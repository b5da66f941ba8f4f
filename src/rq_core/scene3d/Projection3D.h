#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/scene3d/Matrix3D.h"

namespace qel {

class FigureSet3D;
class Scene3D;

/// From where a scene is looked at. Scene3D.h shows how one uses it.
///
/// Set `flipY`, since the y of pages grows downwards. Without a flip, as at first, and also with both flips, you see the far sides of
/// solids instead of the near ones, and zsort() and bspSort() give opposite orders. What is said here of directions holds for `flipY`. The
/// x axis runs to the right, y upwards and z away from the viewer.
class Projection3D {
public:
    /// The view from the front.
    Projection3D() = default;
    Projection3D(Projection3D const&) = default;
    Projection3D& operator=(Projection3D const&) = default;
    virtual ~Projection3D() = default;

    // Each setter replaces the view that was set before. Only the perspective stays: to end it set `perspective` to 0.

    /// From the front, and from above by a positive angle.
    void setFrontView(float radians);
    // In spite of their names these two look from the left and from below. From the right it is setPerspective(0, 0, 900), from above
    // setPerspective(0, 900, 0).
    void setRightView();
    void setTopView();
    /// From a corner, such as UQProjectionOctanttag(1). 1 to 4 look from above: 1 from the front and the right, 2 from the front and the
    /// left, 3 from behind and the right, 4 from behind and the left. 5 to 8 look from the same corners, but from below. Any other gives
    /// the view from the front.
    void setIsometric(UQProjectionOctanttag octant);
    // In spite of their names these two are the view from the front.
    void setDimetric(UQProjectionOctanttag) { viewMatrix.setIdentity(); }
    void setTrimetric(UQProjectionOctanttag) { viewMatrix.setIdentity(); }

    // These look from the front and draw the depth at a slant. Octants have no effect.

    /// Depth runs upwards by half the sine of `a`, and to the right by half the sine of `b`, in tenths of a degree.
    void setOblique(int a, int b);
    /// Depth runs to the upper right, at half its length.
    void setCabinet(UQProjectionOctanttag octant);
    /// Depth runs to the upper right, at its full length.
    void setCavalier(UQProjectionOctanttag octant);

    /// From above by `elevation` and from the right by `rotation`, in tenths of a degree. `perspective` is the viewing angle in degrees, up
    /// to 100; 0 gives a view without perspective.
    void setPerspective(int perspective, int elevation, int rotation);

    /// What the flips do to a scene, or null when none is set. It is good until the next call.
    Matrix3D* getFlipMatrix(Scene3D& scene);
    /// Places the whole scene in the view, removes from the set what can't be seen from here and lights the rest.
    void calculate(FigureSet3D& set);
    /// Only lights the set, as calculate() does.
    void calculateLighting(FigureSet3D& set);

    bool flipX = false;
    bool flipY = false;
    Matrix3D flipMatrix;
    Matrix3D viewMatrix;
    int perspective = 0;
    int elevation = 0;
    int rotation = 0;
};

}
