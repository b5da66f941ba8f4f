#pragma once

#include "rq_core/vector/VFactory.h"
#include "rq_core/vector/VGroup.h"

namespace qel {

/// The root of a drawing.
class VDiagram : public VGroup {
public:
    VDiagram();
    /// As for any group.
    VDiagram(VDiagram const& other);

    VDiagram* clone() const override;
    VDiagram* diagram() override { return this; }
    VDiagram const* diagram() const override { return this; }

    /// Lines drawn here become shapes of the diagram. They belong to nobody, see deleteChildren().
    UQVect& factory() { return *m_factory; }

private:
    std::unique_ptr<VFactory> m_factory;
};

}
