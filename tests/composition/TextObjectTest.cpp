/*
 * Checks a text object against a text service that records its calls: how layout shrinks, turns
 * and wraps text, when an earlier layout is reused, and what remains after a failure. The usual
 * path is to set a format and options, call layout or render, and compare the box, the scale or
 * the last recorded call. Several tables change one shared object row by row, so the order of
 * their rows matters.
 */
#include "rq_core/composition/TextObject.h"
#include "rq_core/geometry/TransformStack.h"
#include "rq_core/util/Utf16Literal.h"
#include "standins/TestText.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <random>

using qel::TextObject;
using qel::utf16;

namespace {

constexpr unsigned int ITEM = 7;
constexpr float TURNED = 4.712389f;
constexpr unsigned int ALL = TextObject::NO_LENGTH;

using Calls = std::vector<std::string>;

/// A text frame, whose text grows and shrinks with the scale.
class Frame : public TestText {
public:
    // The member text is constructed before this body runs, so the item has to be there by the
    // first layout, not when the text object is made.
    explicit Frame(std::u16string const& content) { changeItems[ITEM] = content; }
    /// One word.
    explicit Frame(int characters)
        : Frame(std::u16string(static_cast<std::size_t>(characters), u'x'))
    {
    }

    TextObject text{ITEM, *this, 1, 1, 1.0f, 1, 0};
};

class TextObjectTest : public testing::Test {
protected:
    TestText engine;
    TextObject text{utf16<"Hello world">, ALL, engine, 1, 1, 1.0f, 0, 0};
};

std::string sizeOf(qel::VRect const& box)
{
    return std::to_string(box.width()) + "x" + std::to_string(box.height());
}

/// The test text service, until it is to fail.
class FailingText : public TestText {
public:
    void* createTextFrame(unsigned int id, unsigned int options, float scaleX, float scaleY, int a, int b, float c, qel::VRect const& frame,
        qel::VRect& extent, qel::CharStyle const& style) override
    {
        // Compares the number of layouts made so far: 0 fails the first one, 1 lets one through
        // and fails the next, and the default of -1 matches no count. It throws before the base
        // class makes anything, so the failed try itself leaves no text behind.
        if (layouts() == lastLayout)
            throw qel::Exception(18, "no more");
        return TestText::createTextFrame(id, options, scaleX, scaleY, a, b, c, frame, extent, style);
    }

    int lastLayout = -1;
};

}

TEST(TextObject, ShrinksTextUntilItFits)
{
    // A width or height of 0 sets no limit. 15 characters are 120 wide and shrink to 80 / 120 in a
    // second layout. 2000 characters are 16000 wide and would need 8 / 16000 at once, but one step
    // goes no lower than a tenth, so the scales tried are 1, 0.1, 0.01, 0.001 and 0.0005: five
    // layouts.
    struct {
        int characters; // each is 8 by 16
        int width;
        int height;
        float scale;
        int layouts;
    } const cases[] = {
        {15, 80, 0, 80 / 120.f, 2}, {15, 0, 8, 0.5f, 2}, {13, 100, 0, 1, 1}, // 4 % too wide is left alone
        {13, 101, 10, 0.95f * (10 / 15.f), 3},                               // 3 % decide when the text is too high
        {125, 999, 10, 1, 1},                                                // and 0.1 % end it
        {100, 792, 10, 1, 1},                                                // or just 1 %
        {2000, 8, 0, 0.1f * 0.1f * 0.1f / 2, 5},                             // never below a tenth at once
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.characters);
        Frame frame(c.characters);
        frame.text.setFormatSize(c.width, c.height);
        frame.text.layout(nullptr);
        EXPECT_EQ(frame.text.xScale().value(), 1) << "only when asked to";
        EXPECT_EQ(frame.layouts(), 1);
        frame.text.enableAutoScale();
        frame.text.layout(nullptr);
        EXPECT_FLOAT_EQ(frame.text.xScale().value(), c.scale);
        EXPECT_FLOAT_EQ(frame.text.yScale().value(), c.scale);
        EXPECT_EQ(frame.layouts(), 1 + c.layouts);
    }
}

