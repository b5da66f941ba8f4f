#pragma once

#include "rq_core/font/tables/TTFTable.h"

/// The widths of all glyphs at some sizes, in pixels. Fonts don't load this table: TTFTableVmtx shows how to add it.
class TTFTableHdmx : public TTFTableParsed {
public:
    struct DeviceRecord {
        unsigned char pixelSize;
        unsigned char maxWidth;
        std::vector<unsigned char> widths; ///< by glyph
    };

    /// Null without maxp.
    static TTFTableHdmx* New(TTFFont*, TABLEDIRECTORY);

    /// Leaves the glyphs that are kept. Returns 0, or 9 when the table can't be read.
    unsigned int Update();

    unsigned short version = 0;
    unsigned int numGlyphs = 0;
    std::vector<DeviceRecord> records;

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
