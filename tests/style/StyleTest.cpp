/*
 * Checks how whole styles are compared, hashed and printed. All three work on the values in force,
 * so a style equals a parent from which it inherits everything, and a change to the parent shows
 * at once. Some attributes are left out of the comparison, and these must not influence the hash
 * either. The test of hashes also covers the parts of a style, such as margins, pens and palettes.
 */
#include "rq_core/style/Style.h"

#include "rq_core/geometry/Matrix.h"
#include "rq_core/style/BasicStyle.h"
#include "rq_core/style/BoxStyle.h"
#include "rq_core/style/Palette.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <functional>
#include <set>

using namespace qel;

TEST(Style, ComparesAndHashesWhatShows)
{
    using Change = std::function<void(BasicStyle&)>;
    // Lives through the whole test, because one of the cases captures it by reference; it also
    // serves as an object of another class at the end.
    Pen const nothing;
    struct {
        char const* what;
        Change change;
        // Whether equals must notice the change. The distinctions are fine: a flag set to false
        // differs from one not set, but one that was set and reset does not. Likewise a text brush
        // that draws nothing is ignored, while such a cell fill counts.
        bool counts;
    } const cases[] = {
        {"name and id", [](BasicStyle& s) { s.setStyleName("x"), s.setStyleId(7); }, false},
        {"palette", [](BasicStyle& s) { s.editPalette().addColor(1); }, false},
        {"paragraph background", [](BasicStyle& s) { s.setParabgCol(Brush(1)); }, false},
        {"paragraph border", [](BasicStyle& s) { s.editParaBorder().setBorderBrush(1); }, false},
        {"baseline", [](BasicStyle& s) { s.setBaselineAlignment(UQVERTALIGN_TOP); }, false},
        {"alpha transparency", [](BasicStyle& s) { s.setAlphaTransparency(1); }, false},
        {"brush that draws nothing", [](BasicStyle& s) { s.setTextBrush(Brush()); }, false},
        {"pen that draws nothing", [&](BasicStyle& s) { s.setPen(nothing); }, false},
        {"case of the font's name", [](BasicStyle& s) { s.editFont().setName("ARIAL"); }, false},
        {"flag that was reset", [](BasicStyle& s) { s.setCellWrap(true), s.resetCellWrap(); }, false},
        {"flag that is false", [](BasicStyle& s) { s.setCellWrap(false); }, true},
        {"cell fill that draws nothing", [](BasicStyle& s) { s.setCellFill(Brush()); }, true},
        {"font", [](BasicStyle& s) { s.editFont().setId(1); }, true},
        {"text brush", [](BasicStyle& s) { s.setTextBrush(Brush(1)); }, true},
        {"indent", [](BasicStyle& s) { s.setParaLeftIndent(Length(1, UQLINEARUNITS_PT)); }, true},
        {"space", [](BasicStyle& s) { s.setParaSpaceAfter(Length(1, UQLINEARUNITS_PT)); }, true},
        {"alignment", [](BasicStyle& s) { s.setParaAlign(UQHORIZALIGN_RIGHT); }, true},
        {"table border", [](BasicStyle& s) { s.editTableBorder().setBorderBrush(1); }, true},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        BasicStyle plain(false), style(false);
        // The name sits on the parent, so the case that sets "ARIAL" on the style compares an own
        // name with an inherited one.
        plain.editFont().setName("Arial");
        style.setInheritFrom(&plain, false);
        EXPECT_TRUE(style.equals(plain));
        int const hash = style.hashCode();
        EXPECT_EQ(hash, plain.hashCode());

        c.change(style);
        EXPECT_EQ(style.equals(plain), !c.counts);
        // The comparison has to hold in both directions and through the overload for any object.
        EXPECT_EQ(plain.equals(static_cast<Object const&>(style)), !c.counts);
        // Equal styles need equal hashes. Unequal ones may collide, so nothing is asked of their
        // hashes here.
        EXPECT_TRUE(c.counts || style.hashCode() == hash);
    }
    EXPECT_FALSE(BasicStyle(false).equals(static_cast<Object const&>(nothing)));
}