TEST(TextObject, GrowsBackToItsOwnScale)
{
    Frame frame(20); // 160 wide
    frame.text.enableAutoScale();
    // Becomes the text's own scale, which is the upper limit for growing: 160 wide would fit into
    // 100 at 0.625, but it stops at 0.5.
    frame.text.xScale().setValue(0.5f);
    for (auto const& [width, scale] : {std::pair(40, 0.25f), std::pair(60, 0.375f), std::pair(100, 0.5f)}) {
        frame.text.setFormatWidth(width);
        frame.text.layout(nullptr);
        EXPECT_EQ(frame.text.xScale().value(), scale);
    }
    frame.text.setFormatWidth(40);
    frame.text.layout(nullptr);
    frame.text.xScale().setValue(0.125f); // its own from now on
    frame.text.setFormatWidth(100);
    frame.text.layout(nullptr);
    EXPECT_EQ(frame.text.xScale().value(), 0.125f);
}

TEST(TextObject, FitsRandomTextsIntoTheirFormats)
{
    // This generator gives the same numbers on every platform for a given seed, and the plain
    // remainder keeps them so; the library's distributions may differ.
    std::mt19937 random(5);
    auto const upTo = [&](unsigned int most) { return static_cast<int>(random() % most); };
    for (int i = 0; i < 2000; ++i) {
        std::u16string content;
        for (int words = 1 + upTo(40); words > 0; --words)
            content += std::u16string(static_cast<std::size_t>(1 + upTo(12)), u'x') + (words > 1 ? u" " : u"");
        Frame frame(content);
        int const width = upTo(600);
        int const height = upTo(200);
        frame.text.setFormatSize(width, height);
        frame.text.enableAutoScale();
        if (upTo(2)) {
            frame.text.enableWrap();
            frame.text.enableWrapOnWord();
        }
        frame.text.layout(nullptr);

        qel::VRect const& box = frame.text.textBox();
        bool const fits = (width == 0 || box.width() <= 1.11 * width) && (height == 0 || box.height() <= 1.11 * height);
        // A text about 1 % too wide at most is accepted whatever its height, and so is the outcome
        // once ten layouts are used up.
        bool const isNearlyAsWide = box.width() > width && 0.99 * box.width() <= width;
        EXPECT_TRUE(fits || isNearlyAsWide || frame.layouts() == 10) << sizeOf(box) << " in " << width << "x" << height;
        // Each try makes a text in the service; those given up must have been released.
        EXPECT_EQ(frame.liveTexts(), 1);
    }
}

TEST(TextObject, TurnsTextWhereItFitsBetter)
{
    // The text is 200 by 16. In 40 by 200 it fits when turned, in 100 by 100 it is 100 too long
    // both ways, and with scaling 40 by 100 needs 0.5 turned but 0.2 upright, so turned wins.
    struct {
        int width;
        int height;
        bool scales;
        float rotation;
        float scale;
        std::string box;
    } const cases[] = {
        {40, 200, false, TURNED, 1, "200x16"}, {200, 40, false, 0, 1, "200x16"},
        {100, 100, false, 0, 1, "200x16"},      // as good as the other way
        {200, 40, true, 0, 1, "200x16"},        // the try in the other direction leaves no trace
        {40, 100, true, TURNED, 0.5f, "100x8"}, // nor does the one upright
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(std::to_string(c.width) + "x" + std::to_string(c.height));
        Frame frame(25);
        frame.text.enableAutoRotate();
        if (c.scales)
            frame.text.enableAutoScale();
        frame.text.setFormatSize(c.width, c.height);
        frame.text.layout(nullptr);
        EXPECT_EQ(frame.text.extraRotation(), c.rotation);
        EXPECT_EQ(frame.text.xScale().value(), c.scale);
        EXPECT_EQ(sizeOf(frame.text.textBox()), c.box);
        EXPECT_EQ(frame.text.getBoundingBoxHeight() == frame.text.textBox().width(), c.rotation != 0);
    }
}

