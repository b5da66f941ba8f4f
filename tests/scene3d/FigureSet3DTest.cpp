/*
 * Tests what a single figure knows about its plane, side and visibility, and what a FigureSet3D
 * does with many: removing, compacting, sorting by depth and drawing into a rectangle. Most scenes
 * consist of squares from addSquare or of one line. Where depth or drawing matters, lookAt must
 * run after the figures were added and before the set is used, because it gives them their aligned
 * points. Results are compared as lists of pointers, as texts, or as the calls that SvgVect has
 * recorded.
 */
#include "rq_core/scene3d/FigureSet3D.h"

#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/scene3d/Line3D.h"
#include "scene3d/TestScene.h"
#include "svg/SvgVect.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using qel::Figure3D;
using qel::FigureIterator;
using qel::FigureSet3D;
using qel::Matrix3D;
using qel::Point3D;

namespace {

/// A square of the size 10 in the plane of x and y, or a slope down to another z.
Figure3D& addSquare(TestScene const& scene, float z, float otherZ)
{
    return *scene->factory().createQuadrangle({0, 0, z}, {10, 0, otherZ}, {10, 10, otherZ}, {0, 10, z}, scene.style, 0);
}

/// The view in which aligned points are those of the world.
void lookAt(TestScene const& scene)
{
    // The identity matrix makes aligned points equal to those of the world. The extents are asked
    // for afterwards, since they are taken from the aligned points.
    scene->factory().vertexList().applyWorldTransform(Matrix3D());
    scene->root().alignedExtents(true);
}

// Goes up to slotCount() and not to count(), so that slots emptied by a removal appear as nullptr.
std::vector<Figure3D*> figuresOf(FigureSet3D const& set)
{
    return {set.figures(), set.figures() + set.slotCount()};
}

}

TEST(Figure3D, KnowsItsPlaneAndItsSide)
{
    TestScene scene;
    Figure3D& square = addSquare(scene, 0, 0);
    qel::Vertex3D* const v = scene.vertices({{0, 0, 5}, {1, 0, 5}, {0, 1, 5}});
    expectException(15, "Figure already has a plane", [&] { square.createPlane(v[0], v[1], v[2]); });
    EXPECT_FALSE(square.isVisible(qel::VIEW_VECTOR)); // nothing was projected
    // ALWAYS_VISIBLE and NEVER_VISIBLE overrule the side that the figure shows. With 0 the side
    // decides, which needs projected points, so the square is seen only after lookAt.
    square.visibility = Figure3D::ALWAYS_VISIBLE;
    EXPECT_TRUE(square.isVisible(qel::VIEW_VECTOR));
    square.visibility = 0;
    lookAt(scene);
    EXPECT_TRUE(square.isVisible(qel::VIEW_VECTOR));
    square.visibility = Figure3D::NEVER_VISIBLE;
    EXPECT_FALSE(square.isVisible(qel::VIEW_VECTOR));
    Figure3D& line = *scene->factory().createLine(v[0], v[1], scene.style);
    EXPECT_TRUE(line.isVisible(qel::VIEW_VECTOR));
    expectException(18, "Extrusion is not supported by this figure", [&] { line.extrude({0, 0, 1}, false); });

    struct {
        float z0, z1;
        int relation;
    } const cases[] = {{1, 2, 1}, {0, 2, 1}, {0, 0, 10}, {-1, 0.0005f, -1}, {-1, 1, 0}};
    for (auto const& c : cases) {
        v[0].world.z = c.z0;
        v[1].world.z = c.z1;
        EXPECT_EQ(line.relationshipTo(*square.plane()), c.relation);
        // vertexRelationship() doesn't measure but combines the relations stored in the vertices,
        // so these must be set first. One that is still unknown raises an exception.
        for (int i = 0; i < 2; ++i)
            v[i].relation = v[i].relationshipTo(*square.plane());
        EXPECT_EQ(line.vertexRelationship(), c.relation);
    }
    v[1].relation = qel::RELATION_UNKNOWN;
    expectException(18, "Invalid vertex relation in Figure3D::vertexRelationship()", [&] { line.vertexRelationship(); });

    // The second argument is changed, coordinate by coordinate. From (5, 5, 5) and (7, 3, 5) come
    // the minimum (5, 3, 5) and the maximum (7, 5, 5).
    qel::Vertex3D low(5, 5, 5), high = low;
    Figure3D::applyMin({7, 3, 5}, low);
    Figure3D::applyMax({7, 3, 5}, high);
    EXPECT_EQ(low.world, Point3D(5, 3, 5));
    EXPECT_EQ(high.world, Point3D(7, 5, 5));
}

