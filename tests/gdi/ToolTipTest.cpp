/*
 * Places and draws tool tips on a white test surface and compares the results with boxes, pixels
 * and device calls worked out by hand. Each test makes the device first, then a layer on it, then
 * a tip from the factory of that layer, so that the tip is gone before the factory it was given.
 * The expected boxes follow from the size of the text plus 10 pixels in width and 6 in height.
 */
#include "rq_core/gdi/ToolTip.h"

#include "gdi/TestLayer.h"

using namespace qel;

namespace {

// The using declarations make inherited members public, so that a test can set them directly, and
// take over the constructors.
struct TestToolTip : ToolTip {
    using ToolTip::m_cornerRadius;
    using ToolTip::m_isBackgroundOn;
    using ToolTip::m_isBorderOn;
    using ToolTip::m_isShadowOn;
    using ToolTip::ToolTip;
};

}

TEST(ToolTip, LiesBesideItsPoint)
{
    // Text of 40 by 12 gets a box of 50 by 18. Centred on (100, 50) it begins at 100 - 25 = 75 and
    // 50 - 9 = 41, and with right and bottom alignment it ends at the point. Justify and baseline
    // count as left and top.
    struct {
        UQHorizAligntag horizontal;
        UQVertAligntag vertical;
        GDIRECTtag box;
    } const cases[] = {
        {UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, {100, 50, 150, 68}},
        {UQHORIZALIGN_CENTER, UQVERTALIGN_MIDDLE, {75, 41, 125, 59}},
        {UQHORIZALIGN_RIGHT, UQVERTALIGN_BOTTOM, {50, 32, 100, 50}},
        {UQHORIZALIGN_JUSTIFY, UQVERTALIGN_BASELINE, {100, 50, 150, 68}},
    };
    TestDevice const device;
    TestLayer const layer(device);
    ToolTip const tip(*layer.factory);
    for (auto const& c : cases) {
        GDIRECTtag box;
        tip.calcMainRect(100, 50, 40, 12, c.horizontal, c.vertical, box);
        EXPECT_EQ(box, c.box);
    }
}

TEST(ToolTip, StaysWithinItsBounds)
{
    // Positions and boxes below are pixels although the layer has another mapping mode, and that
    // mode has to be back after drawing.
    MappingMode twips(GDIMAPMODE_ANISOTROPIC);
    twips.setWindowExtents(15, 15);
    TestDevice const device;
    for (bool const hasShadow : {true, false}) {
        for (int const radius : {3, 0}) {
            TestLayer const layer(device);
            layer->setMappingMode(twips);
            TestToolTip tip(*layer.factory);
            tip.m_isShadowOn = hasShadow;
            tip.m_cornerRadius = radius;
            tip.setText("Tip");
            GDIRECTtag bounds;
            tip.calcBoundRect(*layer, 20, 10, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, bounds);
            GDIRECTtag area;
            tip.draw(*layer, 20, 10, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, &area);
            // A letter is 8 by 16 pixels.
            int const shadow = hasShadow ? 3 : 0;
            // "Tip" is 24 by 16 pixels, so the box ends at 20 + 34 = 54 and 10 + 22 = 32. A shadow
            // adds 3 to both.
            EXPECT_EQ(area, (GDIRECTtag{20, 10, 54 + shadow, 32 + shadow}));
            EXPECT_EQ(bounds, (GDIRECTtag{20, 10, area.right + 1, area.bottom + 1}));
            EXPECT_TRUE(layer->mappingMode().equals(twips));

            device::Pixels const pixels = device::pixelsOf(layer.dc);
            // Begins inside out, so that the first coloured pixel sets all four sides.
            GDIRECTtag touched{100, 80, 0, 0};
            for (int y = 0; y < pixels.height; ++y) {
                for (int x = 0; x < pixels.width; ++x) {
                    if (pixels.at(x, y) != 0xFFFFFF) {
                        touched = {std::min(touched.left, x), std::min(touched.top, y), std::max(touched.right, x + 1),
                            std::max(touched.bottom, y + 1)};
                    }
                }
            }
            EXPECT_EQ(touched.left, area.left);
            EXPECT_EQ(touched.top, area.top);
            // The outline of a box with sharp corners lies on its right and bottom edge.
            int const edge = !hasShadow && radius == 0;
            EXPECT_EQ(touched.right, area.right + edge);
            EXPECT_EQ(touched.bottom, area.bottom + edge);
            device::savePicture(layer.dc, "tooltip" + std::to_string(hasShadow) + std::to_string(radius));
        }
    }
}

TEST(ToolTip, DrawsWhatIsSwitchedOn)
{
    // "Hi" is 16 by 16 pixels, so its box is 26 by 22 and ends at 46 and 32.
    struct {
        bool background;
        bool border;
        std::vector<std::string> calls;
    } const cases[] = {
        {false, true, {"GDIRoundRect(dc 1, 20, 10, 46, 32, 6, 6)"}}, // no shadow without a background
        {false, false, {}},
    };
    TestDevice const device;
    TestLayer const layer(device);
    for (auto const& c : cases) {
        TestToolTip tip(*layer.factory);
        tip.m_isBackgroundOn = c.background;
        tip.m_isBorderOn = c.border;
        unsigned short const text[] = {'H', 'i', 0};
        tip.setText(text);
        auto const draw = [&] { tip.draw(*layer, 20, 10, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, nullptr); };
        EXPECT_EQ(TestLayer::callsOf({"GDIRoundRect", "GDIRectangle", "GDIPolygon"}, draw), c.calls);
        EXPECT_EQ(TestLayer::callsOf({"GDITextOut"}, draw).size(), 1u);
    }
}

TEST(ToolTip, ShowsNothingWithoutText)
{
    TestDevice const device;
    TestLayer const layer(device);
    ToolTip tip(*layer.factory);
    unsigned short const empty[] = {0};
    for (int i = 0; i < 4; ++i) {
        // A text comes first, so that the empty one has to replace it.
        tip.setText("x");
        if (i == 0)
            tip.setText(static_cast<char const*>(nullptr));
        else if (i == 1)
            tip.setText(static_cast<unsigned short const*>(nullptr));
        else if (i == 2)
            tip.setText(empty);
        else
            tip.setText("");
        // Arbitrary numbers that have to stay, because a tip without text reports no area.
        GDIRECTtag area{1, 2, 3, 4};
        tip.draw(*layer, 20, 10, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, &area);
        EXPECT_EQ(area, (GDIRECTtag{1, 2, 3, 4}));
    }
    EXPECT_EQ(device::pixelsOf(layer.dc).at(22, 12), 0xFFFFFFu);
}

TEST(ToolTip, LetsGoOfNativeObjects)
{
    TestDevice const device;
    TestLayer const layer(device);
    ToolTip tip(*layer.factory);
    layer->setAlphaBlend(false); // which keeps objects of its own
    unsigned int const before = device::countObjects();
    tip.setText("Tip");
    tip.draw(*layer, 20, 10, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, nullptr);
    // Without this check the last one would also pass if drawing had kept no objects.
    EXPECT_GT(device::countObjects(), before);
    tip.cleanup();
    EXPECT_EQ(device::countObjects(), before);
}
