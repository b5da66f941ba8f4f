/*
 * Runs bytes through Deflater and Inflater, which work on zlib streams, and compares what comes
 * back. Both are used alike: setInput() gives a block, then deflate() or inflate() fills one room
 * after another until needsInput() or finished() says stop. finish() tells the deflater that no
 * more input follows, and reset() starts a new stream. The helpers run these loops for the tests.
 */
#include "rq_core/util/Deflater.h"
#include "rq_core/util/Inflater.h"

#include "util/Throws.h"

#include <random>
#include <vector>

using namespace qel;

namespace {

using Bytes = std::vector<unsigned char>;

/// Text-like bytes: some repetition, some noise.
Bytes sample(std::mt19937& random, std::size_t size)
{
    Bytes bytes(size);
    // From byte 51 on, about seven in eight bytes repeat the one 50 places earlier, so there are
    // matches to find and literals between them.
    for (std::size_t i = 0; i < size; ++i)
        bytes[i] = i > 50 && random() % 8 ? bytes[i - 50] : static_cast<unsigned char>(random());
    return bytes;
}

/// Takes out what the deflater has, through rooms of `room` bytes.
void drain(Deflater& deflater, Bytes& out, int room)
{
    for (int count = -1; count != 0;) {
        // On the heap, so that the sanitiser sees it when zlib writes there later.
        Bytes part(static_cast<std::size_t>(room));
        count = deflater.deflate(part.data(), room);
        out.insert(out.end(), part.begin(), part.begin() + count);
    }
}

Bytes compressed(Deflater& deflater, Bytes const& bytes)
{
    Bytes out;
    deflater.setInput(bytes.data(), static_cast<int>(bytes.size()));
    // Without finish() before the drain, the stream would get no end and finished() would stay
    // false. The next use of the same deflater needs reset() first.
    deflater.finish();
    drain(deflater, out, 1000);
    EXPECT_TRUE(deflater.finished());
    return out;
}

/// Feeds the stream in blocks of `block` bytes and reads it through rooms of `room` bytes.
Bytes decompressed(Inflater& inflater, Bytes const& bytes, int block, int room)
{
    Bytes out;
    Bytes part(static_cast<std::size_t>(room));
    int const size = static_cast<int>(bytes.size());
    for (int i = 0; i < size && !inflater.finished(); i += block) {
        inflater.setInput(bytes.data() + i, std::min(block, size - i));
        // Both conditions are needed. needsInput() ends the loop when the block is used up; if
        // bytes follow the end of the stream, it stays false and only finished() ends it.
        while (!inflater.needsInput() && !inflater.finished()) {
            int const count = inflater.inflate(part.data(), room);
            out.insert(out.end(), part.begin(), part.begin() + count);
        }
    }
    return out;
}

}

