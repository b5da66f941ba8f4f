/*
 * Each setter first brings the wanted size within the glyph's limits on that axis, then stores it
 * in m_size, with sizeChanged() as the callback.
 */
#include "rq_core/composition/SizedGlyph.h"

#include "rq_core/composition/GlyphAxis.h"

namespace qel {

void SizedGlyph::setWidth(int width)
{
    m_size.setWidth(HorizontalAxis::limited(*this, width), [this] { sizeChanged(); });
}

void SizedGlyph::setHeight(int height)
{
    m_size.setHeight(VerticalAxis::limited(*this, height), [this] { sizeChanged(); });
}

void SizedGlyph::setSize(int width, int height)
{
    m_size.setSize(HorizontalAxis::limited(*this, width), VerticalAxis::limited(*this, height), [this] { sizeChanged(); });
}

}
