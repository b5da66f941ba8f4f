#include <csignal>
#include <cstdlib>
#include <string_view>

// Crashes while it is loaded or unloaded, as the variable CRASH_AT says.

namespace {

void crashAt(std::string_view moment)
{
    char const* const chosen = std::getenv("CRASH_AT");
    if (chosen && chosen == moment)
        std::raise(SIGSEGV);
}

struct Part {
    Part() { crashAt("start"); }
    ~Part() { crashAt("end"); }
} const s_part;

}
