/*
 * Keeps, next to the points, records of the pen and brush that hold from a given point on. The
 * setters get a record from getCurrentChange() and store in it the index that placeOf() returns.
 * m_currentChange is the last record, or m_startChange while there is none, and has to be set anew
 * whenever the array moves or shrinks.
 */
#include "rq_core/vector/StyledPoly.h"

namespace qel {

namespace {

template<typename T>
void addCopies(ArrayList<T*>& to, ArrayList<T*> const& from)
{
    for (T const* style : from)
        addOwned(to, std::make_unique<T>(*style));
}

/// The place of a style that may be the one at `current` already.
template<typename T>
int placeOf(T const* style, bool isNone, ArrayList<T*>& styles, int current)
{
    if (isNone)
        return -1;
    // Only the current style is compared, not the whole list: setting A, B and A again stores
    // three copies, at 0, 1 and 2.
    if (current >= 0 && current < styles.size() && styles.get(current)->equals(*style))
        return current;
    addOwned(styles, std::make_unique<T>(*style));
    return styles.size() - 1;
}

}

StyledPoly::StyledPoly(StyledPoly const& other)
    : Poly(other)
    , m_startChange(other.m_startChange)
{
    if (other.m_changeCount > 0) {
        grow(m_changes, m_changeCapacity, 0, other.m_changeCapacity, other.m_changeCapacity);
        std::copy_n(other.m_changes.get(), other.m_changeCount, m_changes.get());
        m_changeCount = other.m_changeCount;
        // Has to point into this object's own array; with no changes it stays at this object's
        // m_startChange.
        m_currentChange = &m_changes[m_changeCount - 1];
    }
    addCopies(m_pens, other.m_pens);
    addCopies(m_brushes, other.m_brushes);
}

void StyledPoly::reset()
{
    Poly::reset();
    m_changeCount = 0;
    deleteArrayListContents(m_pens);
    deleteArrayListContents(m_brushes);
    m_startChange = {0, -1, -1};
    m_currentChange = &m_startChange;
}

STYLEDPOLYCHANGEtag& StyledPoly::getCurrentChange()
{
    // The count is tested because m_startChange also has point 0: without the test, a setPen()
    // before the first point would alter the start look and make no record.
    if (m_changeCount > 0 && m_currentChange->point == pointCount())
        return *m_currentChange;
    // Growth frees the old record.
    STYLEDPOLYCHANGEtag const next = {pointCount(), m_currentChange->pen, m_currentChange->brush};
    grow(m_changes, m_changeCapacity, m_changeCount, 1, 8);
    m_currentChange = &m_changes[m_changeCount++];
    return *m_currentChange = next;
}

void StyledPoly::setPen(STYLEDPOLYCHANGEtag& change, Pen const* pen)
{
    change.pen = placeOf(pen, !pen || pen->style() == UQPENSTYLE_NONE, m_pens, change.pen);
}

void StyledPoly::setBrush(STYLEDPOLYCHANGEtag& change, Brush const* brush)
{
    change.brush = placeOf(brush, !brush || brush->style() == UQBRUSHSTYLE_NONE, m_brushes, change.brush);
}

void StyledPoly::closeSubpath()
{
    Poly::closeSubpath();
    if (m_changeCount == 0 || m_currentChange->point <= pointCount())
        return;
    m_currentChange->point = pointCount();
    // With records at 5 and 6, dropping point 5 moves the last one to 5 as well. It then
    // overwrites the earlier one, so no two share a point.
    if (m_changeCount > 1 && m_currentChange[-1].point == pointCount()) {
        m_currentChange[-1] = *m_currentChange;
        --m_currentChange;
        --m_changeCount;
    }
}

void StyledPoly::addEllipse(int centreX, int centreY, int xRadius, int yRadius, bool, bool, int segmentsPerTurn)
{
    closeSubpath();
    Poly::addEllipse(centreX, centreY, xRadius, yRadius, false, false, segmentsPerTurn);
}

}
