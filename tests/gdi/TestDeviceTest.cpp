/*
 * Tests the device in memory that the other tests draw on. Sheet fills a large surface with
 * shapes, lines, pictures, modes and texts, and the results must be equal for both output
 * solutions and for three mappings. Canvas is a small surface whose pixels are compared as rows of
 * characters, or one by one. The remaining tests check how pictures are read and copied, which
 * misuses are reported, and how calls are written down. Objects that a test creates must be
 * deleted before its TestDevice ends.
 */
#include "gdi/TestDevice.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

/// Draws everything that the device can on a surface of 800 x 600. Places are given in its pixels, whatever the mapping mode.
class Sheet {
public:
    // Keeps references to the function tables of the device, so a sheet must not outlive it. A
    // turned sheet needs more than one unit per pixel, because with one unit the mapping is left
    // alone while y() would still turn.
    Sheet(HVOUTPUT__* output, HVDC__* dc, int unitsPerPixel, bool isTurned)
        : m_output(output)
        , m_dc(dc)
        , m_draw(*Win32VGetDCVtable(dc))
        , m_make(*Win32VGetOutputVtable(output))
        , m_units(unitsPerPixel)
        , m_isTurned(isTurned)
    {
        if (unitsPerPixel == 1)
            return;
        // The mode comes first, since GDI ignores extents while the text mapping is set.
        m_draw.GDISetMapMode(dc, GDIMAPMODE_ANISOTROPIC);
        m_draw.GDISetWindowExtEx(dc, unitsPerPixel, unitsPerPixel, nullptr);
        m_draw.GDISetViewportExtEx(dc, 1, isTurned ? -1 : 1, nullptr);
        // Above the origin an edge is rounded the other way.
        m_draw.GDISetViewportOrgEx(dc, 0, isTurned ? 599 : 0, nullptr);
    }

    void drawShapes();
    void drawLines();
    void drawSlices();
    void drawPictures();
    void drawModes();
    void drawTexts();

private:
    int x(int pixels) const { return pixels * m_units; }
    // Pixel 10 of a turned sheet becomes (600 - 10) * 15 = 8850, which is 590 pixels above the
    // origin at 599. It still has to land on 10 and not on 9, which is where the rounding named in
    // the constructor comes in.
    int y(int pixels) const { return (m_isTurned ? 600 - pixels : pixels) * m_units; }
    GDIPOINTtag at(int column, int row) const { return {x(column), y(row)}; }

    // The width is a length, so it goes through x(), which scales without turning. The caller
    // gives the pen back with drop().
    HVPEN__* makePen(unsigned int style, int width, unsigned char red, unsigned char green, unsigned char blue) const
    {
        GDILOGPENtag const record{style, x(width), x(width), red, green, blue, 0};
        return m_make.GDICreatePenIndirect(m_output, &record);
    }
    HVBRUSH__* makeHatch(unsigned int hatch) const
    {
        GDILOGBRUSHtag const record{UQBRUSHSTYLE_HATCHED, 0, 128, 0, 0, hatch};
        return m_make.GDICreateBrushIndirect(m_output, &record);
    }
    void* stock(GDISTOCKOBJECT id) const { return m_make.GDIGetStockObject(m_output, id); }
    /// Selects the stock pen and brush again, and deletes the object.
    void drop(void* object) const
    {
        // Both are selected because the object may be a pen or a brush, and the device refuses to
        // delete one that is in use.
        m_draw.GDISelectObject(m_dc, stock(GDISTOCKOBJECT_BLACK_PEN));
        m_draw.GDISelectObject(m_dc, stock(GDISTOCKOBJECT_WHITE_BRUSH));
        m_make.GDIDeleteObject(m_output, object);
    }

    using ArcOperation = void (*DCVtable::*)(HVDC__*, int, int, int, int, int, int, int, int);
    /// Counter-clockwise on the surface.
    void arc(ArcOperation operation, int left, int top, int right, int bottom, GDIPOINTtag from, GDIPOINTtag to) const
    {
        // The device goes round in the sense of the logical axes. Where y is turned this is the
        // other way on the surface, so the ends change places to give the same piece.
        if (m_isTurned)
            std::swap(from, to);
        (m_draw.*operation)(m_dc, x(left), y(top), x(right), y(bottom), from.x, from.y, to.x, to.y);
    }
    void drawRow(int top) const;

