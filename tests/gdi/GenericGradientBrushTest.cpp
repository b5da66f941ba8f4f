/*
 * Checks gradients by the pixels, bands and calls they come to. Most tests build a Brush with
 * gradient() and let a TestLayer draw a shape under some Mapping, then compare the surface with
 * what a solid brush or unturned axes give. NotingBrush catches what fillRectangle() works out,
 * the four corners and the bands with positions from 0 to 1000, without drawing it. Other tests
 * replace a drawing function to measure how the bands overlap, or let the painting fail to see
 * what becomes of the layer.
 */
#include "rq_core/gdi/GenericGradientBrush.h"

#include "gdi/TestLayer.h"
#include "rq_core/geometry/point_in_polygon.h"
#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/style/Brush.h"
#include "rq_core/util/Exception.h"

using namespace qel;

namespace {

using Stops = std::vector<GRADIENT_STOPtag>;

Brush gradient(SOGRADIENTtag const& record, Stops const& stops)
{
    Brush brush;
    brush.setGradientBrush(record, stops.data(), static_cast<unsigned int>(stops.size()));
    return brush;
}

/// So many logical units are so many pixels. With a negative number the axis is turned round.
struct Mapping {
    char const* name;
    int units;
    int pixels;
    int pixelsDown;

    /// (0, 0) lies in the corner of the surface where both axes begin.
    MappingMode mode(int width, int height) const
    {
        MappingMode mode(GDIMAPMODE_ANISOTROPIC);
        mode.setWindowExtents(units, units);
        mode.setViewportExtents(pixels, pixelsDown);
        // A turned axis starts at the last pixel and counts down. For 15 units to -1 pixel on a
        // surface 64 wide, the origin is 63, and 15 units lie at 63 - 1 = 62.
        mode.setViewportOrigin(pixels < 0 ? width - 1 : 0, pixelsDown < 0 ? height - 1 : 0);
        return mode;
    }
};

/// A linear gradient from left to right that records its bands in place of drawing them.
class NotingBrush : public GenericLinearGradientBrush {
public:
    using GenericLinearGradientBrush::GenericLinearGradientBrush;

    void setBoundingPoly(GDIPOINTtag const* points) override { corners.assign(points, points + 4); }
    void drawBand(GdiLayer&, HVDC__*, int start, int end) override { bands.emplace_back(start, end); }

    std::vector<GDIPOINTtag> corners;
    std::vector<std::pair<int, int>> bands;
};

}

TEST(GenericGradientBrush, PaintsWhatASolidBrushWouldPaint)
{
    SOGRADIENTtag const records[] = {{SOGRADIENT_LINEAR}, {SOGRADIENT_LINEAR, 0, 0, 270}, {SOGRADIENT_LINEAR, 0, 0, 45},
        {SOGRADIENT_LINEAR, 50, 0, 30}, {SOGRADIENT_LINEAR, 30, 0, 1}, {SOGRADIENT_LINEAR, 100, 0, 200}, {SOGRADIENT_RADIAL, 50, 50},
        {SOGRADIENT_RADIAL, 100, 30}, {SOGRADIENT_RECTANGULAR, 50, 50}, {SOGRADIENT_RECTANGULAR, 20, 100}};
    Mapping const mappings[] = {{"pixels", 1, 1, 1}, {"twips", 15, 1, 1}, {"upwards", 15, 1, -1}, {"turned", 15, -1, -1},
        {"enlarged", 1, 3, 3}, {"enlarged and turned", 1, -3, -3}, {"uneven", 2, 3, -3}};
    constexpr int WIDTH = 64;
    constexpr int HEIGHT = 44;
    auto const shapeOf = [](device::Pixels pixels) {
        // Painted pixels become 0 and bare ones 1, so that only the outline is compared. This
        // needs stops whose blends never come to white.
        for (unsigned int& color : pixels.colors)
            color = color == 0xFFFFFF;
        return pixels;
    };
    TestDevice const device;
    for (Mapping const& mapping : mappings) {
        for (auto const& [width, height] : {std::pair{2, 9}, {3, 3}, {14, 12}, {47, 31}, {51, 8}}) {
            int const scale = std::abs(mapping.pixels);
            // The size is divided by the enlargement to keep the shape on the surface: 47 by 31
            // enlarged 3 times is 15 by 10 here and 45 by 30 in pixels. A width of 2 comes to 0,
            // so an empty area is compared, too.
            GDIRECTtag const area{3, 2, 3 + width / scale, 2 + height / scale};
            auto const paint = [&](Brush const& brush) {
                TestLayer const layer(device, WIDTH, HEIGHT);
                layer->setMappingMode(mapping.mode(WIDTH, HEIGHT));
                int const units = mapping.units;
                layer->rect(area.left * units, area.top * units, area.right * units, area.bottom * units, nullptr, &brush);
                return shapeOf(device::pixelsOf(layer.dc));
            };
            device::Pixels const expected = paint(Brush(0));
            for (SOGRADIENTtag const& record : records) {
                SCOPED_TRACE(testing::Message() << mapping.name << ' ' << width << 'x' << height << ", kind " << record.kind << ", "
                                                << record.focusOrCenterX << ", angle " << record.angle);
                EXPECT_TRUE(paint(gradient(record, {{0, 0x0000FF}, {50, 0x00FFFF}, {100, 0xFF0000}})) == expected);
                EXPECT_TRUE(paint(gradient(record, {{0, 0x0000FF}, {100, 0x0000FF}})) == expected) << "in one colour";
            }
        }
    }
}

