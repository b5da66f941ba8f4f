/*
 * Reads the index that tells where the bitmap images of each size lie in the table EBDT, and cuts
 * it down to the used glyphs. Reading gives a list of sizes, each with index subtables in one of
 * five formats; glyphCount(), glyphAt(), imageLength() and sourceOffset() hide the differences
 * between these. Update() replaces the subtables with smaller ones, in which imageDataOffset and
 * offsets describe the new EBDT while sourceOffsets still point into the old one. Only then is
 * EBDT updated, since it copies its images from the old places in the order of the new subtables.
 */
#include "rq_core/font/tables/TTFTableEblc.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableEbdt.h"

namespace {

constexpr unsigned int HEADER_SIZE = 8;
constexpr unsigned int SIZE_RECORD_SIZE = 48;
constexpr unsigned int ARRAY_ELEMENT_SIZE = 8;
constexpr unsigned int UNUSED_SIZE = 0xFFFFFFFF; // for colorRef

/// Reads a record that consists of single bytes, so that it is the same in the file and in memory.
template<typename Record>
void readBytes(TTFTableReader& reader, Record& record)
{
    static_assert(alignof(Record) == 1);
    record = {};
    // A record that is cut off stays all zero, rather than being filled in part.
    if (reader.left() >= sizeof record)
        std::memcpy(&record, reader.data(), sizeof record);
    reader.skip(sizeof record);
}

template<typename Record>
unsigned int writeBytes(TTFTableWriter& writer, Record const& record)
{
    static_assert(alignof(Record) == 1);
    writer.writeBytes(reinterpret_cast<unsigned char const*>(&record), sizeof record);
    return sizeof record;
}

/// Reads all fields behind the first and the last glyph.
void readIndexSubTable(TTFTableReader reader, indexSubTableRecord& table)
{
    // One offset more than there are glyphs, as an image ends where the next one starts: glyphs 10
    // to 12 have 4 offsets. The caller makes sure that the first glyph isn't above the last, or
    // this would wrap around.
    unsigned int const offsetCount = table.lastGlyphIndex - table.firstGlyphIndex + 2u;
    reader.read(table.indexFormat, table.imageFormat, table.imageDataOffset);
    switch (table.indexFormat) {
    case 1:
        table.offsets = reader.readArray<unsigned int>(offsetCount);
        break;
    case 3: {
        std::vector<unsigned short> const offsets = reader.readArray<unsigned short>(offsetCount);
        table.offsets.assign(offsets.begin(), offsets.end());
        break;
    }
    case 4: {
        // Pairs of glyph and offset, with one more pair that only gives the end of the last image.
        // The count is calculated in 64 bits, since twice a large number from a damaged file would
        // wrap around in 32.
        std::vector<unsigned short> const pairs = reader.readArray<unsigned short>(2ull * reader.read<unsigned int>() + 2);
        // Leaves out half a pair at the end, so that glyphs and offsets have the same length.
        for (std::size_t i = 0; i + 1 < pairs.size(); i += 2) {
            table.glyphs.push_back(pairs[i]);
            table.offsets.push_back(pairs[i + 1]);
        }
        break;
    }
    case 2:
    case 5:
        reader.read(table.imageSize);
        TTFTableEblc::ReadBigGlyphMetrics(reader, table.bigMetrics);
        if (table.indexFormat == 5)
            table.glyphs = reader.readArray<unsigned short>(reader.read<unsigned int>());
        break;
    // Other formats leave offsets and glyphs empty. Then glyphCount() is 0 and readFields() drops
    // the subtable.
    default:
        break;
    }
    // If offsets are missing at the end, the last glyphs have no images.
    if (table.glyphs.empty() && table.glyphCount() > 0)
        table.lastGlyphIndex = static_cast<unsigned short>(table.firstGlyphIndex + table.glyphCount() - 1);
}

void writeIndexSubTable(TTFTableWriter& writer, indexSubTableRecord const& table)
{
    std::size_t const start = writer.size();
    writer.write(table.indexFormat, table.imageFormat, table.imageDataOffset);
    switch (table.indexFormat) {
    case 1:
        writer.writeArray(table.offsets);
        break;
    case 3:
        for (unsigned int const offset : table.offsets)
            writer.write(static_cast<unsigned short>(offset));
        break;
    case 4:
        writer.write(table.glyphCount());
        // Runs over offsets, not glyphCount(), because the closing pair has to be written too.
        // usedPart() adds a glyph 0 for it.
        for (std::size_t i = 0; i < table.offsets.size(); ++i)
            writer.write(table.glyphs[i], static_cast<unsigned short>(table.offsets[i]));
        break;
    default:
        writer.write(table.imageSize);
        TTFTableEblc::WriteBigGlyphMetrics(writer, table.bigMetrics);
        if (table.indexFormat == 5) {
            writer.write(table.glyphCount());
            writer.writeArray(table.glyphs);
        }
    }
    // Fills up to a multiple of 4 bytes, so that the next subtable starts aligned if this one did.
    // In format 5 with three glyphs, the 6 bytes of glyph ids need 2 zeros; the outer remainder
    // turns 4 into 0 when nothing is missing.
    writer.writeZeros((4 - (writer.size() - start) % 4) % 4);
}

/// Counts the bytes of the new table EBDT.
struct ImagePlaces {
    /// Adds an image and returns its length, or 0 when it is cut off in the old table or doesn't fit into the new one.
    unsigned int take(unsigned long long source, unsigned int length)
    {
        // Both sums are made in 64 bits. In 32 bits, an end of 0xFFFFFFF0 plus a length of 32
        // would give 16 and seem to fit.
        if (source + length > sourceLength || 0ull + end + length > mostLength)
            return 0;
        end += length;
        return length;
    }

