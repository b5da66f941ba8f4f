/*
 * Draws transparent shapes on the surfaces of test devices and checks the resulting pixels. The
 * first test works out the expected mixture from an untouched surface and an opaque drawing, for
 * many shapes, mappings and pens. Most later ones draw a half-transparent blue rectangle on a
 * TestLayer and replace entries of its function tables, draws and makes, so that the device fails
 * or reports wrong sizes. The rest change the surface between two drawings, or let one throw, and
 * check that the next still comes out right.
 */
#include "gdi/TestLayer.h"
#include "rq_core/util/Exception.h"
#include "rq_core/vector/VArc.h"

#include <climits>

using namespace qel;

namespace {

constexpr int SIDE = 64;

/// A surface with stripes, and a layer whose origin is in its middle.
struct Surface {
    // The stripes are drawn before the mapping mode is set, so their coordinates are pixels.
    // Afterwards the same calls would be scaled and moved to the middle.
    Surface(TestDevice const& device, GdiFactory& factory, GDISIZEtag const& window, GDISIZEtag const& viewport)
        : dc(device.createSurface(SIDE, SIDE))
        , layer(factory.createLayer(dc))
    {
        for (int x = 0; x < SIDE; x += 9) {
            // At the last stripe x is 63, and 63 * 0x040201 = 0xFC7E3F. No channel carries into
            // the next one, so the stripes differ in all three.
            Brush const stripe(static_cast<unsigned int>(x * 0x040201));
            layer->rect(x, 0, x + 4, SIDE, nullptr, &stripe);
        }
        MappingMode mode(GDIMAPMODE_ANISOTROPIC);
        mode.setWindowExtents(window.width, window.height);
        mode.setViewportExtents(viewport.width, viewport.height);
        mode.setViewportOrigin(SIDE / 2, SIDE / 2);
        layer->setMappingMode(mode);
    }

    HVDC__* dc;
    // Only the layer is released with the struct. It must stay declared behind dc, because members
    // are initialized in this order and the layer is made from dc.
    GdiOwner<GdiLayer> layer;
};

// Gives the colour that mixing must produce, channel by channel. Dividing by 256 instead of 255
// rounds down: white under black at transparency 128 gives 255 * 128 >> 8 = 127. Without the
// exception for equal values, 255 mixed with 255 would become 254, and pixels outside the shape
// would seem to change.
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

/// Turns pixels into logical units.
struct Scale {
    int units;
    int pixels;

    // Multiplies first, so that a scale of 7 units to 3 pixels isn't cut down to 2. The quotient
    // is rounded towards zero: 15 becomes 35, and -14 becomes -32.
    int operator()(int pixel) const { return pixel * units / pixels; }
};

struct Shape {
    char const* name;
    // Either pen or brush is null when the tests call this. Lines and arcs ignore the brush, so in
    // the rounds with brushes they are drawn with neither, and the blended surface must still
    // match.
    void (*draw)(GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush);
};

/// About 30 pixels large, around the origin.
Shape const SHAPES[] = {
    {"line leftwards", [](GdiLayer& layer, Scale at, Pen const* pen, Brush const*) { layer.line(at(15), 0, at(-15), 0, pen); }},
    {"line beside the origin", // where its place and its width are both rounded downwards
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const*) { layer.line(at(15), 1, at(-15), 1, pen); }},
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
            // The angles are in radians: from 0.3 to 5.0 is about 269 degrees, three quarters of a
            // turn.
            layer.arc(VArc(at(-14), at(-12), at(15), at(13), 0.3f, 5.0f, 0.0f), pen);
        }},
    {"pie",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush) {
            layer.pie(VArc(at(-14), at(-12), at(15), at(13), 0.3f, 5.0f, 0.0f), pen, brush);
        }},
    {"turned chord",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush) {
            layer.chord(VArc(at(-14), at(-4), at(15), at(5), 0.3f, 5.0f, 1.3f), pen, brush);
        }},
    {"polygons",
        [](GdiLayer& layer, Scale at, Pen const* pen, Brush const* brush) {
            // Two triangles that overlap, for instance at (1, 1). Mixing them one after the other
            // could change such pixels twice, which an opaque drawing wouldn't show.
            GDIPOINTtag const points[] = {{at(-15), at(9)}, {at(15), at(8)}, {at(-15), at(-12)}, {0, 0}, {at(9), 0}, {0, at(15)}};
            unsigned int const counts[] = {3, 3};
            layer.polyPolygon(points, counts, 2, pen, brush);
        }},
};

}

