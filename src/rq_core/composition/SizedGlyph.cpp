#include "rq_core/composition/SizedGlyph.h"

#include <algorithm>

namespace qel {

namespace {

int limited(int size, int minimum, int maximum)
{
    return minimum < maximum && size > maximum ? maximum : std::max(size, minimum);
}

}

void SizedGlyph::setWidth(int width)
{
    m_size.setWidth(limited(width, minimumWidth(), maximumWidth()), [this] { sizeChanged(); });
}

void SizedGlyph::setHeight(int height)
{
    m_size.setHeight(limited(height, minimumHeight(), maximumHeight()), [this] { sizeChanged(); });
}

void SizedGlyph::setSize(int width, int height)
{
    m_size.setSize(
        limited(width, minimumWidth(), maximumWidth()), limited(height, minimumHeight(), maximumHeight()), [this] { sizeChanged(); });
}

}