    unsigned long long sourceLength;
    unsigned long long mostLength;
    // The length so far and also the place of the next image. It starts behind the version number,
    // which TTFTableEbdt::writeFields() writes first.
    unsigned int end = TTFTableEbdt::HEADER_SIZE;
};

/// The subtable with the images of used glyphs only. When there are none, `places` stays as it is.
indexSubTableRecord usedPart(indexSubTableRecord const& table, std::vector<unsigned int> const& used, ImagePlaces& places)
{
    // By old format. Leaving out glyphs makes gaps, so the formats 2 and 3, which cover a range
    // without a list of glyphs, become 5 and 4, which have one. Format 1 stays and gets empty
    // entries instead. The index is at most 5, as readFields() drops subtables of other formats.
    static constexpr unsigned short NEW_FORMATS[] = {0, 1, 5, 4, 4, 5};
    indexSubTableRecord kept = {table.firstGlyphIndex, table.lastGlyphIndex, table.additionalOffsetToIndexSubtable,
        NEW_FORMATS[table.indexFormat], table.imageFormat, places.end, table.imageSize, table.bigMetrics};
    // Without a used glyph in the range, imageDataOffset still equals places.end. keepUsedImages()
    // recognizes an empty subtable by this.
    if (!TTFTableEblc::GetStartGlyphIndex(used, kept.firstGlyphIndex, kept.lastGlyphIndex))
        return kept;
    TTFTableEblc::GetEndGlyphIndex(used, kept.lastGlyphIndex);

    bool const hasGaps = kept.indexFormat == 1; // this format needs entries for unused glyphs, too
    // Format 4 stores offsets in 16 bits. This holds for the closing offset too, so an image must
    // also end within the limit: at offset 65000, one of 600 bytes is left out, as only 535 are
    // available.
    unsigned int const mostOffset = kept.indexFormat == 4 ? 0xFFFF : 0xFFFFFFFF;
    unsigned int offset = 0;
    for (unsigned int i = 0; i < table.glyphCount(); ++i) {
        unsigned short const glyph = table.glyphAt(i);
        if (glyph < kept.firstGlyphIndex || glyph > kept.lastGlyphIndex)
            continue;
        // `offset` never exceeds `mostOffset`, so the subtraction can't wrap around. The binary
        // search needs `used` in ascending order.
        bool const isKept = table.imageLength(i) <= mostOffset - offset && std::binary_search(used.begin(), used.end(), glyph);
        unsigned long long const source = isKept ? table.sourceOffset(i) : 0;
        unsigned int const length = isKept ? places.take(source, table.imageLength(i)) : 0;
        // Where glyphs are listed, one without an image is simply not named. In format 1 it gets
        // an entry of length 0, because there the position tells the glyph.
        if (length == 0 && !hasGaps)
            continue;
        kept.glyphs.push_back(glyph);
        kept.offsets.push_back(offset);
        kept.sourceOffsets.push_back(static_cast<unsigned int>(source));
        offset += length;
    }
    // The end of the last image. Say glyphs 11 and 13 are used, with 20 and 30 bytes. Format 1
    // then has the offsets 0, 20, 20, 50, the second 20 being for glyph 12. Format 4 has the
    // glyphs 11, 13, 0 with the offsets 0, 20, 50.
    kept.offsets.push_back(offset);
    // Each format keeps only the lists that it is written with, and the methods of the record
    // depend on that: empty glyphs mean consecutive ids, empty offsets mean that all images have
    // the length imageSize.
    if (kept.indexFormat == 1)
        kept.glyphs.clear();
    else if (kept.indexFormat == 4)
        kept.glyphs.push_back(0);
    else
        kept.offsets.clear();
    return kept;
}

}

