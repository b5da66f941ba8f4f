/*
 * Checks the tables that turn numbers of CSS, HTML and SVG names into text and back. One template
 * walks each table in both directions; further tests compare the tries built from the names with
 * the committed ones and with known sizes and checksums. The last two follow a trie from a null
 * pointer through loading to its removal, and let many threads ask for it at once.
 */
#include "rq_core/io/StringTable.h"

#include "io/RebuiltNameTries.h"
#include "rq_core/util/Checksum.h"
#include "util/InThreads.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

/// Every variant of every name leads back to its number.
template<typename Id>
void expectNames(char const* (*nameOf)(Id id, int variant), Id (*idOf)(char const* name))
{
    // Both loops end at the first null, so numbers from 1 and variants from 0 must run without
    // gaps; a name behind a gap would go unchecked.
    for (int id = 1; nameOf(static_cast<Id>(id), 0); ++id) {
        for (int variant = 0; char const* const name = nameOf(static_cast<Id>(id), variant); ++variant)
            EXPECT_EQ(idOf(name), id) << name;
    }
    for (int const id : {-1, 0, 100'000})
        EXPECT_EQ(nameOf(static_cast<Id>(id), 0), nullptr);
    EXPECT_EQ(nameOf(static_cast<Id>(1), -1), nullptr);
    // Near misses: other case, a letter short, a letter more, a control character behind. The
    // answer 0 stands for no name, so numbers start at 1.
    for (char const* const unknown : {"", "DIV", "colo", "colors", "color\x01"})
        EXPECT_EQ(idOf(unknown), 0) << unknown;
}

}

TEST(StringTable, LeadsFromNumbersToNamesAndBack)
{
    expectNames(CSSStrings::atRuleToString, CSSStrings::atRuleFromString);
    expectNames(CSSStrings::propertyToString, CSSStrings::propertyFromString);
    expectNames(CSSStrings::valueToString, CSSStrings::valueFromString);
    expectNames(HTMLStrings::elementToString, HTMLStrings::elementFromString);
    expectNames(HTMLStrings::attributeToString, HTMLStrings::attributeFromString);
    expectNames(SVGStrings::elementToString, SVGStrings::elementFromString);
    expectNames(SVGStrings::attributeToString, SVGStrings::attributeFromString);

    EXPECT_EQ(UQCSSVALUE_XX_SMALL, 185);
    EXPECT_EQ(SVGStrings::attributeFromString("xlink:href"), UQSVGATTRIBUTE_XLINK_HREF);
}

TEST(StringTable, KnowsWhichBrowsersNeedAVariant)
{
    struct {
        int variant;
        char const* name;
        char const* comment;
    } const transforms[] = {
        {0, "transform", nullptr},
        {1, "-ms-transform", "IE 9"},
        {2, "-moz-transform", "Firefox"},
        {3, "-webkit-transform", "Safari and Chrome"},
        {4, "-o-transform", "Opera"},
        {5, nullptr, nullptr},
    };
    // The row with variant 5 is the end of the list. EXPECT_STREQ takes two null pointers as
    // equal, but not null and an empty string.
    for (auto const& [variant, name, comment] : transforms) {
        EXPECT_STREQ(CSSStrings::propertyToString(UQCSSPROPERTY_TRANSFORM, variant), name);
        EXPECT_STREQ(CSSStrings::propertyComment(UQCSSPROPERTY_TRANSFORM, variant), comment);
    }
}

TEST(StringTable, HasTriesOfItsNames)
{
    // Compared as a bool, so that a failure prints the command that renews the file and not the
    // bytes.
    for (auto const& [name, committed, bytes] : rebuiltNameTries())
        EXPECT_TRUE(std::string(committed.block, committed.block + committed.length) == bytes)
            << name << ": build/release/bin/print_name_tries > src/rq_core/io/NameTries.cpp";
}

// The sizes and checksums come from an independent implementation. They cover the names that it had, so new names don't change them.
TEST(StringTable, MakesTheTriesThatOthersMake)
{
    // Picks the names for trieOf: with upTo(198), property 199 is left out, and so are the
    // variants of all properties but the two named here.
    auto const upTo = [](int last) {
        return [=](int id, int variant) {
            bool const hadVariants = id == UQCSSPROPERTY_TRANSFORM || id == UQCSSPROPERTY_TRANSFORM_ORIGIN;
            return id <= last && (variant == 0 || hadVariants);
        };
    };
    struct {
        std::string trie;
        std::size_t size;
        unsigned int checksum;
    } const cases[] = {
        {trieOf(CSSStrings::atRuleToString, upTo(6)), 1496, 0x76C0E53F},
        {trieOf(CSSStrings::propertyToString, upTo(198)), 8824, 0xFD752724},
        {trieOf(CSSStrings::valueToString, upTo(185)), 7000, 0x19E523E0},
        {trieOf(HTMLStrings::elementToString, upTo(135)), 5204, 0x68D161CB},
        {trieOf(HTMLStrings::attributeToString, upTo(241)), 8864, 0x113A69EC},
        {trieOf(SVGStrings::elementToString, upTo(80)), 3420, 0x6A2E93CF},
        {trieOf(SVGStrings::attributeToString, upTo(266)), 10'656, 0x63CA7C31},
    };
    for (auto const& c : cases) {
        // The size differs from row to row and so tells which trie failed.
        SCOPED_TRACE(c.size);
        CRC32Checksum checksum;
        checksum.update(reinterpret_cast<unsigned char const*>(c.trie.data()), static_cast<int>(c.trie.size()));
        EXPECT_EQ(c.trie.size(), c.size);
        EXPECT_EQ(checksum.value32(), c.checksum);
    }
}

TEST(StringTable, LoadsATrieOnceAndWhole)
{
    IntegerTrie* trie = nullptr;
    unsigned char const damaged[] = {0xEE, 0xEE, 0, 1};
    expectException(1029, "Invalid IntegerTrie data in stream", [&] { StringTable::buildTrie(&trie, damaged, sizeof damaged); });
    EXPECT_EQ(trie, nullptr);

    StringTable::buildTrie(&trie, CSS_AT_RULE_TRIE.block, CSS_AT_RULE_TRIE.length);
    IntegerTrie const* const first = trie;
    // The bytes that threw above do nothing now: once the pointer is set, buildTrie keeps the trie
    // it has.
    StringTable::buildTrie(&trie, damaged, sizeof damaged);
    EXPECT_EQ(trie, first);
    EXPECT_EQ(trie->get("page"), 6);
    StringTable::destroyTrie(&trie);
    // The first call has set the pointer to null, which the second must accept.
    StringTable::destroyTrie(&trie);
    EXPECT_EQ(trie, nullptr);
}

TEST(StringTable, LetsAllThreadsComeFirst)
{
    for (int round = 0; round < 50; ++round) {
        // Without it, only the first round could find the trie missing and let the eight threads
        // compete to load it.
        CSSStringsDeinit();
        inThreads(8, [] { EXPECT_EQ(CSSStrings::propertyFromString("color"), 66); });
    }
}
