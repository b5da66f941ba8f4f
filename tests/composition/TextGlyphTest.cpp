/*
 * Checks how a text takes part in layout as a glyph: the sizes it reports, the format it hands its
 * text, where it is drawn, and how it behaves inside lines, flows and borders. The tests set sizes
 * or options and then ask for a size or render, which makes the text lay itself out if needed. The
 * text service records calls and counts layouts, so some tests also check that a layout is reused.
 */
#include "rq_core/composition/TextGlyph.h"
#include "composition/TestBox.h"
#include "composition/formatOf.h"
#include "rq_core/composition/BorderGlyph.h"
#include "rq_core/composition/FlowComposition.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/util/Utf16Literal.h"
#include "standins/TestText.h"

#include <gtest/gtest.h>

#include <list>

using qel::TextGlyph;
using qel::utf16;

namespace {

constexpr unsigned int ALL = qel::TextObject::NO_LENGTH;

class TextGlyphTest : public testing::Test {
protected:
    // Declared before glyph, which is constructed with it and destroyed before it.
    TestText engine;
    TextGlyph glyph{utf16<"Hello world">, ALL, engine, 1, 1, 1.0f, 0, 0};
};

}

TEST_F(TextGlyphTest, IsAsLargeAsItsText)
{
    EXPECT_EQ(glyph.width(), 88);
    EXPECT_EQ(glyph.height(), 16);
    // Eleven characters of 8 are 88 wide; at 50 the text breaks after "Hello" into two lines of
    // 16. That makes two layouts, one natural and one wrapped.
    glyph.text().enableWrap();
    glyph.setWidth(50);
    EXPECT_EQ(glyph.width(), 50);
    EXPECT_EQ(glyph.height(), 32);
    EXPECT_EQ(engine.layouts(), 2);
    EXPECT_EQ(glyph.preferredWidth(0), 88) << "so that it can grow back";
    // The widest word decides: five letters of 8.
    EXPECT_EQ(glyph.preferredWidth(TextGlyph::NARROWEST), 40);

    // Seven letters need 56, but the width is still 50, so even this one word takes two lines.
    glyph.text().setText(utf16<"Goodbye">, ALL);
    EXPECT_EQ(glyph.preferredWidth(0), 56);
    EXPECT_EQ(glyph.preferredHeight(0), 32);
    int const layouts = engine.layouts();
    glyph.text().setText(utf16<"Bye">, ALL);
    glyph.render(0, 0, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(glyph.preferredHeight(0), 16);
    EXPECT_EQ(engine.layouts(), layouts + 1);
}

TEST_F(TextGlyphTest, HoldsItsTextToItsSize)
{
    // A quarter turn swaps the sides: the glyph's width of 300 then limits the text's height, and
    // its height of 50 the text's width. Half a turn swaps nothing, and at 0.3 the text gets no
    // limits.
    struct {
        float rotation;
        char const* wide;
        char const* both;
    } const cases[] = {
        {0, "300x-", "300x50"},
        {3.1415927f, "300x-", "300x50"},
        {1.5707964f, "-x300", "50x300"},
        {4.712389f, "-x300", "50x300"},
        {-1.5707964f, "-x300", "50x300"},
        {0.3f, "-x-", "-x-"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.rotation);
        TextGlyph text(utf16<"Hello">, ALL, engine, 1, 1, 1.0f, 0, 0);
        text.text().setExtraRotation(c.rotation);
        text.setWidth(300);
        text.render(0, 0, UQALIGNPOINT_TOP_LEFT);
        EXPECT_EQ(formatOf(text.text()), c.wide);
        text.setHeight(50);
        text.render(0, 0, UQALIGNPOINT_TOP_LEFT);
        EXPECT_EQ(formatOf(text.text()), c.both);
    }
}

TEST_F(TextGlyphTest, TurnsItsTextOnlyInAFormatWithBothSizes)
{
    glyph.text().enableAutoRotate();
    glyph.setSize(20, 100);
    EXPECT_EQ(glyph.preferredWidth(0), 16);
    EXPECT_EQ(glyph.preferredHeight(0), 88);
    // Counted after the sizes were asked for, so that rendering has to reuse their layout.
    int const layouts = engine.layouts();
    glyph.render(0, 0, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(engine.layouts(), layouts);
    glyph.setSize(100, 20);
    EXPECT_EQ(glyph.preferredWidth(0), 88);
    EXPECT_EQ(formatOf(glyph.text()), "100x20");
}

TEST_F(TextGlyphTest, IsDrawnInTheMiddleOfItsText)
{
    engine.changeItems[7] = u"Hello";
    TextGlyph frame(7, engine, 1, 1, 1.0f, 0, 0);
    frame.setWidth(250);
    TextGlyph turnedFrame(7, engine, 1, 1, 1.0f, 0, 0);
    turnedFrame.text().setExtraRotation(4.712389f);
    turnedFrame.setSize(20, 250);
    TextGlyph turningFrame(7, engine, 1, 1, 1.0f, 0, 0);
    turningFrame.text().enableAutoRotate();
    turningFrame.setSize(20, 250);
    TextGlyph turned(utf16<"Hello">, ALL, engine, 1, 1, 1.0f, 0, 0);
    turned.text().setExtraRotation(4.712389f);
    TextGlyph upwards(utf16<"Hello">, ALL, engine, 1, -1, 1.0f, 0, 0);
    // All are drawn at 100, 100. The bottom right anchor gives 100 - 88 = 12 and 100 - 16 = 84.
    // Texts turned by 270 degrees start at their lower end: 100 + 250 = 350 for a frame as long as
    // its format, 100 + 40 = 140 for a plain text.
    struct {
        TextGlyph& glyph;
        UQAlignPointtag anchor;
        char const* call;
    } const cases[] = {
        {glyph, UQALIGNPOINT_TOP_LEFT, "displayTextAtPoint 100 100 88x16"},
        {glyph, UQALIGNPOINT_BOTTOM_RIGHT, "displayTextAtPoint 12 84 88x16"},
        {glyph, UQALIGNPOINT_BASELINE_CENTER, "displayTextAtPoint 56 84 88x16"},
        {frame, UQALIGNPOINT_TOP_LEFT, "displayTextFrame 100 100 250x16"}, // as wide as its format
        {turnedFrame, UQALIGNPOINT_TOP_LEFT, "displayTextFrame 100 350 250x16 270"},
        {turningFrame, UQALIGNPOINT_TOP_LEFT, "displayTextFrame 100 350 250x16 270"},
        {turned, UQALIGNPOINT_TOP_LEFT, "displayTextAtPoint 100 140 40x16 270"},
        {upwards, UQALIGNPOINT_TOP_LEFT, "displayTextAtPoint 100 100 40x16"}, // from there downwards on a page that grows upwards
    };
    for (auto const& c : cases) {
        c.glyph.render(100, 100, c.anchor);
        EXPECT_EQ(engine.calls.back(), c.call);
    }
}

TEST_F(TextGlyphTest, TellsItsOptionsInADump)
{
    glyph.text().enableWrap();
    std::string const dump = glyph.toString(3, 4).value();
    // No width has been set, so the text stays 88 wide although it may wrap.
    EXPECT_NE(dump.find("Size:      88, 16\n"), std::string::npos);
    EXPECT_NE(dump.find("text=\"Hello world\"\nOptions: enableWrap disableAutoRotate visible \nfontScale=100%textRotationAngle=0\n"),
        std::string::npos)
        << dump;
    EXPECT_TRUE(glyph.text().isDirty()) << "a dump makes it lay out again";
}

TEST_F(TextGlyphTest, MakesLinesTallerWhenItWraps)
{
    // Side by side the texts want 88 + 24 = 112. In 100 the wrapping one gives up the missing 12,
    // and 76 is too little for one line; its neighbour is stretched to the new height of 32.
    struct {
        UQLinearDirectiontag direction;
        int width;
        char const* layout;
        int height;
    } const cases[] = {
        {UQLINEARDIRECTION_TOP_TO_BOTTOM, 50, "0,0 50x32; 0,32 50x16", 48},
        {UQLINEARDIRECTION_LEFT_TO_RIGHT, 100, "0,0 76x32; 76,0 24x32", 32},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.layout);
        TextGlyph wrapped(utf16<"Hello world">, ALL, engine, 1, 1, 1.0f, 0, 0);
        TextGlyph other(utf16<"Bye">, ALL, engine, 1, 1, 1.0f, 0, 0);
        wrapped.text().enableWrap();
        qel::LinearComposition line(1, 1, c.direction, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
        line.add(wrapped);
        line.add(other);
        line.setWidth(c.width);
        EXPECT_EQ(layoutOf(line), c.layout);
        EXPECT_EQ(line.height(), c.height);
    }
}

TEST_F(TextGlyphTest, MakesRowsOfAFlowTallerWhenItWraps)
{
    glyph.text().enableWrap();
    TestBox mark(10, 10);
    qel::LinearComposition entry(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
    entry.add(mark);
    entry.add(glyph);
    TestBox next(10, 10);
    qel::FlowComposition flow(1, 1, UQFLOWDIRECTION_RIGHT_DOWN, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, false);
    flow.add(entry);
    flow.add(next);
    // The entry wants 10 + 88 = 98, so its text gets 80 and wraps. The row grows to 32, and the
    // next box has to start below that.
    flow.setWidth(90);
    EXPECT_EQ(layoutOf(flow), "0,0 90x32; 0,32 10x10");
}

TEST_F(TextGlyphTest, KeepsItsSizeFreeInABorder)
{
    glyph.text().enableWrap();
    qel::BorderGlyph border(1, 1);
    border.setChild(glyph);
    EXPECT_EQ(border.height(), 16);
    border.setWidth(50);
    EXPECT_EQ(border.height(), 32);
}

TEST(TextGlyph, IsLaidOutOnceInALegend)
{
    constexpr int ENTRIES = 1000;
    for (bool const wraps : {false, true}) {
        TestText service;
        // Lists, because adding to them never moves their elements, and the compositions refer to
        // these while the lists still grow.
        std::list<TextGlyph> texts;
        std::list<TestBox> boxes;
        std::list<qel::LinearComposition> entries;
        qel::FlowComposition legend(1, 1, UQFLOWDIRECTION_RIGHT_DOWN, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, false);
        legend.setMaximumWidth(800);
        legend.suspendLayout();
        for (int i = 0; i < ENTRIES; ++i) {
            auto& entry = entries.emplace_back(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_LEFT, UQVERTALIGN_MIDDLE);
            entry.suspendLayout();
            entry.add(boxes.emplace_back(10, 10));
            // Four to twelve characters, 96 wide at most, so each entry fits both widths and no
            // text has to wrap.
            entry.add(texts.emplace_back(utf16<"Rain in April">, 4 + static_cast<unsigned int>(i) % 9, service, 1, 1, 1.0f, 0, 0));
            if (wraps)
                texts.back().text().enableWrap();
            entry.resumeLayout();
            legend.add(entry);
        }
        legend.resumeLayout();
        legend.render(0, 0, UQALIGNPOINT_TOP_LEFT);
        legend.setWidth(600);
        legend.render(0, 0, UQALIGNPOINT_TOP_LEFT);
        EXPECT_EQ(service.liveTexts(), ENTRIES);
        // One layout for each text must last through both widths and both renderings, even when
        // wrapping is on.
        EXPECT_EQ(service.layouts(), ENTRIES);
    }
}
