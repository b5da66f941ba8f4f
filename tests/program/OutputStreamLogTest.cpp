/*
 * Checks how an OutputStreamLog writes wide messages to a stream, one block with a line break for
 * each, while byte messages stay in the text of the log. Most tests write to a RecordedOutput,
 * which keeps text and blocks and can play a full device. One uses a debug stream to see how the
 * level of a message affects its lines.
 */
#include "rq_core/program/OutputStreamLog.h"

#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "rq_core/io/DebugStreams.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <thread>

using qel::OutputStreamLog;

namespace {

/// Gives access to the function that subclasses override.
class OpenLog : public OutputStreamLog {
public:
    using OutputStreamLog::OutputStreamLog;
    using OutputStreamLog::writeMessage;
};

}

TEST(OutputStreamLog, WritesAMessageABlock)
{
    // The length is an upper limit: 2 of "text" gives "te", and 9 stops at the end of the text.
    // 0xFFFFFFFF takes all of it, but 0xFFFFFFFE gives an empty line, as null does.
    struct {
        char16_t const* text;
        unsigned int length;
        std::string written;
    } const cases[] = {
        {u"A\u20AC\u00FC", 3, "A\u20AC\u00FC\n"},
        {u"text", 2, "te\n"},
        {u"text", 9, "text\n"},
        {u"text", 0xFFFFFFFF, "text\n"}, // all of it
        {u"text", 0xFFFFFFFE, "\n"},
        {u"text", 0, "\n"},
        {nullptr, 4, "\n"},
    };
    RecordedOutput output;
    OpenLog log(output);
    for (auto const& c : cases) {
        log.writeMessage(UQLOGLEVEL_INFO, units(c.text), c.length);
        EXPECT_EQ(output.take(), c.written) << c.length;
    }
    // Text and line break arrive together, even for an empty message, and the log leaves the
    // stream open.
    EXPECT_EQ(output.blocks.size(), std::size(cases));
    EXPECT_EQ(output.closed, 0);
}

TEST(OutputStreamLog, KeepsBytesToItself)
{
    RecordedOutput output;
    OutputStreamLog log(output);
    log.setThreshold(UQLOGLEVEL_ERROR);
    log.logError("bytes");
    log.logError(units(u"units"));
    EXPECT_EQ(textOf(log.text()), "bytes\n");
    EXPECT_EQ(output.text, "units\n");
}

TEST(OutputStreamLog, TellsADebugStreamTheLevel)
{
    qel::DebugOutputStream stream(nullptr, UQLOGLEVEL_INFO);
    OutputStreamLog log(stream);
    log.setThreshold(UQLOGLEVEL_INFO);
    testing::internal::CaptureStderr();
    // This has no line break and the level of the stream, so the info message continues the line
    // as "ainfo".
    writeText(stream, "a");
    log.logInfo(units(u"info"));
    writeText(stream, "b");
    log.logError(units(u"error")); // another level: what was begun is a line of its own
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "ainfo\nb\nerror\n");
}

TEST(OutputStreamLog, IsFreeForOthersAfterAFailure)
{
    RecordedOutput output;
    OutputStreamLog log(output);
    log.setThreshold(UQLOGLEVEL_INFO);
    output.isFull = true;
    expectException(28, "No space left on device", [&] { log.logInfo(units(u"lost")); });
    output.isFull = false;
    // Another thread has to do this: a lock left behind by the failure could let its own thread in
    // again but would block this one for ever.
    std::thread([&] { log.logInfo(units(u"kept")); }).join();
    EXPECT_EQ(output.text, "kept\n");
}
