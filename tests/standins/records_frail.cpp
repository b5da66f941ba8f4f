#include "rq_core/win32v/rqcore/unix_layer.h"

#include <csignal>
#include <cstdlib>
#include <mutex>
#include <string_view>

// Crashes while it is loaded or unloaded, as the variable CRASH_AT says. With "stop" its thread is stopped instead.

extern "C" bool isWhole;
bool isWhole = false;

namespace {

void (*volatile s_missing)() = nullptr;

bool isToCrashAt(std::string_view moment)
{
    char const* const chosen = std::getenv("CRASH_AT");
    return chosen && chosen == moment;
}

/// Crashes leave it taken.
constinit std::mutex s_mutex;

struct Part {
    Part()
    {
        std::lock_guard const guard(s_mutex);
        if (isToCrashAt("start"))
            std::raise(SIGSEGV);
        if (isToCrashAt("call"))
            s_missing();
        if (isToCrashAt("path")) // The runtime catches this one.
            SNLoadLibrary(reinterpret_cast<unsigned short const*>(sizeof(short)));
        if (isToCrashAt("exception"))
            throw 0;
        if (isToCrashAt("stop")) {
            pthread_cancel(pthread_self());
            pthread_testcancel(); // as in a call that waits
        }
    }
    ~Part()
    {
        std::lock_guard const guard(s_mutex);
        if (isToCrashAt("end"))
            s_missing();
    }
};
/// The loader makes this one with a call of its own, before the other.
[[gnu::init_priority(1000)]] Part const s_part;

struct LastPart {
    LastPart()
    {
        std::lock_guard const guard(s_mutex);
        isWhole = true;
    }
    ~LastPart() { std::lock_guard const guard(s_mutex); }
} const s_lastPart;

/// Optimised, it is no longer on the stack when raise() runs.
[[gnu::constructor]] void start()
{
    if (isToCrashAt("last call"))
        static_cast<void>(std::raise(SIGSEGV));
}

}
