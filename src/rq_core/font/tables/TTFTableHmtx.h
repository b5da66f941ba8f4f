#pragma once

#include "rq_core/font/tables/TTFTable.h"

struct TTFTableHmtxHMetric {
    unsigned int glyph;
    unsigned short advanceWidth;
    short lsb; ///< left side bearing
};

/// The advance width and left side bearing of each glyph, in units of the font. It takes its counts from hhea and maxp.
class TTFTableHmtx : public TTFTableParsed {
public:
    /// Null without maxp or hhea.
    static TTFTableHmtx* New(TTFFont*, TABLEDIRECTORY);

    /// 0 for a glyph that the font doesn't have.
    unsigned short GetWidthForGlyph(unsigned int glyph);
    short GetLSBForGlyph(unsigned int glyph);

    /// Keeps a whole metric for each glyph of the subset, and tells hhea how many there are.
    unsigned int update() override;

    unsigned short numberOfHMetrics; ///< glyphs beyond have the width of the last of these
    unsigned short numGlyphs;
    std::vector<TTFTableHmtxHMetric> m_metrics; ///< by glyph

protected:
    TTFTableHmtx(TTFFont*, TABLEDIRECTORY const&);
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    TTFTableHmtxHMetric metricOf(unsigned int glyph);
};
