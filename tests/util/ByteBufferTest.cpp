/*
 * Exercises ByteBuffer through its position, limit, capacity and mark. Values are written and read
 * back both at the moving position and at given places, and random writes are compared with a
 * plain vector. The other tests cover the refusals and who owns the memory: a buffer over a raw
 * pointer moves to an array of its own when it grows, while one over an Array can't be resized.
 */
#include "rq_core/util/ByteBuffer.h"

#include "util/Throws.h"

#include <functional>
#include <random>
#include <vector>

using namespace qel;

namespace {

using Bytes = std::vector<unsigned char>;

constexpr unsigned char BYTE = 0xAB;

/// What lies between the start and the limit.
Bytes contentOf(ByteBuffer const& buffer)
{
    // Starts at the front of the array whatever the position is, so it can be called in the middle
    // of writing.
    return Bytes(buffer.array().begin(), buffer.array().begin() + buffer.limit());
}

}

TEST(ByteBuffer, PutsIntegersInItsOrderAndFloatsLittleEndian)
{
    // Both rows end with the same 12 bytes, as the order applies to integers alone: 1.0f is
    // 0x3F800000 and -1.5 is 0xBFF8000000000000, each with its lowest byte first.
    struct {
        int order;
        Bytes bytes;
    } const cases[] = {
        {ByteBuffer::ORDER_BIG_ENDIAN, {0xAB, 1, 2, 1, 2, 3, 4, 1, 2, 3, 4, 5, 6, 7, 8, 0, 0, 0x80, 0x3F, 0, 0, 0, 0, 0, 0, 0xF8, 0xBF}},
        {ByteBuffer::ORDER_LITTLE_ENDIAN, {0xAB, 2, 1, 4, 3, 2, 1, 8, 7, 6, 5, 4, 3, 2, 1, 0, 0, 0x80, 0x3F, 0, 0, 0, 0, 0, 0, 0xF8, 0xBF}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.order);
        ByteBuffer buffer;
        buffer.order(c.order);
        buffer.put(BYTE).putWord(0x0102).putDword(0x01020304).putQword(0x0102030405060708).putFloat(1).putDouble(-1.5);
        EXPECT_EQ(contentOf(buffer), c.bytes);
        // Sets the limit to the end of what was written and the position to 0; without it the
        // reads would start behind the data.
        buffer.flip();
        EXPECT_EQ(buffer.get(), BYTE);
        EXPECT_EQ(buffer.getWord(), 0x0102);
        EXPECT_EQ(buffer.getDword(), 0x01020304u);
        EXPECT_EQ(buffer.getQword(), 0x0102030405060708u);
        EXPECT_EQ(buffer.getFloat(), 1);
        EXPECT_EQ(buffer.getDouble(), -1.5);
        EXPECT_EQ(buffer.remaining(), 0);

        ByteBuffer placed;
        placed.order(c.order);
        // Writes from the back to the front. The first call raises the limit to 19 + 8 = 27, and
        // the others fill the gap before it. Writing at a given place doesn't move the position.
        placed.putDouble(19, -1.5).putFloat(15, 1).putQword(7, 0x0102030405060708).putDword(3, 0x01020304).putWord(1, 0x0102).put(0, BYTE);
        EXPECT_EQ(contentOf(placed), c.bytes);
        EXPECT_EQ(placed.position(), 0);
        EXPECT_EQ(placed.get(0), BYTE);
        EXPECT_EQ(placed.getWord(1), 0x0102);
        EXPECT_EQ(placed.getDword(3), 0x01020304u);
        EXPECT_EQ(placed.getQword(7), 0x0102030405060708u);
        EXPECT_EQ(placed.getFloat(15), 1);
        EXPECT_EQ(placed.getDouble(19), -1.5);
    }
}

TEST(ByteBuffer, PutsPlainNumbersAsBytes)
{
    ByteBuffer buffer;
    // Values wider than a byte are cut to their low one, so 0x109 becomes 9. The indexes come as
    // int, unsigned int and size_t to show that each type finds the method that takes a place and
    // a byte.
    buffer.put(0, 7).put(1u, 8u).put(sizeof(short), 0x109);
    EXPECT_EQ(contentOf(buffer), (Bytes{7, 8, 9}));
}

