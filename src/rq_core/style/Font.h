#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/style/StyleProperty.h"
#include "rq_core/util/Array.h"
#include "rq_core/util/Length.h"
#include "rq_core/util/SettableValue.h"
#include "rq_core/util/WString.h"

#include <cstddef>

namespace qel {

class Style;
class StyledObject;

/// The font of a style:
///
///     Font font;
///     font.setName("Liberation Sans");
///     font.setSize(12, UQLINEARUNITS_PT);
///     font.setWeight(UQFONTWEIGHT_BOLD);
///
/// An attribute that isn't set here comes from the font of the parent, an object with a style of its own, and so on. Where no font sets it,
/// it has a default. The parent is not owned. It must not inherit from this font in turn: nothing checks that.
class Font : public StyleProperty {
public:
    /// 10pt.
    static Length const& s_defaultSize;

    Font() = default;
    /// The copy has no parent: what `other` inherits is set in it.
    Font(Font const& other)
        : Font()
    {
        copy(other, true);
    }
    /// Takes over all attributes that are set in `other` or inherited there, and resets the rest. The parent stays. The native object is
    /// shared: only stock fonts have one, and a font draws text on a layer only with it. The copy constructor leaves it out.
    Font& operator=(Font const& other);
    ~Font() override;

    /// Compares the values in force, inherited ones included. Upper and lower case in names are equal.
    bool equals(Font const& other) const;
    bool equals(Object const& other) const override;
    /// A text for logs: "12pt 'Arial'; style=Normal; weight=700". For style sheets write the values one by one, and the name with
    /// CSSFontStack.
    String const& toString() const override;
    /// The hash of the values in force now. hashCode() keeps its result until this font changes, whatever happens to the parent.
    unsigned int calculateHashCode() const override;

    // The values in force. References are good until any font up the chain changes.

    virtual WString const& name() const { return m_name.length() > 0 || !m_parent ? m_name : parentFont().name(); }
    virtual Length const& size() const { return inForce(m_size, &Font::size); }
    virtual int id() const { return inForce(m_id, &Font::id); }
    virtual UQFontStyletag style() const { return inForce(m_style, &Font::style); }
    virtual UQFontWeighttag weight() const { return inForce(m_weight, &Font::weight); }
    virtual int escapement() const { return inForce(m_escapement, &Font::escapement); }
    virtual int orientation() const { return inForce(m_orientation, &Font::orientation); }
    /// All decorations in a word: see isTextDecorationFlagSet().
    virtual unsigned int textDecoration() const { return inForce(m_textDecoration, &Font::textDecoration); }
    virtual UQTextTransformtag textTransform() const { return inForce(m_textTransform, &Font::textTransform); }
    /// Asks this font alone, not the parent.
    virtual bool isTextDecorationFlagSet(UQTextDecorationtag decoration) const;
    virtual UQVertAligntag vertAlign() const { return inForce(m_vertAlign, &Font::vertAlign); }

    // Whether this font or one up the chain sets the attribute.

    virtual bool isNameSet() const { return name().length() > 0; }
    virtual bool isSizeSet() const { return isInForce(m_size, &Font::isSizeSet); }
    virtual bool isIdSet() const { return isInForce(m_id, &Font::isIdSet); }
    virtual bool isStyleSet() const { return isInForce(m_style, &Font::isStyleSet); }
    virtual bool isWeightSet() const { return isInForce(m_weight, &Font::isWeightSet); }
    virtual bool isEscapementSet() const { return isInForce(m_escapement, &Font::isEscapementSet); }
    virtual bool isOrientationSet() const { return isInForce(m_orientation, &Font::isOrientationSet); }
    virtual bool isTextDecorationSet() const { return isInForce(m_textDecoration, &Font::isTextDecorationSet); }
    virtual bool isTextTransformSet() const { return isInForce(m_textTransform, &Font::isTextTransformSet); }
    virtual bool isVertAlignSet() const { return isInForce(m_vertAlign, &Font::isVertAlignSet); }

    // Whether this font leaves the attribute to its parent, if it has one.

    virtual bool isNameInherited() const { return m_name.length() == 0; }
    virtual bool isSizeInherited() const { return !m_size.isSet(); }
    virtual bool isIdInherited() const { return !m_id.isSet(); }
    virtual bool isStyleInherited() const { return !m_style.isSet(); }
    virtual bool isWeightInherited() const { return !m_weight.isSet(); }
    virtual bool isEscapementInherited() const { return !m_escapement.isSet(); }
    virtual bool isOrientationInherited() const { return !m_orientation.isSet(); }
    virtual bool isTextDecorationInherited() const { return !m_textDecoration.isSet(); }
    virtual bool isTextTransformInherited() const { return !m_textTransform.isSet(); }
    virtual bool isVertAlignInherited() const { return !m_vertAlign.isSet(); }

