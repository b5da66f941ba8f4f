#include "rq_core/util/Base32Encoder.h"

#include <new>

namespace qel {

void Base32Encoder::update(char const* data, int n)
{
    if (!data || n < 1)
        return;
    if (n > INT_MAX - m_length)
        throw std::bad_alloc();
    ensureCapacity(m_length + n);
    std::memcpy(m_bytes.get() + m_length, data, static_cast<std::size_t>(n));
    m_length += n;
    m_value.setLength(0);
}

void Base32Encoder::ensureCapacity(int n)
{
    if (n <= m_capacity)
        return;
    long long capacity = std::max(m_capacity, 16);
    while (capacity < n)
        capacity *= 2;
    std::unique_ptr<char[]> bytes(new char[static_cast<std::size_t>(capacity)]);
    std::copy_n(m_bytes.get(), m_length, bytes.get());
    m_bytes = std::move(bytes);
    m_capacity = static_cast<int>(std::min<long long>(capacity, INT_MAX));
}

String const& Base32Encoder::getValue()
{
    if (m_value.length() > 0 || m_length == 0)
        return m_value;
    String text;
    unsigned int bits = 0;
    int waiting = 0;
    for (int i = 0; i < m_length; ++i) {
        bits = bits << 8 | static_cast<unsigned char>(m_bytes[static_cast<std::size_t>(i)]);
        for (waiting += 8; waiting >= 5; waiting -= 5)
            text.append(BASE32_CHARS[bits >> (waiting - 5) & 31]);
    }
    if (waiting > 0)
        text.append(BASE32_CHARS[bits << (5 - waiting) & 31]);
    m_value = std::move(text);
    return m_value;
}

void Base32Encoder::reset()
{
    m_bytes.reset();
    m_capacity = 0;
    m_length = 0;
    m_value.setLength(0);
}

}
