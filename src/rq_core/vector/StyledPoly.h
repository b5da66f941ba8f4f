#pragma once

#include "rq_core/style/Pen.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/vector/Poly.h"

#include <cassert>

namespace qel {

/// The look of a polygon from one of its points on.
struct STYLEDPOLYCHANGEtag {
    int point;
    int pen;   ///< its place in the list of pens, or -1 for none
    int brush; ///< its place in the list of brushes, or -1 for none
};
static_assert(sizeof(STYLEDPOLYCHANGEtag) == 12);

/// A polygon whose look changes along the way; Symbol.h shows how to draw one. It owns copies of all pens and brushes. One that draws
/// nothing counts as none, like null.
class StyledPoly : public Poly<GDIPOINTtag, int> {
public:
    StyledPoly() = default;
    /// Leaves out the style and the texts of the shape. clone() leaves out all pens and brushes, too.
    StyledPoly(StyledPoly const& other);
    void reset() override;

    /// For the points that follow.
    void setPen(Pen const* pen) { setPen(getCurrentChange(), pen); }
    void setBrush(Brush const* brush) { setBrush(getCurrentChange(), brush); }
    // The look that the first setPen() or setBrush() starts from. Points in front of that call aren't drawn.
    void setStartPen(Pen const* pen) { setPen(m_startChange, pen); }
    void setStartBrush(Brush const* brush) { setBrush(m_startChange, brush); }
    Pen const* getStartPen() const { return styleAt(m_pens, m_startChange.pen); }
    Brush const* getStartBrush() const { return styleAt(m_brushes, m_startChange.brush); }

    int changeCount() const { return m_changeCount; }
    /// Sorted by point, never two at the same.
    STYLEDPOLYCHANGEtag const* changes() const { return m_changes.get(); }
    Pen const* getStyleChangePen(int i) const { return styleAt(m_pens, changeAt(i).pen); }
    Brush const* getStyleChangeBrush(int i) const { return styleAt(m_brushes, changeAt(i).brush); }

    /// The change at the next point, made when there is none yet. It may move to another address when the next one is made.
    STYLEDPOLYCHANGEtag& getCurrentChange();
    void setPen(STYLEDPOLYCHANGEtag& change, Pen const* pen);
    void setBrush(STYLEDPOLYCHANGEtag& change, Brush const* brush);

    // These replace those of Poly, which know nothing of changes: when a single point is dropped, its change moves to the next point.
    void closeSubpath();
    void addEllipse(int centreX, int centreY, int xRadius, int yRadius, bool, bool, int segmentsPerTurn);

private:
    STYLEDPOLYCHANGEtag const& changeAt(int i) const
    {
        assert(i >= 0 && i < m_changeCount);
        return m_changes[i];
    }
    template<typename T>
    static T const* styleAt(ArrayList<T*> const& styles, int i)
    {
        return i < 0 ? nullptr : styles.get(i);
    }

    STYLEDPOLYCHANGEtag m_startChange = {0, -1, -1};
    STYLEDPOLYCHANGEtag* m_currentChange = &m_startChange; ///< The last one.
    std::unique_ptr<STYLEDPOLYCHANGEtag[]> m_changes;
    int m_changeCapacity = 0;
    int m_changeCount = 0;
    OwningList<Pen> m_pens;
    OwningList<Brush> m_brushes;
};

}
