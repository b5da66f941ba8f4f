/*
 * Turns calls into CSS text that goes to the output stream piece by piece. startRuleset(),
 * start_page() and start_font_face() hand out the same m_properties list. The caller fills it, and
 * endRuleset() or end_page() writes it and resets it for the next use. A non-empty m_text marks an
 * open rule set, and the checks rest on that. Property names pass through CSSStrings, so a known
 * one also brings the names of single browsers.
 */
#include "rq_core/io/CSSWriter.h"

#include "rq_core/io/CSSStrings.h"
#include "rq_core/io/Stream.h"
#include "rq_core/io/comment_text.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/outgoing_text.h"

#include <cstring>

namespace qel {

namespace {

void check(bool allowed, char const* message)
{
    if (!allowed)
        throw Exception(ERR_FAILED, message);
}

/// The style sheet may stand in a page, where "</style>" would end it, also in a comment.
std::string styleComment(char const* text)
{
    return separated(commentText(text), '<', '/');
}

}

char const* CSSWriter::Property::name() const
{
    return m_id != UQCSSPROPERTY_UNKNOWN ? CSSStrings::propertyToString(m_id, 0) : m_name.value();
}

void CSSWriter::Property::set(char const* name, char const* value, bool important, char const* comment)
{
    // Must be cleared because name() prefers the id: a declaration set again by name would
    // otherwise keep its old property.
    m_id = UQCSSPROPERTY_UNKNOWN;
    m_name = name;
    m_value = value;
    m_important = important;
    m_comment = comment;
}

void CSSWriter::Property::set(UQCSSPropertytag id, char const* value, bool important, char const* comment)
{
    set("", value, important, comment);
    // Has to come after the call above, which clears the id. The name stays empty, so only the id
    // keeps isEmpty() false.
    m_id = id;
}

void CSSWriter::Property::toMultilineString(String& out, bool multiLine) const
{
    if (multiLine)
        out.append('\t');
    // For color, red and important, this gives "color: red !important;" with multiLine and
    // "color:red !important;" without.
    out.append(name()).append(multiLine ? ": " : ":").append(m_value).append(m_important ? " !important;" : ";");
    if (!multiLine)
        return;
    if (m_comment.length() > 0)
        out.append(" /* ").append(styleComment(m_comment.value()).c_str()).append(" */");
    out.append('\n');
}

void CSSWriter::Properties::add(char const* name, char const* value, bool important, char const* comment)
{
    addProperty(name, value, important, comment);
}

void CSSWriter::Properties::add(UQCSSPropertytag property, char const* value, bool important, char const* comment)
{
    addProperty(property, value, important, comment);
}

void CSSWriter::Properties::add(char const* name, UQCSSValuetag value, bool important, char const* comment)
{
    addProperty(name, textOf(value), important, comment);
}

void CSSWriter::Properties::add(UQCSSPropertytag property, UQCSSValuetag value, bool important, char const* comment)
{
    addProperty(property, textOf(value), important, comment);
}

void CSSWriter::Properties::add(char const* name, int value, bool important, char const* comment)
{
    addProperty(name, textOf(value), important, comment);
}

void CSSWriter::Properties::add(UQCSSPropertytag property, int value, bool important, char const* comment)
{
    addProperty(property, textOf(value), important, comment);
}

void CSSWriter::Properties::add(char const* name, float value, bool important, char const* comment)
{
    addProperty(name, textOf(value), important, comment);
}

void CSSWriter::Properties::add(UQCSSPropertytag property, float value, bool important, char const* comment)
{
    addProperty(property, textOf(value), important, comment);
}

void CSSWriter::Properties::add(char const* name, AbstractObject const& value, bool important, char const* comment)
{
    // A visitor adds its declarations itself and needs an id for that, so its name must be a known
    // one. Any other object is added as text, also under an unknown name.
    if (!dynamic_cast<UQCSS::Visitor const*>(&value)) {
        addProperty(name, textOf(value), important, comment);
        return;
    }
    UQCSSPropertytag const property = CSSStrings::propertyFromString(name);
    if (property == UQCSSPROPERTY_UNKNOWN)
        throw IllegalArgumentException("Only defined CSS property names are allowed for UQCSS::Visitor properties");
    add(property, value, important, comment);
}

void CSSWriter::Properties::add(UQCSSPropertytag property, AbstractObject const& value, bool important, char const* comment)
{
    // The visitor gets this list and calls back into it, so one call here can add several
    // declarations or none.
    if (auto const* const visitor = dynamic_cast<UQCSS::Visitor const*>(&value))
        visitor->toCSS(property, important, comment, *this);
    else
        addProperty(property, textOf(value), important, comment);
}

char const* CSSWriter::Properties::textOf(UQCSSValuetag value)
{
    // An id without a name gives null, which is caught here before a declaration is created.
    char const* const text = CSSStrings::valueToString(value, 0);
    if (!text)
        throw IllegalArgumentException("Invalid CSS property value");
    return text;
}

char const* CSSWriter::Properties::textOf(int value)
{
    // The text is built in m_valueText, so the result holds only until the next number is
    // converted.
    m_valueText = "";
    return m_valueText.appendInteger(value).value();
}

char const* CSSWriter::Properties::textOf(float value)
{
    m_valueText = "";
    return m_valueText.appendDouble(value).value();
}

char const* CSSWriter::Properties::textOf(AbstractObject const& value)
{
    auto const* const property = dynamic_cast<UQCSS::PropertyValue const*>(&value);
    return (property ? property->toCSSString() : outgoingText(value, m_valueText)).value();
}

CSSWriter::Property* CSSWriter::Properties::createProperty()
{
    // Slots below m_used are taken, and those from m_used on are empty ones left by reset(). A new
    // slot is made only when none is left: after a rule set with three declarations, one with two
    // uses slots 0 and 1 again.
    if (m_used == m_slots.size())
        addOwned(m_slots, std::make_unique<Property>());
    return m_slots.get(m_used++);
}

void CSSWriter::Properties::addProperty(UQCSSPropertytag property, char const* value, bool important, char const* comment)
{
    createProperty()->set(property, value, important, comment);
    // Variants are numbered without gaps from 1, and the first null ends the loop. The caller's
    // comment stays with the standard name, while each variant gets its own.
    for (int variant = 1; char const* const name = CSSStrings::propertyToString(property, variant); ++variant)
        createProperty()->set(name, value, important, CSSStrings::propertyComment(property, variant));
}

void CSSWriter::Properties::addProperty(char const* name, char const* value, bool important, char const* comment)
{
    // Going through the id means that a browser's own name also brings the standard name and the
    // other variants. An unknown name, such as "--gap", is added once, just as given.
    UQCSSPropertytag const property = CSSStrings::propertyFromString(name);
    if (property != UQCSSPROPERTY_UNKNOWN)
        addProperty(property, value, important, comment);
    else
        createProperty()->set(name, value, important, comment);
}

void CSSWriter::Properties::reset()
{
    // Each used slot must be emptied, not just m_used set to 0: toMultilineString() stops at the
    // first empty slot and does not look at m_used. Old declarations would otherwise follow those
    // of a shorter rule set.
    while (m_used > 0)
        m_slots.get(--m_used)->reset();
}

void CSSWriter::Properties::toMultilineString(String& out, bool multiLine) const
{
    for (Property const* const property : m_slots) {
        if (property->isEmpty())
            break;
        property->toMultilineString(out, multiLine);
    }
}

void CSSWriter::close()
{
    m_output.close();
}

void CSSWriter::write(AbstractString<char> const& text)
{
    m_output.write(text.bytes(), text.length());
}

void CSSWriter::writeText()
{
    write(m_text);
    // Emptying the text also tells the checks that no rule set is open.
    m_text = "";
}

void CSSWriter::atRule(UQCSSAtRuletag rule, char const* value, bool quoted)
{
    atRule(CSSStrings::atRuleToString(rule, 0), value, quoted);
}

void CSSWriter::atRule(char const* name, char const* value, bool quoted)
{
    writeAtRule(name, value, quoted, either(";\n", ";"));
}

void CSSWriter::start_atRule(UQCSSAtRuletag rule, char const* prelude, bool quoted)
{
    start_atRule(CSSStrings::atRuleToString(rule, 0), prelude, quoted);
}

void CSSWriter::start_atRule(char const* name, char const* prelude, bool quoted)
{
    // A prelude that begins with a quote counts as quoted already and gets no second pair.
    bool const hasQuotes = prelude && *prelude == '"';
    writeAtRule(name, prelude, quoted && !hasQuotes, either(" {\n", "{"));
    // Counted only after the write, so a call refused within a rule set leaves the depth as it
    // was.
    ++m_depth;
}

void CSSWriter::writeAtRule(char const* name, char const* value, bool quoted, char const* end)
{
    // Selectors waiting in m_text would otherwise run into the at-rule.
    check(m_text.length() == 0, "CSSWriter: Already in a ruleset");
    char const* const quote = quoted ? "\"" : "";
    m_text.append('@').append(name);
    // A null value leaves out the blank too, as in "@font-face {". With quotes, charset and UTF-8
    // give @charset "UTF-8"; as the whole rule.
    if (value)
        m_text.append(' ').append(quote).append(value).append(quote);
    m_text.append(end);
    writeText();
}

void CSSWriter::end_atRule()
{
    // A surplus call is ignored, so no closing brace is written without an opening one.
    if (m_depth < 1)
        return;
    write(String(either("}\n", "}")));
    --m_depth;
}

void CSSWriter::import(char const* url, char const* media)
{
    // The URL brings its own form, so nothing is quoted here: url(more.css) and print give
    // "@import url(more.css) print;".
    if (media)
        atRule("import", String(url).append(' ').append(media).value(), false);
    else
        atRule("import", url, false);
}

void CSSWriter::css_namespace(char const* prefix, char const* uri)
{
    // Only the URI takes quotes, so with a prefix they are placed here by hand and atRule() must
    // add none. Prefix a and URI b give @namespace a "b"; as the rule.
    if (prefix)
        atRule("namespace", String(prefix).append(" \"").append(uri).append('"').value(), false);
    else
        atRule("namespace", uri, true);
}

UQCSS::Properties& CSSWriter::start_page(char const* pageSelector)
{
    // The opening goes out at once and leaves m_text empty. The declarations wait in m_properties
    // until end_page().
    start_atRule("page", pageSelector, false);
    return m_properties;
}

UQCSS::Properties& CSSWriter::start_font_face()
{
    start_atRule("font-face", nullptr, false);
    return m_properties;
}

void CSSWriter::end_page()
{
    // The declarations must be written before end_atRule() adds the closing brace. The list is
    // reset in between, ready for the next rule.
    m_properties.toMultilineString(m_text, m_multiLine);
    writeText();
    m_properties.reset();
    end_atRule();
}

void CSSWriter::ignorableWhitespace(char const* text)
{
    String const blanks(text);
    // strspn() counts the blanks at the start. A count below the length means that another
    // character follows, and then nothing is written.
    if (std::strspn(blanks.value(), " \t\n\r") < static_cast<std::size_t>(blanks.length()))
        throw IllegalArgumentException("Invalid whitespace character");
    write(blanks);
}

void CSSWriter::comment(char const* text)
{
    if (!m_multiLine)
        return;
    std::string const content = styleComment(text ? text : "");
    // Decided on the converted text, since that is what gets written. A text with a line break has
    // its comment marks on lines of their own.
    bool const isLong = content.find('\n') != std::string::npos;
    write(String(isLong ? "\n/*\n" : "\n/* ").append(content.c_str()).append(isLong ? "\n*/\n" : " */\n"));
}

UQCSS::Properties& CSSWriter::startRuleset(char const* selector)
{
    // The selector must not be empty: m_text would stay empty, and addSelector() and endRuleset()
    // would throw as if no rule set were open.
    check(m_text.length() == 0, "CSSWriter: Already in a ruleset");
    m_text = selector;
    return m_properties;
}

void CSSWriter::addSelector(char const* selector)
{
    check(m_text.length() > 0, "CSSWriter: Must call startRuleset before calling addSelector");
    // Selectors h1 and h2 become "h1, h2", or "h1,h2" in compact form.
    m_text.append(either(", ", ",")).append(selector);
}

void CSSWriter::endRuleset()
{
    check(m_text.length() > 0, "CSSWriter: Must call startRuleset before calling endRuleset");
    // The selectors are still in m_text, so the whole rule set goes out in one write. In compact
    // form, a single red color for h1 gives "h1{color:red;}".
    m_text.append(either(" {\n", "{"));
    m_properties.toMultilineString(m_text, m_multiLine);
    m_text.append(either("}\n", "}"));
    writeText();
    m_properties.reset();
}

}
