#pragma once

#include "rq_core/io/File.h"
#include "rq_core/io/Stream.h"
#include "rq_core/io/live_input.h"

#include <cstdio>
#include <memory>

namespace qel {

/// Reads a file. From a pipe or a terminal it returns what is there, without waiting for more. When opening or reading fails, the exception
/// has the system's error number as its code: a missing file throws 2 (ENOENT), not ERR_FILE_NOT_FOUND as from File and RandomAccessFile.
class FileInputStream : public Object, public SeekableInputStream {
public:
    /// The file stays the caller's and open.
    explicit FileInputStream(std::FILE* file);
    explicit FileInputStream(File const& file);
    /// A "\" in the path counts as "/". For names from others see the constructors of File.
    explicit FileInputStream(WString const& path)
        : FileInputStream(File(path))
    {
    }
    FileInputStream(FileInputStream const&) = delete;
    FileInputStream& operator=(FileInputStream const&) = delete;
    ~FileInputStream() override;

    void close() override;
    /// Always 0.
    int available() override { return 0; }
    short read() override;
    /// -1 at the end.
    int read(unsigned char* buffer, int count) override;
    /// A negative `count` goes back. Positions beyond the end are possible. On a pipe it throws: put a BufferedInputStream on it.
    int skip(int count) override;
    unsigned long long tell() override;
    unsigned long long length() override;
    unsigned long long seekFromStart(unsigned long long offset) override;
    /// Unlike other streams it adds `offset` to the end: four bytes before the end is -4, also as the unsigned int 0xFFFFFFFC.
    unsigned long long seekFromEnd(unsigned long long offset) override;
    unsigned long long seekFromCurrent(int offset) override;

private:
    unsigned long long seek(long long offset, int origin);

    std::FILE* m_file;
    bool m_ownsFile;
    InputKind m_kind = InputKind::UNKNOWN;
    // For a file that this stream has opened. Without it the C library would make a buffer and ask the system for its best size.
    std::unique_ptr<char[]> m_buffer;
};

/// Writes a file. An old file of that name is emptied first. When opening or writing fails, the exception has the system's error number as
/// its code.
class FileOutputStream : public Object, public OutputStream {
public:
    /// The file stays the caller's and open.
    explicit FileOutputStream(std::FILE* file);
    /// The second argument has no effect.
    explicit FileOutputStream(File const& file, unsigned int = 0);
    /// A "\" in the path counts as "/". For names from others see the constructors of File.
    explicit FileOutputStream(WString const& path)
        : FileOutputStream(File(path))
    {
    }
    FileOutputStream(FileOutputStream const&) = delete;
    FileOutputStream& operator=(FileOutputStream const&) = delete;
    ~FileOutputStream() override;

    /// Call it and expect an exception: a full disk may show only here. After a write that failed, every close() throws. The destructor
    /// reports nothing.
    void close() override;
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

private:
    std::FILE* m_file;
    bool m_ownsFile;
    bool m_isWritten = false; ///< since the last flush
    int m_writeError = 0;     ///< the error number of a write that has failed
};

}
