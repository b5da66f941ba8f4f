/*
 * Checks the buffering of AbstractBufferedInputStream with a source whose bytes tell their own
 * position. CountingStream supplies them through readInput() in short portions, and the base class
 * collects these to serve read() and skip(). The tests cover the bounds of the buffer size,
 * reading across portions and the end of the stream.
 */
#include "rq_core/io/AbstractBufferedInputStream.h"

#include <gtest/gtest.h>

#include <string>

namespace {

/// Counts up from 0 to `size`, in portions of at most `portion` bytes.
class CountingStream : public qel::AbstractBufferedInputStream {
public:
    CountingStream(int bufferSize, int size, int portion)
        : AbstractBufferedInputStream(bufferSize)
        , m_size(size)
        , m_portion(portion)
    {
    }
    void close() override { }
    /// Like a stream that asks its source as well.
    int available() override { return 1'000'000; }
    int capacity() const { return static_cast<int>(m_bufferEnd - m_buffer); }

protected:
    // Returns less than asked when a portion is used up, and 0 once the size is reached.
    int readInput(unsigned char* buffer, int count) override
    {
        int done = 0;
        for (; done < count && done < m_portion && m_next < m_size; ++done)
            buffer[done] = static_cast<unsigned char>(m_next++);
        return done;
    }

private:
    int m_size;
    int m_portion;
    int m_next = 0;
};

}

TEST(AbstractBufferedInputStream, KeepsItsBufferWithinBounds)
{
    // Sizes are raised to at least 256 and cut to 0x1000000, which is 16 MiB.
    EXPECT_EQ(CountingStream(0, 0, 0).capacity(), 256);
    EXPECT_EQ(CountingStream(300, 0, 0).capacity(), 300);
    EXPECT_EQ(CountingStream(100'000'000, 0, 0).capacity(), 0x1000000);
}

TEST(AbstractBufferedInputStream, ReadsAcrossShortAnswers)
{
    CountingStream stream(256, 600, 7);
    EXPECT_EQ(stream.AbstractBufferedInputStream::available(), 0);
    EXPECT_EQ(stream.read(), 0);
    // The first portion brought 7 bytes, of which one is used.
    EXPECT_EQ(stream.AbstractBufferedInputStream::available(), 6);
    unsigned char data[600];
    EXPECT_EQ(stream.read(data, 0), 0);
    ASSERT_EQ(stream.read(data, 590), 590);
    for (int i = 0; i < 590; ++i)
        ASSERT_EQ(data[i], (i + 1) & 0xFF);
    EXPECT_EQ(stream.skip(8), 8);
    // 1 + 590 + 8 bytes are gone, so this is the last of the 600.
    EXPECT_EQ(stream.read(), 599 & 0xFF);
    EXPECT_EQ(stream.skip(5), 0);
    EXPECT_EQ(stream.read(data, 10), 0);
    EXPECT_EQ(stream.read(), -1);
}

TEST(AbstractBufferedInputStream, TellsTheLastByteFromTheEnd)
{
    CountingStream stream(256, 256, 256);
    EXPECT_EQ(stream.skip(255), 255);
    // Taken as a signed char, this byte would be -1 and look like the end.
    EXPECT_EQ(stream.read(), 255);
    EXPECT_EQ(stream.read(), -1);
}
