#pragma once

#include "rq_core/io/Stream.h"

#include <memory>
#include <span>

namespace qel {

/// UTF-16 from a stream of bytes, decoded block by block; a subclass knows the encoding. The source stays the caller's, but close()
/// closes it.
class DecoderInputStream : public UnicodeInputStream {
public:
    explicit DecoderInputStream(InputStream& source);
    DecoderInputStream(DecoderInputStream const&) = delete;
    DecoderInputStream& operator=(DecoderInputStream const&) = delete;

    void close() override { m_source->close(); }
    /// Always 0: not known.
    int available() override { return 0; }
    int read() override
    {
        if (m_unitPosition == m_unitEnd)
            fillbuf();
        return m_unitPosition == m_unitEnd ? -1 : *m_unitPosition++;
    }
    /// Reads on until all units are there or the source has no more; then the result is smaller, down to 0.
    int read(unsigned short* buffer, int count) override;
    int skip(int count) override;
    /// Reads on while `belongs(unit)` holds, but only what is decoded already, and returns those units. They hold until the next call.
    template<typename Belongs>
    std::span<unsigned short const> readWhile(Belongs belongs)
    {
        unsigned short const* const first = m_unitPosition;
        m_unitPosition = std::find_if_not(m_unitPosition, m_unitEnd, belongs);
        return {first, m_unitPosition};
    }

protected:
    /// Decodes whole characters only, as far as there is room, and tells where it stopped on both sides.
    virtual void decodebuf(unsigned char* from, unsigned char* fromEnd, unsigned char** fromNext, unsigned short* to, unsigned short* toEnd,
        unsigned short** toNext)
        = 0;
    /// Reads until there is a new unit or the source ends. Units not read yet are kept.
    void fillbuf();

private:
    /// Passes up to `count` units to `take(units, count)`, a run at a time.
    template<typename Take>
    int takeUnits(int count, Take take);

    InputStream* m_source;
    std::unique_ptr<unsigned char[]> m_bytes;
    unsigned char* m_bytePosition;
    unsigned char* m_byteEnd;
    std::unique_ptr<unsigned short[]> m_units;
    unsigned short* m_unitEnd;
    unsigned short* m_unitPosition;
};

/// Reads UTF-8. Every byte that belongs to no character becomes "?". A character that the end of the source cuts off is dropped.
class UTF8DecoderInputStream : public DecoderInputStream {
public:
    using DecoderInputStream::DecoderInputStream;

protected:
    void decodebuf(unsigned char* from, unsigned char* fromEnd, unsigned char** fromNext, unsigned short* to, unsigned short* toEnd,
        unsigned short** toNext) override;
};

/// Bytes from UTF-16, collected in a buffer; a subclass knows the encoding. The destination stays the caller's, but close() closes it;
/// what is written after that is lost.
class EncoderOutputStream : public UnicodeOutputStream {
public:
    /// The buffer has 4 bytes at least.
    EncoderOutputStream(OutputStream& destination, int bufferSize);
    EncoderOutputStream(EncoderOutputStream const&) = delete;
    EncoderOutputStream& operator=(EncoderOutputStream const&) = delete;
    ~EncoderOutputStream() override;

    void close() override;
    void flush() override { flushTo(m_destination); }
    void write(int unit) override;
    void write(unsigned short const* units, int count) override;
    /// These bytes are encoded already. They are flushed at once.
    void write(unsigned char const* data, int count) override;

protected:
    /// Encodes whole characters at the byte position, as far as there is room, and returns how many units they took. An empty buffer
    /// takes one at least.
    virtual int encodebuf(unsigned short const* units, int count) = 0;

    std::unique_ptr<unsigned char[]> m_buffer;
    unsigned char* m_position;
    unsigned char* m_bufferEnd;

private:
    void flushTo(OutputStream* destination);

    OutputStream* m_destination;
};

/// Writes UTF-8. The halves of a surrogate pair may come in two calls. Control characters other than tab and line ends become "?", and so
/// does a half without the other one.
class UTF8EncoderOutputStream : public EncoderOutputStream {
public:
    using EncoderOutputStream::EncoderOutputStream;
    ~UTF8EncoderOutputStream() override;

    void close() override;
    using EncoderOutputStream::write;
    void write(unsigned char const* data, int count) override;

protected:
    int encodebuf(unsigned short const* units, int count) override;

private:
    void endPair();

    /// Waits for its other half, or 0. The buffer has kept room for both.
    unsigned short m_highSurrogate = 0;
};

}
