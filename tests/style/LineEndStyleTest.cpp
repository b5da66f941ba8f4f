/*
 * Checks the heads of lines, which are built from a small record of kind, size, aspect and flags.
 * The kind selects a fixed drawing program and its inset, size and aspect together with the pen's
 * width give the scale, and equality and hash work on the stored values. Kinds without a drawing
 * give null rather than an error.
 */
#include "rq_core/style/LineEndStyle.h"

#include "geometry/RecordedShape.h"
#include "util/Slots.h"

#include <gtest/gtest.h>

#include <cmath>

using qel::LineEndStyle;

namespace {

// A fraction with its numerator in the high half and its denominator in the low: 1/1 here, while
// 0x00030002 is 3/2 = 1.5.
constexpr unsigned int ONE = 0x00010001;

LineEndStyle head(unsigned int kind, unsigned int flags = 0)
{
    return LineEndStyle(tagSOLINEEND{0, kind, ONE, ONE, flags});
}

}

TEST(LineEndStyle, HasAShapeForEachKind)
{
    for (unsigned int kind = 1; kind <= 14; ++kind) {
        SCOPED_TRACE(kind);
        LineEndStyle const style = head(kind);
        ASSERT_TRUE(style.lineEnderDef());
        EXPECT_EQ(style.lineEnderDef()->program, style.shapeDef());
        EXPECT_EQ(style.lineEnderDef()->inset, kind == 1 || kind == 3 || kind == 9 ? 18 : 0);
        GDIRECTtag const box = style.boundingBox();
        EXPECT_EQ(box.top, -36);
        EXPECT_EQ(box.bottom, 36);
    }
    // The tip lies at the origin and the head extends towards negative x, with a notch at -36.
    EXPECT_EQ(
        RecordedShape(head(3), 0, 0).text, "<; cap 0; join 8192; begin; move 0,0; line -54,36; line -36,0; line -54,-36; line 0,0; end; >");
    EXPECT_EQ(RecordedShape(head(5), 0, 0).text, "<; cap 0; join 0; begin; move 36,36; ellipse to -36,-36; end; >");
    // Kinds outside 1 to 14 have no shape, nor does a valid kind with the flag against it.
    for (LineEndStyle const& none : {LineEndStyle(), head(15), head(0xFFFFFFFF), head(1, SOLINEEND_NO_SHAPE)}) {
        EXPECT_EQ(none.shapeDef(), nullptr);
        EXPECT_EQ(none.lineEnderDef(), nullptr);
    }
    EXPECT_EQ(slotOf(&LineEndStyle::hashcode), 8u);
}

TEST(LineEndStyle, GrowsWithThePen)
{
    struct {
        unsigned int size, aspect, flags;
        int penWidth;
        // yScale is the size and xScale the size times the aspect, so 1 and 2 give 2 across and 1
        // up. A pen of 73, wider than the 72 units from -36 to 36, doubles both unless the size is
        // fixed. Values that are not finite fall back to 1.
        float xScale, yScale;
    } const cases[] = {
        {ONE, 0x00020001, 0, 0, 2, 1}, {ONE, 0x00020001, 0, 73, 4, 2}, // the height of the head
        {ONE, 0x00020001, SOLINEEND_FIXED_SIZE, 73, 2, 1}, {0x00030002, ONE, 0, 0, 1.5f, 1.5f},
        {0x00010000, 0, 0, 0, 1, 1}, // infinite, and no number at all
    };
    for (auto const& c : cases) {
        LineEndStyle const style(tagSOLINEEND{0, 1, c.size, c.aspect, c.flags});
        float xScale, yScale;
        style.getScale(c.penWidth, &xScale, &yScale);
        EXPECT_EQ(xScale, c.xScale);
        EXPECT_EQ(yScale, c.yScale);
    }
}

TEST(LineEndStyle, ComparesByValue)
{
    LineEndStyle const broken(tagSOLINEEND{0, 1, 0x00010000, 0, 6});
    EXPECT_TRUE(std::isinf(broken.size()));
    EXPECT_TRUE(std::isnan(broken.aspect()));
    LineEndStyle copy(broken);
    // Comparing the aspects as plain floats would fail here, because NaN does not equal itself.
    EXPECT_TRUE(copy.equals(static_cast<qel::Object const&>(broken)));
    // 1 ^ 6 is 7, so the hash comes to 0xC0000007.
    EXPECT_EQ(copy.hashcode(), ((1u ^ 6) + 0x80000000) ^ 0x40000000);
    EXPECT_FALSE(copy.equals(head(1, 6)));
    copy.setNull();
    EXPECT_TRUE(copy.equals(LineEndStyle()));
}
