/*
 * Draws one big sheet with shapes, lines, slices, texts, pictures, markers and overlays, and
 * requires that two devices give the same pixels for it in eight mapping modes. Sheet takes places
 * in pixels and turns them into the logical units and the axis direction of the mode, so the
 * drawing code is the same for them all. The sheets are compared with each other and not with
 * stored pictures, so a change that affects both devices alike goes unnoticed.
 */
#include "gdi/TestLayer.h"
#include "rq_core/gdi/MarkerToGdi.h"
#include "rq_core/gdi/SelectionRect.h"
#include "rq_core/gdi/ToolTip.h"
#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/style/Marker.h"
#include "rq_core/util/Math.h"
#include "rq_core/vector/VArc.h"

#include <cmath>

using namespace qel;

namespace {

constexpr int WIDTH = 800;
constexpr int HEIGHT = 600;

/// All that a layer can draw. Places are given in pixels from the top left corner, whatever the mapping mode.
class Sheet {
public:
    // Sets the mode twice: the direction of the y axis is known only once the layer has taken the
    // mode, and the origin depends on it. m_units must be set before x is used for the bounding
    // rectangle. It is taken from the horizontal extents but serves both axes, so modes need equal
    // scales.
    Sheet(GdiFactory& factory, GdiLayer& layer, MappingMode mode)
        : m_factory(factory)
        , m_layer(layer)
    {
        layer.setMappingMode(mode);
        m_isUpwards = layer.mappingMode().isUpwards(); // which the device decides for most modes
        mode.setViewportOrigin(0, m_isUpwards ? HEIGHT : 0);
        layer.setMappingMode(mode);
        m_units = std::abs(1.0 * layer.mappingMode().window().extents.width / layer.mappingMode().viewport().extents.width);
        layer.setBoundingRect({0, 0, x(WIDTH), x(HEIGHT)});
    }

    void draw()
    {
        drawShapes();
        drawLines();
        drawSlices();
        drawTexts();
        drawPictures();
        drawMarkers();
        drawOverlays();
    }

private:
    struct Look {
        Pen pen;
        Brush brush;
    };

    // Also converts lengths such as radii and pen widths, vertical ones included. y can't, as it
    // measures from the other edge when the axis points upwards.
    int x(int pixels) const { return static_cast<int>(std::round(pixels * m_units)); }
    int y(int pixels) const { return x(m_isUpwards ? HEIGHT - pixels : pixels); }
    GDIPOINTtag at(int column, int row) const { return {x(column), y(row)}; }
    // Swaps top and bottom when the axis points upwards, so that the top stays the smaller number:
    // rows 395 to 405 become 195 to 205 pixels from below.
    GDIRECTtag box(int left, int top, int right, int bottom) const
    {
        return {x(left), y(m_isUpwards ? bottom : top), x(right), y(m_isUpwards ? top : bottom)};
    }
    /// In degrees, counter-clockwise on the surface.
    VArc arc(int left, int top, int right, int bottom, double from, double to) const
    {
        // Angles turn the other way when the y axis points downwards, hence the sign.
        auto const radians = [this](double degrees) { return static_cast<float>((m_isUpwards ? degrees : -degrees) * Math::PI / 180); };
        GDIRECTtag const b = box(left, top, right, bottom);
        return {b.left, b.top, b.right, b.bottom, radians(from), radians(to), 0};
    }
    Pen pen(int width, unsigned int color, unsigned char transparency = 0) const
    {
        Pen pen(color, transparency);
        pen.setWidth(x(width));
        pen.setHeight(x(width));
        return pen;
    }

    void drawShapes();
    void drawLines();
    void drawSlices();
    void drawTexts();
    void drawPictures();
    void drawMarkers();
    void drawOverlays();

