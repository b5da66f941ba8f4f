#include "rq_core/util/StringRegistry.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

using qel::RegisteredString;
using qel::StringRegistry;
using qel::WString;

TEST(StringRegistry, GivesEqualTextsOneObject)
{
    std::mt19937 random(1);
    StringRegistry registry;
    std::map<std::u16string, RegisteredString const*> known;
    for (int i = 0; i < 20000; ++i) {
        std::u16string text;
        for (unsigned int length = random() % 7; length > 0; --length)
            text += u"ab\u00E9\uFFFD"[random() % 4];
        RegisteredString const& string = registry.registerString(units(text.c_str()));
        ASSERT_EQ(textOf(string), text);
        ASSERT_EQ(known.try_emplace(text, &string).first->second, &string);
    }
    // Sorted texts are as quick as any.
    for (int i = 0; i < 100000; ++i)
        registry.registerString(WString("x").appendInteger(i, 6));
    EXPECT_EQ(&registry.registerString(nullptr), known[u""]);
    EXPECT_EQ(&registry.registerString(WString("ab")), known[u"ab"]);
}

TEST(StringRegistry, ItsStringsEqualOnlyThemselves)
{
    StringRegistry registry;
    StringRegistry other;
    RegisteredString const& string = registry.registerString(units(u"a"));
    WString const text("a");
    EXPECT_TRUE(string.equals(string));
    EXPECT_FALSE(string.equals(other.registerString(text)));
    EXPECT_FALSE(string.equals(text));
    EXPECT_TRUE(text.equals(string));
    EXPECT_TRUE(string.equals("a"));
    EXPECT_EQ(string.hashCode(), text.hashCode());
}
