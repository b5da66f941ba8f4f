/*
 * Checks that bspSort puts the figures of a set into an order in which painting them one over
 * another gives the right picture, and that it cuts few of them on the way. The add functions fill
 * a TestScene, a FigureSet3D collects its figures, and where a test needs a view, a Projection3D
 * calculates the aligned points before bspSort runs. PaintedFigures then paints the sorted set
 * into pixels and compares what came last with what is nearest. The other tests compare slots,
 * counts or texts with expected ones. Random scenes have fixed seeds, so that a failure can be
 * repeated.
 */
#include "rq_core/scene3d/FigureSet3D.h"

#include "rq_core/scene3d/Line3D.h"
#include "rq_core/scene3d/Polygon3D.h"
#include "rq_core/scene3d/Projection3D.h"
#include "rq_core/scene3d/Triangle3D.h"
#include "rq_core/util/Math.h"
#include "scene3d/TestScene.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <random>
#include <vector>

using qel::Factory3D;
using qel::Figure3D;
using qel::FigureSet3D;
using qel::Point3D;

namespace {

/// Paints the figures of a set one over another, as an output does, and finds the pixels where the nearest figure is not on top.
class PaintedFigures {
public:
    // Paints in the order of the slots, so that a later figure covers an earlier one. Each slot
    // must hold a figure, as empty ones are not skipped, and the view must have been calculated,
    // because only aligned points are read.
    explicit PaintedFigures(FigureSet3D const& set)
        : m_min(set.alignedExtents(true).min)
    {
        Point3D const size = set.alignedExtents(false).max - m_min;
        // The longer side is stretched to SIZE pixels, and depth by the same factor. Extents of
        // 100 by 50 get the scale 2 and fill 200 by 100 pixels. So the limits in pixels hold for
        // scenes of any size.
        m_scale = SIZE / std::max(size.x, size.y);
        for (int i = 0; i < set.slotCount(); ++i) {
            Figure3D& figure = *set.figures()[i];
            if (figure.vertexCount() == 2)
                paintLine(figure);
            else
                paintFace(figure);
        }
    }

    // A smaller z is nearer, so a pixel is wrong when the face painted last lies deeper than the
    // nearest one by more than NEAR. A pixel without a face compares -FAR with FAR and is not
    // counted. Lines change neither value and play no part here.
    int wrongPixels() const
    {
        return static_cast<int>(std::count_if(
            m_pixels.begin(), m_pixels.end(), [](Pixel const& pixel) { return !pixel.isOnEdge && pixel.top > pixel.nearest + NEAR; }));
    }
    /// Those where a line should be seen.
    int linePixels(bool hidden) const
    {
        // A line counts as visible where no face is nearer by NEAR or more. With hidden set, only
        // the pixels remain where a face was painted over such a line. Without a line, FAR < FAR
        // is false, even if there is no face either.
        return static_cast<int>(std::count_if(m_pixels.begin(), m_pixels.end(), [=](Pixel const& pixel) {
            return !pixel.isOnEdge && pixel.nearestLine < pixel.nearest + NEAR && (!hidden || !pixel.isLineOnTop);
        }));
    }

private:
    static constexpr int SIZE = 200;
    static constexpr float FAR = std::numeric_limits<float>::infinity();
    // Compared after scaling, so it is half the width of a pixel. A grid line on a wall has the
    // depth of the wall except for rounding, and must not be taken for a line behind it.
    static constexpr float NEAR = 0.5f; ///< what counts as one depth
    struct Pixel {
        float top = -FAR;
        float nearest = FAR;
        float nearestLine = FAR;
        bool isLineOnTop = false;
        // Stays set whatever is painted later. Within a pixel of an outline, rounding decides
        // which face covers the centre, so both counts leave such pixels out.
        bool isOnEdge = false;
    };

    Point3D pointOf(Figure3D& figure, int i) const { return (figure.vertexAt(i).aligned - m_min) * m_scale; }

