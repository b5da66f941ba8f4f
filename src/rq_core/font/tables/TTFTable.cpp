/*
 * Serves the bytes of a font table to callers, whole or piece by piece. They come from the font's
 * file until keepBytes() fills m_bytes; from then on isRebuilt() is true and readPart() and
 * currentBytes() answer from memory. GetFontData(), write() and CalcChecksum() go through
 * currentBytes(), so they see whichever of the two holds. Read() plays a padded copy in m_played,
 * which playOn() empties at the end. For parsed tables, parse() fills the fields from the file and
 * rebuild() turns them back into bytes.
 */
#include "rq_core/font/tables/TTFTable.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/io/BinaryOutputStream.h"

#include <utility>

TTFTable::TTFTable(TTFFont* font, TABLEDIRECTORY const& directory)
    : m_directory(directory)
    , m_font(font)
    , m_file(font->m_file)
{
    m_directory.outputCompressedLength = 0; // the entry may come from a table that was written
}

std::vector<unsigned char> TTFTable::readSource(unsigned int start, unsigned int size) const
{
    TTFFileOpener const opener(m_file);
    // A copy, so that m_directory stays as it is whatever SeekToTable() does to the entry.
    TABLEDIRECTORY entry = m_directory;
    if (!opener || m_file->SeekToTable(&entry) != 0)
        return {};
    // A table that isn't compressed may end behind the end of the file.
    unsigned int length = entry.length;
    // The inner min() keeps the subtraction from wrapping below 0. In a file of 1000 bytes, a
    // table at 900 with length 200 has 100 bytes, and one at 1200 has none.
    if (entry.inputCompressedLength == 0 || entry.inputCompressedLength == length)
        length = std::min(length, m_file->Length() - std::min(entry.offset, m_file->Length()));
    size = std::min(size, length - std::min(start, length));
    // For start 0 the position that SeekToTable() left is used, so there is no second seek.
    if (size == 0 || (start > 0 && m_file->Seek(static_cast<int>(entry.offset + start), TTFFile::FROM_START) != 0))
        return {};
    std::vector<unsigned char> bytes(size);
    bytes.resize(m_file->readPatiently(bytes.data(), size));
    if (!m_file->isUnchanged())
        bytes.clear();
    return bytes;
}

std::vector<unsigned char> TTFTable::readPart(unsigned int start, unsigned int size) const
{
    if (!isRebuilt())
        return readSource(start, size);
    TTFTableReader const part = TTFTableReader(m_bytes).part(start, size);
    return {part.data(), part.data() + part.size()};
}

std::vector<unsigned char> const* TTFTable::currentBytes(std::vector<unsigned char>& buffer) const
{
    if (isRebuilt())
        return &m_bytes;
    buffer = readSource();
    // A table that is cut short counts as unreadable, while one of length 0 gives an empty buffer
    // and not null.
    return buffer.size() == m_directory.length ? &buffer : nullptr;
}

unsigned int TTFTable::checksumOf(std::vector<unsigned char> const& bytes)
{
    unsigned int sum = 0;
    std::size_t i = 0;
    for (; i + 4 <= bytes.size(); i += 4)
        sum += qel::loadValue<unsigned int>(&bytes[i], std::endian::big);
    // The bytes left over fill the last word from its top: 01 02 adds 0x01020000. The 0u makes the
    // shift unsigned, since a byte above 0x7F shifted by 24 doesn't fit an int.
    for (int shift = 24; i < bytes.size(); ++i, shift -= 8)
        sum += (0u + bytes[i]) << shift;
    return sum;
}

void TTFTable::keepBytes(std::vector<unsigned char> bytes)
{
    m_bytes = std::move(bytes);
    // This was made from the old bytes and would no longer match.
    m_compressed.clear();
    m_directory.length = static_cast<unsigned int>(m_bytes.size());
    m_directory.outputCompressedLength = 0;
    m_directory.checkSum = checksumOf(m_bytes);
    m_dirty = 0;
}

void TTFTable::patchBytes(unsigned int offset, unsigned int value)
{
    TTFTableWriter(m_bytes).patch(offset, value);
}

unsigned int TTFTable::GetFontData(unsigned int offset, void* buffer, unsigned int size)
{
    constexpr unsigned int FAILURE = 0xFFFFFFFF;
    unsigned int const length = m_directory.length;
    if (!buffer)
        return offset > length ? FAILURE : length - offset;
    if (size == 0)
        return length;
    // An offset right at the end fails here, though the call without a buffer returns 0 for it.
    if (offset >= length || length - offset > size)
        return FAILURE;
    std::vector<unsigned char> source;
    auto const* const bytes = currentBytes(source);
    if (!bytes)
        return FAILURE;
    std::memcpy(buffer, bytes->data() + offset, length - offset);
    return length - offset;
}

