#pragma once

#include "rq_core/composition/Glyph.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Truncate.h"

namespace qel {

/// The places of a glyph's children, in the order in which they are drawn. It owns the places, not the glyphs.
class GlyphPosList : public OwningList<GlyphPos> {
public:
    /// Adds a place and calls contentsChanged(). If that throws, the place is removed again.
    template<typename ContentsChanged>
    GlyphPos* insertPos(int index, std::unique_ptr<GlyphPos> pos, ContentsChanged contentsChanged)
    {
        insert(index, pos.get());
        try {
            contentsChanged();
        } catch (...) {
            remove(indexOf(pos.get()));
            throw;
        }
        return pos.release();
    }
    /// Deletes the place and returns its glyph.
    Glyph* removePos(int index);
    /// The first place of a glyph, or -1.
    int indexOfGlyph(Glyph const& glyph) const;
    /// The sum of the glyphs' sizes.
    template<typename SizeOf>
    int sum(SizeOf sizeOf) const
    {
        long long sum = 0;
        for (GlyphPos const* pos : *this)
            sum += sizeOf(*pos->glyph);
        return truncateTo<int>(sum);
    }
    /// The greatest of the glyphs' sizes, at least 0.
    template<typename SizeOf>
    int greatest(SizeOf sizeOf) const
    {
        int greatest = 0;
        for (GlyphPos const* pos : *this)
            greatest = std::max(greatest, sizeOf(*pos->glyph));
        return greatest;
    }
    void render(int x, int y) const;
    void dump(PrintStream& stream, int x, int y) const;
};

}
