#pragma once

#include "rq_core/composition/Glyph.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/ShrinkStep.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <climits>

namespace qel {

struct VerticalAxis;

/// The size that a glyph with others inside takes when it is given this one. A maximum that isn't above the minimum doesn't count.
constexpr int limitedSize(int size, int minimum, int maximum)
{
    return minimum < maximum && size > maximum ? maximum : std::max(size, minimum);
}

/// The sizes of glyphs from left to right. A layout that works along both axes is a template, which takes this or VerticalAxis.
struct HorizontalAxis {
    using Across = VerticalAxis;
    static constexpr bool IS_HORIZONTAL = true;

    static int sizeOf(Glyph& glyph) { return glyph.width(); }
    static int minimumOf(Glyph& glyph) { return glyph.minimumWidth(); }
    static int maximumOf(Glyph& glyph) { return glyph.maximumWidth(); }
    static int preferredOf(Glyph& glyph) { return glyph.preferredWidth(0); }
    static int preferredAt(Glyph& glyph, int height) { return glyph.preferredWidth(std::max(height, 1)); }
    static int limited(Glyph& glyph, int size) { return limitedSize(size, glyph.minimumWidth(), glyph.maximumWidth()); }
    static void setSize(Glyph& glyph, int size) { glyph.setWidth(size); }
    static GDIPOINTtag point(int along, int across) { return {along, across}; }
};

/// The sizes of glyphs from top to bottom.
struct VerticalAxis {
    using Across = HorizontalAxis;
    static constexpr bool IS_HORIZONTAL = false;

    static int sizeOf(Glyph& glyph) { return glyph.height(); }
    static int minimumOf(Glyph& glyph) { return glyph.minimumHeight(); }
    static int maximumOf(Glyph& glyph) { return glyph.maximumHeight(); }
    static int preferredOf(Glyph& glyph) { return glyph.preferredHeight(0); }
    static int preferredAt(Glyph& glyph, int width) { return glyph.preferredHeight(std::max(width, 1)); }
    static int limited(Glyph& glyph, int size) { return limitedSize(size, glyph.minimumHeight(), glyph.maximumHeight()); }
    static void setSize(Glyph& glyph, int size) { glyph.setHeight(size); }
    static GDIPOINTtag point(int along, int across) { return {across, along}; }
};

// Layouts know how small they can get. Boxes tell only the size that they prefer: layouts make them as small as a tenth of it.

/// What Glyph::preferredWidth() tells, also for LEAST and UNBROKEN.
inline int widthOf(Glyph& glyph, int which)
{
    int const width = glyph.preferredWidth(which);
    bool const isWhole = which != Glyph::LEAST && which != Glyph::UNBROKEN;
    if (isWhole || GlyphUtils::wraps(glyph) || width < glyph.preferredWidth(INT_MAX))
        return width;
    return HorizontalAxis::limited(glyph, static_cast<int>(percentOf(width, LEAST_PERCENT)));
}

/// The height that a glyph prefers at this width, or the least that layouts make of it.
inline int heightAt(Glyph& glyph, int width, bool isLeast)
{
    width = std::max(width, 1);
    if (!isLeast)
        return glyph.preferredHeight(width);
    int const least = glyph.preferredHeight(-width);
    if (GlyphUtils::wraps(glyph) || least < glyph.preferredHeight(width))
        return least;
    return VerticalAxis::limited(glyph, static_cast<int>(percentOf(least, LEAST_PERCENT)));
}

/// Converts a point whose coordinates count to the right and downwards to the directions of a glyph.
inline GDIPOINTtag directed(GDIPOINTtag const& point, int xDir, int yDir)
{
    return {truncateTo<int>(1LL * point.x * xDir), truncateTo<int>(1LL * point.y * yDir)};
}

/// LEFT for TOP, RIGHT for BOTTOM, CENTER for MIDDLE and JUSTIFY for SPREAD.
inline UQHorizAligntag toHorizontal(UQVertAligntag alignment)
{
    return static_cast<UQHorizAligntag>(alignment >> 16);
}
static_assert(UQVERTALIGN_BOTTOM >> 16 == UQHORIZALIGN_RIGHT && UQVERTALIGN_MIDDLE >> 16 == UQHORIZALIGN_CENTER
    && UQVERTALIGN_SPREAD >> 16 == UQHORIZALIGN_JUSTIFY);

}