TEST(TextObject, KeepsItsOptionsWhenTheTextServiceFails)
{
    FailingText engine;
    engine.changeItems[ITEM] = std::u16string(25, u'x');
    TextObject text(ITEM, engine, 1, 1, 1.0f, 0, 0);
    text.enableWrap();
    text.enableAutoScale();
    text.enableAutoRotate();
    text.setFormatSize(200, 40);
    // Fails the first try, then the second, by which time one text has been made. Either way the
    // scale and options must be as before and the object dirty, or the next layout would start
    // from the values of an unfinished try.
    for (int const layout : {0, 1}) {
        engine.lastLayout = layout;
        expectException(18, "no more", [&] { text.layout(nullptr); });
        EXPECT_EQ(text.xScale().value(), 1);
        EXPECT_TRUE(text.wrap());
        EXPECT_TRUE(text.isDirty());
        EXPECT_EQ(text.lineCount(), 0);
    }
    text.resetFormatWidth();
    expectException(18, "no more", [&] { text.layout(nullptr); });
    EXPECT_TRUE(text.wrap()) << "it has no width to wrap at, which is for this layout only";
    text.setFormatWidth(200);
    engine.lastLayout = -1;
    text.layout(nullptr);
    EXPECT_EQ(sizeOf(text.textBox()), "200x16");
}

TEST_F(TextObjectTest, WrapsAtItsFormat)
{
    struct {
        int width; // 0: not set
        char const* call;
        char const* box;
        int lines;
    } const cases[] = {
        {50, "createTextAtPoint 50 Hello world", "40x32", 2},
        {-1, "createTextAtPoint 0 Hello world", "88x16", 1},
        {0, "createTextAtPoint 0 Hello world", "88x16", 1},
    };
    text.enableWrap();
    for (auto const& c : cases) {
        SCOPED_TRACE(c.width);
        // calls.back() needs an entry, so after this each case must really cause a call; setDirty
        // makes sure that it does.
        engine.calls.clear();
        text.setDirty();
        c.width == 0 ? text.resetFormatWidth() : text.setFormatWidth(c.width);
        text.layout(nullptr);
        EXPECT_EQ(engine.calls.back(), c.call);
        EXPECT_EQ(sizeOf(text.textBox()), c.box);
        EXPECT_EQ(text.lineCount(), c.lines);
        EXPECT_EQ(text.lineHeight(0), 16);
        EXPECT_TRUE(text.wrap());
        EXPECT_FALSE(text.isDirty());
    }
    qel::VRect other(nullptr, nullptr);
    // Fills a box of the caller's, after which the text counts as dirty and has to be laid out
    // anew for its own box.
    text.layout(0, 0, other);
    EXPECT_EQ(sizeOf(other), "88x16");
    EXPECT_TRUE(text.isDirty());
}

TEST_F(TextObjectTest, TellsTheTextServiceHowToSetAFrame)
{
    engine.changeItems[ITEM] = u"Hello world";
    text.setChangeItemId(ITEM);
    // Options add up from row to row. 0x2 is sent while lines don't wrap, 0x800 for breaking at
    // words and 0x4 for a fixed height; the bits from setFrameOptions join them, as in 0x800 + 0x4
    // + 0x40 = 0x844. Turning wrapping off drops 0x800 and brings back 0x2, which gives 0x46.
    struct {
        void (*change)(TextObject&);
        char const* options;
    } const cases[] = {
        {[](TextObject&) {}, "0x2"},
        {[](TextObject& t) { t.enableWrapOnWord(); }, "0x2"}, // has no effect before wrapping is on
        {[](TextObject& t) { t.enableWrap(); }, "0x2"},       // there is no width to wrap at yet
        {[](TextObject& t) { t.setFormatWidth(40); }, "0"},
        {[](TextObject& t) { t.enableWrapOnWord(); }, "0x800"},
        {[](TextObject& t) { t.setFixedHeight(); }, "0x804"},
        {[](TextObject& t) { t.setFrameOptions(0x40); }, "0x844"},
        {[](TextObject& t) { t.disableWrap(); }, "0x46"},
        {[](TextObject& t) { t.setVariableHeight(); }, "0x42"},
    };
    for (auto const& c : cases) {
        text.setDirty();
        c.change(text);
        text.layout(nullptr);
        EXPECT_EQ(engine.calls.back(), std::string("createTextFrame 7 ") + c.options + " 1 1");
    }
}

