/*
 * Pins down how a layer breaks, measures and aligns text on its way to the device. measured() asks
 * for the size of a text, while drawn() draws it at 10, 20 and returns the logged alignment and
 * output calls, so that the tests compare plain strings. The alignment call comes before the
 * output of the lines.
 */
#include "gdi/TestLayer.h"
#include "rq_core/style/Font.h"

using namespace qel;

namespace {

using Calls = std::vector<std::string>;

// The units stay in the string, so the pointer holds no longer than the text does.
unsigned short const* unitsOf(std::u16string const& text)
{
    return reinterpret_cast<unsigned short const*>(text.data());
}

GDISIZEtag measured(TestLayer const& layer, std::u16string const& text, Font const& font)
{
    // No text has this size, so a result of zero shows that measureString() has written it.
    GDISIZEtag size{-1, -1};
    layer->measureString(unitsOf(text), static_cast<unsigned int>(text.size()), font, &size);
    return size;
}

Calls drawn(TestLayer const& layer, std::u16string const& text, Font const& font, UQHorizAligntag horizontal = UQHORIZALIGN_LEFT,
    UQVertAligntag vertical = UQVERTALIGN_TOP)
{
    return TestLayer::callsOf({"GDITextOut", "GDISetTextAlign"},
        [&] { layer->drawString(10, 20, unitsOf(text), static_cast<unsigned int>(text.size()), horizontal, vertical, font, Brush(0u)); });
}

}

TEST(LayerText, IsBrokenIntoLines)
{
    TestDevice const device;
    TestLayer const layer(device);
    Font const& stock = *layer.factory->getStockFont(GDISTOCKOBJECT_SYSTEM_FONT, false);
    // Five units more than a 16-bit count can hold: 65535 of them are measured and drawn, the rest
    // is cut off.
    std::u16string const longLine(65540, u' ');
    struct {
        std::u16string text;
        GDISIZEtag size;
        Calls calls;
    } const cases[] = {
        {u"", {0, 16}, {}},
        {u"a", {8, 16}, {"GDITextOut(dc 1, stock font 13, 10, 20, \"a\", null, null)"}},
        {u"a\n", {8, 16}, {"GDITextOut(dc 1, stock font 13, 10, 20, \"a\", null, null)"}},
        {u"a\nbcd", {24, 32},
            {"GDITextOut(dc 1, stock font 13, 10, 20, \"a\", null, null)", "GDITextOut(dc 1, stock font 13, 10, 36, \"bcd\", null, null)"}},
        {u"\n\nb", {8, 48}, {"GDITextOut(dc 1, stock font 13, 10, 52, \"b\", null, null)"}},
        {longLine, {8 * 65535, 16}, {"GDITextOut(dc 1, stock font 13, 10, 20, \"" + std::string(65535, ' ') + "\", null, null)"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(measured(layer, c.text, stock), c.size);
        Calls calls = drawn(layer, c.text, stock);
        EXPECT_EQ(calls.front(), "GDISetTextAlign(dc 1, 0x0)");
        calls.erase(calls.begin());
        // A failure prints this expression and not the strings of 65535 spaces.
        EXPECT_TRUE(calls == c.calls);
    }

    // Fonts of styles have no size, and are drawn as the device likes.
    Font const font;
    EXPECT_EQ(measured(layer, u"a", font), GDISIZEtag{});
    EXPECT_EQ(drawn(layer, u"a", font).back(), "GDITextOut(dc 1, null, 10, 20, \"a\", null, null)");
    EXPECT_EQ(font.sysData(), nullptr); // its copies would share it, also in other threads

    // Where the y axis points up the second line still comes below the first.
    MappingMode mode(GDIMAPMODE_ANISOTROPIC);
    mode.setViewportExtents(1, -1);
    layer->setMappingMode(mode);
    // The line height is taken off here: 20 - 16 = 4.
    EXPECT_EQ(drawn(layer, u"a\nb", stock).back(), "GDITextOut(dc 1, stock font 13, 10, 4, \"b\", null, null)");
}

TEST(LayerText, IsAligned)
{
    TestDevice const device;
    TestLayer const layer(device);
    Font const font;
    // The bits of both directions are joined: 0x6 for the centre and 0x18 for the baseline give
    // 0x1E. Middle, justify and spread add none.
    struct {
        UQHorizAligntag horizontal;
        UQVertAligntag vertical;
        char const* call;
    } const cases[] = {
        {UQHORIZALIGN_LEFT, UQVERTALIGN_BOTTOM, "GDISetTextAlign(dc 1, 0x8)"},
        {UQHORIZALIGN_RIGHT, UQVERTALIGN_TOP, "GDISetTextAlign(dc 1, 0x2)"},
        {UQHORIZALIGN_CENTER, UQVERTALIGN_MIDDLE, "GDISetTextAlign(dc 1, 0x6)"},
        {UQHORIZALIGN_CENTER, UQVERTALIGN_BASELINE, "GDISetTextAlign(dc 1, 0x1E)"},
        {UQHORIZALIGN_JUSTIFY, UQVERTALIGN_SPREAD, "GDISetTextAlign(dc 1, 0x0)"},
    };
    // An empty text has no output, so the list must hold the alignment call alone.
    for (auto const& c : cases)
        EXPECT_EQ(drawn(layer, u"", font, c.horizontal, c.vertical), Calls{c.call});
}
