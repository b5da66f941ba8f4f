#pragma once

#include "rq_core/io/IntegerTrie.h"
#include "rq_core/io/Stream.h"
#include "rq_core/util/ByteBuffer.h"
#include "rq_core/util/Checksum.h"
#include "rq_core/util/WString.h"

#include <bit>

namespace qel {

/// Reads what BinaryOutputStream writes:
///
///     BinaryInputStream input(stream);
///     input.registerRecordType("NAME", 1);
///     input.beginRecord(1);
///     String name;
///     input.readString(name);
///     input.endRecord();
///
/// While a record is open, its payload can be read, then its checksum. A read that goes beyond the payload throws code 137. At the end of
/// the data the reads of numbers return false and leave the value as it was.
class BinaryInputStream : public SeekableInputStream {
public:
    BinaryInputStream();
    explicit BinaryInputStream(InputStream& input);
    explicit BinaryInputStream(SeekableInputStream& input);
    BinaryInputStream(BinaryInputStream const&) = delete;
    BinaryInputStream& operator=(BinaryInputStream const&) = delete;
    /// Doesn't close the stream below.
    ~BinaryInputStream() override;

    /// Leaves the stream below open. An open record can still be read.
    void close() override;
    /// In a record: the number of bytes that are left of its payload.
    int available() override;
    short read() override;
    /// In a record: reads all `count` bytes, or throws code 137 when fewer are left; 0 at its end.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;

    // Positions are those of the stream below. While a record is open, it stands behind that record already.

    unsigned long long tell() override;
    unsigned long long length() override;
    unsigned long long seekFromStart(unsigned long long offset) override;
    unsigned long long seekFromEnd(unsigned long long offset) override;
    unsigned long long seekFromCurrent(int offset) override;

    void setInputStream(InputStream* input);
    void setInputStream(SeekableInputStream* input);

    /// Gives a type of records an id. The type has four ASCII letters or digits. Returns its old id, or -1.
    int registerRecordType(char const* type, int id);
    /// Reads the next record and checks it. Throws code 9 at the end of the data: a format needs a last record that tells its reader to
    /// stop. False only without a stream.
    bool beginRecord();
    /// Throws code 9 when the next record has another type. That record is open then.
    bool beginRecord(int id);
    /// Passes over what was not read of the record.
    void endRecord();
    /// The type of the open record; empty when none is open.
    char const* recordType() const { return m_recordType; }
    /// The id of that type; -1 when it has none.
    int recordTypeId() const { return m_recordTypeId; }
    /// The size of the payload.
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

    // Texts. The result is the length that was written, 0 at the end of the data. When these end within the text, an exception is thrown.
    // An empty text leaves the target as it was, so clear that first. Of a text longer than 16,384 bytes readString() reads only the
    // length: the text itself comes next.

    /// Keeps at most `size` characters, terminator included, and passes over the rest.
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
    // The open record, beginning with its length. Its position is 0 when none is open.
    ByteBuffer m_record;
    CRC32Checksum m_checksum;
    char m_recordType[5] = {};
    int m_recordTypeId = -1;
    int m_recordLength = 0;
    IntegerTrie m_recordTypes;
};

}
