/*
 * Measures and draws a text that may be level, turned by a quarter or slanting. Questions about
 * preferred sizes go straight to the text where its direction and options allow; the others go
 * through measured(), which lays the text out and keeps the bounding box until contentChanged() is
 * called or the text is dirty. Measuring and drawing share one text object but may give it
 * different formats, so applyFormatSize() has to run before each layout.
 */
#include "rq_core/composition/TextGlyph.h"

#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/util/Math.h"

#include <climits>
#include <numeric>

namespace qel {

namespace {

enum class Lines {
    ACROSS,
    UPWARDS_OR_DOWNWARDS,
    SLANTING,
};

Lines linesOf(TextObject const& text)
{
    // One and a half times pi, in radians.
    constexpr float THREE_QUARTERS = 4.712389f;
    // With autoRotate the text picks its direction later, to fit the glyph. Here it counts as level.
    if (text.autoRotate() || text.extraRotation() == 0)
        return Lines::ACROSS;
    float const angle = Math::normalizeAngle(text.extraRotation(), 0.0f);
    if (angle == 0 || angle == Math::PI)
        return Lines::ACROSS;
    // The angles are compared exactly, so text that is turned by almost a quarter counts as
    // slanting and isn't held to the glyph's size.
    return angle == Math::HALF_PI || angle == THREE_QUARTERS ? Lines::UPWARDS_OR_DOWNWARDS : Lines::SLANTING;
}

/// Turned text gets lower where it has room for more lines.
int leastHeightOfTurned(TextObject& text, int width)
{
    // Bisects between a height taken as too low and one taken as enough. With a shortest line of
    // 20 and a natural height of 100 it starts from 19 and 100 and tries 59; if the text is too
    // wide there, it goes on between 59 and 100. The natural height itself isn't tested, so it is
    // the answer when no lower one fits.
    int height = text.naturalSize().height;
    int tooLow = text.shortestLine() - 1;
    while (height - tooLow > 1) {
        int const middle = std::midpoint(tooLow, height);
        (text.sizeAt(middle).width > width ? tooLow : height) = middle;
    }
    return height;
}

}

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

int TextGlyph::preferredWidth(int which)
{
    Lines const lines = linesOf(m_text);
    if (lines == Lines::ACROSS && !m_text.autoRotate())
        return which == NARROWEST || which == LEAST ? std::min(m_text.shortestLine(), m_text.naturalSize().width)
                                                    : m_text.naturalSize().width;
    // Lines of such text run along the height, so a positive `which` is the length of a line: 40
    // asks how wide the text gets with lines of 40. A negative one sets no limit.
    if (lines == Lines::UPWARDS_OR_DOWNWARDS && which != 0 && !shrinksItself())
        return m_text.sizeAt(which > 0 ? which : INT_MAX).width;
    return measured().width.value();
}

int TextGlyph::preferredHeight(int which)
{
    Lines const lines = linesOf(m_text);
    // With -80 this looks for the least height at which the text fits into a width of 80. Zero and
    // positive values get the natural height.
    if (lines == Lines::UPWARDS_OR_DOWNWARDS)
        return which < 0 && !shrinksItself() ? leastHeightOfTurned(m_text, -which) : m_text.naturalSize().height;
    // The sign doesn't matter here: 80 and -80 both ask for the height at a width of 80. With 0
    // the width that was set counts, and without one the lines have no limit.
    if (lines == Lines::ACROSS && !m_text.autoRotate() && !shrinksItself())
        return m_text.sizeAt(which != 0 ? std::abs(which) : m_size.width.isSet() ? m_size.width.value() : INT_MAX).height;
    return measured().height.value();
}

void TextGlyph::contentChanged()
{
    m_measured.width.clear();
    m_measured.height.clear();
}

/// Only upright text and text that is turned by a quarter can be held to the size of the glyph.
void TextGlyph::applyFormatSize(bool isMeasured)
{
    // Stays empty for slanting text, so both format sizes are reset below. For a quarter turn the
    // sides change places: a glyph 30 wide and 200 high gives a format width of 200 and a format
    // height of 30.
    GlyphSize format;
    if (linesOf(m_text) == Lines::ACROSS)
        format = m_size;
    else if (linesOf(m_text) == Lines::UPWARDS_OR_DOWNWARDS)
        format = {m_size.height, m_size.width};
    // The glyph's present height is left out while measuring: a text that scales would shrink to it and not grow again.
    if (isMeasured && m_text.autoScale() && !m_text.autoRotate())
        format.height.clear();
    format.width.isSet() ? m_text.setFormatWidth(format.width.value()) : m_text.resetFormatWidth();
    format.height.isSet() ? m_text.setFormatHeight(format.height.value()) : m_text.resetFormatHeight();
    // Comes after the format, so that it also sees a text which the new format has made dirty.
    // Such a text starts level again and doesn't keep the angle found for the former size.
    if (m_text.autoRotate() && m_text.isDirty())
        m_text.setExtraRotation(0);
}

void TextGlyph::calculateSize()
{
    applyFormatSize(true);
    m_text.layout(nullptr);
    m_measured.width.set(m_text.getBoundingBoxWidth());
    m_measured.height.set(m_text.getBoundingBoxHeight());
}

GlyphSize const& TextGlyph::measured()
{
    // Both measures are set and cleared together, so the width stands for the height too.
    if (!m_measured.width.isSet() || m_text.isDirty())
        calculateSize();
    return m_measured;
}

void TextGlyph::render(int x, int y, UQAlignPointtag anchor)
{
    applyFormatSize(false);
    // Asked before layout(): if the format for drawing has changed the text, the kept measures no
    // longer describe it.
    if (m_text.isDirty())
        m_measured = {};
    m_text.layout(nullptr);
    VRect const& box = m_text.textBox();
    GDIRECTtag drawn;
    m_text.isFrame() ? m_text.frameBox().getBoundingRect(drawn) : box.getBoundingRect(drawn);
    // Without an ascent, the lower edge of the box serves as the baseline.
    int const baseline = box.ascent().isSet() ? box.ascent().value() : box.height();
    // The offsets lead from the caller's anchor to the middle of what is drawn, so the text is
    // drawn by its middle whatever the anchor was.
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
    // Printing also drops the measures and marks the text dirty, so the next measuring or drawing
    // lays it out anew.
    contentChanged();
    m_text.setDirty();
    stream.print(m_text.charStyle());
}

}
