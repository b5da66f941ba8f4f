/*
 * Tests three wrappers around streams: one counts and times the calls it forwards, one makes an
 * input that can be read only once seekable, and one asks for its backing stream at the first
 * write. The streams underneath record what reaches them, so the tests compare the wrapper's
 * answers with what happened below. Counters are compared as one tuple, and random contents come
 * from a fixed seed, so failures can be repeated.
 */
#include "rq_core/io/StreamAdapters.h"

#include "io/PiecewiseInput.h"
#include "io/RecordedOutput.h"
#include "io/ScratchFile.h"
#include "io/WriteText.h"
#include "rq_core/io/MemoryStreams.h"
#include "util/Throws.h"

#include <chrono>
#include <functional>
#include <random>
#include <thread>
#include <tuple>

namespace {

/// A file that knows which one it is.
class FileLike : public ScratchFile, public qel::StreamInfo {
public:
    // The pointer only serves as an identity to compare; it must not be dereferenced.
    qel::File const* file() override { return reinterpret_cast<qel::File const*>(this); }
};

/// Works for two milliseconds and fails.
class SlowFailure : public ScratchFile {
public:
    using ScratchFile::read;
    using ScratchFile::write;

    // Needs no return statement, as `fail()` never returns.
    int read(unsigned char*, int) override { fail(); }
    void write(int) override { fail(); }

private:
    [[noreturn]] static void fail()
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        throw qel::IOException(5, "Input/output error");
    }
};

auto countsOf(qel::TrackingIOAdapter const& stream)
{
    // The order matters to each `Counts(...)` below: calls and bytes read, calls and bytes
    // written, seeks, position queries. `Counts()` is all zeros.
    auto const& usage = stream.usage();
    return std::tuple(usage.readCalls, usage.bytesRead, usage.writeCalls, usage.bytesWritten, usage.seekCalls, usage.positionCalls);
}
using Counts = decltype(countsOf(std::declval<qel::TrackingIOAdapter>()));

std::string randomBytes(int count)
{
    // A default-constructed generator has a fixed seed, so shorter results are prefixes of longer
    // ones.
    std::mt19937 random;
    std::string bytes;
    for (int i = 0; i < count; ++i)
        bytes += static_cast<char>(random());
    return bytes;
}

/// Up to `count` bytes from one read, or "end".
std::string readText(qel::InputStream& stream, int count)
{
    std::string text(static_cast<std::size_t>(count), 0);
    int const done = stream.read(reinterpret_cast<unsigned char*>(text.data()), count);
    // Keeps the two kinds of nothing apart: -1 gives "end" and 0 gives an empty text.
    return done < 0 ? "end" : text.substr(0, static_cast<std::size_t>(done));
}

/// Hands out a file, after some refusals.
class Backings : public qel::CreateOnWriteCallback {
public:
    class File : public ScratchFile {
    public:
        void close() override
        {
            // Counts the attempt before throwing, since `release()` compares this count with its
            // own even when closing failed.
            ScratchFile::close();
            if (failsToClose)
                throw qel::IOException(28, "No space left on device");
        }

        bool failsToClose = false;
    };

    qel::SeekableIOStream* create(qel::CreateOnWriteSeekableIOStream&) override
    {
        ++asked;
        // Null is a refusal. With `refusals` at 1, the second request gets the file.
        return asked > refusals ? &file : nullptr;
    }
    void release(qel::CreateOnWriteSeekableIOStream&, qel::SeekableIOStream* backing) override
    {
        EXPECT_EQ(backing, &file);
        ++released;
        // The backing must be closed before it is released, and once for each release.
        EXPECT_EQ(file.closed, released);
    }

    File file;
    int refusals = 0;
    int asked = 0;
    int released = 0;
};

}