    void paintLine(Figure3D& figure)
    {
        Point3D const start = pointOf(figure, 0);
        Point3D const way = pointOf(figure, 1) - start;
        // A line is at most SIZE pixels wide and high, so a step moves by no more than 200 * 0.002
        // = 0.4 pixels in each direction and skips no pixel on the way.
        for (float t = 0; t <= 1; t += 0.002f) {
            Point3D const point = start + way * t;
            // The far end of the extents falls on the coordinate 200, which is moved into the last
            // row or column, 199.
            Pixel& pixel = m_pixels[std::min(int(point.y), SIZE - 1) * SIZE + std::min(int(point.x), SIZE - 1)];
            pixel.nearestLine = std::min(pixel.nearestLine, point.z);
            pixel.isLineOnTop = true;
        }
    }

    void paintFace(Figure3D& figure)
    {
        // The figure must have a plane. One seen nearly from the side covers hardly any pixel, and
        // the division by normal.z below would give depths far off.
        Point3D const normal = figure.plane()->normal.aligned;
        if (std::abs(normal.z) < 0.02f)
            return; // only an edge is seen
        Point3D const start = pointOf(figure, 0);
        qel::Extents3D box;
        for (int corner = 0; corner < figure.vertexCount(); ++corner)
            box += pointOf(figure, corner);
        for (int i = 0; i < SIZE * SIZE; ++i) {
            Point3D const centre{i % SIZE + 0.5f, i / SIZE + 0.5f, 0};
            // The margin of one pixel keeps the pixels just outside the face, which must still be
            // marked as lying on its edge.
            if (centre.x < box.min.x - 1 || centre.x > box.max.x + 1 || centre.y < box.min.y - 1 || centre.y > box.max.y + 1)
                continue;
            float distance = FAR;
            bool isInside = false;
            for (int count = figure.vertexCount(), corner = 0; corner < count; ++corner) {
                Point3D a = pointOf(figure, corner), b = pointOf(figure, (corner + 1) % count);
                // Inside and outside are decided in the picture alone. A depth left in the corners
                // would add to the distance from the edge.
                a.z = b.z = 0;
                Point3D const edge = b - a;
                float const t = Point3D::dotProduct(centre - a, edge) / Point3D::dotProduct(edge, edge);
                // The centre is projected onto the edge, and clamping t keeps the nearest point
                // between the two corners. Without it, pixels far away in line with an edge would
                // count as lying on it.
                distance = std::min(distance, centre.distanceToPoint(a + edge * std::clamp(t, 0.0f, 1.0f)));
                // Counts the edges to the right of the centre, and an odd number means inside,
                // also for hollow outlines. In a square from 0 to 10, the centre (5.5, 5.5) has
                // only the edge at x = 10 to its right. The first condition also rules out level
                // edges, for which edge.y would be 0.
                if ((a.y > centre.y) != (b.y > centre.y) && centre.x < a.x + edge.x * (centre.y - a.y) / edge.y)
                    isInside = !isInside;
            }
            Pixel& pixel = m_pixels[i];
            pixel.isOnEdge |= distance < 1;
            if (!isInside)
                continue;
            // Solves the equation of the plane for z at this pixel. With the normal (0.6, 0, 0.8),
            // a start at the origin and x = 4, the depth is -2.4 / 0.8 = -3.
            pixel.top = (Point3D::dotProduct(normal, start) - normal.x * centre.x - normal.y * centre.y) / normal.z;
            pixel.nearest = std::min(pixel.nearest, pixel.top);
            pixel.isLineOnTop = false;
        }
    }

