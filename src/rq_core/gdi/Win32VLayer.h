#pragma once

#include "rq_core/gdi/GdiLayer.h"
#include "rq_core/gdi/MappingMode.h"
#include "rq_core/util/Handles.h"

#include <optional>

struct DCVtable;
enum UQVectorDrawModetag : int;

namespace qel {

class GdiBrush;
class Win32VBitmap;
class Win32VFactory;

/// Draws on a device context of an output solution. A shape is filled first and outlined second, each with a native object that is made
/// once and stays on the pen or brush. Devices draw no half-transparent colours, so these are mixed here: see startAlphaBlend().
class Win32VLayer : public GdiLayer {
public:
    /// The device context stays the caller's.
    Win32VLayer(Win32VFactory& factory, HVDC__* dc);
    /// Draws into the bitmap, which must outlive the layer. Throws code 15 when the bitmap has a layer, 18 when the device has no context
    /// for it.
    explicit Win32VLayer(Win32VBitmap& bitmap);
    Win32VLayer(Win32VLayer const&) = delete;
    Win32VLayer& operator=(Win32VLayer const&) = delete;
    ~Win32VLayer() override;

    void destroy() override { delete this; }
    GdiFactory& factory() override;
    HVDC__* getDC() override { return m_currentDC; }
    void releaseDC(HVDC__*) override { }
    void setAlphaMode(bool isOn) override;
    void setAlphaBlend(bool isOn) override { m_isAlphaBlend = isOn; }
    void updateMappingMode() override;
    void setBoundingRect(GDIRECTtag const& rectangle) override { m_boundingRect = rectangle; }
    void line(int x1, int y1, int x2, int y2, Pen const* pen) override;
    void rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush) override;
    void roundrect(int left, int top, int right, int bottom, int radiusX, int radiusY, Pen const* pen, Brush const* brush) override;
    void invertRect(int left, int top, int right, int bottom) override;
    void arc(VArc const& arc, Pen const* pen) override;
    void pie(VArc const& arc, Pen const* pen, Brush const* brush) override;
    void chord(VArc const& arc, Pen const* pen, Brush const* brush) override;
    void circle(int centerX, int centerY, int radius, Pen const* pen, Brush const* brush) override;
    void ellipse(int centerX, int centerY, int radiusX, int radiusY, Pen const* pen, Brush const* brush) override;
    void polyline(GDIPOINTtag const* points, unsigned int count, Pen const* pen) override;
    void polygon(GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush) override;
    void polyPolygon(
        GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount, Pen const* pen, Brush const* brush) override;
    void poly(GDIPOINTtag const* points, unsigned int count, Pen const* pen) override;
    void floodFill(int x, int y, unsigned int color) override;
    void setPixel(int x, int y, unsigned int color) override;
    void drawBitmap(int x1, int y1, int x2, int y2, tagSOBITMAPHEADER const& header, unsigned char const* bits, unsigned int bitsSize,
        unsigned int const* palette, unsigned int paletteCount) override;
    void getClipRegion(GdiRegion& region) override;
    void setClipRegion(GdiRegion& region, GDICOMBINEMODE mode) override;
    void clearClipRegion() override;
    MappingMode const& mappingMode() const override { return m_mappingMode; }
    void setMappingMode(MappingMode const& mode) override;
    void drawImage(GdiImage& image, int x, int y, int sourceX, int sourceY, int width, int height) override;
    void measureString(unsigned short const* text, unsigned int length, Font const& font, GDISIZEtag* size) override;
    void drawString(int x, int y, unsigned short const* text, unsigned int length, UQHorizAligntag horizontal, UQVertAligntag vertical,
        Font const& font, Brush const& brush) override;

    HVOUTPUT__* output() const;

    // Selecting. restoreObjects() puts back the first pen and the first brush that were replaced since it was called last.

