/*
 * Reads font bytes through one interface from a disk file, a shared block of memory or a WOFF file
 * whose tables are inflated on demand. The New() functions let the first four bytes decide whether
 * an object is kept and whether a disk file gets wrapped for WOFF. A disk file must be open to be
 * read, and the first successful Open() records its size and time, with which later ones are
 * compared. In a WOFF file SeekToTable() decides whether Seek(), Tell() and Read() work on the
 * inflated copy or on the wrapped file.
 */
#include "rq_core/font/TTFFile.h"

#include "rq_core/util/ByteOrder.h"
#include "rq_core/util/Checksum.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <filesystem>
#include <sys/stat.h>
#include <utility>
#include <zlib.h>

namespace {

constexpr std::size_t MOST_PATH_BYTES = 8184;

// Kept per thread, so that failures in other threads don't change what a caller sees in
// shortages().
constinit thread_local unsigned int s_shortages = 0;

/// Converts big-endian numbers of 2, 4 or 8 bytes to the machine's order. Items of other sizes are no numbers.
void toHostOrder(unsigned char* items, unsigned int itemSize, unsigned int count)
{
    if (std::endian::native == std::endian::big || (itemSize != 2 && itemSize != 4 && itemSize != 8))
        return;
    // Reversing in place turns the bytes 12 34 into 34 12, which a little-endian machine reads as
    // 0x1234.
    for (; count > 0; --count, items += itemSize)
        std::reverse(items, items + itemSize);
}

}

TTFFile* TTFFile::New(unsigned char const* path)
{
    TTFDiskFile* const file = TTFDiskFile::New(path);
    // TTFDiskFile::New() has already identified the file, so FileId() returns the kept value
    // without opening it again.
    if (file && file->FileId() == WOFF_FONT)
        return TTFWoff1File::New(file);
    return file;
}

TTFFile* TTFFile::New(HVMEM__* data, unsigned int size, unsigned int id)
{
    return TTFMemoryFile::New(data, size, id);
}

TTFFile* TTFFile::New(TTFFile* other)
{
    if (!other)
        return nullptr;
    // Memory files must be caught first, because their GetHash() is a digest and no path. The
    // others are made anew from their path, so the result can be null or belong to a newer version
    // of the file.
    if (auto* const memory = dynamic_cast<TTFMemoryFile*>(other))
        return TTFMemoryFile::New(memory);
    return New(other->GetHash());
}

TTFFile::Identity TTFFile::FileId()
{
    // Only a known identity is kept: after a failed Open() or unfamiliar bytes the next call tries
    // again.
    if (m_identity != UNKNOWN || Open() != 0)
        return m_identity;
    unsigned char bytes[4];
    if (Seek(0, FROM_START) == 0 && ReadDirect(bytes, 1, sizeof bytes) == sizeof bytes) {
        if (std::memcmp(bytes, "\0\1\0\0", 4) == 0 || std::memcmp(bytes, "true", 4) == 0)
            m_identity = SINGLE_FONT;
        else if (std::memcmp(bytes, "ttcf", 4) == 0)
            m_identity = COLLECTION;
        else if (std::memcmp(bytes, "wOFF", 4) == 0)
            m_identity = WOFF_FONT;
    }
    Close();
    return m_identity;
}

unsigned int TTFFile::Length()
{
    // A length of 0 means not measured yet, so an empty file is measured at each call.
    if (m_length == 0) {
        unsigned int const position = Tell();
        if (Seek(0, FROM_END) != 0)
            return 0;
        m_length = Tell();
        // If the position was the end already, the file is there now, and a memory file would
        // refuse to go there with FROM_START.
        if (position < m_length)
            Seek(static_cast<int>(position), FROM_START);
    }
    return m_length;
}

unsigned int TTFFile::readPatiently(unsigned char* buffer, unsigned int size)
{
    // With items of one byte the results count bytes for each type of file. If 60 of 100 bytes
    // arrive, the second call asks for the other 40 and puts them behind the first.
    unsigned int const done = ReadDirect(buffer, 1, size);
    return done < size ? done + ReadDirect(buffer + done, 1, size - done) : done;
}