    /// In twips (1/20 pt), never negative. A pixel is 1/96 in, an em 7.5 pt; other relative units give 0.
    int absSize() const;
    /// Whether `word` has the decoration. UQTEXTDECORATION_NONE and UQTEXTDECORATION_UNDERLINE are only found when they are alone: text
    /// that is underlined and overlined counts as overlined. To see its underline, test the bit `1 << UQTEXTDECORATION_UNDERLINE` yourself.
    static bool isTextDecorationFlagSet(unsigned int word, UQTextDecorationtag decoration);

    /// 8-bit names are Latin-1. With an empty name or null the font inherits that of the parent.
    void setName(char const* name);
    void setName(String const& name) { setName(WString(name)); }
    void setName(WString const& name);
    void setName(unsigned short const* name);
    void setName(std::nullptr_t) { resetName(); }
    void setSize(Length const& size) { change(m_size, size); }
    void setSize(float value, UQLinearUnitstag unit) { setSize(Length(value, unit)); }
    void setId(int id) { change(m_id, id); }
    void setStyle(UQFontStyletag style) { change(m_style, style); }
    void setWeight(UQFontWeighttag weight) { change(m_weight, weight); }
    void setEscapement(int angle) { change(m_escapement, angle); }
    void setOrientation(int angle) { change(m_orientation, angle); }
    /// A word of bits, `1 << UQTEXTDECORATION_OVERLINE` and so on.
    void setTextDecorationFlags(unsigned int word) { change(m_textDecoration, word); }
    /// Switches a decoration on, or off with `on` 0. Those of the parent no longer count then. UQTEXTDECORATION_NONE and
    /// UQTEXTDECORATION_UNDERLINE replace all that were there. To switch off an underline beside others, clear its bit with
    /// setTextDecorationFlags().
    void setTextDecoration(UQTextDecorationtag decoration, unsigned int on);
    void setTextTransform(UQTextTransformtag transform) { change(m_textTransform, transform); }
    void setVertAlign(UQVertAligntag align) { change(m_vertAlign, align); }

    void resetName();
    void resetSize() { reset(m_size, s_defaultSize); }
    void resetId() { reset(m_id, 0); }
    void resetStyle() { reset(m_style, UQFONTSTYLE_NORMAL); }
    void resetWeight() { reset(m_weight, UQFONTWEIGHT_NORMAL); }
    void resetEscapement() { reset(m_escapement, 0); }
    void resetOrientation() { reset(m_orientation, 0); }
    void resetTextDecoration() { reset(m_textDecoration, 0u); }
    void resetTextTransform() { reset(m_textTransform, UQTEXTTRANSFORM_NONE); }
    void resetVertAlign() { reset(m_vertAlign, UQVERTALIGN_NOT_SET); }
    void reset();

    /// The parent's style, or null.
    Style const* inheritFromStyle() const;
    /// Null removes the parent. With `dropOwn` all that a new parent sets is reset here.
    void setInheritFrom(StyledObject const* parent, bool dropOwn);
    /// Takes over the attributes that `source` sets itself, and with `withInherited` also those that it inherits. The rest stays as it is.
    void copy(Font const& source, bool withInherited);

private:
    Font const& parentFont() const;

    template<typename T, typename Result>
    Result inForce(SettableValue<T> const& own, Result (Font::*get)() const) const
    {
        return own.isSet() || !m_parent ? own.value() : (parentFont().*get)();
    }
    template<typename T>
    bool isInForce(SettableValue<T> const& own, bool (Font::*isSet)() const) const
    {
        return own.isSet() || (m_parent && (parentFont().*isSet)());
    }
    template<typename T>
    void change(SettableValue<T>& own, T const& value)
    {
        if (own.isSet() && sameElement(own.value(), value))
            return;
        own.set(value);
        objectChanged();
    }
    template<typename T>
    void reset(SettableValue<T>& own, T const& preset)
    {
        own = SettableValue<T>(preset);
        objectChanged();
    }

    StyledObject const* m_parent = nullptr;
    WString m_name;
    SettableValue<Length> m_size{s_defaultSize};
    SettableValue<int> m_id;
    SettableValue<UQFontStyletag> m_style{UQFONTSTYLE_NORMAL};
    SettableValue<UQFontWeighttag> m_weight{UQFONTWEIGHT_NORMAL};
    SettableValue<int> m_escapement;
    SettableValue<int> m_orientation;
    SettableValue<unsigned int> m_textDecoration;
    SettableValue<UQTextTransformtag> m_textTransform{UQTEXTTRANSFORM_NONE};
    SettableValue<UQVertAligntag> m_vertAlign;
};

}
