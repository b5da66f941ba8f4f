#pragma once

#include "rq_core/composition/Glyph.h"
#include "rq_core/util/SettableValue.h"

namespace qel {

/// The size that a glyph was given. Setting it to 0 is ignored while no size is set: the glyph keeps its preferred size.
struct GlyphSize {
    // These call sizeChanged() after a change. If that throws, the former size comes back, and the next of these calls it whatever the
    // size.

    template<typename SizeChanged>
    void setWidth(int newWidth, SizeChanged sizeChanged)
    {
        GlyphSize newSize = *this;
        newSize.width.set(newWidth);
        change(newSize, sizeChanged);
    }
    template<typename SizeChanged>
    void setHeight(int newHeight, SizeChanged sizeChanged)
    {
        GlyphSize newSize = *this;
        newSize.height.set(newHeight);
        change(newSize, sizeChanged);
    }
    template<typename SizeChanged>
    void setSize(int newWidth, int newHeight, SizeChanged sizeChanged)
    {
        GlyphSize newSize;
        newSize.width.set(newWidth);
        newSize.height.set(newHeight);
        change(newSize, sizeChanged);
    }

    SettableValue<int> width;
    SettableValue<int> height;
    /// Whether the last sizeChanged() threw: what lies in the glyph may be half arranged for the size that it didn't get.
    bool hasFailed = false;

private:
    template<typename SizeChanged>
    void change(GlyphSize const& newSize, SizeChanged sizeChanged)
    {
        bool const isSame = newSize.width.value() == width.value() && newSize.height.value() == height.value();
        if (isSame && !hasFailed)
            return;
        GlyphSize const former = *this;
        if (!isSame)
            *this = newSize;
        hasFailed = false;
        try {
            sizeChanged();
        } catch (...) {
            *this = former;
            hasFailed = true;
            throw;
        }
    }
};

/// Sets the sizes that are to change. If both are, the glyph lays out only once.
inline void changeSize(Glyph& glyph, bool changesWidth, int width, bool changesHeight, int height)
{
    if (changesWidth && changesHeight)
        glyph.setSize(width, height);
    else if (changesWidth)
        glyph.setWidth(width);
    else if (changesHeight)
        glyph.setHeight(height);
}

}
