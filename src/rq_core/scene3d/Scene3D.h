#pragma once

#include "rq_core/scene3d/Vertex3D.h"
#include "rq_core/style/Pen.h"

namespace qel {

class Factory3D;
class Group3D;

/// Points against the line of sight: to the viewer, as normals see it.
inline constexpr Point3D VIEW_VECTOR{0, 0, 1};

/// A chart in space: a tree of objects below the root group, and the factory that makes them.
///
/// To draw it, fill it through the factory, take a FigureSet3D of it, look at that through a Projection3D, put it in order with zsort() or
/// bspSort() and render() it. Each view needs a new set. One thread at a time.
class Scene3D : public Object2 {
public:
    /// An empty scene; end it with destroy().
    static Scene3D* create();
    void destroy() { delete this; }
    Scene3D(Scene3D const&) = delete;
    Scene3D& operator=(Scene3D const&) = delete;
    ~Scene3D() override;

    virtual String const& toString(bool aligned) const;
    String const& toString() const override { return toString(false); }

    Factory3D& factory() const { return *m_factory; }
    Group3D& root() const { return *m_root; }

    /// The light that reaches everything, from 0 to 255. Light sources add theirs, up to 255 in all: sides that reach it look alike.
    void setAmbientLight(int level) { setAmbientLight(level, level, level); }
    void setAmbientLight(int red, int green, int blue);
    unsigned int ambientLight() const { return m_ambientLight; }

    // These do nothing. Axes and walls are figures like all others, for the caller to make, and so are the corners of the box below.

    void buildAxis() { }
    void buildBoundingBox() { }

    bool useOutlinePen = false; ///< All figures but lines are outlined with `outlinePen`.
    Pen outlinePen{0};
    Vertex3D boundingBoxMin; ///< The world points of both corners are the caller's: mirrored views need them.
    Vertex3D boundingBoxMax;

private:
    Scene3D();

    // The factory is made first and goes first.
    std::unique_ptr<Group3D> m_root;
    std::unique_ptr<Factory3D> m_factory;
    unsigned int m_ambientLight = 0xFFFFFF;
};

}
