/*
 * Paints a gradient as a series of shapes in one colour each. fillClippedRectangle() completes the
 * stops, turns the corners of the area, hands them to setBoundingPoly() and goes through the stops
 * in rising order. drawBands() splits each stretch between two stops into colours and has the
 * subclass's drawBand() paint one shape per colour. Circles and boxes shrink towards the centre
 * and cover the middle of those before them, so the order counts. The current band brush and the
 * brush it replaced stay in the object until restoreBrush().
 */
#include "rq_core/gdi/GenericGradientBrush.h"

#include "rq_core/gdi/LayerDC.h"
#include "rq_core/gdi/MappingMode.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/geometry/coordinates.h"
#include "rq_core/style/Brush.h"
#include "rq_core/style/color_words.h"
#include "rq_core/util/Geometry.h"
#include "rq_core/util/Math.h"
#include "rq_core/vector/VArc.h"

#include <cassert>
#include <cstdlib>

namespace qel {

namespace {

/// The position of the last stop.
constexpr int END = 1000;
/// More can't be told apart.
constexpr int MAX_BANDS = 256;

/// `percent` of the part of `length` that lies before `position`.
int shareOf(int length, int position, long long percent)
{
    // Multiplies as double, because three factors could overflow an int. A length of 200 at
    // position 500 with 50 per cent gives 200 * 500 * 50 / 100000 = 50.
    return truncateTo<int>(static_cast<double>(length) * position * static_cast<double>(percent) / (100 * END));
}

int channelDifference(GRADIENTSTOPtag const& from, GRADIENTSTOPtag const& to, int shift)
{
    // Both channels become signed first, so a falling channel gives a negative difference.
    return static_cast<int>(channelOf(to.color, shift)) - static_cast<int>(channelOf(from.color, shift));
}

/// In device pixels.
int deviceLength(int from, int to, int windowExtent, int viewportExtent)
{
    // An extent of 0 counts as 1, which keeps the division below defined.
    long long const unit = windowExtent == 0 ? 1 : std::abs(1LL * windowExtent);
    double const length = std::abs(static_cast<double>(to) - from) * std::abs(static_cast<double>(viewportExtent));
    // Half a unit is added to round: a length of 3 with extents 2 and 1 gives (3 + 1) / 2 = 2.
    return truncateTo<int>((length + static_cast<double>(unit / 2)) / static_cast<double>(unit));
}

/// Without a pen the device leaves out the last column and row. So the edges where that happens are moved one device pixel outwards, and at
/// least one unit.
void fillArea(HVDC__* dc, MappingMode const& mapping, GDIRECTtag area)
{
    // References into the copy of the area, so that moving x and y moves the edges themselves.
    int& x = mapping.isLeftwards() ? area.left : area.right;
    int& y = mapping.isUpwards() ? area.top : area.bottom;
    GDIPOINTtag next{x, y};
    mapping.LPtoDP(&next, 1);
    next = {moved(next.x, 1), moved(next.y, 1)};
    mapping.DPtoLP(&next, 1);
    // If one unit spans several pixels, the next pixel may convert back to the same coordinate.
    // The comparison moves the edge even then.
    x = mapping.isLeftwards() ? std::min(next.x, moved(x, -1)) : std::max(next.x, moved(x, 1));
    y = mapping.isUpwards() ? std::min(next.y, moved(y, -1)) : std::max(next.y, moved(y, 1));
    functionsOf(dc).GDIRectangle(dc, area.left, area.top, area.right, area.bottom);
}

/// Turns the corners, which run from the top left one clockwise: first into the smallest rectangle with this tilt around the area.
void turnCorners(GDIPOINTtag (&corners)[4], int angle)
{
    // The angle is in tenths of a degree and must not be negative, or the rotation below would
    // start before the array. Multiples of 900 skip the arithmetic and keep the corners exact.
    if (int const tilt = angle % 900) {
        float const radians = static_cast<float>(tilt) * Math::PI / 1800;
        float const sine = Math::sin(radians);
        float const along = sine * sine;
        float const across = sine * Math::cos(radians);
        auto const width = static_cast<float>(distance(corners[0].x, corners[2].x));
        auto const height = static_cast<float>(distance(corners[0].y, corners[2].y));
        auto const move = [](GDIPOINTtag& corner, float x, float y) {
            corner = {moved(corner.x, truncateTo<long long>(x)), moved(corner.y, truncateTo<long long>(y))};
        };
        // A square of 100 at an angle of 450 has about 50 for each product. Its top left corner
        // goes from (0, 0) to (50, -50) and its top right one from (100, 0) to (150, 50), which
        // makes a diamond around the square.
        move(corners[0], width * along, -width * across);
        move(corners[1], height * across, height * along);
        move(corners[2], -width * along, width * across);
        move(corners[3], -height * across, -height * along);
    }
    // Each quarter turn makes the next corner the first. At 900 the list starts at the top right,
    // so the axis from corner 0 to corner 1 runs downwards.
    std::rotate(corners, corners + angle / 900, corners + 4);
}

/// Gives the device context its own brush back at the end of the scope.
struct SavedBrush {
    GenericGradientBrush& brush;
    HVDC__* dc;

