#pragma once

#include "rq_core/util/Array.h"

#include <cassert>
#include <climits>

namespace qel {

/// What ByteBuffer and CharBuffer share: an array with a position, where the next relative read or write happens, a limit, where the
/// content ends, and a mark to come back to. The position never lies behind the limit. One thread at a time.
template<typename T>
class Buffer : public Object2 {
public:
    Buffer& operator=(Buffer const&) = delete;
    ~Buffer() override
    {
        if (m_growable)
            delete m_array;
    }

    /// Equal limits and equal arrays, also beyond the limits; two buffers without content are equal.
    bool equals(Object const& other) const override;

    /// The element at `i`, which lies before the limit.
    T& contentsAt(int i)
    {
        checkIndex(i);
        return m_array->data()[i];
    }
    int position() const { return m_position; }
    /// A position behind the limit becomes the limit. A mark behind the new position is dropped.
    void position(int position);
    int limit() const { return m_limit; }
    /// A limit above the capacity becomes the capacity. A position behind the new limit moves there.
    void limit(int limit);
    int remaining() const { return m_limit - m_position; }
    int capacity() const { return std::max(m_array->length(), 0); }
    /// All capacity() elements, though the content ends at limit(). Good until the buffer grows.
    Array<T>& array() { return *m_array; }
    Array<T> const& array() const { return *m_array; }

    void mark() { m_mark = m_position; }
    /// Back to the mark.
    void reset();
    /// From writing to reading: what was written becomes the content.
    void flip();
    /// Back to the start, with the whole capacity as content. The elements stay.
    void clear();
    /// Raises capacity and limit to at least `n`. A buffer over an array of the caller refuses, however small `n` is.
    void insureSize(int n);

    /// Copies `n` elements from the position on to `dst[offset]` and moves behind them.
    void get(Array<T>& dst, int offset, int n);

protected:
    explicit Buffer(int length)
        : m_array(new Array<T>(length))
        , m_growable(true)
        , m_limit(capacity())
    {
    }
    Buffer(T* data, int length)
        : m_array(new Array<T>(data, length))
        , m_growable(true)
        , m_limit(capacity())
    {
    }
    explicit Buffer(Array<T>& array)
        : m_array(&array)
        , m_growable(false)
        , m_limit(capacity())
    {
    }
    Buffer(Buffer const& other)
        : AbstractObject()
        , Object()
        , Object2(other)
        , m_array(new Array<T>(*other.m_array))
        , m_growable(true)
        , m_limit(other.m_limit)
        , m_position(other.m_position)
        , m_mark(other.m_mark)
        , m_byteOrder(other.m_byteOrder)
    {
    }

    /// For reads, and for writes that don't grow.
    void checkLimit(int index, int n) const
    {
        if (static_cast<long long>(index) + n > m_limit)
            throwBeyondLimit();
    }
    void checkIndex(int i) const
    {
        if (i < 0 || i >= m_limit)
            throwBadIndex();
    }
    /// Where `n` elements at `index` go, after growing as needed.
    T* makeRoom(int index, int n);
    /// Copies `n` of the `length` elements at `source`, from `offset` on, to the position and moves behind them. The room is there.
    void copyIn(T const* source, int length, int offset, int n);

    Array<T>* m_array;
    // Whether the array object is the buffer's own, to replace and to delete.
    bool m_growable;
    int m_limit;
    int m_position = 0;
    // -1: none.
    int m_mark = -1;
    // For ByteBuffer only, see its order().
    int m_byteOrder = 2;

private:
    static constexpr bool BYTES = sizeof(T) == 1;

    static int grownLength(int n);
    static void checkRange(int length, int offset, int n);
    static void copy(T* to, T const* from, int n)
    {
        if (n > 0)
            std::memmove(to, from, static_cast<std::size_t>(n) * sizeof(T));
    }
    void checkGrowable() const
    {
        if (!m_growable)
            throw Exception(ERR_FAILED, "Can't resize a fixed value Buffer");
    }
    void grow(int n);
    [[noreturn]] static void throwBeyondLimit()
    {
        throw Exception(ERR_OUT_OF_RANGE, BYTES ? "ByteBuffer: exceeded buffer limit" : "CharBuffer: exceeded buffer limit");
    }
    [[noreturn]] static void throwBadIndex() { throw Exception(ERR_OUT_OF_RANGE, "Buffer.contentsAt[]: Index out of range"); }
};

template<typename T>
bool Buffer<T>::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* buffer = objectAs<Buffer>(other);
    return buffer && buffer->m_limit == m_limit && (m_limit == 0 || m_array->equals(*buffer->m_array));
}

template<typename T>
void Buffer<T>::position(int position)
{
    m_position = std::clamp(position, 0, m_limit);
    if (m_mark > m_position)
        m_mark = -1;
}

template<typename T>
void Buffer<T>::limit(int limit)
{
    m_limit = std::clamp(limit, 0, capacity());
    position(m_position);
}

template<typename T>
void Buffer<T>::reset()
{
    if (m_mark < 0)
        throw IllegalStateException("Buffer: no mark is set");
    m_position = m_mark;
}

template<typename T>
void Buffer<T>::flip()
{
    m_limit = m_position;
    m_position = 0;
    m_mark = -1;
}

template<typename T>
void Buffer<T>::clear()
{
    m_limit = capacity();
    m_position = 0;
    m_mark = -1;
}

template<typename T>
inline void Buffer<T>::insureSize(int n)
{
    checkGrowable();
    if (n > capacity())
        grow(n);
    m_limit = std::max(m_limit, n);
}

template<typename T>
inline T* Buffer<T>::makeRoom(int index, int n)
{
    checkGrowable();
    if (index < 0)
        throwBadIndex();
    if (n > INT_MAX - index)
        throwBeyondLimit();
    insureSize(index + n);
    return m_array->data() + index;
}

template<typename T>
int Buffer<T>::grownLength(int n)
{
    constexpr int SMALLEST = 1024;
    constexpr long long STEP = 0x100000;
    if (n > STEP)
        return static_cast<int>(std::min<long long>((n + STEP - 1) / STEP * STEP, INT_MAX));
    int length = SMALLEST;
    while (length < n)
        length *= 2;
    return length;
}

template<typename T>
void Buffer<T>::grow(int n)
{
    auto* const array = new Array<T>(std::move(*m_array), grownLength(n));
    delete std::exchange(m_array, array);
}

template<typename T>
void Buffer<T>::checkRange(int length, int offset, int n)
{
    if (offset < 0)
        throw Exception(ERR_INVALID_ARGUMENT, BYTES ? "ByteBuffer: offset must be >= 0" : "CharBuffer: offset must be >= 0");
    if (n < 0 || n > length - offset)
        throw Exception(ERR_OUT_OF_RANGE, BYTES ? "ByteBuffer: exceeded array size" : "CharBuffer: exceeded array size");
}

template<typename T>
void Buffer<T>::get(Array<T>& dst, int offset, int n)
{
    checkLimit(m_position, n);
    checkRange(dst.length(), offset, n);
    copy(dst.data() + offset, m_array->data() + m_position, n);
    m_position += n;
}

template<typename T>
void Buffer<T>::copyIn(T const* source, int length, int offset, int n)
{
    checkRange(length, offset, n);
    assert(n <= capacity() - m_position);
    copy(m_array->data() + m_position, source + offset, n);
    m_position += n;
}

}
