#pragma once

#include "rq_core/font/tables/TTFTable.h"

/// Pairs of glyphs, such as "AV", that stand closer together than others, or further apart. Fonts don't load this table: TTFTableVmtx shows
/// how to add it.
class TTFTableKern : public TTFTableParsed {
public:
    struct Pair {
        unsigned short left;
        unsigned short right;
        short value; ///< in units of the font
    };
    struct Subtable {
        /// Whether this is a list of pairs for horizontal lines.
        bool hasPairs() const { return (coverage & 0xFFF3) == 1; }

        unsigned short version;
        unsigned short coverage;
        std::vector<Pair> pairs;
        std::vector<unsigned char> rest; ///< all bytes behind `coverage`, in a subtable without pairs
    };

    static TTFTableKern* New(TTFFont*, TABLEDIRECTORY);

    /// Leaves the pairs whose two glyphs are kept. Subtables without pairs stay as they are. Returns 0, or 9 when the table can't be read.
    unsigned int Update();

    /// The largest power of 2 up to `number`; 1 for 0.
    static unsigned short LP2LE(unsigned short number);
    /// The exponent of a power of 2; 0 for 0.
    static unsigned short Log2LP2LE(unsigned short power);

    unsigned short version = 0;
    std::vector<Subtable> subtables;

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;
};
