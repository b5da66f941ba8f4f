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

/// Makes everything that stands in a scene, and owns its vertices and styles.
///
/// What it makes belongs to the scene's root group, until it is moved elsewhere. Coordinates are those of the world, angles radians.
/// Figures share the vertices that they are given; points become new ones. Failures throw code 15.
///
/// A coordinate that is no number is a missing value. Polygons leave out such a corner; other figures with one aren't drawn.
///
/// Build a scene about as large as its picture: everything else is scaled to fit, but texts always count in pixels.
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
    /// An edge mask has the bits of Triangle3D::HiddenEdge.
    Triangle3D* createTriangle(Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style, unsigned int edgeMask);
    Triangle3D* createTriangle(Point3D const& a, Point3D const& b, Point3D const& c, Style3D& style, unsigned int edgeMask);
    Quadrangle3D* createQuadrangle(Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style, unsigned int edgeMask);
    Quadrangle3D* createQuadrangle(
        Point3D const& a, Point3D const& b, Point3D const& c, Point3D const& d, Style3D& style, unsigned int edgeMask);
    // The fourth corner is c - (b - a).
    Quadrangle3D* createParallelogram(Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style);
    Quadrangle3D* createParallelogram(Point3D const& a, Point3D const& b, Point3D const& c, Style3D& style);
    /// Without corners.
    Polygon3D* createPolygon(Style3D& style);
    Polygon3D* createPolygon(Point3D const* points, int count, Style3D& style);
    /// With `count` vertices in a row, as VertexList3D::addVertices() gives them.
    Polygon3D* createPolygon(Vertex3D* vertices, int count, Style3D& style);

    // Flat shapes. The names tell the plane in which they lie, the sizes follow its axes, and curves are made of `segments` straight lines.
    //
    // Each is seen from one side only. With a positive `facing` it is the one towards the positive end of the third axis, but the other one
    // for circles, ellipses and pies in XY and for circles and pies in YZ; a negative `facing` turns them round. This holds for views with
    // one flip, as Projection3D asks for. Without a flip it is the other way round.

    Quadrangle3D* createXYRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style);
    Quadrangle3D* createXZRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style);
    Quadrangle3D* createYZRectangle(Point3D const& corner, float width, float height, float facing, Style3D& style);
    Polygon3D* createXYCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments);
    Polygon3D* createXZCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments);
    Polygon3D* createYZCircle(Point3D const& centre, float radius, float facing, Style3D& style, int segments);
    Polygon3D* createXYEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments);
    Polygon3D* createXZEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments);
    Polygon3D* createYZEllipse(Point3D const& centre, float radius1, float radius2, float facing, Style3D& style, int segments);
    /// `segments` are those of a full ellipse, of which a pie has its share. More than a turn is a turn.
    Polygon3D* createXYPie(
        Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments);
    Polygon3D* createXZPie(
        Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments);
    Polygon3D* createYZPie(
        Point3D const& centre, float radius1, float radius2, float start, float sweep, float facing, Style3D& style, int segments);

    // Solids. The names tell the axis along which they stand. Sizes and heights may be negative, but to scale() a solid by a negative
    // factor turns it inside out. A cylinder without height and a slice without an angle throw: leave them out.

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

    // Pyramids and cones, or slices of them: `from` and `to` are the distances of the cuts from the base, `apex` that of the tip. The sizes
    // are those of the base.

    Element3D* createXPyramidalFrustum(Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style);
    Element3D* createYPyramidalFrustum(Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style);
    Element3D* createZPyramidalFrustum(Point3D const& base, float size1, float size2, float from, float to, float apex, Style3D& style);
    Element3D* createXConicalFrustum(
        Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments);
    Element3D* createYConicalFrustum(
        Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments);
    Element3D* createZConicalFrustum(
        Point3D const& base, float radius1, float radius2, float from, float to, float apex, Style3D& style, int segments);

    /// Adds the triangles from the edges of a figure to an apex.
    void crosslink(Element3D& element, Figure3D& figure, Vertex3D& apex, bool flip, Style3D& style);
    /// Adds the quadrangles between the edges of two figures. The second has as many corners, in the opposite order.
    void crosslink(Element3D& element, Figure3D& first, Figure3D& second, bool flip, Style3D& style);

    /// A text at a point. The caller keeps the text object, which must outlive the label; the last argument has no effect.
    Label3D* createXYLabel(Point3D const& anchor, UQAlignPointtag align, TextObject& text, float);
    // The edges of a label whose anchor lies at `x` or `y`, measured as the text was laid out last. y grows upwards. An anchor on the
    // baseline counts as the edge itself.
    static float labelLeft(TextObject& text, float x, UQAlignPointtag align);
    static float labelRight(TextObject& text, float x, UQAlignPointtag align);
    static float labelTop(TextObject& text, float y, UQAlignPointtag align);
    static float labelBottom(TextObject& text, float y, UQAlignPointtag align);

private:
    /// A new object of the scene, in its root group. For the makers.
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
