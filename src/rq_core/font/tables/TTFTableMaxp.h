#pragma once

#include "rq_core/font/tables/LayoutFields.h"
#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/font/tables/TTFTable.h"

/// How many glyphs a font has, and the largest numbers of points and other things that its glyphs use. The fields are read when the table
/// is made.
class TTFTableMaxp : public TTFTableParsed, public MaxpFields {
public:
    static TTFTableMaxp* New(TTFFont*, TABLEDIRECTORY);

    /// Sets the number of glyphs that are kept. m_dirty stays 1, so that another call counts again.
    unsigned int update() override;

    void describe(auto& fields)
    {
        fields(version, numGlyphs);
        if (version == TRUETYPE_VERSION)
            fields(maxPoints, maxContours, maxCompositePoints, maxCompositeContours, maxZones, maxTwilightPoints, maxStorage,
                maxFunctionDefs, maxInstructionDefs, maxStackElements, maxSizeOfInstructions, maxComponentElements, maxComponentDepth);
    }

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader& reader) override { readDescribed(*this, reader); }
    void writeFields(TTFTableWriter& writer) const override { writeDescribed(*this, writer); }
};
