#pragma once

#include "rq_core/composition/GlyphSize.h"
#include "rq_core/composition/TextObject.h"

namespace qel {

/// A text as a box among others. It prefers the size that its text takes; a size that it is given becomes the format of the text. In a box
/// that is larger the text lies at the point that the box is held by, in compositions the upper left corner. So the alignment of a column
/// doesn't move it: there the box is as wide as the column.
class TextGlyph : public Glyph {
public:
    // The arguments are those of the text.

    TextGlyph(UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1, int frameParam2)
        : m_text(engine, xDir, yDir, frameParam3, frameParam1, frameParam2)
    {
    }
    TextGlyph(unsigned short const* text, unsigned int length, UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1,
        int frameParam2)
        : m_text(text, length, engine, xDir, yDir, frameParam3, frameParam1, frameParam2)
    {
    }
    TextGlyph(unsigned int changeItemId, UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1, int frameParam2)
        : m_text(changeItemId, engine, xDir, yDir, frameParam3, frameParam1, frameParam2)
    {
    }

    /// To be changed at will, save for its format, which the glyph sets.
    TextObject& text() { return m_text; }

    int width() override { return m_size.width.isSet() ? m_size.width.value() : preferredWidth(0); }
    void setWidth(int width) override;
    int minimumWidth() override { return 0; }
    int maximumWidth() override { return -1; }
    int preferredWidth(int which) override;
    bool autoWidth() override { return false; }
    int height() override { return m_size.height.isSet() ? m_size.height.value() : preferredHeight(0); }
    void setHeight(int height) override;
    int minimumHeight() override { return 0; }
    int maximumHeight() override { return -1; }
    int preferredHeight(int) override;
    bool autoHeight() override { return true; }
    void setSize(int width, int height) override;
    int xDir() override { return m_text.textBox().xDir(); }
    int yDir() override { return m_text.textBox().yDir(); }
    void render(int x, int y, UQAlignPointtag anchor) override;
    /// The text is laid out anew after a dump.
    void dumpGlyphData(PrintStream& stream, int x, int y) override;

    /// Called after each change of the size.
    virtual void contentChanged();

private:
    void applyFormatSize(bool isMeasured);
    void calculateSize();
    GlyphSize const& measured();

    TextObject m_text;
    GlyphSize m_size;
    /// Set while it is that of the text in its format.
    GlyphSize m_measured;
};

}
