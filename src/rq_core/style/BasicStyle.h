/*
 * Keeps a value or none for each formatting attribute, and answers from its own value first and
 * from a parent otherwise. The attributes are StyleAttribute members, tied by their template
 * arguments to the getters of the style interface, so most methods here only forward to one of
 * them. Getters hand over the current parent at the call, which lets a change in the parent show
 * at once wherever this style has no value. Setters and edit calls change this style alone. Font
 * and alpha transparency differ: they are read without the parent being passed.
 */
#pragma once

#include "rq_core/style/Font.h"
#include "rq_core/style/Palette.h"
#include "rq_core/style/Pen.h"
#include "rq_core/style/StyleAttribute.h"
#include "rq_core/style/TableBorderStyle.h"
#include "rq_core/util/LengthRect.h"

#include <cstddef>
#include <memory>

namespace qel {

/// A style to fill:
///
///     BasicStyle heading(true); // black 10pt Arial on white
///     heading.editFont().setSize(16, UQLINEARUNITS_PT);
///     BasicStyle warning(false);
///     warning.setInheritFrom(&heading, false);
///     warning.setTextBrush(Brush(0x0000FF)); // red, and 16pt Arial as the heading
///
/// A style asks its parent at each call for what it has no value for. So the parent must outlive it, and must not inherit from it in turn:
/// nothing checks that. Several threads may read a style while none changes it, but only one at a time may draw with it on a GdiLayer or
/// call its toString().
class BasicStyle : public Style {
public:
    // With false nothing is set, and what the getters give depends on the parent. With true the
    // defaults are the style's own values, so they hide those of a parent that is set later with
    // `dropOwn` false: the font stays 10pt Arial even if the parent has 16pt.
    explicit BasicStyle(bool withDefaults);
    // To duplicate a style, make a new one and call copy(). That takes over attributes, but not
    // name, id or parent.
    BasicStyle(BasicStyle const&) = delete;
    BasicStyle& operator=(BasicStyle const&) = delete;
    ~BasicStyle() override;

    // Null until a name is set for the first time, and never taken from the parent. The pointer
    // leads into the style's own buffer, so it ends with the next setStyleName().
    unsigned short const* styleName() const override { return m_name.get(); }
    // 0 until setStyleId() is called. Like the name it doesn't come from the parent.
    unsigned int styleId() const override { return m_id; }
    // Here and in the getters below, inForce() gets the parent as it is now, since the attribute
    // itself doesn't store it. Don't keep the returned pointer across a change of this style or of
    // its parent.
    Palette const* palette() const override { return m_palette.inForce(m_parent); }
    bool isPaletteInherited() const override { return !m_palette.isSet(); }

    Length const* paraLeftIndent() const override { return m_paraLeftIndent.inForce(m_parent); }
    Length const* paraRightIndent() const override { return m_paraRightIndent.inForce(m_parent); }
    Length const* paraFirstIndent() const override { return m_paraFirstIndent.inForce(m_parent); }
    Length const* paraSpaceBefore() const override { return m_paraSpaceBefore.inForce(m_parent); }
    Length const* paraSpaceAfter() const override { return m_paraSpaceAfter.inForce(m_parent); }
    UQHorizAligntag paraAlign() const override { return m_paraAlign.inForce(m_parent); }
    Brush const* paraBgColor() const override { return m_paraBgColor.inForce(m_parent); }
    RectBorderStyle const* paraBorder() const override { return m_paraBorder.inForce(m_parent); }
    // Returns the member itself, as a Font looks up its parent on its own, attribute by attribute.
    // A style that sets only the font size can thus still take the font name from its parent.
    Font const& font() const override { return m_font; }
    unsigned int charset() const override { return m_charset.inForce(m_parent); }
    Brush const* textBrush() const override { return m_textBrush.inForce(m_parent); }
    Brush const* backgroundBrush() const override { return m_backgroundBrush.inForce(m_parent); }
    Pen const* textPen() const override { return m_textPen.inForce(m_parent); }
    bool textHidden() const override { return m_textHidden.inForce(m_parent); }
    bool textTransparent() const override { return m_textTransparent.inForce(m_parent); }
    UQVertAligntag baselineAlignment() const override { return m_baselineAlignment.inForce(m_parent); }
    // The parent isn't passed here: this is the value held by the style itself. A caller that
    // wants the parent's value when isAlphaTransparencyInherited() is true has to ask the parent.
    unsigned int alphaTransparency() const override { return m_alphaTransparency.value(); }
    Pen const* pen() const override { return m_pen.inForce(m_parent); }
    Brush const* brush() const override { return m_brush.inForce(m_parent); }
    bool cellHidden() const override { return m_cellHidden.inForce(m_parent); }
    bool cellLocked() const override { return m_cellLocked.inForce(m_parent); }
    UQHorizAligntag cellHorizAlign() const override { return m_cellHorizAlign.inForce(m_parent); }
    UQVertAligntag cellVertAlign() const override { return m_cellVertAlign.inForce(m_parent); }
    bool cellWrap() const override { return m_cellWrap.inForce(m_parent); }
    UQOrientationtag cellOrientation() const override { return m_cellOrientation.inForce(m_parent); }
    RectBorderStyle const* cellBorder() const override { return m_cellBorder.inForce(m_parent); }
    Brush const* cellFill() const override { return m_cellFill.inForce(m_parent); }
    LengthRect const* cellMargin() const override { return m_cellMargin.inForce(m_parent); }
    LengthRect const* cellPadding() const override { return m_cellPadding.inForce(m_parent); }
    TableBorderStyle const* tableBorder() const override { return m_tableBorder.inForce(m_parent); }
    LengthRect const* tableMargin() const override { return m_tableMargin.inForce(m_parent); }
    UQHorizAligntag tableAlign() const override { return m_tableAlign.inForce(m_parent); }

