#pragma once

#include "rq_core/composition/Glyph.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>

namespace qel {

struct VerticalAxis;

/// What a glyph with others inside makes of a size that it is given. A maximum that isn't above the minimum is none.
constexpr int limitedSize(int size, int minimum, int maximum)
{
    return minimum < maximum && size > maximum ? maximum : std::max(size, minimum);
}

/// The sizes of glyphs from left to right. Layouts that work the same way along both axes are written once and take one of them.
struct HorizontalAxis {
    using Across = VerticalAxis;
    static constexpr bool IS_HORIZONTAL = true;

    static int sizeOf(Glyph& glyph) { return glyph.width(); }
    static int minimumOf(Glyph& glyph) { return glyph.minimumWidth(); }
    static int maximumOf(Glyph& glyph) { return glyph.maximumWidth(); }
    static int preferredOf(Glyph& glyph) { return glyph.preferredWidth(0); }
    static int narrowestOf(Glyph& glyph) { return glyph.preferredWidth(Glyph::NARROWEST); }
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
    static int limited(Glyph& glyph, int size) { return limitedSize(size, glyph.minimumHeight(), glyph.maximumHeight()); }
    static void setSize(Glyph& glyph, int size) { glyph.setHeight(size); }
    static GDIPOINTtag point(int along, int across) { return {across, along}; }
};

/// Turns a point that was reckoned to the right and downwards into the directions of a glyph.
inline GDIPOINTtag directed(GDIPOINTtag const& point, int xDir, int yDir)
{
    return {truncateTo<int>(1LL * point.x * xDir), truncateTo<int>(1LL * point.y * yDir)};
}

/// The horizontal alignment that does the same along its axis.
inline UQHorizAligntag toHorizontal(UQVertAligntag alignment)
{
    return static_cast<UQHorizAligntag>(alignment >> 16);
}
static_assert(UQVERTALIGN_BOTTOM >> 16 == UQHORIZALIGN_RIGHT && UQVERTALIGN_MIDDLE >> 16 == UQHORIZALIGN_CENTER
    && UQVERTALIGN_SPREAD >> 16 == UQHORIZALIGN_JUSTIFY);

}
