/*
 * Measures what the factory builds. The faces of a solid are walked as directed outlines: their
 * edges must cancel out in pairs, their corners must run the way their normals say, and their
 * summed volume must match the formula. Flat shapes are checked by the order of their corners and
 * by the side that survives a projection. Input without extent either throws or leaves an empty
 * solid.
 */
#include "rq_core/scene3d/Polygon3D.h"
#include "rq_core/scene3d/Projection3D.h"
#include "rq_core/scene3d/Triangle3D.h"
#include "rq_core/util/Math.h"
#include "scene3d/TestScene.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>

using qel::Element3D;
using qel::Factory3D;
using qel::Figure3D;
using qel::Math;
using qel::Point3D;
using qel::Triangle3D;

namespace {

std::vector<Figure3D*> facesOf(Element3D const& solid)
{
    std::vector<Figure3D*> faces;
    for (qel::Object3D* child = solid.firstChild(); child; child = child->next())
        faces.push_back(dynamic_cast<Figure3D*>(child));
    return faces;
}

/// Twice the area, along the normal.
Point3D areaOf(Figure3D const& face)
{
    // Adds the cross products of a fan of triangles from corner 0. They keep their sign, so a
    // hollow corner takes away what lies outside: (0,0), (1,1), (4,0), (0,4) gives -4 + 16 = 12,
    // twice its area of 6. The face needs at least one corner.
    Point3D area;
    Point3D const first = face.vertexAt(0).world;
    for (int i = 1; i + 1 < face.vertexCount(); ++i)
        area += Point3D::crossProduct(face.vertexAt(i).world - first, face.vertexAt(i + 1).world - first);
    return area;
}

/// Expects that the faces leave no gap and that all look outwards, and returns the volume.
float volumeOf(Element3D const& solid)
{
    // The key is a directed edge, compared by exact floats, so neighbouring faces need equal
    // coordinates and not just close ones.
    std::map<std::array<float, 6>, int> edges;
    float volume = 0;
    for (Figure3D* face : facesOf(solid)) {
        Point3D const area = areaOf(*face);
        EXPECT_GT(Point3D::dotProduct(area, face->plane()->normal.world), 0) << face->toString().value();
        // The pyramid from the origin to the face, with its sign: a third of area times height,
        // and the area is doubled, hence 6. For a unit cube with a corner at the origin three
        // faces give 0 and three give 2/6, together 1.
        volume += Point3D::dotProduct(face->vertexAt(0).world, area) / 6;
        for (int i = 0, count = face->vertexCount(); i < count; ++i) {
            Point3D const a = face->vertexAt(i).world, b = face->vertexAt((i + 1) % count).world;
            // Both ways over an edge cancel out.
            ++edges[{a.x, a.y, a.z, b.x, b.y, b.z}];
            --edges[{b.x, b.y, b.z, a.x, a.y, a.z}];
        }
    }
    EXPECT_TRUE(std::all_of(edges.begin(), edges.end(), [](auto const& edge) { return edge.second == 0; }));
    return volume;
}

}