// A half-transparent shape changes the same pixels as an opaque one, and mixes its colours with theirs.
TEST(Blend, MixesAllThatIsDrawn)
{
    struct {
        GDISIZEtag window;
        GDISIZEtag viewport;
        // Units per pixel for the coordinates and pen widths. Where the axes differ, it mostly
        // follows the one with more pixels to a unit: in the mapping from 1:1 to 2:-3, 15 becomes
        // 5 units, which are 10 pixels across and 15 upwards.
        Scale scale;
    } const mappings[] = {
        {{1, 1}, {1, 1}, {1, 1}},
        {{15, 15}, {1, 1}, {15, 1}},
        {{15, 15}, {1, -1}, {15, 1}},
        {{1, 1}, {1, -1}, {1, 1}},
        {{-7, 10}, {3, 4}, {7, 3}},
        {{1, 1}, {2, -3}, {1, 3}},
        {{1, 1}, {12, -11}, {1, 12}},
        {{7, 7}, {7, 7}, {1, 1}},
        {{1, 1}, {1, 4}, {1, 1}}, // pens are as wide as the larger scale makes them
        {{6, 1}, {1, -1}, {6, 1}},
    };
    struct {
        // In pixels. The scale can round it down: with one unit to 3 pixels, 4 becomes 1 and 1
        // becomes 0.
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
            // Needs three equal surfaces: one stays untouched to give the background, one gets the
            // opaque shape and one the transparent shape. The comparison has no tolerance, so the
            // rounding in mixed must match the drawing code to the last bit.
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
                // The outer values lie next to opaque and invisible. At 254 a channel that goes
                // from 255 to 0 still changes, to 255 * 254 >> 8 = 253, while one from 0 to 255
                // stays 0.
                for (unsigned char const transparency : {1, 100, 254}) {
                    Brush const opaque(0x4080FFu);
                    Brush const half(0x4080FFu, transparency);
                    check(shape, nullptr, &opaque, nullptr, &half, transparency);
                }
                for (auto const& [width, endcap, join] : pens) {
                    Pen opaque, half;
                    opaque.setPen(0x4080FF, 0, scale(width), 0, UQPENSTYLE_SOLID, endcap, join);
                    // Differs from the opaque pen in transparency alone, so any other difference
                    // between the surfaces comes from the mixing.
                    half.setPen(0x4080FF, 100, scale(width), 0, UQPENSTYLE_SOLID, endcap, join);
                    check(shape, &opaque, nullptr, &half, nullptr, 100);
                }
            }
        }
    }
}

namespace {

using Calls = std::vector<std::string>;

// Half-transparent blue over white.
constexpr unsigned int BLENDED = 0xFF7F7F;
// Blue is the highest of the three bytes. This is the colour when the brush is drawn without being
// mixed.
constexpr unsigned int OPAQUE = 0xFF0000;
// The white of the surface, which remains when a shape is left out.
constexpr unsigned int NOTHING = 0xFFFFFF;

// Reads the pixel in the middle of the rectangle, away from its edges. Drawing again mixes with
// what the last call left, so the result depends on the number of calls.
unsigned int drawHalfBlue(TestLayer const& layer)
{
    Brush const blue(0xFF0000u, 128);
    layer->rect(10, 10, 20, 20, nullptr, &blue);
    return device::pixelsOf(layer.dc).at(15, 15);
}

}

