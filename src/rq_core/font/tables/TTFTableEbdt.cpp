/*
 * Holds the image bytes of embedded bitmaps, which only the table EBLC can locate. The old bytes
 * stay whole in m_source, and image() cuts single images out of them by the offsets and lengths of
 * an EBLC subtable. Writing follows the rebuilt EBLC, so that one has to be updated before this
 * table.
 */
#include "rq_core/font/tables/TTFTableEbdt.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableEblc.h"

TTFTableEbdt* TTFTableEbdt::New(TTFFont* font, TABLEDIRECTORY entry)
{
    std::unique_ptr<TTFTableEbdt> table(new TTFTableEbdt(font, entry));
    return table->locations() ? table.release() : nullptr;
}

/// Asks the font each time, since its table may have been replaced.
TTFTableEblc const* TTFTableEbdt::locations() const
{
    return dynamic_cast<TTFTableEblc const*>(m_font->getTable(tableTag("EBLC")));
}

void TTFTableEbdt::readFields(TTFTableReader& reader)
{
    // The index subtables' source offsets count from the start of this copy.
    m_source.assign(reader.data(), reader.data() + reader.left());
}

TTFTableReader TTFTableEbdt::image(indexSubTableRecord const& table, unsigned int g) const
{
    return TTFTableReader(m_source).part(table.sourceOffset(g), table.imageLength(g));
}

void TTFTableEbdt::writeFields(TTFTableWriter& writer) const
{
    TTFTableEblc const* const eblc = locations();
    if (!eblc || !eblc->isRebuilt()) {
        writer.writeArray(m_source);
        return;
    }
    writer.write(0x00020000u); // version 2.0
    for (bitmapSizeTable const& size : eblc->sizes) {
        for (indexSubTableRecord const& table : size.indexSubTables) {
            // Sizes, subtables and glyphs must come in the same order as in
            // TTFTableEblc::keepUsedImages(), which has already fixed each image's place.
            for (unsigned int g = 0; g < table.glyphCount(); ++g) {
                TTFTableReader const bytes = image(table, g);
                writer.writeBytes(bytes.data(), bytes.size());
                // If the source ends early, zeros fill the gap, so that later images stay at their
                // offsets.
                writer.writeZeros(table.imageLength(g) - bytes.size());
            }
        }
    }
}

unsigned int TTFTableEbdt::Update()
{
    TTFTableEblc const* const eblc = locations();
    return isRebuilt() || !eblc || !eblc->isRebuilt() ? update() : rebuild();
}

unsigned int TTFTableEbdt::FetchImageData(unsigned char* to, unsigned short s, unsigned short t, unsigned int g)
{
    TTFTableEblc const* const eblc = locations();
    indexSubTableRecord const* const table = eblc ? eblc->subtable(s, t) : nullptr;
    if (!table || g >= table->glyphCount())
        return 0;
    // The bytes are read only now. `to` needs room for imageLength(g) bytes.
    InitialRead();
    TTFTableReader const bytes = image(*table, g);
    std::copy_n(bytes.data(), bytes.size(), to);
    return static_cast<unsigned int>(bytes.size());
}

unsigned long long TTFTableEbdt::CalcImageSize(unsigned short width, unsigned short height, unsigned short bitDepth, unsigned short)
{
    // Rounds up the whole image, not each row: 10 x 10 pixels of 1 bit are 100 bits, so 13 bytes.
    return (1ull * width * height * bitDepth + 7) / 8;
}
