#pragma once

#include "rq_core/composition/GlyphPosList.h"
#include "rq_core/composition/StaticGlyph.h"

namespace qel {

/// A static box with any number of glyphs inside, each at a point that you choose, relative to the client area.
///
///     chart.addChild(number, 20, 50)->anchor = UQALIGNPOINT_MIDDLE_RIGHT; // its right edge lies at 20, its middle at 50
class MultiGlyph : public StaticGlyph {
public:
    using StaticGlyph::StaticGlyph;

    int childCount() override { return m_children.size(); }
    Glyph* childAt(int i) override { return m_children.get(i)->glyph; }
    GDIPOINTtag const& childPosAt(int i) override { return m_children.get(i)->point; }
    UQAlignPointtag childAnchorPointAt(int i) override { return m_children.get(i)->anchor; }
    void dumpGlyphChildren(PrintStream& stream, int x, int y) override { m_children.dump(stream, x, y); }

    // The places that these return belong to the box. You may set their anchors.

    GlyphPos* addChild(Glyph& child, int x, int y) { return insertChild(childCount(), child, x, y); }
    GlyphPos* addChildEx(Glyph& child, int x, int y) { return addChild(child, x, y); }
    GlyphPos* insertChild(int index, Glyph& child, int x, int y);
    Glyph* removeChild(int index);
    /// The first place of a glyph, or -1.
    int childIndex(Glyph& child) { return m_children.indexOfGlyph(child); }
    int childIndex(GlyphPos& pos) { return m_children.indexOf(&pos); }
    GlyphPos* setChildPosition(int index, int x, int y);

protected:
    void renderChildren(int x, int y) override { m_children.render(x, y); }

private:
    GlyphPosList m_children;
};

}
