/*
 * Checks the markup that HTMLOutputStream sends to its target and the order in which it lets a
 * page be built. A begin tag stays open for attributes until later output or finishBeginTag()
 * closes it, and calls that don't fit the current state throw without writing. RecordedOutput
 * collects the bytes, and take() hands them over and starts afresh.
 */
#include "rq_core/io/HTMLOutputStream.h"

#include "io/RecordedOutput.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <functional>

using qel::HTMLOutputStream;

namespace {

// beginHead() writes this ahead of the html tag.
std::string const DOCTYPE = "<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\">";

}

TEST(HTMLOutputStream, WritesAPage)
{
    RecordedOutput output;
    HTMLOutputStream html(output);
    html.beginHead();
    // Attributes and text are escaped differently: a quote is replaced only in an attribute and
    // ">" only in text, while "<" and "&" are replaced in both. The byte 0xE9 passes unchanged.
    html.writeAttribute("lang", "<a\"b&c>");
    html.writeTaggedText("title", "T");
    html.endHead();
    html.beginBody();
    html.writeTaggedText("p", "a<\"b\">&\xE9");
    html.endBody();
    // endBody() leaves the html element open, so it is ended separately.
    html.endTag("html");
    EXPECT_EQ(output.text,
        DOCTYPE + "<html><head lang=\"&lt;a&quot;b&amp;c>\"><title>T</title></head><body><p>a&lt;\"b\"&gt;&amp;\xE9</p></body></html>");
}

TEST(HTMLOutputStream, EndsBeginTagsInTime)
{
    RecordedOutput output;
    HTMLOutputStream html(output);
    html.beginHead();
    // endHead() refuses to work while the begin tag of the head is still open.
    html.finishBeginTag();
    html.endHead();
    html.beginBody();
    // Drops the page so far, but the body tag is still open. The first case therefore starts with
    // its ">", and the cases depend on their order.
    output.take();

    struct {
        char const* text;
        std::function<void()> calls;
    } const cases[] = {
        {"><BR/>", [&] { html.writeTag("BR"); }},
        {"<p></p>", [&] { html.writeTaggedText("p", ""); }},
        // Readers would take "<script/>" for a begin tag and the rest of the page for a script.
        {"<script src=\"a.js\"></script>",
            [&] {
                html.beginTag("script");
                html.writeAttribute("src", "a.js");
                html.endTag("script");
            }},
        {"<td nowrap>xyz",
            [&] {
                html.beginTag("td");
                // Raw text goes into the open tag as it is and a null adds nothing. The first
                // write() then closes the tag.
                html.writeRawText(" nowrap");
                html.writeRawText(nullptr);
                html.write('x');
                html.write(reinterpret_cast<unsigned char const*>("yz"), 2);
            }},
    };
    for (auto const& c : cases) {
        c.calls();
        EXPECT_EQ(output.take(), c.text);
    }
}

TEST(HTMLOutputStream, RefusesCallsOutOfOrder)
{
    RecordedOutput output;
    HTMLOutputStream html(output);
    // A refused call must also leave the output empty, so that nothing half written precedes the
    // exception.
    auto const refuses = [&](char const* message, auto call) {
        expectException(15, message, call);
        EXPECT_EQ(output.take(), "");
    };
    refuses("Invalid context for HTMLOutputStream::beginTag()", [&] { html.beginTag("p"); });
    refuses("Invalid context for HTMLOutputStream::endHead()", [&] { html.endHead(); });
    refuses("Invalid context for HTMLOutputStream::beginBody()", [&] { html.beginBody(); });
    // Text is accepted even before the page has begun, unlike tags.
    html.writeText("<");
    EXPECT_EQ(output.take(), "&lt;");
    html.beginHead();
    EXPECT_EQ(output.take(), DOCTYPE + "<html><head");
    refuses("Invalid context for HTMLOutputStream::beginHead()", [&] { html.beginHead(); });
    refuses("Invalid context for HTMLOutputStream::endHead()", [&] { html.endHead(); });
    refuses("Invalid context for HTMLOutputStream::endBody()", [&] { html.endBody(); });
    html.finishBeginTag();
    EXPECT_EQ(output.take(), ">");
    refuses("Invalid context for HTMLOutputStream::writeAttribute()", [&] { html.writeAttribute("a", "b"); });
}

TEST(HTMLOutputStream, ClosesItsTargetOnce)
{
    RecordedOutput output;
    {
        // Going out of scope doesn't close the target, only close() does, and a second call has no
        // effect.
        HTMLOutputStream html(output);
    }
    EXPECT_EQ(output.closed, 0);
    {
        HTMLOutputStream html(output);
        html.close();
        html.close();
    }
    EXPECT_EQ(output.closed, 1);
}
