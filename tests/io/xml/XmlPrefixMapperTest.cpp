/*
 * Checks that a mapper numbers distinct URIs from 0 upwards and finds those numbers again through
 * prefixes. Mappings lie in nested contexts: a pop drops those made since the matching push, while
 * the URIs keep their numbers and texts. Each test starts with a mapper of its own, so the
 * numbering begins anew.
 */
#include "rq_core/io/xml/XmlPrefixMapper.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::XmlPrefixMapper;

TEST(XmlPrefixMapper, NumbersUris)
{
    XmlPrefixMapper mapper;
    EXPECT_EQ(mapper.registerUri("urn:a"), 0u);
    EXPECT_EQ(mapper.registerUri(units(u"urn:b")), 1u);
    EXPECT_EQ(mapper.registerUri(units(u"urn:a")), 0u);
    EXPECT_EQ(mapper.uriIdFromUri("urn:b"), 1u);
    EXPECT_EQ(mapper.uriIdFromUri("urn:B"), XmlPrefixMapper::UNKNOWN);
    EXPECT_EQ(textOf(mapper.uriFromUriId(1)), u"urn:b");
    // Two URIs took 0 and 1, so 2 is the first free number. For such a number the pointer form
    // answers null and the string form an empty string.
    for (unsigned int const none : {2u, XmlPrefixMapper::NO_NAMESPACE, XmlPrefixMapper::NO_PREFIX, XmlPrefixMapper::UNKNOWN}) {
        EXPECT_EQ(mapper.uriFromUriId(none), nullptr);
        EXPECT_EQ(mapper.uriStringFromUriId(none).length(), 0);
    }

    // No text counts as the empty one, which is registered once.
    unsigned short const* const missing = nullptr;
    EXPECT_EQ(mapper.uriIdFromUri(missing), XmlPrefixMapper::UNKNOWN);
    EXPECT_EQ(mapper.registerUri(missing), 2u);
    EXPECT_EQ(mapper.registerUri(""), 2u);
}

TEST(XmlPrefixMapper, NewerMappingsHideOlderOnesUntilTheirContextEnds)
{
    XmlPrefixMapper mapper;
    EXPECT_EQ(mapper.prefixFromUriId(0), nullptr);
    // A pop without a push is harmless and must not make the depth wrap below 0.
    mapper.popPrefixContext();
    unsigned int const first = mapper.startPrefixMapping("p", "urn:a");
    mapper.pushPrefixContext();
    unsigned int const second = mapper.startPrefixMapping("p", "urn:b");
    mapper.startPrefixMapping("q", "urn:a");
    mapper.pushPrefixContext();
    mapper.pushPrefixContext();
    mapper.popPrefixContext();
    // The context just popped was empty, so p still means urn:b. That hides the older p, and urn:a
    // is reached through q alone.
    EXPECT_EQ(mapper.uriIdFromPrefix(units(u"p")), second);
    EXPECT_EQ(textOf(mapper.prefixStringFromUriId(first)), u"q");

    mapper.popPrefixContext();
    mapper.popPrefixContext();
    EXPECT_EQ(mapper.contextDepth(), 0u);
    EXPECT_EQ(mapper.uriIdFromPrefix(units(u"p")), first);
    EXPECT_EQ(mapper.uriIdFromPrefix(units(u"q")), XmlPrefixMapper::UNKNOWN);
    EXPECT_EQ(textOf(mapper.prefixFromUriId(first)), u"p");
    EXPECT_EQ(mapper.prefixFromUriId(second), nullptr);
    EXPECT_EQ(textOf(mapper.uriStringFromUriId(second)), u"urn:b");

    // At depth 0 nothing is dropped: of three mappings, the outermost one from p to urn:a remains.
    mapper.popPrefixContext();
    EXPECT_EQ(mapper.mappings().size(), 1);
}

TEST(XmlPrefixMapper, AnEmptyPrefixIsTheDefaultNamespace)
{
    XmlPrefixMapper mapper;
    mapper.startPrefixMapping("p", "urn:a");
    EXPECT_EQ(mapper.defaultUriId(), XmlPrefixMapper::NO_NAMESPACE);
    unsigned int const id = mapper.startPrefixMapping(nullptr, units(u"urn:b"));
    EXPECT_EQ(mapper.defaultUriId(), id);
    EXPECT_EQ(mapper.uriIdFromPrefix(units(u"")), id);
    ASSERT_NE(mapper.prefixFromUriId(id), nullptr);
    EXPECT_EQ(*mapper.prefixFromUriId(id), 0);
}

TEST(XmlPrefixMapper, DocumentsNeedNotDeclareThePrefixXml)
{
    XmlPrefixMapper mapper;
    // Here only declared mappings count, whereas resolvePrefix() knows xml without one.
    EXPECT_EQ(mapper.uriIdFromPrefix(units(u"xml")), XmlPrefixMapper::UNKNOWN);
    EXPECT_EQ(mapper.resolvePrefix(units(u"xm")), XmlPrefixMapper::UNKNOWN);
    EXPECT_EQ(textOf(mapper.uriFromUriId(mapper.resolvePrefix(units(u"xml")))), u"http://www.w3.org/XML/1998/namespace");
}
