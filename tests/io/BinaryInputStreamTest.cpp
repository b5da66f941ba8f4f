/*
 * Checks the reading of typed values, checksummed records and strings with a stored length. The
 * helpers written(), record() and stored() make the input with a BinaryOutputStream, and
 * PiecewiseInput hands it out in portions of a given size. A record is opened with beginRecord(),
 * which checks it as a whole, read like a stream of its own and closed with endRecord(). With
 * damaged or shortened input, the tests compare the exceptions and what the stream has consumed.
 */
#include "rq_core/io/BinaryInputStream.h"

#include "io/PiecewiseInput.h"
#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/File.h"
#include "rq_core/io/FileStreams.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"

using namespace qel;

namespace {

/// What `write` writes onto a BinaryOutputStream.
template<typename Write>
std::string written(Write write)
{
    RecordedOutput output;
    BinaryOutputStream stream(output);
    write(stream);
    return output.text;
}

std::string record(char const* type, std::string const& payload)
{
    return written([&](BinaryOutputStream& stream) {
        stream.beginRecord(type);
        writeText(stream, payload);
        stream.endRecord();
    });
}

/// A stored text that says it has `length` characters.
std::string stored(unsigned int length, std::string const& text)
{
    // The length is not compared with the text, so strings that end early or have bytes behind
    // them can be made.
    return written([&](BinaryOutputStream& stream) { stream.writeDword(length); }) + text;
}

template<typename Value>
void expectValue(BinaryInputStream& stream, bool (BinaryInputStream::*read)(Value*), Value expected)
{
    // Starts as zero, unlike the expected values, so a read that reports success without storing
    // anything is noticed.
    Value value{};
    EXPECT_TRUE((stream.*read)(&value));
    EXPECT_EQ(value, expected);
}

}

TEST(BinaryInputStream, ReadsTypedValuesHoweverTheyArrive)
{
    std::string const data = written([](BinaryOutputStream& stream) {
        stream.writeByte(9);
        stream.writeChar('\xE9');
        stream.writeByte(0xE9);
        stream.writeWideChar(0x20AC);
        // This pattern and the longer ones are written twice and read back unsigned and signed:
        // 0xFFFE as 65534 and as -2.
        stream.writeWord(0xFFFE);
        stream.writeWord(0xFFFE);
        stream.writeDword(0xFFFFFFFE);
        stream.writeDword(0xFFFFFFFE);
        stream.writeQword(0xFFFFFFFFFFFFFFFE);
        stream.writeQword(0xFFFFFFFFFFFFFFFE);
        stream.writeFloat(0.1f);
        stream.writeDouble(-0.1);
        stream.writeByte(1);
    });
    // With portions of 1 or 3 bytes the longer values arrive in pieces and have to be put
    // together.
    for (int portion : {1, 3, INT_MAX}) {
        PiecewiseInput input(data, portion);
        BinaryInputStream stream(input);
        expectValue(stream, &BinaryInputStream::readBoolean, true);
        expectValue(stream, &BinaryInputStream::readChar, '\xE9');
        expectValue<unsigned char>(stream, &BinaryInputStream::readByte, 0xE9);
        expectValue<unsigned short>(stream, &BinaryInputStream::readWideChar, 0x20AC);
        expectValue<unsigned short>(stream, &BinaryInputStream::readWord, 0xFFFE);
        expectValue<short>(stream, &BinaryInputStream::readShort, -2);
        expectValue(stream, &BinaryInputStream::readDword, 0xFFFFFFFE);
        expectValue(stream, &BinaryInputStream::readLong, -2);
        expectValue(stream, &BinaryInputStream::readUlongLong, 0xFFFFFFFFFFFFFFFEull);
        expectValue(stream, &BinaryInputStream::readLongLong, -2ll);
        expectValue(stream, &BinaryInputStream::readFloat, 0.1f);
        expectValue(stream, &BinaryInputStream::readDouble, -0.1);
        int value = 5;
        EXPECT_FALSE(stream.readLong(&value)); // only one byte is left
        EXPECT_EQ(value, 5);
    }
}