TTFTableGeneric* TTFTableGeneric::New(TTFFont* font, TABLEDIRECTORY directory)
{
    return new TTFTableGeneric(font, directory);
}

unsigned int TTFTableGeneric::Read(unsigned char* buffer, unsigned int size)
{
    // At position 0 a new round begins, with the bytes as they are now. Later pieces come from the
    // same copy, even if the table is rebuilt in between.
    if (m_playPosition == 0) {
        auto const* const bytes = currentBytes(m_played);
        if (!bytes)
            return 0;
        if (bytes != &m_played)
            m_played = *bytes;
        m_played.resize(paddedTableSize(m_directory.length));
    }
    return playOn(buffer, size);
}

unsigned int TTFTableGeneric::playOn(unsigned char* buffer, unsigned int size)
{
    if (!buffer || size == 0)
        return 0;
    size = static_cast<unsigned int>(std::min<std::size_t>(size, m_played.size() - m_playPosition));
    if (size == 0) {
        // Named with its class, because the override in TTFTableParsed would set m_isToBePlayed
        // again.
        TTFTableGeneric::ReadReset();
        return 0;
    }
    std::memcpy(buffer, &m_played[m_playPosition], size);
    m_playPosition += size;
    return size;
}

unsigned int TTFTableGeneric::ReadReset()
{
    std::vector<unsigned char>().swap(m_played);
    m_playPosition = 0;
    return 0;
}

unsigned int TTFTableGeneric::update()
{
    m_dirty = 0;
    return 0;
}

unsigned int TTFTableGeneric::CalcChecksum()
{
    std::vector<unsigned char> source;
    // When the bytes can't be read, the checksum in the directory stays.
    if (auto const* const bytes = currentBytes(source))
        m_directory.checkSum = checksumOf(*bytes);
    return m_directory.checkSum;
}

unsigned int TTFTableGeneric::write(qel::BinaryOutputStream& stream)
{
    std::vector<unsigned char> source;
    auto const* const bytes = currentBytes(source);
    if (!bytes)
        return qel::ERR_READ_OR_WRITE;
    qel::writeFully(stream, bytes->data(), m_directory.length);
    return 0;
}

void TTFTableGeneric::WriteDatum(unsigned char* to, unsigned char const* from, unsigned int size)
{
    bool const isNumber = size == 2 || size == 4 || size == 8;
    if (isNumber && std::endian::native == std::endian::little)
        std::reverse_copy(from, from + size, to);
    else
        std::memcpy(to, from, size);
}

bool TTFTableParsed::parse()
{
    // Also tells whether the file could be opened, which an empty source alone wouldn't show.
    TTFFileOpener const opener(m_file);
    std::vector<unsigned char> const source = readSource();
    TTFTableReader reader(source);
    readFields(reader);
    // Fields behind the cut are 0 now. They can be used, but rebuild() refuses to write them.
    m_isCut = source.size() < m_directory.length;
    m_isParsed = opener ? 1 : 0;
    return m_isParsed;
}

std::vector<unsigned char> TTFTableParsed::fieldBytes() const
{
    std::vector<unsigned char> bytes;
    bytes.reserve(m_directory.length);
    TTFTableWriter writer(bytes);
    writeFields(writer);
    return bytes;
}

unsigned int TTFTableParsed::PlayDataToBuffer(unsigned char* buffer)
{
    InitialRead();
    std::vector<unsigned char> const bytes = fieldBytes();
    if (buffer)
        std::copy(bytes.begin(), bytes.end(), buffer);
    return static_cast<unsigned int>(bytes.size());
}

unsigned int TTFTableParsed::Read(unsigned char* buffer, unsigned int size)
{
    if (!m_isToBePlayed || !buffer)
        return 0;
    if (m_playPosition == 0) {
        InitialRead();
        m_played = isRebuilt() ? m_bytes : fieldBytes();
        m_played.resize((m_played.size() + 3) / 4 * 4);
    }
    unsigned int const delivered = playOn(buffer, size);
    m_isToBePlayed = delivered > 0;
    return delivered;
}

unsigned int TTFTableParsed::ReadReset()
{
    TTFTableGeneric::ReadReset();
    m_isToBePlayed = 1;
    return 1;
}

unsigned int TTFTableParsed::rebuild()
{
    bool const isWhole = InitialRead() && !m_isCut;
    // Cleared before the work, so that an early return or an exception makes the next
    // InitialRead() fetch the fields again.
    m_isParsed = 0;
    if (!isWhole)
        return qel::ERR_READ_OR_WRITE;
    keepBytes(fieldBytes());
    m_isParsed = 1;
    return 0;
}
