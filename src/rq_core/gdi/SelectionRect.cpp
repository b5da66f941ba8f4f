/*
 * Inverts a rectangle's outline with a pen that the first draw() makes and later ones reuse. The
 * pen belongs to one run of the runtime: after a restart draw() makes another, and the destructor
 * deletes it only while its output solution is there. The corners become pixels anew at each call,
 * so erase() needs the same corners and mapping as the draw() it undoes.
 */
#include "rq_core/gdi/SelectionRect.h"

#include "rq_core/gdi/MappingMode.h"
#include "rq_core/gdi/NativeObject.h"
#include "rq_core/geometry/coordinates.h"

namespace qel {

SelectionRect::SelectionRect(HVOUTPUT__* output, bool)
    : m_output(output)
{
}

SelectionRect::~SelectionRect()
{
    if (m_pen && isOutputThere(m_output, m_run))
        functionsOf(m_output).GDIDeleteObject(m_output, m_pen);
}

bool SelectionRect::pointInSelection(int x, int y) const
{
    GDIRECTtag const area = ordered({anchor.x, anchor.y, corner.x, corner.y});
    return area.left <= x && x <= area.right && area.top <= y && y <= area.bottom;
}

void SelectionRect::draw(HVDC__* dc, MappingMode const& mapping)
{
    if (anchor == corner)
        return;
    if (!m_pen || m_run != runtimeRun()) {
        m_output = Win32VSupportGetOS(dc)->handle; // After a restart it may be another one.
        GDILOGPENtag const pen{UQPENSTYLE_SOLID, 1, 1};
        m_pen = functionsOf(m_output).GDICreatePenIndirect(m_output, &pen);
        m_run = runtimeRun();
    }
    // Nothing is drawn without a pen; the next call tries to make one again.
    if (!m_pen)
        return;

    GDIRECTtag box;
    mapping.LPtoDP({anchor.x, anchor.y, corner.x, corner.y}, &box);
    DCVtable const& functions = functionsOf(dc);
    int const drawMode = functions.GDIGetROP2(dc);
    functions.GDISetROP2(dc, UQVECTORDRAWMODE_INVERT);
    {
        NativeSelection const selection(dc, m_pen);
        // A box without width or height is drawn as one line. The closed outline would run there
        // and back, and inverting twice leaves nothing to see.
        if (box.left == box.right || box.top == box.bottom) {
            functions.GDIMoveToEx(dc, box.left, box.top, nullptr);
            functions.GDILineTo(dc, box.right, box.bottom);
        } else {
            GDIPOINTtag const outline[]
                = {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}, {box.left, box.top}};
            functions.GDIPolyline(dc, outline, 5);
        }
    }
    functions.GDISetROP2(dc, drawMode);
}

bool SelectionRect::erase(HVDC__* dc, MappingMode const& mapping)
{
    draw(dc, mapping);
    return true;
}

}
