/*
 * Runs the standard streams on C files of all kinds: regular files, a pipe, a directory and a full
 * device. The tests own the files through `OpenFile` and the streams borrow them, so closing a
 * stream leaves its file open and usable.
 */
#include "rq_core/io/StandardStreams.h"

#include "util/ScratchDirectory.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <memory>
#include <thread>

namespace {

using OpenFile = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

OpenFile open(std::string const& path, char const* mode)
{
    return OpenFile(std::fopen(path.c_str(), mode), &std::fclose);
}

}

TEST(StandardInputStream, ReadsWhatIsOpen)
{
    ScratchDirectory const directory;
    OpenFile const file = open(directory.write("file", "abc\xFF"), "r");
    qel::StandardInputStream stream(file.get());
    unsigned char buffer[10];
    EXPECT_EQ(stream.read(), 'a');
    EXPECT_EQ(stream.skip(2), 2);
    EXPECT_EQ(stream.read(buffer, -1), 0);
    EXPECT_EQ(stream.available(), 1);
    EXPECT_EQ(stream.read(buffer, 10), 1);
    EXPECT_EQ(buffer[0], 0xFF);
    EXPECT_EQ(stream.available(), 0);
    EXPECT_EQ(stream.read(buffer, 10), 0);
    EXPECT_EQ(stream.read(), -1);
    stream.close();
    // Going back also clears the end-of-file state, so reading works again.
    EXPECT_EQ(stream.skip(-4), -4);
    EXPECT_EQ(stream.read(), 'a');
}

TEST(StandardInputStream, SaysWhatWentWrong)
{
    // Linux opens a directory for reading, but reading from it fails. The block read hides that as
    // 0 bytes, while the single-byte read throws.
    OpenFile const unreadable = open("/tmp", "r");
    qel::StandardInputStream stream(unreadable.get());
    unsigned char buffer[10];
    EXPECT_EQ(stream.read(buffer, 10), 0);
    expectException(9, "Error reading from standard input stream", [&] { stream.read(); });

    // The deleter is part of the value because a pipe needs `pclose()`.
    OpenFile const pipe(popen("echo abc", "r"), &pclose);
    qel::StandardInputStream piped(pipe.get());
    expectException(328, "Error seeking in standard input stream", [&] { piped.skip(1); });
    EXPECT_EQ(piped.read(), 'a');
}

TEST(StandardOutputStream, IsDestroyedWithItsThread)
{
    ScratchDirectory const directory;
    OpenFile const file = open(directory / "file", "w");
    std::thread([&] {
        qel::StandardOutputStream stream(file.get());
        stream.print("abc");
        // The request stays pending, so the stream's destructor runs with it and must still get
        // the buffered text out.
        pthread_cancel(pthread_self());
    }).join();
    EXPECT_EQ(readFile(directory / "file"), "abc");
}

TEST(StandardOutputStream, PrintsToWhatIsOpen)
{
    ScratchDirectory const directory;
    OpenFile const file = open(directory / "file", "w");
    {
        qel::StandardOutputStream stream(file.get());
        stream.print("abc");
        stream.println(5);
        stream.write('d');
        stream.write(nullptr, -1);
        // Everything is still in the buffer of the C file; `close()` flushes it.
        EXPECT_EQ(readFile(directory / "file"), "");
        stream.close();
        EXPECT_EQ(readFile(directory / "file"), "abc5\nd");
        stream.print('e');
    }
    EXPECT_EQ(readFile(directory / "file"), "abc5\nde");

    // Opening this device works, but writing to it fails for lack of space. The output stream must
    // swallow that.
    OpenFile const full = open("/dev/full", "w");
    qel::StandardOutputStream silent(full.get());
    silent.print("lost");
    silent.flush();
}
