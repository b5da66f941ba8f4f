#pragma once

#include "font/tables/TTFTable.h"

/// How a font fits into a system: its weight, licence, languages and the measures of lines. The fields are named as in the OpenType
/// standard, and read when the table is made.
class TTFTableOs2 : public TTFTableParsed {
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

    unsigned short version = 0; ///< as read; one above 5 is written as 5
    short xAvgCharWidth = 0;
    unsigned short usWeightClass = 0;
    unsigned short usWidthClass = 0;
    unsigned short fsType = 0;
    short ySubscriptXSize = 0;
    short ySubscriptYSize = 0;
    short ySubscriptXOffset = 0;
    short ySubscriptYOffset = 0;
    short ySuperscriptXSize = 0;
    short ySuperscriptYSize = 0;
    short ySuperscriptXOffset = 0;
    short ySuperscriptYOffset = 0;
    short yStrikeoutSize = 0;
    short yStrikeoutPosition = 0;
    short sFamilyClass = 0;
    unsigned char panose[10] = {};
    unsigned int ulUnicodeRange1 = 0;
    unsigned int ulUnicodeRange2 = 0;
    unsigned int ulUnicodeRange3 = 0;
    unsigned int ulUnicodeRange4 = 0;
    unsigned int achVendID = 0; ///< its first character is the highest byte
    unsigned short fsSelection = 0;
    unsigned short usFirstCharIndex = 0;
    unsigned short usLastCharIndex = 0;
    short sTypoAscender = 0;
    short sTypoDescender = 0;
    short sTypoLineGap = 0;
    unsigned short usWinAscent = 0;
    unsigned short usWinDescent = 0;
    unsigned int ulCodePageRange1 = 0; ///< from version 1 on
    unsigned int ulCodePageRange2 = 0;
    short sxHeight = 0; ///< from version 2 on
    short sCapHeight = 0;
    unsigned short usDefaultChar = 0;
    unsigned short usBreakChar = 0;
    unsigned short usMaxContext = 0;
    unsigned short usLowerOpticalPointSize = 0; ///< from version 5 on
    unsigned short usUpperOpticalPointSize = 0xFFFF;

protected:
    using TTFTableParsed::TTFTableParsed;
    void Init();
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
