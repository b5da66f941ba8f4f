#pragma once

#include "util/ScratchDirectory.h"

#include <dlfcn.h>

/// An empty folder that the library takes for the one where its file lies, so it looks for other libraries there. Include this only in a
/// "…ProcessTest.cpp".
inline ScratchDirectory const& productDirectory()
{
    static ScratchDirectory const s_directory;
    return s_directory;
}

// Replaces the function of the C library, by which this library finds out where its file lies. It asks while it is loaded.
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
