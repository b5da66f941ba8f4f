/*
 * Checks how a box adds up margin, border line and padding on each side, and how its parts are
 * replaced, copied and compared. The sides of the shared frame differ by powers of ten, so an
 * inset that mixes up two sides or leaves out a part shows in its digits.
 */
#include "rq_core/style/BoxStyle.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::BoxStyle;
using qel::LengthRect;
using qel::RectBorderStyle;

namespace {

/// Line, padding and margin in points.
constexpr SOBORDERtag side(unsigned int line, unsigned int padding, unsigned int margin)
{
    // The record counts in twentieths of a point, so a line of 10 points is stored as 200.
    return {line * 20, 0, 0, padding * 20, margin * 20};
}

/// Insets of 6 on the left, 60 at the top, 600 on the right and 6000 at the bottom.
constexpr SOFRAMEBORDERtag FRAME = {{}, {side(10, 20, 30), side(1, 2, 3), side(1000, 2000, 3000), side(100, 200, 300)}};

}

TEST(BoxStyle, MeasuresFromTheOutsideIn)
{
    // The frame lists its sides as top, left, bottom, right, which is why the second entry, 1 + 2
    // + 3, gives the left inset of 6.
    BoxStyle const box(FRAME, nullptr);
    UQLinearUnitstag const pt = UQLINEARUNITS_PT;
    EXPECT_EQ(box.leftClientInset(pt, 96), 6);
    EXPECT_EQ(box.topClientInset(pt, 96), 60);
    EXPECT_EQ(box.rightClientInset(pt, 96), 600);
    EXPECT_EQ(box.bottomClientInset(pt, 96), 6000);
    EXPECT_EQ(box.leftPaddingInset(pt, 96), 4);
    EXPECT_EQ(box.topPaddingInset(pt, 96), 40);
    EXPECT_EQ(box.rightPaddingInset(pt, 96), 400);
    EXPECT_EQ(box.bottomPaddingInset(pt, 96), 4000);
    EXPECT_EQ(box.getOutsideWidth(10, pt, 96), 616);
    EXPECT_EQ(box.getOutsideHeight(10, pt, 96), 6070);
    // The insets of 6 and 600 come off the width, and the result may fall below zero: 10 - 606 =
    // -596.
    EXPECT_EQ(box.getClientWidth(10, pt, 96), -596);
    EXPECT_EQ(box.getClientHeight(7000, pt, 96), 940);
    // 6 points at 96 dots per inch are 6 * 96 / 72 = 8 pixels.
    EXPECT_EQ(box.leftClientInset(UQLINEARUNITS_PX, 96), 8);
    EXPECT_EQ(BoxStyle().getOutsideWidth(100, pt, 96), 100);
}

TEST(BoxStyle, SetsOnlyWhatIsAskedFor)
{
    BoxStyle box(FRAME.border, nullptr);
    // A new border takes just the line from the record. The old padding and margin stay, so the
    // left inset is 5 + 2 + 3 = 10, not 15.
    box.setLeftBorder(side(5, 5, 5), nullptr);
    box.setTopBorder(side(6, 6, 6), nullptr);
    box.setRightBorder(side(7, 7, 7), nullptr);
    box.setBottomBorder(side(8, 8, 8), nullptr);
    EXPECT_EQ(box.leftClientInset(UQLINEARUNITS_PT, 96), 10);
    EXPECT_EQ(box.topClientInset(UQLINEARUNITS_PT, 96), 56);
    EXPECT_EQ(box.rightClientInset(UQLINEARUNITS_PT, 96), 507);
    EXPECT_EQ(box.bottomClientInset(UQLINEARUNITS_PT, 96), 5008);

    LengthRect margin;
    // Outputs passed as null are skipped, so a caller can ask for the margin alone.
    BoxStyle::setBoxStyle(FRAME, nullptr, nullptr, &margin, nullptr);
    EXPECT_EQ(margin.right().value(), 300);
    RectBorderStyle border;
    BoxStyle::setBoxStyle(nullptr, nullptr, nullptr, nullptr, nullptr, &border, &margin, nullptr);
    EXPECT_TRUE(border.isNull());
}

TEST(BoxStyle, CopiesComparesAndPrints)
{
    BoxStyle box(FRAME, nullptr);
    BoxStyle copy(box);
    EXPECT_TRUE(copy.equals(static_cast<qel::Object const&>(box)));
    EXPECT_EQ(copy.calculateHashCode(), box.calculateHashCode());
    copy.editFill().setSolidBrush(0xFF);
    EXPECT_FALSE(copy.equals(box));
    box.set(copy);
    EXPECT_TRUE(copy.equals(box));
    // The border's text ends with a line break of its own, hence the empty line before the fill.
    EXPECT_EQ(textOf(BoxStyle().toString()).find("border=border=UQBorderStyle \n\nfill=UQBrushStyle\nmargin=[left="), 0u);
}
