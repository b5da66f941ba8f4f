#include "rq_core/io/WordWrapOutputStream.h"

#include "rq_core/io/Closing.h"

#include <algorithm>

namespace qel {

namespace {

bool isBlank(unsigned char byte)
{
    return byte == ' ' || byte == '\t';
}

}

WordWrapOutputStream::WordWrapOutputStream(OutputStream& destination, int width)
    : m_destination(&destination)
    , m_width(std::max(width, 1))
    , m_line(new unsigned char[static_cast<std::size_t>(m_width)])
{
}

WordWrapOutputStream::~WordWrapOutputStream()
{
    quietly([this] { flushAll(); });
}

void WordWrapOutputStream::close()
{
    closeAfter([this] { flushAll(); }, *m_destination);
}

void WordWrapOutputStream::flushAll()
{
    writeLine(m_length);
    m_length = 0;
    flush();
}

void WordWrapOutputStream::write(unsigned char const* data, int count)
{
    for (int i = 0; i < count; ++i)
        put(data[i]);
}

void WordWrapOutputStream::put(unsigned char byte)
{
    if (byte == '\r' || byte == '\n') {
        writeLine(m_length);
        m_length = 0;
        m_destination->write(byte);
        return;
    }
    if (m_length == m_width) // the destination refused the line before
        breakLine();
    m_line[m_length++] = byte;
    if (m_length == m_width)
        breakLine();
}

void WordWrapOutputStream::writeLine(int length)
{
    if (length > 0)
        m_destination->write(m_line.get(), length);
}

void WordWrapOutputStream::breakLine()
{
    unsigned char* const begin = m_line.get();
    unsigned char* const end = begin + m_length;
    // The last run of blanks makes way for the line end; the word behind it begins the next line.
    unsigned char* word = end;
    while (word != begin && !isBlank(word[-1]))
        --word;
    unsigned char* gap = word;
    while (gap != begin && isBlank(gap[-1]))
        --gap;
    if (gap == begin)
        gap = word = end;
    writeLine(static_cast<int>(gap - begin));
    m_length = static_cast<int>(std::copy(word, end, begin) - begin);
    m_destination->write('\n');
}

}
