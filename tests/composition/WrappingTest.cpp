#include "composition/TestBox.h"
#include "rq_core/composition/BorderGlyph.h"
#include "rq_core/composition/FlowComposition.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/composition/TextGlyph.h"
#include "rq_core/util/WString.h"
#include "standins/TestText.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>

using qel::Composition;
using qel::FlowComposition;
using qel::Glyph;
using qel::LinearComposition;
using qel::TextGlyph;

namespace {

constexpr auto ROWS = UQFLOWDIRECTION_RIGHT_DOWN;
constexpr auto COLUMNS = UQFLOWDIRECTION_DOWN_RIGHT;
constexpr char const* LEGEND[] = {"Sales of last year", "Costs", "Profit before tax", "Staff", "Cars and houses", "Rent"};

/// Makes rows, columns and flows with texts that wrap, and keeps them.
class Wrapping : public testing::Test {
protected:
    template<typename Made, typename... Arguments>
    Made& make(Arguments&&... arguments)
    {
        auto glyph = std::make_unique<Made>(std::forward<Arguments>(arguments)...);
        Made& made = *glyph;
        m_glyphs.push_back(std::move(glyph));
        return made;
    }
    TextGlyph& text(std::string const& content)
    {
        auto& glyph = make<TextGlyph>(qel::WString(content.c_str()).value(), qel::TextObject::NO_LENGTH, service, 1, 1, 1.0f, 0, 0);
        glyph.text().enableWrap();
        return glyph;
    }
    Composition& line(UQLinearDirectiontag direction, std::initializer_list<Glyph*> children)
    {
        return fill(make<LinearComposition>(1, 1, direction, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP), children);
    }
    Composition& row(std::initializer_list<Glyph*> children) { return line(UQLINEARDIRECTION_LEFT_TO_RIGHT, children); }
    Composition& column(std::initializer_list<Glyph*> children) { return line(UQLINEARDIRECTION_TOP_TO_BOTTOM, children); }
    Composition& flow(bool shrinkToFit, std::initializer_list<Glyph*> children = {}, UQFlowDirectiontag direction = ROWS)
    {
        return fill(make<FlowComposition>(1, 1, direction, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, shrinkToFit), children);
    }
    /// Each entry is a mark with a text.
    Composition& legend(bool shrinkToFit)
    {
        Composition& made = flow(shrinkToFit);
        for (char const* const name : LEGEND)
            made.add(row({&make<TestBox>(10, 10), &text(name)}));
        return made;
    }

    TestText service;

private:
    static Composition& fill(Composition& made, std::initializer_list<Glyph*> children)
    {
        for (Glyph* const child : children)
            made.add(*child);
        return made;
    }

    std::vector<std::unique_ptr<Glyph>> m_glyphs;
};

}

TEST_F(Wrapping, KeepsTextReadableWhereAFlowShrinks)
{
    for (int const height : {50, 20}) {
        Composition& box = legend(true);
        box.setSize(200, height); // too low for all rows: text that gets narrower gets no lower
        EXPECT_EQ(layoutOf(box), "0,0 154x16; 0,16 50x16; 50,16 146x16; 0,32 50x16; 50,32 130x16; 0,48 42x16");
    }
}

TEST_F(Wrapping, GrowsBack)
{
    Composition& box = legend(false);
    box.setWidth(600);
    std::string const wide = layoutOf(box);
    box.setWidth(120);
    EXPECT_EQ(layoutOf(box), "0,0 120x32; 0,32 50x16; 0,48 120x32; 0,80 50x16; 0,96 120x32; 0,128 42x16");
    box.setWidth(600);
    EXPECT_EQ(layoutOf(box), wide);

    TextGlyph& name = text("Sales");
    Composition& entry = row({&name});
    Composition& outer = flow(false, {&entry});
    outer.setWidth(300);
    name.text().setText(qel::WString("Sales of last year").value(), qel::TextObject::NO_LENGTH);
    entry.contentsChanged();
    outer.contentsChanged();
    EXPECT_EQ(layoutOf(outer), "0,0 144x16");
}

TEST_F(Wrapping, TakesRoomFromThoseThatHaveIt)
{
    char const* const LONG = "The sales of last year were better than those of the year before"; // 512 wide
    struct {
        std::vector<std::string> texts;
        int width;
        char const* layout;
    } const cases[] = {
        {{"Sales", LONG}, 330, "0,0 40x32; 40,0 290x32"}, {{"Sales of last year", LONG}, 330, "0,0 84x48; 84,0 245x48"}, // both wrap
        {{"Sales", "Costs", "Staff"}, 60, "0,0 20x48; 20,0 20x48; 40,0 20x48"}, // no room for the words
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.layout);
        Composition& box = row({});
        for (std::string const& content : c.texts)
            box.add(text(content));
        box.setWidth(c.width);
        EXPECT_EQ(layoutOf(box), c.layout);
    }

    // Other boxes shrink only where words would be broken.
    Composition& box = row({&make<TestBox>(100, 16), &text("Sales of last year")});
    box.setWidth(150);
    EXPECT_EQ(layoutOf(box), "0,0 100x16; 100,0 50x64");
    box.setWidth(100);
    EXPECT_EQ(layoutOf(box), "0,0 60x16; 60,0 40x64");
}

