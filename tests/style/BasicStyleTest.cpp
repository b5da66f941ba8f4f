/*
 * Tests how BasicStyle stores, inherits, copies and resets its attributes. The table ATTRIBUTES
 * hides the differing setters and getters behind functions that deal in small numbers, so that the
 * first two tests can put each entry through the same steps. The other tests cover what does not
 * fit this pattern: attributes with ways of their own, editing, defaults, reading by several
 * threads, style names and the places of the virtual functions.
 */
#include "rq_core/style/BasicStyle.h"

#include "svg/WrittenCSS.h"
#include "util/InThreads.h"
#include "util/Slots.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <thread>

using namespace qel;

namespace {

// Values of all kinds, told apart by a number. 0 stands for none.

void fill(Length& length, int number)
{
    length.setValue(static_cast<float>(number), UQLINEARUNITS_PT);
}
void fill(LengthRect& rect, int number)
{
    rect.set(static_cast<float>(number), UQLINEARUNITS_PT);
}
void fill(Palette& palette, int number)
{
    // Adds to the colours already there, so the number is only right for a palette that was empty
    // before.
    palette.addColor(static_cast<unsigned int>(number));
}
void fill(Brush& brush, int number)
{
    brush.setSolidBrush(static_cast<unsigned int>(number));
}
void fill(Pen& pen, int number)
{
    pen.setWidth(number);
}
void fill(RectBorderStyle& border, int number)
{
    border.setBorderBrush(static_cast<unsigned int>(number));
}

// Translates a value back into its number by comparing it with freshly filled ones. Null gives 0,
// and a value that is neither 1 nor 2 gives -1, so a wrong value is not mistaken for a missing
// one. The overloads of fill() must be declared above: argument-dependent lookup does not search
// this unnamed namespace for them.
template<typename T>
int numberOf(T const* value)
{
    for (int number : {1, 2}) {
        // New in each round, since a palette used twice would hold both colours and equal neither
        // expectation.
        T expected;
        fill(expected, number);
        if (value && value->equals(expected))
            return number;
    }
    return value ? -1 : 0;
}

// One attribute without its type. The functions take the style as an argument, so one entry serves
// all the styles of a test.
struct Attribute {
    char const* name;
    std::function<void(BasicStyle&, int)> set;
    std::function<void(BasicStyle&)> reset;
    std::function<int(Style const&)> get;
    // Made straight from a pointer to a member function, which std::function can call on any style
    // that derives from the part.
    std::function<bool(Style const&)> isInherited;
};

// For attributes that are set by reference and read through a pointer, where null means that there
// is no value.
template<typename T, typename Part>
Attribute attribute(char const* name, void (BasicStyle::*set)(T const&), void (BasicStyle::*reset)(), T const* (Part::*get)() const,
    bool (Part::*isInherited)() const)
{
    auto const setNumber = [set](BasicStyle& style, int number) {
        T value;
        fill(value, number);
        (style.*set)(value);
    };
    return {name, setNumber, reset, [get](Style const& style) { return numberOf((style.*get)()); }, isInherited};
}

// For attributes that are passed by value, such as enumerations. The number itself is the value,
// so a getter has to return 0 when nothing is set.
template<typename T, typename Part>
Attribute attribute(
    char const* name, void (BasicStyle::*set)(T), void (BasicStyle::*reset)(), T (Part::*get)() const, bool (Part::*isInherited)() const)
{
    return {name, [set](BasicStyle& style, int number) { (style.*set)(static_cast<T>(number)); }, reset,
        [get](Style const& style) { return static_cast<int>((style.*get)()); }, isInherited};
}

/// A flag is 1 when it is set to false, and 2 for true.
template<typename Part>
Attribute attribute(char const* name, void (BasicStyle::*set)(bool), void (BasicStyle::*reset)(), bool (Part::*get)() const,
    bool (Part::*isInherited)() const, bool (Part::*isSet)() const)
{
    // The getter alone cannot tell an unset flag from a false one, so isSet is asked first. Then 1
    // + false gives 1 and 1 + true gives 2, which matches what the setter makes of these numbers.
    return {name, [set](BasicStyle& style, int number) { (style.*set)(number == 2); }, reset,
        [=](Style const& style) { return (style.*isSet)() ? 1 + (style.*get)() : 0; }, isInherited};
}

// Builds the member names from NAME: Palette gives setPalette, resetPalette and
// isPaletteInherited. GET is also the name shown when a test fails.
#define ATTRIBUTE(PART, GET, NAME) attribute(#GET, &BasicStyle::set##NAME, &BasicStyle::reset##NAME, &PART::GET, &PART::is##NAME##Inherited)
// The additional pointer to the is...Set function selects the overload for flags.
#define FLAG(PART, GET, NAME)                                                                                                              \
    attribute(#GET, &BasicStyle::set##NAME, &BasicStyle::reset##NAME, &PART::GET, &PART::is##NAME##Inherited, &PART::is##NAME##Set)

// An attribute added here is covered by both tests that walk the table. The one for paraBgColor is
// written out because its functions do not share one spelling, which the macro needs.
Attribute const ATTRIBUTES[] = {
    ATTRIBUTE(Style, palette, Palette),
    ATTRIBUTE(ParaStyle, paraLeftIndent, ParaLeftIndent),
    ATTRIBUTE(ParaStyle, paraRightIndent, ParaRightIndent),
    ATTRIBUTE(ParaStyle, paraFirstIndent, ParaFirstIndent),
    ATTRIBUTE(ParaStyle, paraSpaceBefore, ParaSpaceBefore),
    ATTRIBUTE(ParaStyle, paraSpaceAfter, ParaSpaceAfter),
    ATTRIBUTE(ParaStyle, paraAlign, ParaAlign),
    attribute(
        "paraBgColor", &BasicStyle::setParabgCol, &BasicStyle::resetParabgCol, &ParaStyle::paraBgColor, &ParaStyle::isParabgColorInherited),
    ATTRIBUTE(ParaStyle, paraBorder, ParaBorder),
    ATTRIBUTE(CharStyle, charset, Charset),
    ATTRIBUTE(CharStyle, textBrush, TextBrush),
    ATTRIBUTE(CharStyle, backgroundBrush, BackgroundBrush),
    ATTRIBUTE(CharStyle, textPen, TextPen),
    FLAG(CharStyle, textHidden, TextHidden),
    FLAG(CharStyle, textTransparent, TextTransparent),
    ATTRIBUTE(CharStyle, baselineAlignment, BaselineAlignment),
    ATTRIBUTE(VectorStyle, pen, Pen),
    ATTRIBUTE(VectorStyle, brush, Brush),
    FLAG(CellStyle, cellHidden, CellHidden),
    FLAG(CellStyle, cellLocked, CellLocked),
    ATTRIBUTE(CellStyle, cellHorizAlign, CellHorizAlign),
    ATTRIBUTE(CellStyle, cellVertAlign, CellVertAlign),
    FLAG(CellStyle, cellWrap, CellWrap),
    ATTRIBUTE(CellStyle, cellOrientation, CellOrientation),
    ATTRIBUTE(CellStyle, cellBorder, CellBorder),
    ATTRIBUTE(CellStyle, cellFill, CellFill),
    ATTRIBUTE(CellStyle, cellMargin, CellMargin),
    ATTRIBUTE(CellStyle, cellPadding, CellPadding),
    ATTRIBUTE(TableStyle, tableBorder, TableBorder),
    ATTRIBUTE(TableStyle, tableMargin, TableMargin),
    ATTRIBUTE(TableStyle, tableAlign, TableAlign),
};

}

TEST(BasicStyle, TakesFromItsParentsWhatItLacks)
{
    for (Attribute const& attribute : ATTRIBUTES) {
        SCOPED_TRACE(attribute.name);
        BasicStyle top(false), middle(false), style(false);
        // Makes a chain in which `style` asks `middle`, and `middle` asks `top`.
        middle.setInheritFrom(&top, false);
        style.setInheritFrom(&middle, false);
        EXPECT_EQ(attribute.get(style), 0);
        // Inherited means without a value of its own; it holds even for a style that has no
        // parent.
        EXPECT_TRUE(attribute.isInherited(top));

        // The value has to come through `middle`, which has none. Once `middle` has one too, the
        // nearer value wins.
        attribute.set(top, 1);
        EXPECT_EQ(attribute.get(style), 1);
        attribute.set(middle, 2);
        EXPECT_EQ(attribute.get(style), 2);
        EXPECT_TRUE(attribute.isInherited(style));
        attribute.set(style, 1);
        EXPECT_EQ(attribute.get(style), 1);
        EXPECT_FALSE(attribute.isInherited(style));

        BasicStyle const empty(false);
        // With true, a style gives up its own values in favour of those the new parent can supply.
        style.setInheritFrom(&empty, true); // has no value, so the own one stays
        EXPECT_EQ(attribute.get(style), 1);
        attribute.reset(middle);
        attribute.set(top, 2);
        style.setInheritFrom(&middle, true); // has the value of `top`
        // These two keep the own value 1 even though the parent has one. The others drop it and
        // show the 2 of `top`.
        bool const stays = attribute.name == std::string("palette") || attribute.name == std::string("paraBorder");
        EXPECT_EQ(attribute.get(style), stays ? 1 : 2);
        // Without its own value, each attribute follows the parents again, those two included.
        attribute.reset(style);
        EXPECT_EQ(attribute.get(style), 2);
    }
}

TEST(BasicStyle, CopiesWhatIsInForceOrWhatItHasItself)
{
    for (Attribute const& attribute : ATTRIBUTES) {
        SCOPED_TRACE(attribute.name);
        BasicStyle parent(false), style(false), copy(false);
        style.setInheritFrom(&parent, false);
        attribute.set(parent, 2);
        // With false only the source's own values are copied, and the 2 belongs to its parent.
        // With true the copy gets what is in force, inherited or not.
        copy.copy(style, false);
        EXPECT_EQ(attribute.get(copy), 0);
        copy.copy(style, true);
        EXPECT_EQ(attribute.get(copy), 2);
        attribute.set(style, 1);
        copy.copy(style, false);
        EXPECT_EQ(attribute.get(copy), 1);

        copy.copy(BasicStyle(false), true); // has no value to take over
        EXPECT_EQ(attribute.get(copy), 1);
        // Copying a style onto itself must not lose the value.
        parent.copy(parent, true);
        EXPECT_EQ(attribute.get(parent), 2);
        attribute.reset(style);
        // The source's value lives in the target here, so it must not be cleared before it is
        // read.
        parent.copy(style, true); // inherits the value from `parent`
        EXPECT_EQ(attribute.get(parent), 2);

        copy.reset();
        EXPECT_EQ(attribute.get(copy), 0);
    }
}

TEST(BasicStyle, KeepsItsOwnWaysWithSomeAttributes)
{
    BasicStyle parent(false), style(false);
    style.setInheritFrom(&parent, false);
    // Transparency does not come from the parent: the getter stays at 0 although the attribute
    // counts as inherited. Only copy() carries the 128 over, and a new parent does not take it
    // away.
    parent.setAlphaTransparency(128);
    EXPECT_EQ(style.alphaTransparency(), 0u);
    EXPECT_TRUE(style.isAlphaTransparencyInherited());
    style.copy(parent, false);
    EXPECT_EQ(style.alphaTransparency(), 128u);
    style.setInheritFrom(&parent, true);
    EXPECT_EQ(style.alphaTransparency(), 128u);
    style.reset();
    EXPECT_EQ(style.alphaTransparency(), 0u);

    parent.setTextHidden(true);
    // The reset only withdraws the mark that the flag is set. The old true can still be read, so
    // callers have to ask isTextHiddenSet() first.
    parent.resetTextHidden();
    EXPECT_TRUE(parent.textHidden());
    EXPECT_FALSE(parent.isTextHiddenSet());
}

TEST(BasicStyle, EditsACopyOfWhatIsInForce)
{
    BasicStyle parent(false), style(false);
    style.setInheritFrom(&parent, false);
    parent.setTextBrush(Brush(0xFF));
    // Editing gives the style its own copy of the inherited brush. Later changes in the parent no
    // longer reach it, and textBrush() returns this very object.
    Brush& own = style.editTextBrush();
    EXPECT_EQ(own.foregroundColor(), 0xFFu);
    parent.editTextBrush().setSolidBrush(0xAA);
    EXPECT_EQ(style.textBrush(), &own);
    EXPECT_EQ(own.foregroundColor(), 0xFFu);

    // With nothing in force, editing starts from a default border.
    EXPECT_TRUE(style.editTableBorder().equals(TableBorderStyle()));
    // The argument is the style's own brush, so the setter must cope with a source that is its
    // target.
    style.setTextBrush(*style.textBrush());
    EXPECT_EQ(style.textBrush()->foregroundColor(), 0xFFu);
}

TEST(BasicStyle, HasDefaults)
{
    BasicStyle const style(true);
    EXPECT_EQ(textOf(style.toString()),
        "font=10pt 'Arial'; style=Normal\n"
        "textBrush="
            + textOf(Brush(0).toString()) + "\npen=" + textOf(style.pen()->toString()) + "\nbrush=" + textOf(Brush(0xFFFFFF).toString())
            + "\n");
    EXPECT_TRUE(style.paraFirstIndent()->equals(Length(0, UQLINEARUNITS_IN)));
    EXPECT_EQ(style.pen()->style(), UQPENSTYLE_SOLID);
    EXPECT_EQ(style.cellHorizAlign(), 5);
    EXPECT_EQ(style.cellVertAlign(), UQVERTALIGN_BOTTOM);
    // The defaults set the two text flags but leave cellHidden unset.
    EXPECT_TRUE(style.isTextHiddenSet() && style.isTextTransparentSet() && !style.isCellHiddenSet());
    EXPECT_TRUE(style.palette() && !style.paraBorder() && !style.cellBorder() && !style.tableBorder());

    BasicStyle parent(false), child(false);
    parent.editFont().setSize(12, UQLINEARUNITS_PT);
    parent.editTextPen().setPen(0xFF, 0, 3, 3, UQPENSTYLE_DASH, UQPENENDCAP_ROUND, UQPENJOIN_ROUND);
    child.setInheritFrom(&parent, false);
    // Defaults become the child's own values and cover the parent's: the size is 200, which is
    // 10pt in twentieths of a point, not the 240 of 12pt. Of the inherited text pen only the style
    // changes, so the width of 3 remains.
    child.setDefaults();
    EXPECT_EQ(child.font().absSize(), 200);
    EXPECT_EQ(child.textPen()->style(), UQPENSTYLE_NONE);
    EXPECT_EQ(child.textPen()->width(), 3);
}

TEST(BasicStyle, IsWrittenAndCopiedByManyThreads)
{
    constexpr int THREADS = 4;
    constexpr unsigned int colors[40]{};
    for (int round = 0; round < 100; ++round) {
        // New each time: what a style keeps for its readers is made by the first of them.
        BasicStyle house(false);
        // Red is in the lowest byte, so 0x0000FF is written as #F00.
        house.editCellBorder().editTop().set(0x0000FF, 0, 2.5f, UQLINEARUNITS_PT, UQBORDERSTYLE_DASHED, false);
        // The order here is left, top, right, bottom, while CSS starts at the top and goes
        // clockwise. Thus 4, 1, 2.25, 3 is written as 1, 2.25, 3, 4.
        house.setCellMargin(LengthRect(4, 1, 2.25f, 3, UQLINEARUNITS_MM));
        house.editPalette().setPalette(colors, std::size(colors));
        std::atomic<int> waiting = THREADS;
        inThreads(THREADS, [&] {
            // Holds each thread until all have arrived, so that their first reads of `house` fall
            // together. This needs all THREADS running at once; with fewer the loop would not end.
            for (--waiting; waiting > 0;)
                std::this_thread::yield();
            BasicStyle own(false);
            // The cast picks the overload that copies the cell attributes only. It reads `house`
            // while the other threads do the same.
            own.copy(static_cast<CellStyle const&>(house), false);
            for (BasicStyle const* const style : {&house, &own}) {
                EXPECT_EQ(writtenCSS(UQCSSPROPERTY_BORDER, *style->cellBorder()),
                    "border-left:none;border-top:2.5pt dashed #F00;border-right:none;border-bottom:none;");
                EXPECT_EQ(writtenCSS(UQCSSPROPERTY_MARGIN, *style->cellMargin()), "margin:1mm 2.25mm 3mm 4mm;");
            }
            for (int i = 0; i < house.palette()->count(); ++i)
                EXPECT_EQ(house.palette()->hslColor(i).getRGB(), 0u);
        });
    }
}

TEST(BasicStyle, TakesNamesFromAnywhere)
{
    BasicStyle style(false);
    EXPECT_EQ(style.styleName(), nullptr);
    style.setStyleName("Heading \xC4");
    // The source is the style's own text, which must be read before it is replaced.
    style.setStyleName(style.styleName());
    EXPECT_EQ(textOf(style.styleName()), u"Heading \u00C4");
    // Skips the eight characters of "Heading " and so passes a pointer into the middle of the
    // stored name.
    style.setStyleName(style.styleName() + 8);
    EXPECT_EQ(textOf(style.styleName()), u"\u00C4");
    // Null leaves an empty name, unlike the null of a style that was never named.
    style.setStyleName(nullptr);
    EXPECT_EQ(textOf(style.styleName()), u"");
}

TEST(BasicStyle, KeepsThePlacesOfItsOperations)
{
    // Callers compiled earlier find virtual functions by their position, so a new one in between
    // would make them call the wrong function.
    EXPECT_EQ(slotOf(&Style::styleName), 7u); // behind those of Object
    std::size_t const first = slotOf(&BasicStyle::paraLeftIndent);
    EXPECT_EQ(first, 12u);
    // The getters fill places 12 to 43, and the edit functions start right behind them at 44. The
    // last query checked is at 80.
    EXPECT_EQ(slotOf(&BasicStyle::tableAlign), first + 31);
    EXPECT_EQ(slotOf(&BasicStyle::editFont), first + 32);
    EXPECT_EQ(slotOf(&BasicStyle::isTableAlignInherited), first + 68);
}