    HVOUTPUT__* m_output;
    HVDC__* m_dc;
    DCVtable const& m_draw;
    OutputVtable const& m_make;
    int m_units;
    bool m_isTurned;
};

// Draws nine shapes, each 70 pixels high, with the pen, brush and modes that are selected. They
// reach to x 790, and the caller chooses the distance between rows.
void Sheet::drawRow(int top) const
{
    int const middle = top + 35;
    int const bottom = top + 70;
    m_draw.GDIRectangle(m_dc, x(10), y(top), x(80), y(bottom));
    // The height of the corners is a length too; y() would make a place of it on a turned sheet.
    m_draw.GDIRoundRect(m_dc, x(100), y(top), x(170), y(bottom), x(30), x(20));
    m_draw.GDIEllipse(m_dc, x(190), y(top), x(260), y(bottom));
    arc(&DCVtable::GDIPie, 280, top, 350, bottom, at(350, middle), at(315, bottom));
    arc(&DCVtable::GDIChord, 370, top, 440, bottom, at(440, middle), at(370, top));
    arc(&DCVtable::GDIArc, 460, top, 530, bottom, at(530, middle), at(495, bottom));

    // The sides cross each other, so the middle of the star is filled in the winding mode and
    // stays empty in the alternate one.
    GDIPOINTtag const star[] = {at(585, top), at(606, top + 63), at(552, top + 24), at(618, top + 24), at(564, top + 63)};
    m_draw.GDIPolygon(m_dc, star, 5);
    GDIPOINTtag const line[] = {at(640, top), at(700, top + 20), at(650, top + 40), at(650, bottom), at(700, bottom)};
    m_draw.GDIPolyline(m_dc, line, 5);
    // Four corners of a square and three of a triangle inside it. Both run in the same direction,
    // so the triangle is filled in the winding mode and a hole in the alternate one.
    GDIPOINTtag const frame[]
        = {at(720, top), at(790, top), at(790, bottom), at(720, bottom), at(740, top + 20), at(770, top + 30), at(750, top + 50)};
    unsigned int const counts[] = {4, 3};
    m_draw.GDIPolyPolygon(m_dc, frame, counts, 2);
}

void Sheet::drawShapes()
{
    // Rows of a bitmap take up whole 16-bit units, so each row of 8 pixels has an element of its
    // own with the pixels in the low byte. The halves swap after four rows, which gives a
    // chequered pattern.
    unsigned short const rows[] = {0xF0, 0xF0, 0xF0, 0xF0, 0x0F, 0x0F, 0x0F, 0x0F};
    GDIBITMAPtag const checks{0, 8, 8, 2, 1, 1, const_cast<unsigned short*>(rows)};
    HVBITMAP__* const bitmap = m_make.GDICreateBitmapIndirect(m_output, &checks);
    // All pens and brushes are created with the table, before the first row is drawn. The rows
    // combine thin, wide, mitred and missing outlines with hatched, patterned and solid insides,
    // and take turns in both modes.
    struct {
        void* pen;
        void* brush;
        GDIPOLYFILLMODE fillMode;
        int backgroundMode;
    } const styles[] = {
        {makePen(UQPENSTYLE_SOLID, 1, 0, 0, 0), makeHatch(2), GDIPOLYFILLMODE_WINDING, 1},
        {makePen(UQPENSTYLE_SOLID, 9, 200, 60, 0), makeHatch(5), GDIPOLYFILLMODE_ALTERNATE, 2},
        {makePen(0u + UQPENENDCAP_FLAT + UQPENJOIN_MITER, 9, 0, 60, 200), m_make.GDICreatePatternBrush(m_output, bitmap),
            GDIPOLYFILLMODE_WINDING, 1},
        {makePen(UQPENSTYLE_NONE, 1, 0, 0, 0), m_make.GDICreateSolidBrush(m_output, 0xF0C080), GDIPOLYFILLMODE_ALTERNATE, 2},
    };
    // The pattern brush goes on without its bitmap, which would otherwise be left over at the end.
    m_make.GDIDeleteObject(m_output, bitmap);
    // These two colours show in the pattern, and the background also between the lines of a hatch
    // where the background mode is 2.
    m_draw.GDISetBkColor(m_dc, 0xC0FFFF);
    m_draw.GDISetTextColor(m_dc, 0xE04040);
    int top = 10;
    for (auto const& [pen, brush, fillMode, backgroundMode] : styles) {
        m_draw.GDISelectObject(m_dc, pen);
        m_draw.GDISelectObject(m_dc, brush);
        m_draw.GDISetPolyFillMode(m_dc, fillMode);
        m_draw.GDISetBkMode(m_dc, backgroundMode);
        drawRow(top);
        drop(pen);
        drop(brush);
        // The tops are 10, 100, 190 and 280, so the last row ends at 350, above the lines.
        top += 90;
    }
}