    ~SavedBrush() { brush.restoreBrush(dc); }
};

}

GenericGradientBrush::GenericGradientBrush(HVOUTPUT__* output, UQPolyFillModetag fillMode, bool alphaMode)
    : GenericBrush(output, fillMode, alphaMode)
{
}

GenericGradientBrush::GenericGradientBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode)
    : GenericBrush(output, brush.polyFillMode(), alphaMode)
{
    // Brushes give whole per cents, stops are thousandths: 25 becomes 250.
    for (unsigned int i = 0; i < brush.gradientStopCount(); ++i)
        addStop(truncateTo<int>(10LL * brush.gradientStopPercent(i)), brush.gradientStopColor(i));
}

GenericGradientBrush::~GenericGradientBrush()
{
    // A brush is left here only if no restoreBrush() followed the last selectSolidBrush().
    if (m_bandBrush && isFor(output()))
        functionsOf(output()).GDIDeleteObject(output(), m_bandBrush);
}

void GenericGradientBrush::addStop(int percent, unsigned int color)
{
    if (percent < 0 || percent > END)
        throw Exception(ERR_INVALID_ARGUMENT, "Gradient stop percent must be between 0 and 1000");
    // Searches from the back and passes only greater positions. With stops at 0, 500 and 1000 a
    // new one at 500 gets index 2, so two colours at one position change in the order they were
    // added.
    int place = m_stops.size();
    while (place > 0 && m_stops[place - 1]->percent > percent)
        --place;
    // The pointer owns the stop until the list has it, so a failing insertion doesn't leak.
    auto stop = std::make_unique<GRADIENTSTOPtag>(GRADIENTSTOPtag{color, percent});
    m_stops.insert(place, stop.get());
    stop.release();
}

bool GenericGradientBrush::selectSolidBrush(HVDC__* dc, unsigned int color)
{
    HVBRUSH__* const brush = functionsOf(output()).GDICreateSolidBrush(output(), color & 0xFFFFFF);
    if (!brush)
        return false;
    // The new brush is selected before the old one is deleted, because GDI doesn't delete a brush
    // that is still selected.
    void* const replaced = functionsOf(dc).GDISelectObject(dc, brush);
    if (m_bandBrush)
        functionsOf(output()).GDIDeleteObject(output(), m_bandBrush);
    m_bandBrush = brush;
    // Only the first call replaces the device context's own brush. Later calls replace a band
    // brush, which is deleted by now and must not be remembered.
    if (!m_savedBrush)
        m_savedBrush = replaced;
    return true;
}

void GenericGradientBrush::restoreBrush(HVDC__* dc)
{
    // The own brush goes back first, so that the band brush is no longer selected when it is
    // deleted. Both members become null, which makes a second call harmless.
    if (m_savedBrush)
        functionsOf(dc).GDISelectObject(dc, std::exchange(m_savedBrush, nullptr));
    if (m_bandBrush)
        functionsOf(output()).GDIDeleteObject(output(), std::exchange(m_bandBrush, nullptr));
}

