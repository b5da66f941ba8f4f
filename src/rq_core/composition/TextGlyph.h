#pragma once

#include "rq_core/composition/GlyphSize.h"
#include "rq_core/composition/TextObject.h"

namespace qel {

/// A text as a box in a layout.
///
///     #include "rq_core/util/Utf16Literal.h"
///
///     TextGlyph title(utf16<"Rain in May">, TextObject::NO_LENGTH, service, 1, 1, 1, 0, 0);
///     title.text().enableWrap();
///     column.add(title);
///
/// `service` is a UQText. The glyph prefers the size that its text takes. A size that it is given becomes the format of the text. In a
/// larger box the text stands at the upper left; render() with another anchor moves it there. So it isn't centered by UQHORIZALIGN_CENTER
/// in a column, where its box is as wide as the column, nor by UQVERTALIGN_MIDDLE in a row: put it into a FlowComposition that has this
/// alignment, and that into the column or row.
class TextGlyph : public Glyph {
public:
    // The arguments are those of TextObject.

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

    /// You may change everything but the format, which the glyph sets.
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
    int preferredHeight(int which) override;
    bool autoHeight() override { return true; }
    void setSize(int width, int height) override;
    int xDir() override { return m_text.textBox().xDir(); }
    int yDir() override { return m_text.textBox().yDir(); }
    void render(int x, int y, UQAlignPointtag anchor) override;
    /// After a dump the text is laid out again.
    void dumpGlyphData(PrintStream& stream, int x, int y) override;

    /// Called after each change of the size.
    virtual void contentChanged();

private:
    /// Such a text is measured only in the size that the glyph has: texts that share its scale shrink with it, and don't grow back.
    bool shrinksItself() const { return m_text.autoScale() && m_text.isFrame(); }
    void applyFormatSize(bool isMeasured);
    void calculateSize();
    GlyphSize const& measured();

    TextObject m_text;
    GlyphSize m_size;
    /// The size of the text in its format. Not set when it has to be measured again.
    GlyphSize m_measured;
};

}
