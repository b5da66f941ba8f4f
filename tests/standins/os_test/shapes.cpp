/*
 * Turns the shape calls of a device context into painted pixels. Most calls convert logical points
 * or a rectangle into device pixels, collect them in Outlines, and hand these to draw() for the
 * pen alone or to fillAndDraw() for brush and pen. Box gives the rectangular shapes their common
 * limits, and arcOf() serves the three calls with radial points. The current position in the
 * context's state links GDIMoveToEx() and GDILineTo(). Callers reach the operations through the
 * table that addShapeOperations() fills.
 */
#include "Calls.h"

#include <numbers>

namespace device {

namespace {

Point toPoint(GDIPOINTtag const& point)
{
    return {static_cast<double>(point.x), static_cast<double>(point.y)};
}

// Paints the lines with the pen's colour and the context's draw mode. A pen of style
// UQPENSTYLE_NONE paints nothing.
void draw(Context& context, std::vector<Outline> const& outlines)
{
    Pen const& pen = *context.state.pen;
    if (pen.nib.style == UQPENSTYLE_NONE)
        return;
    // A copy, because the pen's width is logical and must stay so in the state. The larger of the
    // two pixel sizes counts, and at least 1: {4, 6} gives 6, and {0, 0} still gives a line of one
    // pixel.
    Nib nib = pen.nib;
    GDISIZEtag const size = context.sizeInPixels({nib.width, nib.width});
    nib.width = std::max({size.width, size.height, 1});
    context.paint(along(outlines, nib), context.state.drawMode, [&](int, int) { return pen.color; });
}

// The inside comes first, so that the pen's line lies over the edge of the fill.
void fillAndDraw(Context& context, std::vector<Outline> const& outlines)
{
    context.fill(inside(outlines, context.state.fillMode));
    draw(context, outlines);
}

Outline outlineOf(Context const& context, GDIPOINTtag const* points, unsigned int count, bool isClosed)
{
    Outline outline{{}, isClosed};
    for (unsigned int i = 0; i < count; ++i)
        outline.points.push_back(toPoint(context.toPixel(points[i])));
    return outline;
}

Ellipse ellipseIn(double left, double top, double right, double bottom)
{
    return {{(left + right) / 2, (top + bottom) / 2}, (right - left) / 2, (bottom - top) / 2};
}

/// What a shape keeps to: without the right and bottom edge of its rectangle. Its outline ends on the last pixels, its inside before them.
struct Box {
    Box(Context const& context, int logicalLeft, int logicalTop, int logicalRight, int logicalBottom)
        : edges(context.toPixels({logicalLeft, logicalTop, logicalRight, logicalBottom}))
    {
    }

    // Looks at the edges, not at the reduced sides: edges 5 and 6 make left and right both 5,
    // which is still a shape one pixel wide.
    bool isEmpty() const { return edges.left == edges.right || edges.top == edges.bottom; }
    Ellipse ellipse() const { return ellipseIn(left, top, right, bottom); }

