#pragma once

#include "rq_core/iface/UQCSS.h"
#include "rq_core/io/CSSStrings.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/String.h"

namespace qel {

class OutputStream;

/// Writes a style sheet.
///
///     #include "rq_core/io/FileStreams.h"
///
///     FileOutputStream output("page.css");
///     CSSWriter css(output, true);
///     UQCSS::Properties& heading = css.startRuleset("h1");
///     heading.add("color", "red");
///     heading.add(UQCSSPROPERTY_MARGIN, 0);
///     css.endRuleset();
///     css.close();
///
/// Names and values are written as they are, without a check, and a WString in UTF-8. Where browsers have names of their own for a
/// property, those are written as well: "transform" is followed by "-webkit-transform" and others.
///
/// Within a rule set, at-rules and other rule sets throw code 18 and write nothing, and so does endRuleset() without one. Nothing else is
/// checked: a page or font face that hasn't ended loses its declarations to the next rule set.
class CSSWriter : public UQCSS {
public:
    /// One declaration. Its property is given by id or, with an id of 0, by name.
    class Property {
    public:
        /// Null when the id is unknown.
        char const* name() const;
        void set(char const* name, char const* value, bool important, char const* comment);
        void set(UQCSSPropertytag id, char const* value, bool important, char const* comment);
        void reset() { set("", "", false, ""); }
        bool isEmpty() const { return m_id == UQCSSPropertytag{} && m_name.length() == 0; }

        // Both append to `out`. The comment is written with `multiLine` only.
        void toString(String& out) const { toMultilineString(out, false); }
        void toMultilineString(String& out, bool multiLine) const;

    private:
        UQCSSPropertytag m_id{};
        String m_name;
        String m_value;
        bool m_important = false;
        String m_comment;
    };

    /// The declarations of a rule set.
    ///
    /// A Font can't be the value of a property: its description would be written. Add its parts, such as
    /// add(UQCSSPROPERTY_FONT_SIZE, font.size()); CSSFontStack::fontFamilyToFontStack() writes the family.
    class Properties : public UQCSS::Properties {
    public:
        using UQCSS::Properties::add;
        void add(char const* name, char const* value, bool important, char const* comment) override;
        void add(UQCSSPropertytag property, char const* value, bool important, char const* comment) override;
        void add(char const* name, UQCSSValuetag value, bool important, char const* comment) override;
        void add(UQCSSPropertytag property, UQCSSValuetag value, bool important, char const* comment) override;
        void add(char const* name, int value, bool important, char const* comment) override;
        void add(UQCSSPropertytag property, int value, bool important, char const* comment) override;
        void add(char const* name, float value, bool important, char const* comment) override;
        void add(UQCSSPropertytag property, float value, bool important, char const* comment) override;
        void add(char const* name, AbstractObject const& value, bool important, char const* comment) override;
        void add(UQCSSPropertytag property, AbstractObject const& value, bool important, char const* comment) override;

        /// A new declaration, which you must set. It belongs to the list, which uses it again after reset().
        Property* createProperty();
        /// Also adds the names that single browsers have for the property, each with the browsers as its comment.
        void addProperty(UQCSSPropertytag property, char const* value, bool important, char const* comment);
        /// Does the same if the name is known; the name of a single browser will do.
        void addProperty(char const* name, char const* value, bool important, char const* comment);
        void reset();
        bool hasProperties() const { return m_slots.size() > 0 && !m_slots.get(0)->isEmpty(); }

        // Both append to `out`. The first declaration with an empty name ends the list.
        void toString(String& out) const { toMultilineString(out, false); }
        void toMultilineString(String& out, bool multiLine) const;

    private:
        static char const* textOf(UQCSSValuetag value);
        char const* textOf(int value);
        char const* textOf(float value);
        char const* textOf(AbstractObject const& value);

        OwningList<Property> m_slots;
        int m_used = 0;
        String m_valueText;
    };

    /// With `multiLine` every declaration has its line, and comments are written; else the text is as short as possible. The stream stays
    /// the caller's.
    CSSWriter(OutputStream& output, bool multiLine)
        : m_output(output)
        , m_multiLine(multiLine)
    {
    }
    CSSWriter(CSSWriter const&) = delete;
    CSSWriter& operator=(CSSWriter const&) = delete;

    /// Closes the stream. A rule set that has not ended is lost.
    void close();

    void atRule(UQCSSAtRuletag rule, char const* value, bool quoted) override;
    void atRule(char const* name, char const* value, bool quoted) override;
    void start_atRule(UQCSSAtRuletag rule, char const* prelude, bool quoted) override;
    void start_atRule(char const* name, char const* prelude, bool quoted) override;
    void end_atRule() override;
    void charset(char const* encoding) override { atRule("charset", encoding, true); }
    /// Write `url` as "url(more.css)" or with quotes of its own.
    void import(char const* url, char const* media) override;
    void start_media(char const* media) override { start_atRule("media", media, false); }
    void end_media() override { end_atRule(); }
    UQCSS::Properties& start_page(char const* pageSelector) override;
    void end_page() override;
    UQCSS::Properties& start_font_face() override;
    void end_font_face() override { end_page(); }
    void css_namespace(char const* prefix, char const* uri) override;
    void ignorableWhitespace(char const* text) override;
    void comment(char const* text) override;
    UQCSS::Properties& startRuleset(char const* selector) override;
    void addSelector(char const* selector) override;
    void endRuleset() override;

private:
    char const* either(char const* multiLine, char const* compact) const { return m_multiLine ? multiLine : compact; }
    void writeAtRule(char const* name, char const* value, bool quoted, char const* end);
    void writeText();
    void write(AbstractString<char> const& text);

    OutputStream& m_output;
    bool m_multiLine;
    /// What is written next. Between calls it holds the selectors of the open rule set, and nothing when there is none.
    String m_text;
    Properties m_properties;
    int m_depth = 0;
};

}
