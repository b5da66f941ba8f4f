/*
 * Checks SvgVect in two ways: by the list of calls that it keeps as text, and by the SVG that
 * svg() makes of them. The list shows what was asked for, with pens and transforms as given, while
 * the SVG shows how that is written, with gradients, opacities and units worked out. Most tests
 * draw one shape and look for a piece of the page, so that the rest of the page may change. The
 * last ones cover numbers that can't be drawn, shared brushes and the global locale.
 */
#include "svg/SvgVect.h"

#include <gtest/gtest.h>

#include <limits>
#include <locale>
#include <stdexcept>

using namespace qel;

TEST(SvgVect, ListsAndDrawsEachCall)
{
    SvgVect out;
    Pen red(0xFF);
    red.setWidth(3);
    Brush const green(0xFF00);
    GDIPOINTtag const points[] = {{0, 0}, {10, 0}, {10, 30}, {5, 5}, {6, 6}, {5, 6}};
    unsigned int const counts[] = {3, 3};
    TransformStack moved;
    moved.pushTranslationTransform(5, 0);
    Symbol symbol;
    symbol.setBrush(&green);
    for (GDIPOINTtag const& point : points)
        symbol.addPoint(point.x, point.y, false);

    out.line(1, 2, 3, 4, &red, nullptr);
    out.polyPolygon(points, counts, 2, nullptr, &green, &moved);
    out.symbol(symbol, &moved);
    // A polyPolygon is listed with its points as given and the transform beside them. The points
    // of a symbol are listed already moved by 5, from 0 and 10 to 5 and 15.
    EXPECT_EQ(out.calls,
        (std::vector<std::string>{"line 1 2 3 4, pen #F00 3",
            "polyPolygon 0 0 10 0 10 30 | 5 5 6 6 5 6, brush #0F0, through translate(5px,0px)",
            "polygon 5 0 15 0 15 30 10 5 11 6 10 6, brush #0F0"}));
    std::string const page = out.svg(100, 50);
    EXPECT_NE(page.find("<path d='M 0 0 L 10 0 10 30 ZM 5 5 L 6 6 5 6 Z' style='fill:#0F0;fill-rule:evenodd;'"), std::string::npos) << page;
}

TEST(SvgVect, TellsWhenAPictureIsNotSaved)
{
    // On Linux /dev/full can be opened, but writing to it fails, while the other path can't even
    // be opened. Both kinds of failure must be reported.
    for (char const* const path : {"/dev/full", "/no such folder/page.svg"})
        EXPECT_THROW(SvgVect().save(path, 10, 10), Exception) << path;
}