bool GenericGradientBrush::useFlatFill(GdiLayer& layer, GDIRECTtag const& bounds, unsigned int* color)
{
    GDISIZEtag const window = layer.mappingMode().window().extents;
    GDISIZEtag const viewport = layer.mappingMode().viewport().extents;
    // One short side is enough: a shape 1 pixel wide and 500 high is filled flat.
    if (deviceLength(bounds.left, bounds.right, window.width, viewport.width) > 1
        && deviceLength(bounds.top, bounds.bottom, window.height, viewport.height) > 1)
        return false;
    // Stops in between don't count. Channels of 0 and 255 give 127.
    unsigned int const first = m_stops.get(0)->color;
    unsigned int const last = m_stops.last()->color;
    *color = makeColor([&](int shift) { return (channelOf(first, shift) + channelOf(last, shift)) / 2; });
    return true;
}

void GenericGradientBrush::fillClippedRectangle(GdiLayer& layer, int left, int top, int right, int bottom)
{
    LayerDC const dc(layer);
    if (m_stops.size() < 2)
        throw Exception(ERR_INVALID_ARGUMENT, "GenericGradientBrush: Must have at least 2 stops");
    // Stops at 200 and 800 get partners of the same colours at 0 and 1000, so the ends are flat.
    // averageColor() and the first and last bands rely on stops at both ends.
    if (m_stops.get(0)->percent > 0)
        addStop(0, m_stops.get(0)->color);
    if (m_stops.last()->percent < END)
        addStop(END, m_stops.last()->color);

    // Declared after the device context, so it is destroyed first and the brush goes back before
    // the layer releases the context, also on the early return below.
    SavedBrush const saved{*this, dc};
    int const length = gradientLength(layer, dc, left, top, right, bottom);
    bool const isOneColor
        = std::all_of(m_stops.begin(), m_stops.end(), [&](auto const* stop) { return stop->color == m_stops.get(0)->color; });
    // One fill is enough when there is nothing to tell apart.
    if (isOneColor || length <= 1) {
        if (selectSolidBrush(dc, averageColor()))
            fillArea(dc, layer.mappingMode(), {left, top, right, bottom});
        return;
    }
    GDIPOINTtag corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    turnCorners(corners, Math::normalizeAngle(rotationAngle(), 0));
    // Gradients look the same whichever way the axes run.
    for (GDIPOINTtag& corner : corners) {
        // Mirrors the corner between the two edges: with edges at 20 and 100 a corner at 20 goes
        // to 100. This comes after the turning, which assumes that x grows to the right and y
        // downwards.
        if (layer.mappingMode().isLeftwards())
            corner.x = moved(left, 1LL * right - corner.x);
        if (layer.mappingMode().isUpwards())
            corner.y = moved(top, 1LL * bottom - corner.y);
    }
    // Has to come before the first band, since drawBand() works from what this stores.
    setBoundingPoly(corners);
    for (int i = 1; i < m_stops.size(); ++i)
        drawBands(layer, dc, *m_stops[i - 1], *m_stops[i], std::min(length, MAX_BANDS));
}

/// As many bands as can be told apart between two stops.
void GenericGradientBrush::drawBands(GdiLayer& layer, HVDC__* dc, GRADIENTSTOPtag const& from, GRADIENTSTOPtag const& to, int length)
{
    // The channel that changes most decides how many different colours there are.
    int steps = 0;
    for (int shift : {0, 8, 16})
        steps = std::max(steps, std::abs(channelDifference(from, to, shift)));
    int const extent = to.percent - from.percent;
    // At least two bands, so that both stop colours appear and the division by count - 1 is
    // defined. With 200 steps, a length of 100 and an extent of 500 there are 100 * 500 / 1000 =
    // 50 bands.
    int const count = std::max(2, std::min(steps, length * extent / END));
    int start = from.percent;
    for (int i = 0; i < count; ++i) {
        // Reckoned from the stop and not from the band before, so rounding doesn't add up and the
        // last band ends exactly at the next stop. An extent of 500 in three bands ends at 166,
        // 333 and 500.
        int const end = from.percent + (i + 1) * extent / count;
        unsigned int const color = makeColor([&](int shift) {
            // The first band has the colour of `from` and the last that of `to`: a channel going
            // from 0 to 90 in four bands takes 0, 30, 60 and 90.
            return static_cast<int>(channelOf(from.color, shift)) + i * channelDifference(from, to, shift) / (count - 1);
        });
        if (selectSolidBrush(dc, color))
            drawBand(layer, dc, start, end);
        start = end;
    }
}

