#pragma once

#include "rq_core/style/Brush.h"
#include "rq_core/style/Color.h"
#include "rq_core/util/String.h"
#include "svg/SvgMarkup.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

/// How a brush looks in SVG. Rectangular gradients become round, and patterns of pixels a single colour.
class SvgPaint : SvgMarkup {
public:
    /// A gradient runs through `bounds`, the box around the shape.
    SvgPaint(qel::Brush const& brush, GDIRECTtag const& bounds, int unitsPerPixel)
    {
        if (brush.style() == UQBRUSHSTYLE_NONE || brush.style() == UQBRUSHSTYLE_TILE)
            return;
        bool const isGradient = brush.style() == UQBRUSHSTYLE_GRADIENT;
        color = isGradient ? brush.gradientAverageColor() : brush.solidColor();
        value = nameOf(color);
        opacity = opacityOf(brush.foregroundAlpha());
        if (isGradient && (brush.gradient().kind & SOGRADIENT_KIND) == SOGRADIENT_LINEAR)
            defineLinearGradient(brush, bounds);
        else if (isGradient)
            defineRadialGradient(brush, bounds);
        else if (brush.style() == UQBRUSHSTYLE_HATCHED && brush.hatch() != UQBRUSHHATCH_BACKGROUND && brush.hatch() != UQBRUSHHATCH_BLEND)
            defineHatch(brush, unitsPerPixel);
    }

    /// For "fill" or "stroke". It is "none" for a tile, too, which only the host of a document can draw.
    std::string value = "none";
    /// For "fill-opacity" or "stroke-opacity".
    double opacity = 1;
    /// The element that `value` refers to, if any. Put it before the shape.
    std::string definition;
    /// One colour in place of the gradient or hatch.
    unsigned int color = 0;

private:
    /// Equal elements get the same id, so several pictures may stand in one HTML page.
    void define(std::string const& name, std::string const& attributes, std::string const& content)
    {
        std::string const rest = " " + attributes + ">" + content + "</" + name + ">\n";
        std::string const id = "paint" + std::to_string(std::hash<std::string>()(rest));
        definition = "<" + name + " " + attribute("id", id) + rest;
        value = "url(#" + id + ")";
    }

    void defineLinearGradient(qel::Brush const& brush, GDIRECTtag const& bounds)
    {
        double const angle = brush.gradient().angle * std::numbers::pi / 180;
        double const width = 1.0 * bounds.right - bounds.left;
        double const height = 1.0 * bounds.bottom - bounds.top;
        double const half = (std::abs(width * std::cos(angle)) + std::abs(height * std::sin(angle))) / 2;
        auto const x = [&](int side) { return std::lround(bounds.left + width / 2 + side * half * std::cos(angle)); };
        auto const y = [&](int side) { return std::lround(bounds.top + height / 2 + side * half * std::sin(angle)); };
        // The colours run from one end to the focus, and from the other end back to it.
        unsigned int const focus = 100 - std::min(brush.gradient().focusOrCenterX, 100u);
        define("linearGradient",
            text("gradientUnits='userSpaceOnUse'", attribute("x1", x(1)), attribute("y1", y(1)), attribute("x2", x(-1)),
                attribute("y2", y(-1))),
            (focus > 0 ? stops(brush, 0, focus) : "") + (focus < 100 ? stops(brush, 100, focus) : ""));
    }

    void defineRadialGradient(qel::Brush const& brush, GDIRECTtag const& bounds)
    {
        double const width = 1.0 * bounds.right - bounds.left;
        double const height = 1.0 * bounds.bottom - bounds.top;
        double const x = width * brush.gradient().focusOrCenterX / 100;
        double const y = height * brush.gradient().centerY / 100;
        double const toFarthestCorner = std::hypot(std::max(x, width - x), std::max(y, height - y));
        define("radialGradient",
            text("gradientUnits='userSpaceOnUse'", attribute("cx", bounds.left + x), attribute("cy", bounds.top + y),
                attribute("r", toFarthestCorner)),
            stops(brush, 100, 0));
    }

    /// With the first colour at `from` and the last one at `to`, in percent.
    static std::string stops(qel::Brush const& brush, double from, double to)
    {
        std::string elements;
        for (unsigned int i = 0; i < brush.gradientStopCount(); ++i) {
            double const offset = from + (to - from) * brush.gradientStopPercent(i) / 100;
            std::string const stop
                = text("<stop", attribute("offset", text(offset) + "%"), attribute("stop-color", nameOf(brush.gradientStopColor(i))))
                + "/>";
            elements = from < to ? elements + stop : stop + elements; // SVG wants them in ascending order
        }
        return elements;
    }

    void defineHatch(qel::Brush const& brush, int unitsPerPixel)
    {
        // Slanted lines also cut the corners of the next tiles.
        std::string const horizontal = "M0 4H8";
        std::string const vertical = "M4 0V8";
        std::string const falling = "M-1 -1L9 9M7 -1L9 1M-1 7L1 9";
        std::string const rising = "M-1 9L9 -1M-1 1L1 -1M7 9L9 7";
        std::string const lines[] = {horizontal, vertical, falling, rising, horizontal + vertical, falling + rising};
        define("pattern",
            text("patternUnits='userSpaceOnUse' viewBox='0 0 8 8'", attribute("width", 8 * unitsPerPixel),
                attribute("height", 8 * unitsPerPixel)),
            text("<path d='M0 0H8V8H0Z'", attribute("fill", nameOf(brush.backgroundColor())),
                attribute("fill-opacity", opacityOf(brush.backgroundAlpha().value())))
                + "/>"
                + text("<path", attribute("d", lines[(1u * brush.hatch() - 1) % 6]), attribute("stroke", nameOf(color)),
                    attribute("stroke-opacity", opacity))
                + "/>");
        opacity = 1;
    }

    // Not every viewer knows "rgba()".

    static std::string nameOf(unsigned int word) { return qel::RGBColor(word).toString().value(); }
    static double opacityOf(unsigned char transparency) { return 1 - transparency / 255.0; }
};