TEST(Solids, AreClosedAndSeenFromOutside)
{
    constexpr float PI = Math::PI;
    // An inscribed polygon of 90 sides has about 0.1 % less area than its circle, well within the
    // 1 % allowed below.
    constexpr int SEGMENTS = 90;
    auto const cylinders = {&Factory3D::createXCylinder, &Factory3D::createYCylinder, &Factory3D::createZCylinder};
    auto const pies = {&Factory3D::createXPie, &Factory3D::createYPie, &Factory3D::createZPie};
    auto const pyramids = {&Factory3D::createXPyramidalFrustum, &Factory3D::createYPyramidalFrustum, &Factory3D::createZPyramidalFrustum};
    auto const cones = {&Factory3D::createXConicalFrustum, &Factory3D::createYConicalFrustum, &Factory3D::createZConicalFrustum};
    Point3D const place{3, -2, 5};

    TestScene scene;
    Factory3D& factory = scene->factory();
    auto const expectVolume = [](Element3D* solid, float expected) { EXPECT_NEAR(volumeOf(*solid), expected, expected * 0.01); };
    // The height of a solid is negative, or one of its other sizes.
    for (auto const& [sign, side] : {std::pair(1.0f, 1.0f), {-1.0f, 1.0f}, {1.0f, -1.0f}}) {
        SCOPED_TRACE(testing::Message() << sign << ' ' << side);
        expectVolume(factory.createSphere(place, 4 * side, scene.style, SEGMENTS), 4 * PI * 64 / 3);
        expectVolume(factory.createCuboid(place, 2 * side, 3 * sign, 4, scene.style), 24);
        for (auto make : cylinders)
            expectVolume((factory.*make)(place, 2 * side, 3, 7 * sign, scene.style, SEGMENTS), PI * 6 * 7);
        for (auto make : pies) {
            for (float sweep : {1.0f, -1.0f, 5.0f, -5.0f, 90.0f}) {
                // Sweeps are in radians and end at a full turn: 90 counts as 2 * PI. The sector
                // has an area of turn * 2 * 2 / 2 = 2 * turn.
                float const turn = std::min(std::abs(sweep), 2 * PI);
                expectVolume((factory.*make)(place, 2 * side, 2, 7 * sign, 1, sweep, scene.style, SEGMENTS), 2 * turn * 7);
            }
        }
        // The last size is the height of the tip above the base of 2 by 3, so the whole pyramid
        // has 2 * 3 * 9 / 3 = 18. The two sizes before it bound the part to keep, whose share
        // follows from the cubes of the distances to the tip.
        for (auto make : pyramids) {
            expectVolume((factory.*make)(place, 2 * side, 3, 0, 9 * sign, 9 * sign, scene.style), 18);
            // 20 is cut to the tip at 9. What is left starts 6 below it: (6/9)^3 = 8/27.
            expectVolume((factory.*make)(place, 2, 3, 3 * sign, 20 * sign, 9 * sign, scene.style), 18 * 8 / 27.0f);
            expectVolume((factory.*make)(place, 2, 3, 0, 6 * sign, 9 * sign, scene.style), 18 * 26 / 27.0f);
            // At -3 the tip is 12 away: (12/9)^3 - 1 = 64/27 - 27/27 = 37/27.
            expectVolume((factory.*make)(place, 2, 3, 0, -3 * sign, 9 * sign, scene.style), 18 * 37 / 27.0f); // away from the tip
        }
        for (auto make : cones) {
            expectVolume((factory.*make)(place, 2 * side, 3, 0, 9 * sign, 9 * sign, scene.style, SEGMENTS), 18 * PI);
            // (6/9)^3 - (3/9)^3 = 8/27 - 1/27 = 7/27 of the full cone, which has PI * 2 * 3 * 9 /
            // 3 = 18 * PI.
            expectVolume((factory.*make)(place, 2, 3, 3 * sign, 6 * sign, 9 * sign, scene.style, SEGMENTS), 18 * PI * 7 / 27);
        }
    }
}

