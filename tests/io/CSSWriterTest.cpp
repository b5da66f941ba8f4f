/*
 * Checks a writer of style sheets in a layout with line breaks and a compact one that drops
 * comments. startRuleset hands out a Properties object that collects declarations, and endRuleset
 * writes selectors and declarations together, so nothing of a rule set is visible before. At-rules
 * open and close around rule sets and can be nested. Values may be texts, keywords, numbers, URLs
 * or visitors that add declarations of their own.
 */
#include "rq_core/io/CSSWriter.h"

#include "io/RecordedOutput.h"
#include "rq_core/io/CSSStrings.h"
#include "rq_core/util/URL.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <functional>

using qel::CSSWriter;
using qel::UQCSS;

namespace {

/// What a writer writes for these calls.
std::string written(bool multiLine, std::function<void(CSSWriter&)> const& calls)
{
    RecordedOutput output;
    CSSWriter writer(output, multiLine);
    calls(writer);
    return output.text;
}

/// The declarations of a rule set on one line.
std::string declared(std::function<void(UQCSS::Properties&)> const& add)
{
    std::string const text = written(false, [&](CSSWriter& writer) {
        add(writer.startRuleset("a"));
        writer.endRuleset();
    });
    // Cuts off "a{" in front and "}" at the end: "a{top:2;}" has 9 characters, and the 6 from
    // position 2 are "top:2;".
    return text.substr(2, text.size() - 3);
}

/// Expresses itself in two declarations.
class Fill : public qel::Object, public UQCSS::Visitor {
public:
    // Whoever adds this value gets two declarations for one call, and both must carry the
    // importance and the comment.
    void toCSS(UQCSSPropertytag property, bool important, char const* comment, UQCSS::Properties& out) const override
    {
        out.add(property, "red", important, comment);
        out.add(UQCSSPROPERTY_FILL_RULE, UQCSSVALUE_NONE, important, comment);
    }
};

}

TEST(CSSWriter, WritesAStyleSheetInTwoLayouts)
{
    auto const styleSheet = [](CSSWriter& writer) {
        writer.charset("utf-8");
        // The address is written as it stands, so the caller supplies url() or the quotes. A null
        // medium is left out.
        writer.import("url(a.css)", nullptr);
        writer.import("\"b.css\"", "print");
        writer.css_namespace(nullptr, "urn:a");
        writer.css_namespace("p", "urn:b");
        // The flag puts quotes around the text without looking at those already in it, hence the
        // doubled ones in the result. With a null text, as in the next call, no quotes are
        // written.
        writer.atRule(UQCSSATRULE_CHARSET, "\"x\"", true);
        writer.atRule("layer", nullptr, true);
        // "</" is split as well, because "</style>" would end the style element of an HTML page
        // that contains the sheet.
        writer.comment("one line</style>");
        // A comment with a line break in it gets its marks on lines of their own.
        writer.comment("two\n/home/*/lines");
        writer.start_media("print");
        writer.startRuleset("h1").add("color", "red", true, "*/loud</");
        // Appears in front of the rule set although that has been started, since the rule set is
        // not written until endRuleset. For the same reason a selector can still be added after a
        // declaration.
        writer.comment("before the rule set");
        writer.addSelector("h2");
        writer.endRuleset();
        writer.end_media();
        // Is written unchanged in both layouts.
        writer.ignorableWhitespace("\r\n \t");
        writer.start_page(":first").add(UQCSSPROPERTY_MARGIN, "1cm", false, nullptr);
        writer.end_page();
        writer.start_font_face().add("src", "url(f.woff)", false, "");
        writer.end_font_face();
        writer.start_atRule(UQCSSATRULE_MEDIA, "\"screen\"", true);
        writer.start_atRule("supports", "x", true);
        writer.end_atRule();
        writer.end_atRule();
        // Has no at-rule left to close and writes nothing.
        writer.end_atRule(); // one too many
    };
    EXPECT_EQ(written(true, styleSheet),
        "@charset \"utf-8\";\n@import url(a.css);\n@import \"b.css\" print;\n@namespace \"urn:a\";\n@namespace p \"urn:b\";\n"
        "@charset \"\"x\"\";\n@layer;\n\n/* one line< /style> */\n\n/*\ntwo\n/home/* /lines\n*/\n"
        "@media print {\n\n/* before the rule set */\nh1, h2 {\n\tcolor: red !important; /* * /loud< / */\n}\n}\n\r\n \t"
        "@page :first {\n\tmargin: 1cm;\n}\n@font-face {\n\tsrc: url(f.woff);\n}\n@media \"screen\" {\n@supports \"x\" {\n}\n}\n");
    EXPECT_EQ(written(false, styleSheet),
        "@charset \"utf-8\";@import url(a.css);@import \"b.css\" print;@namespace \"urn:a\";@namespace p \"urn:b\";@charset "
        "\"\"x\"\";@layer;"
        "@media print{h1,h2{color:red !important;}}\r\n \t@page :first{margin:1cm;}@font-face{src:url(f.woff);}@media \"screen\"{@supports "
        "\"x\"{}}");
}

