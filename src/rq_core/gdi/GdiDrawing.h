#pragma once

#include "rq_core/gdi/GdiFactory.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

/// A drawing of several layers, as the sibling libraries lay it out. It owns none of them. They fill it themselves: the operations here do
/// nothing.
class GdiDrawing {
public:
    explicit GdiDrawing(GdiFactory& factory)
        : m_factory(factory)
    {
    }
    virtual ~GdiDrawing() = default;

    void update() { }
    void setBaseLayer(GdiLayer*) { }
    void setActiveLayer(int) { }
    void restoreActiveLayer() { }

protected:
    GdiFactory& m_factory;
    GdiLayer* m_baseLayer = nullptr;
    ArrayList<GdiLayer*> m_layers;
};

}
