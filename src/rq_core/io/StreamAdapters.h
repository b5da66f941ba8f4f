#pragma once

#include "rq_core/io/StreamAbilities.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Timer.h"

namespace qel {

// Adapters give a stream more abilities; its bytes stay as they are. None of them deletes the stream that it wraps.

/// Counts and times what goes through a stream:
///
///     #include "rq_core/program/System.h"
///
///     TrackingIOAdapter tracked(file);
///     tracked.write(data, 3);
///     System::out().println(tracked.usage().bytesWritten); // 3
///
/// It has all interfaces, whatever the stream has. A call that the stream doesn't know throws code 18.
class TrackingIOAdapter : public SeekableIOStream, public StreamInfo {
public:
    /// Calls that throw count only for flush(), tell(), length() and the seeks.
    struct Usage {
        unsigned int readCalls = 0;
        unsigned long long bytesRead = 0;
        Timer readTimer;
        /// With the calls of flush().
        unsigned int writeCalls = 0;
        unsigned long long bytesWritten = 0;
        Timer writeTimer;
        /// With the calls of skip().
        unsigned int seekCalls = 0;
        /// The calls of tell() and length().
        unsigned int positionCalls = 0;
    };

    explicit TrackingIOAdapter(Stream& stream)
        : m_wrapped(stream)
    {
    }

    /// Closes the wrapped stream. Later calls still go there.
    void close() override;
    int available() override { return input().available(); }
    short read() override;
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;
    unsigned long long tell() override { return seekable(m_usage.positionCalls).tell(); }
    unsigned long long length() override { return seekable(m_usage.positionCalls).length(); }
    unsigned long long seekFromStart(unsigned long long offset) override { return seekable(m_usage.seekCalls).seekFromStart(offset); }
    unsigned long long seekFromEnd(unsigned long long offset) override { return seekable(m_usage.seekCalls).seekFromEnd(offset); }
    unsigned long long seekFromCurrent(int offset) override { return seekable(m_usage.seekCalls).seekFromCurrent(offset); }
    File const* file() override;

    bool isOpen() const { return m_isOpen; }
    /// What was counted since the start or the last reset().
    Usage const& usage() const { return m_usage; }
    void reset() { m_usage = {}; }

private:
    InputStream& input() const;
    OutputStream& output() const;
    SeekableStream& seekable(unsigned int& calls) const;

    StreamAbilities m_wrapped;
    bool m_isOpen = true;
    Usage m_usage;
};

/// Makes any input stream seekable. All that was read from it stays in memory. Positions may lie beyond the end.
class SeekableInputStreamAdapter : public SeekableInputStream {
public:
    /// `length` is that of the source, or 0 when you don't know: then length() and seekFromEnd() read the source to its end. When the
    /// source ends earlier than you said, its real length counts from the read on that meets its end.
    SeekableInputStreamAdapter(InputStream& source, unsigned long long length)
        : m_source(&source)
        , m_length(length)
        , m_isLengthKnown(length != 0)
    {
    }

    /// Closes the source.
    void close() override { m_source->close(); }
    /// The bytes in memory behind the position, but never more than 16 MiB. When the position is ahead of them it is 16 MiB, too.
    int available() override;
    short read() override;
    /// -1 at the end.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;
    unsigned long long tell() override { return m_position; }
    unsigned long long length() override;
    unsigned long long seekFromStart(unsigned long long offset) override { return m_position = offset; }
    // Positions before the start become 0.
    unsigned long long seekFromEnd(unsigned long long offset) override;
    unsigned long long seekFromCurrent(int offset) override;

private:
    static constexpr unsigned long long BLOCK_SIZE = 16384;
    struct BLOCKtag {
        unsigned char bytes[BLOCK_SIZE];
    };

    /// False also while the length isn't known. A read that gets nothing makes it known.
    bool isAtEnd() const { return m_isLengthKnown && m_position >= m_length; }
    int prepare(int count);
    void readAhead(unsigned long long end);
    void takeBytes();
    unsigned char const* nextBytes() const;

    InputStream* m_source;
    unsigned long long m_length;
    // How many bytes were read from the source. All are in the blocks, which are full but for the last one.
    unsigned long long m_taken = 0;
    unsigned long long m_position = 0;
    OwningList<BLOCKtag> m_blocks;
    bool m_isLengthKnown;
};

class CreateOnWriteSeekableIOStream;

/// Makes the stream behind a CreateOnWriteSeekableIOStream. Delete the object itself, never a CreateOnWriteCallback*.
class CreateOnWriteCallback {
public:
    /// Returns null when no stream can be made. The next write asks again.
    virtual SeekableIOStream* create(CreateOnWriteSeekableIOStream& stream) = 0;
    /// Called once, when `backing` has been closed. Delete it here if it is yours to delete.
    virtual void release(CreateOnWriteSeekableIOStream& stream, SeekableIOStream* backing) = 0;

protected:
    ~CreateOnWriteCallback() = default;
};

/// A stream for an output that may stay empty: the first write makes the backing stream, so that without one no file is left behind. What
/// is written while there is no backing stream is dropped. close() and the destructor close the backing stream.
class CreateOnWriteSeekableIOStream : public SeekableIOStream {
public:
    explicit CreateOnWriteSeekableIOStream(CreateOnWriteCallback& callback)
        : m_callback(&callback)
    {
    }
    CreateOnWriteSeekableIOStream(CreateOnWriteSeekableIOStream const&) = delete;
    CreateOnWriteSeekableIOStream& operator=(CreateOnWriteSeekableIOStream const&) = delete;
    ~CreateOnWriteSeekableIOStream() override;

    /// Later writes are dropped.
    void close() override;
    int available() override { return m_backing ? m_backing->available() : 0; }
    short read() override { return m_backing ? m_backing->read() : -1; }
    int read(unsigned char* buffer, int count) override { return m_backing ? m_backing->read(buffer, count) : -1; }
    int skip(int count) override { return m_backing ? m_backing->skip(count) : 0; }
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;
    unsigned long long tell() override { return m_backing ? m_backing->tell() : 0; }
    unsigned long long length() override { return m_backing ? m_backing->length() : 0; }
    unsigned long long seekFromStart(unsigned long long offset) override { return m_backing ? m_backing->seekFromStart(offset) : 0; }
    unsigned long long seekFromEnd(unsigned long long offset) override { return m_backing ? m_backing->seekFromEnd(offset) : 0; }
    unsigned long long seekFromCurrent(int offset) override { return m_backing ? m_backing->seekFromCurrent(offset) : 0; }

    /// Makes the backing stream now, unless there is one or this stream was closed.
    void createStream();

private:
    CreateOnWriteCallback* m_callback;
    SeekableIOStream* m_backing = nullptr;
    bool m_mayCreate = true;
};

}