TTFDiskFile* TTFDiskFile::New(unsigned char const* path)
{
    auto const* const name = reinterpret_cast<char const*>(path);
    // Opening a pipe would wait until another program writes to it.
    std::error_code ignored;
    // The overload with an error code returns false for a missing file instead of throwing.
    if (!path || std::strlen(name) > MOST_PATH_BYTES || !std::filesystem::is_regular_file(name, ignored))
        return nullptr;
    std::unique_ptr<TTFDiskFile> file(new TTFDiskFile(name));
    // FileId() opens the file for the first time, so the version that later calls compare with is
    // the one found here.
    return file->FileId() == UNKNOWN ? nullptr : file.release();
}

TTFDiskFile* TTFDiskFile::New(TTFDiskFile* other)
{
    return other ? New(other->GetHash()) : nullptr;
}

TTFDiskFile::~TTFDiskFile()
{
    if (m_stream)
        std::fclose(m_stream);
}

unsigned int TTFDiskFile::shortages()
{
    return s_shortages;
}

unsigned int TTFDiskFile::Open()
{
    // Calls nest, and each successful one needs its own Close(). An inner Open() also moves the
    // position of the outer user, as they share the stream.
    if (m_stream) {
        std::rewind(m_stream);
    } else {
        m_stream = std::fopen(m_path.c_str(), "rbe");
        if (!m_stream) {
            if (errno == EMFILE || errno == ENFILE || errno == ENOMEM)
                ++s_shortages;
            return 0xFFFFFFFF;
        }
        if (!isUnchanged()) {
            // The pointer is cleared along with closing, so the destructor doesn't close the
            // stream a second time.
            std::fclose(std::exchange(m_stream, nullptr));
            return 0xFFFFFFFF;
        }
    }
    ++m_openCount;
    return 0;
}

