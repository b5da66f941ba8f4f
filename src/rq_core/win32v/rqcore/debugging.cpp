#include "rq_core/win32v/rqcore/debugging.h"

#include <dlfcn.h>

#include <cstdio>

void Win32VOnAssertionFailure(char const* expression, char const* message, int code, char const* file, int line)
{
    bool const hasMessage = message;
    char text[1032];
    std::snprintf(text, sizeof text, "ASSERT: %s line %d; (%s)%s%s%s error=%d\r\n", file, line, expression ? expression : "",
        hasMessage ? " \"" : "", hasMessage ? message : "", hasMessage ? "\"" : "", code);
    // Look the function up by name, to find the program's own one if there is one. A plain call would always reach the one below.
    auto const show = reinterpret_cast<decltype(&Win32VDebugString)>(dlsym(RTLD_DEFAULT, "Win32VDebugString"));
    (show ? show : Win32VDebugString)(text);
}

void Win32VDebugString(char const*) { }

void QELBreakpoint() { }

void _CheckMemoryHash() { }
