/*
 * Checks a list of attributes that are found by uri id and name. The tests change a list and
 * compare it with the short text that `listOf` makes of it, which also shows order, duplicates and
 * the difference between no value and an empty one.
 */
#include "rq_core/io/xml/XmlAttributesImpl.h"

#include "rq_core/io/xml/XmlPrefixMapper.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

using qel::XmlAttributesImpl;

namespace {

constexpr unsigned int ID = qel::XmlPrefixMapper::NO_PREFIX;

/// "0:name=value 1:name", with the uri ids in front.
std::string listOf(qel::XmlAttributes& attributes)
{
    std::string list;
    for (int i = 0; i < attributes.attributeCount(); ++i) {
        if (i > 0)
            list += ' ';
        // Attributes with the id that the lists are created with appear without a number.
        list += attributes.uriId(i) == ID ? "" : std::to_string(attributes.uriId(i)) + ":";
        list += textOf(qel::WString(attributes.name(i)).toString());
        // A null value leaves out the '=', an empty one keeps it.
        if (attributes.value(i))
            list += "=" + textOf(qel::WString(attributes.value(i)).toString());
    }
    return list;
}

}

TEST(XmlAttributesImpl, TakesValuesOfEveryKind)
{
    XmlAttributesImpl attributes(ID);
    attributes.addAttribute(ID, "a", qel::String("text"));
    attributes.addAttribute(ID, units(u"b"), units(u"wide"));
    attributes.addAttribute(ID, "c", true);
    attributes.addAttribute(ID, "d", -5);
    // 255 in base 16, filled up to 4 digits and with the prefix switched on, gives 0x00FF.
    attributes.addAttribute(ID, "e", 255, 4, 16, true);
    attributes.addAttribute(ID, "f", 1'000'000'000'000);
    attributes.addAttribute(ID, "g", 2.5);
    attributes.addAttribute(ID, "h", 3.0);
    attributes.addAttribute(ID, "i");
    // A null string counts as an empty value, unlike the call above, which gives no value at all.
    attributes.addAttribute(ID, "j", static_cast<char const*>(nullptr));
    EXPECT_EQ(listOf(attributes), "a=text b=wide c=true d=-5 e=0x00FF f=1000000000000 g=2.5 h=3 i j=");
}

TEST(XmlAttributesImpl, SetsInPlaceAndRemoves)
{
    XmlAttributesImpl attributes(ID);
    attributes.setAttribute(0, "a", 1);
    attributes.setAttribute(1, "a", 2);
    attributes.setAttribute(ID, "b");
    EXPECT_EQ(attributes.value(ID, "b", units(u"default")), units(u"default"));
    attributes.setAttribute(0, units(u"a"), 3);
    // Setting without a value takes the old value away but keeps the attribute in its place.
    attributes.setAttribute(1, "a");
    attributes.setAttribute(ID, "b", "4");
    EXPECT_EQ(listOf(attributes), "0:a=3 1:a b=4");
    EXPECT_EQ(textOf(attributes.value(ID, units(u"b"), units(u"default"))), u"4");

    attributes.removeAttribute(0, "a");
    // Removing what isn't there changes nothing.
    attributes.removeAttribute(0, "a");
    EXPECT_EQ(listOf(attributes), "1:a b=4");
    attributes.addAttribute(ID, "c");
    EXPECT_EQ(listOf(attributes), "1:a b=4 c");
}

TEST(XmlAttributesImpl, FindsAsciiNamesOnly)
{
    XmlAttributesImpl attributes(ID);
    attributes.addAttribute(ID, "\xE9", "1");
    attributes.addAttribute(ID, "", "2");
    // The name was stored as U+00E9, but narrow lookups match ASCII only, so just the wide one
    // finds it.
    EXPECT_EQ(attributes.findAttribute(ID, "\xE9"), -1);
    EXPECT_EQ(attributes.findAttribute(ID, units(u"\u00E9")), 0);
    EXPECT_EQ(attributes.findAttribute(ID, ""), 1);
    // Null isn't taken for the empty name, which is at 1.
    EXPECT_EQ(attributes.findAttribute(ID, static_cast<char const*>(nullptr)), -1);
}

TEST(XmlAttributesImpl, RefusesUnknownPrefixes)
{
    constexpr unsigned int UNKNOWN = qel::XmlPrefixMapper::UNKNOWN;
    XmlAttributesImpl attributes(ID);
    attributes.addAttribute(ID, "a", 1);
    char const* const message = "Invalid default uri id in XmlAttributesImpl";
    // Each of these calls has to throw before it touches the list, which is compared below.
    expectException(15, message, [&] { attributes.addAttribute(UNKNOWN, "a", 2); });
    expectException(15, message, [&] { attributes.setAttribute(UNKNOWN, units(u"a")); });
    expectException(15, message, [&] { attributes.removeAttribute(UNKNOWN, "a"); });
    EXPECT_EQ(listOf(attributes), "a=1");
    expectException(137, "ArrayList.get(): invalid parameter", [&] { attributes.value(1); });
}

TEST(XmlAttributesImpl, CopiesOtherLists)
{
    XmlAttributesImpl source(ID);
    source.addAttribute(ID, "a", 1);
    source.addAttribute(ID, "a", 2);
    source.addAttribute(ID, "b");
    XmlAttributesImpl copy(source, ID);
    EXPECT_EQ(listOf(copy), "a=1 a=2 b");

    XmlAttributesImpl merged(ID);
    merged.addAttribute(ID, "b", 3);
    // Merging sets one attribute after the other: a=1 is added, a=2 overwrites it, and b without a
    // value clears the 3 but stays in front. The copy above and the assignment below keep
    // duplicates.
    merged.copyFrom(source);
    EXPECT_EQ(listOf(merged), "b a=2");

    merged = source;
    EXPECT_EQ(listOf(merged), "a=1 a=2 b");
    XmlAttributesImpl& same = merged;
    // Clearing the list before copying would lose everything here.
    merged = same;
    EXPECT_EQ(listOf(merged), "a=1 a=2 b");
}
