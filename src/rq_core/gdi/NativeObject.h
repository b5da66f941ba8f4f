#pragma once

#include "rq_core/util/Exception.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/output_solutions.h"
#include "rq_core/win32v/rqcore/startup.h"

#include <memory>

// Native objects are those that an output solution makes and draws with.

namespace qel {

inline OutputVtable const& functionsOf(HVOUTPUT__* output)
{
    return *Win32VGetOutputVtable(output);
}
inline DCVtable const& functionsOf(HVDC__* dc)
{
    return *static_cast<DCVtable const*>(Win32VGetHandlePointerFunc(dc)->functions);
}
inline RegionVtable const& functionsOf(HVREGION__* region)
{
    return *static_cast<RegionVtable const*>(Win32VGetHandlePointerFunc(region)->functions);
}

/// Whether the output solution is still there. `run` is the runtimeRun() in which it was loaded: in later ones its handle may be that of
/// another.
inline bool isOutputThere(HVOUTPUT__* output, unsigned int run)
{
    return run == runtimeRun() && Win32VIsValidHandle(output, HANDLE_OUTPUT);
}

/// Throws code 18 when the output solution has ended.
inline void requireOutput(HVOUTPUT__* output, unsigned int run)
{
    if (!isOutputThere(output, run))
        throw Exception(ERR_FAILED, "The output solution has ended");
}

struct NativeDeleter {
    HVOUTPUT__* output;

    void operator()(void* object) const { functionsOf(output).GDIDeleteObject(output, object); }
};

/// Owns a pen, brush, bitmap or region: NativeOwner<HVPEN__> pen(handle, {output}).
template<typename Handle>
using NativeOwner = std::unique_ptr<Handle, NativeDeleter>;

/// Throws code 18 when the device is out of regions. Null in its place would mean that nothing is clipped.
inline NativeOwner<HVREGION__> makeRectRegion(HVOUTPUT__* output, GDIRECTtag const& box)
{
    HVREGION__* const region = functionsOf(output).GDICreateRectRgn(output, box.left, box.top, box.right, box.bottom);
    if (!region)
        throw Exception(ERR_FAILED, "GDICreateRectRgn returned NULL");
    return {region, {output}};
}

/// Selects a native object into a device context until the end of the scope.
class NativeSelection {
public:
    NativeSelection(HVDC__* dc, void* object)
        : m_dc(dc)
        , m_replaced(functionsOf(dc).GDISelectObject(dc, object))
    {
    }
    NativeSelection(NativeSelection const&) = delete;
    NativeSelection& operator=(NativeSelection const&) = delete;
    ~NativeSelection() { functionsOf(m_dc).GDISelectObject(m_dc, m_replaced); }

private:
    HVDC__* m_dc;
    void* m_replaced;
};

}
