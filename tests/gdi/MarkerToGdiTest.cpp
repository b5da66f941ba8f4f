#include "rq_core/gdi/MarkerToGdi.h"

#include "gdi/TestLayer.h"
#include "rq_core/style/Marker.h"

using namespace qel;

namespace {

std::vector<std::string> shapesOf(std::function<void()> const& action)
{
    return TestLayer::callsOf({"GDIMoveToEx", "GDILineTo", "GDIPolyPolygon", "GDIEllipse"}, action);
}

}

TEST(MarkerToGdi, DrawsWithItsPenAndBrush)
{
    TestDevice const device;
    TestLayer const layer(device, 400, 60);
    Pen const pen(0x0000FF);
    Brush const brush(0x00FFFFu);
    MarkerToGdi renderer(*layer, &pen, &brush);
    for (unsigned int kind = 1; kind <= 17; ++kind)
        Marker(kind, 16).render(renderer, static_cast<int>(kind) * 22, 20);
    device::savePicture(layer.dc, "markers");

    // The type isn't a filled one, but there is a brush: the first call is for the inside, the second for the outline.
    std::string const diamond = "GDIPolyPolygon(dc 1, 40:30 50:40 60:30 50:20 40:30)";
    EXPECT_EQ(shapesOf([&] { Marker(3, 20).render(renderer, 50, 30); }), (std::vector<std::string>{diamond, diamond}));
}

// A device leaves out the last pixel of a line, which is the only one of a point.
TEST(MarkerToGdi, DrawsPoints)
{
    TestDevice const device;
    Pen const pen(0x0000FFu);
    for (GDISIZEtag const window : {GDISIZEtag{1, 1}, {15, 15}, {-15, -15}}) {
        for (int const pixels : {1, 3}) {
            TestLayer const layer(device, 90, 90);
            MappingMode mode(GDIMAPMODE_ANISOTROPIC);
            mode.setWindowExtents(window.width, window.height);
            mode.setViewportExtents(pixels, pixels);
            mode.setViewportOrigin(45, 45);
            layer->setMappingMode(mode);
            MarkerToGdi renderer(*layer, &pen, nullptr);
            Marker(Marker::SOC_MARKER_POINT, 1).render(renderer, 0, 0);
            EXPECT_EQ(device::pixelsOf(layer.dc).at(45, 45), 0x0000FFu) << window.width << ", " << pixels;
        }
    }
}

TEST(MarkerToGdi, UsesWhatIsSelected)
{
    TestDevice const device;
    TestLayer const layer(device);
    Brush const brush(0x00FFFFu);
    MarkerToGdi renderer(*layer, nullptr, &brush);
    auto const calls = shapesOf([&] {
        renderer.selectPen(0); // there is none
        renderer.lineTo(5, 5);
        renderer.ellipseTo(11, 9); // no brush yet
        renderer.selectBrush(0);
        renderer.ellipse(3, 2);
        renderer.beginPath();
        renderer.moveTo(1, 1);
        renderer.endPath(); // a single point
        renderer.beginPath();
        renderer.moveTo(2, 2);
        renderer.lineTo(9, 2);
        renderer.lineTo(9, 9);
        renderer.endShape(); // closes the path
        renderer.selectBrush(1);
        renderer.ellipse(3, 2);
    });
    EXPECT_EQ(calls, (std::vector<std::string>{"GDIEllipse(dc 1, 8, 7, 14, 11)", "GDIPolyPolygon(dc 1, 2:2 9:2 9:9)"}));
}
