#include "rq_core/io/live_input.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

namespace qel {

namespace {

/// Blocks from this size on are read straight into the caller's buffer, as by fread().
constexpr int LARGE_BLOCK = 4096;

InputKind kindOf(std::FILE* file)
{
    struct stat status;
    if (fstat(fileno(file), &status) != 0)
        return InputKind::OTHER;
    if (S_ISREG(status.st_mode))
        return InputKind::REGULAR_FILE;
    return S_ISFIFO(status.st_mode) || S_ISSOCK(status.st_mode) ? InputKind::PIPE : InputKind::OTHER;
}

/// How many bytes are in the stream's buffer. Only these fields of the GNU library tell.
std::ptrdiff_t buffered(std::FILE const* file)
{
    return file->_IO_read_end - file->_IO_read_ptr;
}

int readNow(std::FILE* file, unsigned char* buffer, std::ptrdiff_t count)
{
    return static_cast<int>(std::fread(buffer, 1, static_cast<std::size_t>(count), file));
}

}

int readByte(std::FILE* file)
{
    int byte = std::getc(file);
    while (byte == EOF && !std::feof(file) && errno == EINTR) {
        std::clearerr(file);
        byte = std::getc(file);
    }
    return byte;
}

int readBlock(std::FILE* file, InputKind& kind, unsigned char* buffer, int count)
{
    if (count < 1)
        return 0;
    if (kind == InputKind::UNKNOWN)
        kind = kindOf(file);
    if (kind == InputKind::REGULAR_FILE)
        return readNow(file, buffer, count);

    // After an ungetc() the buffer may be set aside, in `_IO_save_base`.
    bool const isBufferEmpty = buffered(file) == 0 && !file->_IO_save_base;
    if (kind == InputKind::PIPE && count >= LARGE_BLOCK && isBufferEmpty && !std::feof(file)) {
        ssize_t const done = read(fileno(file), buffer, static_cast<std::size_t>(count));
        if (done > 0)
            return static_cast<int>(done);
        // At the end or after an error readByte() sets the stream's indicators.
    }
    int const first = readByte(file);
    if (first == EOF)
        return 0;
    *buffer = static_cast<unsigned char>(first);
    return 1 + readNow(file, buffer + 1, std::min<std::ptrdiff_t>(count - 1, buffered(file)));
}

}
