#include "composition/TestBox.h"
#include "rq_core/composition/BorderGlyph.h"
#include "rq_core/composition/FlowComposition.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/composition/MultiGlyph.h"
#include "rq_core/composition/TextGlyph.h"
#include "rq_core/util/WString.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "standins/TestText.h"

#include <gtest/gtest.h>

#include <memory>
#include <random>

using qel::Composition;
using qel::FlowComposition;
using qel::Glyph;
using qel::LinearComposition;
using qel::MultiGlyph;
using qel::TextGlyph;

namespace {

// With ROWS the children run to the right and go on in the row below. With COLUMNS they run down
// and go on in the column to the right.
constexpr auto ROWS = UQFLOWDIRECTION_RIGHT_DOWN;
constexpr auto COLUMNS = UQFLOWDIRECTION_DOWN_RIGHT;
// legend() asks for six entries and addEntries() starts over with i % 6, so both rely on the
// number of names here. Expected layouts follow from the lengths of the names: "Sales of last
// year" has 18 characters and is 144 wide.
constexpr char const* LEGEND[] = {"Sales of last year", "Costs", "Profit before tax", "Staff", "Cars and houses", "Rent"};

/// Tells whole pixels of characters that can be less wide, as most text services do.
class RoundingText : public TestText {
public:
    // While this equals TestText's own width, the conversions below change nothing but cut the
    // width asked for to whole characters. A test that changes it must do so before it measures
    // texts.
    double characterWidth = CHARACTER_WIDTH;

    void* createTextAtPoint(int width, unsigned short const* text, unsigned int length, qel::VRect& extent, qel::CharStyle const& style,
        UQHorizAligntag align) override
    {
        // Only whole characters fit, so at 7.4 a width of 133 holds 17 of them, not 17.97. A
        // narrow width still counts as one character, since it would otherwise become 0, which is
        // passed on below as a case of its own.
        int const characters = std::max(static_cast<int>(width / characterWidth), 1);
        void* const made = TestText::createTextAtPoint(width > 0 ? characters * CHARACTER_WIDTH : 0, text, length, extent, style, align);
        // Scales the width back and rounds it: 18 characters at 7.4 take 133.2 and are told as
        // 133. Asking for 133 again then leaves room for only 17, and this gap is what the
        // rounding tests need.
        extent.setWidth(static_cast<int>(std::lround(extent.width() * characterWidth / CHARACTER_WIDTH)));
        return made;
    }
};

/// As the texts of other libraries, whose sizes are those that they have, whatever is asked for.
class PlainText : public TextGlyph {
public:
    using TextGlyph::TextGlyph;

