/*
 * Checks a list of attributes that takes positions in the parser's buffer instead of text. The
 * fixture fills a buffer with zero-terminated texts; the tests add attributes by position, let a
 * prefix mapper turn prefixes into ids, and look values up by id or by prefix.
 */
#include "rq_core/io/xml/XmlAttributesBuf.h"

#include "io/PiecewiseInput.h"
#include "rq_core/io/xml/XmlPrefixMapper.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::XmlAttributesBuf;
using qel::XmlPrefixMapper;

namespace {

/// Names and values that are terminated in place, as the parser leaves them behind.
class XmlAttributesBufTest : public testing::Test {
protected:
    // Has the text read into the buffer before any position in it is used.
    XmlAttributesBufTest() { buffer.hasUnit(0); }

    /// The position of a text, such as "p" in "<?xm|p|a|".
    static int at(char const* text) { return static_cast<int>(TEXT.find(std::string("|") + text + "|")) + 1; }

    // The bars become zeros in `input` and no position shifts: "p" is at 5, "a" at 7.
    inline static std::string const TEXT = "<?xm|p|a|b|1|2|xml|q|";

    PiecewiseInput input{[] {
        std::string text = TEXT;
        std::replace(text.begin(), text.end(), '|', '\0');
        return text;
    }()};
    // Needs `input`, and `attributes` needs it in turn, so these members must keep their order.
    qel::XmlParserBuffer buffer{input};
    XmlAttributesBuf attributes{buffer};
    static constexpr int NONE = XmlAttributesBuf::NO_POSITION;
};

}

TEST_F(XmlAttributesBufTest, FindsItsAttributes)
{
    attributes.addAttribute(at("p"), at("a"), at("1"));
    attributes.addAttribute(NONE, at("a"), at("2"));
    EXPECT_EQ(attributes.attributeCount(), 2);
    EXPECT_EQ(attributes.uriId(1), XmlPrefixMapper::NO_NAMESPACE);
    EXPECT_EQ(textOf(attributes.prefix(0)), u"p");
    EXPECT_EQ(attributes.prefix(1), nullptr);

    XmlPrefixMapper mapper;
    unsigned int const id = mapper.startPrefixMapping("p", "urn:a");
    // Before this step uriId() gives NO_NAMESPACE, so it has to come ahead of lookups by id.
    attributes.mapPrefixIds(mapper);
    EXPECT_EQ(textOf(attributes.value(id, "a")), u"1");
    EXPECT_EQ(textOf(attributes.value(XmlPrefixMapper::NO_PREFIX, units(u"a"))), u"2");
    EXPECT_EQ(textOf(attributes.value(id, "b", units(u"default"))), u"default");

    EXPECT_EQ(textOf(attributes.value("p", "a")), u"1");
    EXPECT_EQ(textOf(attributes.value(units(u""), units(u"a"))), u"2");
    // A null prefix means none, like the empty one above.
    EXPECT_EQ(textOf(attributes.value(static_cast<char const*>(nullptr), "a")), u"2");
    EXPECT_EQ(attributes.value("q", "a"), nullptr);
}

TEST_F(XmlAttributesBufTest, ResolvesPrefixes)
{
    for (char const* const prefix : {"xml", "q"})
        attributes.addAttribute(at(prefix), at("a"), at("1"));
    XmlPrefixMapper mapper;
    attributes.mapPrefixIds(mapper);
    // "xml" is known without a mapping, while any other unmapped prefix gets UNKNOWN and no
    // exception.
    EXPECT_TRUE(mapper.isXmlUri(attributes.uriId(0)));
    EXPECT_EQ(attributes.uriId(1), XmlPrefixMapper::UNKNOWN);
}

TEST_F(XmlAttributesBufTest, SetsInPlaceAndGrows)
{
    for (int i = 0; i < 100; ++i) {
        attributes.addAttribute(at("p"), at("a"), at("1"));
        // Adds only in the first round, at index 1, and overwrites later, which makes 100 + 1
        // attributes. The last round has i = 99 and leaves "1".
        attributes.setAttribute(NONE, at("a"), i % 2 ? at("1") : at("2"));
    }
    EXPECT_EQ(attributes.attributeCount(), 101);
    EXPECT_EQ(textOf(attributes.value(1)), u"1");
    EXPECT_EQ(textOf(attributes.name(100)), u"a");
    attributes.clear();
    EXPECT_EQ(attributes.findAttribute("p", "a"), -1);
}
