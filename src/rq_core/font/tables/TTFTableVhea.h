#pragma once

#include "rq_core/font/tables/LayoutFields.h"
#include "rq_core/font/tables/TTFTable.h"

/// The width of a font's vertical lines, and what the heights of its glyphs have in common. The fields are named as in the OpenType
/// standard. Fonts don't load this table: TTFTableVmtx shows how to add it.
class TTFTableVhea : public TTFTableParsed {
public:
    static TTFTableVhea* New(TTFFont*, TABLEDIRECTORY);

    /// Makes the bytes that are written from the fields. Returns 0, or 9 when the table can't be read.
    unsigned int Update() { return rebuild(); }

    unsigned int version = 0;
    short ascent = 0;
    short descent = 0;
    short lineGap = 0;
    unsigned short advanceHeightMax = 0;
    short minTopSideBearing = 0;
    short minBottomSideBearing = 0;
    short yMaxExtent = 0;
    short caretSlopeRise = 0;
    short caretSlopeRun = 0;
    short caretOffset = 0;
    short reserved1 = 0;
    short reserved2 = 0;
    short reserved3 = 0;
    short reserved4 = 0;
    short metricDataFormat = 0;
    unsigned short numOfLongVerMetrics = 0;

    void describe(auto& fields)
    {
        fields(version, ascent, descent, lineGap, advanceHeightMax, minTopSideBearing, minBottomSideBearing, yMaxExtent, caretSlopeRise,
            caretSlopeRun, caretOffset, reserved1, reserved2, reserved3, reserved4, metricDataFormat, numOfLongVerMetrics);
    }

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader& reader) override { readDescribed(*this, reader); }
    void writeFields(TTFTableWriter& writer) const override { writeDescribed(*this, writer); }
};
