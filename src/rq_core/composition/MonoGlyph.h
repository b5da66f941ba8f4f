#pragma once

#include "rq_core/composition/SingleChild.h"
#include "rq_core/composition/StaticGlyph.h"

namespace qel {

/// A static box with one glyph at a fixed point inside.
class MonoGlyph : public StaticGlyph {
public:
    using StaticGlyph::StaticGlyph;

    int childCount() override { return m_child ? 1 : 0; }
    /// Any index up to 0 stands for the child.
    Glyph* childAt(int i) override { return &checkedChild(i); }
    GDIPOINTtag const& childPosAt(int i) override;
    UQAlignPointtag childAnchorPointAt(int i) override;
    void dumpGlyphChildren(PrintStream& stream, int x, int y) override;

    void setChild(Glyph& child)
    {
        m_child.set(child, [this] { contentsChanged(); });
    }
    /// Returns the former child, or null.
    Glyph* removeChild()
    {
        return m_child.remove([this] { contentsChanged(); });
    }
    /// Relative to the client area.
    void setChildPosition(int x, int y) { m_childPosition = {x, y}; }

protected:
    void renderChildren(int x, int y) override;

private:
    Glyph& checkedChild(int i) const { return m_child.at(i, "MonoGlyph may not have children"); }

    SingleChild m_child;
    GDIPOINTtag m_childPosition{0, 0};
};

}
