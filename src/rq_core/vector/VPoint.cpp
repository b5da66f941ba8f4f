#include "rq_core/vector/VPoint.h"

#include "rq_core/vector/VShape.h"

namespace qel {

VPoint::VPoint(VPoint const& other)
    : VPoint(other.m_x, other.m_y)
{
    if (other.m_next)
        attach(*other.m_next);
}

void VPoint::attach(VPoint& other)
{
    detach();
    m_next = &other;
    VPoint* last = &other;
    while (last->m_next && last->m_next != &other)
        last = last->m_next;
    last->m_next = this;
}

void VPoint::detach()
{
    if (!m_next)
        return;
    VPoint* previous = m_next;
    while (previous->m_next != this)
        previous = previous->m_next;
    previous->m_next = previous == m_next ? nullptr : m_next;
    m_next = nullptr;
}

void VPoint::set(int x, int y)
{
    if (x == m_x && y == m_y)
        return;
    m_x = x;
    m_y = y;
    if (m_owner)
        m_owner->onPointMove(*this);
    if (m_next)
        m_next->onAttachedPointMove(*this, x, y);
}

void VPoint::onAttachedPointMove(VPoint& origin, int x, int y)
{
    if (this == &origin)
        return;
    // Owners may detach points, the origin too: then nothing would end the walk but this count.
    int left = 1;
    for (VPoint const* point = m_next; point && point != &origin && point != this; point = point->m_next)
        ++left;
    for (VPoint* point = this; point && left > 0; --left) {
        VPoint* const next = point->m_next;
        point->m_x = x;
        point->m_y = y;
        if (point->m_owner)
            point->m_owner->onPointMove(*point);
        point = next;
    }
}

}
