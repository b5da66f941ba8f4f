/*
 * Exercises three streams that work in memory: one that gathers bytes in a growing buffer, one
 * that reads a given block, and one that appends to a String. The size of the output buffer counts
 * a closing zero behind the data, so what contents() returns ends with that zero, even for an
 * empty stream.
 */
#include "rq_core/io/MemoryStreams.h"

#include "io/WriteText.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <new>

using namespace std::string_literals;

namespace {

std::string contents(qel::DataBufferOutputStream& stream)
{
    return std::string(reinterpret_cast<char const*>(stream.dataBuffer()), stream.dataBufferSize());
}

}

TEST(DataBufferOutputStream, GrowsAndEndsWithAZeroThatIsNoData)
{
    for (unsigned int const capacity : {0, 1, 16, 1000}) {
        SCOPED_TRACE(capacity);
        qel::DataBufferOutputStream stream(capacity);
        EXPECT_EQ(contents(stream), "\0"s);
        writeText(stream, "abc");
        EXPECT_EQ(contents(stream), "abc\0"s);
        // Only the low byte is written: 0x164 becomes 0x64, 'd'.
        stream.write(0x100 + 'd');
        // A negative length writes nothing, and the null pointer isn't followed.
        stream.write(nullptr, -1);
        EXPECT_EQ(contents(stream), "abcd\0"s);
        std::string const text(100, 'x');
        writeText(stream, text);
        EXPECT_EQ(contents(stream), "abcd" + text + '\0');
    }
}

TEST(DataBufferOutputStream, TakesItsOwnBytes)
{
    qel::DataBufferOutputStream stream(0);
    writeText(stream, "abc");
    for (int i = 0; i < 10; ++i) {
        std::string const before = contents(stream);
        // The source lies in the very buffer that has to grow, so the bytes must still be readable
        // if the buffer moves. The closing zero is passed as data here: a size of n becomes 2n,
        // from 4 bytes to 4096 after ten rounds.
        stream.write(stream.dataBuffer(), static_cast<int>(before.size()));
        EXPECT_TRUE(contents(stream) == before.substr(0, before.size() - 1) + before + '\0');
    }
}

TEST(DataBufferOutputStream, GoesOnEmptyWhenItWasMovedFrom)
{
    qel::DataBufferOutputStream first, second;
    writeText(first, "abc");
    writeText(second, "de");
    qel::DataBufferOutputStream taken(std::move(first));
    EXPECT_EQ(contents(taken), "abc\0"s);
    // The target already holds "abc", which must give way rather than be added to.
    taken = std::move(second);
    EXPECT_EQ(contents(taken), "de\0"s);
    for (qel::DataBufferOutputStream* const old : {&first, &second}) {
        EXPECT_EQ(contents(*old), "\0"s);
        writeText(*old, "f");
        EXPECT_EQ(contents(*old), "f\0"s);
    }
}

TEST(DataBufferOutputStream, RefusesWhatNoBufferHolds)
{
    qel::DataBufferOutputStream stream(16);
    writeText(stream, "abc");
    // 2^31 bytes are more than an int can count. The failed request must leave the data as it was.
    EXPECT_THROW(stream.insureCapacity(0x80000000), std::bad_alloc);
    EXPECT_EQ(contents(stream), "abc\0"s);
}

TEST(DataBufferInputStream, ReadsItsBlockToTheEnd)
{
    unsigned char const data[] = {'a', 0xFF, 'c'};
    unsigned char buffer[10];
    qel::DataBufferInputStream stream(data, 3);
    EXPECT_EQ(stream.skip(-4), 0);
    // A length of 0 gives 0 while bytes are left, but -1 at the end, as seen below. A negative
    // length gives -1 and takes nothing.
    EXPECT_EQ(stream.read(buffer, 0), 0);
    EXPECT_EQ(stream.read(buffer, -1), -1);
    EXPECT_EQ(stream.read(), 'a');
    // Must come as 255; as a signed char it would look like the -1 that marks the end.
    EXPECT_EQ(stream.read(), 0xFF);
    EXPECT_EQ(stream.available(), 1);
    EXPECT_EQ(stream.skip(5), 1);
    EXPECT_EQ(stream.read(), -1);
    EXPECT_EQ(stream.read(buffer, 0), -1);
    EXPECT_EQ(stream.skip(5), 0);

    stream.open(data + 1, 2);
    EXPECT_EQ(stream.read(buffer, 10), 2);
    EXPECT_EQ(buffer[1], 'c');
    EXPECT_EQ(stream.available(), 0);

    stream.open(data, 3);
    stream.close();
    EXPECT_EQ(stream.read(), -1);
    EXPECT_EQ(stream.dataBufferSize(), 0);
}

TEST(StringOutputStream, AppendsToItsOwnOrAnAttachedText)
{
    qel::StringOutputStream stream;
    writeText(stream, "own");
    EXPECT_EQ(textOf(stream.text()), "own");
    qel::String text("given ");
    stream.attach(text);
    writeText(stream, "a\0b"s);
    // A zero within a block is kept, as the one in "a\0b" shows, but a zero written by itself adds
    // nothing.
    stream.write(0);
    stream.write('c');
    stream.write(nullptr, 5);
    EXPECT_EQ(textOf(text), "given a\0bc"s);
    stream.detach();
    // What the stream held before attach() doesn't come back: "own" is gone.
    EXPECT_EQ(textOf(stream.text()), "");
    stream.write('d');
    stream.detach(); // nothing is attached: the text stays
    EXPECT_EQ(textOf(stream.text()), "d");
}
