/*
 * Encodes numbers, texts and records for a stream below. The typed writes end in the two write()
 * methods, which pass the bytes on at once or, while a record is open, gather them in m_record.
 * Length and checksum of a record are known only at its end, so endRecord() fills them in and
 * hands over the whole record with one write.
 */
#include "rq_core/io/BinaryOutputStream.h"

#include "rq_core/io/BinaryRecord.h"
#include "rq_core/io/Closing.h"
#include "rq_core/io/IOException.h"
#include "rq_core/util/WString.h"

#include <vector>

namespace qel {

BinaryOutputStream::~BinaryOutputStream() = default;

void BinaryOutputStream::close()
{
    setOutputStream(nullptr);
}

void BinaryOutputStream::flush()
{
    if (m_output)
        m_output->flush();
}

void BinaryOutputStream::setOutputStream(OutputStream* output)
{
    // The flush has to run first, while m_output still points to the old stream.
    runBoth([this] { flush(); }, [&] { m_output = output; });
}

void BinaryOutputStream::write(int byte)
{
    ++m_bytesWritten;
    if (isRecordOpen())
        m_record.put(static_cast<unsigned char>(byte));
    else if (m_output)
        m_output->write(byte);
}

void BinaryOutputStream::write(unsigned char const* data, int count)
{
    if (count < 1)
        return;
    m_bytesWritten += static_cast<unsigned int>(count);
    if (isRecordOpen())
        m_record.put(data, count);
    else if (m_output)
        m_output->write(data, count);
}

void BinaryOutputStream::beginRecord(char const* type)
{
    if (isRecordOpen())
        throw IOException(ERR_INVALID_ARGUMENT, "A record has already been started. Call endRecord before calling beginRecord again");
    if (!*type)
        throw IOException(ERR_INVALID_ARGUMENT, "The record type must not be empty");
    // The zeros hold the place of the length until endRecord() knows it. The blanks fill up a
    // short type: "AB" is followed by two of them.
    unsigned char head[BinaryRecord::PAYLOAD] = {0, 0, 0, 0, ' ', ' ', ' ', ' '};
    std::copy_n(type, String::lengthOf(type, BinaryRecord::TYPE_SIZE), head + BinaryRecord::TYPE);
    // Bypassing write() keeps these 8 bytes out of m_bytesWritten. The position is above 0 now,
    // which opens the record.
    m_record.put(head, sizeof head);
}

void BinaryOutputStream::endRecord()
{
    if (!isRecordOpen())
        throw IOException(ERR_INVALID_ARGUMENT, "A record has not been started");
    if (m_output) {
        // A record with just the string "Ann" has a payload of 4 + 3 = 7 bytes and stands at
        // position 15. The checksum then covers 4 + 7 = 11 bytes, and 19 are written.
        int const length = m_record.position() - BinaryRecord::PAYLOAD;
        m_checksum.reset();
        m_checksum.update(m_record.array().data() + BinaryRecord::TYPE, BinaryRecord::TYPE_SIZE + length);
        // Appended only after the sum was taken, which must not include it. The call with an index
        // then overwrites the zeros at the front.
        m_record.putDword(m_checksum.value32());
        m_record.putDword(0, static_cast<unsigned int>(length));
    }
    // Clear it first: the record has ended, even if writing it throws. The bytes stay in the array.
    int const size = m_record.position();
    m_record.clear();
    if (m_output)
        m_output->write(m_record.array().data(), size);
}

void BinaryOutputStream::writeString(char const* text, int length)
{
    // Any negative length has the text measured, not just -1.
    if (length < 0 || !text)
        length = String::lengthOf(text);
    // An empty text is still written as a length of 0; the write() after it does nothing then.
    writeDword(static_cast<unsigned int>(length));
    write(reinterpret_cast<unsigned char const*>(text), length);
}

void BinaryOutputStream::writeWideString(unsigned short const* text, int count)
{
    if (count < 0 || !text)
        count = WString::lengthOf(text);
    writeDword(static_cast<unsigned int>(count));
    // One write for the whole text, unless its bytes can't be counted in an int.
    constexpr int MOST_AT_ONCE = 1 << 29;
    for (int part; count > 0; text += part, count -= part) {
        part = std::min(count, MOST_AT_ONCE);
        // The order is changed in a copy, as the text belongs to the caller.
        std::vector<unsigned short> units(text, text + part);
        convertOrder(units.data(), part, std::endian::big);
        write(reinterpret_cast<unsigned char const*>(units.data()), 2 * part);
    }
}

}