TEST_F(Wrapping, SparesSmallBoxesBesideTextThatDoesNotTellItsWords)
{
    /// As the texts of other libraries, whose width is the same whatever is asked for.
    struct PlainText : TextGlyph {
        using TextGlyph::TextGlyph;
        int preferredWidth(int) override { return TextGlyph::preferredWidth(0); }
    };
    auto& plain = make<PlainText>(
        qel::WString("Costs were higher than those of last year").value(), qel::TextObject::NO_LENGTH, service, 1, 1, 1.0f, 0, 0);
    plain.text().enableWrap();
    Composition& box = row({&make<TestBox>(10, 10), &text("Sales"), &plain});
    box.setWidth(200);
    EXPECT_EQ(layoutOf(box), "0,0 10x10; 10,0 40x48; 50,0 150x48");
}

TEST_F(Wrapping, GivesAFlowNoMoreThanItsMaximum)
{
    auto& names = static_cast<FlowComposition&>(legend(false));
    names.setMaximumWidth(200);
    Composition& box = row({&names, &text("What is said about it")});
    EXPECT_EQ(layoutOf(box), "0,0 200x64; 200,0 168x64");
    EXPECT_EQ(box.width(), 368);
    box.setWidth(400);
    EXPECT_EQ(layoutOf(box), "0,0 200x64; 200,0 168x64");
}

TEST_F(Wrapping, BreaksLinesInColumnsThatFlow)
{
    for (bool const shrinkToFit : {false, true}) {
        SCOPED_TRACE(shrinkToFit);
        Composition& names = flow(shrinkToFit, {&text("Sales of last year"), &text("Costs")}, COLUMNS);
        names.setWidth(100);
        EXPECT_EQ(layoutOf(names), "0,0 100x32; 0,32 40x16");
        names.setWidth(200);
        EXPECT_EQ(layoutOf(names), "0,0 144x16; 0,16 40x16");

        Composition& box = row({&names, &text("Profit before tax")});
        box.setWidth(150);
        box.setWidth(300);
        EXPECT_EQ(layoutOf(names), "0,0 144x16; 0,16 40x16");

        names.setSize(184, 20);
        EXPECT_EQ(layoutOf(names), "0,0 144x16; 144,0 40x16");
        names.setWidth(180); // rather too low than too narrow
        EXPECT_EQ(layoutOf(names), "0,0 144x16; 0,16 40x16");
    }

    Composition& names = flow(false, {}, COLUMNS);
    for (char const* const name : LEGEND)
        names.add(text(name));
    Composition& box = column({&names, &text("What is said about it")});
    box.setSize(300, 80);
    EXPECT_EQ(layoutOf(box), "0,0 300x57; 0,57 300x16");
    box.setSize(140, 80);
    EXPECT_EQ(layoutOf(box), "0,0 140x112; 0,112 140x32");
}

TEST_F(Wrapping, StaysInsideAColumnAfterAResize)
{
    Composition& names = legend(false);
    Composition& box = column({&row({&text("Title of it all"), &names}), &text("What is said about it")});
    box.setSize(500, 200);
    box.setSize(250, 200);
    EXPECT_EQ(layoutOf(box), "0,0 250x80; 0,80 250x16");
    EXPECT_EQ(names.preferredHeight(0), 80);
}