TEST(ByteBuffer, GrowsInItsOwnSteps)
{
    // The capacities here are the smallest powers of two from 1024 on that hold what is needed:
    // 3000 bytes take 4096, not 3072.
    struct {
        int needed;
        int capacity;
    } const cases[]
        = {{0, 0}, {1, 1024}, {1024, 1024}, {1025, 2048}, {3000, 4096}, {0x100000, 0x100000}, {0x100001, 0x200000}, {0x300001, 0x400000}};
    for (auto const& c : cases) {
        ByteBuffer buffer;
        buffer.insureSize(c.needed);
        EXPECT_EQ(buffer.capacity(), c.capacity);
        // The limit follows the requested size and not the larger capacity.
        EXPECT_EQ(buffer.limit(), c.needed);
    }
}

TEST(ByteBuffer, HoldsWhatWasWritten)
{
    std::mt19937 random(5);
    for (int round = 0; round < 30; ++round) {
        ByteBuffer buffer;
        Bytes expected;
        for (int step = 0; step < 100; ++step) {
            // The place may be the very end but not behind it, so a write overlaps or appends and
            // never leaves a gap.
            std::size_t const place = random() % (expected.size() + 1);
            std::size_t count = random() % 200;
            buffer.position(static_cast<int>(place));
            Bytes source(count);
            std::generate(source.begin(), source.end(), std::ref(random));
            switch (random() % 3) {
            case 0:
                buffer.put(source.data(), static_cast<int>(count));
                break;
            case 1: {
                ByteBuffer other(source.data(), static_cast<int>(count));
                buffer.put(other);
                // Putting a buffer uses it up: its position moves to its limit.
                EXPECT_EQ(other.remaining(), 0);
                break;
            }
            default: // from its own start: when it grows, the source moves
                count = std::min(count, expected.size());
                // The expected bytes are taken before the call, since the target may overlap the
                // front of the buffer that is being copied.
                source.assign(expected.begin(), expected.begin() + static_cast<std::ptrdiff_t>(count));
                buffer.put(buffer.array(), 0, static_cast<int>(count));
            }
            EXPECT_EQ(buffer.position(), static_cast<int>(place + count));
            // Writing in the middle must not shorten the content, so the old size stays if it is
            // larger.
            expected.resize(std::max(expected.size(), place + count));
            std::copy(source.begin(), source.end(), expected.begin() + static_cast<std::ptrdiff_t>(place));
        }
        ASSERT_EQ(contentOf(buffer), expected);
    }
}

TEST(ByteBuffer, ReadsNothingBehindTheLimit)
{
    ByteBuffer buffer(5);
    // Three of the five bytes remain, one too few for getDword().
    buffer.position(2);
    Array<unsigned char> array(4);
    char const* const limit = "ByteBuffer: exceeded buffer limit";
    char const* const index = "Buffer.contentsAt[]: Index out of range";
    expectException(137, limit, [&] { buffer.getDword(); });
    expectException(137, limit, [&] { buffer.getWord(4); });
    // An end computed as place plus size would overflow here; the call must still report the
    // limit.
    expectException(137, limit, [&] { buffer.get(INT_MAX); });
    expectException(137, limit, [&] { buffer.get(array, 0, 4); });
    expectException(137, index, [&] { buffer.get(-1); });
    expectException(137, index, [&] { buffer.contentsAt(5); });
    expectException(15, "ByteBuffer: offset must be >= 0", [&] { buffer.get(array, -1, 3); });
    // Offset 2 plus 3 bytes makes 5, but the array has 4 places. A negative count gets the same
    // message.
    expectException(137, "ByteBuffer: exceeded array size", [&] { buffer.get(array, 2, 3); });
    expectException(137, "ByteBuffer: exceeded array size", [&] { buffer.get(array, 0, -1); });
    // The refused reads must not have moved the position.
    EXPECT_EQ(buffer.position(), 2);
    buffer.get(array, 1, 3);
    EXPECT_EQ(buffer.position(), 5);
}

