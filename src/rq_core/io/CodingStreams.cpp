/*
 * Converts between bytes and UTF-16 units through buffers that the streams own. For reading,
 * fillbuf() gets bytes from the source and decodebuf() turns them into units, which read() and
 * skip() then take. For writing, encodebuf() puts bytes at m_position, and the base class flushes
 * and calls it again while units are left. Characters may be split between calls: the decoder
 * keeps their first bytes, and the UTF-8 encoder keeps a high surrogate.
 */
#include "rq_core/io/CodingStreams.h"

#include "rq_core/io/Closing.h"
#include "rq_core/util/UTF8Coder.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace qel {

namespace {

/// The size of the decoder's buffers, in bytes and in units. No text has more units than bytes, so a full byte buffer can be decoded whole.
constexpr int DECODER_BUFFER = 16384;
/// Room for any character in UTF-8, and for the "?" of half a pair before it.
constexpr int SMALLEST_ENCODER_BUFFER = 5;
/// write(int) flushes first when no more bytes than this are free: one unit needs less in any encoding.
constexpr int ROOM_FOR_UNIT = 8;

constexpr unsigned char UNWRITABLE = '?';

bool isWritableASCII(unsigned int unit)
{
    return unit < 0x80 && (unit >= 0x20 || unit == '\t' || unit == '\n' || unit == '\r');
}

/// Moves what lies between `position` and `end` to the start of its buffer.
template<typename T>
void moveToStart(T* buffer, T*& position, T*& end)
{
    // The distance must be taken before the pointers change. Old and new place can overlap, hence
    // memmove().
    std::ptrdiff_t const left = end - position;
    std::memmove(buffer, position, static_cast<std::size_t>(left) * sizeof(T));
    position = buffer;
    end = buffer + left;
}

}

DecoderInputStream::DecoderInputStream(InputStream& source)
    : m_source(&source)
    , m_bytes(new unsigned char[DECODER_BUFFER])
    , m_bytePosition(m_bytes.get())
    , m_byteEnd(m_bytes.get())
    , m_units(new unsigned short[DECODER_BUFFER])
    , m_unitEnd(m_units.get())
    , m_unitPosition(m_units.get())
{
}

void DecoderInputStream::fillbuf()
{
    // Makes room behind the units not read yet. This overwrites the buffer, so a span from
    // readWhile() is no longer good afterwards.
    moveToStart(m_units.get(), m_unitPosition, m_unitEnd);
    unsigned short const* const oldEnd = m_unitEnd;
    int count = 1;
    // A read may bring no more than the first bytes of a character.
    while (m_unitEnd == oldEnd && count > 0) {
        // Bytes of an unfinished character move to the front and the next read goes behind them.
        // If a read brings only C3 of the pair C3 A9, no unit results and the loop reads again.
        moveToStart(m_bytes.get(), m_bytePosition, m_byteEnd);
        count = m_source->read(m_byteEnd, static_cast<int>(m_bytes.get() + DECODER_BUFFER - m_byteEnd));
        m_byteEnd += std::max(count, 0);
        decodebuf(m_bytePosition, m_byteEnd, &m_bytePosition, m_unitEnd, m_units.get() + DECODER_BUFFER, &m_unitEnd);
    }
}

template<typename Take>
int DecoderInputStream::takeUnits(int count, Take take)
{
    int done = 0;
    while (done < count) {
        if (m_unitPosition == m_unitEnd)
            fillbuf();
        int const part = std::min(count - done, static_cast<int>(m_unitEnd - m_unitPosition));
        // Still nothing after fillbuf() means that the source has ended.
        if (part == 0)
            break;
        take(m_unitPosition, part);
        m_unitPosition += part;
        done += part;
    }
    return done;
}

int DecoderInputStream::read(unsigned short* buffer, int count)
{
    // `buffer` is captured by reference and moves on, so the next run lands behind this one.
    return takeUnits(count, [&](unsigned short const* units, int part) { buffer = std::copy_n(units, part, buffer); });
}

int DecoderInputStream::skip(int count)
{
    return takeUnits(count, [](unsigned short const*, int) { });
}

void UTF8DecoderInputStream::decodebuf(unsigned char* from, unsigned char* fromEnd, unsigned char** fromNext, unsigned short* to,
    unsigned short* toEnd, unsigned short** toNext)
{
    unsigned char const* stop = from;
    UTF8Decoder::decodeWhole(stop, fromEnd, to, toEnd);
    *fromNext = from + (stop - from);
    *toNext = to;
}

EncoderOutputStream::EncoderOutputStream(OutputStream& destination, int bufferSize)
    : m_destination(&destination)
{
    // With less room, encodebuf() could take no unit even from an empty buffer, and write() would
    // loop forever.
    int const size = std::max(bufferSize, SMALLEST_ENCODER_BUFFER);
    m_buffer.reset(new unsigned char[static_cast<std::size_t>(size)]);
    m_position = m_buffer.get();
    m_bufferEnd = m_position + size;
}