TEST(CSSWriter, TakesValuesOfManyKinds)
{
    // Properties and keywords can be given by name or by id and yield the same text.
    EXPECT_EQ(declared([](UQCSS::Properties& out) {
        out.add("color", "red", false, nullptr);
        out.add("color", UQCSSVALUE_INHERIT, false, nullptr);
        out.add(UQCSSPROPERTY_COLOR, UQCSSVALUE_INHERIT, false, nullptr);
        out.add("my-own", -1234567, false, nullptr);
        out.add(UQCSSPROPERTY_Z_INDEX, 0, false, nullptr);
    }),
        "color:red;color:inherit;color:inherit;my-own:-1234567;z-index:0;");
    EXPECT_EQ(declared([](UQCSS::Properties& out) {
        out.add("color", "red");
        out.add(UQCSSPROPERTY_COLOR, UQCSSVALUE_INHERIT, true);
        out.add("opacity", 0.5);
        out.add(UQCSSPROPERTY_OPACITY, 0.25, true);
        out.add("z-index", 7);
        out.add("fill", Fill());
    }),
        "color:red;color:inherit !important;opacity:0.5;opacity:0.25 !important;z-index:7;fill:red;fill-rule:none;");
    // Declarations can also be collected without a writer.
    CSSWriter::Properties properties;
    properties.add("opacity", 0.5);
    EXPECT_TRUE(properties.hasProperties());
    struct {
        float value;
        char const* text;
    } const numbers[] = {{1.5f, "1.5"}, {2, "2"}, {0.25f, "0.25"}, {-3, "-3"}, {100, "100"}, {1e-7f, "0"}};
    // Whole numbers get no decimal point, and tiny ones become 0 instead of taking an exponent,
    // which older CSS doesn't know.
    for (auto const& [value, text] : numbers) {
        EXPECT_EQ(declared([&](auto& out) { out.add("top", value, false, ""); }), std::string("top:") + text + ";");
        EXPECT_EQ(declared([&](auto& out) { out.add(UQCSSPROPERTY_TOP, value, false, ""); }), std::string("top:") + text + ";");
    }
    EXPECT_EQ(declared([](UQCSS::Properties& out) {
        out.add("background", qel::URL("http://a.b/c"), false, nullptr);
        out.add(UQCSSPROPERTY_WIDTH, qel::String("1em"), true, nullptr);
        // The character beyond U+FFFF takes two UTF-16 units and must come out as one character in
        // UTF-8.
        out.add(UQCSSPROPERTY_CONTENT, qel::WString(units(u"'\u4E0A \U0001F600'")));
        // The importance reaches both declarations of the visitor; the next call shows that it
        // does not stick.
        out.add("fill", Fill(), true, nullptr);
        out.add(UQCSSPROPERTY_FILL, Fill(), false, nullptr);
    }),
        "background:url(http://a.b/c);width:1em !important;content:'\u4E0A \U0001F600';fill:red !important;fill-rule:none "
        "!important;fill:red;fill-rule:none;");
}

