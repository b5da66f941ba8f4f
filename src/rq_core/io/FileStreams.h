#pragma once

#include "rq_core/io/File.h"
#include "rq_core/io/Stream.h"
#include "rq_core/io/live_input.h"

#include <cstdio>
#include <memory>

namespace qel {

/// Reads a file. From a pipe or a terminal it gives what has come, without waiting for more. The errors of opening and reading have the
/// system's error number as their code.
class FileInputStream : public Object, public SeekableInputStream {
public:
    /// The file stays the caller's and open.
    explicit FileInputStream(std::FILE* file);
    explicit FileInputStream(File const& file);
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
    /// Also back, and on behind the end.
    int skip(int count) override;
    unsigned long long tell() override;
    unsigned long long length() override;
    unsigned long long seekFromStart(unsigned long long offset) override;
    /// Adds `offset` to the end: -4 is four bytes before it, also in 32 bits.
    unsigned long long seekFromEnd(unsigned long long offset) override;
    unsigned long long seekFromCurrent(int offset) override;

private:
    unsigned long long seek(long long offset, int origin);

    std::FILE* m_file;
    bool m_ownsFile;
    InputKind m_kind = InputKind::UNKNOWN;
    // Of an owned file. For a buffer of its own the C library would ask the system about the file, as readBlock() does already.
    std::unique_ptr<char[]> m_buffer;
};

/// Writes a file, which is created or emptied first. The errors of opening and writing have the system's error number as their code.
class FileOutputStream : public Object, public OutputStream {
public:
    /// The file stays the caller's and open.
    explicit FileOutputStream(std::FILE* file);
    /// The second argument changes nothing.
    explicit FileOutputStream(File const& file, unsigned int = 0);
    explicit FileOutputStream(WString const& path)
        : FileOutputStream(File(path))
    {
    }
    FileOutputStream(FileOutputStream const&) = delete;
    FileOutputStream& operator=(FileOutputStream const&) = delete;
    ~FileOutputStream() override;

    /// Where a full disk may show only now. Once something is lost, every call says so: the destructor of a stream above, which may have
    /// written or closed, keeps silent.
    void close() override;
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

private:
    std::FILE* m_file;
    bool m_ownsFile;
    bool m_isWritten = false; ///< since the last flush
    int m_writeError = 0;     ///< of a write that has failed
};

}
