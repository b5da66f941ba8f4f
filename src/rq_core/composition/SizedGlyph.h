#pragma once

#include "rq_core/composition/CompoundGlyph.h"
#include "rq_core/composition/GlyphSize.h"

namespace qel {

/// A glyph with others inside and a size of its own, which is the preferred size until one is set. There is no way back, and 0 doesn't mean
/// "as needed": to leave the height to the layout, call only setWidth().
class SizedGlyph : public CompoundGlyph {
public:
    SizedGlyph(int xDir, int yDir)
        : m_xDir(xDir)
        , m_yDir(yDir)
    {
    }

    int width() override { return m_size.width.isSet() ? m_size.width.value() : preferredWidth(0); }
    /// Takes the nearest width between the minimum and the maximum. A maximum that isn't above the minimum doesn't count.
    void setWidth(int width) override;
    int height() override { return m_size.height.isSet() ? m_size.height.value() : preferredHeight(0); }
    void setHeight(int height) override;
    void setSize(int width, int height) override;
    int xDir() override { return m_xDir; }
    int yDir() override { return m_yDir; }

    /// Sizes and places what lies inside.
    virtual void layout() = 0;
    /// Lays out, unless layout is suspended. Call it when a glyph inside wants another size.
    virtual void contentsChanged() = 0;

protected:
    /// Called once for each change of the size.
    virtual void sizeChanged() = 0;
    /// What was set.
    GlyphSize const& givenSize() const { return m_size; }

private:
    int m_xDir;
    int m_yDir;
    GlyphSize m_size;
};

}
