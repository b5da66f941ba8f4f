/*
 * Takes addresses apart, puts them together and writes them for style sheets, queries and
 * bookmarks. Most tests run a table of inputs against expected texts, compared as bytes. Reading
 * an address also tidies it, so its full text can differ from what was given. Where a result is
 * written into the string or object that it is read from, the input has to be used up before it is
 * overwritten.
 */
#include "rq_core/util/URL.h"

#include "util/Texts.h"
#include "util/Throws.h"

using qel::URL;
using qel::WString;

namespace {

std::string bytesOf(WString const& text)
{
    return textOf(text.toString());
}

}

TEST(URL, TakesAnAddressApart)
{
    struct {
        char const* text;
        char const* protocol;
        char const* host;
        // 0 stands for no port, and also for one that is no number or too large. 4294967376 is
        // 2^32 + 80 and the longer number is 2^64 + 80, so arithmetic that overflowed would report
        // 80 for both.
        int port;
        // The slash after the host is not part of the path, but four slashes after "file:" leave
        // two at its front.
        char const* path;
        // What follows the last slash of the path, so "dir/" has no file name.
        char const* fileName;
        char const* query;
        // The first "#" ends path and query, and all behind it belongs here, even "?" and further
        // "#", as in "b?c#d".
        char const* ref;
        // It differs where backslashes were turned, line ends and tabs dropped, or the port
        // written anew: "080" becomes "80", and an unusable port disappears.
        char const* spec = nullptr; // where it isn't the text again
    } const cases[] = {
        {"ftp://server:8080/docs/index.html?lang=en#top", "ftp", "server", 8080, "docs/index.html", "index.html", "lang=en", "top"},
        {"file:///tmp/a.txt", "file", "", 0, "tmp/a.txt", "a.txt", "", ""},
        {"file:////server/share", "file", "", 0, "//server/share", "share", "", ""},
        {"ftp://server", "ftp", "server", 0, "", "", "", ""},
        {"://", "", "", 0, "", "", "", ""},
        {"ftp://host/dir/", "ftp", "host", 0, "dir/", "", "", ""},
        {"ftp://host/a#b?c#d", "ftp", "host", 0, "a", "a", "", "b?c#d"},
        {R"(ftp://host/dir\sub\f.txt)", "ftp", "host", 0, "dir/sub/f.txt", "f.txt", "", "", "ftp://host/dir/sub/f.txt"},
        {"http://server:080/x", "http", "server", 80, "x", "x", "", "", "http://server:80/x"},
        {"ftp://:8080/x", "ftp", "", 8080, "x", "x", "", ""},
        {"ftp://server:abc/x", "ftp", "server", 0, "x", "x", "", "", "ftp://server/x"},
        {"ftp://server:4294967376/x", "ftp", "server", 0, "x", "x", "", "", "ftp://server/x"}, // not port 80
        {"ftp://server:18446744073709551696/x", "ftp", "server", 0, "x", "x", "", "", "ftp://server/x"},
        // A colon is the port's only behind a user's name and password and an address in brackets.
        {"ftp://user:pw@server/x", "ftp", "user:pw@server", 0, "x", "x", "", ""},
        {"ftp://user:pw@server:21/x", "ftp", "user:pw@server", 21, "x", "x", "", ""},
        {"http://[::1]/x", "http", "[::1]", 0, "x", "x", "", ""},
        {"http://a@b:c@[::1]:80/x", "http", "a@b:c@[::1]", 80, "x", "x", "", ""},
        // Browsers take "\" for "/", and pass over line ends and tabs.
        {R"(http://host\@other/)", "http", "host", 0, "@other/", "", "", "", "http://host/@other/"},
        {R"(file://\\server\share)", "file", "", 0, "//server/share", "share", "", "", "file:////server/share"},
        {"ht\ttp:/\n/ho\rst:8\n0/a\r\nb?c\td#e\nf", "http", "host", 80, "ab", "ab", "cd", "ef", "http://host:80/ab?cd#ef"},
        // The host ends also where no path follows.
        {"http://h?t=1:2&z=3/4", "http", "h", 0, "", "", "t=1:2&z=3/4", ""},
        {"http://h:1#a:2/b", "http", "h", 1, "", "", "", "a:2/b"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        URL const url(WString(c.text));
        EXPECT_EQ(bytesOf(url.protocol()), c.protocol);
        EXPECT_EQ(bytesOf(url.host()), c.host);
        EXPECT_EQ(url.port(), c.port);
        EXPECT_EQ(bytesOf(url.path()), c.path);
        EXPECT_EQ(bytesOf(url.fileName()), c.fileName);
        EXPECT_EQ(bytesOf(url.query()), c.query);
        EXPECT_EQ(bytesOf(url.ref()), c.ref);
        EXPECT_STREQ(url.toString().value(), c.spec ? c.spec : c.text);
    }
}

TEST(URL, PutsAnAddressTogether)
{
    EXPECT_EQ(bytesOf(URL(nullptr, nullptr, 8080, units(u"a\\b")).spec()), "http://localhost:8080/a/b");
    // Null asks for the defaults "http" and "localhost", whereas the empty strings in the next
    // check stay empty.
    EXPECT_EQ(bytesOf(URL(nullptr, nullptr, nullptr).spec()), "http://localhost");
    EXPECT_EQ(bytesOf(URL(WString(), WString(), WString()).spec()), "://");
    EXPECT_EQ(bytesOf(URL(units(u"ft\tp"), units(u"ho\nst"), units(u"/a\r\n.txt")).spec()), "ftp://host/a.txt");
    URL const folder(units(u"ftp"), units(u"host"), units(u"/dir/"));
    // The page is put behind the folder's path, and its "#top" still counts as the reference.
    EXPECT_EQ(bytesOf(URL(folder, units(u"page.html#top")).spec()), "ftp://host/dir/page.html#top");

    // The call below passes this object's own texts in exchanged roles: the host becomes the
    // protocol, the protocol the host, and the path the query. Each must be read before its string
    // is replaced.
    URL url(folder, WString("page.html"));
    // From its own texts.
    url.set(url.host().value(), url.protocol().value(), -1, nullptr, nullptr, url.fileName().value(), url.path().value(), nullptr);
    EXPECT_EQ(bytesOf(url.spec()), "host://ftp:-1/page.html?dir/page.html");
    expectException(15, "Invalid URL spec", [&] { url.set("mailto:box@host"); });
    // The text without "://" was refused before anything changed, so the address is still whole.
    EXPECT_EQ(bytesOf(url.spec()), "host://ftp:-1/page.html?dir/page.html");
}

TEST(URL, ComparesByItsWholeText)
{
    URL const url(WString("http://host/a"));
    URL const same(units(u"http"), units(u"host"), units(u"/a"));
    // Comparing through the base class must reach the same result as comparing two addresses
    // directly.
    qel::Object const& object = same;
    EXPECT_TRUE(url.equals(object));
    EXPECT_EQ(url.hashCode(), same.hashCode());
    // Upper and lower case count, even in the host, and a string with the same text is no equal
    // either.
    EXPECT_FALSE(url.equals(URL(WString("http://HOST/a"))));
    EXPECT_FALSE(url.equals(url.spec()));
}

TEST(URL, StaysInsideItsPropertyInAStyleSheet)
{
    struct {
        char const* text;
        // A bare ")" would end the value early, so brackets, quotes, blanks and backslashes get a
        // backslash. "<" and control characters become hex numbers, as in "\3c ", where the blank
        // ends the number. The line feed is missing because reading the address has dropped it.
        char const* css;
    } const cases[] = {
        {"ftp://host/a b.png", R"(url(ftp://host/a\ b.png))"},        // browsers drop the property for a bare blank
        {"ftp://h/a);}x{y:url(z", R"(url(ftp://h/a\);}x{y:url\(z))"}, // still one value
        {R"(ftp://h/?"'\)", R"(url(ftp://h?\"\'\\))"},                // quotes
        {"ftp://h/</style>\n\f\x7Fü", "url(ftp://h/\\3c /style>\\c \\7f ü)"},
        {"ftp://h/\xFC", "url(ftp://h/ü)"}, // the character as one unit, which is how decoded text has it
    };
    for (auto const& c : cases) {
        URL const url(WString(c.text));
        // The CSS text is asked for through the base class, as a style property would do it.
        qel::UQCSS::PropertyValue const& value = url;
        EXPECT_STREQ(value.toCSSString().value(), c.css);
    }
}

TEST(URL, EncodesText)
{
    struct {
        char16_t const* text;
        // For a single part of an address: separators such as "/", "?" and "=" are encoded too.
        char const* component;
        // For a whole path: "/", "=" and "?" stay, while ":" and "&" are encoded, and so are "!",
        // "*" and brackets, which the other form keeps. Both join the two units of U+1F600 into
        // one character of four bytes.
        char const* uri;
    } const cases[] = {
        {u"ftp://a/b c", "ftp%3A%2F%2Fa%2Fb%20c", "ftp%3A//a/b%20c"},
        {u"-_.!~*()'&=?", "-_.!~*()%27%26%3D%3F", "-_.%21~%2A%28%29%27%26=?"},
        {u"\u00E9\u20AC\U0001F600\n", "%C3%A9%E2%82%AC%F0%9F%98%80%0A", "%C3%A9%E2%82%AC%F0%9F%98%80%0A"},
        {u"\u00C3\u00A9", "%C3%A9", "%C3%A9"}, // "\u00E9" as the bytes of a path, one a unit
        {u"", "", ""},
        {nullptr, "", ""},
    };
    for (auto const& c : cases) {
        // The old content must be replaced and not added to, also when the text is empty or null.
        WString out("old");
        EXPECT_EQ(bytesOf(URL::encodeURIComponent(units(c.text), out)), c.component);
        EXPECT_EQ(bytesOf(URL::encodeURI(units(c.text), out)), c.uri);
    }
    WString text("a b");
    EXPECT_EQ(bytesOf(URL::encodeURIComponent(text.value(), text)), "a%20b");
    // The string now holds "a%20b", and encoding it again turns "%" into "%25", hence "a%2520b".
    EXPECT_EQ(bytesOf(URL::encodeURI(text.value(), text)), "a%2520b");
}

TEST(URL, MakesNamesForBookmarks)
{
    struct {
        char const* text;
        // A run of unfit characters becomes one underscore, so "a  b:" gives "a_b_". An underscore
        // at the front becomes "b", also when it came from a blank: " -- " gives "b--_". An empty
        // name stays empty.
        char const* name;
    } const cases[] = {
        {"chapter 1.2", "chapter_1.2"},
        {"a  b:", "a_b_"},
        {"_intro", "bintro"},
        {" -- ", "b--_"},
        {"1st", "1st"},
        {"", ""},
    };
    for (auto const& c : cases) {
        WString name(c.text);
        // The name is changed in place, and the same object comes back.
        EXPECT_EQ(&URL::makeLegalBookmarkName(name), &name);
        EXPECT_EQ(bytesOf(name), c.name);
    }
}
