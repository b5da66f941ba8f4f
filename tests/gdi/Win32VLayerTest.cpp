/*
 * Checks the layer through the device beneath it: by the calls in its log, by the pixels left on
 * the surface, and by functions that a test replaces in its tables. Where calls are compared,
 * their order and number count, whereas curved shapes are sampled or counted with some tolerance.
 * Mapping mode, clip region and draw mode are state that the layer shares with its device context,
 * and several tests change one side to see whether the other follows. The device has to outlive
 * layers, regions and bitmaps, except where a test ends the runtime early on purpose.
 */
#include "rq_core/gdi/Win32VLayer.h"

#include "gdi/TestLayer.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/Math.h"
#include "rq_core/vector/VArc.h"

#include <optional>

using namespace qel;

namespace {

using Calls = std::vector<std::string>;

/// The calls that draw, without those that select or set something.
Calls drawingCalls(std::function<void()> const& action)
{
    // GDIMoveToEx counts as drawing, because a line consists of it and GDILineTo.
    return TestLayer::callsOf({"GDIMoveToEx", "GDILineTo", "GDIPolyline", "GDIPolygon", "GDIPolyPolygon", "GDIRectangle", "GDIRoundRect",
                                  "GDIEllipse", "GDIArc", "GDIPie", "GDIChord", "GDIInvertRect", "GDIFloodFill", "GDISetPixel"},
        action);
}

/// In degrees.
VArc arc(double start, double sweep)
{
    // The ellipse in this box has its centre at (50, 30). Angles grow clockwise on the surface, as
    // y points down: 0 degrees is at (100, 30) and 90 degrees at (50, 60).
    auto const radians = [](double degrees) { return static_cast<float>(degrees * 3.14159265 / 180); };
    return {0, 0, 100, 60, radians(start), radians(start + sweep), 0.0f};
}

}

