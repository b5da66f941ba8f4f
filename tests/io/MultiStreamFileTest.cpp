/*
 * Drives MultiStreamFile, which keeps several growing streams in blocks of one seekable file. A
 * ScratchFile takes the place of the disk, and the tests look directly at its bytes, limit its
 * capacity and count how often it was closed. Streams are made by openStream(), known by an index
 * and given back by discardStream(); serialize() writes the open ones one after the other in the
 * order of their indexes. Expected contents are plain strings, which pattern() fills so that
 * misplaced blocks show up.
 */
#include "rq_core/io/MultiStreamFile.h"

#include "io/RecordedOutput.h"
#include "io/ScratchFile.h"
#include "io/WriteText.h"
#include "rq_core/io/BufferedOutputStream.h"
#include "rq_core/io/StreamAdapters.h"
#include "util/Throws.h"

#include <random>

namespace {

// Has to equal the block size MultiStreamFile uses, since places in the scratch file are computed
// from it.
constexpr int BLOCK = 8192;

/// Takes everything and keeps nothing.
class BottomlessFile : public ScratchFile {
public:
    using ScratchFile::write;

    // Dropping the bytes lets a test write at 3 GB without having the memory for it.
    void write(unsigned char const*, int) override { }
};

/// `length` bytes that differ from place to place and from `seed` to `seed`.
std::string pattern(int length, int seed = 0)
{
    std::string text(static_cast<std::size_t>(length), 0);
    // i * 7 alone repeats every 256 bytes, which would make all blocks of 8192 look alike. i / 251
    // adds 32 or 33 from one block to the next.
    for (int i = 0; i < length; ++i)
        text[static_cast<std::size_t>(i)] = static_cast<char>(i * 7 + i / 251 + seed);
    return text;
}

// Reads the whole stream and leaves it at its end, so a write that follows appends. Several tests
// rely on this.
std::string contentOf(qel::SeekableInputStream& stream)
{
    std::string text(stream.length(), 0);
    stream.seekFromStart(0);
    int const length = static_cast<int>(text.size());
    EXPECT_EQ(stream.read(reinterpret_cast<unsigned char*>(text.data()), length), length);
    EXPECT_EQ(stream.read(), -1);
    return text;
}

std::string serialized(qel::MultiStreamFile& file)
{
    RecordedOutput output;
    file.serialize(output);
    return output.text;
}

}

TEST(MultiStreamFile, KeepsSmallStreamsInMemory)
{
    ScratchFile scratch;
    qel::MultiStreamFile file(scratch);
    auto& stream = *file.openStream();
    std::string const text = pattern(2049);
    for (std::size_t i = 0; i < 2048; i += 64)
        writeText(stream, text.substr(i, 64));
    EXPECT_EQ(contentOf(stream) + serialized(file), text.substr(0, 2048) + text.substr(0, 2048));
    EXPECT_EQ(scratch.bytes.size(), 0);
    // Byte 2049 is one more than a stream may keep in memory, so the whole stream moves to the
    // file, not just this byte.
    stream.write(text.back());
    EXPECT_EQ(contentOf(stream) + serialized(file), text + text);
    EXPECT_EQ(scratch.bytes.size(), 2049);

    auto& large = *file.openStream();
    writeText(large, text.substr(0, 2048)); // at once, so it never was small
    // The first stream owns a whole block although it fills only 2049 bytes of it. The second
    // begins at 8192 and ends at 10240.
    EXPECT_EQ(scratch.bytes.size(), BLOCK + 2048);
}

TEST(MultiStreamFile, ReusesIndexesAndBlocks)
{
    ScratchFile scratch;
    // These bytes must be overwritten from the start, not kept or appended to.
    scratch.bytes = pattern(3 * BLOCK); // of no interest
    qel::MultiStreamFile file(scratch);
    qel::MultiStreamFile::MSFStream* streams[3];
    for (int i = 0; i < 3; ++i) {
        streams[i] = file.openStream();
        writeText(*streams[i], std::string(BLOCK, static_cast<char>('a' + i)));
    }
    file.discardStream(*streams[1]);
    EXPECT_EQ(serialized(file), std::string(BLOCK, 'a') + std::string(BLOCK, 'c'));

    streams[1] = file.openStream();
    // The lowest free index is given out first: 1 was just freed, and the next stream gets 3
    // because 0 to 2 are in use.
    EXPECT_EQ(file.findStream(*streams[1]), 1);
    EXPECT_EQ(file.findStream(*file.openStream()), 3);
    // Lands in the block that the discarded stream left between the two others, so the file
    // doesn't grow.
    writeText(*streams[1], std::string(BLOCK, 'd'));
    EXPECT_EQ(scratch.bytes, std::string(BLOCK, 'a') + std::string(BLOCK, 'd') + std::string(BLOCK, 'c'));

    // Knows nothing of the blocks `file` has used and begins at the first one again. The 'd'
    // behind it shows that the second round takes the freed block instead of a new one.
    qel::MultiStreamFile other(scratch);
    for (int i = 0; i < 2; ++i) {
        auto& only = *other.openStream();
        EXPECT_EQ(other.findStream(only), 0);
        writeText(only, std::string(BLOCK, 'e'));
        EXPECT_EQ(scratch.bytes.substr(0, BLOCK + 1), std::string(BLOCK, 'e') + 'd');
        other.discardStream(only);
    }
}

