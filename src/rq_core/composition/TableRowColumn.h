#pragma once

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/SettableValue.h"

namespace qel {

// Rows and columns for tables. The table itself is yours: it shares out the room among them and places the glyphs.
//
//     TableGlyphPos name(text, 0, 0); // at the point (0, 0), in row 0 and column 0; `text` is a TextGlyph that wraps
//     TableGlyphPos below(otherText, 0, 0);
//     below.firstRow = below.lastRow = 1;
//     TableColumn column;
//     TableRow rows[2];
//     column.addGlyph(name);
//     column.addGlyph(below);
//     rows[0].addGlyph(name);
//     rows[1].addGlyph(below);
//     column.setWidth(std::min(column.prefWidth(), 72));
//     column.apply();
//     for (TableRow& row : rows) {
//         row.resetPrefHeight(); // since narrower text is higher
//         row.setHeight(row.prefHeight());
//         row.apply();
//     }
//     below.setPos(0, rows[0].prefHeight(), UQALIGNPOINT_TOP_LEFT);

/// The place of a glyph in a table. Rows and columns count from 0; a glyph may cover several of them. Limit numbers that come from
/// documents: a row takes memory for each cell up to the last one, and so does a column. The constructor takes the point where the glyph
/// lies, not its row and column.
class TableGlyphPos : public GlyphPos {
public:
    using GlyphPos::GlyphPos;

    int firstRow = 0;
    int lastRow = 0;
    int firstColumn = 0;
    int lastColumn = 0;
    int resizePriority = 0;
};

/// What rows and columns have in common. The size of a line follows from the glyphs that lie in it alone, not from those that cover other
/// lines, too. It is measured again only after a glyph was added or removed. That also forgets the size that was set, so set it afterwards.
/// A line owns neither the places nor the glyphs. `Axis` is HorizontalAxis for columns, which have a width.
template<typename Axis>
class TableLine {
public:
    /// Fills all cells that the place covers. Throws code 15, and fills none, when one is taken.
    void addGlyph(TableGlyphPos& pos);
    /// Empties one cell. Before a place is deleted all its cells must be emptied.
    void removeGlyph(int cell);
    /// A glyph counts until its first cell is emptied.
    int glyphCount() const { return m_glyphCount; }
    /// Whether a glyph lies in this line alone.
    bool hasNonSpannedGlyphs() const;
    /// The highest priority of the glyphs. It is found at the first call and stays, even if glyphs are added.
    int resizePriority();
    /// Gives the glyphs that lie in this line alone the size that they prefer, or that of the line if it is smaller. A box that is larger
    /// than it prefers keeps its size if that fits.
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