// Relies on drawShapes(), which leaves background mode 2 and its colour behind: the gaps of the
// dashes are filled with it. Another order of the steps would change the picture.
void Sheet::drawLines()
{
    m_draw.GDISelectObject(m_dc, stock(GDISTOCKOBJECT_NULL_BRUSH));
    for (unsigned int style = UQPENSTYLE_DASH; style <= UQPENSTYLE_DASH_DOT_DOT; ++style) {
        for (int const width : {1, 5}) {
            HVPEN__* const pen = makePen(style, width, 120, 0, 120);
            m_draw.GDISelectObject(m_dc, pen);
            // Puts the wide lines below the thin ones: style 1 is at 370 with width 1 and at 410
            // with width 5.
            int const row = 360 + static_cast<int>(style) * 10 + (width - 1) * 10;
            m_draw.GDIMoveToEx(m_dc, x(10), y(row), nullptr);
            m_draw.GDILineTo(m_dc, x(160), y(row + 5));
            // The ellipse of the wide pen is 4 pixels smaller on each side, so the two outlines
            // lie inside each other.
            if (style == UQPENSTYLE_DASH)
                m_draw.GDIEllipse(m_dc, x(180 + width), y(370 + width), x(250 - width), y(440 - width));
            drop(pen);
        }
    }
}

// Draws twelve pies of 15 degrees with gaps of the same size, so that the ends of the arcs fall
// into all quarters of the circle.
void Sheet::drawSlices()
{
    HVBRUSH__* const brush = makeHatch(0);
    m_draw.GDISelectObject(m_dc, brush);
    for (int i = 0; i < 24; i += 2) {
        auto const radial = [&](int place) {
            double const angle = place * std::numbers::pi / 12;
            // The centre of the circle is 310, 410 and its radius 40. The sine is subtracted
            // because rows count downwards, so place 0 is at 350, 410 and place 1 at 348, 400. The
            // ends are computed in pixels and then mapped, which keeps them equal in each mapping.
            return at(310 + static_cast<int>(40 * std::cos(angle)), 410 - static_cast<int>(40 * std::sin(angle)));
        };
        arc(&DCVtable::GDIPie, 270, 370, 350, 450, radial(i), radial(i + 1));
    }
    drop(brush);
}

/// Draws a picture in a clip region of two shapes, and copies the result.
void Sheet::drawPictures()
{
    // Regions are measured in pixels of the device, so these places don't go through x() and y().
    HVREGION__* const clip = m_make.GDICreateRectRgn(m_output, 370, 370, 450, 450);
    GDIPOINTtag const diamond[] = {{440, 370}, {480, 410}, {440, 450}, {400, 410}};
    HVREGION__* const other = m_make.GDICreatePolygonRgn(m_output, diamond, 4, GDIPOLYFILLMODE_WINDING);
    // The square and the diamond overlap, and the part that they share is taken out. The first
    // region is source and target at once.
    Win32VGetRegionVtable(clip)->GDICombineRgn(clip, clip, other, GDICOMBINEMODE_XOR);
    // Saved before the clip region is selected, so that restoring takes it away again. The copy
    // below goes to x 490, outside the region, and would not show otherwise.
    int const state = m_draw.GDISaveDC(m_dc);
    m_draw.GDISelectClipRgn(m_dc, clip);

    // The colour table has to follow the header directly, because the device gets a pointer to the
    // header alone. The height of -4 means that the rows come from the top.
    struct {
        GDIBITMAPINFOHEADERtag header;
        unsigned int colors[4];
    } const picture{{sizeof picture.header, 4, -4, 1, 8, 0, 16, 0, 0, 4, 4}, {0xFF0000, 0x00FF00, 0x0000FF, 0xFFFFFF}};
    // Each byte is an index into the four colours. A row has 4 bytes, a multiple of 4 as required,
    // and needs no padding.
    unsigned char const pixels[] = {0, 1, 2, 3, 1, 2, 3, 0, 2, 3, 0, 1, 3, 0, 1, 2};
    // Width and height are counted from the corner with the smallest coordinates. On a turned
    // sheet that is the lower edge: y(450) is 2250 and y(370) is 3450.
    int const lowest = m_isTurned ? y(450) : y(370);
    m_draw.GDIStretchDIBits(m_dc, x(370), lowest, x(110), x(80), 0, 0, 4, 4, pixels, &picture.header, 0, 0xCC0020);
    GDIRECTtag const middle{x(400), y(395), x(440), y(425)};
    m_draw.GDIInvertRect(m_dc, &middle);

    m_draw.GDIRestoreDC(m_dc, state);
    m_draw.GDIBitBlt(m_dc, x(490), lowest, x(110), x(80), m_dc, x(370), lowest, 0xCC0020);
    m_make.GDIDeleteObject(m_output, clip);
    m_make.GDIDeleteObject(m_output, other);
}

