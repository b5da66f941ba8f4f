#include "rq_core/style/CoreFontStack.h"

#include "rq_core/style/CoreFontStackData.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <set>

using namespace qel;

TEST(CoreFontStack, FindsWhatStandsInForAFamily)
{
    CoreFontStack const fonts;
    struct {
        char16_t const* name;
        char16_t const* first;
    } const cases[] = {
        {u"Arial", u"arialmt"}, // through its PostScript name
        {u"ArialMT", u"arialmt"},
        {u"Times New Roman", u"timesnewromanpsmt"},
        {u"stack_of_last_resort", u"stack_of_last_resort"},
        {u"Zapfellipt BT", nullptr}, // its PostScript name has no stack
        {u"\u00C4rial", nullptr},
        {u"", nullptr},
    };
    for (auto const& c : cases) {
        unsigned short const** const stack = fonts.getStack(units(c.name));
        EXPECT_EQ(textOf(stack ? *stack : nullptr), c.first ? c.first : u"(null)");
    }

    std::u16string names;
    // A stack's first entry is also its key, so HELVETICA gets here through an alias, whatever its
    // case.
    for (unsigned short const** name = fonts.getStack(units(u"HELVETICA")); *name; ++name)
        names += textOf(*name) + u' ';
    EXPECT_EQ(names, u"arialmt arialunicodems liberationsans microsoftsansserif arimo freesans dokchampa ");
}

TEST(CoreFontStack, KnowsPostScriptNames)
{
    CoreFontStack const fonts;
    EXPECT_EQ(textOf(*fonts.getPSName(units(u"Zapfellipt BT"))), u"zapfelliptical711bt-roman");
    EXPECT_EQ(fonts.getPSName(units(u"arialmt")), nullptr);
    EXPECT_EQ(fonts.getPSName(units(u"")), nullptr);
}

TEST(CoreFontStack, HasWellFormedTables)
{
    std::set<std::u16string> keys;
    for (unsigned short const*** stack = CFS_STACKS; *stack; ++stack)
        EXPECT_TRUE(keys.insert(textOf(**stack)).second) << "two stacks with the same key";
    EXPECT_EQ(keys.size(), 89u);

    std::u16string last;
    int count = 0, withStack = 0;
    for (unsigned short const*** alias = CFS_ALIASMAP; *alias; ++alias, ++count) {
        std::u16string const name = textOf((*alias)[0]);
        // Strictly ascending from the empty string, which also rules out empty and duplicate
        // names.
        EXPECT_LT(last, name);
        EXPECT_FALSE(keys.contains(name));
        // A PostScript name need not have a stack: 45 of the 128 do.
        withStack += keys.contains(textOf((*alias)[1]));
        last = name;
    }
    EXPECT_EQ(count, 128);
    EXPECT_EQ(withStack, 45);
}
