/*
 * Creates and copies diagrams, each of which gets a factory made for it alone; a copy therefore
 * starts out empty and then takes in clones.
 */
#include "vector/VDiagram.h"

#include "vector/VFactory.h"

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

VDiagram::~VDiagram() = default;

VDiagram* VDiagram::clone() const
{
    auto copy = std::make_unique<VDiagram>();
    copy->copyLook(*this);
    copy->addClones(*this);
    return copy.release();
}

UQVect& VDiagram::factory()
{
    return *m_factory;
}

}
