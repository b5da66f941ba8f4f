#include "rq_core/io/WordWrapOutputStream.h"

#include "rq_core/io/Closing.h"

#include <algorithm>
#include <bit>

namespace qel {

namespace {

bool isBlank(unsigned char byte)
{
    return byte == ' ' || byte == '\t';
}

/// The most bytes that a character of UTF-8 has behind its first one.
constexpr int MOST_CONTINUATIONS = 3;

/// How many bytes at the end of the line begin a character whose rest is still to come.
int unfinishedBytes(unsigned char const* begin, unsigned char const* end)
{
    for (int size = 1; size <= MOST_CONTINUATIONS && size <= end - begin; ++size) {
        // A first byte begins with as many ones as the character has bytes, the others with a single one.
        int const length = std::countl_one(end[-size]);
        if (length != 1)
            return length > size && length <= MOST_CONTINUATIONS + 1 ? size : 0;
    }
    return 0;
}

}

WordWrapOutputStream::WordWrapOutputStream(OutputStream& destination, int width)
    : m_destination(&destination)
    , m_width(std::max(width, 1))
    , m_line(new unsigned char[static_cast<std::size_t>(m_width) + MOST_CONTINUATIONS])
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
    if (m_length >= m_width) // the destination refused the line before
        breakLine();
    m_line[m_length++] = byte;
    if (m_length >= m_width)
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
    // The line end replaces the last run of blanks; the word behind it begins the next line.
    unsigned char* word = end;
    while (word != begin && !isBlank(word[-1]))
        --word;
    unsigned char* gap = word;
    while (gap != begin && isBlank(gap[-1]))
        --gap;
    if (gap == begin)
        gap = word = end - unfinishedBytes(begin, end);
    if (gap == begin) // a single character, which is wider than the line
        return;
    writeLine(static_cast<int>(gap - begin));
    m_length = static_cast<int>(std::copy(word, end, begin) - begin);
    m_destination->write('\n');
}

}
