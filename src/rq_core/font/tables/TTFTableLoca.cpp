/*
 * Holds the places of glyphs as byte offsets, whichever of the two entry widths the font uses. The
 * width comes from head, which is therefore read first.
 */
#include "rq_core/font/tables/TTFTableLoca.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableHead.h"

TTFTableLoca* TTFTableLoca::New(TTFFont* font, TABLEDIRECTORY entry)
{
    return font->m_maxp && font->m_head ? new TTFTableLoca(font, entry) : nullptr;
}

void TTFTableLoca::readFields(TTFTableReader& reader)
{
    TTFTableHead& head = requiredTable(m_font->m_head);
    head.InitialRead();
    indexToLocFormat = head.indexToLocFormat;
    // The end of a glyph is the start of the next, so 3 glyphs need 4 entries.
    std::size_t const count = m_font->sourceGlyphCount() + 1;
    if (indexToLocFormat != 0) {
        m_offsets = reader.readArray<unsigned int>(count);
        return;
    }
    auto const words = reader.readArray<unsigned short>(count);
    m_offsets.assign(words.begin(), words.end());
    for (unsigned int& offset : m_offsets)
        offset *= 2;
}

void TTFTableLoca::writeFields(TTFTableWriter& writer) const
{
    if (indexToLocFormat != 0) {
        writer.writeArray(m_offsets);
        return;
    }
    // Halving drops the lowest bit, so offsets given to setOffsets() must be even here, and at
    // most mostOffset(), which is 131070.
    for (unsigned int const offset : m_offsets)
        writer.write(static_cast<unsigned short>(offset / 2));
}

std::optional<TTFTableLoca::Range> TTFTableLoca::rangeOf(unsigned int glyph)
{
    InitialRead();
    // With 1ull the sum can't wrap to 0 for glyph 0xFFFFFFFF and so pass the check.
    if (glyph + 1ull >= m_offsets.size() || m_offsets[glyph + 1] < m_offsets[glyph])
        return {};
    return Range{m_offsets[glyph], m_offsets[glyph + 1] - m_offsets[glyph]};
}

unsigned int TTFTableLoca::mostOffset() const
{
    return indexToLocFormat != 0 ? 0xFFFFFFFF : 2 * 0xFFFF;
}

unsigned int TTFTableLoca::update()
{
    InitialRead();
    return rebuild();
}
