/*
 * Turns a loaded font into the bytes of a plain or WOFF file, cut down to the marked characters
 * where the font permits it. write() runs update() first, which makes the subset once and then
 * sets the checksum in head. After that it collects the bodies of all tables, builds the directory
 * from their sizes, and only then writes. Directories and bodies both follow the order of
 * m_tables, and the offsets are right only because of that.
 */
#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableGlyf.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/util/Deflater.h"

#include <climits>

// Tables come after those that they need: glyf decides which glyphs are kept, hmtx sets a count in hhea, and loca gets its offsets from
// glyf.
unsigned int const TTFFont::m_tableUpdateDependencies[]
    = {tableTag("glyf"), tableTag("maxp"), tableTag("cmap"), tableTag("head"), tableTag("hmtx"), tableTag("hhea"), tableTag("name"),
        tableTag("OS/2"), tableTag("post"), tableTag("vmtx"), tableTag("vhea"), tableTag("GDEF"), tableTag("loca"), 0};

unsigned int TTFFont::write(qel::OutputStream& output, TTFFile::FileFormat format)
{
    TTFFileOpener const opener(m_file); // so that the tables don't open it one by one
    m_outputFormat = format;
    if (unsigned int const result = update())
        return result;
    if (!m_glyf && !getTable(tableTag("CFF ")))
        return qel::ERR_READ_OR_WRITE; // browsers refuse a font without outlines
    // Some tables are only read now. So read all of them first: if one can't be read, nothing is written.
    std::vector<std::vector<unsigned char>> sources(m_tables.size());
    // Holds pointers that can lead into `sources`, so that vector has its full size from the
    // start: growing it would move its elements. The number of bodies so far picks the buffer for
    // the next table.
    std::vector<std::vector<unsigned char> const*> bodies;
    for (auto const& [tag, table] : m_tables) {
        // A size of 0 is an error only for a table that has bytes. For WOFF this call also fills
        // in the lengths that woffDirectory() reads, so it has to come first.
        if (UpdateCompressedTableSize(table.get()) == 0 && table->m_directory.length > 0)
            return qel::ERR_READ_OR_WRITE;
        bool const isCompressed = format == TTFFile::FORMAT_WOFF && !table->m_compressed.empty();
        bodies.push_back(isCompressed ? &table->m_compressed : table->currentBytes(sources[bodies.size()]));
        if (!bodies.back())
            return qel::ERR_READ_OR_WRITE;
    }
    std::vector<unsigned char> const directory = format == TTFFile::FORMAT_WOFF ? woffDirectory() : plainDirectory();
    qel::writeFully(output, directory.data(), static_cast<unsigned int>(directory.size()));
    for (auto const* const body : bodies) {
        static constexpr unsigned char ZEROS[3] = {};
        auto const size = static_cast<unsigned int>(body->size());
        qel::writeFully(output, body->data(), size);
        // The offsets in the directory count padded sizes: a body of 10 bytes is followed by 2
        // zeros, and 3 are the most that are needed.
        qel::writeFully(output, ZEROS, paddedTableSize(size) - size);
    }
    return 0;
}

// Writes the subset without cutting down this object, so that more characters can be marked
// afterwards. The work is done on a second font loaded from the same file, which gets the marks of
// this one.
unsigned int TTFFont::writeCopy(qel::OutputStream& output, TTFFile::FileFormat format)
{
    // This object is cut down or broken already, so a copy would preserve nothing. For a broken
    // one write() returns the error of update().
    if (m_isUpdateBroken || !m_subsetGlyphs.empty())
        return write(output, format);
    TTFFileOpener const opener(m_file);
    if (!opener)
        return qel::ERR_READ_OR_WRITE;
    TTFTableCmap& cmap = requiredTable(m_cmap);
    if (!cmap.keepFontCharMap())
        return qel::ERR_READ_OR_WRITE;
    if (!isToBeSubset())
        return write(output, format); // which doesn't change this object either
    MEMFONTINFOtag info = m_info ? *m_info : MEMFONTINFOtag{};
    info.charMap = nullptr; // the caller may have deleted it since
    std::unique_ptr<TTFFont> const copy = loadFrom(*m_file, m_index, m_info ? &info : nullptr);
    if (!copy)
        return qel::ERR_READ_OR_WRITE;
    copy->m_usedGlyphs = m_usedGlyphs;
    requiredTable(copy->m_cmap).copyMarks(cmap);
    if (m_glyf && copy->m_glyf)
        copy->m_glyf->shareSource(*m_glyf);
    return copy->write(output, format);
}

