#include "rq_core/win32v/rqcore/LoaderCall.h"

#include "rq_core/win32v/rqcore/bail_out.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <link.h>
#include <unwind.h>

#include <bit>
#include <utility>

namespace qel {

namespace {

/// With any other model the first look at it may allocate memory, which a fault handler must not do.
[[gnu::tls_model("initial-exec")]] constinit thread_local LoaderCall* s_innermost = nullptr;

#ifdef __x86_64__

/// The loader calls all constructors of a library through this function of its own, and so all destructors. Null when there is none.
void* const s_caller = dlsym(RTLD_DEFAULT, "_dl_catch_exception");

/// Looks for the function that has called the constructors or destructors of a library.
struct CallerSearch {
    _Unwind_Word const end; ///< on the stack, where the call of the loader begins
    greg_t* const registers;
    void const* crashedCode = nullptr;
    bool isFound = false;

    /// Visits the functions from the innermost on. They call each other, so each is the caller of the one before.
    static _Unwind_Reason_Code visit(_Unwind_Context* function, void* data)
    {
        auto& search = *static_cast<CallerSearch*>(data);
        void* const place = std::bit_cast<void*>(_Unwind_GetIP(function));
        void* const start = _Unwind_FindEnclosingFunction(place);
        // The second one calls the destructors of static objects. Its own caller can't be found, since that has no unwind information.
        if (start != s_caller && start != std::bit_cast<void*>(&abi::__cxa_finalize)) {
            // The last one before the loader is the constructor. Those before may belong to libraries that it calls.
            dl_find_object file;
            if (_dl_find_object(place, &file) == 0 && file.dlfo_link_map->l_addr != _r_debug.r_ldbase)
                search.crashedCode = place;
            return _URC_NO_REASON;
        }
        // Otherwise the crash was before this call of the loader began, and the function belongs to an outer one.
        if (_Unwind_GetCFA(function) <= search.end)
            search.goOnIn(function);
        return _URC_NORMAL_STOP;
    }

    /// Sets the registers as they are when the call returns.
    void goOnIn(_Unwind_Context* function)
    {
        constexpr std::pair<int, int> KEPT[] = {{REG_RBX, 3}, {REG_RBP, 6}, {REG_R12, 12}, {REG_R13, 13}, {REG_R14, 14}, {REG_R15, 15}};
        for (auto const& [place, number] : KEPT)
            registers[place] = std::bit_cast<greg_t>(_Unwind_GetGR(function, number));
        registers[REG_RSP] = std::bit_cast<greg_t>(_Unwind_GetCFA(function));
        registers[REG_RIP] = std::bit_cast<greg_t>(_Unwind_GetIP(function));
        isFound = true;
    }
};

bool goOnInLoader(void* stackEnd, ucontext_t& context, void const*& crashedCode)
{
    // While the loader changes its list of libraries, the crash is its own.
    if (!s_caller || _r_debug.r_state != r_debug::RT_CONSISTENT)
        return false;
    greg_t* const registers = context.uc_mcontext.gregs;
    greg_t const place = registers[REG_RIP], stack = registers[REG_RSP];
    if (place == registers[REG_CR2]) { // After a call of a null pointer, for instance, the caller is known from the stack alone.
        registers[REG_RIP] = *std::bit_cast<greg_t const*>(stack);
        registers[REG_RSP] += sizeof(greg_t);
    }
    CallerSearch search{.end = std::bit_cast<_Unwind_Word>(stackEnd), .registers = registers};
    _Unwind_Backtrace(CallerSearch::visit, &search);
    if (search.isFound) {
        crashedCode = search.crashedCode;
    } else {
        registers[REG_RIP] = place;
        registers[REG_RSP] = stack;
    }
    return search.isFound;
}

#else

/// On other processors the thread bails out, and the loader stays locked.
bool goOnInLoader(void*, ucontext_t&, void const*&)
{
    return false;
}

#endif

}

LoaderCall::LoaderCall()
    : m_outer(std::exchange(s_innermost, this))
    , m_stackEnd(__builtin_frame_address(0))
    , m_points(bailOutPointCount())
{
}

LoaderCall::~LoaderCall()
{
    s_innermost = m_outer;
}

bool LoaderCall::leaveLibrary(unsigned int fault, ucontext_t& context)
{
    // While it is null, a fault in here bails out.
    LoaderCall* const call = std::exchange(s_innermost, nullptr);
    // One point more is the protected call around the loader. Others belong to the library.
    bool const isLeft = call && bailOutPointCount() <= call->m_points + 1 && goOnInLoader(call->m_stackEnd, context, call->m_crashedCode);
    if (isLeft)
        call->m_fault = fault;
    s_innermost = call;
    return isLeft;
}

}