// Paints 16 strips, one for each drawing mode, across a bar of another colour. The bar is 40 high
// and the strips 80, so each mode shows both on the bar and on the white above and below it.
void Sheet::drawModes()
{
    HVBRUSH__* const brushes[] = {m_make.GDICreateSolidBrush(m_output, 0x0080FF), m_make.GDICreateSolidBrush(m_output, 0xFF8000)};
    m_draw.GDISelectObject(m_dc, stock(GDISTOCKOBJECT_NULL_PEN));
    m_draw.GDISelectObject(m_dc, brushes[0]);
    // Without a pen the inside ends one pixel earlier, so 781 fills up to 779. The strips lose
    // their last column in the same way, and the bar shows through between them.
    m_draw.GDIRectangle(m_dc, x(620), y(390), x(781), y(430));
    m_draw.GDISelectObject(m_dc, brushes[1]);
    for (int mode = 1; mode <= 16; ++mode) {
        m_draw.GDISetROP2(m_dc, mode);
        m_draw.GDIRectangle(m_dc, x(610 + mode * 10), y(370), x(620 + mode * 10), y(450));
    }
    // The mode outlasts the brushes, so it has to be set back for whatever is drawn next.
    m_draw.GDISetROP2(m_dc, UQVECTORDRAWMODE_COPY);
    for (HVBRUSH__* const brush : brushes)
        drop(brush);
}

void Sheet::drawTexts()
{
    // The count is passed in 16 bits, so a text may have 65535 units at most. Without a font of
    // its own it gets the one of the context.
    auto const draw = [&](int column, int row, std::u16string const& text) {
        m_draw.GDITextOut(m_dc, nullptr, x(column), y(row), reinterpret_cast<unsigned short const*>(text.data()),
            static_cast<unsigned short>(text.size()), nullptr, nullptr);
    };
    int column = 60;
    // Nine combinations of alignment, 80 pixels apart. A red pixel marks the place that was asked
    // for, so the saved picture shows how each text lies around it.
    for (unsigned int const vertical : {0u, 8u, 24u}) {
        for (unsigned int const horizontal : {0u, 2u, 6u}) {
            m_draw.GDISetTextAlign(m_dc, horizontal | vertical);
            m_draw.GDISetBkMode(m_dc, vertical == 8 ? 2 : 1);
            draw(column, 500, u"Ag j");
            m_draw.GDISetPixel(m_dc, x(column), y(500), 0x0000FF);
            column += 80;
        }
    }
    // The last alignment would move the long lines below, which are meant to start at their left
    // top corner.
    m_draw.GDISetTextAlign(m_dc, 0);
    m_draw.GDISetTextColor(m_dc, 0);
    std::u16string all;
    // The 95 printable ASCII characters from the space to the tilde.
    for (char16_t unit = u' '; unit <= u'~'; ++unit)
        all += unit;
    draw(10, 550, all);
    draw(10, 570, u"Anything else: \u00E4");
}

}

