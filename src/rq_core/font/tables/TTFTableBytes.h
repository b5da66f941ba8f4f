#pragma once

#include "rq_core/util/ByteOrder.h"

#include <algorithm>
#include <cstring>
#include <type_traits>
#include <vector>

// The bytes of font tables: big-endian, and from strangers.

/// Reads values from a block of bytes, which stays the caller's. What isn't there reads as 0, and a list has only the items that are there:
/// a loop to a count that the file gives ends with `while (i < count && reader.left() > 0)`, or comes from readArray().
class TTFTableReader {
public:
    TTFTableReader() = default;
    TTFTableReader(unsigned char const* bytes, std::size_t size)
        : m_bytes(bytes)
        , m_size(size)
    {
    }
    explicit TTFTableReader(std::vector<unsigned char> const& bytes)
        : TTFTableReader(bytes.data(), bytes.size())
    {
    }
    explicit TTFTableReader(std::vector<unsigned char>&&) = delete;

    /// The next value; 0, and nothing is left, when it is cut off.
    template<typename Value>
    Value read()
    {
        if (left() < sizeof(Value)) {
            m_position = m_size;
            return 0;
        }
        Value const value = qel::loadValue<Value>(m_bytes + m_position, std::endian::big);
        m_position += sizeof(Value);
        return value;
    }
    template<typename... Values>
    void read(Values&... values)
    {
        ((values = read<Values>()), ...);
    }
    /// The next `count` values, or as many of them as are whole.
    template<typename Value>
    std::vector<Value> readArray(unsigned long long count)
    {
        std::vector<Value> values(std::min<unsigned long long>(count, left() / sizeof(Value)));
        if (!values.empty())
            std::memcpy(values.data(), m_bytes + m_position, values.size() * sizeof(Value));
        qel::convertOrder(values.data(), static_cast<int>(values.size()), std::endian::big);
        skip(count * sizeof(Value));
        return values;
    }

    /// The value at an offset from the start, wherever the reader stands.
    template<typename Value>
    Value at(unsigned long long offset) const
    {
        return has(offset, sizeof(Value)) ? qel::loadValue<Value>(m_bytes + offset, std::endian::big) : 0;
    }
    bool has(unsigned long long offset, unsigned long long size) const { return offset <= m_size && size <= m_size - offset; }
    /// A reader for the bytes from `offset` on, cut to what is there. Its own offsets begin at 0.
    TTFTableReader part(unsigned long long offset, unsigned long long size = ~0ull) const
    {
        std::size_t const start = std::min<unsigned long long>(offset, m_size);
        return {m_bytes + start, std::min<unsigned long long>(size, m_size - start)};
    }

    void seek(unsigned long long offset) { m_position = std::min<unsigned long long>(offset, m_size); }
    void skip(unsigned long long count) { m_position += std::min<unsigned long long>(count, left()); }
    std::size_t position() const { return m_position; }
    std::size_t left() const { return m_size - m_position; }
    std::size_t size() const { return m_size; }
    /// The next bytes, left() of them.
    unsigned char const* data() const { return m_bytes + m_position; }

private:
    unsigned char const* m_bytes = nullptr;
    std::size_t m_size = 0;
    std::size_t m_position = 0;
};

/// Appends values to a block of bytes, which stays the caller's. Each takes the bytes of its type, so arithmetic needs a cast:
/// `writer.write(static_cast<unsigned short>(a + b))`; an `int` doesn't compile.
class TTFTableWriter {
public:
    explicit TTFTableWriter(std::vector<unsigned char>& bytes)
        : m_bytes(bytes)
    {
    }

    template<typename... Values>
    void write(Values... values)
    {
        (append(values), ...);
    }
    template<typename Value>
    void writeArray(std::vector<Value> const& values)
    {
        std::size_t const at = m_bytes.size();
        m_bytes.resize(at + values.size() * sizeof(Value));
        for (std::size_t i = 0; i < values.size(); ++i)
            qel::storeValue(&m_bytes[at + i * sizeof(Value)], values[i], std::endian::big);
    }
    void writeBytes(unsigned char const* bytes, std::size_t count) { m_bytes.insert(m_bytes.end(), bytes, bytes + count); }
    void writeZeros(std::size_t count) { m_bytes.resize(m_bytes.size() + count); }
    /// Replaces a value that was written: an offset or a count that shows only later.
    template<typename Value>
    void patch(std::size_t offset, Value value)
    {
        qel::storeValue(&m_bytes[offset], value, std::endian::big);
    }
    std::size_t size() const { return m_bytes.size(); }

private:
    template<typename Value>
    void append(Value value)
    {
        static_assert(!std::is_same_v<Value, int>, "what size is meant?");
        std::size_t const at = m_bytes.size();
        m_bytes.resize(at + sizeof value);
        qel::storeValue(&m_bytes[at], value, std::endian::big);
    }

    std::vector<unsigned char>& m_bytes;
};

/// Tables begin at multiples of 4.
constexpr unsigned int paddedTableSize(unsigned int size)
{
    return (size + 3) & ~3u;
}
