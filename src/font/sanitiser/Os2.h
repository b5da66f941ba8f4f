/*
 * Holds an OS/2 table as separate fields between read() and write(), so that single values can be
 * corrected before the table is written again. The reading is split among private helpers.
 */
#pragma once

#include "font/sanitiser/Table.h"

namespace qel::sanitiser {

/// The check of an OS/2 table up to version 4. The fields are named as in the OpenType standard; read() corrects them.
class Os2 : public Table {
public:
    using Table::Table;
    ~Os2() override;

    int read() override;
    int write(BinaryOutputStream&) override;

    unsigned short version = 0;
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
    // Ten separate bytes, so byte order plays no part here, unlike in the wider fields.
    unsigned char panose[10] = {};
    unsigned int ulUnicodeRange1 = 0;
    unsigned int ulUnicodeRange2 = 0;
    unsigned int ulUnicodeRange3 = 0;
    unsigned int ulUnicodeRange4 = 0;
    // Four characters packed into one number.
    unsigned int achVendID = 0;
    unsigned short fsSelection = 0;
    unsigned short usFirstCharIndex = 0;
    unsigned short usLastCharIndex = 0;
    short sTypoAscender = 0;
    // Signed and normally negative below the baseline, whereas usWinDescent counts downwards as a
    // positive number. Don't copy one to the other without changing the sign.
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

private:
    int readStyle();
    int readCharacters();
    int readExtensions();
    // The reference lets it change the field in place, and binds to signed fields only.
    void raiseToZero(short& field, char const* message);
};

}
