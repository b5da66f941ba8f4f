#pragma once

#include "rq_core/iface/UQVectProxy.h"

namespace qel {

class VGroup;

/// Records lines that are drawn on it as shapes of a group; all other calls do nothing. VDiagram::factory() gives one.
/// VGroup::deleteChildren() deletes the shapes.
class VFactory : public UQVectProxy {
public:
    /// The group must outlive the factory.
    explicit VFactory(VGroup& group)
        : m_rootGroup(&group)
        , m_targetGroup(&group)
    {
    }

    void line(int x1, int y1, int x2, int y2, Pen const* pen, TransformStack const* transforms) override;

private:
    VGroup* m_rootGroup;
    VGroup* m_targetGroup; ///< New shapes go here.
};

}
