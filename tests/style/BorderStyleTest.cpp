/*
 * Takes borders from a single line, through the four sides of a rectangle, to a table that adds
 * two lines inside. The tests fill a border from a record or with setters, then compare its CSS,
 * its text, its equality and its hash with fixed results. Some attach a lockable object with
 * setSysData first: its lock count falls back to 0 when a change makes the border let go of it.
 */
#include "rq_core/style/TableBorderStyle.h"

#include "rq_core/style/Palette.h"
#include "svg/WrittenCSS.h"
#include "util/Slots.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

using qel::BorderStyle;
using qel::RectBorderStyle;
using qel::TableBorderStyle;

namespace {

// Red is the low byte and blue the third, so this word prints as #F00.
constexpr unsigned int RED = 0x0000FF;

}

TEST(BorderStyle, ReadsRecords)
{
    // The record's width is in twentieths of a point: 30 becomes 1.5pt and 20 becomes 1pt. The
    // flags can overrule it, as 0x44 and 0x24 give 0.05pt, one twentieth, in spite of the 30.
    struct {
        SOBORDERtag record;
        char const* css;
        char const* text;
    } const cases[] = {
        {{30, RED, 0x10}, "1.5pt ridge #F00", "1.5pt/UQBorderStyle #F00 "},
        {{30, RED, 0x44}, "0.05pt solid #F00", "0.05pt/UQBorderStyle #F00 (priority) "},
        {{30, RED, 0x24}, "0.05pt dotted #F00", "0.05pt/UQBorderStyle #F00 "},
        {{20, RED, 2}, "1pt double #F00", "1pt/UQBorderStyle #F00 "},
        {{20, RED, 128}, "1pt dashed #F00", "1pt/UQBorderStyle #F00 "},
        {{20, RED, 0x8001}, "none", "UQBorderStyle "},
        {{0, RED, 0}, "0pt solid #F00", "0/UQBorderStyle #F00 "},
        {{20, 0x01000000, 0}, "1pt solid #123456", "1pt/UQBorderStyle #123456 "},
    };
    qel::Palette palette;
    // A high byte of 1 makes the rest of the word an index, so 0x01000000 fetches this entry and
    // prints as #123456.
    palette.addColor(0x563412);
    for (auto const& c : cases) {
        SCOPED_TRACE(c.css);
        BorderStyle line;
        line.set(c.record, &palette);
        EXPECT_EQ(textOf(line.toCSSString()), c.css);
        EXPECT_EQ(textOf(line.toString()), c.text);
    }
    BorderStyle line;
    // Without a palette the index can't be looked up and stays in the brush as it is. Its low
    // three bytes are zero, hence #000 in the CSS below.
    line.set({20, 0x01000000, 0}, nullptr);
    EXPECT_EQ(line.borderBrush().solidColor(), 0x01000000u);
    line.setLineWidth(0, UQLINEARUNITS_NONE);
    EXPECT_STREQ(line.toCSSString().value(), "0 solid #000");
}

TEST(BorderStyle, CopiesAndCompares)
{
    BorderStyle line(RED);
    EXPECT_STREQ(line.toCSSString().value(), "1px solid #F00");
    BorderStyle copy(line);
    EXPECT_TRUE(copy.equals(static_cast<qel::Object const&>(line)));
    EXPECT_EQ(copy.hashCode(), line.hashCode());
    // 72pt and 1in are the same length, yet the lines differ, because lengths aren't converted
    // before they are compared.
    line.setLineWidth(72, UQLINEARUNITS_PT);
    copy.setLineWidth(1, UQLINEARUNITS_IN);
    EXPECT_FALSE(copy.equals(line));
    line.setNull();
    EXPECT_TRUE(line.equals(BorderStyle()));

    qel::ConcreteLockable native(0, false);
    line.setSysData(native);
    // The line was set to null above, so this style changes nothing and the lock stays. Asking for
    // the brush to edit it does release the lock.
    line.setStyle(UQBORDERSTYLE_NONE);
    EXPECT_EQ(native.lockCount(), 1u);
    line.editBorderBrush().setSolidBrush(RED);
    EXPECT_EQ(native.lockCount(), 0u);
}