// Draws each shape with only a brush, with only a pen and with neither. Surface and bounding box
// are both 100 by 80, which decides whether an outline moves.
TEST(Win32VLayer, DrawsShapes)
{
    // Some coordinates lie on the edge (100 and 80), others one beyond it (101 and 81). The
    // outline of poly moves each coordinate by itself, so 100:7 becomes 99:7 and 101:80 becomes
    // 101:79, while 101 and 81 stay. polyline and polyPolygon pass the points unchanged.
    static constexpr GDIPOINTtag POINTS[] = {{5, 5}, {100, 7}, {101, 80}, {100, 81}};
    static constexpr unsigned int COUNTS[] = {1, 3};
    // A rounded rectangle passes twice its radii, 5 and 6 as 10 and 12, and reaches one further
    // when it is filled. The device draws arcs counterclockwise, so a sweep of 90 degrees is
    // passed from its end (50, 60) to its start (100, 30), while a sweep of -90 degrees keeps its
    // order. Three points on a line belong to no ellipse, and a straight line between the ends
    // takes the place of the arc.
    struct {
        char const* name;
        void (*draw)(GdiLayer& layer, Pen const* pen, Brush const* brush);
        // Expected with a brush and no pen; empty for shapes that take no brush, such as lines and
        // arcs.
        Calls filled;
        Calls outlined;
    } const cases[] = {
        {"line", [](GdiLayer& layer, Pen const* pen, Brush const*) { layer.line(1, 2, 3, 4, pen); }, {},
            {"GDIMoveToEx(dc 1, 1, 2)", "GDILineTo(dc 1, 3, 4)"}},
        {"rect", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.rect(1, 2, 3, 4, pen, brush); },
            {"GDIPolygon(dc 1, 1:2 3:2 3:4 1:4)"}, {"GDIPolygon(dc 1, 1:2 3:2 3:4 1:4)"}},
        // Only an outline moves inside.
        {"on the edge", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.rect(1, 2, 100, 80, pen, brush); },
            {"GDIPolygon(dc 1, 1:2 100:2 100:80 1:80)"}, {"GDIPolygon(dc 1, 1:2 99:2 99:79 1:79)"}},
        {"beyond it", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.rect(1, 2, 101, 81, pen, brush); },
            {"GDIPolygon(dc 1, 1:2 101:2 101:81 1:81)"}, {"GDIPolygon(dc 1, 1:2 101:2 101:81 1:81)"}},
        {"roundrect", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.roundrect(1, 2, 30, 40, 5, 6, pen, brush); },
            {"GDIRoundRect(dc 1, 1, 2, 31, 41, 10, 12)"}, {"GDIRoundRect(dc 1, 1, 2, 30, 40, 10, 12)"}},
        {"ellipse", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.ellipse(50, 40, 30, 20, pen, brush); },
            {"GDIEllipse(dc 1, 20, 20, 80, 60)"}, {"GDIEllipse(dc 1, 20, 20, 80, 60)"}},
        {"circle", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.circle(50, 40, 30, pen, brush); },
            {"GDIEllipse(dc 1, 20, 10, 80, 70)"}, {"GDIEllipse(dc 1, 20, 10, 80, 70)"}},
        {"polyline", [](GdiLayer& layer, Pen const* pen, Brush const*) { layer.polyline(POINTS, 4, pen); }, {},
            {"GDIPolyline(dc 1, 5:5 100:7 101:80 100:81)"}},
        {"poly", [](GdiLayer& layer, Pen const* pen, Brush const*) { layer.poly(POINTS, 4, pen); }, {},
            {"GDIPolyline(dc 1, 5:5 99:7 101:79 99:81)"}},
        {"polyPolygon", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.polyPolygon(POINTS, COUNTS, 2, pen, brush); },
            {"GDIPolyPolygon(dc 1, 5:5 100:7 101:80 100:81)"}, {"GDIPolyPolygon(dc 1, 5:5 100:7 101:80 100:81)"}},
        {"arc", [](GdiLayer& layer, Pen const* pen, Brush const*) { layer.arc(arc(0, 90), pen); }, {},
            {"GDIArc(dc 1, 0, 0, 100, 60, 50, 60, 100, 30)"}},
        {"arc backwards", [](GdiLayer& layer, Pen const* pen, Brush const*) { layer.arc(arc(0, -90), pen); }, {},
            {"GDIArc(dc 1, 0, 0, 100, 60, 100, 30, 50, 1)"}},
        {"pie", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.pie(arc(0, 90), pen, brush); },
            {"GDIPie(dc 1, 0, 0, 100, 60, 50, 60, 100, 30)"}, {"GDIPie(dc 1, 0, 0, 100, 60, 50, 60, 100, 30)"}},
        {"chord", [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.chord(arc(0, -90), pen, brush); },
            {"GDIChord(dc 1, 0, 0, 100, 60, 100, 30, 50, 1)"}, {"GDIChord(dc 1, 0, 0, 100, 60, 100, 30, 50, 1)"}},
        {"arc through three points on a line",
            [](GdiLayer& layer, Pen const* pen, Brush const*) { layer.arc(VArc(POINTS[0], {25, 25}, {45, 45}, 0), pen); }, {},
            {"GDIPolyline(dc 1, 5:5 45:45)"}},
        {"chord on a line",
            [](GdiLayer& layer, Pen const* pen, Brush const* brush) { layer.chord(VArc(POINTS[0], {25, 25}, {45, 45}, 0), pen, brush); },
            {"GDIPolygon(dc 1, 5:5 45:45 5:5)"}, {"GDIPolygon(dc 1, 5:5 45:45 5:5)"}},
        {"nothing",
            [](GdiLayer& layer, Pen const* pen, Brush const* brush) {
                // A count of zero has to stop each of these before the device is called.
                layer.polyline(POINTS, 0, pen);
                layer.poly(POINTS, 0, pen);
                layer.polygon(POINTS, 0, pen, brush);
                layer.polyPolygon(POINTS, COUNTS, 0, pen, brush);
            },
            {}, {}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        // Each case gets a new device, so that its numbering starts again and the expected calls
        // can name dc 1 throughout.
        TestDevice const device;
        TestLayer const layer(device);
        Pen const pen(0u);
        Brush const brush(0u);
        EXPECT_EQ(drawingCalls([&] { c.draw(*layer, nullptr, &brush); }), c.filled);
        EXPECT_EQ(drawingCalls([&] { c.draw(*layer, &pen, nullptr); }), c.outlined);
        EXPECT_EQ(drawingCalls([&] { c.draw(*layer, nullptr, nullptr); }), Calls());
    }
}

