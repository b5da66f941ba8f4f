/*
 * Gives a box at most one child, held by a plain pointer and placed by an offset. Queries reject
 * any index above 0, and every index while there is no child.
 */
#include "composition/MonoGlyph.h"

#include "io/PrintStream.h"

#include <utility>

namespace qel {

Glyph& MonoGlyph::checkedChild(int i) const
{
    if (i > 0 || !m_child)
        throw Exception(ERR_INVALID_ARGUMENT, "MonoGlyph may not have children");
    return *m_child;
}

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

void MonoGlyph::dumpGlyphChildren(PrintStream& stream, int x, int y)
{
    if (!m_child)
        return;
    stream.beginBlock(true);
    // The same sum as in renderChildren(), so the dump shows where the child is drawn.
    stream.println(m_child->toString(x + m_childPosition.x, y + m_childPosition.y));
    stream.endBlock();
}

void MonoGlyph::setChild(Glyph& child)
{
    m_child = &child;
    contentsChanged();
}

Glyph* MonoGlyph::removeChild()
{
    // Cleared before contentsChanged(), so that a layout started from there no longer meets the
    // child.
    Glyph* const child = std::exchange(m_child, nullptr);
    if (child)
        contentsChanged();
    return child;
}

void MonoGlyph::renderChildren(int x, int y)
{
    if (m_child)
        m_child->render(x + m_childPosition.x, y + m_childPosition.y, UQALIGNPOINT_TOP_LEFT);
}

}