// Draws six sheets, three mappings for each of the two solutions, and compares them with the
// first, which has one unit per pixel and directly reachable pixels.
TEST(TestDevice, DrawsTheSameForBothSolutionsInEveryMapping)
{
    std::vector<device::Pixels> sheets;
    for (unsigned int const id : {1u, 2u}) {
        TestDevice const device(id);
        for (auto const& [units, isTurned, name] : {std::tuple{1, false, "pixels"}, {15, false, "twips"}, {15, true, "upwards"}}) {
            HVDC__* const dc = device.createSurface(800, 600);
            Sheet sheet(device.output(), dc, units, isTurned);
            sheet.drawShapes();
            sheet.drawLines();
            sheet.drawSlices();
            sheet.drawPictures();
            sheet.drawModes();
            sheet.drawTexts();
            device::savePicture(dc, std::string("device-") + name + std::to_string(id));
            // The pixels are kept here because the surface goes with its device, while the
            // comparison comes after both devices.
            sheets.push_back(device::pixelsOf(dc));
        }
        // Everything that the sheets have created must be gone by now; surfaces belong to the
        // device and aren't counted.
        EXPECT_EQ(device::countObjects(), 0u);
    }
    // A plain truth value keeps a failure short, as a sheet has 480000 pixels.
    for (device::Pixels const& sheet : sheets)
        EXPECT_TRUE(sheet == sheets[0]) << "sheet " << &sheet - sheets.data();
}

namespace {

/// A small surface with a black pen of one pixel and a white brush.
struct Canvas {
    explicit Canvas(TestDevice const& device, int width = 12, int height = 8)
        : output(device.output())
        , dc(device.createSurface(width, height))
    {
    }

    // Fit for stock objects only, which nobody has to delete.
    void select(GDISTOCKOBJECT id) const { draw.GDISelectObject(dc, make.GDIGetStockObject(output, id)); }
    /// A row for each line: '#' black, '.' white, '+' anything else.
    std::vector<std::string> rows() const
    {
        device::Pixels const pixels = device::pixelsOf(dc);
        std::vector<std::string> rows;
        for (int y = 0; y < pixels.height; ++y) {
            rows.emplace_back();
            for (int x = 0; x < pixels.width; ++x)
                rows.back() += pixels.at(x, y) == 0 ? '#' : pixels.at(x, y) == 0xFFFFFF ? '.' : '+';
        }
        return rows;
    }

    // Both handles must stay above the tables, because members are initialized in this order and
    // the tables are looked up with them.
    HVOUTPUT__* const output;
    HVDC__* const dc;
    DCVtable const& draw = *Win32VGetDCVtable(dc);
    OutputVtable const& make = *Win32VGetOutputVtable(output);
};

constexpr GDISTOCKOBJECT BLACK_BRUSH{4};

}

