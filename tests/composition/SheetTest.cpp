/*
 * Builds one page with samples of lines, flows, borders, texts and nested boxes, and checks that
 * each child lies within its parent. make() owns the samples, fill() puts tiles into a container,
 * and show() wraps a finished sample and adds it to the page, whose layout stays suspended until
 * all samples are there. Then the page is checked, drawn into an SvgVect and framed level by
 * level; the drawing itself is not compared with anything.
 */
#include "composition/TestBox.h"
#include "rq_core/composition/BorderGlyph.h"
#include "rq_core/composition/FlowComposition.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/composition/MonoGlyph.h"
#include "rq_core/composition/MultiGlyph.h"
#include "rq_core/composition/TextGlyph.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/vector/VectorBorderRenderer.h"
#include "standins/TestText.h"
#include "svg/SvgVect.h"

#include <gtest/gtest.h>

#include <memory>

using qel::GlyphUtils;
using qel::utf16;

namespace {

/// A filled rectangle.
class Tile : public TestBox {
public:
    Tile(int width, int height, unsigned int color, SvgVect& out)
        : TestBox(width, height)
        , m_out(out)
    {
        m_brush.setSolidBrush(color);
    }

    void render(int x, int y, UQAlignPointtag anchor) override
    {
        GDIRECTtag rect;
        GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, 1, 1);
        m_out.rect(rect.left, rect.top, rect.right, rect.bottom, nullptr, &m_brush, nullptr);
    }

private:
    qel::Brush m_brush;
    SvgVect& m_out;
};

/// A page with a sample of every way to arrange boxes.
class Sheet : public testing::Test {
protected:
    Sheet()
    {
        // Held until the test has added its last sample, so that the page is laid out with all of
        // them at once instead of after each.
        m_page.suspendLayout();
        m_page.setMaximumWidth(WIDTH);
        m_page.editBorder()->editPadding().set(10, UQLINEARUNITS_PX);
    }

    template<typename Glyph, typename... Arguments>
    Glyph& make(Arguments&&... arguments)
    {
        auto glyph = std::make_unique<Glyph>(std::forward<Arguments>(arguments)...);
        // Taken before the move, which leaves `glyph` empty. The object itself stays where it is
        // when m_glyphs grows, so the reference holds.
        Glyph& made = *glyph;
        m_glyphs.push_back(std::move(glyph));
        return made;
    }
    /// From red over yellow to green, so that the order shows.
    Tile& tile(int width, int height, unsigned int step)
    {
        // Green is capped because 0x60 x 3 = 0x120 would spill into the blue byte. Steps must stay
        // below 7: 0x28 x 7 = 280 is more than 0xFF, and the unsigned difference would wrap round.
        return make<Tile>(width, height, 0x40 | std::min(0xFFu, 0x60 * step) << 8 | (0xFF - 0x28 * step), out);
    }
    template<typename Box>
    Box& fill(Box& box)
    {
        // Side by side the tiles take 270 and are up to 30 high; stacked they take 120 and are up
        // to 70 wide. The container sizes in the test build on this.
        int const widths[] = {30, 60, 50, 40, 70, 20};
        int const heights[] = {20, 30, 10, 20, 24, 16};
        for (unsigned int i = 0; i < 6; ++i)
            box.add(tile(widths[i], heights[i], i));
        return box;
    }
    qel::TextGlyph& text(unsigned short const* content)
    {
        return make<qel::TextGlyph>(content, qel::TextObject::NO_LENGTH, texts, 1, 1, 1.0f, 0, 0);
    }
    /// Text that can shrink.
    qel::TextGlyph& frame(int width, int height)
    {
        // Made from the number FRAME instead of a string; the test puts the text under that number
        // before it calls this.
        auto& glyph = make<qel::TextGlyph>(FRAME, texts, 1, 1, 1.0f, 0, 0);
        glyph.text().enableAutoScale();
        glyph.setSize(width, height);
        return glyph;
    }
    /// Puts a sample on the page as large as it is, with some room around it.
    void show(qel::Glyph& sample)
    {
        auto& room = make<qel::MonoGlyph>(1, 1);
        room.editBorder()->editPadding().set(4, UQLINEARUNITS_PX);
        // Reads the sample's size at once, so the sample has to be filled and sized before it is
        // shown. The 8 is the padding of 4 on both sides.
        room.setPreferredSize(sample.width() + 8, sample.height() + 8);
        room.setChild(sample);
        m_page.add(room);
    }

