/*
 * Checks what the factory hands out: stock objects, regions and layers. Stock objects stay with
 * the factory and are compared by pointer and lock count, while regions go to an owner and are
 * measured by the pixels that they let through as clip regions. Failures of the device are brought
 * about by replacing functions in its tables, which has to happen after the device is made and
 * before the call under test.
 */
#include "rq_core/gdi/Win32VFactory.h"

#include "gdi/TestLayer.h"
#include "rq_core/gdi/Win32VStyleObject.h"
#include "rq_core/style/Font.h"

using namespace qel;

TEST(Win32VFactory, KeepsStockObjects)
{
    TestDevice const device;
    TestLayer const layer(device);
    GdiFactory& factory = *layer.factory;
    // Flags that are left out are false. An id gives an object of at most one kind here, and null
    // for the other kinds. Numbers outside the range of ids, such as -1 and 99999, give null for
    // all three.
    struct {
        int id;
        bool isBrush;
        bool isPen;
        bool isFont;
    } const cases[] = {{-1}, {0, true}, {5, true}, {6, false, true}, {7, false, true}, {8, false, true}, {9}, {10},
        {11, false, false, true}, {12}, {13, false, false, true}, {17, false, false, true}, {18}, {99999}};
    for (auto const& c : cases) {
        SCOPED_TRACE(c.id);
        GDISTOCKOBJECT const id{c.id};
        Brush const* const brush = factory.getStockBrush(id, UQPOLYFILLMODE_EVEN_ODD, false);
        Pen const* const pen = factory.getStockPen(id, false);
        Font const* const font = factory.getStockFont(id, false);
        EXPECT_EQ(brush != nullptr, c.isBrush);
        EXPECT_EQ(pen != nullptr, c.isPen);
        EXPECT_EQ(font != nullptr, c.isFont);
        // Another fill mode or flag leads to the same pointer as before, so callers can't get a
        // variant of a stock object by these arguments.
        EXPECT_EQ(factory.getStockBrush(id, UQPolyFillModetag{2}, true), brush);
        EXPECT_EQ(factory.getStockPen(id, true), pen);
        EXPECT_EQ(factory.getStockFont(id, true), font);
    }
    // A layer draws nothing with stock pens and brushes.
    EXPECT_EQ(TestLayer::callsOf({"GDIPolygon"},
                  [&] {
                      layer->rect(0, 0, 9, 9, factory.getStockPen(GDISTOCKOBJECT_BLACK_PEN, false),
                          factory.getStockBrush(GDISTOCKOBJECT_WHITE_BRUSH, UQPOLYFILLMODE_EVEN_ODD, false));
                  }),
        std::vector<std::string>());
}

TEST(Win32VFactory, ReleasesOnlyItsOwnStockObjects)
{
    TestDevice const device;
    // Both are declared outside the block, so that their lock counts can be read after the factory
    // is gone.
    ConcreteLockable foreign(1, false);
    Pen keeper;
    {
        GdiOwner<GdiFactory> const factory(CUCreateWin32VFactory(device.output()));
        Pen const* const pen = factory->getStockPen(GDISTOCKOBJECT_BLACK_PEN, false);
        // Takes a second lock on the data of the factory. This has to come before the next line,
        // after which the pen would hand over the foreign data instead.
        keeper.setSysData(*pen->sysData());
        pen->setSysData(foreign);
        // A stock pen whose data was exchanged is no longer handed out, and the factory makes
        // another one.
        EXPECT_NE(factory->getStockPen(GDISTOCKOBJECT_BLACK_PEN, false), pen);
        // Leaves a stock pen without data, which the destructor of the factory has to cope with.
        factory->getStockPen(GDISTOCKOBJECT_WHITE_PEN, false)->removeSysData();
    }
    // Each count is back to one lock: the factory has released its own data once and the foreign
    // data not at all beyond what the pen had locked.
    EXPECT_EQ(foreign.lockCount(), 1u);
    EXPECT_EQ(keeper.sysData()->lockCount(), 1u);

    // After the device had no font it is asked again.
    GdiOwner<GdiFactory> const factory(CUCreateWin32VFactory(device.output()));
    OutputVtable& makes = *Win32VGetOutputVtable(device.output());
    // Keeps the real function to put it back below. A null result must not be remembered, or the
    // second request would fail too.
    auto const getStockObject = std::exchange(makes.GDIGetStockObject, [](HVOUTPUT__*, GDISTOCKOBJECT) -> void* { return nullptr; });
    EXPECT_EQ(factory->getStockFont(GDISTOCKOBJECT_SYSTEM_FONT, false), nullptr);
    makes.GDIGetStockObject = getStockObject;
    EXPECT_NE(factory->getStockFont(GDISTOCKOBJECT_SYSTEM_FONT, false), nullptr);
}

