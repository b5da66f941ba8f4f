#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ByteBuffer.h"
#include "rq_core/util/Checksum.h"

#include <bit>

namespace qel {

/// Writes numbers, texts and records:
///
///     BinaryOutputStream output(stream);
///     output.beginRecord("NAME");
///     output.writeString("Ann", -1);
///     output.endRecord();
///
/// Integers and UTF-16 units are big-endian, floating-point numbers little-endian. A record has its length, a type of four characters and a
/// checksum; it is written when it ends. Without a stream below, everything is dropped.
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
    /// Drops a record that has not ended. The stream below is neither flushed nor closed.
    ~BinaryOutputStream() override;

    /// Flushes the stream below, but leaves it open.
    void close() override;
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

    /// Flushes the old stream and goes on with the new one, even if flushing throws. Null means none.
    void setOutputStream(OutputStream* output);

    /// `type` is cut to four characters or filled up with blanks. Only types of four ASCII letters or digits can have an id when read.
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
    /// Writes the length, then the text without a terminator. A `length` of -1 means the whole text. Of texts longer than 16,384 bytes
    /// BinaryInputStream::readString() reads only the length: the text comes next.
    void writeString(char const* text, int length);
    void writeChars(Array<char> const& text) { writeString(text.data(), text.length()); }
    void writeWideString(unsigned short const* text, int count);
    void writeWideChars(Array<unsigned short> const& text) { writeWideString(text.data(), text.length()); }

    /// The number of bytes written so far. Of a record only the payload counts. After 4 GiB it begins again at 0.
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
    // The open record, beginning with its length. Its position is 0 when none is open.
    ByteBuffer m_record;
    CRC32Checksum m_checksum;
    unsigned int m_bytesWritten = 0;
};

}
