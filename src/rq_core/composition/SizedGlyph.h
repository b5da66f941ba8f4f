#pragma once

#include "rq_core/composition/CompoundGlyph.h"
#include "rq_core/composition/GlyphSize.h"

namespace qel {

/// A glyph with others inside and a size of its own. Until one is set, that is the preferred size.
class SizedGlyph : public CompoundGlyph {
public:
    SizedGlyph(int xDir, int yDir)
        : m_xDir(xDir)
        , m_yDir(yDir)
    {
    }

    int width() override { return m_size.width.isSet() ? m_size.width.value() : preferredWidth(0); }
    /// Kept between the minimum and a maximum that is above it.
    void setWidth(int width) override;
    int height() override { return m_size.height.isSet() ? m_size.height.value() : preferredHeight(0); }
    void setHeight(int height) override;
    void setSize(int width, int height) override;
    int xDir() override { return m_xDir; }
    int yDir() override { return m_yDir; }

    /// Sizes and places what lies inside.
    virtual void layout() = 0;
    /// Lays out unless that is suspended: also for when a child wants another size.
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
