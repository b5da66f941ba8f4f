#pragma once

#include "rq_core/composition/BorderInsets.h"
#include "rq_core/composition/SizedGlyph.h"

#include <memory>

namespace qel {

class BorderRenderer;

/// A box whose sizes you state: it measures and arranges nothing itself. MonoGlyph and MultiGlyph hold others inside.
///
/// A layout that has little room makes it smaller than it prefers, whatever lies in it, but not below its minimum. So a chart overrides
/// layout() to place its numbers for the size that it has. A table, whose height follows from its width, also overrides autoHeight() and
/// preferredHeight(): then layouts treat it as they treat texts. A photo keeps its shape if its preferredHeight() and maximumHeight()
/// follow from width(), and if you set only the width of the layout around it.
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

    /// Called when the children or the size that was set have changed. Override it to place the children.
    void layout() override { }
    void contentsChanged() override { layoutUnlessSuspended(); }

    // The present size changes too if it is outside the new limits, so set the preferred size first. A maximum of -1 stands for none;
    // others count only if they are above the minimum, so for a fixed size make the minimum one less.

    void setMinimumWidth(int width);
    void setMinimumHeight(int height);
    void setMinimumSize(int width, int height);
    void setMaximumWidth(int width);
    void setMaximumHeight(int height);
    void setMaximumSize(int width, int height);

    // These don't call layout(), though the glyph has its preferred size until another is set: call contentsChanged() after them.

    void setPreferredWidth(int width) { m_preferred.width = width; }
    void setPreferredHeight(int height) { m_preferred.height = height; }
    void setPreferredSize(int width, int height) { m_preferred = {width, height}; }

    /// The border around the client area, which takes no room at first.
    BoxStyle* editBorder();
    /// The renderer stays with the caller. Without one the border takes its room but isn't drawn.
    void setBorderRenderer(BorderRenderer* renderer) { m_borderRenderer = renderer; }
    /// Each call needs its own resumeLayout(). The last of these lays out.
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
            layoutAnew();
    }
    void layoutAnew();

    std::unique_ptr<BoxStyle> m_border;
    BorderRenderer* m_borderRenderer = nullptr;
    GDISIZEtag m_minimum{0, 0};
    GDISIZEtag m_maximum{-1, -1};
    GDISIZEtag m_preferred{0, 0};
    int m_layoutSuspensions = 0;
};

}
