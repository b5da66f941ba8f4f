#pragma once

#include "rq_core/gdi/GdiRegion.h"
#include "rq_core/util/Handles.h"
#include "rq_core/win32v/rqcore/startup.h"

namespace qel {

class Win32VLayer;

/// A region of an output solution. An unset one has no native region, and as a clip region it clips nothing. Once the output solution has
/// ended, using the region throws code 18; destroy() still works.
class Win32VRegion : public GdiRegion {
public:
    explicit Win32VRegion(Win32VLayer const& layer);
    Win32VRegion(Win32VRegion const&) = delete;
    Win32VRegion& operator=(Win32VRegion const&) = delete;
    ~Win32VRegion() override { reset(); }

    void destroy() override { delete this; }
    void reset() override;
    void region(HVREGION__* other, GDICOMBINEMODE mode) override;
    void region(GdiRegion& other, GDICOMBINEMODE mode) override;
    void rect(GdiLayer& layer, int left, int top, int right, int bottom, GDICOMBINEMODE mode, bool isDevice) override;
    void polygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count, GDIPOLYFILLMODE fillMode, GDICOMBINEMODE mode,
        bool isDevice) override;
    void polyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount,
        GDIPOLYFILLMODE fillMode, GDICOMBINEMODE mode, bool isDevice) override;
    /// Takes over the native region.
    virtual void addRegion(HVREGION__* added, GDICOMBINEMODE mode);

    /// Null when the region is unset.
    HVREGION__* handle() const;

private:
    HVOUTPUT__* output() const;
    void addShape(HVREGION__* made, GDICOMBINEMODE mode);

    HVOUTPUT__* m_output;
    HVREGION__* m_handle = nullptr;
    unsigned int m_run = runtimeRun();
};

}
