#pragma once

#include "rq_core/io/IntegerTrie.h"
#include "rq_core/io/Stream.h"
#include "rq_core/util/ByteBuffer.h"
#include "rq_core/util/Checksum.h"
#include "rq_core/util/WString.h"

#include <bit>

namespace qel {

/// Reads what BinaryOutputStream writes. While a record is open, reads stay within it: its payload comes first, then its checksum, and no
/// read crosses from one into the other. The typed reads return false, and leave the value alone, when its bytes don't all come.
class BinaryInputStream : public SeekableInputStream {
public:
    BinaryInputStream();
    explicit BinaryInputStream(InputStream& input);
    explicit BinaryInputStream(SeekableInputStream& input);
    BinaryInputStream(BinaryInputStream const&) = delete;
    BinaryInputStream& operator=(BinaryInputStream const&) = delete;
    /// Leaves the stream below alone.
    ~BinaryInputStream() override;

    /// Lets go of the stream below. An open record can still be read.
    void close() override;
    /// In a record: what is left of its payload.
    int available() override;
    short read() override;
    /// In a record: all `count` bytes, or an exception (code 137) when it holds fewer; 0 at its end.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;

    // The position of the stream below, which stands behind an open record.

    unsigned long long tell() override;
    unsigned long long length() override;
    unsigned long long seekFromStart(unsigned long long offset) override;
    unsigned long long seekFromEnd(unsigned long long offset) override;
    unsigned long long seekFromCurrent(int offset) override;

    void setInputStream(InputStream* input);
    void setInputStream(SeekableInputStream* input);

    /// Gives records of a type an id. The type has four ASCII letters or digits. Returns the id that it had, or -1.
    int registerRecordType(char const* type, int id);
    /// Reads and checks a whole record. False when there is no stream to read from; at the end of the data it throws.
    bool beginRecord();
    /// Throws when the next record has another type; it is open all the same.
    bool beginRecord(int id);
    /// What was not read of the record is lost.
    void endRecord();
    /// The open record's type; empty when none is open.
    char const* recordType() const { return m_recordType; }
    /// The id of the open record's type; -1 when it has none.
    int recordTypeId() const { return m_recordTypeId; }
    /// The size of the open record's payload.
    int recordLength() const { return m_recordLength; }

    bool readBoolean(bool* value);
    bool readChar(char* value) { return readValue(value, std::endian::big); }
    bool readByte(unsigned char* value) { return readValue(value, std::endian::big); }
    bool readWideChar(unsigned short* value) { return readValue(value, std::endian::big); }
    bool readWord(unsigned short* value) { return readValue(value, std::endian::big); }
    bool readShort(short* value) { return readValue(value, std::endian::big); }
    bool readDword(unsigned int* value) { return readValue(value, std::endian::big); }
    bool readLong(int* value) { return readValue(value, std::endian::big); }
    bool readUlongLong(unsigned long long* value) { return readValue(value, std::endian::big); }
    bool readLongLong(long long* value) { return readValue(value, std::endian::big); }
    bool readFloat(float* value) { return readValue(value, std::endian::little); }
    bool readDouble(double* value) { return readValue(value, std::endian::little); }

    // Strings. The result is the stored length, 0 when not even that could be read. A text that ends early throws.

    /// At most `size` characters with the terminator; the rest is skipped. A text longer than 16,384 bytes is left in the stream.
    int readString(char* buffer, int size);
    int readString(String& text);
    int readWideString(unsigned short* buffer, int size);
    int readWideString(WString& text);

private:
    template<typename Value>
    bool readValue(Value* value, std::endian order)
    {
        unsigned char bytes[sizeof(Value)];
        if (readFully(*this, bytes, sizeof bytes) < static_cast<int>(sizeof bytes))
            return false;
        *value = loadValue<Value>(bytes, order);
        return true;
    }
    bool isRecordOpen() const { return m_record.position() > 0; }
    int payloadLeft() const;
    void fetchRecord(int from, int end);
    int readLength();
    void readText(unsigned char* buffer, int count);
    void readText(unsigned short* units, int count);
    void skipText(long long count);
    SeekableStream& seekable();

    InputStream* m_input = nullptr;
    SeekableStream* m_seekable = nullptr;
    // From the record's length on. At position 0 none is open.
    ByteBuffer m_record;
    CRC32Checksum m_checksum;
    char m_recordType[5] = {};
    int m_recordTypeId = -1;
    int m_recordLength = 0;
    IntegerTrie m_recordTypes;
};

}
