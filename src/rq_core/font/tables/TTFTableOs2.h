#pragma once

#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/font/tables/TTFTable.h"

/// How a font fits into a system: its weight, licence, languages and the measures of lines. The fields are read when the table is made. A
/// version above 5 stays as it was read, but is written as 5.
class TTFTableOs2 : public TTFTableParsed, public Os2Fields {
public:
    static TTFTableOs2* New(TTFFont*, TABLEDIRECTORY);
    /// The table for a font that lacks it.
    static TTFTableOs2* New(TTFFont*);

    /// Takes the first and the last character from those that are used.
    unsigned int update() override;

    unsigned short usLowerOpticalPointSize = 0; ///< from version 5 on
    unsigned short usUpperOpticalPointSize = 0xFFFF;

protected:
    using TTFTableParsed::TTFTableParsed;
    void Init();
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