unsigned int indexSubTableRecord::glyphCount() const
{
    if (indexFormat == 2)
        return lastGlyphIndex - firstGlyphIndex + 1u;
    // Offsets include the closing one, which isn't counted. The maximum keeps an empty list from
    // wrapping around to a huge count.
    std::size_t const count = indexFormat == 5 ? glyphs.size() : std::max<std::size_t>(offsets.size(), 1) - 1;
    return static_cast<unsigned int>(count);
}

unsigned short indexSubTableRecord::glyphAt(unsigned int i) const
{
    return glyphs.empty() ? static_cast<unsigned short>(firstGlyphIndex + i) : glyphs[i];
}

unsigned int indexSubTableRecord::imageLength(unsigned int i) const
{
    // Offsets that descend, as in a damaged font, give the length 0: for 100 followed by 80 it is
    // 100 - 100. `i` must be below glyphCount(), since nothing is checked here.
    return offsets.empty() ? imageSize : std::max(offsets[i + 1], offsets[i]) - offsets[i];
}

unsigned long long indexSubTableRecord::sourceOffset(unsigned int i) const
{
    // After usedPart(), imageDataOffset belongs to the new table EBDT, so the old places must come
    // from this list.
    if (!sourceOffsets.empty())
        return sourceOffsets[i];
    return imageDataOffset + (offsets.empty() ? 1ull * imageSize * i : offsets[i]);
}

TTFTableEblc* TTFTableEblc::New(TTFFont* font, TABLEDIRECTORY entry)
{
    std::unique_ptr<TTFTableEblc> table(new TTFTableEblc(font, entry));
    // Read at once, because const functions such as subtable() can't do it later.
    table->InitialRead();
    return table.release();
}

void TTFTableEblc::readFields(TTFTableReader& reader)
{
    // Real fonts need far less. But in a damaged one subtables may overlap, and then a small file could ask for terabytes.
    constexpr std::size_t MOST_MEMORY = 64 << 20;
    constexpr std::size_t MEMORY_FOR_IMAGE = 12;
    reader.read(version);
    unsigned int const sizeCount = reader.read<unsigned int>();
    sizes.clear();
    // The count comes from the file, so the bytes that are left limit it as well.
    while (sizes.size() < sizeCount && reader.left() >= SIZE_RECORD_SIZE)
        readBitmapSizeTable(reader, sizes.emplace_back());
    std::size_t memory = 0;
    for (bitmapSizeTable& size : sizes) {
        TTFTableReader const start = reader.part(size.indexSubTableArrayOffset);
        // `array` moves on from element to element, while `start` stays, because the offsets of
        // the subtables count from the beginning of the array.
        TTFTableReader array = start;
        for (unsigned int i = 0; i < size.numberOfIndexSubTables && array.left() >= ARRAY_ELEMENT_SIZE; ++i) {
            indexSubTableRecord table = {};
            array.read(table.firstGlyphIndex, table.lastGlyphIndex, table.additionalOffsetToIndexSubtable);
            if (table.firstGlyphIndex <= table.lastGlyphIndex)
                readIndexSubTable(start.part(table.additionalOffsetToIndexSubtable), table);
            memory += sizeof table + MEMORY_FOR_IMAGE * table.glyphCount();
            // Ends the reading for all sizes. Subtables that were added before remain.
            if (memory > MOST_MEMORY)
                return;
            if (table.glyphCount() > 0)
                size.indexSubTables.push_back(std::move(table));
        }
    }
}

