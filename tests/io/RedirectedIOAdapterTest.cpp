/*
 * Drives a stream through the adapter's record of plain function pointers, where outcomes are
 * status codes and results come back through pointers. `Redirected` owns the adapter and turns
 * each function pointer into a method, keeping the last results in its public fields. The small
 * stream classes supply what the tests need: one runs an action, usually a throw, inside each
 * call, and the other has a file to name. The tests check the code, the result fields and the
 * stream's own state together, since a failure must leave the latter two alone.
 */
#include "rq_core/io/RedirectedIOAdapter.h"

#include "io/PiecewiseInput.h"
#include "io/RecordedOutput.h"
#include "io/ScratchFile.h"
#include "rq_core/io/File.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <functional>
#include <new>
#include <pthread.h>

using Adapter = qel::RedirectedIOAdapter;

namespace {

/// The record as a library with plain functions sees it.
class Redirected {
public:
    explicit Redirected(qel::Stream& stream)
        : m_adapter(stream)
    {
    }

    int close() { return m_record->close(m_record); }
    int read(unsigned int count)
    {
        // The text serves as the buffer and is then cut to what was read. This relies on the
        // callback setting `done`: were it left at 77, a read of 3 would give a text of 77 bytes.
        text.assign(count, 0);
        int const result = m_record->read(m_record, reinterpret_cast<unsigned char*>(text.data()), count, &done);
        text.resize(done);
        return result;
    }
    int write(std::string data)
    {
        return m_record->write(m_record, reinterpret_cast<unsigned char*>(data.data()), static_cast<unsigned int>(data.size()), &done);
    }
    int seek(unsigned short whence, int offset) { return m_record->seek(m_record, whence, offset); }
    int seek64(unsigned short whence, long offset) { return m_record->seek64(m_record, whence, offset); }
    int tell() { return m_record->tell(m_record, &position); }
    int tell64() { return m_record->tell64(m_record, &position64); }
    int getInfo(unsigned int what, void* info) { return m_record->getInfo(m_record, what, info); }
    int flush() { return m_adapter.flush(); }

    std::string text;
    // 77 is a marker in all three result fields: a test that still finds it knows that the call
    // wrote nothing there.
    unsigned int done = 77;
    unsigned int position = 77;
    long position64 = 77;

private:
    Adapter m_adapter;
    // Must stay below `m_adapter`, because members are initialized in the order of their
    // declaration and this one is taken from it.
    qel::RedirectedIOCallbacks* m_record = m_adapter.callbacks();
};

/// Runs `action` at every call.
class Misbehaving : public ScratchFile {
public:
    using ScratchFile::read;
    using ScratchFile::write;

    explicit Misbehaving(std::function<void()> behaviour)
        : action(std::move(behaviour))
    {
    }

    void close() override { action(); }
    // If the action returns normally, this counts as a read of 0 bytes.
    int read(unsigned char*, int) override { return action(), 0; }
    void flush() override { action(); }
    void write(unsigned char const*, int) override { action(); }
    unsigned long long tell() override { return action(), 0; }

    std::function<void()> action;
};

// Is a stream and a `StreamInfo` in one object, which lets the adapter ask the stream for its
// file. The file is borrowed and may be null.
class NamedFile : public ScratchFile, public qel::StreamInfo {
public:
    explicit NamedFile(qel::File const* file)
        : m_file(file)
    {
    }
    qel::File const* file() override { return m_file; }

private:
    qel::File const* m_file;
};

}

TEST(RedirectedIOAdapter, ReadsAndTellsTheEnd)
{
    PiecewiseInput endsWithMinusOne("abcde");
    ScratchFile endsWithZero;
    endsWithZero.bytes = "abcde";
    // `ScratchFile` reports its end as a read of 0 bytes and the other stream as -1; both must
    // come out as `END_OF_DATA`.
    for (qel::Stream* const stream : {static_cast<qel::Stream*>(&endsWithMinusOne), static_cast<qel::Stream*>(&endsWithZero)}) {
        Redirected io(*stream);
        EXPECT_EQ(io.read(3), Adapter::OK);
        EXPECT_EQ(io.text, "abc");
        // A short read is a success: 10 bytes are asked for, 2 are left, and `done` becomes 2.
        // Only a read that gets nothing tells the end.
        EXPECT_EQ(io.read(10), Adapter::OK);
        EXPECT_EQ(io.text, "de");
        EXPECT_EQ(io.read(10), Adapter::END_OF_DATA);
        EXPECT_EQ(io.done, 0);
    }
    // The file is at its end by now, but asking for 0 bytes and getting 0 is no end of data.
    EXPECT_EQ(Redirected(endsWithZero).read(0), Adapter::OK);
    RecordedOutput output;
    EXPECT_EQ(Redirected(output).read(3), Adapter::FAILED);
}