TEST(Win32VFactory, MakesRegions)
{
    // The first four points are a box of 26 by 13, the other four a box of 10 by 5 inside it. Both
    // run in the same direction, so winding fills the inner box as well, while the alternating
    // mode leaves a hole of 50 pixels.
    static constexpr GDIPOINTtag POINTS[] = {{4, 7}, {30, 7}, {30, 20}, {4, 20}, {10, 10}, {20, 10}, {20, 15}, {10, 15}};
    static constexpr unsigned int COUNTS[] = {4, 4};
    // Ellipses of 60 by 40 have pi * 30 * 20 = 1885 pixels. Rounding by 10 and 5 cuts (4 - pi) *
    // 10 * 5 = 43 pixels off the four corners together. Negative radii count like positive ones, a
    // radius of 0 rounds nothing, and radii that are too large end at half the box, which makes it
    // an ellipse.
    struct {
        char const* name;
        GdiRegion* (*make)(GdiFactory& factory, GdiLayer& layer, GDIRECTtag* bounds);
        // A rectangle reports its corners in the order given, even when turned round. Where no
        // region results, the bounds are all zero.
        GDIRECTtag bounds;
        int pixels; ///< about; -1 when there is no region
    } const cases[] = {
        {"rectangle", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createRectRegion(l, 4, 7, 30, 20, b); }, {4, 7, 30, 20},
            26 * 13},
        {"turned round", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createRectRegion(l, 30, 20, 4, 7, b); }, {30, 20, 4, 7},
            26 * 13},
        {"polygon", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createPolygonRegion(l, POINTS, 4, b, 1); }, {4, 7, 31, 21},
            26 * 13},
        {"point", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createPolygonRegion(l, POINTS, 1, b, 1); }, {4, 7, 5, 8}, 0},
        {"polygons", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createPolyPolygonRegion(l, POINTS, COUNTS, 2, b, 1); },
            {4, 7, 30, 20}, 26 * 13 - 10 * 5},
        {"polygons, winding",
            [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createPolyPolygonRegion(l, POINTS, COUNTS, 2, b, 0); }, {4, 7, 30, 20},
            26 * 13},
        // A polygon stands for the ellipse and lies inside it.
        {"ellipse", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createEllipseRegion(l, 60, 40, 0, 0, b); }, {0, 1, 61, 40},
            1885},
        {"rounded", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createRoundRectRegion(l, 60, 40, 0, 0, 10, 5, b); },
            {0, 0, 61, 41}, 2400 - 43},
        {"all round", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createRoundRectRegion(l, 0, 0, 60, 40, 50, 1000, b); },
            {0, 0, 61, 41}, 1885},
        {"rounded to no width",
            [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createRoundRectRegion(l, 0, 0, 60, 40, 0, 20, b); }, {0, 0, 61, 41},
            2400},
        {"rounded by less than nothing",
            [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createRoundRectRegion(l, 0, 0, 60, 40, -10, -5, b); }, {0, 0, 61, 41},
            2400 - 43},
        {"no points", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createPolygonRegion(l, POINTS, 0, b, 1); }, {}, -1},
        {"no polygons", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createPolyPolygonRegion(l, POINTS, COUNTS, 0, b, 1); }, {},
            -1},
        {"nothing of an ellipse", [](GdiFactory& f, GdiLayer& l, GDIRECTtag* b) { return f.createEllipseRegion(l, 3, 3, 3, 3, b); }, {},
            -1},
    };
    TestDevice const device;
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        TestLayer const layer(device);
        GDIRECTtag bounds{};
        GdiOwner<GdiRegion> const region(c.make(*layer.factory, *layer, &bounds));
        EXPECT_EQ(bounds, c.bounds);
        EXPECT_EQ(region == nullptr, c.pixels < 0);
        if (!region)
            continue;
        // The surface is white, so inverting all of it through the clip region turns just the
        // pixels of the region black.
        layer->setClipRegion(*region, GDICOMBINEMODE_COPY);
        layer->invertRect(0, 0, 100, 80);
        device::Pixels const pixels = device::pixelsOf(layer.dc);
        // Curved edges may differ by a sixteenth: 117 pixels for 1885. For a region without pixels
        // the tolerance is 0.
        EXPECT_NEAR(std::count(pixels.colors.begin(), pixels.colors.end(), 0u), c.pixels, c.pixels / 16);
    }
}

// The result is null. An empty region would clip nothing, so that a gradient covers the whole box around its shape.
TEST(Win32VFactory, MakesNoRegionsWithoutTheDevice)
{
    TestDevice const device;
    TestLayer const layer(device);
    // Ellipses depend on this function too, since their regions are made from polygons.
    layer.makes.GDICreatePolygonRgn = [](HVOUTPUT__*, GDIPOINTtag const*, unsigned int, GDIPOLYFILLMODE) -> HVREGION__* { return nullptr; };
    // No colour between these stops is white, so 100 * 80 white pixels prove that nothing was
    // painted.
    GRADIENT_STOPtag const stops[] = {{0, 0, 0, {}}, {100, 0xFFFF, 0, {}}};
    Brush brush;
    brush.setGradientBrush({}, stops, 2);
    layer->ellipse(40, 40, 30, 30, nullptr, &brush);
    device::Pixels const pixels = device::pixelsOf(layer.dc);
    EXPECT_EQ(std::count(pixels.colors.begin(), pixels.colors.end(), 0xFFFFFFu), 100 * 80);
}

namespace {

// Fulfils the interface of an image without being one of the factory's own. It lives on the stack,
// so destroy has nothing to free.
struct ForeignImage : GdiImage {
    void destroy() override { }
    int width() const override { return 1; }
    int height() const override { return 1; }
};

}

TEST(Win32VFactory, RefusesForeignObjects)
{
    TestDevice const device;
    TestLayer const layer(device);
    ForeignImage image;
    // An image of another class has to end in an exception here, before anything of it is taken
    // for a bitmap of the device.
    EXPECT_THROW(layer.factory->createLayer(image), std::bad_cast);
    EXPECT_THROW(layer->drawImage(image, 0, 0, 0, 0, 1, 1), std::bad_cast);
}