    Point3D m_min;
    float m_scale;
    std::vector<Pixel> m_pixels = std::vector<Pixel>(SIZE * SIZE);
};

// Can be sorted like any quadrangle until bspSort has to cut it. The exception then comes in the
// middle of the sorting.
class Unbreakable : public qel::Quadrangle3D {
public:
    using Quadrangle3D::Quadrangle3D;
    bool decompose(qel::ArrayList<qel::Triangle3D*>*) override { throw qel::Exception(qel::ERR_FAILED, "Unbreakable"); }
};

// Each square is a parallelogram made of a corner and two random edges, so its four corners lie in
// one plane however they fall. ALWAYS_VISIBLE keeps those that turn their back to the viewer.
void addCrossingSquares(TestScene const& scene)
{
    std::mt19937 random(5);
    std::uniform_real_distribution<float> any(-50, 50);
    for (int i = 0; i < 8; ++i) {
        Point3D const corner{any(random), any(random), any(random)};
        Point3D const a{any(random), any(random), any(random)}, b{any(random), any(random), any(random)};
        scene->factory().createQuadrangle(corner, corner + a, corner + a + b, corner + b, scene.style, 0)->visibility
            = Figure3D::ALWAYS_VISIBLE;
    }
}

// Each box has a group of its own, as it is turned about the origin first and moved afterwards.
// The moves of up to 30 are small beside boxes of 20 to 80, which makes them run into each other.
void addSolidsInEachOther(TestScene const& scene)
{
    std::mt19937 random(7);
    std::uniform_real_distribution<float> size(20, 80), angle(0, 3), place(-30, 30);
    for (int i = 0; i < 4; ++i) {
        qel::Group3D& group = *scene->factory().createGroup();
        group.addObject(scene.addBox({-25, -25, -25}, size(random), size(random), size(random)));
        group.rotateX(angle(random));
        group.rotateY(angle(random));
        group.translate(place(random), place(random), place(random));
    }
}

// Four rows of ten pieces. Piece 23 begins at x = 30 and z = 40. A piece ends at the height where
// the next one begins, and between the rows, which are 15 deep, a gap of 5 stays open.
void addRibbons(TestScene const& scene)
{
    for (int i = 0; i < 40; ++i) {
        float const x = 10.0f * (i % 10), z = 20.0f * (i / 10);
        auto const height = [&](float at) { return 20 * std::sin(at * 0.1f + z); };
        scene->factory()
            .createQuadrangle(
                {x, height(x), z}, {x + 10, height(x + 10), z}, {x + 10, height(x + 10), z + 15}, {x, height(x), z + 15}, scene.style, 0)
            ->visibility
            = Figure3D::ALWAYS_VISIBLE;
    }
}

void addSurface(TestScene const& scene)
{
    constexpr int CELLS = 12;
    // The height is a sum of one part that depends on i and one that depends on j. That makes each
    // cell a parallelogram, so its four corners lie in one plane although the surface is curved.
    auto const point = [](int i, int j) { return Point3D{8.0f * i, 15 * std::sin(0.7f * i) + 10 * std::cos(0.5f * j), 8.0f * j}; };
    for (int i = 0; i < CELLS; ++i) {
        for (int j = 0; j < CELLS; ++j) {
            scene->factory()
                .createQuadrangle(point(i, j), point(i + 1, j), point(i + 1, j + 1), point(i, j + 1), scene.style, 0)
                ->visibility
                = Figure3D::ALWAYS_VISIBLE;
        }
    }
}

void addWalls(TestScene const& scene, Point3D const& corner, Point3D const& size)
{
    Point3D const x{size.x, 0, 0}, y{0, size.y, 0}, z{0, 0, size.z};
    // The first pair must be spelled out, since the type of the list is deduced from it. In each
    // pair the cross product of a and b points away from the box, along -z, -x and -y.
    for (auto const& [a, b] : {std::pair(y, x), {z, y}, {x, z}})
        scene->factory().createQuadrangle(corner, corner + a, corner + a + b, corner + b, scene.style, 0)->visibility
            = Figure3D::ALWAYS_VISIBLE;
}

// The heights of the surface stay within -25 and 25, above the floor at -30. Its first cells begin
// at x = 0 and z = 0, so it touches two walls along its edges without crossing them.
void addSurfaceBeforeWalls(TestScene const& scene)
{
    addSurface(scene);
    addWalls(scene, {0, -30, 0}, {100, 60, 100});
}

// After two turns the walls are no longer parallel to the axes, so points that lay exactly in a
// plane are now off by rounding.
void turn(TestScene const& scene)
{
    scene->root().rotateY(0.4f);
    scene->root().rotateX(0.2f);
}

void addTurnedSurfaceBeforeWalls(TestScene const& scene)
{
    addSurfaceBeforeWalls(scene);
    turn(scene);
}

/// The corners of their outlines are so close to each other that three in a row hardly tell a plane.
void addTurnedAreas(TestScene const& scene)
{
    addWalls(scene, {0, 0, 0}, {100, 50, 60});
    for (float const z : {5.0f, 25.0f, 45.0f}) {
        std::vector<Point3D> outline;
        // A quarter has an exact float value, so the loop ends exactly at 100 and yields 401
        // points. The two added below lead back along the floor.
        for (float x = 0; x <= 100; x += 0.25f)
            outline.push_back({x, 20 + 10 * std::sin(x * 0.1f + z), z});
        outline.insert(outline.end(), {{100, 0, z}, {0, 0, z}});
        scene->factory().createPolygon(outline.data(), static_cast<int>(outline.size()), scene.style)->extrude({0, 0, 10}, true);
    }
    turn(scene);
}

// The term i * 17 % 40 mixes the heights without chance: 5, 22, 39, 16 and so on up to 44.
void addCylinders(TestScene const& scene)
{
    for (int i = 0; i < 12; ++i)
        scene->factory().createYCylinder({10.0f * (i % 4), 0, 10.0f * (i / 4)}, 4, 4, 5 + static_cast<float>(i * 17 % 40), scene.style, 12);
}

// The grid lines lie exactly in the walls, so depth alone can't tell which comes first. The bars
// stand on the floor but keep a distance of 5 from the other walls, and with at most 44 they stay
// below the 50 of the walls.
void addBarChart(TestScene const& scene)
{
    Factory3D& factory = scene->factory();
    addWalls(scene, {0, 0, 0}, {100, 50, 60});
    for (float y = 10; y < 50; y += 10) {
        factory.createLine({0, y, 0}, {100, y, 0}, scene.style);
        factory.createLine({0, y, 0}, {0, y, 60}, scene.style);
        factory.createLine({-5, y, 60}, {0, y, 60}, scene.style); // a tick mark
    }
    for (int i = 0; i < 12; ++i)
        scene.addBox({5 + 24.0f * (i % 4), 0, 5 + 20.0f * (i / 4)}, 12, 5 + static_cast<float>(i * 17 % 40), 10);
}

// A quarter turn is not exact in floating point. Sides that shared a plane before may differ
// slightly after it, which must not lead to cuts.
void addBarsInATurnedGroup(TestScene const& scene)
{
    qel::Group3D& group = *scene->factory().createGroup();
    for (int i = 0; i < 9; ++i)
        group.addObject(scene.addBox({20.0f * (i % 3), 0, 20.0f * (i / 3)}, 15, 10 + 5.0f * i, 15));
    group.rotateY(qel::Math::HALF_PI);
}

/// Between bars of the same group, so that their planes cut the areas.
void addAreasInATurnedGroup(TestScene const& scene)
{
    qel::Group3D& group = *scene->factory().createGroup();
    for (int i = 0; i < 3; ++i) {
        float const z = 20.0f * i;
        // The outlines are hollow in different ways. The first falls to 5 at x = 30 between
        // heights of 30 and 40, and the second to 15 between two of 30.
        Point3D const outline[]
            = {{0, 0, z}, {60, 0, z}, {60, 30, z}, {45, 30, z}, {30, 5.0f + 10 * i, z}, {15, 40.0f - 10 * i, z}, {0, 10, z}};
        Figure3D& area = *scene->factory().createPolygon(outline, 7, scene.style);
        area.visibility = Figure3D::ALWAYS_VISIBLE;
        group.addObject(area);
        group.addObject(scene.addBox({25.0f * i, 0, 5}, 6, 25, 20));
    }
    group.rotateY(qel::Math::PI / 4);
}

}

