#pragma once

#include "rq_core/vector/VShape.h"

namespace qel {

/// A part of an ellipse's outline, for GdiLayer::arc(), pie() and chord(), UQVect and Poly::addArc():
///
///     VArc const quarter(0, 0, 200, 100, 0.0f, Math::HALF_PI, 0.0f); // Math.h; from the right end of the ellipse to the lowest point
///
/// It can be made from many kinds of values, and works out all others when they are asked for. Angles are radians, seen from the centre,
/// and grow clockwise where y grows downwards. `rotation` turns the ellipse, but not the directions in which the arc starts and ends. Plain
/// numbers fit several constructors: write angles as `float`.
class VArc : public VShape {
public:
    /// The values, for calcValues().
    enum Value : unsigned int {
        RECT = 1,
        START_POINT = 2,
        END_POINT = 4,
        CENTRE = 8,
        START_ANGLE = 16,
        END_ANGLE = 32,
        SWEEP = 64,
        X_RADIUS = 128,
        Y_RADIUS = 256,
        ALL = 511,
    };

    // `rect` surrounds the ellipse before it is turned by `rotation`. On a page whose y grows downwards the arc runs clockwise from start
    // to end, with `backwards` counter-clockwise.

    /// From the direction of `start` to that of `end`, which need not lie on the ellipse.
    VArc(GDIRECTtag const& rect, GDIPOINTtag const& start, GDIPOINTtag const& end, float rotation, bool backwards);
    /// Counter-clockwise when the end angle is the smaller one.
    VArc(int left, int top, int right, int bottom, float startAngle, float endAngle, float rotation);
    VArc(GDIRECTtag const& rect, float startAngle, float endAngle, float rotation, bool backwards);
    /// The circle through three points; straight when they lie on one line, or so nearly that the circle is beyond all coordinates.
    VArc(GDIPOINTtag const& start, GDIPOINTtag const& middle, GDIPOINTtag const& end, float rotation);
    /// The axes of the ellipse are given by their ends, `start` and `end` by their directions from the centre.
    VArc(GDIPOINTtag const& centre, GDIPOINTtag const& axis1, GDIPOINTtag const& axis2, GDIPOINTtag const& start, GDIPOINTtag const& end,
        bool backwards);
    /// A part of a circle.
    VArc(int startX, int startY, int centreX, int centreY, float sweep, float rotation);
    VArc(GDIPOINTtag const& start, int xRadius, int yRadius, float startAngle, float sweep, float rotation);
    VArc(int startX, int startY, float startAngle, float sweep, int xRadius, int yRadius, float rotation);
    VArc(GDIPOINTtag const& centre, float startAngle, float sweep, int xRadius, int yRadius, float rotation);
    /// Leaves out style and texts; clone() takes them along.
    VArc(VArc const& other);

    VArc* clone() const override;
    /// Around the whole ellipse before it is turned, as rect(). Throws code 18 for a straight arc, and so does a group that holds one.
    void getBoundingRect(GDIRECTtag& rectangle) const override { rectangle = rect(); }
    void render(UQSimpleVect& out, UQText& text) const override;

    /// Whether the arc was made from three points on one line. Then it has only its two ends, and its radii and its sweep are 0.
    bool isStraight() const { return m_values.straight; }
    float rotation() const { return m_values.rotation; }

    // These throw code 18 when the value doesn't follow from those that are known.

    /// Around the whole ellipse before it is turned.
    GDIRECTtag const& rect() const { return known(RECT).rect; }
    GDIPOINTtag const& startPoint() const { return known(START_POINT).startPoint; }
    GDIPOINTtag const& endPoint() const { return known(END_POINT).endPoint; }
    GDIPOINTtag const& centre() const { return known(CENTRE).centre; }
    float startAngle() const { return known(START_ANGLE).startAngle; }
    float endAngle() const { return known(END_ANGLE).endAngle; }
    /// From the start to the end angle; negative for an arc that runs counter-clockwise.
    float sweep() const { return known(SWEEP).sweep; }
    int xRadius() const { return known(X_RADIUS).xRadius; }
    int yRadius() const { return known(Y_RADIUS).yRadius; }

    /// Works out several values at once. Pass 0 for `inProgress`, which holds the values that wait for the result.
    void calcValues(unsigned int wanted, unsigned int inProgress) const;

    /// How many straight lines stand for the arc: its share of those for a full turn, but none shorter than about 3 units, and never more
    /// than 100,000.
    int segmentCount(int segmentsPerTurn) const;
    static GDIRECTtag rectAround(GDIPOINTtag const& centre, int xRadius, int yRadius);

private:
    struct Values {
        GDIRECTtag rect;
        GDIPOINTtag startPoint;
        GDIPOINTtag endPoint;
        GDIPOINTtag centre;
        float startAngle;
        float endAngle;
        float sweep;
        float rotation;
        int xRadius;
        int yRadius;
        bool straight;
        unsigned int known; ///< a bit for each Value that is there
    };

    explicit VArc(Values const& values);
    Values const& known(unsigned int wanted) const
    {
        if (wanted & ~m_values.known)
            calcValues(wanted, 0);
        return m_values;
    }

    void calcValue(unsigned int value, unsigned int inProgress) const;
    // These need centre and radii.
    GDIPOINTtag offsetAt(float angle) const;
    GDIPOINTtag pointAt(float angle) const;

    mutable Values m_values; ///< What is asked for is added to const arcs, too.
};

}