TEST(GenericGradientBrush, LooksTheSameWhicheverWayTheAxesRun)
{
    constexpr int SIDE = 60;
    TestDevice const device;
    for (SOGRADIENTtag const& record :
        {SOGRADIENTtag{SOGRADIENT_LINEAR, 0, 0, 270}, {SOGRADIENT_LINEAR, 50, 0, 90}, {SOGRADIENT_LINEAR, 100, 0, 0},
            {SOGRADIENT_LINEAR, 0, 0, 30}, {SOGRADIENT_RADIAL, 30, 10}, {SOGRADIENT_RECTANGULAR, 40, 70}}) {
        Brush const brush = gradient(record, {{0, 0}, {100, 0xFF}});
        auto const paint = [&](Mapping const& mapping) {
            TestLayer const layer(device, SIDE, SIDE);
            layer->setMappingMode(mapping.mode(SIDE, SIDE));
            layer->rect(0, 0, SIDE * mapping.units, SIDE * mapping.units, nullptr, &brush);
            return device::pixelsOf(layer.dc);
        };
        device::Pixels const expected = paint({"pixels", 1, 1, 1});
        for (Mapping const& mapping :
            {Mapping{"upwards", 1, 1, -1}, {"upwards in twips", 15, 1, -1}, {"leftwards", 1, -1, 1}, {"turned", 1, -1, -1}}) {
            device::Pixels const pixels = paint(mapping);
            for (int i = 0; i < 16; ++i) {
                // Sixteen places on a grid at 5, 21, 37 and 53: i = 6 is (37, 21). Only the lowest
                // byte of the colour changes, so the 20 below is a distance on its scale of 255.
                int const x = 5 + i % 4 * 16;
                int const y = 5 + i / 4 * 16;
                EXPECT_NEAR(pixels.at(x, y), expected.at(x, y), 20)
                    << mapping.name << ", kind " << record.kind << ", angle " << record.angle << ", at " << x << ", " << y;
            }
        }
    }
}

// A device that smooths edges covers the pixels there only in part. Where the bands together leave a part open, the ground shows.
TEST(GenericGradientBrush, HasNoStripesWhereEdgesAreSmoothed)
{
    constexpr int SIDE = 24;
    // These are static because cover() goes into the table of drawing functions and captures
    // nothing. Each round has to set them before it draws.
    static std::vector<double> s_ground;
    static int s_units;
    auto const cover = [](HVDC__*, GDIPOINTtag const* points, unsigned int count) {
        constexpr int PARTS = 4;
        for (int y = 0; y < SIDE; ++y) {
            for (int x = 0; x < SIDE; ++x) {
                int covered = 0;
                for (int i = 0; i < PARTS * PARTS; ++i) {
                    // Turns quarters of a pixel into logical units, which the polygon is given in:
                    // pixel 2, part 3 at 16 units is 11 * 16 / 4 = 44. Dividing first would lose
                    // the quarter.
                    auto const place = [](int pixel, int part) { return (pixel * PARTS + part) * s_units / PARTS; };
                    covered += isPointInPolygon(points, static_cast<int>(count), {place(x, i % PARTS), place(y, i / PARTS)});
                }
                // What a polygon leaves open lets the ground through, and the next one covers only
                // its share of that. Two bands that each cover half a pixel leave 0.5 * 0.5 = 0.25
                // even if they meet exactly, so the bands have to overlap.
                s_ground[static_cast<std::size_t>(y * SIDE + x)] *= 1 - 1.0 * covered / (PARTS * PARTS);
            }
        }
    };
    TestDevice const device;
    for (unsigned int const focus : {0u, 30u, 50u, 100u}) {
        for (unsigned int const angle : {30u, 315u}) {
            for (int const units : {16, 100}) {
                s_ground.assign(SIDE * SIDE, 1);
                s_units = units;
                TestLayer const layer(device, SIDE, SIDE);
                layer->setMappingMode(Mapping{"", units, 1, 1}.mode(SIDE, SIDE));
                layer.draws.GDIPolygon = cover;
                Brush const brush = gradient({SOGRADIENT_LINEAR, focus, 0, angle}, {{0, 0}, {100, 0xFFFFFF}});
                layer->rect(0, 0, SIDE * units, SIDE * units, nullptr, &brush);
                EXPECT_LT(*std::max_element(s_ground.begin(), s_ground.end()), 0.01) << focus << ", " << angle << ", " << units;
            }
        }
    }
}