    static constexpr int WIDTH = 900;
    static constexpr unsigned int FRAME = 1;
    SvgVect out;
    TestText texts{&out};
    qel::VectorBorderRenderer borders{out};
    qel::FlowComposition m_page{1, 1, UQFLOWDIRECTION_RIGHT_DOWN, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, false};

private:
    // Keeps alive what the containers only refer to. As the last member it is destroyed first,
    // while `out`, `texts` and `borders`, which the glyphs use, still exist.
    std::vector<std::unique_ptr<qel::Glyph>> m_glyphs;
};

/// Everything lies in the client area of what it lies in.
void expectInside(qel::CompoundGlyph& parent)
{
    for (int i = 0; i < parent.childCount(); ++i) {
        qel::Glyph& child = *parent.childAt(i);
        GDIPOINTtag const& point = parent.childPosAt(i);
        GDIRECTtag rect;
        // Child positions count from the parent's client area, so the rectangle is held against 0
        // and the client size without adding borders or padding.
        GlyphUtils::getGlyphRect(child, point.x, point.y, parent.childAnchorPointAt(i), rect, 1, 1);
        EXPECT_TRUE(rect.left >= 0 && rect.top >= 0 && rect.right <= parent.clientWidth() && rect.bottom <= parent.clientHeight())
            << "child " << i << " of " << parent.toString(0, 0).value();
        // Goes down into compound children; a glyph of another type ends the recursion.
        if (auto* const compound = dynamic_cast<qel::CompoundGlyph*>(&child))
            expectInside(*compound);
    }
}

}

