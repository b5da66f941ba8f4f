#include "rq_core/io/HTMLOutputStream.h"

#include "rq_core/io/Closing.h"
#include "rq_core/util/Exception.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace qel {

namespace {

/// HTML 4.01, 7.2.
constexpr char const* DOCTYPE = "<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\">";

/// Elements that never have content or an end tag. Only these can end with "/>": for all others browsers read it as ">".
constexpr std::string_view VOID_ELEMENTS[] = {"area", "base", "basefont", "bgsound", "br", "col", "command", "embed", "frame", "hr", "img",
    "input", "isindex", "keygen", "link", "meta", "param", "source", "spacer", "track", "wbr"};

bool isVoidElement(std::string_view name)
{
    auto const isSameLetter = [](char a, char b) { return (a | 0x20) == b; };
    return std::ranges::any_of(VOID_ELEMENTS, [&](std::string_view other) { return std::ranges::equal(name, other, isSameLetter); });
}

/// HTML 4.01, 5.3.2.
void appendEscaped(String& out, char const* text, bool isAttribute)
{
    for (; text && *text; ++text) {
        if (*text == '&')
            out.append("&amp;");
        else if (*text == '"' && isAttribute)
            out.append("&quot;");
        else if (*text == '<') // in an attribute, too: its text could end a "noscript" around it
            out.append("&lt;");
        else if (*text == '>' && !isAttribute)
            out.append("&gt;");
        else
            out.append(*text);
    }
}

}

HTMLOutputStream::~HTMLOutputStream()
{
    quietly([this] { HTMLOutputStream::flush(); });
}

void HTMLOutputStream::close()
{
    if (std::exchange(m_isOpen, false))
        closeAfter([this] { m_target->flush(); }, *m_target);
}

void HTMLOutputStream::flush()
{
    if (m_isOpen)
        m_target->flush();
}

void HTMLOutputStream::write(int byte)
{
    finishBeginTag();
    m_target->write(byte);
}

void HTMLOutputStream::write(unsigned char const* data, int count)
{
    finishBeginTag();
    m_target->write(data, count);
}

void HTMLOutputStream::beginHead()
{
    check(m_state == START, "beginHead");
    put(DOCTYPE);
    m_state = IN_HEAD;
    beginTag("html");
    beginTag("head");
}

void HTMLOutputStream::endHead()
{
    check(m_state == IN_HEAD, "endHead");
    endTag("head");
    m_state = AFTER_HEAD;
}

void HTMLOutputStream::beginBody()
{
    check(m_state == AFTER_HEAD, "beginBody");
    m_state = IN_BODY;
    beginTag("body");
}

void HTMLOutputStream::endBody()
{
    check(m_state == IN_BODY, "endBody");
    endTag("body");
    m_state = AFTER_BODY;
}

void HTMLOutputStream::beginTag(char const* name)
{
    finishBeginTag();
    check(m_state == IN_HEAD || m_state == IN_BODY, "beginTag");
    put("<");
    put(name);
    m_state = m_state == IN_HEAD ? HEAD_TAG : BODY_TAG;
}

void HTMLOutputStream::writeAttribute(char const* name, char const* value)
{
    check(isInTag(), "writeAttribute");
    String text(" ");
    text.append(name).append("=\"");
    appendEscaped(text, value, true);
    text.append('"');
    put(text.value(), text.length());
}

void HTMLOutputStream::finishBeginTag()
{
    if (!isInTag())
        return;
    put(">");
    m_state = m_state == HEAD_TAG ? IN_HEAD : IN_BODY;
}

void HTMLOutputStream::endTag(char const* name)
{
    if (isInTag() && isVoidElement(name)) {
        put("/>");
        m_state = m_state == HEAD_TAG ? IN_HEAD : IN_BODY;
        return;
    }
    finishBeginTag();
    put("</");
    put(name);
    put(">");
}

void HTMLOutputStream::writeTag(char const* name)
{
    beginTag(name);
    endTag(name);
}

void HTMLOutputStream::writeText(char const* text)
{
    finishBeginTag();
    String escaped;
    appendEscaped(escaped, text, false);
    put(escaped.value(), escaped.length());
}

void HTMLOutputStream::writeTaggedText(char const* tag, char const* text)
{
    beginTag(tag);
    writeText(text);
    endTag(tag);
}

void HTMLOutputStream::writeRawText(char const* text)
{
    put(text);
}

void HTMLOutputStream::put(char const* text, int length)
{
    if (length < 0)
        length = String::lengthOf(text);
    if (length > 0)
        m_target->write(reinterpret_cast<unsigned char const*>(text), length);
}

void HTMLOutputStream::check(bool allowed, char const* operation)
{
    if (!allowed)
        throw Exception(ERR_INVALID_ARGUMENT, String("Invalid context for HTMLOutputStream::").append(operation).append("()"));
}

}
