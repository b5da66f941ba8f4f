#pragma once

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/style/Pen.h"
#include "rq_core/util/Geometry.h"
#include "rq_core/util/Math.h"
#include "rq_core/vector/VArc.h"
#include "svg/SvgPaint.h"
#include "svg/WrittenCSS.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

/// A picture in SVG, and a list of the calls that drew it. SvgVect and SvgSimpleVect draw on it.
class SvgPage : protected SvgMarkup {
public:
    /// One entry for each call: "line 0 0 10 10, pen #000 1" or "polygon 0 0 10 0 10 10, brush #F00". Tests compare them.
    std::vector<std::string> calls;

    /// How many units of the drawing are a pixel. Corners fall on whole units, so with 10 of them the edges of round solids don't wobble.
    /// Only the widths of lines stay in pixels; texts need fonts of ten times their size. Set it before you draw.
    int unitsPerPixel = 1;

    /// The picture as an SVG document, which can also stand within an HTML page. Its width and height count units.
    std::string svg(int width, int height) const
    {
        return text("<svg xmlns='http://www.w3.org/2000/svg' fill='none'", attribute("width", 1.0 * width / unitsPerPixel),
                   attribute("height", 1.0 * height / unitsPerPixel), attribute("viewBox", text(0, 0, width, height)))
            + ">\n" + m_elements + "</svg>\n";
    }
    /// Writes it to a file. `rsvg-convert -b white -o page.png page.svg` makes a PNG of that.
    void save(std::string const& path, int width, int height) const
    {
        qel::String const picture(svg(width, height).c_str());
        qel::FileOutputStream file(path.c_str());
        file.write(picture.bytes(), picture.length());
        file.close();
    }
    /// Adds an element of SVG to the picture. `calls` doesn't list it.
    void draw(std::string const& element) { m_elements += element + "\n"; }
    /// The declarations that fill such an element, for its attribute "style". A gradient runs through `bounds`.
    std::string fillOf(qel::Brush const& brush, GDIRECTtag const& bounds)
    {
        SvgPaint const paint(brush, bounds, unitsPerPixel);
        m_elements += paint.definition;
        std::string const rule = brush.polyFillMode() == UQPOLYFILLMODE_EVEN_ODD ? "fill-rule:evenodd;" : "";
        return "fill:" + paint.value + ";" + rule + opacityOf("fill", paint);
    }

protected:
    using Pen = qel::Pen;
    using Brush = qel::Brush;
    using Transforms = qel::TransformStack;

    /// The data of an SVG path, and the box around it.
    struct Outline {
        std::string path;
        GDIRECTtag bounds;
    };

    void add(std::string call, Outline const& outline, Pen const* pen, Brush const* brush, Transforms const* transforms)
    {
        if (transforms && transforms->isIdentity())
            transforms = nullptr;
        std::string const matrix = transforms ? matrixOf(*transforms) : "";
        if (transforms && matrix.empty())
            return;
        std::string element = "<path " + attribute("d", outline.path);
        std::string style;
        if (pen) {
            bool const isDrawn = pen->style() != UQPENSTYLE_NONE;
            call += isDrawn ? text(", pen", nameOf(pen->brush()), pen->width()) : ", pen none";
            if (isDrawn && pen->style() != UQPENSTYLE_SOLID)
                call += text(" style", pen->style());
            style += strokeOf(*pen, outline.bounds);
        }
        if (brush) {
            call += text(", brush", nameOf(*brush));
            style += fillOf(*brush, outline.bounds);
        }
        if (!style.empty())
            element += " " + attribute("style", style);
        if (transforms) {
            call += text(", through", transforms->toString().value());
            element += " " + attribute("transform", matrix);
        }
        calls.push_back(std::move(call));
        m_elements += element + "/>\n";
    }

