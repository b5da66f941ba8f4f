#pragma once

enum UQCSSAtRuletag : int;
enum UQCSSPropertytag : int;
enum UQCSSValuetag : int;

namespace qel {

class AbstractObject;
class String;

/// Writes a style sheet without knowing where the text goes; CSSWriter writes it to a stream. Rule sets don't nest; blocks close innermost
/// first.
class UQCSS {
public:
    /// The declarations of one rule set or block. Properties and values are given by identifier or as text.
    class Properties {
    public:
        virtual void add(char const* name, char const* value, bool important, char const* comment) = 0;
        virtual void add(UQCSSPropertytag property, char const* value, bool important, char const* comment) = 0;
        virtual void add(char const* name, UQCSSValuetag value, bool important, char const* comment) = 0;
        virtual void add(UQCSSPropertytag property, UQCSSValuetag value, bool important, char const* comment) = 0;
        virtual void add(char const* name, int value, bool important, char const* comment) = 0;
        virtual void add(UQCSSPropertytag property, int value, bool important, char const* comment) = 0;
        virtual void add(char const* name, float value, bool important, char const* comment) = 0;
        virtual void add(UQCSSPropertytag property, float value, bool important, char const* comment) = 0;
        /// The object writes itself if it is a Visitor, else its toCSSString() counts if it is a PropertyValue, else its toString().
        virtual void add(char const* name, AbstractObject const& value, bool important, char const* comment) = 0;
        virtual void add(UQCSSPropertytag property, AbstractObject const& value, bool important, char const* comment) = 0;
        virtual ~Properties() = default;

        /// The same without a comment.
        template<typename Property, typename Value>
        void add(Property property, Value const& value, bool important = false)
        {
            add(property, value, important, nullptr);
        }
        /// For literals such as 0.5; a float is all that is kept of them.
        template<typename Property>
        void add(Property property, double value, bool important, char const* comment)
        {
            add(property, static_cast<float>(value), important, comment);
        }
    };

    /// An object that is the value of one property.
    class PropertyValue {
    public:
        /// The text belongs to the object and holds until its next call.
        virtual String const& toCSSString() const = 0;

    protected:
        ~PropertyValue() = default;
    };

    /// An object that writes one or more whole declarations. It can only be added for properties that CSSStrings knows.
    class Visitor {
    public:
        virtual void toCSS(UQCSSPropertytag property, bool important, char const* comment, Properties& out) const = 0;

    protected:
        ~Visitor() = default;
    };

    virtual void atRule(UQCSSAtRuletag rule, char const* value, bool quoted) = 0;
    virtual void atRule(char const* name, char const* value, bool quoted) = 0;
    virtual void start_atRule(UQCSSAtRuletag rule, char const* prelude, bool quoted) = 0;
    virtual void start_atRule(char const* name, char const* prelude, bool quoted) = 0;
    virtual void end_atRule() = 0;
    virtual void charset(char const* encoding) = 0;
    virtual void import(char const* url, char const* media) = 0;
    virtual void start_media(char const* media) = 0;
    virtual void end_media() = 0;
    /// The list is good until end_page().
    virtual Properties& start_page(char const* pageSelector) = 0;
    virtual void end_page() = 0;
    virtual Properties& start_font_face() = 0;
    virtual void end_font_face() = 0;
    virtual void css_namespace(char const* prefix, char const* uri) = 0;
    virtual void ignorableWhitespace(char const* text) = 0;
    virtual void comment(char const* text) = 0;
    /// The list is good until endRuleset(), which writes it.
    virtual Properties& startRuleset(char const* selector) = 0;
    virtual void addSelector(char const* selector) = 0;
    virtual void endRuleset() = 0;
    virtual ~UQCSS() = default;
};

}