/// Each stretch between two stops counts by its length.
unsigned int GenericGradientBrush::averageColor() const
{
    // The stretches must add up to END, by which the sum is divided. A channel of 0 at 0, 200 at
    // 500 and 200 at 1000 gives (50000 + 100000) / 1000 = 150.
    assert(m_stops.get(0)->percent == 0 && m_stops.last()->percent == END);
    return makeColor([&](int shift) {
        unsigned int sum = 0;
        for (int i = 1; i < m_stops.size(); ++i) {
            GRADIENTSTOPtag const& from = *m_stops[i - 1];
            GRADIENTSTOPtag const& to = *m_stops[i];
            sum += (channelOf(from.color, shift) + channelOf(to.color, shift)) * static_cast<unsigned int>(to.percent - from.percent) / 2;
        }
        return sum / END;
    });
}

// The angle loses its full turns and becomes tenths of a degree: 450 degrees give 900.
GenericLinearGradientBrush::GenericLinearGradientBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode)
    : GenericGradientBrush(output, brush, alphaMode)
    , m_focus(static_cast<int>(brush.gradient().focusOrCenterX))
    , m_angle(static_cast<int>(brush.gradient().angle) % 360 * 10)
{
}

GenericLinearGradientBrush::GenericLinearGradientBrush(
    HVOUTPUT__* output, unsigned int firstColor, unsigned int lastColor, int focus, int angle, UQPolyFillModetag fillMode, bool alphaMode)
    : GenericGradientBrush(output, fillMode, alphaMode)
    , m_focus(focus)
    , m_angle(angle)
{
    addStop(0, firstColor);
    addStop(END, lastColor);
}

int GenericLinearGradientBrush::gradientLength(GdiLayer&, HVDC__*, int left, int top, int right, int bottom)
{
    // The longer side in logical units. It only limits the number of bands and doesn't depend on
    // the angle.
    return std::max(distance(left, right), distance(top, bottom));
}

void GenericLinearGradientBrush::setBoundingPoly(GDIPOINTtag const* corners)
{
    // Adds one unit away from zero: 99 becomes 100 and -99 becomes -100. A 0 stays 0, which the
    // test for a tilt below needs.
    auto const lengthen = [](long long offset) { return truncateTo<int>(offset + (offset > 0) - (offset < 0)); };
    m_axisX = lengthen(1LL * corners[1].x - corners[0].x);
    m_axisY = lengthen(1LL * corners[1].y - corners[0].y);
    std::copy_n(corners, 4, m_corners);
    m_isTilted = m_axisX != 0 && m_axisY != 0;
    if (!m_isTilted)
        return;
    // The corners of a tilted area are rounded, so the bands are longer on both sides.
    long long const sideX = 1LL * corners[3].x - corners[0].x;
    long long const sideY = 1LL * corners[3].y - corners[0].y;
    // Corners 0 and 1 move back by half a side and corners 2 and 3 forward by as much, which
    // doubles the length of the bands. The axis keeps its length.
    for (int i = 0; i < 4; ++i) {
        int const sign = i < 2 ? -1 : 1;
        m_corners[i] = {moved(corners[i].x, sign * sideX / 2), moved(corners[i].y, sign * sideY / 2)};
    }
}

