#include "rq_core/composition/line_lengths.h"

#include "rq_core/composition/CompoundGlyph.h"
#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/GlyphPosList.h"

#include <numeric>
#include <optional>

namespace qel {

namespace {

using Lengths = std::vector<int>;

long long sumOf(Lengths const& lengths)
{
    return std::accumulate(lengths.begin(), lengths.end(), 0LL);
}

/// Gives the texts what these lengths leave, each a part of what it lacks. Nothing if the lengths don't fit.
std::optional<Lengths> shareRest(GlyphPosList const& glyphs, Lengths lengths, Lengths const& preferred, long long room)
{
    long long const rest = room - sumOf(lengths);
    if (rest < 0)
        return std::nullopt;
    Lengths lacking;
    for (int i = 0; i < glyphs.size(); ++i)
        lacking.push_back(GlyphUtils::wraps(*glyphs[i]->glyph) ? std::max(preferred[i] - lengths[i], 0) : 0);
    long long const wanted = sumOf(lacking);
    for (std::size_t i = 0; i < lengths.size() && wanted > 0; ++i)
        lengths[i] += static_cast<int>(lacking[i] * std::min(rest, wanted) / wanted);
    return lengths;
}

/// How wide a glyph may be where not even these widths fit together. Those that need less keep it.
int limitToFit(Lengths widths, long long room)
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

/// The height of the first text that lies in a glyph, in one line. 0 if there is none.
int heightOfLine(Glyph& glyph)
{
    if (!GlyphUtils::hasChildren(glyph))
        return GlyphUtils::wraps(glyph) ? heightAt(glyph, INT_MAX, false) : 0;
    auto& compound = dynamic_cast<CompoundGlyph&>(glyph);
    int height = 0;
    for (int i = 0; i < compound.childCount() && height == 0; ++i)
        height = heightOfLine(*compound.childAt(i));
    return height;
}

int leastHeightOfTexts(GlyphPosList const& glyphs, Lengths const& widths)
{
    int height = 0;
    for (int i = 0; i < glyphs.size(); ++i) {
        if (GlyphUtils::wraps(*glyphs[i]->glyph))
            height = std::max(height, heightAt(*glyphs[i]->glyph, widths[i], true));
    }
    return height;
}

/// A row that has less room than its glyphs prefer.
class NarrowRow {
public:
    NarrowRow(GlyphPosList const& glyphs, Lengths const& preferred, long long room);

    /// With the largest boxes that leave the texts enough room in this height. Nothing if none do.
    std::optional<Lengths> widthsWithin(int height) const;
    /// With boxes that have shrunk as far as they may.
    Lengths leastWidths() const;

private:
    std::optional<Lengths> widthsAt(int percent, bool keepsLowTexts) const;

