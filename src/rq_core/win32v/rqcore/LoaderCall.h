#pragma once

#include <ucontext.h>

namespace qel {

/// Exists while a thread loads or unloads a library. The loader of the system then calls the library's constructors or destructors, and
/// holds a lock. If one of them crashes, a bail-out would leave that lock taken: no other thread could load a library any more, and the
/// process could not even end. So the fault handler lets the loader go on. It calls no other constructor of the library, since that might
/// wait for a lock of the first. After the destructor of a static object the next one follows, but after a [[gnu::destructor]] function
/// none.
///
///     #include "rq_core/win32v/rqcore/bail_out.h"
///
///     LoaderCall call; // outside, since a bail-out skips destructors
///     protectedCall([&] { library = dlopen(path, RTLD_LAZY); });
///     if (call.fault() != 0)
///         ... // the library is loaded, but not all of it is initialised: neither use nor unload it
class LoaderCall {
public:
    LoaderCall();
    LoaderCall(LoaderCall const&) = delete;
    LoaderCall& operator=(LoaderCall const&) = delete;
    ~LoaderCall();

    /// The code of the last fault, or 0.
    unsigned int fault() const { return m_fault; }
    /// An address in the code that crashed: in the library itself, in one that it needs, or in an older one that it called, such as libc.
    void const* crashedCode() const { return m_crashedCode; }

    /// For the fault handler: makes `context` go on in the loader. Returns false when the thread must bail out, because it is elsewhere or
    /// in a protected call of the library's own.
    static bool leaveLibrary(unsigned int fault, ucontext_t& context);

private:
    LoaderCall* m_outer;
    void* m_stackEnd; ///< what the thread calls from then on lies below
    int m_points;
    unsigned int m_fault = 0;
    void const* m_crashedCode = nullptr;
};

}
