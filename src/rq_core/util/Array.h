#pragma once

#include "rq_core/util/Exception.h"

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <new>
#include <type_traits>
#include <utility>

namespace qel {

/// A fixed number of elements, zeroed at first. The array owns them unless it wraps elements of the caller, and never what they point to.
template<typename T>
class Array : public Object {
public:
    explicit Array(int length)
        : m_length(length)
        , m_data(length > 0 ? allocate(length) : nullptr)
    {
    }
    /// Wraps elements that stay with the caller.
    Array(T* data, int length)
        : m_length(length)
        , m_data(data)
        , m_borrowed(true)
    {
    }
    Array(Array const& other)
        : Array(other.m_length)
    {
        std::copy(other.begin(), other.end(), m_data);
    }
    Array(Array&& other) noexcept
        : m_length(std::exchange(other.m_length, 0))
        , m_data(std::exchange(other.m_data, nullptr))
        , m_borrowed(std::exchange(other.m_borrowed, false))
    {
    }
    /// An array of another length: it takes the elements of `other`, as many as fit, and zeroes the rest. `other` is empty afterwards.
    Array(Array&& other, int length);
    Array& operator=(Array const&) = delete;
    ~Array() override { release(); }

    /// True for an array of the same type with equal elements. Where elements can't be compared, an array equals only itself.
    bool equals(Object const& other) const override;

    T get(int i) const { return m_data[checked(i, "Array.get(): requested index is out of range")]; }
    void set(int i, T value) { m_data[checked(i, "Array.set: requested index is out of range")] = std::move(value); }
    T& operator[](int i) { return m_data[checked(i, "Array[]: requested index is out of range")]; }
    T const& operator[](int i) const { return m_data[checked(i, "Array[]: requested index is out of range")]; }
    int length() const { return m_length; }
    /// `n`, or the number of elements from `offset` on when `n` is negative. Throws when there are fewer than `n`.
    int lengthFrom(int offset, int n) const
    {
        if (offset < 0 || offset > m_length || n > m_length - offset)
            throw Exception(ERR_OUT_OF_RANGE, "Array[]: requested index is out of range");
        return n < 0 ? m_length - offset : n;
    }

    /// The first `n` elements of `source`; -1 stands for all.
    void copyFromArray(Array const& source, int n = -1);

    T* data() { return m_data; }
    T const* data() const { return m_data; }
    T* begin() { return m_data; }
    T* end() { return m_data + std::max(m_length, 0); }
    T const* begin() const { return m_data; }
    T const* end() const { return m_data + std::max(m_length, 0); }

private:
    // Plain elements live on the C heap, where a block can grow without a copy and comes zeroed for free.
    static constexpr bool PLAIN = std::is_trivially_copyable_v<T> && alignof(T) <= alignof(std::max_align_t);

    static T* allocate(int length);
    void release();
    int checked(int i, char const* message) const
    {
        if (i < 0 || i >= m_length)
            throw Exception(ERR_OUT_OF_RANGE, message);
        return i;
    }

    int m_length;
    T* m_data;
    bool m_borrowed = false;
};

/// Elements that can be compared: those with `==`, objects, and records without padding.
template<typename T>
concept ComparableElement = std::equality_comparable<T> || std::derived_from<T, Object> || std::has_unique_object_representations_v<T>;

template<ComparableElement T>
bool sameElement(T const& a, T const& b)
{
    if constexpr (std::equality_comparable<T>)
        return a == b;
    else if constexpr (std::derived_from<T, Object>)
        return a.equals(b);
    else
        return std::memcmp(&a, &b, sizeof(T)) == 0;
}

/// Deletes what the elements point to and nulls them.
template<typename T>
void deleteArrayContents(Array<T*>& array)
{
    for (T*& element : array)
        delete std::exchange(element, nullptr);
}

template<typename T>
T* Array<T>::allocate(int length)
{
    if constexpr (PLAIN) {
        void* const block = std::calloc(static_cast<std::size_t>(length), sizeof(T));
        if (!block)
            throw std::bad_alloc();
        return static_cast<T*>(block);
    } else {
        return new T[static_cast<std::size_t>(length)]();
    }
}

template<typename T>
void Array<T>::release()
{
    if (m_borrowed)
        return;
    if constexpr (PLAIN)
        std::free(m_data);
    else
        delete[] m_data;
}

template<typename T>
Array<T>::Array(Array&& other, int length)
    : Array(0)
{
    if constexpr (PLAIN) {
        // Storage that grows moves only if it must.
        if (!other.m_borrowed && other.m_length > 0 && length >= other.m_length) {
            void* const block = std::realloc(static_cast<void*>(other.m_data), static_cast<std::size_t>(length) * sizeof(T));
            if (!block)
                throw std::bad_alloc();
            m_data = static_cast<T*>(block);
            m_length = length;
            std::memset(static_cast<void*>(m_data + other.m_length), 0, static_cast<std::size_t>(length - other.m_length) * sizeof(T));
            other.m_data = nullptr;
            other.m_length = 0;
            return;
        }
    }
    if (length > 0)
        m_data = allocate(length);
    m_length = length;
    std::move(other.begin(), other.begin() + std::clamp(other.m_length, 0, std::max(length, 0)), m_data);
    other.release();
    other.m_data = nullptr;
    other.m_length = 0;
}

template<typename T>
bool Array<T>::equals(Object const& other) const
{
    if (this == &other)
        return true;
    if constexpr (ComparableElement<T>) {
        auto const* array = objectAs<Array>(other);
        return array && array->m_length == m_length && std::equal(begin(), end(), array->begin(), sameElement<T>);
    }
    return false;
}

template<typename T>
void Array<T>::copyFromArray(Array const& source, int n)
{
    if (n == -1)
        n = source.m_length;
    if (n > source.m_length)
        throw Exception(ERR_OUT_OF_RANGE, "Array.copyFromArray: copy operation would exceed source array length");
    if (n > m_length)
        throw Exception(ERR_OUT_OF_RANGE, "Array.copyFromArray: copy operation would exceed destination array length");
    std::copy_n(source.m_data, n, m_data);
}

}
