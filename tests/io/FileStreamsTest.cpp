/*
 * Exercises reading, writing and seeking on real files, with weight on how and when errors
 * surface. Written bytes wait in a buffer, so a full device often shows itself at flush() or
 * close(), and a destructor that meets the error cannot throw it; the tests check that a stream
 * below still reports it. /dev/full and the directory /tmp serve as files that open but then fail.
 * Streams can also be built on a FILE of the caller, which they leave open.
 */
#include "rq_core/io/FileStreams.h"

#include "io/WriteText.h"
#include "rq_core/io/BufferedOutputStream.h"
#include "rq_core/io/File.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/io/RandomAccessFile.h"
#include "rq_core/io/StandardStreams.h"
#include "rq_core/util/Checksum.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <functional>

using qel::File;
using qel::FileInputStream;
using qel::FileOutputStream;

TEST(FileInputStream, ReadsToTheEnd)
{
    ScratchDirectory const directory;
    FileInputStream stream(directory.write("file", "ab\xFF").c_str());
    unsigned char buffer[10];
    // This is 0 although three bytes can be read, so a caller must not take it for the end.
    EXPECT_EQ(stream.available(), 0);
    EXPECT_EQ(stream.read(buffer, 2), 2);
    // The byte comes back as 255 and thus differs from the -1 that means the end.
    EXPECT_EQ(stream.read(), 0xFF);
    EXPECT_EQ(stream.read(buffer, 0), 0);
    EXPECT_EQ(stream.read(buffer, -1), 0);
    // At the end the block read returns -1, whereas 0 is the answer to a request for no bytes or a
    // negative number.
    EXPECT_EQ(stream.read(buffer, 10), -1);
    EXPECT_EQ(stream.read(), -1);
}

TEST(FileInputStream, FindsPlacesBeyond32Bits)
{
    ScratchDirectory const directory;
    unsigned long long const size = 5'000'000'010;
    std::filesystem::resize_file(directory.write("file"), size);
    FileInputStream stream(File((directory / "file").c_str()));
    // Cut to 32 bits this place would be 5, so the result shows that the whole offset is used.
    EXPECT_EQ(stream.seekFromStart(0x100000005), 0x100000005u);
    EXPECT_EQ(stream.length(), size);
    EXPECT_EQ(stream.tell(), 0x100000005u);
    EXPECT_EQ(stream.seekFromEnd(0), size);
    // The offset is unsigned, so a step back is passed as a wrapped number. 4294967292, which is
    // -4 in 32 bits, is taken as a step back too and not as a place far behind the end.
    EXPECT_EQ(stream.seekFromEnd(0ULL - 4), size - 4);
    EXPECT_EQ(stream.seekFromEnd(0u - 4), size - 4); // -4 in 32 bits
    EXPECT_EQ(stream.seekFromEnd(4), size + 4);
    EXPECT_EQ(stream.seekFromCurrent(-6), size - 2);
    // From size - 2 this leads to size + 1. Skipping moves the position without looking at the
    // end, so the full 3 is returned, and -3 leads back.
    EXPECT_EQ(stream.skip(3), 3); // behind the end
    EXPECT_EQ(stream.skip(-3), -3);
    expectException(328, "File seek failed", [&] { stream.seekFromStart(0ULL - 1); });
    // The refused seek has left the position where it was.
    EXPECT_EQ(stream.tell(), size - 2);
}

TEST(FileInputStream, SaysWhatWentWrong)
{
    expectException(ENOENT, "Error opening file for reading: /missing/file", [] { FileInputStream{File("/missing/file")}; });
    expectException(257, "Invalid file handle", [] { FileInputStream{static_cast<std::FILE*>(nullptr)}; });

    unsigned char buffer[10];
    FileInputStream stream(File("/tmp")); // a directory can be opened, but not read
    expectException(EISDIR, "File read failed", [&] { stream.read(buffer, 10); });
    // Closing twice is allowed; it is the use of the closed stream that throws.
    stream.close();
    stream.close();
    expectException(257, "Invalid file handle", [&] { stream.read(buffer, 10); });
    expectException(257, "Invalid file handle", [&] { stream.tell(); });
    expectException(257, "Invalid file handle", [&] { stream.seekFromStart(0); });
}

TEST(FileOutputStream, WritesAFileAnew)
{
    ScratchDirectory const directory;
    std::string const path = directory.write("file", "something longer");
    FileOutputStream stream(path.c_str());
    writeText(stream, "abc");
    // The low byte alone is written: 0x164 becomes 0x64, the "d".
    stream.write(0x100 + 'd');
    stream.write(nullptr, -1);
    // Opening has already emptied the old file, and the new bytes are still in the buffer.
    EXPECT_EQ(readFile(path), "");
    stream.flush();
    EXPECT_EQ(readFile(path), "abcd");
    stream.write('e');
    stream.close();
    EXPECT_EQ(readFile(path), "abcde");
    // On a closed stream flush() and close() do nothing, while write() throws.
    stream.flush();
    stream.close();
    expectException(257, "write: File is already closed", [&] { stream.write('f'); });
    expectException(ENOENT, "Error opening file for writing: /missing/file", [] { FileOutputStream{File("/missing/file")}; });
    expectException(257, "Invalid file handle", [] { FileOutputStream{static_cast<std::FILE*>(nullptr)}; });
}

