#pragma once

#include "io/Stream.h"

namespace qel {

/// For destructors: runs `action`, whose failure nobody can be told any more. Whoever wants to know calls close().
template<typename Action>
void quietly(Action action) noexcept
{
    try {
        action();
    } catch (...) {
    }
}

/// For close(): runs `finish`, then closes `below`, also when `finish` fails. The first failure goes on to the caller.
template<typename Finish>
void closeAfter(Finish finish, Stream& below)
{
    try {
        finish();
    } catch (...) {
        quietly([&] { below.close(); });
        throw;
    }
    below.close();
}

}
