/*
 * Passes a stream of vector drawing on to another UQVect, which is given directly or asked for
 * through a source. Each drawing method tests hasTarget() and then makes the same call on
 * m_target, with the arguments unchanged and in the same order. Without a target the call has no
 * effect and is not kept, so nothing is played back to a target that turns up later. Calls that
 * belong together, such as beginPath() and endPath(), are tested one by one; the proxy itself does
 * not track open paths, groups or symbols.
 */
#pragma once

#include "rq_core/iface/UQProxy.h"
#include "rq_core/iface/UQVect.h"

namespace qel {

/// Stands in for a stream of vector drawing.
class UQVectProxy : public UQProxy<UQVect>, public UQVect {
public:
    /// Has no target, unless a derived class fetches one.
    UQVectProxy()
        : UQProxy(nullptr)
    {
    }
    // The target or its source stays with the caller and must outlive the proxy.

    explicit UQVectProxy(UQVect& target)
        : UQProxy(&target)
    {
    }
    // Leaves the base without a target and keeps the address of the source. The source is not
    // asked here, so it may still have no target when the proxy is made.
    explicit UQVectProxy(UQVect::Source& source)
        : UQProxy(nullptr)
        , m_source(&source)
    {
    }
    // Overrides the virtual destructor of UQProxy, the one of UQVect being neither virtual nor
    // public. A proxy can therefore be deleted as a UQVectProxy, but not through a UQVect pointer.
    ~UQVectProxy() override;

    // Knows the source only. For a proxy made from a target directly it returns null, since that
    // target was handed to the base and is not stored here.
    UQVect* fetchTarget() override;

    // Both branches of the conditional must have the same type, so void() stands for doing
    // nothing. The test guards m_target, which is dereferenced without any other check. Numbers
    // and bools convert to each other silently, so swapping two of `a` to `e` would still compile.
    void start_vector_section(
        GDIRECTtag const& rectangle, unsigned int a, unsigned int b, bool c, bool d, unsigned int e, Brush const& brush) override
    {
        hasTarget() ? m_target->start_vector_section(rectangle, a, b, c, d, e, brush) : void();
    }
    void end_vector_section() override { hasTarget() ? m_target->end_vector_section() : void(); }
    // Both stacks have the same type, so only their position tells them apart; the order must be
    // kept.
    void objectTransformChanged(TransformStack const* a, TransformStack const* b) override
    {
        hasTarget() ? m_target->objectTransformChanged(a, b) : void();
    }
    void generalTransformChanged(TransformStack const* a, TransformStack const* b) override
    {
        hasTarget() ? m_target->generalTransformChanged(a, b) : void();
    }
    void flipTransformChanged(TransformStack const* a, TransformStack const* b) override
    {
        hasTarget() ? m_target->flipTransformChanged(a, b) : void();
    }