    // The only edit method that is virtual. setDefaults() goes through it, but when the
    // constructor calls setDefaults(), an override in a derived class isn't reached yet. The font
    // exists from the start, so nothing has to be copied from the parent first.
    virtual Font& editFont() { return m_font; }

    // Ask these first: after resetTextHidden(), textHidden() may still return the old value, and so may the other flags.
    bool isTextHiddenSet() const override { return m_textHidden.isInForce(m_parent); }
    // Looks at the parent too, unlike the tests for inheritance below. With a value here, this is
    // true and isTextTransparentInherited() false; with a value only in the parent, both are true;
    // with none in either, this is false and the other true.
    bool isTextTransparentSet() const override { return m_textTransparent.isInForce(m_parent); }
    bool isCellHiddenSet() const override { return m_cellHidden.isInForce(m_parent); }
    bool isCellLockedSet() const override { return m_cellLocked.isInForce(m_parent); }
    bool isCellWrapSet() const override { return m_cellWrap.isInForce(m_parent); }

    // This and the tests below ask only whether the style lacks a value of its own. They are
    // therefore true as well when there is no parent, or when the parent has no value either.
    bool isParaLeftIndentInherited() const override { return !m_paraLeftIndent.isSet(); }
    bool isParaRightIndentInherited() const override { return !m_paraRightIndent.isSet(); }
    bool isParaFirstIndentInherited() const override { return !m_paraFirstIndent.isSet(); }
    bool isParaSpaceBeforeInherited() const override { return !m_paraSpaceBefore.isSet(); }
    bool isParaSpaceAfterInherited() const override { return !m_paraSpaceAfter.isSet(); }
    bool isParaAlignInherited() const override { return !m_paraAlign.isSet(); }
    bool isParabgColorInherited() const override { return !m_paraBgColor.isSet(); }
    bool isParaBorderInherited() const override { return !m_paraBorder.isSet(); }
    bool isCharsetInherited() const override { return !m_charset.isSet(); }
    bool isTextBrushInherited() const override { return !m_textBrush.isSet(); }
    bool isBackgroundBrushInherited() const override { return !m_backgroundBrush.isSet(); }
    bool isTextPenInherited() const override { return !m_textPen.isSet(); }
    bool isTextHiddenInherited() const override { return !m_textHidden.isSet(); }
    bool isTextTransparentInherited() const override { return !m_textTransparent.isSet(); }
    bool isBaselineAlignmentInherited() const override { return !m_baselineAlignment.isSet(); }
    // True doesn't mean that alphaTransparency() returns the parent's value, because that getter
    // doesn't ask the parent.
    bool isAlphaTransparencyInherited() const override { return !m_alphaTransparency.isSet(); }
    bool isPenInherited() const override { return !m_pen.isSet(); }
    bool isBrushInherited() const override { return !m_brush.isSet(); }
    bool isCellHiddenInherited() const override { return !m_cellHidden.isSet(); }
    bool isCellLockedInherited() const override { return !m_cellLocked.isSet(); }
    bool isCellHorizAlignInherited() const override { return !m_cellHorizAlign.isSet(); }
    bool isCellVertAlignInherited() const override { return !m_cellVertAlign.isSet(); }
    bool isCellWrapInherited() const override { return !m_cellWrap.isSet(); }
    bool isCellOrientationInherited() const override { return !m_cellOrientation.isSet(); }
    bool isCellBorderInherited() const override { return !m_cellBorder.isSet(); }
    bool isCellFillInherited() const override { return !m_cellFill.isSet(); }
    bool isCellMarginInherited() const override { return !m_cellMargin.isSet(); }
    bool isCellPaddingInherited() const override { return !m_cellPadding.isSet(); }
    bool isTableBorderInherited() const override { return !m_tableBorder.isSet(); }
    bool isTableMarginInherited() const override { return !m_tableMargin.isSet(); }
    bool isTableAlignInherited() const override { return !m_tableAlign.isSet(); }

