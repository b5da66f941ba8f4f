/*
 * Exercises a font whose attributes are each either set on the font itself or taken from a parent
 * style. Reading falls back from the own value to the parent's and then to a default, while
 * copying, assigning, printing and comparing differ in which of these they take. Setters that
 * change something also let go of the native object attached to the font, so the tests watch its
 * lock count.
 */
#include "rq_core/style/Font.h"

#include "rq_core/style/BasicStyle.h"
#include "rq_core/util/Lockable.h"
#include "util/Slots.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <climits>

using namespace qel;

namespace {

constexpr UQLinearUnitstag PT = UQLINEARUNITS_PT;

constexpr auto weight(int value)
{
    return static_cast<UQFontWeighttag>(value);
}

/// A font with a parent, whose font it is to fill first.
struct Family {
    // The order matters: members are destroyed in reverse, so the parent outlives the font that
    // points to it.
    BasicStyle parent{false};
    Font& above = parent.editFont();
    Font font;

    // With false the font keeps what it has set itself; with true it drops that.
    Family() { font.setInheritFrom(&parent, false); }
};

}

TEST(Font, TakesFromItsParentWhatItLacks)
{
    Family family;
    Font& font = family.font;
    // The default of 400 is readable although nothing is set.
    EXPECT_EQ(font.weight(), 400);
    EXPECT_FALSE(font.isWeightSet());

    family.above.setWeight(UQFONTWEIGHT_BOLD);
    family.above.setName("Arial");
    family.above.setSize(12, PT);
    EXPECT_EQ(font.weight(), 700);
    EXPECT_TRUE(font.isWeightSet() && font.isWeightInherited());
    EXPECT_EQ(textOf(font.name()), u"Arial");
    // In twips, 20 to the point: 12 * 20 = 240.
    EXPECT_EQ(font.absSize(), 240);
    EXPECT_EQ(font.inheritFromStyle(), &family.parent);

    // A default that is set wins too.
    font.setWeight(UQFONTWEIGHT_NORMAL);
    font.setSize(Font::s_defaultSize);
    EXPECT_EQ(font.weight(), 400);
    EXPECT_EQ(font.absSize(), 200);

    // The font's own weight of 400 is dropped here, so the parent's 700 shows again.
    font.setInheritFrom(&family.parent, true);
    EXPECT_EQ(font.weight(), 700);
    font.setInheritFrom(nullptr, true);
    EXPECT_EQ(textOf(font.toString()), "''; style=Normal");
}

TEST(Font, CopiesWhatIsInForceOrWhatItHasItself)
{
    Family family;
    family.above.setWeight(UQFONTWEIGHT_BOLD);
    family.above.setId(3);
    family.font.setSize(8, PT);

    // The copy has no parent, so the inherited weight of 700 becomes a value of its own.
    Font const copy(family.font);
    EXPECT_TRUE(copy.equals(family.font));
    EXPECT_EQ(copy.inheritFromStyle(), nullptr);
    EXPECT_FALSE(copy.isWeightInherited());

    Font own;
    own.setEscapement(90);
    // With false, what the source merely inherits stays behind: the size of 8pt comes over, the
    // weight of 700 does not, and the target's escapement survives.
    own.copy(family.font, false);
    EXPECT_EQ(textOf(own.toString()), "8pt ''; style=Normal; escapement=90");
    // Assignment takes all that is in force and clears the rest, so the weight arrives and the
    // escapement goes.
    own = family.font;
    EXPECT_EQ(textOf(own.toString()), "8pt ''; style=Normal; weight=700");
    EXPECT_EQ(own.id(), 3);

    // Also onto the font that the source inherits from.
    family.above = family.font;
    // The source gets its weight from the very font being overwritten, so it must be read before
    // the target is cleared, or the 700 would be lost.
    EXPECT_TRUE(family.above.equals(own));
    family.above.copy(family.font, true);
    EXPECT_TRUE(family.above.equals(own));
}

TEST(Font, TakesTheNativeObjectAlongWhenAssigned)
{
    // Declared outside the block so that its lock count can still be read after the fonts are
    // gone.
    ConcreteLockable native(0, false);
    {
        Font stock, font;
        stock.setWeight(UQFONTWEIGHT_BOLD);
        stock.setSysData(native);
        font = stock;
        EXPECT_EQ(font.sysData(), &native);
        EXPECT_EQ(native.lockCount(), 2u);
        // Self-assignment must not release the object, and copy construction, unlike assignment,
        // leaves it behind.
        font = *&font;
        EXPECT_EQ(font.sysData(), &native);
        EXPECT_EQ(Font(font).sysData(), nullptr);

        // Setting the value that is already there is no change, so the native object stays; a
        // different weight drops it.
        font.setWeight(UQFONTWEIGHT_BOLD);
        EXPECT_EQ(font.sysData(), &native);
        font.setWeight(UQFONTWEIGHT_NORMAL);
        EXPECT_EQ(font.sysData(), nullptr);
        stock = Font();
        EXPECT_EQ(native.lockCount(), 0u);
        font = stock;
    }
    EXPECT_EQ(native.lockCount(), 0u);
}

TEST(Font, TakesNamesFromAnywhere)
{
    Font font;
    font.setName("Bodoni \xC4");
    EXPECT_EQ(textOf(font.name()), u"Bodoni \u00C4");
    font.setName(font.name().value() + 2);
    font.setName(font.name().toString());
    font.setName(font.name().toString().value() + 1);
    EXPECT_EQ(textOf(font.name()), u"oni \u00C4");
    font.setName(units(u"\u660E"));
    font.setName(WString(font.name()));
    EXPECT_EQ(textOf(font.name()), u"\u660E");

    // The cast picks the overload for narrow text; a null name unsets the attribute, as the bare
    // nullptr below does.
    font.setName(static_cast<char const*>(nullptr));
    EXPECT_FALSE(font.isNameSet());
    font.setName("x");
    font.setName(nullptr);
    EXPECT_FALSE(font.isNameSet());
}