TEST(BinaryInputStream, ReadsRecords)
{
    std::string const big(0x1000000 + 100, 'x');
    PiecewiseInput input(record("ABCD", "123456") + record("ABEF", big) + record("AB", "") + record(" x", "") + "rest");
    BinaryInputStream stream(input);
    EXPECT_EQ(stream.registerRecordType("ABCD", 3), -1);
    EXPECT_EQ(stream.registerRecordType("ABEF", 4), -1);
    // Registering a type again replaces its number and returns the former one; -1 means there was
    // none.
    EXPECT_EQ(stream.registerRecordType("ABCD", 5), 3);

    ASSERT_TRUE(stream.beginRecord(5));
    EXPECT_EQ(input.reads, 2);
    EXPECT_STREQ(stream.recordType(), "ABCD");
    EXPECT_EQ(stream.recordLength(), 6);
    // The characters 1234 read as a number with the highest byte first.
    expectValue(stream, &BinaryInputStream::readDword, 0x31323334u);
    // Two bytes of payload are left; the 4 bytes of checksum behind them are not counted.
    EXPECT_EQ(stream.available(), 2);
    int value;
    expectException(137, "ByteBuffer: exceeded buffer limit", [&] { stream.readLong(&value); }); // half of it would be checksum
    // The refused readLong() took nothing, so the characters 56 are still there.
    expectValue<unsigned short>(stream, &BinaryInputStream::readWord, 0x3536);
    EXPECT_EQ(stream.available(), 0);
    EXPECT_TRUE(stream.readLong(&value)); // the checksum
    EXPECT_FALSE(stream.readLong(&value));
    EXPECT_EQ(stream.read(), -1);
    stream.endRecord();
    EXPECT_STREQ(stream.recordType(), "");
    EXPECT_EQ(stream.recordTypeId(), -1);

    ASSERT_TRUE(stream.beginRecord());
    EXPECT_EQ(stream.recordTypeId(), 4);
    EXPECT_EQ(stream.skip(0x1000000), 0x1000000);
    std::string end(100, ' ');
    EXPECT_EQ(stream.read(reinterpret_cast<unsigned char*>(end.data()), 100), 100);
    EXPECT_EQ(end, std::string(100, 'x'));
    // Only the 4 bytes of checksum are left, and skipping stays within the record.
    EXPECT_EQ(stream.skip(100), 4);
    stream.endRecord();

    // The record is open in spite of the exception, so its type can be asked and endRecord() is
    // still due. The short type AB was filled up with blanks.
    expectException(9, "Expected record not found", [&] { stream.beginRecord(4); });
    EXPECT_STREQ(stream.recordType(), "AB  ");
    stream.endRecord();
    ASSERT_TRUE(stream.beginRecord());
    EXPECT_EQ(stream.recordTypeId(), -1);
    stream.endRecord();
    EXPECT_EQ(stream.read(), 'r');
}