    /// Null gives an empty name.
    void setStyleName(unsigned short const* name);
    /// Latin-1.
    void setStyleName(char const* name);
    // A literal nullptr would fit both pointer overloads equally well and not compile without this
    // one. The name becomes empty, not null: styleName() then points to a terminating zero.
    void setStyleName(std::nullptr_t) { setStyleName(""); }
    // The id is stored as given, and nothing here checks that it is unique.
    void setStyleId(unsigned int id) { m_id = id; }

    // set…() keeps a copy. edit…() returns the style's own object for a change; if there is none, it is made as a copy of the one in force.
    // reset…() leaves the attribute to the parent again, and so does a number that is set to 0.
    void setPalette(Palette const& value) { m_palette.set(&value); }
    // Even a call without a change afterwards gives the style its own palette, as setDefaults()
    // uses it. To look only, call palette().
    Palette& editPalette() { return m_palette.edit(m_parent); }
    // setInheritFrom() doesn't drop the palette, so call this as well if the new parent's palette
    // shall be used.
    void resetPalette() { m_palette.clear(); }
    // The attribute takes a pointer, but the reference here means that there is a value in each
    // case. To have none, call the reset method.
    void setParaLeftIndent(Length const& value) { m_paraLeftIndent.set(&value); }
    // The copy made by the first edit cuts the tie to the parent. If the parent has 1 inch, this
    // is called, and the parent then changes to 2 inches, this style stays at 1 inch until
    // resetParaLeftIndent().
    Length& editParaLeftIndent() { return m_paraLeftIndent.edit(m_parent); }
    void resetParaLeftIndent() { m_paraLeftIndent.clear(); }
    void setParaRightIndent(Length const& value) { m_paraRightIndent.set(&value); }
    Length& editParaRightIndent() { return m_paraRightIndent.edit(m_parent); }
    void resetParaRightIndent() { m_paraRightIndent.clear(); }
    void setParaFirstIndent(Length const& value) { m_paraFirstIndent.set(&value); }
    Length& editParaFirstIndent() { return m_paraFirstIndent.edit(m_parent); }
    void resetParaFirstIndent() { m_paraFirstIndent.clear(); }
    void setParaSpaceBefore(Length const& value) { m_paraSpaceBefore.set(&value); }
    Length& editParaSpaceBefore() { return m_paraSpaceBefore.edit(m_parent); }
    void resetParaSpaceBefore() { m_paraSpaceBefore.clear(); }
    void setParaSpaceAfter(Length const& value) { m_paraSpaceAfter.set(&value); }
    Length& editParaSpaceAfter() { return m_paraSpaceAfter.edit(m_parent); }
    void resetParaSpaceAfter() { m_paraSpaceAfter.clear(); }
    // Alignments, flags and numbers are passed by value and have no edit method: to change one,
    // set it anew.
    void setParaAlign(UQHorizAligntag value) { m_paraAlign.set(value); }
    void resetParaAlign() { m_paraAlign.clear(); }
    // In spite of the different spelling, this is the attribute that paraBgColor() and
    // isParabgColorInherited() tell about.
    void setParabgCol(Brush const& value) { m_paraBgColor.set(&value); }
    Brush& editParabgCol() { return m_paraBgColor.edit(m_parent); }
    void resetParabgCol() { m_paraBgColor.clear(); }
    // An own border outlives setInheritFrom(), even with `dropOwn`. Only resetParaBorder() or
    // reset() makes room for the parent's.
    void setParaBorder(RectBorderStyle const& value) { m_paraBorder.set(&value); }
    RectBorderStyle& editParaBorder() { return m_paraBorder.edit(m_parent); }
    void resetParaBorder() { m_paraBorder.clear(); }

