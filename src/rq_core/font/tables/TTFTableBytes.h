#pragma once

#include "rq_core/util/ByteOrder.h"

#include <algorithm>
#include <cstring>
#include <type_traits>
#include <vector>

/// Reads the big-endian numbers of a font table, which may come from a damaged file. The bytes must outlive the reader.
///
///     TTFTableReader reader(bytes);
///     unsigned short version, count;
///     reader.read(version, count);
///     std::vector<unsigned short> const glyphs = reader.readArray<unsigned short>(count);
///
/// Behind the end of the bytes all numbers are 0, and arrays are shorter. So a loop that runs up to a count from the file must also ask
/// whether left() is above 0.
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

    /// The next number. When it isn't all there it is 0, and nothing is left.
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
    /// The next `count` numbers, or as many as there are.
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

    /// The number at an offset from the start of the bytes. The position stays.
    template<typename Value>
    Value at(unsigned long long offset) const
    {
        return has(offset, sizeof(Value)) ? qel::loadValue<Value>(m_bytes + offset, std::endian::big) : 0;
    }
    bool has(unsigned long long offset, unsigned long long size) const { return offset <= m_size && size <= m_size - offset; }
    /// A reader for a part of the bytes, whose offsets count from `offset`.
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

/// Appends big-endian numbers to a block of bytes, which must outlive the writer. A number takes as many bytes as its type has, so cast the
/// results of arithmetic: `writer.write(static_cast<unsigned short>(a + b))`. An `int` doesn't compile.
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
    /// Replaces a number that was written before, such as an offset that wasn't known then.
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
