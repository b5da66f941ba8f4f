#include "rq_core/gdi/Win32VStyleObject.h"

#include "gdi/TestLayer.h"
#include "rq_core/gdi/Win32VBrush.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/style/Font.h"

#include <array>
#include <optional>

using namespace qel;

namespace {

using Calls = std::vector<std::string>;

template<typename Draw>
Calls makingCalls(Draw draw)
{
    return TestLayer::callsOf(
        {"GDICreatePenIndirect", "GDICreateSolidBrush", "GDICreateBrushIndirect", "GDICreatePatternBrush", "GDIDeleteObject"}, draw);
}

}

TEST(Win32VPen, TakesOverWhatDevicesKnow)
{
    struct {
        int style;
        int width;
        int height;
        int endcap;
        int join;
        char const* call;
    } const cases[] = {
        {0, 0, 0, 0, 0, "GDICreatePenIndirect(style 0x0, 1x1, 0x10203)"},
        {4, 2, 3, 0x100, 0x1000, "GDICreatePenIndirect(style 0x1104, 2x3, 0x10203)"},
        {6, 1, 1, 0x200, 0x2000, "GDICreatePenIndirect(style 0x2206, 1x1, 0x10203)"},
        {7, 1, 1, 0x300, 0x3000, "GDICreatePenIndirect(style 0x305, 1x1, 0x10203)"},
        {-1, 1, 1, 0x400, 1, "GDICreatePenIndirect(style 0x5, 1x1, 0x10203)"},
    };
    TestDevice const device;
    for (auto const& c : cases) {
        Pen pen;
        pen.setPen(0xFF010203, 0x40, c.width, c.height, UQPenStyletag{c.style}, UQPenEndcaptag{c.endcap}, UQPenJointag{c.join});
        EXPECT_EQ(makingCalls([&] { Win32VPen(device.output(), pen, false); })[0], c.call);
    }
    EXPECT_EQ(
        makingCalls([&] { Win32VPen(device.output(), Pen(0x010203u, 0x40), true); })[0], "GDICreatePenIndirect(style 0x0, 1x1, 0x404040)");
}

TEST(Win32VBrush, SelectsItsColours)
{
    struct {
        SOPATTERNtag record;
        unsigned short rows[8];
    } const pattern{{0, 8, 8, 2, 1, 1}, {0xF0, 0xF0, 0xF0, 0xF0, 0x0F, 0x0F, 0x0F, 0x0F}};
    constexpr unsigned char HALF = 0x80;
    Brush solid(0xFF010203u, HALF), hatched, hatchedOver, patterned, patternedOver;
    hatched.setHatchedBrush(0x010203, UQBrushHatchtag{9}, HALF);
    hatchedOver.setHatchedBrush(0x010203, 0x040506, UQBrushHatchtag{12}, HALF);
    patterned.setPatternBrush(0x010203, pattern.record, sizeof pattern, HALF);
    patternedOver.setPatternBrush(0x010203, 0x040506, pattern.record, sizeof pattern, HALF);
    struct {
        Brush const& brush;
        Calls calls;
        Calls alphaCalls;
    } const cases[] = {
        {solid, {"GDICreateSolidBrush(0x10203)", "GDISetBkMode(dc 1, 1)"}, {"GDICreateSolidBrush(0x808080)", "GDISetBkMode(dc 1, 1)"}},
        {hatched, {"GDICreateBrushIndirect(hatch 2, 0x10203)", "GDISetTextColor(dc 1, 0x10203)", "GDISetBkMode(dc 1, 1)"},
            {"GDICreateBrushIndirect(hatch 2, 0x808080)", "GDISetTextColor(dc 1, 0x808080)", "GDISetBkMode(dc 1, 1)"}},
        {hatchedOver,
            {"GDICreateBrushIndirect(hatch 5, 0x10203)", "GDISetTextColor(dc 1, 0x10203)", "GDISetBkColor(dc 1, 0x40506)",
                "GDISetBkMode(dc 1, 2)"},
            {"GDICreateSolidBrush(0x808080)", "GDISetBkMode(dc 1, 1)"}},
        {patterned, {"GDICreatePatternBrush(bitmap 2)", "GDISetTextColor(dc 1, 0x10203)", "GDISetBkMode(dc 1, 1)"},
            {"GDICreateSolidBrush(0x808080)", "GDISetBkMode(dc 1, 1)"}},
        {patternedOver,
            {"GDICreatePatternBrush(bitmap 2)", "GDISetTextColor(dc 1, 0x10203)", "GDISetBkColor(dc 1, 0x40506)", "GDISetBkMode(dc 1, 2)"},
            {"GDICreateSolidBrush(0x808080)", "GDISetBkMode(dc 1, 1)"}},
    };
    for (auto const& c : cases) {
        for (bool const alphaMode : {false, true}) {
            SCOPED_TRACE(testing::Message() << &c - cases << (alphaMode ? " in alpha mode" : ""));
            TestDevice const device;
            TestLayer const layer(device);
            EXPECT_EQ(TestLayer::callsOf({"GDICreateSolidBrush", "GDICreateBrushIndirect", "GDICreatePatternBrush", "GDISetTextColor",
                                             "GDISetBkColor", "GDISetBkMode"},
                          [&] {
                              auto* const brush = Win32VBrush::createWin32VBrush(device.output(), c.brush, alphaMode);
                              brush->selectBrush(*layer);
                              static_cast<Win32VLayer&>(*layer).restoreObjects();
                              brush->unlock();
                          }),
                alphaMode ? c.alphaCalls : c.calls);
        }
    }
}

