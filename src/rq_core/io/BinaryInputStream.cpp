/*
 * Decodes numbers, texts and checksummed records from a stream below. beginRecord() loads a whole
 * record into m_record and compares its checksum; until endRecord() the reads take their bytes
 * from there, otherwise from the stream. The position of m_record decides between the two. Numbers
 * and texts go through read() as well, so they are decoded alike inside and outside of a record.
 */
#include "rq_core/io/BinaryInputStream.h"

#include "rq_core/io/BinaryRecord.h"
#include "rq_core/io/IOException.h"
#include "rq_core/util/CharTypes.h"

namespace qel {

namespace {

constexpr int NO_ID = -1;
// Both readString(String&) and skipText() keep a buffer of this size on the stack.
constexpr int LONGEST_STRING = 16'384;
/// Wide strings have any length, and are read in pieces of this many units.
constexpr int UNITS_AT_ONCE = 8'192;
/// Longer records are read in pieces: a damaged length must not take more memory than there are data.
constexpr int BYTES_AT_ONCE = 0x100000 + BinaryRecord::FRAME_SIZE;

}

BinaryInputStream::BinaryInputStream()
    : m_recordTypes(NO_ID, KeyStringMap::lettersAndNumbers, nullptr)
{
    // getDword() reads the length and the checksum of a record in this order.
    m_record.order(ByteBuffer::ORDER_BIG_ENDIAN);
}

BinaryInputStream::BinaryInputStream(InputStream& input)
    : BinaryInputStream()
{
    // m_seekable stays null here, so tell() and the seeks throw.
    m_input = &input;
}

BinaryInputStream::BinaryInputStream(SeekableInputStream& input)
    : BinaryInputStream()
{
    setInputStream(&input);
}

BinaryInputStream::~BinaryInputStream() = default;

void BinaryInputStream::close()
{
    m_input = nullptr;
    m_seekable = nullptr;
}

void BinaryInputStream::setInputStream(InputStream* input)
{
    m_input = input;
    // Without this, the position calls would still go to the stream that was set before.
    m_seekable = nullptr;
}

void BinaryInputStream::setInputStream(SeekableInputStream* input)
{
    m_input = input;
    m_seekable = input;
}

int BinaryInputStream::payloadLeft() const
{
    // The limit of an open record lies behind its checksum, so those four bytes are taken off.
    // Once reading has entered the checksum the difference is negative: with 2 bytes remaining it
    // is -2, which becomes 0.
    return std::max(m_record.remaining() - BinaryRecord::CHECKSUM_SIZE, 0);
}

int BinaryInputStream::available()
{
    if (isRecordOpen())
        return payloadLeft();
    return m_input ? m_input->available() : 0;
}

short BinaryInputStream::read()
{
    if (isRecordOpen())
        return m_record.remaining() > 0 ? m_record.get() : -1;
    return m_input ? m_input->read() : -1;
}

int BinaryInputStream::read(unsigned char* buffer, int count)
{
    if (!isRecordOpen())
        return m_input ? m_input->read(buffer, count) : 0;
    // The checksum can be read only when the payload is used up. With 3 payload bytes left, a
    // count of 4 throws instead of taking in a byte of the checksum; with none left, the same
    // count returns the checksum.
    int const left = payloadLeft() > 0 ? payloadLeft() : m_record.remaining();
    // This comes before the range check, so that the end of the record gives 0 and not an
    // exception.
    if (left == 0 || count < 1)
        return 0;
    if (count > left)
        throw Exception(ERR_OUT_OF_RANGE, "ByteBuffer: exceeded buffer limit");
    std::memcpy(buffer, m_record.array().data() + m_record.position(), static_cast<std::size_t>(count));
    m_record.position(m_record.position() + count);
    return count;
}

int BinaryInputStream::skip(int count)
{
    if (!isRecordOpen())
        return m_input ? m_input->skip(count) : 0;
    // A negative count moves nothing, and a large one stops behind the checksum.
    int const distance = std::clamp(count, 0, m_record.remaining());
    m_record.position(m_record.position() + distance);
    return distance;
}

SeekableStream& BinaryInputStream::seekable()
{
    // The callers test m_input first: without a stream they return 0, and this exception is left
    // for a stream that can't seek.
    if (!m_seekable)
        throw IllegalStateException("Stream is not seekable");
    return *m_seekable;
}

unsigned long long BinaryInputStream::tell()
{
    return m_input ? seekable().tell() : 0;
}

unsigned long long BinaryInputStream::length()
{
    return m_input ? seekable().length() : 0;
}

unsigned long long BinaryInputStream::seekFromStart(unsigned long long offset)
{
    return m_input ? seekable().seekFromStart(offset) : 0;
}

unsigned long long BinaryInputStream::seekFromEnd(unsigned long long offset)
{
    return m_input ? seekable().seekFromEnd(offset) : 0;
}

unsigned long long BinaryInputStream::seekFromCurrent(int offset)
{
    return m_input ? seekable().seekFromCurrent(offset) : 0;
}

int BinaryInputStream::registerRecordType(char const* type, int id)
{
    for (int i = 0; i < BinaryRecord::TYPE_SIZE; ++i) {
        // The terminator is looked for before each character is used, so nothing behind the end of
        // a short string is read.
        if (!type[i])
            throw Exception(ERR_INVALID_ARGUMENT, "Record type string must be exactly 4 characters long");
        if (!isLetterOrDigit(type[i]))
            throw Exception(ERR_INVALID_ARGUMENT, "Invalid character in record type string");
    }
    // Four good characters are not enough: "NAMES" passes the loop and fails here.
    if (type[BinaryRecord::TYPE_SIZE])
        throw Exception(ERR_INVALID_ARGUMENT, "Record type string must be exactly 4 characters long");
    return m_recordTypes.put(type, id);
}

// Loads the record in two steps, because its size is known only from its length field. For a
// length of 10 the first step fetches bytes 0 to 3, the second bytes 4 to 21, as the whole record
// has 12 + 10 = 22.
bool BinaryInputStream::beginRecord()
{
    if (isRecordOpen())
        throw IOException(ERR_INVALID_ARGUMENT, "A record has already been started. Call endRecord before calling beginRecord again");
    if (!m_input)
        return false;
    fetchRecord(0, BinaryRecord::TYPE);
    unsigned int const length = m_record.getDword(0);
    // Keeps the sum below within an int.
    if (length > INT_MAX - BinaryRecord::FRAME_SIZE)
        throw Exception(ERR_OUT_OF_RANGE, "Buffer.contentsAt[]: Index out of range");
    int const size = BinaryRecord::FRAME_SIZE + static_cast<int>(length);
    fetchRecord(BinaryRecord::TYPE, size);

    // The offset of the checksum. For a payload of 10 bytes it is 18, and the checksum is computed
    // over 18 - 4 = 14 bytes: the type and the payload, but not the length.
    int const checksum = size - BinaryRecord::CHECKSUM_SIZE;
    unsigned char const* const type = m_record.array().data() + BinaryRecord::TYPE;
    m_checksum.reset();
    m_checksum.update(type, checksum - BinaryRecord::TYPE);
    if (m_checksum.value32() != m_record.getDword(checksum))
        throw IOException(ERR_READ_OR_WRITE, "Stream appears to be corrupted");

    // The fifth element of m_recordType stays 0 and terminates the copy.
    std::copy_n(type, BinaryRecord::TYPE_SIZE, m_recordType);
    // No other type can have an id.
    bool const canHaveId = std::all_of(m_recordType, m_recordType + BinaryRecord::TYPE_SIZE, isLetterOrDigit<char>);
    m_recordTypeId = canHaveId ? m_recordTypes.get(m_recordType) : NO_ID;
    m_recordLength = static_cast<int>(length);
    // The array may be larger than this record, for example after a longer one. The limit keeps
    // reads from going on into older bytes.
    m_record.limit(size);
    // From here on the record counts as open. The checks that throw come earlier, so a truncated
    // or corrupted record is not left open.
    m_record.position(BinaryRecord::PAYLOAD);
    return true;
}

bool BinaryInputStream::beginRecord(int id)
{
    // A missing stream is reported like a wrong type. An id of -1 accepts a record whose type has
    // no id.
    if (!beginRecord() || m_recordTypeId != id)
        throw IOException(ERR_READ_OR_WRITE, "Expected record not found");
    return true;
}

void BinaryInputStream::endRecord()
{
    if (!isRecordOpen())
        throw IOException(ERR_INVALID_ARGUMENT, "A record has not been started");
    m_recordType[0] = 0;
    m_recordTypeId = NO_ID;
    m_recordLength = 0;
    // This puts the position back to 0, so reads go to the stream again, which already stands
    // behind the checksum.
    m_record.clear();
}

/// Reads the bytes of a record from `from` up to `end` to their places.
void BinaryInputStream::fetchRecord(int from, int end)
{
    try {
        for (int count; from < end; from += count) {
            // The memory grows by one piece at a time, and only after the piece before it has
            // arrived in full.
            count = std::min(end - from, BYTES_AT_ONCE);
            m_record.insureSize(from + count);
            if (readFully(*m_input, m_record.array().data() + from, count) < count)
                break;
        }
    } catch (std::bad_alloc const&) {
        // A length that takes more than the memory is taken for damaged.
    }
    // A short read and a failed allocation both leave the loop before `from` has moved past the
    // piece, so this covers the two.
    if (from < end)
        throw IOException(ERR_READ_OR_WRITE, "Stream appears to be truncated");
}

bool BinaryInputStream::readBoolean(bool* value)
{
    unsigned char byte;
    if (!readByte(&byte))
        return false;
    *value = byte != 0;
    return true;
}

int BinaryInputStream::readLength()
{
    // At the end of the data readLong() leaves this 0 as it is, and the callers then see an empty
    // text.
    int length = 0;
    readLong(&length);
    return length;
}

void BinaryInputStream::readText(unsigned char* buffer, int count)
{
    // Unlike with numbers, a short read is an error here, since the length has announced these
    // bytes.
    if (readFully(*this, buffer, count) < count)
        throw IOException(ERR_DAMAGED_DATA, "Failed to read entire string from input");
}

void BinaryInputStream::readText(unsigned short* units, int count)
{
    for (int part; count > 0; units += part, count -= part) {
        // A piece has at most 8,192 units, so its size in bytes fits in an int whatever `count`
        // is.
        part = std::min(count, UNITS_AT_ONCE);
        readText(reinterpret_cast<unsigned char*>(units), 2 * part);
        convertOrder(units, part, std::endian::big);
    }
}

/// Reads the text and drops it. skip() won't do: some streams skip beyond their end, others can't skip.
void BinaryInputStream::skipText(long long count)
{
    unsigned char dropped[LONGEST_STRING];
    for (int part; count > 0; count -= part) {
        part = static_cast<int>(std::min<long long>(count, sizeof dropped));
        readText(dropped, part);
    }
}

int BinaryInputStream::readString(char* buffer, int size)
{
    int const length = readLength();
    if (length < 1 || length > LONGEST_STRING)
        return length;
    // One place is kept for the terminator. With a size of 10 and a text of 25 bytes, 9 are stored
    // and 16 passed over. With a size of 0, `stored` is -1: the buffer isn't touched and all 25
    // are passed over. Either way the next read begins behind the text.
    int const stored = std::min(length, size - 1);
    if (stored >= 0) {
        readText(reinterpret_cast<unsigned char*>(buffer), stored);
        buffer[stored] = 0;
    }
    skipText(length - std::max(stored, 0));
    return length;
}

int BinaryInputStream::readString(String& text)
{
    int const length = readLength();
    if (length < 1 || length > LONGEST_STRING)
        return length;
    char buffer[LONGEST_STRING];
    // Reading comes before `text` is changed, so its old contents survive an exception.
    readText(reinterpret_cast<unsigned char*>(buffer), length);
    text.setLength(0);
    text.append(buffer, length);
    return length;
}

int BinaryInputStream::readWideString(unsigned short* buffer, int size)
{
    int const length = readLength();
    if (length < 1)
        return length;
    int const stored = std::min(length, size - 1);
    if (stored >= 0) {
        readText(buffer, stored);
        buffer[stored] = 0;
    }
    // Computed as long long, because the bytes of a very long text can't be counted in an int.
    skipText(2LL * (length - std::max(stored, 0)));
    return length;
}

int BinaryInputStream::readWideString(WString& text)
{
    int const length = readLength();
    if (length < 1)
        return length;
    // Grows with the pieces that arrive instead of being sized by the length. The target is
    // replaced only after the last piece, so an exception leaves it as it was.
    WString units;
    unsigned short buffer[UNITS_AT_ONCE];
    for (int left = length, part; left > 0; left -= part) {
        part = std::min(left, UNITS_AT_ONCE);
        readText(buffer, part);
        units.append(buffer, part);
    }
    text = std::move(units);
    return length;
}

}
