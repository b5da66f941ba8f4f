/*
 * Checks the rectangle that is dragged out for a selection: which points it holds, how it is
 * shown, and how it copes with a change of device. Its outline inverts the pixels below, so that
 * drawing it a second time restores them; draw() and erase() therefore need the same mapping and
 * corners in between.
 */
#include "rq_core/gdi/SelectionRect.h"

#include "gdi/TestLayer.h"

using namespace qel;

TEST(SelectionRect, KnowsWhatLiesInside)
{
    TestDevice const device;
    SelectionRect selection(device.output(), false);
    // The anchor lies below and to the right of the corner, so the order of the two must not
    // matter. Points on the edges are inside.
    selection.anchor = {10, 10};
    struct {
        GDIPOINTtag point;
        bool isInside;
    } const cases[] = {{{0, 0}, true}, {{5, 5}, true}, {{10, 10}, true}, {{11, 5}, false}, {{5, -1}, false}};
    for (auto const& c : cases)
        EXPECT_EQ(selection.pointInSelection(c.point.x, c.point.y), c.isInside) << c.point.x;
}

TEST(SelectionRect, InvertsItsOutlineAndTakesItAway)
{
    MappingMode twips(GDIMAPMODE_ANISOTROPIC);
    twips.setWindowExtents(15, 15);
    // At 15 units to a pixel, the anchor is at 10, 10 and the first corner at 40, 30. The outline
    // has 2 * 30 + 2 * 20 pixels, so the places where sides meet count once.
    struct {
        char const* name;
        GDIPOINTtag corner;
        int pixels;
    } const cases[] = {
        {"rectangle", {600, 450}, 2 * 30 + 2 * 20},
        {"upright line", {150, 450}, 20},
        {"level line", {600, 150}, 30},
        {"nothing", {150, 150}, 0},
    };
    TestDevice const device;
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        TestLayer const layer(device);
        // The outline runs from x 10 to 40 and so crosses from dark to white ground, where it has
        // to invert both.
        layer->invertRect(0, 0, 30, 80);
        device::Pixels const before = device::pixelsOf(layer.dc);
        SelectionRect selection(layer.output, false);
        selection.anchor = {150, 150};
        selection.corner = c.corner;
        selection.draw(layer.dc, twips);
        device::Pixels const after = device::pixelsOf(layer.dc);
        int inverted = 0;
        for (std::size_t i = 0; i < after.colors.size(); ++i)
            inverted += (after.colors[i] ^ before.colors[i]) == 0xFFFFFF;
        EXPECT_EQ(inverted, c.pixels);
        EXPECT_TRUE(selection.erase(layer.dc, twips));
        EXPECT_TRUE(device::pixelsOf(layer.dc) == before);
        EXPECT_EQ(layer.draws.GDIGetROP2(layer.dc), UQVECTORDRAWMODE_COPY);
    }
}

TEST(SelectionRect, OutlivesItsDevice)
{
    MappingMode const pixels(GDIMAPMODE_TEXT);
    std::optional<SelectionRect> selection;
    for (int run = 0; run < 2; ++run) {
        // A TestDevice would fail at its end because of the pen that is left over here.
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        HVOUTPUT__* const output = Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, run == 0 ? 1 : 2);
        if (!selection)
            selection.emplace(output, false);
        selection->corner = {10, 10};
        selection->draw(device::createSurface(output, 20, 20), pixels);
    }
    // It neither uses nor deletes a pen of a device that is gone.
    selection.reset();
    // Each run leaves the pen of its own device behind. Use of the old pen in the second run, or
    // its deletion after the end, would add messages.
    EXPECT_EQ(device::takeMisuses(), (std::vector<std::string>{"pen 1 was never deleted", "pen 1 was never deleted"}));
}