    // The argument is dropped, so a layout that asks for the narrowest width, or for the height at
    // some width, gets the answer for the present size. It has to set a size before it can learn
    // what the text takes there.
    int preferredWidth(int) override { return TextGlyph::preferredWidth(0); }
    int preferredHeight(int) override { return TextGlyph::preferredHeight(0); }
};

/// Where the texts lie that layouts have placed, in a glyph whose top left corner lies at (x, y).
void collectTexts(qel::CompoundGlyph& parent, int x, int y, std::vector<GDIRECTtag>& texts)
{
    // Compounds that are also StaticGlyphs are not entered, so texts inside them are left out of
    // the result.
    for (int i = 0; i < parent.childCount(); ++i) {
        Glyph& child = *parent.childAt(i);
        // Child positions count from the parent's client area, so its offset is added on each
        // level to get coordinates of the outermost glyph.
        int const left = x + parent.clientLeft() + parent.childPosAt(i).x;
        int const top = y + parent.clientTop() + parent.childPosAt(i).y;
        if (dynamic_cast<TextGlyph*>(&child)) {
            // Takes the room of the characters rather than that of the cell. A cell wider than its
            // text is cut to the text, while the lower end comes from the preferred height, so
            // text that runs over its cell is noticed.
            int const width = std::min(child.width(), child.preferredWidth(0));
            texts.push_back({left, top, left + width, top + child.preferredHeight(0)});
        } else if (auto* const layout = dynamic_cast<qel::CompoundGlyph*>(&child); layout && !dynamic_cast<qel::StaticGlyph*>(&child)) {
            collectTexts(*layout, left, top, texts);
        }
    }
}

// Compares texts from different branches of the tree with each other, which a check of siblings
// alone would miss. It is meant for sizes with enough room, as it also fails for a text that
// leaves the page.
void expectTextsApart(Composition& page)
{
    std::vector<GDIRECTtag> texts;
    collectTexts(page, 0, 0, texts);
    for (std::size_t i = 0; i < texts.size(); ++i) {
        GDIRECTtag const& text = texts[i];
        EXPECT_TRUE(text.right <= page.width() && text.bottom <= page.height());
        for (std::size_t j = 0; j < i; ++j) {
            GDIRECTtag const& other = texts[j];
            // Two texts are apart if one ends before the other begins in at least one direction.
            // Edges may touch, since right and bottom are the first positions outside.
            EXPECT_TRUE(text.left >= other.right || other.left >= text.right || text.top >= other.bottom || other.top >= text.bottom);
        }
    }
}

/// Makes rows, columns and flows with texts that wrap, and keeps them.
class Wrapping : public testing::Test {
protected:
    // The fixture owns what is made here until the test ends, and layouts get mere references.
    // Each glyph lies on the heap by itself, so a returned reference stays valid when m_glyphs
    // grows.
    template<typename Made, typename... Arguments>
    Made& make(Arguments&&... arguments)
    {
        auto glyph = std::make_unique<Made>(std::forward<Arguments>(arguments)...);
        Made& made = *glyph;
        m_glyphs.push_back(std::move(glyph));
        return made;
    }
    // The type may be replaced by a subclass with the constructors of TextGlyph, such as
    // PlainText. Wrapping is switched on here, so a test that wants a single line must switch it
    // off.
    template<typename Text = TextGlyph>
    Text& text(std::string const& content)
    {
        auto& glyph = make<Text>(qel::WString(content.c_str()).value(), qel::TextObject::NO_LENGTH, service, 1, 1, 1.0f, 0, 0);
        glyph.text().enableWrap();
        return glyph;
    }
    Composition& line(UQLinearDirectiontag direction, std::initializer_list<Glyph*> children)
    {
        return fill(make<LinearComposition>(1, 1, direction, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP), children);
    }
    Composition& row(std::initializer_list<Glyph*> children) { return line(UQLINEARDIRECTION_LEFT_TO_RIGHT, children); }
    Composition& column(std::initializer_list<Glyph*> children) { return line(UQLINEARDIRECTION_TOP_TO_BOTTOM, children); }
    // The children are optional so that tests can fill a flow later in a loop, as addEntries()
    // does.
    Composition& flow(bool shrinkToFit, std::initializer_list<Glyph*> children = {}, UQFlowDirectiontag direction = ROWS)
    {
        return fill(make<FlowComposition>(1, 1, direction, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, shrinkToFit), children);
    }
    /// A chart with its numbers.
    MultiGlyph& chart(int width, int height)
    {
        // The numbers lie at the upper and lower end of the preferred size, so the glyph has texts
        // of its own that a layout could wrongly treat as words to wrap.
        auto& made = make<MultiGlyph>(1, 1);
        made.setPreferredSize(width, height);
        made.addChild(text("100"), 0, 0);
        made.addChild(text("0"), 0, height - TestText::LINE_HEIGHT);
        return made;
    }
    Composition& legend(bool shrinkToFit) { return addEntries(flow(shrinkToFit), 6); }
    /// Each entry is a mark with a text.
    Composition& addEntries(Composition& legend, int count)
    {
        // An entry is as wide as its text plus 10 for the mark: 154 for "Sales of last year" and
        // 50 for "Costs".
        for (int i = 0; i < count; ++i)
            legend.add(row({&make<TestBox>(10, 10), &text(LEGEND[i % 6])}));
        return legend;
    }
    // Title and source take one line each while the page is at least 136 wide, so the content has
    // the page's height less 32. On narrower pages the title wraps and leaves less.
    Composition& page(Glyph& content) { return column({&text("Rain in the hills"), &content, &text("Source: the mill")}); }

    // Declared before m_glyphs and therefore destroyed after it, so the service outlives the texts
    // that were made with it.
    RoundingText service;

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
        // At 200 the first entry takes 154 and the next needs 50, which makes 204, so a new row
        // begins. The four rows are 64 high and run over both heights, yet no text is broken.
        box.setSize(200, height); // too low for all rows: text that gets narrower gets no lower
        EXPECT_EQ(layoutOf(box), "0,0 154x16; 0,16 50x16; 50,16 146x16; 0,32 50x16; 50,32 130x16; 0,48 42x16");
    }
}

TEST_F(Wrapping, GrowsBack)
{
    Composition& box = legend(false);
    box.setWidth(600);
    std::string const wide = layoutOf(box);
    // An entry of 154 gets 120 here, which leaves 110 for its text: "Sales of last" takes 104 and
    // "year" goes to a second line.
    box.setWidth(120);
    EXPECT_EQ(layoutOf(box), "0,0 120x32; 0,32 50x16; 0,48 120x32; 0,80 50x16; 0,96 120x32; 0,128 42x16");
    box.setWidth(600);
    EXPECT_EQ(layoutOf(box), wide);

    TextGlyph& name = text("Sales");
    Composition& entry = row({&name});
    Composition& outer = flow(false, {&entry});
    outer.setWidth(300);
    name.text().setText(qel::WString("Sales of last year").value(), qel::TextObject::NO_LENGTH);
    // The inner layout is told of the change before the outer one, so that the flow asks a row
    // that already knows of its longer text. The entry then has 144 instead of 40.
    entry.contentsChanged();
    outer.contentsChanged();
    EXPECT_EQ(layoutOf(outer), "0,0 144x16");
}

