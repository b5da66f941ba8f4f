/*
 * Keeps the size of a box. The plain setters bring each value within the limits that the virtual
 * methods report at that moment, and the setters for minimum and maximum go through them. Those
 * for preferred sizes write to the stored size directly.
 */
#include "rq_core/composition/SimpleGlyph.h"

#include <algorithm>

namespace qel {

namespace {

int limited(int size, int minimum, int maximum)
{
    // The minimum is tested first and wins here: with a minimum of 20 and a maximum of 10, a size
    // of 5 becomes 20.
    if (size < minimum)
        return minimum;
    return maximum >= 1 ? std::min(size, maximum) : size;
}

}

void SimpleGlyph::setWidth(int width)
{
    m_size.setWidth(limited(width, minimumWidth(), maximumWidth()), [this] { sizeChanged(); });
}

void SimpleGlyph::setHeight(int height)
{
    m_size.setHeight(limited(height, minimumHeight(), maximumHeight()), [this] { sizeChanged(); });
}

void SimpleGlyph::setSize(int width, int height)
{
    m_size.setSize(
        limited(width, minimumWidth(), maximumWidth()), limited(height, minimumHeight(), maximumHeight()), [this] { sizeChanged(); });
}

void SimpleGlyph::setMinWidth(int width)
{
    if (this->width() < width)
        setWidth(width);
}

void SimpleGlyph::setMinHeight(int height)
{
    if (this->height() < height)
        setHeight(height);
}

void SimpleGlyph::setMinSize(int width, int height)
{
    changeSize(*this, this->width() < width, width, this->height() < height, height);
}

void SimpleGlyph::setMaxWidth(int width)
{
    // Without the test for -1 any width from 0 up would count as too large.
    if (width != -1 && this->width() > width)
        setWidth(width);
}

void SimpleGlyph::setMaxHeight(int height)
{
    if (height != -1 && this->height() > height)
        setHeight(height);
}

void SimpleGlyph::setMaxSize(int width, int height)
{
    changeSize(*this, width != -1 && this->width() > width, width, height != -1 && this->height() > height, height);
}

void SimpleGlyph::setPrefWidth(int width)
{
    // The value skips the limits too: 500 is stored even if the maximum is 100.
    if (!m_size.width.isSet())
        m_size.width.set(width);
}

void SimpleGlyph::setPrefHeight(int height)
{
    if (!m_size.height.isSet())
        m_size.height.set(height);
}

void SimpleGlyph::setPrefSize(int width, int height)
{
    // Each side is decided on its own, so a box with only its width set still takes the height.
    setPrefWidth(width);
    setPrefHeight(height);
}

}
