#pragma once

#include "rq_core/composition/Glyph.h"
#include "rq_core/util/SettableValue.h"

namespace qel {

/// The size that a glyph was given. A size that is not set counts as 0, so setting it to 0 changes nothing.
struct GlyphSize {
    // These call sizeChanged() after a change. If that fails, the former size is back, so that the new one can be tried again.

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

private:
    template<typename SizeChanged>
    void change(GlyphSize const& newSize, SizeChanged sizeChanged)
    {
        if (newSize.width.value() == width.value() && newSize.height.value() == height.value())
            return;
        GlyphSize const former = std::exchange(*this, newSize);
        try {
            sizeChanged();
        } catch (...) {
            *this = former;
            throw;
        }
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
