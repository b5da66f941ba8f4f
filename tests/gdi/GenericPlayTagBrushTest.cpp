/*
 * Checks a brush that lets a display engine paint its tiles. The brush works out the first tile,
 * for some tiles after asking the engine for the object's size, then lends its device context
 * through the engine's context record and sends a play request. Engine is the other side of this:
 * answer() replies to both requests and notes the plays, and play() draws boxes from the first
 * tile until the area is full. The tests compare the noted requests and what is left in the record
 * and the device context.
 */
#include "rq_core/gdi/GenericPlayTagBrush.h"

#include "gdi/TestLayer.h"
#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/style/Brush.h"

#include <cstring>

using namespace qel;

namespace {

/// A display engine that knows one object: a crossed box.
struct Engine : VMRDGENINFOtag {
    // The brush is handed the base of the Engine itself, so answer() can cast it back. A copy
    // would still have the first one's surface as its context.
    Engine()
        : VMRDGENINFOtag{.value = 77, .callback = answer, .context = &surface}
    {
    }

    static unsigned int answer(VMRDGENINFOtag* generator, unsigned int code, unsigned int, VMRDREQUESTtag* request)
    {
        auto& engine = *static_cast<Engine*>(generator);
        // The brush has to count the nesting up around the question for the size as well as around
        // the play.
        EXPECT_EQ(engine.surface.nesting, 1);
        if (code == VMRDREQUEST_SIZE) {
            request->width = engine.width;
            request->height = engine.height;
            return engine.sizeStatus;
        }
        EXPECT_EQ(code, VMRDREQUEST_PLAY);
        engine.requests.push_back(*request);
        engine.play(request->firstTile, request->area);
        return 5;
    }

    void play(GDIRECTtag const& first, GDIRECTtag const& area) const
    {
        // The first tile mustn't be empty: with a step of 0 the loops below would never end.
        int const stepX = first.right - first.left;
        int const stepY = first.bottom - first.top;
        DCVtable const& draws = *Win32VGetDCVtable(surface.dc);
        draws.GDISelectObject(surface.dc, Win32VGetOutputVtable(output)->GDIGetStockObject(output, GDISTOCKOBJECT_BLACK_PEN));
        for (int top = first.top; top < area.bottom; top += stepY) {
            for (int left = first.left; left < area.right; left += stepX) {
                draws.GDIRectangle(surface.dc, left, top, left + stepX, top + stepY);
                draws.GDIMoveToEx(surface.dc, left, top, nullptr);
                draws.GDILineTo(surface.dc, left + stepX, top + stepY);
                // GDILineTo() leaves out the end point, so this diagonal runs from the last column
                // of the tile to one before its first.
                draws.GDIMoveToEx(surface.dc, left + stepX - 1, top, nullptr);
                draws.GDILineTo(surface.dc, left - 1, top + stepY);
            }
        }
        draws.GDISetROP2(surface.dc, 1); // The engine doesn't set it back.
    }

    VMRDCONTEXTtag surface{};
    HVOUTPUT__* output = nullptr;
    int width = 300;
    int height = 150;
    unsigned int sizeStatus = 0;
    std::vector<VMRDREQUESTtag> requests;
};

SOEMBEDDEDOBJECTtag anObject()
{
    SOEMBEDDEDOBJECTtag object;
    std::memset(object.bytes, 0xEE, sizeof object.bytes);
    return object;
}

}

