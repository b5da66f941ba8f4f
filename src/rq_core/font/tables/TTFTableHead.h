#pragma once

#include "rq_core/font/tables/LayoutFields.h"
#include "rq_core/font/tables/TTFTable.h"

/// Global values of a font. The fields are named as in the OpenType standard; InitialRead() reads them.
class TTFTableHead : public TTFTableParsed {
public:
    static TTFTableHead* New(TTFFont*, TABLEDIRECTORY);

    /// Clears checkSumAdjustment: the font writer puts it into the bytes when the whole font is known.
    unsigned int update() override;

    unsigned int version = 0;
    unsigned int fontRevision = 0;
    unsigned int checkSumAdjustment = 0;
    unsigned int magicNumber = 0;
    unsigned short flags = 0;
    unsigned short unitsPerEm = 0;
    long long created = 0;  ///< in seconds since the start of 1904
    long long modified = 0; ///< in seconds since the start of 1904
    short xMin = 0;
    short yMin = 0;
    short xMax = 0;
    short yMax = 0;
    unsigned short macStyle = 0;
    unsigned short lowestRecPPEM = 0;
    short fontDirectionHint = 0;
    short indexToLocFormat = 0; ///< 0: loca has 16-bit entries
    short glyphDataFormat = 0;

    void describe(auto& fields)
    {
        fields(version, fontRevision, checkSumAdjustment, magicNumber, flags, unitsPerEm, created, modified, xMin, yMin, xMax, yMax,
            macStyle, lowestRecPPEM, fontDirectionHint, indexToLocFormat, glyphDataFormat);
    }

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader& reader) override { readDescribed(*this, reader); }
    void writeFields(TTFTableWriter& writer) const override { writeDescribed(*this, writer); }
};
