#pragma once

#include "rq_core/io/PrintStream.h"
#include "rq_core/io/live_input.h"

#include <cstdio>

namespace qel {

/// Reads what the process has open already, such as its standard input, and never closes it.
class StandardInputStream : public InputStream {
public:
    explicit StandardInputStream(std::FILE* file)
        : m_file(file)
    {
    }

    /// Does nothing.
    void close() override { }
    /// 1 until the end was met.
    int available() override { return !std::feof(m_file); }
    short read() override;
    /// Gives what has come, without waiting for more. 0 at the end, and also when reading fails.
    int read(unsigned char* buffer, int count) override;
    /// Only where the input is a file. Returns `count`.
    int skip(int count) override;

private:
    std::FILE* m_file;
    InputKind m_kind = InputKind::UNKNOWN;
};

/// Prints to what the process has open already. It never closes that and reports no errors. Standard output itself is System::out().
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
