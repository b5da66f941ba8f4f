/*
 * Splits an address into its parts and builds the address again from them. set() for a whole text
 * only finds where the parts begin and end. It hands them to the other set(), which fills the
 * fields and writes m_spec anew, so the stored address may differ from the given one. Comparison
 * and the CSS form use that rebuilt text. The encoding functions work on their arguments alone.
 */
#include "rq_core/util/URL.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/util/Wildcard.h"

#include <charconv>
#include <cstdlib>
#include <cstring>
#include <iterator>

namespace qel {

namespace {

WString textBetween(unsigned short const* begin, unsigned short const* end)
{
    return WString(begin, 0, static_cast<int>(end - begin));
}

bool isSlash(unsigned short unit)
{
    return unit == '/' || unit == '\\';
}

/// Drops tabs, too: browsers pass over both, wherever they stand.
WString withoutLineEnds(WString text)
{
    unsigned short* const begin = text.value();
    unsigned short* const end
        = std::remove_if(begin, begin + text.length(), [](unsigned short unit) { return unit == '\r' || unit == '\n' || unit == '\t'; });
    text.setLength(static_cast<int>(end - begin));
    return text;
}

/// What follows the mark; empty when there is none before `end`.
WString textBehind(unsigned short const* mark, unsigned short const* end)
{
    // Without the first case a missing mark would put the beginning one unit behind the end, a
    // length of -1.
    return textBetween(mark == end ? end : mark + 1, end);
}

/// The first of the marks, or `end`.
unsigned short const* find(unsigned short const* begin, unsigned short const* end, char const* marks)
{
    return std::find_first_of(begin, end, marks, marks + std::strlen(marks));
}

/// The place behind the last such unit, or `begin`.
unsigned short const* behindLast(char mark, unsigned short const* begin, unsigned short const* end)
{
    // base() points behind the unit that was found, so "docs/index.html" gives the place of the
    // "i".
    return std::find(std::reverse_iterator(end), std::reverse_iterator(begin), mark).base();
}

/// The colon before the port, or `end`. A user name and an address in brackets have colons of their own.
unsigned short const* findPort(unsigned short const* host, unsigned short const* end)
{
    host = behindLast('@', host, end);
    // In "me:pw@[::1]:8080" the search for the port begins at the "]", past the colons of name and
    // address. Without a closing bracket it begins at the host.
    unsigned short const* const bracket = host != end && *host == '[' ? find(host, end, "]") : end;
    return find(bracket == end ? host : bracket, end, ":");
}

/// 0 when it is none.
int portFrom(WString const& text)
{
    long const port = std::strtol(text.toString().value(), nullptr, 10);
    // A number that fits a long but not an int changes in the cast, and so counts as no port. Text
    // without digits gives 0 from strtol() already.
    return port == static_cast<int>(port) ? static_cast<int>(port) : 0;
}

/// Letters, digits and the characters in `kept` stay. Of the others each byte becomes "%" and two digits.
WString& encode(unsigned short const* text, char const* kept, WString& out)
{
    // The text is copied before `out` changes, so it may be the text of `out` itself. "%" is in
    // neither list of kept characters: encoding "%20" again gives "%2520".
    String bytes;
    bytes.appendUTF8(text, WString::lengthOf(text));
    WString encoded;
    for (char const* c = bytes.value(); *c; ++c) {
        if (isLetterOrDigit(*c) || std::strchr(kept, *c))
            encoded.append(*c);
        else
            encoded.append('%').appendInteger(unitOf(*c), 2, 16);
    }
    return out = std::move(encoded);
}

}

bool URL::equals(Object const& other) const
{
    auto const* url = dynamic_cast<URL const*>(&other);
    return url && equals(*url);
}

String const& URL::toCSSString() const
{
    String spec;
    spec.appendUTF8(m_spec.value(), m_spec.length());
    m_css = "url(";
    for (char const* c = spec.value(); *c; ++c) {
        // "<" becomes "\3c ". The space ends the number; without it a following digit or a letter
        // from a to f would be read as part of it.
        if (*c == '<' || hasCharType(unitOf(*c), CHARTYPE_CONTROL)) {
            char digits[2];
            char const* const end = std::to_chars(digits, digits + sizeof(digits), *c, 16).ptr;
            m_css.append('\\').append(digits, static_cast<int>(end - digits)).append(' ');
        } else {
            if (std::strchr(" ()\"'\\", *c))
                m_css.append('\\');
            m_css.append(*c);
        }
    }
    return m_css.append(')');
}

void URL::set(WString const& text)
{
    WString const spec = withoutLineEnds(text);
    int const protocolLength = spec.indexOf("://");
    if (protocolLength < 0)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid URL spec");
    unsigned short const* const begin = spec.value();
    unsigned short const* const end = begin + spec.length();
    unsigned short const* const host = begin + protocolLength + 3;
    unsigned short const* const hostEnd = find(host, end, "/\\?#");
    unsigned short const* const port = findPort(host, hostEnd);
    // At the end of the text path[0] is the closing zero, and path[1] is read only behind a slash,
    // so the check below stays inside the text.
    unsigned short const* path = hostEnd;
    // The path does without the slash that ends the host, unless it begins with another: "file:////server/share" needs them all.
    if (isSlash(path[0]) && !isSlash(path[1]))
        ++path;
    // When "#" comes first, `query` and `ref` are the same place and the query is empty: in
    // "a#b?c" all of "b?c" is the ref.
    unsigned short const* const query = find(path, end, "?#");
    unsigned short const* const ref = find(query, end, "#");
    set(textBetween(begin, begin + protocolLength).value(), textBetween(host, port).value(), portFrom(textBehind(port, hostEnd)), nullptr,
        nullptr, textBetween(path, query).value(), textBehind(query, ref).value(), textBehind(ref, end).value());
}

void URL::set(unsigned short const* protocol, unsigned short const* host, int port, unsigned short const* fourth,
    unsigned short const* fifth, unsigned short const* path, unsigned short const* query, unsigned short const* ref)
{
    // The arguments may be texts of this address, so they are all copied first.
    URL next;
    next.m_protocol = withoutLineEnds(protocol ? protocol : utf16<"http">);
    next.m_host = withoutLineEnds(host ? host : utf16<"localhost">);
    next.m_port = port;
    next.m_fourth = fourth;
    next.m_fifth = fifth;
    next.m_path = withoutLineEnds(path);
    // These pointers are used again for the slash in m_spec, so m_path must not be changed in
    // length or assigned until then.
    unsigned short* const pathBegin = next.m_path.value();
    unsigned short* const pathEnd = pathBegin + next.m_path.length();
    std::replace(pathBegin, pathEnd, '\\', '/');
    // Must follow the replacement, or "a\b.txt" would be its own file name. A path that ends in
    // "/" has an empty one.
    next.m_fileName = behindLast('/', pathBegin, pathEnd);
    next.m_query = withoutLineEnds(query);
    next.m_ref = withoutLineEnds(ref);

    next.m_spec.append(next.m_protocol).append("://").append(next.m_host);
    if (port != 0)
        next.m_spec.append(':').appendInteger(port);
    if (next.m_path.length() > 0) {
        if (*pathBegin != '/')
            next.m_spec.append('/');
        next.m_spec.append(next.m_path);
    }
    if (next.m_query.length() > 0)
        next.m_spec.append('?').append(next.m_query);
    if (next.m_ref.length() > 0)
        next.m_spec.append('#').append(next.m_ref);
    *this = std::move(next);
}

int URL::getDefaultPort(WString const& protocol)
{
    return protocol.equals("http") ? 80 : 0;
}

WString& URL::encodeURIComponent(unsigned short const* text, WString& out)
{
    return encode(text, "-_.!~*()", out);
}

WString& URL::encodeURI(unsigned short const* text, WString& out)
{
    return encode(text, "-./=?_~", out);
}

WString& URL::makeLegalBookmarkName(WString& name)
{
    WString legal;
    bool inGap = false;
    // `inGap` lets only the first unit of a gap write something: "Size (mm)" becomes "Size_mm_",
    // and "(1) Size" becomes "b1_Size". An empty name stays empty.
    for (unsigned short const* c = name.value(); *c; ++c) {
        bool const kept = isLetterOrDigit(*c) || *c == '-' || *c == '.';
        if (kept)
            legal.append(*c);
        else if (!inGap)
            legal.append(legal.length() == 0 ? 'b' : '_');
        inGap = !kept;
    }
    return name = std::move(legal);
}

}
