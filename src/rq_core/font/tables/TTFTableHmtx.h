#pragma once

#include "rq_core/font/tables/TTFTable.h"

struct TTFTableHmtxHMetric {
    unsigned int glyph;
    unsigned short advanceWidth;
    short lsb; ///< left side bearing
};

/// How wide each glyph is, and how far its outline is from its left edge, in units of the font. The numbers of entries come from hhea and
/// maxp.
class TTFTableHmtx : public TTFTableParsed {
public:
    /// Null without maxp or hhea.
    static TTFTableHmtx* New(TTFFont*, TABLEDIRECTORY);

    /// The advance width: how far the next glyph stands. 0 for a glyph that the font doesn't have.
    unsigned short GetWidthForGlyph(unsigned int glyph);
    short GetLSBForGlyph(unsigned int glyph);

    /// Leaves the metrics of the glyphs that are kept, and sets their number in hhea.
    unsigned int update() override;

    unsigned short numberOfHMetrics; ///< so many glyphs have widths of their own; those behind them have the last width
    unsigned short numGlyphs;
    std::vector<TTFTableHmtxHMetric> m_metrics; ///< by glyph

protected:
    TTFTableHmtx(TTFFont*, TABLEDIRECTORY const&);
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    TTFTableHmtxHMetric metricOf(unsigned int glyph);
};
