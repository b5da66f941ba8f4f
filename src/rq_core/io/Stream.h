#pragma once

#include <algorithm>

namespace qel {

class File;

// The streams of the library. To copy one into another:
//
//     unsigned char block[0x4000];
//     for (int count; (count = input.read(block, sizeof block)) > 0;)
//         output.write(block, count);
//
// A stream that is built on another one never deletes that; each class says whether its close() closes it. Use a stream and those below it
// in one thread at a time. A cast tells whether a stream can do more: dynamic_cast<SeekableStream*>(&stream).
//
// When something fails, streams throw an Exception (util/Exception.h).

class Stream {
public:
    virtual ~Stream() = default;
    /// Releases what the stream holds open. This is where a failure shows: destructors keep silent. close() may be called again, and
    /// flush() after it: in streams of your own they must do nothing then.
    virtual void close() = 0;
};

class InputStream : public virtual Stream {
public:
    /// How many bytes can be read without waiting, as far as the stream knows. 0 doesn't mean that it has ended.
    virtual int available() = 0;
    /// The next byte, 0 to 255, or -1 at the end.
    virtual short read() = 0;
    /// Reads up to `count` bytes and returns their number. Only a result below 1 means the end.
    virtual int read(unsigned char* buffer, int count) = 0;
    /// Passes over up to `count` bytes and returns their number.
    virtual int skip(int count) = 0;
};

/// Reads on until all `count` bytes are there or the stream has no more; returns how many came.
inline int readFully(InputStream& stream, unsigned char* buffer, int count)
{
    int done = 0;
    while (done < count) {
        int const part = stream.read(buffer + done, count - done);
        if (part < 1)
            break;
        done += part;
    }
    return done;
}

class OutputStream : public virtual Stream {
public:
    /// Writes what is still in buffers, also in those of the streams below.
    virtual void flush() = 0;
    /// Writes the low byte.
    virtual void write(int byte) = 0;
    virtual void write(unsigned char const* data, int count) = 0;
};

/// Writes a block of any size; write() itself takes only an `int`.
inline void writeFully(OutputStream& stream, unsigned char const* data, unsigned int count)
{
    constexpr unsigned int MOST_AT_ONCE = 1u << 30;
    while (count > 0) {
        unsigned int const part = std::min(count, MOST_AT_ONCE);
        stream.write(data, static_cast<int>(part));
        data += part;
        count -= part;
    }
}

/// Positions are in bytes from the start of the data. Delete the stream itself, never a SeekableStream*.
class SeekableStream {
public:
    virtual unsigned long long tell() = 0;
    virtual unsigned long long length() = 0;
    /// The seeks return the new position.
    virtual unsigned long long seekFromStart(unsigned long long offset) = 0;
    /// `offset` bytes before the end, except in FileInputStream, which adds it.
    virtual unsigned long long seekFromEnd(unsigned long long offset) = 0;
    virtual unsigned long long seekFromCurrent(int offset) = 0;

protected:
    ~SeekableStream() = default;
};

class SeekableInputStream : public InputStream, public virtual SeekableStream { };

class SeekableOutputStream : public OutputStream, public virtual SeekableStream { };

class SeekableIOStream : public SeekableInputStream, public SeekableOutputStream { };

/// Delete the stream itself, never a StreamInfo*.
class StreamInfo {
public:
    /// The file that the stream reads or writes. It belongs to the stream, and is null when there is none.
    virtual File const* file() = 0;

protected:
    ~StreamInfo() = default;
};

class UnicodeInputStream : public virtual Stream {
public:
    virtual int available() = 0;
    /// A UTF-16 unit, or -1 at the end.
    virtual int read() = 0;
    virtual int read(unsigned short* buffer, int count) = 0;
    virtual int skip(int count) = 0;
};

class UnicodeOutputStream : public virtual Stream {
public:
    virtual void flush() = 0;
    /// One UTF-16 unit.
    virtual void write(int unit) = 0;
    virtual void write(unsigned short const* units, int count) = 0;
    /// Writes bytes as they are: they must be in the encoding of the output already.
    virtual void write(unsigned char const* data, int count) = 0;
};

}