// Devices draw only upright ellipses, so they get the points of turned ones.
TEST(Win32VLayer, TurnsArcsAndPies)
{
    // Even the farthest samples stay on the surface of 120 by 120: at a share of 1.15 they are
    // 57.5 pixels from the centre, which is between 2 and 118.
    constexpr GDIPOINTtag CENTRE{60, 60};
    constexpr int X_RADIUS = 50, Y_RADIUS = 20;
    constexpr float START = 0.3f;
    TestDevice const device;
    Pen const pen(0u, 128);
    // All colours from black to 0x800000 differ from the white surface, so a painted pixel is
    // always recognized.
    GRADIENT_STOPtag const stops[] = {{0, 0, 0, {}}, {100, 0x800000, 0, {}}};
    Brush const solid(0u, 128);
    Brush gradient;
    gradient.setGradientBrush({}, stops, 2);
    // Upright ellipses, by no turn, a quarter and a half, are mixed with slanted ones, because the
    // two kinds reach the device in different ways.
    for (float const rotation : {0.0f, 0.5f, Math::HALF_PI, 2.5f, Math::PI, -0.2f}) {
        for (float const sweep : {4.0f, -4.0f, 2.0f}) {
            SCOPED_TRACE(testing::Message() << rotation << " " << sweep);
            VArc const arc(CENTRE, START, sweep, X_RADIUS, Y_RADIUS, rotation);
            TestLayer const outline(device, 120, 120), inside(device, 120, 120), painted(device, 120, 120);
            outline->arc(arc, &pen);
            inside->pie(arc, nullptr, &solid);
            painted->pie(arc, nullptr, &gradient);
            // Whether a pixel is drawn around the place in this direction. `share` is its distance from the centre, 1 on the ellipse.
            auto const isDrawn = [&](TestLayer const& layer, float angle, float share, int within) {
                // Directions are measured on the surface, so the rotation comes off before the
                // radius of the ellipse is calculated. With a share of 1 the formula gives 50 * 20
                // / 20 = 50 along the long axis and 50 * 20 / 50 = 20 across it.
                float const turned = angle - rotation;
                float const radius = share * X_RADIUS * Y_RADIUS / std::hypot(Y_RADIUS * std::cos(turned), X_RADIUS * std::sin(turned));
                device::Pixels const pixels = device::pixelsOf(layer.dc);
                int const x = static_cast<int>(std::round(CENTRE.x + radius * std::cos(angle)));
                int const y = static_cast<int>(std::round(CENTRE.y + radius * std::sin(angle)));
                // Walks through a square of 2 * within + 1 pixels a side, with the remainder as
                // column and the quotient as row: 9 pixels when within is 1, and the pixel itself
                // when it is 0.
                for (int i = 0; i < (2 * within + 1) * (2 * within + 1); ++i) {
                    if (pixels.at(x - within + i % (2 * within + 1), y - within + i / (2 * within + 1)) != 0xFFFFFF)
                        return true;
                }
                return false;
            };
            // Steps are fifteenths of the sweep. The ends, 0 and 15, are left out, since rounding
            // decides there. With a sweep of 4 a full turn takes about 23.6 steps, so step -4
            // points the same way as 19.6, and no outer step comes round to the arc again.
            for (int const i : {-4, -3, -2, 1, 2, 3, 5, 7, 9, 11, 13, 14, 17, 18}) {
                float const angle = START + sweep * static_cast<float>(i) / 15;
                bool const isOnArc = i > 0 && i < 15;
                // An outline is thin and may miss the calculated pixel by one. The filled shapes
                // are sampled well inside and well outside their edge and need no tolerance.
                EXPECT_EQ(isDrawn(outline, angle, 1, 1), isOnArc) << i;
                for (TestLayer const* const layer : {&inside, &painted}) {
                    EXPECT_EQ(isDrawn(*layer, angle, 0.85f, 0), isOnArc) << i;
                    EXPECT_FALSE(isDrawn(*layer, angle, 1.15f, 0)) << i;
                }
            }
        }
    }
}

// When both ends fall on one pixel, a device would draw the whole ellipse.
TEST(Win32VLayer, LeavesOutSlicesThatAreTooThin)
{
    TestDevice const device;
    TestLayer const layer(device);
    Pen const pen(0u);
    Brush const brush(0x0000FFu);
    // Pie, chord and arc share one new surface, so the count shows if one of them draws too much.
    auto const countPixels = [&](double start, double sweep) {
        TestLayer const slice(device);
        slice->pie(arc(start, sweep), &pen, &brush);
        slice->chord(arc(start, sweep), &pen, &brush);
        slice->arc(arc(start, sweep), &pen);
        device::Pixels const pixels = device::pixelsOf(slice.dc);
        return std::count_if(pixels.colors.begin(), pixels.colors.end(), [](unsigned int color) { return color != 0xFFFFFF; });
    };
    // At the end of the long axis 0.7 degrees are about 50 * 0.7 * pi / 180 = 0.6 pixels, so both
    // ends often fall on one pixel. The whole ellipse has about pi * 50 * 30 = 4712 pixels, which
    // lies clearly above both limits.
    for (int start = 0; start < 360; start += 7) {
        for (double const sweep : {0.01, 0.1, 0.7, -0.7, -0.01, double{NAN}})
            EXPECT_LT(countPixels(start, sweep), 200) << start << " " << sweep;
        // A sweep of exactly 0 stands for the whole ellipse like one of 360 degrees, unlike the
        // tiny sweeps and NaN above.
        for (double const sweep : {0.0, 359.9, 360.0, -360.0})
            EXPECT_GT(countPixels(start, sweep), 4000) << start << " " << sweep;
    }
}