// When something that mixing relies on is missing, the shape must appear opaque and not vanish.
// The last case differs: the size can still be taken from the layer, so mixing goes on.
TEST(Blend, GoesOnDirectlyWithoutCopies)
{
    struct {
        char const* name;
        void (*change)(TestLayer const& layer);
        unsigned int result;
    } const cases[] = {
        {"nothing", [](TestLayer const&) {}, BLENDED},
        {"switched off", [](TestLayer const& layer) { layer->setAlphaBlend(false); }, OPAQUE},
        {"a device that can't", [](TestLayer const&) { device::setTechnology(TECHNOLOGY_WITHOUT_BLENDING); }, OPAQUE},
        {"no device context",
            [](TestLayer const& layer) { layer.draws.GDICreateCompatibleDC = [](HVDC__*) -> HVDC__* { return nullptr; }; }, OPAQUE},
        {"no bitmap",
            [](TestLayer const& layer) {
                layer.draws.GDICreateDIBSection = [](HVDC__*, GDIBITMAPINFOHEADERtag const*, unsigned int, void**,
                                                      GDIBITMAPINFOHEADERtag const*, unsigned int) -> HVBITMAP__* { return nullptr; };
            },
            OPAQUE},
        {"an unknown size",
            [](TestLayer const& layer) {
                // Both sources of the size have to go. With a bounding rectangle left, the shape
                // would still be mixed, as the next case shows.
                layer->setBoundingRect({});
                layer.draws.GDICreateCompatibleBitmap = [](HVDC__*, int, int) -> HVBITMAP__* { return nullptr; };
            },
            OPAQUE},
        {"a size that only the layer knows",
            [](TestLayer const& layer) {
                layer->setBoundingRect({5, 5, 50, 50});
                layer.draws.GDICreateCompatibleBitmap = [](HVDC__*, int, int) -> HVBITMAP__* { return nullptr; };
            },
            BLENDED},
    };
    for (unsigned int const id : {1u, 2u}) {
        for (auto const& c : cases) {
            SCOPED_TRACE(c.name);
            TestDevice const device(id);
            TestLayer const layer(device);
            c.change(layer);
            EXPECT_EQ(drawHalfBlue(layer), c.result);
            // The second rectangle is mixed with the first: 127 * 128 >> 8 = 63 = 0x3F. An opaque
            // one looks the same however often it is drawn.
            EXPECT_EQ(drawHalfBlue(layer), c.result == BLENDED ? 0xFF3F3F : OPAQUE);
        }
    }
}

namespace {

/// Changes what the device tells of the two copies: of the second one only, or of both.
template<typename Record>
struct Lie {
    void (*change)(Record& record);
    bool isAboutBoth;

    // Static, because the functions in the device's tables are plain pointers and their
    // replacements can't capture anything. Both current and calls must be set anew before each
    // drawing.
    static inline Lie const* current;
    static inline int calls;
    static void tell(Record& record)
    {
        // The counter goes up first, whichever lie is told. Starting from 0, the first call makes
        // it 1 and passes the record on unchanged, and the second makes it 2 and changes it.
        if (++calls == 2 || current->isAboutBoth)
            current->change(record);
    }
};

// The tables as they were before an entry was replaced. The replacements call through these
// copies, since going through the layer's own table would make them call themselves.
OutputVtable honestOutput;
DCVtable honestDC;

}

// With wrong sizes pixels would be mixed beyond the end of a bitmap. So the shape is left out.
TEST(Blend, ChecksWhatTheDeviceSaysOfDirectPixels)
{
    using BitmapLie = Lie<GDIBITMAPtag>;
    // A lie about one copy makes the two disagree. A lie about both leaves them equal, so the
    // record must be checked by itself: 100 pixels need 400 bytes at 32 bits, but a row of 24-bit
    // pixels has 300.
    BitmapLie const lies[] = {
        {[](GDIBITMAPtag& bitmap) { ++bitmap.height; }, false},
        {[](GDIBITMAPtag& bitmap) { --bitmap.width; }, false},
        {[](GDIBITMAPtag& bitmap) { bitmap.bytesPerRow *= 2; }, false},
        {[](GDIBITMAPtag& bitmap) { bitmap.bitsPerPixel = 32; }, false},
        {[](GDIBITMAPtag& bitmap) { bitmap.bits = nullptr; }, false},
        {[](GDIBITMAPtag& bitmap) { bitmap.bitsPerPixel = 32; }, true}, // longer than its rows
        {[](GDIBITMAPtag& bitmap) { bitmap.bitsPerPixel = 8; }, true},
        {[](GDIBITMAPtag& bitmap) { bitmap.planes = 3; }, true},
        {[](GDIBITMAPtag& bitmap) { bitmap.height = -80; }, true},
    };
    for (BitmapLie const& lie : lies) {
        TestDevice const device;
        TestLayer const layer(device);
        BitmapLie::current = &lie;
        BitmapLie::calls = -1; // The first call is about the surface.
        honestOutput = layer.makes;
        layer.makes.GDIGetObject = [](HVOUTPUT__* output, HVBITMAP__* bitmap, int size, GDIBITMAPtag* record) {
            int const written = honestOutput.GDIGetObject(output, bitmap, size, record);
            if (BitmapLie::calls < 0)
                ++BitmapLie::calls;
            else
                BitmapLie::tell(*record);
            // The honest result is passed on, so the call seems to succeed and only the record can
            // give the lie away.
            return written;
        };
        // White is expected here, not the opaque blue of a device that can't mix. The index of the
        // lie is printed on failure.
        EXPECT_EQ(drawHalfBlue(layer), NOTHING) << &lie - lies;
    }
}

