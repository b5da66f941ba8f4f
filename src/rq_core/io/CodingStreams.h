#pragma once

#include "rq_core/io/Stream.h"

#include <memory>
#include <span>

namespace qel {

/// Reads text from a stream of bytes and gives it as UTF-16. To read UTF-8, make a UTF8DecoderInputStream; a class for another encoding
/// implements decodebuf(). The source stays the caller's, but close() closes it.
class DecoderInputStream : public UnicodeInputStream {
public:
    explicit DecoderInputStream(InputStream& source);
    DecoderInputStream(DecoderInputStream const&) = delete;
    DecoderInputStream& operator=(DecoderInputStream const&) = delete;

    void close() override { m_source->close(); }
    /// Always 0: how much text is left is not known.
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
    /// Takes units while belongs(unit) is true, but only from those that are decoded already. They are good until the next call.
    template<typename Belongs>
    std::span<unsigned short const> readWhile(Belongs belongs)
    {
        unsigned short const* const first = m_unitPosition;
        m_unitPosition = std::find_if_not(m_unitPosition, m_unitEnd, belongs);
        return {first, m_unitPosition};
    }

protected:
    /// Decodes whole characters, as far as there is room. `fromNext` and `toNext` receive the places where it stopped.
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

/// Reads UTF-8:
///
///     UTF8DecoderInputStream text(input);
///     while (int const count = text.read(units, 1000))
///         use(units, count);
///
/// A character beyond U+FFFF comes as a surrogate pair, in two units. Every byte that belongs to no character becomes "?". A character that
/// the end of the source cuts off is dropped. A byte order mark comes as U+FEFF.
class UTF8DecoderInputStream : public DecoderInputStream {
public:
    using DecoderInputStream::DecoderInputStream;

protected:
    void decodebuf(unsigned char* from, unsigned char* fromEnd, unsigned char** fromNext, unsigned short* to, unsigned short* toEnd,
        unsigned short** toNext) override;
};

/// Takes UTF-16 and writes it to a stream of bytes. To write UTF-8, make a UTF8EncoderOutputStream; a class for another encoding implements
/// encodebuf(). The bytes are collected in a buffer until it is full, or until flush(). The destination stays the caller's, but close()
/// closes it. What is written after that is lost.
class EncoderOutputStream : public UnicodeOutputStream {
public:
    /// `bufferSize` is in bytes; fewer than 5 count as 5.
    EncoderOutputStream(OutputStream& destination, int bufferSize);
    EncoderOutputStream(EncoderOutputStream const&) = delete;
    EncoderOutputStream& operator=(EncoderOutputStream const&) = delete;
    ~EncoderOutputStream() override;

    void close() override;
    void flush() override { flushTo(m_destination); }
    void write(int unit) override;
    void write(unsigned short const* units, int count) override;
    /// Writes bytes that are encoded already, and flushes them.
    void write(unsigned char const* data, int count) override;

protected:
    /// Encodes whole characters to m_position, as far as there is room up to m_bufferEnd, and returns the number of units that it took: at
    /// least one when the buffer is empty.
    virtual int encodebuf(unsigned short const* units, int count) = 0;

    std::unique_ptr<unsigned char[]> m_buffer;
    unsigned char* m_position;
    unsigned char* m_bufferEnd;

private:
    void flushTo(OutputStream* destination);

    OutputStream* m_destination;
};

/// Writes UTF-8. The two units of a surrogate pair may come in two calls. Control characters other than tab and line ends become "?", and
/// so does a unit of a pair without the other one.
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

    /// The first unit of a pair whose second one has not come yet, or 0. The buffer has kept room for both.
    unsigned short m_highSurrogate = 0;
};

}
