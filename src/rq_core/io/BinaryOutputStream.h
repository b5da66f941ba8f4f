#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ByteBuffer.h"
#include "rq_core/util/Checksum.h"

#include <bit>

namespace qel {

/// Writes typed values and records onto another stream. Integers and UTF-16 units are big-endian, floating-point numbers little-endian.
/// A record is held back until it ends; it carries its length, a type of four characters and a checksum. With no stream below, everything
/// is dropped.
class BinaryOutputStream : public OutputStream {
public:
    BinaryOutputStream() { m_record.order(ByteBuffer::ORDER_BIG_ENDIAN); }
    explicit BinaryOutputStream(OutputStream& output)
        : BinaryOutputStream()
    {
        m_output = &output;
    }
    BinaryOutputStream(BinaryOutputStream const&) = delete;
    BinaryOutputStream& operator=(BinaryOutputStream const&) = delete;
    /// Drops a record that was not ended, and leaves the stream below alone.
    ~BinaryOutputStream() override;

    /// Flushes the stream below and lets go of it.
    void close() override;
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

    /// Flushes the stream up to now, and lets go of it even if that fails. Null stands for none.
    void setOutputStream(OutputStream* output);

    /// `type` is cut to four characters or filled up with blanks.
    void beginRecord(char const* type);
    void endRecord();

    void writeBoolean(bool value) { write(value ? 1 : 0); }
    void writeChar(char value) { write(static_cast<unsigned char>(value)); }
    void writeByte(unsigned char value) { write(value); }
    void writeWideChar(unsigned short value) { writeValue(value, std::endian::big); }
    void writeWord(unsigned short value) { writeValue(value, std::endian::big); }
    void writeDword(unsigned int value) { writeValue(value, std::endian::big); }
    void writeQword(unsigned long value) { writeValue(value, std::endian::big); }
    void writeFloat(float value) { writeValue(value, std::endian::little); }
    void writeDouble(double value) { writeValue(value, std::endian::little); }
    /// The length, then the text without a terminator. -1 stands for the whole text.
    void writeString(char const* text, int length);
    void writeChars(Array<char> const& text) { writeString(text.data(), text.length()); }
    void writeWideString(unsigned short const* text, int count);
    void writeWideChars(Array<unsigned short> const& text) { writeWideString(text.data(), text.length()); }

    /// Everything written so far, without the frames of the records.
    unsigned int bytesWritten() const { return m_bytesWritten; }

private:
    bool isRecordOpen() const { return m_record.position() > 0; }
    template<typename Value>
    void writeValue(Value value, std::endian order)
    {
        unsigned char bytes[sizeof value];
        storeValue(bytes, value, order);
        write(bytes, sizeof value);
    }

    OutputStream* m_output = nullptr;
    // From the record's length on. At position 0 none is open.
    ByteBuffer m_record;
    CRC32Checksum m_checksum;
    unsigned int m_bytesWritten = 0;
};

}
