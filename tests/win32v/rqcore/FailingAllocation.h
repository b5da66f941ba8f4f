#pragma once

#include "rq_core/win32v/rqcore/memory.h"

#include <cstdlib>

/// How many allocations of the runtime succeed before one fails; -1: none does. For a program of its own, in one file.
inline constinit int allocationsToFailure = -1;

// The library calls this one instead of its own.
void* SYSNativeAlloc(unsigned int size)
{
    bool const failsNow = allocationsToFailure >= 0 && allocationsToFailure-- == 0;
    return failsNow ? nullptr : std::malloc(size);
}