TEST(RedirectedIOAdapter, WritesAllOrFails)
{
    RecordedOutput output;
    Redirected io(output);
    EXPECT_EQ(io.write("abc"), Adapter::OK);
    EXPECT_EQ(io.done, 3);
    EXPECT_EQ(io.flush(), Adapter::OK);
    output.isFull = true;
    EXPECT_EQ(io.write("de"), Adapter::FAILED);
    // Still the count of the write before, as the failed one doesn't touch it.
    EXPECT_EQ(io.done, 3);
    EXPECT_EQ(output.text, "abc");

    PiecewiseInput input("");
    Redirected readOnly(input);
    // Without an output side, writing and flushing succeed and do nothing, which shows only in
    // `done` keeping its 77.
    EXPECT_EQ(readOnly.write("abc"), Adapter::OK);
    EXPECT_EQ(readOnly.done, 77);
    EXPECT_EQ(readOnly.flush(), Adapter::OK);
}

TEST(RedirectedIOAdapter, SeeksWithinTheData)
{
    ScratchFile file;
    file.bytes = "0123456789";
    Redirected io(file);
    // The rows depend on their order, as each starts where the one above ended. `whence` 0 counts
    // from the start, 1 from the current position and 2 from the end: 4 + 3 is 7, and 10 - 4 is 6.
    // A target before the start, such as 4 - 10, fails and moves nothing, and so do the two
    // extreme offsets, whose sums must not overflow into a valid position. `whence` 3 is accepted
    // without moving.
    struct {
        unsigned short whence;
        long offset;
        int result;
        std::size_t position;
    } const cases[] = {
        {0, 4, Adapter::OK, 4},
        {1, -10, Adapter::FAILED, 4},
        {1, 3, Adapter::OK, 7},
        {2, 0, Adapter::OK, 10},
        {2, -4, Adapter::OK, 6},
        {0, -1, Adapter::FAILED, 6},
        {3, 1, Adapter::OK, 6},
        {1, LONG_MAX, Adapter::FAILED, 6},
        {2, LONG_MIN, Adapter::FAILED, 6},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::Message() << c.offset << " from " << c.whence);
        EXPECT_EQ(io.seek64(c.whence, c.offset), c.result);
        EXPECT_EQ(io.tell64(), Adapter::OK);
        EXPECT_EQ(io.position64, c.position);
    }
    // The narrow calls share the position with the wide ones: 6 - 2 is 4.
    EXPECT_EQ(io.seek(1, -2), Adapter::OK);
    EXPECT_EQ(io.tell(), Adapter::OK);
    EXPECT_EQ(io.position, 4);

    RecordedOutput output;
    Redirected forwardOnly(output);
    EXPECT_EQ(forwardOnly.seek(0, 0), Adapter::FAILED);
    EXPECT_EQ(forwardOnly.tell(), Adapter::FAILED);
    EXPECT_EQ(forwardOnly.tell64(), Adapter::FAILED);
}

TEST(RedirectedIOAdapter, TellsPositionsBeyondFourGigabytesOnlyIn64Bits)
{
    class FarFile : public ScratchFile {
    public:
        // The first position that no longer fits into 32 bits. Cut down, it would read as 0, so
        // `tell()` has to fail instead.
        unsigned long long tell() override { return 1ULL << 32; }
        unsigned long long seekFromStart(unsigned long long) override
        {
            // A seek to the position that the stream already has must succeed without reaching the
            // stream.
            ADD_FAILURE() << "it is there already";
            return 0;
        }
    } file;
    Redirected io(file);
    EXPECT_EQ(io.tell(), Adapter::FAILED);
    EXPECT_EQ(io.position, 77);
    EXPECT_EQ(io.tell64(), Adapter::OK);
    EXPECT_EQ(io.position64, 1L << 32);
    EXPECT_EQ(io.seek64(0, 1L << 32), Adapter::OK);
}

