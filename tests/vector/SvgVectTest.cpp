#include "svg/SvgVect.h"

#include <gtest/gtest.h>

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
    EXPECT_EQ(out.calls,
        (std::vector<std::string>{"line 1 2 3 4, pen #F00 3",
            "polyPolygon 0 0 10 0 10 30 | 5 5 6 6 5 6, brush #0F0, through translate(5px,0px)",
            "polygon 5 0 15 0 15 30 10 5 11 6 10 6, brush #0F0"}));
    std::string const page = out.svg(100, 50);
    EXPECT_NE(page.find("<path d='M 0 0 L 10 0 10 30 ZM 5 5 L 6 6 5 6 Z' style='fill:#0F0;fill-rule:evenodd;'"), std::string::npos) << page;
}

TEST(SvgVect, TellsWhenAPictureIsNotSaved)
{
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
    Brush hatch;
    hatch.setHatchedBrush(0xFF, UQBRUSHHATCH_RISING);
    std::string const inUnits = " gradientUnits='userSpaceOnUse' ";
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
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        SvgVect out;
        out.roundrect(0, 0, 100, 40, 30, 90, nullptr, &c.brush, nullptr);
        std::string const page = out.svg(100, 40);
        std::size_t place = 0;
        for (std::string const& part : c.parts) {
            place = page.find(part, place);
            ASSERT_NE(place, std::string::npos) << part << "\n" << page;
        }
        EXPECT_NE(page.find("<path d='M 30 0 H 70 A 30 20 0 0 1 100 20 V 20 A 30 20 0 0 1 70 40 H 30"), std::string::npos) << page;
    }
}

TEST(SvgVect, LinesKeepTheirWidthInFineUnits)
{
    SvgVect out;
    out.unitsPerPixel = 10;
    Pen const red(0xFF);
    out.line(0, 0, 1000, 505, &red, nullptr);
    EXPECT_EQ(out.calls, std::vector<std::string>{"line 0 0 1000 505, pen #F00 1"});
    std::string const page = out.svg(1000, 505);
    EXPECT_NE(page.find("width='100' height='50.5' viewBox='0 0 1000 505'"), std::string::npos) << page;
    EXPECT_NE(page.find("stroke-width:10"), std::string::npos) << page;
}
