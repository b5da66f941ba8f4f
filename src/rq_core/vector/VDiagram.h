#pragma once

#include "rq_core/vector/VFactory.h"
#include "rq_core/vector/VGroup.h"

namespace qel {

/// The root of a drawing, which can record lines:
///
///     VDiagram drawing;
///     drawing.factory().line(0, 0, 100, 50, &pen, nullptr);
///     drawing.render(out, text);
///     drawing.deleteChildren(); // recorded lines have no other owner
class VDiagram : public VGroup {
public:
    VDiagram();
    /// Clones the children, and leaves out style and texts. For the clones see deleteChildren().
    VDiagram(VDiagram const& other);

    VDiagram* clone() const override;
    VDiagram* diagram() override { return this; }
    VDiagram const* diagram() const override { return this; }

    /// Lines drawn here become shapes of the diagram.
    UQVect& factory() { return *m_factory; }

private:
    std::unique_ptr<VFactory> m_factory;
};

}