TEST(FileOutputStream, TellsWhenTheDiskIsFull)
{
    // On Linux this device accepts being opened but fails each write with ENOSPC.
    File const full("/dev/full");
    {
        FileOutputStream stream(full);
        stream.write('a');
        expectException(ENOSPC, "Failed to write to file", [&] { stream.flush(); });
    }
    FileOutputStream stream(full);
    stream.write('a');
    expectException(ENOSPC, "Failed to write to file", [&] { stream.close(); });
    FileOutputStream direct(full);
    // This much does not fit into the buffer, so the write itself has to report the error.
    expectException(ENOSPC, "Failed to write to file", [&] { writeText(direct, std::string(100000, 'a')); });
    FileOutputStream forgotten(full);
    forgotten.write('a'); // the destructor throws nothing
}

TEST(FileStreams, TellWhatTheDestructorOfAStreamAboveHasLost)
{
    File const full("/dev/full");
    FileOutputStream output(full);
    // The temporary passes its byte down when it is destroyed at the end of the statement. Nothing
    // can be thrown from there, so the loss must surface when the stream below is closed.
    qel::BufferedOutputStream(output, 256, 256).write('a');
    expectException(ENOSPC, "Failed to write to file", [&] { output.close(); });
    FileOutputStream printed(full);
    qel::PrintStream(printed).print('a'); // also closes it
    // The print stream's destructor has closed this one already, yet the error must still reach
    // whoever closes it explicitly.
    expectException(ENOSPC, "Failed to write to file", [&] { printed.close(); });
    qel::RandomAccessFile file(full, "rw");
    qel::BufferedOutputStream(file, 256, 256).write('a');
    for (int i = 0; i < 2; ++i)
        expectException(18, "Failed to write to file", [&] { file.close(); });
}

TEST(FileStreams, TellWhyTheSystemRefused)
{
    File const full("/dev/full");
    File const folder("/tmp");
    // A directory can be opened for reading in this way, and the error comes with the first read.
    std::FILE* const openFolder = std::fopen("/tmp", "r");
    unsigned char byte = 0;
    // The exceptions carry the system's reason in their context, apart from their message. Each
    // action must throw, and the reason is compared with the system's own wording.
    struct {
        char const* reason;
        std::function<void()> action;
    } const cases[] = {
        {"No such file or directory", [] { FileInputStream{File("/missing")}; }},
        {"Is a directory", [&] { FileOutputStream{folder}; }},
        {"Is a directory", [&] { FileInputStream(folder).read(&byte, 1); }},
        {"Is a directory", [&] { qel::StandardInputStream(openFolder).read(); }},
        {"Invalid argument", [&] { FileInputStream(folder).seekFromStart(-1); }},
        {"Invalid argument", [&] { qel::StandardInputStream(openFolder).skip(-1); }},
        {"No space left on device",
            [&] {
                FileOutputStream output(full);
                output.write(byte);
                output.close();
            }},
        {"No space left on device",
            [&] {
                qel::RandomAccessFile file(full, "rw");
                file.write(byte);
                file.flush();
            }},
        {"No space left on device", [&] { File("/proc/version").copyTo(full, true); }},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(&c - cases);
        try {
            c.action();
            // This line is reached when the action returns without throwing, which would otherwise
            // pass unnoticed.
            ADD_FAILURE() << "nothing was thrown instead of: " << c.reason;
        } catch (qel::Exception const& e) {
            EXPECT_STREQ(e.context().value(), c.reason);
        }
    }
    // Two cases have used this file through a StandardInputStream, which leaves it open.
    std::fclose(openFolder);
}

TEST(FileStreams, LeaveTheirCallersFileOpen)
{
    std::FILE* const file = std::tmpfile();
    {
        FileOutputStream output(file);
        writeText(output, "abc");
        // Closing the stream writes out its bytes but leaves the caller's file open, so that more
        // can be appended below.
        output.close();
    }
    std::fputs("def", file);
    std::rewind(file);
    {
        FileInputStream input(file);
        EXPECT_EQ(input.read(), 'a');
    }
    // The stream shares the position of the file and has taken one byte, so the caller goes on
    // with the second.
    EXPECT_EQ(std::fgetc(file), 'b');
    std::fclose(file);
}

TEST(Checksum, ReadsWholeFiles)
{
    ScratchDirectory const directory;
    std::string const text(100000, 'x');
    qel::MD5Checksum expected;
    expected.update(reinterpret_cast<unsigned char const*>(text.data()), static_cast<int>(text.size()));
    qel::MD5Checksum checksum;
    checksum.update(File(directory.write("file", text).c_str()));
    EXPECT_EQ(textOf(checksum.getValue()), textOf(expected.getValue()));
    // A read that fails must throw, or the caller would get the checksum of incomplete data.
    expectException(EISDIR, "File read failed", [&] { checksum.update(File("/tmp")); });
}
