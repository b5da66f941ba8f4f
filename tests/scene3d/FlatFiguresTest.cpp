/*
 * Tests lines, triangles, quadrangles and polygons on their own: how they are drawn, which corners
 * and plane they have, and how they are taken apart. The helpers turn figures into short texts,
 * drawn() through a rendering into SvgVect and textOf() from the corners and the mask of hidden
 * edges. That mask links the tests, because decompose and bisect set it on the edges they create,
 * and rendering leaves those edges without a line. Pieces are looked up in the returned lists and
 * also in the scene, where they replace the figure.
 */
#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/scene3d/Line3D.h"
#include "rq_core/scene3d/Polygon3D.h"
#include "rq_core/scene3d/Triangle3D.h"
#include "scene3d/TestScene.h"
#include "svg/SvgVect.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <random>

using qel::Factory3D;
using qel::Figure3D;
using qel::Point3D;
using qel::Triangle3D;

namespace {

std::vector<std::string> drawn(Figure3D& figure)
{
    // Takes the place of a projection: rendering uses aligned points, so they are set to those of
    // the world. The figure keeps them afterwards.
    for (int i = 0; i < figure.vertexCount(); ++i)
        figure.vertexAt(i).aligned = figure.vertexAt(i).world;
    SvgVect page;
    qel::UQTextProxy noText;
    figure.render(nullptr, page, noText);
    return page.calls;
}

/// "0,0 10,0 0,10 hides 4", or without a mask for other figures.
std::string textOf(Figure3D const& figure)
{
    std::ostringstream text;
    for (int i = 0; i < figure.vertexCount(); ++i)
        text << (i > 0 ? " " : "") << figure.vertexAt(i).world.x << ',' << figure.vertexAt(i).world.y;
    // Bit i stands for the edge from corner i to the next one, so 1 hides the first edge and 4 the
    // one from the last corner back to the first.
    if (auto const* const triangle = dynamic_cast<Triangle3D const*>(&figure))
        text << " hides " << triangle->hiddenEdges();
    return text.str();
}

// A template because lists of triangles and lists of figures are different types, though the
// elements of both convert to Figure3D*.
template<typename Figures>
std::vector<std::string> textsOf(Figures const& figures)
{
    std::vector<std::string> texts;
    for (Figure3D* figure : figures)
        texts.push_back(textOf(*figure));
    return texts;
}

std::vector<std::string> figuresIn(qel::Scene3D const& scene)
{
    qel::ArrayList<Figure3D*> figures;
    scene.root().collect(figures);
    return textsOf(figures);
}

using Texts = std::vector<std::string>;

}

TEST(FlatFigures, AreDrawnWithTheirOutlines)
{
    TestScene scene;
    Factory3D& factory = scene->factory();
    auto const triangle = [&](unsigned int hidden) { return factory.createTriangle({0, 0, 0}, {9, 0, 0}, {0, 9, 0}, scene.style, hidden); };
    EXPECT_EQ(drawn(*triangle(0)), Texts{"polygon 0 0 9 0 0 9, pen #F00 1, brush #00F"});
    // Only three corners are given. The fourth, (0, 9), is the first plus the third minus the
    // second.
    Figure3D& quadrangle = *factory.createParallelogram({0, 0, 0}, {9, 0, 0}, {9, 9, 0}, scene.style);
    EXPECT_EQ(drawn(quadrangle), Texts{"polygon 0 0 9 0 9 9 0 9, pen #F00 1, brush #00F"});

    // Coordinates lose their fraction towards zero: 1.9 becomes 1, and -1.9 becomes -1 and not -2.
    Figure3D& line = *factory.createLine({1.9f, -1.9f, 0}, {3.2f, 4.7f, 0}, scene.style);
    line.litColor = 0; // light doesn't change lines
    EXPECT_EQ(drawn(line), Texts{"line 1 -1 3 4, pen #F00 1"});
    // Without a pen the line isn't drawn at all. Asking for the pen to edit it gives the style
    // one, and the line is then drawn although that pen has no colour.
    qel::Style3D& noLine = *factory.styleRegistry().createStyle(nullptr, nullptr, UQSHAPERENDERING_NOT_SET);
    EXPECT_EQ(drawn(*factory.createLine({}, {1, 1, 0}, noLine)), Texts{});
    noLine.editPen().setShapeRendering(UQShapeRenderingtag(2));
    EXPECT_EQ(drawn(*factory.createLine({}, {1, 1, 0}, noLine)), Texts{"line 0 0 1 1, pen none"});

    std::string const circle = drawn(*factory.createXYCircle({}, 1000, 1, scene.style, 200))[0];
    // In the recorded text each number of the polygon follows a space, and the first comma comes
    // after the last number. 400 spaces therefore mean 200 corners.
    EXPECT_EQ(std::count(circle.begin(), circle.begin() + static_cast<long>(circle.find(',')), ' '), 2 * 200);

    // With this setting the outline pen is used even for a triangle whose three edges are all
    // hidden.
    scene->useOutlinePen = true;
    EXPECT_EQ(drawn(*triangle(7)), Texts{"polygon 0 0 9 0 0 9, pen #000 1, brush #00F"});
}

