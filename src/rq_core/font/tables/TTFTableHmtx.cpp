/*
 * Gives each glyph its advance width and left side bearing, read when first asked for. The counts
 * that shape the table come from hhea and maxp, so both must exist before it is created. For a
 * subset, update() replaces the metrics and passes the new count back to hhea.
 */
#include "rq_core/font/tables/TTFTableHmtx.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableHhea.h"
#include "rq_core/font/tables/TTFTableMaxp.h"

TTFTableHmtx* TTFTableHmtx::New(TTFFont* font, TABLEDIRECTORY entry)
{
    if (!font->m_hhea || !font->m_maxp)
        return nullptr;
    // The constructor copies numberOfHMetrics, so hhea must have been read by then.
    font->m_hhea->InitialRead();
    return new TTFTableHmtx(font, entry);
}

TTFTableHmtx::TTFTableHmtx(TTFFont* font, TABLEDIRECTORY const& entry)
    : TTFTableParsed(font, entry)
    , numberOfHMetrics(std::min(font->m_hhea->numberOfHMetrics, font->m_maxp->numGlyphs))
    , numGlyphs(font->m_maxp->numGlyphs)
{
}

void TTFTableHmtx::readFields(TTFTableReader& reader)
{
    m_metrics.resize(numGlyphs);
    unsigned short advanceWidth = 0;
    for (unsigned int glyph = 0; glyph < numGlyphs; ++glyph) {
        // With 5 glyphs and 3 metrics, glyphs 0 to 2 have a width and a bearing. Glyphs 3 and 4
        // have only a bearing and keep the width of glyph 2.
        if (glyph < numberOfHMetrics)
            advanceWidth = reader.read<unsigned short>();
        m_metrics[glyph] = {glyph, advanceWidth, reader.read<short>()};
    }
}

void TTFTableHmtx::writeFields(TTFTableWriter& writer) const
{
    for (TTFTableHmtxHMetric const& metric : m_metrics) {
        if (metric.glyph < numberOfHMetrics)
            writer.write(metric.advanceWidth);
        writer.write(metric.lsb);
    }
}

TTFTableHmtxHMetric TTFTableHmtx::metricOf(unsigned int glyph)
{
    InitialRead();
    return glyph < m_metrics.size() ? m_metrics[glyph] : TTFTableHmtxHMetric{};
}

unsigned short TTFTableHmtx::GetWidthForGlyph(unsigned int glyph)
{
    return metricOf(glyph).advanceWidth;
}

short TTFTableHmtx::GetLSBForGlyph(unsigned int glyph)
{
    return metricOf(glyph).lsb;
}

unsigned int TTFTableHmtx::update()
{
    std::vector<unsigned short> const& glyphs = m_font->subsetGlyphs();
    if (glyphs.empty() || isRebuilt())
        return TTFTableParsed::update();
    std::vector<TTFTableHmtxHMetric> kept;
    kept.reserve(glyphs.size());
    for (unsigned int const glyph : glyphs) {
        kept.push_back(metricOf(glyph));
        // The new number is the place in the list: glyphs 0, 5 and 9 become 0, 1 and 2.
        // writeFields() compares it with numberOfHMetrics to decide whether to write a width.
        kept.back().glyph = static_cast<unsigned int>(kept.size() - 1);
    }
    m_metrics = std::move(kept);
    // With both counts equal, each glyph is written with its own width, even one that shared the
    // last width before.
    numGlyphs = numberOfHMetrics = static_cast<unsigned short>(m_metrics.size());
    if (TTFTableHhea* const hhea = m_font->m_hhea) {
        hhea->InitialRead();
        hhea->numberOfHMetrics = numberOfHMetrics;
    }
    return rebuild();
}
