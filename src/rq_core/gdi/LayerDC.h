#pragma once

#include "rq_core/gdi/GdiLayer.h"

namespace qel {

/// The device context that a layer draws on, until the end of the scope.
class LayerDC {
public:
    explicit LayerDC(GdiLayer& layer)
        : m_layer(layer)
        , m_dc(layer.getDC())
    {
    }
    LayerDC(LayerDC const&) = delete;
    LayerDC& operator=(LayerDC const&) = delete;
    ~LayerDC() { m_layer.releaseDC(m_dc); }

    operator HVDC__*() const { return m_dc; }

private:
    GdiLayer& m_layer;
    HVDC__* m_dc;
};

}
