/*
 * Feeds event calls to an XmlOutputStream and compares the exact bytes that arrive at a
 * RecordedOutput. In most tests written() runs a list of calls on a fresh writer and returns the
 * flushed text, so the cases of a table share no state. Namespaces are also checked at random:
 * RandomDocument sends elements and notes their resolved names, and namesIn() resolves the names
 * in the written text again without the prefix mapper. The last tests look at what passes between
 * writer and output: block sizes, closing and failing writes.
 */
#include "rq_core/io/xml/XmlOutputStream.h"

#include "io/RecordedOutput.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <random>
#include <sstream>

using qel::XmlAttributesImpl;
using qel::XmlOutputStream;
using qel::XmlPrefixMapper;

namespace {

// Elements started with this id get no prefix and cause no declaration.
constexpr unsigned int NONE = XmlPrefixMapper::NO_NAMESPACE;

/// What a writer made by default writes for these calls.
std::string written(std::function<void(XmlOutputStream&)> const& calls, unsigned short replacement = '*')
{
    RecordedOutput output;
    XmlOutputStream writer(output, replacement, nullptr);
    calls(writer);
    // The writer gathers its output in blocks, so a short text would still be missing without the
    // flush. The result is copied before the writer is destroyed, so nothing its destructor does
    // can show up in it.
    writer.flush();
    return output.text;
}

}

TEST(XmlOutputStream, WritesWhatTheEventsSay)
{
    struct {
        char const* document;
        std::function<void(XmlOutputStream&)> calls;
    } const cases[] = {
        {"<?xml version=\"1.0\" encoding=\"UTF-8\"?><a/>",
            [](XmlOutputStream& writer) {
                writer.startDocument();
                writer.startElement(NONE, "a");
                // Nothing came between start and end, so the tag closes with "/>". The false in
                // the next case asks for "<a></a>" instead.
                writer.endElement(NONE, units(u"a"));
                writer.endDocument();
            }},
        {"<?xml version=\"1.0\" encoding=\"UTF-8\"?><?xml-stylesheet type=\"text/xsl\" href=\"a.xsl\"?><!DOCTYPE a><a></a>",
            [](XmlOutputStream& writer) {
                writer.startDocument("a.xsl");
                writer.writeDoctype("a");
                writer.startElement(units(u"a"));
                writer.endElement(NONE, "a", false);
            }},
        {"<a b=\"1\" c>x&amp;<![CDATA[<y>]]><!--z--></a>",
            [](XmlOutputStream& writer) {
                XmlAttributesImpl attributes(XmlPrefixMapper::NO_PREFIX);
                attributes.addAttribute(XmlPrefixMapper::NO_PREFIX, "b", 1);
                // Without a value just the name is written, here " c".
                attributes.addAttribute(XmlPrefixMapper::NO_PREFIX, "c");
                writer.startElement("a", attributes);
                // The length decides, not the terminator: of "x y" only "x" is written. The text
                // also isn't checked for being blank.
                writer.ignorableWhitespace("x y", 1);
                writer.externalEntityRef("amp", 3);
                writer.cdata("<y>", 3);
                writer.comment("z", 1);
                writer.endElement(NONE, "a");
            }},
        {"<a b=\"1\" d p:c=\"2\" xmlns:p=\"urn:a\"/><a e=\"3\" xmlns:p=\"urn:a\">x</a>", // attributes that come later
            [](XmlOutputStream& writer) {
                XmlAttributesImpl attributes(XmlPrefixMapper::NO_PREFIX);
                attributes.addAttribute(XmlPrefixMapper::NO_PREFIX, "b", 1);
                writer.startElement("a", attributes);
                writer.attribute("", "d");
                // The tag of a is still unfinished, so the declaration gets into it, behind all
                // attributes. The test pops no context, so the mapping outlives this element and
                // the second tag has to declare it again, although nothing there uses it.
                writer.prefixMapper()->startPrefixMapping("p", "urn:a");
                writer.attribute("p", "c", "2");
                writer.endElement(NONE, "a");
                writer.startElement("a");
                writer.attribute("", "e", "3");
                writer.text("x", 1);
                writer.endElement(NONE, "a");
            }},
        {"<a xmlns:p=\"urn:b\"><p:b>x&amp;y<!--z--><![CDATA[]]></p:b></a>", // the short forms of most calls
            [](XmlOutputStream& writer) {
                writer.startElement(units(u"a"));
                // The mapping is made while the tag of the outer a is unfinished and without a new
                // context, so a declares it and p:b needs no declaration of its own. The id
                // returned for the URI is what selects the prefix.
                writer.startElement(writer.prefixMapper()->startPrefixMapping("p", "urn:b"), "b");
                writer.text("x");
                writer.externalEntityRef("amp");
                writer.text(units(u"y"));
                writer.comment("z");
                writer.cdata("");
                // No id is given here, yet the end tag must repeat the prefix of the start tag:
                // "</p:b>".
                writer.endElement("b");
                writer.endElement(units(u"a"));
            }},
        {"<a>x</a>", // an element without a name has no tags
            [](XmlOutputStream& writer) {
                writer.startElement("a");
                writer.startElement("");
                writer.text("x", 1);
                writer.endElement(NONE, "");
                writer.endElement(NONE, "a");
            }},
        // What would end a section early is taken apart.
        {"<![CDATA[]]]]]><![CDATA[>]]><!--- - - --><!----><!-- >x>--><!--- >--><!--- ->--><![CDATA[]]>",
            [](XmlOutputStream& writer) {
                // The section is split in front of the ">": the first one holds "]]]", the second
                // ">", and a reader who joins them gets "]]]>" back.
                writer.cdata("]]]>", 4);
                // A blank follows each hyphen that would otherwise meet another one, including the
                // closing "-->": "---" becomes "- - - ".
                writer.comment("---", 3);
                writer.comment("", 0);
                // At the very beginning of a comment ">" and "->" are kept apart from the "<!--"
                // too, which gives " >x>" and "- >". In "-->" separating the two hyphens is
                // enough: "- ->".
                for (char const* const text : {">x>", "->", "-->"})
                    writer.comment(text);
                // For cdata() a length of 0 means no text. For text() it means everything up to
                // the terminator, as the escaping test below uses it.
                writer.cdata("a", 0);
            }},
    };
    for (auto const& c : cases)
        EXPECT_EQ(written(c.calls), c.document);
}

