/*
 * Puts the stream interface over a font file: reads and seeks go straight to the file, which holds
 * the position. The New() functions all end in the one that takes a TTFFile, and that one tests
 * whether the file opens.
 */
#include "rq_core/font/TTFInputStream.h"

#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/win32v/rqcore/memory.h"

namespace {

constexpr unsigned long long MOST_OFFSET = 0x7FFFFFFF; // TTFFile::Seek() takes an int

}

TTFInputStream* TTFInputStream::New(unsigned char const* path)
{
    return New(TTFFile::New(path), 1);
}

TTFInputStream* TTFInputStream::New(HVMEM__* data, unsigned int size)
{
    return New(TTFFile::New(data, size, 0), 1);
}

TTFInputStream* TTFInputStream::New(unsigned char* data, unsigned int size)
{
    return data && size > PlainDirectory::HEADER_SIZE ? New(SYSNativeHandle(data), size) : nullptr;
}

TTFInputStream* TTFInputStream::New(TTFFile* file, short owns)
{
    if (!file)
        return nullptr;
    std::unique_ptr<TTFInputStream> stream(new TTFInputStream(file, owns));
    if (stream->open() != 0)
        return nullptr;
    // Opening was only a test, so the caller has to call open() again. After a failure above, the
    // stream's destructor deletes the file if the stream owns it.
    stream->close();
    return stream.release();
}

TTFInputStream::TTFInputStream(TTFFile* file, short owns)
    : m_file(file)
    , m_owns(owns)
{
}

TTFInputStream::~TTFInputStream()
{
    if (m_owns == 1)
        delete m_file;
}

int TTFInputStream::available()
{
    constexpr unsigned long long MOST = 1u << 24;
    unsigned long long const end = length();
    // A closed file has length 0 and position 0xFFFFFFFF. The inner min() turns that into 0 bytes
    // left, where a plain subtraction would wrap around.
    return static_cast<int>(std::min(end - std::min(tell(), end), MOST));
}

short TTFInputStream::read()
{
    unsigned char byte;
    // A byte of 0xFF comes back as 255, so it can't be taken for the -1 of the end.
    return m_file->ReadDirect(&byte, 1, 1) == 1 ? byte : -1;
}

int TTFInputStream::read(unsigned char* buffer, int count)
{
    unsigned int const done = count > 0 ? m_file->ReadDirect(buffer, 1, static_cast<unsigned int>(count)) : 0;
    return done > 0 ? static_cast<int>(done) : -1;
}

int TTFInputStream::skip(int count)
{
    int done = 0;
    // Goes byte by byte, so the result counts just the bytes that were there. A negative count
    // skips nothing.
    while (done < count && read() >= 0)
        ++done;
    return done;
}

unsigned long long TTFInputStream::seekFromStart(unsigned long long offset)
{
    if (offset <= MOST_OFFSET)
        m_file->Seek(static_cast<int>(offset), TTFFile::FROM_START);
    return tell();
}

unsigned long long TTFInputStream::seekFromEnd(unsigned long long offset)
{
    if (offset <= MOST_OFFSET)
        m_file->Seek(-static_cast<int>(offset), TTFFile::FROM_END);
    return tell();
}

unsigned long long TTFInputStream::seekFromCurrent(int offset)
{
    m_file->Seek(offset, TTFFile::FROM_CURRENT);
    return tell();
}
