#include "rq_core/util/Identifier.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

/// An identifier of another library, with null for the texts that it doesn't have.
struct Bare : StaticIdentifier {
    explicit Bare(char const* uid)
        : StaticIdentifier(uid, "name", "", "", "")
    {
    }
    unsigned short const* company() const override { return nullptr; }
};

StaticIdentifier withUid(char const* uid)
{
    return StaticIdentifier(uid, "name", "", "", "");
}

std::u16string joined(Identifier const& id)
{
    std::u16string texts;
    for (unsigned short const* text : {id.name(), id.description(), id.version(), id.company()})
        texts += textOf(WString(text)) + u"|";
    return texts;
}

}

TEST(StaticIdentifier, KeepsCopiesOfItsTexts)
{
    UQIDENTIFIERtag const record = {"uid", units(u"n\u4e2d"), nullptr, units(u"v"), units(u"company")};
    StaticIdentifier const fromRecord(record);
    EXPECT_STREQ(fromRecord.uid(), "uid");
    EXPECT_EQ(joined(fromRecord), u"n\u4e2d||v|company|");

    StaticIdentifier const copy(fromRecord);
    EXPECT_NE(copy.uid(), fromRecord.uid());
    EXPECT_TRUE(copy.equals(fromRecord));

    // Bytes are widened as they are.
    EXPECT_EQ(joined(StaticIdentifier("\xE9", "\xE9", "d", nullptr, "")), u"\u00E9|d|||");
    EXPECT_EQ(joined(StaticIdentifier(String("u"), String("n"), String("d"), String("v"), String("c"))), u"n|d|v|c|");
    EXPECT_EQ(joined(StaticIdentifier("u", WString("n"), WString("d"), WString("v"), WString("c"))), u"n|d|v|c|");
    EXPECT_STREQ(StaticIdentifier(nullptr, "", "", "", "").uid(), "");
}

TEST(StaticIdentifier, EqualsTextForText)
{
    EXPECT_TRUE(withUid("a").equals(Bare("a"))); // no company, or an empty one
    EXPECT_FALSE(withUid("a").equals(withUid("A")));
    EXPECT_FALSE(withUid("a*").equals(withUid("ab")));
    EXPECT_FALSE(withUid("a").equals(StaticIdentifier("a", "name", "", "", "c")));
}

TEST(StaticIdentifier, MatchesPatterns)
{
    struct {
        char const* uid;
        char const* pattern;
        bool matches;
    } const cases[] = {
        {"abc", "a*c", true},
        {"ac", "a*c", true},
        {"abcbc", "a*c", false}, // the run ends at the first "c"
        {"", "*", true},
        {"a", "", false},
        {"abc", "a?c", true},
        {"ac", "a?c", false},
        {"", "*?", true},
        {"x", "X", false},
    };
    for (auto const& c : cases)
        EXPECT_EQ(withUid(c.uid).matches(withUid(c.pattern)), c.matches) << c.uid << " against " << c.pattern;

    EXPECT_FALSE(withUid("a").matches(StaticIdentifier("*", "other", "*", "*", "*")));
    EXPECT_FALSE(withUid("a").matches(Bare("a")));
    EXPECT_FALSE(Bare("a").matches(Bare("a")));
}

TEST(StaticIdentifier, PrintsItsUid)
{
    WString text("id: ");
    EXPECT_EQ(&withUid("uid").toString(text), &text);
    EXPECT_EQ(textOf(text), u"id: uid");
}
