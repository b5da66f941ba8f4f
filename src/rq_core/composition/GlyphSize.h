#pragma once

#include "rq_core/composition/Glyph.h"
#include "rq_core/util/SettableValue.h"

namespace qel {

/// The size that a glyph was given. A size that is not set counts as 0, so setting it to 0 changes nothing.
struct GlyphSize {
    // These return whether the size has changed.

    bool setWidth(int newWidth) { return set(width, newWidth); }
    bool setHeight(int newHeight) { return set(height, newHeight); }
    bool setSize(int newWidth, int newHeight)
    {
        if (newWidth == width.value() && newHeight == height.value())
            return false;
        width.set(newWidth);
        height.set(newHeight);
        return true;
    }

    SettableValue<int> width;
    SettableValue<int> height;

private:
    static bool set(SettableValue<int>& size, int newSize)
    {
        if (newSize == size.value())
            return false;
        size.set(newSize);
        return true;
    }
};

/// Sets the sizes that are to change, both with one call.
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
