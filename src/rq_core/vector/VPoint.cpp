#include "rq_core/vector/VPoint.h"

#include "rq_core/vector/VShape.h"

#include <utility>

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
    if (VPoint* const next = move(x, y))
        next->onAttachedPointMove(*this, x, y);
}

void VPoint::onAttachedPointMove(VPoint& origin, int x, int y)
{
    if (this == &origin)
        return;
    VPoint start(x, y); // ends the way around when the origin has left
    start.attach(*this);
    for (VPoint* point = this; point && point != &origin && point != &start;)
        point = point->move(x, y);
}

VPoint* VPoint::move(int x, int y)
{
    m_x = x;
    m_y = y;
    if (!m_owner)
        return m_next;
    if (!m_next) {
        m_owner->onPointMove(*this);
        return nullptr;
    }
    // The owner may delete this point or change the ring. So `place`, which only this function knows, stands in the ring meanwhile and
    // shows where to go on.
    VPoint place(x, y);
    place.m_next = std::exchange(m_next, &place);
    m_owner->onPointMove(*this);
    bool const hasMovedOn = place.m_x != x || place.m_y != y;
    return hasMovedOn ? nullptr : place.m_next;
}

}
