#pragma once

#include "rq_core/composition/BorderInsets.h"
#include "rq_core/composition/GlyphPosList.h"
#include "rq_core/composition/SizeAnswers.h"
#include "rq_core/composition/SizedGlyph.h"

namespace qel {

class BorderRenderer;

/// A glyph that arranges others. It does so anew when one is added to it or removed, and when its size changes. It isn't told of changes
/// further inside: fill a composition before you add it to another. After a later change, such as a longer text, call contentsChanged() on
/// each composition around it, beginning with the innermost. Don't add or remove glyphs, or call contentsChanged(), from sizeChanged() or
/// render() of a glyph inside: the composition is still at work then.
class Composition : public SizedGlyph {
public:
    using SizedGlyph::SizedGlyph;

    bool autoWidth() override { return false; }
    bool autoHeight() override { return false; }
    /// Draws the border, then the background, the children and the foreground.
    void render(int x, int y, UQAlignPointtag anchor) override;
    void dumpGlyphChildren(PrintStream& stream, int x, int y) override { m_children.dump(stream, x, y); }

    int childCount() override { return m_children.size(); }
    Glyph* childAt(int i) override { return m_children.get(i)->glyph; }
    GDIPOINTtag const& childPosAt(int i) override { return m_children.get(i)->point; }
    UQAlignPointtag childAnchorPointAt(int i) override { return m_children.get(i)->anchor; }
    int clientLeft() override { return insets().left() * xDir(); }
    int clientTop() override { return insets().top() * yDir(); }
    int clientRight() override { return (width() - insets().right()) * xDir(); }
    int clientBottom() override { return (height() - insets().bottom()) * yDir(); }
    int clientWidth() override { return insets().clientWidth(width()); }
    int clientHeight() override { return insets().clientHeight(height()); }

    void contentsChanged() override { layoutUnlessSuspended(); }

    /// The border around the client area, which takes no room at first. What you change here counts from the next layout on.
    BoxStyle* editBorder();
    /// The renderer stays with the caller. Without one the border takes its room but isn't drawn.
    void setBorderRenderer(BorderRenderer* renderer) { m_borderRenderer = renderer; }
    /// Call it before many changes: they are laid out together by the next resumeLayout(), however often this was called.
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
    void sizeChanged() override { layoutUnlessSuspended(); }
    virtual void renderBackground(GDIRECTtag const&) { }
    /// (x, y) is the origin of the client area.
    virtual void renderChildren(int x, int y) { m_children.render(x, y); }
    virtual void renderForeground(GDIRECTtag const&) { }

    GlyphPosList const& children() const { return m_children; }
    BorderInsets insets() const { return BorderInsets(m_border.get()); }
    // For subclasses that measure much when they are asked for their preferred sizes.

    SizeAnswers& widthAnswers() { return m_widthAnswers; }
    SizeAnswers& heightAnswers() { return m_heightAnswers; }

private:
    void layoutUnlessSuspended()
    {
        if (!m_isLayoutSuspended)
            layoutAnew();
    }
    void layoutAnew();

    GlyphPosList m_children;
    bool m_isLayoutSuspended = false;
    std::unique_ptr<BoxStyle> m_border;
    BorderRenderer* m_borderRenderer = nullptr;
    SizeAnswers m_widthAnswers;
    SizeAnswers m_heightAnswers;
};

}
