/*
 * Reads the vertical metrics of glyphs, cuts them down to the glyphs that are kept and writes them
 * again. The leading glyphs have a height and a bearing, the rest only a bearing, and the number
 * of leading ones stands in vhea. So New() needs vhea first, and Update() passes the new number
 * back to it after rebuilding.
 */
#include "rq_core/font/tables/TTFTableVmtx.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/GlyphEntries.h"
#include "rq_core/font/tables/TTFTableVhea.h"

TTFTableVmtx* TTFTableVmtx::New(TTFFont* font, TABLEDIRECTORY entry)
{
    if (!font->m_vhea || !font->m_maxp)
        return nullptr;
    std::unique_ptr<TTFTableVmtx> table(new TTFTableVmtx(font, entry));
    table->InitialRead();
    return table.release();
}

// The count is copied from vhea now, so reading doesn't depend on later changes there. It is
// capped at the number of glyphs: a count of 12 with 10 glyphs becomes 10.
TTFTableVmtx::TTFTableVmtx(TTFFont* font, TABLEDIRECTORY const& entry)
    : TTFTableParsed(font, entry)
    , m_longCountInFile(static_cast<unsigned short>(std::min<unsigned int>(font->m_vhea->numOfLongVerMetrics, font->sourceGlyphCount())))
{
}

void TTFTableVmtx::readFields(TTFTableReader& reader)
{
    numOfLongVerMetrics = m_longCountInFile;
    m_metrics.resize(m_font->sourceGlyphCount());
    // Declared outside the loop so that the last height carries over: with 2 long metrics and 3
    // glyphs, glyph 2 gets the height of glyph 1.
    unsigned short advanceHeight = 0;
    for (unsigned int glyph = 0; glyph < m_metrics.size(); ++glyph) {
        if (glyph < numOfLongVerMetrics)
            advanceHeight = reader.read<unsigned short>();
        m_metrics[glyph] = {advanceHeight, reader.read<short>()};
    }
}

void TTFTableVmtx::writeFields(TTFTableWriter& writer) const
{
    for (unsigned int glyph = 0; glyph < m_metrics.size(); ++glyph) {
        if (glyph < numOfLongVerMetrics)
            writer.write(m_metrics[glyph].advanceHeight);
        writer.write(m_metrics[glyph].topSideBearing);
    }
}

unsigned short TTFTableVmtx::GetHeightForGlyph(unsigned int glyph)
{
    InitialRead();
    return glyph < std::min<std::size_t>(numOfLongVerMetrics, m_metrics.size()) ? m_metrics[glyph].advanceHeight : 0;
}

unsigned int TTFTableVmtx::Update()
{
    std::vector<unsigned short> const& glyphs = m_font->subsetGlyphs();
    if (glyphs.empty())
        return update();
    // The cut looks metrics up by old glyph ids, but leaves them in the order of the kept glyphs,
    // so it must not run on them twice.
    if (!isRebuilt()) {
        if (!InitialRead())
            return qel::ERR_READ_OR_WRITE;
        keepMetrics(glyphs);
        if (unsigned int const result = rebuild())
            return result;
    }
    TTFTableVhea* const vhea = m_font->m_vhea;
    if (!vhea)
        return 0;
    vhea->numOfLongVerMetrics = numOfLongVerMetrics;
    return vhea->Update();
}

void TTFTableVmtx::keepMetrics(std::vector<unsigned short> const& glyphs)
{
    m_metrics = entriesOfGlyphs(glyphs, m_metrics);
    auto const longCount = std::count_if(glyphs.begin(), glyphs.end(), [&](unsigned short glyph) { return glyph < numOfLongVerMetrics; });
    // Glyphs behind the long metrics share the height of the last one there. If theirs differ, all are written as long metrics.
    auto const first = m_metrics.begin() + std::max<std::ptrdiff_t>(longCount, 1);
    // Say 3 metrics were long. Keeping glyphs 0, 2 and 5 gives a longCount of 2, and glyph 5
    // shares the height of glyph 2, so 2 suffice. Keeping 0, 1 and 5 needs 3 if glyphs 1 and 2
    // differ in height.
    bool const isEnough
        = std::all_of(first, m_metrics.end(), [&](Metric const& metric) { return metric.advanceHeight == first[-1].advanceHeight; });
    numOfLongVerMetrics = static_cast<unsigned short>(isEnough ? first - m_metrics.begin() : glyphs.size());
}
