/*
 * Turns outlines into sets of pixels: the area inside them, or the trace a pen leaves along them.
 * Shapes are first gathered as crossings in one Crossings object, which is filled to a Region only
 * at the end, so that overlapping parts of a pen's trace count once. A nib of up to one pixel sets
 * single pixels, while a wider one adds polygons through Band. For dashed pens walk supplies
 * places and the way to each, and Dashes tells from that way whether to draw.
 */
#include "Outline.h"

#include <cmath>
#include <numbers>
#include <optional>
#include <span>
#include <utility>

namespace device {

namespace {

/// A corner that reaches further than this many half widths is cut off.
constexpr double LONGEST_MITER = 5;

Point operator+(Point const& a, Point const& b)
{
    return {a.x + b.x, a.y + b.y};
}
Point operator-(Point const& a, Point const& b)
{
    return {a.x - b.x, a.y - b.y};
}
Point operator*(Point const& point, double factor)
{
    return {point.x * factor, point.y * factor};
}
double length(Point const& point)
{
    return std::hypot(point.x, point.y);
}

Point nearestPixel(Point const& point)
{
    // Halves go up on both sides of zero: 2.5 becomes 3 and -2.5 becomes -2. So a shape keeps its
    // pixels' pattern when it is moved by whole pixels across the origin.
    return {std::floor(point.x + 0.5), std::floor(point.y + 0.5)};
}

bool areNeighbours(Point const& a, Point const& b)
{
    return std::abs(a.x - b.x) <= 1 && std::abs(a.y - b.y) <= 1;
}

/// The pixels of a curve, without those that make it thicker where it goes round a corner.
Points thinPixels(Points const& curve)
{
    Points pixels;
    for (Point const& point : curve) {
        Point const pixel = nearestPixel(point);
        if (!pixels.empty() && length(pixel - pixels.back()) == 0)
            continue;
        // The pixel before is a mere corner if its two neighbours touch without it. Of (0, 0), (1,
        // 0), (1, 1) the middle one goes, which leaves a diagonal step.
        if (pixels.size() > 1 && areNeighbours(pixels[pixels.size() - 2], pixel) && areNeighbours(pixels.back(), pixel))
            pixels.pop_back();
        pixels.push_back(pixel);
    }
    return pixels;
}

/// Where a dashed pen draws, by the way it has gone.
class Dashes {
public:
    // Lengths are counted in pen widths, but in no less than 3 pixels. With {4, 2} a pen of width
    // 1 draws 12 pixels and skips 6.
    Dashes(UQPenStyletag style, int width)
        : m_unit(std::max(width, 3))
        , m_lengths(lengthsOf(style))
    {
        for (int const dash : m_lengths)
            m_period += dash;
    }

    bool exist() const { return !m_lengths.empty(); }
    bool isOn(double way) const
    {
        // After 13 pixels with a unit of 3 and {4, 2}, 4.33 units are gone. Taking off the dash of
        // 4 leads to piece 1, a gap, as even pieces are dashes. Ask exist() first, since without
        // lengths the period is 0.
        double rest = std::fmod(way / m_unit, m_period);
        std::size_t i = 0;
        while (i + 1 < m_lengths.size() && rest >= m_lengths[i])
            rest -= m_lengths[i++];
        return i % 2 == 0;
    }

private:
    /// Dashes and gaps by turns.
    static std::span<int const> lengthsOf(UQPenStyletag style)
    {
        // These are static because the returned span only points at them.
        static constexpr int DASH[] = {4, 2};
        static constexpr int DOT[] = {1, 1};
        static constexpr int DASH_DOT[] = {3, 1, 1, 1};
        static constexpr int DASH_DOT_DOT[] = {3, 1, 1, 1, 1, 1};
        switch (style) {
        case UQPENSTYLE_DASH:
            return DASH;
        case UQPENSTYLE_DOT:
            return DOT;
        case UQPENSTYLE_DASH_DOT:
            return DASH_DOT;
        case UQPENSTYLE_DASH_DOT_DOT:
            return DASH_DOT_DOT;
        default:
            return {};
        }
    }

