#include "rq_core/composition/row_widths.h"

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/GlyphPosList.h"

#include <numeric>

namespace qel {

namespace {

using Widths = std::vector<int>;

long long sumOf(Widths const& widths)
{
    return std::accumulate(widths.begin(), widths.end(), 0LL);
}

/// How wide a glyph may be where not even these widths fit together. Those that need less keep it.
int limitToFit(Widths widths, long long room)
{
    std::sort(widths.begin(), widths.end());
    auto wider = std::ssize(widths);
    for (int const width : widths) {
        if (width * wider > room)
            return static_cast<int>(std::max(room / wider, 1LL));
        room -= width;
        --wider;
    }
    return INT_MAX;
}

/// A row that has less room than its glyphs prefer.
class NarrowRow {
public:
    NarrowRow(GlyphPosList const& glyphs, Widths const& preferred, long long width);

    Widths widths(int height) const;
    Widths lowest() const { return leastWidth(LEAST_PERCENT) <= m_width ? shares(LEAST_PERCENT) : brokenWords(); }

private:
    struct Part {
        Glyph* glyph;
        bool isText;
        int preferred;
        /// Without broken words; boxes are as wide as they prefer.
        int narrowest;
        int least;
    };

    long long leastWidth(int percent) const;
    Widths shares(int percent) const;
    Widths brokenWords() const;
    int heightOf(Widths const& widths, bool isLeast) const;

    std::vector<Part> m_parts;
    long long m_width;
};

NarrowRow::NarrowRow(GlyphPosList const& glyphs, Widths const& preferred, long long width)
    : m_width(width)
{
    Widths const least = leastWidthsInRow(glyphs, Glyph::LEAST);
    for (GlyphPos const* pos : glyphs) {
        Glyph& glyph = *pos->glyph;
        Part part{&glyph, GlyphUtils::wraps(glyph), preferred[m_parts.size()], 0, least[m_parts.size()]};
        // Turned text and columns that flow are wider than they could be because the row is so low.
        bool const isRigid = part.isText && part.preferred > glyph.preferredWidth(INT_MAX);
        part.narrowest = part.isText && !isRigid ? glyph.preferredWidth(Glyph::NARROWEST) : part.preferred;
        if (isRigid)
            part.least = part.preferred;
        m_parts.push_back(part);
    }
    if (leastWidth(LEAST_PERCENT) <= m_width)
        return;
    // The marks shrink, too, before words are broken.
    for (Part& part : m_parts) {
        if (!part.isText)
            part.least = widthOf(*part.glyph, Glyph::LEAST);
    }
}

Widths NarrowRow::widths(int height) const
{
    int percent = 100;
    while (percent > LEAST_PERCENT && leastWidth(percent) > m_width)
        percent -= 10;
    if (leastWidth(percent) > m_width)
        return brokenWords();
    Widths widths = shares(percent);
    if (height == INT_MAX || heightOf(widths, false) <= height)
        return widths;

    // Boxes within the texts' glyphs give way only where those beside them can't make enough room.
    Widths const lowest = shares(LEAST_PERCENT);
    bool const isLeast = heightOf(lowest, false) > height;
    int const tallest = std::max(height, heightOf(lowest, isLeast));
    while (percent > LEAST_PERCENT && heightOf(widths, isLeast) > tallest) {
        percent -= 10;
        widths = shares(percent);
    }
    return widths;
}

/// With boxes that have shrunk to this part, and no broken words.
long long NarrowRow::leastWidth(int percent) const
{
    long long sum = 0;
    for (Part const& part : m_parts)
        sum += shrunkTo(percent, part.least, part.narrowest);
    return sum;
}

/// The boxes shrink to this part. The texts share the rest, and each gives up a part of what it can do without.
Widths NarrowRow::shares(int percent) const
{
    Widths widths;
    long long wanted = 0;
    for (Part const& part : m_parts) {
        widths.push_back(static_cast<int>(shrunkTo(percent, part.least, part.narrowest)));
        wanted += part.isText ? part.preferred - widths.back() : 0;
    }
    long long const room = std::min(m_width - sumOf(widths), wanted);
    for (std::size_t i = 0; i < widths.size() && room > 0; ++i) {
        if (m_parts[i].isText)
            widths[i] += static_cast<int>((m_parts[i].preferred - widths[i]) * room / wanted);
    }
    return widths;
}

/// Not even the least widths fit, so the widest glyphs give way.
Widths NarrowRow::brokenWords() const
{
    Widths widths;
    for (Part const& part : m_parts)
        widths.push_back(part.isText ? part.least : part.preferred);
    int const limit = limitToFit(widths, m_width);
    for (int& width : widths)
        width = std::min(width, limit);
    return widths;
}

int NarrowRow::heightOf(Widths const& widths, bool isLeast) const
{
    int height = 0;
    for (std::size_t i = 0; i < widths.size(); ++i) {
        if (m_parts[i].isText)
            height = std::max(height, heightAt(*m_parts[i].glyph, widths[i], isLeast));
    }
    return height;
}

Widths preferredWidths(GlyphPosList const& glyphs, int height)
{
    Widths widths;
    for (GlyphPos const* pos : glyphs)
        widths.push_back(pos->glyph->preferredWidth(std::max(height, 1)));
    return widths;
}

}

std::vector<int> widthsInRow(GlyphPosList const& glyphs, long long width, int height)
{
    Widths const preferred = preferredWidths(glyphs, height);
    return sumOf(preferred) <= width ? preferred : NarrowRow(glyphs, preferred, width).widths(height);
}

std::vector<int> widthsInLowestRow(GlyphPosList const& glyphs, long long width)
{
    Widths const preferred = preferredWidths(glyphs, INT_MAX);
    return sumOf(preferred) <= width ? preferred : NarrowRow(glyphs, preferred, width).lowest();
}

std::vector<int> leastWidthsInRow(GlyphPosList const& glyphs, int which)
{
    int lineHeight = 0;
    for (GlyphPos const* pos : glyphs) {
        int const height = GlyphUtils::wraps(*pos->glyph) ? heightAt(*pos->glyph, INT_MAX, false) : 0;
        if (height > 0 && (lineHeight == 0 || height < lineHeight))
            lineHeight = height;
    }
    Widths widths;
    for (GlyphPos const* pos : glyphs) {
        bool const isMark = !GlyphUtils::wraps(*pos->glyph) && pos->glyph->preferredHeight(INT_MAX) <= 2LL * lineHeight;
        widths.push_back(isMark ? pos->glyph->preferredWidth(INT_MAX) : widthOf(*pos->glyph, which));
    }
    return widths;
}

}
