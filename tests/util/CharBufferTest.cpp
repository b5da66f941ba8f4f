/*
 * Checks CharBuffer, a buffer of 16-bit units: put() stays within the limit while append() may
 * enlarge the buffer. Copies in and out, conversion to text and the message for each kind of wrong
 * place are covered as well.
 */
#include "rq_core/util/CharBuffer.h"

#include "util/Texts.h"
#include "util/Throws.h"

using namespace qel;

TEST(CharBuffer, GrowsOnlyByAppending)
{
    char const* const limit = "CharBuffer: exceeded buffer limit";
    CharBuffer buffer(3);
    // A unit that doesn't fit into 8 bits shows as "?" in the text.
    buffer.put('A').put(0x263A).put(0);
    EXPECT_STREQ(buffer.toString().value(), "A?");
    expectException(137, limit, [&] { buffer.put('B'); });
    expectException(137, limit, [&] { buffer.put(WString("B")); });
    expectException(137, limit, [&] { buffer.get(); });
    EXPECT_EQ(buffer.capacity(), 3);

    buffer.append(0xE9);
    EXPECT_EQ(buffer.capacity(), 1024);
    // append() writes behind the old limit without moving the position, so get() finds the new
    // unit at once. The zero unit before it doesn't appear in the text below.
    EXPECT_EQ(buffer.position(), 3);
    EXPECT_EQ(buffer.get(), 0xE9);
    buffer.limit(1);
    EXPECT_STREQ(buffer.toString().value(), "A?\xE9"); // the limit doesn't count here
}

TEST(CharBuffer, CopiesUnitsInAndOut)
{
    CharBuffer buffer(8);
    buffer.put(WString("abcd"));
    CharBuffer source(buffer);
    source.flip();
    buffer.put(source);
    EXPECT_EQ(source.remaining(), 0);
    EXPECT_EQ(buffer.remaining(), 0);

    Array<unsigned short> array(6);
    buffer.position(3);
    // Copies "dabc" to places 1 to 4 of the array and leaves a zero at place 0.
    buffer.get(array, 1, 4);
    EXPECT_EQ(buffer.position(), 7);
    buffer.position(0);
    // The buffer now holds a zero, "da" and "dabcd", with the position at 3. The conversion starts
    // there and replaces the old text.
    buffer.put(array, 0, 3);

    WString text("old");
    buffer.toString(text);
    EXPECT_EQ(textOf(text), u"dabcd");
    buffer.position(0);
    buffer.toString(text);
    EXPECT_EQ(textOf(text), u""); // it begins with a zero unit
}

TEST(CharBuffer, ChecksPlaces)
{
    Array<unsigned short> units(4);
    CharBuffer buffer(units);
    buffer.put(1, 'x'); // no growth, so the caller's array will do
    EXPECT_EQ(units[1], 'x');
    expectException(18, "Can't resize a fixed value Buffer", [&] { buffer.append('x'); });
    expectException(137, "CharBuffer: exceeded buffer limit", [&] { buffer.get(4); });
    // A negative place passes the buffer's own limit check and is caught by the array, hence the
    // other message.
    expectException(137, "Array.get(): requested index is out of range", [&] { buffer.get(-1); });
    expectException(137, "Array.set: requested index is out of range", [&] { buffer.put(-1, 'x'); });
    expectException(137, "CharBuffer: exceeded buffer limit", [&] { buffer.put(units, 0, 5); });
    expectException(15, "CharBuffer: offset must be >= 0", [&] { buffer.put(units, -1, 1); });
    expectException(137, "CharBuffer: exceeded array size", [&] { buffer.get(units, 1, 4); });
    expectException(137, "CharBuffer: exceeded array size", [&] { buffer.put(units, 0, -1); });
}
