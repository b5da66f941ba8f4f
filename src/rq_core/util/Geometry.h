#pragma once

#include "rq_core/iface/SharedRecords.h"

namespace qel {

/// Plane geometry. Angles are radians from the x axis towards the y axis; integer results lose their fraction, and so do the distances that
/// they are computed from.
class Geometry {
public:
    /// Whether `angle` lies on the arc from `start` on to `end`, both included. Look for a whole turn yourself: it may count as none.
    static bool angleInRange(float angle, float start, float end);

    /// The direction from the first point to the second, 0 when they are one.
    static float angleBetweenPoints(int x1, int y1, int x2, int y2);
    static float angleBetweenPoints(double x1, double y1, double x2, double y2);
    static float angleBetweenPoints(GDIPOINTtag const& a, GDIPOINTtag const& b) { return angleBetweenPoints(a.x, a.y, b.x, b.y); }
    static int distanceBetweenPoints(int x1, int y1, int x2, int y2);
    static double distanceBetweenPoints(double x1, double y1, double x2, double y2);
    static int distanceBetweenPoints(GDIPOINTtag const& a, GDIPOINTtag const& b) { return distanceBetweenPoints(a.x, a.y, b.x, b.y); }

    /// `out` may be `point` or `centre` itself.
    static void rotateAroundPoint(GDIPOINTtag const& point, GDIPOINTtag const& centre, float angle, GDIPOINTtag& out);

    /// The smallest rectangle that holds all points; all 0 without any.
    static GDIRECTtag boundsOf(GDIPOINTtag const* points, unsigned int count);

    /// The points where two circles meet; touching circles give one point twice. False, with the points left alone, when the circles don't
    /// meet or have the same centre.
    static bool circleIntersectionPoints(
        int x1, int y1, int radius1, int x2, int y2, int radius2, int* firstX, int* firstY, int* secondX, int* secondY);
    /// The points where the tangents from (`x`, `y`) touch a circle; false when the point lies inside. For one close to the circle they can
    /// be far off.
    static bool calculateTangents(int centreX, int centreY, int radius, int x, int y, int* firstX, int* firstY, int* secondX, int* secondY);

    /// The parametric angle of the point that is seen from the centre of an ellipse at `angle`, in the same half turn.
    static float ellipseAngle(float xRadius, float yRadius, float angle);
    /// The opposite of ellipseAngle().
    static float inverseEllipseAngle(float xRadius, float yRadius, float angle) { return ellipseAngle(yRadius, xRadius, angle); }
};

}