TEST(TestDevice, KeepsLastPixelsFree)
{
    // Every case paints on a fresh canvas of 12 x 6 pixels, and the strings are its rows from the
    // top. The functions capture nothing, so they fit into plain function pointers.
    struct {
        char const* name;
        void (*paint)(Canvas const&);
        std::vector<std::string> rows;
    } const cases[] = {
        {"lines leave out their last pixel",
            [](Canvas const& c) {
                // The line from 1 to 5 covers 1 to 4. The slanted one starts at 11, 5 and ends at
                // 8, 2, leaving out 7, 1.
                c.draw.GDIMoveToEx(c.dc, 1, 1, nullptr);
                c.draw.GDILineTo(c.dc, 5, 1);
                c.draw.GDIMoveToEx(c.dc, 11, 5, nullptr);
                c.draw.GDILineTo(c.dc, 7, 1);
            },
            {"............", ".####.......", "........#...", ".........#..", "..........#.", "...........#"}},
        {"an outline ends before the right and bottom edge", [](Canvas const& c) { c.draw.GDIRectangle(c.dc, 1, 1, 6, 5); },
            {"............", ".#####......", ".#...#......", ".#...#......", ".#####......", "............"}},
        {"the inside one pixel earlier",
            [](Canvas const& c) {
                // With an outline the same corners cover 1 to 5 by 1 to 4. Without a pen the
                // outline's last column and row are lost, which leaves 1 to 4 by 1 to 3.
                c.select(GDISTOCKOBJECT_NULL_PEN);
                c.select(BLACK_BRUSH);
                c.draw.GDIRectangle(c.dc, 1, 1, 6, 5);
            },
            {"............", ".####.......", ".####.......", ".####.......", "............", "............"}},
        {"a polygon covers what lies between its corners",
            [](Canvas const& c) {
                // The corners of the rectangle above, but the polygon loses nothing without its
                // outline and covers 1 to 5 by 1 to 4.
                c.select(GDISTOCKOBJECT_NULL_PEN);
                c.select(BLACK_BRUSH);
                GDIPOINTtag const points[] = {{1, 1}, {6, 1}, {6, 5}, {1, 5}};
                c.draw.GDIPolygon(c.dc, points, 4);
            },
            {"............", ".#####......", ".#####......", ".#####......", ".#####......", "............"}},
        {"each pixel is inverted once",
            [](Canvas const& c) {
                // Mode 6 inverts. The last side goes back over the one before it, and would wipe
                // it out if pixels were inverted for each side.
                c.draw.GDISetROP2(c.dc, 6);
                GDIPOINTtag const points[] = {{1, 1}, {4, 1}, {4, 4}, {4, 1}};
                c.draw.GDIPolyline(c.dc, points, 4);
            },
            {"............", ".####.......", "....#.......", "....#.......", "....#.......", "............"}},
        {"a flood stops at the colour",
            [](Canvas const& c) {
                // The rectangle is drawn with the white brush; the black one comes after it, for
                // the flood. That starts in the corner and stops at the black outline, so the
                // inside from 3 to 5 stays white.
                c.draw.GDIRectangle(c.dc, 2, 1, 7, 5);
                c.select(BLACK_BRUSH);
                c.draw.GDIFloodFill(c.dc, 0, 0, 0);
            },
            {"############", "############", "###...######", "###...######", "############", "############"}},
        {"a clip region is a copy",
            [](Canvas const& c) {
                // Reaches below the canvas and is deleted as soon as it is selected. The clipping
                // must go on without it: only columns 3 and 4 of the two rows are inverted.
                HVREGION__* const region = c.make.GDICreateRectRgn(c.output, 3, 0, 5, 9);
                c.draw.GDISelectClipRgn(c.dc, region);
                c.make.GDIDeleteObject(c.output, region);
                GDIRECTtag const all{0, 1, 12, 3};
                c.draw.GDIInvertRect(c.dc, &all);
            },
            {"............", "...##.......", "...##.......", "............", "............", "............"}},
    };
    TestDevice const device;
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        Canvas const canvas(device, 12, 6);
        c.paint(canvas);
        EXPECT_EQ(canvas.rows(), c.rows);
    }
}

// Compares each pixel with the equation of the ellipse. Without a pen the shape ends a pixel
// earlier, so it runs from 2 to 56 and from 3 to 36. That gives the centre 29, 19.5 and the radii
// 27 and 16.5.
TEST(TestDevice, FillsWhatLiesInsideAnEllipse)
{
    TestDevice const device;
    Canvas const canvas(device, 60, 40);
    canvas.select(GDISTOCKOBJECT_NULL_PEN);
    canvas.select(BLACK_BRUSH);
    canvas.draw.GDIEllipse(canvas.dc, 2, 3, 57, 37);
    device::Pixels const pixels = device::pixelsOf(canvas.dc);
    for (int y = 0; y < 40; ++y) {
        for (int x = 0; x < 60; ++x) {
            double const distance = std::hypot((x - 29) / 27.0, (y - 19.5) / 16.5);
            // Pixels almost exactly on the edge may fall on either side by rounding, so they are
            // left out.
            if (std::abs(distance - 1) > 0.002) {
                EXPECT_EQ(pixels.at(x, y) == 0, distance < 1) << x << ", " << y;
            }
        }
    }
}