TEST(SvgVect, DrawsGradientsHatchesAndRoundedBoxes)
{
    GRADIENT_STOPtag const stops[] = {{0, 0xFF, 0}, {20, 0xFFFFFF, 0}, {100, 0xFF0000, 0}};
    auto const gradient = [&](SOGRADIENTtag const& course) {
        Brush brush;
        brush.setGradientBrush(course, stops, 3);
        return brush;
    };
    Brush hatch, softHatch;
    hatch.setHatchedBrush(0xFF, UQBRUSHHATCH_RISING);
    softHatch.setHatchedBrush(0xFF, 0xFF00, UQBRUSHHATCH_RISING, 51);
    Brush softGradient = gradient({SOGRADIENT_RADIAL, 70, 40, 0, 0});
    softGradient.setForegroundAlpha(51);
    std::string const inUnits = " gradientUnits='userSpaceOnUse' ";
    // A focus of 50 mirrors the stops around the middle: the one at 20 lands at 10% and 90%, the
    // one at 100 at 50%. A radial gradient starts with its last stop at the centre, here 70% of
    // 100 and 40% of 40, so (70, 16). Its radius reaches the farthest corner, (0, 40): the root of
    // 70² + 24² is 74.
    struct {
        char const* what;
        Brush brush;
        std::vector<std::string> parts; ///< of the picture, in this order
    } const cases[] = {
        {"downwards", gradient({SOGRADIENT_LINEAR, 0, 0, 270, 0}),
            {inUnits + "x1='50' y1='0' x2='50' y2='40'>", "<stop offset='0%' stop-color='#F00'/><stop offset='20%' stop-color='#FFF'/>",
                "fill:url(#paint"}},
        {"to a focus", gradient({SOGRADIENT_LINEAR, 50, 0, 180, 0}),
            {inUnits + "x1='0' y1='20' x2='100' y2='20'>", "offset='10%' stop-color='#FFF'", "offset='50%' stop-color='#00F'",
                "offset='90%' stop-color='#FFF'", "offset='100%' stop-color='#F00'"}},
        {"around a centre", gradient({SOGRADIENT_RADIAL, 70, 40, 0, 0}),
            {inUnits + "cx='70' cy='16' r='74", "offset='0%' stop-color='#00F'", "offset='100%' stop-color='#F00'"}},
        {"hatch", hatch, {"<pattern id='paint", "stroke='#F00'", "fill:url(#paint"}},
        {"half transparent", Brush(0xFF, 51), {"'fill:#F00;fill-rule:evenodd;fill-opacity:0.8;'"}},
        {"half transparent gradient", softGradient, {"stop-color='#00F'/>", "fill:url(#paint", "fill-opacity:0.8;'"}},
        {"half transparent hatch", softHatch, {"fill='#0F0' fill-opacity='0.8'", "stroke='#F00' stroke-opacity='0.8'", "evenodd;'"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        SvgVect out;
        // The vertical radius of 90 is more than the box has room for, so it is cut to half the
        // height, 20.
        out.roundrect(0, 0, 100, 40, 30, 90, nullptr, &c.brush, nullptr);
        std::string const page = out.svg(100, 40);
        std::size_t place = 0;
        for (std::string const& part : c.parts) {
            // Searches on from the last part found, so the parts must come in the order of the
            // table.
            place = page.find(part, place);
            ASSERT_NE(place, std::string::npos) << part << "\n" << page;
        }
        EXPECT_NE(page.find("<path d='M 30 0 H 70 A 30 20 0 0 1 100 20 V 20 A 30 20 0 0 1 70 40 H 30"), std::string::npos) << page;
    }
}

TEST(SvgVect, LinesKeepTheirWidthInFineUnits)
{
    SvgVect out;
    // Ten units make a pixel: 1000 by 505 units become 100 by 50.5 pixels, and the pen of 1 pixel
    // is 10 units wide. The list of calls keeps the 1.
    out.unitsPerPixel = 10;
    Pen const red(0xFF);
    out.line(0, 0, 1000, 505, &red, nullptr);
    EXPECT_EQ(out.calls, std::vector<std::string>{"line 0 0 1000 505, pen #F00 1"});
    std::string const page = out.svg(1000, 505);
    EXPECT_NE(page.find("width='100' height='50.5' viewBox='0 0 1000 505'"), std::string::npos) << page;
    EXPECT_NE(page.find("stroke-width:10"), std::string::npos) << page;
}

TEST(SvgVect, DrawsPensWithTheirTransparency)
{
    Brush plainHatch, gradient;
    plainHatch.setHatchedBrush(0xFF, 0xFF00, UQBRUSHHATCH_BACKGROUND);
    GRADIENT_STOPtag const stops[] = {{0, 0xFF, 51}, {100, 0xFF, 51}};
    gradient.setGradientBrush({}, stops, 2);
    // For a gradient a plain colour comes first and the url after it; viewers that know both take
    // the later one. It is checked in two rows because the number in the url isn't fixed. Without
    // any brush the path gets no style at all.
    struct {
        Brush brush;
        char const* style;
    } const cases[] = {
        {Brush(0xFF), "'stroke:#F00;stroke-width:1;'"},
        {Brush(0xFF, 51), "'stroke:#F00;stroke-width:1;stroke-opacity:0.8;'"},
        {Brush(0xFF, 255), "'stroke:#F00;stroke-width:1;stroke-opacity:0;'"},
        {plainHatch, "'stroke:#0F0;stroke-width:1;'"},
        {gradient, "'stroke:#F00;stroke-width:1;stroke:url(#paint"}, // office programs draw lines in plain colours
        {gradient, ");stroke-opacity:0.8;'"},
        {Brush(), "<path d='M 0 0 L 10 10'/>"},
    };
    for (auto const& c : cases) {
        SvgVect out;
        Pen pen;
        pen.setPen(c.brush, 1, 1, UQPENSTYLE_SOLID, UQPENENDCAP_FLAT, UQPENJOIN_MITER);
        out.line(0, 0, 10, 10, &pen, nullptr);
        EXPECT_NE(out.svg(10, 10).find(c.style), std::string::npos) << c.style << "\n" << out.svg(10, 10);
    }
}

TEST(SvgVect, PiesHaveACornerWhereTheyNeedOne)
{
    auto const turn = [](float degrees) { return VArc(GDIPOINTtag{50, 50}, 0.0f, degrees * Math::PI / 180, 40, 40, 0.0f); };
    // SVG leaves out an arc that ends where it starts, so a whole turn has to be written as two
    // halves. It also needs no lines to the centre, unlike the quarter, and a second turn adds
    // nothing. The flag before the end point is 1 forwards and 0 backwards.
    struct {
        char const* what;
        VArc arc;
        char const* path;
    } const cases[] = {
        {"quarter", turn(90), " 50 90 L 50 50 Z'"},
        {"whole", turn(360), "'M 90 50 A 40 40 0 0 1 10 50 A 40 40 0 0 1 90 50 Z'"},
        {"backwards", turn(-360), "'M 90 50 A 40 40 0 0 0 10 50 A 40 40 0 0 0 90 50 Z'"},
        {"two turns", turn(720), "'M 90 50 A 40 40 0 0 1 10 50 A 40 40 0 0 1 90 50 Z'"},
        {"on a line", VArc({0, 0}, {10, 10}, {20, 20}, 0.0f), "'M 0 0 L 20 20 Z'"},
    };
    for (auto const& c : cases) {
        SvgVect out;
        out.pie(c.arc, nullptr, nullptr, nullptr);
        EXPECT_NE(out.svg(100, 100).find(c.path), std::string::npos) << c.what << "\n" << out.svg(100, 100);
    }
}

TEST(SvgVect, LeavesOutWhatIsNotFinite)
{
    Brush const red(0xFF);
    for (float const number : {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()}) {
        SvgVect out;
        TransformStack transforms;
        // The rectangle itself is finite and only its transform isn't, while the pie has the
        // number in its own sweep. SVG has no way to write either value, so both shapes must be
        // missing from the list and the page.
        transforms.pushScaleTransform({0, 0}, number, 1);
        out.rect(0, 0, 10, 10, nullptr, &red, &transforms);
        out.pie(VArc(GDIPOINTtag{50, 50}, 0.0f, number, 40, 40, 0.0f), nullptr, &red, nullptr);
        EXPECT_EQ(out.calls, std::vector<std::string>());
        EXPECT_EQ(out.svg(10, 10).find("<path"), std::string::npos) << out.svg(10, 10);
    }
}

TEST(SvgVect, ThreadsCanDrawWithOneBrush)
{
    // Several threads may read a brush, but only one at a time may call its toString().
    struct SharedBrush : Brush {
        using Brush::Brush;
        String const& toString() const override { throw std::logic_error("toString() of a shared brush"); }
    };
    SharedBrush const red(0xFF, 128);
    SvgVect out;
    out.rect(0, 0, 10, 10, nullptr, &red, nullptr);
    // 128 of 255 is transparent, which leaves 127 / 255 = 0.498.
    EXPECT_EQ(out.calls, std::vector<std::string>{"rect 0 0 10 10, brush rgba(255,0,0,0.498)"});
}

// A program that follows its user's language may write 1234.5 as "1.234,5".
TEST(SvgVect, WritesNumbersAlikeInAllLanguages)
{
    struct German : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };
    // The new locale owns the facet and deletes it. Streams take the global locale when they are
    // made, so it has to be in place before out is.
    std::locale const before = std::locale::global(std::locale(std::locale(), new German));
    SvgVect out;
    out.unitsPerPixel = 10;
    out.line(0, 0, 12345, 0, nullptr, nullptr);
    std::string const page = out.svg(12345, 10);
    // Put back before the checks, so that neither their messages nor later tests are written in
    // the German way.
    std::locale::global(before);
    EXPECT_NE(page.find("width='1234.5' height='1' viewBox='0 0 12345 10'"), std::string::npos) << page;
    EXPECT_NE(page.find("d='M 0 0 L 12345 0'"), std::string::npos) << page;
}
