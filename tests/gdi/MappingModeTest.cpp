/*
 * Checks the arithmetic that takes logical coordinates to device pixels and back. A coordinate
 * loses the window origin, is multiplied by the viewport extent and divided by the window extent,
 * and then gains the viewport origin. The tests cover the rounding and the limits of this, whole
 * points and rectangles, the search for a point on a given pixel, and comparison. Most mappings
 * come from scaled(), which varies the x axis alone.
 */
#include "rq_core/gdi/MappingMode.h"

#include <gtest/gtest.h>

#include <climits>

using qel::MappingMode;

namespace {

constexpr GDIMAPMODE SCALED{8};

// The y axis gets origin 0 and extent 1 on both sides, so y passes through unchanged.
MappingMode scaled(int windowOrigin, int windowExtent, int viewportOrigin, int viewportExtent)
{
    MappingMode mode(SCALED);
    mode.setWindowOrigin(windowOrigin, 0);
    mode.setWindowExtents(windowExtent, 1);
    mode.setViewportOrigin(viewportOrigin, 0);
    mode.setViewportExtents(viewportExtent, 1);
    return mode;
}

}

TEST(MappingMode, PutsEdgesOnTheirPixels)
{
    // Half the window extent is added before a division that drops the fraction. With 2 to 1, 3
    // gives (3 + 1) / 2 = 2 and -3 gives (-3 + 1) / 2 = -1. With 1440 to 96, -100 lies 110 before
    // the origin: (-110 * 96 + 720) / 1440 is -6.8 and becomes -6, where rounding to the nearest
    // would give -7. A window extent of 0 counts as 1.
    struct {
        MappingMode mode;
        int logical;
        int device;
    } const cases[] = {
        {MappingMode(GDIMAPMODE_TEXT), INT_MIN, INT_MIN},
        {MappingMode(GDIMAPMODE_TEXT), -7, -7},
        {scaled(0, 2, 0, 1), 3, 2},
        {scaled(0, 2, 0, 1), 1, 1},
        {scaled(0, 2, 0, 1), -1, 0},
        {scaled(0, 2, 0, 1), -3, -1},
        {scaled(10, 1440, 0, 96), 100, 6},
        {scaled(10, 1440, 0, 96), -100, -6},
        {scaled(0, -3, 0, 1), 4, 0}, // half of -3 is -2
        {scaled(0, 1, 600, -1), 40, 560},
        {scaled(0, 0, 0, 3), 5, 15},
        // Only the result is limited to the range of integers, not the steps on the way.
        {scaled(INT_MIN, 1, 0, 1), INT_MAX, INT_MAX},
        {scaled(INT_MIN, 1, INT_MIN, 1), INT_MAX, INT_MAX},
        {scaled(INT_MIN, 1, 0, INT_MIN), INT_MAX, INT_MIN},
        {scaled(INT_MIN, INT_MAX, 0, INT_MAX), 0, INT_MAX},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(
            testing::Message() << c.logical << " in " << c.mode.window().extents.width << " to " << c.mode.viewport().extents.width);
        int x = c.logical;
        int y = -9;
        c.mode.LPtoDP(&x, &y);
        EXPECT_EQ(x, c.device);
        EXPECT_EQ(y, -9);

        // DPtoLP() gives the same when window and viewport are exchanged.
        MappingMode back(SCALED);
        back.setViewportOrigin(c.mode.window().origin.x, 0);
        back.setViewportExtents(c.mode.window().extents.width, 1);
        back.setWindowOrigin(c.mode.viewport().origin.x, 0);
        back.setWindowExtents(c.mode.viewport().extents.width, 1);
        x = c.logical;
        back.DPtoLP(&x, &y);
        EXPECT_EQ(x, c.device);
    }
}

TEST(MappingMode, ConvertsPointsAndRectangles)
{
    MappingMode mode = scaled(0, -2, 0, 1);
    mode.setViewportExtents(1, 3);
    GDIPOINTtag const points[] = {{4, 1}, {10, 2}};
    GDIPOINTtag converted[2]{};
    // A count of zero or less must leave the target untouched.
    mode.LPtoDP(points, converted, 0);
    mode.LPtoDP(points, converted, -1);
    EXPECT_EQ(converted[0], GDIPOINTtag{});
    mode.LPtoDP(points, converted, 2);
    // In x, 4 gives (4 - 1) / -2 = -1 and 10 gives (10 - 1) / -2 = -4; y is tripled. The way back
    // takes -4 to 8 and not to 10, because the fraction is lost.
    EXPECT_EQ(converted[0], (GDIPOINTtag{-1, 3}));
    EXPECT_EQ(converted[1], (GDIPOINTtag{-4, 6}));
    mode.DPtoLP(converted, 2);
    EXPECT_EQ(converted[1], (GDIPOINTtag{8, 2}));

    // The corners keep their order.
    GDIRECTtag rectangle{4, 1, 10, 2};
    mode.LPtoDP(&rectangle);
    EXPECT_EQ(rectangle, (GDIRECTtag{-1, 3, -4, 6}));
    mode.DPtoLP(&rectangle);
    EXPECT_EQ(rectangle, (GDIRECTtag{2, 1, 8, 2}));
}

TEST(MappingMode, LetsRectanglesReachOnePixelFurther)
{
    EXPECT_EQ(MappingMode(GDIMAPMODE_TEXT).onePixelLarger({1, 2, 10, 20}), (GDIRECTtag{1, 2, 11, 21}));
    // 150 lies on pixel 10, and pixel 11 goes back to 165.
    EXPECT_EQ(scaled(0, 15, 0, 1).onePixelLarger({15, 2, 150, 20}), (GDIRECTtag{15, 2, 165, 21}));
    // On an axis that runs to the left the smaller coordinate is on the right.
    EXPECT_EQ(scaled(0, 15, 100, -1).onePixelLarger({15, 20, 150, 2}), (GDIRECTtag{-14, 21, 150, 2}));
}

TEST(MappingMode, FindsAPointOnEachPixel)
{
    // No scale has fewer units than pixels, since some pixels would then have no whole logical
    // coordinate.
    GDISIZEtag const scales[] = {{1, 1}, {3, 1}, {15, 1}, {100, 96}, {254, 96}};
    for (auto const& [units, pixels] : scales) {
        for (MappingMode const& mode : {scaled(5, units, 40, pixels), scaled(5, units, 40, -pixels), scaled(5, -units, 40, pixels)}) {
            // The viewport origin is at 40, so the pixels cover both signs of the scaled distance,
            // which are rounded differently.
            for (int pixel = 0; pixel < 80; ++pixel) {
                GDIPOINTtag point = mode.pointOn({pixel, 0});
                mode.LPtoDP(&point, 1);
                EXPECT_EQ(point.x, pixel) << mode.window().extents.width << ":" << mode.viewport().extents.width;
            }
        }
    }
}

TEST(MappingMode, IsComparedByAllItsValues)
{
    MappingMode const mode(GDIMAPMODE_TEXT);
    MappingMode const copy = mode;
    EXPECT_TRUE(copy.equals(mode));
    void (MappingMode::* const setters[])(int, int) = {
        &MappingMode::setWindowOrigin, &MappingMode::setWindowExtents, &MappingMode::setViewportOrigin, &MappingMode::setViewportExtents};
    // The comparison yields x: 1 for the two extents and 0 for the two origins.
    for (auto const set : setters) {
        MappingMode other = mode;
        (other.*set)(set == setters[1] || set == setters[3], 5); // only y differs
        EXPECT_FALSE(other.equals(mode));
    }
    EXPECT_FALSE(MappingMode(SCALED).equals(mode));
}