TEST_F(TextObjectTest, IsLaidOutOnlyWhenSomethingHasChanged)
{
    // Without a wrapped line a new format changes nothing, and neither does one that is as wide as the text.
    text.layout(nullptr);
    text.setFormatSize(300, 20);
    text.layout(nullptr);
    text.setFormatSize(88, 16);
    text.enableWrap();
    text.layout(nullptr);
    EXPECT_EQ(engine.layouts(), 2);
    // Dropping the width costs a layout; setting 88 afterwards doesn't, because the text is just
    // that wide, but 80 is too narrow and does.
    text.resetFormatWidth();
    text.layout(nullptr);
    EXPECT_EQ(engine.layouts(), 3);
    text.setFormatWidth(88);
    text.layout(nullptr);
    EXPECT_EQ(engine.layouts(), 3);
    text.setFormatWidth(80);
    text.layout(nullptr);
    EXPECT_EQ(engine.layouts(), 4);
    EXPECT_EQ(sizeOf(text.textBox()), "40x32");

    for (int i = 0; i < 3; ++i)
        text.render(i, i, UQALIGNPOINT_TOP_LEFT, nullptr);
    text.setFormatWidth(80);
    text.enableWrap();
    // While hidden, even a dirty text is neither laid out nor drawn, so the last call is still the
    // third one of the loop above.
    text.setVisible(false);
    text.setDirty();
    text.render(9, 9, UQALIGNPOINT_TOP_LEFT, nullptr);
    EXPECT_EQ(engine.layouts(), 4);
    EXPECT_EQ(engine.calls.back(), "displayTextAtPoint 2 2 40x32");

    text.setVisible(true);
    for (int i = 0; i < 2; ++i) {
        text.render(9, 9, UQALIGNPOINT_TOP_LEFT, nullptr);
        EXPECT_EQ(engine.calls.back(), "displayTextAtPoint 9 9 40x32");
        // Gives up the laid-out text, so the second pass has to make it again and draw the same.
        text.releaseFrame();
    }
}

TEST_F(TextObjectTest, IsDrawnWhereItsAnchorIs)
{
    text.setFormatWidth(100);
    text.render(200, 100, UQALIGNPOINT_BOTTOM_RIGHT, nullptr);
    // 200 - 88 = 112 and 100 - 16 = 84: a text at a point is placed by its own size, not by its
    // format of 100.
    EXPECT_EQ(engine.calls.back(), "displayTextAtPoint 112 84 88x16");

    GDIRECTtag box;
    text.getBoundingBox(0, 0, UQALIGNPOINT_MIDDLE_CENTER, box);
    EXPECT_EQ(box, (GDIRECTtag{-44, -8, 44, 8}));
    // Asking for a bounding box elsewhere must not move the text from where it was last rendered.
    EXPECT_EQ(text.textBox().origin(), (GDIPOINTtag{200, 100}));

    qel::TransformStack transforms;
    transforms.pushScaleTransform({0, 0}, 2, 2);
    // The layout at hand was made without the transforms and has to go; at a scale of 2 the new
    // one is 176 by 32.
    text.setDirty();
    text.render(10, 10, UQALIGNPOINT_TOP_LEFT, &transforms);
    EXPECT_EQ(engine.calls.back(), "displayTextAtPoint 10 10 176x32");
    text.setFormatWidth(200);
    text.render(10, 10, UQALIGNPOINT_TOP_LEFT, nullptr);
    EXPECT_EQ(engine.calls.back(), "displayTextAtPoint 10 10 88x16");

    // A frame reaches to the right and downwards and is as wide as its format.
    engine.changeItems[ITEM] = u"Hello";
    TextObject frame(ITEM, engine, 1, -1, 1.0f, 0, 0);
    frame.setFormatWidth(100);
    frame.render(200, 100, UQALIGNPOINT_TOP_RIGHT, nullptr);
    // The right edge is at 200, so the frame starts at 200 - 100 = 100, though the word itself is
    // just 40 wide.
    EXPECT_EQ(engine.calls.back(), "displayTextFrame 100 100 100x16");
}

TEST_F(TextObjectTest, FollowsTheDirectionOfItsFont)
{
    qel::VRect parent(nullptr, nullptr);
    // Tenths of a degree, so a quarter turn, which swaps the sides of 88 by 16.
    parent.editStyle().editFont().setEscapement(900);
    text.referenceCharStyle(&parent);
    text.layout(nullptr);
    EXPECT_EQ(text.getBoundingBoxWidth(), 16);
    EXPECT_EQ(text.getBoundingBoxHeight(), 88);
    text.referenceCharStyle(nullptr);
    text.layout(nullptr);
    EXPECT_EQ(text.getBoundingBoxWidth(), 88);
}