bool TTFDiskFile::isUnchanged()
{
    struct stat status;
    // fstat() looks at the file that the stream holds, not at the path: a file that was renamed
    // into its place is noticed at the next fopen(). Without a stream the answer is false, but
    // m_isOutdated stays as it was.
    if (!m_stream || fstat(fileno(m_stream), &status) != 0)
        return false;
    Version const version{status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
    if (!m_version)
        m_version = version;
    m_isOutdated = m_version != version;
    return !m_isOutdated;
}

bool TTFDiskFile::isFresh()
{
    constexpr long long MOST_SECONDS = 2;
    // The distance counts in both directions, so a file dated slightly ahead of this clock is
    // fresh, too. One changed at second 1000 is fresh at 1002 but not at 1003.
    return m_version && std::abs(std::time(nullptr) - m_version->seconds) <= MOST_SECONDS;
}

void TTFDiskFile::Close()
{
    // Without a stream the count isn't touched, so a surplus Close() can't bring it below 0.
    if (!m_stream || --m_openCount > 0)
        return;
    std::fclose(m_stream);
    m_stream = nullptr;
}

unsigned int TTFDiskFile::Seek(int offset, SeekType origin)
{
    // Indexed by SeekType, so the order must match that enum.
    static constexpr int ORIGINS[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    return m_stream && std::fseek(m_stream, offset, ORIGINS[origin]) == 0 ? 0 : 0xFFFFFFFF;
}

unsigned int TTFDiskFile::Tell()
{
    // Positions that don't fit are cut to 0xFFFFFFFF, and the -1 of a failed ftell() becomes the
    // same number.
    return m_stream ? static_cast<unsigned int>(std::min(std::ftell(m_stream), 0xFFFFFFFFl)) : 0xFFFFFFFF;
}

unsigned int TTFDiskFile::Read(unsigned char* buffer, unsigned int itemSize, unsigned int count)
{
    // After a short read the position has moved, and the buffer may hold items that weren't
    // converted.
    if (ReadDirect(buffer, itemSize, count) < count)
        return 0;
    toHostOrder(buffer, itemSize, count);
    return count;
}

unsigned int TTFDiskFile::ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count)
{
    return m_stream ? static_cast<unsigned int>(std::fread(buffer, itemSize, count, m_stream)) : 0;
}

unsigned char const* TTFDiskFile::GetHash()
{
    return reinterpret_cast<unsigned char const*>(m_path.c_str());
}

unsigned int TTFDiskFile::SeekToTable(TABLEDIRECTORY* table)
{
    return Seek(static_cast<int>(table->offset), FROM_START);
}

TTFMemoryFile* TTFMemoryFile::New(HVMEM__* data, unsigned int size, unsigned int id)
{
    // The shared_ptr takes the block before anything can fail, so a null result frees it. If the
    // lock gives a null pointer, Seek() refuses it and FileId() stays UNKNOWN.
    std::shared_ptr<unsigned char[]> block(static_cast<unsigned char*>(SYSNativeLock(data)));
    std::unique_ptr<TTFMemoryFile> file(new TTFMemoryFile(std::move(block), size));
    if (file->FileId() != SINGLE_FONT)
        return nullptr;
    makeKey(file->m_key, file->data(), size, id);
    return file.release();
}

TTFMemoryFile* TTFMemoryFile::New(TTFMemoryFile* other)
{
    if (!other)
        return nullptr;
    std::unique_ptr<TTFMemoryFile> file(new TTFMemoryFile(other->m_data, other->m_size));
    // Called to fill in the identity, which the constructor doesn't copy. It leaves the position
    // behind the four bytes it read, until the next Open().
    file->FileId();
    std::memcpy(file->m_key, other->m_key, KEY_SIZE - sizeof(unsigned int)); // all but the id, which stays 0
    return file.release();
}

void TTFMemoryFile::makeKey(unsigned char (&key)[KEY_SIZE + 1], unsigned char const* data, unsigned int size, unsigned int id)
{
    // update() is given an int, which can't hold each unsigned size. A block of 2.5 GiB goes in as
    // pieces of 1, 1 and 0.5 GiB.
    constexpr unsigned int MOST_AT_ONCE = 1u << 30;
    qel::MD5Checksum digest;
    for (unsigned int done = 0; done < size; done += std::min(size - done, MOST_AT_ONCE))
        digest.update(data + done, static_cast<int>(std::min(size - done, MOST_AT_ONCE)));
    std::memset(key, 0, sizeof key);
    // Bytes 0 to 31 are the digest, 32 to 35 stay 0, and 36 to 39 take the id. Compare keys over
    // KEY_SIZE bytes, since string functions stop before the id.
    std::memcpy(key, digest.getValue().value(), 32);
    qel::storeValue(key + 36, id, std::endian::little);
}

HVMEM__* TTFMemoryFile::block() const
{
    return SYSNativeHandle(m_data.get());
}

unsigned int TTFMemoryFile::Open()
{
    m_position = 0;
    return 0;
}

unsigned int TTFMemoryFile::Seek(int offset, SeekType origin)
{
    long long const start = origin == FROM_START ? 0 : origin == FROM_CURRENT ? m_position : m_size;
    long long const position = start + offset;
    // In a block of 100 bytes FROM_START reaches 99 but not 100, whereas an offset of 0 with
    // FROM_END gives 100.
    bool const isAllowed = origin == FROM_END ? offset <= 0 : position < m_size;
    if (!m_data || position < 0 || !isAllowed)
        return 0xFFFFFFFF;
    m_position = static_cast<unsigned int>(position);
    return 0;
}

unsigned int TTFMemoryFile::Read(unsigned char* buffer, unsigned int itemSize, unsigned int count)
{
    // All or nothing: with 5 bytes left, a request for three items of 2 bytes returns 0 and
    // doesn't move. The product is taken in 64 bits so that it can't wrap around.
    if (1ull * itemSize * count > m_size - m_position)
        return 0;
    count = ReadDirect(buffer, itemSize, count);
    toHostOrder(buffer, itemSize, count);
    return count;
}

unsigned int TTFMemoryFile::ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count)
{
    unsigned int const size = static_cast<unsigned int>(std::min(1ull * itemSize * count, 0ull + m_size - m_position));
    // This also keeps an item size of 0 away from the division below.
    if (size == 0)
        return 0;
    std::memcpy(buffer, m_data.get() + m_position, size);
    m_position += size;
    // An incomplete item is copied but not counted: of three items of 4 bytes with 10 bytes left,
    // all 10 are copied and the result is 2.
    return size / itemSize;
}

unsigned int TTFMemoryFile::SeekToTable(TABLEDIRECTORY* table)
{
    return Seek(static_cast<int>(table->offset), FROM_START);
}

TTFWoff1File* TTFWoff1File::New(TTFDiskFile* file)
{
    std::unique_ptr<TTFDiskFile> owned(file);
    return owned ? new TTFWoff1File(std::move(owned)) : nullptr;
}

unsigned int TTFWoff1File::Open()
{
    unsigned int const result = m_file->Open();
    // isOutdated() isn't virtual and reads this object's own flag, so the flag of the wrapped file
    // has to be copied.
    m_isOutdated = m_file->isOutdated();
    if (result == 0)
        Length(); // kept from here on, since inside a compressed table Seek() can't go to the end of the file
    return result;
}

