#pragma once

#include <memory>

namespace qel {

/// Ends what a factory made when its owner goes.
struct GdiDestroyer {
    template<typename Object>
    void operator()(Object* object) const
    {
        object->destroy();
    }
};
/// Owns a factory, layer, bitmap or region.
template<typename Object>
using GdiOwner = std::unique_ptr<Object, GdiDestroyer>;

/// A picture that a layer can copy from. Its owner ends it with destroy().
class GdiImage {
protected:
    virtual ~GdiImage() = default;

public:
    virtual void destroy() = 0;
    // In pixels.
    virtual int width() const = 0;
    virtual int height() const = 0;
};

/// An image that can be drawn into: GdiFactory::createLayer() makes the layer for it.
class GdiBitmap : public GdiImage {
protected:
    ~GdiBitmap() override = default;
};

}
