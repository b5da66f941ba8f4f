#pragma once

#include "rq_core/scene3d/Style3D.h"
#include "rq_core/scene3d/VertexList3D.h"

enum UQAlignPointtag : int;

namespace qel {

class Element3D;
class Figure3D;
class Group3D;
class Label3D;
class Lightsource3D;
class Line3D;
class Object3D;
class Polygon3D;
class Quadrangle3D;
class Scene3D;
class TextObject;
class Triangle3D;

/// Makes all figures, lights and groups of a scene, and owns its vertices and styles. Scene3D.h shows how one begins.
///
/// New objects belong to the scene's root group, until you move them to another. Angles are radians. Figures that are given the same
/// vertices share them; for points they get new ones. Wrong arguments throw code 15.
///
/// A coordinate that is not a number stands for a missing value. Polygons leave out such a corner; other figures with one aren't drawn.
///
/// Make a scene about as large as its picture in pixels: figures are scaled to fit, texts are not.
class Factory3D {
public:
    explicit Factory3D(Scene3D& scene);
    Factory3D(Factory3D const&) = delete;
    Factory3D& operator=(Factory3D const&) = delete;

    VertexList3D& vertexList() { return m_vertexList; }
    StyleRegistry3D& styleRegistry() { return m_styleRegistry; }

    Element3D* createElement();
    Group3D* createGroup();
    Lightsource3D* createLightsource();

    Line3D* createLine(Vertex3D& a, Vertex3D& b, Style3D& style);
    Line3D* createLine(Point3D const& a, Point3D const& b, Style3D& style);

    // In views with `flipY` the following are seen from the side from which their corners run clockwise, or from both sides if their
    // `visibility` is ALWAYS_VISIBLE. An edge mask has the bits of Triangle3D::HiddenEdge; 0 outlines all edges.

    Triangle3D* createTriangle(Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style, unsigned int edgeMask);
    Triangle3D* createTriangle(Point3D const& a, Point3D const& b, Point3D const& c, Style3D& style, unsigned int edgeMask);
    Quadrangle3D* createQuadrangle(Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style, unsigned int edgeMask);
    Quadrangle3D* createQuadrangle(
        Point3D const& a, Point3D const& b, Point3D const& c, Point3D const& d, Style3D& style, unsigned int edgeMask);
    // The fourth corner lies at c - (b - a).
    Quadrangle3D* createParallelogram(Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style);
    Quadrangle3D* createParallelogram(Point3D const& a, Point3D const& b, Point3D const& c, Style3D& style);
    /// Without corners; add them with Polygon3D::addVertex().
    Polygon3D* createPolygon(Style3D& style);
    Polygon3D* createPolygon(Point3D const* points, int count, Style3D& style);
    /// With `count` vertices in a row, as VertexList3D::addVertices() gives them.
    Polygon3D* createPolygon(Vertex3D* vertices, int count, Style3D& style);

    // Flat shapes. Their names tell the plane in which they lie. Sizes are given along its axes and must not be 0. Curves consist of
    // `segments` lines, at least 3.
    //
    // These too are seen from one side. In views with `flipY` a positive `facing` shows
    // - XY: rectangles from behind, all others from the front
    // - XZ: all from above
    // - YZ: rectangles and ellipses from the right, circles and pies from the left.
    // A negative `facing` shows them from the other side.

    Quadrangle3D* createXYRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style);
    Quadrangle3D* createXZRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style);
    Quadrangle3D* createYZRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style);
    Polygon3D* createXYCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments);
    Polygon3D* createXZCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments);
    Polygon3D* createYZCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments);
    Polygon3D* createXYEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments);
    Polygon3D* createXZEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments);
    Polygon3D* createYZEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments);
    /// `segments` counts the lines of a whole ellipse, of which a pie gets its share. A sweep of more than a turn becomes one turn.
    Polygon3D* createXYPie(
        Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments);
    Polygon3D* createXZPie(
        Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments);
    Polygon3D* createYZPie(
        Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments);

    // Solids. Their names tell the axis along which they stand. Sizes and heights may be negative, but don't scale() a solid by a negative
    // factor: that turns it inside out. Cylinders and pies with a height or an angle of 0 throw, so leave out values of 0.

    /// Empty with fewer than 4 segments.
    Element3D* createSphere(Point3D const& centre, float radius, Style3D& style, int segments);
    /// One size may be 0: then it is a rectangle, seen from both sides.
    Element3D* createCuboid(Point3D const& corner, float dx, float dy, float dz, Style3D& style);
    Element3D* createXCylinder(Point3D const& centre, float radius1, float radius2, float height, Style3D& style, int segments);
    Element3D* createYCylinder(Point3D const& centre, float radius1, float radius2, float height, Style3D& style, int segments);
    Element3D* createZCylinder(Point3D const& centre, float radius1, float radius2, float height, Style3D& style, int segments);
    Element3D* createXPie(
        Point3D const& centre, float radius1, float radius2, float height, float start, float sweep, Style3D& style, int segments);
    Element3D* createYPie(
        Point3D const& centre, float radius1, float radius2, float height, float start, float sweep, Style3D& style, int segments);
    Element3D* createZPie(
        Point3D const& centre, float radius1, float radius2, float height, float start, float sweep, Style3D& style, int segments);

    // Pyramids and cones, or slices of them. `from` and `to` are the distances of the cuts from the base, and `apex` is that of the tip.
    // Sizes and radii are those of the base.

    Element3D* createXPyramidalFrustum(Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style);
    Element3D* createYPyramidalFrustum(Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style);
    Element3D* createZPyramidalFrustum(Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style);
    Element3D* createXConicalFrustum(
        Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments);
    Element3D* createYConicalFrustum(
        Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments);
    Element3D* createZConicalFrustum(
        Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments);

    // With `flip` the new faces show their other side.

    /// Adds triangles between the edges of a figure and an apex.
    void crosslink(Element3D& element, Figure3D& figure, Vertex3D& apex, bool flip, Style3D& style);
    /// Adds quadrangles between the edges of two figures. The second must have as many corners as the first, in the opposite order.
    void crosslink(Element3D& element, Figure3D& first, Figure3D& second, bool flip, Style3D& style);

    /// A text at a point. The text object stays yours and must outlive the label. The last argument has no effect.
    Label3D* createXYLabel(Point3D const& anchor, UQAlignPointtag align, TextObject& text, float);
    // Where the edges of a label lie if its anchor is at `x` or `y`, with the size that the text had when it was last laid out. y grows
    // upwards. An anchor on the baseline counts as lying on the edge.
    static float labelLeft(TextObject& text, float x, UQAlignPointtag align);
    static float labelRight(TextObject& text, float x, UQAlignPointtag align);
    static float labelTop(TextObject& text, float y, UQAlignPointtag align);
    static float labelBottom(TextObject& text, float y, UQAlignPointtag align);

private:
    /// Makes an object in the scene's root group.
    template<typename T, typename... Arguments>
    T* make(Arguments&&... arguments)
    {
        auto* const object = new T(m_scene, std::forward<Arguments>(arguments)...);
        addToRoot(*object);
        return object;
    }
    void addToRoot(Object3D& object);

    Scene3D& m_scene;
    VertexList3D m_vertexList;
    StyleRegistry3D m_styleRegistry;
};

}
