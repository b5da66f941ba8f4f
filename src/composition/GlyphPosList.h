#pragma once

#include "composition/Glyph.h"
#include "util/ArrayList.h"

namespace qel {

/// The places of a glyph's children, in the order in which they are drawn. It owns the places, not the glyphs.
class GlyphPosList : public OwningList<GlyphPos> {
public:
    /// Owns `pos`, also when the index is wrong.
    GlyphPos* insertOwned(int index, std::unique_ptr<GlyphPos> pos);
    /// Deletes the place and returns its glyph.
    Glyph* removePos(int index);
    /// The first place of a glyph, or -1.
    int indexOfGlyph(Glyph const& glyph) const;
    void render(int x, int y) const;
    void dump(PrintStream& stream, int x, int y) const;
};

}
