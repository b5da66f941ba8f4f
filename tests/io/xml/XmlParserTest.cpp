/*
 * Runs XmlParser over documents held in strings and watches what it sends to its sink. EventLog
 * turns each event into a line of text, and an XmlOutputStream as sink writes the document again
 * for comparison. Both lend the parser their prefix mapper, through which ids in events lead back
 * to URIs. Errors are checked with their exact position, and after success or failure the mapper
 * must have no context left open.
 */
#include "rq_core/io/xml/XmlParser.h"

#include "io/PiecewiseInput.h"
#include "io/RecordedOutput.h"
#include "rq_core/io/xml/XmlOutputStream.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <random>
#include <set>

using qel::XmlParser;

namespace {

// Spelled exactly as the writer spells it, so that copies can be compared byte by byte.
constexpr char const* DECLARATION = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";

/// Notes every event in a line of its own. It refuses the event whose line begins with `refused`.
class EventLog : public qel::XmlDataSink {
public:
    qel::XmlPrefixMapper* prefixMapper() override { return &m_mapper; }
    void startDocument() override { note("start"); }
    void endDocument() override { note("end"); }
    void startElement(unsigned int uriId, unsigned short const* name, qel::XmlAttributes& attributes) override
    {
        std::string tag = "<" + fullName(uriId, name);
        // Names and values are copied into the line at once; the log keeps no pointer into the
        // parser's memory.
        for (int i = 0; i < attributes.attributeCount(); ++i)
            tag += " " + fullName(attributes.uriId(i), attributes.name(i)) + "=" + narrow(attributes.value(i));
        note(tag);
    }
    void endElement(unsigned int uriId, unsigned short const* name) override { note(">" + fullName(uriId, name)); }
    void text(unsigned short const* text, int length) override { note("text ", text, length); }
    void ignorableWhitespace(unsigned short const* text, int length) override { note("blank ", text, length); }
    void cdata(unsigned short const* text, int length) override { note("cdata ", text, length); }
    void comment(unsigned short const* text, int length) override { note("comment ", text, length); }
    // The parser refuses references in content, so this event must not occur.
    void externalEntityRef(unsigned short const*, int) override { ADD_FAILURE(); }

    std::vector<std::string> events;
    // No event line begins with this word, so nothing is refused by default. An empty string would
    // match every line.
    std::string refused = "nothing";

private:
    static std::string narrow(unsigned short const* text) { return textOf(qel::WString(text).toString()); }
    std::string fullName(unsigned int uriId, unsigned short const* name)
    {
        // An undeclared prefix is shown as {?}, which keeps it apart from a name in no namespace.
        std::string const uri = uriId == qel::XmlPrefixMapper::UNKNOWN ? "?" : textOf(m_mapper.uriStringFromUriId(uriId).toString());
        return uri.empty() ? narrow(name) : "{" + uri + "}" + narrow(name);
    }
    void note(char const* event, unsigned short const* text, int length)
    {
        // Texts must be terminated as well as measured, and narrow() relies on the terminator.
        EXPECT_EQ(text[length], 0);
        note(event + narrow(text));
    }
    void note(std::string const& event)
    {
        // Noted before the throw, so a refused event is still in the log.
        events.push_back(event);
        if (event.starts_with(refused))
            throw qel::Exception(18, ("No " + refused).c_str());
    }

    qel::XmlPrefixMapper m_mapper;
};

void parse(std::string const& document, qel::XmlDataSink& sink)
{
    PiecewiseInput input(document);
    XmlParser(input).parseDocument(sink);
    // The parser leaves closing the input to its owner.
    EXPECT_EQ(input.closed, 0);
}

std::string copied(std::string const& document)
{
    RecordedOutput output;
    qel::XmlOutputStream writer(output, '*', nullptr);
    parse(document, writer);
    // Nothing is flushed here and the writer is still alive, so the writer must have passed
    // everything on by the end of the parse.
    return output.text;
}

}