    void line(int x1, int y1, int x2, int y2, Pen const* pen, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->line(x1, y1, x2, y2, pen, transforms) : void();
    }
    // Seven arguments select the target's overload with pen and brush; the six of the next method
    // select the one with a BoxStyle.
    void rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->rect(left, top, right, bottom, pen, brush, transforms) : void();
    }
    void rect(int left, int top, int right, int bottom, BoxStyle const& style, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->rect(left, top, right, bottom, style, transforms) : void();
    }
    void roundrect(int left, int top, int right, int bottom, int arcWidth, int arcHeight, Pen const* pen, Brush const* brush,
        TransformStack const* transforms) override
    {
        hasTarget() ? m_target->roundrect(left, top, right, bottom, arcWidth, arcHeight, pen, brush, transforms) : void();
    }
    // The parameter hides the method's name in this body, but after `m_target->` the name is
    // looked up in UQVect, so the method is found.
    void arc(VArc const& arc, Pen const* pen, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->arc(arc, pen, transforms) : void();
    }
    void pie(VArc const& arc, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->pie(arc, pen, brush, transforms) : void();
    }
    void chord(VArc const& arc, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->chord(arc, pen, brush, transforms) : void();
    }
    void circle(int x, int y, int radius, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->circle(x, y, radius, pen, brush, transforms) : void();
    }
    void ellipse(int x, int y, int radiusX, int radiusY, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->ellipse(x, y, radiusX, radiusY, pen, brush, transforms) : void();
    }
    // The six numbers are passed on by position. With pen, brush and transforms they make nine
    // arguments, which selects this overload in the target and not the one with two radii.
    void ellipse(int a, int b, int c, int d, int e, int f, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->ellipse(a, b, c, d, e, f, pen, brush, transforms) : void();
    }
    // The points are not copied: the target gets the caller's own array, here and in the other
    // operations that take points.
    void cubicBezierLine(GDIPOINTtag const* points, unsigned int count, Pen const* pen, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->cubicBezierLine(points, count, pen, transforms) : void();
    }
    void cubicBezierShape(
        GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->cubicBezierShape(points, count, pen, brush, transforms) : void();
    }
    void quadBezierLine(GDIPOINTtag const* points, unsigned int count, Pen const* pen, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->quadBezierLine(points, count, pen, transforms) : void();
    }
    void quadBezierShape(
        GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->quadBezierShape(points, count, pen, brush, transforms) : void();
    }
    void polyline(GDIPOINTtag const* points, unsigned int count, Pen const* pen, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->polyline(points, count, pen, transforms) : void();
    }
    void polygon(
        GDIPOINTtag const* points, unsigned int count, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->polygon(points, count, pen, brush, transforms) : void();
    }
    // The counts are neither added up nor compared with the points. Counts {3, 4} with `polygons`
    // 2 reach the target as they are, and it is the target that finds the second polygon at point
    // 3.
    void polyPolygon(GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, Pen const* pen, Brush const* brush,
        TransformStack const* transforms) override
    {
        hasTarget() ? m_target->polyPolygon(points, counts, polygons, pen, brush, transforms) : void();
    }
    void endPolygon() override { hasTarget() ? m_target->endPolygon() : void(); }
    // The transforms come before the effect here, not last as in the neighbouring methods.
    void objectFrame(SOFRAMEtag const& frame, SOEMBEDDEDOBJECTtag const& object, unsigned int a, TransformStack const* transforms,
        RenderEffect const* effect) override
    {
        hasTarget() ? m_target->objectFrame(frame, object, a, transforms, effect) : void();
    }
    void floodFill(int x, int y, unsigned int color, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->floodFill(x, y, color, transforms) : void();
    }
    void setPixel(int x, int y, unsigned int color, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setPixel(x, y, color, transforms) : void();
    }
    // Header, pixels and palette are not read here, so both lengths must reach the target together
    // with the pointers they describe.
    void bitmap(int left, int top, int right, int bottom, tagSOBITMAPHEADER const& header, unsigned char const* pixels, unsigned int size,
        unsigned int const* palette, unsigned int colors, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->bitmap(left, top, right, bottom, header, pixels, size, palette, colors, transforms) : void();
    }

    // The second argument is a number of points here and a pointer to several such numbers in the
    // next overload, which also takes the number of polygons.
    void addClipRegion(GDIPOINTtag const* points, unsigned int count, UQClipModetag mode, UQPolyFillModetag fill,
        TransformStack const* transforms) override
    {
        hasTarget() ? m_target->addClipRegion(points, count, mode, fill, transforms) : void();
    }
    void addClipRegion(GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, UQClipModetag mode,
        UQPolyFillModetag fill, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->addClipRegion(points, counts, polygons, mode, fill, transforms) : void();
    }
    void setClipping(unsigned int state) override { hasTarget() ? m_target->setClipping(state) : void(); }
    void clearClipRegion() override { hasTarget() ? m_target->clearClipRegion() : void(); }
    // Forwarded at once and not gathered: the target builds the clip path itself from this call
    // and the subpath calls up to endClipPath().
    void beginClipPath(UQClipModetag mode, UQPolyFillModetag fill, bool a, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->beginClipPath(mode, fill, a, transforms) : void();
    }
    void finishClipSubpath() override { hasTarget() ? m_target->finishClipSubpath() : void(); }
    void closeClipSubpath() override { hasTarget() ? m_target->closeClipSubpath() : void(); }
    void endClipPath() override { hasTarget() ? m_target->endClipPath() : void(); }
    void clipToPath(UQClipModetag mode, UQPolyFillModetag fill, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->clipToPath(mode, fill, transforms) : void();
    }

