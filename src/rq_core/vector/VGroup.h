#pragma once

#include "rq_core/vector/VShape.h"

namespace qel {

/// Shapes that are drawn one after the other, and the style that they share.
class VGroup : public VShape {
public:
    VGroup()
        : VShape(nullptr, nullptr)
    {
    }
    /// Clones the children, and leaves out style and texts. For the clones see deleteChildren().
    VGroup(VGroup const& other);
    /// The children are in no tree afterwards.
    ~VGroup() override;

    /// Whoever deletes the clone calls deleteChildren() first.
    VGroup* clone() const override;
    /// Around the rectangles of the children; those that are all 0 don't count.
    void getBoundingRect(GDIRECTtag& rectangle) const override;
    void render(UQSimpleVect& out, UQText& text) const override;
    VShape const* firstChild() const override { return m_firstChild; }
    VShape const* lastChild() const override { return m_lastChild; }
    VShape* firstChild() override { return m_firstChild; }
    VShape* lastChild() override { return m_lastChild; }

    /// Behind the others; the child leaves the place where it was. It stays with the caller.
    void addChild(VShape& child);
    /// Deletes the whole tree below, for groups whose children nobody else owns: clones, and drawings that were recorded.
    void deleteChildren();

protected:
    /// All or none.
    void addClones(VGroup const& other);

private:
    friend class VShape;

    VShape* m_firstChild = nullptr;
    VShape* m_lastChild = nullptr;
};

}