    // Must stay declared before the four sides: members are initialised in this order, and the
    // sides are computed from it.
    GDIRECTtag const edges;
    double const left = edges.left;
    double const top = edges.top;
    double const right = edges.right - 1;
    double const bottom = edges.bottom - 1;
};

/// Whether just one axis runs against that of the device.
bool isMirrored(qel::MappingMode const& mapping)
{
    // An axis runs backwards when just one of its two extents is negative. If both axes do, the
    // picture is turned by half a circle and keeps its sense of rotation, so the result is false.
    GDISIZEtag const& window = mapping.window().extents;
    GDISIZEtag const& viewport = mapping.viewport().extents;
    return ((window.width < 0) != (viewport.width < 0)) != ((window.height < 0) != (viewport.height < 0));
}

/// From one radial point to the other against the clock, as it looks with the logical y axis downwards. Equal points give the whole
/// ellipse.
Points arcOf(Context const& context, Box const& box, GDIPOINTtag from, GDIPOINTtag to)
{
    // A mirrored mapping reverses the sense of rotation on the device; swapping the ends makes up
    // for it.
    if (isMirrored(context.state.mapping))
        std::swap(from, to);
    // The angles are measured in the full rectangle, while the points below lie on the smaller
    // ellipse of the box.
    Ellipse const whole = ellipseIn(box.edges.left, box.edges.top, box.edges.right, box.edges.bottom);
    double const start = whole.angleTowards(toPoint(context.toPixel(from)));
    double end = whole.angleTowards(toPoint(context.toPixel(to)));
    // Angles grow clockwise on the device, so an arc against the clock needs an end below its
    // start. Start 0 and end pi/2 become 0 and -3pi/2, three quarters of the ellipse; equal angles
    // become a full turn.
    if (end >= start)
        end -= 2 * std::numbers::pi;
    Points points;
    box.ellipse().addArc(points, start, end);
    return points;
}

void GDIMoveToEx(Context& context, int x, int y, GDIPOINTtag* previous)
{
    // The old position must be handed out before it is overwritten. A caller who does not want it
    // passes null.
    if (previous)
        *previous = context.state.position;
    context.state.position = {x, y};
}

void GDILineTo(Context& context, int x, int y)
{
    GDIPOINTtag const points[] = {context.state.position, {x, y}};
    draw(context, {outlineOf(context, points, 2, false)});
    // The position moves on even if the pen paints nothing. It stays in logical units and is
    // converted only for drawing.
    context.state.position = {x, y};
}

void GDIPolyline(Context& context, GDIPOINTtag const* points, unsigned int count)
{
    draw(context, {outlineOf(context, points, count, false)});
}

void GDIPolygon(Context& context, GDIPOINTtag const* points, unsigned int count)
{
    fillAndDraw(context, {outlineOf(context, points, count, true)});
}

void GDIPolyPolygon(Context& context, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons)
{
    std::vector<Outline> outlines;
    // The step moves `points` past the polygon just read and then counts up: with counts {3, 4}
    // the second polygon starts at the fourth point.
    for (unsigned int i = 0; i < polygons; points += counts[i++])
        outlines.push_back(outlineOf(context, points, counts[i], true));
    // All polygons are filled in one call, so the fill mode decides about the places where they
    // overlap. Filled one by one, they could leave no holes.
    fillAndDraw(context, outlines);
}

void GDIRectangle(Context& context, int left, int top, int right, int bottom)
{
    Box const box(context, left, top, right, bottom);
    if (!box.isEmpty())
        fillAndDraw(context, {{{{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}}});
}

void GDIRoundRect(Context& context, int left, int top, int right, int bottom, int cornerWidth, int cornerHeight)
{
    constexpr double QUARTER = std::numbers::pi / 2;
    Box const box(context, left, top, right, bottom);
    if (box.isEmpty())
        return;
    GDISIZEtag const corner = context.sizeInPixels({cornerWidth, cornerHeight});
    // The corner sizes are whole diameters, hence the halves. The limit keeps opposite corners
    // from crossing: a corner 100 wide in a box with radius 30 gets 30, not 50.
    double const radiusX = std::min(corner.width / 2.0, box.ellipse().radiusX);
    double const radiusY = std::min(corner.height / 2.0, box.ellipse().radiusY);
    Outline outline{{}, true, true};
    // The corners follow each other clockwise from the bottom right, each starting at the angle
    // where the last one ended. In another order the straight sides between them would cross.
    Ellipse{{box.right - radiusX, box.bottom - radiusY}, radiusX, radiusY}.addArc(outline.points, 0, QUARTER);
    Ellipse{{box.left + radiusX, box.bottom - radiusY}, radiusX, radiusY}.addArc(outline.points, QUARTER, 2 * QUARTER);
    Ellipse{{box.left + radiusX, box.top + radiusY}, radiusX, radiusY}.addArc(outline.points, 2 * QUARTER, 3 * QUARTER);
    Ellipse{{box.right - radiusX, box.top + radiusY}, radiusX, radiusY}.addArc(outline.points, 3 * QUARTER, 4 * QUARTER);
    fillAndDraw(context, {outline});
}

void GDIEllipse(Context& context, int left, int top, int right, int bottom)
{
    Box const box(context, left, top, right, bottom);
    if (box.isEmpty())
        return;
    Outline outline{{}, true, true};
    box.ellipse().addArc(outline.points, 0, 2 * std::numbers::pi);
    fillAndDraw(context, {outline});
}

void GDIArc(Context& context, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2)
{
    Box const box(context, left, top, right, bottom);
    if (!box.isEmpty())
        draw(context, {{arcOf(context, box, {x1, y1}, {x2, y2}), false, true}});
}

void GDIChord(Context& context, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2)
{
    Box const box(context, left, top, right, bottom);
    if (!box.isEmpty())
        fillAndDraw(context, {{arcOf(context, box, {x1, y1}, {x2, y2}), true, true}});
}

void GDIPie(Context& context, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2)
{
    Box const box(context, left, top, right, bottom);
    if (box.isEmpty())
        return;
    Points points = arcOf(context, box, {x1, y1}, {x2, y2});
    // The centre makes the slice. With equal radial points arcOf() gives the whole ellipse, and a
    // centre would add a line into it. Pixels are compared, since the angles are taken from them
    // too.
    if (context.toPixel({x1, y1}) != context.toPixel({x2, y2}))
        points.push_back(box.ellipse().center);
    fillAndDraw(context, {{points, true, true}});
}

void GDIInvertRect(Context& context, GDIRECTtag const* rectangle)
{
    // Inverts whatever draw mode the context has. The rectangle must not be null.
    context.paint(Region(context.toPixels(*rectangle)), UQVECTORDRAWMODE_INVERT, [](int, int) { return 0u; });
}

void GDISetPixel(Context& context, int x, int y, unsigned int color)
{
    GDIPOINTtag const pixel = context.toPixel({x, y});
    // Right and bottom are exclusive: pixel (5, 7) is the region {5, 7, 6, 8}.
    context.paint(Region({pixel.x, pixel.y, pixel.x + 1, pixel.y + 1}), UQVECTORDRAWMODE_COPY, [=](int, int) { return color; });
}

/// Fills with the brush up to the pixels that have the colour.
void GDIFloodFill(Context& context, int x, int y, unsigned int color)
{
    Bitmap& bitmap = *context.state.bitmap;
    // One flag for each pixel of the bitmap. The bitmap does not change during the search, so
    // these flags are what ends it.
    std::vector<bool> isReached(static_cast<std::size_t>(bitmap.width) * static_cast<std::size_t>(bitmap.height));
    Crossings pixels;
    std::vector<GDIPOINTtag> next{context.toPixel({x, y})};
    while (!next.empty()) {
        auto const [column, row] = next.back();
        next.pop_back();
        // The limits must be checked before the colour is read and the place computed. A start
        // outside the bitmap or on the border colour leaves nothing to fill.
        if (column < 0 || row < 0 || column >= bitmap.width || row >= bitmap.height || bitmap.color(column, row) == color)
            continue;
        auto const place = static_cast<std::size_t>(row) * static_cast<std::size_t>(bitmap.width) + static_cast<std::size_t>(column);
        if (isReached[place])
            continue;
        // Marked when taken from the stack, not when put there, so a pixel can wait there several
        // times but is added once.
        isReached[place] = true;
        pixels.addRun({row, column, column + 1});
        next.insert(next.end(), {{column - 1, row}, {column + 1, row}, {column, row - 1}, {column, row + 1}});
    }
    // Painting waits until the search is over, as new colours could mislead it. The context's own
    // fill mode plays no part here.
    context.fill(std::move(pixels).filled(GDIPOLYFILLMODE_WINDING));
}

}

void addShapeOperations(DCVtable& table)
{
    ENTRY(table, GDIMoveToEx);
    ENTRY(table, GDILineTo);
    ENTRY(table, GDIPolyline);
    ENTRY(table, GDIPolygon);
    ENTRY(table, GDIPolyPolygon);
    ENTRY(table, GDIRectangle);
    ENTRY(table, GDIRoundRect);
    ENTRY(table, GDIEllipse);
    ENTRY(table, GDIArc);
    ENTRY(table, GDIChord);
    ENTRY(table, GDIPie);
    ENTRY(table, GDIInvertRect);
    ENTRY(table, GDISetPixel);
    ENTRY(table, GDIFloodFill);
}

}