TEST(GenericGradientBrush, KeepsStopsInOrder)
{
    TestDevice const device;
    TestLayer const layer(device, 100, 4);
    GenericLinearGradientBrush brush(layer.output, 0xFF0000, 0x00FF00, 100, 0, UQPOLYFILLMODE_EVEN_ODD, false);
    brush.addStop(500, 0x0000FF);
    brush.addStop(500, 0x00FF00); // behind the other one: a hard edge
    // Positions run from 0 to 1000, and one step beyond either end is refused.
    for (int const position : {-1, 1001})
        EXPECT_THROW(brush.addStop(position, 0), Exception);
    // The brush is called directly here, and GDI outlines a figure with the selected pen. Without
    // a pen the edge pixels show the colours of the bands.
    layer.draws.GDISelectObject(layer.dc, layer.makes.GDIGetStockObject(layer.output, GDISTOCKOBJECT_NULL_PEN));
    brush.fillRectangle(*layer, 0, 0, 100, 4);
    device::Pixels const pixels = device::pixelsOf(layer.dc);
    EXPECT_EQ(pixels.at(0, 1), 0xFF0000u);
    EXPECT_EQ(pixels.at(49, 1), 0x0000FFu);
    for (int x = 50; x < 100; ++x)
        EXPECT_EQ(pixels.at(x, 1), 0x00FF00u);
}

TEST(GenericGradientBrush, PaintsNoMoreBandsThanCanBeToldApart)
{
    // Both the length and the difference between the colours limit the bands. From 0 to 0xFF there
    // are 255 steps: 600 units give 255 bands, but 100 units give only 100. A difference of 1
    // still gives 2, so that both colours appear.
    struct {
        int length;
        unsigned int lastColor;
        std::size_t bands;
    } const cases[] = {
        {100, 0xFFFFFF, 100},
        {600, 0xFFFFFF, 255},
        {600, 0x00000F, 15}, // as many as there are colours
        {5, 0x000001, 2},
    };
    TestDevice const device;
    TestLayer const layer(device);
    for (auto const& c : cases) {
        NotingBrush brush(layer.output, 0, c.lastColor, 100, 0, UQPOLYFILLMODE_EVEN_ODD, false);
        brush.fillRectangle(*layer, 0, 0, c.length, 3);
        EXPECT_EQ(brush.bands.size(), c.bands);
        int end = 0;
        // A band must start where the one before it ended, so that nothing is left out between 0
        // and 1000.
        for (auto const& band : brush.bands)
            EXPECT_EQ(std::exchange(end, band.second), band.first);
        EXPECT_EQ(end, 1000);
    }

    Brush const brush = gradient({SOGRADIENT_LINEAR, 100}, {{0, 0}, {100, 0xFFFFFF}});
    layer->rect(0, 0, 100, 80, nullptr, &brush);
    device::Pixels const pixels = device::pixelsOf(layer.dc);
    // A hundred bands of one pixel each, from 0 to 255: x = 50 gives 50 * 255 / 99 = 128, and the
    // factor puts this 0x80 into all three colour parts.
    for (unsigned int x = 0; x < 100; ++x)
        EXPECT_EQ(pixels.at(static_cast<int>(x), 40), x * 255 / 99 * 0x010101);
}

TEST(GenericGradientBrush, TurnsTheAreaByItsAngle)
{
    using Corners = std::vector<GDIPOINTtag>;
    // The angles are tenths of a degree. At 450 the turned area has to grow to cover the whole
    // square: its side becomes about 141, so its corners lie 100 from the centre (50, 50), give or
    // take a unit of rounding.
    struct {
        int angle;
        Corners corners;
    } const cases[] = {
        {0, {{0, 0}, {100, 0}, {100, 100}, {0, 100}}},
        {450, {{49, -50}, {150, 49}, {51, 150}, {-50, 51}}},
        {900, {{100, 0}, {100, 100}, {0, 100}, {0, 0}}},
        {-900, {{0, 100}, {0, 0}, {100, 0}, {100, 100}}},
    };
    TestDevice const device;
    TestLayer const layer(device);
    for (auto const& c : cases) {
        NotingBrush brush(layer.output, 0, 0xFFFFFF, 0, c.angle, UQPOLYFILLMODE_EVEN_ODD, false);
        // Left and right come swapped, and the corners must still be those of the ordered
        // rectangle.
        brush.fillRectangle(*layer, 100, 0, 0, 100);
        EXPECT_EQ(brush.corners, c.corners) << c.angle;
    }
}

