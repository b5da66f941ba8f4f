#pragma once

#include "rq_core/font/tables/TTFTable.h"

#include <optional>

/// Where the table glyf has each glyph.
class TTFTableLoca : public TTFTableParsed {
public:
    struct Range {
        unsigned int start;
        unsigned int size;
    };

    /// Null without maxp or head.
    static TTFTableLoca* New(TTFFont*, TABLEDIRECTORY);

    /// Nothing for a glyph that isn't there, or that ends before it begins.
    std::optional<Range> rangeOf(unsigned int glyph);
    /// The place of the last byte that an entry can name.
    unsigned int mostOffset() const;
    /// The glyphs of the subset: where each begins, and where the last one ends.
    void setOffsets(std::vector<unsigned int> offsets) { m_offsets = std::move(offsets); }

    unsigned int update() override;

    short indexToLocFormat = 0; ///< that of head. 0: an entry has 16 bits and counts words

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    std::vector<unsigned int> m_offsets; ///< in bytes, one more than there are glyphs
};
