#pragma once

#include "Objects.h"
#include "rq_core/gdi/MappingMode.h"

#include <optional>

namespace device {

/// A device context: the bitmap that is drawn on, and how.
struct Context : Object {
    static constexpr Kind KIND = Kind::DC;

    struct State {
        Pen* pen;
        Brush* brush;
        Font* font;
        Bitmap* bitmap;
        int drawMode = UQVECTORDRAWMODE_COPY;
        GDIPOLYFILLMODE fillMode = GDIPOLYFILLMODE_ALTERNATE;
        bool isOpaque = true;
        unsigned int textColor = 0;
        unsigned int backgroundColor = 0xFFFFFF;
        unsigned int textAlign = 0;
        GDIPOINTtag position{0, 0}; ///< in logical units
        qel::MappingMode mapping{GDIMAPMODE_TEXT};
        std::optional<Region> clip;
    };

    State state;
    std::vector<State> saved;
    Bitmap* ownBitmap;
    unsigned char transparency = 0; ///< what escape 277 has set

    GDIPOINTtag toPixel(GDIPOINTtag point) const;
    /// The corners come out in order.
    GDIRECTtag toPixels(GDIRECTtag const& rectangle) const;
    // Lengths have no sign, whichever way an axis runs.
    GDISIZEtag sizeInPixels(GDISIZEtag const& size) const;
    GDISIZEtag sizeInUnits(GDISIZEtag const& pixels) const;

    /// Calls `visit` with the runs of the shape that lie on the bitmap and in the clip region.
    template<typename Visit>
    void forEachVisible(Region const& shape, Visit visit) const
    {
        for (Run const& run : shape.runs()) {
            Run const part{run.y, std::max(run.left, 0), std::min(run.right, state.bitmap->width)};
            if (run.y < 0 || run.y >= state.bitmap->height || part.left >= part.right)
                continue;
            if (state.clip)
                state.clip->forEachWithin(part, visit);
            else
                visit(part);
        }
    }
    /// Calls `colorAt` for each visible pixel of the shape.
    template<typename ColorAt>
    void paint(Region const& shape, int drawMode, ColorAt colorAt)
    {
        forEachVisible(shape, [&](Run const& run) {
            for (int x = run.left; x < run.right; ++x)
                setPixel(x, run.y, colorAt(x, run.y), drawMode);
        });
    }
    void fill(Region const& shape);
    void setPixel(int x, int y, unsigned int color, int drawMode)
    {
        Bitmap& bitmap = *state.bitmap;
        bitmap.setColor(x, y, drawMode == UQVECTORDRAWMODE_COPY ? color : mix(drawMode, color, bitmap.color(x, y)));
    }
    /// One of the sixteen draw modes.
    static unsigned int mix(int drawMode, unsigned int color, unsigned int old);
};

/// A device context with a bitmap of its own, white all over.
Context& createContext(HVOUTPUT__* output, int width, int height);
/// Lets go of what is selected.
void release(Context& context);
/// Whether a device context needs the object, also in a saved state.
bool isSelected(Object const& object, Context const* except = nullptr);

/// What device capability 2 answers.
extern int technology;

}
