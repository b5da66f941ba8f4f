#pragma once

#include "rq_core/io/IOException.h"
#include "rq_core/io/Stream.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <string>
#include <utility>

/// A seekable input stream over `bytes` that hands out at most `portion` of them a read. Like a bad disk, it fails from `failsAt` on.
class PiecewiseInput : public qel::SeekableInputStream {
public:
    explicit PiecewiseInput(std::string data, int most = INT_MAX)
        : bytes(std::move(data))
        , portion(most)
    {
    }

    void close() override { ++closed; }
    int available() override { return static_cast<int>(bytes.size() - position); }
    short read() override
    {
        unsigned char byte;
        return read(&byte, 1) == 1 ? byte : -1;
    }
    int read(unsigned char* buffer, int count) override
    {
        if (position >= failsAt)
            throw qel::IOException(5, "Input/output error");
        ++reads;
        int const done = std::min({count, portion, available()});
        std::memcpy(buffer, bytes.data() + position, static_cast<std::size_t>(done));
        position += static_cast<std::size_t>(done);
        return done > 0 ? done : -1;
    }
    int skip(int count) override
    {
        int const done = std::min(count, available());
        position += static_cast<std::size_t>(done);
        return done;
    }
    unsigned long long tell() override { return position; }
    unsigned long long length() override { return bytes.size(); }
    unsigned long long seekFromStart(unsigned long long offset) override { return position = std::min<std::size_t>(offset, bytes.size()); }
    unsigned long long seekFromEnd(unsigned long long offset) override { return seekFromStart(bytes.size() - offset); }
    unsigned long long seekFromCurrent(int offset) override { return seekFromStart(position + static_cast<std::size_t>(offset)); }

    std::string bytes;
    int portion;
    std::size_t position = 0;
    std::size_t failsAt = std::string::npos;
    int reads = 0;
    int closed = 0;
};
