/*
 * Reads, writes and thins out lists of glyph widths, one record for each pixel size. Update()
 * keeps the widths of the glyphs in the font's subset, then has the table rebuilt from the records
 * in memory. The glyph count and the length of each list must change together, since the record
 * size is worked out from the count.
 */
#include "rq_core/font/tables/TTFTableHdmx.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/GlyphEntries.h"

TTFTableHdmx* TTFTableHdmx::New(TTFFont* font, TABLEDIRECTORY entry)
{
    if (!font->m_maxp)
        return nullptr;
    std::unique_ptr<TTFTableHdmx> table(new TTFTableHdmx(font, entry));
    table->InitialRead();
    return table.release();
}

void TTFTableHdmx::readFields(TTFTableReader& reader)
{
    numGlyphs = m_font->sourceGlyphCount();
    short recordCount;
    unsigned int recordSize;
    reader.read(version, recordCount, recordSize);
    records.clear();
    // A record has two bytes before its widths: with 10 glyphs it needs at least 12. If it is
    // smaller, the list of records stays empty.
    if (recordSize < 2 + numGlyphs)
        return;
    for (int i = 0; i < recordCount && reader.left() > 0; ++i) {
        // The record gets a reader of its own, and the outer one skips the full recordSize, so
        // padding behind the widths doesn't shift the next record.
        TTFTableReader record = reader.part(reader.position(), recordSize);
        DeviceRecord& device = records.emplace_back();
        record.read(device.pixelSize, device.maxWidth);
        device.widths = record.readArray<unsigned char>(numGlyphs);
        // A record cut off by the end of the table gets zeros for the widths it lacks.
        device.widths.resize(numGlyphs);
        reader.skip(recordSize);
    }
}

void TTFTableHdmx::writeFields(TTFTableWriter& writer) const
{
    unsigned int const recordSize = paddedTableSize(2 + numGlyphs);
    writer.write(version, static_cast<unsigned short>(records.size()), recordSize);
    for (DeviceRecord const& device : records) {
        writer.write(device.pixelSize, device.maxWidth);
        writer.writeArray(device.widths);
        // The padding is counted from numGlyphs, not from the list, so each list must have exactly
        // numGlyphs widths.
        writer.writeZeros(recordSize - 2 - numGlyphs);
    }
}

unsigned int TTFTableHdmx::Update()
{
    std::vector<unsigned short> const& glyphs = m_font->subsetGlyphs();
    // After a rebuild the widths are already in the new glyph order; picking them by old glyph
    // numbers again would mix them up.
    if (glyphs.empty() || isRebuilt())
        return update();
    if (!InitialRead())
        return qel::ERR_READ_OR_WRITE;
    std::vector<DeviceRecord> kept;
    for (DeviceRecord const& device : records)
        kept.push_back({device.pixelSize, device.maxWidth, entriesOfGlyphs(glyphs, device.widths)});
    records = std::move(kept);
    numGlyphs = static_cast<unsigned int>(glyphs.size());
    return rebuild();
}