TEST(BinaryInputStream, RefusesDamagedRecords)
{
    std::string const good = record("ABCD", "123456");
    char const* const truncated = "Stream appears to be truncated";
    // The record is cut at each length from 0 to one byte short of the whole. The failure leaves
    // no record open, hence the second exception.
    for (std::size_t size = 0; size < good.size(); ++size) {
        PiecewiseInput input(good.substr(0, size), 5);
        BinaryInputStream stream(input);
        expectException(9, truncated, [&] { stream.beginRecord(); });
        expectException(15, "A record has not been started", [&] { stream.endRecord(); });
    }
    // The first 4 bytes hold the length and are left out, because a wrong length need not end in
    // this message. From there on, one flipped bit must be noticed in the type, the payload and
    // the checksum itself.
    for (std::size_t place = 4; place < good.size(); ++place) {
        std::string damaged = good;
        damaged[place] ^= 0x10;
        PiecewiseInput input(damaged);
        BinaryInputStream stream(input);
        expectException(9, "Stream appears to be corrupted", [&] { stream.beginRecord(); });
    }
    // Two lengths at the limit: 0x7FFFFFF3 is accepted and the input then found too short, while
    // 0x7FFFFFF4 is refused at once.
    PiecewiseInput input(stored(0x7FFFFFF3, "and nearly nothing") + stored(0x7FFFFFF4, "ABCD"));
    BinaryInputStream stream(input);
    expectException(9, truncated, [&] { stream.beginRecord(); });
    // The second item begins after 4 bytes of length and 18 of text.
    input.position = 22;
    expectException(137, "Buffer.contentsAt[]: Index out of range", [&] { stream.beginRecord(); });
    // Only the length had been taken from the input when it was refused.
    EXPECT_EQ(stream.read(), 'A');
    stream.close();
    EXPECT_FALSE(stream.beginRecord());
}

TEST(BinaryInputStream, RegistersTypesOfFourLettersOrDigits)
{
    BinaryInputStream stream;
    char const* const length = "Record type string must be exactly 4 characters long";
    char const* const character = "Invalid character in record type string";
    expectException(15, length, [&] { stream.registerRecordType("ABC", 1); });
    expectException(15, length, [&] { stream.registerRecordType("ABCDE", 1); });
    expectException(15, character, [&] { stream.registerRecordType("AB-D", 1); });
    // The colon comes right after 9 in ASCII and tests the upper edge of the digits.
    expectException(15, character, [&] { stream.registerRecordType("ABC:", 1); });
}

TEST(BinaryInputStream, ReadsStrings)
{
    // The result is the stored length, not the number of characters copied. In the case "cut", 20
    // characters meet a buffer of 10: 9 are copied and a zero is added, the other 11 are skipped,
    // and the position is 4 + 20 = 24. Above 16,384 nothing is copied or skipped, which the caller
    // can tell by the result alone.
    struct {
        char const* reason;
        std::string data;
        int size; // of the buffer
        int result;
        std::string text;
        std::size_t position;
    } const cases[] = {
        {"fits", stored(3, "abcd"), 4, 3, "abc", 7},
        {"cut", stored(20, "12345678901234567890"), 10, 20, "123456789", 24},
        {"no room at all", stored(3, "abcd"), 0, 3, "unchanged", 7},
        {"empty", stored(0, "abcd"), 10, 0, "unchanged", 4},
        {"no length", "abc", 10, 0, "unchanged", 3},
        {"as long as it may be", stored(16'384, std::string(16'384, 'x')), 2, 16'384, "x", 16'388},
        {"too long: left in the stream", stored(16'385, std::string(16'385, 'x')), 2, 16'385, "unchanged", 4},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.reason);
        PiecewiseInput input(c.data, 1000);
        BinaryInputStream stream(input);
        char buffer[10] = "unchanged";
        EXPECT_EQ(stream.readString(buffer, c.size), c.result);
        EXPECT_EQ(buffer, c.text);
        EXPECT_EQ(input.position, c.position);

        input.position = 0;
        String text("unchanged");
        EXPECT_EQ(stream.readString(text), c.result);
        // Without a length, or with one of 0 or above the limit, the String keeps its content.
        bool const isRead = c.result > 0 && c.result <= 16'384;
        EXPECT_EQ(textOf(text), isRead ? c.data.substr(4, static_cast<std::size_t>(c.result)) : "unchanged");
        EXPECT_EQ(input.position, c.position);
    }
}