TEST(TrackingIOAdapter, CountsWhatGoesThrough)
{
    FileLike file;
    qel::TrackingIOAdapter stream(file);
    stream.write('a');
    writeText(stream, "bcdef");
    stream.flush();
    // The flush counts as a write call without bytes: 'a', the block and the flush make 3 calls
    // and 6 bytes.
    EXPECT_EQ(countsOf(stream), Counts(0, 0, 3, 6, 0, 0));

    EXPECT_EQ(stream.seekFromStart(1), 1);
    EXPECT_EQ(stream.read(), 'b');
    EXPECT_EQ(stream.available(), 4);
    EXPECT_EQ(stream.skip(1), 1);
    EXPECT_EQ(readText(stream, 10), "def");
    EXPECT_EQ(stream.read(), -1);
    EXPECT_EQ(stream.seekFromEnd(2), 4);
    EXPECT_EQ(stream.seekFromCurrent(-3), 1);
    EXPECT_EQ(stream.tell(), 1);
    EXPECT_EQ(stream.length(), 6);
    EXPECT_EQ(stream.file(), file.file());
    // The read that met the end counts as a call, giving 3 calls for 1 + 3 + 0 bytes. `skip()` is
    // among the 4 seeks, `tell()` and `length()` are the 2 position queries, and `available()` and
    // `file()` count nowhere.
    EXPECT_EQ(countsOf(stream), Counts(3, 4, 3, 6, 4, 2));

    stream.close();
    EXPECT_EQ(file.closed, 1);
    EXPECT_FALSE(stream.isOpen());
    stream.reset();
    EXPECT_EQ(countsOf(stream), Counts());
    // Closing changes what `isOpen()` says but doesn't block calls, and resetting clears the
    // counters without moving the file, which is still at 1.
    EXPECT_EQ(stream.read(), 'b'); // still forwarded
}

TEST(TrackingIOAdapter, RefusesWhatTheStreamCannotDo)
{
    unsigned char byte = 0;
    qel::DataBufferInputStream input(&byte, 1);
    RecordedOutput output;
    qel::TrackingIOAdapter reader(input);
    qel::TrackingIOAdapter writer(output);
    // Each wrapper is given a stream with one side only, and each call to an absent side must name
    // the interface it lacks.
    struct {
        char const* failure;
        std::vector<std::function<void()>> calls;
    } const cases[] = {
        {"Stream doesn't expose an InputStream interface",
            {[&] { writer.available(); }, [&] { writer.read(); }, [&] { writer.read(&byte, 1); }, [&] { writer.skip(1); }}},
        {"Stream doesn't expose an OutputStream interface",
            {[&] { reader.flush(); }, [&] { reader.write(1); }, [&] { reader.write(&byte, 1); }}},
        {"Stream doesn't expose an SeekableStream interface",
            {[&] { reader.tell(); }, [&] { reader.length(); }, [&] { reader.seekFromStart(0); }, [&] { reader.seekFromEnd(0); },
                [&] { reader.seekFromCurrent(0); }}},
        {"Stream doesn't expose an StreamInfo interface", {[&] { reader.file(); }}},
    };
    for (auto const& c : cases) {
        for (auto const& call : c.calls)
            expectException(18, c.failure, call);
    }
    // Refused calls must not be counted.
    EXPECT_EQ(countsOf(reader), Counts());
    EXPECT_EQ(countsOf(writer), Counts());
}

TEST(TrackingIOAdapter, TimesCallsThatFailToo)
{
    SlowFailure file;
    qel::TrackingIOAdapter stream(file);
    expectException(5, "Input/output error", [&] { stream.read(); });
    expectException(5, "Input/output error", [&] { stream.write(1); });
    // The failing stream sleeps for 2,000 microseconds, so the time must be recorded although the
    // call threw. The counters below stay at zero.
    EXPECT_GT(stream.usage().readTimer.getTotalMicroseconds(), 1000);
    EXPECT_GT(stream.usage().writeTimer.getTotalMicroseconds(), 1000);
    EXPECT_EQ(countsOf(stream), Counts());
}

