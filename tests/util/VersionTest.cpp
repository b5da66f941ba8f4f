/*
 * Checks how a version text is split into name, four numbers and suffix, and how these are joined
 * again. The joined text is built from the parts, not kept from the input, so what the parser
 * drops is missing there too.
 */
#include "rq_core/util/Version.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::Version;

TEST(Version, TakesTextsApart)
{
    constexpr unsigned int NONE = Version::ABSENT;
    // A missing number is ABSENT, which differs from 0. When joined, it is left out together with
    // its dot, so "1..3" comes back as "1.3".
    struct {
        char const* text;
        char const* name;
        unsigned int numbers[4];
        char const* suffix;
        char const* versionString;
    } const cases[] = {
        {"Product 10.5.2.1 beta", "Product ", {10, 5, 2, 1}, " beta", "Product 10.5.2.1 beta"},
        {"1.2.3.4", "", {1, 2, 3, 4}, "", "1.2.3.4"}, {"1.2.3 beta", "", {1, 2, 3, NONE}, "", "1.2.3"}, // a suffix needs three dots
        {"1.2.3.beta", "", {1, 2, 3, NONE}, "beta", "1.2.3beta"}, {"App 1.2beta", "App ", {1, 2, NONE, NONE}, "", "App 1.2"},
        {"Build7", "Build", {7, NONE, NONE, NONE}, "", "Build7"}, {"Foo", "Foo", {NONE, NONE, NONE, NONE}, "", "Foo"},
        {"", "", {NONE, NONE, NONE, NONE}, "", ""}, {".5", "", {NONE, 5, NONE, NONE}, "", ".5"},
        {"1..3", "", {1, NONE, 3, NONE}, "", "1.3"}, {"1.-1", "", {1, NONE, NONE, NONE}, "", "1"},
        {"3000000000.x", "", {3000000000, 0, NONE, NONE}, "", "-1294967296.0"}, // written as a signed number
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        Version version(qel::WString(c.text));
        EXPECT_STREQ(version.name().toString().value(), c.name);
        for (int i = 0; i < 4; ++i)
            EXPECT_EQ(version.number(i), c.numbers[i]) << i;
        EXPECT_STREQ(version.suffix().toString().value(), c.suffix);
        EXPECT_STREQ(version.versionString().toString().value(), c.versionString);
    }
}

TEST(Version, PutsItsPartsTogether)
{
    Version version(units(u"X "), 1, -1, -1, -1, units(u"b"));
    EXPECT_EQ(textOf(version.versionString()), u"X 1b");
    // The argument is the version's own name, which parsing replaces, so it must not be lost
    // before it is read. The old number and suffix have to go.
    version.parseVersionString(version.name());
    EXPECT_EQ(textOf(version.versionString()), u"X ");
}