TEST(TestDevice, ReadsPicturesOfEveryDepth)
{
    // Red, green, blue and white, from left to right and from the top.
    std::vector<unsigned int> const expected = {0x0000FF, 0x00FF00, 0xFF0000, 0xFFFFFF};
    // Rows are padded to a multiple of 4 bytes: two pixels of 24 bits take 6 bytes and 2 more.
    // With 4 bits the left pixel is in the upper half of the byte, so 0x01 means colour 0 and then
    // 1. With 24 and 32 bits blue comes first, so 0, 0, 255 is red.
    struct {
        unsigned short depth;
        std::vector<unsigned char> bits; ///< two rows of two pixels
    } const cases[] = {
        {4, {0x01, 0, 0, 0, 0x23, 0, 0, 0}},
        {8, {0, 1, 0, 0, 2, 3, 0, 0}},
        {24, {0, 0, 255, 0, 255, 0, 0, 0, 255, 0, 0, 255, 255, 255, 0, 0}},
        {32, {0, 0, 255, 0, 0, 255, 0, 0, 255, 0, 0, 0, 255, 255, 255, 0}},
    };
    TestDevice const device;
    for (auto const& [depth, bits] : cases) {
        for (int const height : {-2, 2}) {
            SCOPED_TRACE(testing::Message() << depth << " bits, height " << height);
            // The colour table has red in the high byte, unlike the surface: its 0xFF0000 comes
            // out as 0x0000FF. Depths above 8 bits hold the colours themselves and announce no
            // table entries.
            struct {
                GDIBITMAPINFOHEADERtag header;
                unsigned int colors[4];
            } const picture{
                {sizeof picture.header, 2, height, 1, depth, 0, 0, 0, 0, depth > 8 ? 0u : 4u}, {0xFF0000, 0x00FF00, 0x0000FF, 0xFFFFFF}};
            Canvas const canvas(device, 2, 2);
            canvas.draw.GDIStretchDIBits(canvas.dc, 0, 0, 2, 2, 0, 0, 2, 2, bits.data(), &picture.header, 0, 0xCC0020);
            std::vector<unsigned int> colors = device::pixelsOf(canvas.dc).colors;
            // A positive height means that the bytes start with the bottom row, so the picture
            // appears upside down. Moving two pixels from the front to the back swaps the rows
            // again.
            if (height > 0)
                std::rotate(colors.begin(), colors.begin() + 2, colors.end());
            EXPECT_EQ(colors, expected);
        }
    }
}

// Follows one pixel from a surface into a bitmap, out into bytes and back. It uses the solution
// whose pixels are not directly reachable, so the bitmap reports no address for them.
TEST(TestDevice, CopiesBitmapsBottomUp)
{
    TestDevice const device(2);
    Canvas const canvas(device, 3, 2);
    // Red 1, green 2 and blue 3, so that a wrong order of the bytes would show.
    canvas.draw.GDISetPixel(canvas.dc, 0, 0, 0x030201);
    GDIBITMAPINFOHEADERtag header{40, 3, 2, 1, 24};
    HVBITMAP__* const bitmap = canvas.draw.GDICreateDIBSection(canvas.dc, &header, 0, nullptr, &header, 0);
    HVDC__* const memory = canvas.draw.GDICreateCompatibleDC(canvas.dc);
    canvas.draw.GDISelectObject(memory, bitmap);
    canvas.draw.GDIBitBlt(memory, 0, 0, 3, 2, canvas.dc, 0, 0, 0xCC0020);

    GDIBITMAPtag record{};
    EXPECT_EQ(canvas.make.GDIGetObject(canvas.output, bitmap, sizeof record, &record), 32);
    EXPECT_EQ(record.bits, nullptr);
    // The header asked for 24 bits, but a row takes 3 * 4 = 12 bytes, as with 32 bits per pixel.
    EXPECT_EQ(record.bytesPerRow, 12);
    // Clears all but the size of the header. The call without a buffer then fills it in, and the
    // next ones use it as it is.
    header = {40};
    EXPECT_NE(canvas.draw.GDIGetDIBits(canvas.dc, bitmap, 0, 0, nullptr, &header, 0), 0);
    EXPECT_EQ(header.imageSize, 24u);
    unsigned char bits[24];
    EXPECT_EQ(canvas.draw.GDIGetDIBits(canvas.dc, bitmap, 0, 2, bits, &header, 0), 2);
    // The bottom row comes first, so the top left pixel is at byte 12, with blue before green and
    // red.
    EXPECT_EQ(std::vector(bits + 12, bits + 16), (std::vector<unsigned char>{3, 2, 1, 255}));
    // The first byte is the blue of the bottom left pixel. Without it white turns into 0x00FFFF at
    // 0, 1.
    bits[0] = 0;
    EXPECT_EQ(canvas.draw.GDISetDIBits(canvas.dc, bitmap, 0, 2, bits, &header, 0), 2);
    EXPECT_EQ(device::pixelsOf(memory).at(0, 1), 0x00FFFFu);
    // The context goes first, since the bitmap is still selected in it.
    canvas.draw.GDIDeleteDC(memory);
    canvas.make.GDIDeleteObject(canvas.output, bitmap);
}

