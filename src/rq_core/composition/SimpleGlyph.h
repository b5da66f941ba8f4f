#pragma once

#include "rq_core/composition/GlyphSize.h"

namespace qel {

/// The base for boxes without others inside: set a size and write render().
///
///     class Mark : public qel::SimpleGlyph {
///     public:
///         Mark() : SimpleGlyph(1, 1) { setSize(10, 10); }
///         int preferredWidth(int) override { return 10; }
///         int preferredHeight(int) override { return 10; }
///         int maximumWidth() override { return 10; }
///         int maximumHeight() override { return 10; }
///         void render(int x, int y, UQAlignPointtag anchor) override; // GlyphUtils::getCorner() tells where to draw
///     };
///
/// Without the preferred size it wouldn't grow back after a layout has made it smaller. Without the maximum it would become as high as its
/// row, or as wide as its column.
class SimpleGlyph : public Glyph {
public:
    SimpleGlyph(int xDir, int yDir)
        : m_xDir(xDir)
        , m_yDir(yDir)
    {
    }

    int width() override { return m_size.width.value(); }
    /// Takes the nearest width within the limits that a subclass reports. A maximum below 1 doesn't count.
    void setWidth(int width) override;
    int minimumWidth() override { return 0; }
    int maximumWidth() override { return -1; }
    int preferredWidth(int) override { return m_size.width.value(); }
    bool autoWidth() override { return false; }
    int height() override { return m_size.height.value(); }
    void setHeight(int height) override;
    int minimumHeight() override { return 0; }
    int maximumHeight() override { return -1; }
    int preferredHeight(int) override { return m_size.height.value(); }
    bool autoHeight() override { return false; }
    void setSize(int width, int height) override;
    int xDir() override { return m_xDir; }
    int yDir() override { return m_yDir; }

    // In spite of their names these set no limits for later: they change the present size if it is outside. -1 stands for no maximum.

    void setMinWidth(int width);
    void setMinHeight(int height);
    void setMinSize(int width, int height);
    void setMaxWidth(int width);
    void setMaxHeight(int height);
    void setMaxSize(int width, int height);

    // In spite of their names these set the size, if none is set yet, without a call of sizeChanged().

    void setPrefWidth(int width);
    void setPrefHeight(int height);
    void setPrefSize(int width, int height);

protected:
    /// Called after each change of the size.
    virtual void sizeChanged() { }

private:
    int m_xDir;
    int m_yDir;
    GlyphSize m_size;
};

}
