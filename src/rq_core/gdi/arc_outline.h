#pragma once

#include "rq_core/vector/Poly.h"

#include <cmath>

// Arcs, pies and chords as points, where a device can't draw them itself.

namespace qel {

/// An open row of points; none when the arc has no sweep.
inline Poly<GDIPOINTtag, int> arcOutline(VArc const& arc)
{
    constexpr int SEGMENTS_PER_TURN = 360;
    Poly<GDIPOINTtag, int> outline;
    outline.addArc(arc, SEGMENTS_PER_TURN);
    return outline;
}

/// Ends the outline where it began.
inline void closeOutline(Poly<GDIPOINTtag, int>& outline)
{
    if (outline.pointCount() > 0)
        outline.addPoint(outline.points()->x, outline.points()->y, true);
    outline.closeSubpath();
}

inline Poly<GDIPOINTtag, int> chordOutline(VArc const& arc)
{
    Poly<GDIPOINTtag, int> outline = arcOutline(arc);
    closeOutline(outline);
    return outline;
}

inline Poly<GDIPOINTtag, int> pieOutline(VArc const& arc)
{
    Poly<GDIPOINTtag, int> outline = arcOutline(arc);
    // An arc that goes all round needs no way to the centre, and a straight one has no centre.
    bool const isWhole = std::fabs(arc.sweep()) > 0.9999f * Math::TWO_PI;
    if (outline.pointCount() > 0 && !isWhole && !arc.isStraight())
        outline.addPoint(arc.centre().x, arc.centre().y, true);
    closeOutline(outline);
    return outline;
}

}