TEST(Win32VLayer, LeavesTheDeviceContextAsItWas)
{
    TestDevice const device;
    TestLayer const layer(device);
    Pen const pen(0u);
    Brush const brush(0u);
    // The first drawing makes the pen and the brush of the device, so the log of the second one
    // holds only selections, modes and shapes.
    layer->rect(1, 2, 3, 4, &pen, &brush);
    // The filling comes first, with stock pen 8 so that it gets no outline. Then the outline is
    // drawn with stock brush 5, so that it doesn't cover the filling. The last two calls select
    // stock pen 7 and stock brush 0 again, which a new device context begins with.
    EXPECT_EQ(TestLayer::callsOf([&] { layer->rect(1, 2, 3, 4, &pen, &brush); }),
        (Calls{"GDIGetROP2(dc 1)", "GDISelectObject(dc 1, stock pen 8)", "GDISetBkMode(dc 1, 1)", "GDISetPolyFillMode(dc 1, 1)",
            "GDISelectObject(dc 1, brush 1)", "GDIPolygon(dc 1, 1:2 3:2 3:4 1:4)", "GDISelectObject(dc 1, pen 1)", "GDISetBkMode(dc 1, 1)",
            "GDIGetROP2(dc 1)", "GDISelectObject(dc 1, stock brush 5)", "GDIPolygon(dc 1, 1:2 3:2 3:4 1:4)",
            "GDISelectObject(dc 1, stock pen 7)", "GDISelectObject(dc 1, stock brush 0)"}));
}

TEST(Win32VLayer, SendsDrawModesOnce)
{
    TestDevice const device;
    TestLayer const layer(device);
    Pen pen(0u);
    // Draws a line in this mode and returns the calls that set a mode. The device keeps its mode
    // between calls, so each expectation below depends on those before it.
    auto const modesFor = [&](int mode) {
        pen.setVectorDrawMode(UQVectorDrawModetag{mode});
        return TestLayer::callsOf({"GDISetROP2"}, [&] { layer->line(0, 0, 9, 9, &pen); });
    };
    EXPECT_EQ(modesFor(13), Calls()); // the mode that a device begins with
    EXPECT_EQ(modesFor(7), Calls{"GDISetROP2(dc 1, 7)"});
    EXPECT_EQ(modesFor(7), Calls());
    EXPECT_EQ(modesFor(0), Calls()); // no mode of a device
    // The draw modes of GDI run from 1 to 16, so 17 is passed over like 0 and the device stays at
    // 7.
    EXPECT_EQ(modesFor(17), Calls());
    // An invisible pen or brush draws nothing, but sets its draw mode.
    pen.editBrush().setForegroundAlpha(255);
    EXPECT_EQ(modesFor(UQVECTORDRAWMODE_INVERT), Calls{"GDISetROP2(dc 1, 6)"});
    EXPECT_EQ(drawingCalls([&] { layer->line(0, 0, 9, 9, &pen); }), Calls());
    // The new brush has the default mode 13 and the device is still at 6, so a call is due
    // although no polygon follows.
    Brush brush(0u, 255);
    EXPECT_EQ(
        TestLayer::callsOf({"GDISetROP2", "GDIPolygon"}, [&] { layer->rect(0, 0, 9, 9, nullptr, &brush); }), Calls{"GDISetROP2(dc 1, 13)"});
    // A pen without a line doesn't set it.
    pen.setStyle(UQPENSTYLE_NONE);
    // The device is at 13 by now, so a call would be due if the pen had a line.
    EXPECT_EQ(modesFor(UQVECTORDRAWMODE_INVERT), Calls());
}

