#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/Object.h"

namespace qel {

class Brush;
class Font;
class Length;
class LengthRect;
class Palette;
class Pen;
class RectBorderStyle;
class Style;
class TableBorderStyle;

/// An object with a style, from which other styles can inherit.
class StyledObject {
public:
    virtual ~StyledObject() = default;
    /// Never null.
    virtual Style const* style() const = 0;
};

// The parts of a style. Each getter returns the value in force: the style's own one, else that of its parent. Without any it returns null
// or 0; for a flag ask is…Set(). is…Inherited() tells whether the style has no value of its own. Comparisons look at the values in force,
// and take a brush or pen that draws nothing for none.

/// How paragraphs are laid out.
class ParaStyle {
public:
    virtual Length const* paraLeftIndent() const = 0;
    virtual Length const* paraRightIndent() const = 0;
    virtual Length const* paraFirstIndent() const = 0;
    virtual Length const* paraSpaceBefore() const = 0;
    virtual Length const* paraSpaceAfter() const = 0;
    virtual UQHorizAligntag paraAlign() const = 0;
    virtual Brush const* paraBgColor() const = 0;
    virtual RectBorderStyle const* paraBorder() const = 0;
    virtual bool isParaSpaceBeforeSet() const { return paraSpaceBefore(); }
    virtual bool isParaSpaceAfterSet() const { return paraSpaceAfter(); }
    virtual bool isParaAlignSet() const { return paraAlign() != UQHORIZALIGN_NOT_SET; }
    virtual bool isParabgColorSet() const { return paraBgColor(); }
    virtual bool isParaBorderSet() const { return paraBorder(); }
    virtual bool isParaLeftIndentInherited() const = 0;
    virtual bool isParaRightIndentInherited() const = 0;
    virtual bool isParaFirstIndentInherited() const = 0;
    virtual bool isParaSpaceBeforeInherited() const = 0;
    virtual bool isParaSpaceAfterInherited() const = 0;
    virtual bool isParaAlignInherited() const = 0;
    virtual bool isParabgColorInherited() const = 0;
    virtual bool isParaBorderInherited() const = 0;

    /// All of the following; background and border don't count.
    bool equals(ParaStyle const& other) const;
    bool paraLeftIndentEquals(ParaStyle const& other) const;
    bool paraRightIndentEquals(ParaStyle const& other) const;
    bool paraFirstIndentEquals(ParaStyle const& other) const;
    bool paraSpaceBeforeEquals(ParaStyle const& other) const;
    bool paraSpaceAfterEquals(ParaStyle const& other) const;
    bool paraAlignEquals(ParaStyle const& other) const;

protected:
    ~ParaStyle() = default;
};

/// How text looks.
class CharStyle {
public:
    /// The font has an is…Set() and is…Inherited() for each of its attributes.
    virtual Font const& font() const = 0;
    virtual unsigned int charset() const = 0;
    virtual Brush const* textBrush() const = 0;
    virtual Brush const* backgroundBrush() const = 0;
    /// The outline of the letters.
    virtual Pen const* textPen() const = 0;
    virtual bool textHidden() const = 0;
    virtual bool textTransparent() const = 0;
    virtual UQVertAligntag baselineAlignment() const = 0;
    /// The only attribute that never comes from a parent.
    virtual unsigned int alphaTransparency() const = 0;
    virtual bool isTextHiddenSet() const = 0;
    virtual bool isTextTransparentSet() const = 0;
    virtual bool isBaselineAlignmentSet() const { return baselineAlignment() != UQVERTALIGN_NOT_SET; }
    virtual bool isAlphaTransparencySet() const { return alphaTransparency() != 0; }
    virtual bool isCharsetInherited() const = 0;
    virtual bool isTextBrushInherited() const = 0;
    virtual bool isBackgroundBrushInherited() const = 0;
    virtual bool isTextPenInherited() const = 0;
    virtual bool isTextHiddenInherited() const = 0;
    virtual bool isTextTransparentInherited() const = 0;
    virtual bool isBaselineAlignmentInherited() const = 0;
    virtual bool isAlphaTransparencyInherited() const = 0;

    /// The fonts and all of the following; baseline and alpha transparency don't count.
    bool equals(CharStyle const& other) const;
    bool charsetEquals(CharStyle const& other) const;
    bool textBrushEquals(CharStyle const& other) const;
    bool backgroundBrushEquals(CharStyle const& other) const;
    bool textPenEquals(CharStyle const& other) const;
    bool textHiddenEquals(CharStyle const& other) const;
    bool textTransparentEquals(CharStyle const& other) const;

protected:
    ~CharStyle() = default;
};

/// How shapes are drawn.
class VectorStyle {
public:
    virtual Pen const* pen() const = 0;
    virtual Brush const* brush() const = 0;
    virtual bool isPenInherited() const = 0;
    virtual bool isBrushInherited() const = 0;