    /// These return the object that was replaced.
    HVPEN__* selectObject(HVPEN__* pen);
    HVBRUSH__* selectObject(HVBRUSH__* brush);
    void selectNullPen();
    void selectNullBrush();
    void restoreObjects();
    /// True when there is an outline to draw. Then the pen is selected.
    bool selectPen(Pen const* pen);
    /// The object that fills the shape, which selects what it needs by itself. Null when there is nothing to fill; then the null brush is
    /// selected.
    GdiBrush* selectBrush(Brush const* brush);
    void setVectorDrawMode(UQVectorDrawModetag mode);
    /// Only the three bytes of the colour count.
    static void SOCOLORToGDICOLOR(unsigned int color, GDICOLORtag& out) { out.word = color & 0xFFFFFF; }

    using ArcOperation = void (*DCVtable::*)(HVDC__*, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
    /// Draws an arc, pie or chord with what is selected, unless it is too small to be seen.
    void drawArc(ArcOperation operation, VArc const& arc);

    // Half-transparent drawing. Between start and end, which are given the same logical area, everything goes to a copy of the surface,
    // and the end mixes it into the surface with the transparency of the pen or brush selected last. Objects must be selected after the
    // start and restored before the end.

    void startAlphaBlend(int left, int top, int right, int bottom);
    void endAlphaBlend(int left, int top, int right, int bottom);
    /// Frees the copies, which are kept for the next time.
    void releaseAlphaDC();
    static HVBITMAP__* createDIBSection(HVDC__* dc, int width, int height);

private:
    /// A copy of the surface.
    struct Copy {
        HVDC__* dc = nullptr;
        HVBITMAP__* bitmap = nullptr;
        void* replacedBitmap = nullptr;
    };
    struct ObjectGuard;
    struct FarCorner;
    class Blend;

    bool leavesLines(Pen const* pen) const;
    GdiBrush* nativeBrushOf(Brush const& brush) const;
    void sendMappingMode(HVDC__* dc) const;
    void readExtents();

    template<typename AreaOf, typename Fill, typename Draw>
    void drawShape(Pen const* pen, Brush const* brush, AreaOf areaOf, Fill fill, Draw drawOutline);
    template<typename AreaOf, typename Draw>
    void drawLine(Pen const* pen, AreaOf areaOf, Draw draw);
    FarCorner farCorner() const;
    void drawArcAsPoints(ArcOperation operation, VArc const& arc);

    GDISIZEtag surfaceSize() const;
    bool askSurface(GDIBITMAPtag& record) const;
    bool prepareCopies();
    bool prepareCopy(Copy& copy) const;
    static void releaseCopy(HVOUTPUT__* output, Copy& copy);
    GDIRECTtag blendArea(int left, int top, int right, int bottom) const;
    static void copyArea(HVDC__* to, HVDC__* from, GDIRECTtag const& area);
    bool mixBitmaps(GDIRECTtag const& area) const;
    bool mixCopiesOfBitmaps(GDIRECTtag const& area) const;

    Win32VFactory& m_factory;
    GDIRECTtag m_boundingRect{};
    bool m_isAlphaMode = false;
    bool m_isAlphaBlend = true;
    HVDC__* m_ownDC;
    Copy m_drawn;
    Copy m_background;
    Win32VBitmap* m_bitmap = nullptr;
    HVDC__* m_memoryDC = nullptr;
    unsigned char m_transparency = 0;                 ///< of the pen or brush selected last
    std::optional<unsigned char> m_savedTransparency; ///< the device context's own, while it has ours
    HVDC__* m_currentDC;
    HVPEN__* m_nullPen = nullptr;
    HVBRUSH__* m_nullBrush = nullptr;
    HVPEN__* m_replacedPen = nullptr;
    HVBRUSH__* m_replacedBrush = nullptr;
    MappingMode m_mappingMode{GDIMAPMODE_TEXT};
    GDISIZEtag m_copySize{};
};

}
