#pragma once

#include "rq_core/scene3d/Object3D.h"

namespace qel {

/// A light that shines everywhere from one direction, as the sun does. It stays where it is when the scene is turned.
class Lightsource3D : public Object3D {
public:
    /// At first it shines from where the viewer stands.
    using Object3D::Object3D;

    /// Which way the light goes in views with `flipY`: to the right, upwards and away from the viewer. (1, -1, 1) shines from the upper
    /// left, from behind the viewer.
    void setDirection(float x, float y, float z);
    Point3D const& direction() const { return m_direction; }

    /// Always empty.
    Extents3D const& worldExtents(bool recalculate) override;
    Extents3D const& alignedExtents(bool recalculate) override { return worldExtents(recalculate); }
    void transform(Matrix3D&) override { }
    void collect(VertexSet3D&) override { }
    void collect(ArrayList<Figure3D*>&) override { }
    void collect(ArrayList<Lightsource3D*>& lights) override { lights.add(this); }
    using Object3D::toString;
    String const& toString(bool aligned) const override;

    unsigned int color = 0xFFFFFF;
    unsigned char specularIntensity = 0; ///< How bright its reflections are, from 0 for none to 255.

private:
    Point3D m_direction{0, 0, 1};
};

}
