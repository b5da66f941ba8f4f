/*
 * Hands bytes to the base stream first, then feeds them one at a time into the sum through add().
 */
#include "rq_core/font/TTFCheckSumStream.h"

namespace qel {

void TTFCheckSumStream::write(int byte)
{
    BinaryOutputStream::write(byte);
    add(static_cast<unsigned char>(byte));
}

void TTFCheckSumStream::write(unsigned char const* data, int count)
{
    BinaryOutputStream::write(data, count);
    for (int i = 0; i < count; ++i)
        add(data[i]);
}

void TTFCheckSumStream::add(unsigned char byte)
{
    // The shift drops the byte of four calls before, so m_word needs no reset.
    m_word = m_word << 8 | byte;
    if (++m_byteCount % 4 == 0)
        m_checkSum += m_word;
}

}
