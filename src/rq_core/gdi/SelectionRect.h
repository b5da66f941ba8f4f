#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/Handles.h"

namespace qel {

class MappingMode;

/// The outline of a selection: set `anchor` and `corner`, draw() it, and erase() it before they change. It inverts the pixels below, so
/// drawing it twice takes it away. The device context must be in GDIMAPMODE_TEXT; `mapping` tells where the logical corners lie on it.
class SelectionRect {
public:
    /// The flag has no effect.
    SelectionRect(HVOUTPUT__* output, bool);
    SelectionRect(SelectionRect const&) = delete;
    SelectionRect& operator=(SelectionRect const&) = delete;
    virtual ~SelectionRect();

    /// Edges included.
    bool pointInSelection(int x, int y) const;
    void draw(HVDC__* dc, MappingMode const& mapping);
    /// Returns true.
    bool erase(HVDC__* dc, MappingMode const& mapping);
    // These do nothing.
    void animate(HVDC__*, MappingMode const&) { }
    void createMAPens() { }

private:
    HVOUTPUT__* m_output;

public:
    // Opposite corners, in logical units. Nothing is drawn while they are one point.
    GDIPOINTtag anchor{};
    GDIPOINTtag corner{};

private:
    HVPEN__* m_pen = nullptr;
    unsigned int m_run = 0; ///< of the runtime, in which the pen was made
};

}
