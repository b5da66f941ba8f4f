#pragma once

#include "rq_core/font/tables/TTFTable.h"

/// Pairs of glyphs that stand closer together than others, or further apart. Fonts don't load this table by themselves, as TTFTableVmtx
/// says.
class TTFTableKern : public TTFTableParsed {
public:
    struct Pair {
        unsigned short left;
        unsigned short right;
        short value; ///< in units of the font
    };
    struct Subtable {
        /// For horizontal lines, and pair by pair.
        bool hasPairs() const { return (coverage & 0xFFF3) == 1; }

        unsigned short version;
        unsigned short coverage;
        std::vector<Pair> pairs;
        std::vector<unsigned char> rest; ///< without pairs, all that stands behind `coverage`
    };

    static TTFTableKern* New(TTFFont*, TABLEDIRECTORY);

    /// Leaves the pairs whose glyphs are both in the font's subset, once. Subtables without pairs stay as they are. Returns 0, or 9 when
    /// the table can't be read.
    unsigned int Update();

    /// The largest power of two that is not above `number`; 1 for 0.
    static unsigned short LP2LE(unsigned short number);
    /// Which power of two this is; 0 for 0.
    static unsigned short Log2LP2LE(unsigned short power);

    unsigned short version = 0;
    std::vector<Subtable> subtables;

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