TEST(Style, HashesWhatItsParentHasNow)
{
    BasicStyle parent(false), style(false);
    style.setInheritFrom(&parent, false);
    int const hash = style.hashCode();
    // The style itself is not touched, so a hash kept from the call above would now be stale.
    parent.editFont().setWeight(UQFONTWEIGHT_BOLD);
    EXPECT_NE(style.hashCode(), hash);
    EXPECT_EQ(style.hashCode(), parent.hashCode());
}

TEST(Style, HashesAlikeSidesByTheirValue)
{
    struct {
        char const* what;
        // Makes an object in which the same number appears at least twice and returns its hash. If
        // equal parts were merged by a plain exclusive or, they would cancel out: 5 ^ 5 and 6 ^ 6
        // are both 0, and all thousand objects would hash alike.
        std::function<unsigned int(int)> hash;
    } const cases[] = {
        {"margins",
            [](int i) {
                LengthRect margins;
                margins.set(static_cast<float>(i), UQLINEARUNITS_PT);
                return margins.hashCode();
            }},
        {"border",
            [](int i) {
                RectBorderStyle border;
                border.setLineWidth(static_cast<float>(i), UQLINEARUNITS_PT);
                return border.hashCode();
            }},
        {"margins like the padding",
            [](int i) {
                BoxStyle box;
                box.editMargin().left().setValue(static_cast<float>(i));
                // Both boxes get the same left side, so margin and padding must enter the hash in
                // different ways.
                box.editPadding().left().setValue(static_cast<float>(i));
                return box.calculateHashCode();
            }},
        {"two heads of a line",
            [](int i) {
                // The kind runs far past the 14 that have a shape, which does no harm as long as
                // just the hash is asked for.
                tagSOLINEEND const head = {0, static_cast<unsigned int>(i), 0x10001, 0x10001, 0};
                Pen pen;
                pen.setLineBegin(head);
                pen.setLineEnd(head);
                return pen.hashCode();
            }},
        {"two colours",
            [](int i) {
                Palette palette;
                palette.addColor(static_cast<unsigned int>(i));
                palette.addColor(static_cast<unsigned int>(i));
                return palette.hashCode();
            }},
        {"scale",
            [](int i) {
                Matrix matrix;
                matrix.setXScale(static_cast<float>(i));
                matrix.setYScale(static_cast<float>(i));
                return matrix.hashCode();
            }},
        {"indents of a style",
            [](int i) {
                BasicStyle style(false);
                style.setParaLeftIndent(Length(static_cast<float>(i), UQLINEARUNITS_PT));
                style.setParaRightIndent(Length(static_cast<float>(i), UQLINEARUNITS_PT));
                return style.hashCode();
            }},
    };
    for (auto const& c : cases) {
        std::set<unsigned int> hashes;
        for (int i = 1; i <= 1000; ++i)
            hashes.insert(c.hash(i));
        // At least 991 different values, which leaves room for up to nine chance collisions in a
        // thousand.
        EXPECT_GT(hashes.size(), 990u) << c.what;
    }
}

TEST(Style, PrintsWhatShows)
{
    BasicStyle parent(false), style(false);
    style.setInheritFrom(&parent, false);
    parent.setTextBrush(Brush(0xFF));
    parent.setCharset(0x80);
    // A brush that draws nothing is not printed, although it is the style's own.
    style.setBrush(Brush());
    style.setStyleId(255);
    // The id is printed in hexadecimal, 255 as 0xFF, and the font has its line even though nothing
    // is set on it.
    std::string const head = "Style [0xFF]\nfont=''; style=Normal\n";
    // With false, what comes from the parent is left out; the default call below adds its charset
    // and text brush.
    EXPECT_EQ(textOf(style.toString(false)), head);
    EXPECT_EQ(textOf(style.toString()), head + "charset=0x80\ntextBrush=" + textOf(Brush(0xFF).toString()) + "\n");
    style.setStyleId(0);
    // A name that is set but empty still prints its quotes, which are absent above where no name
    // was set.
    style.setStyleName("");
    EXPECT_EQ(textOf(style.toString(false)), "Style [0x0 '']\nfont=''; style=Normal\n");
}
