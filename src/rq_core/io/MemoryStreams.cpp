/*
 * Lets memory be written and read through the stream interfaces. The output buffer grows by
 * doubling, and a zero is put behind its data only when they are asked for. The input stream moves
 * a position through a block that it doesn't own. The string stream appends to whichever String is
 * its current target.
 */
#include "rq_core/io/MemoryStreams.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <new>
#include <utility>

namespace qel {

namespace {

constexpr unsigned int FIRST_CAPACITY = 16;

}

DataBufferOutputStream::DataBufferOutputStream(unsigned int capacity)
    : m_buffer(new unsigned char[capacity])
    , m_capacity(capacity)
{
}

DataBufferOutputStream& DataBufferOutputStream::operator=(DataBufferOutputStream&& other) noexcept
{
    m_buffer = std::move(other.m_buffer);
    m_size = std::exchange(other.m_size, 0);
    m_capacity = std::exchange(other.m_capacity, 0);
    m_isTerminated = std::exchange(other.m_isTerminated, false);
    return *this;
}

/// Returns the old buffer if it had to be replaced.
std::unique_ptr<unsigned char[]> DataBufferOutputStream::growBeyond(unsigned long long needed)
{
    // The capacity must exceed `needed`: 16 bytes in a buffer of 16 make it grow to 32. A stream
    // that was moved from has capacity 0 and starts at FIRST_CAPACITY.
    if (m_capacity > needed)
        return nullptr;
    unsigned long long capacity = m_capacity > 0 ? m_capacity : FIRST_CAPACITY;
    while (capacity <= needed)
        capacity *= 2;
    if (capacity > UINT_MAX)
        throw std::bad_alloc();
    std::unique_ptr<unsigned char[]> buffer(new unsigned char[capacity]);
    std::copy_n(m_buffer.get(), m_size, buffer.get());
    m_buffer.swap(buffer);
    m_capacity = static_cast<unsigned int>(capacity);
    return buffer;
}

void DataBufferOutputStream::write(int byte)
{
    unsigned char const lowByte = static_cast<unsigned char>(byte);
    write(&lowByte, 1);
}

void DataBufferOutputStream::write(unsigned char const* data, int count)
{
    if (count < 1)
        return;
    unsigned int const added = static_cast<unsigned int>(count);
    auto const old = growBeyond(0ULL + m_size + added); // `data` may point into it
    std::memmove(m_buffer.get() + m_size, data, added);
    m_size += added;
    m_isTerminated = false;
}

void DataBufferOutputStream::nullTerminate()
{
    if (m_isTerminated)
        return;
    // The zero isn't counted in m_size, so the next write lands on it.
    growBeyond(m_size + 1ULL);
    m_buffer[m_size] = 0;
    m_isTerminated = true;
}

unsigned char* DataBufferOutputStream::dataBuffer()
{
    nullTerminate();
    return m_buffer.get();
}

unsigned int DataBufferOutputStream::dataBufferSize()
{
    // Once the zero is there, the buffer isn't moved again, so this and dataBuffer() may be called
    // in either order.
    nullTerminate();
    return m_size + 1;
}

void DataBufferInputStream::open(unsigned char const* data, unsigned int length)
{
    m_data = data;
    m_length = length;
    m_position = 0;
}

int DataBufferInputStream::available()
{
    return static_cast<int>(std::min<unsigned int>(m_length - m_position, INT_MAX));
}

int DataBufferInputStream::read(unsigned char* buffer, int count)
{
    if (count < 0 || m_position == m_length)
        return -1;
    // With 2 bytes left, a request for 5 gives 2 and the next one -1.
    int const done = std::min(count, available());
    std::copy_n(m_data + m_position, done, buffer);
    m_position += static_cast<unsigned int>(done);
    return done;
}

int DataBufferInputStream::skip(int count)
{
    // A negative count skips nothing.
    int const done = std::clamp(count, 0, available());
    m_position += static_cast<unsigned int>(done);
    return done;
}

void StringOutputStream::attach(String& text)
{
    // A derived class that holds bytes back can still deliver them to the old target here.
    flush();
    m_target = &text;
}

void StringOutputStream::detach()
{
    if (m_target == &m_ownText)
        return;
    flush();
    m_ownText.setLength(0);
    m_target = &m_ownText;
}

}
