/*
 * Moves a fake clock by hand to check how a stopwatch adds up its runs and how it writes the sum.
 * The clock is shared state, so it has to be set before each start and stop. The total grows over
 * several runs until it is reset.
 */
#include "rq_core/util/Timer.h"

#include "util/FakeClock.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

namespace {

/// Lets the timer run from one time to another.
void run(qel::Timer& timer, timeval from, timeval to)
{
    now = from;
    timer.start();
    now = to;
    timer.stop();
}

}

TEST(Timer, AddsUpWhatLiesBetweenStartAndStop)
{
    qel::Timer timer;
    timer.stop(); // never started
    // From 100.7 s to 101.3 s is 0.6 s: the microseconds get smaller, so one second has to be
    // borrowed.
    run(timer, {100, 700'000}, {101, 300'000});
    EXPECT_EQ(timer.getElapsedSeconds(), 0);
    EXPECT_EQ(timer.getElapsedMicroseconds(), 600'000);

    now = {200, 100'000};
    timer.start();
    now = {200, 400'000};
    timer.start(); // runs already
    // The run in progress does not count until it is stopped, so this is still the first run
    // alone.
    EXPECT_EQ(timer.getTotalMicroseconds(), 600'000);
    now = {200, 700'000};
    timer.stop();
    now = {300, 0};
    timer.stop();
    // The second start did not move the beginning: 200.1 s to 200.7 s adds 0.6 s, which makes 1.2
    // s. The second stop, much later, adds nothing.
    EXPECT_EQ(timer.getElapsedSeconds(), 1);
    EXPECT_EQ(timer.getElapsedMicroseconds(), 200'000);
    EXPECT_EQ(timer.getTotalMicroseconds(), 1'200'000);

    timer.start();
    // A reset also ends the run in progress, so the stop that follows finds nothing to add.
    timer.reset();
    now = {301, 0};
    timer.stop();
    EXPECT_EQ(timer.getTotalMicroseconds(), 0);
}

TEST(Timer, LosesNoTimeWhenTheClockIsSetBack)
{
    qel::Timer timer;
    run(timer, {100, 0}, {101, 0});
    run(timer, {200, 0}, {100, 500'000});
    // A run that ends before it began counts as nothing and takes nothing away from the earlier
    // second.
    EXPECT_EQ(timer.getTotalMicroseconds(), 1'000'000);
}

TEST(Timer, ShowsLongerTimesWithFewerDigits)
{
    struct {
        timeval total;
        // Thousandths are shown below a minute, tenths below an hour, then whole seconds. Digits
        // are cut and not rounded, so 59.999999 s does not become a minute, and hours run on
        // beyond 24.
        char const* text;
    } const cases[] = {
        {{0, 0}, "0.000s"},
        {{5, 7'400}, "5.007s"},
        {{59, 999'999}, "59.999s"},
        {{60, 0}, "0:01:00.0"},
        {{75, 250'000}, "0:01:15.2"},
        {{3599, 999'999}, "0:59:59.9"},
        {{3600, 0}, "1:00:00"},
        {{3725, 900'000}, "1:02:05"},
        {{100'000, 0}, "27:46:40"},
    };
    for (auto const& c : cases) {
        qel::Timer timer;
        run(timer, {}, c.total);
        qel::String text("took ");
        timer.formatElapsedTime(text);
        EXPECT_EQ(textOf(text), std::string("took ") + c.text);
    }
}