TEST(Blend, ChecksWhatTheDeviceSaysOfCopiedPixels)
{
    using HeaderLie = Lie<GDIBITMAPINFOHEADERtag>;
    HeaderLie const lies[] = {
        {[](GDIBITMAPINFOHEADERtag& header) { ++header.height; }, false},
        {[](GDIBITMAPINFOHEADERtag& header) { ++header.width; }, false},
        {[](GDIBITMAPINFOHEADERtag& header) { header.imageSize /= 2; }, false},
        {[](GDIBITMAPINFOHEADERtag& header) { header.imageSize /= 2; }, true}, // shorter than its rows
        {[](GDIBITMAPINFOHEADERtag& header) { header.imageSize = 0; }, true},
        {[](GDIBITMAPINFOHEADERtag& header) { header.bitsPerPixel = 32; }, true},
        {[](GDIBITMAPINFOHEADERtag& header) { header.height = 0; }, true},
    };
    for (HeaderLie const& lie : lies) {
        TestDevice const device(2);
        TestLayer const layer(device);
        HeaderLie::current = &lie;
        // Starts at 0 and not at -1 as for GDIGetObject, because here the very first call is
        // already about a copy.
        HeaderLie::calls = 0;
        honestDC = layer.draws;
        layer.draws.GDIGetDIBits = [](HVDC__* dc, HVBITMAP__* bitmap, unsigned int first, unsigned int lines, void* buffer,
                                       GDIBITMAPINFOHEADERtag* header, unsigned int usage) {
            // The true pixels and header are fetched first and the header is changed afterwards,
            // so the buffer itself holds good data.
            int const result = honestDC.GDIGetDIBits(dc, bitmap, first, lines, buffer, header, usage);
            HeaderLie::tell(*header);
            return result;
        };
        EXPECT_EQ(drawHalfBlue(layer), NOTHING) << &lie - lies;
    }
}

TEST(Blend, ReachesAsFarAsCoordinatesGo)
{
    TestDevice const device;
    TestLayer const layer(device);
    Brush const blue(0xFF0000u, 128);
    // The width would be INT_MAX - INT_MIN = 2^32 - 1, which doesn't fit into an int. Coordinates
    // must be limited to the surface before sizes are computed from them.
    layer->rect(INT_MIN, INT_MIN, INT_MAX, INT_MAX, nullptr, &blue);
    EXPECT_EQ(device::pixelsOf(layer.dc).at(50, 40), BLENDED);
}

TEST(Blend, TellsTheDeviceOfTransparenciesAndTakesThemBack)
{
    TestDevice const device;
    TestLayer const layer(device);
    auto const escapes = [&] { return TestLayer::callsOf({"GDIEscape"}, [&] { drawHalfBlue(layer); }); };
    // A value other than 0 is set beforehand, so that putting back the former transparency can be
    // told from merely switching it off.
    layer.makes.GDIEscape(layer.output, OUTPUTESCAPE_TRANSPARENCY, 7, layer.dc, nullptr);
    EXPECT_EQ(escapes(), (Calls{"GDIEscape(277, 128, dc 1, null)", "GDIEscape(277, 7, dc 1, null)"}));
    device::setTechnology(TECHNOLOGY_WITHOUT_BLENDING);
    EXPECT_EQ(escapes(), Calls());
    // The 7 was set by hand, so it is also taken back by hand.
    layer.makes.GDIEscape(layer.output, OUTPUTESCAPE_TRANSPARENCY, 0, layer.dc, nullptr);
}

// When the device doesn't tell the size of its surface, the area of the layer counts. It is in logical units, here smaller than pixels.
TEST(Blend, MakesCopiesOfTheSizeInPixels)
{
    TestDevice const device;
    TestLayer const layer(device);
    MappingMode mode(GDIMAPMODE_TWIPS);
    // The y axis of this mode points upwards, so the origin goes to the lower edge of the 80 rows.
    mode.setViewportOrigin(0, 80);
    layer->setMappingMode(mode);
    layer->setBoundingRect({0, 0, 1500, 1200});
    layer.draws.GDICreateCompatibleBitmap = [](HVDC__*, int, int) -> HVBITMAP__* { return nullptr; };
    Brush const blue(0xFF0000u, 128);
    // 1500 by 1200 units are 100 by 80 pixels, 15 units each. The rectangle from 150 to 300 thus
    // covers columns 10 to 20 and, counted from below, rows 60 to 70, with (15, 65) in its middle.
    EXPECT_EQ(TestLayer::callsOf({"GDICreateDIBSection"}, [&] { layer->rect(150, 150, 300, 300, nullptr, &blue); })[0],
        "GDICreateDIBSection(dc 2, 100x80x24, 0x0, null, 100x80x24, 0x0)");
    EXPECT_EQ(device::pixelsOf(layer.dc).at(15, 65), BLENDED);
}