TEST(DrawingOrder, TheNearestFigureIsOnTop)
{
    struct {
        char const* what;
        void (*fill)(TestScene const&);
        // The scales far from 1 show whether tolerances fit the size of the scene. Charts that
        // give none keep their size.
        float scale = 1;
    } const charts[] = {
        {"squares that cross", addCrossingSquares},
        {"large solids that stand in each other", addSolidsInEachOther, 100000},
        {"small ones", addSolidsInEachOther, 0.0001f},
        {"ribbons, seen from both sides", addRibbons},
        {"a surface", addSurface},
        {"a surface before walls", addSurfaceBeforeWalls},
        {"the same after it was turned", addTurnedSurfaceBeforeWalls},
        {"cylinders", addCylinders},
        {"bars between walls with grid lines", addBarChart},
        {"bars in a group that was turned", addBarsInATurnedGroup},
        {"areas in a group that was turned", addAreasInATurnedGroup},
    };
    for (auto const& chart : charts) {
        for (int rotation : {-300, 300, 1000, 2250}) {
            SCOPED_TRACE(testing::Message() << chart.what << " from " << rotation);
            TestScene scene;
            chart.fill(scene);
            scene->root().scale(chart.scale, chart.scale, chart.scale);
            FigureSet3D set(*scene);
            qel::Projection3D view;
            view.flipY = true;
            view.setPerspective(0, 250, rotation);
            view.calculate(set);
            set.bspSort();
            // Collected after the sorting, because cutting changes the scene too. The sorted set
            // must not hold more figures than the scene does.
            FigureSet3D const all(*scene); // with the pieces in place of what was cut
            EXPECT_GE(all.count(), set.count());
            PaintedFigures const painted(set);
            EXPECT_EQ(painted.wrongPixels(), 0);
            // Allows for rounding along the lines. Of 250 line pixels 2 may be hidden, of fewer
            // than 100 none, and a chart without lines compares 0 with 0.
            EXPECT_LE(painted.linePixels(true), painted.linePixels(false) / 100);
        }
    }
}

