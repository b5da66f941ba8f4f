/*
 * Checks a box that is held at one of its align points and can be turned, mirrored and
 * transformed. Its origin, size, directions, angle and ascent determine the four corners, so most
 * tests change one of these and look at the corners. The other way round, a box given by its
 * corners must find an origin that fits them, which expectHeldAtOrigin verifies. Further tests
 * cover hits, copies, output and the limits of int.
 */
#include "rq_core/vector/VRect.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/style/BasicStyle.h"
#include "svg/SvgSimpleVect.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <climits>

using qel::VRect;

namespace {

constexpr UQAlignPointtag ALL_POINTS[] = {UQALIGNPOINT_TOP_LEFT, UQALIGNPOINT_TOP_RIGHT, UQALIGNPOINT_TOP_CENTER, UQALIGNPOINT_BOTTOM_LEFT,
    UQALIGNPOINT_BOTTOM_RIGHT, UQALIGNPOINT_BOTTOM_CENTER, UQALIGNPOINT_MIDDLE_LEFT, UQALIGNPOINT_MIDDLE_RIGHT, UQALIGNPOINT_MIDDLE_CENTER,
    UQALIGNPOINT_BASELINE_LEFT, UQALIGNPOINT_BASELINE_RIGHT, UQALIGNPOINT_BASELINE_CENTER};
constexpr auto UNKNOWN_POINT = static_cast<UQAlignPointtag>(0x40001);

/// The corners follow from the origin, as they must after each change.
void expectHeldAtOrigin(VRect const& box)
{
    constexpr UQAlignPointtag CORNERS[]
        = {UQALIGNPOINT_TOP_LEFT, UQALIGNPOINT_TOP_RIGHT, UQALIGNPOINT_BOTTOM_RIGHT, UQALIGNPOINT_BOTTOM_LEFT};
    for (std::size_t i = 0; i < 4; ++i) {
        GDIPOINTtag corner;
        // Works the corner out anew from the held point; the stored corner may differ by 1 through
        // rounding.
        box.offsetPoint(box.alignPoint(), box.origin(), CORNERS[i], corner);
        EXPECT_NEAR(corner.x, box.corners()[i].x, 1) << i;
        EXPECT_NEAR(corner.y, box.corners()[i].y, 1) << i;
    }
}

}

TEST(VRect, LiesWhereItIsHeld)
{
    struct {
        UQAlignPointtag alignPoint;
        GDIPOINTtag topLeft;
    } const cases[] = {
        {UQALIGNPOINT_TOP_LEFT, {10, 20}},
        {UQALIGNPOINT_TOP_RIGHT, {-90, 20}},
        {UQALIGNPOINT_TOP_CENTER, {-40, 20}},
        {UQALIGNPOINT_BOTTOM_LEFT, {10, -30}},
        {UQALIGNPOINT_BOTTOM_RIGHT, {-90, -30}},
        {UQALIGNPOINT_BOTTOM_CENTER, {-40, -30}},
        {UQALIGNPOINT_MIDDLE_LEFT, {10, -5}},
        {UQALIGNPOINT_MIDDLE_RIGHT, {-90, -5}},
        {UQALIGNPOINT_MIDDLE_CENTER, {-40, -5}},
        {UQALIGNPOINT_BASELINE_LEFT, {10, -10}},
        {UQALIGNPOINT_BASELINE_RIGHT, {-90, -10}},
        {UQALIGNPOINT_BASELINE_CENTER, {-40, -10}},
    };
    for (auto const& c : cases) {
        VRect box(10, 20, 100, 50, c.alignPoint, nullptr, nullptr);
        // The ascent matters to the baseline cases alone: their top is 20 - 30 = -10, while a box
        // held by its middle begins at 20 - 25 = -5.
        box.setAscent(30);
        GDIRECTtag bounds;
        box.getBoundingRect(bounds);
        EXPECT_EQ(bounds, (GDIRECTtag{c.topLeft.x, c.topLeft.y, c.topLeft.x + 100, c.topLeft.y + 50})) << c.alignPoint;
        EXPECT_TRUE(box.equals(bounds));
        // Here the corners come straight from the rectangle, so this box needs no ascent even when
        // it is held by its baseline.
        VRect const same(bounds, c.alignPoint, qel::BoxStyle());
        EXPECT_EQ(same.corners(), box.corners());
    }
}

