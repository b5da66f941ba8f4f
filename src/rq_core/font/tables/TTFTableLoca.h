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

    /// No value when there is no such glyph, or when its end stands before its start.
    std::optional<Range> rangeOf(unsigned int glyph);
    /// The largest offset that an entry can hold.
    unsigned int mostOffset() const;
    /// Sets the places of the glyphs that are kept: where each begins, and where the last one ends.
    void setOffsets(std::vector<unsigned int> offsets) { m_offsets = std::move(offsets); }

    unsigned int update() override;

    short indexToLocFormat = 0; ///< from the table head. 0: an entry has 16 bits and counts words

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    std::vector<unsigned int> m_offsets; ///< in bytes, one more than there are glyphs
};
