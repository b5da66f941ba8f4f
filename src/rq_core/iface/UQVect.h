/*
 * Defines the interface between code that produces vector drawing and code that consumes it.
 * Shapes, bitmaps, clipping, symbols, paths and hotspots arrive as separate calls, and none of the
 * stream's operations returns a value, so a consumer cannot report a failure through them. Paths,
 * groups and symbols span several calls, so a consumer has to receive the calls in the order in
 * which they were made. Transforms travel with the single operations that need them, and a Source
 * can supply the stream on demand.
 */
#pragma once

// Declared outside the namespace because these are global types; first named inside qel, they
// would become different types.
struct GDIPOINTtag;
struct GDIRECTtag;
struct SOEMBEDDEDOBJECTtag;
struct SOFRAMEtag;
struct VMRPOStag;
struct tagSOBITMAPHEADER;
// The fixed underlying type makes the enum complete here, so it can be passed by value without its
// enumerators being known.
enum UQClipModetag : int;
enum UQPolyFillModetag : int;

namespace qel {

class BoxStyle;
class Brush;
class Pen;
class RenderEffect;
class Symbol;
class TransformStack;
class VArc;
class WString;

/// A stream of vector drawing: a producer calls one operation after another, and the implementation draws, writes or keeps them. A null pen
/// draws no outline, a null brush no fill, and null transforms leave the coordinates as they are. Several polygons are given as all their
/// points in one row and the number of points of each. Arguments without a name are agreed between the two sides.
class UQVect {
public:
    /// Gives a stream when it is needed.
    class Source {
    public:
        /// Null when there is none yet.
        virtual UQVect* getTarget() = 0;

    protected:
        // Protected, so a holder of a Source pointer cannot delete the source through it.
        ~Source() = default;
    };

    // `rectangle` and `brush` are references, so they cannot be left out the way a null brush can
    // in the shape operations.
    virtual void start_vector_section(GDIRECTtag const& rectangle, unsigned int, unsigned int, bool, bool, unsigned int, Brush const& brush)
        = 0;
    virtual void end_vector_section() = 0;
    virtual void objectTransformChanged(TransformStack const*, TransformStack const*) = 0;
    virtual void generalTransformChanged(TransformStack const*, TransformStack const*) = 0;
    virtual void flipTransformChanged(TransformStack const*, TransformStack const*) = 0;

    virtual void line(int x1, int y1, int x2, int y2, Pen const* pen, TransformStack const* transforms) = 0;
    virtual void rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush, TransformStack const* transforms) = 0;
    // One BoxStyle takes the place of pen and brush. It is a reference, so the null rules for pen
    // and brush do not apply to it.
    virtual void rect(int left, int top, int right, int bottom, BoxStyle const& style, TransformStack const* transforms) = 0;
    virtual void roundrect(int left, int top, int right, int bottom, int arcWidth, int arcHeight, Pen const* pen, Brush const* brush,
        TransformStack const* transforms)
        = 0;
    // Takes no brush, unlike pie() and chord(), which have an inside to fill.
    virtual void arc(VArc const& arc, Pen const* pen, TransformStack const* transforms) = 0;
    virtual void pie(VArc const& arc, Pen const* pen, Brush const* brush, TransformStack const* transforms) = 0;
    virtual void chord(VArc const& arc, Pen const* pen, Brush const* brush, TransformStack const* transforms) = 0;
    virtual void circle(int x, int y, int radius, Pen const* pen, Brush const* brush, TransformStack const* transforms) = 0;
    virtual void ellipse(int x, int y, int radiusX, int radiusY, Pen const* pen, Brush const* brush, TransformStack const* transforms) = 0;
    // Told apart from the other ellipse() by the number of arguments: nine here, seven there.
    virtual void ellipse(int, int, int, int, int, int, Pen const* pen, Brush const* brush, TransformStack const* transforms) = 0;
    virtual void cubicBezierLine(GDIPOINTtag const* points, unsigned int count, Pen const* pen, TransformStack const* transforms) = 0;
    virtual void cubicBezierShape(
        GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, TransformStack const* transforms)
        = 0;
    virtual void quadBezierLine(GDIPOINTtag const* points, unsigned int count, Pen const* pen, TransformStack const* transforms) = 0;
    virtual void quadBezierShape(
        GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, TransformStack const* transforms)
        = 0;
    virtual void polyline(GDIPOINTtag const* points, unsigned int count, Pen const* pen, TransformStack const* transforms) = 0;
    virtual void polygon(
        GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, TransformStack const* transforms)
        = 0;
    /// One shape.
    virtual void polyPolygon(GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, Pen const* pen,
        Brush const* brush, TransformStack const* transforms)
        = 0;
    // Carries no arguments, so what it ends must be known from earlier calls.
    virtual void endPolygon() = 0;
    // The effect is a pointer and comes after the transforms, which are the last argument in most
    // other operations.
    virtual void objectFrame(SOFRAMEtag const& frame, SOEMBEDDEDOBJECTtag const& object, unsigned int, TransformStack const* transforms,
        RenderEffect const* effect)
        = 0;
    virtual void floodFill(int x, int y, unsigned int color, TransformStack const* transforms) = 0;
    virtual void setPixel(int x, int y, unsigned int color, TransformStack const* transforms) = 0;
    // `size` goes with `pixels` and `colors` with `palette`; the pointers carry no lengths, so a
    // consumer has to bound its reads by these.
    virtual void bitmap(int left, int top, int right, int bottom, tagSOBITMAPHEADER const& header, unsigned char const* pixels,
        unsigned int size, unsigned int const* palette, unsigned int colors, TransformStack const* transforms)
        = 0;