    GdiFactory& m_factory;
    GdiLayer& m_layer;
    double m_units; ///< in a pixel
    bool m_isUpwards;
};

Brush gradientBrush(unsigned int kind, unsigned int first, unsigned int second, unsigned int angle, unsigned char transparency = 0)
{
    GRADIENT_STOPtag const stops[] = {{0, 0x0000C0, transparency, {}}, {40, 0x00FFFF, transparency, {}}, {100, 0xC04000, transparency, {}}};
    Brush brush;
    brush.setGradientBrush({kind, first, second, angle, 0}, stops, 3);
    return brush;
}

Brush patternBrush()
{
    // The rows must follow the record directly, as both are passed as one block. Four rows of 0xF0
    // and four of 0x0F make checks of 4 by 4 pixels.
    struct {
        SOPATTERNtag record;
        unsigned short rows[8];
    } const checks{{0, 8, 8, 2, 1, 1}, {0xF0, 0xF0, 0xF0, 0xF0, 0x0F, 0x0F, 0x0F, 0x0F}};
    Brush brush;
    brush.setPatternBrush(0x008000, 0xC0FFC0, checks.record, sizeof checks);
    return brush;
}

Brush hatchBrush(int hatch)
{
    Brush brush;
    brush.setHatchedBrush(0xC00000, UQBrushHatchtag{hatch});
    return brush;
}

void Sheet::drawShapes()
{
    Look const looks[] = {
        {pen(1, 0), Brush(0x80C0FFu)},
        {pen(9, 0x804000), hatchBrush(5)},
        {pen(1, 0), patternBrush()},
        {pen(9, 0x808080), gradientBrush(0, 0, 0, 270)},
        {pen(1, 0), gradientBrush(1, 50, 50, 0)},
        {Pen(), gradientBrush(2, 30, 70, 0)},
        {pen(9, 0xFF0000, 128), Brush(0x0000FFu, 128)},
        {pen(1, 0, 100), gradientBrush(0, 50, 0, 30, 100)},
    };
    // Something to shine through.
    Brush const ground(0x00C000u);
    // Drawn before the shapes, as it must lie beneath them. Only the last row, from 386 to 428,
    // covers it, and its gradient is half-transparent.
    GDIRECTtag const stripe = box(0, 395, 500, 405);
    m_layer.rect(stripe.left, stripe.top, stripe.right, stripe.bottom, nullptr, &ground);

    for (int row = 0; row < 8; ++row) {
        int const top = 8 + row * 54;
        int const bottom = top + 42;
        auto const& [pen, brush] = looks[row];
        GDIRECTtag const b1 = box(10, top, 58, bottom);
        m_layer.rect(b1.left, b1.top, b1.right, b1.bottom, &pen, &brush);
        GDIRECTtag const b2 = box(70, top, 118, bottom);
        m_layer.roundrect(b2.left, b2.top, b2.right, b2.bottom, x(12), x(9), &pen, &brush);
        m_layer.ellipse(x(154), y(top + 21), x(24), x(21), &pen, &brush);
        m_layer.circle(x(214), y(top + 21), x(21), &pen, &brush);
        m_layer.pie(arc(250, top, 298, bottom, 30, 300), &pen, &brush);
        m_layer.chord(arc(310, top, 358, bottom, 30, 230), &pen, &brush);
        // The corners are joined in an order that makes the edges cross, so the filling of the
        // middle depends on the fill mode.
        GDIPOINTtag const star[] = {at(394, top), at(408, top + 42), at(372, top + 16), at(416, top + 16), at(380, top + 42)};
        m_layer.polygon(star, 5, &pen, &brush);
        GDIPOINTtag const frame[]
            = {at(430, top), at(478, top), at(478, bottom), at(430, bottom), at(442, top + 10), at(466, top + 14), at(450, top + 32)};
        unsigned int const counts[] = {4, 3};
        m_layer.polyPolygon(frame, counts, 2, &pen, &brush);
    }
}

void Sheet::drawLines()
{
    Pen const pens[] = {pen(1, 0), pen(9, 0x0080FF), pen(9, 0x0080FF, 128)};
    int left = 500;
    for (Pen const& pen : pens) {
        m_layer.line(x(left), y(20), x(left + 70), y(50), &pen);
        m_layer.line(x(left + 70), y(80), x(left), y(80), &pen); // leftwards
        GDIPOINTtag const zigzag[] = {at(left, 100), at(left + 70, 110), at(left, 130), at(left + 70, 140)};
        m_layer.polyline(zigzag, 4, &pen);
        m_layer.arc(arc(left, 160, left + 70, 210, 45, 270), &pen);
        left += 100;
    }
    GDIRECTtag const middle = box(520, 30, 780, 45);
    // Comes after the lines because it inverts what is already there.
    m_layer.invertRect(middle.left, middle.top, middle.right, middle.bottom);
    // On the last column and row.
    Pen const frame = pen(1, 0x0000FF);
    m_layer.rect(0, 0, x(WIDTH), x(HEIGHT), &frame, nullptr);
}

/// Eight slices around each centre, from a quarter of a pie down to 0.1 %.
void Sheet::drawSlices()
{
    Pen const pen(0u);
    Brush const brush(0x40C0FFu);
    int left = 500;
    // A percent is 3.6 degrees, so the slices go from 90 down to 0.36 degrees. At a radius of 25
    // pixels the thinnest is 0.16 pixels wide at its rim, and its two ends can fall on the same
    // pixel, for which GDI would draw a whole ellipse.
    for (double const share : {25.0, 5.0, 1.0, 0.2, 0.1}) {
        for (int i = 0; i < 8; ++i)
            m_layer.pie(arc(left, 225, left + 50, 275, i * 45, i * 45 + share * 3.6), &pen, &brush);
        left += 60;
    }
}

void Sheet::drawTexts()
{
    Font const& font = *m_factory.getStockFont(GDISTOCKOBJECT_SYSTEM_FONT, false);
    Brush const black(0u);
    Pen const cross = pen(1, 0x0000FF);
    std::u16string const text = u"Agj\nText";
    auto const* const units = reinterpret_cast<unsigned short const*>(text.data());
    int column = 530;
    for (UQVertAligntag const vertical : {UQVERTALIGN_TOP, UQVERTALIGN_BOTTOM, UQVERTALIGN_BASELINE}) {
        int row = 300;
        for (UQHorizAligntag const horizontal : {UQHORIZALIGN_LEFT, UQHORIZALIGN_CENTER, UQHORIZALIGN_RIGHT}) {
            // GDI leaves out the last point of a line, so -5 to +6 gives 11 pixels with the anchor
            // of the text in the middle.
            m_layer.line(x(column - 5), y(row), x(column + 6), y(row), &cross);
            m_layer.line(x(column), y(row - 5), x(column), y(row + 6), &cross);
            m_layer.drawString(x(column), y(row), units, 8, horizontal, vertical, font, black);
            row += 50;
        }
        column += 90;
    }
}

void Sheet::drawPictures()
{
    // The colours of a flag, and a transparent one.
    unsigned int const palette[] = {0x0000FF, 0x00FFFF, 0xFF0000, 0};
    // One byte is an index into the palette. Rows of 4 bytes need no padding.
    unsigned char const pixels[] = {0, 0, 1, 1, 0, 3, 3, 1, 2, 3, 3, 1, 2, 2, 2, 2};
    tagSOBITMAPHEADER header{};
    header.width = 4;
    header.height = 4;
    header.bitsPerPixel = 8;
    header.planes = 1;
    header.transparentIndex = 3;
    int left = 500;
    for (unsigned int const flags : {0u, 16u}) {
        header.colorFlags = flags;
        GDIRECTtag const b = box(left, 440, left + 60, 500);
        m_layer.drawBitmap(b.left, b.top, b.right - 1, b.bottom - 1, header, pixels, sizeof pixels, palette, 4);
        left += 70;
    }
    GdiOwner<GdiBitmap> const bitmap(m_factory.createBitmap(m_layer, 60, 60));
    GdiOwner<GdiLayer> const inner(m_factory.createLayer(*bitmap));
    MappingMode mode = m_layer.mappingMode();
    // The bitmap is only 60 pixels high, so an upward axis starts at 60 here and not at the height
    // of the sheet.
    mode.setViewportOrigin(0, m_isUpwards ? 60 : 0);
    inner->setMappingMode(mode);
    Brush const brush = gradientBrush(1, 0, 0, 0);
    inner->rect(0, 0, x(60), x(60), nullptr, &brush);
    GDIRECTtag const b = box(left, 440, left + 60, 500);
    m_layer.drawImage(*bitmap, b.left, b.top, 0, 0, x(60), x(60));
}

/// Every kind, plain, filled and half-transparent.
void Sheet::drawMarkers()
{
    Pen const outline = pen(1, 0);
    Brush const fills[] = {Brush(), Brush(0x40C0FFu), Brush(0x0000FFu, 128)};
    for (unsigned int kind = 2; kind <= 17; ++kind) {
        Marker const marker(kind, x(18));
        int row = 455;
        for (Brush const& fill : fills) {
            MarkerToGdi renderer(m_layer, &outline, &fill);
            // The kinds 2 to 17 stand at the columns 20 to 440, 28 pixels apart.
            marker.render(renderer, x(static_cast<int>(kind) * 28 - 36), y(row));
            row += 25;
        }
    }
}

/// These are placed in device pixels.
void Sheet::drawOverlays()
{
    ToolTip tip(m_factory);
    tip.setText("A tooltip\nof two lines");
    tip.draw(m_layer, 500, 520, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, nullptr);
    tip.setText("centred");
    tip.draw(m_layer, 700, 545, UQHORIZALIGN_CENTER, UQVERTALIGN_MIDDLE, nullptr);

    MappingMode const mode = m_layer.mappingMode();
    // The layer now counts in pixels, while at still gives units of the old mode. Therefore that
    // mode is handed to draw and erase along with the device context.
    m_layer.setMappingMode(MappingMode(GDIMAPMODE_TEXT));
    SelectionRect selection(static_cast<Win32VFactory&>(m_factory).output(), false);
    // The anchor is to the lower right of the corner, so the rectangle is spanned backwards. It is
    // then moved while visible and erased, and whatever remains must be the same on both devices.
    selection.anchor = at(480, 590);
    selection.corner = at(20, 530);
    selection.draw(m_layer.getDC(), mode);
    selection.anchor = at(460, 580);
    selection.draw(m_layer.getDC(), mode);
    selection.erase(m_layer.getDC(), mode);
    m_layer.setMappingMode(mode);
}

}