TEST_F(Wrapping, TakesRoomFromThoseThatHaveIt)
{
    // The first text of a case should stay whole where the long one can give enough. In the first
    // case "Sales" keeps its 40, and LONG wraps into two lines in the other 290.
    char const* const LONG = "The sales of last year were better than those of the year before"; // 512 wide
    struct {
        std::vector<std::string> texts;
        int width;
        char const* layout;
    } const cases[] = {
        {{"Sales", LONG}, 330, "0,0 40x32; 40,0 290x32"}, {{"Sales of last year", LONG}, 330, "0,0 84x48; 84,0 245x48"}, // both wrap
        {{"Sales", "Costs", "Staff"}, 60, "0,0 20x48; 20,0 20x48; 40,0 20x48"}, // no room for the words
        {{"The sales", "Representatives"}, 130, "0,0 40x32; 40,0 90x32"},       // only the longer word is broken
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.layout);
        Composition& box = row({});
        for (std::string const& content : c.texts)
            box.add(text(content));
        // With 60 for three words each gets 20, which holds two characters, so five letters need
        // three lines and 48 in height. With 130 "The sales" is cut to its longest word, 40, and
        // the other 90 hold 11 of the 15 letters of "Representatives".
        box.setWidth(c.width);
        EXPECT_EQ(layoutOf(box), c.layout);
    }

    // Other boxes shrink only where words would be broken.
    struct {
        int width;
        char const* layout;
    } const widths[] = {
        {244, "0,0 100x16; 100,0 144x16"},
        {150, "0,0 100x16; 100,0 50x64"},
        {140, "0,0 100x16; 100,0 40x64"},
        {139, "0,0 90x16; 90,0 49x64"},
        {100, "0,0 60x16; 60,0 40x64"},
        {60, "0,0 20x16; 20,0 40x64"},
        {50, "0,0 10x16; 10,0 40x64"}, // no smaller than a tenth
        {49, "0,0 24x16; 24,0 24x112"},
    };
    Composition& box = row({&make<TestBox>(100, 16), &text("Sales of last year")});
    // The text gives way first, down to the 40 of "Sales", and the box then shrinks in tenths. At
    // 139 there are 99 beside that word, so the box gets 90 and the text 49. At 49 even a tenth of
    // the box leaves less than 40, and both get 24.
    for (auto const& c : widths) {
        box.setWidth(c.width);
        EXPECT_EQ(layoutOf(box), c.layout) << c.width;
    }

    // A flow gives a row no more than it takes when its box has shrunk.
    Composition& entry = flow(false, {&row({&text("Costs"), &make<TestSimpleBox>(160, 20)})});
    // "Costs" needs 40, which leaves 60 for the box of 160. Three tenths of it are 48 and four
    // would be 64, so the row takes 88 and the flow must not stretch it to 100.
    entry.setWidth(100);
    EXPECT_EQ(layoutOf(entry), "0,0 88x20");
}

TEST_F(Wrapping, ShrinksChartsToTheirPage)
{
    // The names take 154 in one line each and 48 in height, so chart and names need 504 by 250 to
    // stay as they are.
    Composition& chartWithNames = row({&chart(350, 250), &addEntries(column({}), 3)});
    Composition& box = page(chartWithNames);
    struct {
        int width;
        int height;
        char const* page;
        char const* chartWithNames;
    } const cases[] = {
        {700, 300, "0,0 700x16; 0,16 700x250; 0,266 700x16", "0,0 350x250; 350,0 154x250"},
        {400, 200, "0,0 400x16; 0,16 400x168; 0,184 400x16", "0,0 315x168; 315,0 85x168"},
        {300, 120, "0,0 300x16; 0,16 300x88; 0,104 300x16", "0,0 210x88; 210,0 90x88"},
        {220, 90, "0,0 220x16; 0,16 220x58; 0,74 220x16", "0,0 35x58; 35,0 154x58"}, // no room for more lines
        {30, 200, "0,0 30x96; 0,96 30x560; 0,656 30x96", "0,0 15x560; 15,0 15x560"}, // no room for anything
        {700, 300, "0,0 700x16; 0,16 700x250; 0,266 700x16", "0,0 350x250; 350,0 154x250"},
    };
    // One tree goes through all sizes, and the last repeats the first to show that nothing stays
    // small. At 300 by 120 the names have 80 beside their marks and take 80 in height, which fits
    // into the 88 left. At 220 by 90 only 58 are left, so the names stay on one line and the chart
    // goes down to a tenth, 35.
    for (auto const& c : cases) {
        SCOPED_TRACE(c.page);
        box.setSize(c.width, c.height);
        EXPECT_EQ(layoutOf(box), c.page);
        EXPECT_EQ(layoutOf(chartWithNames), c.chartWithNames);
    }
}

