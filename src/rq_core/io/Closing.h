#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/NoCancellation.h"

namespace qel {

/// For destructors: runs `action` and drops its exceptions. A request to cancel the thread waits until it is done.
template<typename Action>
void quietly(Action action) noexcept
{
    NoCancellation const guard;
    try {
        action();
    } catch (...) {
    }
}

/// Runs `first`, then `last`, even if `first` throws. The first exception goes on to the caller.
template<typename First, typename Last>
void runBoth(First first, Last last)
{
    try {
        first();
    } catch (...) {
        quietly(last);
        throw;
    }
    last();
}

/// For close(): runs `finish`, then closes `below`, even if `finish` throws.
template<typename Finish>
void closeAfter(Finish finish, Stream& below)
{
    runBoth(finish, [&] { below.close(); });
}

}
