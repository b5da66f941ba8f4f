/*
 * Draws a line from end to end and sorts its coordinates for the bounding box, so that left <=
 * right and top <= bottom whichever end comes first.
 */
#include "rq_core/vector/VLine.h"

#include "rq_core/iface/UQSimpleVect.h"

#include <algorithm>

namespace qel {

void VLine::getBoundingRect(GDIRECTtag& rectangle) const
{
    auto const [left, right] = std::minmax(m_from.x, m_to.x);
    auto const [top, bottom] = std::minmax(m_from.y, m_to.y);
    rectangle = {left, top, right, bottom};
}

void VLine::render(UQSimpleVect& out, UQText&) const
{
    out.line(m_from.x, m_from.y, m_to.x, m_to.y, style()->pen());
}

}