TEST(GenericPlayTagBrush, WorksOutTheFirstTile)
{
    // The area is 200 by 100 and the object 300 by 150. A tile as high as the area keeps its
    // ratio: 100 * 40 / 20 = 200 wide. With 4000 to 10 and the full width, the height is 200 * 10
    // / 4000, less than one unit, so nothing is played.
    struct {
        char const* name;
        SOTILEINFOtag tile;
        GDISIZEtag size; ///< 0 when nothing is played
    } const cases[] = {
        {"its own size", {0, 40, 20, 0, 0}, {40, 20}},
        {"none: the whole area", {0, 0, 20, 0, 0}, {200, 100}},
        {"the whole area", {48, 40, 20, 0, 0}, {200, 100}},
        {"as high as the area", {16, 40, 20, 0, 0}, {200, 100}},
        {"as wide", {32, 40, 10, 0, 0}, {200, 50}},
        {"the height follows the object", {2, 100, 1, 0, 0}, {100, 50}},
        {"the width", {1, 1, 50, 0, 0}, {100, 50}},
        {"both", {3, 1, 1, 0, 0}, {300, 150}},
        {"less than a unit", {32, 4000, 10, 0, 0}, {0, 0}},
        {"below 0", {0, 40, 0xFFFFFFF0, 0, 0}, {0, 0}},
        {"in pixels", {64, 40, 20, 0, 0}, {40, 20}},
    };
    TestDevice const device;
    SOEMBEDDEDOBJECTtag const object = anObject();
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        TestLayer const layer(device);
        Engine engine;
        engine.output = layer.output;
        GenericPlayTagBrush brush(layer.output, &engine, object, c.tile, 9, UQPOLYFILLMODE_EVEN_ODD, false);
        brush.fillRectangle(*layer, 10, 10, 210, 110);
        ASSERT_EQ(engine.requests.size(), c.size.width > 0 ? 1u : 0u);
        if (engine.requests.empty())
            continue;
        EXPECT_EQ(engine.requests[0].firstTile, (GDIRECTtag{10, 10, 10 + c.size.width, 10 + c.size.height}));
        EXPECT_EQ(engine.requests[0].area, (GDIRECTtag{10, 10, 210, 110}));
    }
}

TEST(GenericPlayTagBrush, LendsItsLayerToTheEngine)
{
    TestDevice const device;
    TestLayer const layer(device);
    Engine engine;
    engine.output = layer.output;
    HVDC__* const other = device.createSurface(1, 1);
    engine.surface.dc = other;
    Brush brush;
    brush.setPlaytagBrush(&engine, anObject(), {0, 20, 15, 5, 3}, 9);
    layer->ellipse(50, 40, 45, 35, nullptr, &brush);
    device::savePicture(layer.dc, "tiles");

    ASSERT_EQ(engine.requests.size(), 1u);
    VMRDREQUESTtag const& request = engine.requests[0];
    EXPECT_EQ(request.firstTile.right - request.firstTile.left, 20);
    // The offsets 5 and 3 move the first tile left and up, so it begins outside the area.
    EXPECT_EQ(request.firstTile.left, request.area.left - 5);
    EXPECT_EQ(request.firstTile.top, request.area.top - 3);
    EXPECT_EQ(request.object0[11], 0xEE);
    EXPECT_EQ(request.object12, 0u);
    EXPECT_EQ(request.object28[167], 0xEE);
    EXPECT_EQ(request.uniqueId, 9u);
    EXPECT_EQ(request.context, &engine.surface);
    EXPECT_EQ(request.generatorValue, 77u);
    EXPECT_EQ(request.unknown256, 4u);
    EXPECT_EQ(request.unknown264, 1);
    // The brush puts its own device context there for the call and must give the engine's back.
    // The drawing mode that play() changed has to be undone, too.
    EXPECT_EQ(engine.surface.dc, other);
    EXPECT_EQ(engine.surface.nesting, 0);
    EXPECT_EQ(layer.draws.GDIGetROP2(layer.dc), UQVECTORDRAWMODE_COPY);
}

TEST(GenericPlayTagBrush, PaintsNothingWithoutAnAnswer)
{
    SOEMBEDDEDOBJECTtag const object = anObject();
    // This tile takes both sizes from the object, so a failed question or a height of 0 leaves no
    // tile to play.
    SOTILEINFOtag const tile{3, 40, 20, 0, 0};
    TestDevice const device;
    TestLayer const layer(device);
    auto const paint = [&](VMRDGENINFOtag* generator) {
        GenericPlayTagBrush brush(layer.output, generator, object, tile, 9, UQPOLYFILLMODE_EVEN_ODD, false);
        brush.fillRectangle(*layer, 10, 10, 90, 70);
    };
    Engine engine;
    engine.sizeStatus = 1;
    paint(&engine);
    engine.sizeStatus = 0;
    engine.height = 0;
    paint(&engine);
    engine.height = 150;
    // The engine would leave the device context changed.
    auto const saveDC = std::exchange(layer.draws.GDISaveDC, [](HVDC__*) { return 0; });
    paint(&engine);
    // Put back at once, so that it isn't what stops the calls further down.
    layer.draws.GDISaveDC = saveDC;
    EXPECT_TRUE(engine.requests.empty());
    EXPECT_EQ(engine.surface.nesting, 0);

    engine.context = nullptr;
    paint(&engine);
    engine.context = &engine.surface;
    engine.callback = nullptr;
    paint(&engine);
    paint(nullptr);
}