TEST(Solids, GrowFromEveryFigureInEveryDirection)
{
    struct {
        char const* what;
        // A doubled corner must not give a side without area, and a corner with NaN must be left
        // out, or the volume would be no number.
        std::vector<Point3D> outline;
        float area;
    } const cases[] = {
        {"triangle", {{0, 0, 0}, {6, 0, 0}, {0, 4, 0}}, 12},
        {"square", {{0, 0, 0}, {5, 0, 0}, {5, 5, 0}, {0, 5, 0}}, 25},
        {"hollow at its second corner", {{0, 0, 0}, {1, 1, 0}, {4, 0, 0}, {0, 4, 0}}, 6},
        {"hollow at its third corner", {{0, 4, 0}, {0, 0, 0}, {1, 1, 0}, {4, 0, 0}}, 6},
        {"doubled corner", {{0, 0, 0}, {6, 0, 0}, {0, 4, 0}, {0, 4, 0}}, 12},
        {"area chart that starts at 0", {{0, 0, 0}, {0, 0, 0}, {1, 3, 0}, {2, 3, 0}, {3, 1, 0}, {3, 0, 0}}, 6.5f},
        {"area chart without its first value", {{0, 0, 0}, {0, std::nanf(""), 0}, {1, 3, 0}, {2, 3, 0}, {3, 1, 0}, {3, 0, 0}}, 6.5f},
        {"closed with its first point", {{0, 0, 0}, {5, 0, 0}, {2, 2, 0}, {0, 5, 0}, {0, 0, 0}}, 10},
    };
    // The outlines lie in z = 0 and each direction has 3 or -3 in z, so the volume is area * 3
    // even where the solid leans: 12 gives 36.
    Point3D const directions[] = {{0, 0, 3}, {0, 0, -3}, {2, 1, 3}, {-7, 0, -3}};
    for (auto const& c : cases) {
        for (bool isTurned : {false, true}) {
            for (Point3D const& direction : directions) {
                SCOPED_TRACE(std::string(c.what) + (isTurned ? ", clockwise" : ""));
                TestScene scene;
                std::vector<Point3D> p = c.outline;
                if (isTurned)
                    std::reverse(p.begin(), p.end());
                if (isTurned && p[0] == p[1])
                    std::rotate(p.begin(), p.begin() + 1, p.end()); // a quadrangle needs a plane
                Figure3D* base;
                if (p.size() == 3)
                    base = scene->factory().createTriangle(p[0], p[1], p[2], scene.style, 1);
                else if (p.size() == 4)
                    base = scene->factory().createQuadrangle(p[0], p[1], p[2], p[3], scene.style, 0);
                else
                    base = scene->factory().createPolygon(p.data(), static_cast<int>(p.size()), scene.style);
                Element3D& solid = *base->extrude(direction, true);
                EXPECT_NEAR(volumeOf(solid), c.area * 3, 0.001f);
                // The base itself becomes the first face, turned if needed so that it looks away
                // from the direction of growth. As it then belongs to the solid, it can't be
                // extruded again.
                EXPECT_EQ(facesOf(solid)[0], base);
                EXPECT_LT(Point3D::dotProduct(base->plane()->normal.world, direction), 0);
                expectException(15, "This figure is already part of an element", [&] { base->extrude(direction, true); });
            }
        }
    }
}

TEST(Solids, HaveSidesWithoutOutlines)
{
    TestScene scene;
    Factory3D& factory = scene->factory();
    Point3D const corners[] = {{0, 0, 0}, {9, 0, 0}, {0, 9, 0}};
    std::vector<Figure3D*> faces = facesOf(*factory.createPolygon(corners, 3, scene.style)->extrude({0, 0, 5}, true));
    ASSERT_EQ(faces.size(), 5u); // the top comes last
    EXPECT_EQ(&faces[4]->style(), &scene.style);
    EXPECT_FALSE(faces[1]->style().hasLine());
    EXPECT_EQ(faces[1]->style().brush().solidColor(), scene.style.brush().solidColor());
    EXPECT_EQ(&faces[1]->style(), &faces[3]->style());

    Triangle3D& triangle = *factory.createTriangle(corners[0], corners[1], corners[2], scene.style, Triangle3D::HIDDEN_EDGE_0_1);
    faces = facesOf(*triangle.extrude({0, 0, 5}, false));
    // Corner 0 stays while 1 and 2 swap, so what was 0-1 is 2-0.
    EXPECT_EQ(triangle.hiddenEdges(), Triangle3D::HIDDEN_EDGE_2_0); // the same edge: the corners run the other way now
    EXPECT_EQ(faces[1]->vertexCount(), 3);
    EXPECT_EQ(&faces[2]->style(), &scene.style);

    faces = facesOf(*factory.createYConicalFrustum({}, 3, 3, 0, 5, 9, scene.style, 8));
    ASSERT_EQ(faces.size(), 10u);
    EXPECT_TRUE(faces[1]->style().hasLine());
    EXPECT_FALSE(faces[2]->style().hasLine());
}

