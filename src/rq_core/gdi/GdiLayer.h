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

/// A surface to draw on: a device context of an output solution, or a bitmap.
///
///     GdiOwner<GdiFactory> const factory(CUCreateWin32VFactory(output)); // GdiOwner.h, Win32VFactory.h
///     GdiOwner<GdiLayer> const layer(factory->createLayer(dc));
///     Pen const black(0u); // Pen.h and Brush.h; colours are 0x00BBGGRR
///     Brush const red(0x0000FFu);
///     layer->rect(10, 10, 200, 100, &black, &red);
///
/// `output` comes from Win32VLoadOSEx(), and `dc` from the library of that output solution. Coordinates are logical ones of the mapping
/// mode. With a null pen a shape has no outline, with a null brush no fill. Use one Pen or Brush for many shapes: its native object is made
/// for the first and then stays with it. So each thread needs pens and brushes of its own, even const ones. A layer is for one thread at a
/// time.
///
/// Several polygons are given as all their points in one row and the number of points of each.
class GdiLayer {
protected:
    virtual ~GdiLayer() = default;

public:
    virtual void destroy() = 0;
    virtual GdiFactory& factory() = 0;

    /// The device context that is drawn on at the moment. Give it back with releaseDC().
    virtual HVDC__* getDC() = 0;
    virtual void releaseDC(HVDC__* dc) = 0;

    /// Draws transparencies as greys in place of colours, from black for opaque to white for invisible. Texts and pictures keep their
    /// colours.
    virtual void setAlphaMode(bool isOn) = 0;
    /// Whether half-transparent pens and brushes let the background through, which they do at first.
    virtual void setAlphaBlend(bool isOn) = 0;
    /// Reads the mapping mode from the device context again. Call it when the mode was changed there, also by another layer on the same
    /// device context.
    virtual void updateMappingMode() = 0;
    /// The area that the layer covers, in logical coordinates: set it again when the mapping mode changes. Outlines of rect() and poly() on
    /// its right and bottom edges would be invisible, so they move inside. Where the device doesn't tell its size, half-transparent shapes
    /// are opaque without this.
    virtual void setBoundingRect(GDIRECTtag const& rectangle) = 0;

    /// The last pixel is left out.
    virtual void line(int x1, int y1, int x2, int y2, Pen const* pen) = 0;
    virtual void rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush) = 0;
    virtual void roundrect(int left, int top, int right, int bottom, int radiusX, int radiusY, Pen const* pen, Brush const* brush) = 0;
    virtual void invertRect(int left, int top, int right, int bottom) = 0;
    // An arc without a sweep is drawn as the whole ellipse, so leave out the slices of a pie chart that are 0.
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
    /// A polyline whose points on the right and bottom edges of the bounding rectangle move inside.
    virtual void poly(GDIPOINTtag const* points, unsigned int count, Pen const* pen) = 0;
    /// Fills from the point on, up to pixels of this colour, with the brush that is selected in the device context.
    virtual void floodFill(int x, int y, unsigned int color) = 0;
    virtual void setPixel(int x, int y, unsigned int color) = 0;
    /// Stretches a picture over the rectangle, including its right and bottom edges.
    virtual void drawBitmap(int x1, int y1, int x2, int y2, tagSOBITMAPHEADER const& header, unsigned char const* bits,
        unsigned int bitsSize, unsigned int const* palette, unsigned int paletteCount)
        = 0;

    // Clipping belongs to the device context, as the mapping mode does. These throw code 18 when the device is out of regions, and change
    // nothing then.

    /// Copies the clip region into `region`, which is unset when nothing is clipped.
    virtual void getClipRegion(GdiRegion& region) = 0;
    /// With GDICOMBINEMODE_COPY the region replaces the clip region, and an unset one ends clipping. With other modes it is combined with
    /// the clip region, as in GdiRegion.
    virtual void setClipRegion(GdiRegion& region, GDICOMBINEMODE mode) = 0;
    virtual void clearClipRegion() = 0;

    virtual MappingMode const& mappingMode() const = 0;
    /// Most modes have extents of their own, which mappingMode() tells afterwards.
    virtual void setMappingMode(MappingMode const& mode) = 0;

    /// Copies a part of the image to (x, y).
    virtual void drawImage(GdiImage& image, int x, int y, int sourceX, int sourceY, int width, int height) = 0;

    // Text is UTF-16, `length` units long, and always opaque. A line feed starts a new line. Use the factory's stock fonts themselves, not
    // copies: text in any other font has no size, and is drawn as the device likes.

    virtual void measureString(unsigned short const* text, unsigned int length, Font const& font, GDISIZEtag* size) = 0;
    /// The alignments say where in the first line (x, y) lies. The other lines follow below it. UQVERTALIGN_MIDDLE counts as
    /// UQVERTALIGN_TOP.
    virtual void drawString(int x, int y, unsigned short const* text, unsigned int length, UQHorizAligntag horizontal,
        UQVertAligntag vertical, Font const& font, Brush const& brush)
        = 0;
};

}
