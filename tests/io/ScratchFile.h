/*
 * Keeps the contents in a string that tests fill and inspect directly, with one position shared by
 * reading, writing and seeking. The single-byte calls go through the block versions, and `skip()`
 * and the seeks all end in `seekFromStart()`, which holds the position within the contents.
 * Closing is merely counted, so the stream still works afterwards.
 */
#pragma once

#include "io/WriteText.h"
#include "rq_core/io/IOException.h"
#include "rq_core/io/Stream.h"

#include <algorithm>
#include <cstring>
#include <string>

/// A file in memory that reads at most 3,000 bytes at once and has room for `capacity` bytes.
class ScratchFile : public qel::SeekableIOStream {
public:
    using OutputStream::write;

    void close() override { ++closed; }
    int available() override { return static_cast<int>(bytes.size() - position); }
    short read() override
    {
        // Unsigned, so that a byte 0xFF is returned as 255 and not taken for the end, -1.
        unsigned char byte;
        return read(&byte, 1) == 1 ? byte : -1;
    }
    int read(unsigned char* buffer, int count) override
    {
        // At the end this is 0, not -1. The limit of 3,000 makes callers cope with short reads.
        std::size_t const done = std::min({static_cast<std::size_t>(count), std::size_t(3000), bytes.size() - position});
        std::memcpy(buffer, bytes.data() + position, done);
        position += done;
        return static_cast<int>(done);
    }
    int skip(int count) override
    {
        std::size_t const before = position;
        return static_cast<int>(seekFromCurrent(count) - before);
    }
    void flush() override { }
    void write(int byte) override { writeText(*this, std::string(1, static_cast<char>(byte))); }
    void write(unsigned char const* data, int count) override
    {
        std::size_t const end = position + static_cast<std::size_t>(count);
        // Checked before anything changes, so a refused write leaves contents and position as they
        // were.
        if (end > capacity)
            throw qel::IOException(28, "No space left on device");
        // Never shrinks: overwriting the middle keeps what follows.
        bytes.resize(std::max(bytes.size(), end));
        std::memcpy(bytes.data() + position, data, static_cast<std::size_t>(count));
        position = end;
    }
    unsigned long long tell() override { return position; }
    unsigned long long length() override { return bytes.size(); }
    /// As with many streams, there is nothing beyond the end.
    unsigned long long seekFromStart(unsigned long long offset) override { return position = std::min<std::size_t>(offset, bytes.size()); }
    unsigned long long seekFromEnd(unsigned long long offset) override { return seekFromStart(bytes.size() - offset); }
    // A negative offset turns into a huge unsigned number and the sum wraps around to the right
    // place: 6 and -2 give 4.
    unsigned long long seekFromCurrent(int offset) override { return seekFromStart(position + static_cast<std::size_t>(offset)); }

    std::string bytes;
    std::size_t position = 0;
    std::size_t capacity = std::string::npos;
    int closed = 0;
};