EncoderOutputStream::~EncoderOutputStream()
{
    // After close() the destination is null and nothing is written. Without close(), the
    // destination must still exist here.
    quietly([this] { flushTo(m_destination); });
}

void EncoderOutputStream::close()
{
    // Cleared first, so a second close() does nothing and later flushes find no destination.
    if (OutputStream* const destination = std::exchange(m_destination, nullptr))
        closeAfter([&] { flushTo(destination); }, *destination);
}

void EncoderOutputStream::flushTo(OutputStream* destination)
{
    if (destination && m_position != m_buffer.get())
        destination->write(m_buffer.get(), static_cast<int>(m_position - m_buffer.get()));
    // Also done without a destination: bytes written after close() are dropped and the buffer
    // never stays full.
    m_position = m_buffer.get();
    if (destination)
        destination->flush();
}

void EncoderOutputStream::write(int unit)
{
    // encodebuf() is called just once below, so the room must be there beforehand. A buffer of 8
    // bytes or fewer is flushed before each unit.
    if (m_bufferEnd - m_position <= ROOM_FOR_UNIT)
        flush();
    unsigned short const lowUnit = static_cast<unsigned short>(unit);
    encodebuf(&lowUnit, 1);
}

void EncoderOutputStream::write(unsigned short const* units, int count)
{
    while (count > 0) {
        // Fewer units than given are taken when the buffer runs full. The flush makes room for the
        // rest.
        int const done = encodebuf(units, count);
        units += done;
        count -= done;
        if (count > 0)
            flush();
    }
}

void EncoderOutputStream::write(unsigned char const* data, int count)
{
    while (count > 0) {
        // The bytes go behind those already in the buffer, which keeps the order. If it is full,
        // the first part is 0 and the flush makes room.
        int const part = std::min(count, static_cast<int>(m_bufferEnd - m_position));
        m_position = std::copy_n(data, part, m_position);
        data += part;
        count -= part;
        flush();
    }
}

UTF8EncoderOutputStream::~UTF8EncoderOutputStream()
{
    // Runs before the base destructor, whose flush then takes the "?" along.
    endPair();
}

void UTF8EncoderOutputStream::close()
{
    endPair();
    EncoderOutputStream::close();
}

void UTF8EncoderOutputStream::write(unsigned char const* data, int count)
{
    // An empty write leaves a waiting surrogate alone, so its pair can still be completed.
    if (count > 0)
        endPair();
    EncoderOutputStream::write(data, count);
}

/// Marks a high surrogate whose other half has not come.
void UTF8EncoderOutputStream::endPair()
{
    // Needs no check for room: a surrogate is held back only while 4 bytes are free.
    if (std::exchange(m_highSurrogate, 0) != 0)
        *m_position++ = UNWRITABLE;
}

int UTF8EncoderOutputStream::encodebuf(unsigned short const* units, int count)
{
    int i = 0;
    // A surrogate from the last call is settled first. D83D followed by DE00 gives U+1F600 in 4
    // bytes. With any other unit, endPair() writes "?" and the loop handles that unit as usual.
    if (m_highSurrogate != 0 && count > 0) {
        if (isLowSurrogate(units[0]))
            m_position = writeUTF8(m_position, joinSurrogates(std::exchange(m_highSurrogate, 0), units[i++]));
        endPair();
    }
    unsigned char* out = m_position;
    unsigned char* const end = m_bufferEnd;
    for (; i < count && out != end; ++i) {
        unsigned int const unit = units[i];
        // A low surrogate met here is alone, because a pair is taken as a whole further down.
        if (unit < 0x80 || isLowSurrogate(unit)) {
            *out++ = isWritableASCII(unit) ? static_cast<unsigned char>(unit) : UNWRITABLE;
            continue;
        }
        // Stops before a unit that doesn't fit, and the caller flushes and passes it again. A high
        // surrogate asks for 4 bytes even as the last unit, so that the pair fits in the next
        // call.
        if (end - out < (unit < 0x800 ? 2 : isHighSurrogate(unit) ? 4 : 3))
            break;
        if (!isHighSurrogate(unit))
            out = writeUTF8(out, unit);
        else if (i + 1 == count)
            m_highSurrogate = units[i];
        else if (isLowSurrogate(units[i + 1]))
            out = writeUTF8(out, joinSurrogates(unit, units[++i]));
        else
            *out++ = UNWRITABLE;
    }
    m_position = out;
    // Counts a surrogate that is held back as taken, so the caller doesn't pass it again.
    return i;
}

}