TEST(BinaryInputStream, ReadsWideStrings)
{
    // More than the 16,384 characters that readString() accepts; that limit does not hold for wide
    // strings.
    std::u16string expected(20'000, u'\u20AC');
    // A zero inside must not end the string, because the stored length counts.
    expected[5] = 0;
    // The odd portion of 9999 bytes splits a character of 2 bytes between two reads.
    PiecewiseInput input(written([&](BinaryOutputStream& stream) { stream.writeWideString(units(expected.data()), 20'000); }) + "x", 9999);
    BinaryInputStream stream(input);
    WString text;
    EXPECT_EQ(stream.readWideString(text), 20'000);
    EXPECT_EQ(textOf(text), expected);
    EXPECT_EQ(stream.read(), 'x');

    unsigned short buffer[8] = {};
    // With no room or too little, the whole string is still consumed, so that x comes next.
    for (int size : {0, 8}) {
        input.position = 0;
        EXPECT_EQ(stream.readWideString(buffer, size), 20'000);
        EXPECT_EQ(stream.read(), 'x');
    }
    EXPECT_EQ(std::u16string(buffer, buffer + 8), expected.substr(0, 7) + u'\0');
}

TEST(BinaryInputStream, SaysWhenAStringEndsEarly)
{
    char const* const message = "Failed to read entire string from input";
    char buffer[100];
    unsigned short wideBuffer[100];
    String text("unchanged");
    WString wideText("unchanged");
    PiecewiseInput input("");
    BinaryInputStream stream(input);
    auto const readFrom = [&](std::string data, auto read) {
        input.bytes = data;
        input.position = 0;
        expectException(1029, message, read);
    };
    readFrom(stored(5, "abc"), [&] { stream.readString(buffer, 100); });
    readFrom(stored(5, "abc"), [&] { stream.readString(buffer, 2); }); // what is skipped must be there too
    readFrom(stored(5, "abc"), [&] { stream.readString(text); });
    // Doubled to bytes, this length no longer fits into an int, and yet the missing input has to
    // be reported.
    readFrom(stored(0x7FFFFFFF, "abc"), [&] { stream.readWideString(wideBuffer, 100); });
    // 25,000 characters do arrive before the input ends, but wideText must not show them.
    readFrom(stored(0x7FFFFFFF, std::string(50'000, 'x')), [&] { stream.readWideString(wideText); });
    EXPECT_STREQ(text.value(), "unchanged");
    EXPECT_TRUE(wideText.equals("unchanged"));

    // Where one can skip beyond the end
    ScratchDirectory const directory;
    FileInputStream file(File(directory.write("file", stored(5, "abc")).c_str()));
    stream.setInputStream(&file);
    // One character is copied and four are to be skipped, of which only two exist.
    expectException(1029, message, [&] { stream.readString(buffer, 2); });
    input = PiecewiseInput(record("ABCD", stored(5, "abc")));
    stream.setInputStream(&input);
    stream.beginRecord();
    expectException(137, "ByteBuffer: exceeded buffer limit", [&] { stream.readString(buffer, 2); }); // there is only checksum
}

TEST(BinaryInputStream, MovesAboutInASeekableStream)
{
    PiecewiseInput input("0123456789");
    BinaryInputStream stream(input);
    EXPECT_EQ(stream.length(), 10u);
    EXPECT_EQ(stream.seekFromStart(4), 4u);
    EXPECT_EQ(stream.seekFromCurrent(-1), 3u);
    // Counts back from the end: 10 - 2 = 8.
    EXPECT_EQ(stream.seekFromEnd(2), 8u);
    EXPECT_EQ(stream.tell(), 8u);
    EXPECT_EQ(stream.read(), '8');
    // Handed over as a plain InputStream, the same object no longer counts as seekable.
    stream.setInputStream(static_cast<InputStream*>(&input));
    expectException(147, "Stream is not seekable", [&] { stream.tell(); });
    // Closing only lets go of the input, which belongs to the caller and stays open, as the last
    // check shows. After that, seeking answers 0 and reading -1.
    stream.close();
    EXPECT_EQ(stream.seekFromStart(4), 0u);
    EXPECT_EQ(stream.read(), -1);
    EXPECT_EQ(stream.available(), 0);
    EXPECT_EQ(input.closed, 0);
}
