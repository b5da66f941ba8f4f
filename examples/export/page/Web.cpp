/*
 * Writes rainfall notes as an HTML page and, separately, the CSS for it. The two meet in the name
 * "style.css" and in the tags that the rules select, so the caller has to store the second output
 * under that name. Text goes from the notes through formatted() into a summary and a table with
 * one row for each month. Both functions flush the stream they get but leave closing it to the
 * caller.
 */
#include "Web.h"

#include "Notes.h"
#include "formatted.h"

#include "io/CSSStrings.h"
#include "io/CSSWriter.h"
#include "io/HTMLOutputStream.h"
#include "util/LengthRect.h"
#include "util/Utf16Literal.h"

using namespace qel;

namespace {

void writeCells(HTMLOutputStream& page, char const* tag, std::initializer_list<String> texts)
{
    page.beginTag("tr");
    for (String const& text : texts)
        page.writeTaggedText(tag, text.value());
    page.endTag("tr");
}

void writeMonths(Notes const& notes, HTMLOutputStream& page)
{
    page.beginTag("table");
    writeCells(page, "th", {"Month", "Millimetres", "Inches", "Days with rain"});
    for (Month const& month : notes.months) {
        // Inches are derived from the millimetres here, so 25.4 mm shows as 1.00.
        float const inches = Length::convert(month.millimetres, UQLINEARUNITS_MM, UQLINEARUNITS_IN, 96);
        // The cells keep the order of the headings above. The cast keeps the fraction: 7 wet days
        // of 28 give 0.25, shown as 25%, where a division of integers would give 0.
        writeCells(page, "td",
            {month.name, formatted(month.millimetres, utf16<"#,##0.0">), formatted(inches, utf16<"0.00">),
                formatted(double(month.wetDays) / month.days, utf16<"0%">)});
    }
    page.endTag("table");
}

}

void writePage(Notes const& notes, OutputStream& output)
{
    HTMLOutputStream page(output);
    page.beginHead();
    page.writeTaggedText("title", "Rainfall");
    page.beginTag("link");
    page.writeAttribute("rel", "stylesheet");
    page.writeAttribute("href", "style.css");
    page.endTag("link");
    page.endHead();

    page.beginBody();
    page.writeTaggedText("h1", "Rainfall");
    // Needs at least one reading, and readings in the order of their days, since the first and the
    // last one are taken as the period.
    Date const& first = notes.readings.get(0).day;
    String summary = formatted(first, utf16<"d MMMM">);
    summary.append(" to ").append(formatted(notes.readings.last().day, utf16<"d MMMM yyyy">)).append(". The wettest day was ");
    summary.append(formatted(notes.wettest().day, utf16<"DDDD, d MMMM">)).append(" with ").append(notes.wettest().rain.toString());
    page.writeTaggedText("p", summary.append(".").value());
    page.beginTag("img");
    page.writeAttribute("src", "rain.svg");
    page.writeAttribute("alt", "A bar for the rain of every day");
    page.endTag("img");
    writeMonths(notes, page);
    page.endBody();
    page.endTag("html");
    page.flush();
}

void writeStyleSheet(OutputStream& output)
{
    CSSWriter css(output, true);
    UQCSS::Properties* rules = &css.startRuleset("body");
    rules->add(UQCSSPROPERTY_FONT_FAMILY, "Georgia, serif", false, nullptr);
    rules->add(UQCSSPROPERTY_MARGIN, LengthRect(24, 24, 24, 24, UQLINEARUNITS_PT), false, nullptr);
    css.endRuleset();

    rules = &css.startRuleset("table");
    rules->add(UQCSSPROPERTY_BORDER_COLLAPSE, UQCSSVALUE_COLLAPSE, false, nullptr);
    rules->add(UQCSSPROPERTY_MARGIN_TOP, Length(18, UQLINEARUNITS_PT), false, nullptr);
    css.endRuleset();

    rules = &css.startRuleset("td");
    // Joins the ruleset just begun, so headings and cells look alike.
    css.addSelector("th");
    rules->add(UQCSSPROPERTY_PADDING, LengthRect(12, 3, 12, 3, UQLINEARUNITS_PT), false, nullptr);
    rules->add(UQCSSPROPERTY_BORDER_BOTTOM, "1px solid #dddddd", false, nullptr);
    rules->add(UQCSSPROPERTY_TEXT_ALIGN, UQCSSVALUE_RIGHT, false, nullptr);
    css.endRuleset();
    output.flush();
}