TEST(XmlOutputStream, EscapesByPlace)
{
    // Text escapes "<", ">" and "&", attribute values escape both quotes as well, and names escape
    // nothing. The characters in the third row take two, three and four bytes in UTF-8; the last
    // of them is a surrogate pair in the input. The fourth row holds a control character, two
    // noncharacters and two surrogates without their other half, and each of these gives one
    // replacement.
    struct {
        char16_t const* text;
        char const* asText;
        char const* asAttribute;
        char const* asName;
    } const cases[] = {
        {u"<>&\"'", "&lt;&gt;&amp;\"'", "&lt;&gt;&amp;&quot;&apos;", "<>&\"'"},
        {u"\t\r\n\x7F", "\t\r\n\x7F", "\t\r\n\x7F", "\t\r\n\x7F"},
        {u"\u00E9\u20AC\U0001F600", "\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", "\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80",
            "\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80"},
        // The replacement is escaped like any other character, but not in names.
        {u"\x01|\xFFFE|\xFFFF|\xDC00|\xD83D", "&lt;|&lt;|&lt;|&lt;|&lt;", "&lt;|&lt;|&lt;|&lt;|&lt;", "<|<|<|<|<"},
    };
    for (auto const& c : cases) {
        // With "<" as the replacement it shows whether the replacement is put in before or after
        // escaping: "&lt;" in text and attributes, a bare "<" in names.
        EXPECT_EQ(written([&](XmlOutputStream& writer) { writer.text(units(c.text), 0); }, '<'), c.asText);
        EXPECT_EQ(written([&](XmlOutputStream& writer) { writer.writeUnicodeAttrString(units(c.text), 0); }, '<'), c.asAttribute);
        EXPECT_EQ(written([&](XmlOutputStream& writer) { writer.writeUnicodeString(units(c.text), 0); }, '<'), c.asName);
    }

    auto const controls = [](XmlOutputStream& writer) {
        writer.text("\x01", 1);
        // From here on text() lets control characters through while it still escapes "<". The
        // cdata() call below shows that sections go on replacing them.
        writer.setFontTablesMissing(1);
        writer.text("\x01<", 2);
        writer.cdata("\x01", 1);
    };
    // A replacement beyond ASCII is encoded like other characters, so 0xE9 becomes the two bytes
    // C3 A9.
    EXPECT_EQ(written(controls, 0xE9), "\xC3\xA9\x01&lt;<![CDATA[\xC3\xA9]]>");
    // Control characters can't stand in for control characters, and 0x800 is the first code that
    // needs three bytes in UTF-8. For all four values the writer falls back to "*".
    for (unsigned short const unusable : {0, 1, 0x1F, 0x800})
        EXPECT_EQ(written(controls, unusable), "*\x01&lt;<![CDATA[*]]>");
}

