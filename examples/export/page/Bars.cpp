/*
 * Draws the daily readings as a bar chart into the shapes and text of a shared Drawing. The time
 * span and the highest amount are fixed when the glyph is made; the area for the bars is worked
 * out anew at each rendering. The scale lines come first, because their numbers take room on the
 * left and so settle the area that bars, month names and arrow use.
 */
#include "Bars.h"

#include "Notes.h"
#include "formatted.h"

#include "rq_core/composition/StaticGlyph.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/vector/LineEndToPoly.h"

#include <algorithm>

using namespace qel;

namespace {

void drawArrow(UQVect& out, GDIPOINTtag const& from, GDIPOINTtag const& to, Brush const& color)
{
    Pen pen;
    pen.setPen(color, 2, 2, UQPENSTYLE_SOLID, UQPENENDCAP_FLAT, UQPENJOIN_MITER);
    pen.setLineEnd({.kind = SOLINEEND_FILLED_ARROW, .size = ratioWord(1, 5), .aspect = ratioWord(1, 1), .flags = SOLINEEND_SHORTENS_LINE});

    // renderLineEnd() fills the head and shortens the line to make room for it. The line is
    // therefore drawn from its points afterwards and not from `from` and `to`, or its blunt end
    // would cover the tip.
    Poly<GDIPOINTtag, int> line, head;
    line.addPoint(from.x, from.y, false);
    line.addPoint(to.x, to.y, false);
    LineEndToPoly(*pen.lineEnd()).renderLineEnd(line, head, pen, 1_px, false, false);
    out.line(line.points()[0].x, line.points()[0].y, line.points()[1].x, line.points()[1].y, &pen, nullptr);
    out.polygon(head.points(), static_cast<unsigned int>(head.pointCount()), nullptr, &color, nullptr);
}

/// The first of 1, 2, 5, 10, 20, 50 ... that divides the millimetres into five parts at most.
int distanceOfLines(float millimetres)
{
    // For 23mm, 1 and 2 reach only 5 and 10, but 5 reaches 25, so the lines are 5mm apart. The
    // limit of 2000mm for a day ends the search at 500.
    for (int power = 1;; power *= 10) {
        for (int const distance : {power, 2 * power, 5 * power}) {
            if (millimetres <= 5.0f * static_cast<float>(distance))
                return distance;
        }
    }
}

/// Draws itself in the size that it has: a layout may make it smaller than it prefers.
class Bars : public StaticGlyph {
public:
    // The span counts both end days, 41 from 1 March to 10 April, and is at least 31, so that a
    // few days don't become very broad bars. The scale reaches at least 1mm, which avoids a
    // division by zero when no rain fell.
    Bars(Notes const& notes, Drawing& drawing)
        : StaticGlyph(1, 1)
        , m_notes(notes)
        , m_drawing(drawing)
        , m_days(std::max(dayOf(notes.readings.last().day) + 1, 31))
        , m_most(std::max(notes.wettest().millimetres(), 1.0f))
    {
        setPreferredSize(CHART_WIDTH, 260_px);
    }

protected:
    void renderBackground(GDIRECTtag const& rect) override
    {
        m_area = {rect.left, rect.top + 40_px, rect.right, rect.bottom - 20_px}; // with room above for the wettest day
        // Must be first: it moves the left edge of m_area, from which the other steps work out
        // their positions.
        drawLines();
        drawBars();
        drawMonths();
        if (m_notes.wettest().millimetres() > 0)
            drawWettest();
    }

private:
    int dayOf(Date const& date) const { return static_cast<int>(date.julian() - m_notes.readings[0].day.julian()); }
    float dayWidth() const { return static_cast<float>(m_area.right - m_area.left) / static_cast<float>(m_days); }
    /// The middle of the day.
    int xOf(Date const& date) const { return m_area.left + static_cast<int>((static_cast<float>(dayOf(date)) + 0.5f) * dayWidth() + 0.5f); }
    int yOf(auto millimetres) const
    {
        // Page coordinates grow downwards, so the height is taken off the bottom. In an area 2000
        // units high with 20mm at most, 5mm lies 500 units above the bottom.
        return m_area.bottom - static_cast<int>(static_cast<float>(m_area.bottom - m_area.top) * static_cast<float>(millimetres) / m_most);
    }

