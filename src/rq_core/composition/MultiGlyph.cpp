/*
 * Edits the list of placed children; inserting and removing report contentsChanged(), but moving a
 * child doesn't.
 */
#include "rq_core/composition/MultiGlyph.h"

namespace qel {

GlyphPos* MultiGlyph::insertChild(int index, Glyph& child, int x, int y)
{
    return m_children.insertPos(index, std::make_unique<GlyphPos>(child, x, y), [this] { contentsChanged(); });
}

Glyph* MultiGlyph::removeChild(int index)
{
    Glyph* const child = m_children.removePos(index);
    contentsChanged();
    return child;
}

GlyphPos* MultiGlyph::setChildPosition(int index, int x, int y)
{
    GlyphPos* const pos = m_children.get(index);
    // Only the point is replaced; the anchor stays as it was.
    pos->point = {x, y};
    return pos;
}

}
