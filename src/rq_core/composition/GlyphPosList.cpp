/*
 * Looks up, removes, draws and dumps the places of children, whose points count from the origin
 * that the caller passes in.
 */
#include "rq_core/composition/GlyphPosList.h"

#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/io/PrintStream.h"

namespace qel {

Glyph* GlyphPosList::removePos(int index)
{
    // The place is deleted on return, after its glyph has been read; the glyph itself lives on.
    std::unique_ptr<GlyphPos> const pos(remove(index));
    return pos->glyph;
}

int GlyphPosList::indexOfGlyph(Glyph const& glyph) const
{
    for (int i = 0; i < size(); ++i) {
        if (begin()[i]->glyph == &glyph)
            return i;
    }
    return -1;
}

void GlyphPosList::render(int x, int y) const
{
    for (GlyphPos const* pos : *this) {
        GDIPOINTtag const point = GlyphUtils::moved(pos->point, x, y);
        pos->glyph->render(point.x, point.y, pos->anchor);
    }
}

void GlyphPosList::dump(PrintStream& stream, int x, int y) const
{
    for (GlyphPos const* pos : *this) {
        GDIPOINTtag const point = GlyphUtils::moved(pos->point, x, y);
        // toString() expects the top left corner, but the point belongs to the anchor: a 100 by 50
        // glyph anchored bottom right at (300, 200) starts at (200, 150).
        GDIPOINTtag const corner = GlyphUtils::getCorner(*pos->glyph, point.x, point.y, pos->anchor);
        stream.beginBlock(true);
        stream.println(pos->glyph->toString(corner.x, corner.y));
        stream.endBlock();
    }
}

}
