#pragma once

struct GDIPOINTtag;

namespace qel {

class Brush;
class Pen;
class VArc;

/// Draws shapes at device coordinates, one call for each. A null pen draws no outline, a null brush no fill. An implementation draws what
/// it can; the operations without a name are agreed between the two sides.
class UQSimpleVect {
public:
    virtual void unused0() { }
    virtual void unused1() { }
    virtual void line(int x1, int y1, int x2, int y2, Pen const* pen) = 0;
    virtual void rect(int left, int top, int right, int bottom, Pen const* pen, Brush const* brush) = 0;
    virtual void unused4() { }
    virtual void unused5() { }
    virtual void arc(VArc const& arc, Pen const* pen) = 0;
    virtual void unused7() { }
    virtual void unused8() { }
    virtual void unused9() { }
    virtual void ellipse(int x, int y, int radiusX, int radiusY, Pen const* pen, Brush const* brush) = 0;
    virtual void unused11() { }
    /// The last point may repeat the first. Without points `points` is null and `count` is 0.
    virtual void polygon(GDIPOINTtag const* points, int count, Pen const* pen, Brush const* brush) = 0;
    /// One shape: all points in one row, and the number of points of each polygon.
    virtual void polyPolygon(
        GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, Pen const* pen, Brush const* brush)
        = 0;

protected:
    ~UQSimpleVect() = default;
};

}
