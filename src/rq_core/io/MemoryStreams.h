#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/String.h"

#include <memory>

namespace qel {

/// Keeps what is written to it in memory:
///
///     #include "rq_core/io/PrintStream.h"
///
///     DataBufferOutputStream data;
///     PrintStream(data).print("abc");
///     file.write(data.dataBuffer(), static_cast<int>(data.dataBufferSize()) - 1); // without the zero behind the text
class DataBufferOutputStream : public OutputStream {
public:
    explicit DataBufferOutputStream(unsigned int capacity = 1024);
    /// Leaves `other` empty.
    DataBufferOutputStream(DataBufferOutputStream&& other) noexcept { *this = std::move(other); }
    DataBufferOutputStream& operator=(DataBufferOutputStream&& other) noexcept;

    void close() override { }
    void flush() override { }
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

    /// Doubles the buffer until it has room for more than `needed` bytes.
    void insureCapacity(unsigned int needed) { growBeyond(needed); }
    /// Puts a zero behind the data. The next write overwrites it.
    void nullTerminate();
    /// The data, with a zero behind them. Good until the next write.
    unsigned char* dataBuffer();
    /// One more than was written, for that zero.
    unsigned int dataBufferSize();

private:
    std::unique_ptr<unsigned char[]> growBeyond(unsigned long long needed);

    std::unique_ptr<unsigned char[]> m_buffer;
    unsigned int m_size = 0;
    unsigned int m_capacity = 0;
    bool m_isTerminated = false;
};

/// Reads a block of memory. The block is not copied and stays the caller's.
class DataBufferInputStream : public InputStream {
public:
    DataBufferInputStream() = default;
    DataBufferInputStream(unsigned char const* data, unsigned int length)
        : m_data(data)
        , m_length(length)
    {
    }

    /// Forgets the block.
    void close() override { open(nullptr, 0); }
    int available() override;
    short read() override { return m_position < m_length ? m_data[m_position++] : -1; }
    /// -1 at the end, even if `count` is 0.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;
    /// Goes on with the start of another block.
    virtual void open(unsigned char const* data, unsigned int length);

    unsigned char const* dataBuffer() const { return m_data; }
    unsigned int dataBufferSize() const { return m_length; }

private:
    unsigned char const* m_data = nullptr;
    unsigned int m_length = 0;
    unsigned int m_position = 0;
};

/// Appends what is written to it to a String: its own text() or one of the caller's.
class StringOutputStream : public virtual OutputStream {
public:
    StringOutputStream() = default;
    explicit StringOutputStream(String& text)
        : m_target(&text)
    {
    }
    StringOutputStream(StringOutputStream const&) = delete;
    StringOutputStream& operator=(StringOutputStream const&) = delete;

    void close() override { }
    void flush() override { }
    /// A zero byte is dropped; in a block it is kept.
    void write(int byte) override { m_target->append(static_cast<char>(byte)); }
    void write(unsigned char const* data, int count) override { m_target->append(reinterpret_cast<char const*>(data), count); }

    /// From now on bytes are appended to `text`.
    void attach(String& text);
    /// Goes back to the stream's own text, emptied. Does nothing when it is there already.
    void detach();
    /// The text that the bytes are appended to.
    String const& text() const { return *m_target; }

private:
    String m_ownText;
    String* m_target = &m_ownText;
};

/// Drops what is written to it.
class NullOutputStream : public OutputStream {
public:
    void close() override { }
    void flush() override { }
    void write(int) override { }
    void write(unsigned char const*, int) override { }
};

}
