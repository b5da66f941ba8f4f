/*
 * Checks the geometry on which a scene rests: vertices, the lists and sets that hold them, the
 * boxes around them and the planes through them. A vertex has world coordinates and aligned ones,
 * and a list derives the second from the first through its transform and perspective. Many tests
 * therefore look at both, and at what is left where nothing has been transformed. The expected
 * numbers are exact, since the inputs are small enough to be followed by hand. Each test builds
 * its own objects, so their order doesn't matter.
 */
#include "rq_core/scene3d/VertexList3D.h"
#include "rq_core/scene3d/VertexSet3D.h"

#include "rq_core/scene3d/Extents3D.h"
#include "rq_core/scene3d/Plane3D.h"
#include "rq_core/util/String.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

using qel::Extents3D;
using qel::Plane3D;
using qel::Point3D;
using qel::Vertex3D;
using qel::VertexList3D;
using qel::VertexSet3D;

TEST(Vertex3D, CopiesEverythingButTheRelation)
{
    Vertex3D vertex(1, 2, 3);
    vertex.aligned = {40, -7, 3};
    vertex.relation = qel::RELATION_IN_FRONT;
    Vertex3D copy(vertex);
    // Construction starts with an unknown relation, and assignment leaves the relation that the
    // target already has. Only the two sets of coordinates travel.
    EXPECT_EQ(copy.relation, qel::RELATION_UNKNOWN);
    copy.relation = qel::RELATION_BEHIND;
    copy = vertex;
    EXPECT_EQ(copy.relation, qel::RELATION_BEHIND);
    qel::String text;
    copy.toString(text);
    EXPECT_STREQ(text.value(), "{w=(1,2,3);a=(40,-7,3)}");
}

TEST(VertexList3D, UsesRoomInEarlierBlocks)
{
    VertexList3D list;
    // A run has to be contiguous. The first block has no room for 300 vertices, so they get a
    // second block of exactly that size and the first one stays empty.
    Vertex3D* const run = list.addVertices(300);
    EXPECT_EQ(list.used(), 0);
    EXPECT_EQ(list.next()->capacity(), 300);
    run[0].world = {1, 5, 0};
    run[299].world = {3, -2, 0};

    Point3D min, max; // although the first block is empty
    list.worldExtents(min, max);
    // The 298 vertices that nobody set are at the origin. That is why min.x is 0, although the two
    // others have 1 and 3.
    EXPECT_EQ(min, Point3D(0, -2, 0));
    EXPECT_EQ(max, Point3D(3, 5, 0));

    Vertex3D* const first = list.addVertex(7, 8, 9);
    EXPECT_EQ(first, list.begin());
    // With the vertex above, these 255 fill the 256 places of the first block. The second one is
    // full with its run of 300, so the next vertex needs a third.
    for (int i = 1; i < 256; ++i)
        list.addVertex(0, 0, 0);
    Vertex3D* const later = list.addVertex(-50, 0, 0);
    EXPECT_EQ(later, list.next()->next()->begin());
    EXPECT_EQ(first->world, Point3D(7, 8, 9));
    list.worldExtents(min, max);
    EXPECT_EQ(min, Point3D(-50, -2, 0));

    // The failed call must not take any room: the vertex after it directly follows `later`.
    expectException(15, "VertexBlock::addVertices: count must not be negative", [&] { list.addVertices(-1); });
    EXPECT_EQ(list.addVertices(1), later + 1);
}

TEST(VertexList3D, SeesNewVerticesAsItSawTheOthers)
{
    VertexList3D list;
    Vertex3D* const old = list.addVertex(10, 20, 30);
    EXPECT_EQ(old->aligned, Point3D());
    qel::Matrix3D matrix;
    matrix.scale(2, 2, 2);
    list.applyWorldTransform(matrix);
    list.applyPerspective(4, 0, 60);
    // The transform makes (20, 40, 60) of the vertex. Half of 20 - 4 is 8, and the 4 isn't added
    // again; half of 40 is 20, and z stays.
    EXPECT_EQ(old->aligned, Point3D(8, 20, 60)); // half as large at twice the distance, around x = 4
    EXPECT_EQ(list.addVertex(10, 20, 30)->aligned, old->aligned);

    list.applyWorldTransform(matrix);
    // The second transform starts from the world coordinates again, so x is 2 * 10 and not twice
    // the 8 from before.
    EXPECT_EQ(old->aligned, Point3D(20, 40, 60));
    EXPECT_EQ(list.addVertex(10, 20, 30)->aligned, old->aligned); // the perspective has ended
}

