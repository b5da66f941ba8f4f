#pragma once

#include "font/tables/StandardFields.h"
#include "font/tables/TTFTable.h"

/// How a font fits into a system: its weight, licence, languages and the measures of lines. The fields are read when the table is made. A
/// version above 5 stays as it was read, but is written as 5.
class TTFTableOs2 : public TTFTableParsed, public Os2Fields {
public:
    // In fsType.
    static constexpr unsigned short PREVIEW_AND_PRINT = 0x0004;
    static constexpr unsigned short EDITABLE = 0x0008;
    static constexpr unsigned short NO_SUBSETTING = 0x0100;
    static constexpr unsigned short ITALIC = 0x0001; ///< in fsSelection
    static constexpr unsigned short BOLD = 0x0020;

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
