/*
 * Checks the standard streams that System offers, their replacement by other streams, and what it
 * tells about environment and machine. The test of the real streams redirects them to files in a
 * child process and compares the files afterwards.
 */
#include "rq_core/program/System.h"

#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/PrintStream.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::System;

TEST(System, OffersTheStandardStreams)
{
    ScratchDirectory const directory;
    std::string const out = directory / "out";
    std::string const err = directory / "err";
    auto const run = [&] {
        std::freopen(directory.write("in", "a").c_str(), "r", stdin);
        std::freopen(out.c_str(), "w", stdout);
        std::freopen(err.c_str(), "w", stderr);
        // The byte is printed as a number: "a" becomes 97.
        System::out().println(System::in().read());
        System::err().println("error");
        // The input held a single byte, so the second read must give -1 for its end, which leads
        // to status 3.
        std::exit(System::in().read() == -1 ? 3 : 4);
    };
    // Runs in a process of its own, so the redirection and the exit don't touch the other tests.
    EXPECT_EXIT(run(), testing::ExitedWithCode(3), "");
    EXPECT_EQ(readFile(out), "97\n");
    EXPECT_EQ(readFile(err), "error\n");
}

TEST(System, UsesTheStreamsThatAreSet)
{
    qel::StringOutputStream text;
    qel::PrintStream stream(text);
    unsigned char const data[] = {'a'};
    qel::DataBufferInputStream input(data, 1);
    System::setIn(input);
    EXPECT_EQ(System::in().read(), 'a');
    System::setOut(stream);
    System::out().print("out ");
    // Both outputs share one stream, so the result also shows that neither text overtakes the
    // other.
    System::setErr(stream);
    System::err().print("err");
    EXPECT_EQ(textOf(text.text()), "out err");
}

TEST(System, KnowsTheEnvironmentButLittleOfTheMachine)
{
    unsetenv("RQ_TEST");
    // A missing variable gives null, an empty one an empty text.
    EXPECT_EQ(System::getProperty("RQ_TEST"), nullptr);
    setenv("RQ_TEST", "", 1);
    EXPECT_STREQ(System::getProperty("RQ_TEST"), "");
    // These answers are fixed, whatever the machine is: no names and one processor.
    EXPECT_EQ(System::getSystemHostName().length(), 0);
    EXPECT_EQ(System::getSystemDomainName().length(), 0);
    EXPECT_EQ(System::getSystemProcessorCount(), 1);
}
