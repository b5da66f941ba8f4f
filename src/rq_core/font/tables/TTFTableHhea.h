#pragma once

#include "rq_core/font/tables/LayoutFields.h"
#include "rq_core/font/tables/TTFTable.h"

/// The height of a font's horizontal lines, and what its widths have in common. The fields are named as in the OpenType standard;
/// InitialRead() reads them.
class TTFTableHhea : public TTFTableParsed {
public:
    static TTFTableHhea* New(TTFFont*, TABLEDIRECTORY);

    /// Update the table hmtx first: it sets numberOfHMetrics.
    unsigned int update() override;

    unsigned int version = 0;
    short ascender = 0;
    short descender = 0;
    short lineGap = 0;
    unsigned short advanceWidthMax = 0;
    short minLeftSideBearing = 0;
    short minRightSideBearing = 0;
    short xMaxExtent = 0;
    short caretSlopeRise = 0;
    short caretSlopeRun = 0;
    short caretOffset = 0;
    short reserved1 = 0;
    short reserved2 = 0;
    short reserved3 = 0;
    short reserved4 = 0;
    short metricDataFormat = 0;
    unsigned short numberOfHMetrics = 0;

    void describe(auto& fields)
    {
        fields(version, ascender, descender, lineGap, advanceWidthMax, minLeftSideBearing, minRightSideBearing, xMaxExtent, caretSlopeRise,
            caretSlopeRun, caretOffset, reserved1, reserved2, reserved3, reserved4, metricDataFormat, numberOfHMetrics);
    }

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader& reader) override { readDescribed(*this, reader); }
    void writeFields(TTFTableWriter& writer) const override { writeDescribed(*this, writer); }
};
