#include "rq_core/geometry/VectorShape.h"

#include "rq_core/geometry/coordinates.h"

#include <algorithm>

namespace qel {

void VectorShape::render(VectorShapeRenderer& renderer, int dx, int dy) const
{
    VECTORSHAPEDEFtag const* record = shapeDef();
    if (!record)
        return;
    renderer.beginShape();
    for (; record->operation != SHAPE_END; ++record) {
        int const a = record->a;
        int const b = record->b;
        int const x = moved(a, dx);
        int const y = moved(b, dy);
        switch (record->operation) {
        case SHAPE_SELECT_PEN:
            renderer.selectPen(a);
            break;
        case SHAPE_SELECT_BRUSH:
            renderer.selectBrush(a);
            break;
        case SHAPE_BEGIN_PATH:
            renderer.beginPath();
            break;
        case SHAPE_END_PATH:
            renderer.endPath();
            break;
        case SHAPE_MOVE_TO:
            renderer.moveTo(x, y);
            break;
        case SHAPE_LINE_TO:
            renderer.lineTo(x, y);
            break;
        case SHAPE_ELLIPSE:
            renderer.ellipse(a, b);
            break;
        case SHAPE_ELLIPSE_TO:
            renderer.ellipseTo(x, y);
            break;
        case SHAPE_PEN_ENDCAP:
            renderer.setPenEndcap(static_cast<UQPenEndcaptag>(a));
            break;
        case SHAPE_PEN_JOIN:
            renderer.setPenJoin(static_cast<UQPenJointag>(a));
            break;
        }
    }
    renderer.endShape();
}

GDIRECTtag VectorShape::boundingBox() const
{
    GDIRECTtag box = {};
    bool isEmpty = true;
    GDIPOINTtag current = {};
    for (VECTORSHAPEDEFtag const* record = shapeDef(); record && record->operation != SHAPE_END; ++record) {
        bool const isMove = record->operation == SHAPE_MOVE_TO;
        if (!isMove && record->operation != SHAPE_LINE_TO && record->operation != SHAPE_ELLIPSE_TO)
            continue;
        GDIPOINTtag const next = {record->a, record->b};
        if (!isMove) {
            if (std::exchange(isEmpty, false))
                box = {current.x, current.y, current.x, current.y};
            for (GDIPOINTtag const& point : {current, next}) {
                box.left = std::min(box.left, point.x);
                box.top = std::min(box.top, point.y);
                box.right = std::max(box.right, point.x);
                box.bottom = std::max(box.bottom, point.y);
            }
        }
        current = next;
    }
    return box;
}

void VectorShape::defaultSize(int* width, int* height) const
{
    GDIRECTtag const box = boundingBox();
    if (width)
        *width = truncateTo<int>(1LL * box.right - box.left + 1);
    if (height)
        *height = truncateTo<int>(1LL * box.bottom - box.top + 1);
}

}