TEST(Font, ComparesNamesWithoutCase)
{
    Font lower, upper;
    lower.setName("arial");
    upper.setName("ARIAL");
    EXPECT_TRUE(lower.equals(static_cast<Object const&>(upper)));
    // Fonts that are equal must hash alike, so the hash has to ignore case as well.
    EXPECT_EQ(lower.hashCode(), upper.hashCode());
    // Case is folded for ASCII letters, but not for this pair of umlauts.
    lower.setName("\xE4");
    upper.setName("\xC4");
    EXPECT_FALSE(lower.equals(upper));
    EXPECT_FALSE(lower.equals(static_cast<Object const&>(String("\xE4"))));
}

TEST(Font, SwitchesDecorations)
{
    struct {
        int decoration;
        unsigned int on;
        // Each decoration is the bit 1 << its value. Dot underline and blink give 4 + 8 = 12;
        // switching underline on then replaces the whole word by 2, and blink joins it again to
        // make 10.
        unsigned int word;
    } const steps[] = {
        {UQTEXTDECORATION_NONE, 1, 1},
        {UQTEXTDECORATION_DOT_UNDERLINE, 1, 4},
        {UQTEXTDECORATION_BLINK, 1, 12},
        {UQTEXTDECORATION_UNDERLINE, 1, 2},
        {UQTEXTDECORATION_BLINK, 1, 10},
        {UQTEXTDECORATION_UNDERLINE, 0, 10}, // not alone, so it counts as off already
        {UQTEXTDECORATION_BLINK, 0, 2},
        {UQTEXTDECORATION_UNDERLINE, 0, 0},
    };
    Font font;
    for (auto const& step : steps) {
        font.setTextDecoration(static_cast<UQTextDecorationtag>(step.decoration), step.on);
        EXPECT_EQ(font.textDecoration(), step.word);
    }
    // 10 is 8 + 2: underline counts when its bit stands alone, blink also beside another.
    EXPECT_FALSE(Font::isTextDecorationFlagSet(10, UQTEXTDECORATION_UNDERLINE));
    EXPECT_TRUE(Font::isTextDecorationFlagSet(10, UQTEXTDECORATION_BLINK));

    Family family;
    family.above.setTextDecorationFlags(1 << UQTEXTDECORATION_OVERLINE);
    // The parent's overline does not show in this query, although the font inherits it.
    EXPECT_FALSE(family.font.isTextDecorationFlagSet(UQTEXTDECORATION_OVERLINE));
    // Switching off what is not on still stores a word of 0, and that hides the parent's.
    family.font.setTextDecoration(UQTEXTDECORATION_OVERLINE, 0); // off here, whatever the parent has
    EXPECT_EQ(family.font.textDecoration(), 0u);
}

TEST(Font, PrintsWhatIsSet)
{
    Font font;
    font.setName("Arial");
    font.setSize(12, PT);
    font.setWeight(weight(700));
    EXPECT_EQ(textOf(font.toString()), "12pt 'Arial'; style=Normal; weight=700");
    font.resetSize();
    font.setStyle(UQFONTSTYLE_OBLIQUE);
    font.setOrientation(-5);
    font.setTextDecoration(UQTEXTDECORATION_BLINK, 1);
    font.setTextTransform(UQTEXTTRANSFORM_NONE);
    EXPECT_EQ(
        textOf(font.toString()), "'Arial'; style=Oblique; weight=700; orientation=-5; decoration=Blink; textTransform=UQTextTransform");
    // Neither a style outside the enumeration nor the word 9, which is blink together with the bit
    // for none, is printed, though both are set.
    font.setStyle(static_cast<UQFontStyletag>(-1));
    font.setTextDecorationFlags(9);
    font.resetTextTransform();
    EXPECT_EQ(textOf(font.toString()), "'Arial'; weight=700; orientation=-5");
}

TEST(Font, GivesItsSizeInTwips)
{
    struct {
        float value;
        UQLinearUnitstag unit;
        // A pixel is 15 twips, so 12 of them make 180. A negative size counts by its magnitude,
        // and one too large for an int ends at INT_MAX.
        int twips;
    } const cases[] = {{12, UQLINEARUNITS_PX, 180}, {-8, PT, 160}, {1, UQLINEARUNITS_IN, 1440}, {1e30f, PT, INT_MAX}};
    Font font;
    EXPECT_EQ(font.absSize(), 200);
    for (auto const& c : cases) {
        font.setSize(c.value, c.unit);
        EXPECT_EQ(font.absSize(), c.twips);
    }
    // Tenths are mostly inexact as floats, so the result has to be rounded: 0.7f lies just below
    // 0.7, and cutting off its exact product with 20 would give 13 instead of 14.
    for (int tenths = 1; tenths < 2000; ++tenths) {
        font.setSize(static_cast<float>(tenths) / 10, PT);
        ASSERT_EQ(font.absSize(), 2 * tenths);
    }
}

TEST(Font, KeepsThePlacesOfItsOperations)
{
    // Pins the order of the virtual functions: adding or moving one between these ends shifts the
    // numbers. From name to vertAlign there are eleven places, and isNameSet follows directly.
    std::size_t const first = slotOf(&Font::name);
    EXPECT_EQ(first, 13u); // behind those of StyleProperty
    EXPECT_EQ(slotOf(&Font::vertAlign), first + 10);
    EXPECT_EQ(slotOf(&Font::isNameSet), first + 11);
    EXPECT_EQ(slotOf(&Font::isVertAlignInherited), first + 30);
}