TEST(Win32VBrush, ReadsOnlyPatternsThatHoldTheirPixels)
{
    struct {
        SOPATTERNtag record;
        unsigned short rows[8];
    } pattern{{0, 8, 8, 2, 1, 1}, {1, 2, 3, 4, 5, 6, 7, 8}};
    TestDevice const device;
    auto const isMade = [&](unsigned int width, unsigned int height, unsigned int bytesPerRow, unsigned int bitsPerPixel = 1) {
        pattern.record = {0, width, height, bytesPerRow, 1, bitsPerPixel};
        Brush brush;
        brush.setPatternBrush(0, pattern.record, sizeof pattern);
        auto* const made = Win32VBrush::createWin32VBrush(device.output(), brush, false);
        if (made)
            made->unlock();
        return made != nullptr;
    };
    EXPECT_TRUE(isMade(8, 8, 2));
    EXPECT_TRUE(isMade(16, 8, 2));
    EXPECT_FALSE(isMade(17, 7, 2));
    EXPECT_FALSE(isMade(0xFFFFFFFF, 8, 2));
    EXPECT_FALSE(isMade(8, 0, 2));
    EXPECT_FALSE(isMade(0, 8, 2));
    EXPECT_FALSE(isMade(8, 8, 2, 8)); // a device that makes none of these
}

// A brush with two colours and no 1 in its pattern is a solid one in its foreground colour.
TEST(Win32VBrush, PaintsTheZerosOfAPattern)
{
    constexpr unsigned int RED = 0x0000FF, BLUE = 0xFF0000, WHITE = 0xFFFFFF;
    TestDevice const device;
    auto const colorsOf = [&](unsigned short row) {
        struct {
            SOPATTERNtag record;
            unsigned short rows[8];
        } const pattern{{0, 8, 8, 2, 1, 1}, {row, row, row, row, row, row, row, row}};
        Brush overWhite, overBlue;
        overWhite.setPatternBrush(RED, pattern.record, sizeof pattern);
        overBlue.setPatternBrush(RED, BLUE, pattern.record, sizeof pattern);
        TestLayer const layer(device);
        layer->rect(0, 0, 9, 9, nullptr, &overWhite);
        layer->rect(9, 0, 18, 9, nullptr, &overBlue);
        device::Pixels const pixels = device::pixelsOf(layer.dc);
        return std::pair(pixels.at(5, 5), pixels.at(15, 5));
    };
    EXPECT_EQ(colorsOf(0), std::pair(RED, RED));
    EXPECT_EQ(colorsOf(0xFFFF), std::pair(WHITE, BLUE));
}

