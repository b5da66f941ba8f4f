/*
 * Puts the process under artificial limits and checks that file classes report failure instead of
 * losing data. SmallDisk lowers the largest file size while it lives, and the first test writes up
 * to that size and one byte beyond through two stream classes and a copy. The second test moves
 * into directories whose paths lie on either side of a length limit.
 */
#include "io/WriteText.h"
#include "rq_core/io/File.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/RandomAccessFile.h"
#include "util/ScratchDirectory.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

#include <cerrno>
#include <csignal>

using qel::File;

namespace {

constexpr int MOST_BYTES = 10000;

/// No file of this process can grow beyond MOST_BYTES while it lives, as on a full disk.
class SmallDisk {
public:
    SmallDisk()
    {
        // Growing a file beyond the limit raises this signal, which would end the process by
        // default. With the signal ignored, the write fails with EFBIG.
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        // The hard limit stays as it was, so the destructor may raise the soft one again.
        rlimit const small = {MOST_BYTES, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~SmallDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }

private:
    rlimit m_before;
};

}

TEST(FileLimits, NothingIsLostInSilence)
{
    ScratchDirectory const directory;
    std::string const text(MOST_BYTES + 1, 'x');
    // This file is one byte larger than the limit allows, so it must be written before the limit
    // is set.
    File const large(directory.write("large", text).c_str());
    SmallDisk const disk;

    qel::FileOutputStream output(File((directory / "output").c_str()));
    writeText(output, text.substr(1));
    output.flush();
    // The file is exactly full now. This byte goes into the buffer without complaint, and the
    // error appears when close() tries to write it.
    output.write('x');
    expectException(EFBIG, "Failed to write to file", [&] { output.close(); });
    EXPECT_EQ(readFile(directory / "output"), text.substr(1));

    qel::RandomAccessFile file(File((directory / "file").c_str()), "rw");
    writeText(file, text.substr(1));
    file.write('x');
    // Seeking has to write the buffered byte first and so meets the error, which close() then
    // reports again.
    expectException(18, "Failed to write to file", [&] { file.seekFromStart(0); });
    expectException(18, "Failed to write to file", [&] { file.close(); });

    File const copy((directory / "copy").c_str());
    expectException(18, "Failed to write destination file", [&] { large.copyTo(copy, false); });
    // A copy that fails halfway must not leave a partial file behind.
    EXPECT_FALSE(copy.exists());
}

TEST(FileLimits, ALongCurrentDirectoryIsRefused)
{
    std::filesystem::path const before = std::filesystem::current_path();
    ScratchDirectory const directory;
    for (std::size_t const length : {254, 255}) {
        std::string path = directory.path() + "/" + std::string(100, 'd');
        // Fills the path up to the wanted length. With 120 characters so far and 254 wanted, it
        // adds "/" and 133 letters. Two components are used because a single name may not exceed
        // 255 bytes.
        path += "/" + std::string(length - path.size() - 1, 'd');
        std::filesystem::create_directories(path);
        std::filesystem::current_path(path);
        if (length == 254)
            EXPECT_EQ(File("a").toString().value(), path + "/a");
        else
            expectException(18, "getcwd failed", [] { File("a"); });
    }
    // The current directory belongs to the whole process, so later tests would inherit it.
    std::filesystem::current_path(before);
}