TEST(ByteBuffer, WritesNothingOutsideItsArray)
{
    ByteBuffer buffer;
    char const* const limit = "ByteBuffer: exceeded buffer limit";
    expectException(137, "Buffer.contentsAt[]: Index out of range", [&] { buffer.put(-1, BYTE); });
    // The end would lie beyond INT_MAX, so the call has to be refused before any room is made.
    expectException(137, limit, [&] { buffer.putWord(INT_MAX, 1); });
    expectException(137, "ByteBuffer: exceeded array size", [&] { buffer.put(&BYTE, -1); });
    EXPECT_EQ(buffer.capacity(), 0);

    // Room is made before the source is looked at.
    Array<unsigned char> const source(4);
    expectException(137, "ByteBuffer: exceeded array size", [&] { buffer.put(source, 2, 3); });
    expectException(15, "ByteBuffer: offset must be >= 0", [&] { buffer.put(source, -1, 3); });
    // The first refused call had already made room for its 3 bytes, which raised the limit; the
    // position didn't move.
    EXPECT_EQ(buffer.limit(), 3);
    EXPECT_EQ(buffer.position(), 0);
    // After one byte the position is 1, and 1 + INT_MAX doesn't fit into an int.
    expectException(137, limit, [&] { buffer.put(BYTE).put(source, 0, INT_MAX); });
}

TEST(ByteBuffer, LeavesTheCallersMemoryToTheCaller)
{
    unsigned char bytes[] = {1, 2};
    ByteBuffer buffer(bytes, 2);
    // The first two bytes go into the caller's memory. The third needs more room, so the buffer
    // moves to its own array, and the change to 10 below no longer reaches the caller.
    buffer.put(7).put(8).put(9);
    buffer.contentsAt(0) = 10;
    EXPECT_EQ(bytes[0], 7);
    EXPECT_EQ(bytes[1], 8);
    EXPECT_EQ(contentOf(buffer), (Bytes{10, 8, 9}));

    Array<unsigned char> array(bytes, 2);
    ByteBuffer reader(array);
    EXPECT_EQ(reader.get(), 7);
    char const* const fixed = "Can't resize a fixed value Buffer";
    // The ban on resizing is checked before anything else, so even a negative index or a size of 0
    // gives this message.
    expectException(18, fixed, [&] { reader.put(0); });
    expectException(18, fixed, [&] { reader.put(-1, BYTE); });
    expectException(18, fixed, [&] { reader.put(buffer); });
    expectException(18, fixed, [&] { reader.insureSize(0); });
    // The copy goes on at the reader's position of 1, so the 5 lands behind the 7.
    EXPECT_EQ(ByteBuffer(reader).put(5).get(0), 7); // a copy has an array of its own
    EXPECT_EQ(bytes[1], 8);
}

TEST(ByteBuffer, RemembersPlaces)
{
    ByteBuffer buffer(10);
    expectException(147, "Buffer: no mark is set", [&] { buffer.reset(); });
    buffer.position(4);
    buffer.mark();
    // Places behind the limit are cut to it, here to 10, and negative ones to 0.
    buffer.position(20);
    EXPECT_EQ(buffer.position(), 10);
    buffer.reset();
    EXPECT_EQ(buffer.position(), 4);
    buffer.position(-1);
    EXPECT_EQ(buffer.position(), 0);
    // Moving to 0, before the mark at 4, dropped the mark.
    EXPECT_THROW(buffer.reset(), Exception);

    buffer.position(6);
    // Lowering the limit pulls the position down with it, from 6 to 3.
    buffer.limit(3);
    EXPECT_EQ(buffer.position(), 3);
    buffer.flip();
    EXPECT_EQ(buffer.remaining(), 3);
    // Brings the limit back to the capacity, not to what it was before.
    buffer.clear();
    EXPECT_EQ(buffer.remaining(), 10);
}

TEST(ByteBuffer, EqualsByLimitAndWholeArray)
{
    ByteBuffer const a(5);
    ByteBuffer b(5);
    EXPECT_TRUE(a.equals(b));
    b.limit(4);
    EXPECT_FALSE(a.equals(b));
    // Raises the limit to 5 again, so now it is the last byte that makes the difference.
    b.put(4, BYTE);
    EXPECT_FALSE(a.equals(b));

    ByteBuffer grown;
    grown.insureSize(5);
    EXPECT_FALSE(a.equals(grown)); // same content, other capacity
    // With nothing before the limit, the capacities of 1024 and 0 no longer matter.
    grown.limit(0);
    EXPECT_TRUE(grown.equals(ByteBuffer()));
    EXPECT_FALSE(a.equals(Array<unsigned char>(5)));
}
