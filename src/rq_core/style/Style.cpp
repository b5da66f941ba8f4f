/*
 * Compares, hashes and prints styles through their virtual getters, so that it works on the values
 * in force, whether own or inherited. Small functions compare single attributes, the equals() of a
 * part joins them, and Style::equals() joins the five parts. The helpers at the top decide what
 * counts as the same when a value is missing. hashCode() filters brushes and pens as the
 * comparisons do, so both must be changed together: styles that are equal have to get equal
 * hashes.
 */
#include "rq_core/style/Style.h"

#include "rq_core/style/Font.h"
#include "rq_core/style/Palette.h"
#include "rq_core/style/Pen.h"
#include "rq_core/style/TableBorderStyle.h"
#include "rq_core/util/LengthRect.h"
#include "rq_core/util/WString.h"

namespace qel {

namespace {

/// Null for a brush or pen that draws nothing.
Brush const* drawing(Brush const* brush)
{
    // A brush with UQBRUSHSTYLE_NONE becomes null here, so same() finds it equal to a missing
    // brush.
    return brush && brush->style() != UQBRUSHSTYLE_NONE ? brush : nullptr;
}
Pen const* drawing(Pen const* pen)
{
    return pen && pen->style() != UQPENSTYLE_NONE ? pen : nullptr;
}

/// Both missing, or both there and equal.
template<typename T>
bool same(T const* a, T const* b)
{
    // With exactly one null, `a == b` compares the pointers and gives false; with two nulls it
    // gives true. equals() is only reached with two objects.
    return a && b ? a->equals(*b) : a == b;
}

// sameIfSet() also passes plain values, which the pointer template can't take.
bool same(bool a, bool b)
{
    return a == b;
}
// Needed although the bool overload would accept the enum too: converted to bool, any two
// alignments other than 0 would become true and count as equal.
bool same(UQHorizAligntag a, UQHorizAligntag b)
{
    return a == b;
}

/// Set in none of the parts, or set to the same in both.
template<typename Part, typename Value>
bool sameIfSet(Part const& a, Part const& b, bool (Part::*isSet)() const, Value (Part::*get)() const)
{
    // The getters are only called when both parts have the attribute set. So a flag set to false
    // differs from one that isn't set, although both may read as false. The calls through member
    // pointers are still virtual.
    bool const isSetInA = (a.*isSet)();
    return isSetInA == (b.*isSet)() && (!isSetInA || same((a.*get)(), (b.*get)()));
}

// Null hashes to 0, so that two styles which both lack the object get the same number.
unsigned int hashOf(Object const* value)
{
    return value ? static_cast<unsigned int>(value->hashCode()) : 0;
}

// `name` brings its own equals sign.
void appendLine(String& text, char const* name, Object const& value)
{
    text.append(name).append(value.toString()).append("\n");
}

}

bool ParaStyle::equals(ParaStyle const& other) const
{
    // The chain stops at the first difference, so the later attributes may not be looked at.
    return paraLeftIndentEquals(other) && paraRightIndentEquals(other) && paraFirstIndentEquals(other) && paraSpaceBeforeEquals(other)
        && paraSpaceAfterEquals(other) && paraAlignEquals(other);
}

bool ParaStyle::paraLeftIndentEquals(ParaStyle const& other) const
{
    return same(paraLeftIndent(), other.paraLeftIndent());
}

bool ParaStyle::paraRightIndentEquals(ParaStyle const& other) const
{
    return same(paraRightIndent(), other.paraRightIndent());
}

bool ParaStyle::paraFirstIndentEquals(ParaStyle const& other) const
{
    return same(paraFirstIndent(), other.paraFirstIndent());
}

bool ParaStyle::paraSpaceBeforeEquals(ParaStyle const& other) const
{
    // Asks isParaSpaceBeforeSet() instead of testing the pointer, since a subclass can override
    // that function. When it says no in both styles, the lengths don't matter.
    return sameIfSet(*this, other, &ParaStyle::isParaSpaceBeforeSet, &ParaStyle::paraSpaceBefore);
}

bool ParaStyle::paraSpaceAfterEquals(ParaStyle const& other) const
{
    return sameIfSet(*this, other, &ParaStyle::isParaSpaceAfterSet, &ParaStyle::paraSpaceAfter);
}

bool ParaStyle::paraAlignEquals(ParaStyle const& other) const
{
    return sameIfSet(*this, other, &ParaStyle::isParaAlignSet, &ParaStyle::paraAlign);
}

bool CharStyle::equals(CharStyle const& other) const
{
    // The font has no function of its own here; its own equals() decides.
    return font().equals(other.font()) && charsetEquals(other) && textBrushEquals(other) && backgroundBrushEquals(other)
        && textPenEquals(other) && textHiddenEquals(other) && textTransparentEquals(other);
}

bool CharStyle::charsetEquals(CharStyle const& other) const
{
    // There is no is…Set() for the charset, so 0, the value without any charset, is compared like
    // the others.
    return charset() == other.charset();
}

bool CharStyle::textBrushEquals(CharStyle const& other) const
{
    return same(drawing(textBrush()), drawing(other.textBrush()));
}

bool CharStyle::backgroundBrushEquals(CharStyle const& other) const
{
    return same(drawing(backgroundBrush()), drawing(other.backgroundBrush()));
}

bool CharStyle::textPenEquals(CharStyle const& other) const
{
    return same(drawing(textPen()), drawing(other.textPen()));
}

bool CharStyle::textHiddenEquals(CharStyle const& other) const
{
    // Hidden set to false and hidden not set are different here.
    return sameIfSet(*this, other, &CharStyle::isTextHiddenSet, &CharStyle::textHidden);
}

bool CharStyle::textTransparentEquals(CharStyle const& other) const
{
    return sameIfSet(*this, other, &CharStyle::isTextTransparentSet, &CharStyle::textTransparent);
}

bool VectorStyle::equals(VectorStyle const& other) const
{
    return penEquals(other) && brushEquals(other);
}

bool VectorStyle::penEquals(VectorStyle const& other) const
{
    return same(drawing(pen()), drawing(other.pen()));
}

bool VectorStyle::brushEquals(VectorStyle const& other) const
{
    return same(drawing(brush()), drawing(other.brush()));
}

bool CellStyle::equals(CellStyle const& other) const
{
    return cellHiddenEquals(other) && cellLockedEquals(other) && cellHorizAlignEquals(other) && cellVertAlignEquals(other)
        && cellWrapEquals(other) && cellOrientationEquals(other) && cellBorderEquals(other) && cellFillEquals(other)
        && cellMarginEquals(other) && cellPaddingEquals(other);
}

bool CellStyle::cellHiddenEquals(CellStyle const& other) const
{
    return sameIfSet(*this, other, &CellStyle::isCellHiddenSet, &CellStyle::cellHidden);
}

bool CellStyle::cellLockedEquals(CellStyle const& other) const
{
    return sameIfSet(*this, other, &CellStyle::isCellLockedSet, &CellStyle::cellLocked);
}

bool CellStyle::cellHorizAlignEquals(CellStyle const& other) const
{
    // Compared as plain numbers, as there is no is…Set() for it: an alignment that isn't set
    // equals only another that isn't set.
    return cellHorizAlign() == other.cellHorizAlign();
}

bool CellStyle::cellVertAlignEquals(CellStyle const& other) const
{
    return cellVertAlign() == other.cellVertAlign();
}

bool CellStyle::cellWrapEquals(CellStyle const& other) const
{
    return sameIfSet(*this, other, &CellStyle::isCellWrapSet, &CellStyle::cellWrap);
}

bool CellStyle::cellOrientationEquals(CellStyle const& other) const
{
    return cellOrientation() == other.cellOrientation();
}

bool CellStyle::cellBorderEquals(CellStyle const& other) const
{
    return same(cellBorder(), other.cellBorder());
}

bool CellStyle::cellFillEquals(CellStyle const& other) const
{
    // Without drawing(), unlike the brushes of text and shapes: a fill with UQBRUSHSTYLE_NONE and
    // a null fill are unequal.
    return same(cellFill(), other.cellFill());
}

bool CellStyle::cellMarginEquals(CellStyle const& other) const
{
    return same(cellMargin(), other.cellMargin());
}

bool CellStyle::cellPaddingEquals(CellStyle const& other) const
{
    return same(cellPadding(), other.cellPadding());
}

bool TableStyle::equals(TableStyle const& other) const
{
    return tableBorderEquals(other) && tableMarginEquals(other) && tableAlignEquals(other);
}

bool TableStyle::tableBorderEquals(TableStyle const& other) const
{
    return same(tableBorder(), other.tableBorder());
}

bool TableStyle::tableMarginEquals(TableStyle const& other) const
{
    return same(tableMargin(), other.tableMargin());
}

bool TableStyle::tableAlignEquals(TableStyle const& other) const
{
    return tableAlign() == other.tableAlign();
}

// Builds one number for each part and then combines the five. Text transparency and the fill,
// margin and padding of cells are left out although equals() compares them. Styles that differ
// only there share a hash, which is allowed; the reverse, equal styles with different hashes,
// would break lookups in hash tables.
int Style::hashCode() const
{
    // Only the attributes that equals() compares.
    unsigned int const paragraph = combinedHash(hashOf(paraLeftIndent()), hashOf(paraRightIndent()), hashOf(paraFirstIndent()),
        isParaSpaceBeforeSet() ? hashOf(paraSpaceBefore()) : 0, isParaSpaceAfterSet() ? hashOf(paraSpaceAfter()) : 0,
        isParaAlignSet() ? paraAlign() : 0);
    // Hidden set to false and hidden not set both add 0. They collide, but equals() still tells
    // them apart.
    unsigned int const text = combinedHash(font().calculateHashCode(), charset(), hashOf(drawing(textBrush())),
        hashOf(drawing(backgroundBrush())), hashOf(drawing(textPen())), isTextHiddenSet() && textHidden());
    // drawing() is needed here because equals() takes a pen that draws nothing for none. Without
    // it two equal styles could get different hashes.
    unsigned int const vector = combinedHash(hashOf(drawing(pen())), hashOf(drawing(brush())));
    unsigned int const cell = combinedHash(isCellHiddenSet() && cellHidden(), isCellLockedSet() && cellLocked(),
        isCellWrapSet() && cellWrap(), cellHorizAlign(), cellVertAlign(), cellOrientation(), hashOf(cellBorder()));
    unsigned int const table = combinedHash(hashOf(tableBorder()), hashOf(tableMargin()), tableAlign());
    return static_cast<int>(combinedHash(paragraph, text, vector, cell, table));
}

bool Style::equals(Object const& other) const
{
    // An object of another class gives null and so counts as unequal. The call below picks the
    // overload for Style, which compares all the parts.
    auto const* style = dynamic_cast<Style const*>(&other);
    return style && equals(*style);
}

bool Style::equals(Style const& other) const
{
    // The class names must stay: a bare equals(other) would choose this very function and never
    // end.
    return CharStyle::equals(other) && ParaStyle::equals(other) && VectorStyle::equals(other) && CellStyle::equals(other)
        && TableStyle::equals(other);
}

String const& Style::toString(bool withInherited) const
{
    // The result is a reference to the buffer from getToStringBuf(), not a string that the style
    // owns.
    String& text = getToStringBuf();
    // A style with neither id nor name gets no heading. Id 16 with the name Title gives "Style
    // [0x10 'Title']"; a name without an id is shown with 0x0.
    if (styleId() != 0 || styleName()) {
        text.append("Style [0x").appendInteger(styleId(), 0, 16);
        if (styleName())
            text.append(" '").append(WString(styleName()).toString()).append("'");
        text.append("]\n");
    }
    appendLine(text, "font=", font());
    // 0 means no charset and is never printed. An inherited one only appears on request.
    if (charset() != 0 && (withInherited || !isCharsetInherited()))
        text.append("charset=0x").appendInteger(charset(), 0, 16).append("\n");

    // `value` is `auto` so that drawing() is chosen by type, for a brush or a pen. One that draws
    // nothing is left out, even if the style has it itself and so hides the one of its parent.
    auto const append = [&](char const* name, auto const* value, bool isInherited) {
        if (drawing(value) && (withInherited || !isInherited))
            appendLine(text, name, *value);
    };
    append("textBrush=", textBrush(), isTextBrushInherited());
    append("textPen=", textPen(), isTextPenInherited());
    append("backgroundbrush=", backgroundBrush(), isBackgroundBrushInherited());
    append("pen=", pen(), isPenInherited());
    append("brush=", brush(), isBrushInherited());
    return text;
}

}
