/*
 * Puts glyphs into table rows and columns by place, a range of cells that includes both ends, and
 * checks how they are measured and sized. A glyph over several columns is left out of a column's
 * width, and one over several rows out of a row's height. After setWidth() or setHeight(), apply()
 * hands the size on to the glyphs. Measured sizes can be kept, so they need a reset when a glyph
 * changes.
 */
#include "rq_core/composition/TableRowColumn.h"

#include "composition/TestBox.h"
#include "rq_core/composition/TextGlyph.h"
#include "rq_core/util/Utf16Literal.h"
#include "standins/TestText.h"
#include "util/Throws.h"

using qel::TableColumn;
using qel::TableGlyphPos;
using qel::TableRow;

namespace {

TableGlyphPos place(qel::Glyph& glyph, int firstRow, int lastRow, int firstColumn, int lastColumn, int priority = 0)
{
    TableGlyphPos pos(glyph, 0, 0);
    pos.firstRow = firstRow;
    pos.lastRow = lastRow;
    pos.firstColumn = firstColumn;
    pos.lastColumn = lastColumn;
    pos.resizePriority = priority;
    return pos;
}

}

TEST(TableColumn, IsAsWideAsItsOwnGlyphsNeed)
{
    TestBox own(80, 20);
    TestBox narrow(30, 20);
    TestBox wide(500, 20);
    own.minimum.width = 20;
    TableGlyphPos ownPos = place(own, 0, 0, 1, 1, 3);
    TableGlyphPos narrowPos = place(narrow, 1, 1, 1, 1);
    TableGlyphPos widePos = place(wide, 2, 2, 1, 2, 7); // reaches into the next column
    TableColumn column;
    column.addGlyph(widePos);
    EXPECT_EQ(column.minWidth(), 0);
    EXPECT_EQ(column.prefWidth(), 0);
    EXPECT_FALSE(column.hasNonSpannedGlyphs());
    // The spanning glyph adds no width, but its priority does count.
    EXPECT_EQ(column.resizePriority(), 7);

    column.addGlyph(ownPos);
    column.addGlyph(narrowPos);
    EXPECT_EQ(column.minWidth(), 20);
    EXPECT_EQ(column.prefWidth(), 80);
    EXPECT_EQ(column.resizePriority(), 7); // as it was first asked for

    column.setWidth(50);
    // `own` gives way from 80 to 50, `narrow` prefers 30 and is not stretched, and `wide` is not
    // sized by a single column.
    column.apply();
    EXPECT_EQ(own.width(), 50);
    EXPECT_EQ(narrow.width(), 30);
    EXPECT_EQ(wide.width(), 500);
    column.setWidth(5);
    // `own` stops at its minimum of 20 and is wider than the column.
    column.apply();
    EXPECT_EQ(own.width(), 20);

    column.setWidth(100);
    column.apply();
    EXPECT_EQ(own.width(), 80) << "it gets what it prefers again";
    EXPECT_EQ(narrow.width(), 30);

    own.minimum.width = 25;
    EXPECT_EQ(column.minWidth(), 20); // measured once
    column.resetMinWidth();
    EXPECT_EQ(column.minWidth(), 25);
}

TEST(TableRow, CountsGlyphsThatCoverSeveralColumns)
{
    TestBox wide(100, 20);
    TestBox tall(10, 90);
    wide.minimum.height = 5;
    TableGlyphPos widePos = place(wide, 0, 0, 0, 1, 1);
    TableGlyphPos tallPos = place(tall, 0, 1, 2, 2, 2);
    TableRow row;
    row.addGlyph(widePos);
    row.addGlyph(tallPos);
    // `tall` covers two rows, so its 90 does not count and apply() leaves it alone. `wide` covers
    // two columns but one row, and counts in full.
    EXPECT_EQ(row.minHeight(), 5);
    EXPECT_EQ(row.prefHeight(), 20);
    EXPECT_EQ(row.resizePriority(), 1);
    row.setHeight(10);
    row.apply();
    EXPECT_EQ(wide.height(), 10);
    EXPECT_EQ(tall.height(), 90);
}

TEST(TableColumn, TakesAPlaceWholeOrNotAtAll)
{
    TestBox box(40, 20);
    TableGlyphPos lower = place(box, 2, 3, 0, 0);
    TableGlyphPos overlapping = place(box, 1, 3, 0, 0);
    TableGlyphPos upper = place(box, 1, 1, 0, 0);
    TableGlyphPos wrong = place(box, -1, 9, 0, 0);
    TableColumn column;
    column.addGlyph(lower);
    // Row 1 is free, row 2 is taken. The failed call must leave nothing behind in row 1, or
    // `upper` would not fit there later.
    expectException(15, "Only one glyph is allowed per cell", [&] { column.addGlyph(overlapping); });
    expectException(137, "ArrayList.get(): invalid parameter", [&] { column.addGlyph(wrong); });
    expectException(137, "ArrayList.get(): invalid parameter", [&] { column.removeGlyph(-1); });
    EXPECT_EQ(column.glyphCount(), 1);
    column.addGlyph(upper); // the cell is still free

    // `lower` covers rows 2 and 3 and counts as one glyph until both are cleared. A row past the
    // end is ignored, unlike one below zero.
    column.removeGlyph(3);
    EXPECT_EQ(column.glyphCount(), 2);
    column.removeGlyph(2);
    column.removeGlyph(100);
    EXPECT_EQ(column.glyphCount(), 1);
}

TEST(TableColumn, BreaksLinesOnlyWhileItIsTooNarrow)
{
    TestText service;
    qel::TextGlyph number(qel::utf16<"12.3 mm">, qel::TextObject::NO_LENGTH, service, 1, 1, 1, 0, 0);
    number.text().enableWrap();
    TableGlyphPos pos = place(number, 0, 0, 0, 0);
    TableColumn column;
    TableRow row;
    column.addGlyph(pos);
    row.addGlyph(pos);
    for (auto const& [width, size] : {std::pair(72, "56x16"), std::pair(40, "40x32"), std::pair(72, "56x16")}) {
        // The width goes first because the height follows from it: the text takes 56 pixels, which
        // fits 72 on one line of 16 but needs two lines at 40. The row has to measure its height
        // anew for each width.
        column.setWidth(width);
        column.apply();
        row.resetPrefHeight();
        row.apply();
        EXPECT_EQ(std::to_string(number.width()) + "x" + std::to_string(number.height()), size);
    }
}