TEST_F(Wrapping, ShrinksAPlotBesideItsLegend)
{
    // Each case has its own legend beside a chart of 400 by 220. In the first, eight entries of
    // one line are 128 high and fit into 168, so the legend keeps its 154 and the chart shrinks to
    // 320.
    struct {
        Composition& legend;
        int width;
        int height;
        char const* page;
        char const* plotWithLegend;
    } const cases[] = {
        {addEntries(column({}), 8), 475, 200, "0,0 475x16; 0,16 475x168; 0,184 475x16", "0,0 320x168; 320,0 154x168"},
        // In two columns the legend leaves the plot its width.
        {addEntries(flow(false, {}, COLUMNS), 24), 800, 300, "0,0 800x16; 0,16 800x268; 0,284 800x16", "0,0 400x268; 400,0 308x268"},
        {addEntries(flow(true, {}, COLUMNS), 24), 800, 300, "0,0 800x16; 0,16 800x268; 0,284 800x16", "0,0 400x268; 400,0 308x268"},
        // The notes get lower where the chart beside their title gives them room.
        {row({&text("What is said about it by those who know the hills"), &row({&chart(200, 100), &text("Sales of last year")})}), 300, 80,
            "0,0 300x16; 0,16 300x48; 0,64 300x16", "0,0 40x48; 40,0 260x48"},
    };
    // With 268 in height a column holds 16 entries, so 24 entries make two columns of 154. These
    // 308 and the 400 of the chart fit into 800, and the chart need not get narrower.
    for (auto const& c : cases) {
        Composition& plotWithLegend = row({&chart(400, 220), &c.legend});
        Composition& box = page(plotWithLegend);
        box.setSize(c.width, c.height);
        EXPECT_EQ(layoutOf(box), c.page);
        EXPECT_EQ(layoutOf(plotWithLegend), c.plotWithLegend);
        // The strings tell only the places of direct children, so texts deeper in the tree are
        // checked here for overlaps.
        expectTextsApart(box);
    }
}

TEST_F(Wrapping, KeepsSmallChartsLegible)
{
    struct {
        int count;
        GDISIZEtag chart;
        GDISIZEtag page;
        char const* layout;
    } const cases[] = {
        {12, {200, 150}, {400, 220}, "0,0 93x16; 0,16 93x45"},
        {10, {300, 300}, {400, 300}, "0,0 69x16; 0,16 69x90"}, // in full size they are ten times as high as the page
    };
    // Twelve charts on a page of 400 by 220 have 188 in height. At 93 wide four fit into a row,
    // and three rows of 16 + 45 take 183. The last chart stands for all, because a flow that ran
    // out of room would show it there.
    for (auto const& c : cases) {
        Composition& charts = flow(true);
        for (int i = 0; i < c.count; ++i)
            charts.add(column({&text("Costs"), &chart(c.chart.width, c.chart.height)}));
        page(charts).setSize(c.page.width, c.page.height);
        EXPECT_EQ(layoutOf(static_cast<Composition&>(*charts.childAt(c.count - 1))), c.layout);
    }
}

TEST_F(Wrapping, GivesGroupsOfChartsTheirRow)
{
    // In full size a group would need 4 * 120 + 40 = 520, more than the 500 of the page. At eight
    // tenths the charts take 384 and leave room for the name, so each group stays in one row.
    auto const group = [this](char const* name) {
        return &flow(true, {&chart(120, 90), &chart(120, 90), &chart(120, 90), &chart(120, 90), &text(name)});
    };
    Composition* const costs = group("Costs");
    // Two groups of 72 lie below each other and fit into 200. They would not be put side by side,
    // since one takes 424 of the 500.
    flow(true, {costs, group("Sales")}).setSize(500, 200);
    EXPECT_EQ(layoutOf(*costs), "0,0 96x72; 96,0 96x72; 192,0 96x72; 288,0 96x72; 384,0 40x16");
}

TEST_F(Wrapping, ShrinksChartsInAFlow)
{
    Composition& charts = flow(true);
    Composition& chartsWithTitles = flow(true);
    // The charts with titles are 16 + 134 = 150 high, like the bare ones. Their widths differ in
    // the result because a title can keep its column wider than its neighbours.
    for (char const* const name : LEGEND) {
        charts.add(chart(200, 150));
        chartsWithTitles.add(column({&text(name), &chart(200, 134)}));
    }
    charts.setSize(400, 220);
    EXPECT_EQ(layoutOf(charts), "0,0 97x73; 97,0 97x73; 194,0 97x73; 291,0 97x73; 0,73 97x73; 97,73 97x73");
    chartsWithTitles.setSize(400, 180); // narrower charts come into fewer rows, so they stay higher
    EXPECT_EQ(layoutOf(chartsWithTitles), "0,0 156x83; 156,0 76x83; 232,0 150x83; 0,83 76x83; 76,83 138x83; 214,83 69x83");
}

TEST_F(Wrapping, KeepsTheBoxInAFrameThatShrinks)
{
    struct {
        Composition& layout;
        int width;
        int height;
        int boxWidth;
        int boxHeight;
    } const cases[] = {
        {row({}), 70, 100, 10, 50}, // the text needs 40, and the frame takes 20
        {column({}), 200, 41, 100, 5},
        {flow(true), 164, 25, 10, 5},
    };
    // The sizes are chosen so that padding counts: in the column 41 less one line of 16 leaves 25
    // for the frame, and its padding of 10 on both sides leaves 5 for the box. A layout that
    // shrank the frame without regard to its padding would leave the box nothing.
    for (auto const& c : cases) {
        auto& frame = make<qel::BorderGlyph>(1, 1, make<TestBox>(100, 50));
        frame.editBorder().editPadding().set(10, UQLINEARUNITS_PX);
        c.layout.add(frame);
        c.layout.add(text("Sales of last year"));
        c.layout.setSize(c.width, c.height);
        EXPECT_EQ(frame.childAt(0)->width(), c.boxWidth);
        EXPECT_EQ(frame.childAt(0)->height(), c.boxHeight);
    }
}

