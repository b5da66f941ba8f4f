/*
 * Writes a ZIP archive to a seekable stream, entry by entry. startFile writes a provisional
 * header, writeFileData adds stored or deflated bytes while it keeps the checksum and sizes, and
 * finishFile goes back to write the header again with the final numbers. Finished entries collect
 * in a list, from which the central directory is written when the archive is closed or destroyed.
 * One buffer serves headers and compressed output in turn, so its content must be written out
 * before the next use.
 */
#include "rq_core/io/ZipFileWriter.h"

#include "rq_core/io/Closing.h"
#include "rq_core/util/ByteOrder.h"
#include "rq_core/util/Date.h"
#include "rq_core/util/outgoing_text.h"

#include <utility>

#define ZLIB_CONST // for the input
#include <zlib.h>

using qel::Exception;

namespace {

// Stored little-endian, so that 0x04034B50 appears in the file as the bytes 50 4B 03 04.
constexpr unsigned int LOCAL_FILE_HEADER = 0x04034B50;
constexpr unsigned int CENTRAL_DIRECTORY_FILE_HEADER = 0x02014B50;
constexpr unsigned int END_OF_CENTRAL_DIRECTORY = 0x06054B50;
constexpr unsigned int ZIP64_END_OF_CENTRAL_DIRECTORY = 0x06064B50;
constexpr unsigned int ZIP64_LOCATOR = 0x07064B50;
/// Stands in the plain end record when the count is in the ZIP64 one.
constexpr unsigned int COUNT_IN_ZIP64 = 0xFFFF;
/// The name comes behind it.
constexpr int LOCAL_FILE_HEADER_SIZE = 30;

// Ten times the version of the format: 20 stands for 2.0 and 45 for 4.5, which brought ZIP64.
constexpr unsigned short FORMAT_VERSION = 20;
constexpr unsigned short ZIP64_VERSION = 45;
/// Says that the archive was made on VFAT (APPNOTE 4.4.2). In archives from MS-DOS, unzip reads all names in an old code page, even those
/// that are marked as UTF-8.
constexpr unsigned short MADE_ON_VFAT = 14 << 8;
constexpr unsigned short UTF8_NAME = 0x0800; // APPNOTE 4.4.4
constexpr unsigned short STORED = 0;
constexpr unsigned short DEFLATED = 8;

constexpr int COMPRESSION_LEVEL = 8;
// Negative window bits make zlib leave out its own header and trailer, which a ZIP entry must not
// have. The 15 is a window of 32 KB.
constexpr int RAW = -15;
constexpr int MEMORY_LEVEL = 9;

/// Sizes and offsets have 32 bits in the archive.
void checkSize(unsigned long long size)
{
    // Callers add up in 64 bits before they call this; a 32-bit sum would wrap round and pass.
    if (size > 0xFFFFFFFF)
        throw Exception(qel::ERR_FAILED, "ZIP archives and their entries can't be larger than 4 GB");
}

unsigned char* writeQWORD(unsigned char* at, unsigned long long value)
{
    qel::storeValue(at, value, std::endian::little);
    return at + sizeof value;
}

/// The records for archives with more entries than the plain end record can count (APPNOTE 4.3.14 and 4.3.15).
unsigned char* writeZip64End(unsigned char* at, unsigned int count, unsigned long long start, unsigned long long size)
{
    at = ZipFileWriter::writeDWORD(at, ZIP64_END_OF_CENTRAL_DIRECTORY);
    // Counted without the signature and this field itself: two versions of 2 bytes and five fields
    // of 8, so 4 + 40 = 44.
    at = writeQWORD(at, 44); // the bytes that follow
    at = ZipFileWriter::writeWORD(at, ZIP64_VERSION);
    at = ZipFileWriter::writeWORD(at, ZIP64_VERSION);
    at = writeQWORD(at, 0); // the numbers of the disks, as in the plain record
    at = writeQWORD(at, count);
    at = writeQWORD(at, count);
    at = writeQWORD(at, size);
    at = writeQWORD(at, start);

    at = ZipFileWriter::writeDWORD(at, ZIP64_LOCATOR);
    at = ZipFileWriter::writeDWORD(at, 0);   // the disk with the record above
    // The record directly follows the directory, which begins at `start` and has `size` bytes.
    at = writeQWORD(at, start + size);       // where it begins
    return ZipFileWriter::writeDWORD(at, 1); // disks
}

void checkEntry(bool isInEntry)
{
    if (!isInEntry)
        throw qel::IllegalStateException("ZipFileWriter: no entry has been started");
}

}

