/*
 * Gives a test its own scene, with one ready style and short ways to put vertices and boxes into
 * it. The scene is created with the object and destroyed with it, so pointers and references
 * obtained from it must not be used afterwards. Separately, a line class overrides how it relates
 * to planes, so that a test can have something that is in front of them.
 */
#pragma once

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/FigureSet3D.h"
#include "rq_core/scene3d/Line3D.h"
#include "rq_core/scene3d/Quadrangle3D.h"
#include "rq_core/scene3d/Scene3D.h"

#include <initializer_list>

/// A scene that ends with the test, and a style to draw with: blue on a red outline.
class TestScene {
public:
    TestScene() = default;
    // A copy would refer to the same scene, and both destructors would destroy it.
    TestScene(TestScene const&) = delete;
    TestScene& operator=(TestScene const&) = delete;
    ~TestScene() { m_scene.destroy(); }

    qel::Scene3D* operator->() const { return &m_scene; }
    qel::Scene3D& operator*() const { return m_scene; }

    /// Vertices in a row.
    qel::Vertex3D* vertices(std::initializer_list<qel::Point3D> points) const
    {
        qel::Vertex3D* const first = m_scene.factory().vertexList().addVertices(static_cast<int>(points.size()));
        qel::Vertex3D* vertex = first;
        for (qel::Point3D const& point : points)
            (vertex++)->world = point;
        return first;
    }

    qel::Element3D& addBox(qel::Point3D const& corner, float width, float height, float depth) const
    {
        // The base spans width and depth, and extrude() then raises it along y. From (0, 0, 0), 2,
        // 3 and 4 give a box up to (2, 3, 4).
        qel::Point3D const x{width, 0, 0}, z{0, 0, depth};
        return *m_scene.factory()
                    .createQuadrangle(corner, corner + x, corner + x + z, corner + z, style, 0)
                    ->extrude({0, height, 0}, false);
    }

private:
    static qel::Style3D& makeStyle(qel::Scene3D& scene)
    {
        // The red byte is the lowest one.
        qel::Pen const pen(0x0000FF);
        qel::Brush const brush(0xFF0000);
        return *scene.factory().styleRegistry().createStyle(&pen, &brush, UQSHAPERENDERING_NOT_SET);
    }

    qel::Scene3D& m_scene = *qel::Scene3D::create();

public:
    // This must stay below m_scene: members are initialized in the order of their declaration, and
    // makeStyle() already uses the scene.
    qel::Style3D& style = makeStyle(m_scene);
};

/// A line that is in front of every plane, as texts are.
class TextStandin : public qel::Line3D {
public:
    using Line3D::Line3D;
    int vertexRelationship() const override { return qel::RELATION_IN_FRONT; }
};
