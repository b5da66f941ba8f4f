#pragma once

#include "rq_core/gdi/GdiFactory.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Handles.h"
#include "rq_core/win32v/rqcore/startup.h"

namespace qel {

class StyleProperty;
class Win32VStyleObject;

/// The factory of an output solution. CUCreateWin32VFactory() makes one.
class Win32VFactory : public GdiFactory {
public:
    explicit Win32VFactory(HVOUTPUT__* output)
        : m_output(output)
    {
    }
    Win32VFactory(Win32VFactory const&) = delete;
    Win32VFactory& operator=(Win32VFactory const&) = delete;
    ~Win32VFactory() override;

    void destroy() override { delete this; }

    // Each stock object is made once. So it keeps the fill mode and the alpha mode of the first request.

    Brush const* getStockBrush(GDISTOCKOBJECT id, UQPolyFillModetag fillMode, bool alphaMode) override;
    Pen const* getStockPen(GDISTOCKOBJECT id, bool alphaMode) override;
    Font const* getStockFont(GDISTOCKOBJECT id, bool alphaMode) override;

    GdiLayer* createLayer(HVDC__* dc) override;
    GdiLayer* createLayer(GdiImage& bitmap) override;
    GdiBitmap* createBitmap(GdiLayer& layer, int width, int height) override;
    GdiRegion* createRegion(GdiLayer& layer) override;
    GdiRegion* createRectRegion(GdiLayer& layer, int left, int top, int right, int bottom, GDIRECTtag* bounds) override;
    GdiRegion* createRoundRectRegion(
        GdiLayer& layer, int left, int top, int right, int bottom, int radiusX, int radiusY, GDIRECTtag* bounds) override;
    GdiRegion* createEllipseRegion(GdiLayer& layer, int left, int top, int right, int bottom, GDIRECTtag* bounds) override;
    GdiRegion* createPolygonRegion(
        GdiLayer& layer, GDIPOINTtag const* points, unsigned int count, GDIRECTtag* bounds, unsigned int fillMode) override;
    GdiRegion* createPolyPolygonRegion(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount,
        GDIRECTtag* bounds, unsigned int fillMode) override;

    /// Throws code 18 after the output solution has ended, which took all native objects with it.
    HVOUTPUT__* output() const;
    bool isUsable() const;
    /// The style value that has this stock object, or null.
    StyleProperty* getStockObject(GDISTOCKOBJECT id) const;

private:
    template<typename Value, typename Native, typename... Arguments>
    Value const* stockValue(GDISTOCKOBJECT id, Arguments... arguments);

    HVOUTPUT__* m_output;
    ArrayList<StyleProperty*> m_stock;
    ArrayList<Win32VStyleObject*> m_stockObjects; ///< each with a use of our own: callers may attach others to the style values
    unsigned int m_run = runtimeRun();
};

}

extern "C" {

/// A new factory; the caller ends it with destroy().
qel::GdiFactory* CUCreateWin32VFactory(HVOUTPUT__* output);
}
