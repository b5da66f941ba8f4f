/*
 * Fills a folder with a page, its style sheet, two fonts and a chart. While the page is written,
 * its headings, summary and cells pass through the PageFont that will show them, which collects
 * their characters. So the page has to come before the two font files, or these would lack its
 * characters. The style sheet ties the parts together by names: "Rainfall" for the font family,
 * and font files that must be called what writeWebPage() calls them.
 */
#include "WebPage.h"

#include "Chart.h"
#include "Notes.h"
#include "PageFont.h"
#include "colors.h"
#include "formatted.h"

#include "rq_core/font/FontLibrary.h"
#include "rq_core/io/CSSStrings.h"
#include "rq_core/io/CSSWriter.h"
#include "rq_core/io/File.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/HTMLOutputStream.h"
#include "rq_core/style/CSSFontStack.h"
#include "rq_core/style/Color.h"
#include "rq_core/util/Utf16Literal.h"

using namespace qel;

namespace {

/// The fonts that go with the page.
struct PageFonts {
    // The weights are those that CSS calls "normal" and "bold", as writeStyleSheet() declares the
    // two files.
    explicit PageFonts(FontLibrary& library)
        : regular(library, 400)
        , bold(library, 700)
    {
    }

    PageFont regular;
    PageFont bold;
};

// `font` must be the one that browsers use for the tag, bold for "th" and regular for "td": a
// character added to the wrong one could be missing from the file that needs it.
void writeCells(HTMLOutputStream& page, char const* tag, PageFont& font, std::initializer_list<String> texts)
{
    page.beginTag("tr");
    for (String const& text : texts)
        page.writeTaggedText(tag, font.show(text));
    page.endTag("tr");
}

void writeMonths(Notes const& notes, PageFonts& fonts, HTMLOutputStream& page)
{
    page.beginTag("table");
    writeCells(page, "th", fonts.bold, {"Month", "Millimetres", "Inches", "Days with rain"});
    for (Month const& month : notes.months) {
        float const inches = Length::convert(month.millimetres, UQLINEARUNITS_MM, UQLINEARUNITS_IN, 96);
        writeCells(page, "td", fonts.regular,
            {month.name, formatted(month.millimetres, utf16<"#,##0.0">), formatted(inches, utf16<"0.00">),
                formatted(double(month.wetDays) / month.days, utf16<"0%">)});
    }
    page.endTag("table");
}

void writePage(Notes const& notes, PageFonts& fonts, OutputStream& output)
{
    HTMLOutputStream page(output);
    page.beginHead();
    // Comes before the title, so that browsers know the encoding before they meet letters beyond
    // ASCII.
    page.beginTag("meta");
    page.writeAttribute("charset", "utf-8");
    page.endTag("meta");
    // The title skips the page's fonts, since browsers show it outside the page, in a font of
    // their own.
    page.writeTaggedText("title", notes.title.value());
    page.beginTag("meta");
    page.writeAttribute("name", "viewport");
    page.writeAttribute("content", "width=device-width");
    page.endTag("meta");
    page.beginTag("link");
    page.writeAttribute("rel", "stylesheet");
    page.writeAttribute("href", "style.css");
    page.endTag("link");
    page.endHead();

    page.beginBody();
    page.writeTaggedText("h1", fonts.bold.show(notes.title));
    Date const& first = notes.readings.get(0).day;
    String summary = formatted(first, utf16<"d MMMM">);
    summary.append(" to ").append(formatted(notes.readings.last().day, utf16<"d MMMM yyyy">)).append(". The wettest day was ");
    summary.append(formatted(notes.wettest().day, utf16<"DDDD, d MMMM">)).append(" with ");
    summary.append(formatted(notes.wettest().millimetres(), utf16<"#,##0.0">)).append(" mm.");
    page.writeTaggedText("p", fonts.regular.show(summary));
    page.beginTag("img");
    page.writeAttribute("src", "rain.svg");
    page.writeAttribute("alt", "A bar for the rain of every day");
    page.endTag("img");
    writeMonths(notes, fonts, page);
    page.endBody();
    page.endTag("html");
    page.flush();
}

void writeFontFace(CSSWriter& css, char const* weight, char const* file)
{
    UQCSS::Properties& rules = css.start_font_face();
    rules.add(UQCSSPROPERTY_FONT_FAMILY, "Rainfall");
    rules.add(UQCSSPROPERTY_FONT_WEIGHT, weight);
    rules.add("src", String("url(").append(file).append(") format(\"woff\")").value());
    css.end_font_face();
}

void writeStyleSheet(OutputStream& output)
{
    CSSWriter css(output, true);
    writeFontFace(css, "normal", "regular.woff");
    writeFontFace(css, "bold", "bold.woff");

    String family;
    CSSFontStack::fontFamilyToFontStack("Arial", "Rainfall", family);
    UQCSS::Properties* rules = &css.startRuleset("body");
    css.addSelector("table"); // browsers don't hand these down to the tables of an HTML 4.01 page
    rules->add(UQCSSPROPERTY_FONT_FAMILY, family.value());
    rules->add(UQCSSPROPERTY_FONT_SIZE, Length(11, UQLINEARUNITS_PT));
    rules->add(UQCSSPROPERTY_COLOR, RGBColor(TEXT));
    // A bare number is multiplied by the font size of each element, so the larger heading gets
    // taller lines too.
    rules->add(UQCSSPROPERTY_LINE_HEIGHT, 1.5);
    css.endRuleset();

    // A second ruleset for the body alone: in the one above, the table would get the width limit,
    // margin and padding too.
    rules = &css.startRuleset("body");
    rules->add(UQCSSPROPERTY_MAX_WIDTH, Length(784, UQLINEARUNITS_PX));
    rules->add(UQCSSPROPERTY_MARGIN, "0 auto");
    rules->add(UQCSSPROPERTY_PADDING, Length(18, UQLINEARUNITS_PT));
    css.endRuleset();

    rules = &css.startRuleset("img");
    rules->add(UQCSSPROPERTY_MAX_WIDTH, "100%");
    css.endRuleset();

    rules = &css.startRuleset("table");
    rules->add(UQCSSPROPERTY_WIDTH, "100%");
    rules->add(UQCSSPROPERTY_MARGIN_TOP, Length(12, UQLINEARUNITS_PT));
    rules->add(UQCSSPROPERTY_BORDER_COLLAPSE, UQCSSVALUE_COLLAPSE);
    css.endRuleset();

    rules = &css.startRuleset("td");
    css.addSelector("th");
    rules->add(UQCSSPROPERTY_PADDING, "4pt 5pt");
    // The constant has blue in its high byte, so 0xE4DFDA means red DA, green DF and blue E4.
    rules->add(UQCSSPROPERTY_BORDER_BOTTOM, String("1px solid ").append(RGBColor(LINES).toString()).value());
    rules->add(UQCSSPROPERTY_TEXT_ALIGN, UQCSSVALUE_RIGHT);
    css.endRuleset();

    // Month names go to the left. The pseudo-class makes these selectors more specific than plain
    // "td" and "th", so they win over the right alignment above.
    rules = &css.startRuleset("td:first-child");
    css.addSelector("th:first-child");
    rules->add(UQCSSPROPERTY_TEXT_ALIGN, UQCSSVALUE_LEFT);
    css.endRuleset();
    output.flush();
}

/// Opens a file of the folder, lets `fill` write it and closes it: a full disk shows at the latest then.
template<typename Fill>
void writeFile(File const& folder, char const* name, Fill fill)
{
    FileOutputStream output(File(folder, name));
    fill(output);
    output.close();
}

}

void writeWebPage(Notes const& notes, bool monthsInSpace, File const& folder)
{
    FONTOPTIONSOStag options{};
    options.requireEmbeddable = 1;
    std::unique_ptr<FontLibrary> const library(FontLibrary::New(options, nullptr));
    // Checked before a file is opened, so a failure here leaves the folder as it was.
    if (!library)
        throw Exception(ERR_NOT_FOUND, "No font here may go with a page. Debian has some that may: install fonts-liberation.");
    PageFonts fonts(*library);
    writeFile(folder, "index.html", [&](OutputStream& output) { writePage(notes, fonts, output); });
    writeFile(folder, "style.css", [&](OutputStream& output) { writeStyleSheet(output); });
    writeFile(folder, "regular.woff", [&](OutputStream& output) { fonts.regular.write(output); });
    writeFile(folder, "bold.woff", [&](OutputStream& output) { fonts.bold.write(output); });
    // The chart gets the library and not the page's fonts, so its texts add no characters to the
    // two files above.
    writeFile(folder, "rain.svg", [&](OutputStream& output) { writeChart(notes, monthsInSpace, *library, output); });
}