TEST(RedirectedIOAdapter, LetsNoExceptionOut)
{
    // A library exception, a standard one and a plain int: catching by base class alone would let
    // the last one through.
    std::function<void()> const actions[] = {
        [] { throw qel::Exception(1, ""); },
        [] { throw std::bad_alloc(); },
        [] { throw 18; },
    };
    for (auto const& action : actions) {
        Misbehaving stream(action);
        Redirected io(stream);
        EXPECT_EQ(io.read(1), Adapter::FAILED);
        EXPECT_EQ(io.write("a"), Adapter::FAILED);
        EXPECT_EQ(io.flush(), Adapter::FAILED);
        EXPECT_EQ(io.seek(0, 0), Adapter::FAILED);
        EXPECT_EQ(io.tell(), Adapter::FAILED);
        // The stream would throw again on a second close, so the `OK` below proves that it isn't
        // asked twice.
        EXPECT_EQ(io.close(), Adapter::FAILED);
        EXPECT_EQ(io.close(), Adapter::OK); // only tried once
    }
}

// With glibc, cancelling a thread unwinds its stack like an exception, and a catch-all that
// doesn't rethrow it brings the process down. The adapter must therefore let this one pass,
// although it holds back all others.
TEST(RedirectedIOAdapter, LetsItsThreadBeCancelled)
{
    pthread_t thread;
    auto const read = [](void*) -> void* {
        Misbehaving stream([] {
            // This only files the request; the next call acts on it, right inside the stream's
            // read.
            pthread_cancel(pthread_self());
            pthread_testcancel();
        });
        Redirected(stream).read(1);
        return nullptr;
    };
    ASSERT_EQ(pthread_create(&thread, nullptr, read, nullptr), 0);
    void* result;
    pthread_join(thread, &result);
    EXPECT_EQ(result, PTHREAD_CANCELED);
}

TEST(RedirectedIOAdapter, NamesTheFile)
{
    std::string const longName(300, 'n');
    // `name` is the last part of the path, cut to 256 characters, and `bytes` is the whole path in
    // UTF-8. The second path has 7 units but 9 bytes, so a size taken from the units would be too
    // small.
    struct {
        qel::WString path;
        std::string name;
        std::string bytes;
    } const cases[] = {
        {"/tmp/a.txt", "a.txt", "/tmp/a.txt"},
        {units(u"/tmp/\u0141\u00E4"), "\u0141\u00E4", "/tmp/\u0141\u00E4"}, // more bytes than units
        {qel::String(("/" + longName).c_str()), longName.substr(0, 256), "/" + longName},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.bytes);
        qel::File const file(c.path, nullptr);
        NamedFile stream(&file);
        Redirected io(stream);

        // Holds 256 characters and the terminator, which the cut name of the last case fills
        // exactly.
        char buffer[257];
        EXPECT_EQ(io.getInfo(3, buffer), Adapter::OK);
        EXPECT_EQ(buffer, c.name);
        // Unlike the name, a whole path is refused rather than cut: the last one has 301 bytes.
        if (c.bytes.size() > 255) {
            EXPECT_EQ(io.getInfo(6, buffer), Adapter::BUFFER_TOO_SMALL);
        } else {
            EXPECT_EQ(io.getInfo(6, buffer), Adapter::OK);
            EXPECT_EQ(buffer, c.bytes);
        }

        // Asked twice: the first call has no room and learns the size with the terminator, 11 for
        // "/tmp/a.txt", and the second brings a buffer of that size.
        qel::RedirectedIOPath path = {0, nullptr};
        EXPECT_EQ(io.getInfo(27, &path), Adapter::BUFFER_TOO_SMALL);
        EXPECT_EQ(path.size, c.bytes.size() + 1);
        std::string room(path.size, '?');
        path.buffer = room.data();
        EXPECT_EQ(io.getInfo(27, &path), Adapter::OK);
        EXPECT_EQ(room, c.bytes + '\0');
    }
}

TEST(RedirectedIOAdapter, AnswersOtherQuestionsTheSameForEveryStream)
{
    PiecewiseInput noInfo("");
    NamedFile noFile(nullptr);
    // A stream that offers no `StreamInfo` and one whose file is null must be indistinguishable.
    for (qel::Stream* const stream : {static_cast<qel::Stream*>(&noInfo), static_cast<qel::Stream*>(&noFile)}) {
        Redirected io(*stream);
        for (unsigned int what = 0; what < 40; ++what) {
            SCOPED_TRACE(what);
            int const expected = what == 3 || what == 6 || what == 15 || what == 20 || what == 27 ? Adapter::FAILED
                : what == 4                                                                       ? Adapter::NO_SUCH_INFO
                : what == 14 || what == 24                                                        ? Adapter::OK
                                                                                                  : Adapter::UNKNOWN_INFO;
            // Shows which answers write something: 14 stores 15, while 24 succeeds and stores
            // nothing. The failing questions must not touch it either.
            unsigned int info = 77;
            EXPECT_EQ(io.getInfo(what, &info), expected);
            EXPECT_EQ(info, what == 14 ? 15 : 77);
        }
    }
}
