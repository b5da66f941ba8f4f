/*
 * Reads and writes C streams that somebody else opened. Reading a single byte and skipping throw
 * on failure, while writing ignores it.
 */
#include "rq_core/io/StandardStreams.h"

#include "rq_core/io/Closing.h"
#include "rq_core/io/IOException.h"

#include <cerrno>

namespace qel {

short StandardInputStream::read()
{
    int const byte = readByte(m_file);
    // EOF stands for the end and for errors alike; only feof() tells them apart.
    if (byte == EOF && !std::feof(m_file))
        throwSystemFailure(errno, ERR_READ_OR_WRITE, "Error reading from standard input stream");
    return static_cast<short>(byte);
}

int StandardInputStream::read(unsigned char* buffer, int count)
{
    return readBlock(m_file, m_kind, buffer, count);
}

int StandardInputStream::skip(int count)
{
    if (std::fseek(m_file, count, SEEK_CUR) != 0)
        throwSystemFailure(errno, ERR_SEEK_FAILED, "Error seeking in standard input stream");
    return count;
}

StandardOutputStream::~StandardOutputStream()
{
    quietly([this] { StandardOutputStream::flush(); });
}

void StandardOutputStream::write(unsigned char const* data, int count)
{
    // A negative count would turn into a huge size_t.
    if (count > 0)
        std::fwrite(data, 1, static_cast<std::size_t>(count), m_file);
}

}