TEST(Win32VLayer, ShowsTransparenciesAsGreys)
{
    TestDevice const device;
    TestLayer const layer(device);
    Pen const pen(0x0000FFu, 64);
    Brush const brush(0xFF0000u, 128);
    // Both stops have the same transparency, so the gradient gives one even grey in spite of its
    // different colours.
    GRADIENT_STOPtag const stops[] = {{0, 0, 32, {}}, {100, 0xFFFFFF, 32, {}}};
    Brush gradient;
    gradient.setGradientBrush({}, stops, 2);
    layer->rect(0, 0, 20, 20, &pen, &brush); // whose transparency must not stay
    layer->setAlphaMode(true);
    // In alpha mode the transparency itself becomes the grey: 64 is 0x40 on the outline and 128 is
    // 0x80 inside. The outline replaces the filling beneath it and doesn't mix with it.
    layer->rect(0, 0, 20, 20, &pen, &brush);
    layer->rect(30, 0, 50, 20, nullptr, &gradient);
    device::Pixels const pixels = device::pixelsOf(layer.dc);
    EXPECT_EQ(pixels.at(0, 0), 0x404040u);
    EXPECT_EQ(pixels.at(10, 10), 0x808080u);
    EXPECT_EQ(pixels.at(40, 10), 0x202020u);
}

TEST(Win32VLayer, FollowsTheMappingModeOfItsDeviceContext)
{
    TestDevice const device;
    TestLayer const layer(device);
    // Changes the device context without the layer, which learns of it through updateMappingMode.
    // The numbers from 1 to 8 are all different, so that mixing up two of them would show.
    layer.draws.GDISetMapMode(layer.dc, GDIMAPMODE_ANISOTROPIC);
    layer.draws.GDISetWindowOrgEx(layer.dc, 1, 2, nullptr);
    layer.draws.GDISetWindowExtEx(layer.dc, 3, 4, nullptr);
    layer.draws.GDISetViewportOrgEx(layer.dc, 5, 6, nullptr);
    layer.draws.GDISetViewportExtEx(layer.dc, 7, 8, nullptr);
    layer->updateMappingMode();
    MappingMode const mode = layer->mappingMode();
    EXPECT_EQ(mode.mode(), 8);
    EXPECT_EQ(mode.window(), (MappingMode::Frame{{1, 2}, {3, 4}}));
    EXPECT_EQ(mode.viewport(), (MappingMode::Frame{{5, 6}, {7, 8}}));
    // The map mode has to come first, because GDI ignores extents in modes with a fixed scale.
    // Window extents come before viewport extents, as the isotropic mode fits the viewport to the
    // window. Afterwards both extents are read back, since the device may have adjusted them.
    EXPECT_EQ(TestLayer::callsOf([&] { layer->setMappingMode(mode); }),
        (Calls{"GDISetMapMode(dc 1, 8)", "GDISetWindowOrgEx(dc 1, 1, 2)", "GDISetWindowExtEx(dc 1, 3, 4)",
            "GDISetViewportOrgEx(dc 1, 5, 6)", "GDISetViewportExtEx(dc 1, 7, 8)", "GDIGetWindowExtEx(dc 1)", "GDIGetViewportExtEx(dc 1)"}));

    // Mode 0 is what a failing device reports, and the layer then falls back to text mode.
    layer.draws.GDIGetMapMode = [](HVDC__*) { return GDIMAPMODE{}; };
    layer->updateMappingMode();
    EXPECT_TRUE(layer->mappingMode().equals(MappingMode(GDIMAPMODE_TEXT)));
}

TEST(Win32VLayer, Clips)
{
    TestDevice const device;
    TestLayer const layer(device, 12, 2);
    GdiOwner<GdiRegion> const region(layer.factory->createRegion(*layer));
    // This region covers columns 0 to 5 and the next one columns 3 to 8, so they overlap in 3 to
    // 5.
    GdiOwner<GdiRegion> const left(layer.factory->createRectRegion(*layer, 0, 0, 6, 2, nullptr));
    GdiOwner<GdiRegion> const middle(layer.factory->createRectRegion(*layer, 3, 0, 9, 2, nullptr));
    // Shows which columns the clip region lets through as '#'. Inverting a second time makes the
    // row white again, so that the next look starts from the same state.
    auto const visible = [&] {
        layer->invertRect(0, 0, 12, 1);
        std::string row;
        for (int x = 0; x < 12; ++x)
            row += device::pixelsOf(layer.dc).at(x, 0) == 0 ? '#' : '.';
        layer->invertRect(0, 0, 12, 1);
        return row;
    };
    // There is no clip region yet, so the region stays empty, which the union below relies on.
    layer->getClipRegion(*region);
    layer->setClipRegion(*left, GDICOMBINEMODE_INTERSECT); // nothing to combine with yet
    EXPECT_EQ(visible(), "######......");
    layer->setClipRegion(*middle, GDICOMBINEMODE_INTERSECT);
    EXPECT_EQ(visible(), "...###......");
    layer->setClipRegion(*region, GDICOMBINEMODE_UNION); // an empty one changes nothing
    EXPECT_EQ(visible(), "...###......");
    // Keeps columns 3 to 5, to be put back after the clip region has changed twice.
    layer->getClipRegion(*region);
    layer->setClipRegion(*left, GDICOMBINEMODE_COPY);
    layer->setClipRegion(*middle, GDICOMBINEMODE_DIFFERENCE); // the new without the old
    // Columns 3 to 8 without 0 to 5 leave 6 to 8. The other way round, 0 to 2 would be visible.
    EXPECT_EQ(visible(), "......###...");
    layer->setClipRegion(*region, GDICOMBINEMODE_COPY);
    EXPECT_EQ(visible(), "...###......");
    region->reset();
    // Copying an empty region ends the clipping and doesn't hide everything.
    layer->setClipRegion(*region, GDICOMBINEMODE_COPY);
    EXPECT_EQ(visible(), "############");
    layer->setClipRegion(*left, GDICOMBINEMODE_COPY);
    layer->clearClipRegion();
    EXPECT_EQ(visible(), "############");
}

