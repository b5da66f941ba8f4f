#pragma once

#include "rq_core/io/File.h"
#include "rq_core/io/Stream.h"
#include "rq_core/util/Array.h"
#include "rq_core/util/ByteOrder.h"

#include <cstdio>
#include <memory>

namespace qel {

/// Reads and writes a file at any place:
///
///     RandomAccessFile file("numbers.bin", "rw");
///     file.writeLong(5);
///     file.seekFromStart(0);
///     int const number = file.readLong(); // 5
///
/// Numbers are big-endian. Errors of the system throw UnixSystemException, and reading a number or an array beyond the end EOFException.
class RandomAccessFile : public Object, public SeekableIOStream, public StreamInfo {
public:
    /// Call openFile() next.
    RandomAccessFile() = default;
    RandomAccessFile(File const& file, char const* mode) { openFile(file, mode); }
    /// A "\" in the path counts as "/". For names from others see the constructors of File.
    RandomAccessFile(WString const& path, char const* mode) { openFile(path, mode); }
    ~RandomAccessFile() override;

    /// The mode "r" only reads. "rw" also writes, and makes the file when there is none. "rws" and "rwd" pass every write on to the system
    /// at once. No mode empties a file: delete an old one first, or its end stays when the new content is shorter. openFile() works once
    /// for each object, even if it fails: then make a new one.
    void openFile(File const& file, char const* mode);
    void openFile(WString const& path, char const* mode) { openFile(File(path), mode); }

    /// Call it and expect an exception: a full disk may show only here. After a write that failed, every close() throws. The destructor
    /// reports nothing.
    void close() override;
    /// The bytes up to the end of the file, but never more than 16 MiB. Behind the end it is 16 MiB, too.
    int available() override;
    short read() override;
    /// -1 at the end.
    int read(unsigned char* buffer, int count) override;
    /// A negative `count` goes back. Positions beyond the end are possible.
    int skip(int count) override;
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;
    unsigned long long tell() override;
    unsigned long long length() override;
    unsigned long long seekFromStart(unsigned long long offset) override;
    unsigned long long seekFromEnd(unsigned long long offset) override;
    unsigned long long seekFromCurrent(int offset) override;
    /// Also after close().
    File const* file() override { return m_file.get(); }

    bool readBoolean() { return readByte() != 0; }
    unsigned char readByte() { return readValue<unsigned char>(); }
    unsigned short readChar() { return readValue<unsigned short>(); }
    unsigned short readWord() { return readValue<unsigned short>(); }
    short readShort() { return readValue<short>(); }
    int readLong() { return readValue<int>(); }
    long long readLongLong() { return readValue<long long>(); }
    float readFloat() { return readValue<float>(); }
    double readDouble() { return readValue<double>(); }
    int read(Array<unsigned char>& array, int offset, int count);
    void readFully(Array<unsigned char>& array) { readFully(array, 0, array.length()); }
    void readFully(Array<unsigned char>& array, int offset, int count);
    /// Appends the bytes up to the end of the line, one in each unit. LF, CR or both end a line; zero bytes are dropped. At the end of the
    /// file it appends nothing: available() is 0 then.
    void readLine(WString& line);
    /// Passes over up to `count` bytes and returns their number.
    int skipBytes(int count);
    /// Always throws.
    void setLength(long long length);

    void writeBoolean(bool value) { write(int{value}); }
    void writeByte(unsigned char value) { write(int{value}); }
    void writeChar(unsigned short value) { writeValue(value); }
    void writeShort(short value) { writeValue(value); }
    void writeLong(int value) { writeValue(value); }
    void writeLongLong(long long value) { writeValue(value); }
    void writeFloat(float value) { writeValue(value); }
    void writeDouble(double value) { writeValue(value); }
    /// Writes only the low byte of every unit: no text beyond Latin-1.
    void writeBytes(WString const& text);
    void writeChars(WString const& text);

private:
    std::FILE* openStream() const;
    std::FILE* streamInPlace();
    long long streamPosition();
    void checkWritten(bool isWritten);
    void readAll(unsigned char* buffer, int count);
    template<typename Value>
    Value readValue();
    template<typename Value>
    void writeValue(Value value);
    unsigned long long seek(long long offset, int origin);

    std::unique_ptr<File> m_file;
    std::FILE* m_stream = nullptr;
    bool m_isWritten = false; ///< since the last flush or seek
    bool m_isSynchronous = false;
    int m_writeError = 0; ///< the error number of a write that has failed
    // Both are -1 when not known. A seek back after a write only sets the target. The stream itself moves there when something is read, or
    // written a second time.
    long long m_streamPosition = -1;
    long long m_target = -1;
};

template<typename Value>
Value RandomAccessFile::readValue()
{
    unsigned char bytes[sizeof(Value)];
    readAll(bytes, sizeof bytes);
    return loadValue<Value>(bytes, std::endian::big);
}

template<typename Value>
void RandomAccessFile::writeValue(Value value)
{
    unsigned char bytes[sizeof(Value)];
    storeValue(bytes, value, std::endian::big);
    write(bytes, sizeof bytes);
}

}