TEST(MultiStreamFile, KnowsItsOwnStreams)
{
    ScratchFile scratch;
    qel::MultiStreamFile file(scratch);
    qel::MultiStreamFile other(scratch);
    qel::Stream& own = *file.openStream();
    EXPECT_EQ(file.getStream(own), &own);
    EXPECT_TRUE(file.hasStream(own));
    // One stranger has the same index in another MultiStreamFile on the same scratch file; the
    // other is the scratch file itself. Neither index nor file may be enough to be accepted.
    for (qel::Stream* const stranger : {static_cast<qel::Stream*>(other.openStream()), static_cast<qel::Stream*>(&scratch)}) {
        EXPECT_EQ(file.findStream(*stranger), -1);
        expectException(15, "Invalid stream reference in MultiStreamFile::getStream()", [&] { file.getStream(*stranger); });
        expectException(15, "Invalid stream reference in MultiStreamFile::getStream()", [&] { file.discardStream(*stranger); });
    }
    file.close();
    EXPECT_EQ(scratch.closed, 1);
}

// Writes, seeks and discards at random, and does the same to a plain string for each stream. After
// each write the whole stream is compared, so the first wrong step is the one reported.
TEST(MultiStreamFile, AgreesWithPlainTextsWhateverHappens)
{
    ScratchFile scratch;
    scratch.bytes = pattern(100'000);
    qel::MultiStreamFile file(scratch);
    struct Pair {
        qel::MultiStreamFile::MSFStream* stream;
        std::string text;
    };
    std::vector<Pair> pairs;
    // The fixed seed gives the same steps in each run, so a failure can be repeated.
    std::mt19937 random(1);
    auto const below = [&](std::size_t limit) { return random() % limit; };
    for (int step = 0; step < 4000; ++step) {
        // One stream is added whenever fewer than two are open, so below() isn't asked for a
        // number below zero streams, which would divide by zero. Beyond that, one step in 20 adds
        // a stream until there are eight.
        if (pairs.size() < 2 || (pairs.size() < 8 && below(20) == 0))
            pairs.push_back({file.openStream(), {}});
        std::size_t const i = below(pairs.size());
        auto& [stream, text] = pairs[i];
        if (below(40) == 0) {
            file.discardStream(*stream);
            pairs.erase(pairs.begin() + static_cast<std::ptrdiff_t>(i));
            continue;
        }
        // Also beyond the end: what lies between is zero.
        std::size_t const position = below(text.size() + (below(4) == 0 ? 9000 : 1));
        std::string const piece = pattern(static_cast<int>(1 + below(below(3) == 0 ? 20'000 : 500)), step);
        stream->seekFromStart(position);
        writeText(*stream, piece);
        // resize() fills a gap with zeros before the piece goes in: 10 bytes, written to at 15
        // with 5 more, become 20 with zeros at 10 to 14.
        text.resize(std::max(text.size(), position + piece.size()));
        text.replace(position, piece.size(), piece);
        ASSERT_EQ(stream->tell(), position + piece.size());
        ASSERT_TRUE(contentOf(*stream) == text) << step;
    }
    // Freed indexes are used again, so the order of opening isn't that of serialize().
    std::sort(pairs.begin(), pairs.end(), [&](Pair& a, Pair& b) { return file.findStream(*a.stream) < file.findStream(*b.stream); });
    std::string all;
    for (Pair const& pair : pairs)
        all += pair.text;
    EXPECT_TRUE(serialized(file) == all);
}

TEST(MultiStreamFile, CopiesAStreamIntoItself)
{
    // 1500 bytes are held in memory, but adding them at 700 or at the end passes 2048, so the
    // stream moves to the file during the copy. 20,000 bytes occupy three blocks from the
    // beginning.
    for (int const length : {1500, 20'000}) {
        std::string const text = pattern(length);
        for (std::size_t const position : {std::size_t(0), std::size_t(700), text.size()}) {
            SCOPED_TRACE(std::to_string(length) + " bytes to " + std::to_string(position));
            ScratchFile scratch;
            scratch.capacity = 1'000'000;
            qel::MultiStreamFile file(scratch);
            auto& stream = *file.openStream();
            writeText(stream, text);
            stream.seekFromStart(position);
            // Copies the whole stream from its start to the current position. At 700, byte 0 lands
            // on byte 700 before that one has been copied, so a plain loop from front to back
            // would repeat the first 700 bytes.
            stream.copyToOutput(stream);
            EXPECT_TRUE(contentOf(stream) == text.substr(0, position) + text);
            EXPECT_TRUE(serialized(file) == contentOf(stream)); // and holds nothing else

            // Behind another stream it can't recognise itself.
            stream.seekFromEnd(0);
            qel::BufferedOutputStream buffered(stream, 256, 256);
            std::string const before = contentOf(stream);
            // The stream grows while it is being read. Only the length it had at the start may be
            // copied, or the copy would run after its own end.
            stream.copyToOutput(buffered);
            buffered.flush();
            EXPECT_TRUE(contentOf(stream) == before + before);
        }
    }
}

TEST(MultiStreamFile, CollectsItsStreamsInOneOfThem)
{
    /// Makes the stream when the first byte comes.
    class Opening : public qel::CreateOnWriteCallback {
    public:
        explicit Opening(qel::MultiStreamFile& owner)
            : file(owner)
        {
        }
        qel::SeekableIOStream* create(qel::CreateOnWriteSeekableIOStream&) override { return made = file.openStream(); }
        // Nothing to do: the stream stays in `file`, where the test reads it afterwards.
        void release(qel::CreateOnWriteSeekableIOStream&, qel::SeekableIOStream*) override { }

        qel::MultiStreamFile& file;
        qel::SeekableIOStream* made = nullptr;
    };

    ScratchFile scratch;
    scratch.capacity = 1'000'000;
    qel::MultiStreamFile file(scratch);
    qel::MultiStreamFile::MSFStream* streams[4];
    for (int i = 0; i < 4; ++i) {
        streams[i] = file.openStream();
        // Two streams of 1000 bytes, small enough for memory, and two of 10,000, which need
        // blocks. The seed i keeps them apart.
        writeText(*streams[i], pattern(1000 + 9000 * (i / 2), i));
    }
    std::string const all = serialized(file);
    std::string const own = contentOf(*streams[1]);
    file.serialize(*streams[1]);
    // The target leaves itself out. Its old bytes are 1000 to 1999 of `all`, so stream 0 and
    // streams 2 and 3 are what it gains.
    EXPECT_TRUE(contentOf(*streams[1]) == own + all.substr(0, 1000) + all.substr(2000));

    std::string const now = serialized(file);
    Opening callback(file);
    // Its stream is opened by the first byte written, in the midst of serialize(), and must not
    // become part of the output it receives.
    qel::CreateOnWriteSeekableIOStream late(callback);
    file.serialize(late);
    EXPECT_TRUE(contentOf(*callback.made) == now);
}

TEST(MultiStreamFile, LosesNothingToAFullDisk)
{
    ScratchFile scratch;
    scratch.capacity = 1000;
    qel::MultiStreamFile file(scratch);
    auto& stream = *file.openStream();
    std::string const text = pattern(2048);
    writeText(stream, text.substr(0, 2000));
    // With these bytes the stream outgrows memory, but its first 2000 don't fit into a file of
    // 1000. The move fails, and the stream must stay as it was.
    expectException(28, "No space left on device", [&] { writeText(stream, text); });
    EXPECT_EQ(stream.tell(), 2000);
    scratch.capacity = BLOCK;
    // 2000 + 10,000 bytes need two blocks and there is room for one. It takes 6192 of the new
    // bytes, which are kept.
    expectException(28, "No space left on device", [&] { writeText(stream, pattern(10'000)); });
    EXPECT_EQ(stream.length(), BLOCK); // up to the block that failed
    EXPECT_EQ(contentOf(stream), text.substr(0, 2000) + pattern(BLOCK - 2000));

    // Shortens the file behind the stream's back: the stream still counts 8192 bytes, of which
    // 5000 are left. The failed read must not move its position.
    scratch.bytes.resize(5000);
    stream.seekFromStart(100);
    unsigned char buffer[BLOCK];
    expectException(9, "Unexpected end of data in MultiStreamFile::readFromBlock()", [&] { stream.read(buffer, BLOCK); });
    EXPECT_EQ(stream.tell(), 100);
}

TEST(MultiStreamFile, SeeksInItsStreams)
{
    BottomlessFile bottomless;
    qel::MultiStreamFile file(bottomless);
    auto& stream = *file.openStream();
    // Lies beyond 31 bits. Seeking past the end is allowed and leaves the length at 0; only the
    // write below extends the stream.
    EXPECT_EQ(stream.seekFromStart((3ull << 30) - 1), (3ull << 30) - 1);
    EXPECT_EQ(stream.available(), 0);
    EXPECT_EQ(stream.length(), 0);
    stream.write(0);
    EXPECT_EQ(stream.length(), 3ull << 30);

    EXPECT_EQ(stream.seekFromStart(0), 0);
    // Almost twice as much is left, but the result is capped so that it fits an int.
    EXPECT_EQ(stream.available(), 0x70000000);
    EXPECT_EQ(stream.seekFromEnd(5), (3ull << 30) - 5);
    EXPECT_EQ(stream.available(), 5);
    // Seeking back past the start stops at 0. Likewise skip(-100) from 90 returns the -90 it could
    // go.
    EXPECT_EQ(stream.seekFromEnd(4ull << 30), 0);
    EXPECT_EQ(stream.skip(100), 100);
    EXPECT_EQ(stream.seekFromCurrent(-10), 90);
    EXPECT_EQ(stream.skip(-100), -90);
    // The largest offset there is, -1 as unsigned, leads to the start and not far beyond the end.
    EXPECT_EQ(stream.seekFromStart(-1ull), 0);
}
