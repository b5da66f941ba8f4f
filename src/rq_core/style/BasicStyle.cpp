/*
 * Carries out the operations of a style that touch many attributes at once: defaults, reset,
 * change of parent and copying. The attributes of each part are gathered in tuples of references,
 * and forEach() runs one action over a tuple, so that reset(), setInheritFrom() and the copy()
 * overloads work from the same lists. Palette, font, paragraph border and alpha transparency are
 * in no list and are handled by name. A new attribute needs a place in a list or lines of its own
 * in these methods.
 */
#include "rq_core/style/BasicStyle.h"

#include <algorithm>
#include <tuple>

namespace qel {

namespace {

constexpr unsigned int BLACK = 0;
constexpr unsigned int WHITE = 0xFFFFFF;

/// Set by setDefaults(). It is no UQHorizAligntag: code that lays out cells must expect it.
constexpr auto CELL_ALIGN = static_cast<UQHorizAligntag>(5);

template<typename Attributes, typename Action>
void forEach(Attributes attributes, Action action)
{
    std::apply([&](auto&... attribute) { (action(attribute), ...); }, attributes);
}

template<typename Attributes, typename Part>
void copyAll(Attributes attributes, Part const& source, bool withInherited)
{
    forEach(attributes, [&](auto& attribute) { attribute.copy(source, withInherited); });
}

}

// The return type is deduced, so this must stand before the methods that call it.
auto BasicStyle::paraAttributes()
{
    return std::tie(
        m_paraLeftIndent, m_paraRightIndent, m_paraFirstIndent, m_paraSpaceBefore, m_paraSpaceAfter, m_paraAlign, m_paraBgColor);
}

auto BasicStyle::charAttributes()
{
    return std::tie(m_charset, m_textBrush, m_backgroundBrush, m_textPen, m_textHidden, m_textTransparent, m_baselineAlignment);
}

auto BasicStyle::vectorAttributes()
{
    return std::tie(m_pen, m_brush);
}

auto BasicStyle::cellAttributes()
{
    return std::tie(m_cellHidden, m_cellLocked, m_cellHorizAlign, m_cellVertAlign, m_cellWrap, m_cellOrientation, m_cellBorder, m_cellFill,
        m_cellMargin, m_cellPadding);
}

auto BasicStyle::tableAttributes()
{
    return std::tie(m_tableBorder, m_tableMargin, m_tableAlign);
}

auto BasicStyle::allAttributes()
{
    return std::tuple_cat(paraAttributes(), charAttributes(), vectorAttributes(), cellAttributes(), tableAttributes());
}

BasicStyle::BasicStyle(bool withDefaults)
{
    if (withDefaults)
        setDefaults();
}

BasicStyle::~BasicStyle() = default;

void BasicStyle::setStyleName(unsigned short const* name)
{
    int const length = WString::lengthOf(name);
    // make_unique() zeroes the array, so the extra element is the terminator: a name of 2 units
    // takes 3.
    auto copy = std::make_unique<unsigned short[]>(static_cast<std::size_t>(length) + 1);
    std::copy_n(name, length, copy.get());
    // The old name goes only now, so `name` may be this style's own styleName().
    m_name = std::move(copy);
}

void BasicStyle::setStyleName(char const* name)
{
    // The temporary WString lives until the call returns, and by then its text is copied.
    setStyleName(WString(name).value());
}

void BasicStyle::reset()
{
    m_font.reset();
    m_palette.clear();
    m_paraBorder.clear();
    m_alphaTransparency.clear();
    forEach(allAttributes(), [](auto& attribute) { attribute.clear(); });
}

// This is no full reset: what isn't named here, such as cell wrap, borders and margins, stays as
// it was.
void BasicStyle::setDefaults()
{
    for (Length* const length :
        {&editParaLeftIndent(), &editParaRightIndent(), &editParaFirstIndent(), &editParaSpaceBefore(), &editParaSpaceAfter()})
        length->setValue(0, UQLINEARUNITS_IN);
    setParaAlign(UQHORIZALIGN_LEFT);
    setParabgCol(Brush(WHITE));

    editFont().setName("Arial");
    editFont().setSize(10, UQLINEARUNITS_PT);
    resetCharset();
    editTextBrush().setSolidBrush(BLACK);
    // An own null brush differs from a reset, which would let the parent's background through.
    editBackgroundBrush().setNull();
    editTextPen().setStyle(UQPENSTYLE_NONE);
    setTextHidden(false);
    setTextTransparent(false);
    resetAlphaTransparency();

    editPen().setPen(BLACK, 0, 0, 0, UQPENSTYLE_SOLID, UQPENENDCAP_ROUND, UQPENJOIN_ROUND);
    editBrush().setSolidBrush(WHITE);
    // Called only for its effect: the style now has a palette of its own.
    editPalette();

    setCellHorizAlign(CELL_ALIGN);
    setCellVertAlign(UQVERTALIGN_BOTTOM);
    resetCellOrientation();
}

void BasicStyle::setInheritFrom(StyledObject const* parent, bool dropOwn)
{
    // The font keeps its own link to the parent, so both links must change together.
    m_font.setInheritFrom(parent, dropOwn);
    m_parent = parent;
    if (!parent || !dropOwn)
        return;
    forEach(allAttributes(), [&style = *parent->style()](auto& attribute) {
        if (attribute.isSetIn(style))
            attribute.clear();
    });
}

void BasicStyle::copy(Style const& source, bool withInherited)
{
    m_palette.copy(source, withInherited);
    // The casts pick the overload for each part. Without them this method would call itself
    // without end.
    copy(static_cast<ParaStyle const&>(source), withInherited);
    copy(static_cast<CharStyle const&>(source), withInherited);
    copy(static_cast<VectorStyle const&>(source), withInherited);
    copy(static_cast<CellStyle const&>(source), withInherited);
    copy(static_cast<TableStyle const&>(source), withInherited);
}

void BasicStyle::copy(ParaStyle const& source, bool withInherited)
{
    copyAll(paraAttributes(), source, withInherited);
    m_paraBorder.copy(source, withInherited);
}

void BasicStyle::copy(CharStyle const& source, bool withInherited)
{
    m_font.copy(source.font(), withInherited);
    copyAll(charAttributes(), source, withInherited);
    m_alphaTransparency.copy(source, withInherited);
}

void BasicStyle::copy(VectorStyle const& source, bool withInherited)
{
    copyAll(vectorAttributes(), source, withInherited);
}

void BasicStyle::copy(CellStyle const& source, bool withInherited)
{
    copyAll(cellAttributes(), source, withInherited);
}

void BasicStyle::copy(TableStyle const& source, bool withInherited)
{
    copyAll(tableAttributes(), source, withInherited);
}

}