TEST(SeekableInputStreamAdapter, GoesAnywhereInAStreamThatIsReadOnce)
{
    std::string const data = randomBytes(40'000);
    for (int const portion : {INT_MAX, 10'000, 7}) {
        // 0 means that the length isn't known, 40,000 is right and 50,000 is too much. The outcome
        // must be the same for all three, so `length()` has to end up at the real 40,000.
        for (unsigned int const length : {0, 40'000, 50'000}) {
            SCOPED_TRACE(testing::Message() << portion << " bytes a read, length " << length);
            PiecewiseInput source(data, portion);
            qel::SeekableInputStreamAdapter stream(source, length);
            std::mt19937 random;
            std::size_t position = 0;
            for (int i = 0; i < 300; ++i) {
                int const count = static_cast<int>(random() % 20'000);
                switch (random() % 4) {
                case 0:
                    // Goes up to 44,999, so some positions lie beyond the data; they are allowed,
                    // but reads there must give "end".
                    position = stream.seekFromStart(random() % 45'000);
                    break;
                case 1:
                    // Moves by -10,000 to 9,999. The result is taken from the stream because a
                    // move before the start stops at 0.
                    position = stream.seekFromCurrent(count - 10'000);
                    break;
                case 2:
                    position += static_cast<std::size_t>(stream.skip(count));
                    break;
                default:
                    // The check comes first because `substr()` throws for a position beyond the
                    // text.
                    std::string const expected = position < data.size() ? data.substr(position, static_cast<std::size_t>(count)) : "end";
                    // Compared outside the macro, which would otherwise print thousands of random
                    // bytes on a failure.
                    ASSERT_TRUE(readText(stream, count) == expected) << position << ", " << count;
                    position += position < data.size() ? expected.size() : 0;
                }
                ASSERT_EQ(stream.tell(), position);
            }
            EXPECT_EQ(stream.length(), data.size());
            EXPECT_EQ(stream.seekFromEnd(100), 39'900);
            EXPECT_EQ(readText(stream, 200), data.substr(39'900));
            EXPECT_EQ(stream.read(), -1);
            // Further back than the data is long, which stops at the start and leaves all 40,000
            // bytes available.
            EXPECT_EQ(stream.seekFromEnd(50'000), 0);
            EXPECT_EQ(stream.available(), 40'000);
        }
    }
}

TEST(SeekableInputStreamAdapter, ReadsItsSourceInBlocksAndNoFurtherThanNeeded)
{
    PiecewiseInput source(randomBytes(40'000));
    qel::SeekableInputStreamAdapter stream(source, 0);
    EXPECT_EQ(stream.read(), static_cast<unsigned char>(source.bytes[0]));
    // Even a single byte fetches a whole block.
    EXPECT_EQ(source.position, 16'384);
    EXPECT_EQ(stream.length(), 40'000);
    // Blocks of 16,384, 16,384 and 7,232 bytes make up the 40,000.
    EXPECT_EQ(source.reads, 4); // the last one meets the end

    // A pipe may never give more bytes than were asked for.
    PiecewiseInput live("0123456789", 3);
    // A known length is a limit for reading the source: of its 10 bytes only 5 may be taken. The
    // first read brings 3, of which "01" is handed out at once, and the rest follows with the next
    // request.
    qel::SeekableInputStreamAdapter first(live, 5);
    EXPECT_EQ(readText(first, 2), "01");
    EXPECT_EQ(live.reads, 1);
    EXPECT_EQ(readText(first, 100), "234");
    // Seeking beyond the 5 bytes is fine, but there is nothing to skip from there and no reason to
    // touch the source.
    first.seekFromStart(7);
    EXPECT_EQ(first.skip(1), 0);
    EXPECT_EQ(live.position, 5);
}

TEST(SeekableInputStreamAdapter, StaysWithinItsData)
{
    PiecewiseInput source("0123456789");
    qel::SeekableInputStreamAdapter stream(source, 0);
    EXPECT_EQ(stream.seekFromStart(50), 50);
    EXPECT_EQ(stream.available(), 0x1000000); // only a hint
    // Adding 10 to this position gives 6, which would look like an offset within the 10 bytes if
    // only the sum were checked.
    stream.seekFromStart(ULLONG_MAX - 3);
    EXPECT_EQ(readText(stream, 10), "end"); // the end of that read has wrapped around
    stream.seekFromStart(3);
    EXPECT_EQ(stream.seekFromCurrent(-5), 0);
    EXPECT_EQ(readText(stream, 0), "");
    EXPECT_EQ(stream.skip(-1), 0);
    EXPECT_EQ(stream.skip(100), 10);

    PiecewiseInput nothing("");
    qel::SeekableInputStreamAdapter empty(nothing, 0);
    EXPECT_EQ(empty.length(), 0);
    EXPECT_EQ(empty.read(), -1);
    // The end is remembered, so `length()` and `read()` together ask the source once.
    EXPECT_EQ(nothing.reads, 1);
}

TEST(SeekableInputStreamAdapter, GoesOnAfterAFailure)
{
    PiecewiseInput source(randomBytes(40'000));
    // The first block arrives and the second fails. The caller gets the exception rather than part
    // of the data, and the position stays at 0, so the same read can be repeated.
    source.failsAt = 16'384;
    qel::SeekableInputStreamAdapter stream(source, 0);
    expectException(5, "Input/output error", [&] { readText(stream, 20'000); });
    expectException(5, "Input/output error", [&] { stream.skip(20'000); });
    EXPECT_EQ(stream.tell(), 0);
    source.failsAt = std::string::npos;
    // Nothing that arrived before the failure may be lost or doubled.
    EXPECT_TRUE(readText(stream, 50'000) == source.bytes);
}

TEST(CreateOnWriteSeekableIOStream, IsEmptyUntilTheFirstWrite)
{
    // Must outlive the stream, whose destructor calls `release()` on it.
    Backings backings;
    backings.refusals = 1;
    {
        qel::CreateOnWriteSeekableIOStream stream(backings);
        EXPECT_EQ(stream.read(), -1);
        EXPECT_EQ(readText(stream, 5), "end");
        EXPECT_EQ(stream.available() + stream.skip(5), 0);
        EXPECT_EQ(stream.length() + stream.tell() + stream.seekFromStart(5) + stream.seekFromEnd(5) + stream.seekFromCurrent(5), 0);
        stream.flush();
        // None of the calls so far needs a backing, not even the flush.
        EXPECT_EQ(backings.asked, 0);

        // This write meets the refusal and is dropped without an error; the next one asks again.
        // After that the file is kept, so '!' doesn't ask a third time.
        writeText(stream, "dropped");
        writeText(stream, "kept");
        stream.write('!');
        EXPECT_EQ(backings.asked, 2);
        EXPECT_EQ(backings.file.bytes, "kept!");
        EXPECT_EQ(stream.seekFromEnd(5), 0);
        EXPECT_EQ(readText(stream, 10), "kept!");
    }
    // Checked after the block because it is the destructor that closes and releases here.
    EXPECT_EQ(backings.released, 1);
}

TEST(CreateOnWriteSeekableIOStream, IsClosedForGood)
{
    Backings backings;
    qel::CreateOnWriteSeekableIOStream stream(backings);
    stream.write('a');
    stream.close();
    stream.close();
    // A write after closing is dropped and must not ask for a new backing, so `asked` stays at 1.
    stream.write('b');
    EXPECT_EQ(stream.length(), 0);
    EXPECT_EQ(backings.asked, 1);
    EXPECT_EQ(backings.released, 1);
    EXPECT_EQ(backings.file.bytes, "a");

    Backings unused;
    // Where nothing was written, there is nothing to close or release.
    qel::CreateOnWriteSeekableIOStream(unused).close();
    EXPECT_EQ(unused.asked + unused.released, 0);
}

TEST(CreateOnWriteSeekableIOStream, ReleasesABackingThatFailsToClose)
{
    Backings backings;
    backings.file.failsToClose = true;
    qel::CreateOnWriteSeekableIOStream stream(backings);
    stream.write('a');
    // The caller learns of the failure, but only after the backing has been given back. The second
    // `close()` finds none and does nothing.
    expectException(28, "No space left on device", [&] { stream.close(); });
    EXPECT_EQ(backings.released, 1);
    stream.close();
    EXPECT_EQ(backings.released, 1);
    {
        // The destructor meets the same failure but must keep it to itself, as an exception
        // leaving a destructor normally ends the program. The release still happens.
        qel::CreateOnWriteSeekableIOStream destroyed(backings);
        destroyed.write('a');
    }
    EXPECT_EQ(backings.released, 2);
}