TEST_F(Wrapping, GivesAFlowOfChartsTheRoomOfItsPage)
{
    struct {
        int width;
        int height;
        char const* page;
        int chartWidth;
    } const cases[] = {
        {700, 500, "0,0 700x16; 0,16 700x300; 0,316 700x16", 200},
        {700, 200, "0,0 700x16; 0,16 700x150; 0,166 700x16", 100},
        {400, 700, "0,0 400x16; 0,16 400x450; 0,466 400x16", 200},
    };
    // Runs the same sizes with charts and with plain boxes, as a flow should treat both alike. At
    // 700 by 500 three fit into a row, and two rows of 150 make 300. At 400 by 700 two fit, and
    // three rows make 450.
    for (bool const haveNumbers : {true, false}) {
        Composition& charts = flow(true);
        for (int i = 0; i < 6; ++i)
            charts.add(haveNumbers ? static_cast<Glyph&>(chart(200, 150)) : make<TestBox>(200, 150));
        Composition& box = page(charts);
        // The low page comes between two with room, so the last size also shows that the charts
        // grow back from 100 to 200.
        for (auto const& c : cases) {
            box.setSize(c.width, c.height);
            EXPECT_EQ(layoutOf(box), c.page);
            EXPECT_EQ(charts.childAt(5)->width(), c.chartWidth);
        }
    }
}

TEST_F(Wrapping, GrowsBackToOneLineWhereTheTextServiceRounds)
{
    // Set before the texts are made, so that no measure was taken with the default width.
    service.characterWidth = 7.4; // "Sales of last year" takes 133.2, of which 133 are told
    Composition& names = legend(false);
    names.setWidth(700);
    EXPECT_EQ(names.height(), 16);
    // Wrapping at 30 comes first, so that the layout has to find its way back to one line with
    // widths that are told too small.
    names.setWidth(30);
    names.setWidth(700);
    EXPECT_EQ(names.height(), 16);
    // The longest word, "before", takes 6 * 7.4 = 44.4 and is told as 44, where only five
    // characters fit. At 45 there is room for six.
    EXPECT_EQ(text("Profit before tax").preferredWidth(Glyph::NARROWEST), 45) << "at 44, which are told, its words would be broken";
}

TEST_F(Wrapping, SparesSmallBoxesBesideTextThatDoesNotTellItsWords)
{
    Composition& box = row({&make<TestBox>(10, 10), &text("Sales"), &text<PlainText>("Costs were higher than those of last year")});
    // Box and "Sales" keep 10 and 40, and the last text gets the other 150. These hold 18
    // characters, which makes three lines.
    box.setWidth(200);
    EXPECT_EQ(layoutOf(box), "0,0 10x10; 10,0 40x48; 50,0 150x48");
}

TEST_F(Wrapping, MakesRoomForTextThatKnowsOnlyItsPresentSize)
{
    Composition& box = column({&row({&text<PlainText>("Costs were higher")}), &flow(false, {&text<PlainText>("Sales of last year")})});
    // Going down to 70 leaves both texts three lines high, and since they tell only their present
    // size, the layout must widen them before it asks for their height again. Otherwise they would
    // stay 48 high at 300.
    for (int const width : {300, 100, 70, 300})
        box.setWidth(width);
    EXPECT_EQ(layoutOf(box), "0,0 300x16; 0,16 300x16");
    box.setWidth(70);
    EXPECT_EQ(layoutOf(box), "0,0 70x48; 0,48 70x48");
}