TEST(Solids, NeedAnExtent)
{
    TestScene scene;
    Factory3D& f = scene->factory();
    qel::Style3D& style = scene.style;
    // Messages must match letter by letter, with the name that is reported: createYPie fails as
    // createXZPie. The order of the checks shows as well: with all sizes 0 a cylinder or pie names
    // its height, and a pie that has a height names the sweep before the radius.
    struct {
        char const* message;
        std::function<void()> make;
    } const cases[] = {
        {"createXYCircle: radius must not be zero", [&] { f.createXYCircle({}, 0, 1, style, 8); }},
        {"createYZEllipse: radius must not be zero", [&] { f.createYZEllipse({}, 1, 0, 1, style, 8); }},
        {"createXZPie: radius must not be zero", [&] { f.createYPie({}, 0, 1, 1, 0, 1, style, 8); }},
        {"createSphere: radius must not be zero", [&] { f.createSphere({}, 0, style, 8); }},
        {"createSphere: too many segments", [&] { f.createSphere({}, 1, style, 65538); }},
        {"createCuboid: Must have at least two nonzero dimensions", [&] { f.createCuboid({}, 1, 0, 0, style); }},
        {"createXCylinder: height must not be zero", [&] { f.createXCylinder({}, 0, 0, 0, style, 8); }},
        {"createZPie: height must not be zero", [&] { f.createZPie({}, 0, 0, 0, 0, 0, style, 8); }},
        {"createZPie: sweep angle must not be zero", [&] { f.createZPie({}, 0, 0, 1, 0, 0, style, 8); }},
        {"createYPyramidalFrustim: size must not be zero", [&] { f.createYPyramidalFrustum({}, 1, 0, 0, 1, 1, style); }},
        {"createXConicalFrustum: radius must not be zero", [&] { f.createXConicalFrustum({}, 1, 0, 0, 1, 1, style, 8); }},
        {"createYConicalFrustim: radius must not be zero", [&] { f.createYConicalFrustum({}, 1, 0, 0, 1, 1, style, 8); }},
    };
    for (auto const& c : cases)
        expectException(15, ("Factory3D::" + std::string(c.message)).c_str(), c.make);
    // A refused call leaves nothing behind in the scene. This has to come before the polygons
    // below, which would be counted.
    EXPECT_EQ(scene->root().childCount(), 0);

    Point3D const line[] = {{0, 0, 0}, {1.5f, 0, 0}, {3, 0, -0.25f}, {3, 0, -0.25f}};
    f.createPolygon(line, 2, style);
    expectException(
        18, "Polygon has no normal vector(0,0,0), (1.5,0,0)", [&] { f.createPolygon(line, 2, style)->extrude({0, 0, 1}, true); });

    float const far = 1e20f; // too far off to measure with
    Point3D const distant[] = {{far, 0, 0}, {far, 1, 0}, {far, 1, 1}};
    qel::Polygon3D& lost = *f.createPolygon(distant, 3, style);
    expectException(18, "Polygon has no normal vector(100000002004087734272,0,0), (100000002004087734272,1,0), (100000002004087734272,1,1)",
        [&] { lost.extrude({1, 0, 0}, true); });

    // Where nothing is left the solid is empty, and so is the scene.
    TestScene empty;
    Factory3D& e = empty->factory();
    // There are too few segments or a negative number, the part starts at the tip, or the tip lies
    // in the base. The pie starts at 3, where floats are about 2.4e-7 apart, so adding a sweep of
    // 1e-7 gives 3 again. The last solid has a NaN in its place. None of these throws.
    for (Element3D* solid : {e.createSphere({}, 1, empty.style, 3), e.createSphere({}, 1, empty.style, -5),
             e.createXPyramidalFrustum({}, 1, 1, 9, 10, 9, empty.style), e.createXPyramidalFrustum({}, 1, 1, 0, 1, 0, empty.style),
             e.createZConicalFrustum({}, 1, 1, 0, 1, 0, empty.style, 8), e.createYPie({}, 9, 9, 5, 3, 1e-7f, empty.style, 36),
             e.createXCylinder({NAN, 0, 0}, 1, 1, 5, empty.style, 8)})
        EXPECT_EQ(solid->childCount(), 0);
    EXPECT_EQ(qel::FigureSet3D(*empty).count(), 0);
}