void TTFTableEblc::writeFields(TTFTableWriter& writer) const
{
    auto const patch = [&](std::size_t offset, std::size_t value) { writer.patch(offset, static_cast<unsigned int>(value)); };
    writer.write(version, static_cast<unsigned int>(sizes.size()));
    // The records come first, though the places of their subtables aren't known yet. Their first
    // three fields are patched below, at 8, 56, 104 and so on.
    for (bitmapSizeTable const& size : sizes)
        writeBitmapSizeTable(writer, size);
    std::size_t record = HEADER_SIZE;
    for (bitmapSizeTable const& size : sizes) {
        std::size_t const start = writer.size();
        for (indexSubTableRecord const& table : size.indexSubTables)
            writer.write(table.firstGlyphIndex, table.lastGlyphIndex, 0u);
        std::size_t element = start;
        for (indexSubTableRecord const& table : size.indexSubTables) {
            // Counts from the start of this size's array: with two subtables the array takes 16
            // bytes, so the first offset is 16.
            patch(element + 4, writer.size() - start);
            writeIndexSubTable(writer, table);
            element += ARRAY_ELEMENT_SIZE;
        }
        patch(record, start);
        patch(record + 4, writer.size() - start);
        patch(record + 8, size.indexSubTables.size());
        record += SIZE_RECORD_SIZE;
    }
}

unsigned int TTFTableEblc::Update()
{
    TTFFileOpener const opener(m_file);
    if (!opener)
        return qel::ERR_READ_OR_WRITE;
    // The cut is made once; another call only passes on to EBDT. If rebuilding fails, EBDT isn't
    // touched.
    if (!isRebuilt()) {
        InitialRead();
        keepUsedImages();
        if (unsigned int const result = rebuild())
            return result;
    }
    auto* const images = dynamic_cast<TTFTableEbdt*>(m_font->getTable(tableTag("EBDT")));
    return images ? images->Update() : 0;
}

void TTFTableEblc::keepUsedImages()
{
    // The new table may be larger than the font's file, since sizes may share images and the file may be compressed. But a damaged font
    // gets a limit.
    constexpr unsigned long long MOST_LENGTH_PER_BYTE = 64;
    TTFTable const* const images = m_font->getTable(tableTag("EBDT"));
    // Without a table EBDT, the length of the source is no limit. The new length is kept within 32
    // bits, as the offsets are.
    ImagePlaces places
        = {images ? images->m_directory.length : 0xFFFFFFFF, std::min(MOST_LENGTH_PER_BYTE * m_file->Length(), 0xFFFFFFFFull)};
    std::vector<unsigned int> const& used = m_font->getUsedGlyphsSorted();
    for (bitmapSizeTable& size : sizes) {
        // Takes the old subtables out, so that the list is filled again with only those that keep
        // an image.
        std::vector<indexSubTableRecord> const tables = std::exchange(size.indexSubTables, {});
        if (GetStartGlyphIndex(used, size.startGlyphIndex, size.endGlyphIndex)) {
            // Can't fail here, since a used glyph in the range was just found.
            GetEndGlyphIndex(used, size.endGlyphIndex);
            for (indexSubTableRecord const& table : tables) {
                indexSubTableRecord kept = usedPart(table, used, places);
                if (places.end > kept.imageDataOffset)
                    size.indexSubTables.push_back(std::move(kept));
            }
        }
        // The record of the size remains, so the numbers of the other sizes don't change.
        if (size.indexSubTables.empty())
            size.colorRef = UNUSED_SIZE;
    }
}

// The pointer is into `sizes`, so it doesn't outlast a change there, such as the one that Update()
// makes.
indexSubTableRecord const* TTFTableEblc::subtable(unsigned short s, unsigned short t) const
{
    return s < sizes.size() && t < sizes[s].indexSubTables.size() ? &sizes[s].indexSubTables[t] : nullptr;
}

