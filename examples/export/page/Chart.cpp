/*
 * Builds the picture from titles and glyphs stacked from top to bottom, renders it into one
 * Drawing and prints that as SVG. The parts stay in local variables until the rendering is over.
 */
#include "Chart.h"

#include "Bars.h"
#include "Columns.h"
#include "Notes.h"

#include "rq_core/composition/BorderGlyph.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/io/PrintStream.h"

using namespace qel;

void writeChart(Notes const& notes, bool withColumns, FontLibrary& fonts, OutputStream& output)
{
    Drawing drawing(fonts);
    LinearComposition chart(1, 1, UQLINEARDIRECTION_TOP_TO_BOTTOM, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
    Label daysTitle(String(notes.title).append(", millimetres a day"), drawing, drawing.title);
    std::unique_ptr<Glyph> const bars = makeBars(notes, drawing);
    chart.add(daysTitle);
    chart.add(*bars);

    Label monthsTitle("Millimetres of rain in each month", drawing, drawing.title);
    BorderGlyph monthsTitleWithRoom(1, 1, monthsTitle);
    monthsTitleWithRoom.editBorder().editPadding().top() = Length(28_px, UQLINEARUNITS_PX);
    // Declared outside the block because picture.render() still needs the columns after it.
    std::unique_ptr<Glyph> columns;
    if (withColumns) {
        columns = makeColumns(notes, drawing);
        chart.add(monthsTitleWithRoom);
        chart.add(*columns);
    }

    BorderGlyph picture(1, 1, chart);
    picture.editBorder().editPadding().set(24_px, UQLINEARUNITS_PX);

    Brush const paper(PAPER);
    // SVG paints in the order of its elements, so the background has to come before the chart.
    drawing.shapes.rect(0, 0, picture.width(), picture.height(), nullptr, &paper, nullptr);
    picture.render(0, 0, UQALIGNPOINT_TOP_LEFT);
    // Comes after render(), when the texts have been drawn, and before svg() collects the result.
    drawing.text.embedFonts();
    PrintStream(output).print(drawing.shapes.svg(picture.width(), picture.height()).c_str());
}