TEST(XmlOutputStream, NamesCharactersWhenAsked)
{
    // Mode 0 writes UTF-8. Mode 1 names the no-break space and U+3009 but leaves U+2022 and its
    // neighbour U+300A as bytes. Mode 2 writes decimal numbers, such as 8226 for 0x2022. The "a"
    // stays as it is in all three.
    auto const text = [](unsigned int mode) {
        return written([=](XmlOutputStream& writer) {
            writer.setEntityMode(mode);
            writer.text(units(u"a\u00A0\u00A0\u2022\u3009\u300A"), 0);
        });
    };
    EXPECT_EQ(text(0), "a\xC2\xA0\xC2\xA0\xE2\x80\xA2\xE3\x80\x89\xE3\x80\x8A");
    EXPECT_EQ(text(1), "a&nbsp;&nbsp;\xE2\x80\xA2&rang;\xE3\x80\x8A");
    EXPECT_EQ(text(2), "a&#160;&#160;&#8226;&#12297;&#12298;");
}

TEST(XmlOutputStream, IndentsWhatIsNoText)
{
    auto const calls = [](XmlOutputStream& writer) {
        writer.enablePrettyPrint(true);
        writer.startElement("a");
        writer.startElement("b");
        writer.endElement(NONE, "b");
        writer.startElement("c");
        writer.text("x", 1);
        // A comment gets a line of its own even behind text, but c contains text, so its end tag
        // follows without a line break.
        writer.comment("y", 1);
        writer.endElement(NONE, "c");
        writer.startElement("d");
        // With this overload the end tag stays on the line of the start tag, "<d></d>". The UTF-16
        // overload used for e puts it on a new line, although both are passed false.
        writer.endElement(NONE, "d", false);
        writer.startElement("e");
        writer.endElement(NONE, units(u"e"), false);
        writer.endElement(NONE, "a");
        writer.enablePrettyPrint(true, 9);
        writer.enablePrettyPrint(false, 1);
        writer.startElement("f");
        // Switched on between start and end, indentation applies to the end tag alone, and f is
        // closed by a full tag on a new line instead of "/>". The 9 and the 1 passed before leave
        // no trace: there is no tab in front of "</f>".
        writer.enablePrettyPrint(true, 0);
        writer.endElement(NONE, "f");
    };
    EXPECT_EQ(written(calls), "\n<a>\n\t<b/>\n\t<c>x\n\t\t<!--y--></c>\n\t<d></d>\n\t<e>\n\t</e>\n</a><f>\n</f>");
}

