#pragma once

#include <algorithm>

namespace qel {

class File;

// The streams of the library. One thread at a time uses a stream and those below it. A wrapping stream never deletes the stream it
// wraps; each class says what its close() does to it. Who holds a stream through a narrow interface finds its further abilities
// with a dynamic cast.

class Stream {
public:
    virtual ~Stream() = default;
    /// Releases what the stream holds open. This is where a failure shows: destructors keep silent.
    virtual void close() = 0;
};

class InputStream : public virtual Stream {
public:
    /// The bytes that can be had at once, as far as the stream knows. Never a test for the end.
    virtual int available() = 0;
    /// 0 to 255, or -1 at the end.
    virtual short read() = 0;
    /// Up to `count` bytes. Fewer are no sign of the end; a result below 1 is.
    virtual int read(unsigned char* buffer, int count) = 0;
    /// Returns how many bytes were passed over.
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
    /// Hands on all that is held back, down to the last stream.
    virtual void flush() = 0;
    /// The low byte.
    virtual void write(int byte) = 0;
    virtual void write(unsigned char const* data, int count) = 0;
};

/// Writes a block whose size may be more than one write takes.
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

/// Positions count bytes from the start of the data. Never delete through this interface.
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

/// Never delete through this interface.
class StreamInfo {
public:
    /// The file behind the stream, which keeps it; null when there is none.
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
    /// Bytes that are in the output's encoding already.
    virtual void write(unsigned char const* data, int count) = 0;
};

}