TEST(Drawing, LooksTheSameOnEveryDevice)
{
    std::vector<device::Pixels> sheets;
    for (unsigned int const id : {1u, 2u}) {
        TestDevice const device(id);
        GdiOwner<GdiFactory> const factory(CUCreateWin32VFactory(device.output()));
        for (int number = GDIMAPMODE_TEXT; number <= GDIMAPMODE_ANISOTROPIC; ++number) {
            HVDC__* const dc = device.createSurface(WIDTH, HEIGHT);
            GdiOwner<GdiLayer> const layer(factory->createLayer(dc));
            MappingMode mode(GDIMAPMODE{number});
            mode.setWindowExtents(15, 15);
            // The extents count only in the last two modes. In the isotropic one GDI shrinks the 3
            // by 1 to equal scales, so there too 15 units make a pixel.
            mode.setViewportExtents(number == GDIMAPMODE_ISOTROPIC ? 3 : 1, 1);
            Sheet(*factory, *layer, mode).draw();
            device::savePicture(dc, "sheet-" + std::to_string(number) + "-" + std::to_string(id));
            sheets.push_back(device::pixelsOf(dc));
        }
    }
    // The first eight sheets are from device 1 and the next eight from device 2, in the same order
    // of modes.
    for (std::size_t i = 0; i < 8; ++i)
        EXPECT_TRUE(sheets[i] == sheets[i + 8]) << "sheet " << i;
}
