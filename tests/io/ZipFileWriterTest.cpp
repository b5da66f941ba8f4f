/*
 * Checks ZipFileWriter against unzip and against the bytes of the format. Each test opens a writer
 * on a scratch file and starts, fills and finishes entries; closing adds the directory, which
 * lists just the entries that were finished. A full output, calls out of order and sizes beyond 32
 * bits must cost the entry at hand, not the archive.
 */
#include "rq_core/io/ZipFileWriter.h"

#include "io/ScratchFile.h"
#include "rq_core/util/Date.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <random>
#include <unistd.h>

using namespace std::string_literals;

namespace {

/// Begins `start` bytes into a file.
class LatePart : public ScratchFile {
public:
    unsigned long long tell() override { return start + position; }
    // Offsets are those of the imagined file: with a start of 1000, offset 1040 goes to byte 40 of
    // the scratch file. An offset below `start` would wrap around.
    unsigned long long seekFromStart(unsigned long long offset) override { return start + ScratchFile::seekFromStart(offset - start); }

    unsigned long long start = 0;
};

void writeData(ZipFileWriter& zip, std::string const& data)
{
    zip.writeFileData(reinterpret_cast<unsigned char const*>(data.data()), static_cast<unsigned int>(data.size()));
}

void addFile(ZipFileWriter& zip, char16_t const* name, std::string const& data, bool compress = true)
{
    zip.startFile(units(name), 0, compress);
    writeData(zip, data);
    zip.finishFile();
}

/// What unzip prints with these options about an archive. Its complaints go to the log of the test.
std::string unzip(std::string const& options, std::string const& archive)
{
    std::string path = testing::TempDir() + "ZipFileWriterTest.XXXXXX";
    // mkstemp replaces the X's in `path` itself, so unzip and remove get the real name below.
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(fdopen(mkstemp(path.data()), "wb"), std::fclose);
    std::fwrite(archive.data(), 1, archive.size(), file.get());
    // Closing writes out what stdio still holds; unzip would otherwise see a cut archive.
    file.reset();

    std::FILE* const pipe = popen(("LC_ALL=C.UTF-8 unzip " + options + ' ' + path).c_str(), "r");
    std::string text;
    char buffer[4096];
    while (std::size_t const count = std::fread(buffer, 1, sizeof buffer, pipe))
        text.append(buffer, count);
    // unzip ends with a status other than 0 even after mere warnings, so each call also checks the
    // archive as a whole.
    EXPECT_EQ(pclose(pipe), 0);
    std::remove(path.c_str());
    return text;
}

}

