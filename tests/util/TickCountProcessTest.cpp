#include "util/Date.h"
#include "util/SystemTime.h"
#include "util/Throws.h"

#include <cerrno>
#include <sys/time.h>

using namespace qel;

namespace {

timeval s_now;
int s_error = 0;

}

// The library asks this clock instead of the C library's.
extern "C" int gettimeofday(timeval* now, void*) noexcept
{
    *now = s_now;
    errno = s_error;
    return s_error ? -1 : 0;
}

TEST(TickCount, CountsMillisecondsAndWrapsAround)
{
    s_now = {4294967, 295'999};
    EXPECT_EQ(GetTickCount(), 4294967295u);
    s_now = {4294967, 296'000};
    EXPECT_EQ(GetTickCount(), 0u);
}

TEST(TickCount, ReportsABrokenClock)
{
    s_error = EINVAL;
    expectException(15, "gettimeofday failed", [] { Date::getTickCount(); });
    EXPECT_EQ(GetTickCount(), 0u);
    s_error = 0;
}