TEST(Factory3D, TurnsFlatShapesToOneSide)
{
    TestScene scene;
    Factory3D& f = scene->factory();
    qel::Style3D& style = scene.style;
    // Corners are rounded to whole numbers.
    struct {
        char const* what;
        // A negative width comes with the other order of corners, so (0,0), (0,3), (-2,3), (-2,0)
        // runs the same way round as with 2. A `facing` of 0 counts as negative for XY and XZ
        // rectangles but as positive for YZ.
        Figure3D* figure;
        char const* corners;
    } const cases[] = {
        {"XY", f.createXYRectangle({}, 2, 3, 1, style), "(0,0,0)->(2,0,0)->(2,3,0)->(0,3,0)"},
        {"XY, facing 0", f.createXYRectangle({}, 2, 3, 0, style), "(0,0,0)->(0,3,0)->(2,3,0)->(2,0,0)"},
        {"XY, to the left", f.createXYRectangle({}, -2, 3, 1, style), "(0,0,0)->(0,3,0)->(-2,3,0)->(-2,0,0)"},
        {"XZ", f.createXZRectangle({}, 2, 3, 1, style), "(0,0,0)->(0,0,3)->(2,0,3)->(2,0,0)"},
        {"XZ, facing 0", f.createXZRectangle({}, 2, 3, 0, style), "(0,0,0)->(2,0,0)->(2,0,3)->(0,0,3)"},
        {"YZ", f.createYZRectangle({}, 2, 3, 0, style), "(0,0,0)->(0,2,0)->(0,2,3)->(0,0,3)"},
        {"YZ, facing away", f.createYZRectangle({}, 2, 3, -1, style), "(0,0,0)->(0,0,3)->(0,2,3)->(0,2,0)"},
        {"XY circle", f.createXYCircle({.1f, .1f, 0}, 9, 1, style, 4), "(9,0,0)->(0,-8,0)->(-8,0,0)->(0,9,0)"},
        {"XZ ellipse", f.createXZEllipse({.1f, 0, .1f}, 9, 5, -1, style, 4), "(9,0,0)->(0,0,5)->(-8,0,0)->(0,0,-4)"},
        {"YZ ellipse", f.createYZEllipse({0, .1f, .1f}, 9, 5, 1, style, 4), "(0,9,0)->(0,0,5)->(0,-8,0)->(0,0,-4)"},
        {"small pie", f.createXYPie({.1f, .1f, 0}, 9, 9, 0, 0.01f, 1, style, 36), "(0,0,0)->(9,0,0)->(9,0,0)->(9,0,0)"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        bool const isRectangle = c.figure->vertexCount() == 4 && dynamic_cast<qel::Quadrangle3D*>(c.figure);
        std::string const name = isRectangle ? "Quadrangle3D:" : "Polygon3D";
        EXPECT_EQ(c.figure->toString().value(), name + c.corners + (isRectangle ? "\n" : "\n\n"));
    }
    // Segments are for a full turn: a quarter of 36 is 9, with 10 points on the arc and the
    // centre.
    EXPECT_EQ(f.createXYPie({}, 9, 9, 0, qel::Math::HALF_PI, -1, style, 36)->vertexCount(), 11);
    // Near 1e9 floats lie 64 apart, so adding the sweep of 1 changes nothing, and yet the pie must
    // have a plane.
    EXPECT_NE(f.createXYPie({}, 9, 9, 1e9f, 1, -1, style, 36)->plane(), nullptr); // the angle has lost its fraction
    EXPECT_EQ(f.createXYCircle({}, 9, 1, style, -4)->vertexCount(), 0);
    EXPECT_EQ(facesOf(*f.createSphere({}, 9, style, 8)).size(), 32u);
    EXPECT_EQ(facesOf(*f.createCuboid({}, 1, 1, 0, style)).size(), 2u);
}

TEST(Factory3D, ShowsFlatShapesFromOneSide)
{
    using Maker = std::function<Figure3D*(Factory3D&, float, qel::Style3D&)>;
    struct {
        char const* what;
        Maker make;
        float Point3D::* axis; ///< the third
        float side;            ///< from where a positive `facing` shows it
    } const cases[] = {
        {"XY rectangle", [](auto& f, float facing, auto& style) { return f.createXYRectangle({}, 2, 3, facing, style); }, &Point3D::z, 1},
        {"XZ rectangle", [](auto& f, float facing, auto& style) { return f.createXZRectangle({}, 2, 3, facing, style); }, &Point3D::y, 1},
        {"YZ rectangle", [](auto& f, float facing, auto& style) { return f.createYZRectangle({}, 2, 3, facing, style); }, &Point3D::x, 1},
        {"XY circle", [](auto& f, float facing, auto& style) { return f.createXYCircle({}, 2, facing, style, 8); }, &Point3D::z, -1},
        {"XZ circle", [](auto& f, float facing, auto& style) { return f.createXZCircle({}, 2, facing, style, 8); }, &Point3D::y, 1},
        {"YZ circle", [](auto& f, float facing, auto& style) { return f.createYZCircle({}, 2, facing, style, 8); }, &Point3D::x, -1},
        {"XY ellipse", [](auto& f, float facing, auto& style) { return f.createXYEllipse({}, 2, 3, facing, style, 8); }, &Point3D::z, -1},
        {"XZ ellipse", [](auto& f, float facing, auto& style) { return f.createXZEllipse({}, 2, 3, facing, style, 8); }, &Point3D::y, 1},
        {"YZ ellipse", [](auto& f, float facing, auto& style) { return f.createYZEllipse({}, 2, 3, facing, style, 8); }, &Point3D::x, 1},
        {"XY pie", [](auto& f, float facing, auto& style) { return f.createXYPie({}, 2, 3, 1, 1, facing, style, 8); }, &Point3D::z, -1},
        {"XZ pie", [](auto& f, float facing, auto& style) { return f.createXZPie({}, 2, 3, 1, 1, facing, style, 8); }, &Point3D::y, 1},
        {"YZ pie", [](auto& f, float facing, auto& style) { return f.createYZPie({}, 2, 3, 1, 1, facing, style, 8); }, &Point3D::x, -1},
    };
    for (auto const& c : cases) {
        for (float facing : {1.0f, -1.0f}) {
            for (bool isFlipped : {true, false}) {
                SCOPED_TRACE(testing::Message() << c.what << ", facing " << facing << (isFlipped ? "" : ", without a flip"));
                TestScene scene;
                c.make(scene->factory(), facing, scene.style);
                // A point at 1 on the third axis, in the vertex list but in no figure. The
                // projection moves it along, and its aligned z then tells which end of the axis is
                // turned towards the viewer.
                Point3D end;
                end.*c.axis = 1;
                qel::Vertex3D const& outside = *scene->factory().vertexList().addVertex(end);
                qel::FigureSet3D set(*scene);
                qel::Projection3D view;
                view.flipY = isFlipped;
                view.setPerspective(0, 300, 300);
                view.calculate(set);
                // The viewer stands at negative z.
                bool const isSeenFromPositiveEnd = (outside.aligned.z < 0) == (set.count() == 1);
                // Without the flip the picture is mirrored and the corners run the other way, so
                // the opposite side shows. For the XY circle with facing 1, side * facing is -1,
                // so with a flip it is seen from the negative end.
                EXPECT_EQ(isSeenFromPositiveEnd, (c.side * facing > 0) == isFlipped);
            }
        }
    }
}