TEST(Win32VStyleObject, IsMadeOnceForEachUse)
{
    TestDevice const device;
    TestLayer const layer(device);
    Pen const pen(0x0000FFu, 1);
    Brush const brush(0xFF0000u, 2);
    auto const draw = [&] { layer->rect(0, 0, 9, 9, &pen, &brush); };
    layer->setAlphaBlend(false);
    EXPECT_EQ(makingCalls(draw), (Calls{"GDICreateSolidBrush(0xFF0000)", "GDICreatePenIndirect(style 0x0, 1x1, 0xFF)"}));
    EXPECT_EQ(makingCalls(draw), Calls());
    layer->setAlphaMode(true);
    EXPECT_EQ(makingCalls(draw).size(), 4u); // two made, two deleted
    EXPECT_EQ(makingCalls(draw), Calls());
}

namespace {

/// What another back end might attach.
struct ForeignObject : ConcreteLockable {
    ForeignObject()
        : ConcreteLockable(1, false)
    {
    }
};

/// Values of all kinds.
struct Look {
    Look()
    {
        GRADIENT_STOPtag const stops[] = {{0, 0x00FF00, 0, {}}, {100, 0x00FF00, 0, {}}};
        gradient.setGradientBrush({}, stops, 2);
    }
    std::array<StyleProperty const*, 4> values() const { return {&pen, &brush, &gradient, &font}; }

    Pen pen{0x0000FFu};
    Brush brush{0xFF0000u};
    Brush gradient;
    Font font;
};

void expectToDraw(HVOUTPUT__* output, Look const& look)
{
    HVDC__* const dc = device::createSurface(output, 50, 20);
    GdiOwner<GdiFactory> const factory(CUCreateWin32VFactory(output));
    GdiOwner<GdiLayer> const layer(factory->createLayer(dc));
    layer->rect(0, 0, 9, 9, &look.pen, &look.brush);
    layer->rect(20, 0, 29, 9, nullptr, &look.gradient);
    unsigned short const text = '|';
    layer->drawString(40, 0, &text, 1, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, look.font, look.brush);
    device::Pixels const pixels = device::pixelsOf(dc);
    EXPECT_EQ(pixels.at(0, 0), 0x0000FFu);
    EXPECT_EQ(pixels.at(5, 5), 0xFF0000u);
    EXPECT_EQ(pixels.at(25, 5), 0x00FF00u);
    EXPECT_EQ(pixels.at(43, 5), 0xFF0000u);
}

}

TEST(Win32VStyleObject, BelongsToOneOutputSolution)
{
    ForeignObject foreign;
    TestDevice const device;
    HVOUTPUT__* const other = Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, 2);
    GdiOwner<GdiFactory> const factory(CUCreateWin32VFactory(device.output()));
    Look look;
    look.font = *factory->getStockFont(GDISTOCKOBJECT_SYSTEM_FONT, false);
    for (HVOUTPUT__* const output : {device.output(), other, device.output()})
        expectToDraw(output, look);
    for (StyleProperty const* const value : look.values())
        value->setSysData(foreign);
    expectToDraw(device.output(), look);
    EXPECT_EQ(foreign.lockCount(), 2u); // Only the font keeps it.
}

TEST(Win32VStyleObject, OutlivesItsOutputSolution)
{
    std::optional<Look> ended(std::in_place);
    std::optional<Look> restarted(std::in_place);
    {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        HVOUTPUT__* const output = Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, 1);
        expectToDraw(output, *ended);
        expectToDraw(output, *restarted);
    }
    EXPECT_EQ(device::takeMisuses().size(), 4u); // two pens and two brushes are left
    ended.reset();
    // The next run gives the same handles to other objects.
    TestDevice const device;
    expectToDraw(device.output(), *restarted);
    restarted.reset();
}