/// To look at the page: SHEET=sheet.svg rq_tests --gtest_filter='Sheet.*' && rsvg-convert -b white -o sheet.png sheet.svg
TEST_F(Sheet, KeepsEverythingInItsBox)
{
    for (int direction = UQLINEARDIRECTION_LEFT_TO_RIGHT; direction <= UQLINEARDIRECTION_BOTTOM_TO_TOP; ++direction) {
        for (int alignment = UQHORIZALIGN_LEFT; alignment <= UQHORIZALIGN_JUSTIFY; ++alignment) {
            auto& line = make<qel::LinearComposition>(1, 1, static_cast<UQLinearDirectiontag>(direction),
                static_cast<UQHorizAligntag>(alignment), static_cast<UQVertAligntag>(alignment << 16));
            fill(line);
            // Leaves 300 - 270 = 30 spare along a row and 140 - 120 = 20 along a column, so that
            // the alignments differ.
            direction < UQLINEARDIRECTION_TOP_TO_BOTTOM ? line.setSize(300, 40) : line.setSize(90, 140);
            show(line);
        }
    }
    for (int direction = UQFLOWDIRECTION_RIGHT_DOWN; direction <= UQFLOWDIRECTION_UP_LEFT; ++direction) {
        for (bool const shrinkToFit : {false, true}) {
            auto& flow = make<qel::FlowComposition>(
                1, 1, static_cast<UQFlowDirectiontag>(direction), UQHORIZALIGN_RIGHT, UQVERTALIGN_MIDDLE, shrinkToFit);
            fill(flow);
            // At 90 by 70, rows to the right hold 30 + 60, 50 + 40 and 70 + 20, but need a height
            // of 30 + 20 + 24 = 74, so the tiles must shrink. At 190 by 122 they fit as they are,
            // even all six in one column of 120.
            shrinkToFit ? flow.setSize(90, 70) : flow.setSize(190, 122);
            show(flow);
        }
    }
    // 1 point is 1 1/3 pixels and 3 points are exactly 4, so the samples cover a border that needs
    // rounding and one that does not.
    for (float const points : {1.f, 3.f}) {
        auto& border = make<qel::BorderGlyph>(1, 1, tile(100, 50, 1));
        border.editBorder().editBorder().setBorderBrush(0x800000);
        border.editBorder().editBorder().setLineWidth(points, UQLINEARUNITS_PT);
        border.editBorder().editBorder().setStyle(UQBORDERSTYLE_SOLID);
        border.setBorderRenderer(&borders);
        show(border);

        auto& line = make<qel::LinearComposition>(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_LEFT, UQVERTALIGN_MIDDLE);
        line.editBorder()->set(border.editBorder());
        line.setBorderRenderer(&borders);
        show(fill(line));

        auto& mono = make<qel::MonoGlyph>(1, 1);
        mono.editBorder()->set(border.editBorder());
        mono.setBorderRenderer(&borders);
        mono.setPreferredSize(80, 60);
        mono.setChild(tile(40, 20, 3));
        mono.setChildPosition(15, 25);
        show(mono);
    }
    auto& corners = make<qel::MultiGlyph>(1, 1);
    corners.setPreferredSize(120, 60);
    corners.addChild(tile(30, 20, 0), 0, 0);
    // The corner tiles are anchored by the corner they share with the box, so they reach inwards:
    // anchored top right at 120, this one covers 90 to 120.
    corners.addChild(tile(30, 20, 1), 120, 0)->anchor = UQALIGNPOINT_TOP_RIGHT;
    corners.addChild(tile(30, 20, 2), 60, 30)->anchor = UQALIGNPOINT_MIDDLE_CENTER;
    corners.addChild(tile(30, 20, 3), 0, 60)->anchor = UQALIGNPOINT_BOTTOM_LEFT;
    corners.addChild(tile(30, 20, 4), 120, 60)->anchor = UQALIGNPOINT_BASELINE_RIGHT;
    show(corners);

    show(text(utf16<"A word or two">));
    auto& wrapped = text(utf16<"Rain falls on the hills and on the plain">);
    wrapped.text().enableWrap();
    wrapped.setWidth(100);
    show(wrapped);
    auto& turned = text(utf16<"Turned">);
    // Three quarters of a turn, in radians.
    turned.text().setExtraRotation(4.712389f);
    show(turned);
    auto& slanting = text(utf16<"Slanting">);
    slanting.text().setExtraRotation(0.5f);
    show(slanting);
    texts.changeItems[FRAME] = u"Text that shrinks until it fits";
    show(frame(150, 40));
    auto& turning = frame(30, 130);
    turning.text().enableAutoRotate();
    show(turning);
    auto& shrinkingLines = frame(100, 20);
    shrinkingLines.text().enableWrap();
    shrinkingLines.text().enableWrapOnWord();
    show(shrinkingLines);

    auto& legend = make<qel::FlowComposition>(1, 1, UQFLOWDIRECTION_RIGHT_DOWN, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, false);
    legend.setMaximumWidth(240);
    legend.editBorder()->editBorder().setBorderBrush(0x800000);
    legend.editBorder()->editBorder().setLineWidth(1, UQLINEARUNITS_PT);
    legend.editBorder()->editBorder().setStyle(UQBORDERSTYLE_SOLID);
    legend.setBorderRenderer(&borders);
    unsigned short const* const names[] = {utf16<"North">, utf16<"South and east">, utf16<"West">, utf16<"Sea">};
    for (unsigned int i = 0; i < 4; ++i) {
        auto& entry = make<qel::LinearComposition>(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_LEFT, UQVERTALIGN_MIDDLE);
        entry.editBorder()->editPadding().set(3, UQLINEARUNITS_PX);
        entry.add(tile(10, 10, i));
        auto& name = text(names[i]);
        name.text().enableWrap();
        entry.add(name);
        legend.add(entry);
    }
    show(legend);
    // Lays the page out; the checks, the drawing and m_page.height() below depend on it.
    m_page.resumeLayout();

    expectInside(m_page);
    m_page.render(0, 0, UQALIGNPOINT_TOP_LEFT);
    // One colour each for the page, the rooms, the samples and what lies in them. Tiles and names
    // in the legend lie one level deeper and take the last colour again.
    unsigned int const colors[] = {0xC0C0C0, 0xFF00FF, 0x808080, 0};
    GlyphUtils::drawChildBorderHotspots(m_page, 0, 0, UQALIGNPOINT_TOP_LEFT, colors, 4, out);
    // Without the variable getenv() gives null and no file is written.
    if (char const* const path = std::getenv("SHEET"))
        out.save(path, WIDTH, m_page.height());
}
