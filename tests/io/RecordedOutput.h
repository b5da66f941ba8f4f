#pragma once

#include "rq_core/io/IOException.h"
#include "rq_core/io/Stream.h"

#include <string>
#include <vector>

/// An output stream that keeps what reaches it. Like a full disk, it fails while `isFull` is set.
class RecordedOutput : public qel::OutputStream {
public:
    using OutputStream::write;

    void write(int byte) override
    {
        unsigned char const c = static_cast<unsigned char>(byte);
        write(&c, 1);
    }
    void write(unsigned char const* data, int count) override
    {
        if (isFull)
            throw qel::IOException(28, "No space left on device");
        text.append(reinterpret_cast<char const*>(data), static_cast<std::size_t>(count));
        blocks.push_back(count);
    }
    void flush() override
    {
        if (closed > 0)
            throw qel::IOException(257, "Flushed after close()");
    }
    void close() override { ++closed; }

    /// The text so far, which is forgotten.
    std::string take() { return std::exchange(text, {}); }

    std::string text;
    std::vector<int> blocks;
    int closed = 0;
    bool isFull = false;
};
