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