TEST_F(Wrapping, KeepsTheShapeOfPictures)
{
    struct Photo : TestSimpleBox {
        int preferredWidth(int) override { return 640; }
        // The height follows from the present width, not from the argument, so the answer is right
        // only after the layout has set the new width. Asking first would give the height for the
        // width before.
        int preferredHeight(int) override { return width() * 9 / 16; }
    };
    // A layout with a fixed shape of its own. Its child is only 100 high, so a height taken from
    // the children instead of preferredHeight() would show.
    struct Chart : LinearComposition {
        using LinearComposition::LinearComposition;
        int preferredHeight(int) override { return width() * 9 / 16; }
    };
    // Each case but that of the chart has a photo of its own, so no picture lies in two layouts.
    Photo photos[9];
    auto& chart = make<Chart>(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
    chart.add(make<TestBox>(640, 100));
    struct {
        Glyph& picture;
        Composition& layout;
    } const cases[] = {
        {photos[0], page(photos[0])},
        {chart, page(chart)},
        {photos[1], column({&column({&photos[1]})})},
        {photos[2], page(flow(false, {&photos[2]}))},
        {photos[3], page(make<qel::BorderGlyph>(1, 1, photos[3]))},
        {photos[4], flow(false, {&photos[4], &text("Source: the mill")})},
        {photos[5], flow(false, {&row({&flow(false, {&photos[5]})})})},
        {photos[6], page(flow(true, {&photos[6]}))},
        {photos[7], flow(false, {&column({&photos[7]})})},
        {photos[8], flow(true, {&make<qel::BorderGlyph>(1, 1, photos[8])})},
    };
    for (auto const& c : cases) {
        // Shrinks and then grows, so a height left from the width before would be noticed. Both
        // sides use the same integer division: 600 gives 337, 300 gives 168 and 450 gives 253.
        for (int const width : {600, 300, 450}) {
            SCOPED_TRACE(std::to_string(&c - cases) + ", " + std::to_string(width));
            c.layout.setWidth(width);
            EXPECT_EQ(c.picture.width(), width);
            EXPECT_EQ(c.picture.height(), width * 9 / 16);
        }
    }
}

TEST_F(Wrapping, GivesAFlowNoMoreThanItsMaximum)
{
    auto& names = static_cast<FlowComposition&>(legend(false));
    // Without the limit the six entries would lie in fewer rows. At 200 they take four rows, 64
    // high, and with the text of 168 the row is 368 wide.
    names.setMaximumWidth(200);
    Composition& box = row({&names, &text("What is said about it")});
    EXPECT_EQ(layoutOf(box), "0,0 200x64; 200,0 168x64");
    EXPECT_EQ(box.width(), 368);
    // The row has 32 more than it needs, and neither the flow nor the text may take them.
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

        // Just enough for two columns side by side, 144 + 40, while the height of 20 holds only
        // one line in each.
        names.setSize(184, 20);
        EXPECT_EQ(layoutOf(names), "0,0 144x16; 144,0 40x16");
        names.setWidth(180); // one column runs over the lower end, so that words stay whole
        EXPECT_EQ(layoutOf(names), "0,0 144x16; 0,16 40x16");
    }

    Composition& names = flow(false, {}, COLUMNS);
    for (char const* const name : LEGEND)
        names.add(text(name));
    Composition& box = column({&names, &text("What is said about it")});
    // The text below takes 16 and leaves 64, so four names go into the first column and two into
    // the second. Their widths of 144 and 120 fit into 300.
    box.setSize(300, 80);
    EXPECT_EQ(layoutOf(box), "0,0 300x64; 0,64 300x16");
    // Two columns no longer fit, so all names go into one. At 140 the first takes two lines and
    // the other five one each, which makes 7 * 16 = 112, and the page runs over its 80.
    box.setSize(140, 80);
    EXPECT_EQ(layoutOf(box), "0,0 140x112; 0,112 140x32");
}

TEST_F(Wrapping, SpreadsColumnsThatRunOver)
{
    Composition& names = make<FlowComposition>(1, 1, COLUMNS, UQHORIZALIGN_JUSTIFY, UQVERTALIGN_TOP, false);
    for (int i = 0; i < 6; ++i)
        names.add(text("Costs"));
    // A height of 16 would ask for six columns, but only three of 40 fit into 150, so each takes
    // two texts. The 30 left over are spread with 5 at both ends and 10 between columns.
    names.setSize(150, 16);
    EXPECT_EQ(layoutOf(names), "5,0 40x16; 5,16 40x16; 55,0 40x16; 55,16 40x16; 105,0 40x16; 105,16 40x16");
}

TEST_F(Wrapping, KeepsChartsInsideColumnsThatFlow)
{
    Composition& charts = flow(false, {&chart(200, 100), &text("Costs")}, COLUMNS);
    Composition& box = row({&charts, &text("What is said about it")});
    // Both children get narrower, and the chart has to follow its flow to 182 instead of keeping
    // 200. Its height stays at 100, and the text below it adds 16.
    box.setWidth(230);
    EXPECT_EQ(layoutOf(box), "0,0 182x116; 182,0 47x116");
    EXPECT_EQ(layoutOf(charts), "0,0 182x100; 0,100 40x16");
}

TEST_F(Wrapping, StaysInsideAColumnAfterAResize)
{
    Composition& names = legend(false);
    Composition& box = column({&row({&text("Title of it all"), &names}), &text("What is said about it")});
    // The wide size comes first so that the names have been laid out in fewer rows before they
    // have to wrap in the narrow one.
    box.setSize(500, 200);
    box.setSize(250, 200);
    EXPECT_EQ(layoutOf(box), "0,0 250x80; 0,80 250x16");
    // The flow itself must agree with the row on the height at its new width, or its last entries
    // would lie over the text below.
    EXPECT_EQ(names.preferredHeight(0), 80);
}

