/*
 * Reads and writes a file through a buffered C stream, and puts off seeks that may turn out to be
 * needless. A seek back after a write only stores m_target; streamInPlace() carries it out before
 * the stream is read or moved, and write() may go round the stream altogether. So the position
 * callers see is m_target if it is set, otherwise that of the stream, and tell() picks the right
 * one. A failed write is remembered in m_writeError and reported again by close().
 */
#include "rq_core/io/RandomAccessFile.h"

#include "rq_core/io/Closing.h"
#include "rq_core/io/IOException.h"
#include "rq_core/util/UnixSystemException.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <string_view>
#include <utility>
#include <vector>

namespace qel {

namespace {

constexpr unsigned long long MOST_AVAILABLE = 0x1000000;
constexpr char WRITE_FAILURE[] = "Failed to write to file";
constexpr char SEEK_FAILURE[] = "File seek failed";

void check(bool isDone, char const* failure)
{
    // errno is read here, so nothing may run between the failed call and this check that could
    // change it.
    if (!isDone)
        throw UnixSystemException(errno, failure);
}

/// The place in the array for `count` bytes. Throws when they don't fit.
unsigned char* placeIn(Array<unsigned char>& array, int offset, int count)
{
    // Written as a subtraction because offset + count could overflow. With a length of 10 and a
    // count of 4, the last valid offset is 6.
    if (offset < 0 || count < 0 || offset > array.length() - count)
        throw IOException(ERR_INVALID_ARGUMENT, "Array is not large enough to hold the results");
    return array.data() + offset;
}

}

RandomAccessFile::~RandomAccessFile()
{
    quietly([this] { RandomAccessFile::close(); });
}

void RandomAccessFile::openFile(File const& file, char const* mode)
{
    if (m_file)
        throw IOException(ERR_INVALID_ARGUMENT, "File is already open");
    // Set before the mode is checked and the file is opened. That is why a failed openFile() can't
    // be repeated on the same object.
    m_file = std::make_unique<File>(file.absolute());

    std::string_view const access(mode ? mode : "");
    m_isSynchronous = access == "rws" || access == "rwd";
    bool const writes = access == "rw" || m_isSynchronous;
    if (!writes && access != "r")
        throw IOException(ERR_INVALID_ARGUMENT, "Invalid access mode in RandomAccessFile");

    String const& path = m_file->toString();
    char const* const streamMode = !writes ? "rb" : m_file->exists() ? "rb+" : "wb+";
    // open() and fdopen() never empty a file. fopen() with "wb+" would empty one that another process has made since exists().
    int const descriptor = open(path.value(), writes ? O_RDWR | O_CREAT | O_CLOEXEC : O_RDONLY | O_CLOEXEC, 0666);
    m_stream = descriptor < 0 ? nullptr : fdopen(descriptor, streamMode);
    if (m_stream)
        return;
    // Saved at once, since close() and the making of the message may change errno.
    int const error = errno;
    // If fdopen() failed, the descriptor still belongs to this function.
    if (descriptor >= 0)
        ::close(descriptor);
    String message("Error opening file: fopen( \"");
    throw UnixSystemException(error, message.append(path).append("\", ").append(streamMode).append(" )"));
}

std::FILE* RandomAccessFile::openStream() const
{
    if (!m_stream)
        throw IOException(ERR_INVALID_HANDLE, "Invalid file handle");
    return m_stream;
}

/// Flushes the stream and moves it to the place of the last seek, if it isn't there yet. Then it can read or seek.
std::FILE* RandomAccessFile::streamInPlace()
{
    std::FILE* const stream = openStream();
    // C requires a flush or a seek between writing to a stream and reading from it.
    if (m_isWritten)
        flush();
    // The caller is about to read or seek, which moves the stream without updating this number.
    m_streamPosition = -1;
    if (m_target >= 0)
        check(fseeko(stream, std::exchange(m_target, -1), SEEK_SET) == 0, SEEK_FAILURE);
    return stream;
}

/// -1 if the file has no positions. It is remembered, since after every flush ftello() would ask the system again.
long long RandomAccessFile::streamPosition()
{
    if (m_streamPosition < 0)
        m_streamPosition = ftello(m_stream);
    return m_streamPosition;
}

void RandomAccessFile::checkWritten(bool isWritten)
{
    if (isWritten)
        return;
    // Kept for close(), which throws it again even if later writes succeed.
    m_writeError = errno;
    m_streamPosition = -1; // a part may have been written
    throw UnixSystemException(m_writeError, WRITE_FAILURE);
}

void RandomAccessFile::close()
{
    m_isWritten = false;
    // Cleared before fclose(), which releases the stream even when it fails. A second close() then
    // doesn't touch it.
    std::FILE* const stream = std::exchange(m_stream, nullptr);
    // fclose() writes out what is still in the buffer, so its error counts as a write error.
    if (stream && std::fclose(stream) != 0)
        m_writeError = errno;
    UnixSystemException::check(m_writeError, WRITE_FAILURE);
}

int RandomAccessFile::available()
{
    // Behind the end the unsigned difference wraps round: length 10 and position 12 give 2^64 - 2,
    // which min() cuts to the limit.
    return static_cast<int>(std::min(length() - tell(), MOST_AVAILABLE));
}

short RandomAccessFile::read()
{
    std::FILE* const stream = streamInPlace();
    int const byte = std::getc(stream);
    // EOF stands for both the end and an error, and feof() tells them apart. A byte of 0xFF comes
    // back as 255, so it can't be mistaken for the end.
    check(byte != EOF || std::feof(stream), "File read failed");
    return static_cast<short>(byte);
}

int RandomAccessFile::read(unsigned char* buffer, int count)
{
    // Called only for its check: a closed file throws even when `count` is 0.
    openStream();
    if (count < 1)
        return 0;
    std::FILE* const stream = streamInPlace();
    int const done = static_cast<int>(std::fread(buffer, 1, static_cast<std::size_t>(count), stream));
    check(done > 0 || std::feof(stream), "RandomAccessFile::read: File read failed");
    return done > 0 ? done : -1;
}

int RandomAccessFile::skip(int count)
{
    unsigned long long const before = tell();
    // The difference is unsigned, but the cast restores the sign: from 10 to 4 gives -6.
    return static_cast<int>(seekFromCurrent(count) - before);
}

void RandomAccessFile::flush()
{
    if (!m_stream)
        throw IOException(ERR_INVALID_HANDLE, "flush: File is already closed");
    checkWritten(std::fflush(m_stream) == 0);
    // Reached only on success; after a failure the data still counts as unflushed.
    m_isWritten = false;
}

void RandomAccessFile::write(int byte)
{
    unsigned char const lowByte = static_cast<unsigned char>(byte);
    write(&lowByte, 1);
}

void RandomAccessFile::write(unsigned char const* data, int count)
{
    if (!m_stream)
        throw IOException(ERR_INVALID_HANDLE, "write: File is already closed");
    if (count < 1)
        return;
    auto const size = static_cast<std::size_t>(count);
    // The stream already stands at the target, so no seek is needed and the write can go into the
    // buffer.
    if (m_target == m_streamPosition)
        m_target = -1;
    if (m_target >= 0) {
        // The stream's buffer is empty, so the first write after the seek needs no stream. If it fails, the write below tells why.
        if (!m_isWritten && pwrite(fileno(m_stream), data, size, m_target) == count) {
            // pwrite() doesn't move the stream, so only the target advances. After 100 bytes, a
            // seek to 0 and a write of 4, the target is 4 and m_streamPosition is still 100. A
            // seek to 100 then finds the stream in place, and writing goes on there without
            // fseeko().
            m_target += count;
            m_isWritten = true;
            return;
        }
        streamInPlace();
    }
    checkWritten(std::fwrite(data, 1, size, m_stream) == size);
    // An unknown position stays -1; adding to it would make a wrong one look valid.
    if (m_streamPosition >= 0)
        m_streamPosition += count;
    if (m_isSynchronous)
        flush();
    else
        m_isWritten = true;
}

unsigned long long RandomAccessFile::tell()
{
    openStream();
    long long const position = m_target >= 0 ? m_target : streamPosition();
    check(position >= 0, "File tell failed");
    return static_cast<unsigned long long>(position);
}

unsigned long long RandomAccessFile::length()
{
    // Read before the seek to the end, which carries out and clears a pending target.
    unsigned long long const position = tell();
    unsigned long long const end = seekFromEnd(0);
    seekFromStart(position);
    return end;
}

unsigned long long RandomAccessFile::seekFromStart(unsigned long long offset)
{
    return seek(static_cast<long long>(offset), SEEK_SET);
}

unsigned long long RandomAccessFile::seekFromEnd(unsigned long long offset)
{
    // Negated while unsigned, then cast: 4 becomes -4, four bytes before the end.
    return seek(static_cast<long long>(0 - offset), SEEK_END);
}

unsigned long long RandomAccessFile::seekFromCurrent(int offset)
{
    return seek(offset, SEEK_CUR);
}

unsigned long long RandomAccessFile::seek(long long offset, int origin)
{
    openStream();
    // flush() comes first because the shortcut in write() relies on an empty stream buffer.
    if (m_isWritten && origin == SEEK_SET) {
        flush();
        // fseek() reads a whole buffer. Writers that go back to complete a header don't need it: just remember the place for write().
        if (offset >= 0 && offset <= streamPosition()) {
            m_target = offset;
            return static_cast<unsigned long long>(offset);
        }
    }
    // streamInPlace() first carries out a pending seek. Otherwise SEEK_CUR would count from where
    // the stream stands, not from the position that tell() reports.
    check(fseeko(streamInPlace(), offset, origin) == 0, SEEK_FAILURE);
    return tell();
}

void RandomAccessFile::readAll(unsigned char* buffer, int count)
{
    // A short read throws, but the bytes it got are in the buffer and the position has moved past
    // them.
    if (read(buffer, count) != count)
        throw EOFException(nullptr);
}

int RandomAccessFile::read(Array<unsigned char>& array, int offset, int count)
{
    return read(placeIn(array, offset, count), count);
}

void RandomAccessFile::readFully(Array<unsigned char>& array, int offset, int count)
{
    readAll(placeIn(array, offset, count), count);
}

void RandomAccessFile::readLine(WString& line)
{
    for (;;) {
        int const byte = RandomAccessFile::read();
        if (byte == -1 || byte == '\n')
            return;
        if (byte == '\r') {
            // read() has already put the stream in place, so it can be used directly. "a\r\nb"
            // loses both end characters in one call; after "a\rb" the b is put back. At the end of
            // the file `next` is EOF, and ungetc() then does nothing.
            int const next = std::getc(m_stream);
            if (next != '\n')
                std::ungetc(next, m_stream);
            return;
        }
        line.append(static_cast<unsigned short>(byte));
    }
}

int RandomAccessFile::skipBytes(int count)
{
    unsigned char dropped[0x1000];
    int skipped = 0;
    while (skipped < count) {
        // Reads instead of seeking, so it stops at the end of the file, where skip() would go
        // beyond. A count of 5000 takes parts of 4096 and 904 bytes.
        int const part = read(dropped, std::min<int>(count - skipped, sizeof dropped));
        if (part < 1)
            break;
        skipped += part;
    }
    return skipped;
}

void RandomAccessFile::setLength(long long)
{
    throw Exception(ERR_FAILED, "METHOD NOT IMPLEMENTED");
}

void RandomAccessFile::writeBytes(WString const& text)
{
    // The conversion to bytes keeps the low eight bits of each unit: 0x0141 becomes 0x41.
    std::vector<unsigned char> const bytes(text.value(), text.value() + text.length());
    write(bytes.data(), text.length());
}

void RandomAccessFile::writeChars(WString const& text)
{
    // A copy, because the units are reordered in place and `text` is const. The letter A is
    // written as 00 41.
    std::vector<unsigned short> units(text.value(), text.value() + text.length());
    convertOrder(units.data(), text.length(), std::endian::big);
    write(reinterpret_cast<unsigned char const*>(units.data()), 2 * text.length());
}

}