    virtual void addClipRegion(
        GDIPOINTtag const* points, unsigned int count, UQClipModetag mode, UQPolyFillModetag fill, TransformStack const* transforms)
        = 0;
    // With counts {3, 4} and `polygons` 2, `points` holds 7 points: 0 to 2 are the first polygon,
    // 3 to 6 the second. The total is not passed, so a consumer has to add up the counts.
    virtual void addClipRegion(GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, UQClipModetag mode,
        UQPolyFillModetag fill, TransformStack const* transforms)
        = 0;
    virtual void setClipping(unsigned int state) = 0;
    virtual void clearClipRegion() = 0;
    // The calls that divide and end the path carry no arguments, so a consumer has to keep what it
    // needs from here until then.
    virtual void beginClipPath(UQClipModetag mode, UQPolyFillModetag fill, bool, TransformStack const* transforms) = 0;
    /// The subpath stays open.
    virtual void finishClipSubpath() = 0;
    virtual void closeClipSubpath() = 0;
    virtual void endClipPath() = 0;
    virtual void clipToPath(UQClipModetag mode, UQPolyFillModetag fill, TransformStack const* transforms) = 0;

    virtual void beginGroup(int left, int top, int right, int bottom, bool) = 0;
    virtual void endGroup() = 0;
    virtual void beginSymbol(unsigned int id, int, int, int, int, Pen const* pen, Brush const* brush, TransformStack const* transforms) = 0;
    // Takes the id, pen and brush again, so a consumer can match it to beginSymbol() without
    // having kept them.
    virtual void endSymbol(unsigned int id, Pen const* pen, Brush const* brush) = 0;
    virtual void symbol(Symbol const& symbol, TransformStack const* transforms) = 0;
    virtual void drawMarker(int x, int y, unsigned int, unsigned int, TransformStack const* transforms) = 0;

    virtual void beginPath(TransformStack const* transforms) = 0;
    /// The subpath stays open.
    virtual void finishSubpath() = 0;
    virtual void closeSubpath() = 0;
    virtual void setPathPen(Pen const* pen) = 0;
    virtual void endPath() = 0;
    // Pen and transforms are given here in addition to those of setPathPen() and beginPath().
    virtual void drawPath(int, int, Pen const* pen, Brush const* brush, TransformStack const* transforms) = 0;

    // Hotspots are areas that tell or do something, as rectangles or as polygons. The length of a text counts UTF-16 units.

    virtual void setTooltipHotspot(
        int left, int top, int right, int bottom, unsigned short const* text, unsigned int length, TransformStack const* transforms)
        = 0;
    // `count` is signed here, as in the other polygon hotspots, while the drawing operations take
    // an unsigned one. `length` bounds the text; a character outside the Basic Multilingual Plane
    // adds 2 to it.
    virtual void setTooltipHotspot(
        GDIPOINTtag const* points, int count, unsigned short const* text, unsigned int length, TransformStack const* transforms)
        = 0;
    virtual void setBorderHotspot(int left, int top, int right, int bottom, Pen const* pen, TransformStack const* transforms) = 0;
    virtual void setBorderHotspot(GDIPOINTtag const* points, int count, Pen const* pen, TransformStack const* transforms) = 0;
    virtual void setMarkerHotspot(
        int left, int top, int right, int bottom, int, int, unsigned int, unsigned int, TransformStack const* transforms)
        = 0;
    virtual void setMarkerHotspot(
        GDIPOINTtag const* points, int count, int, int, unsigned int, unsigned int, TransformStack const* transforms)
        = 0;
    virtual void setAnnotationHotspot(int left, int top, int right, int bottom, VMRPOStag const& position, WString const&, WString const&,
        TransformStack const* transforms)
        = 0;
    virtual void setAnnotationHotspot(
        GDIPOINTtag const* points, int count, VMRPOStag const& position, WString const&, WString const&, TransformStack const* transforms)
        = 0;

    virtual void startShape(unsigned int) = 0;
    virtual void endShape() = 0;
    virtual void startText() = 0;
    virtual void endText() = 0;

protected:
    // Protected and not virtual: a stream cannot be deleted through a UQVect pointer, so its
    // lifetime has to be managed through another type.
    ~UQVect() = default;
};

}
