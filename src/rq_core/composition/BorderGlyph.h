#pragma once

#include "rq_core/composition/BorderInsets.h"
#include "rq_core/composition/CompoundGlyph.h"
#include "rq_core/composition/SingleChild.h"

namespace qel {

class BorderRenderer;

/// A border around one other glyph. It is as large as that glyph and the border together; setting its size sizes the glyph.
class BorderGlyph : public CompoundGlyph {
public:
    BorderGlyph(int xDir, int yDir)
        : m_xDir(xDir)
        , m_yDir(yDir)
    {
    }
    BorderGlyph(int xDir, int yDir, Glyph& child)
        : m_xDir(xDir)
        , m_yDir(yDir)
        , m_child(child)
    {
    }

    int width() override { return insets().outsideWidth(m_child ? m_child->width() : 0); }
    void setWidth(int width) override;
    int minimumWidth() override { return insets().outsideWidth(m_child ? m_child->minimumWidth() : 0); }
    int maximumWidth() override;
    int preferredWidth(int which) override;
    bool autoWidth() override { return m_child && m_child->autoWidth(); }
    int height() override { return insets().outsideHeight(m_child ? m_child->height() : 0); }
    void setHeight(int height) override;
    int minimumHeight() override { return insets().outsideHeight(m_child ? m_child->minimumHeight() : 0); }
    int maximumHeight() override;
    int preferredHeight(int which) override;
    bool autoHeight() override { return m_child && m_child->autoHeight(); }
    void setSize(int width, int height) override;
    int xDir() override { return m_xDir; }
    int yDir() override { return m_yDir; }
    /// Draws the border, then the background, the child and the foreground.
    void render(int x, int y, UQAlignPointtag anchor) override;
    void dumpGlyphChildren(PrintStream& stream, int x, int y) override { m_child.dump(stream, x, y); }

    int childCount() override { return m_child ? 1 : 0; }
    /// Any index up to 0 stands for the child.
    Glyph* childAt(int i) override { return &checkedChild(i); }
    GDIPOINTtag const& childPosAt(int i) override;
    UQAlignPointtag childAnchorPointAt(int) override { return UQALIGNPOINT_TOP_LEFT; }
    int clientLeft() override { return insets().left() * xDir(); }
    int clientTop() override { return insets().top() * yDir(); }
    int clientRight() override { return (width() - insets().right()) * xDir(); }
    int clientBottom() override { return (height() - insets().bottom()) * yDir(); }
    int clientWidth() override { return insets().clientWidth(width()); }
    int clientHeight() override { return insets().clientHeight(height()); }

    virtual UQAlignPointtag anchorPoint() { return UQALIGNPOINT_TOP_LEFT; }

    /// The glyph becomes as large as the child and the border. A former child keeps its size.
    void setChild(Glyph& child)
    {
        m_child.set(child, [this] { contentsChanged(); });
    }
    /// Returns the former child, or null.
    Glyph* removeChild()
    {
        return m_child.remove([this] { contentsChanged(); });
    }
    BoxStyle& editBorder() { return m_border; }
    /// The renderer stays with the caller. Without one the border takes its room but isn't drawn.
    void setBorderRenderer(BorderRenderer* renderer) { m_borderRenderer = renderer; }

protected:
    virtual void sizeChanged() { }
    /// Makes the child fill the client area.
    virtual void contentsChanged();
    virtual void renderBackground(GDIRECTtag const&) { }
    virtual void renderChild(Glyph& child, int x, int y) { child.render(x, y, UQALIGNPOINT_TOP_LEFT); }
    virtual void renderForeground(GDIRECTtag const&) { }

private:
    BorderInsets insets() const { return BorderInsets(&m_border); }
    Glyph& checkedChild(int i) const { return m_child.at(i, "BorderGlyph may only have one child"); }

    int m_xDir;
    int m_yDir;
    SingleChild m_child;
    BoxStyle m_border;
    BorderRenderer* m_borderRenderer = nullptr;
};

}
