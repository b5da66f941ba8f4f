#pragma once

#include "util/ScratchDirectory.h"

#include <dlfcn.h>

/// An empty folder that the library takes for its own, so it looks for its companions there. For a program of its own, in one file.
inline ScratchDirectory const& productDirectory()
{
    static ScratchDirectory const s_directory;
    return s_directory;
}

// Stands before the system's own, also while the library is loaded, when it looks where it lies.
extern "C" int dladdr(void const* address, Dl_info* info) noexcept
{
    using Call = int (*)(void const*, Dl_info*);
    static auto const original = reinterpret_cast<Call>(dlsym(RTLD_NEXT, "dladdr"));
    int const isFound = original(address, info);
    // Only the library itself asks for a function that is not exported.
    if (isFound && info->dli_saddr != address) {
        static std::string const file = productDirectory() / "librq_core.so";
        info->dli_fname = file.c_str();
    }
    return isFound;
}