// make_unique zeroes the z_stream. Its null state makes deflateReset and deflateEnd return an
// error before the first deflateInit2, and its null allocators make zlib use its own.
ZipFileWriter::ZipFileWriter(qel::SeekableOutputStream& output)
    : m_output(&output)
    , m_compressor(std::make_unique<z_stream>())
{
    // The date is in the upper 16 bits, the time in the lower.
    unsigned int const now = qel::Date().toDOSDate(1);
    m_date = static_cast<unsigned short>(now >> 16);
    m_time = static_cast<unsigned short>(now);
}

ZipFileWriter::~ZipFileWriter()
{
    qel::quietly([this] { writeCentralDirectory(); });
    deflateEnd(m_compressor.get());
}

void ZipFileWriter::startFile(unsigned short const* name, unsigned char attributes, bool compress)
{
    if (!m_isOpen)
        throw qel::IllegalStateException("ZipFileWriter: the archive is complete");
    // Drops an entry that was not finished. The flag stays false until the header is written, so a
    // start that fails leaves no entry open for data.
    m_isInEntry = false;
    // All entries share one compressor. The first reset fails, since it has not been initialised yet.
    if (compress && deflateReset(m_compressor.get()) != Z_OK
        && deflateInit2(m_compressor.get(), COMPRESSION_LEVEL, Z_DEFLATED, RAW, MEMORY_LEVEL, Z_DEFAULT_STRATEGY) != Z_OK)
        throw Exception(qel::ERR_FAILED, "Error in deflateInit2");

    unsigned long long const offset = m_output->tell();
    m_current = {};
    m_current.versionMadeBy = FORMAT_VERSION;
    m_current.versionNeeded = FORMAT_VERSION;
    m_current.method = compress ? DEFLATED : STORED;
    m_current.time = m_time;
    m_current.date = m_date;
    m_current.externalAttributes = attributes;
    setName(name);
    // Checked before the header is written, so that a refused entry adds nothing to the stream.
    checkSize(offset + LOCAL_FILE_HEADER_SIZE + m_current.nameLength);
    m_current.localHeaderOffset = static_cast<unsigned int>(offset);
    // Checksum and sizes are still 0 here; finishFile writes over them.
    writeLocalFileHeader();
    m_isInEntry = true;
}

/// A name that is too long is cut behind the last character that fits.
void ZipFileWriter::setName(unsigned short const* name)
{
    unsigned char const* const end = qel::writeFitting(m_current.name, sizeof m_current.name, name);
    m_current.nameLength = static_cast<unsigned short>(end - m_current.name);
    // Plain ASCII reads the same in either encoding and needs no mark. Otherwise the upper byte of
    // versionMadeBy gets the system and the lower keeps the version: 0x0E00 | 20 is 0x0E14.
    if (std::any_of(std::cbegin(m_current.name), end, [](unsigned char byte) { return byte >= 0x80; })) {
        m_current.flags = UTF8_NAME;
        m_current.versionMadeBy |= MADE_ON_VFAT;
    }
}