TEST_F(TextObjectTest, HasADefaultLook)
{
    auto const expectLook = [&](float points) {
        qel::CharStyle const& look = text.charStyle();
        EXPECT_STREQ(look.font().name().toString().value(), "Arial");
        EXPECT_EQ(look.font().size().value(), points);
        ASSERT_NE(look.textBrush(), nullptr);
        EXPECT_EQ(look.textBrush()->solidColor(), 0u);
    };
    expectLook(10);
    qel::VRect parent(nullptr, nullptr);
    // Sets the size alone; name and brush must still come from the defaults.
    parent.editStyle().editFont().setSize(20, UQLINEARUNITS_PT);
    text.referenceCharStyle(&parent);
    expectLook(20);
    text.referenceCharStyle(nullptr);
    expectLook(10);
}

TEST_F(TextObjectTest, KnowsHowShortItsLinesCanGet)
{
    engine.changeItems[ITEM] = u"Hello world, how are you";
    // The result is the widest word, such as 32 for "fine", or the whole text when it doesn't
    // wrap: 24 characters make 192. Ten characters without a blank would be 80 wide but count as
    // 64, which is four lines of 16.
    struct {
        void (*change)(TextObject&);
        int width;
    } const cases[] = {
        {[](TextObject&) {}, 88}, // doesn't wrap
        {[](TextObject& t) { t.enableWrap(); }, 40},
        {[](TextObject& t) { t.setText(utf16<"Hello">, ALL); }, 40},
        {[](TextObject& t) { t.setText(utf16<" a  fine\nday ">, ALL); }, 32},
        {[](TextObject& t) {
             t.setText(reinterpret_cast<unsigned short const*>(u"\u6771\u4EAC\u306E\u96E8\u306F\u5915\u65B9\u306B\u6B62\u3080"), ALL);
         },
            64},
        {[](TextObject& t) { t.setChangeItemId(ITEM); }, 64}, // four lines' height, for want of words
        {[](TextObject& t) { t.disableWrap(); }, 192},
        {[](TextObject& t) { t.enableAutoScale(); }, 64},
    };
    for (auto const& c : cases) {
        c.change(text);
        EXPECT_EQ(text.shortestLine(), c.width);
        int const layouts = engine.layouts();
        text.shortestLine();
        EXPECT_EQ(engine.layouts(), layouts) << "it is measured once";
        EXPECT_LE(engine.liveTexts(), 1);
    }
}

TEST(TextObject, MeasuresAllItsWords)
{
    /// W is ten times as wide as i.
    class Proportional : public TestText {
    public:
        void* createTextAtPoint(int width, unsigned short const* text, unsigned int length, qel::VRect& extent, qel::CharStyle const& style,
            UQHorizAligntag align) override
        {
            void* const made = TestText::createTextAtPoint(width, text, length, extent, style, align);
            int sum = 0;
            for (unsigned int i = 0; i < length; ++i)
                sum += text[i] == 'W' ? 20 : 2;
            extent.setWidth(sum);
            return made;
        }
    };
    Proportional service;
    // Seven wide letters make 140, while the eight words after it have one letter more and are 16
    // wide. Choosing the longest word by its number of characters would miss the widest.
    std::u16string content = u"WWWWWWW";
    for (char16_t const last : std::u16string(u"abcdefgh"))
        content += u" iiiiiii" + std::u16string(1, last);
    TextObject text(reinterpret_cast<unsigned short const*>(content.c_str()), ALL, service, 1, 1, 1, 0, 0);
    text.enableWrap();
    EXPECT_EQ(text.shortestLine(), 140);
}

