#include "rq_core/io/RandomAccessFile.h"

#include "io/ScratchFile.h"
#include "rq_core/io/IOException.h"
#include "rq_core/util/ArrayList.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <random>

using namespace std::string_literals;
using qel::File;
using qel::RandomAccessFile;

TEST(RandomAccessFile, OpensWithoutEmptying)
{
    ScratchDirectory const directory;
    File const file((directory / "file").c_str());
    std::string const failure = "Error opening file: fopen( \"" + directory / "file" + "\", rb )";
    expectException(7, failure.c_str(), [&] { RandomAccessFile(file, "r"); });
    for (char const* const mode : {"rw", "rws", "rwd"}) {
        RandomAccessFile stream(file, mode);
        EXPECT_EQ(stream.tell(), 0u);
        stream.seekFromEnd(0);
        writeText(stream, mode);
        EXPECT_TRUE(stream.file()->equals(file));
    }
    EXPECT_EQ(readFile(directory / "file"), "rwrwsrwd");
    EXPECT_EQ(RandomAccessFile(file.path(), "r").length(), 8u);

    RandomAccessFile stream;
    EXPECT_EQ(stream.file(), nullptr);
    expectException(257, "Invalid file handle", [&] { stream.read(); });
    expectException(15, "Invalid access mode in RandomAccessFile", [&] { stream.openFile(file, "w"); });
    expectException(15, "File is already open", [&] { stream.openFile(file, "r"); });
    expectException(15, "Invalid access mode in RandomAccessFile", [&] { RandomAccessFile(file, nullptr); });
    expectException(18, "Error opening file: fopen( \"/tmp\", rb+ )", [&] { RandomAccessFile(File("/tmp"), "rw"); });
}

TEST(RandomAccessFile, OpensTheVeryFileThatIsNamed)
{
    ScratchDirectory const directory;
    std::filesystem::create_directory(directory / "a");
    directory.write("a/b", "another");
    directory.write("a\\b");
    qel::OwningList<File> files;
    ASSERT_EQ(File(directory.path().c_str()).listFiles(files), 1);
    RandomAccessFile stream(*files.last(), "rw");
    writeText(stream, "text");
    stream.close();
    EXPECT_TRUE(stream.file()->equals(*files.last()));
    EXPECT_EQ(readFile(directory / "a\\b"), "text");
    EXPECT_EQ(readFile(directory / "a/b"), "another");
}

TEST(RandomAccessFile, WritesNumbersMostSignificantByteFirst)
{
    ScratchDirectory const directory;
    RandomAccessFile stream(File((directory / "file").c_str()), "rw");
    stream.writeBoolean(true);
    stream.writeByte(0xFE);
    stream.writeChar(0x1234);
    stream.writeShort(-2);
    stream.writeLong(-0x1234567);
    stream.writeLongLong(1);
    stream.writeFloat(1.5f);
    stream.writeDouble(-2);
    qel::WString const text(units(u"\u00E9\u20AC"));
    stream.writeBytes(text);
    stream.writeChars(text);
    stream.flush();
    EXPECT_EQ(readFile(directory / "file"),
        "\1\xFE\x12\x34\xFF\xFE\xFE\xDC\xBA\x99\0\0\0\0\0\0\0\1\x3F\xC0\0\0\xC0\0\0\0\0\0\0\0\xE9\xAC\0\xE9\x20\xAC"s);

    stream.seekFromStart(0);
    EXPECT_TRUE(stream.readBoolean());
    EXPECT_EQ(stream.readByte(), 0xFE);
    EXPECT_EQ(stream.readChar(), 0x1234);
    EXPECT_EQ(stream.readShort(), -2);
    EXPECT_EQ(stream.readLong(), -0x1234567);
    EXPECT_EQ(stream.readLongLong(), 1);
    EXPECT_EQ(stream.readFloat(), 1.5f);
    EXPECT_EQ(stream.readDouble(), -2);
    EXPECT_EQ(stream.skipBytes(3), 3);
    EXPECT_EQ(stream.readWord(), 0xE920);
    EXPECT_THROW(stream.readShort(), qel::EOFException);
    EXPECT_THROW(stream.readByte(), qel::EOFException);
    EXPECT_EQ(stream.skipBytes(5), 0);
}

TEST(RandomAccessFile, MixesReadingAndWriting)
{
    ScratchDirectory const directory;
    RandomAccessFile stream(File(directory.write("file", "abcdefgh").c_str()), "rw");
    unsigned char buffer[10];
    EXPECT_EQ(stream.read(), 'a');
    stream.write('B');
    EXPECT_EQ(stream.read(), 'c');
    writeText(stream, "DE");
    EXPECT_EQ(stream.read(buffer, 2), 2);
    EXPECT_EQ(buffer[0], 'f');
    stream.write('H');
    EXPECT_EQ(stream.length(), 8u);
    EXPECT_EQ(stream.read(buffer, 0), 0);
    EXPECT_EQ(stream.read(buffer, 10), -1);
    EXPECT_EQ(stream.read(), -1);
    EXPECT_EQ(stream.seekFromEnd(2), 6u);
    EXPECT_EQ(stream.available(), 2);
    EXPECT_EQ(stream.skip(-6), -6);
    EXPECT_EQ(stream.read(buffer, 10), 8);
    EXPECT_EQ(std::string(buffer, buffer + 8), "aBcDEfgH");
    stream.close();
    std::filesystem::resize_file(directory / "file", 20'000'000);
    EXPECT_EQ(RandomAccessFile(*stream.file(), "r").available(), 0x1000000);
}

