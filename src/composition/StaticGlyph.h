#pragma once

#include "composition/BorderInsets.h"
#include "composition/CompoundGlyph.h"
#include "composition/GlyphSize.h"

#include <memory>

namespace qel {

class BorderRenderer;

/// A box whose sizes its owner states: it measures and arranges nothing. Subclasses hold others inside.
class StaticGlyph : public CompoundGlyph {
public:
    StaticGlyph(int xDir, int yDir)
        : m_xDir(xDir)
        , m_yDir(yDir)
    {
    }

    /// The preferred width until one is set.
    int width() override { return m_size.width.isSet() ? m_size.width.value() : preferredWidth(0); }
    /// Kept between the minimum and a maximum that is above it.
    void setWidth(int width) override;
    int minimumWidth() override { return m_minimum.width; }
    int maximumWidth() override { return m_maximum.width; }
    int preferredWidth(int) override { return m_preferred.width; }
    bool autoWidth() override { return false; }
    int height() override { return m_size.height.isSet() ? m_size.height.value() : preferredHeight(0); }
    void setHeight(int height) override;
    int minimumHeight() override { return m_minimum.height; }
    int maximumHeight() override { return m_maximum.height; }
    int preferredHeight(int) override { return m_preferred.height; }
    bool autoHeight() override { return false; }
    void setSize(int width, int height) override;
    int xDir() override { return m_xDir; }
    int yDir() override { return m_yDir; }
    /// Draws the border, then the background, the children and the foreground.
    void render(int x, int y, UQAlignPointtag anchor) override;

    int childCount() override { return 0; }
    Glyph* childAt(int) override { throwNoChildren(); }
    GDIPOINTtag const& childPosAt(int) override { throwNoChildren(); }
    UQAlignPointtag childAnchorPointAt(int) override { throwNoChildren(); }
    int clientLeft() override { return insets().left(); }
    int clientTop() override { return insets().top(); }
    int clientRight() override { return width() - insets().right(); }
    int clientBottom() override { return height() - insets().bottom(); }
    int clientWidth() override { return insets().clientWidth(width()); }
    int clientHeight() override { return insets().clientHeight(height()); }

    /// For subclasses that arrange their children.
    virtual void layout() { }
    /// Lays out unless that is suspended.
    virtual void contentsChanged() { layoutUnlessSuspended(); }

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
    virtual void sizeChanged() { layoutUnlessSuspended(); }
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

    int m_xDir;
    int m_yDir;
    GlyphSize m_size;
    std::unique_ptr<BoxStyle> m_border;
    BorderRenderer* m_borderRenderer = nullptr;
    GDISIZEtag m_minimum{0, 0};
    GDISIZEtag m_maximum{-1, -1};
    GDISIZEtag m_preferred{0, 0};
    int m_layoutSuspensions = 0;
};

}
