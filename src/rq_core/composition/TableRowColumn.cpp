/*
 * Records which place covers which cell of a row or column, and works out the sizes of the line
 * from that. Adding or removing a glyph forgets the sizes, measured() finds each again when it is
 * asked for, and apply() hands the result to the glyphs. The axis decides which indexes of a place
 * are cells and which are lines. Places are held by pointer, so their row and column numbers must
 * stay as they are while they lie in a line.
 */
#include "rq_core/composition/TableRowColumn.h"

namespace qel {

namespace {

struct Span {
    int first;
    int last;
};

/// The cells that a place covers in a line.
template<typename Axis>
Span cellsOf(TableGlyphPos const& pos)
{
    return Axis::IS_HORIZONTAL ? Span{pos.firstRow, pos.lastRow} : Span{pos.firstColumn, pos.lastColumn};
}

/// Whether a place covers other lines too.
template<typename Axis>
bool isSpanned(TableGlyphPos const& pos)
{
    return Axis::IS_HORIZONTAL ? pos.firstColumn != pos.lastColumn : pos.firstRow != pos.lastRow;
}

}

template<typename Axis>
void TableLine<Axis>::addGlyph(TableGlyphPos& pos)
{
    auto const [first, last] = cellsOf<Axis>(pos);
    // Cells past the end of the list are free, so the test stops there: for cells 2 to 4 and a
    // list of 3, only cell 2 is tested.
    for (int i = first; i <= last && i < m_cells.size(); ++i) {
        if (m_cells.get(i))
            throw Exception(ERR_INVALID_ARGUMENT, "Only one glyph is allowed per cell");
    }
    while (m_cells.size() <= last)
        m_cells.add(nullptr);
    for (int i = first; i <= last; ++i)
        m_cells.put(i, &pos);
    ++m_glyphCount;
    reset();
}

template<typename Axis>
void TableLine<Axis>::removeGlyph(int cell)
{
    if (cell >= m_cells.size())
        return;
    TableGlyphPos const* const pos = m_cells.get(cell);
    // Only the first cell lowers the count, so a place in cells 2 to 4 is counted out once, in
    // whatever order its cells are emptied.
    if (pos && cellsOf<Axis>(*pos).first == cell)
        --m_glyphCount;
    m_cells.put(cell, nullptr);
    reset();
}

template<typename Axis>
bool TableLine<Axis>::hasNonSpannedGlyphs() const
{
    return std::any_of(m_cells.begin(), m_cells.end(), [](TableGlyphPos const* pos) { return pos && !isSpanned<Axis>(*pos); });
}

template<typename Axis>
int TableLine<Axis>::resizePriority()
{
    if (m_resizePriority.isSet())
        return m_resizePriority.value();
    // Glyphs that cover other lines, too, count only if no glyph lies in this one alone.
    bool const countsSpanned = !hasNonSpannedGlyphs();
    // Negative priorities count as 0, and so does a line without glyphs.
    int priority = 0;
    for (TableGlyphPos const* pos : m_cells) {
        if (pos && (countsSpanned || !isSpanned<Axis>(*pos)))
            priority = std::max(priority, pos->resizePriority);
    }
    m_resizePriority.set(priority);
    return priority;
}

template<typename Axis>
void TableLine<Axis>::apply()
{
    int const lineSize = m_size.isSet() ? m_size.value() : prefSize();
    for (TableGlyphPos const* pos : m_cells) {
        if (!pos || isSpanned<Axis>(*pos))
            continue;
        Glyph& glyph = *pos->glyph;
        int const present = Axis::sizeOf(glyph);
        int const preferred = Axis::preferredOf(glyph);
        // In a line of 50, a box that prefers 30 and has 40 keeps 40, while text that wraps goes
        // back to 30. In a line of 35 the box gets 35.
        int const size = std::min(lineSize, GlyphUtils::wraps(glyph) ? preferred : std::max(preferred, present));
        // Setting an equal size would fix a SizedGlyph that so far follows its preferred size.
        if (size != present)
            Axis::setSize(glyph, size);
    }
}

template<typename Axis>
int TableLine<Axis>::measured(SettableValue<int>& size, int (*sizeOf)(Glyph&))
{
    if (size.isSet())
        return size.value();
    // A glyph that fills several cells is met several times, which doesn't alter a maximum.
    int greatest = 0;
    for (TableGlyphPos const* pos : m_cells) {
        if (pos && !isSpanned<Axis>(*pos))
            greatest = std::max(greatest, sizeOf(*pos->glyph));
    }
    size.set(greatest);
    return greatest;
}

template<typename Axis>
void TableLine<Axis>::reset()
{
    m_size.clear();
    m_minSize.clear();
    m_prefSize.clear();
}

// The members are defined here and not in the header, so other files can link only to the axes
// named here.
template class TableLine<HorizontalAxis>;
template class TableLine<VerticalAxis>;

}