TEST(ZipFileWriter, WritesWhatUnzipReads)
{
    // The fixed seed makes the same noise in each run. Noise hardly shrinks and the run of x's
    // nearly vanishes, so compression meets both extremes.
    std::mt19937 random(1);
    std::string noise(100'000, ' ');
    for (char& byte : noise)
        byte = static_cast<char>(random());
    std::string const text(100'000, 'x');

    ScratchFile output;
    ZipFileWriter zip(output);
    zip.startFile(units(u"folder/"), 0x10, true);
    zip.finishFile();
    zip.startFile(units(u"folder/compressed"), 0, true);
    for (std::string const& part : {noise, text, "\n"s, ""s})
        writeData(zip, part);
    zip.finishFile();
    addFile(zip, u"stored", noise, false);
    addFile(zip, u"\u4F60\u597D \U0001F600", text);
    // Starting the next entry drops the open one from the listing and the contents.
    zip.startFile(units(u"never finished"), 0, true);
    writeData(zip, noise);
    zip.startFile("last");
    zip.writeFileData("end");
    zip.finishFile();
    zip.close();

    EXPECT_EQ(unzip("-Z1", output.bytes), "folder/\nfolder/compressed\nstored\n\u4F60\u597D \U0001F600\nlast\n");
    EXPECT_EQ(unzip("-p", output.bytes), noise + text + "\n" + noise + text + "end");
}

TEST(ZipFileWriter, CountsAllItsEntries)
{
    // The plain end record has 16 bits for the count, and 65,535 there means that the real number
    // stands elsewhere. So already the first of the two needs the larger records.
    for (unsigned int const count : {65'535, 65'536}) {
        ScratchFile output;
        ZipFileWriter zip(output);
        for (unsigned int i = 0; i < count; ++i) {
            zip.startFile(qel::WString::valueOf(i), 0, false);
            zip.finishFile();
        }
        zip.close();
        EXPECT_NE(unzip("-Z -h", output.bytes).find("number of entries: " + std::to_string(count)), std::string::npos) << count;
        // The plain record at the end has no room for the number: two others stand before it (APPNOTE 4.3.14 to 4.3.16).
        EXPECT_EQ(output.bytes.substr(output.bytes.size() - 56 - 20 - 22, 4), "PK\6\6") << count;
    }
}

TEST(ZipFileWriter, KeepsToTheLayout)
{
    unsigned int const before = qel::Date().toDOSDate(1);
    ScratchFile output;
    ZipFileWriter zip(output);
    // Only the constructor runs between the two readings, so the time has to be taken there, and
    // both entries below carry it.
    unsigned int const after = qel::Date().toDOSDate(1);
    addFile(zip, u"a", "123456789", false);
    zip.startFile(units(u"b"), 0x21, true);
    zip.finishFile();
    zip.close();

    // The time follows the signature (4 bytes) and version, flags and method (2 each), lowest byte
    // first.
    std::string const stamp = output.bytes.substr(10, 4);
    unsigned char const* const bytes = reinterpret_cast<unsigned char const*>(stamp.data());
    unsigned int const time = bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<unsigned int>(bytes[3]) << 24;
    EXPECT_GE(time, before);
    EXPECT_LE(time, after);

    // 0xCBF43926 is the checksum of the nine digits.
    std::string const a = "\x14\0\0\0\0\0"s + stamp + "\x26\x39\xF4\xCB\x09\0\0\0\x09\0\0\0\x01\0\0\0"s;
    // An entry without data is stored with method 0 even if compression was asked for.
    std::string const b = "\x14\0\0\0\0\0"s + stamp + "\0\0\0\0\0\0\0\0\0\0\0\0\x01\0\0\0"s;
    // Entry a takes 30 + 1 + 9 = 40 bytes and b 30 + 1, so the directory starts at 71 (0x47). Its
    // two records of 46 + 1 bytes make 94 (0x5E).
    EXPECT_EQ(output.bytes,
        "PK\3\4" + a + "a123456789PK\3\4" + b + "b"                  // at 0 and 40
            + "PK\1\2\x14\0"s + a + "\0\0\0\0\0\0\0\0\0\0\0\0\0\0a"s // at 71
            + "PK\1\2\x14\0"s + b + "\0\0\0\0\0\0\x21\0\0\0\x28\0\0\0b"s + "PK\5\6\0\0\0\0\2\0\2\0\x5E\0\0\0\x47\0\0\0\0\0"s);
}

TEST(ZipFileWriter, StoresNames)
{
    // Behind 511 bytes there is room for one: "y" fits, "ü" needs two and is left out whole.
    std::u16string const x511(511, u'x');
    std::string const narrowX511(511, 'x');
    struct {
        std::u16string name;
        std::string stored;
        char flags;
    } const cases[] = {
        {u"a~\x7F", "a~\x7F", 0},
        {u"\u00FCber \u0391\u03B8\u4E0A\U0001F600", "\u00FCber \u0391\u03B8\u4E0A\U0001F600", 8},
        {u"\u00C3\u00BCber", "\u00FCber", 8},             // the bytes of a path, a unit for each
        {u"\u012E\u012E\u012F", "\u012E\u012E\u012F", 8}, // the low bytes would be "../"
        // 512 bytes are kept, but no part of a character.
        {x511 + u"yz", narrowX511 + "y", 0},
        {x511 + u"\u00FC", narrowX511, 0},
        {x511 + u"\u00C3\u00BC", narrowX511, 0},
        {u"\u00FC" + x511 + u"\U0001F600", "\u00FC" + narrowX511.substr(1), 8},
    };
    for (auto const& c : cases) {
        ScratchFile output;
        ZipFileWriter zip(output);
        zip.startFile(units(c.name.c_str()), 0, true);
        // Before any data the output ends with the name, which starts behind the 30 fixed bytes of
        // the header.
        EXPECT_EQ(output.bytes.substr(30), c.stored);
        // An 8 in the second byte is bit 11 of the flags, which declares the name to be UTF-8.
        EXPECT_EQ(output.bytes.substr(6, 2), std::string({0, c.flags}));
    }
}

TEST(ZipFileWriter, CompletesTheArchiveOnce)
{
    std::string const empty = "PK\5\6" + std::string(18, '\0');
    ScratchFile output;
    {
        // The destructor completes the archive but leaves the output open, while close() closes it
        // too, and just once.
        ZipFileWriter zip(output);
    }
    EXPECT_EQ(output.bytes, empty);
    EXPECT_EQ(output.closed, 0);

    ScratchFile closed;
    {
        ZipFileWriter zip(closed);
        zip.close();
        EXPECT_EQ(closed.closed, 1);
        zip.close();
        expectException(147, "ZipFileWriter: the archive is complete", [&] { zip.startFile(units(u"a"), 0, true); });
    }
    EXPECT_EQ(closed.bytes, empty);
}

TEST(ZipFileWriter, LeavesOutWhatFails)
{
    for (bool const compress : {true, false}) {
        ScratchFile output;
        ZipFileWriter zip(output);
        expectException(147, "ZipFileWriter: no entry has been started", [&] { writeData(zip, "a"); });
        addFile(zip, u"good", "good");
        expectException(147, "ZipFileWriter: no entry has been started", [&] { zip.finishFile(); });

        zip.startFile(units(u"large"), 0, compress);
        writeData(zip, "a");
        // One byte is there already, and 1 + 0xFFFFFFFF doesn't fit in 32 bits. The sum has to be
        // checked before the data is touched, as the pointer leads to a one-letter string.
        expectException(18, "ZIP archives and their entries can't be larger than 4 GB",
            [&] { zip.writeFileData(reinterpret_cast<unsigned char const*>("b"), 0xFFFFFFFF); }); // of which nothing is read
        expectException(147, "ZipFileWriter: no entry has been started", [&] { zip.finishFile(); });

        zip.startFile(units(u"bad"), 0, compress);
        output.capacity = output.bytes.size();
        expectException(28, "No space left on device", [&] {
            // Compressed data may reach the output only when the entry is finished, so either call
            // may throw.
            writeData(zip, std::string(100'000, 'x'));
            zip.finishFile();
        });
        output.capacity = std::string::npos;
        expectException(147, "ZipFileWriter: no entry has been started", [&] { zip.finishFile(); });
        zip.close();
        EXPECT_EQ(unzip("-p", output.bytes), "good");
    }
}

TEST(ZipFileWriter, GoesOnBehindAnEntryThatFails)
{
    ScratchFile output;
    ZipFileWriter zip(output);
    zip.startFile(units(u"bad"), 0, false);
    writeData(zip, std::string(100'000, 'x'));
    output.capacity = 0; // not even the header can be written again
    expectException(28, "No space left on device", [&] { zip.finishFile(); });
    output.capacity = std::string::npos;
    // Remains of the failed entry may stay in front of this one; unzip finds it by the offset in
    // the directory.
    addFile(zip, u"good", "good");
    zip.close();
    EXPECT_EQ(unzip("-p", output.bytes), "good");
}

TEST(ZipFileWriter, RefusesMoreThanItCanCount)
{
    char const* const message = "ZIP archives and their entries can't be larger than 4 GB";
    LatePart output;
    // Entry a takes 30 + 1 + 30 = 61 of the 100 bytes, the header of b 31 more. That leaves 8, one
    // too few for the nine digits.
    output.start = 0xFFFFFFFF - 100;
    ZipFileWriter zip(output);
    addFile(zip, u"a", std::string(30, 'a'), false);
    std::string const archive = output.bytes;
    zip.startFile(units(u"b"), 0, false);
    expectException(18, message, [&] { writeData(zip, "123456789"); });
    EXPECT_EQ(output.bytes.size(), archive.size() + 31);
    expectException(18, message, [&] { zip.startFile(units(u"c"), 0, false); });
    // What is in the archive can still be reached.
    zip.close();
    // The directory starts 61 + 31 bytes behind `start`, at 0xFFFFFFF7, after the header of b that
    // was given up. The last two bytes are the length of the empty comment.
    EXPECT_EQ(output.bytes.substr(output.bytes.size() - 6), "\xF7\xFF\xFF\xFF\0\0"s);
}
