#pragma once

#include "rq_core/font/tables/LayoutFields.h"
#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/font/tables/TTFTable.h"

/// A font's weight and width, its licence, the languages that it serves, and the height of its lines. The fields are read when the table is
/// made. Versions above 5 are written as 5.
class TTFTableOs2 : public TTFTableParsed, public Os2Fields {
public:
    static TTFTableOs2* New(TTFFont*, TABLEDIRECTORY);
    /// The table for a font that lacks it.
    static TTFTableOs2* New(TTFFont*);

    /// Sets the first and the last character to those that are used.
    unsigned int update() override;

    unsigned short usLowerOpticalPointSize = 0; ///< from version 5 on
    unsigned short usUpperOpticalPointSize = 0xFFFF;

    void describe(auto& fields)
    {
        fields(version, xAvgCharWidth, usWeightClass, usWidthClass, fsType, ySubscriptXSize, ySubscriptYSize, ySubscriptXOffset,
            ySubscriptYOffset, ySuperscriptXSize, ySuperscriptYSize, ySuperscriptXOffset, ySuperscriptYOffset, yStrikeoutSize,
            yStrikeoutPosition, sFamilyClass);
        for (auto& number : panose)
            fields(number);
        fields(ulUnicodeRange1, ulUnicodeRange2, ulUnicodeRange3, ulUnicodeRange4, achVendID, fsSelection, usFirstCharIndex,
            usLastCharIndex, sTypoAscender, sTypoDescender, sTypoLineGap, usWinAscent, usWinDescent);
        if (version >= 1)
            fields(ulCodePageRange1, ulCodePageRange2);
        if (version >= 2)
            fields(sxHeight, sCapHeight, usDefaultChar, usBreakChar, usMaxContext);
        if (version >= 5)
            fields(usLowerOpticalPointSize, usUpperOpticalPointSize);
    }

protected:
    using TTFTableParsed::TTFTableParsed;
    void Init();
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
