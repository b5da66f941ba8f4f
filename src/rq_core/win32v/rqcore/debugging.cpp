#include "rq_core/win32v/rqcore/debugging.h"

#include <cstdio>

void Win32VOnAssertionFailure(char const* expression, char const* message, int code, char const* file, int line)
{
    bool const hasMessage = message;
    char text[1032];
    std::snprintf(text, sizeof text, "ASSERT: %s line %d; (%s)%s%s%s error=%d\r\n", file, line, expression ? expression : "",
        hasMessage ? " \"" : "", hasMessage ? message : "", hasMessage ? "\"" : "", code);
    Win32VDebugString(text);
}

// Weak, or the call above would be settled when this library is built.
[[gnu::weak]] void Win32VDebugString(char const*) { }

void QELBreakpoint() { }

void _CheckMemoryHash() { }
