#include "rq_core/composition/TextGlyph.h"

#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/util/Math.h"

namespace qel {

void TextGlyph::setWidth(int width)
{
    m_size.setWidth(width, [this] { contentChanged(); });
}

void TextGlyph::setHeight(int height)
{
    m_size.setHeight(height, [this] { contentChanged(); });
}

void TextGlyph::setSize(int width, int height)
{
    m_size.setSize(width, height, [this] { contentChanged(); });
}

void TextGlyph::contentChanged()
{
    m_measured.width.clear();
    m_measured.height.clear();
}

/// Only upright text and text that is turned by a quarter can be held to the size of the glyph.
void TextGlyph::applyFormatSize()
{
    constexpr float THREE_QUARTERS = 4.712389f;
    SettableValue<int> const unlimited;
    // Text that turns itself chooses between the two in the glyph as it is.
    float const angle = m_text.autoRotate() ? 0 : Math::normalizeAngle(m_text.extraRotation(), 0.0f);
    bool const isUpright = angle == 0 || angle == Math::PI;
    bool const isCrosswise = angle == Math::HALF_PI || angle == THREE_QUARTERS;
    SettableValue<int> const& width = isUpright ? m_size.width : isCrosswise ? m_size.height : unlimited;
    SettableValue<int> const& height = isUpright ? m_size.height : isCrosswise ? m_size.width : unlimited;
    width.isSet() ? m_text.setFormatWidth(width.value()) : m_text.resetFormatWidth();
    height.isSet() ? m_text.setFormatHeight(height.value()) : m_text.resetFormatHeight();
    if (m_text.autoRotate() && m_text.isDirty())
        m_text.setExtraRotation(0);
}

void TextGlyph::calculateSize()
{
    applyFormatSize();
    m_text.layout(nullptr);
    m_measured.width.set(m_text.getBoundingBoxWidth());
    m_measured.height.set(m_text.getBoundingBoxHeight());
}

GlyphSize const& TextGlyph::measured()
{
    if (!m_measured.width.isSet() || m_text.isDirty())
        calculateSize();
    return m_measured;
}

void TextGlyph::render(int x, int y, UQAlignPointtag anchor)
{
    calculateSize();
    VRect const& box = m_text.textBox();
    GDIRECTtag drawn;
    m_text.isFrame() ? m_text.frameBox().getBoundingRect(drawn) : box.getBoundingRect(drawn);
    int const baseline = box.ascent().isSet() ? box.ascent().value() : box.height();
    m_text.render(GlyphUtils::offsetX(x, drawn.right - drawn.left, anchor, UQALIGNPOINT_MIDDLE_CENTER, xDir()),
        GlyphUtils::offsetY(y, drawn.bottom - drawn.top, baseline, anchor, UQALIGNPOINT_MIDDLE_CENTER, yDir()), UQALIGNPOINT_MIDDLE_CENTER,
        nullptr);
}

void TextGlyph::dumpGlyphData(PrintStream& stream, int, int)
{
    WString text;
    m_text.getText(text);
    stream.print("text=\"");
    stream.print(text);
    stream.print("\"\nOptions: ");
    stream.print(m_text.wrap() ? "enableWrap " : "disableWrap ");
    stream.print(m_text.autoRotate() ? "enableAutoRotate " : "disableAutoRotate ");
    stream.print(m_text.visible() ? "visible " : "hidden ");
    stream.print("\nfontScale=");
    stream.print(m_text.yScale().value() * 100);
    stream.print("%textRotationAngle=");
    stream.print(m_text.extraRotation() * 180 / Math::PI);
    stream.write('\n');
    contentChanged();
    m_text.setDirty();
    stream.print(m_text.charStyle());
}

}