TEST_F(Wrapping, KeepsTextThatScalesLargeWhereThereIsRoom)
{
    // The title is made with the number 1 instead of a string, so its text has to be set in the
    // service beforehand.
    service.changeItems[1] = u"A title that wraps if it may";
    auto& title = make<TextGlyph>(1u, service, 1, 1, 1.0f, 0, 0);
    title.text().enableWrap();
    title.text().enableWrapOnWord();
    title.text().enableAutoScale();
    Composition& box = column({&title, &text("Text")});
    // The text has 28 characters and is 224 wide. At 120 it wraps after "that" into two lines, so
    // it need not be scaled, and yScale stays 1.
    box.setSize(120, 100);
    box.render(0, 0, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(layoutOf(box), "0,0 120x32; 0,32 120x16");
    EXPECT_EQ(title.text().yScale().value(), 1);

    // With wrapping off only scaling is left: at 112 the text has half its width and thus half its
    // height, 8. At 300 it must return to full size.
    title.text().disableWrap();
    box.setSize(112, 100);
    EXPECT_EQ(layoutOf(box), "0,0 112x8; 0,8 112x16");
    box.setSize(300, 100);
    EXPECT_EQ(layoutOf(box), "0,0 300x16; 0,16 300x16");
}

TEST_F(Wrapping, MakesTurnedTextWider)
{
    TextGlyph& title = text("Turned title");
    // This is three quarters of a turn in radians, so lines run upright: the text's length becomes
    // the height of the glyph, and each line adds 16 to its width.
    title.text().setExtraRotation(4.712389f);
    Composition& box = row({&title, &make<TestBox>(50, 20)});
    EXPECT_EQ(layoutOf(box), "0,0 16x96; 16,0 50x20");
    // The 96 of the title do not fit into 60, so "Turned" and "title" get a line each and the
    // glyph becomes 32 wide. At a height of 96 one line is enough again.
    box.setSize(100, 60);
    EXPECT_EQ(layoutOf(box), "0,0 32x60; 32,0 50x20");
    box.setSize(100, 96);
    EXPECT_EQ(layoutOf(box), "0,0 16x96; 16,0 50x20");

    TextGlyph& axis = text("Rain in the hills, in millimetres a day");
    axis.text().setExtraRotation(4.712389f);
    Composition& plotWithAxis = row({&axis, &chart(400, 250)});
    page(plotWithAxis).setSize(700, 250);
    EXPECT_EQ(layoutOf(plotWithAxis), "0,0 32x218; 32,0 400x218");

    // The notes need 168 + 161 = 329, but 423 less 32 and 67 leaves 324, so their text wraps and
    // may leave some room over. That room must not go to the axis, whose two lines take 32.
    Composition& plotWithNotes = row({&axis, &row({&text("What is said about it"), &make<TestBox>(161, 46)}), &make<TestBox>(67, 72)});
    plotWithNotes.setSize(423, 287); // The axis gets no wider than its lines, though there is room.
    EXPECT_EQ(layoutOf(plotWithNotes), "0,0 32x287; 32,0 324x287; 356,0 67x72");
}

TEST_F(Wrapping, AsksTheTextServiceNoMoreOftenInDeepTrees)
{
    constexpr int DEPTH = 12;
    // Kind 0 nests plain flows, kind 2 takes turns with columns and rows, and kind 1 puts a flow
    // that shrinks at every third level.
    for (int const kind : {0, 1, 2}) {
        Glyph* inner = &text("Sales of last year");
        for (int i = 0; i < DEPTH; ++i) {
            TextGlyph& other = text("Profit before tax");
            bool const isFlow = kind == 0 || (kind == 1 && i % 3 == 0);
            inner = isFlow ? &flow(kind == 1, {&other, inner}) : i % 2 ? &row({&other, inner}) : &column({&other, inner});
        }
        inner->setWidth(500); // measures the words
        for (int const width : {120, 500, 300}) {
            // Counts only what one resize adds. The tree has DEPTH + 1 texts, so the limit allows
            // two layouts for each, however deep it lies.
            int const layouts = service.layouts();
            inner->setWidth(width);
            EXPECT_LE(service.layouts() - layouts, 2 * (DEPTH + 1)) << kind << ", " << width;
        }
    }
}

TEST_F(Wrapping, AsksTheGlyphsNoMoreOftenInDeepTrees)
{
    /// Counts how often it is measured.
    struct CountingText : TextGlyph {
        using TextGlyph::TextGlyph;
        int preferredHeight(int which) override
        {
            ++questions;
            return TextGlyph::preferredHeight(which);
        }
        int questions = 0;
    };
    for (bool const shrinkToFit : {false, true}) {
        for (auto const direction : {ROWS, COLUMNS}) {
            SCOPED_TRACE(std::to_string(shrinkToFit) + ", " + std::to_string(direction));
            auto& counting = text<CountingText>("Sales of last year");
            Glyph* inner = &counting;
            for (int i = 0; i < 7; ++i)
                inner = &flow(shrinkToFit, {&text("Profit before tax"), inner}, direction);
            // Building the tree may measure too, so the count starts over just before the resize.
            counting.questions = 0;
            inner->setSize(120, 50);
            // If each of the seven flows asked its child twice, the innermost text would be asked
            // 2^7 = 128 times. The limit lies below that, so such doubling is noticed.
            EXPECT_LT(counting.questions, 100);
        }
    }
}

TEST_F(Wrapping, MeasuresAnewAfterACrash)
{
    struct FragileBox : TestBox {
        using TestBox::TestBox;
        int preferredWidth(int which) override
        {
            // The flag is cleared before the call breaks off, so the box fails once and can be
            // measured normally afterwards.
            if (std::exchange(isBroken, false))
                Win32VBailOut(7);
            return TestBox::preferredWidth(which);
        }
        bool isBroken = false;
    };
    auto& fragile = make<FragileBox>(10, 10);
    Composition& broken = column({&fragile});
    fragile.isBroken = true;
    // The call breaks off in the middle of measuring, with the column still at work. Whatever it
    // had begun must not spoil the measuring of other layouts below.
    EXPECT_EQ(qel::protectedCall([&] { broken.preferredWidth(0); }), 7u);

    TextGlyph& name = text("Sales");
    Composition& box = column({&name});
    EXPECT_EQ(box.preferredHeight(100), 16);
    // No contentsChanged() follows on purpose. If answers of one measuring were kept for the next,
    // the height would still be 16, but at 100 the new text needs two lines.
    name.text().setText(qel::WString("Sales of last year").value(), qel::TextObject::NO_LENGTH);
    EXPECT_EQ(box.preferredHeight(100), 32);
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

// Checks siblings in their parent's own coordinates and then goes down, so no offsets need adding.
// It holds only for widths where no word must be broken.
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
            // With the present size given by 0, this fails when lines were wrapped for a width
            // that the text did not get in the end.
            EXPECT_GE(text->height(), text->preferredHeight(0));
        } else if (auto* const layout = dynamic_cast<qel::CompoundGlyph*>(&child); layout && !dynamic_cast<qel::StaticGlyph*>(&child)) {
            expectSound(*layout);
        }
    }
}