TEST(XmlOutputStream, DeclaresNamespaces)
{
    struct {
        char const* document;
        std::function<void(XmlOutputStream&)> calls;
    } const cases[] = {
        {"<p:a xmlns:p=\"urn:a\"><p:b/></p:a><p:c xmlns:p=\"urn:a\"/>", // an element's declarations end with it
            [](XmlOutputStream& writer) {
                unsigned int const id = writer.prefixMapper()->startPrefixMapping("p", "urn:a");
                for (char const* const name : {"a", "b"})
                    writer.startElement(id, name);
                for (char const* const name : {"b", "a"})
                    writer.endElement(id, name);
                writer.startElement(id, "c");
                writer.endElement(id, "c");
            }},
        {"<a><b xmlns=\"urn:a\"></b></a>", // the child's mapping comes before the parent's tag is written
            [](XmlOutputStream& writer) {
                writer.startElement(NONE, "a");
                // The new context separates the mapping from a, whose tag is still unfinished.
                // Without it the declaration would land in a, as in the case with "urn:b" in the
                // first test.
                writer.prefixMapper()->pushPrefixContext();
                unsigned int const id = writer.prefixMapper()->startPrefixMapping("", "urn:a");
                writer.startElement("b");
                // The empty text writes nothing itself but completes the tag of b while its
                // mapping is still in force. That is why "></b>" is expected and not "/>".
                writer.text("", 0);
                writer.prefixMapper()->popPrefixContext();
                writer.endElement(id, "b");
                writer.endElement(NONE, "a");
            }},
        {"<a p:n=\"1\" xml:lang=\"de\" xmlns:p=\"urn:a\" xmlns=\"urn:a\"/>", // attributes need a prefix
            [](XmlOutputStream& writer) {
                XmlPrefixMapper& mapper = *writer.prefixMapper();
                mapper.startPrefixMapping("p", "urn:a");
                XmlAttributesImpl attributes(XmlPrefixMapper::NO_PREFIX);
                // The id comes from the default mapping, but an attribute without a prefix is in
                // no namespace whatever the default is. The writer has to find p, which is mapped
                // to the same URI.
                attributes.addAttribute(mapper.startPrefixMapping("", "urn:a"), "n", 1);
                // The xml prefix is bound by the standard itself, so no declaration for it is
                // expected.
                attributes.addAttribute(mapper.startPrefixMapping("xml", "http://www.w3.org/XML/1998/namespace"), "lang", "de");
                writer.startElement("a", attributes);
                writer.endElement(NONE, "a");
            }},
        {"<p:a xmlns:p=\"urn:b\"/>", // two mappings of one prefix in one tag
            [](XmlOutputStream& writer) {
                writer.prefixMapper()->startPrefixMapping("p", "urn:a");
                // The later mapping wins and just one declaration is written. Two would be a
                // repeated attribute, which makes a document ill-formed.
                writer.startElement(writer.prefixMapper()->startPrefixMapping("p", "urn:b"), "a");
                writer.endElement(NONE, "a");
            }},
        // The first document breaks off.
        {"\n<p:a xmlns:p=\"urn:a\">\n\t<p:b>x<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<p:a xmlns:p=\"urn:a\"/>",
            [](XmlOutputStream& writer) {
                writer.enablePrettyPrint(true);
                unsigned int const id = writer.prefixMapper()->startPrefixMapping("p", "urn:a");
                writer.startElement(id, "a");
                writer.startElement(id, "b");
                writer.text("x");
                // The tags of a and b are already out, so this begins anew: indentation is back at
                // the margin and p is declared again, though the mapper kept its mapping all
                // along.
                writer.startDocument();
                writer.startElement(id, "a");
                writer.endElement("a");
            }},
        // A document within an element that has just begun, such as a picture in a cell of a page.
        {"<p:a xmlns:p=\"urn:a\"><?xml version=\"1.0\" encoding=\"UTF-8\"?><p:b><p:c/></p:b></p:a>",
            [](XmlOutputStream& writer) {
                unsigned int const id = writer.prefixMapper()->startPrefixMapping("p", "urn:a");
                writer.startElement(id, "a");
                writer.startElement(id, "b");
                // The tag of b has not been written yet, so the declaration goes in front of it.
                // Unlike above, the elements around it stay open: p isn't declared again, and a
                // and b still get their end tags.
                writer.startDocument();
                writer.startElement(id, "c");
                writer.endElement("c");
                writer.endElement("b");
                writer.endElement("a");
            }},
        {"<p:a b=\"c\" xmlns:p=\"urn:a\"><?xml version=\"1.0\" encoding=\"UTF-8\"?><p:b/></p:a>", // its tag is already begun
            [](XmlOutputStream& writer) {
                unsigned int const id = writer.prefixMapper()->startPrefixMapping("p", "urn:a");
                writer.startElement(id, "a");
                // An attribute forces the beginning of the tag out, so startDocument() can't go in
                // front of it any more. It has to finish this tag first.
                writer.attribute("", "b", "c");
                writer.startDocument();
                writer.startElement(id, "b");
                writer.endElement("b");
                writer.endElement("a");
            }},
        {"<?xml version=\"1.0\" encoding=\"UTF-8\"?><b/>", // the first document breaks off behind its first tag
            [](XmlOutputStream& writer) {
                writer.prefixMapper()->pushPrefixContext();
                writer.startElement("a");
                // The context in which a began is gone before anything of its tag was written.
                // That tells this case from the picture in a cell: startDocument() drops the tag,
                // and no trace of a is expected.
                writer.prefixMapper()->popPrefixContext();
                writer.startDocument();
                writer.startElement("b");
                writer.endElement("b");
            }},
    };
    for (auto const& c : cases)
        EXPECT_EQ(written(c.calls), c.document);
}

