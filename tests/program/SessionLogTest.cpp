/*
 * Checks that a SessionLog gathers a message piece by piece and hands it to its log only on a
 * flush, which then empties the message and sets the level back to info.
 */
#include "rq_core/program/SessionLog.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::SessionLog;

TEST(SessionLog, HandsOnAMessageWhenItIsComplete)
{
    qel::SimpleLog log;
    log.setThreshold(UQLOGLEVEL_WARNING);
    SessionLog session(log);
    session.setLevel(UQLOGLEVEL_WARNING);
    session.flushMessage(); // nothing to say yet: the level stays
    session.message().append("page ").appendInteger(3);
    EXPECT_EQ(textOf(log.text()), "");
    session.flushMessage();
    EXPECT_EQ(textOf(log.text()), "page 3\n");

    EXPECT_EQ(session.level(), UQLOGLEVEL_INFO);
    // At info level this is above the warning threshold of the log: it is dropped, yet the session
    // is emptied.
    session.message().append("an info");
    session.flushMessage();
    EXPECT_EQ(session.message().length(), 0);
    EXPECT_EQ(textOf(log.text()), "page 3\n");
}

TEST(SessionLog, NeedsNoLog)
{
    // Without a log behind it, a flush has to reset message and level just the same.
    SessionLog session;
    session.setLevel(UQLOGLEVEL_ERROR);
    session.message().append("dropped");
    session.flushMessage();
    EXPECT_EQ(session.message().length(), 0);
    EXPECT_EQ(session.level(), UQLOGLEVEL_INFO);
}