    double m_unit;
    std::span<int const> m_lengths;
    int m_period = 0;
};

/// Calls `visit` with places along the outline that are at most a pixel apart, and the way to each. The last place is left out.
template<typename Visit>
void walk(Points const& points, Visit visit)
{
    double way = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        Point const line = points[i] - points[i - 1];
        // Steps follow the longer axis, so a line from (0, 0) to (10, 10) adds 10 to the way, not
        // 14.1. Equal points give no steps, and so no division by zero.
        int const steps = static_cast<int>(std::ceil(std::max(std::abs(line.x), std::abs(line.y))));
        for (int step = 0; step < steps; ++step)
            visit(points[i - 1] + line * (static_cast<double>(step) / steps), way + step);
        way += steps;
    }
}

void addThinLine(Crossings& crossings, Outline const& outline, Dashes const& dashes)
{
    Points points = outline.isCurved ? thinPixels(outline.points) : outline.points;
    auto const addPixel = [&](Point const& place) {
        Point const pixel = nearestPixel(place);
        int const x = static_cast<int>(pixel.x);
        crossings.addRun({static_cast<int>(pixel.y), x, x + 1});
    };
    // Once closed, the walk ends where it began. The first pixel is set separately, so that a
    // closed outline whose points all coincide still shows one pixel.
    if (outline.isClosed && !points.empty()) {
        points.push_back(points.front());
        addPixel(points.front());
    }
    walk(points, [&](Point const& place, double way) {
        if (!dashes.exist() || dashes.isOn(way))
            addPixel(place);
    });
}

/// Draws a line as a band, with its corners and ends.
class Band {
public:
    Band(Crossings& crossings, Nib const& nib)
        : m_crossings(crossings)
        , m_nib(nib)
        , m_half(nib.width / 2.0)
    {
    }

    void add(Points const& points, bool isClosed)
    {
        std::optional<Point> first;
        std::optional<Point> last; // the direction of the line before
        // An open outline has one line fewer than points. It must have a point, or the subtraction
        // would wrap round.
        std::size_t const lines = points.size() - !isClosed;
        for (std::size_t i = 0; i < lines; ++i) {
            Point const& from = points[i];
            Point const& to = points[(i + 1) % points.size()];
            // A line without length has no direction. Skipping it lets the next corner join the
            // two real lines around it.
            if (length(to - from) == 0)
                continue;
            Point const direction = (to - from) * (1 / length(to - from));
            addLine(from, to, direction);
            if (last)
                addCorner(from, *last, direction);
            else
                first = direction;
            last = direction;
        }
        if (!last)
            return;
        if (isClosed) {
            // The last line runs back to the first point, so the corner there needs the first
            // direction kept from the start.
            addCorner(points.front(), *last, *first);
        } else {
            addEnd(points.front(), *first * -1);
            addEnd(points.back(), *last);
        }
    }

private:
    // For a line to the right, (1, 0), this points upwards, as y grows downwards.
    Point aside(Point const& direction) const { return Point{direction.y, -direction.x} * m_half; }

    void addLine(Point const& from, Point const& to, Point const& direction)
    {
        Point const side = aside(direction);
        m_crossings.addPart({from + side, to + side, to - side, from - side});
    }

    void addDisc(Point const& center)
    {
        Points disc;
        Ellipse{center, m_half, m_half}.addArc(disc, 0, 2 * std::numbers::pi);
        m_crossings.addPart(disc);
    }

