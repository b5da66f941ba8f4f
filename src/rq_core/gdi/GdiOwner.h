#pragma once

#include <memory>

namespace qel {

struct GdiDestroyer {
    template<typename Object>
    void operator()(Object* object) const
    {
        object->destroy();
    }
};

/// Owns a factory, layer, bitmap or region, and ends it with its destroy().
template<typename Object>
using GdiOwner = std::unique_ptr<Object, GdiDestroyer>;

}