TEST(RectBorderStyle, WritesItsSides)
{
    RectBorderStyle border;
    EXPECT_TRUE(border.isNull());
    EXPECT_STREQ(border.toString().value(), "border=UQBorderStyle \n");
    border.setStyle(UQBORDERSTYLE_SOLID);
    border.setLineWidth(1, UQLINEARUNITS_PT);
    border.setBorderBrush(RED);
    EXPECT_FALSE(border.isNull());
    EXPECT_EQ(writtenCSS(UQCSSPROPERTY_BORDER, border, true), "border:1pt solid #F00;");
    // Four equal sides share one border property. As soon as one differs, all four are written
    // out, and the empty one says none.
    border.editBottom().setNull();
    EXPECT_EQ(writtenCSS(UQCSSPROPERTY_BORDER, border, true),
        "border-left:1pt solid #F00;border-top:1pt solid #F00;border-right:1pt solid #F00;border-bottom:none;");
    EXPECT_STREQ(border.toString().value(),
        "left=1pt/UQBorderStyle #F00 \ntop=1pt/UQBorderStyle #F00 \nright=1pt/UQBorderStyle #F00 \nbottom=UQBorderStyle \n");
    expectException(15, "Unexpected property name in RectBorderStyle::toCSS", [&] { writtenCSS(UQCSSPROPERTY_BORDER_LEFT, border); });
}

TEST(RectBorderStyle, ForgetsItsHashWhenASideIsEdited)
{
    RectBorderStyle border;
    qel::ConcreteLockable native(0, false);
    border.editLeft().setStyle(UQBORDERSTYLE_SOLID);
    // The hash has to be asked for before the edit, or there would be no earlier value that could
    // wrongly survive it.
    int const hash = border.hashCode();
    border.setSysData(native);
    border.editLeft().setPriority(true);
    EXPECT_NE(border.hashCode(), hash);
    EXPECT_EQ(native.lockCount(), 0u);
    // Pins the position among the virtual methods, which shifts if one is added or moved ahead of
    // it.
    EXPECT_EQ(slotOf(&RectBorderStyle::isNull), 13u);
}

TEST(TableBorderStyle, AddsTheLinesInside)
{
    TableBorderStyle table;
    RectBorderStyle const& outside = table;
    // Compared as objects, a table border and a plain one differ even when both are empty. The
    // overload for rectangles below looks at the four sides alone.
    EXPECT_FALSE(table.equals(static_cast<qel::Object const&>(RectBorderStyle())));
    EXPECT_FALSE(RectBorderStyle().equals(static_cast<qel::Object const&>(table)));
    EXPECT_TRUE(RectBorderStyle().equals(outside));
    EXPECT_STREQ(table.toString().value(), "border=UQBorderStyle \n");

    table.editHorizontal().setStyle(UQBORDERSTYLE_SOLID);
    EXPECT_FALSE(table.isNull());
    // The lines inside don't enter the hash, so unequal tables may share one and equals has to
    // tell them apart.
    EXPECT_EQ(table.hashCode(), RectBorderStyle().hashCode());
    EXPECT_STREQ(table.toString().value(),
        "left=UQBorderStyle \ntop=UQBorderStyle \nright=UQBorderStyle \nbottom=UQBorderStyle \n"
        "horizontal=0/UQBorderStyle UQBrushStyle \nvertical=UQBorderStyle \n");

    TableBorderStyle const copy(table);
    EXPECT_TRUE(copy.equals(static_cast<qel::Object const&>(table)));
    // A plain border replaces the outer sides and keeps the horizontal line. A table border, two
    // lines down, replaces that as well.
    table.setBorder(RectBorderStyle());
    EXPECT_TRUE(copy.equals(table));
    table.setBorder(TableBorderStyle());
    EXPECT_FALSE(copy.equals(table));
    // These setters reach the inner lines too: one left behind would make the text list all six.
    table.setStyle(UQBORDERSTYLE_DASHED);
    table.setLineWidth(2, UQLINEARUNITS_PX);
    table.setBorderBrush(RED);
    EXPECT_STREQ(table.toString().value(), "border=2px/UQBorderStyle #F00 \n");
    EXPECT_EQ(slotOf(static_cast<void (TableBorderStyle::*)(TableBorderStyle const&)>(&TableBorderStyle::setBorder)), 16u);
}