TEST(TextObject, KeepsItsNaturalSize)
{
    /// Leaves out blanks at the end where lines wrap.
    class Trimming : public TestText {
    public:
        void* createTextAtPoint(int width, unsigned short const* text, unsigned int length, qel::VRect& extent, qel::CharStyle const& style,
            UQHorizAligntag align) override
        {
            // A width of 0 means no wrapping and keeps the blanks, so the same nine characters are
            // 72 wide there and 56 when they lose two.
            while (width > 0 && text[length - 1] == ' ')
                --length;
            return TestText::createTextAtPoint(width, text, length, extent, style, align);
        }
    };
    Trimming service;
    // The natural size must be 72 both before and after a layout at 100, whose trimmed box is 56,
    // and measuring at 64 in between must not replace it.
    for (bool const isLaidOutFirst : {false, true}) {
        TextObject text(utf16<"Rain in  ">, ALL, service, 1, 1, 1, 0, 0);
        text.enableWrap();
        text.setFormatWidth(100);
        if (isLaidOutFirst)
            text.layout(nullptr);
        EXPECT_EQ(text.naturalSize().width, 72);
        EXPECT_EQ(text.sizeAt(64).width, 56);
        EXPECT_EQ(text.naturalSize().width, 72);
    }
}

TEST_F(TextObjectTest, HoldsATextOrAChangeItem)
{
    auto const content = [&] {
        // The closing mark is added when getText succeeds, so "<" alone means that there is no
        // text and nothing was appended.
        qel::WString out("<");
        bool const hasText = text.getText(out);
        return std::string(out.toString().value()) + (hasText ? ">" : "");
    };
    EXPECT_EQ(content(), "<Hello world>");
    text.layout(nullptr);
    text.setChangeItemId(0x1A);
    // Changing the content releases the old text at once, before the next layout.
    EXPECT_EQ(engine.liveTexts(), 0);
    EXPECT_EQ(content(), "<Change Item 0x1A>");
    text.layout(nullptr);
    EXPECT_TRUE(text.getIsFrameNull()) << "there is no such item";

    // A length ends the text early and so does a null character within it; a length of 0 or a null
    // pointer means no text at all.
    struct {
        unsigned short const* text;
        unsigned int length;
        char const* content;
    } const cases[] = {
        {utf16<"abc">, 2, "<ab>"},
        {utf16<"abc">, ALL, "<abc>"},
        {utf16<"ab\0cd">, 5, "<ab>"},
        {utf16<"abc">, 0, "<"},
        {nullptr, ALL, "<"},
        {nullptr, 3, "<"},
    };
    for (auto const& c : cases) {
        text.setText(c.text, c.length);
        EXPECT_EQ(content(), c.content);
        text.layout(nullptr);
        EXPECT_EQ(engine.liveTexts(), std::string(c.content) != "<");
    }
    EXPECT_TRUE(text.getIsFrameNull()) << "it stays so";
    EXPECT_EQ(sizeOf(text.textBox()), "0x0");
    EXPECT_EQ(text.lineCount(), 0);
    EXPECT_EQ(text.lineHeight(0), 0);
}

TEST_F(TextObjectTest, SharesItsScale)
{
    // Starts at 0, which has to be refused as a scale, and outlives the frames below that refer to
    // it.
    qel::DynamicValue<float> scale(0);
    expectException(15, "X scale must be greater than zero", [&] { text.referenceXScale(scale); });
    expectException(15, "Y scale must be greater than zero", [&] { text.referenceYScale(scale); });
    expectException(15, "DynamicValue: Can't set a reference to itself", [&] { text.referenceXScale(text.xScale()); });
    EXPECT_EQ(text.xScale().value(), 1);

    scale.setValue(1);
    Frame small(10);
    Frame large(20);
    // The small text comes first and is 80 wide at full size. The large one, 160 wide, then writes
    // 0.5 into the shared value, which the small one takes up when it is next laid out, becoming
    // 40 by 8.
    for (Frame* const frame : {&small, &large}) {
        frame->text.referenceXScale(scale);
        frame->text.referenceYScale(scale);
        frame->text.enableAutoScale();
        frame->text.setFormatWidth(80);
        frame->text.layout(nullptr);
    }
    EXPECT_EQ(scale.value(), 0.5f);
    EXPECT_EQ(sizeOf(large.text.textBox()), "80x8");
    EXPECT_EQ(sizeOf(small.text.textBox()), "80x16") << "it isn't laid out again by itself";
    small.text.setDirty();
    small.text.layout(nullptr);
    EXPECT_EQ(sizeOf(small.text.textBox()), "40x8");
}
