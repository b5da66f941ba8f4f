/*
 * Checks a stream that turns typed values into bytes, by writing to a RecordedOutput and comparing
 * what has arrived there. Outside a record the values go straight through. Between beginRecord and
 * endRecord they are held back, and endRecord sends length, type, content and checksum as one
 * block. The last test covers the order of these calls, a full device and a stream that has let go
 * of its output.
 */
#include "rq_core/io/BinaryOutputStream.h"

#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "util/Texts.h"
#include "util/Throws.h"

using namespace qel;

namespace {

// Takes int because values such as 0xE9 would be a narrowing error in a list of signed char; the
// iterator constructor converts them one by one.
std::string bytes(std::initializer_list<int> values)
{
    return std::string(values.begin(), values.end());
}

}

TEST(BinaryOutputStream, WritesTypedValues)
{
    // Integers and length prefixes go out with the highest byte first, but float and double with
    // the lowest first: 0.1f is 0x3DCCCCCD and arrives as CD CC CC 3D. The length of a wide string
    // counts units, not bytes.
    struct {
        void (*write)(BinaryOutputStream&);
        std::string expected;
    } const cases[] = {
        {[](auto& s) { s.writeBoolean(true); }, bytes({1})},
        {[](auto& s) { s.writeChar('\xE9'); }, bytes({0xE9})},
        {[](auto& s) { s.writeByte(7); }, bytes({7})},
        {[](auto& s) { s.writeWideChar(0x20AC); }, bytes({0x20, 0xAC})},
        {[](auto& s) { s.writeWord(0x0102); }, bytes({1, 2})},
        {[](auto& s) { s.writeDword(0xDEADBEEF); }, bytes({0xDE, 0xAD, 0xBE, 0xEF})},
        {[](auto& s) { s.writeQword(0x0102030405060708); }, bytes({1, 2, 3, 4, 5, 6, 7, 8})},
        {[](auto& s) { s.writeFloat(0.1f); }, bytes({0xCD, 0xCC, 0xCC, 0x3D})},
        {[](auto& s) { s.writeDouble(-0.1); }, bytes({0x9A, 0x99, 0x99, 0x99, 0x99, 0x99, 0xB9, 0xBF})},
        {[](auto& s) { s.writeString("abc", -1); }, bytes({0, 0, 0, 3, 'a', 'b', 'c'})},
        {[](auto& s) { s.writeString("a\0c", 3); }, bytes({0, 0, 0, 3, 'a', 0, 'c'})},
        {[](auto& s) { s.writeString(nullptr, -1); }, bytes({0, 0, 0, 0})},
        {[](auto& s) { s.writeChars(Array<char>(2)); }, bytes({0, 0, 0, 2, 0, 0})},
        {[](auto& s) { s.writeWideString(units(u"a\u20AC"), -1); }, bytes({0, 0, 0, 2, 0, 'a', 0x20, 0xAC})},
        {[](auto& s) { s.writeWideString(units(u"\0a"), 2); }, bytes({0, 0, 0, 2, 0, 0, 0, 'a'})},
        {[](auto& s) { s.writeWideChars(Array<unsigned short>(0)); }, bytes({0, 0, 0, 0})},
    };
    for (auto const& c : cases) {
        // A new pair for each case lets bytesWritten start at zero. It includes the length prefix,
        // so "abc" counts 4 + 3 = 7.
        RecordedOutput output;
        BinaryOutputStream stream(output);
        c.write(stream);
        EXPECT_EQ(output.text, c.expected);
        EXPECT_EQ(stream.bytesWritten(), c.expected.size());
    }
}

TEST(BinaryOutputStream, FramesRecordsAsPNGFramesChunks)
{
    RecordedOutput output;
    BinaryOutputStream stream(output);
    stream.beginRecord("IHDR");
    stream.writeDword(1);
    stream.writeDword(1);
    writeText(stream, bytes({8, 6, 0, 0, 0})); // 8 bits, with colours and alpha
    // The length stands in front of the content and is known only at the end, so nothing may have
    // gone out yet.
    EXPECT_EQ(output.text, "");
    stream.endRecord();
    EXPECT_EQ(output.take(), bytes({0, 0, 0, 13, 'I', 'H', 'D', 'R', 0, 0, 0, 1, 0, 0, 0, 1, 8, 6, 0, 0, 0, 0x1F, 0x15, 0xC4, 0x89}));
    stream.beginRecord("IEND, and what stands behind the fourth character");
    stream.endRecord();
    EXPECT_EQ(output.take(), bytes({0, 0, 0, 0, 'I', 'E', 'N', 'D', 0xAE, 0x42, 0x60, 0x82}));
    // 25 is 4 bytes of length, 4 of type, 13 of content and 4 of checksum; an empty record still
    // takes 12.
    EXPECT_EQ(output.blocks, (std::vector{25, 12}));
    // Counts the content of the first record, 4 + 4 + 5, without the framing.
    EXPECT_EQ(stream.bytesWritten(), 13u);

    // A type that is too short is filled up with spaces to four characters.
    stream.beginRecord("AB");
    stream.endRecord();
    EXPECT_EQ(output.text.substr(4, 4), "AB  ");
}

TEST(BinaryOutputStream, InsistsOnTheOrderOfRecords)
{
    RecordedOutput output;
    BinaryOutputStream stream(output);
    expectException(15, "A record has not been started", [&] { stream.endRecord(); });
    expectException(15, "The record type must not be empty", [&] { stream.beginRecord(""); });
    stream.beginRecord("ABCD");
    expectException(
        15, "A record has already been started. Call endRecord before calling beginRecord again", [&] { stream.beginRecord("EFGH"); });
    output.isFull = true;
    expectException(28, "No space left on device", [&] { stream.endRecord(); });
    output.isFull = false;
    // The failed endRecord has ended its record all the same: a new one can begin, and nothing of
    // "ABCD" turns up in front of it.
    stream.beginRecord("EFGH");
    stream.endRecord();
    EXPECT_EQ(output.take().substr(4, 4), "EFGH");

    // Without a stream below, everything is dropped.
    stream.beginRecord("ABCD");
    // Lets go of the output without closing it, even in the middle of a record.
    stream.close();
    EXPECT_EQ(output.closed, 0);
    stream.endRecord();
    stream.writeDword(5);
    stream.flush();
    // What was written in between is not made up for: just the "x" arrives.
    stream.setOutputStream(&output);
    stream.writeByte('x');
    EXPECT_EQ(output.text, "x");
    output.close();
    expectException(257, "Flushed after close()", [&] { stream.close(); });
    stream.close(); // it has no stream any more, though flushing that failed
}
