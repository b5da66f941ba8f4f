/*
 * Holds the look of a line, takes it from document records, compares it with them and writes it as
 * CSS. A record's style word is split by masks, and its colour goes through the palette if there
 * is one, so the pen itself stores a plain colour. The setPen() variants fill the brush first and
 * end in setLine(), which stores the other values and reports the change once. The heads are owned
 * by the pen, and null stands for none.
 */
#include "rq_core/style/Pen.h"

#include "rq_core/io/CSSStrings.h"
#include "rq_core/style/Palette.h"
#include "rq_core/util/EnumText.h"

#include <iterator>

namespace qel {

namespace {

/// By style: the lengths of dashes and gaps in turn, in widths of the pen.
constexpr char const* DASHES[] = {"", "55", "13", "5313", "531313"};

// The parts of a record's style word.

UQPenStyletag styleOf(SOLOGPENtag const& record)
{
    // The three masks read separate bits of one word and don't shift them down, so the enum
    // constants must lie at the same places. A style word of 0x2102 gives style 2, endcap 0x100
    // and join 0x2000.
    return static_cast<UQPenStyletag>(record.style & 0xF);
}

UQPenEndcaptag endcapOf(SOLOGPENtag const& record)
{
    return static_cast<UQPenEndcaptag>(record.style & 0xF00);
}

UQPenJointag joinOf(SOLOGPENtag const& record)
{
    return static_cast<UQPenJointag>(record.style & 0xF000);
}

unsigned int resolved(unsigned int color, Palette const* palette)
{
    return palette ? palette->resolveColor(color) : color;
}

std::unique_ptr<LineEndStyle> copyOf(LineEndStyle const* head)
{
    return head ? std::make_unique<LineEndStyle>(*head) : nullptr;
}

bool sameHead(LineEndStyle const* a, LineEndStyle const* b)
{
    if (a && b)
        return a->equals(*b);
    // A missing head and one of kind 0 mean the same. Two existing heads are compared in full
    // above.
    return (!a || a->kind() == 0) && (!b || b->kind() == 0);
}

}

Pen::Pen(unsigned int color, unsigned char alpha)
    : m_width(1)
    , m_height(1)
    , m_brush(color, alpha)
    , m_style(UQPENSTYLE_SOLID)
{
}

// The heads are in unique_ptrs, so they need copies of their own here and the constructor can't be
// defaulted.
Pen::Pen(Pen const& other)
    : AbstractObject()
    , Object()
    , StyleProperty(other)
    , Visitor()
    , m_width(other.m_width)
    , m_height(other.m_height)
    , m_brush(other.m_brush)
    , m_style(other.m_style)
    , m_endcap(other.m_endcap)
    , m_join(other.m_join)
    , m_lineBegin(copyOf(other.lineBegin()))
    , m_lineEnd(copyOf(other.lineEnd()))
    , m_vectorDrawMode(other.m_vectorDrawMode)
    , m_shapeRendering(other.m_shapeRendering)
{
}

Pen& Pen::operator=(Pen const& other)
{
    if (&other == this)
        return *this;
    // The heads are copied before any member changes, so a failed allocation here leaves the pen
    // as it was. setLine() comes last because it reports the change, which must cover the brush,
    // heads and modes too.
    auto lineBegin = copyOf(other.lineBegin());
    auto lineEnd = copyOf(other.lineEnd());
    m_brush = other.m_brush;
    m_lineBegin = std::move(lineBegin);
    m_lineEnd = std::move(lineEnd);
    m_vectorDrawMode = other.m_vectorDrawMode;
    m_shapeRendering = other.m_shapeRendering;
    setLine(other.m_width, other.m_height, other.m_style, other.m_endcap, other.m_join);
    return *this;
}

bool Pen::equals(Pen const& other) const
{
    return m_width == other.m_width && m_height == other.m_height && m_style == other.m_style && m_endcap == other.m_endcap
        && m_join == other.m_join && m_vectorDrawMode == other.m_vectorDrawMode && m_shapeRendering == other.m_shapeRendering
        && m_brush.equals(other.m_brush) && sameHead(lineBegin(), other.lineBegin()) && sameHead(lineEnd(), other.lineEnd());
}

bool Pen::equals(Object const& other) const
{
    auto const* const pen = dynamic_cast<Pen const*>(&other);
    return pen && (pen == this || equals(*pen));
}

bool Pen::equals(SOLOGPENtag const& record, Palette const* palette) const
{
    // The record is decoded just as setPen() does it, with the colour resolved before the
    // comparison. Bits of the style word outside the three masks are ignored.
    return m_width == static_cast<int>(record.width) && m_height == static_cast<int>(record.height) && m_style == styleOf(record)
        && m_endcap == endcapOf(record) && m_join == joinOf(record) && m_brush.style() == UQBRUSHSTYLE_SOLID
        && m_brush.solidColor() == resolved(record.color, palette);
}

bool Pen::equals(SOLOGPENEXtag const& record, Palette const* palette) const
{
    return equals(record.pen, palette) && m_brush.foregroundAlpha() == record.transparency;
}

String const& Pen::toString() const
{
    String& text = getToStringBuf();
    // Without a style the width and brush don't matter, so they are left out of the text.
    if (m_style == UQPENSTYLE_NONE)
        return text << m_style;
    text.appendInteger(m_width).append("lu ") << m_style;
    return text.append(" ").append(m_brush.toString());
}

void Pen::removeSysData()
{
    StyleProperty::removeSysData();
    m_brush.removeSysData();
}

unsigned int Pen::calculateHashCode() const
{
    auto const hashOf = [](LineEndStyle const* head) { return head ? head->hashcode() : 0; };
    return combinedHash(m_vectorDrawMode, m_shapeRendering, m_style, m_endcap, m_join, m_width, m_height, m_brush.hashCode(),
        hashOf(lineBegin()), hashOf(lineEnd()));
}

void Pen::toCSS(UQCSSPropertytag property, bool important, char const* comment, UQCSS::Properties& out) const
{
    if (m_brush.style() != UQBRUSHSTYLE_SOLID)
        return;
    // The pen's own colour must not be written here, since a pen without a style draws nothing. A
    // fresh brush writes the property in its place.
    if (m_style == UQPENSTYLE_NONE) {
        Brush().toCSS(property, important, comment, out);
        return;
    }
    out.add(property, RGBColor(m_brush.solidColor()), important, comment);
    // The rest makes sense for a stroke only; other properties have their colour by now and are
    // done.
    if (property != UQCSSPROPERTY_STROKE)
        return;
    // A width of 0 counts as 1. The dashes below are multiplied by this value, so they don't
    // shrink to nothing either.
    int const width = m_width == 0 ? 1 : m_width;
    out.add(UQCSSPROPERTY_STROKE_WIDTH, width, important, comment);
    // The style is the index into DASHES, so the bounds are checked first; a style beyond the
    // table gets no dashes and comes out as a plain line.
    if (m_style > UQPENSTYLE_SOLID && m_style < static_cast<int>(std::size(DASHES))) {
        String dashes;
        // Each digit is one length in pen widths, so a length can't exceed 9 widths. At width 3
        // the entry "13" becomes "3 9" and "55" becomes "15 15". The product is made in 64 bits,
        // so a very wide pen can't overflow it.
        for (char const* dash = DASHES[m_style]; *dash; ++dash)
            dashes.append(dashes.length() > 0 ? " " : "").appendInteger(1LL * width * (*dash - '0'));
        out.add(UQCSSPROPERTY_STROKE_DASHARRAY, dashes, important, comment);
    }
    // Other caps and joins write nothing, which leaves SVG's initial values, butt and miter,
    // unless the element inherits something else.
    if (m_endcap == UQPENENDCAP_ROUND || m_endcap == UQPENENDCAP_SQUARE)
        out.add(UQCSSPROPERTY_STROKE_LINECAP, m_endcap == UQPENENDCAP_ROUND ? "round" : "square", important, comment);
    if (m_join == UQPENJOIN_ROUND || m_join == UQPENJOIN_BEVEL)
        out.add(UQCSSPROPERTY_STROKE_LINEJOIN, m_join == UQPENJOIN_ROUND ? "round" : "bevel", important, comment);
}

void Pen::setLine(int width, int height, UQPenStyletag style, UQPenEndcaptag endcap, UQPenJointag join)
{
    m_width = width;
    m_height = height;
    m_style = style;
    m_endcap = endcap;
    m_join = join;
    objectChanged();
}

void Pen::setNull()
{
    // These are the values that a pen made without arguments starts with.
    setLine(0, 0, UQPENSTYLE_NONE, UQPENENDCAP_ROUND, UQPENJOIN_ROUND);
}

void Pen::setPen(SOLOGPENtag const& record, Palette const* palette)
{
    // The short record has no transparency, so 0 is passed on, which also replaces the one the pen
    // had before.
    setPen({record, 0}, palette);
}

void Pen::setPen(SOLOGPENEXtag const& record, Palette const* palette)
{
    SOLOGPENtag const& pen = record.pen;
    // The colour is looked up now and kept as a plain one, so later changes of the palette don't
    // reach this pen.
    setPen(resolved(pen.color, palette), static_cast<unsigned char>(record.transparency), static_cast<int>(pen.width),
        static_cast<int>(pen.height), styleOf(pen), endcapOf(pen), joinOf(pen));
}

void Pen::setPen(Brush const& brush, int width, int height, UQPenStyletag style, UQPenEndcaptag endcap, UQPenJointag join)
{
    m_brush = brush;
    setLine(width, height, style, endcap, join);
}

void Pen::setPen(
    unsigned int color, unsigned char alpha, int width, int height, UQPenStyletag style, UQPenEndcaptag endcap, UQPenJointag join)
{
    m_brush.setSolidBrush(color, alpha);
    setLine(width, height, style, endcap, join);
}

void Pen::setBrush(unsigned int color, unsigned char alpha)
{
    // editBrush() reports the change before the brush gets its colour, so nothing is left to
    // report afterwards.
    editBrush().setSolidBrush(color, alpha);
}

Brush& Pen::editBrush()
{
    objectChanged();
    return m_brush;
}

void Pen::setHead(std::unique_ptr<LineEndStyle>& head, tagSOLINEEND const& record)
{
    // Taking away a head that isn't there changes nothing, so nothing is reported. Any other
    // record replaces the head and counts as a change, even if the new head equals the old one.
    if (record.kind == 0 && !head)
        return;
    head = record.kind == 0 ? nullptr : std::make_unique<LineEndStyle>(record);
    objectChanged();
}

}
