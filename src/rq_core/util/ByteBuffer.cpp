#include "rq_core/util/ByteBuffer.h"

#include <functional>

namespace qel {

ByteBuffer::~ByteBuffer() = default;

ByteBuffer& ByteBuffer::put(ByteBuffer& src)
{
    write(src.m_array->data(), src.m_limit, src.m_position, src.remaining());
    src.position(src.m_limit);
    return *this;
}

ByteBuffer& ByteBuffer::write(unsigned char const* source, int length, int offset, int n)
{
    // The source may lie in this very buffer, whose bytes move when it grows.
    bool const own = !std::less<>()(source, m_array->begin()) && std::less<>()(source, m_array->end());
    std::ptrdiff_t const place = own ? source - m_array->begin() : 0;
    makeRoom(m_position, n);
    copyIn(own ? m_array->begin() + place : source, length, offset, n);
    return *this;
}

}
