#pragma once

struct GDIPOINTtag;
struct GDIRECTtag;
struct GDISIZEtag;
struct HVDC__;
struct tagSOBITMAPHEADER;
enum GDICOMBINEMODE : int;
enum UQHorizAligntag : int;
enum UQVertAligntag : int;

namespace qel {

class Brush;
class Font;
class GdiFactory;
class GdiImage;
class GdiRegion;
class MappingMode;
class Pen;
class VArc;

/// A surface to draw on. Coordinates are logical ones of its mapping mode. Without a pen a shape gets no outline, without a brush no fill.
/// What a layer makes of a pen, brush or font stays on it for the next time, so one value should serve many shapes. Colours are 0x00BBGGRR.
/// Several polygons are given as all their points in one row and the number of points of each. Its owner ends it with destroy(), before the
/// factory that made it.
class GdiLayer {
protected:
    virtual ~GdiLayer() = default;

public:
    virtual void destroy() = 0;
    virtual GdiFactory& factory() = 0;

    /// The device context that is drawn on at the moment. Give it back with releaseDC().
    virtual HVDC__* getDC() = 0;
    virtual void releaseDC(HVDC__* dc) = 0;

    /// Draws transparencies as greys in place of colours, from black for opaque to white for invisible.
    virtual void setAlphaMode(bool isOn) = 0;
    /// Whether half-transparent pens and brushes let the background through, which they do at first.
    virtual void setAlphaBlend(bool isOn) = 0;
    /// Takes over the mapping mode of the device context, after somebody has changed it there: layers on one device context share it.
    virtual void updateMappingMode() = 0;
    /// What the layer covers, in its logical coordinates: say it anew when the mapping mode changes. On its right and bottom edges, as the
    /// device sees them, the outline of a rect() or poly() would be invisible, so it moves inside.
    virtual void setBoundingRect(GDIRECTtag const& rectangle) = 0;

    virtual void line(int x1, int y1, int x2, int y2, Pen const* pen) = 0;
    virtual void rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush) = 0;
    virtual void roundrect(int left, int top, int right, int bottom, int radiusX, int radiusY, Pen const* pen, Brush const* brush) = 0;
    virtual void invertRect(int left, int top, int right, int bottom) = 0;
    virtual void arc(VArc const& arc, Pen const* pen) = 0;
    virtual void pie(VArc const& arc, Pen const* pen, Brush const* brush) = 0;
    virtual void chord(VArc const& arc, Pen const* pen, Brush const* brush) = 0;
    virtual void circle(int centerX, int centerY, int radius, Pen const* pen, Brush const* brush) = 0;
    virtual void ellipse(int centerX, int centerY, int radiusX, int radiusY, Pen const* pen, Brush const* brush) = 0;
    virtual void polyline(GDIPOINTtag const* points, unsigned int count, Pen const* pen) = 0;
    virtual void polygon(GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush) = 0;
    virtual void polyPolygon(
        GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount, Pen const* pen, Brush const* brush)
        = 0;
    /// A polyline that keeps inside the bounding rectangle.
    virtual void poly(GDIPOINTtag const* points, unsigned int count, Pen const* pen) = 0;
    virtual void floodFill(int x, int y, unsigned int color) = 0;
    virtual void setPixel(int x, int y, unsigned int color) = 0;
    /// Stretches a picture over the rectangle, including its right and bottom edges.
    virtual void drawBitmap(int x1, int y1, int x2, int y2, tagSOBITMAPHEADER const& header, unsigned char const* bits,
        unsigned int bitsSize, unsigned int const* palette, unsigned int paletteCount)
        = 0;

    // Clipping belongs to the device context, as the mapping mode does. These throw code 18 when the device is out of regions, and leave
    // all as it was.

    /// Copies the clip region, which is empty when nothing is clipped.
    virtual void getClipRegion(GdiRegion& region) = 0;
    /// Combines the region with the clip region. With GDICOMBINEMODE_COPY it replaces it, and an empty one ends clipping.
    virtual void setClipRegion(GdiRegion& region, GDICOMBINEMODE mode) = 0;
    virtual void clearClipRegion() = 0;

    virtual MappingMode const& mappingMode() const = 0;
    /// Most modes have extents of their own, which mappingMode() tells afterwards.
    virtual void setMappingMode(MappingMode const& mode) = 0;

    /// Copies a part of the image to (x, y).
    virtual void drawImage(GdiImage& image, int x, int y, int sourceX, int sourceY, int width, int height) = 0;

    // Text is UTF-16, `length` units long. A line feed starts a new line. Only the factory's stock fonts are seen.

    virtual void measureString(unsigned short const* text, unsigned int length, Font const& font, GDISIZEtag* size) = 0;
    /// The alignments say where in the text (x, y) lies.
    virtual void drawString(int x, int y, unsigned short const* text, unsigned int length, UQHorizAligntag horizontal,
        UQVertAligntag vertical, Font const& font, Brush const& brush)
        = 0;
};

}
