/*
 * Checks when a buffered stream passes its bytes on and in which blocks, which RecordedOutput
 * notes down. The constructor takes the size of the buffer and a threshold from which a block is
 * worth sending. Bytes wait until there are enough of them, or until flush, close or the
 * destructor sends the rest; close also closes the output, the destructor does not. The later
 * tests deal with full devices and calls after close.
 */
#include "rq_core/io/BufferedOutputStream.h"

#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "util/Throws.h"

#include <numeric>

namespace {

/// Stands for a stream over a file.
class FileLikeOutput : public RecordedOutput, public qel::StreamInfo {
public:
    void flush() override { ++flushed; }
    // Merely a distinct address to compare with; there is no File behind it, so it must not be
    // dereferenced.
    qel::File const* file() override { return reinterpret_cast<qel::File const*>(this); }

    int flushed = 0;
};

}

TEST(BufferedOutputStream, PassesLargeBlocksOn)
{
    // With {100, 2000}, 100 bytes wait and 2000 more do not fit into 1024. So 412 of them fill the
    // first block up to the threshold of 512, and the other 1588 follow as a second block. A write
    // of 512 into the empty buffer goes out at once. Counts of zero or less write nothing.
    struct {
        std::vector<int> writes;
        std::vector<int> blocks;
    } const cases[] = {
        {{100, 2000}, {512, 1588}},
        {{512, 511, 2}, {512, 513}},
        {{511, 513}, {1024}}, // fits exactly
        {{511, 514}, {512, 513}},
        {{300, 300, 600}, {600, 600}}, // above the threshold already
        {{100, 1000}, {512, 588}},
        {{0, -1, 1}, {1}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.writes));
        RecordedOutput output;
        std::string text;
        {
            // The inner scope destroys the stream before the checks, since the destructor sends
            // what is still waiting.
            qel::BufferedOutputStream stream(output, 1024, 512);
            for (int const count : c.writes) {
                // A string cannot have a negative length, but write below still gets the negative
                // count.
                std::string part(static_cast<std::size_t>(std::max(count, 0)), ' ');
                // Goes on counting where the last part ended, so that lost, doubled or swapped
                // pieces change the text.
                std::iota(part.begin(), part.end(), static_cast<char>(text.size()));
                text += part;
                stream.write(reinterpret_cast<unsigned char const*>(part.data()), count);
            }
        }
        EXPECT_EQ(output.blocks, c.blocks);
        EXPECT_TRUE(output.text == text);
        EXPECT_EQ(output.closed, 0);
    }
}

TEST(BufferedOutputStream, CollectsSingleBytes)
{
    RecordedOutput output;
    qel::BufferedOutputStream stream(output, 0, 1'000'000); // 256 bytes for both
    // 600 bytes make two blocks of 256, and 88 keep waiting.
    for (int i = 0; i < 600; ++i)
        stream.write(i);
    EXPECT_EQ(output.blocks, (std::vector<int>{256, 256}));
    // 88 + 255 do not fit into 256, so 168 of the new bytes complete the third block and 87 stay
    // behind.
    writeText(stream, std::string(255, ' '));
    EXPECT_EQ(output.blocks, (std::vector<int>{256, 256, 256}));
}

TEST(BufferedOutputStream, FlushesAndClosesOnlyWhenThereIsReason)
{
    FileLikeOutput output;
    qel::BufferedOutputStream stream(output, 1024, 512);
    // Nothing is waiting, so the flush is not passed on.
    stream.flush();
    EXPECT_EQ(output.flushed, 0);
    stream.write('a');
    stream.flush();
    EXPECT_EQ(output.flushed, 1);
    stream.close();
    // A second close must not reach the output again.
    stream.close();
    EXPECT_EQ(output.closed, 1);
    EXPECT_EQ(output.text, "a");
}

TEST(BufferedOutputStream, KnowsTheFileBehindIt)
{
    FileLikeOutput file;
    EXPECT_EQ(qel::BufferedOutputStream(file, 1024, 512).file(), file.file());
    // Has no StreamInfo, unlike FileLikeOutput, so no file can be found.
    RecordedOutput memory;
    EXPECT_EQ(qel::BufferedOutputStream(memory, 1024, 512).file(), nullptr);
}

TEST(BufferedOutputStream, TakesNothingOfAWriteThatFails)
{
    RecordedOutput output;
    qel::BufferedOutputStream stream(output, 256, 256);
    writeText(stream, std::string(200, 'a'));
    output.isFull = true;
    // 200 + 100 bytes exceed the buffer, so the write has to send a block and fails. Twice,
    // because a part of the text kept by either attempt would show up as additional b's at the
    // end.
    for (int i = 0; i < 2; ++i)
        expectException(28, "No space left on device", [&] { writeText(stream, std::string(100, 'b')); });
    output.isFull = false;
    writeText(stream, std::string(100, 'b'));
    stream.close();
    EXPECT_EQ(output.text, std::string(200, 'a') + std::string(100, 'b'));
}

TEST(BufferedOutputStream, RefusesWhatComesTooLate)
{
    RecordedOutput output;
    qel::BufferedOutputStream stream(output, 256, 256);
    stream.write('a');
    stream.close();
    expectException(257, "write: Stream is already closed", [&] { stream.write('b'); });
    expectException(257, "write: Stream is already closed", [&] { writeText(stream, "b"); });
    // Unlike write, flush after close is silently ignored.
    stream.flush();
    EXPECT_EQ(output.text, "a");
}

TEST(BufferedOutputStream, TellsOfAFullDiskUntilItIsDestroyed)
{
    RecordedOutput output;
    output.isFull = true;
    {
        // The byte is still unsent when this scope ends. The destructor fails to write it and must
        // keep that to itself, as an exception leaving a destructor would end the program.
        qel::BufferedOutputStream stream(output, 1024, 512);
        stream.write('a');
        expectException(28, "No space left on device", [&] { stream.flush(); });
    }
    qel::BufferedOutputStream stream(output, 1024, 512);
    stream.write('a');
    expectException(28, "No space left on device", [&] { stream.close(); });
    // Although flushing failed, close has closed the output and the stream. The count of 1 also
    // shows that the first stream's destructor left the output open.
    EXPECT_EQ(output.closed, 1);
    expectException(257, "write: Stream is already closed", [&] { stream.write('b'); });
}