    bool equals(VectorStyle const& other) const;
    bool penEquals(VectorStyle const& other) const;
    bool brushEquals(VectorStyle const& other) const;

protected:
    ~VectorStyle() = default;
};

/// How the cells of a table look.
class CellStyle {
public:
    virtual bool cellHidden() const = 0;
    virtual bool cellLocked() const = 0;
    /// A BasicStyle with defaults has 5, which is no UQHorizAligntag: expect it in a `switch`.
    virtual UQHorizAligntag cellHorizAlign() const = 0;
    virtual UQVertAligntag cellVertAlign() const = 0;
    virtual bool cellWrap() const = 0;
    virtual UQOrientationtag cellOrientation() const = 0;
    virtual RectBorderStyle const* cellBorder() const = 0;
    virtual Brush const* cellFill() const = 0;
    virtual LengthRect const* cellMargin() const = 0;
    virtual LengthRect const* cellPadding() const = 0;
    virtual bool isCellHiddenSet() const = 0;
    virtual bool isCellLockedSet() const = 0;
    virtual bool isCellWrapSet() const = 0;
    virtual bool isCellHiddenInherited() const = 0;
    virtual bool isCellLockedInherited() const = 0;
    virtual bool isCellHorizAlignInherited() const = 0;
    virtual bool isCellVertAlignInherited() const = 0;
    virtual bool isCellWrapInherited() const = 0;
    virtual bool isCellOrientationInherited() const = 0;
    virtual bool isCellBorderInherited() const = 0;
    virtual bool isCellFillInherited() const = 0;
    virtual bool isCellMarginInherited() const = 0;
    virtual bool isCellPaddingInherited() const = 0;

    bool equals(CellStyle const& other) const;
    bool cellHiddenEquals(CellStyle const& other) const;
    bool cellLockedEquals(CellStyle const& other) const;
    bool cellHorizAlignEquals(CellStyle const& other) const;
    bool cellVertAlignEquals(CellStyle const& other) const;
    bool cellWrapEquals(CellStyle const& other) const;
    bool cellOrientationEquals(CellStyle const& other) const;
    bool cellBorderEquals(CellStyle const& other) const;
    /// Here a fill that draws nothing differs from none.
    bool cellFillEquals(CellStyle const& other) const;
    bool cellMarginEquals(CellStyle const& other) const;
    bool cellPaddingEquals(CellStyle const& other) const;

protected:
    ~CellStyle() = default;
};

/// How a whole table looks.
class TableStyle {
public:
    virtual TableBorderStyle const* tableBorder() const = 0;
    virtual LengthRect const* tableMargin() const = 0;
    virtual UQHorizAligntag tableAlign() const = 0;
    virtual bool isTableBorderInherited() const = 0;
    virtual bool isTableMarginInherited() const = 0;
    virtual bool isTableAlignInherited() const = 0;

    bool equals(TableStyle const& other) const;
    bool tableBorderEquals(TableStyle const& other) const;
    bool tableMarginEquals(TableStyle const& other) const;
    bool tableAlignEquals(TableStyle const& other) const;

protected:
    ~TableStyle() = default;
};

/// Everything that says how a piece of content looks. This interface is for reading; BasicStyle is the class to fill.
class Style : public Object2,
              public StyledObject,
              public ParaStyle,
              public CharStyle,
              public VectorStyle,
              public CellStyle,
              public TableStyle {
public:
    /// Computed anew each time, since parents may change.
    int hashCode() const override;
    bool equals(Object const& other) const override;
    /// The values in force.
    String const& toString() const override { return toString(true); }

    /// UTF-16; null for a style without a name.
    virtual unsigned short const* styleName() const = 0;
    virtual unsigned int styleId() const = 0;
    /// Null when none is in force.
    virtual Palette const* palette() const = 0;
    virtual bool isPaletteInherited() const = 0;
    /// The style itself, so that others can inherit from it.
    Style const* style() const override { return this; }

    /// All five parts. Name, id and palette don't count.
    bool equals(Style const& other) const;
    bool equals(ParaStyle const& other) const { return ParaStyle::equals(other); }
    bool equals(CharStyle const& other) const { return CharStyle::equals(other); }
    bool equals(VectorStyle const& other) const { return VectorStyle::equals(other); }
    bool equals(CellStyle const& other) const { return CellStyle::equals(other); }
    bool equals(TableStyle const& other) const { return TableStyle::equals(other); }
    /// Name, font, brushes and pens, one a line. Without `withInherited` only those that the style has itself, and the font.
    String const& toString(bool withInherited) const;
};

}
