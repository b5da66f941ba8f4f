#pragma once

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/SettableValue.h"

namespace qel {

// Rows and columns for the tables of other libraries, which share out the room and place the glyphs. Nothing here lays out a whole table.

/// The place of a glyph in a table. Rows and columns count from 0; a glyph may cover several of them.
class TableGlyphPos : public GlyphPos {
public:
    using GlyphPos::GlyphPos;

    int firstRow = 0;
    int lastRow = 0;
    int firstColumn = 0;
    int lastColumn = 0;
    int resizePriority = 0;
};

/// What a row and a column have in common: cells, and a size that the glyphs which lie in this line alone ask for. It owns neither the
/// places nor the glyphs. What it has measured it keeps until a glyph comes or goes. `Axis` is the one of the size.
template<typename Axis>
class TableLine {
public:
    /// Fills all cells that the place covers, or none when one of them is taken.
    void addGlyph(TableGlyphPos& pos);
    /// Empties one cell. Before a place is deleted all its cells must be emptied.
    void removeGlyph(int cell);
    /// Counts a glyph until its first cell is emptied.
    int glyphCount() const { return m_glyphCount; }
    /// Whether a glyph lies in this line alone.
    bool hasNonSpannedGlyphs() const;
    /// The highest of the glyphs' priorities when it was first asked for.
    int resizePriority();
    /// Makes those glyphs smaller that are larger than the line.
    void apply();

protected:
    int minSize() { return measured(m_minSize, Axis::minimumOf); }
    int prefSize() { return measured(m_prefSize, Axis::preferredOf); }
    void setSize(int size) { m_size.set(std::max(size, minSize())); }

    SettableValue<int> m_size;
    SettableValue<int> m_minSize;
    SettableValue<int> m_prefSize;

private:
    int measured(SettableValue<int>& size, int (*sizeOf)(Glyph&));
    void reset();

    ArrayList<TableGlyphPos*> m_cells;
    int m_glyphCount = 0;
    SettableValue<int> m_resizePriority;
};

/// The cells of a column are its rows.
class TableColumn : public TableLine<HorizontalAxis> {
public:
    int minWidth() { return minSize(); }
    int prefWidth() { return prefSize(); }
    /// Never below the minimum.
    void setWidth(int width) { setSize(width); }
    void resetWidth() { m_size.clear(); }
    void resetMinWidth() { m_minSize.clear(); }
    void resetPrefWidth() { m_prefSize.clear(); }
};

/// The cells of a row are its columns.
class TableRow : public TableLine<VerticalAxis> {
public:
    int minHeight() { return minSize(); }
    int prefHeight() { return prefSize(); }
    /// Never below the minimum.
    void setHeight(int height) { setSize(height); }
    void resetHeight() { m_size.clear(); }
    void resetMinHeight() { m_minSize.clear(); }
    void resetPrefHeight() { m_prefSize.clear(); }
};

}
