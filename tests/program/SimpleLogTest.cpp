/*
 * Checks the text that a SimpleLog gathers in memory: which levels pass the threshold, how wide
 * and byte texts become UTF-8, and how exceptions are laid out. It also covers messages logged
 * from within a writer and from several threads at once. The tests read the text with text(),
 * which leaves it there, or takeText(), which empties the log.
 */
#include "rq_core/program/SimpleLog.h"

#include "rq_core/util/Exception.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

using qel::SimpleLog;

TEST(SimpleLog, WritesUpToItsThreshold)
{
    // A message passes if its level isn't above the threshold, with error as 0, warning as 1 and
    // info as 2. A threshold of 1 thus lets warnings and errors through, and a negative one
    // nothing.
    struct {
        int threshold;
        char const* text;
    } const cases[] = {
        {-99, ""},
        {-1, ""},
        {0, "error\nError\n"},
        {1, "warning\nWarning\nerror\nError\n"},
        {2, "info\nInfo\nwarning\nWarning\nerror\nError\n"},
        {100, "info\nInfo\nwarning\nWarning\nerror\nError\n"},
    };
    // A new log starts with -99 and stays silent until a threshold is set.
    EXPECT_EQ(SimpleLog().threshold(), cases[0].threshold);
    for (auto const& c : cases) {
        SimpleLog log;
        log.setThreshold(c.threshold);
        log.logInfo("info");
        log.logInfo(units(u"Info"));
        log.logWarning("warning");
        log.logWarning(units(u"Warning"));
        log.logError("error");
        log.message(UQLOGLEVEL_ERROR, units(u"Error"));
        EXPECT_EQ(textOf(log.text()), c.text) << c.threshold;
    }
}

TEST(SimpleLog, WritesUTF8)
{
    SimpleLog log;
    log.setThreshold(UQLOGLEVEL_INFO);
    // Null counts as an empty message and still gets its line break.
    log.logInfo(static_cast<char const*>(nullptr));
    // The last character takes two UTF-16 units, which must be joined into one UTF-8 sequence of
    // four bytes.
    log.logInfo(units(u"\u0391\u03B8\u03AE\u03BD\u03B1 \u00FC \U0001F600"));
    log.logInfo("\xC3\xBC \xFC"); // bytes stay what they are
    log.logInfo(qel::WString("\xC3\xBC").value());
    EXPECT_EQ(textOf(log.takeText()), "\n\u0391\u03B8\u03AE\u03BD\u03B1 \u00FC \U0001F600\n\u00FC \xFC\n\u00FC\n");
    log.logInfo("next");
    EXPECT_EQ(textOf(log.text()), "next\n");
}

TEST(SimpleLog, LetsItsWriterLog)
{
    struct NumberedLog : SimpleLog {
        using SimpleLog::writeMessage;
        void writeMessage(tagUQLOGLEVEL level, char const* text, unsigned int length) override
        {
            // For "first" the count is 1, so a second message is written from inside this call.
            // That one makes the count 2 and doesn't nest again.
            if (++m_count % 2 == 1)
                message(level, units(u"The next message has a number"));
            // Overwrites the buffer of the log before the text is written. The text must survive
            // this and the nested message, so it can't be something that lies in that buffer.
            m_buffer = qel::String::valueOf(m_count);
            SimpleLog::writeMessage(level, text, length);
        }
        int m_count = 0;
    };
    NumberedLog log;
    log.setThreshold(UQLOGLEVEL_INFO);
    log.logInfo(units(u"first"));
    log.logInfo("second");
    EXPECT_EQ(textOf(log.text()), "The next message has a number\nfirst\nThe next message has a number\nsecond\n");
}

TEST(SimpleLog, DescribesExceptions)
{
    struct {
        char const* context;
        char const* file;
        char const* text;
    } const cases[] = {
        {nullptr, nullptr, "No page\n"},
        {"in a.doc", nullptr, "No page\n     in a.doc\n"},
        {nullptr, "Page.cpp", "No page\n     Reported in: Page.cpp, line 12\n"},
        {"in a.doc", "Page.cpp", "No page\n     in a.doc\n     Reported in: Page.cpp, line 12\n"},
    };
    for (auto const& c : cases) {
        SimpleLog log;
        log.setThreshold(UQLOGLEVEL_ERROR);
        qel::Exception exception(18, "No page", nullptr, c.file, 12);
        // The context gets a line of its own between the message and the place of the report.
        if (c.context)
            exception.addContext(c.context);
        // Picks the overload for a constant exception, which has to describe it in full too.
        log.logError(std::as_const(exception));
        EXPECT_EQ(textOf(log.text()), c.text);
    }
}

TEST(SimpleLog, TakesMessagesFromSeveralThreads)
{
    constexpr int ROUNDS = 2000;
    SimpleLog log;
    log.setThreshold(UQLOGLEVEL_INFO);
    std::vector<std::thread> threads;
    for (char16_t const* const text : {u"first", u"other"}) {
        threads.emplace_back([&log, text] {
            for (int i = 0; i < ROUNDS; ++i)
                log.logInfo(units(text));
        });
    }
    std::string all;
    // Takes text while the threads still write, so a message could get lost or be taken twice
    // between two calls.
    for (int i = 0; i < ROUNDS; ++i)
        all += textOf(log.takeText());
    for (std::thread& thread : threads)
        thread.join();
    all += textOf(log.takeText());
    // Both texts have 6 bytes with their line break, so 2 threads with 2000 rounds make 24000
    // bytes.
    EXPECT_EQ(all.size(), 2 * ROUNDS * 6u);
    // Since all messages are equally long, each one must start at a multiple of 6. A torn or mixed
    // one shows up at once.
    for (std::size_t i = 0; i < all.size(); i += 6)
        ASSERT_TRUE(all.compare(i, 6, "first\n") == 0 || all.compare(i, 6, "other\n") == 0) << i;
}