namespace {

/// Sends random elements as a parser would and notes the full name of every element and attribute.
class RandomDocument {
public:
    // The whole document is written during construction, so the names are complete as soon as the
    // object exists. The writer must still be flushed by the caller.
    RandomDocument(unsigned int seed, XmlOutputStream& writer)
        : m_random(seed)
        , m_writer(writer)
        , m_mapper(*writer.prefixMapper())
    {
        writeElement(0);
    }

    std::vector<std::string> names;

private:
    // A number from 0 to `highest`, both included. The standard fixes the sequence of
    // std::mt19937, so a failing seed can be run again.
    int upTo(int highest) { return static_cast<int>(m_random() % (highest + 1u)); }

    /// "{uri}name" for an id.
    void note(unsigned int uriId, char const* name)
    {
        names.push_back("{" + textOf(m_mapper.uriStringFromUriId(uriId).toString()) + "}" + name);
    }

    void writeElement(int depth)
    {
        // Opened before the mappings so that they belong to this element, and popped after its end
        // tag. Everything between, including the children, sees them.
        m_mapper.pushPrefixContext();
        for (int count = upTo(2); count > 0; --count) {
            char const* const prefix = PREFIXES[upTo(2)];
            // Prefixes p and q always get a URI, since namespaces in XML 1.0 don't allow
            // undeclaring a prefix. The default is mapped to the empty URI one time in three,
            // which takes the elements below out of a namespace set further up.
            m_mapper.startPrefixMapping(prefix, *prefix || upTo(2) ? URIS[upTo(1)] : "");
        }
        unsigned int uriId = m_mapper.uriIdFromPrefix(qel::WString(PREFIXES[upTo(2)]).value());
        // The prefix drawn may have no mapping at this place. The element then goes into the
        // default namespace, which can also be none.
        if (uriId == XmlPrefixMapper::UNKNOWN)
            uriId = m_mapper.defaultUriId();
        // Noted before the attributes and children, which is the order in which namesIn() meets
        // the names.
        note(uriId, "e");

        XmlAttributesImpl attributes(XmlPrefixMapper::NO_PREFIX);
        for (char const* const name : {"a", "b", "c"}) {
            // One time in six it is xml, otherwise p or q. The empty prefix at index 0 is left out
            // by the 1 +, as it means nothing for attributes.
            unsigned int attributeId = m_mapper.resolvePrefix(qel::WString(upTo(5) ? PREFIXES[1 + upTo(1)] : "xml").value());
            if (attributeId == XmlPrefixMapper::UNKNOWN)
                attributeId = XmlPrefixMapper::NO_PREFIX;
            attributes.addAttribute(attributeId, name, "");
            note(attributeId, name);
        }

        m_writer.startElement(uriId, "e", attributes);
        // The root has depth 0 and elements at depth 5 get no children, so there are at most 1 + 3
        // + 9 + 27 + 81 + 243 = 364 elements.
        for (int children = depth < 5 ? upTo(3) : 0; children > 0; --children)
            writeElement(depth + 1);
        m_writer.endElement(uriId, "e");
        m_mapper.popPrefixContext();
    }

    static constexpr char const* PREFIXES[] = {"", "p", "q"};
    static constexpr char const* URIS[] = {"urn:a", "urn:b"};

