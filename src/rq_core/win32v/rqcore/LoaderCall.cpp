#include "rq_core/win32v/rqcore/LoaderCall.h"

#include "rq_core/win32v/rqcore/bail_out.h"

#include <dlfcn.h>
#include <sys/auxv.h>
#include <unwind.h>

#include <bit>
#include <cstring>
#include <utility>

namespace qel {

namespace {

/// With any other model the first look at it may allocate memory, which a fault handler must not do.
[[gnu::tls_model("initial-exec")]] constinit thread_local LoaderCall* s_innermost = nullptr;

#ifdef __x86_64__

/// Says where code lies; all fields are null when nobody knows.
Dl_info placeOf(void* code)
{
    Dl_info place{};
    dladdr(code, &place);
    return place;
}

/// Looks for the function of the loader that has called one of the library.
struct CallerSearch {
    void* const loader = std::bit_cast<void*>(getauxval(AT_BASE));
    void* const cLibrary = placeOf(std::bit_cast<void*>(&dlsym)).dli_fbase;
    ucontext_t& context;
    bool isInLibrary = false;
    bool isFound = false;

    /// Visits the functions from the innermost on. They call each other, so each is the caller of the one before.
    static _Unwind_Reason_Code visit(_Unwind_Context* function, void* data)
    {
        auto& search = *static_cast<CallerSearch*>(data);
        int hasCrashed = 0;
        Dl_info const place = placeOf(std::bit_cast<void*>(_Unwind_GetIPInfo(function, &hasCrashed) - 1));
        // This one calls the destructors of static objects for the loader.
        bool const isFinalizer = place.dli_sname && std::strcmp(place.dli_sname, "__cxa_finalize") == 0;
        if (!hasCrashed && (isFinalizer || (search.isInLibrary && place.dli_fbase == search.loader))) {
            search.goOnIn(function);
            return _URC_NORMAL_STOP;
        }
        search.isInLibrary = place.dli_fbase != search.loader && place.dli_fbase != search.cLibrary;
        return _URC_NO_REASON;
    }

    /// Sets the registers as they are when the call returns.
    void goOnIn(_Unwind_Context* function)
    {
        constexpr std::pair<int, int> KEPT[] = {{REG_RBX, 3}, {REG_RBP, 6}, {REG_R12, 12}, {REG_R13, 13}, {REG_R14, 14}, {REG_R15, 15}};
        greg_t* const registers = context.uc_mcontext.gregs;
        for (auto const& [place, number] : KEPT)
            registers[place] = std::bit_cast<greg_t>(_Unwind_GetGR(function, number));
        registers[REG_RSP] = std::bit_cast<greg_t>(_Unwind_GetCFA(function));
        registers[REG_RIP] = std::bit_cast<greg_t>(_Unwind_GetIP(function));
        isFound = true;
    }
};

bool goOnInLoader(ucontext_t& context)
{
    CallerSearch search{.context = context};
    _Unwind_Backtrace(CallerSearch::visit, &search);
    return search.isFound;
}

#else

/// On other processors the thread bails out, and the loader stays locked.
bool goOnInLoader(ucontext_t&)
{
    return false;
}

#endif

}

LoaderCall::LoaderCall()
    : m_outer(std::exchange(s_innermost, this))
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
    bool const isLeft = call && bailOutPointCount() <= call->m_points + 1 && goOnInLoader(context);
    if (isLeft)
        call->m_fault = fault;
    s_innermost = call;
    return isLeft;
}

}
