/*
 * Builds a drawing with a recording factory of its own, so that copies and clones record into
 * themselves.
 */
#include "rq_core/vector/VDiagram.h"

namespace qel {

VDiagram::VDiagram()
    : m_factory(std::make_unique<VFactory>(*this))
{
}

VDiagram::VDiagram(VDiagram const& other)
    : VDiagram()
{
    addClones(other);
}

VDiagram* VDiagram::clone() const
{
    auto copy = std::make_unique<VDiagram>();
    copy->copyLook(*this);
    copy->addClones(*this);
    return copy.release();
}

}