unsigned int TTFFont::update()
{
    constexpr unsigned int FONT_CHECKSUM = 0xB1B0AFBA;
    constexpr unsigned int ADJUSTMENT_OFFSET = 8;
    TTFFileOpener const opener(m_file);
    if (!opener || m_isUpdateBroken)
        return qel::ERR_READ_OR_WRITE;
    if (!isToBeSubset())
        return 0;
    if (!m_isSubset) {
        if (unsigned int const result = subset())
            return result;
    }
    // checkSumAdjustment makes the words of every font add up to the same sum. It must be 0 while they are added up.
    TTFTableHead& head = requiredTable(m_head);
    if (unsigned int const result = head.update()) // clears the field
        return result;
    // The subtraction wraps around in 32 bits: a sum of 0xC0000000 gives 0xF1B0AFBA, and the two
    // add up to FONT_CHECKSUM. The sum includes the checksum of head, so head.update() has to run
    // before.
    head.checkSumAdjustment = FONT_CHECKSUM - calcCheckSum();
    head.patchBytes(ADJUSTMENT_OFFSET, head.checkSumAdjustment);
    return 0;
}

bool TTFFont::isToBeSubset() const
{
    return m_isSubsettable && !(requiredTable(m_os2).fsType & TTFTableOs2::NO_SUBSETTING);
}

unsigned int TTFFont::subset()
{
    // The results aren't used: requiredTable() throws for a missing table, and here that happens
    // while the font is still unchanged.
    requiredTable(m_head);
    requiredTable(m_maxp);
    requiredTable(m_glyf);
    requiredTable(m_loca);
    if (m_cmap && !m_cmap->markGlyphs())
        return qel::ERR_READ_OR_WRITE;
    m_isUpdateBroken = true; // until all tables are done
    std::vector<TTFTable*> tables;
    for (unsigned int const* tag = m_tableUpdateDependencies; *tag; ++tag)
        tables.push_back(getTable(*tag));
    for (auto const& [tag, table] : m_tables)
        tables.push_back(table.get());
    // The tables of the list turn up a second time among all the others, and are passed over if
    // they aren't dirty any more. Null stands for a table that the font lacks. Leaving this loop
    // early keeps m_isUpdateBroken set, and update() then refuses to go on.
    for (TTFTable* const table : tables) {
        unsigned int const result = table && table->m_dirty ? table->update() : 0;
        if (result != 0)
            return result;
    }
    m_isUpdateBroken = false;
    m_isSubset = true;
    return 0;
}

// Adds up the stored checksums instead of reading the tables again. The plain directory is right
// for WOFF too, because the sum is that of the unpacked font.
unsigned int TTFFont::calcCheckSum() const
{
    unsigned int sum = TTFTable::checksumOf(plainDirectory());
    for (auto const& [tag, table] : m_tables)
        sum += table->m_directory.checkSum;
    return sum;
}

std::vector<unsigned char> TTFFont::plainDirectory() const
{
    std::vector<unsigned char> bytes;
    TTFTableWriter writer(bytes);
    unsigned short const count = static_cast<unsigned short>(m_tables.size());
    SearchFields const search(count, PlainDirectory::ENTRY_SIZE);
    writer.write(m_version, count, search.searchRange, search.entrySelector, search.rangeShift);
    // The first table starts right behind the directory: with 12 bytes of header and 16 for an
    // entry, 10 tables begin at 172. A table of 10 bytes there puts the next one at 184, though
    // its entry keeps the length 10.
    unsigned int offset = PlainDirectory::HEADER_SIZE + PlainDirectory::ENTRY_SIZE * count;
    for (auto const& [tag, table] : m_tables) {
        TABLEDIRECTORY const& entry = table->m_directory;
        writer.write(tag, entry.checkSum, offset, entry.length);
        offset += paddedTableSize(entry.length);
    }
    return bytes;
}

