#pragma once

#include "rq_core/composition/GlyphSize.h"

namespace qel {

/// A glyph without others inside, with a size that is set. It reports that size as the preferred one too, and no limits. So it stays as
/// large or small as a layout once made it. Subclasses that are to go back to their own size, such as the marks of a legend, report it in
/// preferredWidth() and preferredHeight(); those that mustn't grow with a row or column report a maximum.
class SimpleGlyph : public Glyph {
public:
    SimpleGlyph(int xDir, int yDir)
        : m_xDir(xDir)
        , m_yDir(yDir)
    {
    }

    int width() override { return m_size.width.value(); }
    /// Kept to the limits that a subclass reports. A maximum below 1 is none.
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

    // These change the size that the glyph has now if it is out of the limits, and hold nobody back later. -1 is no maximum.

    void setMinWidth(int width);
    void setMinHeight(int height);
    void setMinSize(int width, int height);
    void setMaxWidth(int width);
    void setMaxHeight(int height);
    void setMaxSize(int width, int height);
    // These are the size until one is set.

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