TEST(DrawingOrder, FollowsThePlanes)
{
    auto const square = [](TestScene const& scene, float z) -> Figure3D* {
        return scene->factory().createQuadrangle({0, 0, z}, {9, 0, z}, {9, 9, z}, {0, 9, z}, scene.style, 0);
    };
    auto const line = [](TestScene const& scene, float z0, float z1) -> Figure3D* {
        return scene->factory().createLine({1, 1, z0}, {2, 2, z1}, scene.style);
    };
    // Both ends are the same vertex, so the label is a single point without a plane of its own.
    auto const label = [](TestScene const& scene, float z) -> Figure3D* {
        qel::Vertex3D* const vertex = scene->factory().vertexList().addVertex(1, 1, z);
        auto* const object = new TextStandin(*scene, vertex, vertex, scene.style);
        scene->root().addObject(*object);
        return object;
    };
    using Figures = std::vector<Figure3D*>;
    struct {
        char const* what;
        std::function<Figures(TestScene const&)> fill;
        // Names the figures by their place in the list that fill returns, in the order in which
        // they are to be drawn. No view is calculated, and squares are expected from low z to high
        // z. In the case with two lines on a wall, square 3 at z = 0 comes first, then 0, 1 and 2,
        // which share z = 1 and keep their order, then square 4 at z = 2.
        std::vector<int> order;
    } const cases[] = {
        {"three in a row", [&](auto& s) { return Figures{square(s, 2), square(s, 0), square(s, 1)}; }, {1, 2, 0}},
        {"two have none between them", [&](auto& s) { return Figures{square(s, 1), square(s, 0)}; }, {1, 0}},
        {"lines alone stay", [&](auto& s) { return Figures{line(s, 5, 5), line(s, 1, 1), line(s, 3, 9)}; }, {0, 1, 2}},
        {"a line on a wall is drawn after it, one below it before",
            [&](auto& s) { return Figures{line(s, 1, 1), square(s, 1), line(s, 1, 1), square(s, 0), square(s, 2)}; }, {3, 0, 1, 2, 4}},
        {"one plane keeps its order", [&](auto& s) { return Figures{square(s, 1), square(s, 1), line(s, 1, 1)}; }, {0, 1, 2}},
        {"a label is in front, wherever it is", [&](auto& s) { return Figures{label(s, -5), square(s, 1), square(s, 0)}; }, {2, 1, 0}},
        {"a line before a wall hardly reaches through it", [&](auto& s) { return Figures{line(s, 0.9985f, 50), square(s, 1)}; }, {1, 0}},
        {"a triangle behind a wall hardly reaches through it",
            [&](auto& s) {
                return Figures{square(s, 1), s->factory().createTriangle({1, 1, -50}, {2, 1, -50}, {1, 2, 1.0015f}, s.style, 0)};
            },
            {1, 0}},
        {"a figure without corners is left out",
            [&](auto& s) { return Figures{square(s, 1), s->factory().createPolygon(s.style), square(s, 0), square(s, 2)}; }, {2, 0, 3}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TestScene scene;
        Figures const figures = c.fill(scene);
        FigureSet3D set(*scene);
        set.bspSort();
        std::vector<int> order;
        // A piece made by cutting is not in the list, so find returns its end and the index is one
        // too high for any expected order. That way an unwanted cut shows up as well.
        for (int i = 0; i < set.slotCount(); ++i)
            order.push_back(static_cast<int>(std::find(figures.begin(), figures.end(), set.figures()[i]) - figures.begin()));
        EXPECT_EQ(order, c.order);
    }
}

TEST(DrawingOrder, CutsWhatCrossesAPlane)
{
    TestScene scene;
    Factory3D& factory = scene->factory();
    qel::Element3D& element = *factory.createElement();
    std::vector<Figure3D*> walls;
    // The wall at x = 0 comes first and is the one that the rest is compared with below. Those at
    // -7 and 7 miss the line and the polygon, which end at -4 and 4, but cross the wide
    // quadrangle.
    for (float x : {0.0f, -7.0f, 7.0f})
        walls.push_back(factory.createQuadrangle({x, -9, -9}, {x, 9, -9}, {x, 9, 9}, {x, -9, 9}, scene.style, 0));
    element.addObject(*factory.createLine({-4, 0, 0}, {4, 8, 0}, scene.style));
    // Three corners in one line give no plane, yet the polygon can still be cut at x = 0. Its
    // pieces go there and back in the same way.
    Point3D const zeros[] = {{-4, 0, 2}, {-4, 0, 2}, {4, 0, 2}};
    element.addObject(*factory.createPolygon(zeros, 3, scene.style));
    // The colour marks what lies outside the element. Pieces must take it over from the figure
    // they were cut from, and those in the element must keep the default.
    for (Figure3D* wall : walls)
        wall->litColor = 0x123456;
    factory.createQuadrangle({-9, 0, 1}, {9, 0, 1}, {9, 5, 1}, {-9, 5, 1}, scene.style, 0)->litColor = 0x123456;
    FigureSet3D set(*scene);
    set.bspSort();
    EXPECT_STREQ(element.toString().value(),
        "Element3D:\nLine3D:(-4,0,0)->(0,4,0)\nLine3D:(0,4,0)->(4,8,0)\n"
        "Polygon3D(-4,0,2)->(0,0,2)->(-4,0,2)\nPolygon3D(0,0,2)->(4,0,2)->(0,0,2)\n");
    EXPECT_EQ(set.count(), FigureSet3D(*scene).count());
    bool isWallDrawn = false;
    for (qel::FigureIterator figures(set); figures.hasNext();) {
        Figure3D& figure = *figures.next();
        if (&figure == walls[0]) {
            isWallDrawn = true;
            continue;
        }
        // What is drawn before the wall must lie entirely behind it, and what follows entirely in
        // front. A figure left uncut across the plane fails either way.
        EXPECT_EQ(figure.relationshipTo(*walls[0]->plane()), isWallDrawn ? qel::RELATION_IN_FRONT : qel::RELATION_BEHIND);
        EXPECT_EQ(figure.litColor, figure.parent() == &element ? 0xFFFFFFu : 0x123456u);
    }
    EXPECT_TRUE(isWallDrawn);
}

TEST(DrawingOrder, CutsNothingWhereFiguresDontCross)
{
    // Only scenes whose figures touch or stand apart belong here. The crossing squares, the solids
    // in each other and the areas between bars have to be cut.
    for (auto* fill : {addBarsInATurnedGroup, addBarChart, addRibbons, addSurface, addSurfaceBeforeWalls, addTurnedSurfaceBeforeWalls,
             addTurnedAreas, addCylinders}) {
        for (int rotation : {0, -300, 300, 1000, 2250}) {
            TestScene scene;
            fill(scene);
            FigureSet3D set(*scene);
            qel::Projection3D view;
            view.flipY = true;
            view.setPerspective(60, 250, rotation);
            view.calculate(set);
            int const count = set.count();
            set.bspSort();
            EXPECT_EQ(set.count(), count) << "from " << rotation;
        }
    }
}

TEST(DrawingOrder, CutsLittleOfAMapWhoseLidsWereMadeFirst)
{
    constexpr int COUNTRIES = 12; // in each direction; a border has two parts
    TestScene scene;
    std::mt19937 random(8);
    std::uniform_real_distribution<float> any(-4, 4);
    Point3D corners[2 * COUNTRIES + 1][2 * COUNTRIES + 1];
    for (int i = 0; i <= 2 * COUNTRIES; ++i) {
        // Neighbours are 10 apart and each moves by up to 4, so at least 2 remain between them and
        // no border folds over.
        for (int j = 0; j <= 2 * COUNTRIES; ++j)
            corners[i][j] = {10.0f * i + any(random), 0, 10.0f * j + any(random)};
    }
    std::vector<std::vector<Point3D>> lids;
    for (int i = 0; i < 2 * COUNTRIES; i += 2) {
        for (int j = 0; j < 2 * COUNTRIES; j += 2) {
            std::vector<Point3D>& lid = lids.emplace_back();
            // Each country has a height of its own between 6 and 14. The level plane of a lid
            // crosses the sides of all higher countries, so taking the lids first as planes would
            // cut most of the map again and again.
            float const height = 10 + any(random);
            // Goes once round a block of two by two cells. The corner in its middle, (1, 1), is
            // left out, and neighbours use the same corners on their common border.
            for (auto const& [x, z] : {std::pair(0, 0), {1, 0}, {2, 0}, {2, 1}, {2, 2}, {1, 2}, {0, 2}, {0, 1}})
                lid.push_back(corners[i + x][j + z] + Point3D{0, height, 0});
            scene->factory().createPolygon(lid.data(), 8, scene.style);
        }
    }
    for (auto const& lid : lids) {
        for (int i = 0; i < 8; ++i) {
            Point3D const a = lid[i], b = lid[(i + 1) % 8];
            scene->factory().createQuadrangle(a, b, {b.x, 0, b.z}, {a.x, 0, a.z}, scene.style, 0);
        }
    }
    FigureSet3D set(*scene);
    int const count = set.count();
    set.bspSort();
    EXPECT_LT(set.count(), 10 * count);
}

// The sides of a tube are narrow, but their planes go on through the whole scene and may cut many
// tubes that run in the other two directions. The limit keeps the number of pieces from growing
// without bounds.
TEST(DrawingOrder, CutsTubesThatCrossAtRandomToFewPieces)
{
    TestScene scene;
    Factory3D& factory = scene->factory();
    std::mt19937 random(3);
    std::uniform_real_distribution<float> any(-50, 50);
    for (int i = 0; i < 110; ++i) {
        float const a = any(random), b = any(random);
        if (i % 3 == 0)
            factory.createXCylinder({-50, a, b}, 0.3f, 0.3f, 100, scene.style, 6);
        else if (i % 3 == 1)
            factory.createYCylinder({a, -50, b}, 0.3f, 0.3f, 100, scene.style, 6);
        else
            factory.createZCylinder({a, b, -50}, 0.3f, 0.3f, 100, scene.style, 6);
    }
    FigureSet3D set(*scene);
    int const count = set.count();
    set.bspSort();
    EXPECT_LT(set.count(), 150 * count);
}

TEST(DrawingOrder, ALineOnTheEdgeOfAWallIsDrawnAfterIt)
{
    for (int elevation : {-300, 300}) {
        TestScene scene;
        Factory3D& factory = scene->factory();
        Figure3D* const wall = factory.createQuadrangle({0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}, scene.style, 0);
        Figure3D* const line = factory.createLine({0, 9, 0}, {9, 9, 0}, scene.style);
        // The box stands on the same edge, so the line lies in the planes of its faces as well as
        // in that of the wall. Sorting it by a plane of the box must not bring it before the wall.
        scene.addBox({0, 9, 0}, 9, 9, 9);
        wall->visibility = Figure3D::ALWAYS_VISIBLE;
        FigureSet3D set(*scene);
        qel::Projection3D view;
        view.flipY = true;
        view.setPerspective(0, elevation, 0);
        view.calculate(set);
        set.bspSort();
        Figure3D* const* const end = set.figures() + set.count();
        EXPECT_LT(std::find(set.figures(), end, wall), std::find(set.figures(), end, line)) << "from " << elevation;
    }
}

TEST(DrawingOrder, AFailureLosesWhatWasCut)
{
    TestScene scene;
    Factory3D& factory = scene->factory();
    factory.createQuadrangle({-9, 0, 1}, {9, 0, 1}, {9, 5, 1}, {-9, 5, 1}, scene.style, 0);
    for (float x : {0.0f, -7.0f, 7.0f})
        factory.createQuadrangle({x, -9, -9}, {x, 9, -9}, {x, 9, 9}, {x, -9, 9}, scene.style, 0);
    qel::Vertex3D* const corners = scene.vertices({{-9, 0, 5}, {9, 0, 5}, {9, 5, 5}, {-9, 5, 5}});
    // The three walls cross this figure just as they cross the first quadrangle, so bspSort has to
    // cut it and runs into the exception.
    scene->root().addObject(*new Unbreakable(*scene, corners[0], corners[1], corners[2], corners[3], scene.style, 0));
    FigureSet3D set(*scene);
    expectException(18, "Unbreakable", [&] { set.bspSort(); });
    EXPECT_EQ(set.slotCount(), 5);
    qel::FigureSet3D const left(*scene);
    for (int i = 0; i < set.slotCount(); ++i) {
        Figure3D* const figure = set.figures()[i];
        // After the failure the set must have no gaps: figures up to count(), then only empty
        // slots. Each one left must still be in the scene exactly once, so that no slot points to
        // a figure that was replaced by its pieces.
        EXPECT_EQ(!figure, i >= set.count());
        EXPECT_TRUE(!figure || std::count(left.figures(), left.figures() + left.slotCount(), figure) == 1);
    }
}