TEST(VertexList3D, ShowsTheFrontsThatFiguresShow)
{
    // The seed is fixed, so that a failure can be repeated.
    std::mt19937 random(3);
    std::uniform_real_distribution<float> any(-50, 50);
    for (bool isMirrored : {false, true}) {
        for (bool hasPerspective : {false, true}) {
            // Mirroring y reverses the sense in which projected corners run, so the two ways to
            // find the front have to agree for both senses.
            qel::Matrix3D matrix;
            matrix.scale(1, isMirrored ? -1 : 1, 1);
            matrix.rotateY(0.6f);
            matrix.rotateX(0.3f);
            VertexList3D list;
            list.applyWorldTransform(matrix);
            if (hasPerspective)
                list.applyPerspective(5, 5, 100);
            for (int i = 0; i < 200; ++i) {
                auto const add = [&]() -> Vertex3D& { return *list.addVertex(any(random), any(random), any(random)); };
                Vertex3D &a = add(), &b = add(), &c = add();
                Plane3D plane(a, b, c);
                plane.calculateAlignedNormal();
                // Such a plane is seen almost from its edge, where rounding may decide which side
                // shows.
                if (std::abs(plane.normal.aligned.z) < 0.001f)
                    continue;
                EXPECT_EQ(list.showsFront(plane), plane.isVisible({0, 0, 1}, true)) << isMirrored << hasPerspective << i;
            }
        }
    }
}

TEST(VertexList3D, HasExtentsWithoutVertices)
{
    VertexList3D list;
    Point3D min{1, 1, 1}, max{2, 2, 2};
    list.alignedExtents(min, max);
    // An empty list overwrites what the caller had in the corners instead of leaving it there.
    EXPECT_EQ(min, Point3D());
    EXPECT_EQ(max, Point3D());
    Vertex3D low(1, 1, 1), high;
    low.aligned = {5, 5, 5};
    list.extents(low, high);
    EXPECT_EQ(low.world, Point3D());
    // Without vertices the aligned part of `low` isn't reset, and it also reaches `high`. As soon
    // as there is a vertex, both parts come from the list, and the aligned one is zero because no
    // transform was applied.
    EXPECT_EQ(high.aligned, Point3D(5, 5, 5));
    list.addVertex(3, 4, 5);
    list.extents(low, high);
    EXPECT_EQ(high.world, Point3D(3, 4, 5));
    EXPECT_EQ(high.aligned, Point3D());
}

TEST(VertexSet3D, HoldsEachVertexOnce)
{
    std::vector<Vertex3D> vertices(100000); // in the order of their addresses, which must not take long
    VertexSet3D set;
    EXPECT_FALSE(set.contains(vertices[0]));
    EXPECT_EQ(set.toArray(nullptr, 0), 0);
    // The second round adds nothing but duplicates, which must leave the count as it is.
    for (int round = 0; round < 2; ++round) {
        for (Vertex3D& vertex : vertices)
            set.add(vertex);
    }
    EXPECT_EQ(set.count(), 100000);
    EXPECT_TRUE(set.contains(vertices[99999]));

    std::vector<Vertex3D*> out(vertices.size());
    EXPECT_EQ(set.toArray(out.data(), 100000), 100000);
    EXPECT_TRUE(std::equal(out.begin(), out.end(), vertices.begin(), [](Vertex3D* a, Vertex3D& b) { return a == &b; }));
    // The array has one place more than the limit that toArray() gets, so that writing too far
    // would show in the last one.
    Vertex3D* lowest[11] = {};
    EXPECT_EQ(set.toArray(lowest, 10), 10);
    EXPECT_EQ(lowest[0], &vertices[0]);
    EXPECT_EQ(lowest[9], &vertices[9]);
    EXPECT_EQ(lowest[10], nullptr);

    set.clear(false);
    EXPECT_FALSE(set.contains(vertices[0]));
    set.clear(true);
    set.add(vertices[3]);
    EXPECT_EQ(set.count(), 1);
}

