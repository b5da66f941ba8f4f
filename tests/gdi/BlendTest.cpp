#include "gdi/GdiFactory.h"
#include "gdi/GdiLayer.h"
#include "gdi/GdiOwner.h"
#include "gdi/GdiRegion.h"
#include "gdi/MappingMode.h"
#include "gdi/TestDevice.h"
#include "gdi/Win32VFactory.h"
#include "style/Pen.h"
#include "vector/VArc.h"

using namespace qel;

namespace {

constexpr int SIDE = 64;

/// A surface with something on it, and a layer with its origin in the middle.
struct Surface {
    Surface(TestDevice const& device, GdiFactory& factory, GDISIZEtag const& window, GDISIZEtag const& viewport)
        : dc(device.createSurface(SIDE, SIDE))
        , layer(factory.createLayer(dc))
    {
        for (int x = 0; x < SIDE; x += 7) {
            for (int y = 0; y < SIDE; ++y)
                layer->setPixel(x, y, static_cast<unsigned int>(x * 4 + y * 0x400));
        }
        MappingMode mode(GDIMAPMODE{8});
        mode.setWindowExtents(window.width, window.height);
        mode.setViewportExtents(viewport.width, viewport.height);
        mode.setViewportOrigin(SIDE / 2, SIDE / 2);
        layer->setMappingMode(mode);
    }

    HVDC__* dc;
    GdiOwner<GdiLayer> layer;
};

unsigned int mixed(unsigned int background, unsigned int drawn, unsigned int transparency)
{
    if (background == drawn)
        return background;
    unsigned int color = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        unsigned int const from = background >> shift & 0xFF, to = drawn >> shift & 0xFF;
        color |= (from == to ? from : (from * transparency + to * (255 - transparency)) >> 8) << shift;
    }
    return color;
}

/// Logical coordinates of pixels.
struct Scale {
    int units;
    int pixels;

    int operator()(int pixel) const { return pixel * units / pixels; }
};

struct Shape {
    char const* name;
    void (*draw)(GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush);
};

/// About 30 pixels large, around the origin.
Shape const SHAPES[] = {
    {"line leftwards", [](GdiLayer& layer, Scale at, Pen const* pen, Brush const*) { layer.line(at(15), 0, at(-15), 0, pen); }},
    {"line upwards", [](GdiLayer& layer, Scale at, Pen const* pen, Brush const*) { layer.line(at(3), at(15), at(-2), at(-15), pen); }},
    {"polyline",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const*) {
            GDIPOINTtag const points[] = {{at(-15), at(9)}, {at(15), at(8)}, {at(-15), at(-2)}};
            layer.polyline(points, 3, pen);
        }},
    {"rectangle",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush) { layer.rect(at(-14), at(-12), at(15), at(13), pen, brush); }},
    {"rounded rectangle",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush) {
            layer.roundrect(at(-14), at(-12), at(15), at(13), at(4), at(5), pen, brush);
        }},
    {"ellipse",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush) { layer.ellipse(at(1), at(2), at(15), at(9), pen, brush); }},
    {"arc",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const*) {
            layer.arc(VArc(at(-14), at(-12), at(15), at(13), 0.3f, 5.0f, 0.0f), pen);
        }},
    {"pie",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush) {
            layer.pie(VArc(at(-14), at(-12), at(15), at(13), 0.3f, 5.0f, 0.0f), pen, brush);
        }},
    {"polygons",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush) {
            GDIPOINTtag const points[] = {{at(-15), at(9)}, {at(15), at(8)}, {at(-15), at(-12)}, {0, 0}, {at(9), 0}, {0, at(15)}};
            unsigned int const counts[] = {3, 3};
            layer.polyPolygon(points, counts, 2, pen, brush);
        }},
};

}

// Whatever is drawn half-transparent is what is drawn opaque, mixed with what was there: nothing is missing, and nothing else changes.
TEST(Blend, MixesAllThatIsDrawn)
{
    struct {
        GDISIZEtag window;
        GDISIZEtag viewport;
        Scale scale;
    } const mappings[] = {
        {{1, 1}, {1, 1}, {1, 1}},
        {{15, 15}, {1, 1}, {15, 1}},
        {{15, 15}, {1, -1}, {15, 1}},
        {{1, 1}, {1, -1}, {1, 1}},
        {{-7, 10}, {3, 4}, {7, 3}},
        {{1, 1}, {2, -3}, {1, 3}},
        {{1, 1}, {12, -11}, {1, 12}},
    };
    struct {
        int width;
        UQPenEndcaptag endcap;
        UQPenJointag join;
    } const pens[] = {
        {0, UQPENENDCAP_ROUND, UQPENJOIN_ROUND},
        {1, UQPENENDCAP_ROUND, UQPENJOIN_ROUND},
        {4, UQPENENDCAP_FLAT, UQPENJOIN_BEVEL},
        {5, UQPENENDCAP_SQUARE, UQPENJOIN_ROUND},
        {5, UQPENENDCAP_ROUND, UQPENJOIN_MITER},
    };
    for (unsigned int const id : {1u, 2u}) {
        TestDevice const device(id);
        GdiOwner<GdiFactory> const factory(CUCreateWin32VFactory(device.output()));
        for (auto const& [window, viewport, scale] : mappings) {
            auto const check = [&](Shape const& shape, Pen const* opaquePen, Brush const* opaqueBrush, Pen const* pen, Brush const* brush,
                                   unsigned char transparency) {
                Surface const before(device, *factory, window, viewport);
                Surface const opaque(device, *factory, window, viewport);
                Surface const blended(device, *factory, window, viewport);
                shape.draw(*opaque.layer, scale, opaquePen, opaqueBrush);
                shape.draw(*blended.layer, scale, pen, brush);
                device::Pixels expected = device::pixelsOf(before.dc);
                device::Pixels const drawn = device::pixelsOf(opaque.dc);
                for (std::size_t i = 0; i < expected.colors.size(); ++i)
                    expected.colors[i] = mixed(expected.colors[i], drawn.colors[i], transparency);
                if (device::pixelsOf(blended.dc) == expected)
                    return;
                ADD_FAILURE() << shape.name << " in " << window.width << ":" << viewport.width << ", " << window.height << ":"
                              << viewport.height << (pen ? ", pen " + std::to_string(pen->width()) : "");
                device::savePicture(opaque.dc, "blend-opaque");
                device::savePicture(blended.dc, "blend-failed");
            };
            for (Shape const& shape : SHAPES) {
                for (unsigned char const transparency : {1, 100, 254}) {
                    Brush const opaque(0x4080FFu);
                    Brush const half(0x4080FFu, transparency);
                    check(shape, nullptr, &opaque, nullptr, &half, transparency);
                }
                for (auto const& [width, endcap, join] : pens) {
                    Pen opaque, half;
                    opaque.setPen(0x4080FF, 0, scale(width), 0, UQPENSTYLE_SOLID, endcap, join);
                    half.setPen(0x4080FF, 100, scale(width), 0, UQPENSTYLE_SOLID, endcap, join);
                    check(shape, &opaque, nullptr, &half, nullptr, 100);
                }
            }
        }
    }
}
