/*
 * Passes the shapes of the UQSimpleVect interface on to the helpers of SvgPage, which turn them
 * into SVG paths without a transform and list them in `calls`.
 */
#pragma once

#include "rq_core/iface/UQSimpleVect.h"
#include "svg/SvgPage.h"

/// Draws shapes on a page of its own, as SvgVect does.
class SvgSimpleVect : public qel::UQSimpleVect, public SvgPage {
public:
    void line(int x1, int y1, int x2, int y2, qel::Pen const* pen) override { addLine(x1, y1, x2, y2, pen); }
    void rect(int left, int top, int right, int bottom, qel::Pen const* pen, qel::Brush const* brush) override
    {
        addRect(left, top, right, bottom, pen, brush);
    }
    // The empty end leaves the path open, and without a brush nothing is filled.
    void arc(qel::VArc const& arc, qel::Pen const* pen) override { addArc("arc", arc, "", pen, nullptr); }
    void ellipse(int x, int y, int radiusX, int radiusY, qel::Pen const* pen, qel::Brush const* brush) override
    {
        addEllipse(x, y, radiusX, radiusY, pen, brush);
    }
    void polygon(GDIPOINTtag const* points, int count, qel::Pen const* pen, qel::Brush const* brush) override
    {
        // The helper reads an array of counts, so one polygon passes the address of its own.
        auto const length = static_cast<unsigned int>(count);
        addPoints("polygon", points, &length, 1, "L ", "Z", pen, brush);
    }
    void polyPolygon(
        GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, qel::Pen const* pen, qel::Brush const* brush) override
    {
        // The points lie one polygon after another: counts of 3 and 4 take points 0 to 2 and 3 to
        // 6.
        addPoints("polyPolygon", points, counts, polygons, "L ", "Z", pen, brush);
    }
};
