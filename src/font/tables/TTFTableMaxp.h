#pragma once

#include "font/tables/TTFTable.h"

/// How much a font has of everything. The fields are named as in the OpenType standard, and read when the table is made.
class TTFTableMaxp : public TTFTableParsed {
public:
    static TTFTableMaxp* New(TTFFont*, TABLEDIRECTORY);

    /// Counts the glyphs that are used. It may be called again, so the table stays dirty.
    unsigned int update() override;

    unsigned int version = 0;
    unsigned short numGlyphs = 0;
    // Only in version 0x00010000.
    unsigned short maxPoints = 0;
    unsigned short maxContours = 0;
    unsigned short maxCompositePoints = 0;
    unsigned short maxCompositeContours = 0;
    unsigned short maxZones = 0;
    unsigned short maxTwilightPoints = 0;
    unsigned short maxStorage = 0;
    unsigned short maxFunctionDefs = 0;
    unsigned short maxInstructionDefs = 0;
    unsigned short maxStackElements = 0;
    unsigned short maxSizeOfInstructions = 0;
    unsigned short maxComponentElements = 0;
    unsigned short maxComponentDepth = 0;

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
