#pragma once

#include "rq_core/font/tables/TTFTable.h"

/// The size from which on the width of each glyph grows evenly. Fonts don't load this table: TTFTableVmtx shows how to add it.
class TTFTableLtsh : public TTFTableParsed {
public:
    /// Null without maxp.
    static TTFTableLtsh* New(TTFFont*, TABLEDIRECTORY);

    /// Leaves the glyphs that are kept. Returns 0, or 9 when the table can't be read.
    unsigned int Update();

    unsigned short version = 0;
    std::vector<unsigned char> yPels; ///< in pixels, by glyph

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