void ZipFileWriter::writeFileData(unsigned char const* data, unsigned int length)
{
    checkEntry(m_isInEntry);
    if (length == 0)
        return;
    // If this throws, the entry misses some of its bytes and can't be finished.
    m_isInEntry = false;
    // 0ULL widens the sum: 0xFFFFFFF0 + 0x20 would be 0x10 in 32 bits.
    checkSize(0ULL + m_current.uncompressedSize + length);
    if (m_current.method == DEFLATED) {
        m_compressor->next_in = data;
        m_compressor->avail_in = length;
        deflate(Z_NO_FLUSH);
    } else {
        writeEntryData(data, length);
    }
    // The checksum covers the data before compression. It continues from the last call, beginning
    // with the 0 that startFile set.
    m_current.checksum = static_cast<unsigned int>(crc32(m_current.checksum, data, length));
    m_current.uncompressedSize += length;
    m_isInEntry = true;
}

// Passes the pending input through zlib, one buffer of output at a time. Without Z_FINISH it stops
// once the input is used up, though zlib may still hold output back; with Z_FINISH it goes on
// until zlib reports the end of the stream.
void ZipFileWriter::deflate(int flush)
{
    int result;
    do {
        m_compressor->next_out = m_buffer;
        m_compressor->avail_out = sizeof m_buffer;
        result = ::deflate(m_compressor.get(), flush);
        // Z_STREAM_END is tested apart because zerrorToVMRERR gives it a number other than 0,
        // though it is the normal end.
        if (result != Z_STREAM_END && zerrorToVMRERR(result) != 0)
            throw Exception(qel::ERR_FAILED, "Error in deflate");
        writeEntryData(m_buffer, static_cast<unsigned int>(m_compressor->next_out - m_buffer));
    } while (flush == Z_FINISH ? result != Z_STREAM_END : m_compressor->avail_in > 0);
}

void ZipFileWriter::writeEntryData(unsigned char const* data, unsigned int length)
{
    if (length == 0)
        return;
    // What follows the entry must begin below 4 GB, too.
    checkSize(0ULL + m_current.localHeaderOffset + LOCAL_FILE_HEADER_SIZE + m_current.nameLength + m_current.compressedSize + length);
    writeFully(*m_output, data, length);
    m_current.compressedSize += length;
}

void ZipFileWriter::finishFile()
{
    // The flag is cleared first, so an entry whose completion fails can't be finished again or get
    // more data.
    checkEntry(std::exchange(m_isInEntry, false));
    // Empty data never reached the compressor, and finishing it would still produce a few bytes.
    // As a stored entry it has none, and both of its sizes stay 0.
    if (m_current.uncompressedSize == 0)
        m_current.method = STORED;
    else if (m_current.method == DEFLATED)
        deflate(Z_FINISH);

    unsigned long long const end = m_output->tell();
    auto const completeHeader = [this] {
        m_output->seekFromStart(m_current.localHeaderOffset);
        writeLocalFileHeader();
    };
    // The header keeps its length, as the name is unchanged, so the rewrite touches no data. The
    // position must then return to the end, or the next entry would overwrite this one.
    qel::runBoth(completeHeader, [&] { m_output->seekFromStart(end); });
    // Only here does an entry enter the list. The bytes of one that failed earlier stay in the
    // stream, but the directory doesn't mention them.
    addOwned(m_entries, std::make_unique<ZIPFILEHEADERtag>(m_current));
}

void ZipFileWriter::close()
{
    qel::closeAfter([this] { writeCentralDirectory(); }, *m_output);
}

/// APPNOTE 4.3.7.
void ZipFileWriter::writeLocalFileHeader()
{
    unsigned char* at = writeDWORD(m_buffer, LOCAL_FILE_HEADER);
    at = writeSharedFields(at, m_current);
    write(std::copy_n(m_current.name, m_current.nameLength, at));
}

/// APPNOTE 4.3.12.
void ZipFileWriter::writeCentralDirectoryFileHeader(ZIPFILEHEADERtag& entry)
{
    unsigned char* at = writeDWORD(m_buffer, CENTRAL_DIRECTORY_FILE_HEADER);
    at = writeWORD(at, entry.versionMadeBy);
    at = writeSharedFields(at, entry);
    at = writeWORD(at, entry.commentLength);
    at = writeWORD(at, entry.diskNumberStart);
    at = writeWORD(at, entry.internalAttributes);
    at = writeDWORD(at, entry.externalAttributes);
    at = writeDWORD(at, entry.localHeaderOffset);
    write(std::copy_n(entry.name, entry.nameLength, at));
}

