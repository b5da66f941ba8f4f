#pragma once

#include "rq_core/io/PrintStream.h"
#include "rq_core/io/live_input.h"

#include <cstdio>

namespace qel {

/// Reads a stream that is open already, such as `stdin`, and never closes it.
class StandardInputStream : public InputStream {
public:
    explicit StandardInputStream(std::FILE* file)
        : m_file(file)
    {
    }

    /// Does nothing.
    void close() override { }
    /// 1 until a read has met the end.
    int available() override { return !std::feof(m_file); }
    short read() override;
    /// Returns what is there, without waiting for more. 0 at the end, and also when reading fails.
    int read(unsigned char* buffer, int count) override;
    /// Works only when the input is a file. Returns `count`.
    int skip(int count) override;

private:
    std::FILE* m_file;
    InputKind m_kind = InputKind::UNKNOWN;
};

/// Prints to a stream that is open already, and never closes it. No errors are reported. For the standard output there is System::out().
class StandardOutputStream : public PrintStream {
public:
    explicit StandardOutputStream(std::FILE* file)
        : m_file(file)
    {
    }
    ~StandardOutputStream() override;

    /// Flushes.
    void close() override { flush(); }
    void flush() override { std::fflush(m_file); }
    void write(int byte) override { std::fputc(byte, m_file); }
    void write(unsigned char const* data, int count) override;

private:
    std::FILE* m_file;
};

}
