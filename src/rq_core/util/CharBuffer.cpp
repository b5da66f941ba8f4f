/*
 * Reads and fills a run of 16-bit units through the position and limit kept by Buffer. The calls
 * without an index go through the indexed ones and move the position only afterwards, so a call
 * that throws leaves it where it was. The bulk puts meet in write(), which checks the room before
 * the limit first; append() asks makeRoom() for space instead.
 */
#include "rq_core/util/CharBuffer.h"

namespace qel {

CharBuffer::~CharBuffer() = default;

String const& CharBuffer::toString() const
{
    return getToStringBuf().appendLatin1(m_array->data(), m_array->length());
}

void CharBuffer::toString(WString& out)
{
    out.setValue(m_array->data() + m_position, 0, remaining());
}

unsigned short CharBuffer::get()
{
    unsigned short const unit = get(m_position);
    ++m_position;
    return unit;
}

unsigned short CharBuffer::get(int i) const
{
    checkLimit(i, 1);
    return m_array->get(i);
}

CharBuffer& CharBuffer::put(unsigned short unit)
{
    put(m_position, unit);
    ++m_position;
    return *this;
}

CharBuffer& CharBuffer::put(int i, unsigned short unit)
{
    checkLimit(i, 1);
    m_array->set(i, unit);
    return *this;
}

CharBuffer& CharBuffer::put(Array<unsigned short> const& src, int offset, int n)
{
    return write(src.data(), src.length(), offset, n);
}

CharBuffer& CharBuffer::put(CharBuffer& src)
{
    write(src.m_array->data(), src.m_limit, src.m_position, src.remaining());
    // Comes after the copy, so that `src` counts as read only when write() didn't throw.
    src.position(src.m_limit);
    return *this;
}

CharBuffer& CharBuffer::put(WString const& text)
{
    return write(text.value(), text.length(), 0, text.length());
}

CharBuffer& CharBuffer::append(unsigned short unit)
{
    *makeRoom(m_limit, 1) = unit;
    return *this;
}

CharBuffer& CharBuffer::write(unsigned short const* source, int length, int offset, int n)
{
    checkLimit(m_position, n);
    copyIn(source, length, offset, n);
    return *this;
}

}