TEST(FigureSet3D, LosesFiguresButNotTheirOrder)
{
    TestScene scene;
    FigureSet3D empty(*scene);
    empty.zsort();
    empty.compact();
    empty.bspSort();
    EXPECT_EQ(empty.slotCount(), 0);

    std::vector<Figure3D*> squares;
    for (int i = 0; i < 5; ++i)
        squares.push_back(&addSquare(scene, static_cast<float>(i), static_cast<float>(i)));
    FigureSet3D set(*scene);
    EXPECT_EQ(figuresOf(set), squares);
    FigureIterator iterator(set);
    iterator.remove(); // nothing yet
    for (int i = 0; iterator.hasNext(); ++i) {
        EXPECT_EQ(iterator.next(), squares[i]);
        // Squares 1 and 3 are removed. The second call must do nothing, or the count below would
        // not be 3.
        if (i % 2 == 1) {
            iterator.remove();
            iterator.remove();
        }
    }
    expectException(18, "FigureIterator::next(): No next entry in set", [&] { iterator.next(); });
    EXPECT_EQ(set.count(), 3);
    set.compact();
    // compact() moves the figures that are left to the front in their old order. The number of
    // slots stays 5, and the free ones at the end are empty.
    EXPECT_EQ(figuresOf(set), (std::vector<Figure3D*>{squares[0], squares[2], squares[4], nullptr, nullptr}));
    EXPECT_STREQ(set.toString().value(),
        "FigureSet3D\nExtentsMin=(0,0,0)\nExtentsMax=(10,10,4)\nExtentsSize=((10,10,4)\nVisible figures:\n"
        "Quadrangle3D:(0,0,0)->(10,0,0)->(10,10,0)->(0,10,0)\n"
        "Quadrangle3D:(0,0,2)->(10,0,2)->(10,10,2)->(0,10,2)\n"
        "Quadrangle3D:(0,0,4)->(10,0,4)->(10,10,4)->(0,10,4)\n\n");
}

TEST(FigureSet3D, SortsByDepth)
{
    struct {
        char const* what;
        // Depths at x = 0 and at x = 10. A greater z is farther away and must be drawn earlier.
        // Where two ranges overlap, as 1 to 4 and 3 to 6 do, neither is clearly behind, and the
        // order of creation stays.
        std::vector<std::pair<float, float>> depths;
        std::vector<int> order;
    } const cases[] = {
        {"greater z first", {{1, 2}, {5, 6}, {3, 4}}, {1, 2, 0}},
        {"an overlap keeps its order", {{1, 4}, {3, 6}}, {0, 1}},
        {"so do flat figures at one depth", {{3, 3}, {3, 3}}, {0, 1}},
        {"one that only begins there goes first", {{3, 3}, {3, 4}}, {1, 0}},
        {"many", {{9, 9}, {1, 1}, {8, 8}, {2, 2}, {7, 7}, {3, 3}, {6, 6}}, {0, 2, 4, 6, 5, 3, 1}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TestScene scene;
        std::vector<Figure3D*> expected(c.depths.size());
        std::vector<Figure3D*> squares;
        for (auto const& [z, otherZ] : c.depths)
            squares.push_back(&addSquare(scene, z, otherZ));
        // Turns the indices into pointers. The vector was given its size before, as transform only
        // writes over elements that exist.
        std::transform(c.order.begin(), c.order.end(), expected.begin(), [&](int i) { return squares[i]; });
        lookAt(scene);
        FigureSet3D set(*scene);
        set.zsort();
        EXPECT_EQ(figuresOf(set), expected);
    }
}

TEST(FigureSet3D, FillsTheMiddleOfARectangle)
{
    struct {
        char const* what;
        Point3D start, end; ///< of a line
        GDIRECTtag rect;
        char const* drawn;
    } const cases[] = {
        {"as large as it fits", {0, 0, 0}, {10, 10, 0}, {0, 0, 200, 100}, "line 50 0 150 100, pen #F00 1"},
        {"wherever the box lies", {-5, 7, 0}, {5, 27, 0}, {10, 20, 110, 60}, "line 50 20 70 60, pen #F00 1"},
        {"at its own size", {3, 3, 0}, {13, 13, 0}, {0, 0, 10, 11}, "line 0 0 10 10, pen #F00 1"},
        {"without height", {0, 4, 0}, {10, 4, 0}, {0, 0, 200, 100}, "line 0 50 200 50, pen #F00 1"},
        {"without any size", {3, 4, 0}, {3, 4, 9}, {0, 0, 200, 100}, "line 100 50 100 50, pen #F00 1"},
    };
    qel::UQTextProxy noText;
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TestScene scene;
        scene->factory().createLine(c.start, c.end, scene.style);
        lookAt(scene);
        FigureSet3D set(*scene);
        SvgVect vect;
        set.render(c.rect, vect, noText);
        EXPECT_EQ(vect.calls, std::vector<std::string>{c.drawn});
    }

    TestScene scene;
    FigureSet3D nothing(*scene);
    // Even the box around the extents must be left out when there is no figure. The same SvgVect
    // is used again below, which works only because it has recorded nothing so far.
    nothing.drawExtentsBox = true;
    SvgVect vect;
    nothing.render({0, 0, 200, 100}, vect, noText);
    EXPECT_TRUE(vect.calls.empty());
    addSquare(scene, 0, 0);
    lookAt(scene);
    FigureSet3D set(*scene);
    set.drawExtentsBox = true;
    set.render({0, 0, 100, 100}, vect, noText);
    EXPECT_EQ(vect.calls,
        (std::vector<std::string>{
            "polygon 0 0 100 0 100 100 0 100, pen #F00 1, brush #00F", "rect 0 0 10 10, pen #F00 1 style 1, through scale(10,10)"}));
}