TEST(Extents3D, GrowsAroundPointsAndBoxes)
{
    Extents3D box;
    // Adding a box without points must not pull in the origin from its zero corners.
    box += Extents3D();
    EXPECT_FALSE(box.valid);
    // The first point sets both corners. Otherwise min.x would be 0 here and not 1.
    box += Point3D(1, 5, 0);
    box += Point3D(3, 2, 0);
    EXPECT_EQ(box.min, Point3D(1, 2, 0));
    EXPECT_EQ(box.max, Point3D(3, 5, 0));
    Extents3D other;
    other += box;
    other += Point3D(0, 0, 9);
    box += other;
    EXPECT_EQ(box.min, Point3D());
    EXPECT_EQ(box.max, Point3D(3, 5, 9));
    box.reset();
    EXPECT_FALSE(box.valid);
    EXPECT_EQ(box.max, Point3D());
}

TEST(Extents3D, LeavesOutWhatIsNowhere)
{
    for (float nowhere : {NAN, INFINITY, -INFINITY}) {
        SCOPED_TRACE(nowhere);
        Extents3D box;
        box += Point3D(nowhere, 1, 1); // also as the first
        box += Point3D(4, nowhere, 2);
        box += Point3D(2, 3, nowhere);
        // Each coordinate counts for itself: the first point has no usable x but still gives y = 1
        // and z = 1. So x comes from 4 and 2, y from 1 and 3, z from 1 and 2.
        EXPECT_EQ(box.min, Point3D(2, 1, 1));
        EXPECT_EQ(box.max, Point3D(4, 3, 2));
        EXPECT_EQ(box.farthest(), 4);
    }
}

TEST(Plane3D, FacesWhereItsVerticesRunCounterClockwise)
{
    Vertex3D a(0, 0, 1), b(1, 0, 1), c(0, 1, 1);
    Plane3D plane(a, b, c);
    EXPECT_TRUE(plane.isVisible({0, 0, 1}, false));
    EXPECT_FALSE(plane.isVisible({0, 0, 1}, true)); // nothing was projected
    float terms[4];
    plane.calculatePlaneParams(&terms[0], &terms[1], &terms[2], &terms[3], false);
    // The fourth term is the negative of the distance: -1 for the plane z = 1, whereas `d` further
    // down is 5 for z = 5.
    EXPECT_EQ(std::vector<float>(terms, terms + 4), (std::vector<float>{0, 0, 1, -1}));
    Plane3D const copy = plane;
    struct {
        float z;
        int relation;
    } const cases[] = {{0.9f, -1}, {1 - 0.0009f, 10}, {1, 10}, {1 + 0.0009f, 10}, {1.1f, 1}, {NAN, 10}};
    // Up to 0.001 from the plane a vertex counts as lying in it, which gives 10, and so does NaN.
    // Beyond that the sign tells the side, and turning the plane round swaps -1 and 1 but keeps
    // 10.
    for (auto const& [z, relation] : cases) {
        EXPECT_EQ(Vertex3D(5, 5, z).relationshipTo(copy), relation) << z;
        EXPECT_EQ(Vertex3D(5, 5, z).relationshipTo(plane.turnedRound()), relation == 10 ? 10 : -relation) << z;
    }
    Vertex3D atLimit(0, 0, 0.001f);
    Vertex3D ground[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    EXPECT_EQ(atLimit.relationshipTo(Plane3D(ground[0], ground[1], ground[2])), 10);

    // The plane refers to its vertices and doesn't copy them, so moving them takes effect with the
    // next calculation.
    a.world.z = b.world.z = c.world.z = 5;
    EXPECT_TRUE(plane.calculateWorldNormal());
    EXPECT_EQ(plane.d, 5);
    // Now all three are on one line and have no normal. The calculation reports that and keeps the
    // last good normal, while the constructor has none to keep and throws.
    c.world = {2, 0, 5};
    EXPECT_FALSE(plane.calculateWorldNormal());
    EXPECT_EQ(plane.normal.world, Point3D(0, 0, 1));
    expectException(15, "Plane3D: Unable to calculate normal vector", [&] { Plane3D(a, b, c); });
}