// Makes seven mistakes and expects one message for each, in their order. The correct calls between
// them must stay silent. A later run then checks that a handle from an ended device isn't taken
// for a new object.
TEST(TestDevice, ReportsMisuse)
{
    void* stale;
    {
        TestDevice const device;
        Canvas const canvas(device);
        HVOUTPUT__* const other = Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, 2);
        HVBRUSH__* const brush = canvas.make.GDICreateSolidBrush(canvas.output, 0);
        HVREGION__* const region = canvas.make.GDICreateRectRgn(canvas.output, 0, 0, 1, 1);
        void* const selected = canvas.draw.GDISelectObject(canvas.dc, brush);
        // Refused because the brush is selected, so it still exists for the calls below.
        canvas.make.GDIDeleteObject(canvas.output, brush);
        canvas.draw.GDISelectObject(canvas.dc, selected);
        canvas.make.GDIDeleteObject(other, brush);
        // The one correct deletion of the brush; the same call after it is the mistake.
        canvas.make.GDIDeleteObject(canvas.output, brush);
        canvas.make.GDIDeleteObject(canvas.output, brush);
        canvas.draw.GDISelectObject(canvas.dc, region);
        canvas.make.GDIDeleteObject(canvas.output, region);
        canvas.draw.GDISelectClipRgn(canvas.dc, region);
        // This is the stock brush that the first selection gave back.
        canvas.make.GDIDeleteObject(canvas.output, selected);
        canvas.draw.unused6();
        // Takes the messages away, as the device would otherwise fail the test when it ends.
        EXPECT_EQ(device::takeMisuses(),
            (std::vector<std::string>{"GDIDeleteObject: brush 1 is selected", "GDIDeleteObject: brush 1 belongs to another output solution",
                "GDIDeleteObject: brush 1 is deleted", "GDISelectObject: region 1 can't be selected",
                "GDISelectClipRgn: region 1 is deleted", "GDIDeleteObject: stock brush 0 belongs to the device",
                "device context operation 6 is none that the library calls"}));
        stale = brush;
    }
    {
        // The next run has the same handles, but not the same objects.
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        HVOUTPUT__* const output = Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, 1);
        Win32VGetOutputVtable(output)->GDIDeleteObject(output, stale);
        Win32VGetOutputVtable(output)->GDICreateSolidBrush(output, 0);
        // The new brush counts and the old handle doesn't. It is left undeleted on purpose, and
        // reported when the runtime ends.
        EXPECT_EQ(device::countObjects(), 1u);
    }
    EXPECT_EQ(device::takeMisuses(), (std::vector<std::string>{"GDIDeleteObject: brush 1 is deleted", "brush 1 was never deleted"}));
}

TEST(TestDevice, WritesCallsDown)
{
    TestDevice const device;
    Canvas const canvas(device);
    // Starts after the canvas is made, so its surface doesn't appear among the calls.
    device::startLog();
    GDILOGPENtag const record{UQPENSTYLE_DASH, 2, 3, 1, 0, 0, 0};
    HVPEN__* const pen = canvas.make.GDICreatePenIndirect(canvas.output, &record);
    canvas.make.GDIEscape(canvas.output, 277, 128, canvas.dc, nullptr);
    canvas.draw.GDISetROP2(canvas.dc, 6);
    GDIPOINTtag const points[] = {{0, 0}, {5, -1}, {2, 2}};
    unsigned int const counts[] = {1, 2};
    // The log lists the 1 + 2 points in a row and leaves out how they are divided.
    canvas.draw.GDIPolyPolygon(canvas.dc, points, counts, 2);
    // The last character is outside ASCII, and the log shows a question mark for it.
    unsigned short const text[] = {'H', 'i', 0xE4};
    canvas.draw.GDITextOut(canvas.dc, nullptr, 1, 2, text, 3, nullptr, nullptr);
    canvas.make.GDIDeleteObject(canvas.output, pen);
    canvas.make.GDIEscape(canvas.output, 277, 0, canvas.dc, nullptr);
    EXPECT_EQ(device::takeCalls(),
        (std::vector<std::string>{"GDICreatePenIndirect(style 0x1, 2x3, 0x1)", "GDIEscape(277, 128, dc 1, null)", "GDISetROP2(dc 1, 6)",
            "GDIPolyPolygon(dc 1, 0:0 5:-1 2:2)", "GDITextOut(dc 1, null, 1, 2, \"Hi?\", null, null)", "GDIDeleteObject(pen 1)",
            "GDIEscape(277, 0, dc 1, null)"}));
}
