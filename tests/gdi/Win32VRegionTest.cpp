#include "rq_core/gdi/Win32VRegion.h"

#include "gdi/TestLayer.h"

using namespace qel;

TEST(Win32VRegion, TakesTheNewShapeFirst)
{
    struct {
        GDICOMBINEMODE mode;
        char const* pixels;
    } const cases[] = {
        {GDICOMBINEMODE_INTERSECT, "...###......"},
        {GDICOMBINEMODE_UNION, "#########..."},
        {GDICOMBINEMODE_XOR, "###...###..."},
        {GDICOMBINEMODE_DIFFERENCE, "......###..."},
        {GDICOMBINEMODE_COPY, "...######..."},
    };
    TestDevice const device;
    for (auto const& c : cases) {
        TestLayer const layer(device, 12, 1);
        GdiOwner<GdiRegion> const middle(layer.factory->createRectRegion(*layer, 3, 0, 9, 1, nullptr));
        auto const combined = [&](auto combine) {
            GdiOwner<GdiRegion> const region(layer.factory->createRectRegion(*layer, 0, 0, 6, 1, nullptr));
            combine(*region);
            layer->setClipRegion(*region, GDICOMBINEMODE_COPY);
            layer->invertRect(0, 0, 12, 1);
            std::string row;
            for (unsigned int const color : device::pixelsOf(layer.dc).colors)
                row += color == 0 ? '#' : '.';
            layer->invertRect(0, 0, 12, 1);
            return row;
        };
        EXPECT_EQ(combined([&](GdiRegion& region) { region.rect(*layer, 3, 0, 9, 1, c.mode, true); }), c.pixels);
        EXPECT_EQ(combined([&](GdiRegion& region) { region.region(*middle, c.mode); }), c.pixels);
    }
}