TEST(Win32VLayer, DrawsIntoBitmaps)
{
    TestDevice const device;
    TestLayer const layer(device);
    GdiOwner<GdiBitmap> const bitmap(layer.factory->createBitmap(*layer, 20, 10));
    EXPECT_EQ(bitmap->width(), 20);
    EXPECT_EQ(bitmap->height(), 10);
    Brush const brush(0x0000FFu);
    {
        GdiOwner<GdiLayer> const inner(layer.factory->createLayer(*bitmap));
        // A bitmap can be selected into only one device context at a time, so a second layer on it
        // is refused as long as the inner one lives.
        EXPECT_THROW(layer.factory->createLayer(*bitmap), Exception);
        inner->rect(0, 0, 20, 10, nullptr, &brush);
        // The image has to be drawable while the inner layer still holds the bitmap, and also
        // after that layer is gone, as below.
        layer->drawImage(*bitmap, 30, 5, 2, 2, 10, 5);
    }
    layer->drawImage(*bitmap, 50, 5, 0, 0, 20, 10);
    device::Pixels const pixels = device::pixelsOf(layer.dc);
    // The first image is a part of 10 by 5 pixels, the second the whole bitmap of 20 by 10. The
    // second ends at column 50 + 19 = 69 and row 5 + 9 = 14.
    EXPECT_EQ(std::count(pixels.colors.begin(), pixels.colors.end(), 0x0000FFu), 50 + 200);
    EXPECT_EQ(pixels.at(30, 5), 0x0000FFu);
    EXPECT_EQ(pixels.at(69, 14), 0x0000FFu);

    // From here on the device fails, and the failure has to arrive as an exception. The functions
    // stay replaced until the end of the test, so nothing that needs them may follow.
    layer.draws.GDICreateCompatibleDC = [](HVDC__*) -> HVDC__* { return nullptr; };
    EXPECT_THROW(layer.factory->createLayer(*bitmap), Exception);
    EXPECT_THROW(layer->drawImage(*bitmap, 0, 0, 0, 0, 20, 10), Exception);
    layer.draws.GDICreateCompatibleBitmap = [](HVDC__*, int, int) -> HVBITMAP__* { return nullptr; };
    EXPECT_THROW(layer.factory->createBitmap(*layer, 1, 1), Exception);
}

