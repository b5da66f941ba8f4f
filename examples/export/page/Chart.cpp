#include "Chart.h"

#include "Notes.h"

#include "io/PrintStream.h"
#include "standins/SvgVect.h"
#include "vector/LineEndToPoly.h"

using namespace qel;

namespace {

constexpr int BAR_WIDTH = 7;
constexpr int BAR_DISTANCE = 8;
constexpr int HEIGHT = 200;
constexpr int SPACE_ABOVE = 40;
constexpr int MILLIMETRES_BETWEEN_LINES = 5;

void drawArrow(UQVect& out, GDIPOINTtag const& from, GDIPOINTtag const& to, Brush const& color, TransformStack const& transforms)
{
    Pen pen;
    pen.setPen(color, 2, 2, UQPENSTYLE_SOLID, UQPENENDCAP_FLAT, UQPENJOIN_MITER);
    constexpr unsigned int FILLED_ARROW = 1, A_FIFTH = 0x10005, WHOLE = 0x10001, SHORTENS_LINE = 0x40;
    pen.setLineEnd({.kind = FILLED_ARROW, .size = A_FIFTH, .aspect = WHOLE, .flags = SHORTENS_LINE});

    Poly<GDIPOINTtag, int> line, head;
    line.addPoint(from.x, from.y, false);
    line.addPoint(to.x, to.y, false);
    LineEndToPoly(*pen.lineEnd()).renderLineEnd(line, head, pen, 1, false, false);
    out.line(line.points()[0].x, line.points()[0].y, line.points()[1].x, line.points()[1].y, &pen, &transforms);
    out.polygon(head.points(), static_cast<unsigned int>(head.pointCount()), nullptr, &color, &transforms);
}

/// Draws on any stream of vector graphics.
void drawChart(Notes const& notes, int width, UQVect& out)
{
    Pen const axis(0x606060), grid(0xDDDDDD);
    Brush const rain(0xB07030), wettest(0x603010); // blue, green, red
    TransformStack upwards;                        // from the corner where the axes meet
    upwards.pushTranslationTransform(0, SPACE_ABOVE + HEIGHT);
    upwards.pushScaleTransform({0, 0}, 1, -1);

    float const scale = HEIGHT / std::max(notes.wettest().millimetres(), 1.0f);
    auto const heightOf = [=](float millimetres) { return static_cast<int>(millimetres * scale); };
    for (int mm = MILLIMETRES_BETWEEN_LINES; heightOf(static_cast<float>(mm)) <= HEIGHT; mm += MILLIMETRES_BETWEEN_LINES)
        out.line(0, heightOf(static_cast<float>(mm)), width, heightOf(static_cast<float>(mm)), &grid, &upwards);
    int x = BAR_DISTANCE - BAR_WIDTH;
    for (Reading const& reading : notes.readings) {
        bool const isWettest = &reading == &notes.wettest();
        int const height = heightOf(reading.millimetres());
        if (height > 0)
            out.rect(x, 0, x + BAR_WIDTH, height, nullptr, isWettest ? &wettest : &rain, &upwards);
        if (isWettest)
            drawArrow(out, {x + BAR_WIDTH / 2, height + SPACE_ABOVE}, {x + BAR_WIDTH / 2, height + 2}, wettest, upwards);
        x += BAR_DISTANCE;
    }
    out.line(0, 0, width, 0, &axis, &upwards);
    out.line(0, 0, 0, HEIGHT, &axis, &upwards);
}

}

void writeChart(Notes const& notes, OutputStream& output)
{
    int const width = (notes.readings.size() + 1) * BAR_DISTANCE;
    SvgVect chart;
    drawChart(notes, width, chart);
    PrintStream(output).print(chart.svg(width, SPACE_ABOVE + HEIGHT + 1).c_str());
}