TEST(VRect, TurnsAndMirrorsAboutItsOrigin)
{
    VRect box(0, 0, 100, 50, UQALIGNPOINT_TOP_LEFT, nullptr, nullptr);
    box.setRotationAngle(qel::Math::HALF_PI);
    // As y grows downwards, a positive quarter turn goes counterclockwise and the upper edge runs
    // up to -100.
    EXPECT_EQ(box.corners()[1], (GDIPOINTtag{0, -100}));
    EXPECT_EQ(box.corners()[3], (GDIPOINTtag{50, 0}));
    box.setRotationAngle(0);
    box.setXDir(-1);
    EXPECT_EQ(box.corners()[1], (GDIPOINTtag{-100, 0}));
    box.setYDir(-1);
    EXPECT_EQ(box.corners()[2], (GDIPOINTtag{-100, -50}));

    // A box that was given by its corners stays in place at the next change.
    for (UQAlignPointtag const alignPoint : ALL_POINTS) {
        for (int const dir : {1, -1}) {
            SCOPED_TRACE(std::to_string(alignPoint) + " " + std::to_string(dir));
            VRect turned(nullptr, nullptr);
            turned.setXDir(dir);
            turned.setYDir(dir);
            turned.setAlignPoint(alignPoint);
            // setRect has to derive size, angle and origin from the corners. The upper edge goes
            // 300 across and 400 along, which makes a width of 500.
            turned.setRect({0, 0}, {dir * 300, dir * 400}, {dir * -100, dir * 700}, {dir * -400, dir * 300});
            expectHeldAtOrigin(turned);
            EXPECT_EQ(turned.width(), 500);
            turned.setRect(0, 0, dir * 30, dir * 20);
            expectHeldAtOrigin(turned);
            EXPECT_EQ(turned.width(), 30);
            EXPECT_EQ(turned.height(), 20);
        }
    }
}

TEST(VRect, MovesItsBaselineBoxesAlone)
{
    VRect onBaseline(0, 0, 10, 50, UQALIGNPOINT_BASELINE_LEFT, nullptr, nullptr);
    VRect onTop(0, 0, 10, 50, UQALIGNPOINT_TOP_LEFT, nullptr, nullptr);
    EXPECT_EQ(onBaseline.corners()[0].y, -50); // the lower edge stands in for the baseline
    onBaseline.setAscent(30);
    onTop.setAscent(30);
    EXPECT_EQ(onBaseline.corners()[0].y, -30);
    EXPECT_EQ(onTop.corners()[0].y, 0);
}

TEST(VRect, GoesThroughTransforms)
{
    qel::TransformStack transforms;
    transforms.pushTranslationTransform(1000, 0);
    transforms.pushScaleTransform({0, 0}, 2, 2);
    // The last transform pushed acts first: (10, 0) turns to (0, -10), doubles to (0, -20) and
    // moves to (1000, -20). Angles are given in tenths of a degree, so 900 is a quarter turn.
    transforms.pushRotationTransform({0, 0}, 900);
    struct {
        int width;
        int newWidth;
        float rotation;
    } const cases[] = {
        {100, 200, qel::Math::HALF_PI}, {0, 0, qel::Math::HALF_PI}, // from the x axis
        {-100, 200, -qel::Math::HALF_PI},                           // The upper edge runs to the left: half a turn more.
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.width);
        VRect box(10, 0, c.width, 50, UQALIGNPOINT_TOP_LEFT, nullptr, nullptr);
        box.transform(transforms);
        EXPECT_NEAR(box.origin().x, 1000, 1);
        EXPECT_NEAR(box.origin().y, -20, 1);
        // A negative width comes out positive, with the half turn put into the angle instead.
        EXPECT_EQ(box.width(), c.newWidth);
        EXPECT_EQ(box.height(), 100);
        EXPECT_NEAR(box.rotationAngle(), c.rotation, 0.002);
        expectHeldAtOrigin(box);
    }

    qel::TransformStack wider;
    wider.pushScaleTransform({0, 0}, 2, 1);
    for (float const turn : {qel::Math::PI / 4, -qel::Math::PI / 4}) {
        VRect box(0, 0, 100, 50, UQALIGNPOINT_TOP_LEFT, nullptr, nullptr);
        box.setRotationAngle(turn);
        box.transform(wider);
        // Only x is stretched, so the slope of the upper edge halves: 45 degrees become about
        // 26.6.
        EXPECT_NEAR(std::tan(box.rotationAngle()), std::tan(turn) / 2, 1e-5);
    }
}

