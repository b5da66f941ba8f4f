#pragma once

#include "rq_core/font/tables/TTFTable.h"

/// The widths of all glyphs at certain sizes, in pixels. Fonts don't load this table by themselves, as TTFTableVmtx says.
class TTFTableHdmx : public TTFTableParsed {
public:
    struct DeviceRecord {
        unsigned char pixelSize;
        unsigned char maxWidth;
        std::vector<unsigned char> widths; ///< by glyph
    };

    /// Null without maxp.
    static TTFTableHdmx* New(TTFFont*, TABLEDIRECTORY);

    /// Keeps the glyphs of the font's subset, once. Returns 0, or 9 when the table can't be read.
    unsigned int Update();

    unsigned short version = 0;
    unsigned int numGlyphs = 0;
    std::vector<DeviceRecord> records;

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
