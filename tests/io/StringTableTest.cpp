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
void expectNames(int count, char const* (*nameOf)(Id id, int variant), Id (*idOf)(char const* name))
{
    for (int id = 1; id <= count; ++id) {
        ASSERT_NE(nameOf(static_cast<Id>(id), 0), nullptr) << id;
        for (int variant = 0; char const* const name = nameOf(static_cast<Id>(id), variant); ++variant)
            EXPECT_EQ(idOf(name), id) << name;
    }
    for (int const id : {-1, 0, count + 1})
        EXPECT_EQ(nameOf(static_cast<Id>(id), 0), nullptr);
    EXPECT_EQ(nameOf(static_cast<Id>(1), -1), nullptr);
    for (char const* const unknown : {"", "DIV", "colo", "colors", "color\x01"})
        EXPECT_EQ(idOf(unknown), 0) << unknown;
}

}

TEST(StringTable, LeadsFromNumbersToNamesAndBack)
{
    expectNames(6, CSSStrings::atRuleToString, CSSStrings::atRuleFromString);
    expectNames(198, CSSStrings::propertyToString, CSSStrings::propertyFromString);
    expectNames(185, CSSStrings::valueToString, CSSStrings::valueFromString);
    expectNames(135, HTMLStrings::elementToString, HTMLStrings::elementFromString);
    expectNames(241, HTMLStrings::attributeToString, HTMLStrings::attributeFromString);
    expectNames(80, SVGStrings::elementToString, SVGStrings::elementFromString);
    expectNames(266, SVGStrings::attributeToString, SVGStrings::attributeFromString);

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
    for (auto const& [variant, name, comment] : transforms) {
        EXPECT_STREQ(CSSStrings::propertyToString(UQCSSPROPERTY_TRANSFORM, variant), name);
        EXPECT_STREQ(CSSStrings::propertyComment(UQCSSPROPERTY_TRANSFORM, variant), comment);
    }
}

// The sizes and checksums come from an independent implementation.
TEST(StringTable, HasTriesOfItsNames)
{
    struct {
        std::size_t size;
        unsigned int checksum;
    } const expected[] = {{1496, 0x76C0E53F}, {8824, 0xFD752724}, {7000, 0x19E523E0}, {5204, 0x68D161CB}, {8864, 0x113A69EC},
        {3420, 0x6A2E93CF}, {10'656, 0x63CA7C31}};
    auto const tries = rebuiltNameTries();
    ASSERT_EQ(tries.size(), std::size(expected));
    for (std::size_t i = 0; i < tries.size(); ++i) {
        SCOPED_TRACE(tries[i].name);
        auto const& [block, length] = tries[i].committed;
        EXPECT_TRUE(std::string(block, block + length) == tries[i].bytes) << "print_name_tries > src/rq_core/io/NameTries.cpp";
        EXPECT_EQ(tries[i].bytes.size(), expected[i].size);
        CRC32Checksum checksum;
        checksum.update(block, length);
        EXPECT_EQ(checksum.value32(), expected[i].checksum);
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
    StringTable::buildTrie(&trie, damaged, sizeof damaged);
    EXPECT_EQ(trie, first);
    EXPECT_EQ(trie->get("page"), 6);
    StringTable::destroyTrie(&trie);
    StringTable::destroyTrie(&trie);
    EXPECT_EQ(trie, nullptr);
}

TEST(StringTable, LetsAllThreadsComeFirst)
{
    for (int round = 0; round < 50; ++round) {
        CSSStringsDeinit();
        inThreads(8, [] { EXPECT_EQ(CSSStrings::propertyFromString("color"), 66); });
    }
}
