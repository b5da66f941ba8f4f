/*
 * Gives a static box its one optional child, whose fixed point is added to the origin for dumping
 * and drawing.
 */
#include "rq_core/composition/MonoGlyph.h"

#include "rq_core/composition/GlyphUtils.h"

namespace qel {

GDIPOINTtag const& MonoGlyph::childPosAt(int i)
{
    // Called only for its check of the index.
    checkedChild(i);
    return m_childPosition;
}

UQAlignPointtag MonoGlyph::childAnchorPointAt(int i)
{
    checkedChild(i);
    return UQALIGNPOINT_TOP_LEFT;
}

void MonoGlyph::dumpGlyphChildren(PrintStream& stream, int x, int y)
{
    GDIPOINTtag const point = GlyphUtils::moved(m_childPosition, x, y);
    m_child.dump(stream, point.x, point.y);
}

void MonoGlyph::renderChildren(int x, int y)
{
    GDIPOINTtag const point = GlyphUtils::moved(m_childPosition, x, y);
    // An empty box simply draws no child.
    if (m_child)
        m_child->render(point.x, point.y, UQALIGNPOINT_TOP_LEFT);
}

}