TEST(Deflater, WritesWhatAnInflaterReads)
{
    std::mt19937 random(7);
    Inflater inflater;
    for (int level = Deflater::DEFAULT_COMPRESSION; level <= 9; ++level) {
        SCOPED_TRACE(level);
        Deflater deflater(level, true);
        Bytes const bytes = sample(random, random() % 100'000);
        Bytes const stream = compressed(deflater, bytes);
        EXPECT_EQ(decompressed(inflater, stream, 1 + static_cast<int>(random() % 999), 1 + static_cast<int>(random() % 3000)), bytes);
        EXPECT_TRUE(inflater.finished());
        EXPECT_EQ(deflater.getTotalIn(), bytes.size());
        EXPECT_EQ(inflater.getTotalOut(), bytes.size());
        EXPECT_EQ(deflater.getTotalOut(), stream.size());
        EXPECT_EQ(inflater.getTotalIn(), stream.size());
        EXPECT_EQ(inflater.getAdler(), deflater.getAdler());
        // The return values differ although both succeed: 1 from the inflater, 0 from the
        // deflater.
        EXPECT_EQ(inflater.reset(), 1);
        EXPECT_EQ(deflater.reset(), 0);
        EXPECT_EQ(compressed(deflater, bytes), stream);
    }
}

TEST(Deflater, WrapsOnRequest)
{
    Deflater wrapping(6, true);
    EXPECT_EQ(compressed(wrapping, {}), (Bytes{0x78, 0x9C, 3, 0, 0, 0, 0, 1}));
    Deflater raw(6, false);
    // Without the wrapping only the deflate data remains; the other form has two bytes before it
    // and a four-byte checksum after it.
    EXPECT_EQ(compressed(raw, {}), (Bytes{3, 0}));
    EXPECT_EQ(raw.deflate(nullptr, 0), 0);
}

TEST(Deflater, TakesNewSettingsInTheMiddle)
{
    std::mt19937 random(11);
    for (int round = 0; round < 30; ++round) {
        Deflater deflater(static_cast<int>(random() % 10), true);
        // The size must be a multiple of 6000, as the loop passes full blocks and would read past
        // the end otherwise.
        Bytes const bytes = sample(random, 60'000);
        Bytes stream;
        for (std::size_t i = 0; i < bytes.size(); i += 6000) {
            deflater.setInput(bytes.data() + i, 6000);
            while (!deflater.needsInput()) {
                // The buffer can be too small for what is waiting, so settings also change while
                // output is pending. Each pass has a new one, and no later call may write into an
                // old one.
                Bytes part(1 + random() % 3000);
                int const count = deflater.deflate(part.data(), static_cast<int>(part.size()));
                stream.insert(stream.end(), part.begin(), part.begin() + count);
                deflater.setLevel(static_cast<int>(random() % 10));
                deflater.setStrategy(static_cast<int>(random() % 4));
            }
        }
        deflater.finish();
        drain(deflater, stream, 500);
        Inflater inflater;
        ASSERT_EQ(decompressed(inflater, stream, 5000, 5000), bytes);

        // Level 9 and strategy 0 are set before reset(), and the stream afterwards has to equal
        // that of a new deflater: nothing of the many changes may remain.
        deflater.setLevel(9);
        deflater.setStrategy(0);
        deflater.reset();
        Deflater best(9, true);
        ASSERT_EQ(compressed(deflater, bytes), compressed(best, bytes));
    }
}

TEST(Deflater, WorksAgainAfterABadLevel)
{
    // The constructor takes the bad level without an exception; the error comes with the first
    // deflate(). A valid level and then reset() make the object usable.
    Deflater deflater(42, true);
    unsigned char out[100];
    expectException(18, "Deflater::deflate: An error occurred", [&] { deflater.deflate(out, 100); });
    deflater.setLevel(6);
    deflater.reset();
    EXPECT_EQ(compressed(deflater, {}).size(), 8u);
}

TEST(Deflater, KeepsToTheArraysItIsGiven)
{
    char const* const outside = "Array[]: requested index is out of range";
    Array<unsigned char> array(100);
    Deflater deflater(9, true);
    // The numbers are offset and length, and length -1 means up to the end. 101 lies past the end,
    // and 1 + 100 goes one byte over. A refused call must leave no input behind.
    expectException(137, outside, [&] { deflater.setInput(array, 101, -1); });
    expectException(137, outside, [&] { deflater.setInput(array, 1, 100); });
    EXPECT_TRUE(deflater.needsInput());
    deflater.setInput(Array<unsigned char>(0), 0, -1); // an empty file
    EXPECT_TRUE(deflater.needsInput());
    deflater.setInput(array, 40, -1);
    deflater.finish();
    expectException(137, outside, [&] { deflater.deflate(array, 50, 51); });
    // An output offset equal to the size is refused, though an empty input array was accepted at
    // offset 0.
    expectException(137, outside, [&] { deflater.deflate(array, 100, -1); });
    Array<unsigned char> out(100);
    int const count = deflater.deflate(out, 10, -1);
    EXPECT_EQ(deflater.getTotalIn(), 60u);

    Inflater inflater;
    expectException(137, outside, [&] { inflater.setInput(out, 50, 51); });
    inflater.setInput(out, 10, count);
    expectException(137, outside, [&] { inflater.inflate(array, -1, 5); });
    EXPECT_EQ(inflater.inflate(array, 50, 0), 0);
    // From 40 on there is room for exactly the 60 bytes that went in.
    EXPECT_EQ(inflater.inflate(array, 40, -1), 60);
}

TEST(Inflater, RefusesCorruptData)
{
    char const* const message = "Inflater::inflate: An error occurred";
    unsigned char out[100];
    Inflater inflater;
    EXPECT_EQ(inflater.inflate(out, 100), 0);
    unsigned char garbage[] = "garbage";
    inflater.setInput(garbage, 7);
    expectException(18, message, [&] { inflater.inflate(out, 100); });
    inflater.reset();
    EXPECT_EQ(decompressed(inflater, {0x78, 0x9C, 3, 0, 0, 0, 0, 1, 'x'}, 9, 9), Bytes());
    EXPECT_FALSE(inflater.needsInput()); // what follows the stream is left alone
}

TEST(Inflater, ReadsStreamsThatFollowEachOther)
{
    Deflater deflater(9, true);
    Bytes both = compressed(deflater, {1, 2});
    deflater.reset();
    Bytes const second = compressed(deflater, {3, 4});
    both.insert(both.end(), second.begin(), second.end());

    Bytes out(4);
    Inflater inflater;
    inflater.setInput(both.data(), static_cast<int>(both.size()));
    // There is room for 4, but inflate() stops at the end of the first stream. reset() keeps the
    // unread input, so the second is read without another setInput().
    EXPECT_EQ(inflater.inflate(out.data(), 4), 2);
    inflater.reset();
    EXPECT_EQ(inflater.inflate(out.data() + 2, 2), 2);
    EXPECT_EQ(out, (Bytes{1, 2, 3, 4}));
}

TEST(Inflater, AsksForTheDictionary)
{
    unsigned char const dictionary[] = "a dictionary of words";
    Deflater deflater(9, true);
    // Both sides must pass the same bytes, here with the terminating zero, since zlib puts a
    // checksum of the dictionary into the stream.
    EXPECT_EQ(deflater.setDictionary(dictionary, sizeof dictionary), 0);
    Bytes const text = {'w', 'o', 'r', 'd', 's'};
    Bytes const stream = compressed(deflater, text);

    Bytes out(5);
    Inflater inflater;
    inflater.setInput(stream.data(), static_cast<int>(stream.size()));
    // The missing dictionary shows up as the general error, and needsDictionary() tells it apart.
    // Afterwards setDictionary() is enough: inflating goes on without reset() or new input.
    expectException(18, "Inflater::inflate: An error occurred", [&] { inflater.inflate(out.data(), 5); });
    EXPECT_TRUE(inflater.needsDictionary());
    EXPECT_EQ(inflater.setDictionary(dictionary, sizeof dictionary), 0);
    EXPECT_EQ(inflater.inflate(out.data(), 5), 5);
    EXPECT_EQ(out, text);
}