    GlyphPosList const& m_glyphs;
    long long m_room;
    Lengths m_preferred;
    /// Without broken words, and with boxes of their full size.
    Lengths m_narrowest;
    Lengths m_least;
    /// Those of texts that are this wide because the row is so low: turned text and columns that flow. 0 for others.
    Lengths m_low;
};

NarrowRow::NarrowRow(GlyphPosList const& glyphs, Lengths const& preferred, long long room)
    : m_glyphs(glyphs)
    , m_room(room)
    , m_preferred(preferred)
    , m_narrowest(preferred)
    , m_least(leastWidthsInRow(glyphs, Glyph::LEAST))
{
    // The marks shrink, too, before words are broken.
    bool const keepsMarks = sumOf(m_least) <= room;
    for (int i = 0; i < glyphs.size(); ++i) {
        Glyph& glyph = *glyphs[i]->glyph;
        bool const isText = GlyphUtils::wraps(glyph);
        if (isText)
            m_narrowest[i] = glyph.preferredWidth(Glyph::NARROWEST);
        else if (!keepsMarks)
            m_least[i] = widthOf(glyph, Glyph::LEAST);
        else if (glyph.autoWidth())
            m_least[i] = preferred[i]; // columns of boxes don't get narrower
        m_low.push_back(isText && preferred[i] > glyph.preferredWidth(INT_MAX) ? preferred[i] : 0);
    }
}

std::optional<Lengths> NarrowRow::widthsWithin(int height) const
{
    for (int percent = 100; percent >= LEAST_PERCENT; percent -= 10) {
        for (bool const keepsLowTexts : {true, false}) {
            std::optional<Lengths> const widths = widthsAt(percent, keepsLowTexts);
            if (widths && (height == INT_MAX || leastHeightOfTexts(m_glyphs, *widths) <= height))
                return widths;
        }
    }
    return std::nullopt;
}

Lengths NarrowRow::leastWidths() const
{
    if (auto const widths = widthsAt(LEAST_PERCENT, false))
        return *widths;
    // There is no room for the words, so the widest glyphs give way.
    Lengths widths = m_preferred;
    for (int i = 0; i < m_glyphs.size(); ++i) {
        if (GlyphUtils::wraps(*m_glyphs[i]->glyph))
            widths[i] = m_least[i];
    }
    int const limit = limitToFit(widths, m_room);
    for (int& width : widths)
        width = std::min(width, limit);
    return widths;
}

std::optional<Lengths> NarrowRow::widthsAt(int percent, bool keepsLowTexts) const
{
    Lengths widths;
    for (std::size_t i = 0; i < m_least.size(); ++i) {
        int const width = static_cast<int>(shrunkTo(percent, m_least[i], m_narrowest[i]));
        widths.push_back(keepsLowTexts ? std::max(width, m_low[i]) : width);
    }
    return shareRest(m_glyphs, widths, m_preferred, m_room);
}

}

std::vector<int> widthsInRow(GlyphPosList const& glyphs, long long room, int height)
{
    Lengths preferred(glyphs.size());
    for (int i = 0; i < glyphs.size(); ++i)
        preferred[i] = glyphs[i]->glyph->preferredWidth(std::max(height, 1));
    if (sumOf(preferred) <= room)
        return preferred;
    NarrowRow const row(glyphs, preferred, room);
    if (auto const widths = row.widthsWithin(height))
        return *widths;
    Lengths const lowest = widthsInLowestRow(glyphs, room);
    return row.widthsWithin(leastHeightOfTexts(glyphs, lowest)).value_or(lowest);
}

std::vector<int> widthsInLowestRow(GlyphPosList const& glyphs, long long room)
{
    Lengths lowest;
    int lowestHeight = 0;
    Lengths tried;
    // The texts share the room that is left. Which row is the lowest depends on what each of them asks for: its full width, that without
    // the boxes in it, or that of columns side by side and turned text in many lines.
    for (int const which : {INT_MAX, Glyph::UNBROKEN, 1}) {
        Lengths preferred;
        for (GlyphPos const* pos : glyphs)
            preferred.push_back(pos->glyph->preferredWidth(GlyphUtils::wraps(*pos->glyph) ? which : INT_MAX));
        if (preferred == tried)
            continue;
        Lengths const widths = sumOf(preferred) <= room ? preferred : NarrowRow(glyphs, preferred, room).leastWidths();
        int const height = leastHeightOfTexts(glyphs, widths);
        if (lowest.empty() || height < lowestHeight) {
            lowest = widths;
            lowestHeight = height;
        }
        tried = preferred;
    }
    return lowest;
}

std::vector<int> leastWidthsInRow(GlyphPosList const& glyphs, int which)
{
    long long const mostOfMark = 2LL * glyphs.greatest(heightOfLine);
    Lengths widths;
    for (GlyphPos const* pos : glyphs) {
        Glyph& glyph = *pos->glyph;
        bool const keepsWidth = !GlyphUtils::wraps(glyph) && (glyph.autoWidth() || glyph.preferredHeight(INT_MAX) <= mostOfMark);
        widths.push_back(keepsWidth ? glyph.preferredWidth(INT_MAX) : widthOf(glyph, which));
    }
    return widths;
}

std::vector<int> heightsInColumn(GlyphPosList const& glyphs, int width, long long room)
{
    Lengths preferred;
    for (GlyphPos const* pos : glyphs)
        preferred.push_back(heightAt(*pos->glyph, width, false));
    if (sumOf(preferred) <= room)
        return preferred;
    Lengths least;
    for (int i = 0; i < glyphs.size(); ++i)
        least.push_back(std::min(heightAt(*glyphs[i]->glyph, width, true), preferred[i]));
    for (int percent = 100; percent >= LEAST_PERCENT; percent -= 10) {
        Lengths heights;
        for (std::size_t i = 0; i < least.size(); ++i)
            heights.push_back(std::max(static_cast<int>(percentOf(preferred[i], percent)), least[i]));
        if (auto const shared = shareRest(glyphs, heights, preferred, room))
            return *shared;
    }
    // Flows that shrink can get lower than a tenth of what they prefer.
    return shareRest(glyphs, least, preferred, room).value_or(least);
}

}