    void addCorner(Point const& corner, Point const& before, Point const& after)
    {
        double const turn = before.x * after.y - before.y * after.x;
        double const cosine = before.x * after.x + before.y * after.y;
        // A turn of less than about 26 degrees gets a wedge even with a round join. This spares a
        // whole disc at the many points of a curve.
        bool const isSmooth = cosine > 0.9;
        if (m_nib.join != UQPENJOIN_BEVEL && m_nib.join != UQPENJOIN_MITER && !isSmooth)
            return addDisc(corner);
        // Two bands leave a notch only on the outer side of a turn. From right (1, 0) to down (0,
        // 1) the turn is 1, and the sides point up and right, where the notch is.
        double const outer = turn > 0 ? 1 : -1;
        Point const sideBefore = aside(before) * outer;
        Point const sideAfter = aside(after) * outer;
        // The points go round in order, so a tip has to come between the two sides. For a right
        // angle the cosine is 0 and the tip is the sum of both sides, 1.41 half widths away. The
        // limit also keeps out a line that turns straight back, where 1 + cosine would be 0.
        Points wedge{corner, corner + sideBefore, corner + sideAfter};
        // The tip lies 1 / cos(half the turn) half widths away.
        if (m_nib.join == UQPENJOIN_MITER && (1 + cosine) / 2 * LONGEST_MITER * LONGEST_MITER >= 1)
            wedge.insert(wedge.begin() + 2, corner + (sideBefore + sideAfter) * (1 / (1 + cosine)));
        m_crossings.addPart(wedge);
    }

    // The direction has to point away from the line, hence the reversed one at its start.
    void addEnd(Point const& end, Point const& direction)
    {
        if (m_nib.endCap == UQPENENDCAP_SQUARE)
            addLine(end, end + direction * m_half, direction);
        else if (m_nib.endCap != UQPENENDCAP_FLAT)
            addDisc(end);
    }

    Crossings& m_crossings;
    Nib m_nib;
    double m_half;
};

void addDashedBand(Crossings& crossings, Points points, bool isClosed, Nib nib, Dashes const& dashes)
{
    if (isClosed && !points.empty())
        points.push_back(points.front());
    nib.endCap = UQPENENDCAP_FLAT; // Other ends would close the gaps.
    Band band(crossings, nib);
    Points dash;
    walk(points, [&](Point const& place, double way) {
        bool const isOn = dashes.isOn(way);
        // The first place of a gap still joins the dash and ends it. With a unit of 3 and {4, 2}
        // the places 0 to 11 are on, and 12 makes the band its full 12 pixels long.
        if (isOn || !dash.empty())
            dash.push_back(place);
        if (!isOn && !dash.empty())
            band.add(std::exchange(dash, {}), false);
    });
    // The outline ended within a dash. As walk leaves out the last place, it is added here.
    if (!dash.empty()) {
        dash.push_back(points.back());
        band.add(dash, false);
    }
}

}

Region inside(std::vector<Outline> const& outlines, GDIPOLYFILLMODE mode)
{
    Crossings crossings;
    for (Outline const& outline : outlines)
        crossings.addOutline(outline.points);
    return std::move(crossings).filled(mode);
}

Region along(std::vector<Outline> const& outlines, Nib const& nib)
{
    // Inside a part the depth falls by 1, inside a run it rises by 1, so both in one object could
    // cancel out. One nib serves all outlines, which keeps thin pixels and bands apart.
    Crossings crossings;
    Dashes const dashes(nib.style, nib.width);
    for (Outline const& outline : outlines) {
        if (outline.points.empty())
            continue;
        if (nib.width <= 1)
            addThinLine(crossings, outline, dashes);
        else if (dashes.exist())
            addDashedBand(crossings, outline.points, outline.isClosed, nib, dashes);
        else
            Band(crossings, nib).add(outline.points, outline.isClosed);
    }
    return std::move(crossings).filled(GDIPOLYFILLMODE_WINDING);
}

void Ellipse::addArc(Points& points, double from, double to) const
{
    // Points lie about a pixel apart, but small arcs still get 8 steps. Half a circle of radius 10
    // takes 32 steps and 33 points, as both ends are included.
    int const steps = std::max(8, static_cast<int>(std::ceil(std::abs(to - from) * std::max(radiusX, radiusY))));
    for (int i = 0; i <= steps; ++i) {
        double const angle = from + (to - from) * i / steps;
        points.push_back({center.x + radiusX * std::cos(angle), center.y + radiusY * std::sin(angle)});
    }
}

double Ellipse::angleTowards(Point const& point) const
{
    // This is the angle addArc uses, not the one seen from the centre. With radii 20 and 10, a
    // point 10 right and 10 down gives 63.4 degrees, and addArc's point there, (8.9, 8.9), lies on
    // the same line.
    return std::atan2((point.y - center.y) * radiusX, (point.x - center.x) * radiusY);
}

}
