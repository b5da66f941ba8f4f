#pragma once

#include "rq_core/scene3d/Vertex3D.h"
#include "rq_core/style/Pen.h"

namespace qel {

class Factory3D;
class Group3D;

/// A chart in space: a tree of figures and lights below the root group, and the factory that makes them. One thread at a time.
///
///     #include "rq_core/scene3d/Factory3D.h"
///     #include "rq_core/scene3d/FigureSet3D.h"
///     #include "rq_core/scene3d/Projection3D.h"
///     #include "rq_core/scene3d/Scene3D.h"
///
///     Scene3D* const scene = Scene3D::create();
///     Factory3D& factory = scene->factory();
///     Brush const red(0x0000FF);
///     factory.createCuboid({0, 0, 0}, 100, 80, 60, *factory.styleRegistry().createStyle(nullptr, &red, UQSHAPERENDERING_NOT_SET));
///     factory.createLightsource();
///     scene->setAmbientLight(80);
///
///     FigureSet3D figures(*scene); // each view needs a new set
///     Projection3D view;
///     view.flipY = true;                // the y of the page grows downwards
///     view.setPerspective(0, 250, 300); // from above and from the right
///     view.calculate(figures);
///     figures.bspSort();
///     figures.render({0, 0, 200, 150}, vect, text);
///     scene->destroy();
///
/// `vect` and `text` are a UQVect and a UQText that draw, such as those in examples/svg.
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

    /// The light that falls on every side, from 0 to 255. At first it is 255, and light sources can't add anything: lower it to tell the
    /// sides of solids apart.
    void setAmbientLight(int level) { setAmbientLight(level, level, level); }
    void setAmbientLight(int red, int green, int blue);
    unsigned int ambientLight() const { return m_ambientLight; }

    // These do nothing: make the figures of axes and walls yourself.

    void buildAxis() { }
    void buildBoundingBox() { }

    bool useOutlinePen = false; ///< All figures but lines are outlined with `outlinePen`.
    Pen outlinePen{0};
    // The corners of the chart's box. You set their world points, projections their aligned ones. Mirrored views are moved by the size of
    // this box; the picture is the same without it.
    Vertex3D boundingBoxMin;
    Vertex3D boundingBoxMax;

private:
    Scene3D();

    // In this order, since the factory must be deleted before the tree.
    std::unique_ptr<Group3D> m_root;
    std::unique_ptr<Factory3D> m_factory;
    unsigned int m_ambientLight = 0xFFFFFF;
};

/// The direction from the scene to the viewer, for Figure3D::isVisible().
inline constexpr Point3D VIEW_VECTOR{0, 0, 1};

}