/// All places and sizes in a tree.
std::string placesIn(qel::CompoundGlyph& parent)
{
    // The brackets show which level a place belongs to, so trees that differ only in their nesting
    // give different strings. Unlike the checks above, this also enters StaticGlyphs.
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
        // Starting over with the seed gives the same tree again, so a test can compare one that
        // was resized with one that was not. Numbers drawn between two calls do not matter.
        m_random.seed(seed);
        return column({&glyph(3)});
    }
    // Gives 0 to most - 1, so most itself never comes, and it must not be 0.
    int upTo(unsigned int most) { return static_cast<int>(m_random() % most); }

    // Has to be set before tree() is called, as it changes which numbers are drawn and thus the
    // whole tree.
    bool hasCharts = false;

private:
    Glyph& glyph(int depth)
    {
        // Depth 0 ends the recursion, and one in five glyphs ends it earlier, so branches differ
        // in length.
        if (depth == 0 || upTo(5) == 0) {
            // Texts get the kinds 1 to 3 and so are the most frequent leaves. Kind 4 can come only
            // with charts.
            int const kind = upTo(hasCharts ? 5 : 4);
            if (kind == 0)
                return make<TestBox>(5 + upTo(40), 5 + upTo(30));
            if (kind == 4)
                return chart(50 + upTo(200), 50 + upTo(200));
            return text(words());
        }
        if (upTo(5) == 0) {
            auto& border = make<qel::BorderGlyph>(1, 1, glyph(depth - 1));
            border.editBorder().editPadding().set(static_cast<float>(upTo(8)), UQLINEARUNITS_PX);
            return border;
        }
        int const kind = upTo(6);
        // Kinds 2 to 5 are flows: odd ones shrink to fit, 2 and 3 run in rows, and 4 and 5 in
        // columns.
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
        // Asked once before any size is set, since the widths below are built around it.
        int const narrowest = resized.preferredWidth(Glyph::NARROWEST);
        // All widths are drawn before the loop runs, so seeding again for the fresh tree does not
        // change them. A third of the narrowest comes before a roomier one, so the tree has to
        // recover from broken words.
        for (int const width : {narrowest + upTo(500), narrowest, std::max(narrowest / 3, 30), narrowest + upTo(50)}) {
            SCOPED_TRACE(width);
            resized.setWidth(width);
            Composition& fresh = tree(seed);
            fresh.setWidth(width);
            EXPECT_EQ(placesIn(resized), placesIn(fresh));
            // Below the narrowest width words have to be broken, so there only the comparison with
            // the fresh tree holds.
            if (width >= narrowest)
                expectSound(resized);
        }
    }
}

TEST_F(RandomTrees, KeepTextsApartWhereThereIsRoom)
{
    hasCharts = true;
    service.characterWidth = 7.4;
    int roomy = 0;
    for (unsigned int seed = 0; seed < 100; ++seed) {
        SCOPED_TRACE(seed);
        Composition& resized = tree(seed);
        int const least = resized.preferredWidth(Glyph::LEAST);
        // Wide, too narrow, just enough and wide again, each with a height drawn by itself, so
        // that one tree goes through shrinking and growing in both directions.
        GDISIZEtag const sizes[] = {
            {least + upTo(500), 20 + upTo(900)},
            {std::max(least / 3, 30), 20 + upTo(600)},
            {least, 20 + upTo(900)},
            {least + upTo(300), 20 + upTo(600)},
        };
        for (auto const& [width, height] : sizes) {
            SCOPED_TRACE(std::to_string(width) + "x" + std::to_string(height));
            resized.setSize(width, height);
            Composition& fresh = tree(seed);
            fresh.setSize(width, height);
            EXPECT_EQ(placesIn(resized), placesIn(fresh));
            // Texts can be expected apart only where both directions have room, so other sizes are
            // checked just against the fresh tree.
            if (width >= least && height >= resized.preferredHeight(-width)) {
                expectTextsApart(resized);
                ++roomy;
            }
        }
    }
    // Of the 400 sizes more than 100 must have had room. Otherwise the check for overlaps could be
    // skipped nearly everywhere without anyone noticing.
    EXPECT_GT(roomy, 100);
}
