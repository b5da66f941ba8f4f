/*
 * Checks points that are attached to each other in rings: setting one moves the whole ring and
 * tells the owner of each point that has one. The owner may delete, detach or move points while it
 * is being told, so the walk through the ring has to survive that. A random run at the end
 * compares the rings with a simple list of ring numbers.
 */
#include "rq_core/vector/VPoint.h"

#include "rq_core/vector/VLine.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <string>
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
        // The reaction runs while the ring is still being moved, so it can change the ring in the
        // middle of set.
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
    // Attaching moves nothing by itself; b takes on the place of a only at the next set.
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
        // Only a has an owner, so one move is counted though three points moved.
        EXPECT_EQ(owner.moves, 1);
    }
    // The copy is gone by now, and the two that remain must still be joined.
    b.set(5, 6);
    EXPECT_EQ(a.x(), 5);
}

TEST(VPoint, ItsOwnerMayDoWithPointsWhatItLikes)
{
    // Four points in a ring: "a" moves, and the owner reacts once when it hears of a point.
    struct Ring {
        std::map<char, std::unique_ptr<VPoint>> points;

        VPoint& operator[](char name) { return *points.at(name); }
        void drop(char name) { points.erase(name); }
    };
    struct {
        char const* what;
        char heard;
        void (*react)(Ring&);
        // Points in neither list stayed at 0, as d does when it is detached before its turn. A
        // move made inside the reaction wins: the outer one must not write 5 over 7 afterwards.
        char const* at5; ///< those that end at (5, 5), where "a" went
        char const* at7;
    } const cases[] = {
        {"deletes it", 'b', [](Ring& ring) { ring.drop('b'); }, "acd", ""},
        {"deletes the next one", 'b', [](Ring& ring) { ring.drop('c'); }, "abd", ""},
        {"deletes the one that moved first", 'b', [](Ring& ring) { ring.drop('a'); }, "bcd", ""},
        {"deletes that one when it moves", 'a', [](Ring& ring) { ring.drop('a'); }, "bcd", ""},
        {"deletes all", 'b', [](Ring& ring) { ring.points.clear(); }, "", ""},
        {"detaches it", 'b', [](Ring& ring) { ring['b'].detach(); }, "abcd", ""},
        {"detaches the one that moved first", 'c', [](Ring& ring) { ring['a'].detach(); }, "abcd", ""},
        {"detaches that one when it moves", 'a', [](Ring& ring) { ring['a'].detach(); }, "abcd", ""},
        {"detaches one that hasn't moved yet", 'b', [](Ring& ring) { ring['d'].detach(); }, "abc", ""},
        {"moves it on", 'b', [](Ring& ring) { ring['b'].set(7, 7); }, "", "abcd"},
        {"moves another on", 'c', [](Ring& ring) { ring['a'].set(7, 7); }, "", "abcd"},
        {"takes it away and moves it on", 'c',
            [](Ring& ring) {
                ring['c'].detach();
                ring['c'].set(7, 7);
            },
            "abd", "c"},
        {"moves two of them to another ring", 'b',
            [](Ring& ring) {
                ring['b'].detach();
                // Attaching takes c out of the old ring by itself. Its move to 7 carries b along,
                // while a and d end at 5.
                ring['c'].attach(ring['b']);
                ring['c'].set(7, 7);
            },
            "ad", "bc"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        Ring ring;
        Owner owner;
        for (char const name : {'a', 'b', 'c', 'd'}) {
            ring.points[name] = std::make_unique<VPoint>(owner, 0, 0);
            if (name != 'a')
                ring[name].attach(ring['a']);
        }
        owner.react = [&, isFirst = true](VPoint& point) mutable {
            // isFirst has to be tested first: once a point was dropped, points[c.heard] would put
            // an empty entry under its name, and the loop below would follow a null pointer.
            if (isFirst && &point == ring.points[c.heard].get()) {
                isFirst = false;
                c.react(ring);
            }
        };
        ring['a'].set(5, 5);
        std::string at5, at7;
        for (auto const& [name, point] : ring.points) {
            if (point->x() == 5)
                at5 += name;
            if (point->x() == 7)
                at7 += name;
        }
        EXPECT_EQ(at5, c.at5);
        EXPECT_EQ(at7, c.at7);
    }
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
    // All points begin at 0 and each step is a new number, so only points moved in this very step
    // can have it as their x.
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
            // A copy of a lone point stays alone. The count is taken with the old points[i]
            // included, as that one still exists while the copy is made.
            bool const isAttached = std::ranges::count(rings, rings[other]) > 1;
            points[i] = std::make_unique<VPoint>(*points[other]);
            rings[i] = isAttached ? rings[other] : ++lastRing;
            break;
        }
        default:
            // Only points[i] changes over; the others of its former ring stay together.
            points[i]->attach(*points[other]);
            rings[i] = rings[other];
        }
        points[i]->set(step, step);
        for (std::size_t j = 0; j < points.size(); ++j)
            ASSERT_EQ(points[j]->x() == step, rings[j] == rings[i]) << "step " << step;
    }
}
