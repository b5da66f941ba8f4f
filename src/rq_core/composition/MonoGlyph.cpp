#include "rq_core/composition/MonoGlyph.h"

namespace qel {

GDIPOINTtag const& MonoGlyph::childPosAt(int i)
{
    checkedChild(i);
    return m_childPosition;
}

UQAlignPointtag MonoGlyph::childAnchorPointAt(int i)
{
    checkedChild(i);
    return UQALIGNPOINT_TOP_LEFT;
}

void MonoGlyph::renderChildren(int x, int y)
{
    if (m_child)
        m_child->render(x + m_childPosition.x, y + m_childPosition.y, UQALIGNPOINT_TOP_LEFT);
}

}