TEST(XmlParser, TellsWhatStandsInADocument)
{
    // Blanks outside the root are ignorable whitespace, inside it they are text, and processing
    // instructions cause no event. After the root, reading ends without an error at the first
    // thing that is no blank, comment or instruction, so the second "<a/>" goes unmentioned.
    // Attribute values arrive as written: "&lt;" isn't expanded. A name is divided at its first
    // colon, which makes "b:c" the local part of "a:b:c".
    struct {
        char const* document;
        std::vector<std::string> events; // between the start and the end
    } const cases[] = {
        {"<?xml version='1.1'?><a/>", {"<a", ">a"}},
        {"<?xml\tversion = \"1.0\"\nencoding='any' standalone=\"yes\" ?>\r\n<!--a--b--><?do <it> ?><a\n>\r\n</a >\t<!----> <a/>&",
            {"blank \r\n", "comment a--b", "<a", "text \r\n", ">a", "blank \t", "comment ", "blank  "}},
        {"<?xml version='1.0'?><a>]]>x<b/>y<!--<b>&-->z<![CDATA[<b>&]]]]><?do?></a>",
            {"<a", "text ]]>x", "<b", ">b", "text y", "comment <b>&", "text z", "cdata <b>&]]", ">a"}},
        {"<?xml version='1.0'?><a b='\"&lt;<\n'c=\"'\" _.-9 = ''\n/>", {"<a b=\"&lt;<\n c=' _.-9=", ">a"}},
        // A tag's declarations hold for itself and what it contains.
        {"<?xml version='1.0'?><p:a p:b='' c='' xmlns:p='u'><p:a xmlns:p='v'></p:a><a xmlns='w' b=''/><p:b/></p:a>",
            {"<{u}a {u}b= c=", "<{v}a", ">{v}a", "<{w}a b=", ">{w}a", "<{u}b", ">{u}b", ">{u}a"}},
        {"<?xml version='1.0'?><a:b:c a:d:e='' xml:lang='en'/>",
            {"<{?}b:c {?}d:e= {http://www.w3.org/XML/1998/namespace}lang=en", ">{?}b:c"}},
        {"<?xml version='1.0'?><\xC3\x84\xC2\xB7/>", {"<\xC4\xB7", ">\xC4\xB7"}},
        {"<?xml version='1.0'?><?note \U0001F600>text?><a/>", {"<a", ">a"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.document);
        EventLog log;
        parse(c.document, log);
        EXPECT_EQ(log.events.front(), "start");
        EXPECT_EQ(log.events.back(), "end");
        // The first and last event were checked above, and the table leaves them out.
        EXPECT_EQ(std::vector(log.events.begin() + 1, log.events.end() - 1), c.events);
        EXPECT_EQ(log.prefixMapper()->contextDepth(), 0u);
    }
}

TEST(XmlParser, SaysWhereADocumentIsWrong)
{
    constexpr char const* NO_CONTENT = "expected (element | Reference | CDSect | PI | Comment) at ";
    // Lines and columns start at 0. The usual declaration has 21 characters, so a missing root is
    // reported at [0:21]. A wrong version is reported behind its value, at 19, and a wrong end tag
    // where its name begins.
    struct {
        std::string document;
        std::string message;
    } const cases[] = {
        {"<?xmt", "Expected value '<?xml' at [0:0]"},
        {"<?xml version='2.0'?>", "Unpected XML version at [0:19]"},
        {"<?xml encoding='UTF-8'?>", "Expected value 'version' at [0:6]"},
        {"<?xml version='1.0' standalone='no' encoding='x'?>", "Expected value '?>' at [0:36]"},
        {"<?xml version='1.0'?>", "expected ( EmptyElemTag | STag ) at [0:21]"},
        {"<?xml version='1.0'?>\n<!DOCTYPE a>\n<a/>", "expected ( EmptyElemTag | STag ) at [1:0]"},
        {"<?xml version='1.0'?>\n<?xml version='1.0'?><a/>", "expected ( EmptyElemTag | STag ) at [1:0]"},
        {"<?xml version='1.0'?><!-- ", "End of stream when expecting '-->' at [0:25]"},
        {"<?xml version='1.0'?><?do", "End of stream when expecting '?>' at [0:23]"},
        {"<?xml version='1.0'?>\n<1>", "NameStartChar expected at [1:1]"},
        {"<?xml version='1.0'?>\n<a", "End of stream when expecting whitespace at [1:2]"},
        {"<?xml version='1.0'?>\n<a b>", "Expecting character '=' at [1:4]"},
        {"<?xml version='1.0'?>\n<a b='>", "Expected quoted string at [1:5]"},
        {"<?xml version='1.0'?>\n<a>&amp;</a>", NO_CONTENT + std::string("[1:3]")},
        {"<?xml version='1.0'?>\n<a>text", NO_CONTENT + std::string("[1:7]")},
        {"<?xml version='1.0'?>\n<a><![CDATA[]]</a>", "End of stream when expecting ']]>' at [1:12]"},
        {"<?xml version='1.0'?>\n<a></A>", "Expecting end tag </a> at [1:5]"},
        {"<?xml version='1.0'?>\n<a></ab>", "Expecting end tag </a> at [1:5]"},
        {"<?xml version='1.0'?>\n<\u0142:\u00E9 xmlns:\u0142=''></a>", "Expecting end tag </\u0142:\u00E9> at [1:18]"},
        {"<?xml version='1.0'?>\n<a></a b=''>", "Expecting character '>' at [1:7]"},
        {"<?xml version='1.0'?>\n<p:a xmlns:p='u' xmlns:q='v'></q:a>", "Expecting end tag </p:a> at [1:31]"},
        // Terminating names and values in place loses no line end.
        {"<?xml version='1.0'?>\n<a\nb\n=\n''><b></b\n></a\n>\n<!--", "End of stream when expecting '-->' at [7:4]"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.document);
        EventLog log;
        expectException(9, c.message.c_str(), [&] { parse(c.document, log); });
        // The contexts of elements still open when the error was thrown must be popped as well.
        EXPECT_EQ(log.prefixMapper()->contextDepth(), 0u);
    }
}

TEST(XmlParser, NestsToALimit)
{
    auto const nested = [](int depth) {
        std::string document = DECLARATION;
        for (int i = 0; i < depth; ++i)
            document += "<a>";
        for (int i = 0; i < depth; ++i)
            document += "</a>";
        return document;
    };
    EventLog log;
    parse(nested(2048), log);
    // 2048 starts, 2048 ends, and the two events of the document.
    EXPECT_EQ(log.events.size(), 4098u);
    // The declaration has 38 characters and each "<a>" 3: 38 + 2048 * 3 = 6182 is where the tag
    // that is one too many begins.
    expectException(9, "Too many elements within each other at [0:6182]", [&] { parse(nested(100'000), log); });
}

TEST(XmlParser, PassesOnWhatTheSinkRefuses)
{
    // Events with text give the position where that text starts, such as 20 for the "y" behind
    // "<![CDATA[". Those for tags give the position behind the tag: 10 for "<a>" and 28 for
    // "</a>".
    struct {
        char const* refused;
        char const* position;
    } const cases[] = {
        {"blank", " at [0:21]"},
        {"comment", " at [1:4]"},
        {"<a", " at [1:10]"},
        {"text", " at [1:10]"},
        {"cdata", " at [1:20]"},
        {">a", " at [1:28]"},
    };
    for (auto const& c : cases) {
        EventLog log;
        log.refused = c.refused;
        std::string const message = "No " + log.refused + c.position;
        // The sink throws code 18, but the parser reports its own code 9 and adds the position to
        // the message.
        expectException(9, message.c_str(), [&] {
            parse("<?xml version='1.0'?>\n<!---->"
                  "<a>x<![CDATA[y]]></a>",
                log);
        });
    }
    // These two belong to no place in the text, so the sink's exception passes unchanged.
    for (char const* const refused : {"start", "end"}) {
        EventLog log;
        log.refused = refused;
        expectException(18, ("No " + log.refused).c_str(), [&] { parse("<?xml version='1.0'?><a/>", log); });
    }
}

TEST(XmlParser, CopiesADocumentThroughTheWriter)
{
    // It is so long that each kind of content lies across the end of the parser's window somewhere.
    std::string document = std::string(DECLARATION) + "<p:list xmlns:p=\"urn:p\" xmlns=\"urn:list\">";
    for (int i = 0; i < 5'000; ++i) {
        std::string const name = (i % 3 ? "item" : "p:item") + std::to_string(i);
        // The list has a default namespace, and xmlns="" takes b out of it again. The characters
        // beyond U+FFFF are pairs in UTF-16, which the end of the window may cut in half.
        document += "<" + name + " p:number=\"" + std::to_string(i) + "\" xml:lang=\"de\">\n<b c=\"\U0001F600\" xmlns=\"\"/><!--" + name
            + "\U0001F600--><![CDATA[&\U0001F600]]>\U00020BB7\u91CE\u5BB6 \U0001F600</" + name + ">\n";
    }
    document += "<long>" + std::string(100'000, 'x') + "</long></p:list>";
    // Compared with == so that a failure doesn't print both long documents.
    EXPECT_TRUE(copied(document) == document);
}

TEST(XmlParser, CopiesAnyNumberOfPrefixes)
{
    // A search through all of them for every name would take minutes.
    std::string declarations;
    std::string elements;
    std::string otherDeclarations;
    for (int i = 0; i < 20'000; ++i) {
        std::string const prefix = "p" + std::to_string(i);
        declarations += " xmlns:" + prefix + "=\"urn:" + prefix + "\"";
        elements += "<" + prefix + ":a " + prefix + ":b=\"\"/><c/>";
        // Within d all prefixes stand for one URI, and the writer is expected to pick p19999, the
        // last declared. The elements are repeated behind d, where each prefix must have its first
        // meaning back.
        otherDeclarations += " xmlns:" + prefix + "=\"urn:other\"";
    }
    std::string const document = DECLARATION + ("<list" + declarations) + " xmlns=\"urn:list\">" + elements + "<d" + otherDeclarations
        + "><p19999:e/></d>" + elements + "</list>";
    EXPECT_TRUE(copied(document) == document);
}

TEST(XmlParser, KeepsOnlyWhatItStillNeeds)
{
    /// Texts lie in the parser's window. While that needn't grow, they are never far from each other.
    class Window : public EventLog {
    public:
        void text(unsigned short const* text, int) override { note(text); }
        void ignorableWhitespace(unsigned short const* text, int) override { note(text); }
        void comment(unsigned short const* text, int) override { note(text); }
        void cdata(unsigned short const* text, int) override { note(text); }

        // Addresses as integers, since ordering pointers into different arrays with < is
        // unspecified.
        std::set<std::uintptr_t> places;

    private:
        void note(unsigned short const* text) { places.insert(reinterpret_cast<std::uintptr_t>(text)); }
    };
    std::string const filler(1000, ' ');
    struct {
        char const* before;
        std::string piece;
        char const* after;
    } const cases[] = {
        {"", "<!--" + filler + "-->", "<a/>"},
        {"<a>", "<!--" + filler + "-->", "</a>"},
        {"<a>", "<?" + filler + "?> ", "</a>"},
        {"<a>", "<![CDATA[" + filler + "]]>", "</a>"},
        {"<a/>", "<?" + filler + "?> ", ""},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.before + c.piece.substr(0, 9));
        std::string document = std::string(DECLARATION) + c.before;
        for (int i = 0; i < 1000; ++i)
            document += c.piece;
        Window window;
        parse(document + c.after, window);
        // The pieces add up to about a million characters of two bytes each. Had the parser kept
        // them all, the first and last address would be some 2 MB apart.
        EXPECT_LT(*window.places.rbegin() - *window.places.begin(), 100'000u);
    }
}

TEST(XmlParser, SurvivesDamagedDocuments)
{
    std::string const whole = "<?xml version='1.0'?><!--c--><p:a xmlns:p='u' p:b=\"v\">t<![CDATA[d]]><?i?><b/></p:a>\n";
    // The two bytes of "ä" are drawn one at a time, so invalid UTF-8 occurs too. The zero is
    // appended separately because the literal would end at it.
    std::string const alphabet = "<>&/?!-[]='\": ax\n\xC3\xA4" + std::string(1, '\0');
    std::mt19937 random(1);
    auto const upTo = [&](std::size_t highest) { return random() % (highest + 1); };
    int refused = 0;
    for (int i = 0; i < 5'000; ++i) {
        std::string document = whole;
        for (std::size_t changes = upTo(3) + 1; changes > 0; --changes) {
            // The first four bytes stay intact. Without them the encoding would be refused with
            // code 15, not with the 9 expected below.
            std::size_t const place = 4 + upTo(document.size() - 5);
            document.replace(place, upTo(2), std::string(upTo(2), alphabet[upTo(alphabet.size() - 1)]));
        }
        try {
            // The copy itself doesn't matter. A damaged document may still be accepted, but if it
            // is refused, it must be with the parser's code.
            copied(document);
        } catch (qel::Exception const& e) {
            EXPECT_EQ(e.code(), 9u) << document;
            ++refused;
        }
    }
    // More than half must fail, or the changes would be too harmless to test anything.
    EXPECT_GT(refused, 2'500);
}