TEST(VRect, KeepsItsShapeHoweverOftenItIsTransformed)
{
    qel::TransformStack nothing, moves, turns, zooms;
    moves.pushTranslationTransform(7, 1'000'000);
    turns.pushRotationTransform({0, 0}, 300);
    // 300 and 3300 tenths of a degree add up to a full turn, and 0.5 and 2 below cancel out, so
    // nothing but the place may change.
    turns.pushRotationTransform({500, 20}, 3300);
    zooms.pushScaleTransform({0, 0}, 0.5f, 0.5f);
    zooms.pushScaleTransform({0, 0}, 2, 2);
    for (qel::TransformStack const* transforms : {&nothing, &moves, &turns, &zooms}) {
        for (int const degrees : {0, 5, 90, 200, 270}) {
            for (GDISIZEtag const size : {GDISIZEtag{200, 14}, {9, 3}, {0, 14}}) {
                for (int const yDir : {1, -1}) {
                    SCOPED_TRACE(textOf(transforms->toString()) + " " + std::to_string(degrees) + " " + std::to_string(size.width) + " "
                        + std::to_string(yDir));
                    VRect box(3, 4, size.width, size.height, UQALIGNPOINT_BASELINE_CENTER, nullptr, nullptr);
                    float const angle = static_cast<float>(degrees) * qel::Math::PI / 180;
                    box.setYDir(yDir);
                    box.setAscent(11);
                    box.setRotationAngle(angle);
                    // If each pass took the size from rounded corners, the errors would add up
                    // over twenty passes; hence the exact comparisons below.
                    for (int i = 0; i < 20; ++i)
                        box.transform(*transforms);
                    EXPECT_EQ(box.width(), size.width);
                    EXPECT_EQ(box.height(), size.height);
                    EXPECT_EQ(box.ascent().value(), 11);
                    // The angle may come back a full turn off, such as -90 for 270 degrees, so
                    // only the remainder counts.
                    EXPECT_NEAR(std::remainder(box.rotationAngle() - angle, qel::Math::TWO_PI), 0, 1e-4);
                }
            }
        }
    }
}

TEST(VRect, ItsBaselineGrowsWithIt)
{
    qel::TransformStack twice;
    twice.pushScaleTransform({0, 0}, 2, 2);
    VRect box(10, 20, 80, 16, UQALIGNPOINT_BASELINE_LEFT, nullptr, nullptr);
    box.setAscent(12);
    box.transform(twice);
    GDIRECTtag bounds;
    box.getBoundingRect(bounds);
    // The origin goes to (20, 40) and the ascent to 24, so the top is 16 and the bottom 16 + 32 =
    // 48.
    EXPECT_EQ(bounds, (GDIRECTtag{20, 16, 180, 48}));
}

TEST(VRect, RefusesUnknownAlignPoints)
{
    VRect box(10, 20, 100, 50, UQALIGNPOINT_MIDDLE_CENTER, nullptr, nullptr);
    GDIPOINTtag point = {3, 4};
    auto const expectRefusal = [](auto action) { expectException(15, "Invalid alignment point", action); };
    // point is both input and output here, and refused calls must leave it at (3, 4), as tested
    // below.
    expectRefusal([&] { box.offsetPoint(UNKNOWN_POINT, point, UQALIGNPOINT_TOP_LEFT, point); });
    expectRefusal([&] { box.offsetPoint(UQALIGNPOINT_TOP_LEFT, point, UNKNOWN_POINT, point); });
    expectRefusal([&] { box.setAlignPoint(UNKNOWN_POINT); });
    expectRefusal([&] { VRect(0, 0, 1, 1, UNKNOWN_POINT, nullptr, nullptr); });
    // Between equal align points there is no way to go, so even an unknown one is accepted and the
    // point stays.
    box.offsetPoint(UNKNOWN_POINT, point, UNKNOWN_POINT, point);
    EXPECT_EQ(point, (GDIPOINTtag{3, 4}));
    // The refused setAlignPoint must not have stored its value: the box is still held by its
    // middle, so its left edge is 10 - 100 = -90.
    box.setWidth(200); // still works
    EXPECT_EQ(box.corners()[0], (GDIPOINTtag{-90, -5}));
}