    // Open groups are not counted, so balancing beginGroup() with endGroup() is left to the
    // producer.
    void beginGroup(int left, int top, int right, int bottom, bool a) override
    {
        hasTarget() ? m_target->beginGroup(left, top, right, bottom, a) : void();
    }
    void endGroup() override { hasTarget() ? m_target->endGroup() : void(); }
    // `a` to `d` have the same type, so the compiler would not notice a changed order.
    void beginSymbol(
        unsigned int id, int a, int b, int c, int d, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->beginSymbol(id, a, b, c, d, pen, brush, transforms) : void();
    }
    // The id is not compared with that of beginSymbol(); matching the two is up to the producer
    // and the target.
    void endSymbol(unsigned int id, Pen const* pen, Brush const* brush) override
    {
        hasTarget() ? m_target->endSymbol(id, pen, brush) : void();
    }
    // The parameter has the name of the method, as in arc(); the call through m_target still
    // reaches the method.
    void symbol(Symbol const& symbol, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->symbol(symbol, transforms) : void();
    }
    void drawMarker(int x, int y, unsigned int a, unsigned int b, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->drawMarker(x, y, a, b, transforms) : void();
    }

    // The path lives in the target. From here to endPath() and drawPath() the calls must reach the
    // same target, or it gets only a part of the path.
    void beginPath(TransformStack const* transforms) override { hasTarget() ? m_target->beginPath(transforms) : void(); }
    void finishSubpath() override { hasTarget() ? m_target->finishSubpath() : void(); }
    void closeSubpath() override { hasTarget() ? m_target->closeSubpath() : void(); }
    // A null pen is passed on like any other, because it has a meaning of its own: no outline.
    void setPathPen(Pen const* pen) override { hasTarget() ? m_target->setPathPen(pen) : void(); }
    void endPath() override { hasTarget() ? m_target->endPath() : void(); }
    void drawPath(int a, int b, Pen const* pen, Brush const* brush, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->drawPath(a, b, pen, brush, transforms) : void();
    }

    // The text is handed over as pointer and length without a copy. Seven arguments select the
    // rectangle overload, five the polygon one.
    void setTooltipHotspot(int left, int top, int right, int bottom, unsigned short const* text, unsigned int length,
        TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setTooltipHotspot(left, top, right, bottom, text, length, transforms) : void();
    }
    void setTooltipHotspot(
        GDIPOINTtag const* points, int count, unsigned short const* text, unsigned int length, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setTooltipHotspot(points, count, text, length, transforms) : void();
    }
    void setBorderHotspot(int left, int top, int right, int bottom, Pen const* pen, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setBorderHotspot(left, top, right, bottom, pen, transforms) : void();
    }
    void setBorderHotspot(GDIPOINTtag const* points, int count, Pen const* pen, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setBorderHotspot(points, count, pen, transforms) : void();
    }
    // `a` and `b` are signed, `c` and `d` unsigned, and the two kinds convert silently, so the
    // order has to match UQVect exactly.
    void setMarkerHotspot(
        int left, int top, int right, int bottom, int a, int b, unsigned int c, unsigned int d, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setMarkerHotspot(left, top, right, bottom, a, b, c, d, transforms) : void();
    }
    void setMarkerHotspot(
        GDIPOINTtag const* points, int count, int a, int b, unsigned int c, unsigned int d, TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setMarkerHotspot(points, count, a, b, c, d, transforms) : void();
    }
    // The two strings have the same type and are told apart by position only, both here and in the
    // polygon overload.
    void setAnnotationHotspot(int left, int top, int right, int bottom, VMRPOStag const& position, WString const& a, WString const& b,
        TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setAnnotationHotspot(left, top, right, bottom, position, a, b, transforms) : void();
    }
    void setAnnotationHotspot(GDIPOINTtag const* points, int count, VMRPOStag const& position, WString const& a, WString const& b,
        TransformStack const* transforms) override
    {
        hasTarget() ? m_target->setAnnotationHotspot(points, count, position, a, b, transforms) : void();
    }

    // Shapes are not tracked either; a startShape() without a target is dropped, and the proxy
    // does not remember it when endShape() comes.
    void startShape(unsigned int a) override { hasTarget() ? m_target->startShape(a) : void(); }
    void endShape() override { hasTarget() ? m_target->endShape() : void(); }
    // Only a mark in the stream: the call carries no text.
    void startText() override { hasTarget() ? m_target->startText() : void(); }
    void endText() override { hasTarget() ? m_target->endText() : void(); }

private:
    // Not owned, and never deleted here. It stays null in the other two constructors, which
    // fetchTarget() relies on when it decides whether there is anyone to ask.
    UQVect::Source* m_source = nullptr;
};

}
