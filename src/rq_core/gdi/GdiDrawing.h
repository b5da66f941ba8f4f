#pragma once

#include "rq_core/gdi/GdiFactory.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

/// A drawing of several layers, which it doesn't own. Sibling libraries derive from it and fill its fields: the operations here do nothing.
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