/// The fields that both headers have.
unsigned char* ZipFileWriter::writeSharedFields(unsigned char* at, ZIPFILEHEADERtag const& entry)
{
    // Together 26 bytes; with the signature they make up LOCAL_FILE_HEADER_SIZE. The order is that
    // of the format.
    at = writeWORD(at, entry.versionNeeded);
    at = writeWORD(at, entry.flags);
    at = writeWORD(at, entry.method);
    at = writeWORD(at, entry.time);
    at = writeWORD(at, entry.date);
    at = writeDWORD(at, entry.checksum);
    at = writeDWORD(at, entry.compressedSize);
    at = writeDWORD(at, entry.uncompressedSize);
    at = writeWORD(at, entry.nameLength);
    return writeWORD(at, entry.extraLength);
}

void ZipFileWriter::writeCentralDirectory()
{
    // Cleared before anything is written: the destructor does nothing after close(), even if
    // writing the directory failed, and startFile refuses new entries.
    if (!std::exchange(m_isOpen, false))
        return;
    m_isInEntry = false;
    unsigned long long const start = m_output->tell();
    checkSize(start);
    for (ZIPFILEHEADERtag* const entry : m_entries)
        writeCentralDirectoryFileHeader(*entry);
    unsigned long long const size = m_output->tell() - start;
    checkSize(size);

    unsigned char* at = m_buffer;
    auto const entries = static_cast<unsigned int>(m_entries.size());
    // 65535 entries need the ZIP64 records already, since that count is itself the mark. With
    // 70000, the plain record says 65535 and the ZIP64 one 70000.
    if (entries >= COUNT_IN_ZIP64)
        at = writeZip64End(at, entries, start, size);
    // APPNOTE 4.3.16.
    auto const count = static_cast<unsigned short>(std::min(entries, COUNT_IN_ZIP64));
    at = writeDWORD(at, END_OF_CENTRAL_DIRECTORY);
    at = writeWORD(at, 0); // the number of this disk
    at = writeWORD(at, 0); // the number of the disk where the directory starts
    at = writeWORD(at, count);
    at = writeWORD(at, count);
    at = writeDWORD(at, static_cast<unsigned int>(size));
    at = writeDWORD(at, static_cast<unsigned int>(start));
    // All end records go out in one write: at most 56 + 20 + 22 = 98 bytes, well within the
    // buffer.
    write(writeWORD(at, 0)); // no comment
}

/// Writes the buffer up to `end`.
void ZipFileWriter::write(unsigned char const* end)
{
    m_output->write(m_buffer, static_cast<int>(end - m_buffer));
}

unsigned char* ZipFileWriter::writeWORD(unsigned char* at, unsigned short value)
{
    qel::storeValue(at, value, std::endian::little);
    return at + sizeof value;
}

unsigned char* ZipFileWriter::writeDWORD(unsigned char* at, unsigned int value)
{
    qel::storeValue(at, value, std::endian::little);
    return at + sizeof value;
}

// Only Z_OK gives 0, so callers can test for failure by comparing with 0 once they have dealt with
// Z_STREAM_END.
int ZipFileWriter::zerrorToVMRERR(int result)
{
    switch (result) {
    case Z_OK:
        return 0;
    case Z_STREAM_END:
        return 37;
    case Z_STREAM_ERROR:
        return qel::ERR_INVALID_ARGUMENT;
    case Z_DATA_ERROR:
        return 32;
    case Z_MEM_ERROR:
        return qel::ERR_OUT_OF_MEMORY;
    case Z_BUF_ERROR:
        return 46;
    default:
        return qel::ERR_FAILED;
    }
}