GDIPOINTtag GenericLinearGradientBrush::alongAxis(GDIPOINTtag const& corner, long long share, int position) const
{
    auto const offset = [&](int axis) {
        // An axis of 200 with a share of 50 at position 500 gives 50 units. Negative positions run
        // back from the corner.
        return truncateTo<long long>(static_cast<float>(1LL * axis * position) * static_cast<float>(share) / (100 * END));
    };
    return {moved(corner.x, offset(m_axisX)), moved(corner.y, offset(m_axisY))};
}

/// Devices may smooth tilted edges, and where two bands only touch, the ground shines through. So each band goes on below the next one for
/// two pixels. `share` is the length of the gradient's side, in per cent of the axis.
int GenericLinearGradientBrush::endBelowNext(int end, long long share, MappingMode const& mapping) const
{
    // Level and upright bands share an exact edge and need no overlap.
    if (!m_isTilted)
        return end;
    GDIPOINTtag axis[] = {m_corners[0], m_corners[1]};
    mapping.LPtoDP(axis, 2);
    long long const pixels = std::max(Geometry::distanceBetweenPoints(axis[0], axis[1]), 1);
    // The share must not be 0, which drawBand() checks. For an end of 300, a share of 100 and 500
    // pixels, two pixels are 4 thousandths, so the result is 305.
    long long const below = end + 2 * 100 * END / (share * pixels) + 1;
    // With two sides the overlap stops at the focus, or it would run into the other side. With one
    // side the last band goes on to twice the length, to cover the rounded edge.
    return truncateTo<int>(hasTwoSides() ? std::min<long long>(below, END) : end == END ? 2 * END : below);
}

void GenericLinearGradientBrush::drawBand(GdiLayer& layer, HVDC__* dc, int start, int end)
{
    struct Line {
        GDIPOINTtag from;
        GDIPOINTtag to;
    };
    // Corners 0 and 3 lie on one edge of the area and 1 and 2 on the other, so each line runs
    // across the axis.
    auto const lineAt = [&](int corner, long long share, int position) {
        return Line{alongAxis(m_corners[corner], share, position), alongAxis(m_corners[3 - corner], share, position)};
    };
    auto const fill = [&](Line const& first, Line const& last) {
        // The points go round the band, or the polygon would cross itself.
        GDIPOINTtag const band[] = {first.from, last.from, last.to, first.to};
        functionsOf(dc).GDIPolygon(dc, band, 4);
    };
    // The first and the last band reach further out for the same reason as in setBoundingPoly().
    if (m_isTilted && start == 0)
        start = -END;

    // The focus divides the axis into two sides. Positions count from the outer edge of each.
    long long const share = m_focus;
    // With a focus of 25 and an axis of 400 the sides are 100 and 300 long. Position 500 is 50
    // units from the one edge and 150 from the other.
    long long const otherShare = 100 - share;
    Line const begin = lineAt(0, share, start);
    Line const otherBegin = lineAt(1, otherShare, -start);
    // The last bands of both sides are one polygon across the focus, so no seam shows there.
    if (hasTwoSides() && end == END) {
        fill(begin, otherBegin);
        return;
    }
    // A side without length is left out; endBelowNext() would divide by 0.
    if (share != 0)
        fill(begin, lineAt(0, share, endBelowNext(end, share, layer.mappingMode())));
    if (otherShare != 0)
        fill(lineAt(1, otherShare, -endBelowNext(end, otherShare, layer.mappingMode())), otherBegin);
}

GenericCenteredGradientBrush::GenericCenteredGradientBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode)
    : GenericGradientBrush(output, brush, alphaMode)
    , m_centerX(static_cast<int>(brush.gradient().focusOrCenterX))
    , m_centerY(static_cast<int>(brush.gradient().centerY))
{
}

GenericCenteredGradientBrush::GenericCenteredGradientBrush(HVOUTPUT__* output, unsigned int firstColor, unsigned int lastColor, int centerX,
    int centerY, UQPolyFillModetag fillMode, bool alphaMode)
    : GenericGradientBrush(output, fillMode, alphaMode)
    , m_centerX(centerX)
    , m_centerY(centerY)
{
    addStop(0, firstColor);
    addStop(END, lastColor);
}

