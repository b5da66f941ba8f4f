#pragma once

#include "rq_core/font/tables/TTFTable.h"

/// How high each glyph is in vertical lines, and how far its outline is from its upper edge, in units of the font. The numbers of entries
/// come from vhea and maxp.
///
/// Fonts don't load the tables vmtx, vhea, hdmx, kern and LTSH. If you want one, make it and add it to its font, which then measures with
/// it and writes it. When the font is cut down to some characters, call Update() for these tables yourself: browsers refuse a font whose
/// vmtx has other glyphs.
///
///     TABLEDIRECTORY entries[2]; // of vhea and vmtx, from the directory at the start of the font's file: the font doesn't keep them
///     ...
///     font->addTable(TTFTableVhea::New(font, entries[0])); // TTFTableVhea.h
///     auto* const vmtx = TTFTableVmtx::New(font, entries[1]);
///     font->addTable(vmtx);
///     ...
///     font->update();
///     vmtx->Update();
///     font->write(stream, TTFFile::FORMAT_WOFF);
class TTFTableVmtx : public TTFTableParsed {
public:
    struct Metric {
        unsigned short advanceHeight;
        short topSideBearing;
    };

    /// Null without maxp or vhea.
    static TTFTableVmtx* New(TTFFont*, TABLEDIRECTORY);

    /// 0 for a glyph behind numOfLongVerMetrics.
    unsigned short GetHeightForGlyph(unsigned int glyph);
    /// Leaves the metrics of the glyphs that are kept, and updates vhea. Returns 0, or 9 when one of the two can't be read.
    unsigned int Update();

    unsigned short numOfLongVerMetrics = 0; ///< so many glyphs have heights of their own; those behind them have the last height
    std::vector<Metric> m_metrics;          ///< by glyph

protected:
    TTFTableVmtx(TTFFont*, TABLEDIRECTORY const&);
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    void keepMetrics(std::vector<unsigned short> const& glyphs);

    unsigned short m_longCountInFile;
};
