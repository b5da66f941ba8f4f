/*
 * Checks how a TransformStack maps points, groups its entries and prints itself. Entries are
 * pushed in groups, the newest is applied first, and popTransforms() removes the last group and
 * returns how many entries it held. Behind its own entries a stack goes on with those of an outer
 * stack, unless a stop among the entries ends the way earlier. The tests compare mapped points and
 * the text of toString(), which by default names the oldest entry first.
 */
#include "rq_core/geometry/TransformStack.h"

#include "rq_core/util/Math.h"
#include "util/Slots.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <random>

using qel::TransformStack;

namespace {

constexpr GDIPOINTtag ORIGIN = {0, 0};
constexpr SOTRANSFORMtag SCALE_BY_3 = {0x30, 0, 0, 0, 0, 0x30001, 0x30001};
constexpr SOTRANSFORMtag MOVE_BY_1 = {0x0C, 0, 0, 1, 1};
/// Scales by 3 and asks to keep size and direction.
constexpr SOTRANSFORMtag KEEP_POSITION = {0x40000030, 0, 0, 0, 0, 0x30001, 0x30001};

GDIPOINTtag mapped(TransformStack const& stack, int x, int y)
{
    stack.transformPoint(&x, &y);
    return {x, y};
}

}

TEST(TransformStack, AppliesTheNewestTransformFirst)
{
    struct {
        char const* what;
        std::function<void(TransformStack&)> push;
        GDIPOINTtag result; ///< of (1, 2)
        char const* text;
    } const cases[] = {
        {"nothing", [](TransformStack&) {}, {1, 2}, ""},
        {"translation, scale",
            [](TransformStack& stack) {
                // (1, 2) is doubled to (2, 4) and then moved to (12, 4). The other order would
                // give (22, 4).
                stack.pushTranslationTransform(10, 0);
                stack.pushScaleTransform(ORIGIN, 2, 2);
            },
            {12, 4}, "translate(10px,0px) scale(2,2)"},
        {"records, the first of which comes first",
            [](TransformStack& stack) {
                // The array is applied from front to back, so its last record becomes the oldest
                // entry: (1, 2) goes to (3, 6) and then to (4, 7).
                SOTRANSFORMtag const records[] = {SCALE_BY_3, MOVE_BY_1};
                stack.pushTransforms(records, 2);
            },
            {4, 7}, "translate(1px,1px) scale(3,3)"},
        {"halves that add up before the result is cut",
            [](TransformStack& stack) {
                // Cutting after each step would lose both halves and give (1, 2). One call takes
                // doubles, the other floats.
                stack.pushTranslationTransform(0.5, 0.5);
                stack.pushTranslationTransform(0.5f, 0.5f);
            },
            {2, 3}, "translate(0.5px,0.5px) translate(0.5px,0.5px)"},
        {"a quarter turn given as minus three", [](TransformStack& stack) { stack.pushRotationTransform(ORIGIN, -2700); },
            {2, 0}, // y was just short of -1
            "rotate(270)"},
        {"itself",
            [](TransformStack& stack) {
                stack.pushTranslationTransform(1, 0);
                // The stack grows while it is its own source, so just the entry present at the
                // start may be repeated.
                stack.pushTransforms(stack);
            },
            {3, 2}, "translate(1px,0px) translate(1px,0px)"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TransformStack stack;
        c.push(stack);
        EXPECT_EQ(mapped(stack, 1, 2), c.result);
        EXPECT_EQ(textOf(stack.toString()), c.text);
    }
}

TEST(TransformStack, PopsWhatWasPushedTogether)
{
    // The record in the middle changes nothing and gets no entry, so popping this group yields 2
    // and not 3.
    SOTRANSFORMtag const records[] = {SCALE_BY_3, {}, MOVE_BY_1};
    // The first five pushes do not move a point: the distance is zero, the turn is full (3600
    // tenths of a degree) or the factor is 1. They store no entry but still open a group, so each
    // push is matched by one pop.
    std::function<void(TransformStack&)> const pushes[] = {
        [](TransformStack& stack) { stack.pushIdentityTransform(); },
        [](TransformStack& stack) { stack.pushTranslationTransform(0, 0); },
        [](TransformStack& stack) { stack.pushRotationTransform(ORIGIN, 3600); },
        [](TransformStack& stack) { stack.pushScaleTransform(ORIGIN, 1, 1); },
        [](TransformStack& stack) { stack.pushTransform(qel::Matrix()); },
        [&](TransformStack& stack) { stack.pushTransforms(records, 3); },
    };
    TransformStack stack;
    pushes[0](stack); // The first group needs no marker.
    EXPECT_EQ(stack.popTransforms(), 0);
    stack.pushTranslationTransform(5, 0);
    for (auto const& push : pushes) {
        push(stack);
        // Only the last push leaves entries; it is told by its address in the array. If an empty
        // group were forgotten, this pop would remove the translation by 5 and return 1.
        EXPECT_EQ(stack.popTransforms(), &push == std::end(pushes) - 1 ? 2 : 0);
        EXPECT_EQ(mapped(stack, 1, 0), (GDIPOINTtag{6, 0}));
    }
    EXPECT_EQ(stack.popTransforms(), 1);
    EXPECT_TRUE(stack.isIdentity());
}

TEST(TransformStack, GoesOnWithTheOuterObject)
{
    TransformStack page;
    page.pushTranslationTransform(100, 0);
    page.pushScaleTransform(ORIGIN, 2, 2);
    TransformStack drawing;
    // The drawing refers to the page and sees its later changes, so the page must outlive this
    // use.
    drawing.setOuter(&page);
    EXPECT_FALSE(drawing.isIdentity());
    drawing.pushTranslationTransform(1, 1);
    // (0, 0) moves to (1, 1) in the drawing, is doubled to (2, 2) by the page and ends at (102,
    // 2). A copy must keep the outer stack to give the same.
    EXPECT_EQ(mapped(drawing, 0, 0), (GDIPOINTtag{102, 2}));
    EXPECT_EQ(mapped(TransformStack(drawing), 0, 0), (GDIPOINTtag{102, 2}));
    EXPECT_STREQ(drawing.toString().value(), "translate(100px,0px) scale(2,2) translate(1px,1px)");
    EXPECT_STREQ(drawing.toString(false, 2).value(),
        "  1: translate(1px,1px) \n"
        "  2: scale(2,2) \n"
        "  3: translate(100px,0px) \n");
}

TEST(TransformStack, KeepsPositionAloneWhenRecordsAskForIt)
{
    TransformStack page;
    TransformStack drawing;
    drawing.setOuter(&page);
    page.pushScaleTransform(ORIGIN, 2, 2);
    for (int offset : {0, 100}) { // without an offset the stop alone is left, and it counts as well
        SCOPED_TRACE(offset);
        // Within the page's scale of 2, a move by 50 shifts the origin by 100. The page is not
        // popped between the rounds, so its scale stays.
        page.pushTranslationTransform(offset / 2, 0);
        // The stop holds back the record's scale of 3 and the page's scale of 2, and the page's
        // offset alone remains: (5, 5) goes to (105, 5) in the second round.
        drawing.pushTransforms(&KEEP_POSITION, 1);
        EXPECT_EQ(mapped(drawing, 5, 5), (GDIPOINTtag{5 + offset, 5}));

        drawing.pushTranslationTransform(1, 1); // an object inside
        EXPECT_EQ(mapped(drawing, 5, 5), (GDIPOINTtag{6 + offset, 6}));
        drawing.popTransforms();
        EXPECT_EQ(mapped(drawing, 5, 5), (GDIPOINTtag{5 + offset, 5}));

        TransformStack copy;
        copy.setOuter(&page);
        // Pushing a whole stack has to carry the stop along, or the scales would take effect in
        // the copy.
        copy.pushTransforms(drawing);
        EXPECT_EQ(mapped(copy, 5, 5), (GDIPOINTtag{5 + offset, 5}));
        EXPECT_EQ(textOf(drawing.toString()), offset ? "translate(100px,0px)" : "");
        // With true, the text also lists what lies behind the stop. Without an offset, the stop
        // shows up as an entry with no text.
        EXPECT_STREQ(drawing.toString(true, 0).value(),
            offset ? "1: translate(100px,0px) \n2: scale(3,3) \n3: translate(50px,0px) \n4: scale(2,2) \n"
                   : "1: \n2: scale(3,3) \n3: scale(2,2) \n");
        EXPECT_EQ(drawing.popTransforms(), 2);
    }
}

TEST(TransformStack, SkipsRotationsAndTheirStops)
{
    TransformStack stack;
    stack.pushTranslationTransform(10, 0);
    SOTRANSFORMtag const turn = {0x80000002, 0, 0, 0, 0, 0, 0, 0, 0, 1800};
    stack.pushTransforms(&turn, 1);
    GDIPOINTtag point = {1, 0};
    // When rotations are skipped, their stop is skipped as well, and the translation beneath is
    // reached: 1 + 10 = 11.
    stack.transformPoints(&point, &point, 1, true);
    EXPECT_EQ(point, (GDIPOINTtag{11, 0}));
    point = {1, 0};
    // Now the half turn gives -1, and its stop keeps the translation from making it 9.
    stack.transformPoints(&point, &point, 1, false);
    EXPECT_EQ(point, (GDIPOINTtag{-1, 0}));
}

TEST(TransformStack, TurnsWithItsDirections)
{
    // On the page all rotations are counter-clockwise: where one axis is reversed, the signs of the skews change.
    for (int direction : {1, -1}) {
        for (bool isX : {true, false}) {
            TransformStack stack;
            stack.setDirections(isX ? direction : 1, isX ? 1 : direction);
            // With both directions 1, (2, 0) turned by 30 degrees goes to (1.732, -1). Reversing
            // either axis flips the sign of y, leaves x alone and changes the printed angle from
            // 330 to 30.
            stack.pushRotationTransform(ORIGIN, 300);
            double x = 2, y = 0;
            stack.transformPoint(&x, &y);
            EXPECT_NEAR(x, std::sqrt(3.0), 1e-6);
            EXPECT_NEAR(y, -direction, 1e-6);
            EXPECT_STREQ(stack.toString().value(), direction > 0 ? "rotate(330)" : "rotate(30)");
        }
    }
}

TEST(TransformStack, MapsArraysLikeSinglePoints)
{
    TransformStack stack;
    stack.pushTranslationTransform(10, 20);
    stack.pushRotationTransform({100, 50}, 333);
    stack.pushScaleTransform({5, 5}, 1.5f, -2.5f);
    std::mt19937 random(1);
    std::vector<GDIPOINTtag> points(600);
    std::vector<QELDPOINTtag> exactPoints;
    for (GDIPOINTtag& point : points) {
        // The remainder is unsigned, so it has to become an int before the subtraction can go
        // below zero.
        point = {static_cast<int>(random() % 200000) - 100000, static_cast<int>(random() % 200000) - 100000};
        exactPoints.push_back({static_cast<double>(point.x), static_cast<double>(point.y)});
    }
    std::vector<GDIPOINTtag> const before = points;
    int const count = static_cast<int>(points.size());
    stack.transformPoints(points.data(), points.data(), count);
    stack.transformPoints(exactPoints.data(), exactPoints.data(), count);
    for (std::size_t i = 0; i < points.size(); ++i) {
        ASSERT_EQ(points[i], mapped(stack, before[i].x, before[i].y));
        // Cutting to whole numbers costs up to 1; the rest of the tolerance is for rounding.
        ASSERT_NEAR(points[i].x, exactPoints[i].x, 1.1);
        ASSERT_NEAR(points[i].y, exactPoints[i].y, 1.1);
    }
    stack.transformPoints(points.data(), nullptr, 0);

    TransformStack const identity;
    std::vector<GDIPOINTtag> copy(before.size());
    identity.transformPoints(before.data(), copy.data(), count);
    EXPECT_EQ(copy, before);
    EXPECT_EQ(mapped(identity, 0x7FFFFFFF, -5), (GDIPOINTtag{0x7FFFFFFF, -5})); // more than a float can hold
}

TEST(TransformStack, MapsTwoCornersOfARectangle)
{
    TransformStack stack;
    stack.pushScaleTransform(ORIGIN, -1, 2);
    GDIRECTtag rect = {1, 2, 3, 4};
    // Source and destination are the same object. The corners (1, 2) and (3, 4) go to (-1, 4) and
    // (-3, 8), and the x values are then put in order again.
    stack.transformRect(rect, rect);
    EXPECT_EQ(rect, (GDIRECTtag{-3, 4, -1, 8}));
}

TEST(TransformStack, CopiesAndCompares)
{
    TransformStack stack;
    stack.pushTranslationTransform(1, 2);
    // Adds a group without an entry. After the pop below, copy and stack still map points alike
    // but are not equal.
    stack.pushIdentityTransform();
    TransformStack copy(stack);
    EXPECT_TRUE(copy.equals(static_cast<qel::Object const&>(stack)));
    EXPECT_EQ(copy.hashCode(), stack.hashCode());
    TransformStack& same = copy;
    copy = same;
    EXPECT_TRUE(copy.equals(stack));
    copy.popTransforms();
    EXPECT_FALSE(copy.equals(stack)); // a group less
    EXPECT_FALSE(stack.equals(copy));
    copy.reset();
    copy.pushScaleTransform(ORIGIN, 2, 2);
    copy = stack;
    EXPECT_TRUE(copy.equals(stack));
    copy.setDirections(-1, 1);
    EXPECT_FALSE(copy.equals(stack));
    EXPECT_EQ(slotOf(static_cast<TransformStack const& (TransformStack::*)() const>(&TransformStack::transform)), 7u);
}
