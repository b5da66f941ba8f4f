#pragma once

#include "rq_core/util/Buffer.h"
#include "rq_core/util/ByteOrder.h"

namespace qel {

/// Bytes, to put records together and to take them apart.
///
///     ByteBuffer record;
///     record.order(ByteBuffer::ORDER_BIG_ENDIAN);
///     record.putDword(640).putWord(8);
///     record.flip();     // from writing to reading
///     record.getDword(); // 640
///
/// Values without an index are read and written at the position, which moves behind them. Writing makes the buffer grow; reading behind
/// the limit throws. Integers are little-endian unless order() says otherwise, floating-point numbers always.
class ByteBuffer : public Buffer<unsigned char> {
public:
    static constexpr int ORDER_BIG_ENDIAN = 1;
    static constexpr int ORDER_LITTLE_ENDIAN = 2;

    ByteBuffer()
        : Buffer(0)
    {
    }
    /// Begins with `n` zeros as content. The first bytes that are written replace them.
    explicit ByteBuffer(int n)
        : Buffer(n)
    {
    }
    /// Writes into the caller's bytes, until they don't suffice and it moves to memory of its own.
    ByteBuffer(unsigned char* data, int n)
        : Buffer(data, n)
    {
    }
    /// Reads the caller's array; every write throws.
    explicit ByteBuffer(Array<unsigned char>& array)
        : Buffer(array)
    {
    }
    ByteBuffer(ByteBuffer const&) = default;
    ~ByteBuffer() override;

    int order() const { return m_byteOrder; }
    void order(int order) { m_byteOrder = order; }

    unsigned char get() { return read<unsigned char>(); }
    unsigned short getWord() { return read<unsigned short>(); }
    unsigned int getDword() { return read<unsigned int>(); }
    unsigned long long getQword() { return read<unsigned long long>(); }
    float getFloat() { return read<float>(); }
    double getDouble() { return read<double>(); }
    using Buffer::get;

    unsigned char get(int i) const { return valueAt<unsigned char>(i); }
    unsigned short getWord(int i) const { return valueAt<unsigned short>(i); }
    unsigned int getDword(int i) const { return valueAt<unsigned int>(i); }
    unsigned long long getQword(int i) const { return valueAt<unsigned long long>(i); }
    float getFloat(int i) const { return valueAt<float>(i); }
    double getDouble(int i) const { return valueAt<double>(i); }

    ByteBuffer& put(unsigned char value) { return write(value); }
    ByteBuffer& putWord(unsigned short value) { return write(value); }
    ByteBuffer& putDword(unsigned int value) { return write(value); }
    ByteBuffer& putQword(unsigned long long value) { return write(value); }
    ByteBuffer& putFloat(float value) { return write(value); }
    ByteBuffer& putDouble(double value) { return write(value); }

    ByteBuffer& put(int i, unsigned char value) { return setValue(i, value); }
    /// For `put(0, 7)`, which could also mean seven bytes from a null pointer.
    ByteBuffer& put(std::integral auto i, std::integral auto value) { return put(static_cast<int>(i), static_cast<unsigned char>(value)); }
    ByteBuffer& putWord(int i, unsigned short value) { return setValue(i, value); }
    ByteBuffer& putDword(int i, unsigned int value) { return setValue(i, value); }
    ByteBuffer& putQword(int i, unsigned long long value) { return setValue(i, value); }
    ByteBuffer& putFloat(int i, float value) { return setValue(i, value); }
    ByteBuffer& putDouble(int i, double value) { return setValue(i, value); }

    ByteBuffer& put(unsigned char const* data, int n) { return write(data, n, 0, n); }
    /// Throws when `src` has no `n` bytes from `offset` on; the buffer may have grown then.
    ByteBuffer& put(Array<unsigned char> const& src, int offset, int n) { return write(src.data(), src.length(), offset, n); }
    /// What `src` has left to read.
    ByteBuffer& put(ByteBuffer& src);

private:
    template<typename Value>
    std::endian orderOf() const
    {
        return m_byteOrder == ORDER_BIG_ENDIAN && std::is_integral_v<Value> ? std::endian::big : std::endian::little;
    }
    template<typename Value>
    Value valueAt(int i) const
    {
        checkLimit(i, sizeof(Value));
        checkIndex(i);
        return loadValue<Value>(m_array->data() + i, orderOf<Value>());
    }
    template<typename Value>
    ByteBuffer& setValue(int i, Value value)
    {
        storeValue(makeRoom(i, sizeof(Value)), value, orderOf<Value>());
        return *this;
    }
    template<typename Value>
    Value read()
    {
        Value const value = valueAt<Value>(m_position);
        m_position += static_cast<int>(sizeof(Value));
        return value;
    }
    template<typename Value>
    ByteBuffer& write(Value value)
    {
        setValue(m_position, value);
        m_position += static_cast<int>(sizeof(Value));
        return *this;
    }
    ByteBuffer& write(unsigned char const* source, int length, int offset, int n);
};
static_assert(sizeof(ByteBuffer) == 48);

}