    // As 0 leaves the attribute to the parent, a charset numbered 0 can't be forced here against a
    // parent that has another one.
    void setCharset(unsigned int value) { m_charset.set(value); }
    void resetCharset() { m_charset.clear(); }
    void setTextBrush(Brush const& value) { m_textBrush.set(&value); }
    Brush& editTextBrush() { return m_textBrush.edit(m_parent); }
    void resetTextBrush() { m_textBrush.clear(); }
    // To have no background although the parent has one, set the own brush to null, as
    // setDefaults() does with editBackgroundBrush().setNull(). A reset would bring the parent's
    // back.
    void setBackgroundBrush(Brush const& value) { m_backgroundBrush.set(&value); }
    Brush& editBackgroundBrush() { return m_backgroundBrush.edit(m_parent); }
    void resetBackgroundBrush() { m_backgroundBrush.clear(); }
    void setTextPen(Pen const& value) { m_textPen.set(&value); }
    Pen& editTextPen() { return m_textPen.edit(m_parent); }
    void resetTextPen() { m_textPen.clear(); }
    void setTextHidden(bool value) { m_textHidden.set(value); }
    // From here on isTextHiddenInherited() is true, and isTextHiddenSet() depends on the parent
    // alone.
    void resetTextHidden() { m_textHidden.clear(); }
    void setTextTransparent(bool value) { m_textTransparent.set(value); }
    void resetTextTransparent() { m_textTransparent.clear(); }
    void setBaselineAlignment(UQVertAligntag value) { m_baselineAlignment.set(value); }
    void resetBaselineAlignment() { m_baselineAlignment.clear(); }
    void setAlphaTransparency(unsigned int value) { m_alphaTransparency.set(value); }
    // Needed in addition to setInheritFrom() with `dropOwn`, which leaves alpha transparency as it
    // is.
    void resetAlphaTransparency() { m_alphaTransparency.clear(); }

    // Separate from the text pen: this one belongs to VectorStyle and is taken over by the copy()
    // for that part, while the text pen goes with CharStyle.
    void setPen(Pen const& value) { m_pen.set(&value); }
    Pen& editPen() { return m_pen.edit(m_parent); }
    void resetPen() { m_pen.clear(); }
    // One of five separate brush attributes, beside paragraph background, text, text background
    // and cell fill. Setting one doesn't change the others.
    void setBrush(Brush const& value) { m_brush.set(&value); }
    Brush& editBrush() { return m_brush.edit(m_parent); }
    void resetBrush() { m_brush.clear(); }

    void setCellHidden(bool value) { m_cellHidden.set(value); }
    void resetCellHidden() { m_cellHidden.clear(); }
    void setCellLocked(bool value) { m_cellLocked.set(value); }
    void resetCellLocked() { m_cellLocked.clear(); }
    // The value isn't checked here, and setDefaults() passes one that is no UQHorizAligntag.
    void setCellHorizAlign(UQHorizAligntag value) { m_cellHorizAlign.set(value); }
    void resetCellHorizAlign() { m_cellHorizAlign.clear(); }
    void setCellVertAlign(UQVertAligntag value) { m_cellVertAlign.set(value); }
    void resetCellVertAlign() { m_cellVertAlign.clear(); }
    // setDefaults() doesn't set this flag, so even for a style made with defaults isCellWrapSet()
    // has to be asked before cellWrap().
    void setCellWrap(bool value) { m_cellWrap.set(value); }
    void resetCellWrap() { m_cellWrap.clear(); }
    void setCellOrientation(UQOrientationtag value) { m_cellOrientation.set(value); }
    void resetCellOrientation() { m_cellOrientation.clear(); }
    // Unlike the paragraph border, this one is dropped by setInheritFrom() with `dropOwn` if the
    // new parent has a cell border.
    void setCellBorder(RectBorderStyle const& value) { m_cellBorder.set(&value); }
    RectBorderStyle& editCellBorder() { return m_cellBorder.edit(m_parent); }
    void resetCellBorder() { m_cellBorder.clear(); }
    void setCellFill(Brush const& value) { m_cellFill.set(&value); }
    Brush& editCellFill() { return m_cellFill.edit(m_parent); }
    void resetCellFill() { m_cellFill.clear(); }
    void setCellMargin(LengthRect const& value) { m_cellMargin.set(&value); }
    // The margin is inherited as a whole. Whoever changes one side through this reference makes
    // the other sides the style's own too, with the values they had in the parent at that moment.
    LengthRect& editCellMargin() { return m_cellMargin.edit(m_parent); }
    void resetCellMargin() { m_cellMargin.clear(); }
    void setCellPadding(LengthRect const& value) { m_cellPadding.set(&value); }
    LengthRect& editCellPadding() { return m_cellPadding.edit(m_parent); }
    void resetCellPadding() { m_cellPadding.clear(); }

