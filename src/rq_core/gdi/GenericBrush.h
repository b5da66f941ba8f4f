#pragma once

#include "rq_core/gdi/GdiBrush.h"
#include "rq_core/util/Handles.h"
#include "rq_core/util/Lockable.h"

struct GDIRECTtag;
enum UQPolyFillModetag : int;

namespace qel {

class Brush;
class GdiRegion;

/// The base of brushes that no device has, such as gradients. Each shape becomes the clip region of the layer for a moment, and the
/// subclass paints the box around it. Layers make these brushes; the last unlock() deletes them.
class GenericBrush : public Lockable, public GdiBrush {
public:
    /// For a gradient or a tile; null for any other brush. It uses the records of `brush`, which must outlive it.
    static GenericBrush* createGenericBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode);

    GenericBrush(HVOUTPUT__* output, UQPolyFillModetag fillMode, bool alphaMode);
    GenericBrush(GenericBrush const&) = delete;
    GenericBrush& operator=(GenericBrush const&) = delete;

    void lock() override { ++m_locks; }
    unsigned int unlock() override;
    unsigned int lockCount() const override { return static_cast<unsigned int>(m_locks); }
    ~GenericBrush() override = default;

    bool alphaMode() const override { return m_alphaMode; }
    void fillRectangle(GdiLayer& layer, int left, int top, int right, int bottom) override;
    void fillRoundRect(GdiLayer& layer, int left, int top, int right, int bottom, int radiusX, int radiusY) override;
    void fillPie(GdiLayer& layer, VArc const& arc) override;
    void fillChord(GdiLayer& layer, VArc const& arc) override;
    void fillEllipse(GdiLayer& layer, int centerX, int centerY, int radiusX, int radiusY) override;
    void fillPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count) override;
    void fillPolyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount) override;

    /// Paints the region, which lies in `bounds`. The layer's clip region is the same afterwards.
    virtual void fillClipRegion(GdiLayer& layer, GdiRegion& region, GDIRECTtag const& bounds);
    virtual void fillClippedRectangle(GdiLayer& layer, int left, int top, int right, int bottom) = 0;
    /// Whether one colour will do for a shape in `bounds`. Then `color` receives it.
    virtual bool useFlatFill(GdiLayer& layer, GDIRECTtag const& bounds, unsigned int* color);

    /// Whether layers of this output solution can use it.
    bool isFor(HVOUTPUT__* output) const;

protected:
    HVOUTPUT__* output() const { return m_output; }

private:
    HVOUTPUT__* m_output;
    UQPolyFillModetag m_fillMode;
    bool m_alphaMode;
    int m_locks = 0;
    unsigned int m_run; ///< of the runtime
};

}
