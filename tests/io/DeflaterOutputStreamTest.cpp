/*
 * Compresses data through DeflaterOutputStream into a recording output and inflates the result
 * again to compare it with the input. The stream writes bare compressed data, so inflatesTo()
 * wraps it before the inflater can read it. The tests vary buffer and write sizes, end the stream
 * by close() or by its destructor, lend it a deflater owned by the caller, and let the output
 * fail. Once output has been lost, the stream must keep reporting it instead of going on.
 */
#include "rq_core/io/DeflaterOutputStream.h"

#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "rq_core/util/Checksum.h"
#include "rq_core/util/Inflater.h"
#include "util/Throws.h"

#include <random>

namespace {

std::string randomText(std::size_t size)
{
    // The fixed seed makes each run use the same bytes. Random bytes hardly shrink, so the
    // compressed data is large enough to fill the buffers many times.
    std::mt19937 random(5);
    std::string text(size, ' ');
    for (char& byte : text)
        byte = static_cast<char>(random());
    return text;
}

/// Whether `raw` is the whole compressed form of `text`.
bool inflatesTo(std::string const& text, std::string const& raw)
{
    qel::Adler32Checksum checksum;
    checksum.update(reinterpret_cast<unsigned char const*>(text.data()), static_cast<int>(text.size()));
    // The reader wants a header and a checksum around the data.
    std::string stream = "\x78\x9C" + raw;
    // The checksum follows the data with its highest byte first. For "abc" it is 0x024D0127, which
    // is appended as 02 4D 01 27.
    for (int shift = 24; shift >= 0; shift -= 8)
        stream += static_cast<char>(checksum.value32() >> shift);

    // One byte more than expected leaves room for an excess byte to show up, as the result would
    // then be longer than the text.
    std::string result(text.size() + 1, '#');
    qel::Inflater inflater;
    inflater.setInput(reinterpret_cast<unsigned char*>(stream.data()), static_cast<int>(stream.size()));
    int const count = inflater.inflate(reinterpret_cast<unsigned char*>(result.data()), static_cast<int>(result.size()));
    result.resize(static_cast<std::size_t>(count));
    // finished() tells that the data has a proper end, and needsInput() that no byte is left over
    // behind it.
    return inflater.finished() && inflater.needsInput() && result == text;
}

}

TEST(DeflaterOutputStream, CompressesWhateverTheSizes)
{
    std::string const text = randomText(300'000);
    // The sizes run from no buffer at all to one larger than all the data, so output leaves either
    // in many pieces or at the end.
    for (int const bufferSize : {0, 100, 16384, 2'000'000}) {
        for (std::size_t const part : {std::size_t{99}, std::size_t{16385}, text.size()}) {
            SCOPED_TRACE(std::to_string(part) + " bytes a write through " + std::to_string(bufferSize));
            RecordedOutput output;
            qel::DeflaterOutputStream stream(output, bufferSize);
            stream.write(text[0]);
            // The first byte went through the single-byte write, so the blocks start at 1. The
            // last one may be shorter, since substr() stops at the end of the text.
            for (std::size_t i = 1; i < text.size(); i += part)
                writeText(stream, text.substr(i, part));
            stream.close();
            EXPECT_TRUE(inflatesTo(text, output.text));
            EXPECT_EQ(stream.outputSize(), output.text.size());
            EXPECT_EQ(output.closed, 1);
        }
    }
}

TEST(DeflaterOutputStream, CompletesTheDataOnce)
{
    RecordedOutput output;
    {
        qel::DeflaterOutputStream stream(output, 100);
        for (char const byte : {'a', 'b', 'c'})
            stream.write(byte);
        stream.flush();
        // With this set, close() completes the data but leaves the output open. What is written
        // afterwards is dropped, and neither the second close() nor the destructor appends
        // anything.
        stream.leaveParentOpen(true);
        stream.close();
        EXPECT_TRUE(inflatesTo("abc", output.text));
        writeText(stream, "written too late");
        stream.close();
    }
    EXPECT_TRUE(inflatesTo("abc", output.take()));
    EXPECT_EQ(output.closed, 0);

    // The temporary dies at the end of the statement. Its destructor completes the data but,
    // unlike close(), leaves the output open.
    qel::DeflaterOutputStream(output, 100).write('d');
    EXPECT_TRUE(inflatesTo("d", output.text));
    EXPECT_EQ(output.closed, 0);
}

TEST(DeflaterOutputStream, LeavesTheDeflaterToItsOwner)
{
    std::string const text(1000, 'x');
    qel::Deflater deflater(qel::Deflater::NO_COMPRESSION, false);
    for (int round = 0; round < 2; ++round) {
        RecordedOutput output;
        {
            qel::DeflaterOutputStream stream(output, deflater, 100);
            writeText(stream, text);
        }
        EXPECT_TRUE(inflatesTo(text, output.text));
        // Without compression the 1000 equal bytes are stored along with some framing. Had the
        // stream used a deflater of its own, they would have shrunk to a few bytes.
        EXPECT_GT(output.text.size(), 1000u);
        // The deflater has finished its data and must be reset before the second round, which also
        // proves that it outlives the stream.
        deflater.reset();
    }
}

TEST(DeflaterOutputStream, WritesNothingBehindAGap)
{
    RecordedOutput output;
    qel::DeflaterOutputStream stream(output, 100);
    std::string const text = randomText(100'000);
    output.isFull = true;
    expectException(28, "No space left on device", [&] { writeText(stream, text); });
    // The output has room again, but compressed bytes are already lost. Anything written behind
    // the gap could not be inflated, so the stream stays failed.
    output.isFull = false;
    expectException(28, "No space left on device", [&] { writeText(stream, text); });
    expectException(28, "No space left on device", [&] { stream.flush(); });
    // Also after a stream above has closed this one in its destructor.
    for (int i = 0; i < 2; ++i)
        expectException(28, "No space left on device", [&] { stream.close(); });
    EXPECT_TRUE(output.text.empty());
}

TEST(DeflaterOutputStream, TellsOfAFullDiskUntilItIsDestroyed)
{
    RecordedOutput output;
    output.isFull = true;
    // The destructor meets the full output as well and has to swallow the error.
    qel::DeflaterOutputStream(output, 100).write('a');
    qel::DeflaterOutputStream stream(output, 100);
    stream.write('a');
    expectException(28, "No space left on device", [&] { stream.close(); });
    EXPECT_EQ(output.closed, 1);
}