    // Takes a TableBorderStyle, not the RectBorderStyle of cells and paragraphs, so a border can't
    // be passed on from one to the other.
    void setTableBorder(TableBorderStyle const& value) { m_tableBorder.set(&value); }
    TableBorderStyle& editTableBorder() { return m_tableBorder.edit(m_parent); }
    void resetTableBorder() { m_tableBorder.clear(); }
    void setTableMargin(LengthRect const& value) { m_tableMargin.set(&value); }
    LengthRect& editTableMargin() { return m_tableMargin.edit(m_parent); }
    void resetTableMargin() { m_tableMargin.clear(); }
    // Independent of paragraph and cell alignment. setDefaults() leaves it alone, as it does with
    // the border and margin of tables.
    void setTableAlign(UQHorizAligntag value) { m_tableAlign.set(value); }
    void resetTableAlign() { m_tableAlign.clear(); }

    /// Resets all attributes, so that they come from the parent. Name and id stay.
    void reset();
    /// Black 10pt Arial on white.
    void setDefaults();
    /// Null removes the parent. With `dropOwn` all attributes that the new parent has are reset here, but for palette, paragraph border and
    /// alpha transparency.
    void setInheritFrom(StyledObject const* parent, bool dropOwn);

    // These take over the attributes that `source` has itself, and with `withInherited` also those that it inherits. The rest stays as it
    // is.
    void copy(Style const& source, bool withInherited);
    // A BasicStyle as `source` picks the overload for Style and so copies all parts. To copy one
    // part, cast: copy(static_cast<ParaStyle const&>(other), false) takes only the paragraph
    // attributes, border included.
    void copy(ParaStyle const& source, bool withInherited);
    // Font and alpha transparency are copied too, though charAttributes() doesn't list them.
    void copy(CharStyle const& source, bool withInherited);
    // With `withInherited` a pen that `source` only inherits becomes this style's own, so later
    // changes in the parent of `source` don't reach it.
    void copy(VectorStyle const& source, bool withInherited);
    void copy(CellStyle const& source, bool withInherited);
    void copy(TableStyle const& source, bool withInherited);

private:
    // References to the attributes of each part, and to those of all parts, but for those that setInheritFrom() never resets.
    auto paraAttributes();
    // The return types are deduced from the bodies in BasicStyle.cpp, so these methods can be
    // called only there, below their definitions.
    auto charAttributes();
    auto vectorAttributes();
    auto cellAttributes();
    auto tableAttributes();
    // Joins the five lists for reset() and setInheritFrom(). The tuple holds references, so an
    // action on it changes the members themselves.
    auto allAttributes();