// The copies are kept, so changes since the last time must reach them.
TEST(Blend, KeepsUpWithTheSurface)
{
    TestDevice const device;
    TestLayer const layer(device);
    EXPECT_EQ(drawHalfBlue(layer), BLENDED);

    // Another bitmap, larger than the surface was.
    HVBITMAP__* const bitmap = layer.draws.GDICreateCompatibleBitmap(layer.dc, 300, 200);
    // The bitmap is exchanged on the device context, without telling the layer. The old one is
    // kept to be selected again at the end.
    void* const replaced = layer.draws.GDISelectObject(layer.dc, bitmap);
    // The colours expected below need a white ground, which inverting the new bitmap provides.
    layer->invertRect(0, 0, 300, 200);
    Brush const blue(0xFF0000u, 128);
    layer->rect(200, 100, 250, 150, nullptr, &blue);
    // This place lies outside the first surface of 100 by 80 pixels, so copies of the old size
    // wouldn't reach it.
    EXPECT_EQ(device::pixelsOf(layer.dc).at(220, 120), BLENDED);

    // A mapping mode that was set on the device context.
    layer.draws.GDISetMapMode(layer.dc, GDIMAPMODE_ANISOTROPIC);
    layer.draws.GDISetWindowExtEx(layer.dc, 10, 10, nullptr);
    // The layer has to read the mode back from the device context. With 10 units to a pixel, 100
    // to 200 are now the pixels 10 to 20.
    layer->updateMappingMode();
    layer->rect(100, 100, 200, 200, nullptr, &blue);
    EXPECT_EQ(device::pixelsOf(layer.dc).at(15, 15), BLENDED);

    // A draw mode: black is inverted first and mixed then.
    Brush inverting = blue;
    inverting.setVectorDrawMode(UQVECTORDRAWMODE_INVERT);
    layer->rect(500, 500, 900, 900, nullptr, &inverting);
    // White mixed with its inverse, black: 255 * 128 >> 8 = 0x7F in each channel. The blue of the
    // brush doesn't show.
    EXPECT_EQ(device::pixelsOf(layer.dc).at(60, 60), 0x7F7F7Fu);

    // And a clip region.
    GdiOwner<GdiRegion> const region(layer.factory->createRectRegion(*layer, 1000, 1000, 1100, 1100, nullptr));
    // The region covers the pixels 100 to 110 and the rectangle 90 to 120, so (105, 105) lies in
    // both, while (95, 95) is clipped and must stay white.
    layer->setClipRegion(*region, GDICOMBINEMODE_COPY);
    Brush const otherBlue(0xFF0000u, 128);
    layer->rect(900, 900, 1200, 1200, nullptr, &otherBlue);
    layer->clearClipRegion();
    EXPECT_EQ(device::pixelsOf(layer.dc).at(105, 105), BLENDED);
    EXPECT_EQ(device::pixelsOf(layer.dc).at(95, 95), 0xFFFFFFu);

    // GDI doesn't delete a bitmap that is selected into a device context, so the first one goes
    // back before the other is deleted.
    layer.draws.GDISelectObject(layer.dc, replaced);
    layer.makes.GDIDeleteObject(layer.output, bitmap);
}

// A gradient with a single stop throws while it is painted.
TEST(Blend, SurvivesExceptions)
{
    for (unsigned int const id : {1u, 2u}) {
        TestDevice const device(id);
        TestLayer const layer(device);
        GRADIENT_STOPtag const stop{0, 0, 128, {}};
        Brush brush;
        brush.setGradientBrush({}, &stop, 1);
        EXPECT_THROW(layer->ellipse(15, 15, 10, 10, nullptr, &brush), Exception);
        // The exception must not leave the layer drawing on a copy: its own device context has to
        // be back, and the next shape must be mixed as usual.
        EXPECT_EQ(layer->getDC(), layer.dc);
        EXPECT_EQ(drawHalfBlue(layer), BLENDED);
        EXPECT_EQ(TestLayer::callsOf({"GDISelectObject"}, [&] { layer->line(0, 0, 9, 9, nullptr); }), Calls());
    }
}
