#pragma once

#include "composition/BorderInsets.h"
#include "composition/CompoundGlyph.h"
#include "composition/GlyphPosList.h"
#include "composition/GlyphSize.h"

namespace qel {

class BorderRenderer;

/// A glyph that arranges others, anew whenever they or its size change. Whoever changes much suspends the layout meanwhile.
/// Until a size is set, it is the preferred one.
class Composition : public CompoundGlyph {
public:
    Composition(int xDir, int yDir)
        : m_xDir(xDir)
        , m_yDir(yDir)
    {
    }

    int width() override { return m_size.width.isSet() ? m_size.width.value() : preferredWidth(0); }
    /// Kept between the minimum and a maximum that is above it.
    void setWidth(int width) override;
    bool autoWidth() override { return false; }
    int height() override { return m_size.height.isSet() ? m_size.height.value() : preferredHeight(0); }
    void setHeight(int height) override;
    bool autoHeight() override { return false; }
    void setSize(int width, int height) override;
    int xDir() override { return m_xDir; }
    int yDir() override { return m_yDir; }
    /// Draws the border, then the background, the children and the foreground.
    void render(int x, int y, UQAlignPointtag anchor) override;
    void dumpGlyphChildren(PrintStream& stream, int x, int y) override { m_children.dump(stream, x, y); }

    int childCount() override { return m_children.size(); }
    Glyph* childAt(int i) override { return m_children.get(i)->glyph; }
    GDIPOINTtag const& childPosAt(int i) override { return m_children.get(i)->point; }
    UQAlignPointtag childAnchorPointAt(int i) override { return m_children.get(i)->anchor; }
    int clientLeft() override { return insets().left(); }
    int clientTop() override { return insets().top(); }
    int clientRight() override { return width() - insets().right(); }
    int clientBottom() override { return height() - insets().bottom(); }
    int clientWidth() override { return insets().clientWidth(width()); }
    int clientHeight() override { return insets().clientHeight(height()); }

    /// Sizes and places the children.
    virtual void layout() = 0;
    /// Lays out unless that is suspended: also for when a child wants another size.
    virtual void contentsChanged() { layoutUnlessSuspended(); }

    /// The border around the client area, which is empty at first. It changes the next layout.
    BoxStyle* editBorder();
    /// Without a renderer the border only takes its room. It stays with the caller.
    void setBorderRenderer(BorderRenderer* renderer) { m_borderRenderer = renderer; }
    void suspendLayout() { m_isLayoutSuspended = true; }
    void resumeLayout();

    // The places that these return belong to the composition.

    GlyphPos* add(Glyph& glyph) { return insert(childCount(), glyph); }
    GlyphPos* insert(int index, Glyph& glyph);
    Glyph* remove(int index);
    /// Removes the glyph from its first place; false when it has none.
    bool remove(Glyph& glyph);
    /// A new place at the origin, which belongs to the caller.
    GlyphPos* wrap(Glyph& glyph) { return new GlyphPos(glyph, 0, 0); }

protected:
    virtual void sizeChanged() { layoutUnlessSuspended(); }
    virtual void renderBackground(GDIRECTtag const&) { }
    /// (x, y) is the origin of the client area.
    virtual void renderChildren(int x, int y) { m_children.render(x, y); }
    virtual void renderForeground(GDIRECTtag const&) { }

    GlyphPosList const& children() const { return m_children; }
    /// What setWidth(), setHeight() and setSize() have set.
    GlyphSize const& givenSize() const { return m_size; }
    BorderInsets insets() const { return BorderInsets(m_border.get()); }

private:
    void layoutUnlessSuspended()
    {
        if (!m_isLayoutSuspended)
            layout();
    }

    int m_xDir;
    int m_yDir;
    GlyphSize m_size;
    GlyphPosList m_children;
    bool m_isLayoutSuspended = false;
    std::unique_ptr<BoxStyle> m_border;
    BorderRenderer* m_borderRenderer = nullptr;
};

}