    /// With their numbers on the left.
    void drawLines()
    {
        int const distance = distanceOfLines(m_most);
        std::list<Label> numbers;
        for (int mm = 0; static_cast<float>(mm) <= m_most; mm += distance)
            numbers.emplace_back(formatted(mm, utf16<"#,##0">), m_drawing, m_drawing.label);
        // The last number has the most digits, so its width serves for all. There is at least the
        // 0, since m_most isn't below 1.
        int const right = m_area.left + numbers.back().width();
        m_area.left = right + 8_px;

        Brush const lines(LINES), axis(AXIS);
        int mm = 0;
        for (Label& number : numbers) {
            number.render(right, yOf(mm), UQALIGNPOINT_MIDDLE_RIGHT);
            int const top = yOf(mm) / 1_px * 1_px; // sharp on whole pixels
            m_drawing.shapes.rect(m_area.left, top, m_area.right, top + 1_px, nullptr, mm == 0 ? &axis : &lines, nullptr);
            mm += distance;
        }
    }
    void drawBars()
    {
        Brush const rain(RAIN), wettest(WETTEST);
        TransformStack upwards; // ten units are a day or a millimetre
        upwards.pushTranslationTransform(m_area.left, m_area.bottom);
        // The vertical factor is negative, so heights grow upwards from the bottom edge. With 2000
        // units for 20mm it is -10, and 4.5mm, given as 45, ends 450 units up.
        upwards.pushScaleTransform({0, 0}, dayWidth() / 10, static_cast<float>(m_area.top - m_area.bottom) / m_most / 10);
        for (Reading const& reading : m_notes.readings) {
            int const x = 10 * dayOf(reading.day);
            auto const height = static_cast<int>(10 * reading.millimetres());
            // A bar fills the middle eight tenths of its day. Less than 0.1mm rounds down to no
            // bar. The addresses are compared, not the amounts, so only one of several equal days
            // gets the colour of the wettest.
            if (height > 0)
                m_drawing.shapes.rect(x + 1, 0, x + 9, height, nullptr, &reading == &m_notes.wettest() ? &wettest : &rain, &upwards);
        }
    }
    void drawMonths()
    {
        LabelRow names;
        for (Month const& month : m_notes.months) {
            int const middle = (xOf(month.firstDay) + xOf(month.lastDay)) / 2;
            // The name is centred between the first and last reading of its month, and is left out
            // when it would run into the name before.
            if (Label* const name = names.add(formatted(month.firstDay, utf16<"MMM yyyy">), m_drawing, middle))
                name->render(middle, m_area.bottom + 6_px, UQALIGNPOINT_TOP_CENTER);
        }
    }
    /// An arrow, and the words beside it, where there is more room.
    void drawWettest()
    {
        Reading const& wettest = m_notes.wettest();
        int const x = xOf(wettest.day);
        drawArrow(m_drawing.shapes, {x, m_area.top - 28_px}, {x, yOf(wettest.millimetres()) - 3_px}, Brush(WETTEST));

        String words = formatted(wettest.day, utf16<"d MMMM">);
        words.append(": ").append(formatted(wettest.millimetres(), utf16<"#,##0.0">)).append(" mm");
        bool const isLeft = x < (m_area.left + m_area.right) / 2;
        Label(words, m_drawing, m_drawing.label)
            .render(isLeft ? x + 12_px : x - 12_px, m_area.top - 29_px, isLeft ? UQALIGNPOINT_TOP_LEFT : UQALIGNPOINT_TOP_RIGHT);
    }

    // The glyph keeps references, so the notes and the drawing must outlive it. m_notes has to
    // stand before m_days, whose initialiser reads it through dayOf().
    Notes const& m_notes;
    Drawing& m_drawing;
    int m_days;
    float m_most;
    GDIRECTtag m_area{}; ///< where the bars are drawn
};

}

std::unique_ptr<Glyph> makeBars(Notes const& notes, Drawing& drawing)
{
    return std::make_unique<Bars>(notes, drawing);
}
