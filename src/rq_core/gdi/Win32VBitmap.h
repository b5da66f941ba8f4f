#pragma once

#include "rq_core/gdi/GdiImage.h"
#include "rq_core/util/Handles.h"
#include "rq_core/win32v/rqcore/startup.h"

namespace qel {

class Win32VLayer;

/// A bitmap of an output solution. Once that has ended, using the bitmap throws code 18; destroy() still works.
class Win32VBitmap : public GdiBitmap {
public:
    /// In the format of the layer, which must outlive it. Throws code 18 when the device makes none.
    Win32VBitmap(Win32VLayer& layer, int width, int height);
    Win32VBitmap(Win32VBitmap const&) = delete;
    Win32VBitmap& operator=(Win32VBitmap const&) = delete;
    ~Win32VBitmap() override;

    void destroy() override { delete this; }
    int width() const override { return m_width; }
    int height() const override { return m_height; }

    Win32VLayer& ownerLayer() const;
    /// The layer that draws into the bitmap, or null. That layer sets and clears it.
    Win32VLayer* derivedLayer() const;
    void setDerivedLayer(Win32VLayer* layer) { m_derivedLayer = layer; }
    HVBITMAP__* handle() const { return m_handle; }

private:
    HVOUTPUT__* m_output;
    Win32VLayer& m_ownerLayer;
    Win32VLayer* m_derivedLayer = nullptr;
    HVBITMAP__* m_handle;
    int m_width;
    int m_height;
    unsigned int m_run = runtimeRun();
};

}