// A host may stop the runtime first. In its next run the same handles stand for other objects.
TEST(Win32VLayer, MayOutliveItsOutputSolution)
{
    // Members are destroyed in reverse order: the inner layer goes before its bitmap, and the
    // factory goes last.
    struct Drawing {
        GdiOwner<GdiFactory> factory;
        GdiOwner<GdiLayer> layer;
        GdiOwner<GdiRegion> region;
        GdiOwner<GdiBitmap> bitmap;
        GdiOwner<GdiLayer> inner;
    };
    // Optionals let the test choose the moment of destruction: one drawing goes while no runtime
    // is running, the other during the next run.
    std::optional<Drawing> ended(std::in_place), restarted(std::in_place);
    {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        HVOUTPUT__* const output = Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, 1);
        for (Drawing* const drawing : {&*ended, &*restarted}) {
            drawing->factory.reset(CUCreateWin32VFactory(output));
            drawing->layer.reset(drawing->factory->createLayer(device::createSurface(output, 9, 9)));
            drawing->region.reset(drawing->factory->createRectRegion(*drawing->layer, 0, 0, 5, 5, nullptr));
            drawing->bitmap.reset(drawing->factory->createBitmap(*drawing->layer, 9, 9));
            drawing->inner.reset(drawing->factory->createLayer(*drawing->bitmap));
            Brush const half(0u, 128);
            drawing->layer->rect(0, 0, 5, 5, nullptr, &half); // It keeps copies of the surface.
        }
    }
    // Both drawings still held objects when the runtime ended, so misuses are expected here.
    EXPECT_FALSE(device::takeMisuses().empty());
    ended.reset();
    TestDevice const device;
    TestLayer const layer(device);
    GdiOwner<GdiRegion> const region(layer.factory->createRectRegion(*layer, 0, 0, 5, 5, nullptr));
    // The log has to stay empty as well. An exception alone would not be enough, because a call
    // with an old handle could already have changed an object of the new run.
    EXPECT_EQ(TestLayer::callsOf([&] {
        GdiRegion& oldRegion = *restarted->region;
        GdiBitmap& oldBitmap = *restarted->bitmap;
        EXPECT_THROW(layer->setClipRegion(oldRegion, GDICOMBINEMODE_COPY), Exception);
        // A region of the old run is refused as the argument and, in the next line, as the target.
        EXPECT_THROW(region->region(oldRegion, GDICOMBINEMODE_UNION), Exception);
        EXPECT_THROW(oldRegion.region(*region, GDICOMBINEMODE_UNION), Exception);
        EXPECT_THROW(layer->drawImage(oldBitmap, 0, 0, 0, 0, 9, 9), Exception);
        // Without its layer the bitmap is in another state, so drawing it is tried once more.
        restarted->inner.reset();
        EXPECT_THROW(layer->drawImage(oldBitmap, 0, 0, 0, 0, 9, 9), Exception);
        Pen const pen(0u);
        EXPECT_THROW(restarted->layer->line(0, 0, 9, 9, &pen), Exception);
        // Destroyed inside the logged action, so that releasing an old handle would show up too.
        restarted.reset();
    }),
        Calls());
}

TEST(Win32VLayer, PassesColoursOfSinglePixelsUnchanged)
{
    TestDevice const device;
    TestLayer const layer(device);
    EXPECT_EQ(drawingCalls([&] {
        // The top byte is set in both colours, so the log would show if it were masked off.
        layer->setPixel(1, 2, 0x12345678);
        layer->floodFill(3, 4, 0xFF000000);
    }),
        (Calls{"GDISetPixel(dc 1, 1, 2, 0x12345678)", "GDIFloodFill(dc 1, 3, 4, 0xFF000000)"}));
}

TEST(Win32VLayer, SharesItsDeviceContext)
{
    TestDevice const device;
    TestLayer const layer(device);
    GdiOwner<GdiLayer> const other(layer.factory->createLayer(layer.dc));
    Pen inverting(0xFFFFFFu), white(0xFFFFFFu);
    inverting.setVectorDrawMode(UQVECTORDRAWMODE_XOR);
    // White combined with the white surface by XOR gives black. The other layer then needs a
    // different mode in the same device context, so the third line is black only if the first
    // layer doesn't rely on the mode that it set before.
    layer->line(0, 0, 9, 0, &inverting);
    other->line(0, 1, 9, 1, &white);
    layer->line(0, 2, 9, 2, &inverting);
    EXPECT_EQ(device::pixelsOf(layer.dc).at(5, 2), 0u);
}

// Layers convert like the device, also where it has extents of its own.
TEST(Win32VLayer, KnowsEveryMappingMode)
{
    TestDevice const device;
    TestLayer const layer(device);
    for (int number = GDIMAPMODE_TEXT; number <= GDIMAPMODE_ANISOTROPIC; ++number) {
        // Modes with a fixed scale take no notice of these extents and the isotropic one adjusts
        // them. That is why the mode is taken from the layer below and not from this variable.
        MappingMode mode(GDIMAPMODE{number});
        mode.setWindowExtents(200, 100);
        mode.setViewportExtents(30, -40);
        layer->setMappingMode(mode);
        GDIPOINTtag point{1234, 567}, expected = point;
        layer->mappingMode().LPtoDP(&point, 1);
        layer.draws.GDILPtoDP(layer.dc, &expected, 1);
        EXPECT_EQ(point, expected) << number;
    }
}