TEST(CSSWriter, AddsTheVariantsThatBrowsersNeed)
{
    auto const transforms = [](CSSWriter& writer) {
        // Naming one variant yields the whole family, with the standard property first. The
        // caller's comment goes to that one, while the others say which browser they are for.
        writer.startRuleset("a").add("-moz-transform", "none", false, "mine");
        writer.endRuleset();
    };
    EXPECT_EQ(written(true, transforms),
        "a {\n\ttransform: none; /* mine */\n\t-ms-transform: none; /* IE 9 */\n\t-moz-transform: none; /* Firefox */\n"
        "\t-webkit-transform: none; /* Safari and Chrome */\n\t-o-transform: none; /* Opera */\n}\n");
}

TEST(CSSWriter, ForgetsEveryDeclarationWithItsRuleSet)
{
    EXPECT_EQ(written(false,
                  [](CSSWriter& writer) {
                      UQCSS::Properties& first = writer.startRuleset("a");
                      first.add("a", "1", false, nullptr);
                      // So "b" is missing from the first rule set although its add succeeds.
                      first.add("", "2", false, nullptr); // ends the list
                      first.add("b", "3", false, nullptr);
                      writer.endRuleset();
                      // Starts with an empty list: neither "a" nor the end mark of the first rule
                      // set may carry over.
                      UQCSS::Properties& second = writer.startRuleset("b");
                      // Unlike an empty name, an unknown id does not end the list, so both values
                      // are written.
                      for (int i = 0; i < 2; ++i)
                          second.add(static_cast<UQCSSPropertytag>(999), i, false, nullptr); // an unknown id has no name
                      writer.endRuleset();
                  }),
        "a{a:1;}b{:0;:1;}");
}

TEST(CSSWriter, RefusesCallsOutOfOrder)
{
    RecordedOutput output;
    CSSWriter writer(output, true);
    expectException(18, "CSSWriter: Must call startRuleset before calling addSelector", [&] { writer.addSelector("a"); });
    // A null selector starts no rule set, which is why the endRuleset that follows is refused.
    writer.startRuleset(nullptr);
    expectException(18, "CSSWriter: Must call startRuleset before calling endRuleset", [&] { writer.endRuleset(); });
    UQCSS::Properties& out = writer.startRuleset("a");
    for (auto const& call : std::vector<std::function<void()>>{
             [&] { writer.startRuleset("b"); }, [&] { writer.atRule("b", "c", false); }, [&] { writer.start_page(nullptr); }})
        expectException(18, "CSSWriter: Already in a ruleset", call);
    // The blank in front of the invalid character isn't written either, as the empty output below
    // confirms.
    expectException(15, "Invalid whitespace character", [&] { writer.ignorableWhitespace(" \v"); });
    expectException(15, "Invalid CSS property value", [&] { out.add("a", UQCSSVALUE_UNKNOWN, false, nullptr); });
    // A visitor receives the property as an id, which a name of one's own doesn't have.
    expectException(15, "Only defined CSS property names are allowed for UQCSS::Visitor properties",
        [&] { out.add("my-own", Fill(), false, nullptr); });
    EXPECT_EQ(output.text, "");
    writer.endRuleset();
    // The refused calls have neither ended the rule set nor left a declaration in it.
    EXPECT_EQ(output.text, "a {\n}\n");
    writer.end_atRule();
    writer.close();
    EXPECT_EQ(output.closed, 1);
    // The rule set went out in one piece, and neither the surplus end_atRule nor close has written
    // anything more.
    EXPECT_EQ(output.blocks.size(), 1u);
}
