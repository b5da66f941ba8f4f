/*
 * Turns drawing calls into SVG shapes by passing geometry, pen, brush and transforms to inherited
 * add helpers. Lines, arcs and open curves go without a brush, closed shapes with the caller's.
 * Rounded rectangles and pies first work out path text of their own, while a symbol is drawn on a
 * second page that is then appended.
 */
#pragma once

#include "rq_core/iface/UQVectProxy.h"
#include "rq_core/vector/Symbol.h"
#include "svg/SvgSimpleVect.h"

#include <algorithm>
#include <cmath>
#include <tuple>

/// Draws shapes and the frames of hotspots on a page of its own:
///
///     SvgVect page;
///     qel::Brush const red(0x0000FF);
///     page.circle(50, 50, 40, nullptr, &red, nullptr);
///     page.save("page.svg", 100, 100);
///
/// It leaves out images, tiles, markers, clip regions, paths, and rectangles with a BoxStyle.
class SvgVect : public qel::UQVectProxy, public SvgPage {
public:
    using UQVectProxy::ellipse;
    using UQVectProxy::rect;
    using UQVectProxy::setBorderHotspot;
    using UQVectProxy::setTooltipHotspot;

    void line(int x1, int y1, int x2, int y2, Pen const* pen, Transforms const* transforms) override
    {
        addLine(x1, y1, x2, y2, pen, transforms);
    }
    void rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush, Transforms const* transforms) override
    {
        addRect(left, top, right, bottom, pen, brush, transforms);
    }
    /// The last two numbers are the radii of the corners.
    void roundrect(int left, int top, int right, int bottom, int radiusX, int radiusY, Pen const* pen, Brush const* brush,
        Transforms const* transforms) override
    {
        // The braces matter: minmax() of a list returns values, while minmax(left, right) would
        // return references to the variables being assigned. With left 100 and right 20, the first
        // assignment would then make both 20.
        std::tie(left, right) = std::minmax({left, right});
        std::tie(top, bottom) = std::minmax({top, bottom});
        // Needs the ordered edges, as clamp() requires an upper bound of at least 0. A radius is
        // at most half the side: between edges 10 and 40 a radius of 20 becomes 15, and a negative
        // one 0.
        int const x = std::clamp(radiusX, 0, (right - left) / 2);
        int const y = std::clamp(radiusY, 0, (bottom - top) / 2);
        auto const arcTo = [&](int toX, int toY) { return text("A", x, y, 0, 0, 1, toX, toY); };
        // Runs clockwise from the top edge, with a quarter turn at each corner. For 0, 0, 100, 50
        // and radii of 10 it goes from 10, 0 to 90, 0, bends to 100, 10, goes down to 100, 40 and
        // so on.
        std::string const path = text("M", left + x, top, "H", right - x, arcTo(right, top + y), "V", bottom - y, arcTo(right - x, bottom),
            "H", left + x, arcTo(left, bottom - y), "V", top + y, arcTo(left + x, top), "Z");
        add(text("roundrect", left, top, right, bottom, radiusX, radiusY), {path, {left, top, right, bottom}}, pen, brush, transforms);
    }
    void arc(qel::VArc const& arc, Pen const* pen, Transforms const* transforms) override
    {
        addArc("arc", arc, "", pen, nullptr, transforms);
    }
    void pie(qel::VArc const& arc, Pen const* pen, Brush const* brush, Transforms const* transforms) override
    {
        bool const isWhole = std::abs(arc.sweep()) > qel::Math::TWO_PI - 0.0001f; // sums of angles may be a little less
        // A full turn, in either direction, gets no lines to the centre, as they would show as a
        // radius in the outline. Otherwise the path goes from the end of the arc to the centre,
        // and Z leads back to its start.
        bool const hasCorner = !isWhole && !arc.isStraight();
        addArc("pie", arc, hasCorner ? text(" L", arc.centre().x, arc.centre().y, "Z") : " Z", pen, brush, transforms);
    }
    void chord(qel::VArc const& arc, Pen const* pen, Brush const* brush, Transforms const* transforms) override
    {
        addArc("chord", arc, " Z", pen, brush, transforms);
    }
    void circle(int x, int y, int radius, Pen const* pen, Brush const* brush, Transforms const* transforms) override
    {
        addEllipse(x, y, radius, radius, pen, brush, transforms);
    }
    void ellipse(int x, int y, int radiusX, int radiusY, Pen const* pen, Brush const* brush, Transforms const* transforms) override
    {
        addEllipse(x, y, radiusX, radiusY, pen, brush, transforms);
    }
    void cubicBezierLine(GDIPOINTtag const* points, unsigned int count, Pen const* pen, Transforms const* transforms) override
    {
        // The helper takes an array of lengths, so a single run of points passes the address of
        // its count and 1. In SVG each C curve takes three points after the start: 4 points make
        // one curve, 7 make two.
        addPoints("cubicBezierLine", points, &count, 1, "C ", "", pen, nullptr, transforms);
    }
    void cubicBezierShape(
        GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, Transforms const* transforms) override
    {
        addPoints("cubicBezierShape", points, &count, 1, "C ", "Z", pen, brush, transforms);
    }
    void quadBezierLine(GDIPOINTtag const* points, unsigned int count, Pen const* pen, Transforms const* transforms) override
    {
        // Each Q curve takes two points after the start: 3 points make one curve, 5 make two.
        addPoints("quadBezierLine", points, &count, 1, "Q ", "", pen, nullptr, transforms);
    }
    void quadBezierShape(
        GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, Transforms const* transforms) override
    {
        addPoints("quadBezierShape", points, &count, 1, "Q ", "Z", pen, brush, transforms);
    }
    void polyline(GDIPOINTtag const* points, unsigned int count, Pen const* pen, Transforms const* transforms) override
    {
        addPoints("polyline", points, &count, 1, "L ", "", pen, nullptr, transforms);
    }
    void polygon(GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, Transforms const* transforms) override
    {
        addPoints("polygon", points, &count, 1, "L ", "Z", pen, brush, transforms);
    }
    void polyPolygon(GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, Pen const* pen, Brush const* brush,
        Transforms const* transforms) override
    {
        addPoints("polyPolygon", points, counts, polygons, "L ", "Z", pen, brush, transforms);
    }
    void symbol(qel::Symbol const& symbol, Transforms const* transforms) override
    {
        SvgSimpleVect page;
        // Must be set before rendering, so that the symbol is drawn with the units of this page.
        page.unitsPerPixel = unitsPerPixel;
        symbol.render(0, 0, transforms, page);
        append(page);
    }
    void setBorderHotspot(int left, int top, int right, int bottom, Pen const* pen, Transforms const* transforms) override
    {
        add(text("border", left, top, right, bottom), rectangle(left, top, right, bottom), pen, nullptr, transforms);
    }
    void setTooltipHotspot(
        int left, int top, int right, int bottom, unsigned short const* tip, unsigned int length, Transforms const* transforms) override
    {
        qel::WString const words(tip, 0, static_cast<int>(length));
        add(text("tooltip", left, top, right, bottom, words.toString().value()), rectangle(left, top, right, bottom), nullptr, nullptr,
            transforms);
    }
};
