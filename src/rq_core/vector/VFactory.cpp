#include "rq_core/vector/VFactory.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/style/Pen.h"
#include "rq_core/vector/VGroup.h"
#include "rq_core/vector/VLine.h"

namespace qel {

void VFactory::line(int x1, int y1, int x2, int y2, Pen const* pen, TransformStack const* transforms)
{
    if (transforms && !transforms->isIdentity()) {
        transforms->transformPoint(&x1, &y1);
        transforms->transformPoint(&x2, &y2);
    }
    // A line drawn without a pen can't be seen; without one of its own it would take that of the group.
    Pen const invisible;
    m_targetGroup->addChild(*new VLine(x1, y1, x2, y2, pen ? pen : &invisible));
}

}
