#include "rq_core/vector/VPoint.h"

#include "rq_core/vector/VLine.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>
#include <vector>

using namespace qel;

namespace {

/// Counts the moves of its points.
struct Owner : VLine {
    Owner()
        : VLine(nullptr)
    {
    }
    void onPointMove(VPoint& point) override
    {
        ++moves;
        if (react)
            react(point);
    }

    int moves = 0;
    std::function<void(VPoint&)> react;
};

}

TEST(VPoint, MovesWithThoseThatItIsAttachedTo)
{
    Owner first, second;
    VPoint a(first), b(second, 1, 1), c;
    b.attach(a);
    c.attach(a);
    EXPECT_EQ(b.x(), 1);
    a.set(5, 6);
    for (VPoint const* point : {&a, &b, &c})
        EXPECT_TRUE(point->x() == 5 && point->y() == 6);
    EXPECT_EQ(first.moves, 1);
    EXPECT_EQ(second.moves, 1);
    a.set(5, 6);
    EXPECT_EQ(first.moves, 1);

    c.detach();
    b.set(7, 8);
    EXPECT_EQ(a.x(), 7);
    EXPECT_EQ(c.x(), 5);
    b.detach();
    a.set(0, 0);
    EXPECT_EQ(b.x(), 7);
}

TEST(VPoint, CopiesAreAttachedButHaveNoOwner)
{
    Owner owner;
    VPoint a(owner), b;
    b.attach(a);
    {
        VPoint const copy(a);
        b.set(3, 4);
        EXPECT_EQ(copy.x(), 3);
        EXPECT_EQ(owner.moves, 1);
    }
    b.set(5, 6);
    EXPECT_EQ(a.x(), 5);
}

TEST(VPoint, MayBeDetachedByItsOwnerWhileItMoves)
{
    Owner owner;
    VPoint a, b(owner), c, d;
    for (VPoint* point : {&b, &c, &d})
        point->attach(a);
    owner.react = [&](VPoint& point) {
        a.detach();
        point.detach();
    };
    a.set(1, 2);
    EXPECT_EQ(owner.moves, 1);
    for (VPoint const* point : {&b, &c, &d})
        EXPECT_EQ(point->x(), 1);
}

TEST(VPoint, RingsStayWholeWhateverHappens)
{
    std::mt19937 random(3);
    std::vector<std::unique_ptr<VPoint>> points(8);
    std::vector<int> rings(points.size());
    int lastRing = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        points[i] = std::make_unique<VPoint>();
        rings[i] = ++lastRing;
    }
    for (int step = 1; step < 3000; ++step) {
        std::size_t const i = random() % points.size();
        std::size_t const other = random() % points.size();
        if (i == other)
            continue;
        switch (random() % 4) {
        case 0:
            points[i]->detach();
            rings[i] = ++lastRing;
            break;
        case 1: {
            bool const isAttached = std::ranges::count(rings, rings[other]) > 1;
            points[i] = std::make_unique<VPoint>(*points[other]);
            rings[i] = isAttached ? rings[other] : ++lastRing;
            break;
        }
        default:
            points[i]->attach(*points[other]);
            rings[i] = rings[other];
        }
        points[i]->set(step, step);
        for (std::size_t j = 0; j < points.size(); ++j)
            ASSERT_EQ(points[j]->x() == step, rings[j] == rings[i]) << "step " << step;
    }
}
