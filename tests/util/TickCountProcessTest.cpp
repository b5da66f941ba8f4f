/*
 * Sets a fake clock to check a millisecond counter at its wrap and when the clock fails.
 */
#include "rq_core/util/Date.h"
#include "rq_core/util/SystemTime.h"
#include "util/FakeClock.h"
#include "util/Throws.h"

using namespace qel;

TEST(TickCount, CountsMillisecondsAndWrapsAround)
{
    // This is 4294967295 ms, the largest 32-bit value; one microsecond later it is 2^32 ms, which
    // wraps to 0.
    now = {4294967, 295'999};
    EXPECT_EQ(GetTickCount(), 4294967295u);
    now = {4294967, 296'000};
    EXPECT_EQ(GetTickCount(), 0u);
}

TEST(TickCount, ReportsABrokenClock)
{
    clockError = EINVAL;
    expectException(15, "gettimeofday failed", [] { Date::getTickCount(); });
    EXPECT_EQ(GetTickCount(), 0u);
    // The error is shared state and would spoil later readings.
    clockError = 0;
}
