#pragma once

namespace qel {

/// A picture that a layer can copy from: GdiLayer::drawImage().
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