    // Not owned. The font has a second link to the same parent, so change this only through
    // setInheritFrom(), which updates both.
    StyledObject const* m_parent = nullptr;
    // Owned and ended by a zero. Null means that no name was ever set, which is not the same as an
    // empty name.
    std::unique_ptr<unsigned short[]> m_name;
    unsigned int m_id = 0;
    // The template arguments name the getter and the test for inheritance, by which the attribute
    // can be read from another style. A third one, where given, names the test whether there is a
    // value at all.
    StyleAttribute<&Style::palette, &Style::isPaletteInherited> m_palette;
    StyleAttribute<&ParaStyle::paraLeftIndent, &ParaStyle::isParaLeftIndentInherited> m_paraLeftIndent;
    StyleAttribute<&ParaStyle::paraRightIndent, &ParaStyle::isParaRightIndentInherited> m_paraRightIndent;
    StyleAttribute<&ParaStyle::paraFirstIndent, &ParaStyle::isParaFirstIndentInherited> m_paraFirstIndent;
    // isParaSpaceBeforeSet() isn't overridden in this class, so for a BasicStyle the answer comes
    // from the base class.
    StyleAttribute<&ParaStyle::paraSpaceBefore, &ParaStyle::isParaSpaceBeforeInherited, &ParaStyle::isParaSpaceBeforeSet> m_paraSpaceBefore;
    StyleAttribute<&ParaStyle::paraSpaceAfter, &ParaStyle::isParaSpaceAfterInherited, &ParaStyle::isParaSpaceAfterSet> m_paraSpaceAfter;
    StyleAttribute<&ParaStyle::paraAlign, &ParaStyle::isParaAlignInherited, &ParaStyle::isParaAlignSet> m_paraAlign;
    StyleAttribute<&ParaStyle::paraBgColor, &ParaStyle::isParabgColorInherited, &ParaStyle::isParabgColorSet> m_paraBgColor;
    StyleAttribute<&ParaStyle::paraBorder, &ParaStyle::isParaBorderInherited, &ParaStyle::isParaBorderSet> m_paraBorder;
    // A Font and no StyleAttribute, so it can't stand in the lists: reset(), copy() and
    // setInheritFrom() each call it by name.
    Font m_font;
    StyleAttribute<&CharStyle::charset, &CharStyle::isCharsetInherited> m_charset;
    StyleAttribute<&CharStyle::textBrush, &CharStyle::isTextBrushInherited> m_textBrush;
    StyleAttribute<&CharStyle::backgroundBrush, &CharStyle::isBackgroundBrushInherited> m_backgroundBrush;
    StyleAttribute<&CharStyle::textPen, &CharStyle::isTextPenInherited> m_textPen;
    // A flag needs the third argument, because false is a value as good as true and can't stand
    // for none.
    StyleAttribute<&CharStyle::textHidden, &CharStyle::isTextHiddenInherited, &CharStyle::isTextHiddenSet> m_textHidden;
    StyleAttribute<&CharStyle::textTransparent, &CharStyle::isTextTransparentInherited, &CharStyle::isTextTransparentSet> m_textTransparent;
    StyleAttribute<&CharStyle::baselineAlignment, &CharStyle::isBaselineAlignmentInherited, &CharStyle::isBaselineAlignmentSet>
        m_baselineAlignment;
    // Kept out of charAttributes(), so that setInheritFrom() doesn't drop it. reset() and the
    // copy() for CharStyle therefore name it themselves.
    StyleAttribute<&CharStyle::alphaTransparency, &CharStyle::isAlphaTransparencyInherited, &CharStyle::isAlphaTransparencySet>
        m_alphaTransparency;
    StyleAttribute<&VectorStyle::pen, &VectorStyle::isPenInherited> m_pen;
    StyleAttribute<&VectorStyle::brush, &VectorStyle::isBrushInherited> m_brush;
    StyleAttribute<&CellStyle::cellHidden, &CellStyle::isCellHiddenInherited, &CellStyle::isCellHiddenSet> m_cellHidden;
    StyleAttribute<&CellStyle::cellLocked, &CellStyle::isCellLockedInherited, &CellStyle::isCellLockedSet> m_cellLocked;
    StyleAttribute<&CellStyle::cellHorizAlign, &CellStyle::isCellHorizAlignInherited> m_cellHorizAlign;
    StyleAttribute<&CellStyle::cellVertAlign, &CellStyle::isCellVertAlignInherited> m_cellVertAlign;
    StyleAttribute<&CellStyle::cellWrap, &CellStyle::isCellWrapInherited, &CellStyle::isCellWrapSet> m_cellWrap;
    StyleAttribute<&CellStyle::cellOrientation, &CellStyle::isCellOrientationInherited> m_cellOrientation;
    StyleAttribute<&CellStyle::cellBorder, &CellStyle::isCellBorderInherited> m_cellBorder;
    StyleAttribute<&CellStyle::cellFill, &CellStyle::isCellFillInherited> m_cellFill;
    StyleAttribute<&CellStyle::cellMargin, &CellStyle::isCellMarginInherited> m_cellMargin;
    StyleAttribute<&CellStyle::cellPadding, &CellStyle::isCellPaddingInherited> m_cellPadding;
    StyleAttribute<&TableStyle::tableBorder, &TableStyle::isTableBorderInherited> m_tableBorder;
    StyleAttribute<&TableStyle::tableMargin, &TableStyle::isTableMarginInherited> m_tableMargin;
    // In tableAttributes() with the two above. A new member here that is left out of the lists
    // would be passed over by reset(), copy() and `dropOwn`, with no error from the compiler.
    StyleAttribute<&TableStyle::tableAlign, &TableStyle::isTableAlignInherited> m_tableAlign;
};

}