std::vector<unsigned char> TTFFont::woffDirectory() const
{
    std::vector<unsigned char> bytes;
    TTFTableWriter writer(bytes);
    unsigned short const count = static_cast<unsigned short>(m_tables.size());
    unsigned int plainSize = PlainDirectory::HEADER_SIZE + PlainDirectory::ENTRY_SIZE * count;
    unsigned int offset = WoffDirectory::HEADER_SIZE + WoffDirectory::ENTRY_SIZE * count;
    // Both follow from the writes below: tag and version take 8 bytes, then the length takes 4,
    // the count 2 and the reserved field 2, which makes 16.
    constexpr unsigned int LENGTH_OFFSET = 8;
    constexpr unsigned int PLAIN_SIZE_OFFSET = 16;
    writer.write(tableTag("wOFF"), m_version);
    writer.writeZeros(4); // for the file's length
    writer.write(count);
    writer.writeZeros(6);      // 2 reserved bytes, and 4 for the size of the plain font
    writer.write(0x00010000u); // version 1.0
    writer.writeZeros(20);     // neither metadata nor private data
    for (auto const& [tag, table] : m_tables) {
        TABLEDIRECTORY const& entry = table->m_directory;
        writer.write(tag, offset, entry.outputCompressedLength, entry.length, entry.checkSum);
        offset += paddedTableSize(entry.outputCompressedLength);
        plainSize += paddedTableSize(entry.length);
    }
    writer.patch(LENGTH_OFFSET, offset);
    writer.patch(PLAIN_SIZE_OFFSET, plainSize);
    return bytes;
}

// Returns the size of the table in the output, or 0 if it is empty or can't be read. For WOFF the
// result is kept in outputCompressedLength, where 0 means not known yet, so that later calls
// needn't compress again.
unsigned int TTFFont::UpdateCompressedTableSize(TTFTable* table)
{
    TABLEDIRECTORY& entry = table->m_directory;
    if (m_outputFormat != TTFFile::FORMAT_WOFF)
        return entry.length;
    if (entry.outputCompressedLength != 0)
        return entry.outputCompressedLength;
    if (shouldCompress(entry.tag) && entry.length <= INT_MAX) {
        std::vector<unsigned char> source;
        auto const* const bytes = table->currentBytes(source);
        if (!bytes)
            return 0;
        // As large as the plain table: if the compressed one needs more room, the plain one is written.
        std::vector<unsigned char> compressed(entry.length);
        int const length = static_cast<int>(entry.length);
        qel::Deflater& compressor = deflater(true);
        compressor.setInput(bytes->data(), length);
        compressor.finish();
        compressed.resize(static_cast<std::size_t>(compressor.deflate(compressed.data(), length)));
        // finished() is false when the room ran out. For a table of 1000 bytes, 700 compressed
        // bytes are kept but 1000 are not, as WOFF takes equal lengths to mean a plain table.
        if (compressor.finished() && compressed.size() < entry.length)
            table->m_compressed = std::move(compressed);
    }
    entry.outputCompressedLength = table->m_compressed.empty() ? entry.length : static_cast<unsigned int>(table->m_compressed.size());
    return entry.outputCompressedLength;
}

bool TTFFont::shouldCompress(unsigned int tag)
{
    static constexpr unsigned int TAGS[] = {tableTag("glyf"), tableTag("name"), tableTag("prep"), tableTag("cvt "), tableTag("fpgm")};
    return std::find(std::begin(TAGS), std::end(TAGS), tag) != std::end(TAGS);
}

qel::Deflater& TTFFont::deflater(bool reset)
{
    if (!m_deflater)
        m_deflater = std::make_unique<qel::Deflater>(qel::Deflater::DEFAULT_COMPRESSION, true);
    else if (reset)
        m_deflater->reset();
    return *m_deflater;
}

// Gives out the plain font in pieces. A font of 100 bytes read with a buffer of 64 returns 64, 36
// and 0, and the call after that writes the font anew. 0 also comes back for a buffer under 32
// bytes and when write() fails.
unsigned int TTFFont::read(unsigned char* buffer, unsigned int size)
{
    constexpr unsigned int LEAST_BUFFER_SIZE = 32;
    if (size < LEAST_BUFFER_SIZE)
        return 0;
    if (m_pulled.empty()) {
        qel::DataBufferOutputStream font;
        if (write(font, TTFFile::FORMAT_SFNT) != 0)
            return 0;
        unsigned int const fontSize = font.dataBufferSize() - 1; // without the zero behind the data
        m_pulled.assign(font.dataBuffer(), font.dataBuffer() + fontSize);
    }
    size = static_cast<unsigned int>(std::min<std::size_t>(size, m_pulled.size() - m_pullPosition));
    std::copy_n(m_pulled.begin() + static_cast<std::ptrdiff_t>(m_pullPosition), size, buffer);
    m_pullPosition += size;
    if (size == 0) {
        std::vector<unsigned char>().swap(m_pulled);
        m_pullPosition = 0;
    }
    return size;
}
