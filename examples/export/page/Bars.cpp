#include "Bars.h"

#include "Notes.h"
#include "formatted.h"

#include "rq_core/composition/MultiGlyph.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/vector/LineEndToPoly.h"

#include <algorithm>
#include <optional>

using namespace qel;

namespace {

void drawArrow(UQVect& out, GDIPOINTtag const& from, GDIPOINTtag const& to, Brush const& color, TransformStack const& transforms)
{
    Pen pen;
    pen.setPen(color, 2, 2, UQPENSTYLE_SOLID, UQPENENDCAP_FLAT, UQPENJOIN_MITER);
    pen.setLineEnd({.kind = SOLINEEND_FILLED_ARROW, .size = ratioWord(1, 5), .aspect = ratioWord(1, 1), .flags = SOLINEEND_SHORTENS_LINE});

    Poly<GDIPOINTtag, int> line, head;
    line.addPoint(from.x, from.y, false);
    line.addPoint(to.x, to.y, false);
    LineEndToPoly(*pen.lineEnd()).renderLineEnd(line, head, pen, 1_px, false, false);
    out.line(line.points()[0].x, line.points()[0].y, line.points()[1].x, line.points()[1].y, &pen, &transforms);
    out.polygon(head.points(), static_cast<unsigned int>(head.pointCount()), nullptr, &color, &transforms);
}

/// The first of 1, 2, 5, 10, 20, 50 ... that divides the millimetres into five parts at most.
int distanceOfLines(float millimetres)
{
    for (int power = 1;; power *= 10) {
        for (int const distance : {power, 2 * power, 5 * power}) {
            if (millimetres <= 5.0f * static_cast<float>(distance))
                return distance;
        }
    }
}

class Bars : public MultiGlyph {
public:
    Bars(Notes const& notes, Drawing& drawing)
        : MultiGlyph(1, 1)
        , m_notes(notes)
        , m_out(drawing.shapes)
        , m_days(std::max(dayOf(notes.readings.last().day) + 1, 31))
        , m_most(std::max(notes.wettest().millimetres(), 1.0f))
        , m_lineDistance(distanceOfLines(m_most))
    {
        setPreferredSize(CHART_WIDTH, BOTTOM + 20_px);
        addNumbers(drawing);
        for (Month const& month : notes.months) {
            int const middle = (xOf(month.firstDay) + xOf(month.lastDay)) / 2;
            if (Label* const name = m_months.add(formatted(month.firstDay, utf16<"MMM yyyy">), drawing, middle))
                addChild(*name, middle, BOTTOM + 6_px)->anchor = UQALIGNPOINT_TOP_CENTER;
        }
        if (notes.wettest().millimetres() > 0)
            addWettest(drawing);
    }

protected:
    void renderBackground(GDIRECTtag const& rect) override
    {
        Brush const lines(LINES), axis(AXIS), rain(RAIN), wettest(WETTEST);
        auto const drawLine = [&](int y, Brush const& color) {
            int const top = (rect.top + y) / 1_px * 1_px; // sharp on whole pixels
            m_out.rect(rect.left + m_left, top, rect.left + CHART_WIDTH, top + 1_px, nullptr, &color, nullptr);
        };
        for (int mm = m_lineDistance; yOf(mm) >= TOP; mm += m_lineDistance)
            drawLine(yOf(mm), lines);

        TransformStack place;
        place.pushTranslationTransform(rect.left, rect.top);

        TransformStack upwards(place); // ten units are a day or a millimetre
        upwards.pushTranslationTransform(m_left, BOTTOM);
        upwards.pushScaleTransform({0, 0}, dayWidth() / 10, (TOP - BOTTOM) / m_most / 10);
        for (Reading const& reading : m_notes.readings) {
            int const x = 10 * dayOf(reading.day);
            auto const height = static_cast<int>(10 * reading.millimetres());
            if (height > 0)
                m_out.rect(x + 1, 0, x + 9, height, nullptr, &reading == &m_notes.wettest() ? &wettest : &rain, &upwards);
        }
        drawLine(BOTTOM, axis);
        if (m_notes.wettest().millimetres() > 0) {
            int const x = xOf(m_notes.wettest().day);
            drawArrow(m_out, {x, TOP - 28_px}, {x, yOf(m_notes.wettest().millimetres()) - 3_px}, wettest, place);
        }
    }

private:
    static constexpr int TOP = 40_px; ///< There is room above for the wettest day.
    static constexpr int BOTTOM = 240_px;

    float dayWidth() const { return static_cast<float>(CHART_WIDTH - m_left) / static_cast<float>(m_days); }
    int dayOf(Date const& date) const { return static_cast<int>(date.julian() - m_notes.readings[0].day.julian()); }
    /// The middle of the day.
    int xOf(Date const& date) const { return m_left + static_cast<int>((static_cast<float>(dayOf(date)) + 0.5f) * dayWidth() + 0.5f); }
    int yOf(auto millimetres) const { return BOTTOM - static_cast<int>((BOTTOM - TOP) * static_cast<float>(millimetres) / m_most); }

    void addNumbers(Drawing& drawing)
    {
        for (int mm = 0; yOf(mm) >= TOP; mm += m_lineDistance)
            m_numbers.emplace_back(formatted(mm, utf16<"#,##0">), drawing, drawing.label);
        int const right = m_numbers.back().width();
        int mm = 0;
        for (Label& number : m_numbers) {
            addChild(number, right, yOf(mm))->anchor = UQALIGNPOINT_MIDDLE_RIGHT;
            mm += m_lineDistance;
        }
        m_left = right + 8_px;
    }
    /// Beside the arrow, where there is more room.
    void addWettest(Drawing& drawing)
    {
        Reading const& wettest = m_notes.wettest();
        String words = formatted(wettest.day, utf16<"d MMMM">);
        words.append(": ").append(formatted(wettest.millimetres(), utf16<"#,##0.0">)).append(" mm");
        int const x = xOf(wettest.day);
        bool const isLeft = x < CHART_WIDTH / 2;
        addChild(m_wettest.emplace(words, drawing, drawing.label), isLeft ? x + 12_px : x - 12_px, TOP - 29_px)->anchor
            = isLeft ? UQALIGNPOINT_TOP_LEFT : UQALIGNPOINT_TOP_RIGHT;
    }

    Notes const& m_notes;
    UQVect& m_out;
    int m_days;
    float m_most;
    int m_lineDistance;
    int m_left = 0; ///< where the bars begin
    std::list<Label> m_numbers;
    LabelRow m_months;
    std::optional<Label> m_wettest;
};

}

std::unique_ptr<Glyph> makeBars(Notes const& notes, Drawing& drawing)
{
    return std::make_unique<Bars>(notes, drawing);
}
