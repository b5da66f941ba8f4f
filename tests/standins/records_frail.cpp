#include "rq_core/win32v/rqcore/unix_layer.h"

#include <csignal>
#include <cstdlib>
#include <string_view>

// Crashes while it is loaded or unloaded, as the variable CRASH_AT says.

extern "C" bool isWhole;
bool isWhole = false;

namespace {

void (*volatile s_missing)() = nullptr;

bool isToCrashAt(std::string_view moment)
{
    char const* const chosen = std::getenv("CRASH_AT");
    return chosen && chosen == moment;
}

struct Part {
    Part()
    {
        if (isToCrashAt("start"))
            std::raise(SIGSEGV);
        if (isToCrashAt("call"))
            s_missing();
        if (isToCrashAt("path")) // The runtime catches this one.
            SNLoadLibrary(reinterpret_cast<unsigned short const*>(sizeof(short)));
        isWhole = true;
    }
    ~Part()
    {
        if (isToCrashAt("end"))
            s_missing();
    }
} const s_part;

}