TEST_F(Wrapping, KeepsTextThatScalesLargeWhereThereIsRoom)
{
    service.changeItems[1] = u"A title that wraps if it may";
    auto& title = make<TextGlyph>(1u, service, 1, 1, 1.0f, 0, 0);
    title.text().enableWrap();
    title.text().enableWrapOnWord();
    title.text().enableAutoScale();
    Composition& box = column({&title, &text("Text")});
    box.setSize(120, 100);
    box.render(0, 0, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(layoutOf(box), "0,0 120x32; 0,32 120x16");
    EXPECT_EQ(title.text().yScale().value(), 1);

    title.text().disableWrap();
    box.setSize(112, 100);
    EXPECT_EQ(layoutOf(box), "0,0 112x8; 0,8 112x16");
    box.setSize(300, 100);
    EXPECT_EQ(layoutOf(box), "0,0 300x16; 0,16 300x16");
}

TEST_F(Wrapping, MakesTurnedTextWider)
{
    TextGlyph& title = text("Turned title");
    title.text().setExtraRotation(4.712389f);
    Composition& box = row({&title, &make<TestBox>(50, 20)});
    EXPECT_EQ(layoutOf(box), "0,0 16x96; 16,0 50x20");
    box.setSize(100, 60);
    EXPECT_EQ(layoutOf(box), "0,0 32x60; 32,0 50x20");
    box.setSize(100, 96);
    EXPECT_EQ(layoutOf(box), "0,0 16x96; 16,0 50x20");
}

TEST_F(Wrapping, AsksTheTextServiceNoMoreOftenInDeepTrees)
{
    constexpr int DEPTH = 12;
    for (int const kind : {0, 1, 2}) {
        Glyph* inner = &text("Sales of last year");
        for (int i = 0; i < DEPTH; ++i) {
            TextGlyph& other = text("Profit before tax");
            bool const isFlow = kind == 0 || (kind == 1 && i % 3 == 0);
            inner = isFlow ? &flow(kind == 1, {&other, inner}) : i % 2 ? &row({&other, inner}) : &column({&other, inner});
        }
        inner->setWidth(500); // measures the words
        for (int const width : {120, 500, 300}) {
            int const layouts = service.layouts();
            inner->setWidth(width);
            EXPECT_LE(service.layouts() - layouts, 2 * (DEPTH + 1)) << kind << ", " << width;
        }
    }
}

namespace {

/// The longest word of a text in TestText's characters.
int longestWord(TextGlyph& glyph)
{
    qel::WString content;
    glyph.text().getText(content);
    std::istringstream words(content.toString().value());
    std::size_t longest = 0;
    for (std::string word; words >> word;)
        longest = std::max(longest, word.size());
    return static_cast<int>(longest) * TestText::CHARACTER_WIDTH;
}

void expectSound(qel::CompoundGlyph& parent)
{
    std::vector<GDIRECTtag> others;
    for (int i = 0; i < parent.childCount(); ++i) {
        Glyph& child = *parent.childAt(i);
        GDIPOINTtag const& point = parent.childPosAt(i);
        GDIRECTtag const rect{point.x, point.y, point.x + child.width(), point.y + child.height()};
        EXPECT_TRUE(rect.left >= 0 && rect.top >= 0 && rect.right <= parent.clientWidth() && rect.bottom <= parent.clientHeight());
        for (GDIRECTtag const& other : others) {
            EXPECT_TRUE(rect.left >= other.right || other.left >= rect.right || rect.top >= other.bottom || other.top >= rect.bottom);
        }
        others.push_back(rect);
        if (auto* const text = dynamic_cast<TextGlyph*>(&child)) {
            EXPECT_GE(text->width(), longestWord(*text));
            EXPECT_GE(text->height(), text->preferredHeight(0));
        } else if (auto* const compound = dynamic_cast<qel::CompoundGlyph*>(&child)) {
            expectSound(*compound);
        }
    }
}

/// All places and sizes in a tree.
std::string placesIn(qel::CompoundGlyph& parent)
{
    std::string places = "(" + layoutOf(parent);
    for (int i = 0; i < parent.childCount(); ++i) {
        if (auto* const compound = dynamic_cast<qel::CompoundGlyph*>(parent.childAt(i)))
            places += placesIn(*compound);
    }
    return places + ")";
}

class RandomTrees : public Wrapping {
protected:
    Composition& tree(unsigned int seed)
    {
        m_random.seed(seed);
        return column({&glyph(3)});
    }
    int upTo(unsigned int most) { return static_cast<int>(m_random() % most); }

private:
    Glyph& glyph(int depth)
    {
        if (depth == 0 || upTo(5) == 0)
            return upTo(4) == 0 ? static_cast<Glyph&>(make<TestBox>(5 + upTo(40), 5 + upTo(30))) : text(words());
        if (upTo(5) == 0) {
            auto& border = make<qel::BorderGlyph>(1, 1, glyph(depth - 1));
            border.editBorder().editPadding().set(static_cast<float>(upTo(8)), UQLINEARUNITS_PX);
            return border;
        }
        int const kind = upTo(6);
        Composition& made = kind == 0 ? row({}) : kind == 1 ? column({}) : flow(kind % 2, {}, kind < 4 ? ROWS : COLUMNS);
        for (int children = 1 + upTo(4); children > 0; --children)
            made.add(glyph(depth - 1));
        return made;
    }
    std::string words()
    {
        std::string content;
        for (int count = 1 + upTo(8); count > 0; --count)
            content += std::string(static_cast<std::size_t>(1 + upTo(9)), 'x') + (count > 1 ? " " : "");
        return content;
    }

    std::mt19937 m_random;
};

}

TEST_F(RandomTrees, AreSoundWhateverSizeTheyHadBefore)
{
    for (unsigned int seed = 0; seed < 200; ++seed) {
        SCOPED_TRACE(seed);
        Composition& resized = tree(seed);
        int const narrowest = resized.preferredWidth(Glyph::NARROWEST);
        for (int const width : {narrowest + upTo(500), narrowest, std::max(narrowest / 3, 30), narrowest + upTo(50)}) {
            SCOPED_TRACE(width);
            resized.setWidth(width);
            Composition& fresh = tree(seed);
            fresh.setWidth(width);
            EXPECT_EQ(placesIn(resized), placesIn(fresh));
            if (width >= narrowest)
                expectSound(resized);
        }
    }
}