TEST(RandomAccessFile, KeepsItsPlaceInAnyOrderOfCalls)
{
    ScratchDirectory const directory;
    RandomAccessFile stream(File((directory / "file").c_str()), "rw");
    ScratchFile expected;
    std::mt19937 random(1);
    for (int i = 0; i < 20'000; ++i) {
        SCOPED_TRACE(i);
        unsigned long long const place = expected.length() - std::min<unsigned long long>(random() % 20, expected.length());
        int const back = -static_cast<int>(expected.tell() / 2);
        std::string const text(random() % 100 == 0 ? 5000 : 1 + random() % 9, static_cast<char>('a' + i % 26));
        unsigned char buffer[10]{};
        unsigned char expectedBuffer[10]{};
        switch (random() % 8) {
        case 0:
        case 1:
            ASSERT_EQ(stream.seekFromStart(place), expected.seekFromStart(place));
            break;
        case 2:
            ASSERT_EQ(stream.seekFromEnd(0), expected.seekFromEnd(0));
            break;
        case 3:
            ASSERT_EQ(stream.skip(back), expected.skip(back));
            break;
        case 4:
            ASSERT_EQ(std::max(stream.read(buffer, 10), 0), expected.read(expectedBuffer, 10));
            ASSERT_TRUE(std::ranges::equal(buffer, expectedBuffer));
            break;
        default:
            writeText(stream, text);
            writeText(expected, text);
        }
        ASSERT_EQ(stream.tell(), expected.tell());
    }
    stream.close();
    EXPECT_EQ(readFile(directory / "file"), expected.bytes);
}

TEST(RandomAccessFile, ReadsIntoArrays)
{
    ScratchDirectory const directory;
    RandomAccessFile stream(File(directory.write("file", "abcdef").c_str()), "r");
    qel::Array<unsigned char> array(4);
    EXPECT_EQ(stream.read(array, 2, 2), 2);
    stream.readFully(array, 0, 1);
    EXPECT_EQ(std::string(array.begin(), array.end()), "c\0ab"s);
    for (auto const& [offset, count] : {std::pair(3, 2), {-1, 2}, {1, -1}, {INT_MAX, INT_MAX}, {5, 0}})
        expectException(15, "Array is not large enough to hold the results", [&] { stream.readFully(array, offset, count); });
    EXPECT_THROW(stream.readFully(array), qel::EOFException);
    stream.readFully(array, 4, 0);
}

TEST(RandomAccessFile, ReadsLinesWithAnyEnd)
{
    ScratchDirectory const directory;
    RandomAccessFile stream(File(directory.write("file", "ab\r\nc\0d\re\xFF\n\r\rf\r"s).c_str()), "r");
    for (auto const* const expected : {u"ab", u"cd", u"e\u00FF", u"", u"", u"f", u""}) {
        qel::WString line("> ");
        stream.readLine(line);
        EXPECT_EQ(textOf(line), std::u16string(u"> ") + expected);
    }
}

TEST(RandomAccessFile, SaysWhatWentWrong)
{
    File const full("/dev/full");
    RandomAccessFile stream(full, "rw");
    stream.write('a');
    expectException(18, "Failed to write to file", [&] { stream.close(); });
    expectException(257, "write: File is already closed", [&] { stream.write('a'); });
    expectException(257, "flush: File is already closed", [&] { stream.flush(); });
    expectException(257, "Invalid file handle", [&] { stream.length(); });
    expectException(15, "File is already open", [&] { stream.openFile(full, "r"); });

    RandomAccessFile synchronous(full, "rws");
    expectException(18, "Failed to write to file", [&] { synchronous.write('a'); });
    RandomAccessFile readOnly(File("/dev/zero"), "r");
    expectException(18, "Failed to write to file", [&] { readOnly.write('a'); });
    expectException(15, "File seek failed", [&] { RandomAccessFile(File("/proc/version"), "r").seekFromStart(0ULL - 1); });
    expectException(18, "METHOD NOT IMPLEMENTED", [&] { readOnly.setLength(1); });

    RandomAccessFile directory(File("/tmp"), "r");
    unsigned char buffer[10];
    expectException(18, "File read failed", [&] { directory.read(); });
    expectException(18, "RandomAccessFile::read: File read failed", [&] { directory.read(buffer, 10); });

    RandomAccessFile forgotten(full, "rw");
    forgotten.write('a'); // the destructor throws nothing
}
