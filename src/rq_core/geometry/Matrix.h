#pragma once

#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/util/Object.h"

namespace qel {

/// One step of a transform: scale, skew or rotation about an origin point, then a translation. Whole transforms are made with
/// TransformStack. The terms have single precision, and so have points in whole numbers, whose results lose their fraction.
///
/// Setters of scales ignore 1, those of translations, skews and rotations 0: setXScale(1.0f) doesn't undo setXScale(2.0f). To start again
/// call reset().
class Matrix : public Object2 {
public:
    Matrix() = default;
    explicit Matrix(SOTRANSFORMtag const& record) { *this = record; }
    Matrix(Matrix const&) = default;
    Matrix& operator=(Matrix const&) = default;
    /// The directions that TransformStack::createMatrix() gave the axes stay. A scale with the denominator 0 isn't set.
    Matrix& operator=(SOTRANSFORMtag const& record);
    /// Back to no change at all. The directions of the axes stay.
    void reset();

    /// Equal matrices may have different hashes: don't use them as keys.
    int hashCode() const override;
    bool equals(Object const& other) const override;
    /// "translate(10px,0px) scale(2,2) ", see TransformStack::toString().
    String const& toString() const override;
    virtual bool equals(Matrix const& other) const;

    void setOrigin(float x, float y);
    void setXTranslate(float distance) { set(m_xTranslate, distance, 0); }
    void setYTranslate(float distance) { set(m_yTranslate, distance, 0); }
    void setXScale(float factor) { set(m_xScale, factor, 1); }
    void setYScale(float factor) { set(m_yScale, factor, 1); }
    void setXSkew(float factor) { set(m_xSkew, factor, 0); }
    void setYSkew(float factor) { set(m_ySkew, factor, 0); }
    // These take the ratios of a document's record; write 2.0f for a plain factor.
    void setXScale(unsigned int ratio) { setRatio(m_xScale, ratio, 1); }
    void setYScale(unsigned int ratio) { setRatio(m_yScale, ratio, 1); }
    void setXSkew(unsigned int ratio) { setRatio(m_xSkew, ratio, 0); }
    void setYSkew(unsigned int ratio) { setRatio(m_ySkew, ratio, 0); }
    /// Counter-clockwise on a page whose y grows downwards; for other pages see TransformStack::setDirections(). Replaces scales and skews.
    void setRotation(float radians);
    /// For diagnostics; nothing is kept.
    void setName(char const*) { }

    bool isIdentity() const { return m_identity; }

    void transformPoint(int* x, int* y) const;
    void transformPoint(double* x, double* y) const;
    /// `out` may be `in` itself.
    void transformPoint(GDIPOINTtag const& in, GDIPOINTtag& out) const { transformPoints(&in, &out, 1); }
    /// `out` may be `in` itself.
    void transformPoints(GDIPOINTtag const* in, GDIPOINTtag* out, int count) const;
    /// The rectangle between two mapped corners, the upper left and the lower right one. A rotated rectangle reaches further.
    void transformRect(GDIRECTtag const& in, GDIRECTtag& out) const;

private:
    friend class TransformStack;

    static GDIRECTtag rectBetween(GDIPOINTtag const& a, GDIPOINTtag const& b);
    void set(float& term, float value, float unchanged);
    void setRatio(float& term, unsigned int ratio, float unchanged);
    /// Moves the points (x[i], y[i]), also when nothing would change.
    template<typename Number>
    void apply(Number* x, Number* y, int count) const;

    bool m_identity = true;
    int m_xSense = 1;
    int m_ySense = 1;
    bool m_stop = false; ///< Older matrices don't count.
    bool m_absoluteOrigin = false;
    float m_originX = 0;
    float m_originY = 0;
    float m_xScale = 1;
    float m_xSkew = 0;
    float m_xTranslate = 0;
    float m_ySkew = 0;
    float m_yScale = 1;
    float m_yTranslate = 0;
    float m_rotation = 0;
};

/// Turns points that are given relative to the one before into absolute ones.
class RelativePointTracker {
public:
    virtual ~RelativePointTracker() = default;

    /// Back to (0, 0).
    void reset();
    /// The current point stays where it is.
    void relatePoint(int* x, int* y) const;
    void relatePoint(double* x, double* y) const;
    /// Each result is the current point for the next. `out` may be `in` itself.
    void relatePoints(GDIPOINTtag const* in, GDIPOINTtag* out, int count);
    void relatePoints(GDIPOINTtag* points, int count) { relatePoints(points, points, count); }

private:
    int m_currentX = 0;
    int m_currentY = 0;
};

template<typename Number>
void Matrix::apply(Number* x, Number* y, int count) const
{
    // Pixels depend on the last bit: the terms stay in this order, and in single precision where they are.
    Number const backX = m_absoluteOrigin ? m_xScale * m_originX + m_xSkew * m_originY : m_originX;
    Number const backY = m_absoluteOrigin ? m_ySkew * m_originX + m_yScale * m_originY : m_originY;
    Number const originX = m_originX, xScale = m_xScale, xSkew = m_xSkew, xTranslate = m_xTranslate;
    Number const originY = m_originY, ySkew = m_ySkew, yScale = m_yScale, yTranslate = m_yTranslate;
    for (int i = 0; i < count; ++i) {
        Number const dx = x[i] - originX;
        Number const dy = y[i] - originY;
        x[i] = backX + ((xScale * dx + xSkew * dy) + xTranslate);
        y[i] = ((ySkew * dx + yScale * dy) + yTranslate) + backY;
    }
}

}