int GenericCenteredGradientBrush::gradientLength(GdiLayer&, HVDC__* dc, int left, int top, int right, int bottom)
{
    // Converts the size as two points, so that the origins cancel out.
    GDIPOINTtag points[] = {{distance(left, right), distance(top, bottom)}, {0, 0}};
    functionsOf(dc).GDILPtoDP(dc, points, 2);
    // Halved because the bands close in from both sides: 300 by 200 pixels give 150.
    return std::max(distance(points[0].x, points[1].x), distance(points[0].y, points[1].y)) / 2;
}

void GenericCenteredGradientBrush::setBoundingPoly(GDIPOINTtag const* corners)
{
    // The angle is always 0 here, so corners 0 and 1 are the ends of a horizontal edge and 1 and 2
    // those of a vertical one.
    m_width = moved(distance(corners[0].x, corners[1].x), 1);
    m_height = moved(distance(corners[1].y, corners[2].y), 1);
}

void GenericRadialGradientBrush::setBoundingPoly(GDIPOINTtag const* corners)
{
    GenericCenteredGradientBrush::setBoundingPoly(corners);
    // On mirrored axes the first corner has the greater coordinate, and the centre is counted
    // downwards from it. From 100 to 0 with a centre of 25 it lies at 75.
    long long const toRight = corners[0].x > corners[2].x ? -1 : 1;
    long long const down = corners[0].y > corners[2].y ? -1 : 1;
    m_center
        = {moved(corners[0].x, toRight * shareOf(m_width, END, m_centerX)), moved(corners[0].y, down * shareOf(m_height, END, m_centerY))};
    m_area = ordered({corners[0].x, corners[0].y, corners[2].x, corners[2].y});
}

void GenericRadialGradientBrush::drawBand(GdiLayer& layer, HVDC__* dc, int start, int)
{
    // The first circle reaches the farthest corner, but the device may leave out the pixel there.
    if (start == 0)
        fillArea(dc, layer.mappingMode(), m_area);
    // The distance to the farther edge, shrinking as `start` grows. A width of 400 with a centre
    // of 25 gives 300 and a height of 800 with a centre of 50 gives 400, so the first radius is
    // 500 + 1 and the one at position 500 is 250 + 1.
    double const x = shareOf(m_width, END - start, std::max(1LL * m_centerX, 100LL - m_centerX));
    double const y = shareOf(m_height, END - start, std::max(1LL * m_centerY, 100LL - m_centerY));
    int const radius = moved(truncateTo<int>(Math::sqrt(static_cast<float>(x * x + y * y))), 1);
    GDIRECTtag const circle = VArc::rectAround(m_center, radius, radius);
    functionsOf(dc).GDIEllipse(dc, circle.left, circle.top, circle.right, circle.bottom);
}

void GenericBoxRadialGradientBrush::setBoundingPoly(GDIPOINTtag const* corners)
{
    GenericCenteredGradientBrush::setBoundingPoly(corners);
    m_area = ordered({corners[0].x, corners[0].y, corners[2].x, corners[2].y});
}

void GenericBoxRadialGradientBrush::drawBand(GdiLayer& layer, HVDC__* dc, int start, int)
{
    // The area is ordered by logical coordinates, so on a mirrored axis its left edge is the right
    // one on the surface and the shares change places.
    long long const fromLeft = layer.mappingMode().isLeftwards() ? 100LL - m_centerX : m_centerX;
    long long const fromTop = layer.mappingMode().isUpwards() ? 100LL - m_centerY : m_centerY;
    // Each edge moves in by its own share, so that all meet at the centre at END. With a width of
    // 200, a centre of 25 and a start of 500 the left edge moves by 25 and the right one by 75.
    fillArea(dc, layer.mappingMode(),
        {
            moved(m_area.left, shareOf(m_width, start, fromLeft)),
            moved(m_area.top, shareOf(m_height, start, fromTop)),
            moved(m_area.right, -1LL * shareOf(m_width, start, 100 - fromLeft)),
            moved(m_area.bottom, -1LL * shareOf(m_height, start, 100 - fromTop)),
        });
}

}