bool TTFWoff1File::isUnchanged()
{
    if (m_file->isUnchanged())
        return true;
    m_isOutdated = m_file->isOutdated();
    leaveTable(); // what was inflated may be damaged
    return false;
}

void TTFWoff1File::leaveTable()
{
    // The buffers keep their size for the next table.
    m_table.tag = 0;
    m_isCompressed = false;
}

unsigned int TTFWoff1File::Seek(int offset, SeekType origin)
{
    if (m_isCompressed && origin == FROM_START && 0ll + offset < m_table.offset)
        leaveTable();
    if (!m_isCompressed)
        return m_file->Seek(offset, origin);
    // For a table at 1000 that inflates to 5000 bytes, Seek(4000, FROM_START) means its byte 3000,
    // even if the file stores another table at 4000. Use SeekToTable() to get to that one.
    long long const position = origin == FROM_START ? 0ll + offset - m_table.offset : 0ll + m_next + offset;
    if (origin == FROM_END || position < 0 || position > m_end)
        return 1;
    m_next = static_cast<unsigned int>(position);
    return 0;
}

unsigned int TTFWoff1File::Tell()
{
    return m_isCompressed ? m_table.offset + m_next : m_file->Tell();
}

unsigned int TTFWoff1File::Read(unsigned char* buffer, unsigned int itemSize, unsigned int count)
{
    if (!m_isCompressed)
        return m_file->Read(buffer, itemSize, count);
    if (itemSize == 0)
        return 0;
    // With 10 bytes left and items of 4, two are read and 2 bytes remain.
    count = std::min(count, (m_end - m_next) / itemSize);
    if (count == 0)
        return 0;
    std::memcpy(buffer, &m_inflated[m_next], 1ull * itemSize * count);
    m_next += itemSize * count;
    toHostOrder(buffer, itemSize, count);
    return count;
}

unsigned int TTFWoff1File::ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count)
{
    unsigned int const size = static_cast<unsigned int>(std::min(1ull * itemSize * count, 0xFFFFFFFFull));
    // Items of one byte pass through toHostOrder() unchanged, so Read() delivers raw bytes here.
    return m_isCompressed ? Read(buffer, 1, size) : m_file->ReadDirect(buffer, 1, size);
}

unsigned int TTFWoff1File::SeekToTable(TABLEDIRECTORY* table)
{
    // The same compressed table again is just rewound, without reading or inflating.
    if (m_isCompressed && m_table.tag == table->tag && m_table.offset == table->offset) {
        m_next = 0;
        return 0;
    }
    // Must come before inflate(), which overwrites the buffer: if that fails, the old table no
    // longer counts as present.
    leaveTable();
    unsigned int const result = m_file->SeekToTable(table);
    if (result != 0)
        return result;
    // WOFF stores a table uncompressed when both lengths are equal; it is then read straight from
    // the file.
    bool const isCompressed = table->inputCompressedLength != table->length;
    if (isCompressed && !inflate(*table))
        return 1;
    m_table = *table;
    m_isCompressed = isCompressed;
    return 0;
}

bool TTFWoff1File::inflate(TABLEDIRECTORY const& table)
{
    unsigned int const compressedSize = table.inputCompressedLength;
    // Inflated data is at most 1,032 times as large. Don't reserve memory for a table that claims more.
    if (1ull * table.offset + compressedSize > m_file->Length() || table.length > 1032ull * compressedSize + 1024)
        return false;
    // Some tables are a few bytes longer than the directory says. With this extra room they can be read.
    constexpr unsigned long STEP = 512;
    // Rounded up to a multiple of 512: a length of 1000 gives 1024, while 1024 stays as it is.
    uLongf size = (table.length + STEP - 1) / STEP * STEP;
    // The buffer never shrinks, so m_end and not its size tells where the table ends.
    if (m_inflated.size() < size)
        m_inflated.resize(size);
    if (m_compressed.size() < compressedSize)
        m_compressed.resize(compressedSize);
    if (m_file->readPatiently(m_compressed.data(), compressedSize) < compressedSize)
        return false;
    // On the way in, size is the room; on the way out, it is the number of bytes made. Data that
    // needs more room fails here, and m_end may differ from the length in the directory.
    if (uncompress(m_inflated.data(), &size, m_compressed.data(), compressedSize) != Z_OK)
        return false;
    m_next = 0;
    m_end = static_cast<unsigned int>(size);
    return true;
}
