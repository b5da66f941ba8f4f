#pragma once

// Places for a debugger to stop at. They do nothing by themselves.

extern "C" {

/// Hands a line about the failed assertion to Win32VDebugString(). `expression` and `message` may be null.
void Win32VOnAssertionFailure(char const* expression, char const* message, int code, char const* file, int line);
/// Discards the text. A program that wants to see it defines the function itself.
void Win32VDebugString(char const* text);

void QELBreakpoint();
void _CheckMemoryHash();
}
