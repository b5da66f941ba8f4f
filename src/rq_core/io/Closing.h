#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/NoCancellation.h"

namespace qel {

/// For destructors: runs `action`, whose failure nobody can be told any more. Whoever wants to know calls close(). A thread that is
/// being cancelled ends behind it.
template<typename Action>
void quietly(Action action) noexcept
{
    NoCancellation const guard;
    try {
        action();
    } catch (...) {
    }
}

/// Runs `first`, then `last`, also when `first` fails. The first failure goes on to the caller.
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

/// For close(): runs `finish`, then closes `below`, also when `finish` fails.
template<typename Finish>
void closeAfter(Finish finish, Stream& below)
{
    runBoth(finish, [&] { below.close(); });
}

}
