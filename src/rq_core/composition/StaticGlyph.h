#pragma once

#include "rq_core/composition/BorderInsets.h"
#include "rq_core/composition/SizedGlyph.h"

#include <memory>

namespace qel {

class BorderRenderer;

/// A box whose sizes its owner states: it measures and arranges nothing. Subclasses hold others inside.
class StaticGlyph : public SizedGlyph {
public:
    using SizedGlyph::SizedGlyph;

    int minimumWidth() override { return m_minimum.width; }
    int maximumWidth() override { return m_maximum.width; }
    int preferredWidth(int) override { return m_preferred.width; }
    bool autoWidth() override { return false; }
    int minimumHeight() override { return m_minimum.height; }
    int maximumHeight() override { return m_maximum.height; }
    int preferredHeight(int) override { return m_preferred.height; }
    bool autoHeight() override { return false; }
    /// Draws the border, then the background, the children and the foreground.
    void render(int x, int y, UQAlignPointtag anchor) override;

    int childCount() override { return 0; }
    Glyph* childAt(int) override { throwNoChildren(); }
    GDIPOINTtag const& childPosAt(int) override { throwNoChildren(); }
    UQAlignPointtag childAnchorPointAt(int) override { throwNoChildren(); }
    int clientLeft() override { return insets().left() * xDir(); }
    int clientTop() override { return insets().top() * yDir(); }
    int clientRight() override { return (width() - insets().right()) * xDir(); }
    int clientBottom() override { return (height() - insets().bottom()) * yDir(); }
    int clientWidth() override { return insets().clientWidth(width()); }
    int clientHeight() override { return insets().clientHeight(height()); }

    /// For subclasses that arrange their children.
    void layout() override { }
    void contentsChanged() override { layoutUnlessSuspended(); }

    // A size that is out of the new limits changes with them. A maximum below 1 is none.

    void setMinimumWidth(int width);
    void setMinimumHeight(int height);
    void setMinimumSize(int width, int height);
    void setMaximumWidth(int width);
    void setMaximumHeight(int height);
    void setMaximumSize(int width, int height);
    void setPreferredWidth(int width) { m_preferred.width = width; }
    void setPreferredHeight(int height) { m_preferred.height = height; }
    void setPreferredSize(int width, int height) { m_preferred = {width, height}; }

    /// The border around the client area, which is empty at first.
    BoxStyle* editBorder();
    /// Without a renderer the border only takes its room. It stays with the caller.
    void setBorderRenderer(BorderRenderer* renderer) { m_borderRenderer = renderer; }
    /// Each call needs a resumeLayout() of its own; the last one lays out.
    void suspendLayout() { ++m_layoutSuspensions; }
    void resumeLayout();

protected:
    void sizeChanged() override { layoutUnlessSuspended(); }
    virtual void renderBorder(GDIRECTtag const& rect, BoxStyle const& border);
    virtual void renderBackground(GDIRECTtag const&) { }
    /// (x, y) is the origin of the client area.
    virtual void renderChildren(int /*x*/, int /*y*/) { }
    virtual void renderForeground(GDIRECTtag const&) { }

private:
    [[noreturn]] static void throwNoChildren();
    BorderInsets insets() const { return BorderInsets(m_border.get()); }
    void layoutUnlessSuspended()
    {
        if (m_layoutSuspensions == 0)
            layout();
    }

    std::unique_ptr<BoxStyle> m_border;
    BorderRenderer* m_borderRenderer = nullptr;
    GDISIZEtag m_minimum{0, 0};
    GDISIZEtag m_maximum{-1, -1};
    GDISIZEtag m_preferred{0, 0};
    int m_layoutSuspensions = 0;
};

}