TEST(VRect, AnswersHits)
{
    VRect const box(GDIRECTtag{0, 0, 100'000, 100'000}, UQALIGNPOINT_TOP_LEFT, nullptr, nullptr);
    // Multiplying a side of 100,000 by offsets like these goes past the range of int, which must
    // not upset the answer.
    for (int i = 1; i < 100'000; i += 997) {
        EXPECT_TRUE(box.pointInRect({i, 100'000 - i})) << i;
        EXPECT_FALSE(box.pointInRect({i, 100'000 + i})) << i;
    }
    VRect diamond(0, 0, 100, 100, UQALIGNPOINT_MIDDLE_CENTER, nullptr, nullptr);
    diamond.setRotationAngle(qel::Math::PI / 4);
    // Half the diagonal is about 70.7. (0, 65) lies inside only because of the turn, and (40, 40)
    // would lie inside only without it.
    EXPECT_TRUE(diamond.pointInRect({0, 65}));
    EXPECT_FALSE(diamond.pointInRect({40, 40}));
}

TEST(VRect, CopiesTheBoxAndClonesTheLookToo)
{
    qel::BoxStyle style;
    style.editFill() = qel::Brush(0xFFu);
    VRect box(1, 2, 3, 4, UQALIGNPOINT_BASELINE_LEFT, style);
    box.setAscent(2);
    box.setObjectName("box");
    // This pen goes into the style of the shape, not into its box style, which still equals the
    // one given above.
    box.editStyle().setPen(qel::Pen(0xFFu));

    VRect const copy(box);
    EXPECT_TRUE(copy.equals(box));
    EXPECT_TRUE(copy.boxStyle()->equals(style));
    EXPECT_EQ(copy.ascent().value(), 2);
    EXPECT_EQ(copy.objectName(), nullptr);
    std::unique_ptr<qel::VShape> const clone(box.clone());
    EXPECT_TRUE(clone->equals(box));
    EXPECT_NE(clone->objectName(), nullptr);
    EXPECT_TRUE(clone->style()->pen()->equals(qel::Pen(0xFFu)));

    // Assigning replaces the whole box, so the former box style and ascent must be gone.
    box = VRect(nullptr, nullptr);
    EXPECT_EQ(box.boxStyle(), nullptr);
    EXPECT_FALSE(box.ascent().isSet());
    EXPECT_FALSE(box.equals(copy));
    box = *&box;
    box = copy;
    EXPECT_TRUE(box.equals(copy));
    EXPECT_FALSE(box.equals(static_cast<qel::Object const&>(style)));
}

TEST(VRect, WritesAndDrawsItsCorners)
{
    qel::Pen const pen(0);
    VRect box(GDIRECTtag{0, 0, 10, 5}, UQALIGNPOINT_TOP_LEFT, &pen, nullptr);
    // An upright box is written by its edges, a turned one by its four corners.
    EXPECT_STREQ(box.toString().value(), "VRect( alignPoint=UQAlignPointl=0 t=0 r=10 b=5 ) ");
    box.setRotationAngle(qel::Math::PI / 4);
    // Both sides are cut to whole units before they are added: (7, -7) and (3, 3) give (10, -4),
    // though the exact corner is near (10.6, -3.5).
    EXPECT_STREQ(box.toString().value(), "VRect( alignPoint=UQAlignPointtl=(0,0)  tr=(7,-7)  br=(10,-4)  bl=(3,3)  ) ");

    SvgSimpleVect page;
    qel::UQTextProxy text;
    box.render(page, text);
    EXPECT_EQ(page.calls, std::vector<std::string>{"polygon 0 0 7 -7 10 -4 3 3 0 0, pen #000 1"});
}

TEST(VRect, StopsAtTheEndOfTheCoordinates)
{
    VRect box(GDIRECTtag{INT_MIN, INT_MIN, INT_MAX, INT_MAX}, UQALIGNPOINT_BOTTOM_RIGHT, nullptr, nullptr);
    // The true width, 4294967295, doesn't fit in an int and stops at INT_MAX.
    EXPECT_EQ(box.width(), INT_MAX);
    box.setOrigin(INT_MAX, INT_MIN);
    box.setRotationAngle(1);
    // Corner 2 is the one the box is held by, so it stays exactly on the origin whatever the
    // angle.
    EXPECT_EQ(box.corners()[2], (GDIPOINTtag{INT_MAX, INT_MIN}));
}
