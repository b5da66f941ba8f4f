#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/scene3d/Matrix3D.h"

namespace qel {

class FigureSet3D;
class Scene3D;

/// How a scene is looked at. Each setter replaces the view as a whole.
///
/// Set exactly one flip, `flipY` for pages whose y grows downwards. The viewer stands at negative z for perspective and zsort(), but on the
/// side of positive normals for culling, light and bspSort(); one mirror makes both the same. Without it, as in the default view, the two
/// sorts give opposite orders, and flat figures show their other side.
class Projection3D {
public:
    /// The front view.
    Projection3D() = default;
    Projection3D(Projection3D const&) = default;
    Projection3D& operator=(Projection3D const&) = default;
    virtual ~Projection3D() = default;

    void setFrontView(float radians);
    void setRightView();
    void setTopView();
    /// Any other octant than 1 to 8 gives the front view.
    void setIsometric(UQProjectionOctanttag octant);
    // These two are the front view, whatever the octant.
    void setDimetric(UQProjectionOctanttag) { viewMatrix.setIdentity(); }
    void setTrimetric(UQProjectionOctanttag) { viewMatrix.setIdentity(); }
    /// Depth is drawn at half its length, turned by `b` in x and by `a` in y, in tenths of a degree.
    void setOblique(int a, int b);
    void setCabinet(UQProjectionOctanttag octant);
    void setCavalier(UQProjectionOctanttag octant);
    /// The perspective is the viewing angle in degrees, from 0 (none) to 100; the others are tenths of a degree.
    void setPerspective(int perspective, int elevation, int rotation);

    /// The mirror, or null when there is none. It is good until the next call.
    Matrix3D* getFlipMatrix(Scene3D& scene);
    /// Looks at the whole scene, takes out of the set what can't be seen from here and lights the rest.
    void calculate(FigureSet3D& set);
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