TEST(FlatFigures, ShowNoSeamsBetweenTheirPieces)
{
    // Red is in the lowest byte of these colours, so 0x0000FF is recorded as #F00 and 0xFF0000 as
    // #00F.
    qel::Pen const red(0x0000FF);
    qel::Brush const blue(0xFF0000), halfBlue(0xFF0000, 128);
    std::string const polygon = "polygon 0 0 9 0 0 9", line = "line 9 0 0 9";
    struct {
        char const* what;
        qel::Pen const* pen;
        qel::Brush const* brush;
        Texts piece; ///< with one edge of the whole figure
        Texts inner; ///< with none
    } const cases[] = {
        {"with a line", &red, &blue, {polygon + ", pen #00F 1, brush #00F", line + ", pen #F00 1"}, {polygon + ", pen #00F 1, brush #00F"}},
        {"without", nullptr, &blue, {polygon + ", pen #00F 1, brush #00F"}, {polygon + ", pen #00F 1, brush #00F"}},
        // An outline would be seen as a darker line.
        {"half-transparent", &red, &halfBlue, {polygon + ", brush rgba(0,0,255,0.498)", line + ", pen #F00 1"},
            {polygon + ", brush rgba(0,0,255,0.498)"}},
        {"nothing but a line", &red, nullptr, {polygon, line + ", pen #F00 1"}, {polygon}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TestScene scene;
        qel::Style3D& style = *scene->factory().styleRegistry().createStyle(c.pen, c.brush, UQSHAPERENDERING_NOT_SET);
        auto const triangle
            = [&](unsigned int hidden) { return scene->factory().createTriangle({0, 0, 0}, {9, 0, 0}, {0, 9, 0}, style, hidden); };
        // 5 is 1 + 4 and hides the first and the last edge. Only the one from (9, 0) to (0, 9) is
        // left, which is the extra line in the expected calls.
        EXPECT_EQ(drawn(*triangle(5)), c.piece);
        EXPECT_EQ(drawn(*triangle(Triangle3D::ALL_EDGES_HIDDEN)), c.inner);
    }
}

TEST(FlatFigures, LeaveOutMissingValues)
{
    for (float missing : {std::nanf(""), INFINITY, -INFINITY}) {
        TestScene scene;
        Factory3D& factory = scene->factory();
        // The second and fourth corners have no usable height. A polygon skips them and joins the
        // others, while figures with a fixed number of corners are not drawn at all.
        Point3D const p[] = {{0, 0, 0}, {0, missing, 0}, {2, 5, 0}, {4, missing, 0}, {6, 3, 0}, {6, 0, 0}};
        qel::Polygon3D& area = *factory.createPolygon(p, 6, scene.style);
        EXPECT_EQ(drawn(area), Texts{"polygon 0 0 2 5 6 3 6 0, pen #F00 1, brush #00F"});
        ASSERT_TRUE(area.plane());
        // The plane must come from the corners that are left. From (0, 0) over (2, 5) to (6, 3)
        // the outline turns clockwise, so the normal points to -z.
        EXPECT_EQ(area.plane()->normal.world, (Point3D{0, 0, -1}));
        EXPECT_EQ(drawn(*factory.createLine(p[0], p[1], scene.style)), Texts{});
        EXPECT_EQ(drawn(*factory.createTriangle(p[0], p[1], p[2], scene.style, Triangle3D::HIDDEN_EDGE_0_1)), Texts{});
        Figure3D& quadrangle = *factory.createQuadrangle(p[0], p[2], p[3], p[5], scene.style, 0);
        EXPECT_EQ(drawn(quadrangle), Texts{});
        EXPECT_FALSE(quadrangle.decompose(nullptr));
    }
}

TEST(FlatFigures, TellTheirCorners)
{
    TestScene scene;
    Factory3D& factory = scene->factory();
    Point3D const points[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {-5, 5, 0}};
    auto const polygon = [&](int count) { return factory.createPolygon(points, count, scene.style)->toString().value(); };
    EXPECT_STREQ(polygon(0), "Polygon3D\n");
    // The text breaks after each fourth corner and once more at the end, hence two line breaks for
    // four corners and only one after the fifth.
    EXPECT_STREQ(polygon(4), "Polygon3D(0,0,0)->(10,0,0)->(10,10,0)->(0,10,0)\n\n");
    EXPECT_STREQ(polygon(5), "Polygon3D(0,0,0)->(10,0,0)->(10,10,0)->(0,10,0)\n->(-5,5,0)\n");

    Figure3D* const figures[] = {
        factory.createLine(points[0], points[1], scene.style),
        factory.createTriangle(points[0], points[1], points[2], scene.style, 0),
        factory.createQuadrangle(points[0], points[1], points[2], points[3], scene.style, 0),
    };
    EXPECT_STREQ(figures[2]->toString().value(), "Quadrangle3D:(0,0,0)->(10,0,0)->(10,10,0)->(0,10,0)\n");
    for (Figure3D* figure : figures) {
        // Tries the indices just outside the range on both sides.
        for (int i : {-1, figure->vertexCount()})
            expectException(15, "Index is out of range", [&] { figure->vertexAt(i); });
    }
}

TEST(Polygon3D, FacesAsItsFirstCornersOutOfLineTurn)
{
    TestScene scene;
    Point3D const points[] = {{0, 0, 0}, {5, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}};
    // Three corners on the x axis span no plane, so there is none. With five corners, the search
    // goes on until corner 3 leaves the line.
    EXPECT_EQ(scene->factory().createPolygon(points, 3, scene.style)->plane(), nullptr);
    qel::Polygon3D const& polygon = *scene->factory().createPolygon(points, 5, scene.style);
    ASSERT_NE(polygon.plane(), nullptr);
    EXPECT_EQ(polygon.plane()->p1, &polygon.vertexAt(2));
    EXPECT_EQ(polygon.plane()->p2, &polygon.vertexAt(3));
    EXPECT_EQ(polygon.plane()->normal.world, (Point3D{0, 0, 1}));
}

TEST(Polygon3D, KnowsItsInside)
{
    TestScene scene;
    Point3D const points[] = {{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {4, 4, 0}, {0, 9, 0}};
    qel::Polygon3D const& polygon = *scene->factory().createPolygon(points, 5, scene.style);
    auto const at = [&](int i) -> qel::Vertex3D const& { return polygon.vertexAt(i); };
    // The corner (4, 4) is inside the first triangle, as 4 + 4 is less than 9. The second has it
    // on its side from (0, 0) to (9, 9), which doesn't count, and in the third it is a corner
    // itself.
    EXPECT_TRUE(polygon.containsOtherVertices(at(0), at(1), at(4)));
    EXPECT_FALSE(polygon.containsOtherVertices(at(0), at(2), at(4))); // on the border
    EXPECT_FALSE(polygon.containsOtherVertices(at(0), at(3), at(4)));

    qel::ArrayList<qel::Point2Dtag> outline;
    EXPECT_FALSE(qel::Polygon3D::pointInPolygon({1, 1}, outline));
    for (Point3D const& point : points)
        outline.add({point.x, point.y});
    EXPECT_TRUE(qel::Polygon3D::pointInPolygon({1, 1}, outline));
    // The point lies in the notch: at x = 4 the outline reaches only up to y = 4.
    EXPECT_FALSE(qel::Polygon3D::pointInPolygon({4, 6}, outline));
}

TEST(FlatFigures, FallIntoTriangles)
{
    struct {
        char const* what;
        bool isPolygon;
        std::vector<Point3D> corners;
        Texts triangles;
    } const cases[] = {
        {"square", false, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {"0,0 1,0 1,1 hides 4", "1,1 0,1 0,0 hides 4"}},
        {"clockwise", false, {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}}, {"0,1 1,1 1,0 hides 4", "1,0 0,0 0,1 hides 4"}},
        {"hollow at its second corner", false, {{0, 0, 0}, {2, 1, 0}, {9, 0, 0}, {2, 9, 0}},
            {"2,1 2,9 9,0 hides 1", "2,9 2,1 0,0 hides 1"}},
        {"with a doubled corner", false, {{0, 0, 0}, {9, 0, 0}, {0, 9, 0}, {0, 9, 0}}, {"0,0 9,0 0,9 hides 0"}},
        {"polygon", true, {{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}}, {"0,9 0,0 9,0 hides 4", "9,0 9,9 0,9 hides 4"}},
        {"triangle", true, {{0, 0, 0}, {9, 0, 0}, {0, 9, 0}}, {"0,0 9,0 0,9 hides 0"}},
        {"two corners", true, {{0, 0, 0}, {9, 0, 0}}, {}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TestScene scene;
        Point3D const* const p = c.corners.data();
        Figure3D* figure;
        if (c.isPolygon)
            figure = scene->factory().createPolygon(p, static_cast<int>(c.corners.size()), scene.style);
        else
            figure = scene->factory().createQuadrangle(p[0], p[1], p[2], p[3], scene.style, 0);
        figure->visibility = Figure3D::ALWAYS_VISIBLE;
        qel::ArrayList<Triangle3D*> triangles;
        EXPECT_TRUE(figure->decompose(&triangles));
        EXPECT_EQ(textsOf(triangles), c.triangles);
        // The triangles take the place of the figure in the scene, so it must no longer be found
        // there. Those of a polygon stand in the scene in the opposite order to the list.
        Texts inScene = figuresIn(*scene);
        if (c.isPolygon)
            std::reverse(inScene.begin(), inScene.end());
        EXPECT_EQ(inScene, c.triangles);
        for (Triangle3D* triangle : triangles) {
            EXPECT_EQ(triangle->visibility, Figure3D::ALWAYS_VISIBLE);
            EXPECT_TRUE(triangle->decompose(nullptr));
        }
    }
}

TEST(FlatFigures, KeepTheirOutlineInPieces)
{
    std::mt19937 random(1);
    for (int i = 0; i < 300; ++i) {
        // A band between two lines, whose values are often equal, and whose steps may be narrow.
        std::vector<Point3D> band;
        for (int point = 0; point < 20; ++point) {
            auto const value = static_cast<float>(random() % 10 * 10);
            // The lower line is put in at the front and the upper one at the back, so the outline
            // runs back along the one and forth along the other. The upper value is at least 0.5
            // higher at each point, so the two never meet.
            band.insert(band.begin(), {3.0f * point, value, 0});
            band.push_back({3.0f * point, value + 0.5f + static_cast<float>(random() % 10 * 10), 0});
        }
        TestScene scene;
        qel::Polygon3D& polygon = *scene->factory().createPolygon(band.data(), static_cast<int>(band.size()), scene.style);
        // The size and the changing turns bring rounding into coordinates that were simple
        // numbers, so the corners no longer lie exactly in one plane.
        polygon.scale(300, 300, 300);
        polygon.rotateX(0.01f * i);
        polygon.rotateY(0.02f * i);
        auto const edge = [](Figure3D& figure, int from) {
            return figure.vertexAt(from).world.distanceToPoint(figure.vertexAt((from + 1) % figure.vertexCount()).world);
        };
        double outline = 0;
        for (int corner = 0; corner < polygon.vertexCount(); ++corner)
            outline += edge(polygon, corner);

        qel::ArrayList<Triangle3D*> triangles;
        qel::ArrayList<Figure3D*> lines;
        // Parts of the outline can come back as separate lines instead of edges of triangles, so
        // both lists are needed for the sum.
        polygon.decompose(triangles, lines);
        double kept = 0;
        for (Triangle3D* triangle : triangles) {
            // Only edges whose bit is clear belong to the outline. If a split edge were left
            // visible or an outer one hidden, the sum would differ from the length measured
            // before.
            for (int corner = 0; corner < 3; ++corner)
                kept += triangle->hiddenEdges() >> corner & 1 ? 0 : edge(*triangle, corner);
        }
        for (Figure3D* line : lines)
            kept += edge(*line, 0);
        EXPECT_NEAR(kept / outline, 1, 1e-4) << i;
    }
}

TEST(FlatFigures, MayCrossThemselves)
{
    TestScene scene;
    qel::ArrayList<Triangle3D*> triangles;
    // The edges from (0, 0) to (8, 8) and from (8, 0) to (0, 8) meet at (4, 4), which becomes a
    // corner of both triangles. All their edges are parts of the outline, so none is hidden.
    EXPECT_TRUE(scene->factory().createQuadrangle({0, 0, 0}, {8, 8, 0}, {8, 0, 0}, {0, 8, 0}, scene.style, 0)->decompose(&triangles));
    EXPECT_EQ(textsOf(triangles), (Texts{"4,4 0,0 0,8 hides 0", "4,4 8,8 8,0 hides 0"}));
}

TEST(Triangle3D, IsCutAlongAPlane)
{
    struct {
        char const* what;
        Point3D plane[3];
        unsigned int hidden;
        // In the first case the plane x = 5 meets the edges at (5, 0) and (5, 5). Left of it
        // remain four corners, hence two triangles. The one with 6 hides the cut and the diagonal,
        // the other two hide one edge each. In the second case the edge hidden by 4 is the first
        // edge of the last piece, and with the cut this gives 3.
        Texts pieces; ///< none when it stays whole
        Point3D corners[3] = {{0, 0, 0}, {10, 0, 0}, {0, 10, 0}};
    } const cases[] = {
        {"through two edges", {{5, -1, 0}, {5, 1, 0}, {5, 0, 1}}, 0,
            {"0,0 5,0 5,5 hides 6", "0,10 0,0 5,5 hides 2", "10,0 5,5 5,0 hides 2"}},
        {"through a corner", {{0, 0, 0}, {5, 5, 0}, {0, 0, 1}}, 4, {"10,0 5,5 0,0 hides 2", "0,10 0,0 5,5 hides 3"}},
        {"along an edge", {{0, -1, 0}, {0, 1, 0}, {0, 0, 1}}, 0, {}},
        {"beside it", {{11, 0, 0}, {0, 11, 0}, {0, 11, 1}}, 0, {}},
        {"parallel", {{0, 0, 1}, {1, 0, 1}, {0, 1, 1}}, 0, {}},
        // Rounding finds one cut in three edges that all lie in the plane.
        {"in it", {{1, 1, 1}, {3, 1, 4}, {0, 2, 0}}, 0, {}, {{-1, 1, -2}, {6, 0, 8}, {4, 0, 5}}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TestScene scene;
        Triangle3D& triangle = *scene->factory().createTriangle(c.corners[0], c.corners[1], c.corners[2], scene.style, c.hidden);
        qel::Vertex3D* const corners = scene.vertices({c.plane[0], c.plane[1], c.plane[2]});
        // The plane points to its vertices, so these must outlive it. Here they belong to an array
        // obtained from the scene.
        qel::Plane3D const plane(corners[0], corners[1], corners[2]);
        qel::ArrayList<Figure3D*> pieces;
        // A triangle that stays whole must return false and add nothing to the list.
        EXPECT_EQ(triangle.bisect(plane, &pieces), !c.pieces.empty());
        EXPECT_EQ(textsOf(pieces), c.pieces);
        // The new corners are rounded, yet each piece must count as lying on one side, or sorting
        // would want to cut it again.
        for (Figure3D* piece : pieces)
            EXPECT_NE(piece->relationshipTo(plane), qel::RELATION_SPANNING);
    }
}
