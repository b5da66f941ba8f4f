#pragma once

#include "rq_core/font/tables/TTFTable.h"

/// The advance height and top side bearing of each glyph, in units of the font. It takes its counts from vhea and maxp.
///
/// Fonts don't load this table, nor hdmx, kern, LTSH and vhea: whoever wants one makes it and adds it to its font, which then measures
/// with it and writes it. A font that is subset writes them with the old glyphs unless they are updated in between, and browsers refuse
/// a font whose vmtx has other glyphs:
///
///     TABLEDIRECTORY entries[2]; // of vhea and vmtx, from the directory at the start of the font's file: the font doesn't keep them
///     ...
///     font->addTable(TTFTableVhea::New(font, entries[0]));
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

    /// 0 for a glyph that has no height of its own.
    unsigned short GetHeightForGlyph(unsigned int glyph);
    /// Keeps the metrics of the font's subset, once, and updates vhea. Returns 0, or 9 when one of the two can't be read.
    unsigned int Update();

    unsigned short numOfLongVerMetrics = 0; ///< glyphs beyond have no height of their own, but the last one of these
    std::vector<Metric> m_metrics;          ///< by glyph

protected:
    TTFTableVmtx(TTFFont*, TABLEDIRECTORY const&);
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    void keepMetrics(std::vector<unsigned short> const& glyphs);

    unsigned short m_longCountInFile;
};