    void addLine(int x1, int y1, int x2, int y2, Pen const* pen, Transforms const* transforms = nullptr)
    {
        add(text("line", x1, y1, x2, y2), {text("M", x1, y1, "L", x2, y2), {x1, y1, x2, y2}}, pen, nullptr, transforms);
    }
    void addRect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush, Transforms const* transforms = nullptr)
    {
        add(text("rect", left, top, right, bottom), rectangle(left, top, right, bottom), pen, brush, transforms);
    }
    void addEllipse(int x, int y, int radiusX, int radiusY, Pen const* pen, Brush const* brush, Transforms const* transforms = nullptr)
    {
        qel::VArc const whole(GDIPOINTtag{x, y}, 0.0f, qel::Math::TWO_PI, radiusX, radiusY, 0.0f);
        add(text("ellipse", x, y, radiusX, radiusY), {arcPath(whole) + " Z", whole.rect()}, pen, brush, transforms);
    }
    /// `end` is added to the path, to close it.
    void addArc(char const* name, qel::VArc const& arc, std::string const& end, Pen const* pen, Brush const* brush,
        Transforms const* transforms = nullptr)
    {
        if (!arc.isStraight() && !std::isfinite(arc.startAngle() + arc.sweep() + arc.rotation()))
            return;
        std::string const path = arcPath(arc);
        GDIRECTtag const bounds = arc.isStraight() ? GDIRECTtag{} : arc.rect();
        add(text(name, path), {path + end, bounds}, pen, brush, transforms);
    }
    /// `command` tells how SVG goes from point to point: "L " for lines, "C " or "Q " for curves. `end` closes the path.
    void addPoints(char const* name, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, char const* command,
        char const* end, Pen const* pen, Brush const* brush, Transforms const* transforms = nullptr)
    {
        std::string call = name;
        std::string path;
        GDIPOINTtag const* const first = points;
        for (unsigned int i = 0; i < polygons; ++i) {
            call += i == 0 ? "" : " |";
            for (unsigned int j = 0; j < counts[i]; ++j, ++points) {
                call += text("", points->x, points->y);
                path += j == 0 ? "M " : j == 1 ? command : "";
                path += text(points->x, points->y) + " ";
            }
            path += counts[i] == 0 ? "" : end;
        }
        auto const count = static_cast<unsigned int>(points - first);
        add(std::move(call), {path, qel::Geometry::boundsOf(first, count)}, pen, brush, transforms);
    }
    void append(SvgPage const& other)
    {
        calls.insert(calls.end(), other.calls.begin(), other.calls.end());
        m_elements += other.m_elements;
    }
    static Outline rectangle(int left, int top, int right, int bottom)
    {
        return {text("M", left, top, "H", right, "V", bottom, "H", left, "Z"), {left, top, right, bottom}};
    }

private:
    /// A colour, "none", or what else the brush says of itself. The copy is for threads that draw with the same brush.
    static std::string nameOf(Brush const& brush) { return brush.style() == UQBRUSHSTYLE_NONE ? "none" : Brush(brush).toString().value(); }
    std::string strokeOf(Pen const& pen, GDIRECTtag const& bounds)
    {
        SvgPaint const paint(pen.brush(), bounds, unitsPerPixel);
        if (pen.style() == UQPENSTYLE_NONE || paint.value == "none")
            return "";
        m_elements += paint.definition;
        Pen line = pen;
        line.setWidth(std::max(pen.width(), 1) * unitsPerPixel);
        line.setBrush(paint.color); // for viewers that draw lines only in plain colours
        std::string const reference = paint.definition.empty() ? "" : "stroke:" + paint.value + ";";
        return writtenCSS(UQCSSPROPERTY_STROKE, line) + reference + opacityOf("stroke", paint);
    }
    static std::string opacityOf(std::string const& property, SvgPaint const& paint)
    {
        return paint.opacity == 1 ? "" : property + "-opacity:" + text(paint.opacity) + ";";
    }
    /// Empty when the matrix isn't finite.
    static std::string matrixOf(Transforms const& transforms)
    {
        QELDPOINTtag points[] = {{0, 0}, {1, 0}, {0, 1}};
        transforms.transformPoints(points, points, 3);
        auto const& [origin, x, y] = points;
        if (!std::isfinite(origin.x + origin.y + x.x + x.y + y.x + y.y))
            return "";
        return "matrix(" + text(x.x - origin.x, x.y - origin.y, y.x - origin.x, y.y - origin.y, origin.x, origin.y) + ")";
    }
    /// In two halves, since SVG draws nothing from a point to itself.
    static std::string arcPath(qel::VArc const& arc)
    {
        if (arc.isStraight())
            return text("M", arc.startPoint().x, arc.startPoint().y, "L", arc.endPoint().x, arc.endPoint().y);
        auto const xRadius = static_cast<float>(arc.xRadius());
        auto const yRadius = static_cast<float>(arc.yRadius());
        double const rotation = arc.rotation();
        auto const pointAt = [&](float angle) {
            double const t = qel::Geometry::ellipseAngle(xRadius, yRadius, angle - arc.rotation());
            double const x = xRadius * std::cos(t);
            double const y = yRadius * std::sin(t);
            return text(arc.centre().x + x * std::cos(rotation) - y * std::sin(rotation),
                arc.centre().y + x * std::sin(rotation) + y * std::cos(rotation));
        };
        float const sweep = std::clamp(arc.sweep(), -qel::Math::TWO_PI, qel::Math::TWO_PI);
        std::string const half = text("A", xRadius, yRadius, rotation * 180 / qel::Math::PI, 0, sweep > 0);
        return text("M", pointAt(arc.startAngle()), half, pointAt(arc.startAngle() + sweep / 2), half, pointAt(arc.startAngle() + sweep));
    }

    std::string m_elements;
};