    std::mt19937 m_random;
    XmlOutputStream& m_writer;
    XmlPrefixMapper& m_mapper;
};

/// The full names in a document whose attribute values are free of blanks, found by the rules for readers.
std::vector<std::string> namesIn(std::string const& document)
{
    std::vector<std::string> names;
    // One map from prefix to URI per open element. The lowest holds what applies without any
    // declaration.
    std::vector<std::map<std::string, std::string>> scopes{{{"", ""}, {"xml", "http://www.w3.org/XML/1998/namespace"}}};
    std::istringstream tags(document);
    // With no text between tags, each piece is one tag without its ">", such as "<e a=\"\"/" or
    // "</e".
    for (std::string tag; std::getline(tags, tag, '>');) {
        bool const isEmpty = tag.back() == '/';
        if (tag[1] == '/') {
            scopes.pop_back();
            continue;
        }
        // A copy, so that declarations in this tag reach neither the parent nor the siblings.
        auto scope = scopes.back();
        // Names are resolved only after the whole tag is read, since its declarations stand behind
        // the attributes that use them.
        std::vector<std::string> parts;
        std::istringstream words(tag.substr(1, tag.size() - 1 - isEmpty));
        for (std::string word; words >> word;) {
            std::string const name = word.substr(0, word.find('='));
            // "xmlns:p" gives "p" from position 6 on; "xmlns" has just 5 characters, and the
            // minimum turns it into the empty prefix. The value lies between the quotes: for
            // xmlns:p="urn:a" it starts at 7 + 2 and has 15 - 7 - 3 = 5 characters.
            if (name.starts_with("xmlns"))
                scope[name.substr(std::min<std::size_t>(name.size(), 6))] = word.substr(name.size() + 2, word.size() - name.size() - 3);
            else
                parts.push_back(name);
        }
        for (std::string const& part : parts) {
            std::size_t const colon = part.find(':');
            std::string const prefix = colon == std::string::npos ? "" : part.substr(0, colon);
            // The first part is the element's own name, to which the default namespace applies.
            // Attributes without a prefix don't take it.
            bool const isPlainAttribute = &part != &parts.front() && prefix.empty();
            // An undeclared prefix makes at() throw, which fails the test. Without a colon npos +
            // 1 wraps to 0 and the whole name is taken.
            names.push_back("{" + (isPlainAttribute ? "" : scope.at(prefix)) + "}" + part.substr(colon + 1));
        }
        // An empty element has no end tag that would remove its scope again.
        if (!isEmpty)
            scopes.push_back(std::move(scope));
    }
    return names;
}

}

TEST(XmlOutputStream, KeepsEveryNameInItsNamespace)
{
    for (unsigned int seed = 0; seed < 500; ++seed) {
        RecordedOutput output;
        XmlOutputStream writer(output, '*', nullptr);
        RandomDocument const document(seed, writer);
        writer.flush();
        ASSERT_EQ(namesIn(output.text), document.names) << output.text;
    }
}

TEST(XmlOutputStream, HandsItsOutputOnInBlocks)
{
    RecordedOutput output;
    XmlOutputStream writer(output);
    std::string const name(5000, 'n');
    writer.startElement(name.c_str());
    writer.text("<", 1);
    writer.endElement(NONE, name.c_str());
    // The names are longer than a block, so they must have been divided.
    EXPECT_EQ(*std::max_element(output.blocks.begin(), output.blocks.end()), 4096);
    // Length 0 means the whole string. It is longer than a block but is passed on undivided, while
    // the "x" after it waits until close(): the last block seen is still the one with 5000 bytes.
    writer.writeRawStringFlush(name.c_str(), 0);
    writer.writeRawStringFlush("x", 1);
    EXPECT_EQ(output.blocks.back(), 5000);
    writer.close();
    EXPECT_EQ(output.text, "<" + name + ">&lt;</" + name + ">" + name + "x");

    // From now on nothing reaches the stream, however much it is.
    writer.writeRawStringFlush(name.c_str(), 0);
    writer.startElement(name.c_str());
    writer.endDocument();
    writer.close();
    // 5002 bytes for the start tag, 4 for "&lt;", 5003 for the end tag, then 5000 and 1 written
    // raw. The second close() must not close the output again either.
    EXPECT_EQ(output.text.size(), 15'010u);
    EXPECT_EQ(output.closed, 1);
}

TEST(XmlOutputStream, KeepsWhatAFullDiskRefuses)
{
    RecordedOutput output;
    {
        XmlOutputStream writer(output, '*', nullptr);
        writer.text("x", 1);
        output.isFull = true;
        // The failed flush throws but keeps "x", so the next one delivers it exactly once.
        expectException(28, "No space left on device", [&] { writer.flush(); });
        output.isFull = false;
        writer.flush();
        EXPECT_EQ(output.text, "x");
        writer.text("y", 1);
        // The writer is now destroyed with "y" still unwritten. The destructor has to swallow the
        // error and close the output all the same; "y" is lost.
        output.isFull = true;
    }
    EXPECT_EQ(output.text, "x");
    EXPECT_EQ(output.closed, 1);
}

TEST(XmlOutputStream, RefusesAttributesOutsideOfTags)
{
    RecordedOutput output;
    XmlPrefixMapper mapper;
    // A mapper passed in is used instead of one of the writer's own. It is declared first so that
    // it outlives the writer.
    XmlOutputStream writer(output, '*', &mapper);
    expectException(15, "XmlOutputStream::attribute: Not in an element tag", [&] { writer.attribute("", "a", "b"); });
    EXPECT_EQ(writer.prefixMapper(), &mapper);
}
