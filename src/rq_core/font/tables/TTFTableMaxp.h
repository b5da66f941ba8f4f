#pragma once

#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/font/tables/TTFTable.h"

/// How much a font has of everything. The fields are read when the table is made.
class TTFTableMaxp : public TTFTableParsed, public MaxpFields {
public:
    static TTFTableMaxp* New(TTFFont*, TABLEDIRECTORY);

    /// Counts the glyphs that are used. It may be called again, so the table stays dirty.
    unsigned int update() override;

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