TEST(GenericGradientBrush, ReachesFromTheFarthestCornerToTheCentre)
{
    TestDevice const device;
    TestLayer const layer(device, 101, 101);
    Brush const small = gradient({SOGRADIENT_RADIAL, 50, 50}, {{0, 0x0000FF}, {100, 0xFF0000}});
    auto const circles = TestLayer::callsOf({"GDIEllipse"}, [&] { layer->rect(0, 0, 100, 100, nullptr, &small); });
    ASSERT_FALSE(circles.empty());
    // From the centre (50, 50) to a corner is 70.7, rounded up to 71: 50 - 71 = -21 and 50 + 71 =
    // 121.
    EXPECT_EQ(circles[0], "GDIEllipse(dc 1, -21, -21, 121, 121)");

    // A poster in hundredths of a millimetre: products of its size are beyond 32 bits.
    constexpr int SIZE = 100'000'000;
    MappingMode mode(GDIMAPMODE_ANISOTROPIC);
    mode.setWindowExtents(SIZE, SIZE);
    mode.setViewportExtents(101, 101);
    layer->setMappingMode(mode);
    layer->setBoundingRect({0, 0, SIZE, SIZE});
    for (unsigned int const kind : {SOGRADIENT_RADIAL, SOGRADIENT_RECTANGULAR}) {
        // The centre is in the bottom right corner, so the top left one is the farthest and has
        // the first colour. From there the highest byte may only grow along the diagonal.
        Brush const brush = gradient({kind, 100, 100}, {{0, 0x0000FF}, {100, 0xFF0000}});
        layer->rect(0, 0, SIZE, SIZE, nullptr, &brush);
        device::Pixels const pixels = device::pixelsOf(layer.dc);
        EXPECT_EQ(pixels.at(0, 0), 0x0000FFu);
        EXPECT_EQ(pixels.at(99, 99) >> 20, 0xFu);
        for (int i = 1; i < 100; ++i)
            EXPECT_GE(pixels.at(i, i) >> 16, pixels.at(i - 1, i - 1) >> 16);
    }
}

TEST(GenericGradientBrush, PaintsThinShapesInOneColour)
{
    TestDevice const device;
    TestLayer const layer(device, 20, 20);
    // A shape one pixel thin gets the mean of the first and last colours: (0x10 + 0x30) / 2 = 0x20
    // and (0 + 0x20) / 2 = 0x10. The white stop between them has no part in it.
    Brush const brush = gradient({SOGRADIENT_LINEAR}, {{0, 0x000010}, {20, 0xFFFFFF}, {100, 0x002030}});
    GDIPOINTtag const points[] = {{0, 0}, {20, 0}, {20, 1}, {0, 1}, {5, 5}, {6, 5}, {6, 20}, {5, 20}};
    unsigned int const counts[] = {4, 4};
    layer->polygon(points, 4, nullptr, &brush);
    layer->polyPolygon(points + 4, counts + 1, 1, nullptr, &brush);
    for (int i = 5; i < 20; ++i) {
        EXPECT_EQ(device::pixelsOf(layer.dc).at(i, 0), 0x001020u);
        EXPECT_EQ(device::pixelsOf(layer.dc).at(5, i), 0x001020u);
    }
}

TEST(GenericGradientBrush, LeavesTheLayerAsItWasWhenItFails)
{
    TestDevice const device;
    TestLayer const layer(device, 20, 20);
    GdiOwner<GdiRegion> const clip(layer.factory->createRectRegion(*layer, 0, 0, 10, 20, nullptr));
    layer->setClipRegion(*clip, GDICOMBINEMODE_COPY);
    // A single stop is too few for a gradient, which makes the painting below throw.
    Brush const brush = gradient({SOGRADIENT_LINEAR}, {{0, 0x0000FF}});
    EXPECT_THROW(layer->rect(0, 0, 5, 5, nullptr, &brush), Exception);

    Brush const solid(0);
    layer->rect(0, 0, 20, 20, nullptr, &solid);
    // If the failed call left a clip region of 5 by 5 behind, (9, 19) would stay white. If it lost
    // the one from before, which ends at x = 10, the next pixel would turn black.
    EXPECT_EQ(device::pixelsOf(layer.dc).at(9, 19), 0u);
    EXPECT_EQ(device::pixelsOf(layer.dc).at(10, 19), 0xFFFFFFu);
}