namespace {

/// The box around the black pixels, which have to be a frame. Right and bottom are one further than the last pixels.
GDIRECTtag blackFrame(HVDC__* dc)
{
    device::Pixels const pixels = device::pixelsOf(dc);
    // Begins inside out and stays so without black pixels.
    GDIRECTtag frame{pixels.width, pixels.height, 0, 0};
    int count = 0;
    for (int y = 0; y < pixels.height; ++y) {
        for (int x = 0; x < pixels.width; ++x) {
            if (pixels.at(x, y) != 0)
                continue;
            frame = {std::min(frame.left, x), std::min(frame.top, y), std::max(frame.right, x + 1), std::max(frame.bottom, y + 1)};
            ++count;
        }
    }
    // A closed frame one pixel wide has 2 * (width + height) - 4 pixels, as the sum counts each
    // corner twice: 196 for 60 by 40. A filled box or a gap gives another count, and without black
    // pixels the right side is negative, which fails as well.
    EXPECT_EQ(count, 2 * (frame.right - frame.left + frame.bottom - frame.top) - 4);
    return frame;
}

}

// An outline around the whole area of a layer would be invisible at the right and at the bottom of the surface.
TEST(Win32VLayer, KeepsOutlinesInside)
{
    // Each case maps its whole area onto the surface of 60 by 40 pixels, also with mirrored axes
    // or swapped sides. In the last one 140 * 3 / 7 is 60, and 93 * 3 / 7 = 39.86 is rounded to
    // 40.
    struct {
        GDISIZEtag window;
        GDISIZEtag viewport;
        GDIPOINTtag origin; ///< on the surface
        GDIRECTtag all;
    } const cases[] = {
        {{1, 1}, {1, 1}, {0, 0}, {0, 0, 60, 40}},
        {{1, 1}, {1, 1}, {60, 40}, {-60, -40, 0, 0}},
        {{1, 1}, {1, -1}, {0, 40}, {0, 0, 60, 40}},
        {{1, 1}, {1, -1}, {0, 40}, {0, 40, 60, 0}},
        {{1, 1}, {-1, 1}, {60, 0}, {0, 0, 60, 40}},
        {{15, 15}, {1, 1}, {0, 0}, {0, 0, 900, 600}},
        {{15, 15}, {1, 1}, {60, 40}, {-900, -600, 0, 0}},
        {{15, 15}, {1, -1}, {0, 40}, {0, 0, 900, 600}},
        {{7, 7}, {3, -3}, {0, 40}, {0, 0, 140, 93}},
    };
    TestDevice const device;
    Pen const pen(0u);
    for (auto const& c : cases) {
        SCOPED_TRACE(&c - cases);
        auto const& [left, top, right, bottom] = c.all;
        MappingMode mode(GDIMAPMODE_ANISOTROPIC);
        mode.setWindowExtents(c.window.width, c.window.height);
        mode.setViewportExtents(c.viewport.width, c.viewport.height);
        mode.setViewportOrigin(c.origin.x, c.origin.y);
        GDIRECTtag expected;
        mode.LPtoDP(c.all, &expected);

        TestLayer const rectangle(device, 60, 40), polyline(device, 60, 40);
        for (TestLayer const* const layer : {&rectangle, &polyline}) {
            (*layer)->setMappingMode(mode);
            (*layer)->setBoundingRect(c.all);
        }
        rectangle->rect(left, top, right, bottom, &pen, nullptr);
        // Mirrored axes give a box with swapped sides, such as 60 to 0 for a viewport width of -1,
        // so it is put in order before comparing.
        EXPECT_EQ(blackFrame(rectangle.dc), ordered(expected));
        // The first corner is repeated, because poly draws an open line and would leave out the
        // left side.
        GDIPOINTtag const corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
        polyline->poly(corners, 5, &pen);
        EXPECT_EQ(blackFrame(polyline.dc), ordered(expected));
    }

    // Without an outline the background of a page reaches to its last pixels.
    Brush const background(0u);
    // One pen has no settings and the other is fully transparent. If either moved the shape
    // inside, the last row and column would stay white.
    for (Pen const& invisible : {Pen(), Pen(0u, 255)}) {
        TestLayer const page(device, 60, 40);
        page->setBoundingRect({0, 0, 60, 40});
        page->rect(0, 0, 60, 40, &invisible, &background);
        EXPECT_EQ(device::pixelsOf(page.dc).colors, std::vector<unsigned int>(60 * 40, 0u));
    }

    // A layer without an area moves no outlines.
    TestLayer const layer(device, 60, 40);
    // The rectangle below ends exactly at the right and bottom of this empty box. If it were
    // moved, its last pixels would be at 29 and 19 and not at 30 and 20.
    layer->setBoundingRect({30, 20, 30, 20});
    layer->rect(10, 10, 30, 20, &pen, nullptr);
    EXPECT_EQ(blackFrame(layer.dc), (GDIRECTtag{10, 10, 31, 21}));
}
