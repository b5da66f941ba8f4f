/*
 * Checks that streams over an open C file hand out what has arrived without waiting for more.
 * Every test runs with both kinds of stream through `withEachStream`, on a pipe whose other end
 * the test itself fills, so that data comes at a known moment and in known amounts.
 */
#include "rq_core/io/BufferedInputStream.h"
#include "rq_core/io/CodingStreams.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/StandardStreams.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <future>
#include <string_view>

#include <unistd.h>

namespace {

/// A pipe whose writer stays open while it is read.
class LivePipe {
public:
    LivePipe()
    {
        int ends[2];
        if (::pipe(ends) != 0)
            std::abort();
        input = fdopen(ends[0], "r");
        m_writer = ends[1];
    }
    ~LivePipe()
    {
        close();
        std::fclose(input);
    }

    void write(std::string_view text) { EXPECT_EQ(::write(m_writer, text.data(), text.size()), std::ssize(text)); }
    void close()
    {
        // The descriptor is forgotten as it is closed, so the destructor may call this again after
        // a test has.
        if (m_writer >= 0)
            ::close(std::exchange(m_writer, -1));
    }
    /// Runs `read`. If it waits for more than was written, the writer closes, so that it ends all the same.
    template<typename Read>
    auto withoutWaiting(Read read)
    {
        // The read gets a thread of its own so that it can be timed. If it hangs, the writer must
        // close before get(), which would otherwise wait forever.
        auto result = std::async(std::launch::async, read);
        if (result.wait_for(std::chrono::seconds(5)) != std::future_status::ready) {
            ADD_FAILURE() << "waits for more than was written";
            close();
        }
        return result.get();
    }

    std::FILE* input;

private:
    int m_writer;
};

/// Runs `test` with each of the streams that read what is open already.
template<typename Test>
void withEachStream(Test test)
{
    {
        SCOPED_TRACE("FileInputStream");
        // Declared before the stream, so that the file outlives it.
        LivePipe pipe;
        qel::FileInputStream stream(pipe.input);
        test(pipe, stream);
    }
    SCOPED_TRACE("StandardInputStream");
    LivePipe pipe;
    qel::StandardInputStream stream(pipe.input);
    test(pipe, stream);
}

}

TEST(LiveInput, GivesWhatHasCome)
{
    withEachStream([](LivePipe& pipe, qel::InputStream& stream) {
        // Must not insist on a full buffer: just one line is in the pipe at each read.
        qel::BufferedInputStream lines(stream);
        qel::String line;
        for (char const* const text : {"first", "second"}) {
            pipe.write(text);
            pipe.write("\n");
            EXPECT_TRUE(pipe.withoutWaiting([&] { return lines.readLine(line); }));
            EXPECT_EQ(textOf(line), text);
        }
        qel::UTF8DecoderInputStream decoder(stream);
        // Two bytes that make one character, U+00E9; asking for a third would wait.
        pipe.write("\xC3\xA9");
        EXPECT_EQ(pipe.withoutWaiting([&] { return decoder.read(); }), 0xE9);

        // What doesn't fit the caller's buffer waits for the next read.
        unsigned char buffer[10];
        pipe.write("abcdefghijklm");
        EXPECT_EQ(pipe.withoutWaiting([&] { return stream.read(buffer, 10); }), 10);
        EXPECT_EQ(pipe.withoutWaiting([&] { return stream.read(buffer, 10); }), 3);
        EXPECT_EQ(buffer[0], 'k');
        pipe.write("z");
        pipe.close();
        EXPECT_EQ(stream.read(buffer, 10), 1);
        // Both 0 and -1 are accepted as the end when a block is read.
        EXPECT_LT(stream.read(buffer, 10), 1);
        EXPECT_EQ(stream.read(), -1);
    });
}

TEST(LiveInput, ComesInOrderWhateverTheHostHasTaken)
{
    withEachStream([](LivePipe& pipe, qel::InputStream& stream) {
        pipe.write("abc");
        // stdio now holds "bc", 'A' is pushed back in front of it, and "def" goes into the pipe.
        // The stream has to take them in that order.
        EXPECT_EQ(std::getc(pipe.input), 'a');
        std::ungetc('A', pipe.input);
        pipe.write("def");
        pipe.close();
        unsigned char block[10'000];
        std::string text;
        for (int count; (count = stream.read(block, sizeof block)) > 0;)
            text.append(block, block + count);
        EXPECT_EQ(text, "Abcdef");
    });
}

TEST(LiveInput, IsNotEndedByASignal)
{
    struct sigaction action = {};
    struct sigaction old;
    action.sa_handler = [](int) { }; // without SA_RESTART the system breaks off the read
    sigaction(SIGUSR1, &action, &old);
    withEachStream([](LivePipe& pipe, qel::InputStream& stream) {
        for (bool const asBlock : {true, false}) {
            // Signals are aimed at the thread that reads; one sent to the process could hit the
            // writer. Twenty of them, over at least 10 ms, come before the only byte.
            pthread_t const reader = pthread_self();
            auto writer = std::async(std::launch::async, [&] {
                for (int i = 0; i < 20; ++i) {
                    pthread_kill(reader, SIGUSR1);
                    usleep(500);
                }
                pipe.write("a");
            });
            unsigned char block[10'000];
            EXPECT_EQ(asBlock ? stream.read(block, sizeof block) : stream.read(), asBlock ? 1 : 'a');
            // Waits until no more signals come: once the old action is back, a late one could end
            // the process.
            writer.get();
        }
    });
    sigaction(SIGUSR1, &old, nullptr);
}
