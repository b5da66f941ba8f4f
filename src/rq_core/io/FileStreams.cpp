#include "rq_core/io/FileStreams.h"

#include "rq_core/io/Closing.h"
#include "rq_core/io/File.h"
#include "rq_core/io/IOException.h"

#include <cerrno>
#include <climits>
#include <utility>

namespace qel {

namespace {

constexpr std::size_t BUFFER_SIZE = 4096;

/// The code is the system's error number.
[[noreturn]] void fail(int error, char const* message)
{
    throwSystemFailure(error, static_cast<unsigned int>(error), message);
}

[[noreturn]] void failToWrite(int error)
{
    fail(error, "Failed to write to file");
}

[[noreturn]] void failToSeek()
{
    throwSystemFailure(errno, ERR_SEEK_FAILED, "File seek failed");
}

std::FILE* openFile(File const& file, char const* mode, char const* failure)
{
    std::FILE* const opened = std::fopen(file.toString().value(), mode);
    if (opened)
        return opened;
    int const error = errno;
    fail(error, String(failure).append(file.toString()).value());
}

std::FILE* checkOpen(std::FILE* file)
{
    if (!file)
        throw IOException(ERR_INVALID_HANDLE, "Invalid file handle");
    return file;
}

}

FileInputStream::FileInputStream(std::FILE* file)
    : m_file(checkOpen(file))
    , m_ownsFile(false)
{
}

FileInputStream::FileInputStream(File const& file)
    : FileInputStream(openFile(file, "rbe", "Error opening file for reading: "))
{
    m_ownsFile = true;
    m_buffer.reset(new char[BUFFER_SIZE]);
    std::setvbuf(m_file, m_buffer.get(), _IOFBF, BUFFER_SIZE);
}

FileInputStream::~FileInputStream()
{
    FileInputStream::close();
}

void FileInputStream::close()
{
    std::FILE* const file = std::exchange(m_file, nullptr);
    if (file && m_ownsFile)
        std::fclose(file);
}

short FileInputStream::read()
{
    unsigned char byte;
    return read(&byte, 1) < 1 ? -1 : byte;
}

int FileInputStream::read(unsigned char* buffer, int count)
{
    checkOpen(m_file);
    if (count < 1)
        return 0;
    int const done = readBlock(m_file, m_kind, buffer, count);
    if (done > 0)
        return done;
    if (!std::feof(m_file))
        fail(errno, "File read failed");
    return -1;
}

int FileInputStream::skip(int count)
{
    unsigned long long const before = tell();
    return static_cast<int>(seekFromCurrent(count) - before);
}

unsigned long long FileInputStream::tell()
{
    long long const position = ftello(checkOpen(m_file));
    if (position < 0)
        failToSeek();
    return static_cast<unsigned long long>(position);
}

unsigned long long FileInputStream::length()
{
    unsigned long long const position = tell();
    unsigned long long const end = seekFromEnd(0);
    seekFromStart(position);
    return end;
}

unsigned long long FileInputStream::seekFromStart(unsigned long long offset)
{
    return seek(static_cast<long long>(offset), SEEK_SET);
}

unsigned long long FileInputStream::seekFromEnd(unsigned long long offset)
{
    bool const isBackIn32Bits = offset > INT_MAX && offset <= UINT_MAX;
    return seek(isBackIn32Bits ? static_cast<int>(offset) : static_cast<long long>(offset), SEEK_END);
}

unsigned long long FileInputStream::seekFromCurrent(int offset)
{
    return seek(offset, SEEK_CUR);
}

unsigned long long FileInputStream::seek(long long offset, int origin)
{
    if (fseeko(checkOpen(m_file), offset, origin) != 0)
        failToSeek();
    return tell();
}

FileOutputStream::FileOutputStream(std::FILE* file)
    : m_file(checkOpen(file))
    , m_ownsFile(false)
{
}

FileOutputStream::FileOutputStream(File const& file, unsigned int)
    : m_file(openFile(file, "wbe", "Error opening file for writing: "))
    , m_ownsFile(true)
{
}

FileOutputStream::~FileOutputStream()
{
    quietly([this] { FileOutputStream::close(); });
}

void FileOutputStream::close()
{
    std::FILE* const file = std::exchange(m_file, nullptr);
    m_isWritten = false;
    if (file && (m_ownsFile ? std::fclose(file) : std::fflush(file)) != 0)
        m_writeError = errno;
    if (m_writeError != 0)
        failToWrite(m_writeError);
}

void FileOutputStream::flush()
{
    if (!m_isWritten)
        return;
    if (std::fflush(m_file) != 0)
        failToWrite(m_writeError = errno);
    m_isWritten = false;
}

void FileOutputStream::write(int byte)
{
    unsigned char const lowByte = static_cast<unsigned char>(byte);
    write(&lowByte, 1);
}

void FileOutputStream::write(unsigned char const* data, int count)
{
    if (!m_file)
        throw IOException(ERR_INVALID_HANDLE, "write: File is already closed");
    if (count < 1)
        return;
    auto const size = static_cast<std::size_t>(count);
    if (std::fwrite(data, 1, size, m_file) != size)
        failToWrite(m_writeError = errno);
    m_isWritten = true;
}

}
