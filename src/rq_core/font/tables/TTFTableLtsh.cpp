/*
 * Reads one byte for each glyph as soon as the table is made, and cuts that list down to the kept
 * glyphs in Update().
 */
#include "rq_core/font/tables/TTFTableLtsh.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/GlyphEntries.h"

TTFTableLtsh* TTFTableLtsh::New(TTFFont* font, TABLEDIRECTORY entry)
{
    if (!font->m_maxp)
        return nullptr;
    std::unique_ptr<TTFTableLtsh> table(new TTFTableLtsh(font, entry));
    table->InitialRead();
    return table.release();
}

void TTFTableLtsh::readFields(TTFTableReader& reader)
{
    reader.read(version);
    yPels = reader.readArray<unsigned char>(reader.read<unsigned short>());
}

void TTFTableLtsh::writeFields(TTFTableWriter& writer) const
{
    writer.write(version, static_cast<unsigned short>(yPels.size()));
    writer.writeArray(yPels);
}

unsigned int TTFTableLtsh::Update()
{
    std::vector<unsigned short> const& glyphs = m_font->subsetGlyphs();
    // After a rebuild yPels is in the order of the kept glyphs, so picking from it again by the
    // old glyph ids would take wrong entries.
    if (glyphs.empty() || isRebuilt())
        return update();
    if (!InitialRead())
        return qel::ERR_READ_OR_WRITE;
    yPels = entriesOfGlyphs(glyphs, yPels);
    return rebuild();
}