unsigned int TTFTableEblc::getNumGlyphs(unsigned short s, unsigned short t) const
{
    indexSubTableRecord const* const table = subtable(s, t);
    return table ? table->glyphCount() : 0;
}

unsigned int TTFTableEblc::getOriginalImageDataOffset(unsigned short s, unsigned short t, unsigned int g) const
{
    indexSubTableRecord const* const table = subtable(s, t);
    // usedPart() fills this list, so the result is 0 before Update(), and also for a glyph that
    // only fills a gap in format 1.
    return table && g < table->sourceOffsets.size() ? table->sourceOffsets[g] : 0;
}

unsigned int TTFTableEblc::getImageDataLength(unsigned short s, unsigned short t, unsigned int g) const
{
    indexSubTableRecord const* const table = subtable(s, t);
    return table && g < table->glyphCount() ? table->imageLength(g) : 0;
}

// Moves `start` up to the first used glyph, or returns 0 and leaves it when there is none up to
// `end`. `used` must be ascending: with 0, 5, 9, 20 the range 6 to 15 gets the start 9.
unsigned int TTFTableEblc::GetStartGlyphIndex(std::vector<unsigned int> const& used, unsigned short& start, unsigned short end)
{
    auto const found = std::lower_bound(used.begin(), used.end(), start);
    if (found == used.end() || *found > end)
        return 0;
    start = static_cast<unsigned short>(*found);
    return 1;
}

// Moves `end` down to the last used glyph that isn't above it: with 0, 5, 9, 20 an end of 15
// becomes 9. It doesn't look at the start of the range, so GetStartGlyphIndex() has to succeed
// first.
unsigned int TTFTableEblc::GetEndGlyphIndex(std::vector<unsigned int> const& used, unsigned short& end)
{
    auto const behind = std::upper_bound(used.begin(), used.end(), end);
    if (behind == used.begin())
        return 0;
    end = static_cast<unsigned short>(behind[-1]);
    return 1;
}

void TTFTableEblc::readSbitLineMetrics(TTFTableReader& reader, sbitLineMetrics& metrics)
{
    readBytes(reader, metrics);
}

void TTFTableEblc::ReadBigGlyphMetrics(TTFTableReader& reader, bigGlyphMetrics& metrics)
{
    readBytes(reader, metrics);
}

void TTFTableEblc::ReadSmallGlyphMetrics(TTFTableReader& reader, smallGlyphMetrics& metrics)
{
    readBytes(reader, metrics);
}

void TTFTableEblc::readBitmapSizeTable(TTFTableReader& reader, bitmapSizeTable& size)
{
    reader.read(size.indexSubTableArrayOffset, size.indexTablesSize, size.numberOfIndexSubTables, size.colorRef);
    readSbitLineMetrics(reader, size.hori);
    readSbitLineMetrics(reader, size.vert);
    reader.read(size.startGlyphIndex, size.endGlyphIndex, size.ppemX, size.ppemY, size.bitDepth, size.flags);
}

unsigned int TTFTableEblc::writeSbitLineMetrics(TTFTableWriter& writer, sbitLineMetrics const& metrics)
{
    return writeBytes(writer, metrics);
}

unsigned int TTFTableEblc::WriteBigGlyphMetrics(TTFTableWriter& writer, bigGlyphMetrics const& metrics)
{
    return writeBytes(writer, metrics);
}

unsigned int TTFTableEblc::WriteSmallGlyphMetrics(TTFTableWriter& writer, smallGlyphMetrics const& metrics)
{
    return writeBytes(writer, metrics);
}

// Must write exactly SIZE_RECORD_SIZE bytes, with the fields in the order of
// readBitmapSizeTable(), because writeFields() finds the places to patch by that size.
unsigned int TTFTableEblc::writeBitmapSizeTable(TTFTableWriter& writer, bitmapSizeTable const& size)
{
    writer.write(size.indexSubTableArrayOffset, size.indexTablesSize, size.numberOfIndexSubTables, size.colorRef);
    writeSbitLineMetrics(writer, size.hori);
    writeSbitLineMetrics(writer, size.vert);
    writer.write(size.startGlyphIndex, size.endGlyphIndex, size.ppemX, size.ppemY, size.bitDepth, size.flags);
    return SIZE_RECORD_SIZE;
}
